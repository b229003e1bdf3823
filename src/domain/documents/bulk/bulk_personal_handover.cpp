// Records for all listed persons that their documents of some types were handed over in person.
#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "domain/documents/bulk/bulk_document_actions.h"
#include "domain/documents/bulk/document_list_walk.h"
#include "domain/documents/delivery/code_list_texts.h"
#include "domain/documents/delivery/delivery_record.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/documents/dispatch/personal_handover.h"
#include "shell/message_window.h"

namespace {
// Carries the mode and the results of one run across all persons. Count holds rows really stamped,
// Failures the lines for the final message.
struct HandoverRun {
  bool Repeated = false;
  int Count = 0;
  QStringList Failures = {};

  QList<int> RowsOf(const Addressee& person, const QString& code);
  void HandOver(const Addressee& person, int id);
};
}  // namespace

// Finds the rows to hand over and writes nothing to the database. A first handover can give
// several rows, a repeated one gives at most one.
QList<int> HandoverRun::RowsOf(const Addressee& person, const QString& code) {
  const QVariantMap values{ { "IDENT", person.Ident }, { "KIND", code } };
  const QString ofPerson = QString("d.%1IDENT = :IDENT and d.TYPSOUBORU = :KIND and %2 and %3")
                               .arg(AgendaLetter(), OwnDocuments("d"), NotCancelled("d"));
  QList<int> ids;
  if (!Repeated) {
    // A first handover takes every undispatched row of the type that has a CJ and a stored
    // document, oldest first.
    for (Dataset& row : Rows(QString(R"(
           select d.ID from DORUCOVANI d, DOCY y
            where %1 and d.DATUMODESLANI is null and d.CJ is not null
              and y.DOCID = d.DOCYID and y.DOCUMENT is not null and %2
            order by d.ID)")
                                 .arg(ofPerson, CallInForce("d")),
                             values))
      ids << row["ID"].AsInt();
    return ids;
  }
  // A repeat starts from the latest row that was itself a first dispatch, not from an earlier
  // repeat. The descending order puts it first, so the rest of the result is not read.
  QueryRows last = Rows("select d.ID from DORUCOVANI d where " + ofPerson + " and d.DATUMODESLANI is not null and " +
                            IsFirstDispatch("d") + " order by d.ID desc",
                        values);
  if (last.Empty()) return {};
  // An "O" among the idents means that an earlier dispatch of the same document is not finished.
  // The person is then reported and the list stays empty, so no second request is made.
  if (GetDispatchIdents(last["ID"].Text(), code).split(',').contains("O"))
    Failures << person.Line() + ": nebylo vypraveno z důvodu existence shodného neukončeného předchozího vypravení";
  else
    ids << last["ID"].AsInt();
  return ids;
}

void HandoverRun::HandOver(const Addressee& person, int id) {
  try {
    DbTransaction together;
    // A repeat works on a fresh copy of the row and leaves the dispatched one with its date. The
    // copy and its stamping share the transaction, so a failure in between does not commit a copy
    // without a date.
    const int row = Repeated ? CopyDeliveryRowForRepeat(id).Id : id;
    DropWebRequests(row);
    // The date is tested again in the update, because the row may have been dispatched since
    // RowsOf read it. In that case nothing is changed, marked is 0 and Count does not grow.
    const int marked = Change(
        "update DORUCOVANI set SPSLVYPRAVENI = 'O', SPSLPV = 'O', DATUMODESLANI = sysdate where ID = :ID and DATUMODESLANI is null",
        { { "ID", row } });
    together.Commit();
    Count += marked;
  } catch (const Error& error) {
    Failures << person.Line() + ": " + error.Text.simplified();
    // The user decides after each failure. Yes ends the walk through Abort, while rows committed
    // earlier stay handed over; no goes on with the next row.
    if (AskYesNo(QString(WorksOnApplications() ? "Pro uchazeče " : "Pro studenta ") + person.Name() +
                     " se nepodařilo zaznamenat žádost o osobní předání. Přejete si akci přerušit",
                 true))
      throw Abort();
  }
}

void TMenuActions::HromadnePredani(TComponent* sender, bool repeated) {
  const TMenuItem* item = ClickedDocumentItem(sender);
  if (!item) return;
  const QStringList codes = DocumentCodes(item->Hint);
  if (codes.isEmpty()) throw Error("Neznamy typ dokumentu");
  const QString label = "písemnost " + codes.join('+');
  const QString action = QString(repeated ? "opakovaného " : "") + "hromadného osobního předání";
  // The tag of the menu item changes only the wording of this question, not the work that follows.
  if (!AskYesNo(item->Tag == 1 ? "Zvolili jste nestandardní způsob " + action + " dokumentu pro " + label +
                                     ". Skutečně si přejete osobní předání dané písemnosti "
                               : "Skutečně si přejete spustit akci " + action + " pro " + label,
                true))
    return;
  HandoverRun run{ repeated };
  const DocumentWalkEnd end =
      WalkDocumentList(*DocumentActionList, { "Hromadné osobní předání", true }, [&](const Addressee& person) {
        for (const QString& code : codes) {
          // Among applicants a decision is handed over only to those admitted; in the agenda of
          // studies the type is not restricted.
          if (code == "ROZH" && !WorksOnStudies() && !person.Admitted()) continue;
          // RowsOf returns a finished list of keys, so the updates in HandOver cannot disturb a
          // query that is still being read.
          for (const int id : run.RowsOf(person, code)) run.HandOver(person, id);
        }
      });
  // The number is shown only for a completed walk. It counts rows, so two types handed over to one
  // person make 2.
  QString text = end.Stopped ? "Akce předání přerušena."
                             : QString("Akce předání dokončena. Celkem byly uskutečněno %1 předání.").arg(run.Count);
  // Failures met in this run and faults noted by the walk itself are shown as one list.
  if (const QStringList failures = run.Failures + end.Faults; !failures.isEmpty())
    text += "\r\n\r\nAkce " + action + " nebyla provedena pro následující uchazeče: \r\n\r\n" + failures.join("\r\n");
  ShowMsg(text, { .Alignment = Align::Left, .AsMemo = true });
}
