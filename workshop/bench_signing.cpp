// Measures the signing and storing of letters, and the joining of stored documents.
#include <QFile>

#include "common/private_folder.h"
#include "common/sql/statements.h"
#include "database/database_image.h"
#include "domain/documents/delivery/delivery_record.h"
#include "domain/documents/pdf/pdf_kit.h"
#include "domain/documents/signing/pdf_signer.h"
#include "domain/documents/signing/signature_stamp.h"
#include "workshop/bench.h"
#include "workshop/partners/seal_service.h"

// Times the signing and storing of letters and the merging of stored ones, on a database that is
// kept in the private folder and made only if it is absent. The session's server name tells
// whether it is open already. SignAndStore draws a letter, signs it into a work file and stores it
// with study 1; Merge reads such letters back and has 50 made first if there are none.
static void OpenLetters() {
  const QString file = PrivateFolder() + "letters.db";
  if (MainSession().Server == file) return;
  if (!QFile::exists(file)) MakeDatabase(file);
  MainSession().Server = file;
  MainSession().AttachForTests(Connection::Open(file), "REFERENT");
}

static void SignAndStore(int letters) {
  OpenLetters();
  const QString key = TrialKeyFile(PrivateFolder());
  QueryRows study = Rows("select * from STUD where SIDENT = 1");
  for (int number = 0; number < letters; ++number) {
    PdfKit letter;
    letter.CreateMemDocument();
    // Ten drawing units go to one unit of the page. The last of the 40 lines starts at 400 + 55 *
    // 39 = 2545, within the height of 2970.
    Canvas& page = letter.AddPage({ 210, 297 }, { 2100, 2970 });
    SignatureOverlayText(page, {});
    page.SetFont({ .Family = "Times New Roman", .Size = 28 });
    for (int line = 0; line < 40; ++line)
      page.DrawText(QPoint(240, 400 + 55 * line), QString("Děkan fakulty rozhodl ve věci číslo %1 takto:").arg(number));
    const WorkFile file;
    MPdfSigner().SignToFileEx(letter, file.Path, { .SignatureFile = key });
    const SavedDelivery saved = SaveDeliveryRecord(
        { .PersonRow = &study, .DocType = "SDELZS", .PdfFile = file.Path, .ForceNew = true, .ShowErrors = false });
    if (!saved) throw Error(saved.ErrorText);
  }
}

static void Merge(int documents) {
  OpenLetters();
  if (Value("select count(*) from DOCY where DOCTYP = 'SDELZS'").toInt() == 0) SignAndStore(50);
  QueryRows stored = Rows("select DOCID from DOCY where DOCTYP = 'SDELZS' order by DOCID");
  PdfDocument merged;
  for (int number = 0; number < documents; ++number) {
    // Starts over when the stored letters run out: with 50 of them, number 50 is the first again.
    stored.GoTo(number % stored.Count());
    PdfDocument document = PdfDocument::Read(ReadStoredDocument(stored["DOCID"].AsInt()));
    merged.AppendPages(document);
  }
  // The temporary work file lives until the end of this statement, thus through the whole saving.
  merged.Save(WorkFile().Path);
}

static const Bench signing("sign and store 1 000 letters", Within{ 30'000 }, [] { SignAndStore(1000); });
static const Bench merging("merge 4 000 stored documents", Within{ 20'000 }, [] { Merge(4000); });
static const Bench growth(
    "merge 4 000 documents against 1 000", 5, [] { Merge(4000); }, [] { Merge(1000); });
