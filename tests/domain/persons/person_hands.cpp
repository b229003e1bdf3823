/*
 * Plays the user's part when tests open the modal windows around a person. A PersonUser hooks
 * itself into AtModal, which looks up the opened form by its name in In and runs the handler found
 * there. The other methods of PersonUser put such handlers in, so they must be called before the
 * window opens, and a later call for the same window replaces the earlier one. Window and global
 * state are shared between tests, so a house step clears them.
 */
#include "domain/persons/person_hands.h"

#include "common/feature_switches.h"
#include "platform/ui/screen.h"
#include "shell/session_state.h"

// The window lives as long as the program, and so as long as a house.
static const HouseStep personWindow([] {},
                                    [] {
                                      // An edit left open in QOsoba is cancelled first, while the
                                      // dataset still exists.
                                      if (FStudos) FStudos->QOsoba.Cancel();
                                      delete FStudos;
                                      PersonState = {};
                                      PersonHost = {};
                                      UsesPersonRegistry = CheckUsedBirthNumbers = false;
                                      WebAppUrl.clear();
                                    });

PersonUser::PersonUser(const QStringList& answers) : Said(answers) {
  if (!IsCodeListsLoaded()) LoadCodeListMetadata("TSTUDENT");
  AtModal = [this](TForm& form) {
    ProcessMessages();  // it comes to the front
    CAPTURE(form.Name);
    CHECK(In.contains(form.Name));
    // The name is looked up again because In[...] would add an empty function for an unknown
    // window, and calling that throws.
    if (In.contains(form.Name)) In[form.Name](form);
    // A handler that has closed its window has set ModalResult; otherwise the first of these
    // buttons that can take the focus is clicked.
    if (form.ModalResult) return;
    for (const char* name : { "bSouhlCancel", "bUznCancel", "BCancel", "BtnCancel", "BZmiz", "bZmiz" }) {
      auto* cancel = dynamic_cast<TButton*>(form.FindComponent(name));
      if (cancel && cancel->CanFocus()) return cancel->Click();
    }
  };
}

// The hook captures this, so it must not outlive the object.
PersonUser::~PersonUser() { AtModal = nullptr; }

void PersonUser::Enters(const QString& number, const QString& birthDate) {
  In["FRC"] = [=](TForm& form) {
    Named(form, "eRC").SetText(number);
    Named(form, "eDatNar").SetText(birthDate);
    Named(form, "BOK").Click();
  };
}

void PersonUser::Chooses(int row) {
  In["FRC_Shoda"] = [=](TForm& form) {
    Named<DataGrid>(form, "GOsoba").Data()->GoTo(row);
    Named(form, "BOK").Click();
  };
}

void PersonUser::Documents(const QString& name, const QString& date) {
  In["FStudZmena"] = In["FStudZmena_old"] = [=](TForm& form) {
    auto& documents = Named<TRadioGroup>(form, "rgDoklad");
    documents.SetItemIndex(int(documents.Items().indexOf(name)));
    if (!date.isEmpty()) Named(form, "eDZmena").SetText(date);
    Named(form, "BtnOK").Click();
  };
}

void PersonUser::Saves(const QVariantMap& values) {
  In["FStudos"] = [=](TForm&) {
    Fill(FStudos->QOsoba, values);
    FStudos->BOK.Click();
  };
}

void Fill(Dataset& row, const QVariantMap& values) {
  for (auto value = values.begin(); value != values.end(); ++value) row[value.key()].Set(value.value());
}

void SwitchOn(const QString& feature) { FeatureFlags.prepend(feature + "=A"); }
