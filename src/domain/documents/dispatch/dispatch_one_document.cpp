/*
 * Takes one document from the user's choice to a recorded dispatch. The constructor reads the
 * document and its addressee, then Run settles the way, asks for consent, checks the row again and
 * passes the request to the records service, to the web application or to both. The steps share
 * way_, which several of them change; if it is still automatic at the end, only the web
 * application gets the document. A step that refuses shows its reason and returns false, which
 * ends the run.
 */
#include "domain/documents/dispatch/dispatch_one_document.h"

#include "common/program_kind.h"
#include "common/sql/row_helpers.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/documents/delivery/doctoral_decisions_and_reviews.h"
#include "domain/documents/dispatch/contact_data.h"
#include "domain/documents/dispatch/dispatch_conditions.h"
#include "domain/documents/dispatch/dispatch_request.h"
#include "domain/documents/dispatch/dispatch_type_rules.h"
#include "domain/documents/dispatch/dispatch_ways.h"
#include "domain/documents/dispatch/personal_handover.h"
#include "domain/documents/pdf/pdf_a_and_signature_tests.h"
#include "domain/services/data_boxes/data_box_register.h"
#include "domain/services/records_service/dispatch_types.h"
#include "shell/message_window.h"

namespace {
class SingleDispatch {
 public:
  explicit SingleDispatch(const DocumentDispatch& given);
  bool Run();
  DispatchEnd End;

 private:
  bool RouteDecision();
  bool ChooseAutomatically();
  bool Confirm();
  bool IsSignedEnough() const;
  bool Upload() const;
  bool Request();
  void RecordRequest() const;
  QString Noun(const QString& repeated = "opakované ") const;
  static bool Refuse(const QString& text);

  // Only a reference is kept, so the caller's request has to outlive this object.
  const DocumentDispatch& given_;
  const bool cancellation_;  // the notice of the row's cancellation is dispatched
  // Members are initialised in the order of their declaration. The document is read by means of
  // cancellation_, and contact_ and represented_ are read by means of the document, so this order
  // must stay.
  OutgoingDocument document_;
  ContactData contact_;
  int way_;
  // Null unless the user was asked for a date; the server's time is then recorded instead.
  QDateTime date_;
  bool ask_;
  const bool represented_;
  // byRecordsService_ only chooses the words of the messages, while the way itself stands in way_.
  bool byRecordsService_ = false, informReferent_ = false;
};
}  // namespace

// For a cancellation the document is the notice, found by SVIDDORUCSTORNO, and the way that the
// caller gave is ignored.
SingleDispatch::SingleDispatch(const DocumentDispatch& given)
    : given_(given),
      cancellation_(!ColumnText(&given.Row, "SVIDDORUCSTORNO").isEmpty()),
      document_(ReadOutgoingDocument(given.Row[cancellation_ ? "SVIDDORUCSTORNO" : "ID"].AsInt())),
      contact_(GetContactData(AgendaLetter(), document_.To.Ident, document_.Type)),
      way_(cancellation_ ? way::kAutomatic : BaseWay(given.Type)),
      ask_(given.Ask),
      represented_(RepresentativeOf(document_.To.Ident, document_.Type).Kind > 0) {
  // A link from the caller replaces the document's own only at a first dispatch.
  if (!given.LinkId.isEmpty() && !document_.Repeats()) document_.Link = { given.LinkId, given.LinkSource };
}

// The result is false in every case, so a check can show its message and leave in one statement.
bool SingleDispatch::Refuse(const QString& text) {
  ShowMsg(text);
  return false;
}

// The caller passes the adjective in the grammatical case of its sentence. A repeated dispatch
// through the records service gives "opakované vypravení" by default.
QString SingleDispatch::Noun(const QString& repeated) const {
  return (document_.Repeats() ? repeated : QString()) + (byRecordsService_ ? "vypravení" : "doručení");
}

// Steps in only for an admission decision whose way was left open. True means that the run goes
// on, whether or not the way has changed.
bool SingleDispatch::RouteDecision() {
  if (!IsAdmissionDecision(document_.Type) || !given_.CheckRoute || way_ != way::kAutomatic ||
      !IsSpslActive(CurrentFaculty, true) || document_.To.FileRequirement() == 0)
    return true;
  if (document_.Type == "ROZH2") {
    way_ = document_.To.AdmittedAfterAppeal() ? way::kWeb : way::kPostWithReceipt;
    if (way_ == way::kPostWithReceipt) {
      // Leaving the question without a date yields a null one, and the run stops there.
      date_ = AskDispatchTime("Zadejte datum vypravení").value_or(QDateTime());
      if (date_.isNull()) return false;
      if (IsMadeAfter(document_.Id, date_)) return Refuse("Datum vypravení předchází vyhotovení písemnosti.");
      // By entering the date the user has already consented, so Confirm doesn't ask again.
      ask_ = false;
    }
  }
  // This comes second on purpose: missing documents overrule even the web or postal way just set
  // for ROZH2. The only choices left are a hand-over in person or giving up.
  if (!DecisionNeedsDocuments(given_.Row)) return true;
  way_ = way::kInPerson;
  return ShowMessageDlgCz(
             { .Caption = "Varování",
               .Text =
                   "Daný uchazeč nemá ještě dodané podklady, jste si jistí správností rozhodnutí? Zvolte typ vypravení.",
               .Icon = Symbol::Warning,
               .Buttons = { mrYes, mrCancel },
               .YesCaption = "&Osobně",
               .CancelCaption = "&Zrušit" }) == mrYes;
}

// Replaces an open way by a concrete one if the study or application has a file in the service. A
// way chosen by the user passes through unchanged.
bool SingleDispatch::ChooseAutomatically() {
  if (way_ != way::kAutomatic || cancellation_ || !IsSpslActive(CurrentFaculty, true) ||
      !KeepsSpslFile(document_.To.Ident))
    return true;
  // Post is the fallback. A ROZHOD dispatched with AppealsDataBox leaves it only for a box that
  // was really found. If the register didn't answer, post stands but carries the reason in
  // Unverified.
  ProposedDispatch proposed{ way::kPost, true };
  if (document_.Type != "ROZHOD" || !given_.AppealsDataBox || !WorksOnApplications()) {
    proposed = ProposeDispatchType(document_.Id, contact_, given_.CheckRoute);
  } else if (IsSpslActive(document_.To.Faculty)) {
    const VerifiedDataBox box = VerifyDataBox(contact_.DataBox, 'U', document_.To.Ident, document_.Type);
    if (box && !box.Box.isEmpty()) proposed = { way::kDataBox, true, box.Box };
    if (box.Unanswered) proposed.Unverified = box.Message;
  }
  way_ = proposed.Type;
  byRecordsService_ = byRecordsService_ || proposed.ByRecordsService;
  // An empty box in the proposal must not wipe the one already known from the contact.
  contact_.DataBox = DefaultIfEmpty(proposed.DataBox, contact_.DataBox);
  // Silence of the register blocks postal ways only: paper shouldn't go out merely because nobody
  // could say whether the addressee has a box.
  return proposed.Unverified.isEmpty() || !IsPostalWay(way_) ||
         Refuse("Datovou schránku adresáta nelze ověřit: " + proposed.Unverified +
                "\r\nZkuste to později, nebo zvolte způsob vypravení.");
}

// The referent is informed only if this question was asked and answered so; without it
// informReferent_ stays false.
bool SingleDispatch::Confirm() {
  if (!ask_) return true;
  const bool served = IsSpslActive(document_.To.Faculty, true);
  // If the user left the way open, the question names the one that was settled for him.
  const QString phrase = WayPhrase(given_.Type == way::kAutomatic ? way_ : given_.Type);
  QString question = "Skutečně si přejete podat žádost o " + Noun() + (cancellation_ ? " storno" : "") + " dokumentu?";
  if (given_.Nonstandard && served && !cancellation_ && way_ == way::kConversion) {
    question =
        "Zvolili jste nestandardní způsob vypravení dokumentu. Pokud si skutečně přejete vypravit danou písemnost " +
        phrase +
        ", musíte po potvrzení této volby přejít do ESSS VQ, kde písemnost elektronicky podepíšete a proces jejího vypravení dokončíte.\r\n\r\nV případě nejasností kontaktujte lokálního či hlavního správce ESSS VQ.";
  } else if (given_.Nonstandard && served && !cancellation_) {
    question = "Zvolili jste nestandardní způsob " + Noun("opakovaného ") + " dokumentu. Skutečně si přejete " +
               (document_.Repeats() ? "opakovaně " : "") + (byRecordsService_ ? "vypravit" : "doručit") +
               " danou písemnost " + phrase + "?";
  }
  // The notice of a cancellation always goes through the web application.
  if (cancellation_ && RepresentativeOf(document_.To.Ident, given_.Row["TYPSOUBORU"].Text()).Kind > 0)
    question += "\r\n\r\nOdvolatele zastupuje někdo jiný. Storno dostane jen odvolatel, zástupci ho pošlete sami.";
  const DispatchConfirmation answer = ConfirmDispatch(question, served && HasLegalForceDocument(document_.Type));
  informReferent_ = answer.InformReferent;
  return answer.Yes;
}

bool SingleDispatch::IsSignedEnough() const {
  QString note;
  // A true result of FindUnsignedDocuments lets the document pass; otherwise the note it filled in
  // completes the refusal.
  if (!MustBeSigned(document_.Type, way_) || FindUnsignedDocuments(document_.Type, document_.Id, note)) return true;
  return Refuse((way_ == way::kDataBox ? "Selhalo vypravení do datové schránky"
                                       : "Vypravení písemnosti pomocí Tevoru není možné") +
                note);
}

bool SingleDispatch::Upload() const {
  const QString failure = UploadToRecordsService(document_);
  return failure.isEmpty() || Refuse("SELHAL EXPORT PDF SOUBORU DO SPSL: " + failure);
}

// Sends the request to the records service and writes it to the row. The answer starts as a
// refusal with status 0000, which stays when the decision doesn't match the admission, and then
// the service isn't asked for the dispatch.
bool SingleDispatch::Request() {
  if (document_.NeedsUpload && !Upload()) return false;
  const DispatchRequest request{ document_, way_, contact_, date_ };
  DispatchAnswer answer{ .Status = "0000", .Text = "\r\n" + kDecisionMismatch };
  if (DecisionMatchesAdmission(document_.To.Ident, document_.Id)) answer = RequestSpslDispatch(request);
  // The upload and the request are repeated once. A second 1004 falls through to the refusal
  // below.
  if (!answer.Accepted && answer.Status == "1004") {  // the service has no file of the document
    if (!Upload()) return false;
    answer = RequestSpslDispatch(request);
  }
  // Filled in before the test, so that the caller learns the status of a refused request, too.
  End.Code = answer.Status;
  End.Text = answer.Text;
  if (!answer.Accepted) return Refuse("Žádost o " + Noun() + " se v SPSL nepodařilo zaznamenat " + answer.Text);
  try {
    RecordRequest();
  } catch (const Error& error) {
    // The service has accepted by now, and a failed write here can't take that back. The text
    // therefore tells the user that the request exists although the row doesn't show it.
    throw Error("Spisová služba žádost o " + Noun() + " přijala, ale nepodařilo se to zapsat k písemnosti.\r\n" +
                error.Text);
  }
  if (!answer.Warning.isEmpty()) ShowMsg(answer.Warning);
  return true;
}

void SingleDispatch::RecordRequest() const {
  // Into a data box or by post the document is really on its way, so SPSLVYPRAVENO is filled and
  // the review step closed. For the other ways only SPSLPV is noted.
  const bool gone = way_ == way::kDataBox || IsPostalWay(way_);
  // The updates belong together: a row with a way but no date of dispatch would look as if it had
  // never left.
  DbTransaction together;
  UpdateDelivery(document_.Id,
                 QString("SPSLVYPRAVENI = null, SPSLPV = :CODE") + (gone ? ", SPSLVYPRAVENO = :CODE" : ""),
                 { { "CODE", GetTypVypraveni(way_) } });
  // The web way gets no date of dispatch here, as the web application has yet to take the document
  // over.
  if (way_ != way::kWeb)
    UpdateDelivery(document_.Id, "DATUMODESLANI = :SENT", { { "SENT", date_.isNull() ? GetServerDateTime() : date_ } });
  if (informReferent_) AskToInformReferent(document_);
  if (gone) CompleteReviewWorkflowStep(document_.Id);
  together.Commit();
}

bool SingleDispatch::Run() {
  if (document_.Dispatched) return Refuse("Písemnost je již odeslána.");
  if (!RouteDecision()) return false;
  // A first hand-over in person ends here and has its own questions and record. A repeated one
  // goes on like the other ways.
  if (way_ == way::kInPerson && !document_.Repeats()) {
    return DispatchByPersonalHandover({ .RowId = document_.Id,
                                        .Ask = given_.Ask,
                                        .Nonstandard = given_.Nonstandard,
                                        .Faculty = document_.To.Faculty }) &&
           ShowMsg("Osobní předání bylo zaznamenáno");
  }
  // Only what the records service knows can go through it.
  const bool registered = document_.HasServiceNumber() && IsSpslActive(document_.To.Faculty);
  // Having a service number isn't enough, the reference itself must be one of the records service.
  const bool numbered = registered && IsSpslReference(document_.To.Ident, document_.Cj);
  byRecordsService_ = numbered && !cancellation_;
  if (!ChooseAutomatically()) return false;
  // This must follow ChooseAutomatically, which would otherwise turn the open way into a concrete
  // one again. A registered document with a foreign reference keeps its way when applications are
  // worked on, but goes to the web for studies.
  if (!numbered && (!registered || WorksOnStudies())) way_ = way::kAutomatic;
  if (way_ == way::kDataBox && represented_ && contact_.DataBox.isEmpty())
    return Refuse("Nepodařilo se najít datovou schránku zástupce odvolatele.");
  // The address of the web application is tested before the question, so that nobody confirms what
  // can't be carried out.
  const bool throughWeb = way_ == way::kWeb || way_ == way::kAutomatic;
  if (throughWeb && WebAppUrl.isEmpty()) {
    return Refuse("V Parametrech není nadefinována cesta k webu Tevor, není možné podat žádost o " + Noun() +
                  (cancellation_ ? " storno" : "") + " dokumentu.");
  }
  if (!Confirm()) return false;
  if (const QString obstacle = ObstacleToDispatch(document_.Id); !obstacle.isEmpty()) return Refuse(obstacle);
  document_.NeedsUpload = ReadOutgoingDocument(document_.Id).NeedsUpload;  // the file may have been replaced, too
  // An automatic way skips the service. With kWeb the service is asked first, and if it refuses,
  // the web application hears nothing.
  if (!IsSignedEnough() || (way_ != way::kAutomatic && !Request())) return false;
  if (throughWeb) {
    const DispatchAnswer web = DispatchThroughWeb(document_);
    if (!web.Accepted)
      return Refuse("Žádost o " + Noun() + " se v Tevoru nepodařilo zaznamenat \r\nERROR: " + web.Text);
    if (informReferent_) AskToInformReferent(document_);
  }
  return ShowMsg("Žádost o " + Noun() + " byla uložena");
}

// RowId is set only after success, while Code and Text may be filled after a failure as well. A
// row without an ID of its own is reported by the ID of its cancellation notice.
DispatchEnd DispatchDocument(const DocumentDispatch& dispatch) {
  const int id = dispatch.Row["ID"].AsInt();
  SingleDispatch single(dispatch);
  if (single.Run()) single.End.RowId = id ? id : dispatch.Row["SVIDDORUCSTORNO"].AsInt();
  return single.End;
}
