// The state of one check of obligations while it runs, and the kinds of checks that work on it. Only the files of this
// folder include it; everybody else calls RunObligationsCheck.
#pragma once
#include "domain/checks/catalogue_reader.h"
#include "domain/checks/check_definitions.h"
#include "domain/checks/check_log.h"
#include "domain/checks/plan_contents.h"
#include "domain/checks/working_set.h"
#include "shell/faculty_parameters.h"

struct RunningCheck : ObligationsQuery, WorkingSet {
  const TParamsF& Faculty = GetFacultyParams(Study.Faculty);
  CatalogueReader Catalogue{};
  CheckLog Log{};
  Wording Suffix = {};  // " ke dni …" when there is a date limit
  bool Relief = false;  // the study is checked by the items of the year before

  // These grow from sub-plan to sub-plan. Irreplaceable are the compulsory subjects without those that may replace
  // them.
  SubjectClass Compulsory = {}, Elective = {};
  QStringList Irreplaceable = {};
  QStringList FailedSubPlans = {};  // of those that are checked first
  bool StateExamFailed = false;
  bool HasItems = false;
  QStringList CheckedSubjects = {};
};

struct SubPlanCheck {  // what the terms of one sub-plan write
  SubPlan Plan = {};
  Protocol Lines = {};
  Protocol Remarks = {};  // each begins with X, to stand above the lines, or with Y, to stand below them
  std::vector<StateExamSubject> StateExamSubjects = {};
};

struct TermCheck {  // one term of one sub-plan
  RunningCheck& Run;
  SubPlanCheck& Part;
  QString Term = {};
  bool ReportMissing = true;  // says so when there is no item or no state-exam subject
  Protocol& Lines = Part.Lines;

  bool IsStateExam() const { return Term.startsWith("SZ"); }
};

struct ItemResult {
  QChar Verdict = '-';
  QDateTime Met = {};  // when it was fulfilled; null = not known
};

// plan_term_check.cpp
ItemResult CheckPlanTerm(TermCheck& check);
void CheckDoctoralEvaluation(const RunningCheck& run, Protocol& lines);

// item_result_lines.cpp
struct SubjectItem {
  QString Code = {};
  QChar Kind = 'M';  // M tells only what an unfulfilled group has achieved, N also its members
  bool FailsSoftly = false, UseInterchangeable = false;
};
ItemResult EvaluateSubjectItem(TermCheck& check, const SubjectItem& item, ExamLines& lines);

// credit_items.cpp
ItemResult CheckCreditItem(TermCheck& check, const CheckDefinition& item);
ItemResult CheckYearCredits(TermCheck& check, const CheckDefinition& item);
ItemResult CheckBigGroupByRecords(TermCheck& check, const CheckDefinition& item);
ItemResult CheckBigGroupBySubjects(TermCheck& check, const CheckDefinition& item);

// compulsory_and_language_checks.cpp
QChar CheckEarlierCompulsorySubjects(TermCheck& check);
QChar CheckUnfulfilledCompulsorySubjects(TermCheck& check);
QChar CheckForeignLanguageCredits(TermCheck& check, const CheckDefinition& item);
QChar CheckFailedStateExamAttempts(TermCheck& check);
void CheckRepeatedEnrolments(TermCheck& check);

// next_year_check.cpp
QChar CheckNextYearEnrolment(TermCheck& check);
