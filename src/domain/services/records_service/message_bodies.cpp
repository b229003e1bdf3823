/*
 * Turns the flat list of text values in a request into the XML body of its message. DescribeKind
 * picks a table row by kind, and the row names the function that builds the body, either one from
 * here or one of the dispatch messages. The builders read values by position, so the least number
 * of values in a row must cover each position its builder reads without a check of its own. Acting
 * persons, organisations and times that the request lacks are looked up on the way, which can mean
 * database queries. AssignedList and SubjectType may return an empty Text instead of a message.
 */
#include "domain/services/records_service/message_bodies.h"

#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/services/records_service/dispatch_messages.h"
#include "domain/services/records_service/endpoints.h"
#include "domain/services/records_service/message_values.h"

using namespace soap;

namespace {

using Values = QStringList;

// An identifier takes two neighbouring values, the id and then its source: IdAt(p, 2) reads p[2]
// and p[3].
SpslId IdAt(const Values& p, int first) { return { p[first], p[first + 1] }; }
QString Now() { return GetSpslLoginValue({ .Kind = SpslLogin::TimeStamp }); }
// An actor given by the caller wins and gets a unit if it is a plain number; the referent of the
// record is looked up only without one.
QString GivenOrReferent(const QString& actor, const QString& ident) {
  return actor.isEmpty() ? SpslReferent(ident) : ResolveProvedlKdo(actor);
}
Text OneEvent(const char* name, const Text& content, const QString& actor) {
  return Events(Event(name, { content, Authorisation(actor) }));
}
Text SourceParameters(const Text& inside) { return Block("v:DoplnujiciData", Block("v:ParametryZdroje", inside)); }

// ---- lists and requests

struct AssignedQuery {
  // Size stays text because it goes into the message as it came; Page counts from 1.
  QString Size = {}, Actor = {};
  int Page = 1;
  bool AnyHolder = false, UnsentOnly = false;
  QString IdOrg = {}, DocumentTypes = {}, SubjectTypes = {};
  QString Person = {}, Study = {}, Application = {};
};

Text AssignedDocuments(const AssignedQuery& query) {
  // The service wants the offset of the first record, counted from 0: page 3 with a size of 50
  // gives 100. Page 0, which is also what a page that is no number becomes, would give -50 and is
  // raised to 0.
  const int first = std::max(0, (query.Page - 1) * query.Size.toInt());
  return Request(
      "PrideleneSeznamRequest",
      { Leaf("v:Drzeni", query.AnyHolder ? "vse" : "essl"), Leaf("v:odZaznamu", QString::number(first)),
        Leaf("v:pocetZaznamu", query.Size),
        SourceParameters({ When(query.UnsentOnly, { Leaf("v:smer", "odchozi"), Leaf("v:stav", "nevypraveno") }),
                           Leaf("v:idOrg", query.IdOrg), Leaf("v:TypDokumentu", query.DocumentTypes),
                           Leaf("v:nomvarNumber", query.Person), Leaf("v:idStudia", query.Study),
                           Leaf("v:uchazecIdent", query.Application), Leaf("v:TypSubjektuVQ", query.SubjectTypes) }),
        Authorisation(query.Actor.isEmpty() ? SpslUser() : ResolveProvedlKdo(query.Actor)) });
}

// Outside the work on applications only the agendas P and S narrow the list by type; the others
// send an empty filter.
QString AssignedDocumentTypes() {
  if (!WorksOnApplications()) return IsOneOf(AgendaLetter(), "PS") ? "SZISP,SZPS,SZUPVS" : "";
  return "PR-ZADOST,PR-OSTATNI,TEVOR-PRIHLASKA,TEVORODVOLANI,UPZ_ODVOLANI,OPR_ODVOLANI";
}

Text AssignedList(const Values& p) {
  if (RunningProgram == 'O') return {};  // appeals have no filing office of their own
  return AssignedDocuments({ .Size = p[0],
                             .Actor = p[1],
                             .Page = p[3].toInt(),
                             .IdOrg = ResolveIdOrg(p[2]),
                             .DocumentTypes = AssignedDocumentTypes(),
                             .SubjectTypes = "C,O" });
}

// Naming a person, study or application widens the search to documents of any holder; with none of
// the three it stays with "essl". There is no page among the values, so the list starts at record
// 0. The organisation is derived from the application or the study, depending on what the program
// works on.
Text AssignedImport(const Values& p) {
  return AssignedDocuments({ .Size = p[0],
                             .Actor = p[1],
                             .AnyHolder = !(p[3] + p[4] + p[5]).isEmpty(),
                             .UnsentOnly = true,
                             .IdOrg = ResolveIdOrg({}, WorksOnApplications() ? p[5] : p[4]),
                             .Person = p[3],
                             .Study = p[4],
                             .Application = p[5] });
}

Text DocumentProfile(const Values& p) {
  return Request("ProfilDokumentuZadostRequest",
                 { Identified("v:IdDokument", IdAt(p, 0)), Authorisation(SpslReferent(p[2])) });
}

// The source comes before the id in these values, the reverse of what IdAt reads, so the pair is
// swapped by hand. The actor is fixed, whoever is logged in.
Text FileProfile(const Values& p) {
  return Request("ProfilSpisuZadostRequest", { Identified("v:IdSpisu", { p[1], p[0] }), Authorisation("automat") });
}

Text StoredFile(const Values& p) {
  return Request("SouborZadostRequest", { Identified("v:Soubor", IdAt(p, 0)), Authorisation(SpslUser()) });
}

Text Forwarding(const Values& p) {
  return Request("DokumentPostoupeniZadostRequest",
                 { Identified("v:IdDokument", IdAt(p, 0)), Authorisation(SpslUser()) });
}

Text UserList(const Values& p) {
  // Both an empty text and "0" mean that a value was not given. So "12" and "7" ask for
  // "users_12_7", "12" and "0" for "users_12", and "0" and "0" for plain "users".
  const auto given = [](const QString& value) { return !value.isEmpty() && value != "0"; };
  const QString code = given(p[1]) ? "users_" + p[0] + '_' + p[1] : given(p[0]) ? "users_" + p[0] : "users";
  return Request("CiselnikZadostRequest ", { Leaf("v:Kod", code), Authorisation(SpslUser()) });  // two blanks follow
}

// ---- events of documents

// Taking a document out says "Vlozen" as well.
Text FilingEvent(const char* name, const std::pair<SpslId, SpslId>& fileAndDocument, const QString& actor) {
  // The pair holds the file first and the document second; both are of the same type, so swapped
  // arguments would still compile.
  const Text document =
      Block("v:DokumentIdVlozeny", { Identified("v:IdDokument", fileAndDocument.second), FirstInFile() });
  return Events(
      Event(name, { Block("v:SpisId", { Identifier(fileAndDocument.first), Block("v:DoplnujiciData") }),
                    Block("v:DokumentyVlozene", document), Authorisation(actor), Block("v:DoplnujiciData") }));
}

// The document's source comes from the kind number in p[0], while the file is always looked up
// under the source of person files. The referent of the record in p[4] signs.
Text DocumentIntoFile(const Values& p) {
  return FilingEvent("DokumentVlozeniDoSpisu",
                     { { p[3], GetZdrojTyp(kSourcePersonFile) }, { p[1], SourceOfKind(p[0]) } }, SpslReferent(p[4]));
}

// Here the values name the file first (p[0], p[1]) and then the document (p[2], p[3]).
Text DocumentOutOfFile(const Values& p) {
  return FilingEvent("DokumentVyjmutiZeSpisu", { IdAt(p, 0), IdAt(p, 2) }, SpslUser());
}

Text Settlement(const Values& p) {
  // "NULL" and "STORNO", in upper or lower case, take a settlement back: the manner becomes
  // "storno" and the date goes out empty. Any other value is sent as the manner itself, with the
  // present time.
  const bool cancelled = p[2].toUpper() == "NULL" || p[2].toUpper() == "STORNO";
  return OneEvent("DokumentVyrizeni",
                  { Identified("v:IdDokument", IdAt(p, 0)),
                    Block("v:Vyrizeni", { Filled("v:ZpusobVyrizeni", cancelled ? "storno" : p[2]),
                                          Leaf("v:DatumCasVyrizeni", cancelled ? "" : Now()) }) },
                  SpslReferent(p[3]));
}

Text Processor(const Values& p) {
  // The pair "\r\n" has to go first, so that it becomes one blank; replacing '\r' first would
  // leave its '\n' behind.
  const QString reason = QString(p[4]).replace("\r\n", " ").replace('\r', ' ');
  // The organisation is left out when the new processor is "-1". If no reason adds a line either,
  // the whole block of source parameters is dropped below.
  const Text details{ When(p[3] != "-1", Leaf("v:idOrg", ResolveIdOrg(p[2]))), Filled("v:DuvodOdmitnuti", reason) };
  return OneEvent("DokumentZmenaZpracovatele",
                  { Block("v:DokumentPredani", { Identified("v:IdDokument", IdAt(p, 0)),
                                                 When(!details.Lines.isEmpty(), SourceParameters(details)) }),
                    Block("v:Prebirajici", Leaf("v:novyZpracovatel", p[3])) },
                  SpslUser());
}

Text CancelDocument(const Values& p) {
  return OneEvent("DokumentZruseni", Identified("v:DokumentZruseni", IdAt(p, 0)), SpslReferent(p[2]));
}

Text ReturnDocument(const Values& p) {
  // Two values mean that the acting user returns the document; seven or more carry the ident of
  // the referent in p[6]. Three to six fit neither form, and the table can only state the minimum
  // of two, so they are refused here.
  if (p.size() > 2 && p.size() < 7) throw Error(kTooFewValues);
  return OneEvent("DokumentVraceni", Identified("v:DokumentId", IdAt(p, 0)),
                  p.size() == 2 ? SpslUser() : SpslReferent(p[6]));
}

// Shared by the changes of type and of subject type: document in p[0] and p[1], actor in p[3].
// p[2] means something different to each caller and is not read here, which is why the referent is
// asked for without an ident.
Text ProfileChange(const Values& p, const Text& change) {
  return OneEvent("DokumentUprava", Block("v:ProfilDokumentuUprava", { Identifier(IdAt(p, 0)), change }),
                  GivenOrReferent(p[3], {}));
}

Text DocumentType(const Values& p) { return ProfileChange(p, Leaf("v:TypDokumentu", p[2])); }

Text SubjectType(const Values& p) {
  // Without an active records service for the faculty there is no message. Outside the work on
  // studies the subject type is fixed as "H"; otherwise it follows from the kind of the study in
  // p[2], and a study that is not found gives an empty Text.
  if (!IsSpslActive(CurrentFaculty, true)) return {};
  if (!WorksOnStudies()) return ProfileChange(p, Leaf("v:TypSubjektuVQ", "H"));
  QueryRows study = Rows("select SDRUH from STUD where SIDENT = :ID", { { "ID", p[2] } });
  return study.Empty() ? Text() : ProfileChange(p, Leaf("v:TypSubjektuVQ", StudentSubjectType(study["SDRUH"].Text())));
}

// ---- events of files

Text CancelFile(const Values& p) {
  return OneEvent("SpisZruseni", Identified("v:SpisId", IdAt(p, 0)), GivenOrReferent(p[3], p[2]));
}

Text OpenFile(const Values& p) {
  // The fifth value is optional: value(4) gives an empty text for a list of four, where p[4] would
  // be out of range. Without it the referent is asked for, and "U" in p[3] makes that search go to
  // the applications even if the program works on something else.
  const QString actor = !p.value(4).isEmpty() ? ResolveProvedlKdo(p[4])
                                              : GetSpslLoginValue({ .Kind = ResolveActorKind(SpslLogin::Referent),
                                                                    .Ident = p[2].toInt(),
                                                                    .Application = p[3] == "U",
                                                                    .Full = true });
  return OneEvent("SpisOtevreni", Identified("v:SpisId", IdAt(p, 0)), actor);
}

Text CloseFile(const Values& p) {
  return OneEvent("SpisUzavreni", { Identified("v:SpisId", IdAt(p, 0)), Leaf("v:DatumCasUzavreni", Now()) },
                  GivenOrReferent(p[3], p[2]));
}

// ---- the students' interface

Text StudyOfTypedFile(const Values& p) {
  // The study goes along to ResolveIdOrg, so an organisation of its institute replaces the one in
  // p[0].
  return { Leaf("idOrg", ResolveIdOrg(p[0], p[2])), Leaf("nomvarNumber", p[1]), Leaf("idStudia", p[2]) };
}

// A processor given in p[3] is passed on as it stands. The one looked up is asked for without
// Full, so no unit is attached, unlike in the events above.
Text ProcessorOfTypedFile(const Values& p) {
  if (!p[3].isEmpty()) return Leaf("zpracovatel", p[3]);
  return Leaf("zpracovatel",
              GetSpslLoginValue({ .Kind = ResolveActorKind(SpslLogin::Referent), .Ident = p[2].toInt() }));
}

Text GetTypedFile(const Values& p) {
  Text applications;
  // The values from the sixth on are applications, as many as there are; with just five, mid(5) is
  // empty and so is the block.
  for (const QString& application : p.mid(5)) applications += Filled("uchazecIdent", application);
  return Block("tns:getTypovySpisStudent", { StudyOfTypedFile(p), Block("uchazecIdent", applications),
                                             ProcessorOfTypedFile(p), Leaf("sablonaTS", p[4]) });
}

Text DeleteTypedFile(const Values& p) {
  return Block("tns:deleteTypovySpisStudent", { StudyOfTypedFile(p), ProcessorOfTypedFile(p) });
}

Text CloseTypedFile(const Values& p) {
  return Block("tns:closeTypovySpisStudent", { StudyOfTypedFile(p), ProcessorOfTypedFile(p) });
}

// Unlike its neighbours this one does not look for a referent: p[3] is sent even when it is empty.
Text OpenTypedFile(const Values& p) {
  return Block("tns:openTypovySpisStudent", { StudyOfTypedFile(p), Leaf("zpracovatel", p[3]) });
}

Text TypedFileOwner(const Values& p) {
  return Block("tns:setZpracTypovySpisStudent",
               { Leaf("idOrg", {}), Leaf("nomvarNumber", p[0]), Leaf("idStudia", p[1]),
                 Leaf("zpracovatelPuvodni", p[2]), Leaf("zpracovatelNovy", p[3]), Leaf("sablonaTS", p[4]) });
}

Text FindDataBox(const Values& p) {
  // A box is sought by its id in p[1] or, without one, by first name, surname and birth date in
  // p[2] to p[4]. The second way needs five values, more than the two that the table demands.
  if (p[1].isEmpty() && p.size() < 5) throw Error(kTooFewValues);
  const Text owner = p[1].isEmpty() ? Text{ Leaf("pnFirstName", p[2]), Leaf("pnLastName", p[3]), Leaf("biDate", p[4]) }
                                    : Leaf("dbID", p[1]);
  return Block("tns:findDataBox", Block("dbOwnerInfo", { Leaf("dbType", p[0]), owner }));
}

// Makes a builder that needs only the values fit the Body pointer, which takes the whole request.
// The builder is a template argument, so each use is a plain function and can stand in the table.
template <Text (*Body)(const Values&)>
Text Of(const SpslRequest& request) {
  return Body(request.Params);
}

}  // namespace

const MessageKind& DescribeKind(SpslKind kind) {
  // The kind is the index, so the rows must keep the order of SpslKind and a new kind needs its
  // row at the same place; a shifted row would silently build another message. The name in a row
  // may differ from the element that is sent: "ProfilSpisuZadostRequest" builds a
  // ProfilDokumentuZadostRequest.
  static const MessageKind kinds[] = {
    { "PrideleneSeznamRequest", 4, Of<AssignedList> },
    { "ProfilSpisuZadostRequest", 3, Of<DocumentProfile> },
    { "DokumentVlozeniDoSpisu", 5, Of<DocumentIntoFile> },
    { "SouborZadostRequest", 2, Of<StoredFile> },
    { "PostoupeniZadostRequest", 2, Of<Forwarding> },
    { "CiselnikZadostRequest", 2, Of<UserList> },
    { "DokumentVyrizeni", 4, Of<Settlement> },
    { "ZmenaZpracovatele", 5, Of<Processor> },
    { "ZruseniSpisu", 4, Of<CancelFile> },
    { "ZruseniPrilohy", 3, Of<CancelDocument> },
    { "DokumentVraceni", 2, Of<ReturnDocument> },
    { "DokumentUpravaVypraveni", kDispatchValues, DispatchUpdateBody },
    { "DokumentUpravaPoznamky", 5, DocumentNoteBody },
    { "GetTypovySpisStudent", 5, Of<GetTypedFile>, Prefixes::Student },
    { "DeleteTypovySpisStudent", 4, Of<DeleteTypedFile>, Prefixes::Student },
    { "CloseTypovySpisStudent", 4, Of<CloseTypedFile>, Prefixes::Student },
    { "NastaveniDatumu", 8, DeliveryBody },
    { "DokumentVyjmutiZeSpisu", 4, Of<DocumentOutOfFile> },
    { "FindDataBox", 2, Of<FindDataBox>, Prefixes::DataBox },
    { "DatumPM", 8, LegalForceBody },
    { "OtevriSpisStudenta", 4, Of<OpenTypedFile>, Prefixes::Student },
    { "OtevriSpisUchazece", 4, Of<OpenFile> },
    { "DokumentZaevidovaniVypraveni", kDispatchValues, NewDispatchBody },
    { "PrideleneSeznamImport", 6, Of<AssignedImport> },
    { "SpisUzavreniUchazec", 4, Of<CloseFile> },
    { "ZmenaTypuDokumentu", 4, Of<DocumentType> },
    { "VypraveniZruseni", 7, DispatchCancellationBody },
    { "ZmenaTypuOsoby", 4, Of<SubjectType> },
    { "ProfilSpisuNewRequest", 2, Of<FileProfile> },
    { "ZmenaVlastnikaTS", 5, Of<TypedFileOwner>, Prefixes::Student },
  };
  return kinds[int(kind)];
}
