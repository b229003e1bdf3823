#include "domain/reports/output_targets.h"

#include <QImage>

#include "common/program_kind.h"
#include "common/text/text_file_output.h"
#include "domain/letters/print_page_state.h"
#include "domain/reports/band_engine.h"
#include "domain/reports/dbase_viewer.h"
#include "domain/reports/excel_writer.h"
#include "platform/data/session.h"
#include "platform/house.h"
#include "platform/pdf/pdf_document.h"
#include "platform/printing/page_preview.h"
#include "platform/printing/printer.h"
#include "platform/ui/hourglass.h"
#include "shell/message_window.h"

namespace {
class StoredReport : public Printable {
 public:
  explicit StoredReport(const InformaceOSestavach& report) : report_(report) {}
  void Open(const ReportRunState& run) override { data_.emplace(report_, run); }
  void Draw(ReportPages& pages) override { RunReportBands(*data_, pages); }
  void Write(FileRows& file) override { WriteReportRows(*data_, file); }

 private:
  const InformaceOSestavach& report_;
  std::optional<ReportData> data_;
};

constexpr double kPixelsPerMm = Printer::kDpi / 25.4;
constexpr int kMargin = int(10 * kPixelsPerMm);
constexpr QSize kA4(4961, 7016);
}  // namespace

std::unique_ptr<Printable> PrintableReport(const InformaceOSestavach& report) {
  return std::make_unique<StoredReport>(report);
}

// ---- pages

static QSize OfficePaper() { return LetterPrinter().Landscape() ? kA4.transposed() : kA4; }

QSize ReportAreaSize() {
  const QSize printable = LetterPrinter().PageSize(), margins(2 * kMargin, 2 * kMargin);
  return printable.boundedTo(OfficePaper().expandedTo(printable) - margins);
}

static QSize PaperSize() { return OfficePaper().expandedTo(LetterPrinter().PageSize()); }

// False = the run was ended before its last page.
static bool DrawPages(Printable& printable, const ReportRunState& run, const QSize& sheet,
                      const std::function<Canvas&()>& nextSheet) {
  const QSize area = ReportAreaSize(), free = (sheet - area) / 2;
  const auto prepared = [&]() -> Canvas& {
    run.RefuseAfterFailure();
    Canvas& canvas = nextSheet();
    canvas.SetResolution(Printer::kDpi);
    canvas.SetPenWidth(3);
    return canvas;
  };
  try {
    const PageDevice device{ .Area = QRect(QPoint(free.width(), free.height()), area),
                             .Unit = Printer::kDpi / 96.0,
                             .NextSheet = prepared };
    ReportPages pages(device, run.FirstPage, std::max(run.FirstPage, run.LastPage));
    printable.Draw(pages);
    run.RefuseAfterFailure();
    if (pages.CurrentPage() < run.FirstPage)
      throw NothingToPrint(QString("Není co tisknout! Sestava končí stránkou %1.").arg(pages.CurrentPage()));
    return true;
  } catch (const RunEnded&) {
    run.RefuseAfterFailure();
    return false;
  }
}

static void Preview(Printable& printable, const ReportRunState& run, const OutputChoice& choice) {
  const QSize paper = PaperSize();
  const int width = choice.PreviewWidth * paper.width() / std::min(paper.width(), paper.height());
  PagePreview page;
  bool wanted = true;
  DrawPages(printable, run, paper, [&]() -> Canvas& {
    if (page.PageCount() > 0 && !(wanted = choice.ShowPage(page.Picture(0, width)))) throw RunEnded();
    page = {};
    return page.NewPage(paper);
  });
  if (wanted) choice.ShowPage(page.Picture(0, width));
}

static void Print(Printable& printable, const ReportRunState& run) {
  Printer& printer = LetterPrinter();
  printer.Begin("Sestava ze Tevoru (" + GetModuleName() + ")");
  // Letters go on with the same canvas.
  Recording nothing;
  Canvas before(nothing, {});
  before.TakeStyle(printer.Page());
  const auto restore = qScopeGuard([&] {
    printer.Cancel();
    printer.Page().TakeStyle(before);
  });
  bool first = true;
  DrawPages(printable, run, printer.PageSize(), [&]() -> Canvas& {
    if (!std::exchange(first, false)) printer.NewPage();
    return printer.Page();
  });
  printer.End();
}

static void MakePdf(Printable& printable, const ReportRunState& run, const QString& path) {
  const QSize paper = PaperSize();
  const QSizeF millimetres(qRound(paper.width() / kPixelsPerMm), qRound(paper.height() / kPixelsPerMm));
  PdfDocument document;
  DrawPages(printable, run, paper, [&]() -> Canvas& { return document.AddPage(millimetres, paper); });
  try {
    document.Save(path);
  } catch (const Error& error) {
    throw Error("Chyba vytvoření PDF dokumentu: " + error.Text);
  }
}

// ---- files

static std::optional<QString> ChooseFile(const OutputChoice& choice) {
  if (!choice.FileName.isEmpty()) return choice.FileName;
  const QString title = "Výběr souboru pro výstup";
  if (choice.Form == OutputForm::Sheet) return ChooseExcelFile();
  if (choice.Form == OutputForm::Pdf)
    return ChooseSaveFile({ "PDF", "PDF soubor (*.pdf)|*.PDF|Libovolný (*.*)|*.*", title, "SESTAVA.PDF", 1 });
  const int kind = int(choice.Form) - int(OutputForm::Text);
  const QString ending = QStringList{ "TXT", "CSV", "DBF" }[kind];
  const int characters = choice.Form == OutputForm::Dbf ? 0 : int(choice.Characters);
  return ChooseSaveFile(
      { .DefaultExt = ending,
        .Filter = "Textový (*.txt)|*.TXT|CSV soubory (*.csv)|*.CSV|DBF soubory (*.dbf)|*.DBF|Libovolný (*.*)|*.*",
        .Title = title,
        .FileName = QStringList{ "SESTAVA.", "SESTAVA_1250.", "SESTAVA_UTF8." }[characters] + ending,
        .FilterIndex = kind + 1 });
}

static std::unique_ptr<FileRows> RowsFor(const OutputChoice& choice, const QString& path) {
  if (choice.Form == OutputForm::Sheet) return MakeSheetRows(path, choice.Apostrof, choice.Open);
  if (choice.Form == OutputForm::Dbf) return MakeDbfRows(path);
  return MakeTextRows({ .Path = path,
                        .CodePage = choice.Characters == CharacterSet::Utf8 ? 65001 : 1250,
                        .Csv = choice.Form == OutputForm::Csv });
}

static bool MakeFile(Printable& printable, const OutputChoice& choice, const QString& path) {
  const std::unique_ptr<FileRows> file = RowsFor(choice, path);
  try {
    printable.Write(*file);
  } catch (const RunEnded&) {  // the rows so far are saved
  }
  return file->Save();
}

static bool Produce(Printable& printable, const ReportRunState& run, const OutputChoice& choice, const QString& path) {
  const Hourglass busy;
  printable.Open(run);
  if (choice.Form > OutputForm::Pdf) return MakeFile(printable, choice, path);
  if (choice.Form == OutputForm::Preview) Preview(printable, run, choice);
  if (choice.Form == OutputForm::Printer) Print(printable, run);
  if (choice.Form == OutputForm::Pdf) MakePdf(printable, run, path);
  return true;
}

bool RunReportOutput(Printable& printable, ReportRunState run, const OutputChoice& choice) {
  const std::optional<QString> path = choice.Form >= OutputForm::Pdf ? ChooseFile(choice) : QString();
  if (!path) return false;
  run.FailuresBefore = MainSession().Failures();
  run.RunDate = Clock().toString("dd.MM.yyyy");
  run.RunTime = Clock().toString("hh:mm:ss");
  try {
    if (!Produce(printable, run, choice, *path)) return false;
  } catch (const Abort&) {
    return false;
  } catch (const NothingToPrint& reason) {
    ShowMsg(reason.Text);
    return false;
  } catch (const Error& error) {
    ShowMsg((choice.Form == OutputForm::Preview ? "Chyba na řádce 2363.\r" : "") + error.Text);
    return false;
  }
  if (choice.Open && choice.Form == OutputForm::Dbf) ShowDbfViewer(*path);
  if (choice.Open && choice.Form >= OutputForm::Pdf && choice.Form <= OutputForm::Csv) OpenWithShell(*path);
  return true;
}
