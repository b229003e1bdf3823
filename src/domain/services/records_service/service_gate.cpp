/*
 * Answers the questions that decide how a document, a delivery or a reference number is treated
 * towards the records service. Much depends on the agenda, studies or applications, which changes
 * the source words, the tables and the column prefixes. Identifiers are formed from a value and a
 * source word, while rows of DORUCOVANI can replace them by those of the filing office or of a
 * call. The checks of numbers and dispatches build on these lookups and on the code lists, and
 * nothing here writes to the database.
 */
#include "domain/services/records_service/service_gate.h"

#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/text/separated_text.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/delivery/delivery_record.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/documents/dispatch/data_box_only.h"
#include "domain/services/records_service/document_registration.h"
#include "shell/organisation_settings.h"

bool IsSpslActiveStudent(bool checkOutage) { return WorksOnStudies() && IsSpslActive(CurrentFaculty, checkOutage); }

bool IsSpslActiveApplicant(bool checkOutage) {
  return WorksOnApplications() && IsSpslActive(CurrentFaculty, checkOutage);
}

// ---- identifiers

QString GetZdrojTyp(int kind) {
  const bool student = WorksOnStudies();
  const bool applicant = WorksOnApplications();
  const QString own = student ? "TEVORSTUDENT" : "TEVORPRIHLASKA";
  // The position in the list is the kind, so the order must not change. Kind 2 is the applicant's
  // own word for applicants but "TEVORPRILOHA" for students; kind 3 is the own word in both
  // agendas.
  const QStringList words = { own,
                              "TEVORSOUBOR",
                              applicant ? own : "TEVORPRILOHA",
                              student || applicant ? own : "TEVORZADOST",
                              "TmapEss",
                              "TEVORODVOLANI",
                              "TEVORPOZVANKA",
                              "TEVORPRIJETI",
                              "TEVORNEPRIJETI",
                              "TEVORVYZVA",
                              "TEVOROSTATNI",
                              "TEVORUCHAZEC" };
  // Negative and too large kinds fall back to the word for other documents.
  return words.value(kind, "TEVOROSTATNI");
}

int SourceKindFromName(const QString& word) {
  // Must equal the last position in the list of GetZdrojTyp; the word of a kind added behind it
  // would not be found. For students "TEVORSTUDENT" belongs to kinds 0 and 3, and the upward
  // search returns 0.
  constexpr int kLastKind = 11;
  for (int kind = 0; kind <= kLastKind; ++kind) {
    if (GetZdrojTyp(kind).compare(word, Qt::CaseInsensitive) == 0) return kind;
  }
  return -1;
}

QString SourceWordOf(const QString& source) {
  bool isKind = false;
  const int kind = source.toInt(&isKind);
  return isKind ? GetZdrojTyp(kind) : source;
}

QString GetDocSpsl(const QString& documentType) {
  // The types of documents come before those of attachments, so a code that has a DOCSPSL in both
  // tables takes the first. An empty code skips both lookups.
  for (const char* table : { "TPISEMNOSTI", "TYPYPRILOH" }) {
    const QString type = documentType.isEmpty() ? QString() : GetCodeListColumn(table, documentType, "DOCSPSL");
    if (!type.isEmpty()) return type;
  }
  return "TEVOROSTATNI";
}

QString GetDocSpslByKind(int kind, const QString& documentType) {
  // These numbers are not the kinds of GetZdrojTyp: 1 is an appeal here but a stored file there.
  static const QMap<int, QString> fixed = { { 0, "TEVOR-PRIHLASKA" }, { 1, "TEVORODVOLANI" }, { 3, "TEVORPRIJETI" },
                                            { 4, "TEVORNEPRIJETI" },  { 6, "PR-ZADOST" },     { 9, "PR-OSTATNI" } };
  return fixed.contains(kind) ? fixed[kind] : GetDocSpsl(documentType);
}

static QueryRows DeliveryRow(const QString& id) {
  return Rows("select TYPSOUBORU, POZNAMKA, SPSLPODID, SPSLPODZDROJ from DORUCOVANI where ID = :ID",
              { { "ID", id.toLongLong() } });
}

QString GetDocSourceTable(const QString& otherwise, const QString& documentType, const QString& deliveryId) {
  // The row is read only when the type is missing; a given type saves the query.
  const bool fromRow = documentType.isEmpty() && !deliveryId.isEmpty();
  return IsCallDocument(fromRow ? DeliveryRow(deliveryId)["TYPSOUBORU"].Text() : documentType) ? "STUD2VYZVA"
                                                                                               : otherwise;
}

QString GetDeliverySourceId(const QString& deliveryId) {
  QueryRows row = DeliveryRow(deliveryId);
  // The delivery of a call keeps the row number of the call in its note. A note of "512" gives
  // "512"; an empty note or other text gives the id of the delivery.
  const QString call = row["POZNAMKA"].Text().trimmed();
  return IsCallDocument(row["TYPSOUBORU"].Text()) && call.toInt() > 0 ? call : deliveryId;
}

SpslId DeliveryLinkFields(const QString& deliveryId, const QString& sourceId, int kind) {
  const SpslId formed{ sourceId, GetZdrojTyp(kind) };
  // Only a source of exactly three parts names a row: "WORD-11-512" leads to row 512.
  const QString id = deliveryId.isEmpty() && CountParts(sourceId, '-') == 3 ? GetPart(sourceId, 3, '-') : deliveryId;
  if (id.toInt() == 0) return formed;
  QueryRows row = DeliveryRow(id);
  // The pair is taken whole or not at all, because a value is meaningful only together with its
  // own source.
  if (row["SPSLPODID"].IsNull() || row["SPSLPODZDROJ"].IsNull()) return formed;
  return { row["SPSLPODID"].Text(), row["SPSLPODZDROJ"].Text() };
}

QString ApplicantFileId(const QString& application, const QString& webId) {
  return webId.isEmpty() ? "SPN" + application : "SPW" + webId;
}

QString FacultyOfRecord(const QString& ident) {
  const QVariantMap key{ { "ID", ident } };
  if (WorksOnStudies()) return Value("select SFAK from STUDIUM where SIDENT = :ID", key).toString();
  if (!WorksOnApplications()) return CurrentFaculty;
  return Value("select UFAK from " + ApplicationTable(ident) + " where UIDENT = :ID", key).toString();
}

QString ApplicationTable(const QString& application) {
  // The archive is also the answer for an application that is in neither table.
  return Value("select 1 from PRIHLASKA where UIDENT = :ID", { { "ID", application } }).isNull() ? "AUCHA" : "NUCHA";
}

// ---- reference numbers and delivery rows

static bool HasServiceForm(const QString& cj) {
  // "VQ/15/2024-3" has this form: three parts, a year after a slash and a hyphen. "15/2024" does
  // not.
  return cj.contains("/20") && cj.contains('-') && CountParts(cj, '/') == 3;
}

bool IsSpslReference(const QString& ident, const QString& cj) {
  // For applications the number alone decides. For studies the checks run from the file mark over
  // the faculty's own scheme to the general rule, and the first that holds ends the search.
  if (WorksOnApplications()) return HasServiceForm(cj);
  if (!WorksOnStudies()) return false;
  if (ident.isEmpty()) return true;
  QueryRows study =
      Rows("select SSPIS, SDRUH, SSKR, SFINANCE, SFAK from STUDIUM where SIDENT = :ID", { { "ID", ident } });
  const auto holds = [](const QString& text, const char* letters) {
    return text.contains(letters, Qt::CaseInsensitive) && text.contains('/');
  };
  if (holds(study["SSPIS"].Text(), "S")) return true;
  const bool ownScheme = study["SFINANCE"].Text() == "11" && SameCode(Settings().FacultyCodeG, study["SFAK"].Text());
  if (ownScheme && holds(cj, "VQ")) return true;
  const int year = study["SSKR"].Text().toInt();
  // A study without a usable year is judged as one started in 2018. Only the result 2 counts as
  // belonging to the service.
  return IsSpisRequired({ .StudyType = study["SDRUH"].Text(),
                          .StartYear = year == 0 ? 2018 : year,
                          .Ident = ident,
                          .CheckState = false }) == 2;
}

bool IsRecordsServiceCj(const QString& cj, bool force) {
  // Callers that must know the real form pass force; then an empty number fails the length test
  // below.
  if (!force && (cj.isEmpty() || !IsSpslActive())) return true;
  return cj.size() >= 6 && HasServiceForm(cj) && cj.startsWith("VQ");
}

bool IsDispatchTypeForbidden(const QString& documentType, const QString& dispatchCode) {
  if (!IsSpslActive() || documentType.isEmpty() || dispatchCode.isEmpty()) return false;
  // Spaces are removed so that "A, B" splits into "A" and "B". An empty list splits into one empty
  // entry, which cannot match because the dispatch code was checked above.
  const QString forbidden = RemoveSpaces(GetCodeListColumn("TPISEMNOSTI", documentType.toUpper(), "ZAKAZVYPR"));
  return (forbidden.split(',') + WaysClosedToRole(documentType)).contains(dispatchCode, Qt::CaseInsensitive);
}

QString GetDispatchIdents(const QString& deliveryId, const QString& documentType) {
  QStringList codes;
  // The person is taken from the given row, and only that row or the repetitions of the same
  // document count. Open means neither delivered nor returned as undelivered, not cancelled and
  // not in state S. Both %1 become the letter of the agenda.
  const QString open = R"(
    select distinct nvl(SPSLVYPRAVENO, SPSLPV) CODE
      from DORUCOVANI
     where %1IDENT = (select %1IDENT from DORUCOVANI where ID = :ID)
       and DATUMDORUCENI is null and DATUMNEDORUCENI is null and STORNO = 'N' and nvl(STAV, 'X') <> 'S'
       and (ID = :ID or SPSLVYPRAVENIIDENT like :REPETITIONS)
     order by 1)";
  for (Dataset& row : Rows(open.arg(AgendaLetter()),
                           { { "ID", deliveryId }, { "REPETITIONS", DocumentSourceId(deliveryId.toInt()) + "-%" } })) {
    if (!row["CODE"].IsNull()) codes << RemoveSpaces(row["CODE"].Text());
  }
  // The result therefore also holds ways without an open dispatch, those closed to the user's
  // role.
  codes << WaysClosedToRole(documentType);
  codes.removeDuplicates();
  return codes.join(',');
}

QString ColumnText(Dataset* row, const QString& column) {
  const Field* field = row ? row->FindField(column) : nullptr;
  return field ? field->Text() : QString();
}

bool IsDispatchedWithoutSpsl(Dataset& row, const DispatchedRecord& record) {
  QString faculty = record.Faculty;
  if (faculty.isEmpty()) faculty = record.Ident.isEmpty() ? CurrentFaculty : FacultyOfRecord(record.Ident);
  if (!IsSpslActive(faculty) || !row.Active() || row.Empty()) return false;
  // A column that the list does not have reads as empty. That is harmless for SVSTAV, but without
  // STORNO the row is never reported, since the text must be "N".
  const auto text = [&](const char* column) { return ColumnText(&row, column).toUpper(); };
  const auto filled = [&](const char* column) { return !text(column).isEmpty(); };
  const bool unsentNotice = filled("PISID") && filled("SVIDDORUCSTORNO") && !filled("STORNOODESLANO");
  if (text("SVSTAV") == "S" || text("STORNO") != "N" || unsentNotice) return false;
  const QString cj = DefaultIfEmpty(record.Cj, text("CJ"));
  // The number is tested more loosely than in HasServiceForm: "15/2024" is enough here.
  return filled("DATUMODESLANI") && !IsRepetition(text("SPSLVYPRAVENIIDENT")) && cj.contains("/20") &&
         CountParts(cj, '/') > 1;
}

QString PersonNameOf(Dataset* row) {
  const QString letter = AgendaLetter();
  return (ColumnText(row, letter + "PRIJMENI") + ' ' + ColumnText(row, letter + "JMENO")).trimmed();
}
