/*
 * Carries a letter from its reference number through the PDF to its row in DORUCOVANI and on to
 * the records service, and walks the listed applications for which letters are made. The steps of
 * LetterStorage depend on each other through three fields: TakeReferenceNumber fills delivery_ and
 * made_, Store sets stored_, and HandOver and the destructor decide by them. So the number has to
 * be taken first and HandOver called after the last Store. An object that goes away with a record
 * made but nothing stored takes that record back.
 */
#include "programs/applicant/admission/decision_letter_storage.h"

#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/documents/pdf/pdf_pages.h"
#include "domain/documents/signing/signing_token.h"
#include "domain/letters/engine/letter_output.h"
#include "domain/services/records_service/document_actions.h"
#include "domain/services/records_service/document_registration.h"
#include "shell/list_walk.h"
#include "shell/message_window.h"
#include "shell/progress_window.h"

bool LetterStorage::WasSent() const {
  return IsDocumentAlreadySent({ .DocType = letter_.Code,
                                 .Ident = Column("UIDENT"),
                                 .FirstName = Column("UJMENO"),
                                 .Surname = Column("UPRIJMENI"),
                                 .Bulk = letter_.Options.Bulk },
                               answers_.WarnAgain);
}

QString LetterStorage::TakeReferenceNumber() {
  // Without the records service, or where it is not required for this application, the number
  // already in the row is used. delivery_ is not touched then, and the later steps that test its
  // Id have nothing to do.
  if (!IsSpslActiveApplicant(true) ||
      IsSpisRequired({ Column("UDRUH"), Column("USKR").toInt(), Column("UIDENT") }) != 1)
    return Column("UCJ");
  DeliveryRequest request = { .RecordPrefix = 'U',
                              .RecordKey = Column("UIDENT"),
                              .PersonKey = Column("UOIDENT"),
                              .WebId = Column("UWEBID"),
                              .DocumentType = letter_.Code,
                              .SendByMail = letter_.ByMail ? "A" : "N",
                              .DescriptionWord = letter_.Word,
                              .ServiceKind = letter_.ServiceKind,
                              .LookupExisting = true,
                              .OnlyLookup = true };
  // The first call only looks, and its Id tells whether a record was there before. The second
  // takes that record or creates one. The difference is kept in made_, because only a record that
  // this object has created may be withdrawn by the destructor.
  CreateDeliveryRecord(request, delivery_);
  const bool found = !delivery_.Id.isEmpty();
  request.OnlyLookup = false;
  if (!CreateDeliveryRecord(request, delivery_)) throw NoReferenceNumber(delivery_.ErrorText);
  made_ = !found;
  return delivery_.ReferenceNumber;
}

void LetterStorage::Open(DocumentSlot slot, bool english) const {
  const bool preview = letter_.Options.Action == LetterAction::Preview;
  // Only the main document gets the signature stamp, and only if the letter is not marked as
  // unsigned. A failure leaves by Abort, so nothing after it in the caller runs.
  if (!CreateLetterPdf({ .Fine = true,
                         .Watermark = preview ? "N Á H L E D" : "",
                         .Code = letter_.Code,
                         .SignatureStamp = slot == DocumentSlot::Main && !letter_.Unsigned,
                         .English = english,
                         .SignatureFile = letter_.Options.KeyFile,
                         .TokenSlot = TokenSlot }))
    throw Abort();
}

LetterEnd LetterStorage::Store(const Document& document) {
  RequireWholeLetter();
  const LetterOptions& options = letter_.Options;
  const bool contract = letter_.Code == "SMLOUVA";
  // A contract goes without the attachment, even if one is set in the options.
  const QString attachment = contract ? QString() : options.AttachPdf;
  MyInfoPDF pdf = CurrentPdfInfo;
  // Called without an attachment too, since the padding to an even number of pages is done here as
  // well. Zero is therefore an error only when there was a file to append. The pages added count
  // in PageCount below: 3 of the letter and 2 appended give "5", while a document with Pages 0
  // passes an empty text.
  const int appended = AppendPdfFile(pdf, document.PadToEven, attachment);
  if (appended == 0 && !attachment.isEmpty()) throw Error("Soubor " + Quoted(attachment) + " se nepodařilo připojit");
  const QString name = QStringList{ Column("UIDENT"), letter_.Code, Column("UJMENO"), Column("UPRIJMENI") }.join('_');
  const LetterEnd end =
      ImportDecisionPdfs(pdf,
                         { .FileName = name + (contract ? "_SML.PDF" : ".PDF"),
                           .DocType = letter_.Code,
                           .Ident = Column("UIDENT"),
                           .FirstName = Column("UJMENO"),
                           .Surname = Column("UPRIJMENI"),
                           .ImportedFile = document.ImportedFile,
                           .Preview = options.Action != LetterAction::Pdf,
                           .Bulk = options.Bulk,
                           .Unsigned = letter_.Unsigned,
                           .SignatureFile = options.KeyFile,
                           .SignaturePassword = options.KeyPassword,
                           .TokenSlot = TokenSlot,
                           .Slot = document.Slot,
                           .RowId = stored_,
                           .PositiveDecision = letter_.Positive,
                           .SendMail = letter_.ByMail ? "A" : "N",
                           .PageCount = document.Pages ? QString::number(document.Pages + appended) : QString(),
                           .Combined = "N",
                           .RoleNumber = letter_.Signatory.FceKod.toInt(),
                           .RoleReference = letter_.Signatory.Oident },
                         answers_);
  // The row is remembered and passed as RowId with the next document, so that a second one of the
  // same letter refers to the same row. An import that returns no row leaves the earlier one in
  // place.
  if (end.RowId) stored_ = end.RowId;
  // At once: the second document is still to be made, and its failure or a lost connection must not leave a decision
  // whose file the records service does not get.
  if (stored_ && !delivery_.Id.isEmpty())
    Change("update DORUCOVANI set SPSLSEND = 'A' where ID = :ID", { { "ID", stored_ } });
  return end;
}

void LetterStorage::HandOver() const {
  // Nothing is sent without a stored row, without a record in the service, or in a bulk run.
  if (!stored_ || delivery_.Id.isEmpty() || letter_.Options.Bulk) return;
  QString error;
  if (!SendDocumentFileToSpsl({ .Ident = Column("UIDENT"),
                                .Surname = Column("UPRIJMENI"),
                                .FirstName = Column("UJMENO"),
                                .DeliveryId = stored_,
                                .DocumentType = letter_.Code,
                                .Description = GetCodeName("TPISEMNOSTI", letter_.Code),
                                .ReferenceNumber = Column("UCJ") },
                              error))
    throw Error(error);
}

void LetterStorage::Withdraw() const {
  // Must be read before the deletes, as it is looked up by the Id of the very row that is deleted
  // next.
  const SpslId document = SpslDocumentOf(delivery_.Id.toInt());
  DbTransaction together;
  Change("delete from DORUCOVANI where ID = :ID", { { "ID", delivery_.Id } });
  Change("delete from DOCY where DOCID = :ID", { { "ID", delivery_.DocyId } });
  together.Commit();
  // Comes after the commit because the service takes no part in the database transaction. If it
  // fails, the two rows stay deleted and the user is only told.
  const SpslAnswer answer =
      CancelSpslDocument({ PersonNameOf(&letter_.Application), Column("UIDENT"), Column("UWEBID") }, document);
  if (!answer) ShowMsg("Nepodařilo se odstranit dokument ze spisovky.\r" + answer.ErrorText);
}

LetterStorage::~LetterStorage() {
  // Covers every way out between the making of the record and the first stored document, such as
  // the Abort in Open. It runs under Attempt because an exception must not leave a destructor.
  if (made_ && !stored_) Attempt([this] { Withdraw(); });
}

bool HasApplicationToPrint(Dataset& list) {
  if (list.Active() && !list.Empty()) return true;
  ShowMsg("Není co tisknout");
  return false;
}

// The result may be empty when the application no longer exists; the caller has to test for it.
QueryRows ApplicationRow(const QString& key) {
  return Rows("select * from NUCHA where UIDENT = :ID", { { "ID", key } }, "Chyba při přípravě dat k tisku");
}

// Returns false when goesOn has stopped the work or the walk did not reach its end. Without bulk
// only the current row of the list is taken, and an exception goes straight to the caller.
bool ForListedApplications(Dataset& list, bool bulk, QStringList& leftOut,
                           const std::function<bool(Dataset& application)>& goesOn) {
  const auto step = [&](Dataset& listed) {
    QueryRows application = ApplicationRow(listed["UIDENT"].Text());
    return application.Empty() || goesOn(application);  // a colleague may have deleted it meanwhile
  };
  if (!bulk) return step(list);
  const int row = list.Row();
  TFPokrok::The().StartAtOnce("Generování PDF");
  TFPokrok::The().LCoDelam.SetText("Čekejte, probíhá generování PDF");
  // The step has no result to give to the walk, so a false from goesOn is turned into Abort to end
  // it.
  const WalkEnd end = WalkInProgressWindow(list, { .Key = "UIDENT", .InTransaction = false }, [&](Dataset& listed) {
    if (!step(listed)) throw Abort();
  });
  // The walk moves the list, so the user's row is restored first, before the error below can be
  // thrown.
  list.GoTo(row);
  // A failed walk throws all its faults as one message and leaves leftOut as it was. Otherwise
  // they are added to leftOut, even if the walk was stopped early.
  if (end.Why == WalkEnd::Failed) throw Error(end.Faults.join("\r\n"));
  leftOut += end.Faults;
  return end.Why == WalkEnd::Finished;
}
