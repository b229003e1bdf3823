/*
 * Makes the final PDF of a decision on an appeal and attaches it to a delivery.
 * StoreAppealDecision builds a DecisionStore for the current row; Store checks the decision,
 * reserves a number where the records service gives it, draws and imports one or two PDFs, and
 * hands the result over. The order matters: reference_ must be final before the layout draws it,
 * and row_ comes from the first import and is needed by each later step. A failure ends as false
 * or as an Error, and StoreAppealDecision reports both.
 */
#include "domain/letters/prints/print_finish.h"

#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "common/text/text_functions.h"
#include "domain/appeals/appeal_record.h"
#include "domain/appeals/proposed_justification.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/delivery/delivery_record_creation.h"
#include "domain/documents/pdf/pdf_pages.h"
#include "domain/documents/signing/signing_token.h"
#include "domain/letters/engine/letter_output.h"
#include "domain/letters/prints/appeal_decision.h"
#include "domain/letters/prints/appeal_wording.h"
#include "domain/letters/prints/print_run.h"
#include "domain/services/records_service/document_registration.h"
#include "shell/message_window.h"
#include "shell/records_service_use.h"

static const QString kCode = "ROZHOD";

// A result of zero or below from IsSpisRequired counts as no. The query must have UFAK; the other
// columns may be missing, since ColumnText then gives an empty text.
bool IsNumberedByRecordsService(Dataset& appeal) {
  return IsSpslActive(appeal["UFAK"].Text()) && IsSpisRequired({ .StudyType = ColumnText(appeal, "DRU"),
                                                                 .StartYear = ColumnText(appeal, "SKR").toInt(),
                                                                 .Ident = ColumnText(appeal, "UIDENT") }) > 0;
}

namespace {
// Serves one store. It keeps references to the print, its rows and the layout, and reads the
// current row until the end, so the rows must not move meanwhile.
class DecisionStore {
 public:
  DecisionStore(const ReportPrint& print, const DecisionLayout& layout)
      : print_(print),
        layout_(layout),
        appeal_(print.Rows),
        ident_(ColumnText(appeal_, "UIDENT")),
        reference_(ColumnText(appeal_, "CJ")) {}

  bool Store(const std::vector<int>& exemplars) {
    // No reason is given here; the user gets only the general message of StoreAppealDecision.
    if (appeal_["IRN"].AsFlag()) return false;
    if (const QString lacking = Gaps(); !lacking.isEmpty()) {
      TellOfPrint(print_, lacking);
      return false;
    }
    const bool numbered = IsNumberedByRecordsService(appeal_);
    if (numbered && !ReserveNumber()) return false;
    try {
      // With separate exemplars the copy (2) becomes the main document and the original (1) the
      // second one, and the caller's list is not used.
      if (!StoreDocument(print_.SeparateExemplars ? std::vector{ 2 } : exemplars, DocumentSlot::Main)) return false;
    } catch (const Error&) {
      // The reserved delivery may still have no document, so it is removed before the error goes
      // on. An error in the second document comes outside this try, when the first is already
      // stored.
      Attempt([this] { DropEmptyDelivery(); });
      throw;
    }
    if (print_.SeparateExemplars && !StoreDocument({ 1 }, DocumentSlot::Second)) return false;
    // The single document replaces whatever an earlier run stored, so a link to a separate second
    // document must not remain.
    if (!print_.SeparateExemplars && RunningProgram == 'O')
      Change("update DORUCOVANI set DOCYID2 = null, ULOZISTEID2 = null, ULOZISTETYP2 = null where ID = :ID",
             { { "ID", row_ } });
    if (ChangedMeanwhile()) OutdateAppealLetter(ident_);
    if (numbered) HandOver();
    return true;
  }

 private:
  // The user and the records service may have taken their time since the appeal was read.
  bool ChangedMeanwhile() const {
    const Field* saved = appeal_.FindField("UPDT");
    // A query without UPDT offers nothing to compare and counts as unchanged.
    return saved && ValidAppeal(ident_)["UPDT"].Text() != saved->Text();
  }

  // A stored decision is ready for its dispatch, so its text must be whole.
  QString Gaps() const {
    QStringList lacking;
    if (appeal_["DVYS"].IsNull()) lacking << "!!! DOPLŇTE DATUM ROZHODNUTÍ !!!";
    // A written text in IOD is required only when neither the type of the report nor POC supplies
    // the reasons.
    const bool reasoned = print_.Type == ReportType::InadmissibleAppeal || appeal_["POC"].AsInt() > 0;
    const bool written = !appeal_["IOD"].Text().trimmed().isEmpty();
    if (!reasoned && !written) lacking << "!!! DOPLŇTE ODŮVODNĚNÍ !!!";
    if (!reasoned && written && IsUnfinishedJustification(AppealCaseOf(appeal_, false)))
      lacking << "!!! Odůvodnění není dokončené, nebo patří k jinému výsledku !!!";
    return lacking.join('\n');
  }

  // AGE puts PRIHLASKA first, so its row is the one read when the ident is in both tables.
  QueryRows Application() const {
    return Rows(R"(
        select 1 AGE, UOIDENT, UWEBID, UCJ from PRIHLASKA where UIDENT = :ID
         union all select 2, UOIDENT, UWEBID, UCJ from AUCHA where UIDENT = :ID
         order by 1)",
                { { "ID", ident_ } });
  }

  bool ReserveNumber() {
    // Checked before the delivery record is created, so a decision that lacks its inputs takes no
    // number.
    if (const QString lacking = CheckDecisionInputs(appeal_); !lacking.isEmpty()) {
      TellOfPrint(print_, lacking);
      return false;
    }
    QueryRows application = Application();
    if (application.Empty()) return false;
    if (!CreateDeliveryRecord({ .RecordPrefix = 'U',
                                .RecordKey = ident_,
                                .PersonKey = application["UOIDENT"].Text(),
                                .WebId = application["UWEBID"].Text(),
                                .DocumentType = kCode,
                                .LookupExisting = true },
                              delivery_)) {
      TellOfPrint(print_, delivery_.ErrorText);
      return false;
    }
    // Replaces the CJ read with the row; the layout prints this one.
    reference_ = delivery_.ReferenceNumber;
    return true;
  }

  // A delivery that holds an earlier version of the decision stays.
  void DropEmptyDelivery() const {
    const QVariantMap content = { { "ID", delivery_.DocyId } };
    if (Value("select count(*) from DOCY where DOCID = :ID and DOCUMENT is null", content).toInt() == 0) return;
    // One transaction, so neither the delivery nor its DOCY row is left without the other.
    DbTransaction transaction;
    Change("delete from DORUCOVANI where ID = :ID", { { "ID", delivery_.Id } });
    Change("delete from DOCY where DOCID = :ID", content);
    transaction.Commit();
  }

  bool StoreDocument(const std::vector<int>& exemplars, DocumentSlot slot) {
    // Only the main document carries the signature; a separate original is imported as unsigned.
    const bool isSigned = print_.SignPdf && slot == DocumentSlot::Main;
    if (!CreateLetterPdf({ .Fine = true, .Code = kCode, .SignatureStamp = isSigned, .TokenSlot = TokenSlot }))
      return false;
    int pages = layout_(exemplars, reference_);
    RequireWholeLetter();
    // Joined after the letter is drawn and before the import, so a failed attachment stores
    // nothing. Zero pages are an error only when a file was named.
    const int attached = AppendPdfFile(CurrentPdfInfo, print_.EvenPages, print_.Attachment);
    if (attached == 0 && !print_.Attachment.isEmpty())
      throw Error("Soubor " + Quoted(print_.Attachment) + " se nepodařilo připojit");
    // The layout returns the pages of the original. Attached pages are added only when the PDF
    // holds the original alone: 3 pages and 2 attached give 5, but exemplars 1 and 2 together
    // still give 3.
    if (exemplars == std::vector{ 1 }) pages += attached;
    const QString firstName = ColumnText(appeal_, "UJMENO");
    const QString surname = ColumnText(appeal_, "UPRIJMENI");
    MyInfoPDF pdf = CurrentPdfInfo;
    const LetterEnd end =
        ImportDecisionPdfs(pdf,
                           { .FileName = QStringList{ ident_, kCode, firstName, surname }.join('_') + ".PDF",
                             .DocType = kCode,
                             .Ident = ident_,
                             .FirstName = firstName,
                             .Surname = surname,
                             .Bulk = print_.Bulk != nullptr,
                             .Unsigned = !isSigned,
                             .TokenSlot = TokenSlot,
                             .Slot = slot,
                             .RowId = row_,
                             .PositiveDecision = appeal_["VYS"].AsFlag(),
                             .PageCount = pages == 0 ? QString() : QString::number(pages),
                             .Combined = exemplars.size() > 1 ? "A" : "N",
                             .RefRef = print_.RefRef,
                             .RefDek = print_.RefDek,
                             .RefZas = print_.RefZas },
                           print_.Bulk ? print_.Bulk->Answers : answers_);
    if (!end.Saved) return false;
    // Starts at 0. The second document passes on the row of the first, so both belong to one
    // delivery.
    row_ = end.RowId;
    // At once: without its second exemplar the decision stays, and the records service must get it all the same.
    if (!delivery_.Id.isEmpty()) Change("update DORUCOVANI set SPSLSEND = 'A' where ID = :ID", { { "ID", row_ } });
    return true;
  }

  // In a bulk run the delivery stays marked for later. A failure leaves the decision stored.
  void HandOver() const {
    if (print_.Bulk) return;
    QString error;
    // The reference sent is that of the application, not the decision's own number in reference_.
    if (!SendDocumentFileToSpsl({ .Ident = ident_,
                                  .Surname = ColumnText(appeal_, "UPRIJMENI"),
                                  .FirstName = ColumnText(appeal_, "UJMENO"),
                                  .DeliveryId = row_,
                                  .DocumentType = kCode,
                                  .Description = GetCodeName("TPISEMNOSTI", kCode),
                                  .ReferenceNumber = Application()["UCJ"].Text() },
                                error))
      ShowMsg("SELHAL EXPORT PDF SOUBORU DO SPSL: " + error);
  }

  const ReportPrint& print_;
  const DecisionLayout& layout_;
  // Must stay declared before ident_ and reference_: members are initialised in this order, and
  // both are read through appeal_.
  Dataset& appeal_;
  const QString ident_;
  QString reference_;
  DeliveryRecord delivery_;
  LetterRunAnswers answers_;
  int row_ = 0;
};
}  // namespace

bool StoreAppealDecision(const ReportPrint& print, const std::vector<int>& exemplars, const DecisionLayout& layout) {
  bool stored = false;
  try {
    stored = DecisionStore(print, layout).Store(exemplars);
  } catch (const Error& error) {
    TellOfPrint(print, error.Text);
  }
  // Follows each failure, after the particular reason if there was one.
  if (!stored) TellOfPrint(print, "Ukládání PDF přerušeno.");
  if (stored && !print.Bulk) ShowMsg("Ukládání PDF dokončeno.");
  return stored;
}
