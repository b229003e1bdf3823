/*
 * Brings files from the filing office into the database and tells the person once attachments are
 * processed. Fetch downloads one file from the records service into a private folder and throws on
 * failure; ExtractFilingOfficeFile turns that into a result for its callers. Attaching runs over
 * one delivery and puts a scan into the empty main row of a request, or stores files as
 * attachments of the application, collecting errors and new ids on the way. MergeFilingOfficeScans
 * uses Fetch directly and joins the scans into one PDF for a review.
 */
#include "domain/services/records_service/filing_office_files.h"

#include <QDir>
#include <QRegularExpression>

#include "common/private_folder.h"
#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/attachments/attachments.h"
#include "domain/documents/delivery/stored_documents.h"
#include "domain/documents/mail/templated_mail.h"
#include "domain/documents/pdf/pdf_kit.h"
#include "domain/services/records_service/document_actions.h"
#include "domain/services/records_service/document_operations.h"
#include "platform/files/file_bytes.h"
#include "platform/web/xml_element.h"
#include "shell/message_window.h"

// Both lists are split at "~" and matched by position, so a blank entry is skipped without
// shifting the names. "A-12-3~~B-7" with the names "x~y~z" gives 12-3 of A named x, and 7 of B
// named z. Only the first hyphen separates, so the later ones stay in the identifier.
std::vector<FilingOfficeFile> FilingOfficeFilesOf(const QString& ids, const QString& names) {
  std::vector<FilingOfficeFile> files;
  const QStringList pairs = ids.split('~');
  for (int i = 0; i < pairs.size(); ++i) {
    if (pairs[i].trimmed().isEmpty()) continue;
    files.push_back(
        { { pairs[i].section('-', 1).trimmed(), pairs[i].section('-', 0, 0).trimmed() }, names.section('~', i, i) });
  }
  return files;
}

// ---- fetching

// The sender chose the description, so it is a file's name only when it can be nothing else, on any system.
static QString FileNameOf(const XmlElement& file, QString id) {
  // Refuses path separators, other characters reserved in file names, control characters, names
  // that are empty or made of dots alone, and names longer than 120 characters. One that passes
  // cannot lead out of the folder it is saved in.
  static const QRegularExpression forbidden(R"([<>:"/\\|?*\x00-\x1F]|^\.*$|^.{121})");
  const QString description = file.Attribute("dmFileDescr");
  if (description.contains('.') && !description.contains(forbidden)) return description;
  // The identifier replaces the description, with anything but ASCII letters, digits, "_" and "-"
  // turned into "_", so it cannot hold a path either.
  id.replace(QRegularExpression("[^\\w-]"), "_");
  const QString type = file.Attribute("dmMimeType");
  if (!type.contains('/')) return id;
  if (type.section('/', 0, 0).toUpper() == "TEXT") return id + ".TXT";
  // Matching stops at the first other character: "image/svg+xml" gives "svg" and so the ending
  // ".svg".
  const QString ending = QRegularExpression("^[A-Za-z0-9.]*").match(type.section('/', 1)).captured();
  return id + (ending.contains('.') ? ending : '.' + ending);
}

static QString Fetch(const SpslId& id) {
  if (id.Value.isEmpty()) throw Error("SOAP-ENV:Neznáme identifikatory souboru. V NP se nepovedlo dohledat přílohu.");
  const SpslAnswer answer = RequestSpslFile("PODATELNA", id);
  if (!answer) throw Error(answer.ErrorText);
  const XmlElement* body = FindSoapElement(answer, {});
  // With two or more children the body itself is searched, otherwise its first child.
  const XmlElement* file = FindChildNode(ChildAt(body, 1) ? body : ChildAt(body, 0), "Soubor");
  // This must come before file is dereferenced below, and it keeps an answer without content from
  // being saved as an empty file.
  if (!FindChildNode(file, "dmEncodedContent")) throw Error("Odpověď spisové služby neobsahuje soubor.");
  // A random folder for each download lets files of the same name stand side by side while keeping
  // their names.
  const QString folder = PrivateFolder() + RandomString(10) + '/';
  QDir().mkpath(folder);
  const QString path = folder + FileNameOf(*file, id.Value);
  SaveFile(path, Base64ToStream(ChildText(file, "dmEncodedContent")));
  return path;
}

// Wraps Fetch for callers that do not expect an exception: either Path or ErrorText is set, and an
// empty Path means failure.
FetchedFile ExtractFilingOfficeFile(const SpslId& file, bool showErrors) {
  try {
    return { .Path = Fetch(file) };
  } catch (const Error& error) {
    if (showErrors) ShowMsg(error.Text);
    return { .ErrorText = error.Text };
  }
}

// ---- attaching

namespace {

constexpr qint64 kLargestScan = 48'000'000;

class Attaching {
 public:
  explicit Attaching(const FilingOfficeDelivery& delivery) : delivery_(delivery) {}
  AttachedFiles Run();

 private:
  bool Fail(const QString& text);
  QString FetchOrFail(const FilingOfficeFile& file);
  bool AttachScanToRequest(const FilingOfficeFile& file, int request, QString path = {});
  bool Store(const FilingOfficeFile& file, const QString& path);

  const FilingOfficeDelivery& delivery_;
  // Computed from delivery_, and used by hasRequest_ below, so these three members must keep their
  // order.
  const int request_ = delivery_.RequestId.toInt();
  // A RequestId that merely repeats the application is not a request of its own.
  const bool hasRequest_ = request_ != 0 && delivery_.RequestId != delivery_.Application;
  AttachedFiles result_;
};

// The newest text goes to the front, so a general message added last stands above its details. The
// constant false lets a caller fail in one return statement.
bool Attaching::Fail(const QString& text) {
  result_.Errors.prepend(text + '\r');
  return false;
}

QString Attaching::FetchOrFail(const FilingOfficeFile& file) {
  // A file that is already on disk is used as it is, without asking the service.
  if (!file.Path.isEmpty()) return file.Path;
  const FetchedFile fetched = ExtractFilingOfficeFile(file.Id);
  if (fetched.Path.isEmpty())
    result_.Errors = "Nepodařilo se připojit přílohu " + file.Name + ".\r" + fetched.ErrorText;
  return fetched.Path;
}

bool Attaching::AttachScanToRequest(const FilingOfficeFile& file, int request, QString path) {
  // The main row of a request is its own parent. It counts as empty when it has neither a scan nor
  // the identifier of a stored one.
  const QString emptyMainRow =
      "UPPID = UPPARENT and UPZADOST = :REQUEST and UPPSOUBOR is null and UPULOZISTEID is null";
  // The sign of the request number is dropped, as the row is looked up by its absolute value.
  QVariantMap values{ { "REQUEST", std::abs(request) } };
  // Asked before the download, so nothing is fetched for a request that has no empty main row. No
  // error text is added here; that is left to the caller.
  if (Value("select 1 from UPPRILOHA where " + emptyMainRow, values).isNull()) return false;
  if (path.isEmpty()) path = FetchOrFail(file);
  if (path.isEmpty()) return false;
  if (!IsSpslAllowedFile(path)) return Fail("Nepovolený typ souboru, nahrávání bude přerušeno.");
  if (QFileInfo(path).size() > kLargestScan) return Fail("Příliš velký soubor, nahrávání bude přerušeno.");
  try {
    values.insert({ { "ENDING", QFileInfo(path).suffix().toLower() }, { "SCAN", LoadFile(path) } });
    // The condition is repeated in the update so that a scan stored since the check above is not
    // overwritten; no changed row then ends in the failure below.
    if (Change("update UPPRILOHA set UPPTYPS = :ENDING, UPPSOUBOR = :SCAN where " + emptyMainRow, values) > 0)
      return true;
  } catch (const Error& error) {
    Fail(error.Text);
  }
  return Fail("Nepodařilo se uložit scan žádosti.");
}

bool Attaching::Store(const FilingOfficeFile& file, const QString& path) {
  // The user is asked for the type when the delivery names none or when there is no separate
  // request.
  NewAttachment wanted{ .OwnerKind = kAttachmentOfApplication,
                        .Owner = delivery_.Application.toInt(),
                        .Year = delivery_.Year,
                        .Type = delivery_.Type,
                        .FileName = path,
                        .AskType = delivery_.Type.isEmpty() || !hasRequest_,
                        .NoFile = NoFileBox::NeverTicked,
                        .Caption = file.Name,
                        .RequestOrApplication = request_,
                        .ScanAttached = delivery_.ScanAttached,
                        .AllowCancel = delivery_.AllowCancel };
  InsertedAttachment inserted = InsertAttachment(wanted);
  // Type OBZ means the scan of the request itself, so the file goes into that request's main row.
  // If it cannot, another type is asked for until one other than OBZ is chosen or the insertion
  // yields nothing.
  while (inserted && delivery_.ScanAttached && inserted.Type == "OBZ") {
    if (AttachScanToRequest(file, inserted.Request != 0 ? inserted.Request : request_, path)) return true;
    ShowMsg("Typ přílohy OBZ již nelze vložit, u žádosti už je scan přiložen, zvolte jiný typ přílohy.");
    // Both changes are needed: otherwise the next round would start from the same type again.
    wanted.AskType = true;
    wanted.Type.clear();
    inserted = InsertAttachment(wanted);
  }
  if (!inserted) return false;
  try {
    // nvl keeps what the row already holds when the delivery has no reference number or the
    // insertion gave no positive request number.
    Change(R"(
      update UPPRILOHA
         set UPSPSLNAZEVS = :NAME, UPSPSLCJ = nvl(:CJ, UPSPSLCJ), UPZADOST = nvl(:REQUEST, UPZADOST)
       where UPPID = :ID)",
           { { "NAME", file.Name },
             { "CJ", delivery_.Cj },
             { "REQUEST", inserted.Request > 0 ? QVariant(inserted.Request) : QVariant() },
             { "ID", inserted.Id } });
  } catch (const Error& error) {  // the next attempt attaches the file again
    Attempt([&] { Change("delete from UPPRILOHA where UPPID = :ID", { { "ID", inserted.Id } }); });
    return Fail(error.Text);
  }
  // The id is reported only after the row is complete. A scan put into a request's main row
  // returns earlier and adds none.
  result_.NewIds << QString::number(inserted.Id);
  return true;
}

AttachedFiles Attaching::Run() {
  const std::vector<FilingOfficeFile>& files = delivery_.Files;
  // A single scan for a known request needs no choice of type, so it skips Store and goes straight
  // into the request.
  if (delivery_.ScanAttached && files.size() == 1 && hasRequest_) {
    result_.Ok = AttachScanToRequest(files[0], request_) || Fail("Nepodařilo se připojit scan " + files[0].Name + '.');
    return result_;
  }
  for (const FilingOfficeFile& file : files) {
    const QString path = FetchOrFail(file);
    if (!path.isEmpty() && Store(file, path)) continue;
    result_.Ok = false;
    // A failed download ends the run without a question, and after the last file there is nothing
    // left to ask about. The comparison of addresses works because file is a reference into the
    // same vector; with a copy it would never match. Files attached before the break stay
    // attached.
    if (path.isEmpty() || &file == &files.back()) break;
    if (!AskYesNo("Nepodařilo se zpracovat přílohu " + file.Name +
                      " z podatelny, přejete si pokračovat v zpracovávání dalších příloh",
                  true))
      break;
  }
  return result_;
}

}  // namespace

AttachedFiles AttachFilingOfficeFiles(const FilingOfficeDelivery& delivery) { return Attaching(delivery).Run(); }

bool MergeFilingOfficeScans(const std::vector<FilingOfficeFile>& files, const QString& reviewId, QString& errors) {
  errors.clear();
  // No files is a success, and the review keeps the document it has.
  if (files.empty()) return true;
  const WorkFile output;
  QString failure;
  try {
    PdfKit merged;
    merged.CreateMemDocument();
    for (const FilingOfficeFile& file : files) {
      // Set ahead of each step, so that the single catch below can say which one failed.
      failure = "Nepodařilo se načíst přílohu " + file.Name + ".\r";
      const QString path = Fetch(file.Id);
      failure = "Chyba vytvoření PDF dokumentu: ";
      PdfKit scan;
      scan.LoadFromFile(path);
      merged.AddPagesFrom(scan);
    }
    merged.SaveToFile(output.Path);
    failure = "Chyba uložení PDF dokumentu do DOCY: ";
    // The new document and its link from the review belong together: when no review has the id,
    // the error skips Commit.
    DbTransaction together;
    const int document = InsertStoredDocument("PREZKUM", LoadFile(output.Path));
    if (Change("update SPREZKUMY set ZADOSTPDF = :DOCUMENT where ID = :ID",
               { { "DOCUMENT", document }, { "ID", reviewId } }) == 0)
      throw Error("Žádost " + reviewId + " neexistuje.");
    together.Commit();
  } catch (const Error& error) {
    // The added line end keeps errors from being empty after a failure, which the return value
    // depends on.
    errors = failure + error.Text + '\r';
  }
  return errors.isEmpty();
}

// ---- telling the person

static TemplatedMail ProcessedMail(const ProcessedAttachments& attachments) {
  QStringList names, englishNames;
  for (const QString& id : attachments.Ids) {
    const QString type =
        Value("select UPPAPLIKACE from UPPRILOHA where UPPID = :ID", { { "ID", id.trimmed() } }).toString();
    // An attachment that no longer exists or has no type is left out of both lists, so the Czech
    // and English names stay in step.
    if (type.isEmpty()) continue;
    names << GetCodeName("TYPYPRILOH", type);
    englishNames << GetCodeNameEn("TYPYPRILOH", type);
  }
  TemplatedMail mail{ .Template = "pisemnost_zpracovani",
                      .Faculty = CurrentFaculty,
                      .Tags = { { "<pisemnost>", names.join(", ") },
                                { "<pisemnost_en>", englishNames.join(", ") },
                                { "<uident>", attachments.Application },
                                { "<sident>", attachments.Study },
                                { "<datum>", attachments.Date },
                                { "<cj>", attachments.Cj },
                                { "<fakulta>", GetCodeName("FAK", attachments.Faculty).trimmed() },
                                { "<fakulta_en>", GetCodeNameEn("FAK", attachments.Faculty).trimmed() } } };
  // The agenda decides whether the person is looked up through the application, whose table
  // depends on its identifier, or through the study.
  if (WorksOnApplications()) {
    const QString& id = attachments.Application;
    mail.Application = "uchazec";
    mail.Applications = { id };
    mail.Persons = {
      Value("select UOIDENT from " + ApplicationTable(id) + " where UIDENT = :ID", { { "ID", id } }).toString()
    };
  } else {
    mail.Application = "student";
    mail.Studies = { attachments.Study };
    mail.Persons = {
      Value("select SOIDENT from STUDIUM where SIDENT = :ID", { { "ID", attachments.Study } }).toString()
    };
  }
  return mail;
}

void SendAttachmentProcessedMail(const ProcessedAttachments& attachments) {
  if (!IsOneOf(AgendaLetter(), "SU")) {
    ShowMsg("Nelze odeslat e-mail o přijetí přílohy.\r\nNedostatečná data (modul)");
    return;
  }
  QStringList reasons;
  try {
    TemplatedMail mail = ProcessedMail(attachments);
    // The mail holds a pointer to this local list, which therefore has to outlive the sending.
    mail.Errors = &reasons;
    // A refusal and an exception both lead to the one message at the end, with whatever reasons
    // were collected.
    if (SendMailNG(mail)) return;
  } catch (const Error& error) {
    reasons << error.Text;
  }
  ShowMsg((QStringList{ "Odeslání e-mailu o zpracování přílohy se nezdařilo." } + reasons).join("\r\n"));
}
