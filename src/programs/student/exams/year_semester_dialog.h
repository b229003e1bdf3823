// Asks for an academic year, with a semester or with the weeks of teaching. Prints and reports of many studies use it.
#pragma once

struct YearAndSemester {
  QString Year = {}, Semester = {};  // "1" winter, "2" summer
};
// With a faculty it is for its running check, and a year other than its current or next one must be confirmed.
bool AskCheckYearSemester(YearAndSemester& term, const QString& checkOfFaculty = {});

struct TeachingWeeks {
  QString Year = {};
  QString Winter = {}, Summer = {};  // as typed: they may be empty or no numbers
};
bool AskYearAndTeachingWeeks(TeachingWeeks& weeks);
