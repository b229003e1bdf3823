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
  CHECK(printer.PageSize().width() == doctest::Approx(297 / 25.4 * 600).epsilon(0.001));
  printer.SetLandscape(false);
  CHECK(qRound(printer.PageSize().width() / 786.0) == 6);  // the layouts compute 600 dpi from it

  const auto draw = [](Canvas& page) { page.Fill({ 600, 600, 600, 600 }, clRed); };
  printer.Begin("Vyúčtování");
  CHECK_THROWS_AS(printer.Begin("druhý"), Error);
  draw(printer.Page());
  printer.NewPage();
  draw(printer.Page());
  printer.Page().Wipe();
  printer.End();
  CHECK(PdfDocument::Load(path).PageCount() == 2);

  PagePreview preview;
  draw(preview.NewPage(printer.PageSize()));
  const QImage picture = preview.Picture(0, 496);
  CHECK(picture.size() == QSize(496, 702));
  CHECK(picture.pixelColor(90, 90) == QColor(Qt::red));
  CHECK(picture.pixelColor(130, 90) == QColor(Qt::white));
}
