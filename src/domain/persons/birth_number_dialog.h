// The window "Rodné číslo": who is the person of a new study or application, and in which field is it? It checks the
// birth number or the date of birth and looks the person up. It also takes the corrected number of a known person, and
// the number of an intern's web application.
#pragma once
#include "domain/persons/person_window_state.h"

struct BirthNumberEntry {
  // In: the number to begin with, and the marker; of a known person also sex and identifier. Out: what was entered.
  EnteredPerson Person = {};
  // In: a known person, whose number is corrected. Out for a new record: the person who has the number, empty for none,
  // "-1" for one whom only the registry knows; for an intern's application its number.
  QString PersonId = {};
  QString FieldId = {};          // offered, then chosen; not asked for a known person
  bool FromApplication = false;  // the number is given: another one ends the action
};
bool EnterBirthNumber(BirthNumberEntry& entry);  // false: the user left
