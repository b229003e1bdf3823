// Choosing subjects from the catalogue. Until the window "Výběr předmětů" stands, the codes are chosen from their code
// list.
#pragma once

struct SubjectChoice {
  QChar Mode = 'M';  // P without any filter, R only to read, S the year can be changed, M with the user's filter
  int Year = 0;
  QString Plan = {};
  bool AllowForeignMaintenance = false, ForeignFilterEnabled = false, FacultyChoice = false;
  QString Faculty = {};
};
// Lines of 10 characters code, 5 of the caller's own and a mark, trimmed; in the user's order. False = cancelled.
bool ChooseSubjects(QStringList& subjects, const SubjectChoice& choice);
