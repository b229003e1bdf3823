// The dialog that asks in which semester a subject is to be enrolled; enrolment_subjects.h declares it.
#include "domain/checks/enrolment_subjects.h"
#include "platform/ui/message_keys.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"

namespace {
struct TPrSemEdit : TVanteroForm {
  UI(TLabel, LPovinn, LPnazev)
  UI(TRadioGroup, RGSem)
  UI(TCheckBox, chbDalsi)
  UI(TButton, Bok)
  explicit TPrSemEdit(const SemesterQuestion& question);
};
}  // namespace

TPrSemEdit::TPrSemEdit(const SemesterQuestion& question) : TVanteroForm("PrSemEdit", "Určení semestru pro zápis") {
  Body({ LPovinn, LPnazev, RGSem(" Do kterých semestrů předmět zapsat "),
         chbDalsi("nastavení použít pro další předměty, které jsou vyuč. v obou sem."), Buttons({}, { Bok("&OK") }) },
       440);
  SetFixedSize(true);
  // The texts come from the question, so an ampersand in them must be shown and not taken for an
  // accelerator.
  for (TLabel* label : { &LPovinn, &LPnazev }) {
    label->SetAccelerator(false);
    label->SetAlignment(Align::Center);
  }
  LPovinn.SetBold();
  LPovinn.SetText(question.FirstLine.trimmed());
  LPnazev.SetWordWrap(true);
  LPnazev.SetText(question.SecondLine.trimmed());
  RGSem.SetColumns(3);
  RGSem.SetItems(QStringList{ "&1. do zimního", "&2. do letního", "&3. do obou" }.first(question.BothAllowed ? 3 : 2));
  const bool single = question.Proposed == 1 || question.Proposed == 2;
  // The items count from 0: a proposed 2 selects index 1. A proposal other than 1 or 2 selects
  // "both" where it is offered, else the first item.
  RGSem.SetItemIndex(single ? question.Proposed - 1 : question.BothAllowed ? 2 : 0);
  chbDalsi.SetVisible(question.Kept != nullptr);
  Bok.ModalResult = mrOk;
  // Being both the default and the cancel button, it ends the dialog on Enter as well as Escape,
  // so the selected semester is the answer either way.
  Bok.SetCancel(true);
  Bok.SetDefault(true);
  AsksAtEscape = false;
  OnKeyDown = [this](TComponent*, KeyStroke& key) {  // the items are numbered
    // '3' gives 2, which is out of range when two items are shown, and the key is then left alone.
    const int item = key.Code - '1';
    if (key.Ctrl || key.Alt || item < 0 || item >= RGSem.Count()) return;
    RGSem.SetItemIndex(item);
    key.Code = 0;
  };
}

// Returns 1, 2 or 3. The answer is kept for later subjects only if the box is ticked, which needs
// a Kept to write to.
int AskEnrolSemester(const SemesterQuestion& question) {
  TPrSemEdit window(question);
  TakeNoHastyAnswer(window);
  window.ShowModal();
  const int semester = window.RGSem.ItemIndex() + 1;
  if (question.Kept && window.chbDalsi.Checked()) *question.Kept = semester;
  return semester;
}

static const Picture picture("PrSemEdit", [](const QString&) {
  // Static, because the window keeps no copy and the pointer has to stay valid after this function
  // returns.
  static int kept = kAskSemester;
  return new TPrSemEdit({ .FirstLine = "TV11", .SecondLine = "Tělesná výchova", .Kept = &kept });
});
