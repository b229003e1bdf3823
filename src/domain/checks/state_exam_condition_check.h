// Keeps the records of when a study met the conditions of its state-exam subjects and until when it must take them.
#pragma once

struct StateExamConditionsQuery {
  int Study = 0;
  QString Faculty = {}, State = {}, Plan = {}, Kind = {}, DiplomaField = {};
  QString CreditFlag = {};  // A credit study, N not
  QString Term = "---";
  int AcademicYear = 0, YearOfStudy = 0;
  QDate StateSince = {}, StateUntil = {};
  QString LogFile = {}, LogSuffix = {};
  bool KeepTransaction = false;  // the caller holds one
};
struct StateExamConditions {
  QChar Verdict = 'E';  // K the records are in order, E not
  bool Ok = false;
  QString Error = {};
  QStringList Messages = {}, Protocol = {};
};
StateExamConditions RecomputeStateExamConditions(const StateExamConditionsQuery& query);
StateExamConditions CheckKlpConditions(const StateExamConditionsQuery& query);  // deadlines of clausura papers
