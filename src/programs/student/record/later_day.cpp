/*
 * Compares the state of the study before the edit with the edited one and acts only when its first
 * day has moved later. A stop that stays a stop goes to FollowLaterStop, which gives scholarships
 * back and collects notes on fees, the social scholarship and sign-ups. A return to the same state
 * goes to FollowLaterReturn, which merely counts scholarships granted for months now interrupted.
 * Both give the clerk's notes, and an empty list means there is nothing to tell.
 */
#include "programs/student/record/later_day.h"

#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "domain/fees/reminder_states.h"
#include "domain/rules/history_rows.h"
#include "domain/rules/study_codes.h"
#include "programs/student/record/lost_sign_ups.h"
#include "programs/student/record/regular_scholarships.h"

// The student is due the scholarships of the months that he has studied after all. So is who was interrupted later,
// unless he was it before, too, as the history says then.
static QStringList FollowLaterStop(Dataset& study, const StudyStateValues& before, const StudyStateValues& now) {
  const int key = study["SIDENT"].AsInt();
  // An interruption in the valid history that is dated exactly to the old first day shows that he
  // was interrupted already, so nothing is followed up.
  const int further = Value(
                          "select count(*) from PLATNA_HISTORIE where HIDENT = :STUDY and HTAB = 'S' and HTYP = 'S'"
                          " and HPODTYP = 'P' and HDATUM = :SINCE",
                          { { "STUDY", key }, { "SINCE", before.Since } })
                          .toInt();
  if (further > 0) return {};
  // The same change is the starting point for counting the voided fees and for finding the lost
  // sign-ups, so both notes speak of one event.
  const int change = ChangeIntoState(key, before.State.left(1));
  QStringList notes{ GiveBack({ key, ChangeIntoStop(key, before.State.left(1)), now.Since.toString("yyyyMM") }) };
  if (const int fees = CountVoidedFees({ key, change, before.Since, now.Since }))
    notes << QString("Původní konec studia zneplatnil poplatky za studium (%1×). Zkontrolujte je.").arg(fees);
  // An end of the social scholarship on exactly the old day is taken as having come with the old
  // end. An interruption is not checked for this.
  if (IsEnded(now.State) && study["SDOSOCSTIP"].AsDay() == before.Since)
    notes << "Sociální stipendium zůstalo ukončené ke dni " + DateToText(before.Since) + ". Zkontrolujte je.";
  const QStringList lost = NameLostSignUps({ .Study = key,
                                             .Change = change,
                                             .Until = now.Since,
                                             .Faculty = study["SFAK"].Text(),
                                             .Ends = IsEnded(now.State) });
  if (!lost.isEmpty())
    notes << "Původní datum " + DateToText(before.Since) + " zrušilo i to, co má student po změně ještě mít. " +
                 "Zkontrolujte a případně zadejte znovu: " + lost.join(", ") + ".";
  // The list was begun with the result of GiveBack, which may be empty; blank notes are dropped
  // here.
  notes.removeAll(QString());
  return notes;
}

// The interruption lasts longer than was entered. What the student was granted meanwhile may have a reason of its own.
static QStringList FollowLaterReturn(Dataset& study, const StudyStateValues& before, const StudyStateValues& now) {
  // Counts from the month of the old return up to, but without, the month of the new one. Moved
  // from 10 February to 5 May 2024, it counts 202402, 202403 and 202404; a move within one month
  // counts nothing. The outer condition requires that the newest state row of the valid history is
  // an interruption.
  const int months = Value(R"(
    select count(*)
      from (select ROKMES MONTH from STIP where SIDENT = :STUDY
            union all select nvl(ROKMESOD, ROKMES) from WSTIP where WIDENT = :STUDY and WDP is null)
     where MONTH >= :RETURN and MONTH < :LATER
       and exists (select 1 from PLATNA_HISTORIE h
                    where HIDENT = :STUDY and HTAB = 'S' and HTYP = 'S' and HPODTYP = 'P'
                      and not exists (select 1 from PLATNA_HISTORIE n where n.HIDENT = :STUDY and n.HTAB = 'S'
                                         and n.HTYP = 'S' and n.HDATUM > h.HDATUM)))",
                           { { "STUDY", study["SIDENT"].AsInt() },
                             { "RETURN", before.Since.toString("yyyyMM") },
                             { "LATER", now.Since.toString("yyyyMM") } })
                         .toInt();
  if (months == 0) return {};
  return { QString(
               "Stipendia za měsíce, kdy je studium po změně ještě přerušené (%1×), zůstala zapsána. Zkontrolujte je.")
               .arg(months) };
}

QStringList FollowLaterDay(Dataset& study) {
  const StudyStateValues before = ReadStateBeforeEdit(study), now = ReadStudyState(study);
  // The same or an earlier day needs no follow-up.
  if (now.Since <= before.Since) return {};
  // One kind of end may have been replaced by another, but a change between an end and an
  // interruption is not a mere move of the day and gives no notes. A return must likewise keep its
  // state exactly.
  const bool stopped = (IsEnded(before.State) && IsEnded(now.State)) || (before.State == "P" && now.State == "P");
  if (stopped) return FollowLaterStop(study, before, now);
  return IsStudyingOrClosed(now.State) && now.State == before.State ? FollowLaterReturn(study, before, now)
                                                                    : QStringList();
}
