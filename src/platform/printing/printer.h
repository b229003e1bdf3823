// The printers of this computer: letters, reports and cards are drawn on pages of a Canvas at 600 dpi.
#pragma once
#include "platform/drawing/canvas.h"

class Printer {
 public:
  static constexpr int kDpi = 600;
  static QStringList Names();
  Printer();  // the default printer
  ~Printer();
  int Index() const;  // in Names; -1 without a printer
  void SetIndex(int index);
  void SetFile(const QString& pdfPath);  // prints into a file in place of a printer
  void SetLandscape(bool landscape);
  bool Landscape() const;
  QSize PageSize() const;  // the printable area in pixels
  bool Printing() const;
  Canvas& Begin(const QString& title);  // the first page
  Canvas& NewPage();
  Canvas& Page();  // the current page; outside of a job for measuring only
  void End();
  void Cancel();  // nothing is printed

 private:
  struct Job;
  std::unique_ptr<Job> job_;
};

bool AskForPrinter(Printer& printer);  // the set-up dialog: printer, paper and orientation
