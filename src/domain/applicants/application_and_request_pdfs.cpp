/*
 * Turns the PDF of an application or of a request into an attachment and then files it with the
 * records service. Both paths store the attachment first and mark its row afterwards, so a failed
 * filing leaves the attachment in place. For an application the web prints the PDF, and it is
 * stored only once. For a request the caller brings the file, which may first get a barcode.
 */
#include "domain/applicants/application_and_request_pdfs.h"

#include <QFile>

#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "domain/applicants/file_commands.h"
#include "domain/applicants/filing_documents.h"
#include "domain/documents/attachments/attachments.h"
#include "domain/documents/pdf/pdf_a_and_signature_tests.h"
#include "domain/documents/pdf/pdf_pages.h"
#include "domain/services/records_service/registration_numbers.h"
#include "domain/services/web_application/web_prints.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

// Sets the column and, for what came through the filing office, its record there.
static void MarkAttachment(int attachment, const QString& column, const QString& value,
                           const FilingOfficeRecord& filingOffice) {
  // The column name becomes part of the statement's text and only the value is bound, so pass
  // column names fixed in the code. With an empty filing office record its three columns keep what
  // they hold.
  QString columns = column + " = :HODNOTA";
  QVariantMap values{ { "ID", attachment }, { "HODNOTA", value } };
  if (!filingOffice.Document.Value.isEmpty()) {
    columns += ", UPSPSLPODID = :PODID, UPSPSLPODZDROJ = :ZDROJ, UPSPSLPID = :PID";
    values.insert({ { "PODID", filingOffice.Document.Value },
                    { "ZDROJ", SourceWordOf(filingOffice.Document.Source) },
                    { "PID", filingOffice.Barcode } });
  }
  Change("update UPPRILOHA set " + columns + " where UPPID = :ID", values);
}

// ---- the application

static bool HasApplicationPdf(const SpslCase& matter) {
  // Either key is enough for a match, so a PDF stored under the web key alone also counts.
  return !Value("select 1 from UPPRILOHA where UPPAPLIKACE = 'PRIHL' and (UPUIDENT = :ID or UPUWEBID = :WEB)",
                { { "ID", matter.Ident }, { "WEB", matter.WebId } })
              .isNull();
}

// Returns the new attachment; 0 = there is none.
static int StoreApplicationPdf(Dataset& application, const SpslCase& matter) {
  constexpr int kPaperApplication = 10, kWebApplication = 20;
  const QString year = application["USKR"].Text();
  const bool web = !matter.WebId.isEmpty();
  // With a web key the print is asked for by that key; otherwise by the year and the application's
  // own key.
  WebPrint print{ .Record = application,
                  .Document = web ? kWebApplication : kPaperApplication,
                  .Params = web ? "?redir=tisk_pdf&uident=" + matter.WebId
                                : "?skr=" + year + "&prihlaska=D&typprot=0&uident[]=" + matter.Ident,
                  .Language = "CZE",
                  .Name = "PRIHL" + year,
                  .ToWorkFolder = true,
                  .ShowMessages = false };
  if (!PrintDocumentViaWeb(print)) return 0;
  // The printed file is only a working copy. The guard removes it on every way out from here, also
  // when a PDF was stored meanwhile or the insert throws.
  const auto remove = qScopeGuard([&] { QFile::remove(print.FileName); });
  if (HasApplicationPdf(matter)) return 0;  // the web application may have stored it meanwhile
  return InsertAttachment({ .OwnerKind = kAttachmentOfApplication,
                            .Owner = matter.Ident.toInt(),
                            .Year = year,
                            .Type = "PRIHL",
                            .FileName = print.FileName,
                            .AskType = false })
      .Id;
}

void FileApplicationPdf(Dataset& application, const QString& referenceNumber, const FilingOfficeRecord& filingOffice) {
  const SpslCase matter = ApplicantCase(application);
  if (HasApplicationPdf(matter)) return;
  // Where this test is false for the faculty, a paper application goes on and gets the paper print
  // in StoreApplicationPdf.
  if (IsSpslActive(CurrentFaculty, true) && matter.WebId.isEmpty())
    return void(ShowMsg("Nejedná se o elektronickou přihlášku, PDF přihlášky nebude vytvořeno."));
  if (ReadFispodat("SPSLSZ", { .Application = matter.Ident, .WebId = matter.WebId, .Extra = "VERZE = 2" }).isEmpty())
    return void(ShowMsg("Není založen spis uchazeče, zpracování příhlášky do spisové služby není možné."));
  // From here on the PDF is stored. A later call finds it and ends at the first test, whatever
  // happens to the filing below.
  const int attachment = StoreApplicationPdf(application, matter);
  if (!attachment) return;

  // One reference number can have several records; the one with the lowest SPSLID is taken. Source
  // and key are joined into one identifier, which the upload needs as the document to attach to.
  const QString document =
      Value("select ZDROJ || UIDENT from FISPODAT where CJ = :CJ and UIDENT is not null order by SPSLID",
            { { "CJ", referenceNumber } })
          .toString();
  if (document.isEmpty()) return;
  const AttachmentUpload upload = UploadAttachment(matter, attachment, { document, GetZdrojTyp(kSourcePersonFile) },
                                                   QString("PRIHLASKA-%1-%2FILE").arg(CurrentFaculty).arg(attachment));
  // The reference number is written only after the upload has succeeded, so a filled UPSPSLCJ here
  // means a filed PDF. The messages below tell a file that was stored but not joined to its
  // document from one that was not stored at all.
  if (upload.Answer) return MarkAttachment(attachment, "UPSPSLCJ", referenceNumber, filingOffice);
  ShowMsg((upload.Stored ? "Nepodařilo se vložit přihlášku k dokumentu v SPSL.\r"
                         : "Nepodařilo se založit přihlášku do SPSL.\r") +
          upload.Answer.ErrorText);
}

// ---- a request

QString AttachmentTypeOfRequest(const QString& requestType) {
  static const QMap<QString, QString> types{ { "U", "UPPZ" },  { "N", "NTPZ" },   { "M", "MOD" },
                                             { "F", "NOSTR" }, { "P", "ODVROZ" }, { "R", "PROSKOL" },
                                             { "S", "DFPZ" },  { "Z", "DFZA" },   { "O", "JIPU" } };
  // Codes are matched exactly, capitals included: N gives NTPZ, while an unlisted or empty code
  // falls back to OBZ.
  return types.value(requestType, "OBZ");
}

// The file to store; none when the user gave up.
static std::optional<QString> WithBarcode(const RequestPdf& request) {
  // The file stays as it is when there is none, when it already has a document in the filing
  // office, outside the university, or when barcode or reference number is missing. An empty name
  // is thus a valid answer, different from the empty optional after a cancel.
  if (request.FileName.isEmpty() || !request.FilingOffice.Document.Value.isEmpty() || !AtUniversity() ||
      request.Barcode.isEmpty() || request.ReferenceNumber.isEmpty())
    return request.FileName;
  // The question is asked only when the faculty parameter is on and the PDF is signed. In all
  // other cases stamping is tried with AllowSigned false.
  const bool breaksSignature = GetFacultyParams().pmTiskSpSlJID && IsPdfSigned(request.FileName);
  if (breaksSignature) {
    const int answer = ShowMessageDlgCz(
        { .Caption = "Info import",
          .Text =
              "Importovaná příloha obsahuje el. podpis/pěčeť. Při generování CK o tento podpis/pečeť příjde. Přejete si:",
          .Buttons = { mrYes, mrNo, mrCancel },
          .Default = mrYes,
          .YesCaption = "Zach. el.p.",
          .NoCaption = "Gener. CK",
          .CancelCaption = "Přerušit" });
    // Yes keeps the signature and gives up the barcode, No does the reverse. Any other answer,
    // such as closing the window with Cancel, ends the whole action before anything is stored.
    if (answer == mrYes) return request.FileName;
    if (answer != mrNo) {
      ShowMsg("Akce přerušena užívatelem");
      return {};
    }
  }
  QString date;
  const ChangedPdf stamped = StampBarcodeOnPdf({ .FileName = request.FileName,
                                                 .Barcode = request.Barcode,
                                                 .BarcodeText = request.ReferenceNumber,
                                                 .AllowSigned = breaksSignature },
                                               date);
  // A failed stamping does not stop the import: its message is shown and the original file is
  // stored without a barcode.
  if (!stamped.OutFile.isEmpty()) return stamped.OutFile;
  if (!stamped.Message.isEmpty()) ShowMsg(stamped.Message);
  return request.FileName;
}

bool StoreRequestPdfAsAttachment(Dataset& application, const RequestPdf& request) {
  if (!WorksOnApplications()) return false;
  const std::optional<QString> file = WithBarcode(request);
  if (!file) return false;
  const QString ident = application["UIDENT"].Text(), year = application["USKR"].Text();
  // This insert stands before the try, so its errors reach the caller, while those of the marking
  // and filing below are shown here. Without a file the box for a missing file is ticked for good.
  const int attachment = InsertAttachment({ .OwnerKind = kAttachmentOfApplication,
                                            .Owner = ident.toInt(),
                                            .Year = year,
                                            .Type = AttachmentTypeOfRequest(request.RequestType),
                                            .FileName = *file,
                                            .AskType = false,
                                            .NoFile = file->isEmpty() ? NoFileBox::AlwaysTicked : NoFileBox::Free,
                                            .Caption = request.RequestTypeName,
                                            .RequestOrApplication = request.RequestId.toInt() })
                             .Id;
  if (!attachment) return false;
  // A false result from here on does not mean that nothing was stored: the attachment already
  // exists and only its marking or filing went wrong.
  try {
    // It belongs to its request whatever becomes of the filing, or a later run would file it as a document of its own.
    MarkAttachment(attachment, "UPPNAZEVS", "zadost_" + request.RequestType + '_' + ident, request.FilingOffice);
    // The empty record leaves the filing office columns as the call above has set them. A request
    // without a positive key gets no link.
    if (request.RequestId.toInt() > 0) MarkAttachment(attachment, "UPZADOST", request.RequestId, {});
    // Where nothing is to be filed, storing the attachment is already the full success.
    if (!IsSpslActive(CurrentFaculty, true) || !KeepsApplicantFile(application)) return true;
    return FileDocumentToApplicantFile({ .Application = ident,
                                         .WebId = application["UWEBID"].Text(),
                                         .Year = year,
                                         .Attachments = { QString::number(attachment) },
                                         .RequestId = request.RequestId,
                                         .AskOnFailure = true })
        .Ok;
  } catch (const Error& error) {
    return !ShowMsg(error.Text);
  }
}
