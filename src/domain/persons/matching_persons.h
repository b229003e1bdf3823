// Finds the registered persons who might be the one being entered, and lets the user choose one of them or decide for a
// new person. A foreigner who is new gets a free substitute birth code here.
#pragma once
#include "domain/persons/person_window_state.h"
class Query;

enum class MatchFor {
  NewPerson,       // entered in the birth-number dialog
  WebApplication,  // of an applicant or an intern: the database scores how alike the persons are
  BirthCode,       // a known person gives up the birth number for a code
};
struct MatchSearch {
  MatchFor For = MatchFor::NewPerson;
  QString RecordId = {};           // the application, or the known person
  Dataset* Application = nullptr;  // shown beside the candidates while it is open
};
// Works on PersonState: PersonId becomes the chosen person or empty, Entered.BirthNumber the new code when one was
// made. False: the user left, or no code was free.
bool FindMatchingPersons(const MatchSearch& search);

// Those born on the same day. Without a birth number and a date nobody matches, and the query stays closed.
void OpenMatchingPersons(Query& candidates, const EnteredPerson& entered, const MatchSearch& search);
