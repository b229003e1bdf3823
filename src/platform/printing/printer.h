// The printers of this computer: letters, reports and cards are drawn on their pages through a Canvas at 600 dpi.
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
  bool Landscape() const;
  void SetLandscape(bool landscape);
  QSize PageSize() const;  // the printable area in pixels; drawing begins at its corner

  // One canvas serves all pages and keeps its font. Outside of a job it only measures.
  Canvas& Page() const;
  void Begin(const QString& title);
  void NewPage();
  void End();
  void Cancel();  // pages that the printer has not got yet stay unprinted
  bool Printing() const;

 private:
  friend bool ShowPrinterDialog(Printer& printer);
  void SendPage();
  void FitPage();
  struct Device;
  std::unique_ptr<Device> device_;
};

bool ShowPrinterDialog(Printer& printer);
// Printer, paper and orientation; tests answer it themselves.
inline std::function<bool(Printer&)> AskForPrinter = ShowPrinterDialog;
