// Keeps the records (SZZKOUS) of when a study met the conditions of its state-exam subjects and until when it must take
// them. Each operation writes all or nothing, and never deletes a record that was changed by hand.
#pragma once

struct StateExamConditionsQuery {
  int Study = 0;
  QString Faculty = {}, State = {}, Plan = {}, Kind = {}, DiplomaField = {};
  QString CreditFlag = {};  // A credit study, N not
  QString Term = "---";     // only for the log
  int AcademicYear = 0, YearOfStudy = 0;
  QString LogFile = {}, LogSuffix = {};
};
struct StateExamConditions {
  QChar Verdict = 'E';  // K the records are in order, E nothing could be recorded
  bool Ok = false;      // no statement has failed; else Error says when and why
  QString Error = {};
  QStringList Messages = {}, Protocol = {};  // for the user, and the course in detail
  QStringList EnglishLines = {};             // of the check of obligations
};
StateExamConditions RecomputeStateExamConditions(const StateExamConditionsQuery& query);
StateExamConditions CheckKlpConditions(const StateExamConditionsQuery& query);  // deadlines of clausura papers
