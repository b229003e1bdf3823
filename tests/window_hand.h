// The user's work in a modal window whose type a test cannot see: its components are found by their names.
//
//   const InWindow dialog("FUchStud", [](TForm& form) { Fill(form, "ESDStav", "1.10.2027"); Click(form, "BPracuj"); });
//   FStudent->MUcha.Click();
//
// A window that is still open afterwards is cancelled, and so is every other one. Messages go to ShownMessages.
#pragma once
#include <doctest/doctest.h>

#include "platform/ui/forms.h"

template <class Type = TControl>
Type& Named(TForm& form, const QString& name) {
  auto* component = dynamic_cast<Type*>(form.FindComponent(name));
  REQUIRE_MESSAGE(component, name.toStdString());
  return *component;
}

inline void Click(TForm& form, const QString& name) { Named(form, name).Click(); }

// As if it was typed: a bound edit passes the text on to its field.
inline void Fill(TForm& form, const QString& name, const QString& text) {
  TControl& control = Named(form, name);
  auto* bound = dynamic_cast<BoundControl*>(&control);
  bound ? bound->BoundField()->Set(text) : control.SetText(text);
}

class InWindow {
 public:
  InWindow(const QString& name, const std::function<void(TForm&)>& work) : before_(AtModal) {
    AtModal = [this, name, work](TForm& form) {
      if (form.Name == name) {
        ++Shown;
        work(form);
      } else if (before_) {
        before_(form);
      }
      if (form.ModalResult == mrNone) form.ModalResult = mrCancel;
    };
  }
  ~InWindow() { AtModal = before_; }
  InWindow(const InWindow&) = delete;
  int Shown = 0;

 private:
  const std::function<void(TForm&)> before_;
};
