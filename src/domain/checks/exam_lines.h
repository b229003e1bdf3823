// The lines that checks and enrolments pass to each other: the examination records of a study, the working set that is
// made of them, and the subjects chosen for an enrolment. Only selection lines also exist as text, because the editors
// of subject codes and the clipboard hold them; nobody else cuts their columns.
#pragma once

struct ExamRecord {                            // one row of ZKOUS; a number that the row lacks is 0
  QString Subject = {}, Pair = {}, Type = {};  // ZPOVINN, ZMARX, ZTYP
  int Part = 1;                                // ZNSEM
  int Year = 0, Semester = 0;
  int MovedTo = 0;       // ZSKR2
  int YearOfStudy = -1;  // -1 when it is not known
  int Credits = 0, TotalCredits = 0;
  QChar Result = {}, CreditResult = {};                       // ZVYSL, ZZAPVYSL
  int Attempt = 0, CreditAttempt = 0;                         // ZVT, ZZAPVT
  QChar SemesterResult = {}, Fulfilment = {}, AllParts = {};  // ZSPLSEM, ZSPLCELK, ZSPLVSESEM
  bool RequisitesWaived = false;
  QDateTime Date = {}, Enrolled = {};

  bool IsAfter(const QDateTime& limit) const;  // false without a limit
  bool IsBy(const QDateTime& limit) const;     // true without a limit; false for a record without any date
};
using ExamRecords = std::vector<ExamRecord>;

struct ExamLine {  // one enrolment of a subject with both its parts, or what an evaluation has found out about a code
  QString Subject = {};
  QChar Fulfilment = {};  // S fulfilled, N not, Z stands in the enrolment that is being checked
  int Credits = 0;
  QDate Date = {};
  bool Synthetic = true;  // false for a line of a record; only those have the members below
  QString Pair = {}, Type = {};
  int Year = 0, Semester = 0;
  int MovedTo = 0;  // 0 when the fulfilment was not moved to another year
  int YearOfStudy = -1;
  QChar Result = {};
  QStringList By = {};  // of a synthetic line: the subjects of which any one replaces this one
};
using ExamLines = std::vector<ExamLine>;  // the working set

struct ExamLinesQuery {
  int Study = 0;
  QChar Mode = 'S';        // S the fulfilled ones; * all, by subject and time; else all in the order of enrolment
  QString Condition = {};  // on ZKOUS z1, written by the program
  QDateTime Until = {};    // mode S: only what was fulfilled by then; null = all
};
ExamLines LoadExamRecordLines(const ExamLinesQuery& query);  // throws DbError

// The two halves of it, for those who need the rows as well. The records come in the order of enrolment.
ExamRecords LoadExamRecords(int study, const QString& condition = {}, bool forUpdate = false);
ExamLines MakeExamLines(ExamRecords records, QChar mode, const QDateTime& until = {});

// A subject chosen for enrolment. As text: the code in columns 1-10, Pair in 11-15, Semester in 16, Carried in 17,
// DoctoralItem in 18-27, and "@" at the end for IgnoreRequisites. A bare code is a selection line, too.
struct SelectionLine {
  QString Subject = {};
  QString Pair = {};  // of an earlier record whose attempts the new one takes over
  int Semester = 0;   // 1, 2, 3 both; 0 = not given
  QString Carried = {};
  QString DoctoralItem = {};  // PZPHDPOVID
  bool IgnoreRequisites = false;
};
SelectionLine ReadSelectionLine(const QString& text);
QString WriteSelectionLine(const SelectionLine& line);
