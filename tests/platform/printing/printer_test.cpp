/*
 * Prints into files instead of on paper and compares the outcome with what was drawn. Printer and
 * PagePreview both hand out a Canvas, so one drawing function serves both. Begin opens a job that
 * ends with End or Cancel, and a second Begin in between is refused.
 */
#include "platform/printing/printer.h"

#include <doctest/doctest.h>

#include <QFile>
#include <QImage>
#include <QTemporaryDir>

#include "platform/pdf/pdf_document.h"
#include "platform/printing/page_preview.h"

TEST_CASE("A job prints its pages, a wiped one empty; the preview shows the same drawing") {
  QTemporaryDir folder;
  const QString path = folder.filePath("tisk.pdf");
  Printer printer;
  printer.SetFile(path);
  printer.SetLandscape(true);
  // A4 is 297 mm long, about 7016 dots at 600 dpi.
  CHECK(printer.PageSize().width() == doctest::Approx(297 / 25.4 * 600).epsilon(0.001));
  printer.SetLandscape(false);
  CHECK(qRound(printer.PageSize().width() / 786.0) == 6);  // the layouts compute 600 dpi from it

  const auto draw = [](Canvas& page) { page.Fill({ 600, 600, 600, 600 }, clRed); };
  printer.Begin("Vyúčtování");
  CHECK_THROWS_AS(printer.Begin("druhý"), Error);
  draw(printer.Page());
  printer.NewPage();
  draw(printer.Page());
  // Wiping takes away what was drawn but not the page, so the file still has two.
  printer.Page().Wipe();
  printer.End();
  CHECK(PdfDocument::Load(path).PageCount() == 2);

  PagePreview preview;
  draw(preview.NewPage(printer.PageSize()));
  // At 496 pixels across, a pixel stands for ten dots. The square from 600 to 1200 covers pixels
  // 60 to 120: 90 is inside, 130 outside.
  const QImage picture = preview.Picture(0, 496);
  CHECK(picture.size() == QSize(496, 702));
  CHECK(picture.pixelColor(90, 90) == QColor(Qt::red));
  CHECK(picture.pixelColor(130, 90) == QColor(Qt::white));
}

TEST_CASE("Printing into a file fails on a full disk, and a cancelled job leaves no file") {
  Printer printer;
  printer.SetFile("/dev/full");
  printer.Begin("plný disk");
  // Every write to /dev/full fails as on a full disk. The same printer starts another job below,
  // so a failed End must also close the job.
  CHECK_THROWS_AS(printer.End(), Error);

  QTemporaryDir folder;
  printer.SetFile(folder.filePath("tisk.pdf"));
  printer.Begin("zrušený");
  printer.NewPage();
  printer.Cancel();
  CHECK_FALSE(QFile::exists(folder.filePath("tisk.pdf")));
}

TEST_CASE("An emblem goes into a PDF as it is, a photograph as a JPEG") {
  const auto asJpeg = [](const std::function<QRgb(int x, int y)>& pixel) {
    QImage picture(200, 200, QImage::Format_RGB32);
    for (int i = 0; i < 200 * 200; ++i) picture.setPixel(i % 200, i / 200, pixel(i % 200, i / 200));
    PdfDocument document;
    document.AddPage({ 210, 297 }, { 2100, 2970 }).DrawPicture({ 0, 0, 400, 400 }, picture);
    return document.Bytes().contains("DCTDecode");
  };
  // Two flat colours in squares of 20 pixels stand for the emblem. The second picture has a
  // different colour in each pixel, like a photograph. DCTDecode is PDF's name for JPEG data.
  CHECK_FALSE(asJpeg([](int x, int y) { return (x / 20 + y / 20) % 2 ? qRgb(200, 0, 0) : qRgb(255, 255, 255); }));
  CHECK(asJpeg([](int x, int y) { return qRgb(x, y, x * y % 256); }));
}
