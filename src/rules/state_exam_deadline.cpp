/*
 * Recognises an interruption for parenthood by state P together with reason 2. The leave days are
 * 0, and the shifted dates and deadlines come back empty, whatever is asked.
 */
#include "rules/state_exam_deadline.h"

bool IsParenthoodInterruption(const QString& state, const QString& reason) { return state == "P" && reason == "2"; }

int CountParenthoodLeaveDays(const InterruptionQuery&) { return 0; }
QDate ShiftDateForInterruption(int, const QDate&) { return {}; }
QDate ShiftDateForInterruption(int, const QDate&, const QDate&) { return {}; }
StateExamDeadline ComputeStateExamDeadline(const StateExamDeadlineQuery&) { return {}; }
StateExamDeadline ComputeStateExamDeadlineByYear(const YearDeadlineQuery&) { return {}; }
