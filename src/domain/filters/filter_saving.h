// Keeps filters and sorts in the database: those in force at the end of a session, saved ones with their name, and
// those that belong to a date of the calendar, a mail template and the like. Each save is one transaction.
#pragma once
#include "domain/filters/filter_model.h"

void SaveCurrentFilters();  // those in force, as the role's current ones; shows its own errors

struct SavedDefinition {
  QString Name = {}, Note = {}, Description = {};
  bool Current = false;  // of all tables, as those that the next login brings back; else of Table
  bool Public = false;
  tCo Table = tbNic;
  int Parent = -1;  // folder; it and the faculty are only written with a new one
  QString Faculty = {};
  QString Kind = {};      // column AKTUALNI: of the saved ones that users do not see in their folders
  bool WithSort = false;  // of filters: the table's sort goes with it
};
// What is in force. key: of the definition that is rewritten, 0 = a new one; afterwards its key, which is another one
// when the given one belongs to somebody else. False = nothing was saved and the key is as it was; the user was told.
bool UlozFiltry(const SavedDefinition& definition, int& key);
bool UlozTrideni(const SavedDefinition& definition, int& key);
bool VymazFiltr(int key);  // with its items; true for 0
bool VymazTrideni(int key);

// The same as part of the caller's transaction: they throw. The answer is the key.
int WriteFilter(const SavedDefinition& definition, int key = 0);
int WriteSort(const SavedDefinition& definition, int key = 0);
void RemoveFilter(int key);
void RemoveSort(int key);

// The table's filter of AgendaFilterHolder; the key that it is saved under.
int UlozHarFiltr(int key, tCo table);   // dates of the academic year's calendar
int UlozAkceFiltr(int key, tCo table);  // dates of events
int UlozFDOFiltr(int key, tCo table);   // parameters of study programmes
int UlozZadFiltr(int key, tCo table);   // officers for appeals
int UlozMailFiltr(int key, tCo table);  // mail templates
