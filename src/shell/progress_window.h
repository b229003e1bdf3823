// The progress window of batches. Its buttons change nothing but their own state; the batch looks at them between
// two records.
#pragma once
#include "shell/base_window.h"

class Printer;

struct TFPokrok : TVanteroForm {
  UI(TLabel, LCoDelam, lpoc)
  UI(TProgressBar, Gauge1)
  UI(TPanel, pEdit)
  UI(TLabel, LCj, LZkrRef)
  UI(TEdit, eCjPred, eCjZa)
  UI(TButton, BTiskarna, btnPDF, BPracuj, BCancel, BZmiz)
  bool AGenerujPDF = false;   // the batch was started with "P&DF"
  bool FPokrokClose = false;  // set when the window is shown
  TFPokrok();
  static TFPokrok& The();  // made on first use
  Printer& PSD();          // the one that "Tiskárna" sets up

  // How a batch uses it: if (!window.WaitForStart("Výpočet", "Spusťte výpočet", OnListed("&Přepočítat"))) return; then
  // Step for each record, which answers false once the user interrupted, and Close at the end. The button says what it
  // does, and to how many.
  bool WaitForStart(const QString& caption, const QString& text, const QString& button);
  void StartAtOnce(const QString& caption);  // in place of WaitForStart, when the user has been asked already
  bool Step(const QString& text = {});
  bool Interrupted() const { return !BCancel.Enabled(); }

 private:
  void Start();
  std::shared_ptr<Printer> printer_;
};

class MainWindowLock {  // while it lives, the main window takes no input: a batch works on its records
 public:
  MainWindowLock();
  ~MainWindowLock();
  MainWindowLock(const MainWindowLock&) = delete;

 private:
  const bool wasLocked_;
};
