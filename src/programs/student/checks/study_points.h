// What the window of points shows of one study: its enrolled and obtained points by years, parts of the plan and the
// lock, and the counts of its unfulfilled examinations and of its states. A failed statement throws.
#pragma once
#include "domain/checks/obligations_run.h"
#include "domain/rules/credit_totals.h"
#include "programs/student/record/fulfilment_rules.h"

struct TParamsF;

struct PointsByGroup {
  CreditTotals Compulsory = {}, Optional = {};  // only some faculties tell them apart
};
struct PassedCounts {
  int Credits = 0, Exams = 0;
};
struct StudyPoints {
  static constexpr int kYears = 20;
  std::array<PointsByGroup, kYears> Years{};  // of study
  PointsByGroup Groups = {};
  CreditTotals Total = {}, CurrentYear = {}, CurrentSemester = {};
  CreditTotals PlanCompulsory = {}, PlanElective = {}, PlanOptional = {};
  CreditTotals PlanRequired = {}, SemesterRequired = {};  // compulsory and elective together
  int ObtainedUpToLock = 0, EnrolledAfterLock = 0;
  std::array<FulfilmentCounters, 2> Obligations{};
  PassedCounts PassedThisYear = {}, Passed = {};
  int ConditionalEnrolments = 0, Repeats = 0, Interruptions = 0;
};
StudyPoints CountStudyPoints(Dataset& study);  // a row of STUDIUM

// The faculty checks two obligations a year, 1 and 2. Their fulfilment stands in SSPLNIL1 and SSPLNIL2.
struct ObligationPeriod {
  int Year = 0, Semester = 0;  // semester 0 = the whole year
};
ObligationPeriod PeriodOfObligation(const TParamsF& faculty, int obligation);

struct ProposedFulfilment {
  QString Code = {};                 // of SPLNIL; empty = none
  std::optional<Obligations> Check;  // of the plan, unless the examinations alone decide
  ObligationsQuery Query = {};
};
// Stores nothing. When the check has no verdict, there is no code and the caller must not store one.
ProposedFulfilment ProposeFulfilment(Dataset& study, int obligation);

// Reads the main window's row of the study anew, sets these columns and posts it with its history. False: nothing is
// stored, and the user knows why.
bool StoreInStudy(Dataset& study, const QVariantMap& values);
