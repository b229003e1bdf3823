/*
 * Lets the user choose academic years, and for each one the winter semester, the summer one or
 * both. The window makes one row of controls for each year, and Items turns the checked rows into
 * short codes, both to test that something was chosen and to give the answer. The box for the
 * whole study works only through these rows, so Items needs no special case for it.
 */
#include "programs/student/dialogs/years_and_semesters_dialog.h"

#include "common/text/text_functions.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/message_window.h"

namespace {

constexpr int kMostYears = 40;  // a mistyped year in one examination must not make a window of thousands

struct TFRokySemestry : TVanteroForm {
  UI(TScrollBox, sbRoky)
  UI(TCheckBox, chbVse, chbJazyk, chbSplnene)
  UI(TButton, BOK, BCancel)

  TFRokySemestry(int from, int to);
  QStringList Items() const;

 private:
  struct Year {
    int Number;
    TCheckBox Chosen;
    TComboBox Semester;
    explicit Year(int number)
        : Number(number), Chosen("chb" + QString::number(number)), Semester("cb" + QString::number(number)) {}
  };
  // Each Year is held by pointer so that its controls keep their addresses when the vector grows;
  // the layout refers to them while further years are added.
  std::vector<std::unique_ptr<Year>> years_;
};

TFRokySemestry::TFRokySemestry(int from, int to) : TVanteroForm("FRokySemestry", "Vyberte roky a semestry") {
  ::Items cells;
  // The newest years are kept when the range is too long: from 1900 to 2026 the rows start with
  // 1986.
  for (int number = std::max(from, to - kMostYears); number <= to; ++number) {
    Year& year = *years_.emplace_back(std::make_unique<Year>(number));
    const QString name = FormatAcademicYear(QString::number(number), 4);
    year.Semester.SetItems({ "zimní", "letní", "oba" });
    year.Semester.SetItemIndex(2);
    year.Semester.SetFieldLabel("Semestr " + name);
    cells.insert(cells.end(), { year.Chosen(name), year.Semester });
  }
  // The height grows by 30 for each year up to ten, thus to 470 at most; further years are reached
  // by scrolling.
  Body({ chbVse("za &celé studium oba semestry"), Fill(In(sbRoky, { Grid(2, cells), Spring })),
         chbSplnene("jen &splněné"), chbJazyk("v &anglickém jazyce"), Buttons({}, { BOK("&OK"), BCancel("&Návrat") }) },
       340, 170 + 30 * std::min(int(years_.size()), 10));
  AsksAtEscape = false;
  chbVse.OnClick = [this](TComponent*) {
    // Checking the box marks each year with both semesters and locks the rows. Unchecking it
    // clears and unlocks them, so an earlier choice of single years is not restored.
    for (const auto& year : years_) {
      year->Chosen.SetChecked(chbVse.Checked());
      year->Semester.SetItemIndex(2);
      SetEnabled({ year->Chosen, year->Semester }, !chbVse.Checked());
    }
  };
  BOK.OnClick = [this](TComponent*) {
    if (Items().isEmpty()) {
      ShowMsg("Vyberte alespoň jeden rok!");
    } else {
      ModalResult = mrOk;
    }
  };
}

QStringList TFRokySemestry::Items() const {
  QStringList items;
  for (const auto& year : years_) {
    // The list counts from 0 and the code from 1: the year 2024 with "letní", index 1, gives
    // "20242".
    if (year->Chosen.Checked())
      items << QString::number(year->Number) + QString::number(year->Semester.ItemIndex() + 1);
  }
  return items;
}

}  // namespace

std::optional<YearsAndSemesters> ChooseYearsAndSemesters(int from, int to) {
  // A reversed range would make a window without a single year, in which OK could never succeed.
  if (from > to) {
    ShowMsg("Akad. rok OD je větší než DO.");
    return {};
  }
  TFRokySemestry dialog(from, to);
  if (dialog.ShowModal() != mrOk) return {};
  return YearsAndSemesters{ dialog.Items(), dialog.chbSplnene.Checked(), dialog.chbJazyk.Checked() ? "ENG" : "CZE" };
}

static const Picture picture("FRokySemestry", [](const QString&) { return new TFRokySemestry(2022, 2026); });
