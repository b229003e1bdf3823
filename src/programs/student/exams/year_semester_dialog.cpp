/*
 * Asks for an academic year in one form that serves two questions. Each function hides the part it
 * doesn't need, runs the form modally and writes to the caller's structure only after OK, so a
 * cancelled window changes nothing. A year that fails its check or isn't confirmed keeps the
 * window open.
 */
#include "programs/student/exams/year_semester_dialog.h"

#include "domain/validation/date_year_checks.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"

namespace {

struct TERokSem : TVanteroForm {
  UI(TEdit, ERok)
  UI(TRadioGroup, RGSem)
  UI(TGroupBox, PanelTydny)
  UI(TEdit, EZS, ELS)
  UI(TButton, BtnOK, BtnCancel)

  TERokSem(const QString& caption, const QString& year, const QString& checkOfFaculty = {});

 private:
  bool ConfirmYear(const QString& faculty) const;
};

TERokSem::TERokSem(const QString& caption, const QString& year, const QString& checkOfFaculty)
    : TVanteroForm("ERokSem", caption) {
  Body({ Row({ Label("&Akademický rok"), ERok(year), Spring }), RGSem(" Semestr "),
         In(PanelTydny("Počet týdnů výuky"), { Row({ Label("&ZS"), EZS, Label("&LS"), ELS, Spring }) }),
         Buttons({}, { BtnOK("&OK"), BtnCancel("&Návrat") }) },
       380);
  SetFixedSize(true);
  for (TEdit* number : { &ERok, &EZS, &ELS }) number->SetMaxLength(4);
  RGSem.SetItems({ "zimní", "letní" });
  RGSem.SetColumns(2);
  ERok.OnKeyPress = [](TComponent*, QChar& character) {
    // Emptying the character swallows the key. Control characters such as backspace aren't
    // printable and pass through.
    if (character.isPrint() && !character.isDigit() && character != 'S') character = {};
  };
  BtnOK.OnClick = [this, checkOfFaculty](TComponent*) {
    // The check comes first, so that ConfirmYear counts with a year that has already passed it.
    if (CheckAcademicYear({ ERok, "akademický rok", true }) && ConfirmYear(checkOfFaculty)) ModalResult = mrOk;
  };
}

bool TERokSem::ConfirmYear(const QString& faculty) const {
  const int ahead = ERok.Text().toInt() - GetFacultyParams(faculty).pmAktSkr;
  // With 2025 as the faculty's current year, 2025 and 2026 pass without a question, while 2024 and
  // 2027 must be confirmed. Without a faculty nothing is asked.
  return faculty.isEmpty() || ahead == 0 || ahead == 1 ||
         AskYesNo("Má se opravdu provést kontrola za akad. rok " + ERok.Text(), true);
}

}  // namespace

bool AskCheckYearSemester(YearAndSemester& term, const QString& checkOfFaculty) {
  TERokSem window(checkOfFaculty.isEmpty() ? "Výběr roku a semestru" : "Nastavte rok a semestr průběžné kontroly",
                  term.Year, checkOfFaculty);
  window.PanelTydny.SetVisible(false);
  // The comparison gives index 1 for "2" and 0 for anything else, so an empty semester preselects
  // winter. The way back adds one to the index.
  window.RGSem.SetItemIndex(term.Semester == "2");
  if (window.ShowModal() != mrOk) return false;
  term = { window.ERok.Text(), QString::number(window.RGSem.ItemIndex() + 1) };
  return true;
}

bool AskYearAndTeachingWeeks(TeachingWeeks& weeks) {
  TERokSem window("Zadejte rok výpočtu a týdny výuky", weeks.Year);
  window.RGSem.SetVisible(false);
  window.EZS.SetText(weeks.Winter);
  window.ELS.SetText(weeks.Summer);
  if (window.ShowModal() != mrOk) return false;
  weeks = { window.ERok.Text(), window.EZS.Text(), window.ELS.Text() };
  return true;
}

static const Picture picture("ERokSem", [](const QString&) { return new TERokSem("Výběr roku a semestru", "2026"); });
