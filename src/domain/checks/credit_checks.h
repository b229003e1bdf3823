// Checks of a study plan that count credits or points.
#pragma once

struct PlanCreditsQuery {
  int Study = 0;
  QChar Kind = 'P';  // P obtained credits, Z enrolled ones, V only the share of optional subjects
  QString StudyPlan = {}, Plan = {}, Term = {};
  QString FailureReason = {};
  double OptionalShare = -1, FacultyShare = 0;  // per cent
  int CreditMode = 0;
  int Credits = -1;  // obtained; -1 = to be computed
  int Required = 0, Minimum = 0, Repetition = 0, ConditionalMax = 0;
  bool CreditStudy = false;
  QStringList CompulsorySubjects = {}, CreditLines = {};  // lines of SumCreditsPerSubject
  QDateTime Until = {}, Reached = {};
};
struct PlanCredits {
  QChar Verdict = '-';  // S fulfilled, D at least the minimum, O for repetition, N not, - not checked
  QStringList Lines = {}, EnglishLines = {};
};
PlanCredits CheckPlanCredits(const PlanCreditsQuery& query);  // throws Error
