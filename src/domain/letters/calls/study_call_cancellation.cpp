/*
 * Cancels a call or takes its cancellation back, for the selected call or for the students in the
 * main window's list. The selected row decides between four ways: restoring, cancelling while the
 * records service has yet to dispatch, cancelling after dispatch with a notice, and plainly
 * cancelling what has not left. StateChange works this out once, Ask then collects the user's
 * choice into notice_ and former_, and Run acts on it. The state changes in one transaction per
 * call, and a single call is checked again inside it, because others may have moved the same rows
 * while the dialog was open.
 */
#include "domain/letters/calls/study_call_cancellation.h"

#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/separated_text.h"
#include "domain/agenda/agenda_list.h"
#include "domain/documents/delivery/document_person.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/documents/dispatch/outgoing_document.h"
#include "domain/documents/signing/signing_token.h"
#include "domain/documents/window/document_cancellation.h"
#include "domain/letters/calls/call_records.h"
#include "domain/letters/calls/study_calls_run.h"
#include "domain/letters/engine/letter_head_and_signature.h"
#include "domain/letters/options/print_dialog.h"
#include "shell/main_window.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

// Nobody has got such a call, so nobody needs a notice of its cancellation.
static bool WaitsForDispatch(const QString& callId, const QString& lock = {}) {
  // One row that the records service has taken over rules out the other rows of the same call and
  // kind. With " for update" as the lock, the rows found stay locked until the caller's
  // transaction ends, so the answer still holds when the state is written.
  return !Value(
              "select 1 from DORUCOVANI d where d.POZNAMKA = :ID and d.TYPSOUBORU in ('VYZVY', 'VYZVYZ', 'VYZVYP')"
              " and not exists (select 1 from DORUCOVANI r"
              "                  where r.POZNAMKA = d.POZNAMKA and r.TYPSOUBORU = d.TYPSOUBORU and r.SPSLVYPRAVENO is not null)"
              " and " +
                  WaitsForRecordsService("d") + lock,
              { { "ID", callId } })
              .isNull();
}

// The maximum is null while no row of the call has a dispatch day, so one dispatched row is
// enough.
static bool HasLeft(const QString& callId) {
  return !Value("select max(DATUMODESLANI) from PISEMNOSTI where SVID = :ID", { { "ID", callId.toInt() } }).isNull();
}

// Of a cancelled call, STUD2VYZVA s.
static const QString kCancelledOn =
    "nvl((select trunc(n.KDY) from DORUCOVANI n where n.ID = s.SVIDDORUCSTORNO), trunc(s.SVDT))";

// The day of the notice counts if the call has one, otherwise SVDT, which SetState moves to the
// moment of an undispatched cancellation.
static QDate CancelledOn(const QString& callId) {
  return Value("select " + kCancelledOn + " from STUD2VYZVA s where s.SVID = :ID", { { "ID", callId.toInt() } })
      .toDate();
}

namespace {

// The const members are initialised in the order in which they are declared, and the later ones
// read the earlier: marked_ needs restores_ and id_, afterDispatch_ needs marked_, and sentAgain_
// needs afterDispatch_. Moving one of them up would read a value that is not set yet.
class StateChange {
 public:
  explicit StateChange(const CallCancellation& given) : given_(given) {}
  bool Ask() {
    // A call that still waits for the records service gets a plain question, without the choice of
    // a bulk run.
    if (marked_) return AskYesNo("Skutečně si přejete provést storno dané písemnosti?");
    return afterDispatch_ ? AskForNotice() : AskWhich();
  }
  void Run() { notice_.Bulk ? ChangeAll() : ChangeOne(); }

 private:
  bool AskWhich();
  int FormerCalls() const;
  bool AskForNotice();
  // 0 stands for no letter, so that WaitingDispatches is given one only for a call that has left.
  int DispatchedLetter(const QString& callId) const { return afterDispatch_ ? FirstLetterOfCall(callId) : 0; }
  void SetState(const QString& callId) const;
  void ReportCancellationToRecordsService(DocumentPerson& student, const QString& callId,
                                          const WaitingDispatches& waiting) const;
  QStringList CallsOf(const QString& study) const;
  void ChangeOne();
  void ChangeAll();

  const CallCancellation& given_;
  const QString id_ = given_.Call["SVID"].Text();
  const QString study_ = given_.Call["SIDENT"].Text();
  const QString kind_ = given_.Call["TYPSOUBORU"].Text();
  const QDate dispatched_ = given_.Call["DATUMODESLANI"].AsDay();
  // The state in the row gives the direction: "S" is restored to "A", anything else is cancelled
  // to "S".
  const bool restores_ = given_.Call["SVSTAV"].Text().toUpper() == "S";
  const bool marked_ = !restores_ && WaitsForDispatch(id_);
  const bool afterDispatch_ = !restores_ && !marked_ && dispatched_.isValid();
  const QString state_ = restores_ ? "A" : "S";
  const bool sentAgain_ =
      afterDispatch_ && IsRepetition(Value("select SPSLVYPRAVENIIDENT from DORUCOVANI where ID = :ID",
                                           { { "ID", given_.Call["ID"].Value() } })
                                         .toString());
  const QDate cancelled_ = restores_ ? CancelledOn(id_) : QDate();
  // Read before SetState moves SVDT to the present. CallsOf compares the other calls with this
  // day.
  const QDate made_ = Value("select SVDT from STUD2VYZVA where SVID = :ID", { { "ID", id_.toInt() } }).toDate();
  LetterOptions notice_;  // without a notice only Bulk counts
  bool former_ = true;    // those that were cancelled on another day come back, too
};

// Of the listed students.
int StateChange::FormerCalls() const {
  // The database is asked for the cancelled calls of the kind, and the listed students are picked
  // out here. Only those cancelled on another day than the selected one count.
  const QStringList idents = ListedIdents(*HostMainWindow->List());
  const QSet<QString> listed(idents.begin(), idents.end());
  int count = 0;
  for (Dataset& row : Rows("select s.SVSIDENT from STUD2VYZVA s where s.SVKOD = :KIND and s.SVSTAV = 'S' and " +
                               kCancelledOn + " <> :DAY",
                           { { "KIND", kind_ }, { "DAY", cancelled_ } }))
    count += listed.contains(row["SVSIDENT"].Text());
  return count;
}

bool StateChange::AskWhich() {
  const int answer = ShowMessageDlgCz(
      { .Caption = "Info",
        .Text = QString("Skutečně si přejete %1 danou výzvu/výzvy?").arg(restores_ ? "obnovit" : "stornovat"),
        .Icon = Symbol::Warning,
        .Buttons = { mrYes, mrNo, mrYesToAll },
        .Default = mrYes,
        .YesCaption = "&Vybranou",
        .NoCaption = "&Přerušit",
        .YesToAllCaption = "&Hromadně",
        .StayOnTop = true });
  // Three answers: the selected call, the whole list, or drawing back. Only a bulk restoration can
  // bring in calls from other days, so only there are they counted and asked about. If there are
  // none, former_ stays true and excludes nothing.
  notice_.Bulk = answer == mrYesToAll;
  if (const int former = notice_.Bulk && restores_ ? FormerCalls() : 0; former > 0) {
    former_ = AskYesNo(
        QString("Počet výzev, které byly stornovány v jiný den než vybraná: %1\r\nPřejete si obnovit i ty").arg(former),
        true);
  }
  return answer == mrYes || notice_.Bulk;
}

bool StateChange::AskForNotice() {
  // The last reason is offered again. The new one is handed back to the caller as soon as the
  // notice has been entered, so it is kept even if the user then refuses the bulk confirmation.
  notice_.Reason.Czech = given_.LastReason;
  notice_.DispatchDate = DateToText(dispatched_);
  if (!AskForCancellationNotice(study_, notice_)) return false;
  given_.LastReason = notice_.Reason.Czech;
  return !notice_.Bulk || ConfirmBulkCancellation(kind_, notice_.DispatchDate, sentAgain_);
}

// A dispatched call keeps its author. One that the web application sends at this moment would need a notice.
void StateChange::SetState(const QString& callId) const {
  // The undispatched rows are locked before IsHandedOver is asked, so this has to run inside the
  // caller's transaction. A call that is being sent right now stops the change before anything is
  // written.
  if (!restores_ && !afterDispatch_) {
    for (Dataset& letter : Rows(R"(
           select ID from DORUCOVANI where POZNAMKA = :ID and TYPSOUBORU = :KIND and DATUMODESLANI is null for update)",
                                { { "ID", callId }, { "KIND", kind_ } }))
      if (IsHandedOver(letter["ID"].AsInt())) throw Error("Výzvu právě odesílá někdo jiný. Proveďte storno znovu.");
  }
  Change("update STUD2VYZVA set SVSTAV = :STATE where SVID = :ID", { { "STATE", state_ }, { "ID", callId.toInt() } },
         "chyba update STUD2VYZVA");
  // SVDT becomes the time of the change, and CancelledOn later reads it as the day of cancellation
  // when there is no notice. A dispatched call keeps its SVDT and has the day of its notice
  // instead.
  if (!afterDispatch_) {
    Change("update STUD2VYZVA set SVKDO = :KDO, SVDT = sysdate where SVID = :ID",
           { { "KDO", CurrentUserId }, { "ID", callId.toInt() } }, "chyba update STUD2VYZVA");
  }
  // The throw passes over the caller's Commit, so a call is not left cancelled while its letters
  // are still in force.
  if (!SetDeliveryStateOfCalls(callId, state_, kind_)) throw Error("Stav písemnosti se nepodařilo změnit.");
  FollowTermOfCall(callId);
}

void StateChange::ReportCancellationToRecordsService(DocumentPerson& student, const QString& callId,
                                                     const WaitingDispatches& waiting) const {
  if (!IsSpslActive(CurrentFaculty, true)) return;
  const SpslId document{ CallSourceId(callId), GetZdrojTyp(kSourcePersonFile) };
  const QString event = afterDispatch_ ? "Písemnost byla stornována po vypravení"
                                       : (restores_ ? "Výzva obnovená " : "Výzva stornovaná ") + GenerationTime();
  // The remark that the document already has is read first and the event is put after it: "abc"
  // becomes "abc;Výzva stornovaná " and the time. Writing the event alone would lose the earlier
  // remarks.
  const QString before = ReadSpslDocumentProfile(student.Case(), document, { .Names = { "Poznamka" } });
  const SpslAnswer noted =
      MarkSpslDocumentCancelled(student.Case(), document, { JoinFilled({ before, event }, ";"), afterDispatch_ });
  // Withdrawn before the answer is looked at, so a remark that could not be written does not leave
  // the waiting dispatches in place.
  waiting.Withdraw(student);
  if (!noted) throw Error("Do spisovky se nepovedla nahrát informace o stornu výzvy " + noted.ErrorText);
}

void StateChange::ChangeOne() {
  // From the documents window the notice comes first, and if it fails, the exception leaves the
  // call in force. From the window of calls it is made after the commit, so there the call is
  // cancelled even when its notice fails.
  if (afterDispatch_ && given_.FromDocuments) MakeCallCancellationNotice(id_, notice_);
  // Set up from the call's first letter before the state changes, and used only after the commit.
  const WaitingDispatches waiting(DispatchedLetter(id_));
  DbTransaction together;
  // marked_ was worked out before the user was asked. The second check locks the rows, so the
  // records service cannot take them between here and the commit.
  if (marked_ && !WaitsForDispatch(id_, " for update"))
    throw Error("Písemnost mezitím převzala spisová služba. Proveďte storno znovu.");
  if (!marked_ && !restores_ && !afterDispatch_ && HasLeft(id_))  // since the window was read
    throw Error("Písemnost mezitím odeslal někdo jiný. Proveďte storno znovu.");
  SetState(id_);
  together.Commit();
  if (afterDispatch_ && !given_.FromDocuments) MakeCallCancellationNotice(id_, notice_);
  DocumentPerson student(study_);
  given_.FromDocuments ? waiting.Withdraw(student) : ReportCancellationToRecordsService(student, id_, waiting);
}

// A call whose notice has not left yet can be restored with the undispatched ones. Elsewhere than at the university an
// older call than the chosen one may have left on paper, and is not cancelled with it.
QStringList StateChange::CallsOf(const QString& study) const {
  // The outer join keeps calls without a delivery row, whose dispatch day is then null and counts
  // as not dispatched. When restoring, the row of the notice is joined too, so a call whose own
  // letter has left is still found by its undispatched notice. The join can give a call several
  // times, hence the distinct.
  QVariantMap values{ { "KIND", kind_ }, { "STUDY", study }, { "STATE", state_ } };
  // DEN and DAY are bound only when the condition that uses them is part of the statement.
  if (afterDispatch_) values["DEN"] = DateOf(notice_.DispatchDate);
  if (!former_) values["DAY"] = cancelled_;
  // What has left by e-mail is neither cancelled without a notice nor restored.
  const QString due = restores_        ? "s.SVSTAV = 'S'" + (former_ ? QString() : " and " + kCancelledOn + " = :DAY")
                      : afterDispatch_ ? "1 = 1"
                                       : "s.SVDODESLANI is null";
  const bool mayHaveLeft = !restores_ && !afterDispatch_ && !AtUniversity();
  QStringList ids;
  QDate older;
  for (Dataset& row : Rows(QString(R"(
      select distinct s.SVID, s.SVDT
        from STUD2VYZVA s
        left join DORUCOVANI d on d.SIDENT = s.SVSIDENT and d.POZNAMKA = to_char(s.SVID)
                              and (d.TYPSOUBORU = s.SVKOD or (:STATE = 'A' and d.ID = s.SVIDDORUCSTORNO))
       where s.SVKOD = :KIND and s.SVSIDENT = :STUDY and nvl(s.SVSTAV, '-') <> :STATE and %1 and %2
       order by s.SVID)")
                               .arg(afterDispatch_ ? LeftOnDay("d", sentAgain_) : "d.DATUMODESLANI is null", due),
                           values)) {
    // If the selected call was made on 10 March, one of 3 March is passed over, while one of 10
    // March or without a day is taken.
    const QDate day = row["SVDT"].AsDay();
    if (mayHaveLeft && day.isValid() && day < made_)
      older = day;
    else
      ids << row["SVID"].Text();
  }
  // An older call is reported only if the student has nothing else to cancel. Otherwise it is
  // passed over in silence.
  if (ids.isEmpty() && older.isValid())
    throw Error("výzva ze dne " + DateToText(older) + " je starší než vybraná a mohla už odejít");
  return ids;
}

void StateChange::ChangeAll() {
  HostMainWindow->ShowListTab();
  // Each call has its own transaction, so a failure keeps what was done before it. The notice
  // comes before the state here, and a call whose notice fails stays in force. Unlike a single
  // change, a bulk one tells the records service only about calls that had been dispatched.
  const QStringList faults = WalkStudents(*HostMainWindow->List(), restores_ ? "Obnovení výzev" : "Storno výzev",
                                          [&](DocumentPerson& student) {
                                            for (const QString& id : CallsOf(student.Ident)) {
                                              if (afterDispatch_ && !WaitsForDispatch(id))
                                                MakeCallCancellationNotice(id, notice_);
                                              const WaitingDispatches waiting(DispatchedLetter(id));
                                              DbTransaction together;
                                              SetState(id);
                                              together.Commit();
                                              if (afterDispatch_)
                                                ReportCancellationToRecordsService(student, id, waiting);
                                            }
                                          });
  ShowCallsReport(faults, restores_ ? "Nepovedlo se provést hromadné obnovení" : "Nepovedlo se provést hromadné storno",
                  restores_ ? "Hromadná akce obnovy ukončena" : "Hromadná akce storna ukončena");
}

}  // namespace

// True says only that the user went ahead, not that the change succeeded. The guard ends the
// signing thread on every way out, also when the user draws back or Ask throws.
bool CancelOrRestoreCalls(const CallCancellation& cancellation) {
  const auto endSigning = qScopeGuard([] { Attempt(StopAutoPinThread); });
  StateChange change(cancellation);
  if (!change.Ask()) return false;
  Attempt([&] { change.Run(); });
  return true;
}
