/*
 * Counts the days for which a study was interrupted within a period, and tells why a student's
 * academic year was not a whole one. The count joins three sources: the history for the past, the
 * present state, and the planned one, the last two taken from an edited row or from the database.
 * For an edit that changes the state, the period is split at the day of the change and both parts
 * are counted separately. The judgement of the year adds up the days of a study and its former
 * ones, then looks at ended studies and stays abroad, and returns the first reason it finds.
 */
#include "domain/rules/interruption_days.h"

#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/separated_text.h"
#include "domain/rules/person_studies.h"
#include "domain/rules/study_history.h"
#include "domain/rules/study_state.h"
#include "domain/rules/study_values_at_date.h"
#include "platform/house.h"
#include "shell/message_window.h"

namespace {
struct StateSpell {
  QString State;
  bool Interrupted = false;  // for a reason that counts
  QDate Since = {}, Until = {};
};
}  // namespace

static StateSpell Spell(const QString& state, const QString& reason, const QString& reasons) {
  // Only state P can be an interruption; "*" accepts it with whatever reason, even an empty one.
  return { .State = state, .Interrupted = state == "P" && (reasons == "*" || IsInStarList(reason, reasons)) };
}

// next: "N" for the planned state.
static StateSpell SpellOfRow(Dataset& study, const QString& next, const QString& reasons) {
  // An empty next reads SSTAV, SPSTAV, SDSTAV and SDOSTAV, "N" reads SNSTAV, SNPSTAV, SDNSTAV and
  // SDONSTAV; the row must contain them.
  StateSpell spell = Spell(study["S" + next + "STAV"].Text(), study["S" + next + "PSTAV"].Text(), reasons);
  spell.Since = study["SD" + next + "STAV"].AsDay();
  spell.Until = study[next.isEmpty() ? "SDOSTAV" : "SDONSTAV"].AsDay();
  return spell;
}

static void Report(const InterruptionQuery& query, const QString& text) {
  // With neither a list nor ShowErrors the failure stays silent, and the caller gets whatever was
  // counted so far.
  if (query.Errors || query.ShowErrors) TellOrCollect(text, query.Errors);
}

static bool HasEnded(const StateSpell& spell) { return spell.State.startsWith('A') || spell.State.startsWith('Z'); }

// Days between `from` and `to` in the states before the last one, which each lasted until the next began.
static int DaysInHistory(const InterruptionQuery& query, const QDate& from, const QDate& to, const QDate& enrolled,
                         const QDate& lastUntil) {
  int days = 0;
  try {
    Query history;
    // Starts at enrolment and not at `from`, because a state that began earlier may reach into the
    // period.
    OpenStudyHistory(
        history, query.Study,
        { "HTYP = 'S' and HDATUM >= :SINCE and HDATUM < :BEFORE", { { "SINCE", enrolled }, { "BEFORE", to } } });
    while (!history.Eof()) {
      // Must be read before Next(), which moves to the row that gives the end of this state.
      const bool interrupted = Spell(history["HPODTYP"].Text(), history["HINFO"].Text(), query.Reasons).Interrupted;
      const QDate since = std::max(history["HDATUM"].AsDay(), from);
      history.Next();
      QDate until = history.Eof() ? lastUntil : std::min(history["HDATUM"].AsDay(), lastUntil);
      // If the period ends on 10 October and the next state began on the 20th, the end becomes the
      // 11th, so an interruption from the 1st gives 10 days.
      if (until > to) until = to.addDays(1);  // it still lasts on the last day, which counts
      if (interrupted && until > since) days += int(since.daysTo(until));
    }
  } catch (const Error& error) {
    Report(query, "Nelze zpracovat data v průběhu studia: " + error.Text);
  }
  return days;
}

int CountInterruptionDays(const InterruptionQuery& query) {
  StateSpell now, next;
  QDate enrolled = query.From;
  if (query.Row) {
    enrolled = (*query.Row)["SDSTUPR"].AsDay();
    // The edited state comes from the query, as it need not be in the row yet; the planned one is
    // taken from the row.
    now = Spell(query.State, query.Reason, query.Reasons);
    now.Since = query.StateDate;
    now.Until = query.StateEndDate;
    next = SpellOfRow(*query.Row, "N", query.Reasons);
  } else {
    try {
      Query study;
      study.SetSql(
          R"(
            select SDSTUPR, SDSTAV, SDOSTAV, SSTAV, SPSTAV, SNSTAV, SNPSTAV, SDNSTAV, SDONSTAV
              from STUDIUM
             where SIDENT = :STUDY)");
      study.Params["STUDY"].Value = query.Study;
      study.Open();
      enrolled = study["SDSTUPR"].AsDay();
      now = SpellOfRow(study, "", query.Reasons);
      next = SpellOfRow(study, "N", query.Reasons);
    } catch (const Error& error) {
      Report(query, "Nelze vyhledat data o studiu: " + error.Text);
      return 0;
    }
  }
  if (next.Since.isNull()) next = {};  // nothing is planned yet
  // A null QDate sorts before valid ones, so a missing start gives way to the enrolment.
  now.Since = std::max(now.Since, enrolled);
  next.Since = std::max(next.Since, enrolled);
  const QDate from = std::max(query.From, enrolled);
  // historyUntil is the day on which the history hands over to the present state; it must move
  // together with that state's start, or days would be counted twice or lost.
  QDate to = query.To, historyUntil = now.Since;

  if (HasEnded(now)) {
    // Nothing after the end of the study counts.
    to = std::min(to, now.Since);
  } else {
    // Counts as the present state; the state that it ends was no interruption, or is a part of it.
    if (next.Interrupted) {
      if (now.Interrupted) {
        // Two interruptions in a row become one, from the earlier start to the later end.
        next.Since = historyUntil = std::min(now.Since, next.Since);
        next.Until = std::max(now.Until, next.Until);
      }
      now = next;
    } else if (now.Interrupted && !next.State.isEmpty() && next.State[0].isLetter() && next.State[0] != 'N' &&
               next.State[0] != 'X') {
      // A planned state that really follows ends the interruption on the day it begins, whatever
      // end was stored.
      now.Until = next.Since;
    }
    if (HasEnded(next)) {
      if (now.Interrupted) now.Until = std::min(now.Until, next.Since);
      to = std::min(to, next.Since);
    }
    if (now.Interrupted && to > now.Since) to = std::min(to, now.Until);
  }

  if (to < from || (now.Interrupted && from > now.Until)) return 0;
  if (now.Since <= from) return now.Interrupted ? int(from.daysTo(to)) : 0;
  const int before = DaysInHistory(query, from, to, enrolled, historyUntil);
  // The history stops before the day on which the present state begins, so that day is counted
  // once, here. An interruption from 5 October in a period to the 11th adds 7.
  return before + (now.Interrupted && to >= now.Since ? int(now.Since.daysTo(to)) + 1 : 0);
}

int CountInterruptionDaysInPeriod(const InterruptionQuery& query) {
  const bool changed = query.State != query.OldState || query.Reason != query.OldReason;
  if (!query.Row || query.OldState.isEmpty() || !changed) return CountInterruptionDays(query);
  InterruptionQuery before = query, after = query;
  // Without the row the old state is read from the database, so this has to run before the edit is
  // saved.
  before.Row = nullptr;
  before.To = std::min(query.To, query.StateDate);
  after.From = std::max(query.From, query.StateDate);
  return CountInterruptionDays(before) + CountInterruptionDays(after);
}

// Until an end of his study was taken back, after an appeal.
static int DaysOutOfStudy(int study, const QDate& begin) {
  // Each logged version in state Z counts from its writing, or from `begin` if that is later,
  // until the next version. One with no successor drops out of the join, so an end still in force
  // adds nothing.
  return int(Value(R"(
    select sum(n.CAS - greatest(m.CAS, :BEGIN))
      from ZZZL_STUDIUM j
      join LMT_MASTER m on m.MASTER_ID = j.MASTER_ID
      join LMT_MASTER n on n.MASTER_ID = j.NEXT_MASTER_ID and n.CAS >= :BEGIN
     where j.SIDENT = :STUDY and j.SSTAV = 'Z')",
                   { { "STUDY", study }, { "BEGIN", begin } })
                 .toDouble());
}

// An empty result means that the year was whole. A failed count throws instead of passing for a
// verdict.
QString WhyNotWholeYear(Dataset& study) {
  constexpr int kDays = 45;
  // The flag takes off one year: SSKR 2024 then means the year from 1 October 2023, with the limit
  // of 45 days on 15 November.
  const int year = study["SSKR"].AsInt() - IsJudgedByFormerYear(study);
  QueryRows studies = StudyWithFormerOnes(study["SIDENT"].AsInt());
  const QDate begin(year, 10, 1), enrolled = studies["SDSTUPR"].AsDay();
  if (enrolled >= begin.addDays(kDays)) return "studuje až od " + DateToText(enrolled);
  const QDate planned = study["SDOISP"].AsDay();
  // An empty SDOISP is treated like one past the limit.
  if (study["SISP"].Text() == "R" && (planned.isNull() || planned >= begin.addDays(kDays)))
    return "má individuální plán kvůli rodičovství";
  QStringList errors;
  int days = 0;
  for (Dataset& each : studies)
    days += CountInterruptionDays(
        { .Study = each["SIDENT"].AsInt(), .From = begin, .To = Clock().date(), .Errors = &errors });
  if (!errors.isEmpty()) throw Error(errors.join(' '));
  const QString inYear = QString("v akad. roce %1/%2 ").arg(year).arg(year + 1);
  if (days >= kDays) return inYear + "měl/a přerušené studium";
  if (DaysOutOfStudy(study["SIDENT"].AsInt(), begin) >= kDays)
    return inYear + "měl/a ukončené studium, než bylo ukončení vráceno";
  const auto isAbroad = [&](const QDate& day) {
    for (Dataset& each : studies)
      if (GetStudyValueAtDate(each["SIDENT"].AsInt(), StudyValue::State, day) == "V") return true;
    return false;
  };
  const QDate winter(year, 11, 30), summer(year + 1, 4, 30);
  // Two days stand for the two semesters. The later one is preferred, so subjects must have been
  // recognised after 30 April if he was still abroad then.
  const QDate abroad = isAbroad(summer) ? summer : isAbroad(winter) ? winter : QDate();
  if (abroad.isNull()) return {};
  // What was recognised before, as a language, has nothing to do with the stay.
  const int recognised =
      Value(R"(
    select count(*) from ZKOUS where ZIDENT = :STUDY and ZSKR = :YEAR and ZSPLSEM = 'U' and ZDT > :ABROAD)",
            { { "STUDY", study["SIDENT"].Value() }, { "YEAR", QString::number(year) }, { "ABROAD", abroad } })
          .toInt();
  return recognised > 0 ? QString() : inYear + "byl/a na stáži v zahraničí a nemá uznané předměty";
}
