// The user's hand in several modal windows that open each other: a script for each, by the name of the window.
#pragma once
#include <doctest/doctest.h>

#include "platform/ui/forms.h"
#include "user_hand.h"

struct Window {
  TForm& Form;
  template <class Control>
  Control& Get(const QString& name) const {
    auto* control = dynamic_cast<Control*>(Form.FindComponent(name));
    if (!control) throw std::logic_error(qPrintable(Form.Name + " has no " + name));
    return *control;
  }
  void Click(const QString& name) const {
    CHECK_MESSAGE((Get<TControl>(name).Enabled() && Get<TControl>(name).Visible()), qPrintable(name));
    Get<TControl>(name).Click();
  }
  void TypeInto(const QString& field, const QString& text) const {  // over what it holds
    ProcessMessages();
    Get<TControl>(field).SetFocus();
    Type(text);
  }
};

struct WindowScripts : std::map<QString, std::function<void(Window)>> {
  WindowScripts() {
    AtModal = [this](TForm& form) { at(form.Name)({ form }); };
  }
  ~WindowScripts() {
    AtModal = {};
    AtDialog = {};
  }
  void SavesAs(const QString& path) {  // or opens
    AtDialog = [path](CommonDialog& dialog) { return !(dynamic_cast<FileDialog&>(dialog).FileName = path).isEmpty(); };
  }
};
