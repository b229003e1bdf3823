// The windows with all studies or applications of one person, and with the payments received from a person.
#pragma once

struct DuplicateStudies {
  QString PersonId = {};  // beginning with "*": the person has no records
  QChar Mode = 'S';       // S studies, U applications, A the archive of applicants
};
QString ShowDuplicateStudies(const DuplicateStudies& studies);  // what was chosen, in the modes that offer a choice

struct PersonPayments {
  QString Key = {};  // the birth number; in mode S the study
  QString CentralPersonId = {}, Faculty = {};
  QChar Mode = 'O';
};
void ShowPersonPayments(const PersonPayments& payments);
