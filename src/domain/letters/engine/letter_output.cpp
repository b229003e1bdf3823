/*
 * Opens, pages, finishes and closes the one output that letters are drawn to: a PDF, the printer,
 * a preview or a word processor's document. CreateLetterPdf closes what was open, sets up the page
 * and canvas for the target and starts the layout; NewLetterPage then adds pages,
 * FinishLetterOutput delivers the result and CloseLetterOutput clears everything. LetterState,
 * PrintMetrics and StandInCanvas are shared by all these steps. Trial layouts borrow the same
 * state, run on a scratch canvas and put it back.
 */
#include "domain/letters/engine/letter_output.h"

#include "common/text/text_file_output.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/output/word_processor_output.h"
#include "domain/documents/pdf/preview_windows.h"
#include "domain/letters/word_processor.h"
#include "platform/data/session.h"
#include "platform/printing/page_preview.h"
#include "platform/printing/printer.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

static constexpr QSize kPdfPage(2100, 2970), kFinePage(4961, 7016);
static constexpr int kPdfMargin = 240, kFineMargin = 300;

// The width decides, not the target alone: a PDF page wider than 2100 gets the larger margin and
// base font size of the other outputs.
static bool OnOrdinaryPdf() { return PrintToPdf && PrintPageWidth() <= kPdfPage.width(); }

static std::shared_ptr<Canvas> CanvasThatMeasures(const QSize& pixels) {
  struct Scratch {
    Recording Drawn;
    Canvas Surface;
    explicit Scratch(const QSize& pixels) : Surface(Drawn, pixels) {}
  };
  const auto scratch = std::make_shared<Scratch>(pixels);
  // The pointer leads to the canvas but owns the whole Scratch, so the recording lives as long as
  // the canvas that draws into it.
  return { scratch, &scratch->Surface };
}

static void SetPage(const QSize& pixels) {
  // The size is set before the margin, since both the choice of margin and the usable width depend
  // on the page's width.
  PrintMetrics.PageWidth = pixels.width();
  PrintMetrics.PageHeight = pixels.height();
  SetPrintLeftMargin(OnOrdinaryPdf() ? kPdfMargin : kFineMargin);
}

// Pages of a PDF get theirs when they are opened.
static void DrawWatermark() {
  if (LetterState.Output.Watermark.isEmpty()) return;
  // A page break may come in the middle of the text, which must go on in the font it had.
  const TextFont font = OutputCanvas().Font();
  DrawDiagonalWatermark(OutputCanvas(), LetterState.Output.Watermark);
  OutputCanvas().SetFont(font);
}

static void OpenPdfPage(MyInfoPDF info) {
  const LetterOutput& output = LetterState.Output;
  NewPrintPage(info, { .ToPdf = true,
                       .English = output.English,
                       .Stamp = output.SignatureStamp,
                       .SignatureMode = output.TokenSlot,
                       .SignatureFile = output.SignatureFile,
                       .Watermark = output.Watermark });
}

static bool OpenPdf() {
  QString failure = "Chyba vytvoření PDF dokumentu: ";
  try {
    MyInfoPDF info;
    CreatePdfDocument(info);
    const LetterOutput& output = LetterState.Output;
    const QString title = output.Code.isEmpty() ? QString() : GetCodeName("TPISEMNOSTI", output.Code);
    info.lpdf->Describe(title.startsWith("???") ? output.Code : title, output.English ? "en" : "cs");
    failure = "Chyba vytvoření PDF plátna: ";
    if (!LetterState.Output.Fine) {
      info.PDFWidth = kPdfPage.width();
      info.PDFHeight = kPdfPage.height();
      SetPage(kPdfPage);
    }
    OpenPdfPage(info);
    return true;
  } catch (const Error& error) {
    CloseLetterOutput();
    ShowMsg(failure + error.Text);
    return false;
  }
}

bool CreateLetterPdf(const LetterOutput& output) {
  CloseLetterOutput();
  LetterState.Output = output;
  // RequireWholeLetter later compares with this count, so only failures since the opening make the
  // letter incomplete.
  LetterState.Failures = MainSession().Failures();
  LetterState.PrinterWasLandscape = LetterPrinter().Landscape();
  switch (output.Target) {
    case LetterTarget::Pdf:
      if (!OpenPdf()) return false;
      break;
    case LetterTarget::Printer:
      SetPage(PreparePrinter(output.Landscape));
      DrawWatermark();
      break;
    case LetterTarget::Preview:
      LetterPrinter().SetLandscape(output.Landscape);
      SetPage(LetterPrinter().PageSize());
      PrintPreviewActive = true;
      LetterState.Preview = std::make_shared<PagePreview>();
      StandInCanvas = &LetterState.Preview->NewPage(LetterPrinter().PageSize());
      StandInCanvas->SetResolution(Printer::kDpi);
      DrawWatermark();
      break;
    case LetterTarget::WordProcessor:
      LetterOutputMode = CreateWordProcessor();
      if (LetterOutputMode == 0) return false;
      SetPage(kFinePage);
      // The layout still needs a canvas to measure text on, while the text itself goes to the
      // document. LetterState.Measure owns the canvas; StandInCanvas only points to it.
      LetterState.Measure = CanvasThatMeasures(kFinePage);
      StandInCanvas = LetterState.Measure.get();
      StandInCanvas->SetResolution(Printer::kDpi);
      LetterState.WordProcessor =
          std::make_shared<WordProcessorOutput>(kFinePage, kFineMargin, qRound(kFinePage.height() * 0.03));
      break;
  }
  BeginLetter();
  return true;
}

void NewLetterPage() {
  // A trial must leave the real output alone, so it adds neither a sheet nor a page.
  if (LetterState.Trial) return;
  ++LetterState.Sheets;
  if (LetterState.WordProcessor) return LetterState.WordProcessor->BreakPage();
  if (PrintToPdf) {
    if (CurrentPdfInfo.lpdf) OpenPdfPage(CurrentPdfInfo);
    return;
  }
  if (LetterState.Preview)
    StandInCanvas = &LetterState.Preview->NewPage(StandInCanvas->Size());
  else
    LetterPrinter().NewPage();
  DrawWatermark();
}

void RequireWholeLetter() {
  if (MainSession().Failures() != LetterState.Failures)
    throw Error("Písemnost není úplná, protože se nepodařilo načíst všechny její údaje.");
}

void FinishLetterOutput(const QString& path) {
  switch (LetterState.Output.Target) {
    case LetterTarget::Pdf:
      return CurrentPdfInfo.lpdf->SaveToFile(path);
    case LetterTarget::Printer:
      return LetterPrinter().End();
    case LetterTarget::Preview:
      return ShowPrintPreview(*LetterState.Preview);
    case LetterTarget::WordProcessor:
      // Only this target checks for itself. For the others the caller does it before finishing, as
      // PrintOnChosenPrinter does.
      RequireWholeLetter();
      const QString file =
          DefaultIfEmpty(path, DocumentsDir + "Pisemnost_" + FormatNow("yyyyMMdd_HHmmsszzz") + ".docx");
      LetterState.WordProcessor->Save(file);
      if (path.isEmpty()) OpenWithShell(file);
  }
}

// The target and the printer's former orientation are read before LetterState is reset, and
// StandInCanvas is cleared before the canvases that LetterState owns are released. It also runs
// after a successful finish.
void CloseLetterOutput() {
  if (LetterState.Output.Target == LetterTarget::Printer || LetterState.Preview) {
    LetterPrinter().Cancel();
    LetterPrinter().SetLandscape(LetterState.PrinterWasLandscape);
  }
  PrintCanvas = StandInCanvas = nullptr;
  PrintToPdf = PrintPreviewActive = false;
  LetterOutputMode = 0;
  CurrentPdfInfo = {};
  PrintMetrics = {};
  LetterState = {};
}

void PrintOnChosenPrinter(const std::function<void()>& layout) {
  if (!AskForPrinter(LetterPrinter())) return;
  try {
    // The guard stands inside the try block, so the output is already closed when the message
    // appears.
    const auto close = qScopeGuard(CloseLetterOutput);
    CreateLetterPdf({ .Target = LetterTarget::Printer, .Landscape = LetterPrinter().Landscape() });
    layout();
    RequireWholeLetter();
    FinishLetterOutput();
  } catch (const Error& error) {
    ShowMsg("Chyba tisku...\n" + error.Text);
  }
}

// The order matters: the layout supplies the font's name, and the page gives the base size.
// SetPage with the unchanged size brings back the standard margin if an earlier layout had altered
// it.
void BeginLetter(const LetterLayout& layout) {
  LetterState.Layout = layout;
  PrintMetrics.CurrentPage = 1;
  SetPage({ PrintPageWidth(), PrintPageHeight() });
  SetLetterFont({ .Size = LetterBaseSize() });
}

int LetterBaseSize() { return OnOrdinaryPdf() ? 8 : 10; }

void SetLetterFont(const LetterFont& font) {
  SetPrintFont({ font.Size, font.Bold, font.Italic, font.Underline, LetterState.Layout.LetterFontName });
}

int LineHeight() { return OutputCanvas().TextHeight("X"); }

void SetPrintLeftMargin(int pixels) {
  // Resolution holds the left margin in pixels. The right one is taken as equal: 2100 with a
  // margin of 240 leaves 1620.
  PrintMetrics.Resolution = pixels;
  PrintMetrics.UsableWidth = PrintPageWidth() - 2 * pixels;
}

// Null during a trial, so that text then goes to the scratch canvas and the document stays as it
// is.
WordProcessorOutput* WordProcessorInUse() { return LetterState.Trial ? nullptr : LetterState.WordProcessor.get(); }

// Gives the y that leaves room for the footer's lines, and a higher limit for the text as a share
// of the page. With 2 lines of 40 on a page 2970 high and the reserve of 6, these are 2890 and
// 2650 / 2970, about 0.89. Elsewhere than at InstallationC the faculty's print settings add lines
// and the reserve grows.
FooterLimit GetFooterLimit(const TParamsF& faculty, const FooterRoom& room) {
  int lines = room.Lines;
  int reserve = 6;
  if (!AtInstallation(Settings().InstallationC)) {
    reserve = room.Extended ? 13 : 7;
    lines +=
        (room.Extended ? 6 : 0) + faculty.uchAdrTisk + faculty.uchTelTisk + faculty.uchURLTisk + faculty.uchICOTisk;
  }
  const int limit = PrintPageHeight() - lines * room.LineHeight;
  return { limit, double(limit - reserve * room.LineHeight) / PrintPageHeight() };
}

// Runs the layout on a scratch canvas and counts how often it left the page. The guard restores
// the shared state even after an exception, and before the scratch canvas is destroyed. Anything
// else that the layout changes, such as a y it captured by reference, is not undone.
int CountPageBreaks(const std::function<void()>& layout) {
  const std::shared_ptr<Canvas> scratch = CanvasThatMeasures(OutputCanvas().Size());
  // Without the current font the trial would measure other widths and heights than the real run.
  scratch->TakeStyle(OutputCanvas());
  const auto restore = qScopeGuard([state = LetterState, metrics = PrintMetrics, canvas = StandInCanvas] {
    LetterState = state;
    PrintMetrics = metrics;
    StandInCanvas = canvas;
  });
  StandInCanvas = scratch.get();
  LetterState.Trial = true;
  const int first = PrintMetrics.CurrentPage;
  layout();
  return PrintMetrics.CurrentPage - first;
}

// Tries smaller sizes until the layout stays on one page: if 10 and 9 break and 8 does not, it is
// drawn at 8. Size 1 is drawn untested and may still break. The layout runs several times, so it
// must set its own starting y.
void FitOnOnePage(int size, const std::function<void(int size)>& layout) {
  PrintMetrics.CurrentPage = 1;
  while (size > 1 && CountPageBreaks([&] { layout(size); }) > 0) --size;
  layout(size);
}
