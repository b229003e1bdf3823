// What the programs do with a document that lives in the records service: each function sends one message, or a few,
// and hands back the answer. Windows of documents, the dispatch and the filing office call them.
#pragma once
#include "domain/services/records_service/answer_status_and_log.h"
#include "domain/services/records_service/service_gate.h"

struct SpslCase {          // whose matter it is
  QString Name = {};       // "surname first name", or "PODATELNA": names the log files
  QString Ident = {};      // the study or application whose referent acts
  QString WebId = {};      // of an application
  bool ShowError = false;  // where a function has words for its failure
};

struct ProfileQuestion {
  QStringList Names = {};
  QStringList Path = { "ProfilDokumentuZadostResponse", "ProfilDokumentu" };
  QString FileDescription = {};  // chooses among the links to files
};
// The values joined by "~"; empty when the message failed.
QString ReadSpslDocumentProfile(const SpslCase& matter, const SpslId& document, const ProfileQuestion& question);

struct SpslProfile {
  bool Ok = false;
  QString Order = {}, ReferenceNumber = {}, BarCode = {};
  QString Created = {};  // "21.12.2026 10:00:00"
  QString ErrorText = {};
};
// With a year, the numbers of "N", "W" or "S" and a key are also stored in FISPODAT under that academic year.
SpslProfile QuerySpslDocumentProfile(const SpslCase& matter, const SpslId& document,
                                     const std::optional<QString>& saveUnderYear = {});
bool IsSpisNotClosed(const QString& name, const SpslId& file);
QString GetStudySpis(const QString& sident);

inline const QString kSettledElsewhere = "Vyřízeno v jiném systému pro správu dokumentů";
SpslAnswer SettleSpslDocument(const SpslCase& matter, const SpslId& document,
                              const QString& manner = kSettledElsewhere);
SpslAnswer RevokeSpslSettlement(const SpslCase& matter, const SpslId& document);  // does nothing when there is none
SpslAnswer ReturnSpslDocument(const SpslCase& matter, const SpslId& document);    // to the state not settled

// For an applicant who is not registered at the central service, these three send nothing and fail without a text.
struct CancellationNote {
  QString Text = {};
  bool AfterDispatch = false;  // the dispatch is recorded as returned; else the note is not sent at all
};
SpslAnswer MarkSpslDocumentCancelled(const SpslCase& matter, const SpslId& document, const CancellationNote& note);
struct CancelledDispatch {
  SpslId Dispatch = {};      // with the source that counts when the filing office has none
  SpslId FilingRecord = {};  // SPSLPODID and SPSLPODZDROJ of the delivery row
};
SpslAnswer CancelSpslDispatch(const SpslCase& matter, const SpslId& document, const CancelledDispatch& dispatch);
SpslAnswer CancelSpslDocument(const SpslCase& matter, const SpslId& document);

SpslAnswer UpdateSpslDocumentType(const QString& name, const SpslId& document, const QString& type);
struct NewProcessor {
  QString IdOrg = {};
  QString Processor = {};  // "-1" = back to the filing office
  QString Reason = {};
};
SpslAnswer ChangeSpslDocumentProcessor(const QString& name, const SpslId& document, const NewProcessor& to);
SpslAnswer RequestDocumentForwarding(const QString& name, const SpslId& document);
SpslAnswer RequestSpslFile(const QString& name, const SpslId& file);
SpslAnswer RequestSpslCodeList(const SpslCase& matter, const QString& code, const QString& extra);
struct AssignedPage {
  QString Faculty = {};
  QString Actor = {};  // empty = the user
  int Size = 50, Number = 1;
};
SpslAnswer RequestAssignedList(const SpslCase& matter, const AssignedPage& page);

// withOwner: the application's referent acts, and PRIHLASKA.USPIS stays as it is.
SpslAnswer OpenApplicantSpis(const SpslCase& matter, bool withOwner = false);
SpslAnswer CloseApplicantSpis(const SpslCase& matter, const QString& referent);

struct SpslDelivery {
  SpslId Document = {};
  QString Dispatch = {};  // its identifier
  QDateTime When = {};
  QString State = "doruceno";
  bool WithLegalForce = false;  // from the same moment on
  QString DeliveryId = {};
};
// The delivery, its legal force, and the return of the document. The answer is that to the delivery alone; ErrorText
// also tells of a later step that failed.
SpslAnswer RecordSpslDelivery(const SpslCase& matter, const SpslDelivery& delivery);

// The document of a request, of which the row holds ID, SPSLPODID and SPSLPODZDROJ: the one that the filing office has
// received, else the one that the faculty has registered.
SpslId DocumentOfRequest(Dataset& request, const QString& faculty);

struct AppealMove {
  QString Application = {};
  QString Target = {};     // the new processor; "-1" = back to the filing office
  QString RequestId = {};  // empty = the newest appeal
  QString Faculty = {};    // empty = that of the application
  QStringList* Errors = nullptr;
};
// Shows its failure, or adds it to Errors. An appeal that the service does not know stays where it is.
bool MoveAppealToSpslNode(const AppealMove& move);
// Settles the request that the delivery row (ID_ZADOSTI, TYPSOUBORU) answers finally; true also when there is none.
bool SettleRequestSource(Dataset& delivery, const SpslCase& matter, const QString& faculty);
