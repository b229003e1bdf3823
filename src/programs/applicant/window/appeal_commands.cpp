// The commands of the applicant window on appeals and on the results of requests, and the reminder of appeals that wait
// for their transfer to the rectorate.
#include <QScopedValueRollback>

#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "domain/agenda/agenda_fields.h"
#include "domain/appeals/appeal_handover.h"
#include "domain/appeals/appeal_processing_window.h"
#include "domain/appeals/appeal_transfer.h"
#include "domain/appeals/appeals_list.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/filters/filter_slots.h"
#include "domain/letters/dispatcher/letters_dispatcher.h"
#include "domain/requests/bulk_request_results.h"
#include "domain/requests/request_rules.h"
#include "domain/requests/review_request_editor.h"
#include "platform/one_of.h"
#include "programs/applicant/record/application_before_post.h"
#include "programs/applicant/record/application_edit_mode.h"
#include "programs/applicant/window/applicant_window.h"
#include "programs/applicant/window/application_tabs.h"
#include "programs/applicant/window/list_commands.h"
#include "shell/list_walk.h"
#include "shell/message_window.h"
#include "shell/records_service_use.h"

// ---- the faculty's own comments on an appeal

static void ShowCommenting(TFUchazec& f) {
  // An application that is still being inserted has no stored row to which a comment could belong.
  const bool stored = f.QUcha1.Active() && !f.QUcha1.Empty() && !ApplicationEdit.Inserting;
  // Cleared before the early returns, or the state of the applicant shown before would remain in
  // the field.
  f.ePripominkovani.SetText({});
  f.TPrezkum.SetEnabled(stored && !f.Editing());
  if (!stored) return;
  // Rows with IDENT -1 are the comments meant here. The highest ID comes first, and the code below
  // reads just that row.
  QueryRows state = Rows(R"(
    select s.NAZEV, p.CJFAK, p.CJREK from SPREZKUMY p join PRSTAV s on s.KOD = p.STAV
     where p.IDENT = -1 and p.UIDENT = :ID
     order by p.ID desc)",
                         { { "ID", f.QUcha1["UIDENT"].Value() } }, "Chyba aktualizace stavu odvolání: ");
  if (state.Empty()) return;
  QStringList parts{ state["NAZEV"].Text() };
  // The state's name is followed by those reference numbers that are filled, so with CJFAK alone
  // the text has two parts.
  for (const char* column : { "CJFAK", "CJREK" }) {
    if (!state[column].IsNull()) parts << state[column].Text();
  }
  f.ePripominkovani.SetText(parts.join(", "));
}

static void MarkAppealPassed(int application, const QString& passed) {
  // The application and its latest request of type P carry the same flag. Commit follows both
  // changes, so a failed update of the request does not leave the application changed alone.
  DbTransaction together;
  ChangeApplication(application, [&](Dataset& row) { row["UPREZKUMPREDAN"].Set(passed); });
  Change(
      "update UZADOSTI set PREDANO = :PREDANO"
      " where ID = (select max(ID) from UZADOSTI where UIDENT = :ID and TYP = 'P')",
      { { "PREDANO", passed }, { "ID", application } }, "Chyba při aktualizaci odvolání");
  together.Commit();
}

// States 3 and 4 are the two sides of one decision: moving between them does not move the appeal.
static bool PassesAppeal(int commentState) {
  constexpr int kPassed = 3, kPassedWithComment = 4;
  return commentState == kPassed || commentState == kPassedWithComment;
}

// A colleague may have decided on the appeal since the window read it, and while this one comments. Only a comment that
// comes to or leaves the states of the hand-over moves the appeal: any other may be written about one that the
// rectorate has, or has given back.
static void CommentAppeal(TFUchazec& f) {
  ReloadApplication();
  const int application = f.CurrentKey().toInt();
  // The latest comment is the one that is opened, and its state before editing is kept to see
  // later whether the hand-over was decided in this window.
  QueryRows before = Rows("select ID, STAV from SPREZKUMY where IDENT = -1 and UIDENT = :ID order by ID desc",
                          { { "ID", application } });
  const int comment = before["ID"].AsInt();
  const bool passedBefore = PassesAppeal(before["STAV"].AsInt());
  const int state = OpenUPrezkumy({ .Id = comment,
                                    .Application = application,
                                    .FileOpen = ApplicationIsOpen(),
                                    .MayChangeState = f.QUcha1["UVPRPREZKUM"].Text() == "X" });
  // A negative result means that there is no new state to act on.
  if (state < 0) return;
  ReloadApplication();
  const bool passes = PassesAppeal(state);
  // The comment and the flag of the application agree, so there is nothing to move, whichever way
  // the comment went.
  if (passes == f.QUcha1["UPREZKUMPREDAN"].AsFlag()) return;
  if (!AppealStateAllowsPassing()) {
    // The user is told just when this comment crossed the border of the hand-over; otherwise the
    // difference existed before and was not caused here.
    if (passes != passedBefore)
      ShowMsg(passes ? "Odvolání se rektorátu nepředalo, není podané nebo o něm už rozhodla fakulta."
                     : "Odvolání zůstává předané, vrátit ho může už jen rektorát.");
    return;
  }
  // The appeal is marked as passed, but the comment was outside the hand-over before and after, so
  // the mark stays.
  if (!passes && !passedBefore) return;
  // The rectorate has given it back since, or the comments are only put in order behind the hand-over.
  const QString question = !passes        ? "Odvolání je předané rektorátu. Chcete jeho předání vzít zpět"
                           : passedBefore ? "Odvolání není předané rektorátu. Chcete ho předat znovu"
                                          : "";
  if (!question.isEmpty() && !AskYesNo(question, true)) return;
  MarkAppealPassed(application, passes ? "A" : "N");
}

// ---- letters that answer the requests of all listed applicants

namespace {
// Results is an SQL list put into the text of the query, since one parameter cannot stand for
// several values. OnlyGranted chooses the wording when no request fits.
struct RequestLetter {
  const char *Type, *Code, *Results;
  bool OnlyGranted;
};
// The order must match the options in AnswerRequests, whose result is the index here.
constexpr RequestLetter kRequestLetters[] = { { "N", "ROZHNT", "('S', 'Z')", false },
                                              { "U", "ROZHUP", "('S')", true } };
}  // namespace

// Whether he has got a letter.
static bool AnswerRequestsOf(Dataset& applicant, const RequestLetter& letter, LetterSeries& series) {
  if (IsSpslActive() && !IsOneOf(applicant["USPIS"].Text(), "OP")) throw LeftOut{ "nemá otevřený spis" };
  // Two lists, because no suitable request and requests that are all answered are reported by
  // different messages.
  QStringList requests, unanswered;
  for (Dataset& request : Rows(
           QString(R"(
         select u.ID, case when %2 or %4 then 1 else 0 end VYPRAVENO
           from UZADOSTI u
          where u.UIDENT = :ID and u.TYP = :TYP and u.VYSLEDEKZ in %1 and u.DVYSLEDEKZ is not null and %3
          order by u.ID)")
               .arg(letter.Results, DecisionSent("u.ID", ":CODE"), RequestInForce("u"), AnsweredFromFile("u", ":CODE")),
           { { "ID", applicant["UIDENT"].Value() }, { "TYP", letter.Type }, { "CODE", letter.Code } },
           "nepodařilo se vyhledat žádosti")) {
    requests << request["ID"].Text();
    if (request["VYPRAVENO"].AsInt() == 0) unanswered << request["ID"].Text();
  }
  if (requests.isEmpty()) {
    throw LeftOut{ letter.OnlyGranted
                       ? QString("nemá schválenou požadovanou žádost typu %1").arg(letter.Type)
                       : QString("nemá požadovanou žádost typu %1 nebo žádost není vyřízená").arg(letter.Type) };
  }
  if (unanswered.isEmpty()) throw LeftOut{ QString("má již vypravenou písemnost ") + letter.Code };
  int made = 0;
  for (const QString& id : unanswered) {
    // Each unanswered request gets a letter of its own. `series` is shared by the whole run and
    // collects faults and the interruption.
    made += HromadnePIS({ .Code = letter.Code, .RequestId = id, .Series = &series });
    // Checked after each request, so that no further letter is begun once the series was
    // interrupted.
    if (series.Interrupted) throw Abort();
  }
  // Three requests of which one is answered lead to two letters, but the applicant is counted
  // once.
  return made > 0;
}

static void AnswerRequests(TFUchazec& f) {
  const int chosen =
      ChooseOption({ .Options = { "Náhradní termín", "Upuštění od PZ" }, .Caption = " Výběr typu žádosti " });
  if (chosen < 0) return;
  const RequestLetter& letter = kRequestLetters[chosen];
  f.ShowListTab();
  LetterSeries series;
  // One applicant's fault does not end the walk; the faults are gathered for the report at the
  // end.
  const ListWalk walk{ .StopAtFault = false, .InTransaction = false, .Name = [](Dataset& row) {
                        return row["UIDENT"].Text() + ' ' + row["UPRIJMENI"].Text() + ' ' + row["UJMENO"].Text();
                      } };
  int answered = 0;
  const WalkEnd end =
      WalkAndReturn(f.QUchaVyber, walk, [&](Dataset& row) { answered += AnswerRequestsOf(row, letter, series); });
  // Faults of the walk concern applicants who were left out, those of the series come from making
  // the letters. The report needs both.
  QStringList report = end.Faults + series.Faults;
  if (series.Interrupted) {
    report << (IsSpslActive() ? "Akce přerušena užívatelem, nebo po chybě uložiště spisové služby"
                              : "Akce přerušena užívatelem");
  }
  const QString made = "\r\nPočet uchazečů, kterým byla písemnost vytvořena: " + QString::number(answered);
  if (report.isEmpty()) return void(ShowMsg("Akce ukončena" + made));
  ShowMsg(QString("Generování písemnosti ") + letter.Code + made + "\r\n\r\n" + report.join("\r\n"),
          { .AsMemo = true });
}

// ---- the reminder

namespace {
struct Reminder {
  bool Armed = false;  // the appeals were looked at since it was last shown
  // No count equals -1, so the first one after a reset is taken as a change.
  int LastCount = -1;
};
Reminder reminder;
}  // namespace

static void RemindOfAppeals(TFUchazec& f) {
  // The timer rests while the appeals are counted and the message is open, so it cannot start a
  // second reminder meanwhile. The guard turns it on again on every way out.
  f.PrezkumyCheck.SetEnabled(false);
  const auto again = qScopeGuard([&f] { f.PrezkumyCheck.SetEnabled(true); });
  int count = 0;
  // After a failure the count stays 0, which shows nothing but is remembered as the last count.
  Attempt([&count] { count = AppealsToTransfer(); });  // a failure keeps no window from opening
  // Stores the new count and compares it with the old in one step, also when nothing will be
  // shown. Armed, with -1 before and 3 now, the message appears; a later 3 is no change, and a
  // later 5 stays silent too until the list of appeals is opened again.
  const bool changed = std::exchange(reminder.LastCount, count) != count;
  if (!reminder.Armed || count == 0 || !changed) return;
  reminder.Armed = false;
  ShowMsg("V databázi jsou nepřenesená odvolání (počet: " + QString::number(count) +
          ")\r\nPřenést je můžete v okně odvolání tlačítkem Přenos");
}

// ---- the commands

static const ApplicationFollower follower([](ApplicationEvent event) {
  TFUchazec& f = *FUchazec;
  if (event == ApplicationEvent::Role) {
    // A change of role forgets both the arming and the count, and the timer runs on just for those
    // who work for the whole installation.
    reminder = {};
    f.PrezkumyCheck.SetEnabled(WorksForWholeInstallation());
  }
  // The state of the comments costs a query, so it is read while its tab is the active one.
  if (f.UNotes.ActivePage() == &f.tsInfoVPR) ShowCommenting(f);
});

static const ApplicantCommands commands([](TFUchazec& f) {
  constexpr int kFiveMinutes = 300'000;
  f.PrezkumyCheck.SetInterval(kFiveMinutes);
  f.PrezkumyCheck.OnTimer = [&f](TComponent*) { RemindOfAppeals(f); };
  LockDisplay(f.ePripominkovani);

  f.MPrezk.OnClick = [&f](TComponent*) {
    f.ShowListTab();
    reminder = { .Armed = true };  // the timer may have counted the same number before
    // The count is taken as soon as the list opens. Setting LastCount to 0 after a transfer makes
    // appeals that remain count as a change, while none left is no change.
    const AppealsListHost host{ .Opened = [&f] { RemindOfAppeals(f); }, .Transferred = [] { reminder.LastCount = 0; } };
    if (ShowAppealsList(host)) {
      // The filter dialog works on the table named by FilterTable; the former value returns when
      // the block ends, also after an exception.
      const QScopedValueRollback table(FilterTable, tbPREZKUMY);
      OpenFilterDialog();
    }
    RefreshApplicantSelection();
  };
  f.MPrezUch.OnClick =
      Refreshing([](TFUchazec& window) { ShowAppealWindow({ window.CurrentKey() }); }, "Není vybrán žádný uchazeč");
  f.MHromPrezkumPredan.OnClick = [&f](TComponent*) {
    f.ShowListTab();
    // The selection is read again only if the hand-over reports success.
    if (ShowAppealHandOver()) RefreshApplicantSelection();
  };
  f.TPrezkum.OnClick = Refreshing(CommentAppeal);
  f.MZadostHromVysl.OnClick = WithApplication([](TFUchazec& window) {
    window.ShowListTab();
    ShowBulkRequestResults();
  });
  f.MHrom_gener_PDFrozhodnuti.OnClick = Refreshing(AnswerRequests, "");
});
