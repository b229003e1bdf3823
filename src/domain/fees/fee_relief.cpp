/*
 * Tests the fee for longer study against each bachelor's study that the payer completed before
 * enrolling, and stores every verdict in POPULEVY. Evaluate joins two independent calculations:
 * the day on which the allowance ran out, from the periods stored in POPSIMSA under the fee's ID,
 * and the check of both studies' total length, from POPSIMS and the study history. The periods
 * must therefore be stored before OR042007 is called. Most results depend on today's date, so a
 * later run may differ.
 */
#include "domain/fees/fee_relief.h"

#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "domain/fees/obligation_rule.h"
#include "domain/rules/day_ranges.h"
#include "domain/rules/study_history.h"
#include "platform/house.h"
#include "platform/one_of.h"
#include "shell/session_state.h"

namespace {

// The months that one fee covers; a reduction is counted in sixths.
constexpr int kFeeMonths = 6;

// Faculty, programme and day of enrolment together identify a study; the end and the length may
// differ between sources.
struct Bachelor {
  QString Faculty, Programme;
  QDate Enrolled, Ended;
  int Length;  // tenths of a year
  bool Is(const QString& faculty, const QString& programme, const QDate& enrolled) const {
    return Faculty == faculty && Programme == programme && Enrolled == enrolled;
  }
};

// Day ranges include both ends. They may overlap until they are merged, and a day must not be
// counted twice.
struct FeePeriods {
  DayRanges Current, Failed, OfBachelor;
  bool OtherGraduation = false;
};

// The same study can come from both tables and in several period rows. The sorting puts these rows
// next to each other, with POPSIMS first, which the merging below relies on.
std::vector<Bachelor> CompletedBachelors(const TStudP& study) {
  std::vector<Bachelor> all;
  for (Dataset& row : Rows(R"(
         select PO_VSFAK FAK, PO_STUPR STUPR, PO_DZAPIS ENROLLED, nvl(DUKONSTUD, PO_DUKONSTUD) ENDED, STDOBSTUD TENTHS,
                1 SOURCE
           from POPSIMS
          where RODC = :RODC and PO_UKONSTUD = '1' and PO_TYPSTUPR = 'B' and PO_DUKONSTUD <= :DZAPIS
         union
         select SFAK, SSTUPR, SDSTUPR, SDSTAV,
                (select to_number(max(DELKA)) from FDOPARAM
                  where FAKULTA = SFAK and DRUH = SDRUH and FST = SFST and OBOR = SOBOR), 2
           from STUD
          where SRODC = :RODC and SSTAV = 'A' and SDRUH = 'B' and SDSTAV <= :DZAPIS
          order by 3, 1, 2, 6, 5)",
                           { { "RODC", study.rc }, { "DZAPIS", study.dzapis } })) {
    const Bachelor found{ row["FAK"].Text(), row["STUPR"].Text(), row["ENROLLED"].AsDay(), row["ENDED"].AsDay(),
                          row["TENTHS"].AsInt() };
    // The first row of a study decides its end; later rows can only supply a length that is still
    // zero.
    if (all.empty() || !all.back().Is(found.Faculty, found.Programme, found.Enrolled)) all.push_back(found);
    if (all.back().Length == 0) all.back().Length = found.Length;
  }
  return all;
}

FeePeriods ReadFeePeriods(const TStudP& study, const Bachelor& bachelor) {
  FeePeriods periods;
  for (Dataset& row : Rows(R"(
         select * from POPSIMSA where POP_ID = :FEE and PRERUSENI = 'S' and nvl(FINANC, '-') <> '6' order by DZAHVETA)",
                           { { "FEE", study.pid } }, "Chyba vypoctu OR 04/2007")) {
    const int first = DayNumber(row["DZAHVETA"].AsDay());
    // DUKOVETA is the first day that no longer counts, hence the minus one. A period that starts
    // and ends on one day still counts as one day.
    const DayRange closed{ first, std::max(first, DayNumber(row["DUKOVETA"].AsDay()) - 1) };
    const QString faculty = row["PO_VSFAK"].Text();
    const QString programme = row["PO_STUPR"].Text();
    const QDate enrolled = row["PO_DZAPIS"].AsDay();
    if (faculty == study.fak && programme == study.stupr && enrolled == study.dzapis) {
      // The current study may still be running, so its open period counts up to and including
      // today.
      periods.Current.push_back(row["DUKOVETA"].IsNull() ? DayRange{ first, DayNumber(Clock().date()) } : closed);
    } else if (IsOneOf(row["PO_UKONSTUD"].Text(), "2367")) {
      periods.Failed.push_back(closed);
    } else if (row["PO_UKONSTUD"].Text() == "1") {
      // The bachelor's degree that leads to a follow-up study is no other graduation. Any other
      // type of degree is, and so is every degree when the present study is not a follow-up one.
      periods.OtherGraduation |= row["PO_TYPSTUPR"].Text() != "B" || study.druh != "N";
      if (bachelor.Is(faculty, programme, enrolled)) periods.OfBachelor.push_back(closed);
    }
  }
  return periods;
}

// Failed studies before the bachelor's one are excused up to its standard length, those beside it up to a year more.
DayRanges ExcusedDays(FeePeriods periods, const Bachelor& bachelor) {
  const int enrolled = DayNumber(bachelor.Enrolled);
  int before = bachelor.Length * 365 / 10;
  int beside = before + 365;
  // Day 1 to ten days after enrolment stands for the time before the bachelor's study. With it,
  // the intersection yields the failed days both before and beside that study.
  periods.OfBachelor.push_back({ 1, enrolled + 10 });
  MergeRanges(periods.OfBachelor);
  MergeRanges(periods.Failed);
  DayRanges excused;
  for (const DayRange& piece : IntersectRanges(periods.OfBachelor, periods.Failed)) {
    // The two budgets run down separately. A length of 30 tenths gives 1095 days before and 1460
    // beside; a piece that reaches the day of enrolment is taken wholly from the second.
    int& budget = piece.Last < enrolled ? before : beside;
    const int days = std::min(budget, piece.Last - piece.First + 1);
    // When the budget is shorter than the piece, its earliest days are excused and the rest count.
    if (days > 0) excused.push_back({ piece.First, piece.First + days - 1 });
    budget -= days;
  }
  MergeRanges(excused);
  return excused;
}

// The day on which the allowance is exceeded when the excused days do not count.
QDate ComputeExcessDate(const TStudP& study, const Bachelor& bachelor) {
  FeePeriods periods = ReadFeePeriods(study, bachelor);
  DayRanges all = periods.Current;
  all.insert(all.end(), periods.Failed.begin(), periods.Failed.end());
  MergeRanges(all);
  MergeRanges(periods.Current);
  const int standard = study.sds.value_or(0);
  const int allowance = DaysOfTenths(standard + 10);
  const int overStandard = SumRangeLengths(periods.Current) - DaysOfTenths(standard);
  int excess = SumRangeLengths(SubtractRanges(all, ExcusedDays(periods, bachelor))) - allowance;
  // After another graduation the extra year is not granted if the current study alone gives the
  // larger excess. With 730 standard days, 1095 allowed and 800 studied, all in the current study,
  // -295 is below 70, so 70 counts.
  if (periods.OtherGraduation && SumRangeLengths(all) - allowance < overStandard) excess = overStandard;
  // Counts back from today as if every day since had counted: an excess of 1 gives today, 31 gives
  // 30 days ago, and 0 or less gives a day to come.
  return Clock().date().addDays(1 - excess);
}

// Strictly before the day, so a graduation on that day itself does not count; CheckCondition2b
// passes the end of the bachelor's study.
bool HasGraduationBefore(const TStudP& study, const QDate& day) {
  return !Rows(R"(
    select RODC from POPSIMS where RODC = :RODC and PO_UKONSTUD = '1' and PO_DUKONSTUD < :ENDED
    union all
    select SRODC from STUD where SRODC = :RODC and SSTAV = 'A' and SDSTAV < :ENDED)",
               { { "RODC", study.rc }, { "ENDED", day } })
              .Empty();
}

// Periods without an end are left out, and one that runs past the origin of the fee is cut there.
// Rows come in order of their start, so the loop can stop at the first that reaches the origin.
qint64 BachelorStudiedDays(const TStudP& study, const Bachelor& bachelor) {
  const QVariantMap key = {
    { "RODC", study.rc }, { "FAK", bachelor.Faculty }, { "STUPR", bachelor.Programme }, { "DZAPIS", bachelor.Enrolled }
  };
  qint64 days = 0;
  for (Dataset& row : Rows(R"(
         select DZAHVETA, DUKOVETA, PRERUSENI, FINANC from POPSIMS
          where RODC = :RODC and PO_VSFAK = :FAK and PO_STUPR = :STUPR and PO_DZAPIS = :DZAPIS
          order by DZAHVETA)",
                           key)) {
    const QDate end = row["DUKOVETA"].AsDay();
    if (end.isValid() && row["PRERUSENI"].Text() == "S" && row["FINANC"].Text() != "6") {
      days += row["DZAHVETA"].AsDay().daysTo(std::min(end, study.vznik)) - 1;
    }
    if (end >= study.vznik) break;
  }
  return days;
}

qint64 InterruptionDaysToOrigin(const TStudP& study) {
  qint64 days = 0;
  bool interrupted = false;
  QDate since = study.dzapis;
  // Closes the state that has lasted since the previous change, then starts the next. Days after
  // the origin add nothing: with the origin on 1 March, an interruption from 10 February to 1
  // April gives 19 days in a common year.
  const auto change = [&](const QDate& day, bool interrupts) {
    const QDate until = std::min(day, study.vznik);
    if (interrupted) days += std::max<qint64>(since.daysTo(until), 0);
    since = until;
    interrupted = interrupts;
  };
  Query history;
  for (OpenStudyHistory(history, study.sid, "HTYP = 'S'"); !history.Eof(); history.Next()) {
    change(history["HDATUM"].AsDay(), history["HPODTYP"].Text() == "P");
  }
  // The present state comes after those read from the history, and the call with today's date
  // closes it.
  change(study.stavod, study.stav == 'P');
  change(Clock().date(), false);
  return days;
}

// Did both studies together keep to their standard lengths, with a year more for a first graduation?
bool CheckCondition2b(const TStudP& study, const Bachelor& bachelor) {
  const int allowedTenths =
      study.sds.value_or(0) + bachelor.Length + (HasGraduationBefore(study, bachelor.Ended) ? 0 : 10);
  const qint64 days = study.dzapis.daysTo(std::min(study.vznik, Clock().date())) - InterruptionDaysToOrigin(study) +
                      BachelorStudiedDays(study, bachelor);
  // Multiplied out so that no division rounds the limit: 20 + 30 + 10 tenths allow 2190 days, and
  // 2191 fail.
  return days * 10 <= allowedTenths * 365;
}

// Whole months only, each time added to the origin itself: from 31 January the second month ends
// on 31 March, whereas going on from 28 February would give 28 March. A day before the first full
// month gives 0.
int CountMonthsToDate(const QDate& origin, const QDate& day) {
  int months = 0;
  while (origin.addMonths(months + 1) <= day) ++months;
  return months;
}

void Evaluate(const TStudP& study, const Bachelor& bachelor) {
  const QDate exceeded = ComputeExcessDate(study, bachelor);
  const bool followUp = study.druh == "N";
  const bool inTime = CheckCondition2b(study, bachelor);
  const bool afterPeriod = exceeded > study.vznik.addMonths(kFeeMonths);
  const bool waived = followUp && inTime && afterPeriod;
  // The months before the excess are free. An excess exactly six months after the origin is not
  // after the period, so it gives 6 months and a reduced amount of zero, not a waiver.
  const int months = followUp && inTime && !afterPeriod ? CountMonthsToDate(study.vznik, exceeded) : 0;
  // Multiplies before dividing to keep precision: 10000 crowns with 2 free months give 4/6, that
  // is 6666.66, stored as 6666.
  const Money reduced = (kFeeMonths - months) * study.castka / kFeeMonths / 100 * 100;  // down to whole crowns
  const auto flag = [](bool holds) { return holds ? "A" : "N"; };
  // A row is written even when no relief is due, then with the full amount. PROMINUTI and SNIZENI
  // are never both "A", because a waiver leaves months at 0.
  const QVariantMap row = { { "IDROZHODNUTI", study.pid },
                            { "BCFAK", bachelor.Faculty },
                            { "BCSTUPR", bachelor.Programme },
                            { "BCSDSTUPR", bachelor.Enrolled },
                            { "DVYPOCTU", Clock().date() },
                            { "POD2A", flag(followUp) },
                            { "POD2B", flag(inTime) },
                            { "POD2C3", flag(afterPeriod) },
                            { "POD2C4", flag(exceeded > study.vznik) },
                            { "POD2D", "N" },
                            { "PROMINUTI", flag(waived) },
                            { "SNIZENI", flag(months > 0) },
                            { "CASTKA", SqlMoney(waived       ? 0
                                                 : months > 0 ? reduced
                                                              : study.castka) },
                            { "UKDO", CurrentLogin },
                            { "UDT", Clock() } };
  InsertValues("POPULEVY", row, "chyba pri vkladani hodnoty");
}

}  // namespace

// Without a completed bachelor's study no row is written, not even a refusal.
void OR042007(const TStudP& study) {
  DbTransaction together;
  for (const Bachelor& bachelor : CompletedBachelors(study)) Evaluate(study, bachelor);
  together.Commit();
}
