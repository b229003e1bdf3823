// What a student had reached for an academic year, on a day. All parts of a check work on this one set, so that no two
// of them answer the question differently.
#pragma once
#include "domain/checks/exam_lines.h"
#include "domain/checks/obligations_run.h"

struct WorkingSet {
  int LastYear = 0;          // academic year; what was enrolled for a later one does not count; 0 = all does
  ExamRecords Records = {};  // enrolled up to then
  ExamLines Fulfilled = {};  // of these, by the day of the check; evaluations work on copies of it

  // For the question whether something is still to be enrolled:
  ExamLines PassedByNow = {};  // whatever the year and the day
  QStringList GoingOn = {};    // subjects of Records that may be fulfilled later than in the part that is checked
};
// The academic year in which the student was in the year of study that is checked, whatever year's rules apply; 0 = in
// none, or another kind of check. Of who repeated it, the last one up to the year that the user names.
int CheckedYear(const ObligationsQuery& query, const ExamRecords& records);

// Writes what it leaves out. Throws Error when a statement fails.
WorkingSet LoadWorkingSet(const ObligationsQuery& query, Protocol& lines);
