// Gives students what identifies them: web logins, school e-mail addresses, personal numbers and numbers of student
// cards. Saves of studies and batches of the main window call it; the person window prepares its record here.
#pragma once

// Of all its studies; each by the rule of the installation or faculty.
void GenerateMissingIdentifiers(const QString& faculty);

// Random numbers with a check digit for records of the active list that have none; in the program for applicants
// applications, else studies. record: only this one.
bool GenerateRandomStudentNumbers(const QString& faculty, int record = 0);

struct EditedPerson {
  QString Id = {};                            // empty: by birth number; "-2": by the number in the registry
  QString BirthNumber = {}, RegistryId = {};  // RegistryId: a letter, then the number
  bool ShowError = true;
};
int FillStOsoba(const EditedPerson& person);  // prepares the record for editing; its OIDENT, -1 = failed
bool IsBirthCountryMissing(int person);       // false also when it cannot be read

bool FillMedicalStudentNumber(int study);  // of one without a number
