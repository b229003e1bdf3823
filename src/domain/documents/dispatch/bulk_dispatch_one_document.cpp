/*
 * Dispatches one delivery row within a bulk run. Dispatch first refuses a row that is out of date,
 * then SettleWay fixes the way for this document, and the row finally leaves through the web
 * application, by post through the records service, or by a mark in its row. Success is noted in
 * the shared BulkDispatchRun, while refusals are thrown as DispatchSkipped, DispatchOutdated or
 * DispatchFailure for the caller to report. The run also keeps answers and open envelopes from one
 * document to the next, so the order of documents affects what is asked and which letter opens an
 * envelope.
 */
#include "domain/documents/dispatch/bulk_dispatch_one_document.h"

#include "common/program_kind.h"
#include "common/sql/row_helpers.h"
#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "common/text/text_functions.h"
#include "domain/documents/delivery/delivery_record.h"
#include "domain/documents/delivery/doctoral_decisions_and_reviews.h"
#include "domain/documents/dispatch/bulk_dispatch_one_person.h"
#include "domain/documents/dispatch/dispatch_conditions.h"
#include "domain/documents/dispatch/dispatch_request.h"
#include "domain/documents/dispatch/dispatch_type_rules.h"
#include "domain/documents/dispatch/dispatch_ways.h"
#include "domain/documents/dispatch/personal_handover.h"
#include "domain/documents/pdf/pdf_a_and_signature_tests.h"
#include "domain/services/data_boxes/data_box_register.h"
#include "domain/services/records_service/dispatch_types.h"
#include "domain/services/records_service/records_service_values.h"
#include "platform/house.h"
#include "shell/message_window.h"

namespace {
class DocumentDispatcher {  // of one delivery row
 public:
  // The row is read once, here. What a colleague does to it later is noticed in RecordSent, whose
  // update requires that the row is still unsent.
  DocumentDispatcher(int id, int originalId, BulkDispatchRun& run)
      : document_(ReadOutgoingDocument(id)), to_(document_.To), originalId_(originalId), run_(run) {}
  void Dispatch();

 private:
  bool OwesPapers() const;
  void ChooseWithoutPapers();
  void SettleWay();
  void Mark();
  DispatchRequest Request() const;
  QString EnvelopeOf();
  void Post();
  void SendThroughWeb();
  void RecordSent(const QString& changes, QVariantMap values);

  const OutgoingDocument document_;
  // Refers into document_, which therefore has to be declared first.
  const Addressee& to_;
  const int originalId_;  // of a repeated dispatch
  BulkDispatchRun& run_;
  // The way of this document, which may differ from run_.Type. The date of the run is used for the
  // row just while the two are equal.
  int way_ = way::kAutomatic;
  bool registered_ = false;  // the records service knows the document
  // Filled by SettleWay for registered documents and left empty for others, which go through the
  // web.
  ContactData contact_;
};
}  // namespace

// On studies a person who is not admitted is enough. For an applicant, documents must also be
// missing after the deadline, and a negative decision, Positive "N", owes nothing.
bool DocumentDispatcher::OwesPapers() const {
  if (!IsAdmissionDecision(document_.Type) || to_.Admitted()) return false;
  return WorksOnStudies() || (DocumentsMissingAfterDeadline(to_.Admission) && document_.Positive != "N");
}

// Leaves way_ alone if the user chose a type other than the two refused here. An automatic run
// offers personal handover or skipping.
void DocumentDispatcher::ChooseWithoutPapers() {
  if (run_.Type == way::kPostWithReceipt || run_.Type == way::kRegistered)
    throw DispatchSkipped{ "nemá dodané podklady" };
  if (run_.Type != way::kAutomatic) return;
  std::optional<bool> handsOver = run_.HandsOverWithoutPapers;
  if (!handsOver) {
    const ListAnswer answer =
        ChooseFromList({ .Items = { "Osobní předání", "Přeskočit" },
                         .Title = "Zvolte typ " + run_.ActionWord + " pro uchazeče s nedodanými podklady",
                         .CheckCaption = "Aplikovat na všechny ostatní" });
    // Closing the dialog skips this document without storing an answer, so the next such applicant
    // is asked about again.
    if (answer.Index < 0) throw DispatchSkipped{ "neurčen typ " + run_.ActionWord };
    handsOver = answer.Index == 0;
    if (answer.ForAll) run_.HandsOverWithoutPapers = handsOver;
  }
  if (!*handsOver) throw DispatchSkipped{ "přeskočen uživatelem" };
  way_ = way::kInPerson;
}

// A letter that is posted to the holder of a data box is not delivered by law.
static void RequireKnownBox(const QString& unverified) {
  // The false means that the failure goes to the report without asking whether to interrupt the
  // run.
  if (!unverified.isEmpty()) throw DispatchFailure{ " - datovou schránku nelze ověřit: " + unverified, false };
}

// Sets registered_, way_ and contact_, on which the later steps depend. An unregistered document
// ends up with kWeb or kAutomatic, so Post and Mark are reached with registered ones.
void DocumentDispatcher::SettleWay() {
  const bool served = IsSpslActive(to_.Faculty);
  if (served && document_.HasNumberOfAnother && run_.Type == way::kInPerson)
    throw DispatchSkipped{ "osobní předání zaznamenejte jednotlivě" };
  registered_ = served && document_.HasServiceNumber() && KeepsSpslFile(to_.Ident);
  // Three cases: a registered document takes the type of the run, one that is unregistered at a
  // served faculty goes through the web, and at a faculty without the service the automatic type
  // remains, which Dispatch sends through the web too.
  way_ = registered_ ? run_.Type : served ? way::kWeb : way::kAutomatic;
  if (way_ != way::kInPerson && !DecisionMatchesAdmission(to_.Ident, document_.Id))
    throw DispatchFailure{ " " + kDecisionMismatch };
  if (!registered_) return;
  contact_ = GetContactData(AgendaLetter(), to_.Ident, document_.Type);
  if (OwesPapers()) {
    ChooseWithoutPapers();
  } else if (way_ == way::kAutomatic) {
    const ProposedDispatch proposed = ProposeDispatchType(document_.Id, contact_);
    way_ = proposed.Type;
    // An unanswered question about the box matters just for post. If the proposal is another way,
    // the document goes on.
    if (IsPostalWay(way_)) RequireKnownBox(proposed.Unverified);
    // An empty box in the proposal must not erase the one from the contact data.
    contact_.DataBox = DefaultIfEmpty(proposed.DataBox, contact_.DataBox);
    return;
  }
  // AskDate has turned the automatic type into post with receipt, so the automatic branch above
  // was not taken. Someone admitted after the appeal gets the repetition through the web instead,
  // and the date of the run then no longer applies.
  if (run_.Repeated && run_.WasAutomatic && document_.Type == "ROZH2" && to_.AdmittedAfterAppeal()) way_ = way::kWeb;
  if (!IsPostalWay(way_)) return;
  // Reached when post was chosen for the run, not proposed. A box that is found stops the letter,
  // and so does a register that gives no answer.
  const VerifiedDataBox box = VerifyDataBox(contact_.DataBox, AgendaLetter(), to_.Ident, document_.Type);
  if (box) throw DispatchFailure{ " nalezena datová schránka", false };
  if (box.Unanswered) RequireKnownBox(box.Message);
}

// Writes the row as sent together with the columns that the caller passes in changes, whose
// placeholders must have their values in values. The count of the run grows after the commit, so a
// failed update is not counted.
void DocumentDispatcher::RecordSent(const QString& changes, QVariantMap values) {
  // With post with receipt dated 3 May, a document that SettleWay moved to the web gets the server
  // time, not 3 May.
  const bool dated = !run_.Date.isNull() && way_ == run_.Type;
  values["SENT"] = dated ? run_.Date : GetServerDateTime();
  values["ID"] = document_.Id;
  DbTransaction together;
  // The condition on DATUMODESLANI settles a race: if someone else sent the row after it was read,
  // no row changes and the document is skipped instead of being recorded twice.
  if (Change("update DORUCOVANI set DATUMODESLANI = :SENT, " + changes + " where ID = :ID and DATUMODESLANI is null",
             values, "Nepodařilo se upravit tabulku DORUCOVANI") == 0)
    throw DispatchSkipped{ "písemnost mezitím odeslal někdo jiný" };
  if (run_.InformReferent) AskToInformReferent(document_);
  if (IsPostalWay(way_)) CompleteReviewWorkflowStep(document_.Id);
  together.Commit();
  run_.Dispatched << to_.Ident;
  StoreDeliveryViaWeb(document_.Id);
}

// A process on the side of the records service takes the marked rows.
void DocumentDispatcher::Mark() {
  QString note;
  // A way that differs from its BaseWay tries the data box first and keeps the base as its
  // fallback. kDataBox itself has no fallback.
  const bool toDataBox = way_ == way::kDataBox || BaseWay(way_) != way_;
  // What concerns a represented appellant never goes to his own box.
  const bool represented = RepresentativeOf(to_.Ident, document_.Type).Kind > 0;
  if (toDataBox) ReplaceRejectedDataBox(to_.Person);  // the service looks there
  const bool recorded = !contact_.DataBox.isEmpty() || (!represented && !to_.DataBox.isEmpty());
  VerifiedDataBox box{ .Valid = true };  // an automatic choice has asked already
  if (toDataBox && run_.Type != way::kAutomatic)
    box = VerifyDataBox(contact_.DataBox, AgendaLetter(), to_.Ident, document_.Type);
  if (box.OfAnother) throw DispatchFailure{ " - " + box.Message, false };
  if (!recorded && box.Unanswered) RequireKnownBox(box.Message);
  // With a recorded box, a negative answer makes it closed, while no answer still counts as having
  // a box. Without a recorded box both are false, and an unanswered check has already thrown
  // above.
  const bool closed = recorded && !box && !box.Unanswered, hasBox = recorded && !closed;
  if (way_ == way::kDataBox && !hasBox)
    throw DispatchFailure{ " - " + (closed ? box.Message : "nemá datovou schránku"), false };
  // Whether the data box can really be used. The call for signatures returns true when the
  // document may go and otherwise leaves the reason in note.
  const bool fit =
      !toDataBox ||
      (!closed && (!represented || !contact_.DataBox.isEmpty()) &&
       (IsSignedInRecordsService(document_.Type) || FindUnsignedDocuments(document_.Type, document_.Id, note)));
  // A missing or closed box was refused above, so what remains here is a missing signature, and
  // note holds the text for it.
  if (way_ == way::kDataBox && !fit) throw DispatchFailure{ note, false };
  // A blank city counts as no address. It matters if the letter may end up on paper, not if the
  // box takes it.
  if (IsPostalWay(BaseWay(way_)) && !(hasBox && fit) && contact_.City.trimmed().isEmpty())
    throw DispatchFailure{ " - Nenalezená poštovní adresa", false };
  DropWebRequests(document_.Id);
  // The two columns may differ. If a combined way is not fit for the box, SPSLVYPRAVENI asks for
  // its base, while SPSLPV keeps the combined way that was chosen.
  RecordSent("SPSLVYPRAVENI = :ASKED, SPSLPV = :CHOSEN",
             { { "ASKED", GetTypVypraveni(fit ? way_ : BaseWay(way_)) }, { "CHOSEN", GetTypVypraveni(way_) } });
}

DispatchRequest DocumentDispatcher::Request() const {
  return { .Document = document_,
           .Type = way_,
           .Contact = contact_,
           .Date = way_ == way::kPostWithReceipt ? run_.Date : QDateTime(),
           .AsDecision = IsAdmissionDecision(document_.Type) };
}

// Letters to one person at one address from one referent may share an envelope. Empty: this one goes alone.
QString DocumentDispatcher::EnvelopeOf() {
  if (RunningProgram != 'U' || run_.Repeated || !IsAdmissionDecision(document_.Type)) return {};
  // Asked at the first letter that could share an envelope and then kept for the run, be it yes or
  // no.
  if (!run_.CommonEnvelopes)
    run_.CommonEnvelopes =
        AskYesNo("Přejete si pro vypravení pomocí české pošty aplikovat vypravení pomocí společné obalky?");
  if (!*run_.CommonEnvelopes) return {};
  const QString referent = GetSpslLoginValue({ .Kind = SpslLogin::Referent, .Ident = to_.Ident.toInt(), .Full = true });
  // The key is made of person, address and referent in upper case, so "Brno" and "BRNO" meet in
  // one envelope, while another referent or flat number gives a separate one.
  return QStringList{ to_.Person,    contact_.City,     contact_.Street,  contact_.HouseNumber,
                      contact_.Flat, contact_.Postcode, contact_.Country, referent }
      .join(';')
      .toUpper();
}

void DocumentDispatcher::Post() {
  const QString address = EnvelopeOf();
  // An empty address or the first letter to an address finds no envelope, so DeliveryId is 0 and
  // the letter is requested on its own.
  BulkDispatchRun::Envelope envelope = run_.Envelopes.value(address);
  DispatchAnswer answer;
  if (envelope.DeliveryId) {
    DispatchRequest joining = Request();
    joining.EnvelopeKey = envelope.Application;
    joining.EnvelopeItemKind = envelope.Document.Source + ":" + envelope.Document.Value;
    answer = RequestSpslDispatch(joining);
    if (!answer.Accepted && !answer.Held) {
      if (AskYesNo(
              "Nepovedlo se vypravit do společné obálky. Přejete si přerušit vypravování? Pokud NE, bude program poračovat ve vypravování a tento dokument bude vypraven standardně českou poštou."))
        throw Abort();
      // The refused envelope is forgotten for this letter, so the request below goes without it
      // and the row records no common envelope.
      envelope = {};
    }
  }
  if (!answer.Accepted) answer = RequestSpslDispatch(Request());
  if (answer.Held) throw DispatchSkipped{ answer.Text };
  if (!answer.Accepted) throw DispatchFailure{ "\r\nERROR: " + answer.Text };
  try {
    RecordSent("SPSLVYPRAVENI = null, SPSLVYPRAVENO = :CODE, SPSLPV = :CODE, SPOLECNA_OBALKA = :ENVELOPE",
               { { "CODE", GetTypVypraveni(way_) },
                 { "ENVELOPE", envelope.DeliveryId ? QString::number(envelope.DeliveryId) : QString() } });
  } catch (const DbError& error) {
    // The service already has the letter by now. With a working connection the message says so,
    // because a plain database error would suggest that nothing was sent. A lost connection is
    // passed on.
    if (!MainSession().Connected()) throw;
    throw DispatchFailure{ "\r\nSpisová služba ji přijala, ale nepodařilo se to zapsat k písemnosti: " + error.Text };
  }
  (envelope.DeliveryId ? run_.Enveloped : run_.Posted[way_]) << to_.Line();
  // The first letter recorded for an address opens its envelope and stays its reference: the
  // second and the third both join the first.
  if (!address.isEmpty() && !run_.Envelopes.contains(address))
    run_.Envelopes[address] = { to_.Ident, document_.Id, document_.Link };
  if (originalId_) StoreSpslProfile(document_, originalId_);
}

void DocumentDispatcher::SendThroughWeb() {
  if (way_ == way::kWeb && IsAdmissionDecision(document_.Type) && to_.Admission.Admitted == "N" &&
      IsAdmissionFinal(to_.Admission, document_.Type))
    throw DispatchFailure{ " - nepovoleno přijetí přes Tevor" };
  if (QString note;
      registered_ && MustBeSigned(document_.Type, way_) && !FindUnsignedDocuments(document_.Type, document_.Id, note))
    throw DispatchFailure{ note, false };
  // What the service refuses can be dispatched again as long as it has not left. A repetition has a row of its own,
  // which stays once it has left.
  const bool first = registered_ && !originalId_;
  // A first dispatch asks the service before the web, so a refusal leaves the web untouched. A
  // repetition goes to the web first and to the service at the end.
  if (first) {
    const DispatchAnswer answer = RequestSpslDispatch(Request());
    if (answer.Held) throw DispatchSkipped{ answer.Text };
    if (!answer.Accepted) throw DispatchFailure{ "\r\nERROR: " + answer.Text };
  }
  const DispatchAnswer web = DispatchThroughWeb(document_);
  if (web.Held) throw DispatchSkipped{ web.Text };
  if (!web.Accepted) throw DispatchFailure{ .Reason = "\r\nERROR: " + web.Text, .AtWeb = true };
  // Counted as soon as the web has accepted it. If the service then refuses a repetition, the
  // person is in the count and also among the errors, whose text says that the web part was sent.
  run_.Dispatched << to_.Ident;
  if (way_ == way::kWeb) UpdateDelivery(document_.Id, "SPSLPV = 'S'");
  if (run_.InformReferent) AskToInformReferent(document_);
  if (!registered_ || first) return;
  const DispatchAnswer answer = RequestSpslDispatch(Request());
  if (!answer.Accepted)
    throw DispatchFailure{ " do spisové služby (pomocí Tevoru je písemnost odeslána)\r\nERROR: " + answer.Text };
  StoreSpslProfile(document_, originalId_);
}

// The checks go from the row itself to the settled way. WhyNotThisWay and the test of the date
// need way_, so they must follow SettleWay, and nothing is sent before they have passed.
void DocumentDispatcher::Dispatch() {
  if (document_.Dispatched) throw DispatchSkipped{ "písemnost mezitím odeslal někdo jiný" };
  if (const QString obstacle = ObstacleToDispatch(document_.Id); !obstacle.isEmpty())
    throw DispatchOutdated{ { obstacle } };
  SettleWay();
  if (const QString obstacle = registered_ ? WhyNotThisWay(document_, way_) : QString(); !obstacle.isEmpty())
    throw DispatchSkipped{ obstacle };
  if (!run_.Date.isNull() && way_ == run_.Type && IsMadeAfter(document_.Id, run_.Date))
    throw DispatchSkipped{ "zadané datum předchází vyhotovení písemnosti" };
  if (way_ == way::kAutomatic || way_ == way::kWeb)
    SendThroughWeb();
  else if (IsPostalWay(way_))
    Post();
  else
    Mark();
}

void DispatchInRun(int id, int originalId, BulkDispatchRun& run) { DocumentDispatcher(id, originalId, run).Dispatch(); }
