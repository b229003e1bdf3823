// One run of the print window: its output, the exemplars of each record, and its end. Only that window uses it.
#pragma once
#include "domain/letters/prints/labels.h"
#include "domain/letters/prints/print_reports_window.h"

struct PrintChoices {
  enum Which { Current, FromCurrent, All } Records = Current;
  enum { Original, Copy, Both } Exemplars = Original;
  bool ProtectPrinter = false;  // by pauses
  bool EvenPages = false;
  LabelPlace FirstLabel = {};
  AddressLabelOptions Label = {};
};

struct PrintOutcome {
  int Records = 0;
  bool Interrupted = false;  // the cursor then stands on the first row that was not printed
};
// `goOn` is told the count after each record; false interrupts the run. A failure cancels the printer's job.
PrintOutcome RunReportPrint(const ReportPrint& print, const PrintChoices& choices,
                            const std::function<bool(int records)>& goOn);

void TellOfPrint(const ReportPrint& print, const QString& text);  // shows it, or keeps it for a bulk run

void WaitForPrinter(int milliseconds);
inline std::function<void(int milliseconds)> PausePrinting = WaitForPrinter;  // tests do not wait
