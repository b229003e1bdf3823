// The examinations of the current study as the tab "Zkoušky" lists them, and what the history keeps when one of a
// locked period changes. Every command that changed examinations opens them anew here.
#pragma once

// The cursor goes to that examination; with a year alone, or when it is not there, to the first one of the current
// academic year; without a year to the last one.
void OpenExamsQuery(const QString& year = {}, const QString& semester = {}, const QString& pair = {});
void LocateExam(const QString& year, const QString& semester, const QString& pair);
void FocusExamGrid();

// Is the academic year with its semester within a locked period ("20231")? An empty period locks nothing.
bool IsOnOrAfterYearSemester(const QString& period, const QString& year, const QString& semester);

struct ExamHistoryRow {
  QString Study = {};
  QString Kind = "E";    // E examinations, R theses
  QString Subkind = {};  // + new, - deleted, B credits, U recognition, Z result, 3 not to be repeated
  QString Description = {}, Info = {}, YearOfStudy = {}, Year = {};
};
int InsertExamHistoryRow(const ExamHistoryRow& row);  // tells the user; the key, negative = failed

struct ExamOutcome {
  QString Result = {}, Attempt = {}, Date = {};
};
struct ExamResultChange {
  QString LockedPeriod = {};  // of the study
  QString Study = {}, YearOfStudy = {};
  QString Subject = {}, Types = {}, Part = {};       // ZPOVINN, ZTYP, ZNSEM
  QString Year = {}, Semester = {}, MovedYear = {};  // ZSKR, ZSEM, ZSKR2
  ExamOutcome Before = {}, Now = {};
};
int LogLockedExamResultChange(const ExamResultChange& change);  // the key, -1 = nothing was written
