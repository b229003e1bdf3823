// The two dialogs in which the office records by hand that a study has met the conditions of parts of the state
// examination. The tab "Podmínky SZ" opens them with the study's row; true means that records were added.
#pragma once
#include "domain/rules/state_exam_deadline.h"

bool AddStateExamConditionManually(Dataset& study, const QString& studentName);
bool FillStateExamConditionRecords(Dataset& study, const QString& studentName);  // those of the plan that are missing

// For conditions that were met on that day. One faculty counts by academic years outside the credit system, unless
// told otherwise. Throws Error when the faculty has not set the length.
struct DeadlineRule {
  bool ApplyCutoff = true;
  bool MayCountByYears = true;
};
StateExamDeadline DeadlineOfStudy(Dataset& study, const QDate& met, const DeadlineRule& rule = {});

void RequireNoConditionRecord(int study, const QString& subject);  // throws Error when the study has one
