/*
 * Keeps the global state that letters draw with: the canvas, the page measures and the choice
 * between printer and PDF. A PDF is created in memory at the latest when its first page is asked
 * for, and each new page closes the one before and becomes the global canvas. Printer output goes
 * through one shared printer object, whose document is begun before the letter is drawn. The rest
 * puts watermarks on pages of an existing PDF and saves or opens generated files.
 */
#include "domain/letters/print_page_state.h"

#include <QFileInfo>

#include "common/files_and_mime_types.h"
#include "common/text/text_file_output.h"
#include "common/text/text_functions.h"
#include "domain/documents/pdf/fonts_and_watermarks.h"
#include "domain/documents/signing/signature_stamp.h"
#include "domain/letters/word_processor.h"
#include "platform/files/file_bytes.h"
#include "platform/printing/printer.h"
#include "shell/message_window.h"
#include "shell/program_variant.h"

Printer& LetterPrinter() {
  static auto* const printer = new Printer;  // lives until the end: drivers must not be closed after the screen
  return *printer;
}

void CreatePdfDocument(MyInfoPDF& info, Canvas* preview) {
  if (!info.lpdf) {
    // A default object supplies the A4 measures, so sizes the caller had set before are replaced.
    const MyInfoPDF page;
    info.lpdf = std::make_shared<PdfKit>();
    info.lpdf->CreateMemDocument();
    info.Canvas = nullptr;
    info.Width = page.Width;
    info.Height = page.Height;
    info.PDFWidth = page.PDFWidth;
    info.PDFHeight = page.PDFHeight;
    const TextFont font = ReadFontSpec(DefaultPrintFontSpec);
    if (preview) preview->SetFont(font);
    LetterPrinter().Page().SetFont(font);
  }
  PrintCanvas = info.Canvas;
  PrintToPdf = true;
  PrintMetrics.PageHeight = info.PDFHeight;
  PrintMetrics.PageWidth = info.PDFWidth;
  PrintMetrics.Resolution = 300;
  // The canvas is made 100 pixels taller than the height the layout reckons with: 7116 against
  // 7016.
  info.PDFHeight += 100;
  // Of 4961 pixels, 300 on each side leave 4361 for the text.
  PrintMetrics.UsableWidth = PrintMetrics.PageWidth - 2 * PrintMetrics.Resolution;
}

static void DrawWatermark(Canvas& canvas, const QString& text) {
  const TextFont before = canvas.Font();
  DrawDiagonalWatermark(canvas, text);
  canvas.SetFont(before);
}

void NewPrintPage(MyInfoPDF& info, const PrintPage& page) {
  if (!page.ToPdf) {
    LetterPrinter().NewPage();
    return;
  }
  if (!info.lpdf) CreatePdfDocument(info, page.Preview);
  info.lpdf->FinishPage();
  const bool first = info.lpdf->GetPageCount() == 0;
  info.Canvas =
      &info.lpdf->AddPage(QSizeF(info.Width, info.Height) * info.lpdf->MMToUnit(1), { info.PDFWidth, info.PDFHeight });
  PrintCanvas = info.Canvas;
  if (first) {
    const TextFont font = ReadFontSpec(DefaultPrintFontSpec);
    SetCanvasFont({ .Size = font.Size, .Name = font.Family });
    // A certificate file or a token slot other than the default 1000 counts as signing. A
    // watermarked page gets no stamp.
    const bool isSigned = !page.SignatureFile.isEmpty() || page.SignatureMode != PrintPage().SignatureMode;
    if (page.Stamp && page.Watermark.isEmpty() && isSigned)
      SignatureOverlayText(*info.Canvas, { .English = page.English, .Scale = info.PDFWidth > 4000 ? 3.0 : 1.0 });
  }
  if (!page.Watermark.isEmpty()) DrawWatermark(*info.Canvas, page.Watermark);
  // The copy shares the PDF itself through its pointer, while preview, certificate and watermark
  // are those of this page and leave the caller's info untouched.
  CurrentPdfInfo = info;
  CurrentPdfInfo.Img = page.Preview;
  CurrentPdfInfo.FileSign = page.SignatureFile;
  CurrentPdfInfo.Vodoznak = page.Watermark;
}

int BeginPrinterDoc() {
  Printer& printer = LetterPrinter();
  // For a word processor no printer document is begun, but ink, pen and font are set all the same.
  if (LetterOutputMode != MsWord && LetterOutputMode != OfficeWriter) {
    if (printer.Printing()) printer.End();
    printer.Begin(Variant().Title);
  }
  printer.Page().SetInk(clBlack);
  printer.Page().SetPenWidth(1);
  SetPrintFont({ .Size = 12, .Name = "Arial" });
  return printer.PageSize().width();
}

QSize PreparePrinter(bool landscape) {
  LetterPrinter().SetLandscape(landscape);
  // Braces are evaluated from left to right, so the document has begun before the height is read.
  return { BeginPrinterDoc(), LetterPrinter().PageSize().height() };
}

void SetPrintFont(const PrintFont& font) { SetCanvasFont(font); }

void WatermarkPdfPages(PdfKit& document, const PageWatermark& watermark) {
  if (watermark.Text.isEmpty()) return;
  // Puts the global state back on every way out, also after an exception, so that a letter in
  // progress goes on with its own canvas and measures.
  const auto restore = qScopeGuard([metrics = PrintMetrics, toPdf = PrintToPdf, canvas = PrintCanvas] {
    PrintMetrics = metrics;
    PrintToPdf = toPdf;
    PrintCanvas = canvas;
  });
  PrintMetrics.Resolution = 300;
  PrintMetrics.PageWidth = watermark.Pixels.width();
  PrintMetrics.PageHeight = watermark.Pixels.height();
  PrintMetrics.UsableWidth = PrintMetrics.PageWidth - 2 * PrintMetrics.Resolution;
  PrintToPdf = true;
  for (int page = watermark.FirstPage; page < document.GetPageCount(); ++page) {
    PrintCanvas = &document.UpdatePage(page, watermark.Pixels);
    const auto finish = qScopeGuard([&] { document.FinishPage(); });
    DrawWatermark(*PrintCanvas, watermark.Text);
  }
}

void SaveTempFileAs(const QString& fileName) {
  if (!QFile::exists(fileName)) {
    ShowMsg("Soubor " + fileName + " nebyl nalezen, akce bude přerušena.");
    return;
  }
  const QString extension = ExtractFileExtNoDot(fileName);
  TSaveDialog dialog;
  if (!extension.isEmpty()) dialog.Filter = "*." + extension + "|*." + extension;
  dialog.InitialDir = LastSaveFolder;
  dialog.FileName = QFileInfo(fileName).fileName();
  dialog.AskOverwrite = false;  // asked here, of the name with its ending
  if (!dialog.Execute()) return;
  QString name = dialog.FileName;
  if (!extension.isEmpty() && !name.contains("." + extension, Qt::CaseInsensitive)) name += "." + extension;
  // Saving over the source itself must skip both copying and removing, or the only copy would be
  // deleted.
  const bool inPlace = QFileInfo(name) == QFileInfo(fileName);
  if (QFile::exists(name) && !inPlace) {
    const int answer = ShowMessageDlgCz({ .Caption = "Info",
                                          .Text = "Soubor \r" + name + "\r" + "již existuje. Přejete si ho nahradit?",
                                          .Buttons = { mrYes, mrNo, mrYesToAll, mrCancel } });
    if (answer != mrYes && answer != mrYesToAll) return;
  }
  try {
    if (!inPlace) {
      // The source is removed only after the copy is written; when writing throws, it stays.
      SaveFile(name, LoadFile(fileName));
      QFile::remove(fileName);
    }
    ShowMsg("Soubor byl uložen.");
  } catch (const Error&) {
    ShowMsg("Soubor " + name + " se nepodařilo uložit.");
  }
}

void OpenAndPlaceWindow(const QString& fileName) { OpenWithShell(fileName); }
