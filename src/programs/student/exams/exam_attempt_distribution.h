// The grid of results shows one result for the course credit (ZZAPVYSL) and one for the examination (ZKVYSL), while the
// record keeps one for each attempt. Here each is derived from the other. A row also has POCZZ and POCZK, the numbers
// of attempts that it allows.
#pragma once

class Dataset;

constexpr int kMostAttempts = 5;
constexpr int kDaysOfOneTerm = 3;  // nobody sits two terms so soon after each other

struct ShownResults {
  QString Credit = {}, Exam = {};
};
ShownResults SplitOverallResult(Dataset& record, int creditAttempts, int examAttempts);  // from a row of ZKOUS

struct GradingRules {
  bool LetterGrades = false;    // A to F
  bool OldCreditMarks = false;  // K and Z in place of N and P
  bool ByPoints = false;
};
// The last attempt that has a date gets the shown result, those before it the mark of a failure. Forfeited ones stay.
void DistributeAttemptResults(Dataset& row, const GradingRules& rules);

bool IsFailure(const QString& resultOfAttempt);  // also of one that was forfeited

QString PointsToGrade(int points, bool letterGrades);  // empty outside 0 to 100
