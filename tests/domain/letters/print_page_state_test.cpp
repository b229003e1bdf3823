/*
 * Draws letters into a PDF and onto a printer that writes to a file, then reads the text back with
 * pdftotext to see what landed on which page. Drawing works through shared globals such as
 * PrintMetrics and PrintToPdf, so the drawing cases put back what they change through a scope
 * guard. A page has to be begun before anything is drawn on it, and the document saved or ended
 * before it is read. The last case covers where SaveTempFileAs leaves a finished file.
 */
#include "domain/letters/print_page_state.h"

#include <doctest/doctest.h>

#include <QBuffer>
#include <QDir>
#include <QImage>

#include "common/sql/row_helpers.h"
#include "common/text/code128_text.h"
#include "domain/documents/pdf/fonts_and_watermarks.h"
#include "domain/letters/czech_wording.h"
#include "domain/letters/print_graphics.h"
#include "platform/desktop/processes.h"
#include "platform/files/file_bytes.h"
#include "platform/printing/printer.h"
#include "shell/session_state.h"
#include "shown_messages.h"
#include "test_house.h"

// The argument "-" sends the text to standard output. pdftotext ends each page with a form feed,
// which is what callers split on.
static QString PagesOf(const QString& path) {
  return QString::fromUtf8(RunProgram({ .Program = "pdftotext", .Arguments = { path, "-" } }).Output);
}

// The buffer needs no open() of its own, since Qt's image writer opens a closed device. PNG is
// lossless, so the colour can later be compared exactly.
static QByteArray Logo(Qt::GlobalColor color) {
  QImage picture(300, 120, QImage::Format_RGB32);
  picture.fill(color);
  QByteArray bytes;
  QBuffer buffer(&bytes);
  picture.save(&buffer, "PNG");
  return bytes;
}

static void StoreLogo(const char* language, const QString& from, const QByteArray& picture) {
  REQUIRE(InsertRow({ .Table = "OBR4SEST",
                      .Values = { { "FAKULTA", "90010" },
                                  { "TYP", "L" },
                                  { "JAZYK", language },
                                  { "DOD", QDate::fromString(from, "d.M.yyyy") },
                                  { "OBRAZEK", picture } } }));
}

TEST_CASE("letters are drawn page by page, with the faculty's logo, a watermark and a barcode") {
  TestHouse house("delete from OBR4SEST");
  // The init-captures copy the globals here, before the first page changes them. The guard also
  // runs when a REQUIRE throws, so a failed case does not pass its canvas on to the next one.
  const auto restore =
      qScopeGuard([metrics = PrintMetrics, info = CurrentPdfInfo, canvas = PrintCanvas, toPdf = PrintToPdf] {
        PrintMetrics = metrics;
        CurrentPdfInfo = info;
        PrintCanvas = canvas;
        PrintToPdf = toPdf;
      });
  StoreLogo("CZE", "1.1.2020", Logo(Qt::red));
  StoreLogo("CZE", "1.9.2023", Logo(Qt::darkBlue));
  const auto colour = [](const char* date, bool english = false) {
    return LoadReportPicture({ .Faculty = "90010", .Type = "L", .Date = date, .English = english })
        .pixelColor(5, 5)
        .name()
        .toStdString();
  };
  // A logo holds from its DOD date until a later one takes over: the last day of August still gets
  // the red one, the first of September the dark blue.
  CHECK(colour("31.8.2023") == "#ff0000");
  CHECK(colour("1.9.2023") == "#000080");
  CHECK(colour("1.9.2023", true) == "#000080");  // there is no English one
  CHECK(LoadReportPicture({ .Faculty = "90020", .Type = "L" }).isNull());

  MyInfoPDF info;
  // Stamp and Watermark are both asked for on purpose: the watermark makes the page a preview and
  // must keep the stamp off.
  const PrintPage page = { .ToPdf = true, .Stamp = true, .SignatureFile = "klic.pfx", .Watermark = "N Á H L E D" };
  for (int number = 1; number <= 2; ++number) {
    NewPrintPage(info, page);
    Canvas& canvas = *info.Canvas;
    const int margin = PrintMetrics.Resolution;
    canvas.DrawPicture({ margin, margin, 900, 360 }, LoadReportPicture({ .Faculty = "90010", .Type = "L" }));
    SetPrintFont({ .Size = 14, .Bold = true, .Name = "Times New Roman" });
    canvas.DrawText({ margin, 900 }, "Rozhodnutí děkana, strana " + QString::number(number));
    SetPrintFont({ .Size = 11, .Name = "Arial" });
    // FormatTimeOfDay brings its own leading blank, preposition and "hodin", so nothing but the
    // full stop is added after it.
    canvas.DrawText({ margin, 1200 }, DeclinePersonWord({ .Code = 49, .Gender = '2', .KeepCapital = true }) +
                                          ", zápis se koná dne " + FormatCzechDate("5.1.2027") +
                                          FormatTimeOfDay("14:00") + ".");
    canvas.SetFont({ .Family = "Code 128", .Size = -200 });
    canvas.DrawText({ margin, 1500 }, EncodeCode128("PRF/2026/0012"));
  }
  CHECK(IsPdfPageOpen(info));
  // An A4 sheet is 297 mm high, which at 600 dots per inch is 297 / 25.4 * 600 = 7016 after
  // rounding. PDFHeight is 100 more than that.
  CHECK(PrintMetrics.PageHeight == 7016);
  CHECK(info.PDFHeight == 7116);
  const QString path = WorkDir + "dopis.pdf";
  info.lpdf->SaveToFile(path);
  // The form feed after the last page would give a third, empty entry if empty parts were kept.
  const QStringList pages = PagesOf(path).split('\f', Qt::SkipEmptyParts);
  REQUIRE(pages.size() == 2);
  CHECK(pages[1].contains("Rozhodnutí děkana, strana 2"));
  CHECK(pages[1].contains("Vážená paní, zápis se koná dne 5.ledna 2027 ve 14:00 hodin."));
  CHECK_FALSE(pages[0].contains("podepsaný dokument"));  // a preview carries no stamp

  // Without a watermark the first page is stamped; later pages get theirs from outside.
  MyInfoPDF stamped;
  for (int number = 1; number <= 2; ++number)
    NewPrintPage(stamped, { .ToPdf = true, .Stamp = true, .SignatureFile = "klic.pfx" });
  // This goes over pages already drawn and brings its own 2100 x 2970 measure. PrintMetrics must
  // come out of it unchanged, hence the check for a width of 4961.
  WatermarkPdfPages(*stamped.lpdf, { .Text = "KOPIE", .FirstPage = 1, .Pixels = { 2100, 2970 } });
  CHECK(PrintMetrics.PageWidth == 4961);
  stamped.lpdf->SaveToFile(path);
  const QStringList second = PagesOf(path).split('\f', Qt::SkipEmptyParts);
  CHECK(second.value(0).contains("Oficiální elektronicky podepsaný dokument"));
  CHECK_FALSE(second.value(1).contains("podepsaný"));
}

TEST_CASE("the printer gets the same pages") {
  TestHouse house;
  // std::exchange switches PrintToPdf off and hands its former value to the guard in one step.
  const auto restore = qScopeGuard([metrics = PrintMetrics, toPdf = std::exchange(PrintToPdf, false)] {
    PrintMetrics = metrics;
    PrintToPdf = toPdf;
  });
  const QString path = WorkDir + "tisk.pdf";
  Printer& printer = LetterPrinter();
  printer.SetFile(path);
  const QSize page = PreparePrinter(false);
  // The first page is begun by PreparePrinter and not by NewPrintPage, so the metrics are filled
  // in by hand from the size it returns.
  PrintMetrics = { .Resolution = 300, .PageWidth = page.width(), .PageHeight = page.height() };
  const auto draw = [&](const char* text) {
    DrawDiagonalWatermark(printer.Page(), "KOPIE");
    SetPrintFont({ .Size = 20, .Bold = true, .Name = "Arial" });
    printer.Page().DrawText({ 600, 600 }, text);
  };
  draw("Strana 1");
  NewPrintPage(CurrentPdfInfo, {});
  draw("Strana 2");
  // The file can be read only after End() has finished the document.
  printer.End();
  CHECK(PagesOf(path).count("Strana") == 2);
}

TEST_CASE("a generated file is kept where the user wants it") {
  TestHouse house;
  const QString folder = WorkDir + "uložené/", made = WorkDir + "a.pdf";
  QDir().mkpath(folder);
  const auto restore = qScopeGuard([] { AtDialog = {}; });
  // The file is made anew for each call because a successful save takes it away. The dialog hook
  // holds name by reference, so it is good only until saveAs returns.
  const auto saveAs = [&](const QString& name, const QStringList& answers = {}) {
    SaveFile(made, "obsah");
    AtDialog = [&](CommonDialog& dialog) { return dynamic_cast<FileDialog&>(dialog).FileName = name, true; };
    ShownMessages said(answers);
    SaveTempFileAs(made);
    return said.Take();
  };
  // A name without an extension gets .pdf, so "kopie" ends up as kopie.pdf.
  CHECK(saveAs(folder + "kopie") == "Soubor byl uložen.");
  CHECK(LoadFile(folder + "kopie.pdf") == "obsah");
  CHECK_FALSE(QFile::exists(made));
  SaveFile(folder + "kopie.pdf", "starý");
  saveAs(folder + "kopie.pdf", { "Ne" });
  CHECK(LoadFile(folder + "kopie.pdf") == "starý");
  // An extension in capitals counts as one, so no second .pdf is added.
  saveAs(folder + "KOPIE.PDF");
  CHECK(QFile::exists(folder + "KOPIE.PDF"));
  CHECK(saveAs(made) == "Soubor byl uložen.");  // onto itself
  CHECK(LoadFile(made) == "obsah");
}
