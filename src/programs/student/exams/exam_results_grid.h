// "Výsledky zkoušek s pokusy": results, dates and examiners of all attempts typed into one grid, for the examinations
// of the current study or for one subject of all listed studies. Each row is stored when the user leaves it.
#pragma once

// Both answer whether the window was shown. What they stored is marked in CurrentFilters.
bool ShowExamResultsOfStudy();

struct SubjectResults {
  QString Subject = {}, Name = {};
  int Year = 0;      // in which the examinations may be taken; 0 = all
  int Semester = 0;  // 0 = both
  QDate DefaultDate = {};
  QString DefaultTeacher = {};  // F11 enters these two
};
bool ShowExamResultsOfSubject(const SubjectResults& subject);
