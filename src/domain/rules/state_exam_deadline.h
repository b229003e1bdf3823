// Until when a student must take the state examination after meeting its conditions: interruptions and parental leave
// extend the time. The student window, changes of the study's state and the checks of obligations use it.
#pragma once
#include "domain/rules/interruption_days.h"

bool IsParenthoodInterruption(const QString& state, const QString& reason);

// Days of leave during an individual plan for parenthood that were not interrupted anyway. The query needs its Row.
int CountParenthoodLeaveDays(const InterruptionQuery& period);

QDate ShiftDateForInterruption(int study, const QDate& start);  // out of an interruption; throws DbError
// By the interruptions since the start, to a working day.
QDate ShiftDateForInterruption(int study, const QDate& deadline, const QDate& start);

struct StateExamDeadline {
  QDate Start = {}, End = {};
};
struct StateExamDeadlineQuery {
  int Study = 0;
  int Months = 0;
  QDate ConditionsMet = {};  // null: the start and end of `otherwise` are extended as they are
  StateExamDeadline Otherwise = {};
  bool ApplyCutoff = false;  // at the university no deadline runs after a fixed day
};
StateExamDeadline ComputeStateExamDeadline(const StateExamDeadlineQuery& query);

struct YearDeadlineQuery {
  int Study = 0;
  int Months = 0;
  QDate ReferenceDate = {};
  bool IndividualPlan = false;
};
StateExamDeadline ComputeStateExamDeadlineByYear(const YearDeadlineQuery& query);
