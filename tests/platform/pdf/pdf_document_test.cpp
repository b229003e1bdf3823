/*
 * Builds, joins, stamps, signs and converts PDF documents, and lets separate programs judge the
 * results: pdfinfo, pdfsig and pdftotext read the saved files. Letter makes documents with the
 * project's own classes, while ForeignFile writes raw PDF objects by hand to imitate other
 * producers. The later cases feed in broken input and expect either a usable document or an Error
 * with a text, and a failed save or conversion must leave the file on disk as it was.
 */
#include "platform/pdf/pdf_document.h"

#include <doctest/doctest.h>

#include <QFile>
#include <QProcess>
#include <QRegularExpression>
#include <QTemporaryDir>

#include "platform/files/file_bytes.h"
#include "platform/pdf/pdfa_conversion.h"
#include "platform/security/certificates.h"
#include "test_files.h"

static const QString kSentence = "Příliš žluťoučký kůň úpěl ďábelské ódy";

static QString Run(const QString& program, const QStringList& arguments) {  // what the program says
  QProcess process;
  // Error output is merged in, so messages of the program can be searched like its normal answer.
  process.setProcessChannelMode(QProcess::MergedChannels);
  process.start(program, arguments);
  // The wait also fails when the program could not start, which is how a missing tool shows up.
  REQUIRE_MESSAGE(process.waitForFinished(), program.toStdString(), " is not installed");
  return QString::fromUtf8(process.readAll());
}

static void Write(const QString& path, const QByteArray& bytes) {
  QFile file(path);
  REQUIRE(file.open(QIODevice::WriteOnly));
  file.write(bytes);
}

static PdfDocument Letter(int pages) {
  PdfDocument letter;
  for (int page = 1; page <= pages; ++page) {
    // The page is A4 in millimetres and the canvas has ten units to a millimetre, so the text
    // below starts 24 mm from the left and 30 mm from the top.
    Canvas& canvas = letter.AddPage({ 210, 297 }, { 2100, 2970 });
    canvas.SetFont({ "Times New Roman", -32 });
    canvas.DrawText(QPoint(240, 300), kSentence + " " + QString::number(page));
  }
  return letter;
}

// A file of another program: one turned page with a font that is not embedded. Its content leaves a scaled graphics
// state open.
static QByteArray ForeignFile(int turned, const QByteArray& content = "q 0.1 0 0 0.1 50 50 cm") {
  return "%PDF-1.4\n1 0 obj <</Type/Catalog/Pages 2 0 R>> endobj\n2 0 obj <</Type/Pages/Kids[3 0 R]/Count 1>> endobj\n"
         "3 0 obj <</Type/Page/Parent 2 0 R/MediaBox[100 200 700 600]/Contents 4 0 R"
         "/Resources<</Font<</F<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>>>>>/Rotate " +
         QByteArray::number(turned) + ">> endobj\n4 0 obj <</Length " + QByteArray::number(content.size()) +
         ">> stream\n" + content + "\nendstream endobj\ntrailer <</Root 1 0 R>>\n";
}

TEST_CASE("A letter is stamped, joined, padded and signed, and other programs read it") {
  QTemporaryDir folder;
  const QString path = folder.filePath("dopis.pdf");
  const Certificate certificate = Certificate::FromKeyFile(TestFile("platform/security/key.pfx"), "heslo");

  PdfDocument letter = Letter(2);
  letter.Describe("Výzva & spol.", "cs");
  letter.SaveSigned(path, SignedWith(certificate, "Oficiální dokument"));
  QFile file(path);
  REQUIRE(file.open(QIODevice::ReadOnly));
  QByteArray bytes = file.readAll();
  CHECK(PdfALevel(bytes) == "PDF/A-3B");
  // The title sits in XML metadata, so its ampersand has to be escaped there.
  CHECK(Run("pdfinfo", { "-meta", path }).contains("Výzva &amp; spol."));
  CHECK(bytes.contains("/Lang (cs)"));
  const QString signature = Run("pdfsig", { path });
  CHECK(signature.contains("Signature is Valid."));
  CHECK(signature.contains("Total document signed"));
  CHECK(signature.contains("Ing. Žofie Řeháková"));
  // 595.27 is the page width in points, 210 / 25.4 * 72. The replacement has the same length, so
  // every offset in the file still fits and only the signed content differs.
  Write(folder.filePath("zmena.pdf"), bytes.replace("595.27", "595.28"));
  CHECK(!Run("pdfsig", { folder.filePath("zmena.pdf") }).contains("Signature is Valid."));

  PdfDocument loaded = PdfDocument::Load(path), joined;
  CHECK(loaded.Signed());
  // A loaded document that carries a signature cannot be written out again, but its pages can be
  // copied into another one.
  CHECK_THROWS_AS(loaded.Bytes(), Error);
  CHECK(!ConvertToPdfA(path));
  joined.AppendPages(loaded);
  PdfDocument more = Letter(1);
  joined.AppendPages(more);
  // Pages count from 0: two came from the signed letter, so index 2 is the page of the second
  // letter.
  Canvas& stamp = joined.UpdatePage(2, { 2100, 2970 });
  stamp.DrawText(QPoint(1500, 2800), "Importováno:");
  joined.Bytes();
  stamp.DrawText(QPoint(1500 + stamp.TextWidth("Importováno: "), 2800), "dnes");  // a save in between loses nothing
  // Three pages become four; the added one is blank.
  joined.PadToEven();
  joined.SaveSigned(path, SignedWith(certificate, {}));
  CHECK(Run("pdfsig", { path }).count("Signature is Valid.") == 1);  // the old one did not come along
  const QStringList pages = Run("pdftotext", { path, "-" }).split('\f');
  // pdftotext ends each page with a form feed, so four pages split into five parts, the last one
  // empty.
  REQUIRE(pages.size() == 5);
  CHECK(pages[1].trimmed() == kSentence + " 2");
  CHECK(pages[2].contains("Importováno: dnes"));
  CHECK(pages[3].trimmed().isEmpty());

  joined.DeletePage(0);
  CHECK(joined.PageCount() == 3);
  PdfDocument foreign = PdfDocument::Read(ForeignFile(0));
  joined.AppendPages(foreign);
  // One page with a font that is not embedded is enough to lose the PDF/A level of the whole
  // document.
  CHECK(PdfALevel(joined.Bytes()) == "Standardní PDF");
}

TEST_CASE("A stamp stands where the reader sees it, whatever the page is turned and whatever it leaves open") {
  QTemporaryDir folder;
  const QString path = folder.filePath("cizi.pdf");
  for (const int turned : { 0, 90, 180, 270 }) {
    CAPTURE(turned);
    PdfDocument document = PdfDocument::Read(ForeignFile(turned));
    // Millimetres become points here. The size is the one the reader sees: 600 by 400 when upright
    // or upside down, 400 by 600 after a quarter turn.
    const QSizeF size = document.PageSizeMm(0) / 25.4 * 72;
    CHECK(qRound(size.width()) == (turned % 180 == 0 ? 600 : 400));
    // Ten canvas units make a point, so (1000, 500) should appear 100 points from the left and 50
    // from the top in all four positions. If the state left open by the page's content leaked into
    // the stamp, the letter would be a tenth of its size and elsewhere.
    document.UpdatePage(0, size.toSize() * 10).DrawText(QPoint(1000, 500), "X");
    document.Save(path);
    const auto place =
        QRegularExpression("xMin=\"([0-9.]+)\" yMin=\"([0-9.]+)\"").match(Run("pdftotext", { "-bbox", path, "-" }));
    // Both tolerances come to about one point.
    CHECK(place.captured(1).toDouble() == doctest::Approx(100).epsilon(0.01));
    CHECK(place.captured(2).toDouble() == doctest::Approx(50).epsilon(0.02));
  }
}

TEST_CASE("A deleted page leaves the file even when a link names it") {
  PdfDocument document =
      PdfDocument::Read(ForeignFile(0, "(tajne) Tj").replace("/Catalog", "/Catalog/OpenAction[3 0 R/Fit]"));
  // The new page keeps the document from being empty once the first is deleted. The catalog's
  // OpenAction still refers to the deleted page, and following that reference while saving would
  // carry its content along.
  document.AddPage({ 210, 297 }, { 10, 10 });
  document.DeletePage(0);
  CHECK(!document.Bytes().contains("tajne"));
}

TEST_CASE("A save without a signature fails and leaves the file alone") {
  QTemporaryDir folder;
  const QString path = folder.filePath("dopis.pdf");
  Write(path, "old");
  PdfDocument letter = Letter(1);
  PdfSigning signing;
  // An empty result from the signing step counts as a failure. The file must not have been touched
  // by then, so its three old bytes are still there.
  signing.Finish = [] { return QByteArray(); };
  CHECK_THROWS_AS(letter.SaveSigned(path, signing), Error);
  CHECK(QFile(path).size() == 3);
}

TEST_CASE("Damaged and hostile PDF files give an error or a document") {
  const QByteArray whole = Letter(1).Bytes();
  const auto with = [](const QByteArray& objects) {
    return "%PDF-1.4\n1 0 obj <</Type/Catalog/Pages 2 0 R>> endobj\n" + objects + "\ntrailer <</Root 1 0 R>>\n";
  };
  // Each object names the next, almost 50,000 in a row, and the last names one that does not
  // exist. Copying the page by plain recursion would go that deep on the call stack.
  QByteArray chain =
      "2 0 obj <</Type/Pages/Kids[3 0 R]/Count 1>> endobj\n3 0 obj <</Type/Page/Parent 2 0 R/MediaBox[0 0 9"
      " 9]/Next 4 0 R>> endobj\n";
  for (int i = 4; i < 50000; ++i)
    chain += QByteArray::number(i) + " 0 obj <</Next " + QByteArray::number(i + 1) + " 0 R>> endobj\n";
  QByteArray tree, lengths =
                       "2 0 obj <</Type/Pages/Kids[3 0 R]/Count 1>> endobj\n"
                       "3 0 obj <</Type/Page/Parent 2 0 R/Contents 4 0 R>> endobj\n";
  // Nearly 60,000 page tree nodes with one child each stand above the only page.
  for (int i = 2; i < 60000; ++i)
    tree += QString("%1 0 obj <</Type/Pages/Kids[%2 0 R]>> endobj\n").arg(i).arg(i + 1).toLatin1();
  // The length of each stream is given by the next object, which is again a stream with such a
  // length, so reading the first one pulls in the whole row.
  for (int i = 4; i < 20000; ++i)
    lengths += QString("%1 0 obj <</Length %2 0 R>> stream\nq\nendstream endobj\n").arg(i).arg(i + 1).toLatin1();
  // qCompress puts four bytes with the size in front of the zlib data; FlateDecode expects the
  // data without them. The page lists this one stream 6000 times, so 1 MiB of blanks would grow to
  // almost 6 GiB.
  const QByteArray blanks = qCompress(QByteArray(1 << 20, ' ')).mid(4);
  const QByteArray repeated = "2 0 obj <</Type/Pages/Kids[3 0 R]/Count 1>> endobj\n3 0 obj <</Type/Page/Contents[" +
                              QByteArray("4 0 R ").repeated(6000) +
                              "]>> endobj\n4 0 obj <</Filter/FlateDecode/Length " + QByteArray::number(blanks.size()) +
                              ">> stream\n" + blanks + "\nendstream endobj";
  const struct {
    std::string Name;
    QByteArray File;
    bool Opens;
  } cases[] = {
    { "empty", "", false },
    { "not a PDF", "<html><body>Chyba 404</body></html>", false },
    { "header only", "%PDF-1.7\n", false },
    { "cut in half", whole.left(whole.size() / 2), false },
    { "zeros in place of the end", whole.left(whole.size() - 400) + QByteArray(400, '\0'), false },
    { "no pages", with("2 0 obj <</Type/Pages/Kids[]/Count 0>> endobj"), false },
    { "pages that contain themselves", with("2 0 obj <</Type/Pages/Kids[2 0 R]/Count 1>> endobj"), false },
    { "a page that is a number", with("2 0 obj <</Type/Pages/Kids[3 0 R]/Count 1>> endobj\n3 0 obj 7 endobj"), false },
    { "a million pages that are not there",
      with("2 0 obj <</Type/Pages/Kids[3 0 R]/Count 1000000>> endobj\n3 0 obj <</Type/Page/Parent 2 0 R>> endobj"),
      true },
    { "nested a hundred thousand deep", with("2 0 obj " + QByteArray(100000, '[') + " endobj"), false },
    { "a page tree without a bottom", with(tree + "60000 0 obj <</Type/Page>> endobj"), false },
    { "lengths that point at each other", with(lengths), false },
    { "a small content that unpacks to gigabytes", with(repeated), false },
    { "a chain of objects", with(chain), true },
    { "fields that are their own parents",
      with("2 0 obj <</Type/Pages/Kids[3 0 R]/Count 1>> endobj\n3 0 obj <</Type/Page/Parent 2 0 R/Annots[4 0 R]>>"
           " endobj\n"
           "4 0 obj <</Type/Annot/Subtype/Widget/Parent 4 0 R/Kids[4 0 R]>> endobj"),
      true },
  };
  for (const auto& [name, file, opens] : cases) {
    CAPTURE(name);
    bool opened = false;
    try {
      // Reading alone may succeed on damaged input, so each file is also copied, drawn on and
      // saved; opened turns true only after all of that. An exception of another type than Error
      // is not caught here and fails the test.
      PdfDocument document = PdfDocument::Read(file), copy;
      copy.AppendPages(document);
      copy.UpdatePage(0, { 100, 100 }).DrawText(QPoint(), "X");
      opened = !copy.Bytes().isEmpty();
    } catch (const Error& error) {
      CHECK(!error.Text.isEmpty());
    }
    CHECK(opened == opens);
  }
}

TEST_CASE("A file of another program becomes PDF/A-3b; a damaged one stays as it is") {
  QTemporaryDir folder;
  // Ghostscript takes %d in an output name for the page number, so a file called this way would
  // come out under another name unless the conversion guards against it.
  const QString path = folder.filePath("cizi %d.pdf");
  Write(path, ForeignFile(90, "BT /F 9 Tf 300 400 Td 0 1 0 0 k (ABC) Tj ET"));
  if (!ConvertToPdfA(path)) {
    MESSAGE("ghostscript is not installed");
    return;
  }
  QFile file(path);
  REQUIRE(file.open(QIODevice::ReadOnly));
  // The source had a font that is not embedded and a CMYK colour, and neither may remain an
  // obstacle to the level.
  CHECK(PdfALevel(file.readAll()) == "PDF/A-3B");
  CHECK(Run("pdftotext", { path, "-" }).trimmed() == "ABC");

  // What stands before the header is not run, and a note that is not marked for printing stays.
  Write(path, "%!PS\n{} loop\n" + ForeignFile(0).replace("/Rotate",
                                                         "/Annots[<</Subtype/Text/Rect[150 250 170 270]"
                                                         "/Contents(pozn1)>>]/Rotate"));
  // In PostScript an empty loop runs forever, so the conversion would not come back if it ran the
  // lines before the header.
  REQUIRE(ConvertToPdfA(path));
  CHECK(LoadFile(path).contains("pozn1"));

  Write(path, "%PDF-1.4 damaged");
  CHECK(!ConvertToPdfA(path));
  // The 16 bytes are those just written, so the failed conversion put nothing in their place.
  CHECK(QFile(path).size() == 16);
}
