/*
 * Prints through one QPrinter, on paper or into a PDF file. Drawing goes through the canvas into a
 * recording, and NewPage or End replays that recording onto the painter, which is active only
 * between Begin and End or Cancel. A change of printer, file or orientation goes through FitPage,
 * which replaces the canvas, so a reference got from Page before it must not be used any more.
 */
#include "platform/printing/printer.h"

#include <QApplication>
#include <QFile>
#include <QFileInfo>
#include <QPainter>
#include <QPrintDialog>
#include <QPrinter>
#include <QPrinterInfo>

#include "platform/data/session.h"
#include "platform/sql/read_ahead.h"

// The order of the members matters, as they are destroyed from the last to the first: the canvas
// before its recording, the painter before the printer that it paints on.
struct Printer::Device {
  QPrinter Paper{ QPrinter::HighResolution };
  QPainter Painter;
  Recording Drawn;
  std::unique_ptr<Canvas> Surface;
};

QStringList Printer::Names() { return QPrinterInfo::availablePrinterNames(); }

Printer::Printer() : device_(std::make_unique<Device>()) {
  device_->Paper.setResolution(kDpi);
  // Without a default printer the index is -1, which SetIndex takes as no name and leaves the
  // paper at A4.
  SetIndex(static_cast<int>(Names().indexOf(QPrinterInfo::defaultPrinterName())));
}

Printer::~Printer() {
  if (Printing()) Cancel();
}

int Printer::Index() const { return static_cast<int>(Names().indexOf(device_->Paper.printerName())); }

void Printer::SetIndex(int index) {
  const QString name = Names().value(index);
  QPageSize size(QPageSize::A4);
  device_->Paper.setOutputFileName({});  // an earlier job may have gone into a file
  if (!name.isEmpty()) {
    device_->Paper.setOutputFormat(QPrinter::NativeFormat);
    device_->Paper.setPrinterName(name);
    // Printers of cards and labels have their own.
    const QPageSize usual = QPrinterInfo::printerInfo(name).defaultPageSize();
    if (usual.isValid()) size = usual;
  }
  device_->Paper.setPageSize(size);
  FitPage();
}

void Printer::SetFile(const QString& pdfPath) {
  device_->Paper.setOutputFormat(QPrinter::PdfFormat);
  device_->Paper.setOutputFileName(pdfPath);
  FitPage();
}

bool Printer::Landscape() const { return device_->Paper.pageLayout().orientation() == QPageLayout::Landscape; }

void Printer::SetLandscape(bool landscape) {
  device_->Paper.setPageOrientation(landscape ? QPageLayout::Landscape : QPageLayout::Portrait);
  FitPage();
}

// All that the printer can reach is the page; it gets a new canvas with the old one's font.
void Printer::FitPage() {
  const QPageLayout layout = device_->Paper.pageLayout();
  device_->Paper.setPageMargins(layout.minimumMargins(), layout.units());
  auto surface = std::make_unique<Canvas>(device_->Drawn, PageSize());
  surface->SetResolution(kDpi);
  // The font is taken over while the old canvas still exists; the first call, from the
  // constructor, finds none.
  if (device_->Surface) surface->TakeStyle(*device_->Surface);
  device_->Surface = std::move(surface);
}

QSize Printer::PageSize() const { return device_->Paper.pageLayout().paintRectPixels(kDpi).size(); }

Canvas& Printer::Page() const { return *device_->Surface; }

bool Printer::Printing() const { return device_->Painter.isActive(); }

void Printer::Begin(const QString& title) {
  if (Printing()) throw Error("Tisk již probíhá.");
  // The names are asked for anew, so a printer that has been removed since it was chosen is
  // noticed here.
  if (device_->Paper.outputFileName().isEmpty() && Index() < 0) throw Error("Není nainstalována žádná tiskárna.");
  device_->Paper.setDocName(title);
  // What was drawn outside of a job, only to measure, must not get onto the first page.
  device_->Drawn.Clear();
  if (!device_->Painter.begin(&device_->Paper)) throw Error("Tisk nelze zahájit.");
}

void Printer::SendPage() {
  device_->Drawn.Paint(device_->Painter);
  device_->Drawn.Clear();
}

// Sends the page drawn so far and opens the next. The last page is sent by End, so three pages
// need two calls.
void Printer::NewPage() {
  if (!Printing()) throw Error("Tisk nebyl zahájen.");
  SendPage();
  if (!device_->Paper.newPage()) throw Error("Tiskárna nepřijala další stránku.");
}

// The printing engine does not notice a full disk.
static bool IsWholePdf(const QString& path) {
  // A complete PDF ends with %%EOF; the last 16 bytes leave room for line ends around it.
  constexpr qint64 kTail = 16;
  QFile file(path);
  return file.size() > kTail && file.open(QIODevice::ReadOnly) && file.seek(file.size() - kTail) &&
         file.read(kTail).contains("%%EOF");
}

static void RemovePartialFile(const QString& path) {
  // An empty name, as in a job for a printer, or a device in place of a file is left alone.
  if (QFileInfo(path).isFile()) QFile::remove(path);
}

void Printer::End() {
  if (!Printing()) return;
  SendPage();
  const QString file = device_->Paper.outputFileName();
  // The painter must end first, because the rest of the output is written then; only after that do
  // the printer's state and the file tell how the job went.
  const bool sent = device_->Painter.end() && device_->Paper.printerState() != QPrinter::Error;
  if (sent && (file.isEmpty() || IsWholePdf(file))) return;
  RemovePartialFile(file);
  throw Error(file.isEmpty() ? "Tisk se nezdařil." : "Tisk do souboru " + file + " se nezdařil.");
}

void Printer::Cancel() {
  device_->Drawn.Clear();
  if (!Printing()) return;
  // The abort comes while the painter is still active, because ending it would finish the job as
  // usual.
  device_->Paper.abort();
  device_->Painter.end();
  RemovePartialFile(device_->Paper.outputFileName());
}

bool ShowPrinterDialog(Printer& printer) {
  QPrintDialog dialog(&printer.device_->Paper, QApplication::activeWindow());
  dialog.setWindowTitle("Nastavení tiskárny");
  dialog.setOptions(QAbstractPrintDialog::PrintToFile | QAbstractPrintDialog::PrintCollateCopies);
  if (MainSession().Connected()) ReadAhead::Forget(MainSession().Database());
  if (dialog.exec() != QDialog::Accepted) return false;
  // The dialog works on this same QPrinter and may leave another resolution there, while the
  // canvas and PageSize count in kDpi.
  printer.device_->Paper.setResolution(Printer::kDpi);
  printer.FitPage();
  return true;
}
