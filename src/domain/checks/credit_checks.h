// Compares the credits or points of a study with the thresholds of its plan. The checks of obligations and of
// enrolment, the distinction and the batch of averages use it. A failed statement throws.
#pragma once
#include "domain/checks/check_definitions.h"
#include "domain/checks/credit_sums.h"
#include "domain/checks/enrolment_subjects.h"
#include "domain/checks/plan_contents.h"
#include "domain/checks/protocol.h"

struct PlanCreditsQuery {
  int Study = 0;
  QString Faculty = {};
  bool CreditStudy = false;  // else its credits are called points
  QChar Kind = 'P';          // P obtained credits, Z enrolled ones, V only what the share of optional subjects does
  QString StudyPlan = {}, Plan = {}, Term = {};
  CheckDefinition Item = {};  // HODN1 for S, HODN2 for D, HODN3 for O, HODN4 the optional share, HODN5 the most for D
  SubjectCredits Credits = {};
  SubjectClass Required = {};  // all other subjects are optional
  int LastYear = 0;            // as for the sum of the credits
  bool Failed = false;         // an earlier check has failed, which makes this one N
};
struct PlanCredits {
  // A letter of CombineCheckResult. Kind V gives "1" when the limit on optional credits makes the study fail, "0" when
  // it does not, and "-" without such a limit.
  QChar Verdict = '-';
  Protocol Lines = {};
  int Counted = 0;  // the credits within that limit
};
PlanCredits CheckPlanCredits(const PlanCreditsQuery& query);

struct CreditCheckQuery {
  int Study = 0;
  QString Faculty = {};
  bool CreditStudy = false;
  QChar Kind = 'Z';
  QString Plan = {}, Term = {};
  int CountMode = 1;  // as for SumCreditsPerSubject
  QDateTime Until = {};
  QStringList SubPlansTaken = {};  // whose credit items are not looked at
  SubjectClass Required = {};      // see LoadRequiredSubjects
  EnrolmentLines Further = {};     // count with their ECTS credits
};
PlanCredits EvaluateCreditCheck(const CreditCheckQuery& query);  // by the plan's first credit item; "-" without one
