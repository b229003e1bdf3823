// The user's hand for tests of the person window: what he does in each window that opens, and what he is told.
#pragma once
#include <doctest/doctest.h>

#include "domain/codelists/code_list_metadata.h"
#include "domain/persons/person_host.h"
#include "domain/persons/person_opening_modes.h"
#include "domain/persons/person_window.h"
#include "shown_messages.h"
#include "test_house.h"
#include "user_hand.h"

struct PersonUser {
  ShownMessages Said;
  std::map<QString, std::function<void(TForm&)>> In;  // by the window's name; a window that he leaves open is cancelled

  explicit PersonUser(const QStringList& answers = {});
  ~PersonUser();

  void Enters(const QString& number, const QString& birthDate = {});  // in the birth-number dialog
  void Chooses(int row);                                              // among matching persons: 1 = a new one
  void Documents(const QString& name, const QString& date = {});      // a change
  void Saves(const QVariantMap& values);                              // the person
};

template <class Control = TControl>
Control& Named(TForm& form, const QString& name) {
  return dynamic_cast<Control&>(*form.FindComponent(name));
}
void Fill(Dataset& row, const QVariantMap& values);
void SwitchOn(const QString& feature);

inline const QVariantMap kAtHome{ { "OMESTO", "Zkušebov" }, { "OULICE", "Nová" }, { "OCPORI", "1" },
                                  { "OPSC", "90010" },      { "OKROK", "9001" },  { "OOBEC", "900001" } };
inline const QVariantMap kAbroad{ { "OOBC", "276" },   { "OSTAT", "276" }, { "OTRVCR", "N" }, { "OKROK", "7777" },
                                  { "OMESTO", "Ulm" }, { "OOBEC", "" },    { "OPSC", "" } };
inline QVariantMap operator+(QVariantMap values, const QVariantMap& more) {
  values.insert(more);
  return values;
}
