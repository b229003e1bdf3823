/*
 * One modal window serves two uses: picking one line from a list box, or reading all the lines in
 * a read-only memo. ShowTextList creates it, Fill must run before ShowModal to switch the controls
 * to one of the two modes, and the picked line is read while the window still exists. Fill also
 * stores the lines in shownLines_, which the print and save buttons use later. The size is worked
 * out only when the window is shown.
 */
#include "shell/text_list_window.h"

#include "common/text/text_file_output.h"
#include "platform/ui/pictures.h"
#include "shell/message_window.h"
#include "shell/program_variant.h"

namespace {
struct TFVyberUR : TVanteroForm {
  UI(TListBox, LBURo)
  UI(TMemo, Memo)
  UI(TBitBtn, BTisk, BSave, BOK, BKonec, BNavrat)
  TFVyberUR();
  void Fill(const TextList& list);

 private:
  void BTiskClick(TComponent*);
  void BSaveClick(TComponent*);
  // Copy taken in Fill, so printing and saving do not depend on which of the two controls holds
  // the lines.
  QStringList shownLines_;
};

TFVyberUR::TFVyberUR() : TVanteroForm("FVyberUR", "Výběr ze seznamu") {
  Body({ ::Fill(LBURo), ::Fill(Memo),
         Buttons({ BTisk, BSave }, { BOK("&OK"), BKonec("&Zmiz"), BNavrat("&Návrat") }) });
  Memo.SetReadOnly(true);
  Memo.SetWordWrap(false);
  BTisk.SetSymbol(Symbol::Print);
  BTisk.SetHint("Tisk ");
  BSave.SetSymbol(Symbol::Save);
  BSave.SetHint("uloží obsah okna do souboru");
  BTisk.ShowHint = true;
  BOK.ModalResult = mrOk;
  BKonec.ModalResult = BNavrat.ModalResult = mrCancel;
  // A double click takes the same path as the OK button and so ends with its ModalResult.
  LBURo.OnDblClick = [this](TComponent*) { BOK.Click(); };
  ON(BTisk, Click);
  ON(BSave, Click);
}

// Columns made of spaces need letters of one width.
static bool InColumns(const QStringList& lines) {
  // Three spaces in a row inside a trimmed line count as a gap between columns: "1Z   zimní"
  // qualifies, while "   1Z", which is only indented, does not.
  return std::ranges::any_of(lines, [](const QString& line) { return line.trimmed().contains("   "); });
}

void TFVyberUR::Fill(const TextList& list) {
  shownLines_ = list.Lines;
  if (InColumns(list.Lines)) {
    for (TControl* lines : std::initializer_list<TControl*>{ &LBURo, &Memo })
      lines->SetFont({ .Family = "Courier New", .Size = 8 });
  }
  // A given caption wins; without one, a text to read gets the title of the program variant and a
  // list to pick from gets the fixed text.
  SetCaption(!list.Caption.isEmpty() ? list.Caption : list.CloseMode ? Variant().Title : "Výběr ze seznamu");
  const bool picks = !list.CloseMode;
  BTisk.SetVisible(list.Print);
  SetVisible({ LBURo, BOK, BNavrat }, picks);
  SetVisible({ Memo, BKonec, BSave }, !picks);
  // The cancel role goes to whichever of the two closing buttons is visible in this mode.
  BNavrat.SetCancel(picks);
  BKonec.SetCancel(!picks);
  LBURo.SetItems(picks ? list.Lines : QStringList());
  LBURo.SetItemIndex(list.Lines.isEmpty() ? -1 : 0);
  Memo.SetLines(picks ? QStringList() : list.Lines);
  BOK.SetEnabled(!list.Lines.isEmpty());
  ActiveControl = picks ? static_cast<TControl*>(&LBURo) : &Memo;

  // The lambda holds its own copy of list, because the argument may be gone before the window is
  // shown: the picture below passes a temporary.
  OnShow = [this, list] {
    const auto px = [this](int pixels) { return qRound(pixels * Scale()); };
    const TControl& shown = list.CloseMode ? static_cast<TControl&>(Memo) : LBURo;
    int widest = px(260);
    for (const QString& line : list.Lines) widest = std::max(widest, shown.TextWidth(line));
    const QRect desktop = DesktopArea();
    // A Height of 0 becomes 10000, so in practice three quarters of the desktop height is the
    // limit.
    const int highest = std::min(px(list.Height ? list.Height : 10000), desktop.height() * 3 / 4);
    // At scale 1, a widest line of 400 pixels gives a width of 460, lines narrower than 260 give
    // 320, and a larger Width wins over both. Five lines give a height of 90 + 5 * 20 = 190.
    SetSize(std::min(std::max(widest + px(60), px(list.Width)), desktop.width() * 3 / 4),
            std::min(px(90) + int(list.Lines.size()) * px(20), highest));
  };
}

void TFVyberUR::BTiskClick(TComponent*) {
  if (shownLines_.isEmpty()) {
    ShowMsg("Není co tisknout");
  } else {
    SaveListToTextFile(shownLines_, { .Kind = 3, .Cut250 = true });
  }
}

void TFVyberUR::BSaveClick(TComponent*) {
  std::optional<QString> file;
  if (!shownLines_.isEmpty())
    file = ChooseSaveFile({ .DefaultExt = "TXT",
                            .Filter = "Textový (*.txt)|*.TXT",
                            .Title = "Výběr souboru",
                            .FileName = Caption() + ".txt",
                            .FilterIndex = 1 });
  // Two cases end here: there were no lines, so no file was asked for, or the dialog returned no
  // file.
  if (!file) {
    ShowMsg("Zpráva neuložena! (chybí jméno souboru)");
    return;
  }
  WriteTextFile(*file, shownLines_);
}
}  // namespace

QString ShowTextList(const TextList& list) {
  TFVyberUR window;
  window.Fill(list);
  // A text that was only read gives an empty result, whatever button closed the window.
  const bool picked = window.ShowModal() == mrOk && !list.CloseMode;
  return picked ? window.LBURo.SelectedItem() : QString();
}

static const Picture picture("FVyberUR", [](const QString& key) {
  auto* window = new TFVyberUR;
  window->Fill({ .Lines = { "1Z - 1. ročník zimní semestr", "1L - 1. ročník letní semestr" },
                 .Caption = "Zápisový list do ročníku",
                 .Print = true,
                 .CloseMode = key == "text" });
  return window;
});
