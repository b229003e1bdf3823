/*
 * Asks for a year and, where the caller offers them, for the column it is compared with and for
 * the options of a move. TFRok proposes the caller's year and closes with OK only after the year
 * has passed its check. AskYearDialog then reads the controls while the window still exists.
 */
#include "programs/student/dialogs/year_dialog.h"

#include "domain/validation/date_year_checks.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"

namespace {

struct TFRok : TVanteroForm {
  UI(TEdit, ERok)
  UI(TRadioGroup, rgSloupec)
  UI(TGroupBox, gbPosun)
  UI(TCheckBox, chbNevyucovany, chbZruseny)
  UI(TButton, BOk, BNavrat)

  explicit TFRok(const YearQuestion& question) : TVanteroForm("FRok", question.Caption) {
    Body({ Row({ Label("&Rok"), ERok(QString::number(question.Year)), Spring }), rgSloupec(" Porovnávat "),
           In(gbPosun(" Posunout, i když je předmět v cílovém roce "),
              { chbNevyucovany("ne&vyučovaný"), chbZruseny("&zrušený") }),
           Buttons({}, { BOk("&OK"), BNavrat("&Návrat") }) },
         360);
    SetFixedSize(true);
    ERok.SetMaxLength(4);
    rgSloupec.SetItems({ "akad. rok zápisu", "akad. rok, ve kterém smí student plnit" });
    rgSloupec.SetItemIndex(0);
    // A hidden group is still read for the answer. Its first item stays chosen, so a caller who
    // does not offer the column gets MovedYear false.
    rgSloupec.SetVisible(question.OffersColumn);
    gbPosun.SetVisible(question.OffersMoveOptions);
    BOk.OnClick = [this](TComponent*) {
      // A refused year leaves ModalResult untouched, so the window stays open for a correction.
      if (CheckAcademicYear({ ERok, "Rok", true })) ModalResult = mrOk;
    };
  }
};

}  // namespace

std::optional<YearAnswer> AskYearDialog(const YearQuestion& question) {
  TFRok window(question);
  if (window.ShowModal() != mrOk) return {};
  return YearAnswer{ .Year = window.ERok.Text().toInt(),
                     .MovedYear = window.rgSloupec.ItemIndex() == 1,
                     .AlsoUntaught = window.chbNevyucovany.Checked(),
                     .AlsoCancelled = window.chbZruseny.Checked() };
}

static const Picture picture("FRok", [](const QString&) {
  return new TFRok({ .Year = 2026, .OffersColumn = true, .OffersMoveOptions = true });
});
