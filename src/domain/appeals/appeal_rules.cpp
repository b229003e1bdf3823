/*
 * Judges the edited row of an appeal and carries its outcome over to the application, the
 * appellant's request and the letters. The result is not stored as one value: it is worked out
 * from the row's ticks, once over the current values and once over those before the edit, and most
 * rules compare the two. CheckAppealDecision runs the checks in order and stops at the first
 * fault; only a row that has passed goes to PublicationOf, whose answer StorePublication writes
 * inside the transaction of the save. HandAppealToReferent follows after the commit. While
 * CommonValueRunning is set, doubts about a decision, a publication or a changed result refuse the
 * row instead of asking.
 */
#include "domain/appeals/appeal_rules.h"

#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/appeals/appeal_record.h"
#include "domain/applicants/appeal_request_result.h"
#include "domain/applicants/applicant_procedures.h"
#include "domain/applicants/applicant_records.h"
#include "domain/applicants/document_cancelling_and_checks.h"
#include "domain/bulk_fill/common_value_dialog.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/documents/dispatch/stated_columns.h"
#include "domain/letters/dispatcher/applicant_conditions.h"
#include "domain/letters/dispatcher/letter_conditions.h"
#include "domain/services/records_service/document_actions.h"
#include "platform/data/dataset.h"
#include "platform/house.h"
#include "platform/one_of.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/records_service_use.h"
#include "shell/rights.h"

// The order of the tests is the precedence: with both UPMAVADY and UPVYRAZEN ticked the result is
// "S", not "I". Without any tick it is "N", so an appeal that nobody has decided yet reads as
// refused, too, and callers have to look at UPDVYSLEDEK to tell the two apart.
// kPublishedResultOfAppeal repeats this order in SQL; change both together.
static QString ResultCode(const std::function<QString(const char* column)>& value) {
  const auto is = [&](const char* column) { return value(column) == "A"; };
  if (is("UPMAVADY") || is("UPZPETVZETI")) return "S";
  if (is("UPVYSLEDEK")) return "R";
  if (is("UPVYRAZEN")) return "I";
  return is("UPZRUSENOVPR") ? "Z" : "N";
}

QString ResultOfAppeal(Dataset& appeal) {
  return ResultCode([&](const char* column) { return appeal[column].Text(); });
}

// Empty for "R" and "N", and so also for an appeal that is still open.
QString WhyNoAppealDecision(Dataset& appeal) {
  const QString result = ResultOfAppeal(appeal);
  if (result == "S") return "Řízení o odvolání je zastavené, rozhodnutí se nevydává.";
  if (result == "Z") return "Rozhodnutí děkana je zrušené, rozhodnutí o odvolání je nutné napsat individuálně.";
  return result == "I" ? "Odvolání je vyřazené, rozhodnutí se nevydává." : "";
}

// The same precedence over the values before the edit, so that a difference from ResultOfAppeal
// means that this edit changes the result.
static QString FormerResult(Dataset& appeal) {
  return ResultCode([&](const char* column) { return appeal[column].OldText(); });
}

// It has the result as soon as the appeal is decided, and is open again when that is taken back. After an annulment it
// waits for the faculty's new decision, which may have come since and goes with the annulment.
static QString ResultOfRequest(Dataset& appeal) {
  const bool decided = !appeal["UPDVYSLEDEK"].IsNull();
  // No day now and none before: the request was never closed by this appeal, and stays as it is.
  if (!decided && appeal["UPDVYSLEDEK"].OldText().isEmpty()) return {};
  const QString result = ResultOfAppeal(appeal);
  const bool withdrawn = appeal["UPZVEREJNIT"].OldText() == "A" && !appeal["UPZVEREJNIT"].AsFlag();
  // An annulment that was there before this edit leaves the request alone, so that saving, say, a
  // new address does not wipe out a result that the faculty's new decision has brought. Taking the
  // publication back falls through to "X".
  if (result == "Z" && FormerResult(appeal) == "Z" && !withdrawn) return {};
  if (!decided || result == "Z") return "X";
  // The request has a code list of its own, and the same letter means something else there: a
  // granted "R" becomes "S", a stopped "S" becomes "K", and both "N" and "I" become "Z".
  return result == "R" ? "S" : result == "S" ? "K" : "Z";
}

// Compares the columns that the decision letter depends on. A column that the dataset does not
// carry counts as unchanged, so a new one that the letter states has to be added here and be
// selected by the caller.
static bool RestatesLetter(Dataset& appeal) {
  static const char* const stated[] = { "UPDVYSLEDEK", "UPVYSLEDEK", "UPZRUSENOVPR", "UPIROPOZD",    "UPIRNEOPR",
                                        "UPIRCHYBI",   "UIODUVOD",   "UPMTYPOSOBY",  "UPMJMENOZAST", "UPMDATNAREVIDC",
                                        "UPMULICE",    "UPMPSC",     "UPMMESTO",     "UPMSTAT",      "UPULICE",
                                        "UPBYT",       "UPPSC",      "UPMESTO",      "UPSTAT" };
  return std::ranges::any_of(stated, [&](const char* column) {
    const Field* field = appeal.FindField(column);
    return field && field->Changed();
  });
}

// Compares UPZVEREJNIT before and after the edit. From blank or "N" to "A" it is Published; from
// "A" to "N" it is Withdrawn with result "X"; when it stays "A", only another result or day makes
// it Changed. With "A" kept and UPVYSLEDEK newly ticked on a refused appeal, "N" turns to "R", so
// Changed is set and "R" is transferred.
AppealPublication PublicationOf(Dataset& appeal) {
  const QString before = appeal["UPZVEREJNIT"].OldText(), now = appeal["UPZVEREJNIT"].Text();
  AppealPublication publication{ .Request = ResultOfRequest(appeal), .RestatesLetter = RestatesLetter(appeal) };
  if (now == "A") {
    publication.Result = ResultOfAppeal(appeal);
    publication.Decided = appeal["UPDVYSLEDEK"].AsDay();
    publication.Published = before != "A";
    publication.Changed =
        before == "A" && (publication.Result != FormerResult(appeal) || appeal["UPDVYSLEDEK"].Changed());
  } else if (before == "A" && now == "N") {
    publication.Withdrawn = true;
    publication.Result = "X";
  }
  return publication;
}

// Only a granted appeal is tested, because ResultCode would hide the conflict: with UPMAVADY it
// would quietly give "S", with UPVYRAZEN "R". UPIROPOZD and UPIRNEOPR do not enter the result at
// all, so nothing else would notice them beside a grant.
static std::optional<AppealFault> CheckSingleResult(Dataset& appeal) {
  if (!appeal["UPVYSLEDEK"].AsFlag()) return {};
  const auto refused = [](const QString& text) { return AppealFault{ "UPVYSLEDEK", text }; };
  if (appeal["UPVYRAZEN"].AsFlag()) return refused("Odvolání je vyřazeno, nelze jej vyřídit kladně.");
  if (appeal["UPZPETVZETI"].AsFlag()) return refused("Odvolání bylo vzato zpět, nelze jej vyřídit kladně.");
  if (appeal["UPMAVADY"].AsFlag()) return refused("Odvolání má neodstraněné vady, nelze jej vyřídit kladně.");
  if (appeal["UPIROPOZD"].AsFlag()) return refused("Odvolání bylo podáno opožděně, nelze jej vyřídit kladně.");
  if (appeal["UPIRNEOPR"].AsFlag()) return refused("Odvolání podala neoprávněná osoba, nelze jej vyřídit kladně.");
  if (appeal["UPZRUSENOVPR"].AsFlag())
    return refused("Odvolání nelze zároveň přijmout a rozhodnutí děkana zrušit. Ponechte jen jedno z toho.");
  return {};
}

static QString ChangedGround(Dataset& appeal) {
  for (const char* column : { "UPIROPOZD", "UPIRNEOPR", "UPIRCHYBI" }) {
    const Field* ground = appeal.FindField(column);
    // The old value is compared with "A", so a column that was null and one that was "N" both
    // count as unticked. The first ground that differs is returned, and empty when none does.
    if (ground && ground->AsFlag() != (ground->OldText() == "A")) return column;
  }
  return {};
}

// Finds what this edit changes in a decided appeal, the weightiest first: the result, then the
// day, the publication and the grounds. That column is where the user is led when the change is
// refused.
static std::optional<AppealFault> CheckStandingResult(Dataset& appeal) {
  const bool withdrawn = appeal["UPZVEREJNIT"].OldText() == "A" && !appeal["UPZVEREJNIT"].AsFlag();
  // Filling in the day for the first time is not a change of it, so the old value must not be
  // empty.
  const bool otherDay = appeal["UPDVYSLEDEK"].Changed() && !appeal["UPDVYSLEDEK"].OldText().isEmpty();
  const QString column = FormerResult(appeal) != ResultOfAppeal(appeal) ? "UPVYSLEDEK"
                         : otherDay                                     ? "UPDVYSLEDEK"
                         : withdrawn                                    ? "UPZVEREJNIT"
                                                                        : ChangedGround(appeal);
  // WhyAppealStands is asked only when something has changed; other edits pass without it.
  const QString why = column.isEmpty() ? QString() : WhyAppealStands(appeal["UPUIDENT"].Text());
  if (why.isEmpty()) return {};
  if (CommonValueRunning) return AppealFault{ column, why + ", výsledek nelze hromadně změnit." };
  if (AskYesNo(why + ". Opravdu chcete změnit výsledek odvolání", true)) return {};
  return AppealFault{ column };
}

// Who takes back only the mark by which an appeal was ended would refuse it: the day and the publication stay.
static std::optional<AppealFault> CheckResumed(Dataset& appeal) {
  const QString former = FormerResult(appeal);
  const bool published = appeal["UPZVEREJNIT"].AsFlag() && appeal["UPZVEREJNIT"].OldText() == "A";
  // Applies only to a result that was published and stays so. With UPVYRAZEN cleared on such a
  // row, "I" turns to "N" and the user is asked; a former "R" is left to CheckStandingResult.
  if (!published || !IsOneOf(former, "SIZ") || ResultOfAppeal(appeal) != "N") return {};
  const char* const mark = former == "I" ? "UPVYRAZEN" : former == "Z" ? "UPZRUSENOVPR" : "UPMAVADY";
  const QString why = "Odvolání by tím bylo zamítnuté a odvolatel by se to dozvěděl na webu";
  if (CommonValueRunning) return AppealFault{ mark, why + ", výsledek nelze hromadně změnit." };
  if (AskYesNo(why + ". Opravdu ho chcete zamítnout", true)) return {};
  return AppealFault{ mark };
}

// The return hands over its documents, and the appeal leaves the lists from which the decision is made and sent. That
// on an annulment is written by hand, and waits once its file is there.
static bool AwaitsDispatch(Dataset& appeal) {
  const bool annulled = ResultOfAppeal(appeal) == "Z";
  if (!AtUniversity() || !(annulled || WhyNoAppealDecision(appeal).isEmpty())) return false;
  // count(DATUMODESLANI) skips rows that were not dispatched, and nvl2 gives 1 where KLADNEROZH is
  // null, which marks a decision written by hand.
  QueryRows decisions = Rows(R"(
    select count(DATUMODESLANI) SENT, sum(nvl2(KLADNEROZH, 0, 1)) BYHAND
      from DORUCOVANI d where UIDENT = :ID and TYPSOUBORU = 'ROZHOD' and )" +
                                 NotCancelled("d"),
                             { { "ID", appeal["UPUIDENT"].Value() } });
  // A grant or refusal waits as long as nothing was sent, even with no document made yet. An
  // annulment needs a handwritten one as well: with SENT 0 and BYHAND 1 it waits, with SENT 0 and
  // BYHAND 0 it does not.
  return decisions["SENT"].AsInt() == 0 && (!annulled || decisions["BYHAND"].AsInt() > 0);
}

// The question is asked in either case; a decision that is still waiting only puts a warning in
// front of it.
bool ConfirmReturn(Dataset& appeal) {
  return AskYesNo(
      QString(AwaitsDispatch(appeal) ? "Rozhodnutí o odvolání ještě nebylo odesláno.\r\r" : "") +
          "Vráceno na fakultu - jedná se o nevratnou akci.\r\rSKUTEČNĚ SI PŘEJETE PROVÉST VRÁCENÍ NA FAKULTU",
      true);
}

// Nobody could go on with it: the rectorate no longer edits it, and the faculty waits for its result.
static std::optional<AppealFault> CheckReturn(Dataset& appeal) {
  const bool returns = appeal["UPVRACENONAFAK"].AsFlag() && appeal["UPVRACENONAFAK"].Changed();
  // Only a return newly ticked in this edit is judged. One by cancellation, UPVRACENONAFAKST, is
  // exempt, as it needs no published result.
  if (!returns || appeal["UPVRACENONAFAKST"].AsFlag()) return {};
  if (appeal["UPZVEREJNIT"].AsFlag()) {
    // For a single appeal an undispatched decision is no fault here, since ConfirmReturn warns of
    // it. While a common value is set the row is refused instead.
    if (!CommonValueRunning || !AwaitsDispatch(appeal)) return {};
    return AppealFault{ "UPVRACENONAFAK", "Rozhodnutí o odvolání ještě nebylo odesláno, nelze ho hromadně vrátit." };
  }
  return AppealFault{ "UPVRACENONAFAK",
                      "Výsledek odvolání není zveřejněn, odvolání nelze vrátit na fakultu.\r\nNemá-li být rozhodnuto, "
                      "použijte \"Storno - vráceno na fak.\"." };
}

// The call has promised that the decision comes only after his days to comment, or to mend the appeal. On the web he
// would read it sooner. Once they are over, an earlier day of decision matters only to whoever enters it.
static QString WhyHeIsStillHeard(Dataset& appeal) {
  const bool notMended = appeal["UPMAVADY"].AsFlag() && !appeal["UPZPETVZETI"].AsFlag();
  // Waiting matters for a refusal, and for an appeal stopped over defects that its author could
  // still mend. One that he withdrew, or that is granted, excluded or annulled, may be decided at
  // once.
  if (ResultOfAppeal(appeal) != "N" && !notMended) return {};
  const auto& [last, may, might] = TimeOfAppellant(appeal["UPUIDENT"].Text());
  if (!last.isValid()) return {};
  // The last day still belongs to him. If it is the 10th, this reason holds through the 10th; from
  // the 11th on only a newly entered day of decision up to the 10th gives the other one.
  if (last >= Clock().date()) return "Odvolatel " + may + " do " + DateToText(last);
  const Field& decided = appeal["UPDVYSLEDEK"];
  return decided.Changed() && decided.AsDay() <= last
             ? "Datum rozhodnutí spadá do lhůty, ve které " + might + " (do " + DateToText(last) + ")"
             : QString();
}

static std::optional<AppealFault> CheckDayOfDecision(Dataset& appeal) {
  // With the result published the question is left to CheckPublication, which raises the same
  // reason when the tick is new; otherwise the user would answer it twice in one save.
  const QString why = appeal["UPZVEREJNIT"].AsFlag() ? QString() : WhyHeIsStillHeard(appeal);
  if (why.isEmpty()) return {};
  if (CommonValueRunning) return AppealFault{ "UPDVYSLEDEK", why + ", datum rozhodnutí nelze hromadně vyplnit." };
  if (AskYesNo(why + ". Opravdu chcete rozhodnout dřív", true)) return {};
  return AppealFault{ "UPDVYSLEDEK" };
}

QString WhyAppealHasEnded(Dataset& appeal) {
  const QString faculty =
      Value("select UVPRPREZKUM from UCHA_ODVOLANI where UIDENT = :ID", { { "ID", appeal["UPUIDENT"].Value() } })
          .toString();
  // Only the faculty's "D" and "S" count as an end, and "S" is no conflict when the ticks here
  // give "S" as well.
  if (faculty != "D" && (faculty != "S" || ResultOfAppeal(appeal) == "S")) return {};
  return "Fakulta mezitím zapsala k odvolání výsledek " + Quoted(GetCodeName("VPRP", faculty));
}

// The records service may put the day of delivery right weeks later. What once came back counts as delivered sooner.
// The appeal does not take over a later day of receipt that the faculty has entered since.
static QString WhyInTime(const QString& application) {
  constexpr int kDaysToAppeal = 15;
  // The having clause lets a row through only if every dispatched decision in force has a day of
  // delivery and none came back, and the earliest delivery then counts. greatest() takes the later
  // of the two days of receipt and is null if either is missing, which ends in an empty answer
  // below.
  QueryRows delivery = Rows(R"(
    select greatest(p.UPDPRIJETI, a.UPDPRIJETI) UPDPRIJETI, min(d.DATUMDORUCENI) DORUCENO
      from UPREZKUM p
      join PRIHLASKA a on a.UIDENT = p.UPUIDENT and a.USKR = p.UPSKR
      join DORUCOVANI d on d.UIDENT = p.UPUIDENT and d.TYPSOUBORU = 'ROZH' and d.DATUMODESLANI is not null
     where p.UPUIDENT = :ID and p.UPNEPLATNY <> 'A' and p.UPIROPOZD = 'A' and )" +
                                NotCancelled("d") + R"(
     group by p.UPID, p.UPDPRIJETI, a.UPDPRIJETI
    having count(*) = count(d.DATUMDORUCENI) and count(d.DATUMNEDORUCENI) = 0)",
                            { { "ID", application } });
  const QDate received = delivery["UPDPRIJETI"].AsDay(), delivered = delivery["DORUCENO"].AsDay();
  // The fifteenth day after delivery is still in time: delivered on 1 March, an appeal received on
  // 16 March passes and one of 17 March is late.
  if (!received.isValid() || !delivered.isValid() || received > delivered.addDays(kDaysToAppeal)) return {};
  return "Rozhodnutí děkana bylo doručeno " + DateToText(delivered) + " a odvolání přijato " + DateToText(received) +
         ", není tedy opožděné. Posuďte ho znovu.";
}

QString WhyPerhapsNotLate(const QString& application) {
  // Looks in ZZZL_PRIHLASKA for a later day of receipt than the present one, replaced by a change
  // made after the appeal was last saved (UPDT). If it held 20 May, the application now has 12 May
  // and the change is newer than UPDT, the day is reported. Saving the appeal moves UPDT past the
  // change and silences this; then only WhyInTime can still object.
  const QVariant day = Value(R"(
    select a.UPDPRIJETI
      from UPREZKUM p join PRIHLASKA a on a.UIDENT = p.UPUIDENT and a.USKR = p.UPSKR
     where p.UPUIDENT = :ID and p.UPNEPLATNY <> 'A' and p.UPIROPOZD = 'A' and exists (
       select 1 from ZZZL_PRIHLASKA z
         join LMT_MASTER ended on ended.MASTER_ID = z.NEXT_MASTER_ID and ended.CAS > p.UPDT
        where z.UIDENT = a.UIDENT and z.UPDPRIJETI > a.UPDPRIJETI))",
                             { { "ID", application } });
  return day.isNull() ? WhyInTime(application)
                      : "Fakulta od té doby opravila datum přijetí odvolání na " + DateToText(day.toDate()) +
                            ". Posuďte znovu, zda je opožděné, a uložte je.";
}

// Looks for a dispatched decision that is cancelled while no other in force had been dispatched by
// the day the appeal was received, or by now if that day is blank. trunc() drops the time, so one
// sent on the very day of receipt still counts. With `made`, only a cancellation whose STORNO
// notice is later than it counts; the notice points to its decision by the ID kept in POZNAMKA.
// max() makes it one row, null when nothing was found.
QString WhyNothingIsContested(Dataset& appeal, const QDateTime& made) {
  const QVariant cancelled = Value(QString(R"(
    select max(d.CJ) from DORUCOVANI d
     where d.UIDENT = :ID and d.TYPSOUBORU = 'ROZH' and d.DATUMODESLANI is not null and not %1
       and (:MADE is null or exists (select 1 from DORUCOVANI notice
                                      where notice.UIDENT = d.UIDENT and notice.TYPSOUBORU = 'STORNO'
                                        and notice.POZNAMKA = to_char(d.ID) and notice.KDY > :MADE))
       and not exists (select 1 from DORUCOVANI other
                        where other.UIDENT = d.UIDENT and other.TYPSOUBORU = 'ROZH'
                          and trunc(other.DATUMODESLANI) <= nvl(:RECEIVED, sysdate) and %2))")
                                       .arg(NotCancelled("d"), NotCancelled("other")),
                                   { { "ID", appeal["UPUIDENT"].Value() },
                                     { "MADE", made.isValid() ? QVariant(made) : QVariant() },
                                     { "RECEIVED", appeal["UPDPRIJETI"].Value() } });
  return cancelled.isNull()
             ? QString()
             : "Rozhodnutí děkana " + cancelled.toString() + ", proti kterému odvolání směřuje, fakulta stornovala";
}

// What the dean's decision rests on, which the refusal would uphold. One that is late or came from somebody else is not
// judged by it.
static QString WhyDeanMightAdmit(Dataset& appeal) {
  if (appeal["UPIROPOZD"].AsFlag() || appeal["UPIRNEOPR"].AsFlag()) return {};
  static const StatedColumns points{ {}, "PRIHLASKA", PointsMoved(), {} },
      documents{ {}, "PRIHLASKA", MissingDocumentsCame(), {} };
  const QString newest =
      "select max(ID) from DORUCOVANI d where UIDENT = :ID and TYPSOUBORU = 'ROZH'"
      " and DATUMODESLANI is not null and " +
      NotCancelled("d");
  // Both comparisons start from the newest dispatched decision in force. Without one max() is null
  // and the number becomes 0.
  const int decision = Value(newest, { { "ID", appeal["UPUIDENT"].Value() } }).toInt();
  if (HasChanged(points, decision)) return "Fakulta od rozhodnutí děkana změnila uchazeči body z přijímací zkoušky";
  return HasChanged(documents, decision) ? "Uchazeč od rozhodnutí děkana dodal chybějící podklady" : "";
}

static QString WhyNotStopped(Dataset& appeal) {
  // A withdrawn appeal is stopped for that alone, so whether its defects were mended no longer
  // matters.
  if (!appeal["UPMAVADY"].AsFlag() || appeal["UPZPETVZETI"].AsFlag()) return {};
  const QString mended = WhyAppealIsMended(appeal["UPUIDENT"].Text());
  return mended.isEmpty() ? mended : "Odvolatel " + mended;
}

static std::optional<AppealFault> CheckPublication(Dataset& appeal) {
  // Asks only when this edit sets the tick; later saves of a published appeal do not repeat the
  // questions.
  if (!appeal["UPZVEREJNIT"].AsFlag() || appeal["UPZVEREJNIT"].OldText() == "A") return {};
  const bool refused = ResultOfAppeal(appeal) == "N";
  const QString nothing = refused ? WhyNothingIsContested(appeal) : QString(),
                otherwise = refused ? WhyDeanMightAdmit(appeal) : QString();
  // The whole list is worked out, queries included, before the first question appears. Each reason
  // that applies is asked separately in this order, and the first "Ne" ends the save.
  for (const QString& why :
       { WhyAppealHasEnded(appeal), WhyHeIsStillHeard(appeal), WhyNotStopped(appeal), nothing, otherwise }) {
    if (why.isEmpty()) continue;
    if (CommonValueRunning) return AppealFault{ "UPZVEREJNIT", why + ", výsledek nelze hromadně zveřejnit." };
    if (!AskYesNo(why + ". Opravdu chcete výsledek zveřejnit už teď", true)) return AppealFault{ "UPZVEREJNIT" };
  }
  return {};
}

// In January a day of December is typed without its year, and would be that of the next one.
static std::optional<AppealFault> CheckPastDays(Dataset& appeal) {
  for (const char* column : { "UPDPRIJETI", "UPDPRIJETIVESK", "UPDVYPRAVENI", "UPDDORUCENI", "UPDUZAVRENI",
                              "UPDVRACENIFAK", "UPDVYPRAVVYZVY", "UPDDORUCVYZVY" }) {
    const Field* day = appeal.FindField(column);
    // Only days changed in this edit are tested, so an old wrong one does not block other changes.
    // The day of decision is not in the list because CheckAppealDecision tests it itself.
    if (day && day->Changed() && day->AsDay() > Clock().date())
      return AppealFault{ column, DateToText(day->AsDay()) + " - datum nesmí být v budoucnosti." };
  }
  return {};
}

// Returns the first fault, or nothing when the row may be saved, and does not change the row. The
// question about a standing result comes last, so that nobody is asked to confirm a change that
// another rule here would refuse anyway. CheckPublication and CheckResumed never both ask: the
// first needs a tick that is new, the second one that was there before.
std::optional<AppealFault> CheckAppealDecision(Dataset& appeal, bool everybodyGivesDay) {
  // After a refused save the row knows what a colleague has made of it.
  if (appeal["UPNEPLATNY"].AsFlag())
    return AppealFault{ "UPNEPLATNY", "Odvolání mezitím stornoval jiný uživatel, změny nelze uložit." };
  if (const auto fault = CheckPastDays(appeal)) return fault;
  const bool granted = appeal["UPVYSLEDEK"].AsFlag(), published = appeal["UPZVEREJNIT"].AsFlag();
  if (const auto fault = CheckSingleResult(appeal)) return fault;
  if (appeal["UPVYRAZEN"].AsFlag() && published &&
      !AskYesNo("Odvolání je vyřazeno, opravdu jej chcete zveřejnit na webu", true))
    return AppealFault{ "UPZVEREJNIT" };
  constexpr int kDecides = 3;
  if (appeal["UPDVYSLEDEK"].IsNull() && (granted || published) &&
      (everybodyGivesDay || CurrentRights.akUchPrezk == kDecides))
    return AppealFault{ "UPDVYSLEDEK", "Vyplňte datum rozhodnutí." };
  // Reached by users who do not decide. They may save a grant without its day, but nobody may
  // publish without one, and PublicationOf relies on that.
  if (appeal["UPDVYSLEDEK"].IsNull() && published)
    return AppealFault{ "UPDVYSLEDEK", "Nejprve vyplňte datum rozhodnutí" };
  const QDate decided = appeal["UPDVYSLEDEK"].AsDay(), received = appeal["UPDPRIJETI"].AsDay();
  // A day that was there before is not judged again. A new one may equal the day of receipt or
  // today, but lie neither before the one nor after the other.
  if (appeal["UPDVYSLEDEK"].Changed() && decided.isValid()) {
    if (received.isValid() && decided < received)
      return AppealFault{ "UPDVYSLEDEK", "Datum rozhodnutí nesmí předcházet přijetí odvolání." };
    if (decided > Clock().date()) return AppealFault{ "UPDVYSLEDEK", "Datum rozhodnutí nesmí být v budoucnosti." };
    if (const auto fault = CheckDayOfDecision(appeal)) return fault;
  }
  if (const auto fault = CheckReturn(appeal)) return fault;
  if (const auto fault = CheckPublication(appeal)) return fault;
  if (const auto fault = CheckResumed(appeal)) return fault;
  return CheckStandingResult(appeal);
}

// A blank referent passes only while there is no day of decision. One that is filled in has to
// exist in the code list, decided or not.
std::optional<AppealFault> CheckAppealReferent(Dataset& appeal) {
  const QString referent = appeal["UPREFERENT"].Text();
  const bool good =
      referent.isEmpty() ? appeal["UPDVYSLEDEK"].IsNull() : CodeExists({ .Table = "ZAM_BEZ_RC", .Code = referent });
  if (good) return {};
  return AppealFault{ "UPREFERENT", "Referent - nesprávná hodnota." };
}

// Must run inside the transaction: it throws after the row was posted, and only the rollback takes
// the row back.
void StorePublication(Dataset& appeal, const AppealPublication& publication, bool cancelsDeanDecision) {
  const QString application = appeal["UPUIDENT"].Text();
  // Read from the database again, because the file may have been closed or handed over while the
  // appeal was being edited.
  const QVariant file = Value("select USPIS from UCHA_ODVOLANI where UIDENT = :ID", { { "ID", application } });
  if (IsApplicantFileElsewhere(file.toString()))
    throw Error("Spis mezitím někdo uzavřel nebo předal, změny odvolání nelze uložit.");
  // Elsewhere than at the university it has left on paper, and refuses him until there is a new one.
  if (cancelsDeanDecision && AtUniversity() && publication.Published && appeal["UPZRUSENOVPR"].AsFlag() &&
      !CancelUnsentDocument({ .DocType = "ROZH", .ApplicationId = application }))
    throw Abort();  // it has shown why
  if (publication.Transfers())
    TransferAppealResultToApplication({ .Application = application,
                                        .Year = appeal["UPSKR"].Text(),
                                        .Result = publication.Result,
                                        .Date = publication.Decided });
  if (publication.RestatesLetter) OutdateAppealLetter(application);
  // The request does not depend on the publication: an appeal that is decided but not yet
  // published updates it, too.
  if (AtUniversity() && !publication.Request.isEmpty())
    SyncAppealRequestResult({ application, appeal["UPDVYSLEDEK"].AsDay(), publication.Request });
}

// Goes from the application to its faculty and from the referent to his node in the records
// service. Any missing link ends it silently, as the appeal itself is already saved by then.
void HandAppealToReferent(const QString& application, const QString& referent, QStringList* errors) {
  if (referent.isEmpty()) return;
  const QString faculty =
      Value("select UFAK from UCHA_ODVOLANI where UIDENT = :ID", { { "ID", application } }).toString();
  if (faculty.isEmpty() || !IsSpslActive(faculty, true)) return;
  const QString node = Value("select o.OIDOS from ZAM z join OSOBAUZIV o on o.OIDENT = z.OIDENT where z.KOD = :CODE",
                             { { "CODE", referent } })
                           .toString();
  if (!node.isEmpty()) MoveAppealToSpslNode({ .Application = application, .Target = node, .Errors = errors });
}
