// The window "Vyhledávání osob": finds a person of the central registry by names, birth number or documents.
#pragma once

struct PersonCriteria {
  QString FirstName = {}, Surname = {}, BirthNumber = {}, IdentityCard = {}, Passport = {};
  QDate BirthDate = {};
};
// With criteria the window opens on their matches. Answers OID_OSOBA of the chosen person; -1 = none.
int FindPerson(const PersonCriteria& criteria = {});
