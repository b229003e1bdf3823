// Two bulk actions on stored documents: signing those not yet dispatched, and asking that the date of legal force of
// dispatched ones be passed to the records service.
#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "domain/documents/bulk/bulk_document_actions.h"
#include "domain/documents/bulk/document_list_walk.h"
#include "domain/documents/bulk/document_type_choice.h"
#include "domain/documents/bulk/signature_options.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/documents/signing/signing_token.h"
#include "domain/documents/signing/stored_document_signing.h"
#include "shell/message_window.h"

// On DORUCOVANI d: the person's documents of the type that the user may change.
static QString OfPersonAndType() {
  // The condition needs the values IDENT and KIND. The letter of the current agenda selects the
  // column that holds the person's key.
  return QString("d.%1IDENT = :IDENT and d.TYPSOUBORU = :KIND and %2 and %3")
      .arg(AgendaLetter(), OwnDocuments("d"), NotCancelled("d"));
}

namespace {
// Holds lines about persons, one for each document concerned, so the same line can occur
// repeatedly until the final text is put together.
struct SigningReport {
  QStringList Errors, SignedBefore, NothingToSign, ClosedFiles;
};
}  // namespace

static void SignDocumentsOf(const Addressee& person, const QString& code, const KeyFileChoice& key,
                            SigningReport& report) {
  // A person whose file is closed is left out before any document is read, and is reported
  // separately from real errors.
  if (person.FileElsewhere) return report.ClosedFiles.append(person.Line());
  QueryRows rows =
      Rows("select d.ID from DORUCOVANI d where d.DATUMODESLANI is null and " + OfPersonAndType() + " order by d.ID",
           { { "IDENT", person.Ident }, { "KIND", code } });
  // The loop below has nothing to do then; the person is only listed as having no undispatched
  // document of the type.
  if (rows.Empty()) report.NothingToSign << person.Line();
  for (Dataset& row : rows) {
    const StoredSignature result =
        SignStoredDeliveryDocument({ row["ID"].AsInt(), key.SignatureFile, key.Password, person.English });
    // A signature from before is tested first, so that such a document does not end among the
    // errors.
    if (result.AlreadySigned)
      report.SignedBefore << person.Line();
    else if (!result.Signed)
      report.Errors << person.Line() + " : " + result.Error.simplified();
    // The result has been noted above, so the report also names the document at which the walk was
    // broken off.
    if (result.Break) throw Abort();  // another try with a wrong PIN could lock the token
  }
}

void TMenuActions::HromadneDodatPodepis(TComponent* sender) {
  const TMenuItem* item = ClickedDocumentItem(sender);
  if (!item) return;
  IsSpslActive(CurrentFaculty, true);
  const QString code = item->Hint;
  // The warning about the list comes first; the second question is asked only if the user may go
  // on.
  if (!MayRunOver(*DocumentActionList, "Hromadné dodatečné el. podepisování") ||
      !AskYesNo("Skutečně si přejete provést dodatečně hromadné el. podepisování písemností typu " + TypeName(*item) +
                "?"))
    return;
  // Set before the dialog, so the signing session is reset on every way out: after a cancelled
  // dialog, a finished walk or an exception.
  const auto endRun = qScopeGuard(ResetSigningSession);
  // The key and password are asked for once and used for the whole list.
  const std::optional<KeyFileChoice> key = ShowBulkSignatureDialog(code);
  if (!key) return;
  SigningReport report;
  const DocumentWalkEnd end =
      WalkDocumentList(*DocumentActionList, { "Hromadné dodatečné el. podepisování" },
                       [&](const Addressee& person) { SignDocumentsOf(person, code, *key, report); });
  QString text = end.Stopped ? "Akce přerušena.\r\n\r\n" : "Akce ukončena.\r\n\r\n";
  // The lines are taken by value so that repeats can be dropped. A person with three documents
  // signed before appears once, but two different error texts for one person both stay. A section
  // without lines is left out with its title.
  const auto add = [&](const QString& title, QStringList lines) {
    lines.removeDuplicates();
    if (!lines.isEmpty()) text += title + "\r\n" + lines.join("\r\n") + "\r\n\r\n";
  };
  const QString among = "U následujících " + PersonsWord();
  const QString unsignedFor = QString("Pro následující %1 nedošlo k podepisování, protože ")
                                  .arg(WorksOnApplications() ? "uchazeče" : "studenty");
  // Faults caught by the walk join the signing errors, since both mean that the person has to be
  // checked.
  add(among + " došlo k během podepisování k chybě (proveďte kontrolu):", report.Errors + end.Faults);
  add(among + " bylo zjištěny již dříve podepsané písemnosti:", report.SignedBefore);
  add(unsignedFor + "nemají nevypravenou danou písemnost:", report.NothingToSign);
  add(unsignedFor + "mají uzavřený spis:", report.ClosedFiles);
  ShowMsg(text, { .Alignment = Align::Left, .AsMemo = true });
}

void TMenuActions::HromadneZaznamenaniDPM(TComponent* sender) {
  const TMenuItem* item = ClickedDocumentItem(sender);
  if (!item) return;
  IsSpslActive(CurrentFaculty, true);
  const QString code = item->Hint;
  if (!MayRunOver(*DocumentActionList, "Hromadné přenesení datumu právni moci do spisovky") ||
      !AskYesNo("Skutečně si přejete provést hromadné přenesení datumu právni moci do spisovky u písemností typu " +
                TypeName(*item) + "?\r\n\r\nAkce je nevratná!"))
    return;
  int marked = 0;
  QStringList failures;
  const DocumentWalkEnd end =
      WalkDocumentList(*DocumentActionList, { "Hromadné zaznamenání datumu PM" }, [&](const Addressee& person) {
        // A locked application is skipped before the update, so neither its date nor its mark
        // changes.
        if (person.FileElsewhere)
          return failures.append(person.Line() +
                                 " : Datum PM nebude přenesen do spisovky - přihláška je uzamčena pro úpravy.");
        // One update handles all of the person's documents of the type. The inner query picks
        // dispatched ones whose day of legal force has come, and the outer part stores that same
        // day, so both must use the same expression. With a day of 10 May, a run on 9 May leaves
        // the row alone. The service is not called here; the row only carries the request.
        const int rows = Change(
            "update DORUCOVANI r set SPSLVYPRAVENI = 'X', DATUMPRAVNIMOCI = " + DayOfLegalForce("r") +
                " where ID in (select d.ID from DORUCOVANI d where d.DATUMODESLANI is not null and " +
                DayOfLegalForce("d") + " <= sysdate and " + OfPersonAndType() + " and " + MayComeIntoForce("d") + ")",
            { { "IDENT", person.Ident }, { "KIND", code } }, "Nepodařilo se upravit tabulku DORUCOVANI");
        // No row is also the result when documents exist but their day has not come yet.
        if (rows == 0) failures << person.Line() + " : Nebyla nalezena písemnost pro přenos datumu PM do spisovky";
        marked += rows;
      });
  // Documents are counted here, not persons: two persons with two documents each give 4.
  ShowWalkReport({ .Nothing = marked ? "" : "Nebyla nalezena žádná požadavaná písemnost pro přenesení datumu PM",
                   .FailuresTitle = "Seznam neúspěšných požadavků o přenesení datumu PM :",
                   .Failures = failures,
                   .Done = QString("Požadavek o přenesení datumu PM byl zaznamenán celkem pro %1 %2")
                               .arg(marked)
                               .arg(marked == 1 ? "písemnost" : "písemnosti") },
                 end);
}
