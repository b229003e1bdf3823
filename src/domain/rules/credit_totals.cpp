/*
 * Adds one examination record at a time to running totals of enrolled and obtained credits. The
 * SQL condition and the sums share the rule on recognised records and the switch
 * ParBodyDleSplCelk, so a change to either concerns both.
 */
#include "domain/rules/credit_totals.h"

#include "shell/session_state.h"

static bool IsStateExamPart(QChar type) { return QStringLiteral("1DIM").contains(type); }

static bool CountsRecognised(int pointsMode) { return pointsMode != 1 && pointsMode != 2; }

QString CreditsBroughtBefore(int pointsMode) {
  const QString obtained = ParBodyDleSplCelk ? "e.ZSPLCELK = 'S'" : "e.ZSPLSEM in ('S', 'U')";
  const QString recognised = CountsRecognised(pointsMode) ? " or e.ZBODY >= ZKOUS.ZBODY" : "";
  // An earlier record has the same study, subject and semester and a lower ZMARX. The nvl lets
  // records without a sign take part, since a null would fail the comparison with 'R'.
  return "exists (select 1 from ZKOUS e where e.ZIDENT = ZKOUS.ZIDENT and e.ZPOVINN = ZKOUS.ZPOVINN"
         " and e.ZNSEM = ZKOUS.ZNSEM and e.ZMARX < ZKOUS.ZMARX and nvl(e.ZSIGN, '-') <> 'R' and " +
         obtained + " and (ZKOUS.ZSKR0 = e.ZSKR or (e.ZSPLSEM in ('S', ZKOUS.ZSPLSEM)" + recognised +
         ") and not exists (select 1 from POVINN r where r.POVINN = ZKOUS.ZPOVINN and r.PLZEOPAKOVAT = 'T')))";
}

void AccumulateExamCredits(const ExamCredits& exam, CreditTotals& totals) {
  const int mode = exam.PointsMode;
  if (exam.Credits == 0) return;
  if (!CountsRecognised(mode) && exam.SemesterResult == 'U') return;
  if ((mode == 2 || mode == 3) && IsStateExamPart(exam.ExamType)) return;
  totals.Enrolled += exam.Credits;
  // The repeated record still counts as enrolled: 5 credits taken twice and passed the first time
  // give 10 enrolled and 5 obtained.
  if (exam.BroughtBefore) return;
  if ((ParBodyDleSplCelk ? exam.TotalResult : exam.SemesterResult) != 'N') totals.Obtained += exam.Credits;
}

void AccumulateExamCreditsByGroup(const ExamCredits& exam, QChar group, CreditTotals& groupP, CreditTotals& others) {
  AccumulateExamCredits(exam, group == 'P' ? groupP : others);
}
