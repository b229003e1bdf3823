/*
 * Shows a batch at work and lets the user start or stop it. The enabled state of the buttons is
 * the message between the two: a click to start, stop or leave turns buttons off, WaitForStart
 * loops until one is off, and Step reads the state after handling the waiting messages. Batches
 * share the one window of The, so WaitForStart and StartAtOnce set the buttons anew for each run.
 * A separate guard keeps input from the main window while it lives.
 */
#include "shell/progress_window.h"

#include "platform/printing/printer.h"
#include "platform/ui/message_keys.h"
#include "platform/ui/pictures.h"
#include "platform/ui/window_in_front.h"
#include "shell/main_window.h"

TFPokrok::TFPokrok() : TVanteroForm("FPokrok", "Pokrok") {
  Body({ Fill(LCoDelam), lpoc, Gauge1,
         In(pEdit, { Row({ LCj("Číslo jednací"), eCjPred, LZkrRef("zkr. ref."), eCjZa }) }),
         Buttons({},
                 { BPracuj("&Pracuj"), btnPDF("P&DF"), BTiskarna("&Tiskárna"), BCancel("Pře&ruš"), BZmiz("&Zmiz") }) },
       440, 150);
  LCoDelam.SetWordWrap(true);
  LCoDelam.SetAccelerator(false);
  LCoDelam.SetAlignment(Align::Center);
  LZkrRef.SetHint("zkratka referenta");
  btnPDF.SetHint("Generování PDF");
  btnPDF.SetDefault(true);
  TakeNoValueForStart(*this);
  btnPDF.ModalResult = mrOk;
  BCancel.SetTabStop(false);  // with the focus it would end the batch at an impatient Enter
  SetVisible({ lpoc, Gauge1, pEdit, btnPDF, BTiskarna }, false);
  BPracuj.OnClick = [this](TComponent*) { Start(); };
  btnPDF.OnClick = [this](TComponent*) {
    AGenerujPDF = true;
    Start();
  };
  // Turned off means interrupted: the batch learns of it at its next Step.
  BCancel.OnClick = [this](TComponent*) { BCancel.SetEnabled(false); };
  BZmiz.OnClick = [this](TComponent*) { BZmiz.SetEnabled(false); };
  BTiskarna.OnClick = [this](TComponent*) { AskForPrinter(PSD()); };
  OnShow = [this] { FPokrokClose = true; };
  OnCloseQuery = [this] { return FPokrokClose; };
  OnClose = [this] {  // a batch that waits for its start must learn of it
    if (BPracuj.Enabled()) BZmiz.SetEnabled(false);
  };
}

TFPokrok& TFPokrok::The() {
  static TFPokrok* const window = new TFPokrok;
  return *window;
}

Printer& TFPokrok::PSD() {
  if (!printer_) printer_ = std::make_shared<Printer>();
  return *printer_;
}

void TFPokrok::Start() {
  BPracuj.SetEnabled(false);
  btnPDF.SetEnabled(false);
}

bool TFPokrok::WaitForStart(const QString& caption, const QString& text, const QString& button) {
  SetCaption(caption);
  BPracuj.SetCaption(button);
  BPracuj.SetVisible(true);
  LCoDelam.SetText(text);
  for (TButton* button : { &BPracuj, &btnPDF, &BZmiz }) button->SetEnabled(true);
  // Until the start Interrupted therefore answers true; the button is turned on again below,
  // before the first Step.
  BCancel.SetEnabled(false);
  AGenerujPDF = false;
  ShowAboveDialog(*this);
  BPracuj.SetFocus();  // the run before has left it on "Zmiz"
  while (BPracuj.Enabled() && BZmiz.Enabled()) WaitForMessages();
  // Closing the window during the wait ends up here too, because OnClose turns BZmiz off.
  if (!BZmiz.Enabled()) {
    Close();
    return false;
  }
  BZmiz.SetEnabled(false);
  BCancel.SetEnabled(true);
  return true;
}

void TFPokrok::StartAtOnce(const QString& caption) {
  SetCaption(caption);
  LCoDelam.SetText(caption);
  AGenerujPDF = false;
  BPracuj.SetVisible(false);
  Start();
  BZmiz.SetEnabled(false);
  BCancel.SetEnabled(true);
  ShowAboveDialog(*this);
}

bool TFPokrok::Step(const QString& text) {
  // The default argument is a null string and keeps the text; an empty one that is not null clears
  // it.
  if (!text.isNull()) LCoDelam.SetText(text);
  // Without this a click on "Přeruš" would not be noticed while the batch runs.
  ProcessMessages();
  return !Interrupted();
}

// Locks may nest: the inner one finds the window locked and leaves it so, and the outer one, which
// found it open, opens it again. Without a main window nothing happens.
MainWindowLock::MainWindowLock() : wasLocked_(HostMainWindow && HostMainWindow->Form().InputLocked()) {
  if (HostMainWindow) HostMainWindow->Form().SetInputLocked(true);
}

MainWindowLock::~MainWindowLock() {
  if (HostMainWindow) HostMainWindow->Form().SetInputLocked(wasLocked_);
}

static const Picture picture("FPokrok", [](const QString& part) {
  TFPokrok& window = TFPokrok::The();
  window.LCoDelam.SetText("Zpracovávám studenta 12 z 340");
  window.Gauge1.SetPosition(35);
  if (part == "all") {
    SetVisible({ window.Gauge1, window.pEdit, window.btnPDF, window.BTiskarna }, true);
  }
  return &window;
});
