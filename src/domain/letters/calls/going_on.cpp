#include "domain/letters/calls/going_on.h"

#include <optional>

#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "database/routines/study_averages.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/letters/calls/study_stages.h"
#include "domain/requests/study_requests.h"
#include "domain/rules/exam_conditions.h"
#include "domain/rules/study_codes.h"
#include "platform/house.h"
#include "platform/one_of.h"

namespace {

struct Start {
  size_t Stage = 0;
  QDateTime Since;
  bool IsFailure = false;         // what the dean allows may have been entered before all were judged
  bool ForAnotherReason = false;  // he did not fail then, so that no fulfilment clears him
  bool AdvancedAlike = false;     // with all others, who have not failed either
  bool OfCondition = false;       // the last day of his conditional enrolment was over
  bool OfLetter = false;          // which was made in spite of all that he had passed
};

enum class Since { Call, CallForAnotherReason, Letter };

}  // namespace

// When a fulfilment first said so. It is evaluated for everybody each week, also for whom the dean has allowed to go
// on. One that was cleared long ago has put nobody on today's list.
static void FindFailure(const Stages& stages, int semester, std::optional<Start>& last) {
  constexpr int kMonthsOfList = 3;
  const QDate recent = Clock().date().addMonths(-kMonthsOfList);
  size_t first = 0;
  std::optional<size_t> failed;  // the last stage in which he did
  for (size_t n = 0; n < stages.size(); ++n) {
    const Fulfilment& now = stages[n].Semesters[semester];
    if (now.Code != "N") continue;
    const bool again =
        failed && stages[*failed].Year == stages[n].Year && stages[*failed + 1].Begun.addMonths(1) >= stages[n].Begun;
    if (!again) first = n;
    failed = n;
    const bool counts = n + 1 == stages.size() || now.Judged >= recent;
    if (counts && (!last || last->Since <= stages[first].Begun)) last = { first, stages[first].Begun, true };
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
    if (!last || last->Since <= since) last = { .Stage = then, .Since = since, .IsFailure = true, .OfCondition = true };
  }
}

// Where none is stored, all are prepared for the next academic year and advanced alike, also whoever was called.
static bool AreAllAdvancedAlike(const Stages& stages) {
  return std::all_of(stages.begin(), stages.end(), [](const Stage& stage) { return stage.Newest().Code.isEmpty(); });
}

static QString NamedState(const QString& state) { return Quoted(GetCodeName("STAV", state)); }

// Whoever is back and still fails is called, and has not been called yet since he came back.
static QString WhyAwaySince(const Stages& stages, size_t start) {
  if (!IsOneOf(stages[start].State, "SODR")) return {};
  for (size_t n = start + 1; n < stages.size(); ++n) {
    const Stage& stage = stages[n];
    if (IsOneOf(stage.State, "PV")) return "od " + DateToText(stage.Since) + " měl/a stav " + NamedState(stage.State);
  }
  return {};
}

static QDateTime CalledToEnrol(int study, const QDateTime& until) {
  constexpr int kMonths = 4;  // an older call was to another enrolment
  return Value(R"(
    select max(SVDT) from STUD2VYZVA
     where SVSIDENT = :STUDY and SVKOD = 'VYZVYZ' and nvl(SVSTAV, '-') <> 'S' and SVDT between :SINCE and :UNTIL)",
               { { "STUDY", study }, { "SINCE", until.addMonths(-kMonths) }, { "UNTIL", until } })
      .toDateTime();
}

// Who was called as he had not enrolled, or not come back from his interruption, may be late with it. All others enrol,
// too, while those who fail are called, but nobody has called them to do it.
static QString WhyEnrolledSince(int study, const QDateTime& called, const Stage& then, const Stage& now) {
  if (then.State == "P" && IsStudying(now.State)) return "mezitím se vrátil/a z přerušení";
  if (then.State == "P" && now.Until > then.Until && now.Until >= Clock().date())
    return "přerušení je prodloužené do " + DateToText(now.Until);
  if (now.LastEnrolment <= then.LastEnrolment) return {};
  return CalledToEnrol(study, called).isValid() ? "mezitím se zapsal/a" : "";
}

// The first half of a divided year fails each check of a whole one.
static QString WhyHalfOfYear(const Stage& stage) {
  if (stage.State != "R" || stage.Newest().Code != "N") return {};
  if (stage.Until.isValid() && stage.Until < QDate(stage.Year + 1, 10, 1)) return {};
  return QString("v akad. roce %1/%2 má stav ").arg(stage.Year).arg(stage.Year + 1) + Quoted(GetCodeName("STAV", "R")) +
         (stage.Until.isNull() ? QString() : " do " + DateToText(stage.Until));
}

static QString WhyStateGoesOn(const Stages& stages, const Start& start) {
  const Stage &then = stages[start.Stage], &now = stages.back();
  for (size_t n = start.Stage + 1; n < stages.size(); ++n)
    if (IsEnded(stages[n].State)) return "ukončení studia bylo vráceno";
  const bool advanced = then.Year > 0 && now.Year > then.Year;
  if (advanced && now.State == "S" && (start.AdvancedAlike || AreAllAdvancedAlike(stages))) return {};
  if (advanced) return QString("postoupil/a do akad. roku %1/%2").arg(now.Year).arg(now.Year + 1);
  if (IsOneOf(then.State, "SODR") && IsOneOf(now.State, "SODR") && now.State != then.State)
    return then.State == "D" ? "podmíněný zápis skončil a studium pokračuje"
                             : "od " + DateToText(now.Since) + " má stav " + NamedState(now.State);
  if (now.State == "D" && now.LastDay() > then.LastDay() && now.LastDay() >= Clock().date())
    return "podmíněný zápis je prodloužený do " + DateToText(now.LastDay());
  return {};
}

// What was entered for him by hand is overwritten when all are evaluated, although he has lost no subject. The semester
// and the year may be evaluated on one day. That of last winter stays with whoever was left behind without an advance.
static QString WhyClearedByHand(int study, const Stages& stages, const Start& start, int semester) {
  constexpr int kMonths = 6;
  const Stage& now = stages.back();
  const QDate judged = now.Newest().Judged;
  const size_t first = start.IsFailure && start.Stage > 0 ? start.Stage - 1 : start.Stage + 1;
  if (now.Semesters[semester].Code != "N" || now.Semesters[semester].Judged != judged) return {};
  for (size_t n = stages.size(); n-- > first;) {
    const Fulfilment& once = stages[n].Semesters[semester];
    if (once.Code.isEmpty() || once.Code == "N" || stages[n].Year != now.Year) continue;
    const size_t came = WhereJudged(stages, n, semester);
    if (IsOfWholeList(stages, came) || (once.Judged.isValid() && once.Judged.addMonths(kMonths) < judged)) continue;
    const QVariant lost = Value("select min(ZPOVINN) from ZKOUS where ZIDENT = :STUDY and " + LostAfter(":SINCE"),
                                { { "STUDY", study }, { "SINCE", stages[came].Begun } });
    if (lost.isNull())
      return "plnění bylo dne " + DateToText(stages[came].Begun.date()) + " " +
             Quoted(GetCodeName("SPLNIL", once.Code)) + ", a žádný předmět od té doby neztratil/a";
  }
  return {};
}

// The check of the winter, which all go through, says nothing of what he owes from a former year. A quick run for a
// list is told by the stamp that it gives them all.
static bool ClearsCondition(int study, const Stages& stages) {
  if (stages.back().NewestSemester() == 1) return true;
  const size_t judged = WhereJudged(stages, stages.size() - 1, 0);
  const QString others =
      "select min(SIDENT) from STUDIUM where SDT = :STAMP and SDSPLNIL1 = :JUDGED and SIDENT <> :STUDY";
  return !IsOfWholeList(stages, judged) &&
         Value(others,
               { { "STAMP", stages[judged].Stamp }, { "JUDGED", stages.back().Newest().Judged }, { "STUDY", study } })
             .isNull();
}

static QString WhyPassed(const Stage& then, const Stage& now) {
  const Fulfilment &was = then.Newest(), &is = now.Newest();
  if (is.Code.isEmpty()) return was.Code == "N" ? "plnění bylo vymazáno, vyhodnoťte ho znovu" : "";
  const bool judgedSince = is.Code != was.Code || is.Judged != was.Judged;
  return is.Code != "N" && judgedSince
             ? "plnění vyhodnocené dne " + DateToText(is.Judged) + " je " + Quoted(GetCodeName("SPLNIL", is.Code))
             : QString();
}

// The verdict stays when the dean allows somebody to repeat the year, to interrupt it or to study by a plan of his own.
// The next state that the preparation gave him while he had passed says nothing, nor does its "N".
static QString WhyAllowed(const Stages& stages, const Start& start) {
  const Stage &then = stages[start.Stage], &now = stages.back();
  const Stage& entered = WhereNextStateBegins(stages);
  const bool typed = IsNextStateTyped(stages);
  const bool byHand = IsOneOf(now.NextState, "PV") || (now.NextState == "D" && typed) || entered.Newest().Code == "N" ||
                      (now.Newest().Code.isEmpty() && now.Year == entered.Year);
  const bool asAll = now.NextState == "S" && AreAllAdvancedAlike(stages);
  const bool since = now.NextState != then.NextState && IsOneOf(now.NextState, "SODRPV") && byHand && !asAll;
  const bool before = start.IsFailure && typed && IsOneOf(now.NextState, "ODRP") &&
                      entered.Newest().Code != now.NextState;  // the clerk may enter by the fulfilment what he prepares
  if (since || before)
    return "od " + DateToText(entered.Begun.date()) + " má NStav " +
           Quoted(GetCodeName(now.NextState == "D" ? "STAV" : "NSTAV", now.NextState));
  if (!now.IndividualPlan.isEmpty() && now.IndividualPlan != then.IndividualPlan) return "má nově individuální plán";
  // The fulfilment by the former plan is cleared, or was evaluated by the new one.
  const bool changed = !then.Plan.isEmpty() && now.Plan != then.Plan;
  return changed && now.Newest().Code.isEmpty() ? "studijní plán se změnil" : "";
}

// A subject of a former year that he has passed since, and had not before.
static QString FindPassed(int study, const QDateTime& since, int year, const QString& condition = {}) {
  return Value(QString(R"(
    select min(ZPOVINN) from ZKOUS
     where ZIDENT = :STUDY and (ZSPLSEM = 'U' or ZSPLSEM = 'S' and ZVYSL <> '-') and ZDT >= :SINCE
       and exists (select 1 from ZKOUS o where o.ZIDENT = ZKOUS.ZIDENT and o.ZPOVINN = ZKOUS.ZPOVINN and o.ZSKR < :YEAR)
       and not exists (select 1 from ZZZL_ZKOUS p
                         join LMT_MASTER b on b.MASTER_ID = p.MASTER_ID
                         join LMT_MASTER m on m.MASTER_ID = p.NEXT_MASTER_ID
                        where p.ZIDENT = ZKOUS.ZIDENT and p.ZPOVINN = ZKOUS.ZPOVINN and p.ZSPLSEM in ('S', 'U')
                          and b.CAS < :SINCE and m.CAS >= :SINCE)
       and not )") +
                   GradeTakenOver("e.ZSPLSEM in ('S', 'U')") + condition,
               { { "STUDY", study }, { "SINCE", since }, { "YEAR", QString::number(year) } })
      .toString();
}

static QString DescribePassed(const QString& subject, bool conditional) {
  if (subject.isEmpty()) return {};
  return "mezitím má splněný předmět " + subject + (conditional ? ", ověřte podmíněný zápis" : "");
}

// A conditional enrolment has no fulfilment. Its subject is one of a former year, and its result may come late. Who has
// met the condition in time, and has none of them left, may have been forgotten when the others went on. Who is called
// for a subject that he takes again may pass it, too.
static QString WhyConditionMayBeMet(int study, const Stage& now, const Start& start) {
  const bool conditional = now.State == "D";
  if ((!conditional && !start.ForAnotherReason) || now.Newest().Code == "N") return {};
  const QString noneLeft = R"(
       and not exists (select 1 from ZKOUS l
                        where l.ZIDENT = ZKOUS.ZIDENT and l.ZSPLSEM = 'N' and :YEAR in (l.ZSKR, l.ZSKR2)
                          and exists (select 1 from ZKOUS o where o.ZIDENT = l.ZIDENT and o.ZPOVINN = l.ZPOVINN and o.ZSKR < :YEAR))";
  // What he takes again in the summer is no condition that ends before.
  const QString unlessLater =
      now.LastDay() < QDate(now.Year + 1, 4, 1) ? " and not (l.ZSKR = :YEAR and l.ZSEM = '2'))" : ")";
  QString subject = FindPassed(study, start.Since, now.Year);
  if (subject.isEmpty() && start.IsFailure)
    subject = FindPassed(study, now.Since.startOfDay(), now.Year, noneLeft + unlessLater);
  return DescribePassed(subject, conditional);
}

// Nobody who has advanced is evaluated again by his former year, so what he has passed since, and in time for it,
// speaks for itself. Not every office stores the fulfilment of the whole year.
static QString WhyPassedSinceJudged(int study, const Stages& stages, const Start& start) {
  constexpr int kWholeYear = 1;
  const Stage& now = stages.back();
  const bool judged = now.Semesters[kWholeYear].Code == "N";
  if (!now.InFormerYear || (!judged && start.IsFailure)) return {};
  const QDateTime last = judged ? stages[WhereJudged(stages, stages.size() - 1, kWholeYear)].Begun : start.Since;
  const QDateTime since = start.OfLetter ? std::max(start.Since, last) : last;
  return DescribePassed(FindPassed(study, since, now.Year + 1, QString(" and not ") + kAfterDecisiveDay), true);
}

// Granted at the examination itself, often without a request, and he has not sat it yet. Of older ones the examination
// period is over.
static QString WhyMayTryAgain(int study, const QDateTime& since) {
  const QString subject = Value(R"(
    select min(ZPOVINN) from ZKOUS z
     where ZIDENT = :STUDY and ZSPLSEM = 'N' and '0' in (ZREPAZ, ZREPAK)
       and not exists (select 1 from ZZZL_ZKOUS j join LMT_MASTER m on m.MASTER_ID = j.MASTER_ID
                        where j.ZIDENT = z.ZIDENT and j.ZMARX = z.ZMARX and '0' in (j.ZREPAZ, j.ZREPAK)
                          and m.CAS < :SINCE))",
                                { { "STUDY", study }, { "SINCE", std::max(since, Clock().addMonths(-1)) } })
                              .toString();
  return subject.isEmpty() ? QString() : "má povolený další pokus z předmětu " + subject;
}

static QString WhyGoesOn(int study, const Stages& stages, const Start& start) {
  const Stage &then = stages[start.Stage], &now = stages.back();
  if (IsEnded(now.State)) return {};
  QString passed = start.ForAnotherReason ? QString() : WhyPassed(then, now);
  const bool clears = passed.isEmpty() || !start.OfCondition || !now.IsSameCondition(then);
  if (!clears && !ClearsCondition(study, stages)) passed.clear();  // asks for all studies, so last
  for (const QString& why : { WhyStateGoesOn(stages, start), passed, WhyAllowed(stages, start) })
    if (!why.isEmpty()) return why;
  constexpr int kMonthsBefore = 2;  // from August, when the dean decides, until the end of September
  const QDateTime decided = start.IsFailure ? start.Since.addMonths(-kMonthsBefore) : start.Since;
  const QString before = start.IsFailure ? WhyGranted(study, decided, Granted::BeforeFailing) : QString();
  for (const QString& why : { WhyClearedByHand(study, stages, start, 0), WhyClearedByHand(study, stages, start, 1),
                              WhyGranted(study, start.Since, start.OfLetter ? Granted::OrEnteredSince : Granted::Since),
                              before, WhyMayTryAgain(study, decided), WhyMayInterrupt(study, decided) })
    if (!why.isEmpty()) return why;
  return DefaultIfEmpty(WhyConditionMayBeMet(study, now, start), WhyPassedSinceJudged(study, stages, start));
}

// He was judged before his call, and never to fail in that academic year.
static bool HasNeverFailed(const Stages& stages, size_t called) {
  const auto fails = [&](const Stage& stage) {
    return stage.Year == stages[called].Year && (stage.Semesters[0].Code == "N" || stage.Semesters[1].Code == "N");
  };
  return !stages[called].Newest().Code.isEmpty() &&
         std::none_of(stages.begin(), stages.begin() + ptrdiff_t(called) + 1, fails);
}

static size_t WhereWas(const Stages& stages, const QDateTime& moment) {
  size_t then = 0;
  while (then + 1 < stages.size() && stages[then + 1].Begun <= moment) ++then;
  return then;
}

// The call to an enrolment that he had missed by then: two weeks after it he has no newer day of one. He had gone on,
// and is on the list as he did not come, so that no fulfilment clears him.
static QDateTime CalledToMissedEnrolment(int study, const Stages& stages, const QDateTime& then) {
  constexpr int kDays = 14;  // until the day that the call has named is over
  const QDateTime called = CalledToEnrol(study, then.addDays(-kDays));
  const bool missed = called.isValid() && !stages.empty() &&
                      stages[WhereWas(stages, then)].LastEnrolment <= stages[WhereWas(stages, called)].LastEnrolment;
  return missed ? called : QDateTime();
}

static QString WhyGoesOnSince(int study, const QDateTime& since, Since what) {
  const Stages stages = ReadStages(study);
  if (stages.empty()) return {};
  const size_t then = WhereWas(stages, since);
  const bool failed = stages[then].Newest().Code == "N", conditional = stages[then].State == "D";
  const bool other = !failed && !conditional &&
                     (what == Since::Letter || CalledToMissedEnrolment(study, stages, since).isValid() ||
                      (what == Since::CallForAnotherReason && HasNeverFailed(stages, then)));
  const QString why = WhyGoesOn(study, stages,
                                { .Stage = then,
                                  .Since = since,
                                  .ForAnotherReason = other,
                                  .AdvancedAlike = other && what != Since::Letter,
                                  .OfCondition = conditional && !failed && stages[then].LastDay() < since.date(),
                                  .OfLetter = what == Since::Letter });
  if (!why.isEmpty() || IsEnded(stages.back().State)) return why;
  return DefaultIfEmpty(WhyAwaySince(stages, then), WhyEnrolledSince(study, since, stages[then], stages.back()));
}

QString WhyGoesOn(int study, const QDateTime& since) { return WhyGoesOnSince(study, since, Since::Call); }

QString WhyGoesOnWithoutFailing(int study, const QDateTime& called) {
  return WhyGoesOnSince(study, called, Since::CallForAnotherReason);
}

QString WhyGoesOnSinceLetter(int study, const QDateTime& made) { return WhyGoesOnSince(study, made, Since::Letter); }

static std::optional<Start> FindLastFailure(const Stages& stages) {
  std::optional<Start> failed;
  for (const int semester : { 0, 1 }) FindFailure(stages, semester, failed);
  FindMissedCondition(stages, failed);
  return failed;
}

bool FailsAgain(int study, const QDateTime& called) {
  constexpr int kMonthsOfProcedure = 2;  // who begins to fail later does so for another semester
  const QDateTime over = called.addMonths(kMonthsOfProcedure);
  const Stages stages = ReadStages(study);
  const std::optional<Start> failed = FindLastFailure(stages);
  if ((failed && failed->Since > over) || CalledToMissedEnrolment(study, stages, Clock()) > called) return true;
  // Not every office stores the fulfilment of the winter by which it makes its list.
  const bool mayFail = (failed && failed->Since > called) || Clock() > over;
  return mayFail && !WhyGoesOn(study, called).isEmpty();
}

QString WhyGoesOnSinceFailing(int study) {
  const Stages stages = ReadStages(study);
  const std::optional<Start> failed = FindLastFailure(stages);
  if (!failed || CalledToMissedEnrolment(study, stages, Clock()) > failed->Since) return {};
  const QString half = WhyHalfOfYear(stages.back());
  return half.isEmpty() ? WhyGoesOn(study, stages, *failed) : half;
}

bool IsAllowedDespiteFulfilment(Dataset& study) {
  const QString stored = study["SNSTAV"].Text(), result = study["SSPLNIL2"].Text();
  if (!IsOneOf(stored, "NODS") || (stored == result && stored != "N")) return false;
  // The preparation may be repeated for a list that it gave one state.
  const Stages stages = ReadStages(study["SIDENT"].AsInt());
  if (stages.empty() || !IsNextStateTyped(stages)) return false;
  const Stage& now = stages.back();
  const auto exceeds = [&](const QString& fulfilment) {
    const QString fromWorst = "NODSU";
    return fulfilment.isEmpty() ? IsOneOf(now.NextState, "OD") && (stored != "N" || now.NextUntil.isValid())
                                : fromWorst.indexOf(now.NextState) > fromWorst.indexOf(fulfilment);
  };
  return exceeds(result) && exceeds(WhereNextStateBegins(stages).Semesters[1].Code);
}
