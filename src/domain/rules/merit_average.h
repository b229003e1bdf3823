// The average that decides on a merit scholarship, by the rules of the faculty and the student's way through the years.
// The scholarship run asks for every study of a faculty.
#pragma once

struct TParamsF;

struct ScholarshipAverageQuery {
  int Study = 0, Person = 0;
  QString Faculty = {}, Kind = {}, Plan = {}, Programme = {};  // the kind of study on the decisive day
  bool CreditStudy = false;
  int AcademicYear = 0;
  QString RuleCode = {};                   // 19 characters, see DefaultScholarshipRuleCode
  int CreditsMode = -1, AverageKind = -1;  // see MeritScholarshipAverageKind
  QDate PeriodStart = {}, PeriodEnd = {}, DecisiveDate = {};
};
enum ScholarshipProblem {
  NoPlanBlocks = 4,
  EmptyPlanBlock = 8,
  NotCreditStudy = 32,
  PreviousStudyUndecided = 64,
  InputMissing = 128
};
struct ScholarshipAverage {
  int Average = 0;          // times 100; minus the problems when there are any; -1 = the year of study is not known
  int Problems = 0;         // a sum of ScholarshipProblem
  QString Notes = {};       // each ends with "#"
  bool Individual = false;  // to be solved one by one
};
// Throws Error.
ScholarshipAverage ComputeScholarshipAverage(const ScholarshipAverageQuery& query, const TParamsF& rules);

// Some faculties change the average by what the student did besides.
struct ScholarshipCredits {
  int UntilDecisiveDate = 0;             // obtained
  int InPeriod = 0, MissedInPeriod = 0;  // obtained and not
};
int AdjustScholarshipAverage(int average, const QString& faculty, const ScholarshipCredits& credits);

struct ScholarshipCreditsQuery {
  int Study = 0, YearOfStudy = 0;
  int Semester = 0;         // 0 = both
  QString Condition = {};   // on ZKOUS, written by the program
  bool Percentage = false;  // of all credits
};
int CountCreditsForScholarship(const ScholarshipCreditsQuery& query);  // those not obtained

struct MeritAverageSettings {
  QString Faculty = {};
  int Recognised = 0;     // 0 to 3: 1 and 3 count in the average, 2 and 3 in the credits
  int FailingGrades = 0;  // 0 to 4
  bool GradedCreditsCount = true;
};
struct MeritAverageKind {
  int CreditsMode = -1, AverageKind = -1;
};
MeritAverageKind MeritScholarshipAverageKind(const MeritAverageSettings& settings);
QString DefaultScholarshipRuleCode(const QString& faculty);  // empty = none
