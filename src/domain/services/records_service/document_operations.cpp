/*
 * Creates a document at the records service, puts it into a file, and uploads, removes or attaches
 * the files that hold its content. A creation gathers a NewDocumentProfile from the document and
 * the person's row, turns it into a request and reads the numbers out of the judged answer. The
 * steps for stored files go another way: each fills a FileEvent, which SendFileEvent completes
 * with an actor, posts and judges. Outcomes travel back in the SpslAnswer, so the caller decides
 * the order of the steps and whether a failure ends them.
 */
#include "domain/services/records_service/document_operations.h"

#include <QFileInfo>
#include <QRegularExpression>

#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/text/text_character_filter.h"
#include "common/text/text_functions.h"
#include "domain/services/records_service/document_profile.h"
#include "domain/services/records_service/endpoints.h"
#include "domain/services/records_service/message_values.h"
#include "domain/services/records_service/soap_exchange.h"
#include "platform/files/code_page.h"
#include "platform/web/xml_element.h"
#include "shell/organisation_settings.h"

using namespace soap;

// ---- documents

static void DescribeApplicant(Dataset* row, NewDocumentProfile& profile) {
  if (const QString person = ColumnText(row, "UOIDENT"); !person.isEmpty()) {
    profile.PersonNumber = Value("select OIDOS from OSOBA where OIDENT = :ID", { { "ID", person } }).toString();
    profile.SpecialInstitute = IsSpecialInstitute(ColumnText(row, "UUSTAV"));
    return;
  }
  const QString key = ColumnText(row, "ZDROJTYP").toUpper() == "W" ? "UWEBID" : "UIDENT";
  // NUCHA comes before AUCHA, and the first table with a person number ends the search. When
  // neither has one, the profile goes on with an empty number and no failure.
  for (const QString table : { "NUCHA", "AUCHA" }) {
    QueryRows found = Rows("select UIDOS, UUSTAV from " + table + " where " + key + " = :ID order by UIDENT",
                           { { "ID", ColumnText(row, "UIDENT") } });
    profile.PersonNumber = found["UIDOS"].Text();
    profile.SpecialInstitute = IsSpecialInstitute(found["UUSTAV"].Text());
    if (!profile.PersonNumber.isEmpty()) return;
  }
}

// Returns false when the study has no row; CreateSpslDocument then gives up before anything is
// posted.
static bool DescribeStudent(NewDocumentProfile& profile) {
  QueryRows study = Rows("select SIDOS, SDRUH, SUSTAV from STUD where SIDENT = :ID", { { "ID", profile.Ident } });
  profile.PersonNumber = study["SIDOS"].Text();
  profile.SpecialInstitute = IsSpecialInstitute(study["SUSTAV"].Text());
  profile.SubjectType = StudentSubjectType(study["SDRUH"].Text());
  return !study.Empty();
}

static NewDocumentProfile ProfileOf(const NewSpslDocument& document) {
  NewDocumentProfile profile{ .Id = { document.DocumentId, GetZdrojTyp(document.SourceKind) },
                              .DocumentType = document.DocumentType,
                              .ServiceType = GetDocSpslByKind(document.DocumentKind, document.DocumentType),
                              .Title = document.Title,
                              .CreatedAt = document.CreatedAt.toString("yyyy-MM-ddTHH:mm:ss"),
                              .Incoming = document.Incoming,
                              .Ident = document.Ident,
                              .IdOrg = FacultyIdOrg(),
                              .SubjectType = WorksOnApplications() ? "H" : "C",
                              .Owner = DocumentActor(document.DocumentType, document.Ident, false),
                              .ResponsiblePerson = ColumnText(document.Person, "SPISID") };
  // An optional that is set but empty still produces an empty v:SpisovaZnacka, while one left
  // unset drops the line.
  if (!IsSpslActiveStudent()) profile.FileMark = document.FileMark;
  return profile;
}

CreatedSpslDocument CreateSpslDocument(const NewSpslDocument& document) {
  const QStringList path{ "DokumentZalozeniResponse", "ProfilDokumentu" };
  const auto given = [&](const SpslAnswer& answer, const char* name) {
    const QString value = ReadSoapValue(answer, path, name);
    // "-1" stands for no number: a CisloJednaci of "-1" becomes empty, which also keeps known
    // false below.
    return value == "-1" ? QString() : value;
  };
  CreatedSpslDocument created{ ProcessSpslMessage("DokumentZalozeni", [&]() -> SpslAnswer {
    NewDocumentProfile profile = ProfileOf(document);
    if (IsSpslActiveApplicant(true)) DescribeApplicant(document.Person, profile);
    if (IsSpslActiveStudent(true) && !DescribeStudent(profile))
      return { .ErrorText = "Nepodařilo se zjistit informace o osobě studenta" };
    const QString request =
        Envelope(DocumentCreationBody(profile), IsSpslActive() ? Prefixes::General : Prefixes::WithFacultyExtension);
    const SpslAnswer answer = PostSpslRequest(
        { .Request = request, .LogName = "soap_DokumentZalozeni", .PersonName = PersonNameOf(document.Person) });
    // A document that is there already comes back with its number.
    const bool known = answer.Status == LoadSpslConfig().AcceptedCode && !given(answer, "CisloJednaci").isEmpty();
    // AcceptedCode alone is not enough: without a reference number in the answer, known stays
    // false.
    return JudgeSpslAnswer(answer, { "DokumentZalozeniRequest", request, known });
  }) };
  if (!created) return created;
  created.ReferenceNumber = given(created, "CisloJednaci");
  if (WorksOnStudies() && !created.ReferenceNumber.isEmpty()) created.BarCode = given(created, "BarCode");
  return created;
}

// Params go by position: kind of source, document, an empty place, file, study or application.
// Dropping the empty one would shift the file's identifier.
SpslAnswer InsertDocumentIntoSpis(const DocumentForFile& document) {
  return SendSpslRequest(
      { .Kind = SpslKind::DocumentIntoFile,
        .PersonName = document.PersonName,
        .Params = { QString::number(document.SourceKind), document.DocumentId, {}, document.SpisId, document.Ident } });
}

// ---- files

namespace {

struct FileEvent {
  QString Name = {};
  Text Content = {};
  QString Method = {};    // of the row in WLOG; empty = Name
  QString Accepted = {};  // a further code that counts as success
  int PauseBefore = 0;
};

SpslAnswer SendFileEvent(const FileEvent& event, const SpslActing& acting) {
  QString actor = acting.Actor;
  // An actor given by the caller wins. Otherwise a SpisId counts only while IsSpslActive() is
  // false; in the remaining cases the referent of Ident acts.
  if (actor.isEmpty())
    actor = !IsSpslActive() && !acting.SpisId.isEmpty() ? ResolveProvedlKdo(acting.SpisId) : SpslReferent(acting.Ident);
  const QString request = Envelope(Events(Event(event.Name, { event.Content, Authorisation(actor) })));
  const SpslAnswer answer = PostSpslRequest({ .Request = request,
                                              .LogName = "soap_" + event.Name,
                                              .PersonName = acting.PersonName,
                                              .PauseBefore = event.PauseBefore });
  // Without the test for emptiness, an answer with an empty Status would equal an unset Accepted
  // and pass as a success.
  const bool accepted = !event.Accepted.isEmpty() && answer.Status == event.Accepted;
  return JudgeSpslAnswer(answer, { DefaultIfEmpty(event.Method, event.Name), request, accepted });
}

// Any failed first answer leads to the second attempt, whose answer alone is then returned. acting
// is taken by value, so the change to "automat" does not reach the caller.
SpslAnswer SendOrRetryAsMachine(const FileEvent& event, SpslActing acting) {
  const SpslAnswer answer = SendFileEvent(event, acting);
  if (answer || acting.Actor.toUpper() == "AUTOMAT") return answer;
  acting.Actor = "automat";
  return SendFileEvent(event, acting);
}

SpslId Resolved(const SpslId& id) { return { id.Value, SourceWordOf(id.Source) }; }

Text GivenIdentifier(const SpslId& id) {
  return Block("v:Identifikator", { Filled("v:HodnotaID", id.Value), Filled("v:ZdrojID", id.Source) });
}

Text FileLines(const SpslUpload& upload) {
  const QString name = upload.Extension.isEmpty() ? upload.Name : upload.Name + '.' + upload.Extension;
  const QString tag = name.isEmpty()
                          ? R"(v:Soubor dmMimeType="" dmFileDescr="" dmFinalniVerze="")"
                          : QString(R"(v:Soubor dmMimeType="text/plain" dmFileDescr="%1" dmFinalniVerze="A")")
                                .arg(XmlAttribute(FilterChars(name, 3, true)));
  // Plain text is turned into code page 1250 before Base64. Content that is Base64 already must
  // come with Encode unset, or it would be encoded twice.
  const QString content = upload.Encode ? QString(ToCodePage(upload.Content, 1250).toBase64()) : upload.Content;
  return Block(tag, { Leaf("v:dmEncodedContent", content), GivenIdentifier(Resolved(upload.File)) });
}

// The service tells them only inside its text: "… ID: (42), GUID: (ab-cd)".
void StoreFileNumbers(const SpslAnswer& answer, const QString& deliveryId) {
  const auto after = [&](const QString& mark) {
    // The word boundary keeps "ID" from matching inside "GUID". From "ID: (42), GUID: (ab-cd)" the
    // two marks give 42 and ab-cd; a mark that is missing gives an empty text.
    return QRegularExpression("\\b" + mark + R"(: \(([^)]*)\))").match(answer.ErrorText).captured(1).trimmed();
  };
  if (answer.Status == "1001" && after("ID").isEmpty()) return;  // the file that is there keeps its numbers
  // A number that the text lacks is written as empty, so after a new upload the row does not keep
  // the numbers of an earlier one.
  Change("update DORUCOVANI set IDCUL = :FILEID, GUIDCUL = :GUID where ID = :ID",
         { { "FILEID", after("ID") }, { "GUID", after("GUID") }, { "ID", deliveryId } });
}

}  // namespace

SpslAnswer UploadSpslFile(const SpslActing& acting, const SpslUpload& upload) {
  constexpr int kPauseBeforeNewVersion = 3000;
  const QString name = upload.NewVersion ? "SouborNovaVerze" : "SouborZalozeni";
  return ProcessSpslMessage(name, [&] {
    const Text content = upload.NewVersion
                             ? Block("v:NovaVerzeSouboru", { Leaf("v:DoplnujiciData", {}), FileLines(upload) })
                             : Block("v:ZalozeniSouboru", FileLines(upload));
    // Both kinds of upload stand in WLOG as "SouborZalozeni", while Name still decides the message
    // and its log file. The pause belongs to the event, so a retry of a new version carries it
    // again.
    const SpslAnswer answer = SendOrRetryAsMachine({ .Name = name,
                                                     .Content = content,
                                                     .Method = "SouborZalozeni",
                                                     .Accepted = upload.Accept1001 ? "1001" : "",
                                                     .PauseBefore = upload.NewVersion ? kPauseBeforeNewVersion : 0 },
                                                   acting);
    if (answer && !upload.DeliveryId.isEmpty()) StoreFileNumbers(answer, upload.DeliveryId);
    return answer;
  });
}

SpslAnswer RemoveFileFromSpslDocument(const SpslActing& acting, const SpslFileLink& link) {
  return ProcessSpslMessage("VyjmoutSoubor", [&] {
    const Text content = Block("v:DokumentZruseniSouboru", { Identified("v:IdDokument", Resolved(link.Document)),
                                                             Identified("v:Soubor", Resolved(link.File)) });
    // SpisId is not passed on, so with an empty Actor the referent of Ident acts here even at a
    // faculty's own service.
    return SendOrRetryAsMachine(
        { .Name = "SouborVyjmoutZDokumentu", .Content = content, .Accepted = link.Accept1002 ? "1002" : "" },
        { acting.Ident, acting.PersonName, acting.Actor });
  });
}

SpslAnswer AttachFileToSpslDocument(const SpslActing& acting, const SpslFileLink& link) {
  return ProcessSpslMessage("SouborVlozitKDokumentu", [&] {
    SpslId file = link.File;
    // An empty source, or a kind given as a number, becomes the word for stored files, whatever
    // the number was. A word that SourceWordOf leaves unchanged stays, so a file found at the
    // filing office can keep its own source.
    if (file.Source.isEmpty() || SourceWordOf(file.Source) != file.Source) file.Source = GetZdrojTyp(kSourceStoredFile);
    SpslActing actual = acting;
    // For a call for a fee this replaces even an actor that the caller has given. No second
    // attempt as "automat" follows in this method.
    if (IsCallForFee(link.DocumentType)) actual.Actor = DocumentActor(link.DocumentType, acting.Ident, true);
    const Text content = Block(
        "v:DokumentZaevidovaniSouboru",
        { Block("v:IdDokument", GivenIdentifier(Resolved(link.Document))), Block("v:Soubor", GivenIdentifier(file)) });
    return SendFileEvent({ .Name = "SouborVlozitKDokumentu", .Content = content }, actual);
  });
}

// Each entry has its dot and is in capitals, because IsSpslAllowedFile compares the whole text.
// The space at the end of a partial literal matters: without it ".ODP" and ".TXT" would become one
// entry.
const QStringList& SpslAllowedExtensions() {
  static const QStringList extensions =
      QString(
          ".MSG .XML .PDF .PNG .TIFF .TIF .MPG .MPG2 .AVI .MP3 .WAV .PCM .XNKM .ZFO .FO .HTM .HTML .ODT .ODS .ODP "
          ".TXT .RTF .DOC .DOCX .GIF .XLS .XLSX .PPT .PPTX .JPG .JPEG .MPEG .MP2 .ISDOC .ISDOCX .EDI .DWG .SHP .DBF "
          ".SHX .PRJ .QIX .SBN .SBX .DGN .GML .GFS .XSD .EML .ASICE .SCE .ASICS .SCS .ASIC")
          .split(' ');
  return extensions;
}

// "letter.final.pdf" is tested as ".PDF". A name without an extension is tested as "." and
// refused.
bool IsSpslAllowedFile(const QString& fileName) {
  return SpslAllowedExtensions().contains('.' + QFileInfo(fileName).suffix().toUpper());
}

// "119" needs both conditions: FacultyCodeG is the current faculty and IsSpslActiveApplicant() is
// false. Kinds other than the two give an empty text.
QString GetIdentPrefixCode(const QString& identifierKind) {
  if (identifierKind.toUpper() == "OSB_ID") return "1";
  if (identifierKind.toUpper() != "SSUIDNO") return {};
  return SameCode(Settings().FacultyCodeG, CurrentFaculty) && !IsSpslActiveApplicant() ? "119" : "101";
}
