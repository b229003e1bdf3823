// Averages of a study's grades by the rules of its faculty, and counts of its examinations. An average is a whole
// number, the mean grade times 100.
#pragma once

// Kinds: 0 none; 5 as the database computes it; below 2000 old ones, which few installations still use; 2000 to 3999 by
// their digits:
//   2... with recognised examinations, 3... without
//   .0.. only what was passed or recognised   .1.. everything graded   .2.. who did not come has a four
//   .3.. last grades only                     .4.. failed attempts count only where the subject was not passed
//   ..0. weighted by credits, ..1. not; failed attempts count as fours
//   ...1 without graded credits   ...2 failed attempts are averaged into the grade   ...3 both
struct AverageQuery {
  int Study = 0;
  QString Faculty = {};
  int Period = 0;  // 0 all; 1 to 20 a year of study; 121 its semester; 2019 an academic year; 20191 its semester
  int Kind = 5;
  QString Condition = {};    // on ZKOUS, written by the program
  QDateTime Until = {};      // of the results; null = all
  bool Truncate = false;     // else rounded
  bool UseAttempts = false;  // each attempt counts by itself

  // When the average is below two: without the two that has the most credits. For weighted kinds.
  bool ForgiveOneTwo = false;

  // At one faculty subjects weigh by what they are. The languages stand in the order of the other subjects.
  const QStringList *MainSubjects = nullptr, *OtherSubjects = nullptr, *OtherLanguages = nullptr;
};
int ComputeStudyAverage(const AverageQuery& query);  // 0 when nothing counts; throws DbError

// What the last average was made of; each computation overwrites it.
inline int LastAverageSum = 0, LastAverageCount = 0, LastAverageRows = 0, LastAverageAttempts = 0;

struct DbAverageQuery {
  QString Faculty = {}, Type = {};  // "STUD" or "VYZN"
  QString Condition = {};           // on ZKOUS, written by the program
  int Study = 0, YearOfStudy = 0;   // 0 = all years
};
struct DbAverage {
  int Average = 0, Sum = 0, Count = 0;
};
DbAverage RunAverageFunction(const DbAverageQuery& query);  // throws DbError
int GetDbAverage(const DbAverageQuery& query);
int AverageAtGraduation(int study, const QString& faculty);  // as SABSPRUM keeps it
int DefaultAverageKind();                                    // of this installation
QString ExamSignCondition();                                 // of this installation; empty = none
QString FormatStudyAverage(int study, int period);           // "1,56", or empty

// Lines for a statement over ZKOUS: the kinds of examinations that an average kind or a code of CountExamRecords takes.
void AddExamTypeConditions(const QString& faculty, int code, QStringList& sql);
bool ExamCountsForAverage(int kind, QChar type, QChar secondSign);
bool IsCountedGrade(QChar result, const QString& faculty, bool codedKind);
// Condition on ZVYSL; never true when no grade has the value.
QString GradeListWithValue(double value, const QString& faculty);

struct ExamCountQuery {
  QString Faculty = {};
  int Study = 0, Period = 0;  // 0 all, 1 to 20 a year of study, else an academic year
  // 99 recognised, 104 recognised state-exam parts, 300 + average kind those with a three, else what is not fulfilled.
  int Code = 0;
};
int CountExamRecords(const ExamCountQuery& query);  // throws DbError
// Failed ones before passed examinations; Code is the average kind.
int CountRepeatedAttempts(const ExamCountQuery& query);

// One examination's part in an average.
struct AveragedExam {
  int Kind = 0;  // 42, 143, 144 or one of the old kinds
  QChar Result = {}, Attempt = {};
  int Weight = 0;
  bool UseAttempts = false;
};
struct AverageParts {
  int Sum = 0, Count = 0;
};
void AddExamToAverage(const AveragedExam& exam, const QString& faculty, AverageParts& parts);
int RoundHalfAway(double value);
int RoundHalfEven(double value);
