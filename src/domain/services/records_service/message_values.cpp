/*
 * Works out what message bodies need beyond the values of the request: the actor, the
 * organisation, the source, the file-plan mark and the blocks for persons and addresses. Most
 * answers depend on global state, namely the current faculty, the running program and the
 * settings, so the same arguments can give different results elsewhere. The lookups go from the
 * most specific source to a fallback, and an empty result means that the next one counts.
 */
#include "domain/services/records_service/message_values.h"

#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/dispatch/contact_data.h"
#include "domain/services/records_service/endpoints.h"
#include "shell/organisation_settings.h"

using namespace soap;

QString SpslUser() { return GetSpslLoginValue({ .Kind = SpslLogin::ActingUser, .Full = true }); }

// The ident must be a plain number: "S123" would turn into 0 here, whereas ResolveIdOrg strips the
// letter.
QString SpslReferent(const QString& ident) {
  return GetSpslLoginValue({ .Kind = ResolveActorKind(SpslLogin::Referent), .Ident = ident.toInt(), .Full = true });
}

// Only a whole number gets a unit. "123|45" and "automat" are no numbers and pass unchanged, so a
// full actor can go through here again.
QString ResolveProvedlKdo(const QString& actor) {
  bool isNumber = false;
  actor.toLongLong(&isNumber);
  return isNumber ? SpslActorWithUnit(actor) : actor;
}

QString FacultyIdOrg(const QString& faculty) { return GetCodeListColumn("FAK", faculty, "IDORG"); }

bool IsSpecialInstitute(const QString& institute) {
  const QString& marker = Settings().SpecialInstituteMarker;
  // Every text contains the empty one, so without the first test an unset marker would make each
  // institute a special one.
  return !marker.isEmpty() && institute.contains(marker, Qt::CaseInsensitive);
}

// Later steps override earlier ones: the given organisation, the substitute unit, the faculty of
// special institutes, and last the organisation of the institute itself. While the records service
// is inactive the given value returns untouched and nothing is queried.
QString ResolveIdOrg(const QString& idOrg, const QString& ident, bool forceInstitute) {
  if (!IsSpslActive()) return idOrg;
  QString result = idOrg;
  const QString& substitute = Settings().SubstituteUnitCode;
  if (WorksForWholeInstallation() && !substitute.isEmpty() && idOrg == FacultyIdOrg())
    result = FacultyIdOrg(substitute);

  QString institute;
  if (!ident.isEmpty()) {
    // A leading letter is cut off, so "S123" and "123" both look for 123. Which table is asked
    // depends on the program, not on that letter.
    institute = Value(WorksOnStudies() ? "select SUSTAV from STUDIUM where SIDENT = :ID"
                                       : "select UUSTAV from PRIHLASKA where UIDENT = :ID",
                      { { "ID", ident.mid(ident[0].isDigit() ? 0 : 1).toInt() } })
                    .toString();
  }
  // For appeals this step is skipped, even when the caller forces it.
  if (RunningProgram != 'O' && (forceInstitute || IsSpecialInstitute(institute)))
    result = FacultyIdOrg(Settings().SpecialInstituteFacultyCode);
  if (institute.isEmpty()) return result;
  return DefaultIfEmpty(GetCodeListColumn("USTAV", institute, "SPISIDORG").trimmed(), result);
}

QString StudentSubjectType(const QString& studyType) {
  // The faculty decides before the type of study does: there everybody is "J". Elsewhere the types
  // O, P and U give "I" and the rest "C".
  if (SameCode(Settings().SubjectTypeJFacultyCode, CurrentFaculty)) return "J";
  return IsOneOf(studyType, "OPU") ? "I" : "C";
}

QString DispatchDefaultSource() { return WorksOnApplications() ? "TEVORPRIHLASKA" : "TEVORSTUDENT"; }

// A given source equal to the default says nothing, so the one stored with the filing record is
// preferred to it. The order by ID settles which delivery counts when several share the record.
QString GetDeliverySpslSource(const QString& given, const QString& filingRecord, const QString& otherwise) {
  if (!given.isEmpty() && given != otherwise) return given;
  if (filingRecord.isEmpty()) return otherwise;
  const QVariant stored =
      Value("select SPSLPODZDROJ from DORUCOVANI where SPSLPODID = :ID order by ID", { { "ID", filingRecord } });
  return DefaultIfEmpty(stored.toString(), otherwise);
}

QString FilePlanMark(const QString& documentType, const QString& ident) {
  const QString studyType = Value(WorksOnApplications() ? "select UDRUH from PRIHLASKA where UIDENT = :ID"
                                                        : "select SDRUH from STUDIUM where SIDENT = :ID",
                                  { { "ID", ident.toInt() } })
                                .toString();
  // Type R takes its own mark, and nvl falls back to the general one where that is null.
  const QString column = studyType == "R" ? "nvl(SZSPSL_RIGO, SZSPSL)" : "SZSPSL";
  const auto markIn = [&](const QString& table) {
    return Value("select " + column + " from " + table + " where upper(KOD) = :CODE",
                 { { "CODE", documentType.toUpper() } })
        .toString();
  };
  // The mark of an attachment type goes before that of a document type with the same code. Both
  // queries run in any case, as both are arguments of the call.
  return DefaultIfEmpty(markIn("TYPYPRILOH"), markIn("TPISEMNOSTI"));
}

Text FilePlanLines(const QString& mark) {
  return When(!mark.isEmpty(), Block("v:VecnaSkupina", Leaf("v:SpisovyZnak", mark)));
}

Text SubjectLines(const ContactData& contact, const QString& subject) {
  return Block("v:Subjekt", { Identifier({ subject, "TmapTestSubjekt" }), Leaf("v:TypSubjektu", "Fyzicka"),
                              Leaf("v:Jmeno", contact.FirstName), Leaf("v:Prijmeni", contact.Surname),
                              Filled("v:DatumNarozeni", contact.BirthDate), Leaf("v:TitulPred", contact.TitleBefore),
                              Leaf("v:TitulZa", contact.TitleAfter) });
}

// The service refuses an address with an empty part.
static QString SpaceIfBlank(const QString& text) { return DefaultIfEmpty(text.trimmed(), " "); }

Text PostalAddressLines(const ContactData& contact, const QString& subject) {
  constexpr int kLongestStreet = 99;
  return Block("v:AdresaPostovni",
               { Identifier({ "AP" + subject, "TmapTestAdresa" }), Leaf("v:Obec", SpaceIfBlank(contact.City)),
                 Leaf("v:Ulice", SpaceIfBlank(contact.Street).left(kLongestStreet)),
                 Leaf("v:PopisneCislo", SpaceIfBlank(contact.HouseNumber)), Leaf("v:Psc", contact.Postcode),
                 Filled("v:Okres", contact.Flat), Filled("v:Zeme", contact.Country) });
}

Text FirstInFile() { return { Leaf("v:PoradiVeSpisu", "1"), Leaf("v:StavZarazeniDoSpisu", "Vlozen") }; }

QString SourceOfKind(const QString& kind) {
  bool isNumber = false;
  // toInt gives 0 for text that is no number, so the flag is needed to tell "0" from "abc", which
  // counts as -1.
  const int number = kind.toInt(&isNumber);
  return GetZdrojTyp(isNumber ? number : -1);
}
