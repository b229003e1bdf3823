/*
 * Holds two ways of rounding to a whole number, next to functions that return fixed values, such
 * as 5 for the default kind of average.
 */
#include "rules/study_averages.h"
int ComputeStudyAverage(const AverageQuery&) { return 0; }
DbAverage RunAverageFunction(const DbAverageQuery&) { return {}; }
int GetDbAverage(const DbAverageQuery&) { return 0; }
int DefaultAverageKind() { return 5; }
QString ExamSignCondition() { return {}; }
QString FormatStudyAverage(int, int) { return {}; }
void AddExamTypeConditions(const QString&, int, QStringList&) {}
bool ExamCountsForAverage(int, QChar, QChar) { return false; }
bool IsCountedGrade(QChar, const QString&, bool) { return false; }
QString GradeListWithValue(double, const QString&) { return {}; }
int CountExamRecords(const ExamCountQuery&) { return 0; }
int CountRepeatedAttempts(const ExamCountQuery&) { return 0; }
void AddExamToAverage(const AveragedExam&, const QString&, AverageParts&) {}
// Negative values are mirrored, so 2.5 gives 3 and -2.5 gives -3.
int RoundHalfAway(double value) { return int(value < 0 ? -std::floor(-value + 0.5) : std::floor(value + 0.5)); }
// Under the default rounding mode a tie goes to the even neighbour: 2.5 gives 2, 3.5 gives 4.
int RoundHalfEven(double value) { return int(std::nearbyint(value)); }
