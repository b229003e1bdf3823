/*
 * Finds the day from which a student owes a fee, by setting the days already studied against the
 * length he may study for nothing. Compute clears the results in TStudP, reads the register, cuts
 * parental leaves out of it and adds the study's own history after the register's last open row.
 * One of two variants then turns the collected days into a remainder and a type of fee.
 * SetFirstPeriod moves the start behind absences. Any Problem on the way is recorded by Compute
 * and leaves `vznik` null, which the caller has to test.
 */
#include "domain/fees/obligation_rule.h"

#include "common/sql/statements.h"
#include "domain/fees/fee_texts_and_currency.h"
#include "domain/rules/studied_days.h"
#include "domain/rules/study_history.h"
#include "platform/house.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

// Lengths of study are in tenths of a year throughout.
constexpr int kYear = 10, kLongest = 100;

// Studies that failed until this day weigh less: their fee may be waived.
static const QDate kLastLenientDay(2001, 6, 30);

// Rounds up to whole days: 40 tenths are 1460 days, 35 tenths are 1278 and not 1277.5.
int DaysOfTenths(int tenthsOfYear) { return (tenthsOfYear * 365 + kYear - 1) / kYear; }

static bool CountsAllHistory() { return AtInstallation(Settings().InstallationB); }

static const QString kChargedPeriods = "RODC = :RODC and nvl(FINANC, '-') not in ('2', '6', '10')";
static const QString kOfThisStudy =
    "PO_UKONSTUD is null and PO_VSFAK = :FAK and PO_STUPR = :STUPR and PO_DZAPIS = :DZAPIS";

static QVariantMap KeyOf(const TStudP& study) {
  return { { "RODC", study.rc }, { "FAK", study.fak }, { "STUPR", study.stupr }, { "DZAPIS", study.dzapis } };
}

Where PopsimsConditions(const TStudP& study) {
  // The bracket opened here is closed in both branches below, so that the conditions on the person
  // hold for every alternative.
  Where periods(kChargedPeriods + " and nvl(PO_TYPSTUPR, '-') <> 'D' and (" + kOfThisStudy, KeyOf(study));
  if (CountsAllHistory()) {
    periods.Text += " or PO_UKONSTUD is not null)";
  } else {
    // A completed study is chosen by the day it was completed, the others by the end of the row. A
    // row that began before the limit passes whole; CollectPeriods cuts its start.
    periods.Text += R"( and (DUKOVETA >= :SINCE or DUKOVETA is null)
      or PO_UKONSTUD = '1' and PO_DUKONSTUD >= :SINCE or PO_UKONSTUD <> '1' and DUKOVETA >= :SINCE))";
    periods.Values["SINCE"] = HistoryStartDate;
  }
  return periods;
}

Where PopsimsConditionsSims(const TStudP& study) {
  const QString graduations = "select 1 from POPSIMS g where g.RODC = :RODC and g.PO_UKONSTUD = '1'";
  const QString last = "select max(g.PO_DUKONSTUD) from POPSIMS g where g.RODC = :RODC and g.PO_UKONSTUD = '1'";
  // Failed studies count when they ended after the last graduation, or when there was none. The
  // test of the kind belongs to them alone, since "and" binds more tightly than "or": failed
  // doctoral studies weigh on a doctoral one, the rest on the rest.
  return { kChargedPeriods + " and (" + kOfThisStudy + " or PO_UKONSTUD = '1' or PO_UKONSTUD <> '1'" +
               " and (PO_DUKONSTUD > (" + last + ") or not exists (" + graduations + "))" +
               " and nvl(PO_TYPSTUPR, '-') " + (study.druh == "D" ? "=" : "<>") + " 'D')",
           KeyOf(study) };
}

namespace {

struct Problem {  // ends the computation
  QString Text;
};

struct Period {  // a finished row of the register
  QDate Start, End, StudyEnded;
  bool Studying;
  QString Ending, Programme, Kind;
  int Length;
  bool Graduated() const { return Ending == "1"; }
};

class Obligation {
 public:
  Obligation(TStudP& study, int& lastErrorStudy) : study_(study), lastErrorStudy_(lastErrorStudy) {}
  void Compute(bool bySims);

 private:
  void Record(const QString& item, const QString& text) const;
  void ReadRegister();
  void CutLeavesFromRegister();
  void ReadStandardLength();
  void AddOwnHistory();
  int Total(int category) const;
  int FailedDays() const;
  void NoteGraduation(const Period& period, const char* separator);
  int CollectPeriods();
  int AllowedDays();
  int AllowedDaysSims();
  bool IsContinuingStudy() const;
  void SetFirstPeriod();

  TStudP& study_;
  int& lastErrorStudy_;
  const QDate today_ = Clock().date();
  // Initialised from study_, which must stay declared above it.
  const DayRanges leaves_ = ParentalLeaves(study_.sid);
  std::vector<Period> register_;
  StudyPeriods periods_;
  DayRanges failed_;
  QString lastSimsState_ = "S";
  int standard_ = 0;
};

void Obligation::Record(const QString& item, const QString& text) const {
  SaveFeeError({ .Item = item, .Text = text, .Study = study_.sid }, lastErrorStudy_);
}

void Obligation::ReadRegister() {
  const Where counted = study_.bySims ? PopsimsConditionsSims(study_) : PopsimsConditions(study_);
  // Without an open row the study's own history is counted from enrolment.
  study_.LastSimsDate = study_.dzapis;
  try {
    for (Dataset& row : Rows(R"(
           select DZAHVETA, DUKOVETA, PRERUSENI, PO_DUKONSTUD, PO_UKONSTUD, PO_STDOBSTUD, PO_STUPR, PO_TYPSTUPR
             from POPSIMS where )" +
                                 counted.Text + " order by DZAHVETA, DUKOVETA",
                             counted.Values)) {
      const bool studying = row["PRERUSENI"].Text() == "S";
      // An open row gives no period. It marks the day and the state from which AddOwnHistory
      // carries on, so that no day is counted from both sources. Of several such rows the latest
      // start wins, thanks to the sorting.
      if (row["DUKOVETA"].IsNull()) {
        study_.LastSimsDate = row["DZAHVETA"].AsDay();
        lastSimsState_ = studying ? "S" : "P";
        continue;
      }
      register_.push_back({ row["DZAHVETA"].AsDay(), row["DUKOVETA"].AsDay(), row["PO_DUKONSTUD"].AsDay(), studying,
                            row["PO_UKONSTUD"].Text(), row["PO_STUPR"].Text(), row["PO_TYPSTUPR"].Text(),
                            row["PO_STDOBSTUD"].AsInt() });
    }
  } catch (const DbError&) {
    throw Problem{ "Chyba 1. dotazu SQL do tabulky POPSIMS" };
  }
}

// The register takes a parental leave as study.
void Obligation::CutLeavesFromRegister() {
  if (leaves_.empty()) return;
  // The register is emptied and built anew. A row of 1 to 30 June with a leave from 11 to 20 June
  // becomes two, 1 to 10 and 21 to 30 June, each with the other data of the row.
  for (const Period& period : std::exchange(register_, {})) {
    const int first = DayNumber(period.Start);
    DayRanges studied = { { first, DayNumber(period.End) } };
    if (period.Studying) studied = SubtractRanges(studied, leaves_);
    for (const DayRange& days : studied) {
      register_.push_back(period);
      register_.back().Start = period.Start.addDays(days.First - first);
      register_.back().End = period.Start.addDays(days.Last - first);
    }
    if (!studied.empty()) continue;
    // A row that lies wholly within a leave stays as time not studied, because CollectPeriods may
    // still find a graduation in it.
    register_.push_back(period);
    register_.back().Studying = false;
  }
}

void Obligation::ReadStandardLength() {
  const std::optional<double> length =
      GetStandardStudyLength({ study_.fak, study_.druh, study_.fst, study_.obor }, study_.sid, lastErrorStudy_);
  // When no length is found, standard_ stays 0 and fails the test of the range.
  if (length) study_.sds = standard_ = qRound(*length);
  if (standard_ < kYear || standard_ > kLongest) throw Problem{ "neplatná délka studia" };
}

void Obligation::AddOwnHistory() {
  // The returned count is dropped, as the totals are read from periods_.
  CountStudiedDays(periods_,
                   { .Study = study_.sid,
                     .FromDate = study_.LastSimsDate,
                     .StateDate = study_.stavod,
                     .InitialState = lastSimsState_,
                     .CurrentState = study_.vyrozumen },
                   lastErrorStudy_);
}

int Obligation::Total(int category) const {
  const StudyPeriodTotal& total = periods_.Categories.at(size_t(category - 1));
  // Categories are numbered from 1. The days of a range that is not closed are not in its total
  // yet and are added here.
  return total.Total + (total.Closed ? 0 : int(total.Start.daysTo(total.End)));
}

// Those of failed studies, without the days on which the present one was running, too: they count once.
int Obligation::FailedDays() const {
  // Copies, because merging changes the ranges. With 300 failed days, 100 of them during the
  // present study, 200 remain.
  DayRanges failed = failed_, present = periods_.Category4;
  MergeRanges(failed);
  MergeRanges(present);
  return std::max(Total(1), Total(2)) - SumRangeLengths(IntersectRanges(failed, present));
}

void Obligation::NoteGraduation(const Period& period, const char* separator) {
  study_.abs = true;
  // The same separator has to be used throughout a computation, or a programme already listed
  // would not be recognised.
  if (study_.coAbs.split(separator).contains(period.Programme)) return;
  study_.coAbs += (study_.coAbs.isEmpty() ? "" : separator) + period.Programme;
}

// Categories: 1 failed studies, 2 those of them that failed after the lenient years, 3 running and completed studies,
// 4 running ones. Returns the longest standard length among the third.
int Obligation::CollectPeriods() {
  int longest = standard_;
  study_.AbsJenBc = HasNoPreviousGraduation(study_.rc);
  for (Period period : register_) {
    const auto add = [&](int category) { AddStudyPeriodRange(periods_, category, period.Start, period.End); };
    if (period.Studying) {
      // The end itself is not counted, as the range in failed_ below shows, so the last day of a
      // study would be lost without this step.
      if (period.StudyEnded == period.End) period.End = period.End.addDays(1);
      if (!CountsAllHistory() && !period.Graduated()) period.Start = std::max(period.Start, HistoryStartDate);
      if (period.StudyEnded.isNull()) {
        longest = std::max(longest, period.Length);
        add(3);
        add(4);
      } else if (!period.Graduated()) {
        add(1);
        failed_.push_back({ DayNumber(period.Start), DayNumber(period.End) - 1 });
        if (period.StudyEnded > kLastLenientDay) add(2);
      }
    }
    // Outside the test for studying, since a graduation counts even on a row of interruption. A
    // follow-up study is not charged with it when HasNoPreviousGraduation holds.
    if (period.Graduated() && !(study_.AbsJenBc && study_.druh == "N")) {
      NoteGraduation(period, ",");
      longest = std::max(longest, period.Length);
      add(3);
    }
  }
  return longest;
}

int Obligation::AllowedDays() {
  const int longest = CollectPeriods();
  AddOwnHistory();
  study_.typ = "SDE";
  study_.typ306 = Total(1) > Total(2) ? "A" : "N";
  study_.dni = FailedDays() + Total(4);
  study_.delka = standard_;
  // One year beyond the standard length is free: with 40 tenths, 100 failed and 900 present days,
  // 1825 - 1000 = 825 remain.
  const int longer = DaysOfTenths(standard_ + kYear) - study_.dni;
  if (longest > kLongest) throw Problem{ "nenalezena st. délka studia pro další studium" };
  if (!study_.abs) return longer;
  // A graduate loses the extra year, but his failed days do not count: 1460 - 900 = 560 in the
  // same example. As 825 is more, 560 applies.
  if (const int afterGraduation = DaysOfTenths(standard_) - Total(4); longer > afterGraduation) {
    study_.typ = "SDEABS";
    study_.typ306 = "N";
    study_.dni = Total(4);
    return afterGraduation;
  }
  // The third limit sets all running and completed study against the longest standard length. The
  // smaller remainder wins, and `vznik_delsi` keeps the day the other one would have given.
  const int further = DaysOfTenths(longest) - Total(3);
  if (longer <= further) return longer;
  study_.typ = "SDA";
  study_.typ306 = "N";
  study_.dni = Total(3);
  study_.delka = longest;
  study_.vznik_delsi = today_.addDays(longer + 1);
  return further;
}

// The bachelor's degree may stand in the register or among the school's own studies, so both are
// asked.
bool Obligation::IsContinuingStudy() const {
  if (study_.druh != "N") return false;
  try {
    return !Rows(R"(
      select RODC from POPSIMS where RODC = :RODC and PO_UKONSTUD = '1' and PO_TYPSTUPR = 'B' and PO_DUKONSTUD < :DZAPIS
      union all
      select SRODC from STUD where SRODC = :RODC and SSTAV = 'A' and SDRUH = 'B' and SDSTAV < :DZAPIS)",
                 { { "RODC", study_.rc }, { "DZAPIS", study_.dzapis } })
                .Empty();
  } catch (const DbError&) {
    throw Problem{ "Chyba při testu navazujícího studia" };
  }
}

// Categories: 3 running and failed studies, 4 running and completed ones.
int Obligation::AllowedDaysSims() {
  int longest = standard_;
  for (Period period : register_) {
    if (!period.Studying || (period.Graduated() && period.Kind == "D")) continue;
    // As in CollectPeriods, except that a row of a single day is left as it is.
    if (period.StudyEnded == period.End && period.End != period.Start) period.End = period.End.addDays(1);
    if (period.Graduated()) {
      NoteGraduation(period, ", ");
      longest = std::max(longest, period.Length);
    } else {
      AddStudyPeriodRange(periods_, 3, period.Start, period.End);
    }
    // A running study goes into both categories, a failed one into the third alone, a completed
    // one into the fourth alone.
    if (period.Graduated() || period.Ending.isEmpty()) AddStudyPeriodRange(periods_, 4, period.Start, period.End);
  }
  AddOwnHistory();
  // Merged before they are summed, so that days of parallel studies count once.
  MergeRanges(periods_.Category3);
  MergeRanges(periods_.Category4);
  const int studied = SumRangeLengths(periods_.Category3);
  const int withCompleted = SumRangeLengths(periods_.Category4);
  study_.typ = CountsAllHistory() && studied >= DaysOfTenths(standard_ + 2 * kYear) ? "SDE2" : "SDE";
  study_.dni = studied;
  study_.delka = standard_;
  const int longer = DaysOfTenths(standard_ + kYear) - studied;
  if (!study_.abs) return longer;
  study_.navaz = IsContinuingStudy();
  study_.AbsJenBc = HasNoPreviousGraduation(study_.rc);
  // The extra year stays with a doctoral study, and with one that continues the only degree so
  // far.
  if ((study_.navaz && study_.AbsJenBc) || study_.druh == "D") return longer;
  study_.typ = "SDEABS";
  const int afterGraduation = DaysOfTenths(standard_) - studied;
  const int further = DaysOfTenths(longest) - withCompleted;
  const bool spared = AtInstallation(Settings().InstallationE) && study_.AbsJenBc && study_.druh == "N";
  // With a standard of 30 and a longest of 40 tenths, 200 days studied and 1200 with completed
  // ones, 1095 - 200 = 895 stands against 1460 - 1200 = 260, so the second limit applies.
  if (afterGraduation <= further || spared) return afterGraduation;
  study_.typ = "SDA";
  study_.dni = withCompleted;
  study_.delka = longest;
  return further;
}

// A fee is announced ahead of its period. None runs during an interruption or a parental leave, and the days that he
// may still study for nothing are left to him afterwards.
void Obligation::SetFirstPeriod() {
  const int today = DayNumber(today_);
  DayRanges away = leaves_;
  if (study_.stav == 'P' && study_.stavdo.isNull()) {
    // Recorded but not thrown: the origin stays valid, just without a shift for this interruption.
    Record("SDOSTAV", "hodnota není vyplněna, pravděpodobně nedošlo k posunu platnosti od po skončení přerušení");
  } else if (study_.stav == 'P') {
    away.push_back({ today + 1, DayNumber(study_.stavdo) });
  }
  MergeRanges(away);
  int first = std::max(DayNumber(study_.vznik), today + 1);
  for (const DayRange& days : away) {
    // Counted from today = 100, a start on 120 and an absence of 111 to 130 give 140, which leaves
    // the same 19 free days before it. Days up to today are not added, as they are already in the
    // count. Each absence is compared with the start as moved so far, so they must come in
    // ascending order.
    if (days.First <= first) first += std::max(days.Last - std::max(days.First - 1, today), 0);
  }
  study_.OwesFrom = study_.vznik > today_ ? today_.addDays(first - today) : study_.vznik;
  study_.platnostod = today_.addDays(std::max(first - today, ParDPredLim));
}

void Obligation::Compute(bool bySims) {
  // Cleared first, so that a failed computation cannot leave the results of an earlier one.
  study_.vznik = study_.vznik_delsi = study_.platnostod = study_.OwesFrom = {};
  study_.coAbs.clear();
  study_.typ306 = "N";
  study_.dni = study_.delka = 0;
  study_.abs = study_.AbsJenBc = study_.navaz = false;
  study_.bySims = bySims;
  // Remembered before the first look-up, to be compared after the last.
  const int failures = MainSession().Failures();
  try {
    if (study_.sid == 0) throw Problem{ "funkce neobdržela očekávaný parametr ID studia" };
    ReadRegister();
    CutLeavesFromRegister();
    ReadStandardLength();
    const int allowed = bySims ? AllowedDaysSims() : AllowedDays();
    // The look-ups in the history answer "nothing" when they fail, and no fee may rest on that.
    if (MainSession().Failures() != failures) throw Problem{ "Chyba při dotazu na průběh studia" };
    // With 0 days left the obligation arises tomorrow; a negative remainder puts it today or in
    // the past.
    study_.vznik = today_.addDays(allowed + 1);
    SetFirstPeriod();
  } catch (const Problem& problem) {
    Record(bySims ? "Výpočet vzniku SIMS" : "Výpočet vzniku", problem.Text);
  }
}

}  // namespace

void ComputeFeeOrigin(TStudP& study, int& lastErrorStudy) { Obligation(study, lastErrorStudy).Compute(false); }

void ComputeFeeOriginSims(TStudP& study, int& lastErrorStudy) { Obligation(study, lastErrorStudy).Compute(true); }

void ComputeObligation(TStudP& study, int& lastErrorStudy, bool bySims) {
  // An installation that counts all history gets the newer variant here in any case; its branch in
  // PopsimsConditions is reached through ComputeFeeOrigin.
  Obligation(study, lastErrorStudy).Compute(bySims || CountsAllHistory());
}
