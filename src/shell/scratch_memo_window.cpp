/*
 * Builds the single notes window, which closes by its button and opens the window list on F9, and
 * registers a picture of it with a given or a sample text.
 */
#include "shell/scratch_memo_window.h"

#include "platform/ui/pictures.h"
#include "shell/window_list_window.h"

TFNotysek::TFNotysek() : TVanteroForm("FNotysek", "Notýsek") {
  Body({ Fill(Memo1), Buttons({}, { BZmiz("&Zmiz") }) }, 460, 340);
  BZmiz.OnClick = [this](TComponent*) { Close(); };
  OnActivate = [this] { Memo1.SetFocus(); };
  OnKeyDown = [this](TComponent*, KeyStroke& key) {
    if (key.Code == keyF9) TFOkna::Ukaz(this);
  };
}

TFNotysek& TFNotysek::The() {
  // Never deleted, so references to it hold until the program ends.
  static TFNotysek* const window = new TFNotysek;
  return *window;
}

static const Picture picture("FNotysek", [](const QString& text) {
  TFNotysek::The().Memo1.SetText(text.isEmpty() ? "Zavolat garantovi oboru\r\nOdeslat hlášení do 15. 1." : text);
  return &TFNotysek::The();
});
