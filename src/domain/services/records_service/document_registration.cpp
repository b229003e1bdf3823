/*
 * Registers a document of a study or an application at the records service, and sends the content
 * of documents there. Registration::Run opens the person's row, creates the document unless one is
 * given, settles it, puts it into its file and then takes its numbers. The steps share person_,
 * the document's identifier and result_; a step that fails leaves its reason in result_ and
 * returns false, which skips those that depend on it. SendDocumentFileToSpsl is a way of its own:
 * its steps throw, and the text of the error becomes part of the caller's message.
 */
#include "domain/services/records_service/document_registration.h"

#include <QFileInfo>

#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/text/separated_text.h"
#include "common/text/text_functions.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/documents/delivery/stored_documents.h"
#include "domain/services/records_service/document_actions.h"
#include "domain/services/records_service/document_operations.h"
#include "domain/services/records_service/document_profile.h"
#include "domain/services/records_service/registration_numbers.h"
#include "platform/house.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

namespace {

class Registration {
 public:
  explicit Registration(const DocumentRegistration& document) : document_(document) {}
  RegisteredDocument Run();

 private:
  bool Fail(const QString& error, const QString& heading = {});
  bool FailAnswered(const SpslAnswer& answer, const QString& heading = {});
  bool OpenStudent();
  bool OpenApplicant();
  bool Create();
  bool Settle();
  bool PutIntoFile();
  void TakeNumbers();
  SpslCase Matter() { return { .Name = PersonNameOf(&person_), .Ident = document_.Ident }; }
  SpslId Id() const { return { sourceId_, GetZdrojTyp(sourceKind_) }; }

  // The reference means that the caller's DocumentRegistration must outlive this object. It has to
  // stay ahead of given_ and sourceId_, which are initialised from it in the order of declaration.
  const DocumentRegistration& document_;
  const bool given_ = !document_.Given.isEmpty();
  const QDateTime now_ = Clock();
  Query person_;
  QString fileMark_, fileId_;  // of an applicant
  // Prefix "A", faculty "11" and delivery 42 give "A-11-42". Run may replace it with the
  // identifier of a given document.
  QString sourceId_ = document_.SourcePrefix + '-' + CurrentFaculty + '-' + QString::number(document_.DeliveryId);
  int sourceKind_ = kSourceDocument;
  CreatedSpslDocument created_;
  RegisteredDocument result_;
};

bool Registration::Fail(const QString& error, const QString& heading) {
  // ErrorText takes the heading only when there is no error text, while the window shows both. The
  // false result lets a step return Fail directly.
  result_.ErrorText = DefaultIfEmpty(error, heading);
  if (document_.ShowErrors) ShowMsg(heading.isEmpty() ? error : heading + '\r' + error);
  return false;
}

bool Registration::FailAnswered(const SpslAnswer& answer, const QString& heading) {
  result_.LineFailed = answer.LineFailed || !answer.Xml;
  return Fail(answer.ErrorText, heading);
}

bool Registration::OpenStudent() {
  person_.SetSql("select SPRIJMENI, SJMENO, SSPIS, SFINANCE, SFAK from STUD where SIDENT = :ID",
                 { { "ID", document_.Ident } });
  person_.Open();
  const bool ownScheme =
      person_["SFINANCE"].Text() == "11" && SameCode(Settings().FacultyCodeG, person_["SFAK"].Text());
  // Without its file the first document of a study would lie in none, whichever command makes it.
  const bool needsFile = person_["SSPIS"].IsNull() && !ownScheme;
  // GetStudentTypedSpis runs only when the study needs a file, and Fail only when that call
  // returns false.
  return !needsFile || GetStudentTypedSpis(document_.Ident) ||
         Fail("Nepodařilo se založit spis studenta, zpracování dokumentu do spisové služby je přerušené.");
}

bool Registration::OpenApplicant() {
  // Unlike for a study, a missing file is not made here: the registration ends before a document
  // is created.
  fileMark_ =
      ReadFispodat("SPSLSZ", { .Application = document_.Ident, .WebId = document_.WebId, .Extra = "VERZE = 2" });
  if (fileMark_.isEmpty())
    return Fail("Není založen spis uchazeče, zpracování dokumentu do spisové služby není možné.");
  const bool web = !document_.WebId.isEmpty();
  fileId_ = ApplicantFileId(document_.Ident, document_.WebId);
  // The first table that has the application leaves its row open in person_, where later steps
  // read the columns by name. The left joins keep the application even without a referent or a row
  // in FISPODAT.
  for (const char* table : { "NUCHA", "AUCHA" }) {
    person_.Close();
    person_.SetSql(QString(R"(
      select w.UIDENT, w.UOIDENT, w.UUSTAV, w.UPRIJMENI, w.UJMENO, r.SPISID, d.DENIKROK, d.DENIKPORADI
        from %1 w
        left join REFERENT r on r.KOD = w.UREF
        left join FISPODAT d on d.ZDROJ = :SOURCE and d.UIDENT = w.%2
       where w.%2 = :ID
       order by w.UIDENT, d.SPSLID)")
                       .arg(table, web ? "UWEBID" : "UIDENT"),
                   { { "SOURCE", web ? "W" : "N" }, { "ID", web ? document_.WebId : document_.Ident } });
    person_.Open();
    if (!person_.Empty()) break;
  }
  return true;
}

bool Registration::Create() {
  created_ = CreateSpslDocument({ .DocumentType = document_.DocumentType,
                                  .Title = document_.Name,
                                  .DocumentId = sourceId_,
                                  .SourceKind = sourceKind_,
                                  .DocumentKind = document_.DocTypeKind,
                                  .Incoming = document_.Incoming,
                                  .Ident = document_.Ident,
                                  .FileMark = fileMark_,
                                  .CreatedAt = now_,
                                  .Person = &person_ });
  return created_ || FailAnswered(created_);
}

bool Registration::Settle() {
  // Nothing to settle counts as success, so Run goes on to the file.
  if (!document_.Settle || IsCallForFee(document_.DocumentType)) return true;
  const SpslAnswer answer = SettleSpslDocument(Matter(), Id());
  return answer || FailAnswered(answer, "Nepodařilo se označit dokument ve SPSL za vyřízený.");
}

bool Registration::PutIntoFile() {
  if (IsSpslActiveStudent(true)) return true;  // the service finds the typed file by the study
  // The first document of a file has the file's own number, and is in it already.
  if (given_ && document_.Given.value(3) == ColumnText(&person_, "DENIKPORADI") &&
      document_.Given.value(4) == ColumnText(&person_, "DENIKROK")) {
    return true;
  }
  const SpslAnswer answer = InsertDocumentIntoSpis({ .PersonName = Matter().Name,
                                                     .Ident = document_.Ident,
                                                     .DocumentId = sourceId_,
                                                     .SourceKind = sourceKind_,
                                                     .SpisId = fileId_ });
  return answer || FailAnswered(answer, "Nepodařilo se založit dokument do SPSL.");
}

// An applicant's document gets its final number only inside the file.
void Registration::TakeNumbers() {
  // A given document was not created in this run, so created_ holds no numbers for it.
  if (IsSpslActiveApplicant(true) || (given_ && IsSpslActiveStudent())) {
    const SpslProfile profile = QuerySpslDocumentProfile(Matter(), Id());
    // result_ is replaced as a whole, so Fail has to come after this line, or its ErrorText would
    // be lost.
    result_ = { .ReferenceNumber = profile.ReferenceNumber, .Pid = profile.BarCode, .Created = profile.Created };
    if (!profile.Ok) Fail(profile.ErrorText, "Nepodařilo se ověřit ČJ.");
  } else {
    result_ = { .ReferenceNumber = created_.ReferenceNumber, .Pid = created_.BarCode };
  }
  if (result_.ReferenceNumber.isEmpty() && result_.ErrorText.isEmpty()) Fail("Spisová služba nevrátila číslo jednací.");
}

RegisteredDocument Registration::Run() {
  if (!(WorksOnStudies() ? OpenStudent() : OpenApplicant())) return result_;
  // The first two values of Given are the document's identifier and the name of its source. They
  // replace those built from the delivery, so settling, filing and returning address the document
  // that is there already.
  if (given_ && IsSpslActive()) {
    sourceId_ = document_.Given[0];
    sourceKind_ = SourceKindFromName(document_.Given.value(1));
  }
  if (!given_ && !Create()) return result_;
  if (Settle() && PutIntoFile()) TakeNumbers();
  if (result_.Created.isEmpty()) result_.Created = now_.toString("dd.MM.yyyy HH:mm:ss");
  // The return comes after the numbers have been taken; when it fails, they stay in the result
  // beside the error text.
  if (document_.ReturnAfter && !result_.ReferenceNumber.isEmpty()) {
    const SpslAnswer answer = ReturnSpslDocument(Matter(), Id());
    if (!answer) Fail(answer.ErrorText, "Nepodařilo se označit dokument ve SPSL za nevyřízený.");
  }
  return result_;
}

// ---- the PDF of a document; each step throws the end of the caller's text

void Require(const SpslAnswer& answer, const char* failure) {
  if (!answer) throw Error(failure + answer.ErrorText);
}

SpslId FindFilingOfficeFile(const SpslCase& matter, const SpslId& record, const QString& fileName) {
  ProfileQuestion question{ .Names = { "HodnotaID", "ZdrojID" }, .FileDescription = fileName };
  question.Path << "OdkazyNaSoubory"
                << "dmFileLink"
                << "Identifikator";
  const QString found = record.Source.isEmpty() ? QString() : ReadSpslDocumentProfile(matter, record, question);
  // The two names come back joined, so "~" alone means an answer without a matching link. The
  // search is then repeated without the file name, and since that call has an empty name, it
  // cannot repeat again.
  if (found == "~" && !fileName.isEmpty()) return FindFilingOfficeFile(matter, record, {});
  if (found.isEmpty() || found.startsWith('~')) throw Error("se nepodařilo dohledat informace ve spisovce o souboru ");
  // "123~ABC" gives the value 123 and the source ABC; whatever follows the first "~" belongs to
  // the source.
  return { found.section('~', 0, 0), found.section('~', 1) };
}

SpslFileLink LinkOf(const DocumentFile& file, Dataset& row) {
  const QString own = DocumentSourceId(file.DeliveryId);
  // An own identifier "A-11-42" of delivery 42 gives the file "A-11-42FILE". The same delivery
  // gives the same name again, so a second sending can meet the file of the first.
  SpslFileLink link{ .Document = SpslDocumentOf(file.DeliveryId),
                     .File = { own.section('-', 0, 1) + '-' + QString::number(file.DeliveryId) + "FILE",
                               GetZdrojTyp(kSourceStoredFile) },
                     .DocumentType = file.DocumentType,
                     .Accept1002 = true };
  if (file.SourceId.contains("DORUCENKA", Qt::CaseInsensitive)) {
    // A receipt becomes a further file of the document that it belongs to.
    link.File.Value = file.SourceId + "FILE";
  } else if (link.Document.Value != own) {
    // This document carries an identifier other than our own, so the name of its file cannot be
    // derived and has to be asked for.
    link.File = FindFilingOfficeFile({ .Name = file.Surname + ' ' + file.FirstName, .Ident = file.Ident },
                                     link.Document, row["IMPORTFILENAME"].Text());
  }
  return link;
}

SpslUpload UploadOf(const DocumentFile& file, Dataset& row) {
  // Accept1001 lets the upload of an existing file come back as a success, which SendFile
  // recognises by its status. Delivery 0 gives an empty DeliveryId, so no numbers are stored.
  SpslUpload upload{ .Name = file.Description,
                     .Extension = file.Extension,
                     .Content = row["DOCUMENT"].Text(),
                     .Accept1001 = true,
                     .DeliveryId = file.DeliveryId == 0 ? QString() : QString::number(file.DeliveryId) };
  // A given file replaces content, name and extension alike: "letter.final.pdf" gives
  // "letter.final" and "pdf". An empty file ends with the same error as one that is not there.
  if (!file.FileName.isEmpty()) {
    const QFileInfo given(file.FileName);
    upload.Content = given.isFile() ? FileToBase64(file.FileName) : QString();
    upload.Name = given.completeBaseName();
    upload.Extension = given.suffix();
    if (upload.Content.isEmpty()) throw Error("se nepodařilo načíst soubor " + given.fileName() + '.');
  }
  if (upload.Content.isEmpty()) throw Error("se nepodařilo načíst soubor z databáze.");
  return upload;
}

void SendFile(const DocumentFile& file) {
  // In programs on applications the reference number must stand in FISPODAT before anything is
  // sent; a missing row and a null ZDROJ are refused alike.
  if (WorksOnApplications() &&
      Value("select ZDROJ from FISPODAT where CJ = :CJ", { { "CJ", file.ReferenceNumber } }).isNull()) {
    throw Error("se nepodařilo načíst číslo jednací příhlášky.");
  }
  QueryRows row = Rows(R"(
    select r.SPSLPODID, r.SPSLPODZDROJ, r.IMPORTFILENAME, d.DOCUMENT
      from DORUCOVANI r
      left join DOCY d on d.DOCID = r.DOCYID
     where r.ID = :ID)",
                       { { "ID", file.DeliveryId } });
  const SpslFileLink link = LinkOf(file, row);
  SpslUpload upload = UploadOf(file, row);
  upload.File = link.File;
  const SpslActing acting{ .Ident = file.Ident,
                           .PersonName = file.Surname + ' ' + file.FirstName,
                           .Actor = file.Actor };

  const SpslAnswer uploaded = UploadSpslFile(acting, upload);
  Require(uploaded, "se nepodařilo založit soubor do SPSL ");
  // The file exists already, so it is taken out of the document, uploaded as a new version and
  // attached again below. Accept1001 is unset because a second 1001 would mean that the new
  // version was not taken.
  if (uploaded.Status == "1001") {
    Require(RemoveFileFromSpslDocument(acting, link), "se nepodařilo vyjmout soubor z dokumentu ");
    upload.NewVersion = true;
    upload.Accept1001 = false;
    const SpslAnswer renewed = UploadSpslFile(acting, upload);
    if (!renewed) AttachFileToSpslDocument(acting, link);  // the document must not stay without any file
    Require(renewed, "se nepodařilo založit novou verzi souboru do SPSL ");
  }
  Require(AttachFileToSpslDocument(acting, link), "se nepodařilo připojit soubor k dokumentu ");
}

}  // namespace

RegisteredDocument RegisterDocumentInSpsl(const DocumentRegistration& document) {
  // AtRecordsService, when set, takes over the whole registration, and no Registration is built.
  return AtRecordsService ? AtRecordsService(document) : Registration(document).Run();
}

bool SendDocumentFileToSpsl(const DocumentFile& file, QString& error) {
  // Until the end the service may hold an earlier version. The mark makes the dispatch send the stored one first, also
  // when the program or its connection ends in the middle.
  const auto mark = [&](const char* value) {
    // A file given by name is not the stored document, so its row gets no mark.
    if (!file.FileName.isEmpty()) return;
    Change("update DORUCOVANI set SPSLSEND = :MARK where ID = :ID and DATUMODESLANI is null",
           { { "MARK", value }, { "ID", file.DeliveryId } });
  };
  try {
    mark("A");
    SendFile(file);
    // Reached only when SendFile has not thrown; after a failure the "A" stays in the row.
    Attempt([&] { mark(""); });
    return true;
  } catch (const Error& failure) {
    error = file.Ident + " - " + file.Surname + ' ' + file.FirstName + ' ' + failure.Text;
  }
  return false;
}
