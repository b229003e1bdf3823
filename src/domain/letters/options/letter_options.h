// What the print dialog is given and what it hands back. Each kind of letter uses the common members and one page.
#pragma once
#include "common/text/wording.h"
#include "domain/documents/output/template_values_json.h"
#include "domain/letters/engine/letter_inputs.h"
#include "domain/letters/student_calls.h"

enum class LetterKind {  // up to 23 the number of the page
  Call = 0,
  FeeDecision = 1,
  Cancellation = 2,
  MedicalCall = 3,
  FeeReview = 4,
  FeeNotice = 5,  // and the resolutions
  NonEnrolment = 6,
  FeeReviewNotice = 7,
  Withdrawal = 8,
  ReasonedCall = 9,
  RequestDecision = 10,
  Contract = 11,
  Admission = 12,
  Examination = 13,
  AppealDefects = 14,
  StudyPeriod = 15,
  PassedExamination = 16,
  RepeatedYear = 17,
  Template = 18,
  EnrolmentCall = 19,
  ReenrolmentCall = 20,
  BirthCertificate = 21,
  Waiver = 22,
  AppealStop = 23,
  Plain = 101,
  PlainSingle = 102,
  Dated = 103,
  Signed = 104,
  AppealNotice = 105,
  AppealDecision = 106,  // English then means that the decision names who handles it
  AppealComment = 107,
  Preview = -2,
  Print = -3,
};

enum class LetterAction { Cancelled, Preview, Pdf, WordProcessor, Print };

enum class HandlerChoice { ByParameter, Referent, User, Other, Nobody };  // "Vyřizuje" and "Za správnost"
inline const QString kNameFromToken = "ELTOKEN";                          // stands for the holder of the signing key

struct SignatureChoice {
  enum Who { None, Referent, Dean, ForDean, ViceDean } Kind = None;  // the web application knows them by number
  QString RefPersonId = {}, DeanCode = {}, ViceDeanCode = {};        // keys of persons, for the delivery row
};

struct NonEnrolmentOptions {
  QString ReferenceNumber = {}, Measure = {};
  QString CallId = {}, CallNumber = {}, CallDate = {};  // the call that was not obeyed
  QString SubstituteDate = {}, OriginalDate = {};
  Wording DecisionType = {};
};

struct AppealDefect {
  bool Present = false;
  QString Grounds = {}, Detail = {}, Consequence = {};  // its three paragraphs
};

struct OfficeTexts {  // where and when the referent is found
  QString Address = {}, Room = {};
  Wording Hours = {};
};

struct LetterOptions {
  LetterAction Action = LetterAction::Cancelled;
  bool Bulk = false;
  QSet<QString> Unverified = {};  // keys of those who get none in bulk, as their data box must be verified first
  bool English = false, FitOnOnePage = false;
  bool Counterpart = false, CopyHeading = false;  // "Stejnopis" beside the original; both are headed so
  Wording Place = {};                             // comes back with " dne" and " on" where the user wants them
  QString Date = {};                              // empty = today
  QString Faculty = {};                           // of the letter's head; empty = the user's

  LetterSigner Signer = {};  // AdministeredBy is the text of "Vyřizuje"
  SignatureChoice Signature = {};
  HandlerChoice Handler = HandlerChoice::ByParameter, ResponsibleChoice = HandlerChoice::ByParameter;
  QString Responsible = {};  // "Za správnost"

  bool Duplex = false;
  QString KeyFile = {}, KeyPassword = {}, AttachPdf = {};  // SigningMode and TokenSlot say the rest

  Wording Reason = {};  // of a cancellation, a call or a stop; what is to be documented
  QString Text = {};    // the record of INFOS, the reasons of USNEZPO
  QString Days = {};    // to pay, or to deliver a certificate

  QString DispatchDate = {};  // of the documents that are cancelled in bulk
  struct {
    QString Validity = {}, Deadline = {};
  } Medical = {};
  struct {
    QString Delivered = {}, Posted = {}, Email = {};
    bool Doctoral = false;
  } Fee = {};
  struct {
    QString DecisionNumber = {}, DecisionDate = {}, Pid = {};
    QString CallNumber = {}, CallSent = {}, CallDelivered = {};
    QString InForce = {}, Enforceable = {};
  } FeeReview = {};
  NonEnrolmentOptions NonEnrolment = {};
  struct {
    QString Date = {};
    bool Declared = false;  // the study ended by the student's declaration
  } Withdrawal = {};
  QString RepeatedYear = {};  // in: the year that may be repeated; empty = any
  struct {
    std::optional<bool> Granted = {};
    int Result = 0;     // 0 granted, 1 late, 2 too few reasons, 3 another date
    QString Date = {};  // of the results 1 and 3
    QString Reasons = {}, HandledBy = {}, ReviewHandledBy = {};
  } Request = {};
  struct {
    Wording Files = {};  // PDFs to append
    QString Form = {};   // of a lifelong course: D, E
    bool Discount = false;
  } Contract = {};
  struct {
    QString StayFrom = {}, StayTo = {}, Enrolment = {};
    bool OffersScholarship = false;
    QString Scholarship = {};  // comes back with its currency
  } Admission = {};
  struct {
    QString Subject = {}, Name = {}, Date = {}, Time = {}, Place = {};
  } Examination = {};
  struct {
    AppealDefect PowerOfAttorney = {}, Reasons = {}, Signature = {};
  } Defects = {};
  LetterSigner Represented = {};  // USNEZPO: the dean for whom the signer stands
  struct {
    QString Type = {};               // TISKTYP.KOD
    QString Id = {}, Language = {};  // set: this template only. The language comes back in any case
    QString ReferenceNumber = {}, RecordId = {}, RequestId = {};  // for the preview
    TemplateValues Values = {};
  } Template = {};
  StudentCall Call = {};
  OfficeTexts Office = {};
};
