#include "domain/letters/calls/going_on.h"

#include <optional>
#include <vector>

#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/requests/study_requests.h"
#include "domain/rules/study_codes.h"
#include "platform/house.h"
#include "platform/one_of.h"

namespace {

struct Fulfilment {
  QString Code;
  QDate Judged;
};

// The study from one change of its row to the next.
struct Stage {
  QDateTime Begun;
  int Year = 0;
  QString State, NextState, Plan, IndividualPlan;
  QDate Since, Until;
  Fulfilment Semesters[2];

  // Of the semester or the year.
  const Fulfilment& Newest() const {
    const auto& [winter, whole] = Semesters;
    const bool first = winter.Judged == whole.Judged ? winter.Code == "N" || whole.Code.isEmpty()
                                                     : whole.Judged.isNull() || winter.Judged > whole.Judged;
    return first ? winter : whole;
  }
  // The preparation sets no last day of a conditional enrolment; then it lasts for a month.
  QDate LastDay() const { return Until.isValid() ? Until : Since.addMonths(1); }
  // The advance enrols for a day whose next state the preparation could not determine: nobody has allowed him anything.
  bool IsUndetermined() const { return State == "D" && Until.isValid() && Until <= Since.addDays(1); }
  bool IsSameCondition(const Stage& other) const {
    return State == "D" && other.State == "D" && Year == other.Year && LastDay() == other.LastDay();
  }
};
using Stages = std::vector<Stage>;

struct Start {
  size_t Stage = 0;
  QDateTime Since;
};

}  // namespace

static Stages ReadStages(int study) {
  constexpr int kMonths = 13;  // a call lasts for a year
  Stages stages;
  for (Dataset& row : Rows(R"(
         select m.CAS, j.SSKR, j.SSTAV, j.SDSTAV, j.SDOSTAV, j.SNSTAV, j.SPLAN, case when j.SDOISP < sysdate then null else j.SISP end ISP,
                j.SSPLNIL1, j.SDSPLNIL1, j.SSPLNIL2, j.SDSPLNIL2
           from ZZZL_STUDIUM j
           join LMT_MASTER m on m.MASTER_ID = j.MASTER_ID
           left join LMT_MASTER n on n.MASTER_ID = j.NEXT_MASTER_ID
          where j.SIDENT = :STUDY and (n.CAS is null or n.CAS >= :SINCE)
          order by m.CAS, j.MASTER_ID)",
                           { { "STUDY", study }, { "SINCE", Clock().date().addMonths(-kMonths) } },
                           "Nepodařilo se zjistit, zda studium pokračuje")) {
    stages.push_back({ .Begun = row["CAS"].AsDate(),
                       .Year = row["SSKR"].AsInt(),
                       .State = row["SSTAV"].Text(),
                       .NextState = row["SNSTAV"].Text(),
                       .Plan = row["SPLAN"].Text(),
                       .IndividualPlan = row["ISP"].Text(),
                       .Since = row["SDSTAV"].AsDay(),
                       .Until = row["SDOSTAV"].AsDay(),
                       .Semesters = { { row["SSPLNIL1"].Text(), row["SDSPLNIL1"].AsDay() },
                                      { row["SSPLNIL2"].Text(), row["SDSPLNIL2"].AsDay() } } });
  }
  return stages;
}

// When a fulfilment first said so. It is evaluated for everybody each week, also for whom the dean has allowed to go
// on. One that was cleared long ago has put nobody on today's list.
static void FindFailure(const Stages& stages, int semester, std::optional<Start>& last) {
  constexpr int kMonthsOfList = 3;
  const QDate recent = Clock().date().addMonths(-kMonthsOfList);
  size_t first = 0;
  for (size_t n = 0; n < stages.size(); ++n) {
    const Fulfilment& now = stages[n].Semesters[semester];
    if (now.Code != "N") continue;
    const bool goesOn = n > 0 && stages[n - 1].Semesters[semester].Code == "N" && stages[n - 1].Year == stages[n].Year;
    if (!goesOn) first = n;
    const bool counts = n + 1 == stages.size() || now.Judged >= recent;
    if (counts && (!last || last->Since <= stages[first].Begun)) last = { first, stages[first].Begun };
  }
}

// A conditional enrolment clears nobody for good. Not every office stores a fulfilment, so a list of the last month may
// hold whose condition has ended since.
static void FindMissedCondition(const Stages& stages, std::optional<Start>& last) {
  const QDateTime now = Clock(), recent = now.addMonths(-1);
  for (size_t first = 0, end = 1; first < stages.size(); first = end, ++end) {
    if (stages[first].State != "D") continue;
    while (end < stages.size() && stages[end].IsSameCondition(stages[first])) ++end;
    const bool over = end < stages.size();
    const QDateTime ended = over ? stages[end].Begun : now, missed = stages[first].LastDay().addDays(1).startOfDay();
    if (over ? ended < recent : missed > now) continue;
    const QDateTime since = std::max(stages[first].Begun, std::min(missed, ended));
    size_t then = end - 1;
    while (then > first && stages[then].Begun > since) --then;
    if (!last || last->Since <= since) last = { then, since };
  }
}

static QString WhyStateGoesOn(const Stages& stages, size_t start) {
  const Stage &then = stages[start], &now = stages.back();
  const auto named = [](const QString& state) { return Quoted(GetCodeName("STAV", state)); };
  for (size_t n = start + 1; n < stages.size(); ++n) {
    const Stage& stage = stages[n];
    if (IsEnded(stage.State)) return "ukončení studia bylo vráceno";
    if (IsOneOf(stage.State, "PV") && IsStudying(then.State) && then.State != "V")
      return "od " + DateToText(stage.Since) + " měl/a stav " + named(stage.State);
  }
  if (now.IsUndetermined()) return {};
  if (then.Year > 0 && now.Year > then.Year)
    return QString("postoupil/a do akad. roku %1/%2").arg(now.Year).arg(now.Year + 1);
  if (IsOneOf(then.State, "SODR") && IsOneOf(now.State, "SODR") && now.State != then.State)
    return then.State == "D" ? "podmíněný zápis skončil a studium pokračuje"
                             : "od " + DateToText(now.Since) + " má stav " + named(now.State);
  if (now.State == "D" && now.LastDay() > then.LastDay() && now.LastDay() >= Clock().date())
    return "podmíněný zápis je prodloužený do " + DateToText(now.LastDay());
  return {};
}

static QString WhyPassed(const Stage& then, const Stage& now) {
  const Fulfilment &was = then.Newest(), &is = now.Newest();
  if (is.Code.isEmpty())
    return was.Code == "N" && !now.IsUndetermined() ? "plnění bylo vymazáno, vyhodnoťte ho znovu" : "";
  const bool judgedSince = is.Code != was.Code || is.Judged != was.Judged;
  return is.Code != "N" && judgedSince
             ? "plnění vyhodnocené dne " + DateToText(is.Judged) + " je " + Quoted(GetCodeName("SPLNIL", is.Code))
             : QString();
}

// The verdict stays when the dean allows somebody to repeat the year, to interrupt it or to study by a plan of his own.
static QString WhyAllowed(const Stages& stages, size_t start) {
  const Stage &then = stages[start], &now = stages.back();
  if (IsOneOf(now.NextState, "SODRPV") && now.NextState != then.NextState) {
    size_t entered = stages.size() - 1;
    while (entered > start && stages[entered - 1].NextState == now.NextState) --entered;
    return "od " + DateToText(stages[entered].Begun.date()) + " má NStav " +
           Quoted(GetCodeName("NSTAV", now.NextState));
  }
  if (!now.IndividualPlan.isEmpty() && now.IndividualPlan != then.IndividualPlan) return "má nově individuální plán";
  // The fulfilment by the former plan is cleared, or was evaluated by the new one.
  return now.Plan != then.Plan && now.Newest().Code.isEmpty() ? "studijní plán se změnil" : "";
}

// A conditional enrolment has no fulfilment. Its subject is one of a former year, and its result may come late.
static QString WhyConditionMayBeMet(int study, const Stage& now, const QDateTime& since) {
  if (now.State != "D" || !now.Newest().Code.isEmpty()) return {};
  const QString subject = Value(R"(
    select min(ZPOVINN) from ZKOUS z
     where ZIDENT = :STUDY and (ZSPLSEM = 'U' or ZSPLSEM = 'S' and ZVYSL <> '-') and ZDT >= :SINCE
       and exists (select 1 from ZKOUS o where o.ZIDENT = z.ZIDENT and o.ZPOVINN = z.ZPOVINN and o.ZSKR < :YEAR))",
                                { { "STUDY", study }, { "SINCE", since }, { "YEAR", QString::number(now.Year) } })
                              .toString();
  return subject.isEmpty() ? QString() : "mezitím má splněný předmět " + subject + ", ověřte podmíněný zápis";
}

static QString WhyGoesOn(int study, const Stages& stages, const Start& start) {
  const Stage &then = stages[start.Stage], &now = stages.back();
  if (IsEnded(now.State)) return {};
  for (const QString& why :
       { WhyStateGoesOn(stages, start.Stage), WhyPassed(then, now), WhyAllowed(stages, start.Stage) })
    if (!why.isEmpty()) return why;
  return DefaultIfEmpty(WhyGranted(study, start.Since), WhyConditionMayBeMet(study, now, start.Since));
}

QString WhyGoesOn(int study, const QDateTime& since) {
  const Stages stages = ReadStages(study);
  if (stages.empty()) return {};
  size_t then = 0;
  while (then + 1 < stages.size() && stages[then + 1].Begun <= since) ++then;
  return WhyGoesOn(study, stages, { then, since });
}

QString WhyGoesOnSinceFailing(int study) {
  const Stages stages = ReadStages(study);
  std::optional<Start> failed;
  for (const int semester : { 0, 1 }) FindFailure(stages, semester, failed);
  FindMissedCondition(stages, failed);
  if (!failed) return {};
  const Stage& now = stages.back();
  // The first half of a divided year fails each check of a whole one.
  if (now.State == "R" && now.Newest().Code == "N" && (now.Until.isNull() || now.Until >= QDate(now.Year + 1, 10, 1)))
    return "má stav " + Quoted(GetCodeName("STAV", "R")) +
           (now.Until.isNull() ? QString() : " do " + DateToText(now.Until));
  return WhyGoesOn(study, stages, *failed);
}
