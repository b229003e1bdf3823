/*
 * Builds one statement on the examination records out of conditions for the period, the kind of
 * counting and the credit mode, and adds up the rows in order of date, so that the row at which
 * the threshold is reached also gives the day. The helpers return pieces of SQL and put their
 * values into the map that goes with the statement, so text and map have to be built together.
 * SumObtainedCredits returns one sum and knows the rule for scholarships, while
 * SumCreditsPerSubject also splits the sum by subject. A credit mode of 0 gives an empty result
 * without a query.
 */
#include "domain/checks/credit_sums.h"

#include "common/sql/sql_dialect.h"
#include "common/sql/statements.h"
#include "domain/filters/filter_slots.h"
#include "domain/rules/credit_totals.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"

constexpr int kMostRecognisedCredits = 10;
constexpr int kWithRecognised = 4;  // a credit mode

static QString FacultyOf(int study) {
  return Value("select SFAK from STUDIUM where SIDENT = :STUDY", { { "STUDY", study } }).toString();
}

// Turns the period number into a condition that begins with "and", or into nothing for 0. A
// semester of 0 adds no condition of its own, so 120 means the whole of year 2 and 121 its
// semester 1; likewise 20231 is semester 1 of 2023.
static QString PeriodCondition(int period, QVariantMap& values) {
  const auto condition = [&](const char* text, const QVariant& year, int semester = 0) {
    values["PERIOD_YEAR"] = year;
    values["PERIOD_SEMESTER"] = QString::number(semester);
    return QString(" and ") + text + (semester ? " and ZSEM = :PERIOD_SEMESTER" : "");
  };
  if (period == 0) return {};
  if (period <= 20) return condition("ZROC = :PERIOD_YEAR", QString::number(period));
  // A year of study that is not known is stored as "?" and belongs to no period.
  if (period >= 51 && period <= 70)
    return condition("case when ZROC <> '?' then to_number(ZROC) end <= :PERIOD_YEAR", period - 50);
  if (period == 99) {
    QString filters;
    // The line break keeps a comment at the end of a filter from swallowing the closing bracket.
    for (const QString& filter : GetListConditions(tbZKOUS)) filters += " and (" + PrepareSql(filter) + "\n)";
    return filters;
  }
  if (period >= 111 && period <= 212)
    return condition("ZROC = :PERIOD_YEAR", QString::number((period - 100) / 10), period % 10);
  if (period > 9999) return condition("ZSKR = :PERIOD_YEAR", QString::number(period / 10), period % 10);
  return condition("ZSKR = :PERIOD_YEAR", QString::number(period));
}

static bool CountsRecognised(int creditMode) { return creditMode != 1 && creditMode != 2; }

// `foreign` begins with "or" and names further rows that count as if they had been passed here.
static QString ObtainedCondition(int creditMode, const QString& foreign = {}) {
  const QString passed = "(ZSPLSEM = 'S'" + foreign + ")", once = " and not " + CreditsBroughtBefore(creditMode);
  if (ParBodyDleSplCelk)
    return (CountsRecognised(creditMode) ? "ZSPLCELK = 'S'" : "ZSPLCELK = 'S' and " + passed) + once;
  return (creditMode == 3 || creditMode == 4 ? "ZSPLSEM in ('S', 'U')" : passed) + once;
}

static QString EnrolledCondition(int creditMode, const QString& foreign = {}) {
  return CountsRecognised(creditMode) ? QString() : " and (ZSPLSEM <> 'U'" + foreign + ")";
}

static QString LimitCondition(const QDateTime& until, QVariantMap& values) {
  if (until.isNull()) return {};
  values["UNTIL"] = until;
  // A record without ZDATUM is measured by ZDZAPIS. The moment of the limit itself still counts.
  return " and nvl(ZDATUM, ZDZAPIS) <= :UNTIL";
}

static QString LastYearCondition(int lastYear, QVariantMap& values) {
  if (lastYear == 0) return {};
  values["LAST_YEAR"] = QString::number(lastYear);
  return " and ZSKR <= :LAST_YEAR";
}

static QString StateExamCondition(int creditMode) {
  return creditMode == 2 || creditMode == 3 ? " and ZTYP not in ('1', 'D', 'I', 'M')" : "";
}

CreditSum SumObtainedCredits(const CreditSumQuery& query) {
  const int creditMode = query.CreditMode > 1000 ? query.CreditMode - 1000 : query.CreditMode;
  const int countMode = query.CountMode > 100 ? query.CountMode - 100 : query.CountMode;
  if (creditMode == 0) return {};
  // The study's faculty is looked up just for a mode above 1000, since the test of the mode comes
  // first.
  const bool recognisedRule = query.CreditMode > 1000 && SameCode(Settings().OrgFac16, FacultyOf(query.Study));
  const QString foreign = recognisedRule ? " or (ZPOVINN like 'X%' and PSTAT <> '203')" : "";

  QVariantMap values{ { "STUDY", query.Study } };
  // The catalogue may have ended a subject before its second half.
  QString sql = R"(
    select ZBODY, ZDATUM, ZSPLSEM
      from ZKOUS left join POVINN on POVINN = ZPOVINN and ZSKR between VPLATIOD and VPLATIDO
     where ZIDENT = :STUDY and exists (select 1 from POVINN k where k.POVINN = ZPOVINN))";
  sql += PeriodCondition(query.Period, values) + LastYearCondition(query.LastYear, values);
  // Looks at the letter of ZTYP at position ZNSEM: in a ZTYP of "ZK", position 2 gives K, which
  // passes, and position 1 gives Z, which does not.
  if (query.CountMode > 100) sql += " and substr(ZTYP, to_number(ZNSEM), 1) in ('*', '#', 'K', 'S', 'F')";
  if (countMode != 2) sql += LimitCondition(query.Until, values);
  if (countMode == 1) sql += " and " + ObtainedCondition(creditMode, foreign);
  if (countMode == 2) sql += EnrolledCondition(creditMode, foreign);
  if (countMode == 3) sql += " and " + ObtainedCondition(kWithRecognised);
  sql += StateExamCondition(creditMode);
  if (!query.Condition.isEmpty()) sql += " and (" + query.Condition + ")";

  CreditSum sum;
  int recognised = 0;
  bool reached = false;
  for (Dataset& row : Rows(sql + " order by ZDATUM, ZMARX, ZNSEM", values)) {
    const bool capped = recognisedRule && countMode == 3 && row["ZSPLSEM"].Text() == "U";
    (capped ? recognised : sum.Credits) += row["ZBODY"].AsInt();
    // The exchange lets the first row that reaches the threshold set the date, and no later one.
    // Credits held in recognised are not in the sum yet, so they cannot bring the date forward.
    if (sum.Credits >= query.Threshold && !std::exchange(reached, true)) sum.Reached = row["ZDATUM"].AsDate();
  }
  // With 14 recognised credits and 30 others the sum is 40.
  sum.Credits += std::clamp(recognised, 0, kMostRecognisedCredits);
  return sum;
}

QString ObtainedCreditsText(const QString& study, int period) {
  const int id = study.trimmed().toInt();
  const int creditMode = GetFacultyParams(IsMultiFaculty ? FacultyOf(id) : InstallationCode).pmBody;
  return QString::number(SumObtainedCredits({ .Study = id, .CreditMode = creditMode, .Period = period }).Credits);
}

SubjectCredits SumCreditsPerSubject(const CreditSumQuery& query) {
  if (query.CreditMode == 0) return {};
  QVariantMap values{ { "STUDY", query.Study } };
  QString sql = "select ZPOVINN, ZBODY, ZDATUM from ZKOUS where ZIDENT = :STUDY and ZBODY <> 0";
  sql += PeriodCondition(query.Period, values) + LastYearCondition(query.LastYear, values);
  const QString obtained = ObtainedCondition(query.CreditMode) + LimitCondition(query.Until, values);
  if (query.CountMode == 1) {
    sql += " and " + obtained;
  } else if (query.CountMode == 2) {
    sql += EnrolledCondition(query.CreditMode);
  } else {
    // For 2024 this takes what was obtained before 2024 and everything enrolled in it, obtained or
    // not. The outer brackets keep the "or" from undoing the conditions on the study and the
    // period. Until limits the earlier years alone.
    sql += " and (ZSKR < :YEAR and " + obtained + " or ZSKR = :YEAR)";
    values["YEAR"] = QString::number(query.CountMode);
  }
  sql += StateExamCondition(query.CreditMode);

  SubjectCredits credits;
  bool sought = query.CountMode == 1 && (query.Period == 0 || (query.Period >= 51 && query.Period <= 70));
  // Undated records come first, so a reached threshold has a date unless they reach it by
  // themselves.
  for (Dataset& row : Rows(sql + " order by ZDATUM nulls first, ZMARX, ZNSEM", values)) {
    credits.Lines[row["ZPOVINN"].Text().trimmed()] += row["ZBODY"].AsInt();
    credits.Total += row["ZBODY"].AsInt();
    if (credits.Total >= query.Threshold && std::exchange(sought, false)) credits.Reached = row["ZDATUM"].AsDate();
  }
  return credits;
}
