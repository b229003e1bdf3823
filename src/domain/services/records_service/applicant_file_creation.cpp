/*
 * One application gets its file at a records service, and the caller gets the identifier and the
 * reference number; failures are shown and give an empty result. CreateApplicantSpis checks the
 * source and runs a FileCreation, whose constructor loads the application's row and whose Run
 * builds the profile before anything is posted, because the request builders read both. The
 * central service then receives a request for a new file, or an update where the web module's file
 * exists. A faculty's own service first receives a document and then, for most kinds of study, a
 * file around it.
 */
#include "domain/services/records_service/applicant_file_creation.h"

#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/text/text_character_filter.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/services/faculty_records/titles_and_references.h"
#include "domain/services/records_service/document_actions.h"
#include "domain/services/records_service/document_operations.h"
#include "domain/services/records_service/document_profile.h"
#include "domain/services/records_service/endpoints.h"
#include "domain/services/records_service/exchange_log.h"
#include "domain/services/records_service/message_values.h"
#include "domain/services/records_service/registration_numbers.h"
#include "domain/services/records_service/soap_exchange.h"
#include "platform/web/xml_element.h"
#include "shell/message_window.h"

using namespace soap;

namespace {

// A faculty's service answers with the code, the message and the identifiers, in this order.
QString LegacyText(const SpslAnswer& answer, std::initializer_list<size_t> path) {
  const XmlElement* body = FindSoapElement(answer, {});
  // Elements are addressed by position below the first child of the response. With { 2, 0, 0 } the
  // third element is taken, then its first child, then the first child of that. ChildAt passes
  // null on, so a SOAP fault and a step that leads nowhere both end in the throw below, with the
  // service's own text when there is one.
  const XmlElement* element = FindChildNode(body, "Fault") ? nullptr : ChildAt(ChildAt(body, 0), 0);
  for (const size_t index : path) element = ChildAt(element, index);
  if (!element) throw Error(DefaultIfEmpty(answer.ErrorText, "Odpověď nemá očekávaný tvar."));
  return element->Text().trimmed();
}

// Its messages begin with an error number of eleven characters.
QString LegacyRefusal(const SpslAnswer& answer) {
  return LegacyText(answer, { 0 }) + ": " + LegacyText(answer, { 1 }).mid(11, 90);
}

void Complain(const QString& text, const SpslAnswer& answer, const char* logName) {
  WriteRecordsServiceLog({ .Name = logName, .Response = answer.Body });
  ShowMsg(text);
}

// Serves a single run for a single application. It keeps a reference to the caller's
// NewApplicantFile, so it must not outlive that.
class FileCreation {
 public:
  explicit FileCreation(const NewApplicantFile& file);
  ApplicantFile Run();

 private:
  QString Of(const char* column) { return ColumnText(&row_, column); }
  QString Referent(bool full) const;
  QString IdOrg();
  NewDocumentProfile Profile();
  SpslAnswer Post(const QString& request, const char* logName);
  Text FileHead();
  Text CreationBody();
  Text UpdateBody();
  void OpenAgain();
  ApplicantFile AtCentralService();
  ApplicantFile NumbersOfUpdatedFile();
  ApplicantFile StoreCreatedFile(const SpslAnswer& answer);
  QString CreateLegacyDocument();
  ApplicantFile AtFacultyService();

  // Members are initialised in the order of their declaration, and web_ reads file_, so file_ has
  // to stay above it.
  const NewApplicantFile& file_;
  const bool central_ = IsSpslActiveApplicant(true);
  const bool web_ = file_.Source == "W";
  Query row_;
  NewDocumentProfile profile_;
  QString webId_;
};

FileCreation::FileCreation(const NewApplicantFile& file) : file_(file) {
  // The second placeholder chooses the referent: for a web application the faculty's, otherwise
  // the application's own first, and in both cases the role when the others are null. With NAMED =
  // 0 the left join finds no referent, and REFERENT, SPISID and SPISOIDOS stay null while the row
  // still comes. The join to FDOPARAM is an inner one: an application whose UFID is not there
  // yields no row, which Run reports.
  row_.SetSql(QString(R"(
    select w.*, r.KOD REFERENT, r.NAZEV REFERENTNAME, r.SPISID, r.SPISOIDOS, nvl(f.FDUREF, :ROLE) FDUREF
      from %1 w
      join FDOPARAM f on f.FID = w.UFID
      left join REFERENT r on r.KOD = %2 and :NAMED = 1
     where w.UIDENT = :ID)")
                  .arg(web_ ? "WUCHA" : "NUCHA", web_ ? "nvl(f.FDUREF, :ROLE)" : "nvl(w.UREF, nvl(f.FDUREF, :ROLE))"),
              { { "ID", file.Ident }, { "ROLE", RoleReferent }, { "NAMED", AtSecondOwnService() ? 0 : 1 } });
  row_.Open();
  // For an application from NUCHA this may be empty, namely when it has no web number.
  webId_ = web_ ? file.Ident : Of("UWEBID");
}

QString FileCreation::Referent(bool full) const {
  return GetSpslLoginValue({ .Kind = SpslLogin::Referent, .Ident = file_.Application.toInt(), .Full = full });
}

// The first referent with a faculty decides: the one joined in the row, then the faculty's
// default. When neither has one, the application's UFAK is used, and after that the current
// faculty.
QString FileCreation::IdOrg() {
  for (const QString& referent : { Of("REFERENT"), Of("FDUREF") }) {
    const QString faculty = GetCodeListColumn("REFERENT", referent, "FAKULTA");
    if (!faculty.isEmpty()) return FacultyIdOrg(faculty);
  }
  return FacultyIdOrg(DefaultIfEmpty(Of("UFAK"), CurrentFaculty));
}

NewDocumentProfile FileCreation::Profile() {
  NewDocumentProfile profile{ .DocumentType = "PRIHL",
                              .CreatedAt = row_["UDT"].AsDate().toString(central_ ? "yyyy-MM-ddTHH:mm:ss"
                                                                                  : "yyyy-MM-ddTHH:mm:ss.zzz"),
                              .ResponsiblePerson = Of("SPISID"),
                              .StudyType = Of("UDRUH"),
                              .LifelongLearning = !Of("UCZV").isEmpty() };
  // For a faculty's own service the profile ends here. What is set below keeps its defaults there,
  // so a request built for that service must do without it.
  if (!central_) return profile;
  // The owner is sought in three steps: SPISOIDOS of the joined referent, that of the faculty's
  // referent, and at last the value from Referent(false).
  const QString owner = DefaultIfEmpty(Of("SPISOIDOS"), GetCodeListColumn("REFERENT", Of("FDUREF"), "SPISOIDOS"));
  // The source letter is part of the identifier. Web application 123 gives "W123", and FileHead
  // makes "SPW123" of it, the very identifier that WebApplicationFileExists asks for. A change to
  // one of these places must be made in the others.
  profile.Id = { file_.Source + file_.Ident, GetZdrojTyp(kSourcePersonFile) };
  profile.ServiceType = GetDocSpslByKind(0, {});
  profile.Title = "Přihláška ke studiu " + Quoted(Of("UOBOR"));
  profile.FileMark = QString();
  profile.Incoming = true;
  profile.Ident = file_.Application;
  profile.IdOrg = IdOrg();
  profile.SpecialInstitute = IsSpecialInstitute(Of("UUSTAV"));
  profile.PersonNumber = Value("select OIDOS from OSOBA where OIDENT = :ID", { { "ID", file_.Person } }).toString();
  profile.SubjectType = "H";
  profile.Owner = DefaultIfEmpty(owner, Referent(false));
  return profile;
}

SpslAnswer FileCreation::Post(const QString& request, const char* logName) {
  return PostSpslRequest(
      { .Request = request, .LogName = logName, .PersonName = Of("UPRIJMENI") + ' ' + Of("UJMENO") });
}

// ---- the central service

Text FileCreation::FileHead() {
  const QString name =
      AgendaLetter() + profile_.PersonNumber + '/' + file_.Application + " - " + Of("UPRIJMENI") + ' ' + Of("UJMENO");
  return { Identifier({ "SP" + profile_.Id.Value, profile_.Id.Source }), Leaf("v:Nazev", FilterChars(name, 6, false)) };
}

// An update carries no document and no date of creation, just the heading of the file and the
// additional data.
Text FileCreation::UpdateBody() {
  const Text details{ Leaf("v:idOrg", ResolveIdOrg(profile_.IdOrg, file_.Application, profile_.SpecialInstitute)),
                      Leaf("v:nomvarNumber", profile_.PersonNumber), Leaf("v:TypSubjektuVQ", profile_.SubjectType),
                      Filled("v:uchazecIdent", file_.Application) };
  return Events(
      soap::Event("SpisUprava", { Block("v:ProfilSpisuUprava", { FileHead(), Block("v:DoplnujiciData", details) }),
                                  Authorisation(Referent(true)) }));
}

Text FileCreation::CreationBody() {
  // A document that the service already has is put into the file by its identifier. Without one,
  // the document is created together with the file from the full profile. StoreCreatedFile uses
  // the same default for the source, so the stored row agrees with what was sent.
  const SpslId& given = file_.FirstDocument;
  const Text first =
      given.Value.isEmpty()
          ? Block("v:DokumentUplnyVlozeny", { Block("v:ProfilDokumentu", CentralProfile(profile_)), FirstInFile() })
          : Block("v:DokumentIdVlozeny",
                  { Identified("v:IdDokument", { given.Value, SourceWordOf(DefaultIfEmpty(given.Source, "4")) }),
                    FirstInFile() });
  const Text profile{ FileHead(),
                      Leaf("v:Popis", VratPopis("S", {}, row_)),
                      Leaf("v:DatumCasVytvoreni", profile_.CreatedAt),
                      Leaf("v:TypDokumentu", "Pro uzel"),
                      Block("v:DokumentyVlozene", first),
                      Leaf("v:VlastniKdo", Referent(true)),
                      Leaf("v:StavSpisu", "nevyrizen") };
  return Request("SpisZalozeniRequest", { Block("v:ProfilSpisu", profile), Authorisation(Referent(true)) });
}

// Whose application was deleted or given up, and is taken over again, has his cancelled file there. Nothing can be put
// into it before it is opened. A refusal means that it is open: else the next document says why it is not.
void FileCreation::OpenAgain() {
  OpenApplicantSpis({ .Name = Of("UPRIJMENI") + ' ' + Of("UJMENO"), .Ident = file_.Application, .WebId = webId_ });
}

// The web module has stored them under the web number. They go with a deleted application, and the service keeps them.
ApplicantFile FileCreation::NumbersOfUpdatedFile() {
  const QVariantMap key{ { "ID", webId_ } };
  // The number is sought in three places, each tried when the one before gave nothing: the row of
  // the web application, the service itself, and the attachments in UPPRILOHA. max returns one row
  // even when nothing matches, and its null becomes an empty text.
  QString cj = Value("select max(CJ) from FISPODAT where ZDROJ = 'W' and UIDENT = :ID", key).toString();
  if (cj.isEmpty()) {
    // Must come before the query, since the file may be a cancelled one.
    OpenAgain();
    cj = QuerySpslDocumentProfile({ .Ident = file_.Application }, { "W" + webId_, GetZdrojTyp(kSourcePersonFile) },
                                  Of("USKR"))
             .ReferenceNumber;
  }
  if (cj.isEmpty())
    cj = Value("select max(UPSPSLCJ) from UPPRILOHA where UPPAPLIKACE = 'PRIHL' and UPUWEBID = :ID", key).toString();
  // The identifier is the second part of the reference number: "AB/123/2024" gives "123". A number
  // without a slash gives an empty one.
  if (!cj.isEmpty()) return { cj.section('/', 1, 1), cj };
  ShowMsg("Chyba při aktualizaci spisu, nenalezen původni spis v Tevoru");
  return {};
}

ApplicantFile FileCreation::StoreCreatedFile(const SpslAnswer& answer) {
  // Null when the answer has no such element. ChildText then gives empty texts, and the test below
  // relies on them.
  const XmlElement* made = FindSoapElement(answer, { "SpisZalozeniResponse", "ProfilSpisu" });
  const SpslId& given = file_.FirstDocument;
  const FispodatRow row{ .Application = file_.Ident,
                         .Source = file_.Source,
                         .Cj = ChildText(made, "CisloJednaci"),
                         .Pid = ChildText(made, "PodaciDenikPoradi"),
                         .FileMark = ChildText(made, "SpisovaZnacka"),
                         .RegisterOrder = ChildText(made, "PodaciDenikPoradi"),
                         .RegisterYear = ChildText(made, "PodaciDenikRok"),
                         .Year = Of("USKR"),
                         .Faculty = CurrentFaculty,
                         .SpslJid = given.Value,
                         .SpslSource =
                             given.Value.isEmpty() ? QString() : SourceWordOf(DefaultIfEmpty(given.Source, "4")) };
  // Logged before it is judged, so a refusal that turns out to be harmless is kept too.
  if (!answer) WriteRecordsServiceLog({ .Name = "SOAP_Spis_error", .Response = answer.Body });
  // A refusal that names a file means that it is there already.
  if (answer ? row.Cj.isEmpty() : row.FileMark.isEmpty()) {
    // Reached by a success without a reference number and by a refusal without a file mark.
    // Nothing is stored in either case.
    ShowMsg("Chyba při ukládání spisu: " + answer.Status + " - " + answer.ErrorText);
    return {};
  }
  // The file was there before this request and may be cancelled, so it is opened before its
  // numbers are stored.
  if (!answer) OpenAgain();
  SaveFispodatSpsl(row);
  return { row.Pid, row.Cj };
}

ApplicantFile FileCreation::AtCentralService() {
  // Asks the service when the applicant's identity is known, so a run may begin with an extra
  // request.
  const bool update = WebApplicationFileExists(webId_, true);
  const QString request = Envelope(update ? UpdateBody() : CreationBody());
  const SpslAnswer answer =
      JudgeSpslAnswer(Post(request, "soap_spis"), { update ? "ProfilSpisuUprava" : "SpisZalozeniRequest", request });
  // The failure of the line has been shown already. Without a whole answer it is unknown what the
  // service did, so nothing is stored.
  if (answer.LineFailed) return {};
  // Refusals are handed over as well, because StoreCreatedFile can still accept one that names an
  // existing file. An update has no such case.
  if (!update) return StoreCreatedFile(answer);
  if (answer) return NumbersOfUpdatedFile();
  ShowMsg("Chyba při aktualizaci spisu: " + answer.Status + " - " + answer.ErrorText);
  return {};
}

// ---- a faculty's own service

// The answer is the document's identifier; it is empty after a failure.
QString FileCreation::CreateLegacyDocument() {
  const SpslAnswer answer =
      Post(Envelope(Block("ess:vlozDokument", Block("Dokument", FacultyProfile(profile_))), Prefixes::Faculty),
           "soap_dokument");
  try {
    if (LegacyText(answer, { 0 }) == LoadSpslConfig().SuccessCode) return LegacyText(answer, { 2, 0, 0 });
    // LegacyRefusal reads by position, too, and throws when the message is missing; the catch
    // below then reports that instead.
    Complain("Chyba při čtení ID: BBM " + LegacyRefusal(answer), answer, "SOAP_VratID_chyba");
  } catch (const Error& error) {
    Complain("Error při čtení ID z XML: " + error.Text, answer, "SOAP_VratID_error");
  }
  return {};
}

// The order of the two requests is fixed: the mark and the description of the file are built from
// the document's reference number, which is known only after the first. The numbers returned are
// the document's, whether or not a file follows.
ApplicantFile FileCreation::AtFacultyService() {
  const QString pid = CreateLegacyDocument();
  if (pid.isEmpty()) return {};
  const ApplicantFile numbers{ pid, ReferenceOfPid(pid) };
  bool numbered = false;
  // Tests whether the identifier goes on as a whole number after its first seven characters, or
  // eight at the second own service. "ABCDEFG123" passes with 123. One that ends with its prefix,
  // has other characters in the rest or exceeds the range of int does not, and then no file is
  // made.
  pid.mid(AtSecondOwnService() ? 8 : 7).toInt(&numbered);
  if (!numbered || IsOneOf(profile_.StudyType, "IOPRU")) return numbers;  // these kinds have no file

  const QString reference = Spisova_Znacka({ .Year = Of("USKR"),
                                             .StudyType = profile_.StudyType,
                                             .Field = Of("UOBOR"),
                                             .Cj = numbers.ReferenceNumber,
                                             .Program = AgendaLetter(),
                                             .Person = Of("UOIDENT"),
                                             .WebId = webId_ });
  // The document's profile is sent a second time, now inside the file, where it is marked as the
  // first one.
  const Text inside = Block("v:VlozenyDokument", { Block("v:Dokument", FacultyProfile(profile_)), FirstInFile() });
  const Text spis{ Identifier(FacultyUnit(profile_.StudyType)),
                   Identifier(FacultyIdentifier("OSB_ID", DefaultIfEmpty(profile_.ResponsiblePerson, "1"))),
                   Leaf("v:Popis", VratPopis("S", numbers.ReferenceNumber, row_)),
                   Leaf("v:SpisovaZnacka", reference),
                   Leaf("v:DatumCasVytvoreni", profile_.CreatedAt),
                   Leaf("v:TypDokumentu", "Pro uzel"),
                   RetentionLines(profile_.StudyType, profile_.LifelongLearning),
                   Block("v:VlozeneDokumenty", inside) };
  const SpslAnswer answer = Post(Envelope(Block("ess:vlozSpis", Block("Spis", spis)), Prefixes::Faculty), "soap_spis");
  try {
    if (LegacyText(answer, { 0 }) == LoadSpslConfig().SuccessCode) return numbers;
    Complain("Chyba při ukládání spisu: " + LegacyRefusal(answer), answer, "SOAP_Spis_error");
  } catch (const Error& error) {
    Complain("Chyba cteni XML: " + error.Text, answer, "SOAP_Spis_exception");
  }
  return {};
}

ApplicantFile FileCreation::Run() {
  if (row_.Empty()) {
    ShowMsg("Nenalezena data potřebná pro vytvoření čísla jednacího k přihlášce ID " + file_.Ident);
    return {};
  }
  // Comes after the test for a row, because the profile is read from its columns, and before both
  // paths, which use it.
  profile_ = Profile();
  return central_ ? AtCentralService() : AtFacultyService();
}

}  // namespace

ApplicantFile CreateApplicantSpis(const NewApplicantFile& file) {
  try {
    // Has to stand before the construction: FileCreation only compares with "W" and would look for
    // an application of any other source in NUCHA. Errors from its constructor, such as a failed
    // query, are caught below as well.
    if (file.Source != "N" && file.Source != "W") throw Error("Neznámý zdroj přihlášky " + Quoted(file.Source) + '.');
    return FileCreation(file).Run();
  } catch (const Error& error) {
    ShowMsg("Chyba při ukládání spisu: " + error.Text);
    return {};
  }
}

bool WebApplicationFileExists(const QString& webId, bool askService) {
  const QVariant identity = Value(R"(
    select max(m.NIA)
      from PRIHL2WUCHAMAIL p
      join WUCHAMAIL m on m.ID = p.IDU
     where p.IDPRIHL = :ID)",
                                  { { "ID", webId } });
  // max gives null when no linked mail has an identity. The answer is then no, and the service is
  // not asked.
  if (identity.isNull()) return false;
  // Without askService the known identity is enough for a yes. Otherwise an answer that is not Ok
  // counts as no file, even when the line failed. AtCentralService then tries to create one, and
  // StoreCreatedFile recognises a refusal that names a file already there.
  return !askService ||
         SendSpslRequest({ .Kind = SpslKind::FileProfile, .Params = { "TEVORPRIHLASKA", "SPW" + webId } }).Ok;
}
