// A delivery row and its addressee as every dispatch needs them, read from the database when the work on them begins:
// a list may be older than a colleague's dispatch. Also the steps that all ways of dispatch share.
#pragma once
#include "domain/applicants/admission_finality.h"
#include "domain/services/records_service/service_gate.h"

struct Addressee {  // a study or an application, as the agenda says
  QString Ident = {}, Person = {}, WebId = {};
  QString Surname = {}, FirstName = {}, DataBox = {};
  QString Faculty = {}, StudyType = {};
  int Year = 0;
  QString Cj = {};  // of the study or application itself
  bool English = false;
  bool OwnScheme = false;      // a self-payer of the faculty that files them in its own way
  bool FileElsewhere = false;  // the application is locked for changes
  bool Archived = false;
  AdmissionResult Admission = {};

  QString Name() const { return Surname + " " + FirstName; }
  QString Line() const { return Ident + " - " + Name(); }  // names him in reports
  bool Admitted() const { return Admission.Admitted == "A"; }
  bool AdmittedAfterAppeal() const;
  int FileRequirement() const;  // as IsSpisRequired
};
Addressee ReadAddressee(const QString& ident);

struct OutgoingDocument {
  int Id = 0;
  QString Type = {}, Cj = {}, DocyId = {};
  QString Positive = {};  // KLADNEROZH
  bool Dispatched = false, NeedsUpload = false;
  bool HasNumberOfAnother = false;  // CJ continues that of the student's request, or is that of the cancelled call
  SpslId Link = {};                 // the document in the records service
  QString RepeatIdent = {};         // of the dispatch there, when the row repeats another
  Addressee To = {};

  bool HasServiceNumber() const { return !Cj.isEmpty() && !HasNumberOfAnother; }
  bool Repeats() const { return !RepeatIdent.isEmpty(); }
  QString DispatchIdent() const { return Repeats() ? RepeatIdent : Link.Value; }
};
OutgoingDocument ReadOutgoingDocument(int deliveryId);  // Error when there is no such row

// Sets columns of the row: UpdateDelivery(id, "SPSLPV = :CODE", { { "CODE", code } }).
void UpdateDelivery(int deliveryId, const QString& changes, QVariantMap values = {});
// The office has posted it, where no records service does. Returns 0 when it had left already.
int RecordPosting(int deliveryId, const QDateTime& at);
// One that was printed alone may have left without a record. Asks whether it was posted, and records that with the day
// on which it was made. Most are signed and leave some days later; only from the posting of a call are days counted.
bool ConfirmPosting(int deliveryId, bool call = false);
// A decision on admission is made anew when documents come or a place becomes free. A contract is handed over in
// person, and gets its day then.
bool CountsWhenPosted(const QString& documentType);
void AskToInformReferent(const OutgoingDocument& document);  // when it comes into legal force

QString UploadToRecordsService(const OutgoingDocument& document);  // its PDF; returns why not, or an empty text
void DropWebRequests(int deliveryId);  // those to dispatch it that an earlier attempt has left
// Somebody waits for the web application to dispatch it. After eleven minutes the request was left behind.
bool IsHandedOver(int deliveryId);
struct DispatchAnswer {
  bool Accepted = false;
  QString Status = {};
  QString Text = {};     // the service's, or why nothing was sent
  QString Warning = {};  // the dispatch is accepted, but its immediate delivery was not recorded
  bool Held = false;     // nothing was sent: a colleague dispatches the document, or has done so
};
// Hands the row to the web application, which dispatches it.
DispatchAnswer DispatchThroughWeb(const OutgoingDocument& document);
