/*
 * Recognises an edit that undoes a wrongly entered end or interruption, and puts back what that
 * change had altered. In compares the state before the edit with the state now and yields an
 * object only if the study goes on without a gap. GiveBackColumns must run first: it finds the
 * journal row from before the change and keeps the change number and the start days, which
 * GiveBackRows then uses for history, payments, fees and theses. Both fill two lists, one of
 * things given back and one of things to enter again, and Report turns them into the message.
 */
#include "programs/student/record/state_taken_back.h"

#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/fees/reminder_states.h"
#include "domain/filters/filter_slots.h"
#include "domain/rules/history_rows.h"
#include "domain/rules/study_codes.h"
#include "domain/rules/study_state.h"
#include "programs/student/record/lost_sign_ups.h"
#include "programs/student/record/regular_scholarships.h"
#include "programs/student/theses/thesis_archiving.h"
#include "shell/session_state.h"

// After a transfer, or for another reason, an interruption goes on as a new section. Who returns on the day on which
// that began was interrupted before.
static bool IsFurtherSection(int study, const StudyStateValues& state) {
  // Takes the newest earlier state row; the higher HID decides between two rows of one day.
  QueryRows former = Rows(R"(
    select HPODTYP from PLATNA_HISTORIE
     where HIDENT = :STUDY and HTAB = 'S' and HTYP = 'S' and HDATUM < :SINCE
     order by HDATUM desc, HID desc)",
                          { { "STUDY", study }, { "SINCE", state.Since } }, "Nepodařilo se zjistit předchozí stav.");
  // Only the first letter of the state is compared with the history. Without an earlier row it is
  // no further section.
  return !former.Empty() && former["HPODTYP"].Text() == state.State.left(1);
}

std::optional<StateTakenBack> StateTakenBack::In(Dataset& study) {
  const StudyStateValues before = ReadStateBeforeEdit(study), now = ReadStudyState(study);
  // The study goes on if it is now studied or closed, or if an end has been replaced by an
  // interruption.
  const bool goesOn = IsStudyingOrClosed(now.State) || (now.State == "P" && IsEnded(before.State));
  // The new state must reach back to the first day of the wrong one. With an interruption since 1
  // October, studying since 1 September takes it back, while studying since 15 October is an
  // ordinary return and gives none.
  if (!IsOneOf(before.State, "APZ") || !goesOn || now.Since > before.Since ||
      IsFurtherSection(study["SIDENT"].AsInt(), before))
    return {};
  StateTakenBack back;
  back.study_ = study["SIDENT"].AsInt();
  back.state_ = before.State.left(1);
  back.since_ = before.Since;
  back.studies_ = IsStudyingOrClosed(now.State);
  return back;
}

// The journal's row before the wrong state, or before the first of several; 0 = it does not reach so far.
int StateTakenBack::RowBefore() {
  // Also sets stop_, on which GiveBackPayments depends. If the study is now only interrupted,
  // stop_ stays 0 and no payment comes back.
  if (studies_) {
    stop_ = ChangeIntoStop(study_, state_);
    if (const int studied = LastRowBeforeCorrectedStop(study_)) return studied;
  }
  // Otherwise the last row with a different state counts. The nvl lets an empty state count as
  // different, and without such a row the empty maximum becomes 0.
  return Value("select max(MASTER_ID) from ZZZL_STUDIUM where SIDENT = :STUDY and nvl(SSTAV, '-') <> :STATE",
               { { "STUDY", study_ }, { "STATE", state_ } }, "Nepodařilo se zjistit údaje před změnou stavu.")
      .toInt();
}

// Since when he has been in the state that goes on. While the wrong one held, an interruption or a stay that was
// missing may have been entered into the history: he has returned from it since. Null: it lasted until the wrong state.
static QDate GoesOnSince(int study, Dataset& former, const QDate& stopped) {
  // Looks strictly between the start of the former state and the wrong stop, newest row first.
  QueryRows later = Rows(R"(
    select HDATUM, HPODTYP from PLATNA_HISTORIE
     where HIDENT = :STUDY and HTAB = 'S' and HTYP = 'S' and HDATUM > :SINCE and HDATUM < :STOPPED
     order by HDATUM desc, HID desc)",
                         { { "STUDY", study }, { "SINCE", former["SDSTAV"].AsDay() }, { "STOPPED", stopped } },
                         "Nepodařilo se zjistit, od kdy platí původní stav.");
  // If the former state began on 1 September 2020 and nothing followed, that day holds. If the
  // newest later row is a return to the same state on 1 September 2021, the later day holds. If it
  // is some other state, the result is null and the day in the edit stays.
  if (later.Empty()) return former["SDSTAV"].AsDay();
  return later["HPODTYP"].Text() == former["SSTAV"].Text().left(1) ? later["HDATUM"].AsDay() : QDate();
}

// An end has emptied it. A stop that was planned has ended scholarships, which come back: it is entered anew.
void StateTakenBack::GiveBackNextState(Dataset& study, Dataset& former) {
  // Nothing is done if no next state was planned, if it was the wrong state itself, or if the edit
  // already holds one.
  const QString next = former["SNSTAV"].Text();
  if (next.isEmpty() || next == state_ || !study["SNSTAV"].IsNull()) return;
  (IsOneOf(next, "APZ") ? missing_ : given_) << "nový studijní stav od " + former["SDNSTAV"].Text();
  // A planned stop is only named for the user. Its columns stay empty.
  if (IsOneOf(next, "APZ")) return;
  for (const char* column : { "SNSTAV", "SDNSTAV", "SDONSTAV", "SPONSTAV", "SNROC", "SNKRUH" })
    study[column].Set(former[column].Value());
  // For V the four stay columns come back as well, but only where they are empty, so that what the
  // edit holds is kept.
  if (next != "V") return;
  for (const char* column : { "SSTAZ", "SSTAZSTAT", "SSTAZSML", "SPOSTAZ" }) {
    if (study[column].IsNull()) study[column].Set(former[column].Value());
  }
}

// A day of the wrong state that was corrected since. What ended with it may still end then.
bool StateTakenBack::WasStoppedOn(const QDate& day) const {
  // Searches the journal from the wrong change onwards, so change_ must be known before this is
  // called.
  return !Value(
              "select 1 from ZZZL_STUDIUM where SIDENT = :STUDY and MASTER_ID >= :CHANGE and SSTAV = :STATE"
              " and SDSTAV = :DAY",
              { { "STUDY", study_ }, { "CHANGE", change_ }, { "STATE", state_ }, { "DAY", day } },
              "Nepodařilo se zjistit původní den změny stavu.")
              .isNull();
}

// Compares three pictures of the study: the journal row before the change, the row just after it,
// and the edited row. A value returns only where these show that the wrong change took it away;
// what cannot be restored here goes to the list of missing things.
void StateTakenBack::GiveBackColumns(Dataset& study) {
  QueryRows former =
      Rows("select * from ZZZL_STUDIUM where SIDENT = :STUDY and MASTER_ID = :ROW",
           { { "STUDY", study_ }, { "ROW", RowBefore() } }, "Nepodařilo se zjistit údaje před změnou stavu.");
  // Without a row from before the change there is nothing to compare, and change_ stays 0.
  if (former.Empty()) return;
  // The old row carries the number of the change that replaced it, which is the wrong change.
  change_ = former["NEXT_MASTER_ID"].AsInt();

  // Overwrites without asking, so each caller checks first whether the old values may return.
  const auto give = [&](const QString& name, std::initializer_list<const char*> columns) {
    for (const char* column : columns) study[column].Set(former[column].Value());
    given_ << name;
  };
  const bool sameYear = former["SSKR"].Text() == study["SSKR"].Text();
  // The old start day returns only if both the academic year and the full state are as before.
  // Otherwise goesOn_ stays null and the typed day is kept.
  if (sameYear && former["SSTAV"].Text() == study["SSTAV"].Text()) goesOn_ = GoesOnSince(study_, former, since_);
  if (!goesOn_.isNull()) {
    study["SDSTAV"].Set(goesOn_);
    given_ << "stav od " + DateToText(goesOn_);
    for (const char* column : { "SDOSTAV", "SPOSTAV" }) {
      if (study[column].IsNull()) study[column].Set(former[column].Value());
    }
  }
  const std::pair<const char*, const char*> enrolments[] = { { "SDZAPIS", "datum zápisu" },
                                                             { "SDZAPIS2", "datum zápisu do léta" },
                                                             { "SDNZAPIS", "datum zápisu do dalšího roku" } };
  // An enrolment date returns only into an empty column of the same year, so a date entered since
  // then wins.
  for (const auto& [column, name] : enrolments) {
    if (studies_ && sameYear && study[column].IsNull() && !former[column].IsNull()) give(name, { column });
  }
  // Tests the value from before the edit, since the edit itself may already have changed the
  // column.
  if (sameYear && study["SZAMSKRSEM"].OldText() == kExamsLockedForGood)
    study["SZAMSKRSEM"].Set(former["SZAMSKRSEM"].Value());
  // The row as the wrong change left it. An empty next state here shows that this change had
  // emptied it.
  QueryRows wrong = Rows("select SNSTAV, SDOSOCSTIP from ZZZL_STUDIUM where SIDENT = :STUDY and MASTER_ID = :ROW",
                         { { "STUDY", study_ }, { "ROW", change_ } }, "Nepodařilo se zjistit údaje po změně stavu.");
  if (studies_ && sameYear && wrong["SNSTAV"].IsNull()) GiveBackNextState(study, former);
  // The others have advanced meanwhile, and he with them.
  if (studies_ && !sameYear && IsStudying(former["SNSTAV"].Text()) && !former["SNROC"].IsNull() &&
      former["SNROC"].Text() != study["SROC"].Text())
    missing_ << "ročník, do kterého byl připraven (" + former["SNROC"].Text() + ")";
  // Only the step from 1 to 2 is undone. If the old row has no start day for the scholarship, it
  // counts from SDSTUPR.
  if (studies_ && study["SSTAVPHDSTIP"].Text() == "2" && former["SSTAVPHDSTIP"].Text() == "1") {
    scholarshipGoesOn_ = former[former["SDSTAVPHDSTIP"].IsNull() ? "SDSTUPR" : "SDSTAVPHDSTIP"].AsDay();
    give("doktorské stipendium", { "SSTAVPHDSTIP", "SDSTAVPHDSTIP" });
  }
  // The end of the scholarship is withdrawn only if it can be traced to the wrong state: it equals
  // its first day, the end recorded with the change, or an earlier first day corrected later. If
  // the state was entered from 10 March and then moved to 15 March, an end on 10 March is still
  // recognised.
  if (const QDate end = study["SDOSOCSTIP"].AsDay();
      !end.isNull() && former["SDOSOCSTIP"].AsDay() != end &&
      (end == since_ || end == wrong["SDOSOCSTIP"].AsDay() || WasStoppedOn(end)))
    give("sociální stipendium", { "SDOSOCSTIP", "SDZMSOCSTIP" });

  // After a return to studying the search for lost sign-ups has no upper limit; for an
  // interruption it gets the day on which that begins.
  missing_ << NameLostSignUps({ .Study = study_,
                                .Change = change_,
                                .Until = studies_ ? QDate() : study["SDSTAV"].AsDay(),
                                .Faculty = study["SFAK"].Text() });
  if (const QDate graduation = former["SDDIPL"].AsDay(); !graduation.isNull() && study["SDDIPL"].IsNull())
    missing_ << "termín promoce " + DateToText(graduation);
  const int voided = CountVoidedFees({ .Study = study_, .Change = change_, .After = since_ });
  if (voided > 0) missing_ << QString("poplatky za studium, které konec studia zneplatnil (%1×)").arg(voided);
}

// Restores by the number in stop_. Months closed meanwhile are not restored but named for the
// user.
void StateTakenBack::GiveBackPayments() {
  const ReturnedScholarships back = GiveBackScholarships(study_, stop_);
  if (back.Granted > 0) given_ << QString("stipendia (%1×)").arg(back.Granted);
  if (back.Proposed > 0) given_ << QString("návrhy stipendií (%1×)").arg(back.Proposed);
  if (back.Closed > 0) missing_ << QString("stipendia za měsíce, které se mezitím uzavřely (%1×)").arg(back.Closed);
}

// Works with the numbers and days that GiveBackColumns has found; a null day or a zero stop_ skips
// its step.
void StateTakenBack::GiveBackRows(QStringList& notes) {
  // A stop before the section that goes on, as one of September entered in October, has just become history by itself.
  if (!goesOn_.isNull()) CancelHistorySince(study_, std::min(goesOn_, since_), "HTYP = 'S'");
  if (!scholarshipGoesOn_.isNull())
    CancelHistorySince(study_, scholarshipGoesOn_, "HTYP in ('M', 'N') and HPODTYP = 'G'");
  if (stop_ != 0) GiveBackPayments();
  // Fees are followed again only when the wrong state was an interruption.
  if (const int fees = state_ == "P" ? FollowFeesAgain(study_, change_, since_) : 0)
    given_ << QString("sledování poplatků za studium (%1×)").arg(fees);
  // Theses are touched only when the wrong state was Z.
  if (state_ != "Z") return;
  int theses = ReopenTheses(study_, since_, notes);
  // Those that he had only signed up for lost him.
  const QString former = R"(
    from ZZZL_DIPL j join LMT_MASTER m on m.MASTER_ID = j.NEXT_MASTER_ID join LMT_MASTER c on c.MASTER_ID = :CHANGE
   where j.DIDENT = :STUDY and m.MASTER_ID > :CHANGE and m.CAS <= c.CAS + interval '1' minute)";
  // Gives a thesis back if its row was replaced after the wrong change but within a minute of it:
  // with a change at 10:00:00, a row replaced at 10:00:40 counts and one at 10:02:00 does not. A
  // thesis that has a student again or is locked by DZAMEK is left alone. The maxima reduce
  // several journal rows of one thesis to a single value.
  theses += Change(
      "update DIPL set (DDPRIHLASEN, DDZADANO, DDTERMINODEVZDANI) ="
      " (select max(j.DDPRIHLASEN), max(j.DDZADANO), max(j.DDTERMINODEVZDANI)" +
          former +
          " and j.DID = DIPL.DID), DIDENT = :STUDY, DKDO = :LOGIN, DDT = sysdate"
          " where DIDENT is null and DZAMEK is null and DID in (select j.DID" +
          former + ")",
      { { "STUDY", study_ }, { "CHANGE", change_ }, { "LOGIN", CurrentLogin } },
      "Nepodařilo se vrátit studentovi jeho práci.");
  if (theses == 0) return;
  given_ << "studentská práce";
  CurrentFilters[tbDIPL].Zmeneno = true;
}

QString StateTakenBack::Report() const {
  QStringList lines;
  if (!given_.isEmpty()) lines << "Vráceno: " + given_.join(", ") + ".";
  if (!missing_.isEmpty()) lines << "Zkontrolujte a případně zadejte znovu: " + missing_.join(", ") + ".";
  // Two empty lists give no message at all, not even that the state was taken back.
  if (lines.isEmpty()) return {};
  return "Studijní stav " + Quoted(GetCodeName("STAV", state_)) + " byl vzat zpět.\r\n" + lines.join("\r\n");
}
