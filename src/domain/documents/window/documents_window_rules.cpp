/*
 * Works out which commands the current delivery row permits. RowRules reads the row's state into
 * constants when it is made; Allowed derives the flags from them and from the facts passed in, and
 * leaves dispatch and cancellation to two helpers. Some columns are read only then, so the dataset
 * must stay on the same row until the answer is ready. The free functions judge the posting of a
 * letter and its receipt by the row alone.
 */
#include "domain/documents/window/documents_window_rules.h"

#include "common/program_kind.h"
#include "domain/documents/delivery/delivery_record.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/documents/delivery/offered_document_types.h"
#include "domain/documents/dispatch/dispatch_type_rules.h"
#include "domain/documents/dispatch/outgoing_document.h"
#include "domain/documents/window/documents_window.h"
#include "platform/house.h"
#include "platform/one_of.h"
#include "shell/organisation_settings.h"
#include "shell/rights.h"

bool MayActOnAppeals() { return RunningProgram != 'O' || CurrentRights.akUchPrezk >= 2; }

namespace {

class RowRules {
 public:
  RowRules(Dataset& rows, const DocumentFacts& facts) : rows_(rows), facts_(facts) {}

  DocumentActions Allowed() const {
    DocumentActions may;
    may.Upload = rights_;
    may.Reserve = rights_ && IsSpslActive() && facts_.KeepsFile && facts_.ServiceForPerson;
    // Under IsRestrictedMode an unblocked row is enough; otherwise the document must also be
    // editable, stored, without a type and not yet sent.
    may.Email = !blocked_ && (IsRestrictedMode || (edit_ && type_.isEmpty() && Has("DOCYID") && !sent_)) && row_;
    may.View = row_ && !blocked_ && (!call_ || Has("PDFDOCY"));
    may.ChooseCopy = may.View && Has("DOCYID2");
    may.ViewReceipt = (edit_ || WorksOnApplications()) && row_ && !type_.isEmpty() && Has("DORUCENKYID");
    // The comparison works both ways: a call must have an SVID, any other document must have none.
    may.ViewNotice = row_ && cancelled_ && Has("SVID") == call_ && Has("SVIDDORUCSTORNO");
    may.Delete = edit_ && !sent_ && !call_;
    may.Transcribe = row_ && CurrentRights.akPisemnosti && Has("PDFDOCY") && !Has("DOCYID2");
    may.LegalForce = edit_ && !cancelled_ && Has("DATUMPRAVNIMOCI") && Text("PRAVNIMOC") != "A";
    may.PrintCall = call_ && !cancelled_ && !sent_ && Has("SVID") && DocumentsEditable && !blocked_;
    AllowDispatch(may);
    AllowCancellation(may);
    // This must stay last, because it overrides what the helpers have granted. Viewing,
    // transcribing and printing a call are left as they were.
    if (!MayActOnAppeals())
      may.Delete = may.Upload = may.Cancel = may.Dispatch = may.ChooseDispatch = may.LegalForce = may.Email =
          may.Reserve = false;
    return may;
  }

 private:
  // Without a current row each column reads as empty, so of the flags only Upload and Reserve can
  // still be true. Texts are compared in capitals.
  QString Text(const char* column) const { return listed_ ? rows_[column].Text().toUpper() : QString(); }
  bool Has(const char* column) const { return !Text(column).isEmpty(); }

  void AllowDispatch(DocumentActions& may) const {
    // For a cancelled document it is the notice of cancellation that waits, and only if the
    // document itself had been sent.
    const bool noticePending = Has("SVIDDORUCSTORNO") && sent_ && !Has("STORNOODESLANO");
    const bool waits = cancelled_ ? noticePending : !sent_;
    const bool decisionMayGo =
        type_ != "ROZH" || (WorksOnApplications() && (facts_.Admitted || facts_.ServiceForPerson));
    const bool ready = !type_.isEmpty() && !IsRepetition(Text("SPSLVYPRAVENIIDENT")) &&
                       (waits || facts_.Redispatchable) && decisionMayGo;
    may.Dispatch = edit_ && !blocked_ && (ready || (!AtUniversity() && waits) || MayRecordReceipt(rows_));
    may.ChooseDispatch = may.Dispatch && !cancelled_ && facts_.KeepsFile && facts_.ServiceForPerson;
    // This has to follow the general rule: it moves the permission from Dispatch to ChooseDispatch
    // and then clears Dispatch.
    if (AtInstallation(Settings().InstallationC) && type_ == "SMLOUVA") {  // a contract is handed over only in person
      may.OnlyHandover = may.Dispatch && WorksOnApplications() && !cancelled_ && !Has("DATUMDORUCENI");
      may.ChooseDispatch = may.ChooseDispatch || may.OnlyHandover;
      may.Dispatch = false;
    }
    if (may.ChooseDispatch && WorksOnApplications()) may.ChooseDispatch = !DecisionNeedsDocuments(rows_);
    const bool byService = WorksOnApplications() ? IsSpslActiveApplicant() : IsSpslActiveStudent() && Has("CJ");
    may.DispatchCaption = cancelled_ ? "Doručení storna" : byService ? "Vypravení" : "Doručení";
  }

  void AllowCancellation(DocumentActions& may) const {
    // edit_ demands a delivery row, so a call whose letter is not made yet gets its own test of
    // rights.
    const bool withoutLetter = call_ && !row_ && rights_ && IsOwnDocument(rows_);
    if ((!edit_ && !withoutLetter) || blocked_) return;
    // The same command cancels such a call and, once it is cancelled, restores it. A call sent
    // while the service is active falls under the general rule below.
    if (call_ && !(sent_ && IsSpslActive())) {
      may.Cancel = Has("SVID");
      may.Restores = may.Cancel && cancelled_;
      return;
    }
    // The appeals program cancels its own types, too.
    const QString programs =
        QString("*T") + AgendaLetter() + RunningProgram + (ProgramFilterExtra().isEmpty() ? "" : "F");
    // The first letter of PROGRAM is looked up in the list. Has comes first because an empty text
    // would count as contained.
    may.Cancel = !cancelled_ && sent_ && Has("PROGRAM") && programs.contains(Text("PROGRAM").left(1));
  }

  Dataset& rows_;
  const DocumentFacts facts_;
  // Members are initialised in the order of declaration: Text needs listed_, and edit_ needs
  // rights_ and row_, so don't reorder them.
  const bool listed_ = rows_.Active() && !rows_.Empty();
  const QString type_ = Text("TYPSOUBORU");
  const bool call_ = IsCallDocument(type_);
  const bool row_ = Has("ID");  // a call has no delivery row until its letter is made
  const bool sent_ = Has("DATUMODESLANI");
  const bool cancelled_ = Text("SVSTAV") == "S";
  const bool rights_ = CurrentRights.akPisemnosti && DocumentsEditable;
  const bool edit_ = rights_ && row_ && IsOwnDocument(rows_);
  // Only its reference number has been reserved.
  const bool blocked_ =
      !sent_ && Has("DOCYID") && !Has("ULOZISTEID") && !Has("DOCUMENT") && Has("CJ") && facts_.ServiceForPerson;
};

}  // namespace

DocumentActions AllowedDocumentActions(Dataset& deliveries, const DocumentFacts& facts) {
  return RowRules(deliveries, facts).Allowed();
}

bool MayRecordReceipt(Dataset& deliveries) {
  return !AtUniversity() && deliveries.Active() && !deliveries.Empty() && !deliveries["DATUMVYPRAVENI"].IsNull() &&
         deliveries["SVSTAV"].Text().toUpper() != "S";
}

bool MayHaveBeenPosted(Dataset& deliveries) {
  return !AtUniversity() && deliveries.Active() && !deliveries.Empty() && deliveries["DATUMODESLANI"].IsNull() &&
         !deliveries["DOCYID"].IsNull() && deliveries["KDY"].AsDay() < Clock().date() &&
         deliveries["SVSTAV"].Text().toUpper() != "S" && CountsWhenPosted(deliveries["TYPSOUBORU"].Text().toUpper());
}
