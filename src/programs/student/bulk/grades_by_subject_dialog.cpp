// The two ways of filling in many studies at once: by a template of fields, and the results of one subject, for which
// "Příprava hromadného vyplňování" asks what the grid of results needs.
#include "domain/bulk_fill/bulk_fill_templates.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/filters/filter_slots.h"
#include "domain/filters/filtered_list.h"
#include "domain/subjects/subject_names.h"
#include "domain/subjects/subject_picker.h"
#include "domain/validation/date_year_checks.h"
#include "domain/validation/value_checks.h"
#include "platform/house.h"
#include "platform/ui/pictures.h"
#include "programs/student/exams/exam_results_grid.h"
#include "programs/student/record/history_editor.h"
#include "programs/student/window/list_refresh.h"
#include "programs/student/window/main_window.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/rights.h"
#include "shell/session_state.h"

namespace {

// Collects the subject, default date, default teacher, year and semester for filling in results,
// and hands them to the grid once they pass the checks. The studies come from the shared student
// filter, which can be edited in the same dialog. The chosen year also decides in which year the
// subject is looked up and its code checked. After either way of filling in, the menu commands
// bring the main window up to date, using the change flags of the shared filters.
struct TFHromStud : TVanteroForm {
  FilterLines Filter{ { { tbSTUD } } };
  UI(TEdit, ECisPr, ENazPr)
  UI(TBitBtn, BTPredmet)
  UI(TEdit, EDefDatum, EKodUcit1, ENazevUcit1, EFakulta)
  UI(TBitBtn, BTUcit1)
  UI(TRadioGroup, RGSkr, RGSem)
  UI(TButton, BJedeme, BZmiz)

  TFHromStud();

 private:
  // The order must match the items of RGSkr, whose index is compared with these values.
  enum { ThisYear, LastYear, AllYears };
  int YearOfSubject() const;
  void ShowSubjectName() { ENazPr.SetText(GetSubjectName(ECisPr.Text().trimmed(), {}, YearOfSubject())); }
  void BTPredmetClick(TComponent*);
  void BJedemeClick(TComponent*);
};

TFHromStud::TFHromStud() : TVanteroForm("FHromStud", "Příprava hromadného vyplňování") {
  Body({ Lines({ { Label("&Předmět"), Coded(ECisPr, ENazPr, BTPredmet) },
                 { Label("&Datum"), Row({ EDefDatum, EFakulta, Spring }) },
                 { Label("&Učitel"), Coded(EKodUcit1, ENazevUcit1, BTUcit1) } }),
         Row({ Fill(RGSkr("Školní rok zkoušek")), Fill(RGSem("Semestr zkoušek")) }), Filter.Layout(),
         Buttons({}, { BJedeme("Vyplň&ovat"), BZmiz("&Zmiz") }) },
       620);
  AsksAtEscape = false;
  // Ten places also fit a date written as dd.MM.yyyy.
  for (TEdit* entry : { &ECisPr, &EKodUcit1, &EDefDatum }) {
    entry->SetMaxLength(10);
    entry->SetLetters(Letters::Upper);
  }
  ENazPr.SetReadOnly(true);
  EDefDatum.SetText(Clock().toString("dd.MM.yyyy"));
  // Never shown: it only supplies the faculty to the teacher's code list, which is bound to an
  // edit field.
  EFakulta.SetVisible(false);
  EFakulta.SetText(CurrentFaculty);
  BindCodeListEdit({ .Table = "ZAM",
                     .CodeEdit = &EKodUcit1,
                     .NameEdit = &ENazevUcit1,
                     .Picker = &BTUcit1,
                     .FacultyEdit = &EFakulta });
  RGSkr.SetItems({ "Aktuální", "Minulý", "Všechny" });
  RGSkr.SetItemIndex(ThisYear);
  RGSem.SetItems({ "Zimní", "Letní", "Oba" });
  RGSem.SetItemIndex(2);
  // The name depends on the code and on the year, so it is looked up again when either changes.
  ECisPr.OnExit = RGSkr.OnClick = [this](TComponent*) { ShowSubjectName(); };
  // Alt+Down in the code field does the same as the button beside it.
  ECisPr.OnKeyDown = [this](TComponent*, KeyStroke& key) {
    if (key.Code == keyDown && key.Alt) BTPredmet.Click();
  };
  ON(BTPredmet, Click);
  ON(BJedeme, Click);
  OnShow = [this] { ECisPr.SetFocus(); };
  OnKeyDown = [this](TComponent*, KeyStroke& key) { Filter.TakeKey(key); };
  Filter.OnChange = [] { RefreshStudentList({ .Reopen = false }); };  // the grid takes the studies that are listed
  Filter.Show();
}

// With a current year of 2024, the first choice gives 2024 and the second 2023, as the comparison
// counts as 1 when subtracted. For all years there is no single year, so the faculty's pmNoveZkSkr
// is used to look up the subject.
int TFHromStud::YearOfSubject() const {
  const TParamsF& faculty = GetFacultyParams();
  return RGSkr.ItemIndex() == AllYears ? faculty.pmNoveZkSkr : faculty.pmAktSkr - (RGSkr.ItemIndex() == LastYear);
}

void TFHromStud::BTPredmetClick(TComponent*) {
  const auto chosen =
      ChooseOneSubject({ .Code = ECisPr.Text().trimmed(), .Year = YearOfSubject(), .Faculty = CurrentFaculty });
  // Leaving the picker without a choice keeps the code and name that were there.
  if (!chosen) return;
  ECisPr.SetText(chosen->Code);
  ENazPr.SetText(chosen->Name);
}

void TFHromStud::BJedemeClick(TComponent*) {
  // The checks run in turn and stop at the first that fails, so the user deals with one entry at a
  // time and the grid does not open.
  if (!CheckCourseCode({ ECisPr, "Číslo předmětu", true }, 'P', YearOfSubject()) ||
      !CheckDateEdit({ EDefDatum, "Datum" }) || !CheckCode({ EKodUcit1, "Učitel" }, { "ZAM", CurrentFaculty }))
    return;
  // Looked up again so that the name passed on belongs to the code just checked, even if the field
  // was not left in the meantime.
  ShowSubjectName();
  // All years are passed as 0, not as the year used for the look-up. The semester is turned round
  // by the remainder: index 0 gives 1, index 1 gives 2, and index 2 for both gives 0.
  ShowExamResultsOfSubject({ .Subject = ECisPr.Text(),
                             .Name = ENazPr.Text(),
                             .Year = RGSkr.ItemIndex() == AllYears ? 0 : YearOfSubject(),
                             .Semester = (RGSem.ItemIndex() + 1) % 3,
                             .DefaultDate = EnteredDate(EDefDatum).date(),
                             .DefaultTeacher = EKodUcit1.Text() });
}

}  // namespace

// Reloads the list always after the templates, but after the grid of results only if the student
// filter was changed. Closing the query first makes the refresh start from a closed one.
static void ShowWhatWasFilled(TFStudent& f, bool always) {
  f.ShowListTab();
  if (always || CurrentFilters[tbSTUD].Zmeneno) {
    f.QStud1.Close();
    RefreshStudentList();
  }
  // The flag is cleared as it is read, so one change of the history leads to one reload.
  if (std::exchange(CurrentFilters[tbHIST].Zmeneno, false)) ShowStudyHistoryAt();
}

static const StudentCommands commands([](TFStudent& f) {
  f.MHromVyplnovani.OnClick = [&f](TComponent*) {
    ShowBulkFillTemplates();
    ShowWhatWasFilled(f, true);
  };
  f.MHromZkous.OnClick = [&f](TComponent*) {
    // The right is checked at the click, before the dialog is built.
    if (!CurrentRights.akZkousHrom) return void(ShowMsg("Nemáte práva spustit \"Vyplňování známek po předmětech\""));
    TFHromStud().ShowModal();
    ShowWhatWasFilled(f, false);
  };
});

static const Picture picture("FHromStud", [](const QString&) { return new TFHromStud; });
