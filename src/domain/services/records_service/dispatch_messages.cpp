/*
 * Builds the XML bodies that tell the records service about a dispatch: its creation or change,
 * its delivery or cancellation, legal force, and a note on the document. Each body is read from
 * the request's Params by position, so the order in which a caller lists the values is part of the
 * contract. For a new or changed dispatch a short-lived object unpacks the values once, and its
 * private methods build the parts of the v:Vypraveni block according to the dispatch type. The
 * remaining bodies take their values straight from Params. A date that cannot be read ends the
 * building with an Error.
 */
#include "domain/services/records_service/dispatch_messages.h"

#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "domain/documents/dispatch/contact_data.h"
#include "domain/services/records_service/message_values.h"
#include "domain/services/records_service/soap_exchange.h"
#include "platform/house.h"

using namespace soap;

namespace {

// The numbers are those of the table in dispatch_types.cpp. The automatic choice (-1) and the
// types that prefer the data box (7, 8, 9, 14, 17) have no name here and match none of the type
// lists below, so a dispatch with such a number would get no address. The concrete type has to be
// settled before the request is made.
enum DispatchType {
  kDataBox = 1,
  kOwnHands = 2,
  kWeb = 3,
  kInPerson = 4,
  kWithReceipt = 5,
  kCourier = 6,
  kNoticeBoard = 10,
  kNoReturn = 11,
  kTenDays = 12,
  kRegistered = 13,
  kMail = 15,
  kConversion = 16
};

// Throws with the text quoted when it is no valid time, so the body is not built at all rather
// than sent with a broken date.
QDateTime TimeOf(const QString& text) {
  const std::optional<QDateTime> time = ParseDateTime(text);
  if (!time || !time->isValid()) throw Error("'" + text + "' není platné datum a čas.");
  return *time;
}

// toInt gives 0 for blank or non-numeric text, and without a study or application number there is
// no file plan to look up, so the lines are left out.
Text FilePlanOf(const QString& documentType, const QString& ident) {
  return ident.toInt() == 0 ? Text() : FilePlanLines(FilePlanMark(documentType, ident));
}

// Keeps a reference to the request, which therefore has to outlive it; both callers use a
// temporary within one expression. Members are initialised in the order of their declaration, so
// request_ must stay before p_, and both before the members that read values through them.
class Dispatch {
 public:
  Dispatch(const SpslRequest& request, bool update);
  Text Created() const;
  Text Updated() const;

 private:
  // With 24 values FromEnd(0) is Params[23], the source word, and FromEnd(11) is Params[12], the
  // e-mail address. A value added at the end shifts all of these, and a shorter list would make
  // them read the wrong value or reach outside it.
  QString FromEnd(int back) const { return request_.Params[request_.Params.size() - 1 - back]; }
  bool Is(std::initializer_list<int> types) const { return std::count(types.begin(), types.end(), type_) > 0; }
  Text Address() const;
  Text Handling() const;
  Text PostalServices() const;
  Text ItemKind() const;
  Text Time() const;
  Text Consignment() const;
  Text FollowUps() const;

  const SpslRequest& request_;
  const QStringList& p_ = request_.Params;
  // The last of these eleven values is the data box or, for an e-mail, its subject. Address
  // therefore uses DataBox for kDataBox alone.
  const ContactData contact_{ p_[0], p_[1], p_[2], p_[3], p_[4], p_[5], p_[6], p_[7], p_[8], p_[9], p_[10] };
  const QString mailAddress_ = FromEnd(11), sheets_ = FromEnd(10), person_ = FromEnd(9), when_ = FromEnd(7);
  const QString serviceType_ = FromEnd(6), ident_ = FromEnd(5), subject_ = FromEnd(3), row_ = FromEnd(2);
  const int type_ = FromEnd(4).toInt();
  const SpslId document_{ FromEnd(8), FromEnd(0) };
  const SpslId dispatch_{ FromEnd(1), GetDeliverySpslSource(FromEnd(0), FromEnd(1), DispatchDefaultSource()) };
  const QString referent_ = SpslReferent(ident_);
  // Used for the file plan and for holding back. serviceType_ keeps the caller's spelling, which
  // is what the message itself states.
  QString documentType_ = serviceType_.toUpper();
  bool heldBack_ = false;  // a decision on an appeal waits in the service, and is not handed to the dispatch office
};

// The type from the delivery row has to be in place before heldBack_ is worked out: an update by
// data box whose row says ROZHOD is held back even if the service's type is another word. For a
// new dispatch, or a row number of 0, the service's type decides.
Dispatch::Dispatch(const SpslRequest& request, bool update) : request_(request) {
  if (update && row_.toInt() != 0)
    documentType_ = Value("select TYPSOUBORU from DORUCOVANI where ID = :ID", { { "ID", row_ } }).toString();
  heldBack_ = type_ == kDataBox && QStringList{ "ROZHOD", "ROZHO2", "VYZVOP" }.contains(documentType_);
}

// Only kWeb matches two of the parts: it gets an empty data box id and the postal address as well.
// A notice board dispatch gets the empty id alone.
Text Dispatch::Address() const {
  const bool postal =
      Is({ kOwnHands, kWeb, kInPerson, kWithReceipt, kCourier, kNoReturn, kTenDays, kRegistered, kConversion });
  return { When(Is({ kDataBox, kWeb, kNoticeBoard }),
                Block("v:AdresaDS", Leaf("v:IdDb", type_ == kDataBox ? contact_.DataBox : QString()))),
           When(postal, PostalAddressLines(contact_, subject_)),
           When(type_ == kMail,
                Block("v:AdresaElektronicka", { Leaf("v:Typ", "mail"), Leaf("v:Kontakt", mailAddress_) })) };
}

// Each type of the enum stands in exactly one of the two maps, so the lookup in the other gives
// blank text: a courier has the id "Kuryr" and no text. An own hands dispatch with an envelope key
// bypasses both maps.
Text Dispatch::Handling() const {
  static const QMap<int, QString> codes = { { kDataBox, "DatovaSchranka" }, { kOwnHands, "Posta" },
                                            { kWithReceipt, "Posta" },      { kNoReturn, "Posta" },
                                            { kTenDays, "Posta" },          { kRegistered, "Posta" },
                                            { kInPerson, "Osobne" },        { kCourier, "Kuryr" },
                                            { kMail, "EPodatelnaMail" } };
  static const QMap<int, QString> texts = { { kWeb, "pomocí informačního systému" },
                                            { kNoticeBoard, "na úřední desku" },
                                            { kConversion, "PostaKonverze" } };
  if (type_ == kOwnHands && !request_.EnvelopeKey.isEmpty()) return Leaf("v:ZpusobManipulaceText", "Hromadna obalka");
  return { Filled("v:ZpusobManipulaceId", codes.value(type_)), Filled("v:ZpusobManipulaceText", texts.value(type_)) };
}

// A type outside the map, such as kDataBox, still yields one v:PostovniSluzbaId without a value,
// because the default is a list with one blank entry and not an empty list. For a conversion the
// country decides: "203" gets three services, any other country just the receipt.
Text Dispatch::PostalServices() const {
  const QString ownHands = "DoVlastnichRukouVyhradne", noReturn = "NevracetVlozitDoSchranky";
  const QString tenDays = "ZkraceniOdberniLhuty10Dni", receipt = "Dodejka";
  const QMap<int, QStringList> services = {
    { kOwnHands, { ownHands } },
    { kCourier, { ownHands } },
    { kWithReceipt, { receipt } },
    { kNoReturn, { ownHands, noReturn } },
    { kTenDays, { ownHands, noReturn, tenDays } },
    { kRegistered, { "DoporucenaZasilka" } },
    { kConversion, contact_.Country == "203" ? QStringList{ ownHands, tenDays, noReturn } : QStringList{ receipt } },
  };
  Text lines;
  for (const QString& service : services.value(type_, { QString() })) lines += Leaf("v:PostovniSluzbaId", service);
  return Block("v:PostovniSluzby", lines);
}

Text Dispatch::ItemKind() const {
  if (Is({ kDataBox, kMail })) return Leaf("v:DruhZasilkyId", {});
  if (type_ == kOwnHands) return Filled("v:DruhZasilkyText", request_.EnvelopeItemKind);
  return When(type_ == kWeb, Leaf("v:DruhZasilkyText", "Tevor"));
}

// For the types not named here the time stays null, and a null QDateTime formats as blank text, so
// both elements are sent empty. The clock is read once, which keeps date and time consistent
// around midnight.
Text Dispatch::Time() const {
  QDateTime time;
  if (Is({ kWeb, kInPerson, kNoticeBoard })) time = Clock();
  if (type_ == kWithReceipt && !when_.isEmpty()) time = TimeOf(when_);
  return { Leaf("v:DatumVypraveni", time.toString("yyyy-MM-dd")), Leaf("v:CasVypraveni", time.toString("HH:mm:ss")) };
}

// Shared by the new and the updated dispatch, so a change here alters both messages. The state
// "nevypraveno" goes with the types that the post or a courier has yet to carry, and with a data
// box dispatch that is held back.
Text Dispatch::Consignment() const {
  const bool waits =
      heldBack_ || Is({ kOwnHands, kWithReceipt, kCourier, kNoReturn, kTenDays, kRegistered, kConversion });
  return Block(
      "v:Vypraveni",
      { Identifier(dispatch_), Block("v:Adresat", { SubjectLines(contact_, subject_), Block("v:Adresa", Address()) }),
        Block("v:ZasilkaInfo", { Handling(), PostalServices(), When(waits, Leaf("v:StavZasilky", "nevypraveno")),
                                 ItemKind(), Time(), Leaf("v:Vaha", "0.05") }) });
}

// The held back case has to be tested first: it is a data box dispatch too, and would otherwise
// match the second test and be handed over.
Text Dispatch::FollowUps() const {
  if (heldBack_ || type_ == kConversion)
    return Event("DokumentVraceni", { Identified("v:DokumentId", document_), Authorisation(referent_) }, 2);
  return When(Is({ kDataBox, kMail }),
              Event("VypraveniPredatVypravne", { Identified("v:Vypraveni", dispatch_), Authorisation(referent_) }, 2));
}

// The founding event comes before the follow-up, which may refer to the new dispatch by the same
// dispatch_ identifier.
Text Dispatch::Created() const {
  const Text content =
      Block("v:DokumentZaevidovaniVypraveni", { Identified("v:IdDokument", document_), Consignment() });
  return Events({ Event("VypraveniZalozeni", { content, Authorisation(referent_) }), FollowUps() });
}

// An e-mail's subject and text, values 10 and 11, travel in the supplementary data, while its
// address is part of the consignment.
Text Dispatch::Updated() const {
  const bool mail = type_ == kMail;
  const Text details{ Leaf("v:idOrg", ResolveIdOrg(FacultyIdOrg(), ident_)), When(mail, Leaf("v:TypSubjektuVQ", "O")),
                      Leaf("v:nomvarNumber", person_),
                      When(mail, { Leaf("v:emailSubject", p_[10]), Leaf("v:emailBody", p_[11]) }) };
  const Text content =
      Block("v:DokumentUpravaVypraveni",
            { Leaf("v:TypDokumentu", serviceType_), FilePlanOf(documentType_, ident_), Leaf("v:PocetListu", sheets_),
              Leaf("v:PocetPriloh", "0"), Identified("v:IdDokument", document_), Block("v:DoplnujiciData", details),
              Consignment(), Leaf("v:VlastniKdo", referent_), Leaf("v:StavDokumentu", "nevyřízen") });
  return Events({ Event("VypraveniUprava", { content, Authorisation(referent_) }), FollowUps() });
}

Text DeliveryState(const QString& state, const QString& date, const QString& time) {
  return { Leaf("v:StavZasilky", state), Leaf("v:DatumDoruceni", date), Leaf("v:CasDoruceni", time) };
}

}  // namespace

Text NewDispatchBody(const SpslRequest& request) { return Dispatch(request, false).Created(); }
Text DispatchUpdateBody(const SpslRequest& request) { return Dispatch(request, true).Updated(); }

// Unless value 5 is "1" the body is empty. RecordSpslDelivery passes a fixed "1" there.
Text DeliveryBody(const SpslRequest& request) {
  const QStringList& p = request.Params;
  if (p[5] != "1") return {};
  const Text dispatch =
      Block("v:Vypraveni", { Identifier({ p[7], GetDeliverySpslSource(p[1], p[0], DispatchDefaultSource()) }),
                             Block("v:ZasilkaInfo", DeliveryState(p[2], p[3], p[4])) });
  return Events(Event("VypraveniDoruceno",
                      { Block("v:DokumentDoruceniVypraveni", { Identified("v:IdDokument", { p[0], p[1] }), dispatch }),
                        Authorisation(SpslReferent(p[6])) }));
}

// Values 5 and 6 are the filing record with its source first, the reverse of the usual identifier
// and source. The dispatch's own source, value 4, stands where the other messages pass
// DispatchDefaultSource().
Text DispatchCancellationBody(const SpslRequest& request) {
  const QStringList& p = request.Params;
  const Text content = Block("v:DokumentZruseniVypraveni",
                             { Identified("v:IdDokument", { p[0], p[1] }),
                               Identified("v:Vypraveni", { p[3], GetDeliverySpslSource(p[5], p[6], p[4]) }) });
  return Events(Event("VypraveniZruseni", { content, Authorisation(SpslReferent(p[2])) }));
}

Text LegalForceBody(const SpslRequest& request) {
  const QStringList& p = request.Params;
  // A source given as the ninth value outranks the one derived from the kind in value 6. The size
  // is tested first because a list of eight has no p[8] to read.
  const QString source = p.size() == 9 && !p[8].isEmpty() ? p[8] : SourceOfKind(p[6]);
  const Text details{ Leaf("v:DatumPM", TimeOf(p[1]).toString("yyyy-MM-dd HH:mm:ss.zzz")),
                      Leaf("v:idOrg", ResolveIdOrg(p[3], p[7])) };
  const Text content =
      Block("v:DokumentUpravaVypraveni", { Leaf("v:TypDokumentu", GetDocSpsl(p[4])), FilePlanOf(p[4], p[7]),
                                           Identified("v:IdDokument", { p[5], source }),
                                           Block("v:DoplnujiciData", Block("v:ParametryZdroje", details)) });
  return Events(Event("VypraveniUprava", { content, Authorisation(SpslReferent(p[7])) }));
}

Text DocumentNoteBody(const SpslRequest& request) {
  const QStringList& p = request.Params;
  const SpslId document{ p[0], p[1] };
  // The list is passed on whole: its first three values are the identifier, the source and the
  // study or application, in the order that a profile request takes them.
  const SpslAnswer asked =
      SendSpslRequest({ .Kind = SpslKind::DocumentProfile, .PersonName = request.PersonName, .Params = p });
  const XmlElement* profile =
      asked ? FindSoapElement(asked, { "ProfilDokumentuZadostResponse", "ProfilDokumentu" }) : nullptr;
  const Text known{ Leaf("v:Nazev", ChildText(profile, "Nazev")),
                    Leaf("v:DatumCasVytvoreni", ChildText(profile, "DatumCasVytvoreni")) };
  const Text authorisation = Authorisation(SpslReferent(p[2]));
  // Without a preceding dispatch only the document's profile is updated. With "1" the dispatch is
  // reported as returned, with the current time and the note from value 3.
  if (p[4] != "1") {
    return Events(
        Event("DokumentUprava", { Block("v:ProfilDokumentuUprava", { Identifier(document), known }), authorisation }));
  }
  const QDateTime now = Clock();
  const Text returned{ DeliveryState("vraceno-jiny-duvod-storno", now.toString("yyyy-MM-dd"), now.toString("HH:mm:ss")),
                       Leaf("v:Poznamka", p[3]) };
  const Text content =
      Block("v:DokumentUpravaVypraveni",
            { Identified("v:IdDokument", document), Block("v:Vypraveni", Block("v:ZasilkaInfo", returned)), known });
  return Events(Event("VypraveniUprava", { content, authorisation }));
}
