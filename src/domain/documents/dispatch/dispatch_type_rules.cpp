/*
 * Decides by which way a document goes and whether an applicant still owes documents.
 * ResolveDispatchType weighs the chosen way against the default of the document type, asks the
 * user where they differ, and leaves automatic or restricted choices to ResolveAutomatic, which
 * looks for a data box. ProposeDispatchType works from a single delivery instead and has the data
 * box verified. The rules on missing documents both end in PodkladyDodany, which judges the
 * admission result.
 */
#include "domain/documents/dispatch/dispatch_type_rules.h"

#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/text/separated_text.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/dispatch/data_box_only.h"
#include "domain/documents/dispatch/dispatch_ways.h"
#include "domain/documents/dispatch/outgoing_document.h"
#include "domain/services/data_boxes/data_box_register.h"
#include "domain/services/records_service/dispatch_types.h"
#include "platform/house.h"
#include "platform/one_of.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

// A default other than the data box is taken without reading the addressee, unless the user is
// restricted to data boxes.
static ResolvedDispatch ResolveAutomatic(const DispatchChoice& choice, int usual) {
  const bool restricted = DispatchesToDataBoxOnly();
  if (!restricted && usual != way::kDataBox) return { usual };
  const Addressee to = ReadAddressee(choice.Row[AgendaLetter() + QString("IDENT")].Text());
  // Where there is a representative, only his data box counts: an appellant with a box of his own
  // is not sent to it if his representative has none.
  const AppealRepresentative representative = RepresentativeOf(to.Ident, choice.DocType);
  if (!(representative.Kind > 0 ? representative.DataBox : to.DataBox).isEmpty()) return { way::kDataBox };
  // In the web application only the appellant himself would find it.
  if (restricted && representative.Kind == 0 && MayGoByWebInstead(choice.DocType)) return { way::kWeb };
  // The type stays 0, which makes ResolveDispatchType show this message and stop the dispatch.
  return {
    .Message =
        restricted
            ? "Danou písemnost máte povolení vypravit pouze datovou schránkou.\rStudent/uchazeč/zástupce nemá datovou schránku."
            : "Pro danou písemnost je nastavené výchozí vypravení pomocí datové schránky.\rStudent/uchazeč nemá datovou schránku."
  };
}

ResolvedDispatch ResolveDispatchType(const DispatchChoice& choice) {
  const QString usualCode = GetCodeListColumn("TPISEMNOSTI", choice.DocType, "DEFVYPRAVENI").trimmed().toUpper();
  const int usual = FindTypVypraveni(usualCode);
  // The restriction overrides even a way picked by hand: a chosen 4 ends as the data box, as the
  // web application or as 0 with a message. A quiet choice is not forced.
  const bool forced = DispatchesToDataBoxOnly() && !choice.Quiet, automatic = choice.Current == way::kAutomatic;
  ResolvedDispatch resolved{ choice.Current };
  if (forced || (automatic && !usualCode.isEmpty())) {
    resolved = choice.Quiet ? ResolvedDispatch{ usual } : ResolveAutomatic(choice, usual);
  } else if (usual != 0 && usual != choice.Current && !choice.Repeated) {
    // Set before the answer is known, so it also holds when the user keeps his own way.
    resolved.Changed = true;
    const int answer = ShowMessageDlgCz({ .Caption = "Info",
                                          .Text = "Pro danou písemnost je nastaven výchozí způsob vypravení: " +
                                                  GetTypVypraveni(usual, DispatchForm::Text) + ".\r" +
                                                  "Přejete si změnit způsob vypravení na výchozí?",
                                          .Buttons = { mrYes, mrNo, mrCancel },
                                          .Default = mrYes,
                                          .CancelCaption = "&Přerušit" });
    // Leaves with type 0 but without a message, past the error window below: the user has stopped
    // the action himself.
    if (answer == mrCancel) return { .Changed = true };
    if (answer == mrYes) resolved.Type = usual;
  }
  // Only 0 is a failure; an automatic way of -1 passes as a result.
  if (resolved.Type != 0) return resolved;
  if (resolved.Message.isEmpty()) resolved.Message = "Nepodařilo se zjistit typ vypravení.";
  if (choice.ShowErrors) ShowMsg(resolved.Message + " Akce bude přerušena");
  return resolved;
}

// The order gives the precedence: the two cases fixed for the web application, then a verified
// data box, then the web application for a restricted user, and post when nothing else applies.
ProposedDispatch ProposeDispatchType(int deliveryId, const ContactData& contact, bool useRoute) {
  if (!Value("select SVIDDORUCSTORNO from PISEMNOSTI where ID = :ID", { { "ID", deliveryId } }).isNull())
    return { way::kWeb };
  const OutgoingDocument document = ReadOutgoingDocument(deliveryId);
  const bool student = WorksOnStudies(), served = IsSpslActive(document.To.Faculty);
  // For an applicant an active service and useRoute are enough. A student's document must also
  // have a reference number that belongs to the service.
  ProposedDispatch proposed{ way::kPost,
                             useRoute && served && (!student || IsSpslReference(document.To.Ident, document.Cj)) };
  if (proposed.ByRecordsService && student && !IsAdmissionDecision(document.Type) && document.Type != "VYZVOO" &&
      document.Type != "VYZVOPR")
    return { way::kWeb, true };
  if (served) {
    // There are three outcomes: a verified box ends the search, a missing one leaves post or web,
    // and an unanswered question does the same but hands its reason to the caller in Unverified.
    const VerifiedDataBox box = VerifyDataBox(contact.DataBox, AgendaLetter(), document.To.Ident, document.Type);
    if (box) return { way::kDataBox, proposed.ByRecordsService, box.Box };
    if (box.Unanswered) proposed.Unverified = box.Message;
  }
  if (DispatchesToDataBoxOnly() && MayGoByWebInstead(document.Type)) proposed.Type = way::kWeb;
  return proposed;
}

bool IsAdmissionDecision(const QString& documentType) {
  // Whole codes are compared without regard to case: rozhd matches, ROZ does not.
  return QStringList{ "ROZH", "ROZHD", "ROZH2" }.contains(documentType, Qt::CaseInsensitive);
}

bool IsForEmployee(const QString& documentType) {
  return WorksOnStudies() && GetCodeListColumn("TPISEMNOSTI", documentType, "PROGRAM") == "D";
}

bool DecisionNeedsDocuments(Dataset& deliveryRow) {
  const QString type = deliveryRow["TYPSOUBORU"].Text().toUpper();
  if (!IsSpslActiveApplicant() || !IsAdmissionDecision(type)) return false;
  const Addressee to = ReadAddressee(deliveryRow["UIDENT"].Text());
  if (to.Admitted()) return false;
  const Field* positive = deliveryRow.FindField("KLADNEROZH");
  // An undecided ROZH is treated like a positive one; only another value, such as N, frees the
  // applicant. Other decisions, and rows without this column, are judged by the admission result
  // below.
  if (type == "ROZH" && positive) return positive->IsNull() || positive->Text().toUpper() == "A";
  return (!to.Archived || RunningProgram == 'O') && PodkladyDodany(to.Admission);  // appeals outlive the admission year
}

// Before the deadline only an admission already granted counts; afterwards the result and the
// review decide.
bool DocumentsMissingAfterDeadline(const AdmissionResult& result) {
  return IsBeforeDeadlineForDocuments(result) ? result.Admitted == "A" : PodkladyDodany(result);
}

// With both flags, a result of 40 or a supplementary A is enough. If one flag is missing, only a
// review of D, P or R can still succeed, and only at the installation from the settings. With the
// default flags the installation plays no part.
bool PodkladyDodany(const AdmissionResult& result, bool flagA, bool flagB) {
  if (flagA && flagB && (IsInStarList(result.Result, "*10*40*50*71*79*89*") || result.Supplementary == "A"))
    return true;
  return IsOneOf(result.Review, "DPR") &&
         ((flagA && flagB) || AtInstallation(Settings().DocumentsSuppliedInstallation));
}
