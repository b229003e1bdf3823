/*
 * Builds the body of the message that creates a document, in one of two forms.
 * DocumentCreationBody chooses: the central form puts CentralProfile beside an authorisation, the
 * faculty's form holds FacultyProfile alone. Both draw on a NewDocumentProfile, though largely on
 * different fields of it, and fill gaps from settings, tables and fixed defaults. DocumentActor
 * decides in whose name a document is handled, for the authorisation here as well as for the code
 * that creates and attaches.
 */
#include "domain/services/records_service/document_profile.h"

#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/text/text_character_filter.h"
#include "common/text/text_functions.h"
#include "domain/documents/dispatch/contact_data.h"
#include "domain/services/records_service/document_operations.h"
#include "domain/services/records_service/endpoints.h"
#include "domain/services/records_service/message_values.h"

using namespace soap;

// A further code here has effects beyond the actor of a new document: AttachFileToSpslDocument
// replaces the caller's actor for it, and Registration::Settle leaves such a document unsettled.
bool IsCallForFee(const QString& documentType) {
  return QStringList{ "VYZVP1", "VYZVP2" }.contains(documentType, Qt::CaseInsensitive);
}

QString DocumentActor(const QString& documentType, const QString& ident, bool full) {
  // PRIHL keeps the referent without asking ResolveActorKind. The test for calls for fees comes
  // last, so it overrides what was chosen before. An ident that is empty or not a number is passed
  // on as 0.
  SpslLogin kind = documentType.toUpper() == "PRIHL" ? SpslLogin::Referent : ResolveActorKind(SpslLogin::Referent);
  if (IsCallForFee(documentType)) kind = SpslLogin::FeeReferent;
  return GetSpslLoginValue({ .Kind = kind, .Ident = ident.toInt(), .Full = full });
}

// A dispatch without a way yet: the service keeps the addressee with it.
static Text PreparedDispatch(const NewDocumentProfile& profile, const QString& subject) {
  const ContactData contact = GetContactData(AgendaLetter(), profile.Ident, profile.DocumentType);
  // The dispatch takes the value of the document's own identifier, with a source that
  // GetDeliverySpslSource supplies.
  const QString source = GetDeliverySpslSource({}, profile.Id.Value, DispatchDefaultSource());
  return Block(
      "v:Vypraveni",
      { Identifier({ profile.Id.Value, source }),
        Block("v:Adresat", { SubjectLines(contact, subject), Block("v:Adresa", PostalAddressLines(contact, subject)) }),
        Block("v:ZasilkaInfo",
              { Leaf("v:ZpusobManipulaceId", {}), Block("v:PostovniSluzby", Leaf("v:PostovniSluzbaId", {})),
                Leaf("v:DatumVypraveni", {}), Leaf("v:CasVypraveni", {}) }) });
}

Text CentralProfile(const NewDocumentProfile& profile) {
  // Without an Ident there is no addressee: subject stays empty, the dispatch is left out, and
  // ResolveIdOrg gets no subject.
  const QString subject = profile.Ident.isEmpty() ? QString() : AgendaLetter() + profile.Ident;
  const QVariant attachmentType =
      Value("select DOCSPSL from TYPYPRILOH where upper(KOD) = :CODE", { { "CODE", profile.DocumentType.toUpper() } });
  // The mark from FilePlanMark goes first. "D/II/3" fills in only for programs that work on
  // applications; elsewhere the mark may stay empty.
  const QString mark =
      DefaultIfEmpty(FilePlanMark(profile.DocumentType, profile.Ident), WorksOnApplications() ? "D/II/3" : "");
  return { profile.Id.Value.isEmpty() ? Block("v:Identifikator") : Identifier(profile.Id),
           Filled("v:Nazev", FilterChars(profile.Title, 2, false)),
           When(profile.FileMark.has_value(), Leaf("v:SpisovaZnacka", profile.FileMark.value_or(""))),
           Leaf("v:DatumCasVytvoreni", profile.CreatedAt),
           Leaf("v:TypDokumentu", DefaultIfEmpty(attachmentType.toString(), profile.ServiceType)),
           FilePlanLines(mark),
           Leaf("v:PocetListu", "0"),
           Leaf("v:PocetPriloh", "0"),
           Leaf("v:DruhPriloh", "elektronické"),
           Leaf("v:PocetListuPriloh", "0"),
           When(profile.Incoming, Leaf("v:Doruceni", {})),
           Block("v:DoplnujiciData", { Leaf("v:idOrg", ResolveIdOrg(profile.IdOrg, subject, profile.SpecialInstitute)),
                                       Leaf("v:nomvarNumber", profile.PersonNumber),
                                       When(IsSpslActiveStudent(), Leaf("v:idStudia", profile.Ident)),
                                       Leaf("v:TypSubjektuVQ", profile.SubjectType) }),
           subject.isEmpty() ? Text() : PreparedDispatch(profile, subject),
           Leaf("v:VlastniKdo", ResolveProvedlKdo(profile.Owner)),
           Leaf("v:StavDokumentu", "nevyřízen") };
}

SpslId FacultyIdentifier(const QString& kind, const QString& value) {
  return { value, GetSpslEndpoint().IdPrefix + kind };
}

SpslId FacultyUnit(const QString& studyType) {
  return FacultyIdentifier(
      "SSUIDNO",
      GetSpslMetadataValue({ .Item = "SSUIDNO", .Kind = studyType, .Default = GetIdentPrefixCode("SSUIDNO") }));
}

Text FacultyProfile(const NewDocumentProfile& profile) {
  // Without a responsible person the default "1" from GetIdentPrefixCode stands in, both as an
  // identifier of the record and as ZodpOsobaId. The unit is likewise used twice, as an identifier
  // and as the addressee.
  const QString person = DefaultIfEmpty(profile.ResponsiblePerson, GetIdentPrefixCode("OSB_ID"));
  const SpslId unit = FacultyUnit(profile.StudyType);
  const auto party = [](const char* tag, const char* type, const Text& address) {
    return Block(tag, { Block("v:Subjekt", Leaf("v:TypSubjektu", type)),
                        Block("v:Adresa", Block("v:AdresaPostovni", address)) });
  };
  // These values are fixed: the document is declared as "Přihláška" whatever DocumentType and
  // Title the profile holds.
  const Text details{
    Block("v:ZpusobDoruceni", { Leaf("v:ZpusobDoruceniId", "-1"), Leaf("v:ZpusobDoruceniText", "Elektronická pošta") }),
    Block("v:TypDokumentu", { Leaf("v:TypDokumentuId", "5"), Leaf("v:TypDokumentuText", "Přihláška") }),
    Leaf("v:GenerujCJ", "A"),
    Block("v:Vyrizeni", { Block("v:Vyrizeno", Leaf("v:ZpusobVyrId", "3")), Leaf("v:ZodpOsobaId", person) })
  };
  return { Identifier(FacultyIdentifier("OSB_ID", person)),
           Identifier(unit),
           Leaf("v:DatumCasVytvoreni", profile.CreatedAt),
           Block("v:DoplnujiciData", Block("v:DoplnujiciDataSPSL", details)),
           Block("v:Doruceni", { party("v:Odesilatel", "Fyzicka", {}), party("v:Adresat", "Neurceno", Identifier(unit)),
                                 Block("v:ZasilkaInfo") }),
           Line("<v:OdkazyNaSoubory/>"),
           RetentionLines(profile.StudyType, profile.LifelongLearning) };
}

Text RetentionLines(const QString& studyType, bool lifelongLearning) {
  Text lines;
  // Each name is both the element and the key of the default, so changing one here changes the
  // other as well.
  for (const char* item : { "SpisovyZnak", "SkartacniZnak", "SkartacniLhuta" }) {
    lines += Leaf(QString("v:") + item,
                  GetSpslRetentionDefault({ .Item = item, .Kind = studyType, .LifelongLearning = lifelongLearning }));
  }
  return lines;
}

Text DocumentCreationBody(const NewDocumentProfile& profile) {
  if (!IsSpslActive(CurrentFaculty, true)) return Block("ess:vlozDokument", Block("Dokument", FacultyProfile(profile)));
  // The authorisation takes the login with full = true, while ProfileOf reads Owner with full =
  // false and CentralProfile resolves it.
  return Request("DokumentZalozeniRequest",
                 { Block("v:ProfilDokumentu", CentralProfile(profile)),
                   Authorisation(DocumentActor(profile.DocumentType, profile.Ident, true)) });
}
