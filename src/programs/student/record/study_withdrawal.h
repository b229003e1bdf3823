// A student whose study ends leaves the timetable, the preliminary enrolments, the exam terms, the waiting lists and
// the ceremonies to come. The save of a study, the graduation and the deletion of studies call it.
#pragma once
class Dataset;

// The day on which the study ends by the edit that is running, now or in the next academic year; null: it does not, or
// had ended before.
QDate GetEndInEdit(Dataset& study);

struct EndingStudy {
  int Study = 0;
  int Year = 0;  // academic year from which it is withdrawn
  QDate End = {};
};
// Returns a message for the user about what was removed. Throws DbError.
QString WithdrawEndingStudy(const EndingStudy& study);
bool DeleteWaitlists(int study, bool showErrors = false);
