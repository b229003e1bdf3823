/*
 * Sends the records service the request that dispatches one document. RequestSpslDispatch finds
 * the addressee, checks that the way can reach him, holds the delivery row, builds a list of
 * values by position and sends it; a hand-over or a posting on the notice board is then written
 * down as delivered, too. The column SPSLPV carries the memory between attempts: a first postal
 * dispatch fills it before sending and empties it after a clear refusal, and WasPosted reads it so
 * that a letter does not go out twice. StoreSpslProfile copies the numbers of a repeated dispatch
 * from the service into the rows.
 */
#include "domain/documents/dispatch/dispatch_request.h"

#include "common/program_kind.h"
#include "common/sql/locked_row.h"
#include "domain/applicants/admission_finality.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/delivery/delivery_files.h"
#include "domain/documents/delivery/doctoral_decisions_and_reviews.h"
#include "domain/documents/dispatch/dispatch_type_rules.h"
#include "domain/documents/dispatch/dispatch_ways.h"
#include "domain/services/records_service/dispatch_types.h"
#include "domain/services/records_service/document_actions.h"
#include "domain/services/records_service/soap_exchange.h"
#include "platform/house.h"
#include "platform/pdf/pdf_document.h"

// Added to the moment of posting to get the date of delivery: a document posted on 1 March counts
// as delivered on 16 March.
static constexpr int kDaysOnNoticeBoard = 15;

namespace {
struct Recipient {
  ContactData Contact = {};
  QString Mail = {}, PersonNumber = {};
};
}  // namespace

// Applicants and students keep the contact from the request and only add mail and person number
// from their own table. An employee gets a contact of name and titles alone, so a postal way for
// him ends at the test for a city in RequestSpslDispatch.
static Recipient RecipientOf(const DispatchRequest& request) {
  const OutgoingDocument& document = request.Document;
  const QVariantMap key{ { "ID", document.To.Ident } };
  // Whose data box has just turned out to be closed gets his letters at the address that he had chosen before.
  const bool toAddress = request.Type != way::kDataBox && !request.Contact.DataBox.isEmpty();
  const ContactData contact =
      toAddress ? GetContactData(AgendaLetter(), document.To.Ident, document.Type) : request.Contact;
  if (WorksOnApplications()) {
    // One UIDENT may have several rows; the descending order decides whose mail and number are
    // taken.
    QueryRows row = Rows(
        "select UIDOS, UMAIL from " + ApplicationTable(document.To.Ident) + " where UIDENT = :ID order by USKR desc",
        key);
    return { contact, row["UMAIL"].Text(), row["UIDOS"].Text() };
  }
  if (!IsForEmployee(document.Type)) {
    QueryRows row = Rows("select SIDOS, SMAIL from STUD where SIDENT = :ID", key);
    return { contact, row["SMAIL"].Text(), row["SIDOS"].Text() };
  }
  // The letter is matched with the appointment or the dismissal in ZAM2STUDIUM, which refer to the
  // first dispatch. A repetition has a row of its own, so the number comes from the third part of
  // its ident: A-B-123-v2 gives 123.
  QueryRows employee =
      Rows(R"(
      select z.JMENO, z.PRIJMENI, z.TITULPRED, z.TITULZA, z.MAIL, z.OSCISLO
        from ZAM z, ZAM2STUDIUM s
       where s.SIDENT = :STUDY and z.KOD = s.ZAMKOD and :LETTER in (s.JMENOVANI, s.ODVOLANI)
       order by s.ID)",
           { { "STUDY", document.To.Ident },
             { "LETTER", document.Repeats() ? document.RepeatIdent.section('-', 2, 2).toInt() : document.Id } });
  return { { employee["JMENO"].Text(), employee["PRIJMENI"].Text(), employee["TITULPRED"].Text(),
             employee["TITULZA"].Text() },
           employee["MAIL"].Text(),
           employee["OSCISLO"].Text() };
}

// Elsewhere than at the university one that only awaits documents is not marked as positive either.
static bool RefusesAdmission(const OutgoingDocument& document) {
  return WorksOnApplications() && IsAdmissionDecision(document.Type) && document.Positive != "A" &&
         !document.To.AdmittedAfterAppeal() && !IsAdmissionFinal(document.To.Admission, document.Type);
}

// The data box of a student is not that of his supervisor. What concerns a represented appellant never goes to him
// alone. Of the representative no e-mail is known, and he has no account in the web application. There only an
// admission counts as delivered.
QString WhyNotThisWay(const OutgoingDocument& document, int type) {
  // BaseWay returns another number for a way in which the data box takes precedence, so those ways
  // are refused here together with the plain data box.
  if (IsForEmployee(document.Type) && (type == way::kDataBox || BaseWay(type) != type))
    return "datová schránka zaměstnance, kterému písemnost patří, není známá";
  // From here on only e-mail and the web application can be refused. A missing postal address is
  // found later, in RequestSpslDispatch.
  const bool byMail = type == way::kMail;
  if (!byMail && type != way::kWeb) return {};
  // This must come before the look at the e-mail below: RecipientOf reads the address of the
  // appellant himself and would let the message go to him.
  if (RepresentativeOf(document.To.Ident, document.Type).Kind > 0) {
    return byMail ? "Nenalezený e-mail zástupce odvolatele"
                  : "Odvolatele zastupuje někdo jiný a pomocí Tevoru by ji dostal jen odvolatel sám";
  }
  if (!byMail) return RefusesAdmission(document) ? "rozhodnutí o nepřijetí nelze doručit pomocí Tevoru" : "";
  // The request is built without a contact, since only the mail is used from the result.
  return RecipientOf({ document, type }).Mail.isEmpty() ? "Nenalezený e-mail" : "";
}

// Returns the subject and the text.
static std::pair<QString, QString> GetMailTextForDocument(const OutgoingDocument& document, const QString& person) {
  // The tags and their values belong together by position: <cj> is the third tag and document.Cj
  // the third value. A tag added to one list needs its value at the same place in the other.
  ParamList params{ { "P_KOMU_OIDENT", QVariantList{ person } },
                    { "P_FAKULTA", CurrentFaculty },
                    { "P_APLIKACE", "stev" },
                    { "P_MAIL", "zaslani_pisemnosti_spsl" },
                    { "P_TAGY", QVariantList{ "<link>", "<typ>", "<cj>", "<typ_en>" } },
                    { "P_TAGY_HODNOTY", QVariantList{ QString(), GetCodeName("TPISEMNOSTI", document.Type), document.Cj,
                                                      GetCodeNameEn("TPISEMNOSTI", document.Type) } },
                    { "P_PRIORITA", 3 },
                    { "P_ODPOVED", "T" },
                    { "P_LOGIN", CurrentLogin },
                    { "P_JAZYK", "P" } };
  // The direction has to be set before the call; the subject and the text are read from the same
  // list afterwards.
  for (const char* answer : { "P_PREDMET", "P_TEXT" }) params[answer].Direction = ParamDirection::Out;
  MainSession().Call("pkg_mailovani2.ZpracujMailSablonuPrijemcu", params);
  return { params["P_PREDMET"].Value.toString(), params["P_TEXT"].Value.toString() };
}

// Catch clauses are tried in order, so the one for DbError has to stay first: a database failure
// goes on to the caller, while a document that cannot be read gives 0. RequestSpslDispatch reports
// at least one page even then.
int GetDeliveryPageCount(int deliveryId) {
  try {
    return PdfDocument::Read(ReadDeliveryPdf({ deliveryId })).PageCount();
  } catch (const DbError&) {
    throw;
  } catch (const Error&) {
    return 0;
  } catch (const Abort&) {
    return 0;
  }
}

// Returns what the records service has not recorded. The document has reached him all the same.
static QString RecordImmediateDelivery(const OutgoingDocument& document, int type) {
  // The caller lets only two ways come here, so whatever is not a hand-over is dated as a posting.
  const bool inPerson = type == way::kInPerson;
  const QDateTime now = Clock(), delivered = inPerson ? now : now.addDays(kDaysOnNoticeBoard);
  // A hand-over never sets legal force here. A posting does if the row itself says so or if the
  // type of the document has PRAVNIMOC filled in the code list; the day of delivery then becomes
  // the day of legal force as well.
  const bool inForce =
      !inPerson && (Value("select PRAVNIMOC from DORUCOVANI where ID = :ID", { { "ID", document.Id } }) == "A" ||
                    !GetCodeListColumn("TPISEMNOSTI", document.Type, "PRAVNIMOC").isEmpty());
  QString warning;
  if (IsSpslActive()) {
    // A failure here only adds to the warning and the row below is updated all the same. Even a
    // successful answer may bring a text, which is passed on.
    const SpslAnswer answer = RecordSpslDelivery({ .Name = document.To.Name(), .Ident = document.To.Ident },
                                                 { .Document = document.Link,
                                                   .Dispatch = document.DispatchIdent(),
                                                   .When = delivered,
                                                   .WithLegalForce = inForce,
                                                   .DeliveryId = QString::number(document.Id) });
    warning = (answer ? "" : "Nepodařilo se zaznamenat datum doručení do spisovky.\r") + answer.ErrorText;
  }
  // Both code columns get the same letter. Only a hand-over also counts as sent and read at this
  // moment; a posting leaves those two dates as they are.
  UpdateDelivery(document.Id,
                 QString("DATUMVYPRAVENI = :NOW, DATUMDORUCENI = :DELIVERED, SPSLVYPRAVENO = :CODE, SPSLPV = :CODE") +
                     (inPerson ? ", DATUMODESLANI = :NOW, DATUMPRECTENI = :NOW" : "") +
                     (inForce ? ", DATUMPRAVNIMOCI = :DELIVERED" : ""),
                 { { "NOW", now }, { "DELIVERED", delivered }, { "CODE", inPerson ? "O" : "U" } });
  CompleteReviewWorkflowStep(document.Id);
  return warning;
}

// An attempt whose acceptance was lost on the line or could not be written down has left the chosen way in its row.
static bool WasPosted(const OutgoingDocument& document) {
  // Without a way in the row no attempt has left a trace, and the service need not be asked.
  // Otherwise a state of the consignment in the profile, whatever it says, proves that the service
  // took the letter.
  if (Value("select SPSLPV from DORUCOVANI where ID = :ID", { { "ID", document.Id } }).isNull()) return false;
  const ProfileQuestion state{ .Names = { "StavZasilky" },
                               .Path = { "ProfilDokumentuZadostResponse", "ProfilDokumentu", "Vypraveni",
                                         "ZasilkaInfo" } };
  return !ReadSpslDocumentProfile({ .Name = document.To.Name(), .Ident = document.To.Ident }, document.Link, state)
              .isEmpty();
}

// The checks before the row is held change nothing in the database and answer with a text for the
// user. What comes after the hold depends on its order: look for an earlier posting, mark the way,
// send, then settle the mark.
DispatchAnswer RequestSpslDispatch(const DispatchRequest& request) {
  const OutgoingDocument& document = request.Document;
  const auto [to, mail, personNumber] = RecipientOf(request);
  // The service gets these by position, so an unused value is emptied and not removed. Places 4 to
  // 9 are the address from city to country, 10 is the data box and 11 the date of birth.
  QStringList values{ to.FirstName,   to.Surname, to.TitleBefore, to.TitleAfter, to.City,    to.Street,
                      to.HouseNumber, to.Flat,    to.Postcode,    to.Country,    to.DataBox, to.BirthDate };
  // Clears places 4 to 9; the name before them and the data box after them stay.
  if (request.Type == way::kDataBox && !to.DataBox.isEmpty()) std::fill_n(values.begin() + 4, 6, QString());
  if (const QString obstacle = WhyNotThisWay(document, request.Type); !obstacle.isEmpty()) return { .Text = obstacle };
  // An e-mail carries its subject and text in places 10 and 11, instead of the data box and the
  // date of birth. The template is filled only now, when an address is known to exist.
  if (request.Type == way::kMail) std::tie(values[10], values[11]) = GetMailTextForDocument(document, personNumber);
  if (to.Name().isEmpty()) return { .Text = "Nenalezený adresát" };  // of a doctoral document: no such employee
  const bool posts = IsPostalWay(request.Type);
  if (posts && to.City.trimmed().isEmpty()) return { .Text = "Nenalezená poštovní adresa" };
  // Held until the function returns, thus over the test, the mark and the exchange. Otherwise two
  // users could both find the row unmarked and post the same letter twice.
  const HeldRow claim("DORUCOVANI", document.Id);
  if (!claim) return { .Text = "písemnost právě odesílá někdo jiný", .Held = true };
  const bool once = posts && !document.Repeats();
  // Reported as accepted without sending anything: the earlier attempt got through and only its
  // answer was lost.
  if (once && WasPosted(document)) return { .Accepted = true };
  // Has to be written before the request goes out. If the line breaks during the exchange, this
  // mark makes the next attempt ask the service first.
  if (once) UpdateDelivery(document.Id, "SPSLPV = :CODE", { { "CODE", GetTypVypraveni(request.Type) } });
  constexpr int kAdmission = 3, kNonAdmission = 4;
  // A document filed as a decision gets 3 when the admission is final and 4 otherwise; anything
  // else gets -1.
  const int kind = !request.AsDecision                                  ? -1
                   : IsAdmissionFinal(document.To.Ident, document.Type) ? kAdmission
                                                                        : kNonAdmission;
  // These twelve take places 12 to 23. A date that was not given becomes an empty text and still
  // keeps its place.
  values << mail << QString::number(std::max(GetDeliveryPageCount(document.Id), 1)) << personNumber
         << document.Link.Value << request.Date.toString("dd.MM.yyyy HH:mm:ss") << GetDocSpslByKind(kind, document.Type)
         << document.To.Ident << QString::number(request.Type) << AgendaLetter() + document.To.Ident
         << QString::number(document.Id) << document.DispatchIdent() << document.Link.Source;
  const SpslAnswer answer =
      SendSpslRequest({ .Kind = document.Repeats() ? SpslKind::NewDispatch : SpslKind::UpdateDispatch,
                        .PersonName = request.Contact.Name(),
                        .Params = values,
                        // A repetition that is there already: only the answer to the first attempt was lost.
                        .AcceptAlternative = document.Repeats(),
                        .EnvelopeKey = request.EnvelopeKey,
                        .EnvelopeItemKind = request.EnvelopeItemKind });
  const bool refused = !answer && !answer.LineFailed && answer.Status != "Error";  // else it may have been accepted
  // After a clear refusal the next attempt may send at once, also by another way. After a failed
  // line or the status Error the mark stays for WasPosted.
  if (once && refused) UpdateDelivery(document.Id, "SPSLPV = null");
  const bool immediate = answer && (request.Type == way::kInPerson || request.Type == way::kNoticeBoard);
  return { answer.Ok, answer.Status, answer.ErrorText,
           immediate ? RecordImmediateDelivery(document, request.Type) : QString() };
}

// An empty result means that the service gave no number for the repetition, whose row is then left
// untouched.
QString StoreSpslProfile(const OutgoingDocument& repeated, int originalId) {
  const SpslCase matter{ .Name = repeated.To.Name(), .Ident = repeated.To.Ident };
  // With its first repetition the service may give the document itself another number.
  if (repeated.RepeatIdent.endsWith("-v2", Qt::CaseInsensitive)) {
    // This number belongs to the row of the original, not to that of the repetition. An empty
    // answer keeps the number already there.
    const QString cj =
        ReadSpslDocumentProfile(matter, repeated.Link, { .Names = { "CisloJednaci" } }).section('~', 0, 0);
    if (!cj.isEmpty()) UpdateDelivery(originalId, "CJ = :CJ", { { "CJ", cj } });
  }
  // The answers come in the order of the names, parted by a tilde: 123~456 gives the reference
  // number 123 and the bar code 456. Splitting yields at least one part, so only the bar code can
  // be absent, and value(1) then gives an empty text.
  const QStringList profile = ReadSpslDocumentProfile(matter, { repeated.RepeatIdent, GetZdrojTyp(kSourcePersonFile) },
                                                      { .Names = { "CisloJednaci", "BarCode" } })
                                  .split('~');
  if (!profile[0].isEmpty())
    UpdateDelivery(repeated.Id, "CJ = :CJ, PID = :PID", { { "CJ", profile[0] }, { "PID", profile.value(1) } });
  return profile[0];
}
