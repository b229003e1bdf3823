// The window "Výběr předmětů", the one way to look through the catalogue of subjects and to choose from it. New
// examinations, blocks, practices and the conditions of filters take their subjects here.
#pragma once

struct SubjectChoice {
  QChar Mode = 'M';  // P without any filter, R only to read, S the year can be changed, M with the user's filter
  int Year = 0;
  QString Plan = {};  // whose small groups a new foreign subject may join
  bool AllowForeignMaintenance = false, ForeignFilterEnabled = false, FacultyChoice = false;
  QString Faculty = {};
};
// Lines of 10 characters code, 5 of the caller's own and a mark, trimmed; in the user's order. False = cancelled.
bool ChooseSubjects(QStringList& subjects, const SubjectChoice& choice);

struct OneSubjectChoice {
  QString Code = {};  // chosen when the window opens
  int Year = 0;
  QChar Group = 'P';  // to which that code must belong, see MakeSubjectCondition
  QString Faculty = {};
};
struct ChosenSubject {
  QString Code = {}, Name = {};  // trimmed; both are empty when the user confirmed without a subject
};
std::optional<ChosenSubject> ChooseOneSubject(const OneSubjectChoice& choice);  // none = cancelled

bool BrowseSubjects();  // true when a subject was saved meanwhile
