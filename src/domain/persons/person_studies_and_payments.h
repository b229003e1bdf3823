// The window with all studies or applications of one person, and with the payments received from a person.
#pragma once

struct DuplicateStudies {
  QString PersonId = {};  // beginning with "*": the person has no records
  // To be looked at: S studies, U applications, A the archive of applicants, J applications that share a reference
  // number. To choose another study than the main window's: T any, F at another faculty, Q one that is only admitted
  // and can be merged.
  QChar Mode = 'S';
};
QString ShowDuplicateStudies(const DuplicateStudies& studies);  // SIDENT of the chosen study; empty = none

struct PersonPayments {
  QString Key = {};  // the birth number; in mode S the study
  QString CentralPersonId = {}, Faculty = {};
  QChar Mode = 'O';
};
void ShowPersonPayments(const PersonPayments& payments);
