// A student whose study ends leaves the timetable, the preliminary enrolments, the exam terms, the waiting lists and
// the ceremonies to come. The save of a study, the graduation and the deletion of studies call it.
#pragma once
#include "domain/fees/fee_context.h"

// The running edit enters this state, now or for the next academic year, or moves its beginning to an earlier day. What
// the student has signed up for since then goes either way.
enum class StateOf { Now, NextYear };
bool BeginsSooner(Dataset& study, QChar state, StateOf when = StateOf::Now);
// The day on which the study ends by the edit that is running, now or in the next academic year; null: it does not, or
// had ended by then.
QDate GetEndInEdit(Dataset& study);

struct EndingStudy {
  int Study = 0;
  QDate End = {};
};
// Returns a message for the user about what was removed, and about what was paid for a time after the end. Throws
// DbError.
QString WithdrawEndingStudy(const EndingStudy& study);
// Fees whose whole period lies in a time for which nothing is owed.
struct TimeNotOwed {
  const char* What = "";         // "po konci studia"
  QDate Since = {}, Until = {};  // null = for good
  QString Fees = kStudyFeeTypes;
};
QString NamePaidInVain(int study, const TimeNotOwed& time);  // empty = none of them is paid
bool DeleteWaitlists(int study, bool showErrors = false);
