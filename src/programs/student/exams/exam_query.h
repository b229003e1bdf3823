// The examinations of the current study as the tab "Zkoušky" lists them, and what the history keeps when one of a
// locked period changes. Every command that changed examinations opens them anew here.
#pragma once

class Dataset;

// The cursor goes to that examination; with a year alone, or when it is not there, to the first one of the current
// academic year; without a year to the last one.
void OpenExamsQuery(const QString& year = {}, const QString& semester = {}, const QString& pair = {});
void LocateExam(const QString& year, const QString& semester, const QString& pair);
void FocusExamGrid();
void ReopenExams();  // the cursor returns to the current examination, and the marks stay

// Edits the current row of the tab with every field writable, and stores it with its history and with what `alsoStore`
// writes in one transaction. `edit` may ask the user, and false gives the edit up. So does a failure, which is shown.
bool ChangeCurrentExam(const std::function<bool()>& edit, const std::function<void()>& alsoStore = {});
// The post for the Store of a SaveRecord: what the history has to tell goes into the notes.
void PostExam(Dataset& exam, QStringList& notes);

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
ExamResultChange ResultBeforeChange(Dataset& exam, const QString& lockedPeriod);  // all but Now, from a row of ZKOUS
QString DescribeFormerResult(const ExamResultChange& change);
int LogLockedExamResultChange(const ExamResultChange& change);  // the key, -1 = nothing was written
