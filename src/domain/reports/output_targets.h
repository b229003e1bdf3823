// Where a run goes: the preview, the printer, a PDF, or a file of rows. The run window starts reports and statistics
// here.
#pragma once
#include "domain/reports/file_rows.h"
#include "domain/reports/report_pages.h"

class Printer;
class QImage;

enum class OutputForm { Preview, Printer, Pdf, Text, Csv, Dbf, Sheet };  // as the run window lists them
enum class CharacterSet { Default, Windows1250, Utf8 };

struct OutputChoice {
  OutputForm Form = OutputForm::Preview;
  CharacterSet Characters = CharacterSet::Default;  // of text and CSV
  QString FileName = {};                            // empty: the user chooses it
  bool Apostrof = false;                            // a spreadsheet holds nothing but texts
  bool Open = false;                                // the file is opened when it is done
  // Gets every page of a preview, and returns when the user has seen it; false = he wants no more.
  std::function<bool(const QImage& page)> ShowPage = {};
  int PreviewWidth = 794;  // pixels of the shorter side of a sheet
};

class Printable {  // a report or a statistic
 public:
  virtual ~Printable() = default;
  virtual void Open(const ReportRunState& run) = 0;  // before the target is touched; may throw NothingToPrint
  virtual void Draw(ReportPages& pages) = 0;
  virtual void Write(FileRows& file) = 0;
};
std::unique_ptr<Printable> PrintableReport(const InformaceOSestavach& report);

// True when the output took place, also when it was interrupted. Whatever fails is shown in a message.
bool RunReportOutput(Printable& printable, ReportRunState run, const OutputChoice& choice);

// What reports fill of a page of the printer that is set up now, in its pixels. Preview and PDF have the same area.
QSize ReportAreaSize();
