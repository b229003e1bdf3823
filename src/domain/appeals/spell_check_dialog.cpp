/*
 * Collects the misspelled words of an editor's text in one go, then leads the user through them in
 * a modal window that works on its own copy, Corrected. The list left_ is a queue whose front is
 * the word on show. Replace writes the correction into the copy and moves the places of the words
 * behind it; Next drops the front, settles words that have a standing answer, and shows the
 * following one or closes the window. The editor is touched only after the window has ended with
 * mrOk.
 */
#include "domain/appeals/spell_check_dialog.h"

#include "platform/desktop/spelling.h"
#include "platform/ui/hourglass.h"
#include "platform/ui/rich_edit.h"
#include "shell/base_window.h"
#include "shell/message_window.h"
#include "shell/program_pictures.h"

namespace {
// Must be built with at least one word: ShowWord and the buttons take the front of left_ without
// asking.
struct TFPravopis : TVanteroForm {
  UI(TRichEdit, RText)
  UI(TEdit, EZmena)
  UI(TListBox, LNavrhy)
  UI(TButton, BZmenit, BZmenitVse, BPreskocit, BPreskocitVse, BHotovo, BNavrat)
  QString Corrected;

  TFPravopis(const QString& text, std::vector<Misspelling> found);

 private:
  void ShowWord();
  void Replace();
  void Next();

  std::vector<Misspelling> left_;  // their places are those in Corrected; the first one is shown
  // Standing answers, by the exact word. "Přeskočit vše" stores the word as its own answer, so the
  // later replacement changes nothing.
  QHash<QString, QString> always_;
  bool changed_ = false;
};

TFPravopis::TFPravopis(const QString& text, std::vector<Misspelling> found)
    : TVanteroForm("FPravopis", "Pravopis: Čeština"), Corrected(text), left_(std::move(found)) {
  Body({ Label("Není ve slovníku:"), Fill(RText), Lines({ { Label("Změnit na"), EZmena } }),
         Row({ Fill(LNavrhy), Col({ BZmenit("&Změnit"), BZmenitVse("Změnit &vše"), BPreskocit("&Přeskočit"),
                                    BPreskocitVse("Přeskočit vš&e"), Spring }) }),
         Buttons({}, { BHotovo("&Hotovo"), BNavrat("&Návrat") }) },
       560, 420);
  AsksAtEscape = false;
  RText.SetReadOnly(true);
  RText.SetFieldLabel("Není ve slovníku");
  LNavrhy.SetFieldLabel("Návrhy");
  BHotovo.SetDefault(false);
  BZmenit.SetDefault(true);
  BHotovo.ModalResult = mrOk;
  BNavrat.OnClick = [this](TComponent*) {
    // Asks only if a replacement has really altered the text.
    if (!changed_ || AskYesNo("Zahodit provedené opravy", true)) ModalResult = mrCancel;
  };
  LNavrhy.OnClick = [this](TComponent*) { EZmena.SetText(LNavrhy.SelectedItem()); };
  LNavrhy.OnDblClick = BZmenit.OnClick = [this](TComponent*) {
    Replace();
    Next();
  };
  BZmenitVse.OnClick = [this](TComponent*) {
    always_[left_.front().Word] = EZmena.Text();
    Replace();
    Next();
  };
  BPreskocit.OnClick = [this](TComponent*) { Next(); };
  BPreskocitVse.OnClick = [this](TComponent*) {
    always_[left_.front().Word] = left_.front().Word;
    Next();
  };
  OnShow = [this] { ShowWord(); };
}

// With the paragraph around it.
void TFPravopis::ShowWord() {
  const Misspelling& word = left_.front();
  // A word at place 0 is handled apart, because lastIndexOf from -1 would search from the end of
  // the text. With no line break before the word, -1 + 1 gives the start of the text.
  const qsizetype start = word.Start == 0 ? 0 : Corrected.lastIndexOf('\n', word.Start - 1) + 1;
  qsizetype end = Corrected.indexOf('\n', word.Start);
  if (end < 0) end = Corrected.size();
  RText.SetText(Corrected.mid(start, end - start));
  RText.Select(int(word.Start - start), word.Length);
  RText.SetSelBold(true);
  RText.SetSelInk(clRed);
  RText.Select(int(word.Start - start), 0);
  LNavrhy.SetItems(word.Suggestions);
  // Without a suggestion the word itself is offered, so "Změnit" then leaves the text as it is.
  EZmena.SetText(word.Suggestions.value(0, word.Word));
  EZmena.SetFocus();
}

void TFPravopis::Replace() {
  const Misspelling& word = left_.front();
  const QString by = EZmena.Text();
  changed_ = changed_ || by != word.Word;
  Corrected.replace(word.Start, word.Length, by);
  // Places count in the corrected text: 5 letters replaced by 7 move each later word by 2. The
  // front moves too and is stale afterwards, so it must be erased before the next use.
  for (Misspelling& later : left_) later.Start += int(by.size()) - word.Length;
}

void TFPravopis::Next() {
  left_.erase(left_.begin());
  while (!left_.empty() && always_.contains(left_.front().Word)) {
    // Replace takes its text from the edit field, so the standing answer goes through there.
    EZmena.SetText(always_[left_.front().Word]);
    Replace();
    left_.erase(left_.begin());
  }
  left_.empty() ? void(ModalResult = mrOk) : ShowWord();
}
}  // namespace

void CheckSpellingIn(TRichEdit& editor) {
  const QString text = editor.Text();
  std::vector<Misspelling> found;
  try {
    const Hourglass wait;
    found = CheckSpelling(text);
  } catch (const Error& error) {
    ShowMsg("Kontrola pravopisu není přístupná: " + error.Text);
    return;
  }
  if (!found.empty()) {
    TFPravopis window(text, found);
    if (window.ShowModal() != mrOk) return;
    // An unchanged text is not put back, since that would turn the editor's content into plain
    // text for nothing.
    if (window.Corrected != text) editor.ReplaceText(window.Corrected);
  }
  ShowMsg("Kontrola pravopisu ukončena");
}

static const PictureIn picture('O', "FPravopis", [](const QString&) {
  const QString text = "Ze spisu vyplývá, že uchazeč nezískal potřebný pocet bodů nutný pro přijetí.";
  return new TFPravopis(text, { { int(text.indexOf("pocet")), 5, "pocet", { "počet", "poset", "pocit" } } });
});
