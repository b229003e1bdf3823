// Requests of students that came to the filing office: the clerk enters them in the window of requests, and gets the
// date, the reference number and the files from the document.
#include "common/sql/locked_row.h"
#include "common/sql/transactions.h"
#include "domain/documents/attachments/attachments.h"
#include "domain/requests/review_request_editor.h"
#include "domain/requests/review_request_rules.h"
#include "domain/services/filing_office/document_takeover.h"
#include "domain/services/filing_office/inbox_window.h"
#include "programs/student/window/main_window.h"
#include "shell/message_window.h"

// One PDF becomes the request as it was handed in; anything else its attachments. All are stored or none.
static void StoreFiles(const InboxDocument& document, int request) {
  const bool allPdf = std::all_of(document.Files.begin(), document.Files.end(), [](const FilingOfficeFile& file) {
    return file.Name.endsWith(".pdf", Qt::CaseInsensitive);
  });
  QString errors;
  if (allPdf && MergeFilingOfficeScans(document.Files, QString::number(request), errors)) return;
  const QString year = Value("select SKR from SPREZKUMY where ID = :ID", { { "ID", request } }).toString();
  QVariantList stored;
  auto takeBack = qScopeGuard([&stored] {
    Attempt([&] { Change("delete from UPPRILOHA where UPPID = :ID", { { "ID", stored } }); });
  });
  for (const FilingOfficeFile& file : document.Files) {
    const FetchedFile fetched = ExtractFilingOfficeFile(file.Id);
    if (fetched.Path.isEmpty()) throw Error("Nepodařilo se připojit přílohu " + file.Name + ". " + fetched.ErrorText);
    const InsertedAttachment attachment = InsertAttachment({ .OwnerKind = kAttachmentOfReview,
                                                             .Owner = request,
                                                             .Year = year,
                                                             .FileName = fetched.Path,
                                                             .NoFile = NoFileBox::NeverTicked,
                                                             .Caption = file.Name });
    if (!attachment) throw Error("Nepodařilo se připojit přílohu " + file.Name + ".");
    stored << attachment.Id;
  }
  takeBack.dismiss();
}

static bool StoreMissingFiles(const InboxDocument& document) {
  if (document.Files.empty()) return false;
  const Where left(R"(SPSLPODID = :DOCUMENT and SPSLPODZDROJ = :SOURCE and ZADOSTPDF is null
       and ID not in (select UPPREZKUM from UPPRILOHA where UPPREZKUM is not null))",
                   { { "DOCUMENT", document.Id.Value }, { "SOURCE", document.Id.Source } });
  return FinishInterrupted("SPREZKUMY", left, [&](Dataset& begun) { StoreFiles(document, begun["ID"].AsInt()); });
}

// A colleague may have entered the same document while this request was typed: then only his stays.
static void ClaimDocument(const SpslId& document, int request) {
  QVariantMap values{ { "DOCUMENT", document.Value }, { "SOURCE", document.Source } };
  DbTransaction together;
  Change("lock table SPREZKUMY in share row exclusive mode");
  const bool late =
      !Value("select max(ID) from SPREZKUMY where SPSLPODID = :DOCUMENT and SPSLPODZDROJ = :SOURCE", values).isNull();
  values["ID"] = request;
  if (!late) Change("update SPREZKUMY set SPSLPODID = :DOCUMENT, SPSLPODZDROJ = :SOURCE where ID = :ID", values);
  together.Commit();
  if (!late) return;
  QueryRows own = Rows("select * from SPREZKUMY where ID = :ID", { { "ID", request } });
  DeleteRequest(own, {});
  throw Error("Dokument mezitím převzal jiný uživatel.");
}

static void TakeRequest(InboxMatter& matter) {
  const InboxDocument& document = matter.Document;
  const QVariant last = Value("select nvl(max(ID), 0) from SPREZKUMY");
  const int request = OpenSPrezkumy(
      { .Study = matter.Record, .Received = document.Created.date(), .Reference = document.ReferenceNumber });
  // The window also shows older requests of the student.
  if (request <= last.toInt()) throw Error("Nepodařilo se založit žádost");
  ClaimDocument(document.Id, request);
  const HeldRow claim("SPREZKUMY", request);  // else a colleague would store the missing files, too
  StoreFiles(document, request);
}

static const StudentCommands commands([](TFStudent& f) {
  FilingOfficeAgenda = { .Types = { { "SZISP", "Žádost ISP", true, TakeRequest, StoreMissingFiles },
                                    { "SZPS", "Žádost přerušení", true, TakeRequest, StoreMissingFiles },
                                    { "SZUPVS", "Žádost uznání předmětu", true, TakeRequest, StoreMissingFiles } } };
  f.MNezpracovanaPodatelna.OnClick = f.imgScreenNP.OnClick = [](TComponent*) { OpenFilingInbox(); };
});
