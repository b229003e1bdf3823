/*
 * Reads one row of DORUCOVANI with its applicant or student into an OutgoingDocument, and writes
 * back what a dispatch changes in that row. Whether the program works on applications or on
 * studies decides which identifier and which table the addressee comes from. A letter leaves by
 * post, by an upload of its file to the records service, or through the web application, which is
 * handed a request row in XPOMTAB. The structure is only a snapshot, so posting and the web
 * hand-over test the row again before they write.
 */
#include "domain/documents/dispatch/outgoing_document.h"

#include "common/program_kind.h"
#include "common/sql/locked_row.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/applicants/applicant_records.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/delivery/doctoral_decisions_and_reviews.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/documents/dispatch/dispatch_type_rules.h"
#include "domain/services/data_boxes/data_box_register.h"
#include "domain/services/records_service/document_registration.h"
#include "domain/services/web_application/web_requests.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

// Archived is set for a row read from AUCHA. Such an application is judged by the results copied
// into Admission.
bool Addressee::AdmittedAfterAppeal() const { return Archived ? PodkladyDodany(Admission) : Admitted(); }

int Addressee::FileRequirement() const {
  return IsSpisRequired({ .StudyType = StudyType, .StartYear = Year, .Ident = Ident });
}

Addressee ReadAddressee(const QString& ident) {
  const bool applicant = WorksOnApplications();
  const QString letter = applicant ? "U" : "S", table = applicant ? ApplicationTable(ident) : "STUD";
  QueryRows row = Rows("select * from " + table + " where " + letter + "IDENT = :ID", { { "ID", ident } });
  // Both tables name these columns alike but for the first letter: own("FAK") reads UFAK of an
  // applicant and SFAK of a student.
  const auto own = [&](const char* column) { return ColumnText(&row, letter + column); };
  Addressee to{ .Ident = ident,
                .Person = own("OIDENT"),
                .WebId = own("WEBID"),
                .Surname = own("PRIJMENI"),
                .FirstName = own("JMENO"),
                .DataBox = UsableDataBox(own("DS"), own("OIDENT")),
                .Faculty = own("FAK"),
                .StudyType = own("DRUH"),
                .Year = own("SKR").toInt(),
                .Cj = own("CJ"),
                .English = own("VYJAZYK") == "ENG",
                .Archived = table == "AUCHA" };
  // Needs the faculty filled in above, and stays false for applicants.
  to.OwnScheme = !applicant && own("FINANCE") == "11" && SameCode(Settings().FacultyCodeG, to.Faculty);
  if (applicant) {
    to.FileElsewhere = IsApplicantFileElsewhere(own("SPIS"));
    // The values go in by position, so their order must follow the members of the structure.
    to.Admission = { to.Faculty, own("VPR"), own("VPRDOPLNOVACI"), own("VPRPREZKUM"), own("PRIJAT"), ident };
  }
  return to;
}

// The records service numbers neither these answers nor gets their PDF when they are made, so it cannot dispatch them.
// Nor does it know the notice of a cancelled call.
static bool HasNumberOfAnother(Dataset& delivery) {
  const QString type = delivery["TYPSOUBORU"].Text().toUpper();
  // An aggregate gives one row even when no call matches, with null in it. The notice therefore
  // counts only when its number stands on a call of the same study.
  if (type == "STORNO")
    return !Value("select max(SVID) from STUD2VYZVA where SVSIDENT = :STUDY and SVCJ = :CJ",
                  { { "STUDY", delivery["SIDENT"].Value() }, { "CJ", delivery["CJ"].Value() } })
                .isNull();
  static const QStringList answers{ "ROZS", "ROZSP", "ROZPUP", "ROZOPR", "ROZUP", "SDELSZ", "SDELZZ" };
  // A ROZS with ID_SPREZKUMY filled and no PID counts; once it has a PID, it no longer does.
  return answers.contains(type) && !delivery["ID_SPREZKUMY"].IsNull() && delivery["PID"].IsNull();
}

OutgoingDocument ReadOutgoingDocument(int deliveryId) {
  const QString id = QString::number(deliveryId);
  QueryRows row = Rows("select * from DORUCOVANI where ID = :ID", { { "ID", deliveryId } });
  if (row.Empty()) throw Error("Písemnost s DORUCOVANI.ID = " + id + " neexistuje.");
  OutgoingDocument document{ .Id = deliveryId,
                             .Type = row["TYPSOUBORU"].Text().toUpper(),
                             .Cj = row["CJ"].Text(),
                             .DocyId = row["DOCYID"].Text(),
                             .Positive = row["KLADNEROZH"].Text().toUpper(),
                             .Dispatched = !row["DATUMODESLANI"].IsNull(),
                             .NeedsUpload = !row["SPSLSEND"].IsNull(),
                             .HasNumberOfAnother = HasNumberOfAnother(row),
                             .To = ReadAddressee(row[WorksOnApplications() ? "UIDENT" : "SIDENT"].Text()) };
  const QString dispatch = row["SPSLVYPRAVENIIDENT"].Text();
  if (IsRepetition(dispatch)) document.RepeatIdent = dispatch;
  document.Link = SpslDocumentOf(deliveryId);
  return document;
}

// The changes become part of the statement itself, so data belong in the values, which are bound
// by name. An ID among them is overwritten.
void UpdateDelivery(int deliveryId, const QString& changes, QVariantMap values) {
  values["ID"] = deliveryId;
  Change("update DORUCOVANI set " + changes + " where ID = :ID", values, "Nepodařilo se upravit tabulku DORUCOVANI");
}

// The condition on DATUMODESLANI lets the first recorded day win: a second call changes no row,
// and ConfirmPosting then returns false.
int RecordPosting(int deliveryId, const QDateTime& at) {
  return Change(
      "update DORUCOVANI set DATUMODESLANI = :AT, DATUMVYPRAVENI = :AT where ID = :ID and DATUMODESLANI is null",
      { { "ID", deliveryId }, { "AT", at } }, "Nepodařilo se upravit tabulku DORUCOVANI");
}

// The day on which the letter was made is recorded as the day of posting. False means a refusal as
// well as a row that was dispatched in the meantime.
bool ConfirmPosting(int deliveryId, bool call) {
  const QDateTime made = Value("select KDY from DORUCOVANI where ID = :ID", { { "ID", deliveryId } }).toDateTime();
  const QString question = call ? "Výzva ze dne %1 není zaznamenaná jako odeslaná. Odešla ten den poštou"
                                : "Písemnost ze dne %1 není zaznamenaná jako odeslaná. Odešla už poštou";
  return AskYesNo(question.arg(DateToText(made.date())), true) && RecordPosting(deliveryId, made) > 0;
}

bool CountsWhenPosted(const QString& documentType) { return documentType != "ROZH" && documentType != "SMLOUVA"; }

void AskToInformReferent(const OutgoingDocument& document) {
  UpdateDelivery(document.Id,
                 IsSpslActive(document.To.Faculty) ? "SPSLOVERDATUMPM = 'A', SIGN = 'A'" : "SPSLOVERDATUMPM = 'A'");
}

// Returns the reason of a failure, or an empty text on success.
QString UploadToRecordsService(const OutgoingDocument& document) {
  QString error;
  if (!SendDocumentFileToSpsl({ .Ident = document.To.Ident,
                                .Surname = document.To.Surname,
                                .FirstName = document.To.FirstName,
                                .DeliveryId = document.Id,
                                .DocumentType = document.Type,
                                .Description = GetCodeName("TPISEMNOSTI", document.Type),
                                .ReferenceNumber = WorksOnApplications() ? document.To.Cj : QString() },
                              error))
    return DefaultIfEmpty(error, "spisová služba soubor nepřijala");
  // Cleared only after the file was accepted, so that a failed upload still reads as NeedsUpload.
  UpdateDelivery(document.Id, "SPSLSEND = null");
  return {};
}

void DropWebRequests(int deliveryId) {
  Change("delete from XPOMTAB where upper(NAZEV) = 'ULOZENI_DORUCOVANI' and to_char(PARAMETRY) = :ID",
         { { "ID", QString::number(deliveryId) } });
}

// A request 10 minutes old still holds the document, one 12 minutes old does not, so an abandoned
// hand-over blocks it only for a while. The database clock decides.
bool IsHandedOver(int deliveryId) {
  return !Value(R"(
    select ID from XPOMTAB
     where upper(NAZEV) = 'ULOZENI_DORUCOVANI' and to_char(PARAMETRY) = :ID and KDY > sysdate - interval '11' minute)",
                { { "ID", QString::number(deliveryId) } })
              .isNull();
}

DispatchAnswer DispatchThroughWeb(const OutgoingDocument& document) {
  const QString id = QString::number(document.Id), key = OneTimeKey(document.DocyId);
  // Declared outside the block, so that the request object outlives the transaction and still
  // exists while the web answers.
  std::optional<WebHandOver> request;
  {
    DbTransaction together;
    LockedRow now("DORUCOVANI", document.Id);
    // Only a day that appeared since the document was read stops the dispatch. One that was there
    // already does not.
    if (!document.Dispatched && !now["DATUMODESLANI"].IsNull())
      return { .Text = "písemnost mezitím odeslal někdo jiný", .Held = true };
    // Must come before DropWebRequests, which would delete the very request that this looks for.
    if (IsHandedOver(document.Id)) return { .Text = "písemnost právě odesílá někdo jiný", .Held = true };
    DropWebRequests(document.Id);
    request.emplace("Ulozeni_dorucovani", key, id);
    // Null and N become A, while another value is kept; for OSVEDCZV it is overwritten too.
    UpdateDelivery(document.Id, document.Type == "OSVEDCZV"
                                    ? "POSLATMAIL = 'A'"
                                    : "POSLATMAIL = decode(nvl(POSLATMAIL, 'N'), 'N', 'A', POSLATMAIL)");
    // Other sessions see the request only once it is committed, so this must precede the call to
    // the web.
    together.Commit();
  }
  const QString answer = SendWebRequest({ .Key = key, .Redirect = "uloz_dorucovani" }).trimmed();
  // When only the answer was lost, the row says that the work is done.
  if (answer != "OK" && Value("select DATUMODESLANI from DORUCOVANI where ID = :ID", { { "ID", id } }).isNull())
    return { .Text = answer };
  // Reached after OK or when the day of dispatch is found filled; after another answer these
  // columns stay as they were.
  UpdateDelivery(document.Id, "SPSLVYPRAVENI = null, SPSLVYPRAVENO = 'S'");
  CompleteReviewWorkflowStep(document.Id);
  return { .Accepted = true };
}
