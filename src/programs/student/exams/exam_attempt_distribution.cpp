/*
 * Turns the stored attempts of a row into the two results that are shown, and writes the shown
 * results back to the attempts. On the way back, credit and examination share one helper and
 * differ only in field prefix, allowed attempts and failure mark. The dates decide which attempt
 * counts as the last, so they must be in the row before the results are distributed.
 */
#include "programs/student/exams/exam_attempt_distribution.h"

#include "common/text/text_functions.h"
#include "platform/data/dataset.h"

ShownResults SplitOverallResult(Dataset& record, int creditAttempts, int examAttempts) {
  const QString credit = creditAttempts ? record["ZZAPVYSL"].Text() : QString();
  const QString overall = record["ZVYSL"].Text();
  // An overall result equal to the credit, with no date at the first examination attempt, comes
  // from the credit alone, so the examination shows "-" instead of repeating it.
  const bool onlyCreditTaken = creditAttempts && overall == credit && record["ZKDATUM1"].IsNull();
  return { .Credit = creditAttempts ? DefaultIfEmpty(credit, "-") : QString(),
           .Exam = !examAttempts     ? QString()
                   : onlyCreditTaken ? "-"
                                     : DefaultIfEmpty(overall, "-") };
}

bool IsFailure(const QString& resultOfAttempt) { return IsOneOf(resultOfAttempt, "4FNK-"); }

QString PointsToGrade(int points, bool letterGrades) {
  if (points < 0 || points > 100) return {};
  // From 51 points up, each ten make one letter: 51 to 60 give index 1, E, and 91 to 100 give
  // index 5, A.
  if (letterGrades) return QString("FEDCBA").mid(points <= 50 ? 0 : (points - 41) / 10, 1);
  return points <= 50 ? "4" : points <= 65 ? "3" : points <= 85 ? "2" : "1";
}

namespace {

struct Attempts {  // at the course credit or at the examination
  Dataset& Row;
  QString Prefix;
  int Allowed;

  Field& Of(const char* what, int n) const { return Row[Prefix + what + QString::number(n)]; }

  void Clear() const {
    for (int n = 1; n <= kMostAttempts; ++n) {
      for (const char* what : { "VYSL", "DATUM", "UCIT" }) Of(what, n).Clear();
    }
  }

  void Distribute(const QString& result, const QString& failure) const {
    int last = 0;
    for (int n = 1; n <= kMostAttempts; ++n) {
      if (Of("DATUM", n).IsNull()) {
        // A result that has always been without its day is not lost to an edit of something else.
        if (Of("DATUM", n).Changed() || Of("VYSL", n).Changed()) Of("VYSL", n).Clear();
      } else {
        last = std::min(n, Allowed);
      }
    }
    // With dates at attempts 1 and 2, attempt 1 gets the failure mark and attempt 2 the result. If
    // the last one is forfeited, this loop stores the result nowhere.
    for (int n = 1; n <= last; ++n) {
      if (Of("VYSL", n).Text() != "-") Of("VYSL", n).Set(n == last ? result : failure);
    }
  }
};

}  // namespace

static void DistributeCredit(Dataset& row, const GradingRules& rules) {
  const Attempts attempts{ row, "ZZ", row["POCZZ"].AsInt() };
  if (attempts.Allowed == 0) {
    row["ZZAPVYSL"].Clear();
    return attempts.Clear();
  }
  const QChar kind = GetCharAt(row["ZTYP"].Text(), std::max(1, row["ZNSEM"].AsInt()));
  attempts.Distribute(row["ZZAPVYSL"].Text(), rules.OldCreditMarks && !IsOneOf(kind, "#Q") ? "K" : "N");
}

static void DistributeExam(Dataset& row, const GradingRules& rules) {
  const Attempts attempts{ row, "ZK", row["POCZK"].AsInt() };
  if (attempts.Allowed == 0) {
    row["ZKVYSL"].Clear();
    return attempts.Clear();
  }
  QString result = row["ZKVYSL"].Text().remove('-');
  // Later attempts overwrite earlier ones, so the last with both a date and points decides. Points
  // outside 0 to 100 leave the result empty.
  for (int n = 1; rules.ByPoints && n <= kMostAttempts; ++n) {
    if (!attempts.Of("DATUM", n).IsNull() && !attempts.Of("VYSLB", n).IsNull())
      result = PointsToGrade(attempts.Of("VYSLB", n).AsInt(), rules.LetterGrades);
  }
  const bool letters = rules.LetterGrades || IsOneOf(result, "ABCDEF");
  attempts.Distribute(result, letters ? "F" : IsOneOf(result, "1234") ? "4" : "N");
  // Must follow Distribute, which gives attempt 1 the failure mark when a later one has a date.
  if (result == "=") attempts.Of("VYSL", 1).Set("=");
}

void DistributeAttemptResults(Dataset& row, const GradingRules& rules) {
  DistributeCredit(row, rules);
  DistributeExam(row, rules);
}
