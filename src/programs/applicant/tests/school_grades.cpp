/*
 * Shows the grade rows of one application and one admission year in a grid, and averages
 * leaving-examination grades in a small dialog. The grid writes through GradeRows, which puts the
 * check of the application and the store or delete into one transaction. Adding a subject and
 * closing the window go through Settle first, so the row being typed is stored, dropped or
 * reported before anything else happens. What the posts and deletes touched gathers in Changed,
 * which the caller gets when the modal window ends.
 */
#include "programs/applicant/tests/school_grades.h"

#include "common/forms/form_entries.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "common/text/separated_text.h"
#include "common/text/text_functions.h"
#include "domain/applicants/applicant_records.h"
#include "domain/rules/study_averages.h"
#include "programs/applicant/window/applicant_window.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

// The first four are headed as school years and the last as "Maturita".
static constexpr int kGradeColumns = 5;

namespace {

// Looks at the application, and gives a new subject the next number, in the transaction that stores it.
class GradeRows : public TOraQuery {
 public:
  using TOraQuery::TOraQuery;

 private:
  void Store() override {
    DbTransaction together;
    RequireOpenFile((*this)["ZNIDENT"].AsInt());
    if (State() == DatasetState::Insert) {
      // This lock mode conflicts with itself and lasts until the transaction ends, so a second
      // session waits here and cannot read the same maximum.
      Change("lock table NUCHA_ZNAMKY in share row exclusive mode");
      // The maximum runs over all years of the application, though the grid shows one year: with 7
      // as the highest number the new row gets 8, and without rows nvl makes it 1.
      Dataset& row = *this;
      row["ZNRADEK"].Set(Value("select nvl(max(ZNRADEK), 0) + 1 from NUCHA_ZNAMKY where ZNIDENT = :ID",
                               { { "ID", row["ZNIDENT"].Value() } }, "Chyba při vytváření nového záznamu."));
    }
    TOraQuery::Store();
    together.Commit();
  }
  void Remove() override {
    DbTransaction together;
    RequireOpenFile((*this)["ZNIDENT"].AsInt());
    TOraQuery::Remove();
    together.Commit();
  }
};

struct TFZnamkySS : TVanteroForm {
  UI(GradeRows, QZnamky)
  DataSource DSZnamky{ &QZnamky };
  UI(TDBGrid, GZnamky)
  UI(TButton, BNovy, BZrus, BZmiz)
  GradeChanges Changed;

  explicit TFZnamkySS(const SchoolGrades& grades);

 private:
  void OpenQuery();
  void FillFromProfile();
  void BeforePost();
  void AddSubject();
  void RemoveSubject();
  bool Settle();

  const SchoolGrades grades_;
  // Decides both the order of the rows and whether an empty list is filled from the profile.
  const bool byProfile_ = AtInstallation(Settings().ProfileSubjectsInstallation);
};

}  // namespace

TFZnamkySS::TFZnamkySS(const SchoolGrades& grades)
    : TVanteroForm("FZnamkySS", "Známky ze střední školy"), grades_(grades) {
  Body({ Fill(GZnamky), Buttons({ BNovy("No&vý předmět"), BZrus("Z&rušit předmět") }, { BZmiz("&Zmiz") }) }, 720, 380);
  AsksAtEscape = false;  // each subject is stored when its row is left
  // MayEdit also governs the grid's editing below and ReadOnly of the query in OpenQuery; the
  // three belong together.
  SetVisible({ BNovy, BZrus }, grades.MayEdit);
  GZnamky.AddColumn("ZNNAZEV", "Předmět", 240);
  // Column 3 shows ZNZNAMKA3 under "3. ročník", column 5 shows ZNZNAMKA5 under "Maturita".
  for (int column = 1; column <= kGradeColumns; ++column) {
    GridColumn& grade =
        GZnamky.AddColumn("ZNZNAMKA" + QString::number(column),
                          column < kGradeColumns ? QString("%1. ročník").arg(column) : "Maturita", 64, Align::Center);
    grade.SetPickList({ "", "1", "2", "3", "4", "5" });
  }
  // BeforePost and FillFromProfile rely on the same "T" for a ticked row.
  GZnamky.AddColumn("ZNPROFIL", "Profilový", 70).SetTicks("T", "");
  GZnamky.SetDataSource(&DSZnamky);
  GZnamky.SetEditing(grades.MayEdit);
  QZnamky.BeforePost = [this] { BeforePost(); };
  QZnamky.AfterPost = [this] { Changed.Any = true; };
  BNovy.OnClick = [this](TComponent*) { AddSubject(); };
  BZrus.OnClick = [this](TComponent*) { RemoveSubject(); };
  OnCloseQuery = [this] { return Settle(); };
  OpenQuery();
  // Comes after OpenQuery, as only the opened query tells whether this year has rows already.
  if (byProfile_ && grades.MayEdit && QZnamky.Empty()) FillFromProfile();
}

void TFZnamkySS::OpenQuery() {
  QZnamky.Close();
  // Oracle puts nulls last in ascending order, so the rows marked 'T' come before the unmarked
  // ones.
  QZnamky.SetSql(QString("select * from NUCHA_ZNAMKY where ZNIDENT = :ID and ZNSKR = :YEAR order by ") +
                     (byProfile_ ? "ZNPROFIL, ZNNAZEV, ZNRADEK" : "ZNRADEK"),
                 { { "ID", grades_.Application }, { "YEAR", grades_.Year } });
  QZnamky.ReadOnly = !grades_.MayEdit;
  RunQuery(QZnamky, "Nelze otevřít tabulku NUCHA_ZNAMKY");
}

void TFZnamkySS::FillFromProfile() {
  DbTransaction together;
  int row = 0;
  // "*a*b*" splits into two empty ends and a, b; with the empty parts skipped, a becomes row 1 and
  // b row 2.
  for (const QString& subject : grades_.Profiles.split('*', Qt::SkipEmptyParts)) {
    Change(R"(
      insert into NUCHA_ZNAMKY (ZNIDENT, ZNSKR, ZNRADEK, ZNNAZEV, ZNPROFIL)
      values (:ID, :YEAR, :ROW, :NAME, 'T'))",
           { { "ID", grades_.Application },
             { "YEAR", grades_.Year },
             { "ROW", ++row },
             { "NAME", SetFirstLetterCase(subject, false) } });
  }
  together.Commit();
  // The rows were inserted past the open query, so it has to be read again to show them.
  if (row > 0) OpenQuery();
}

void TFZnamkySS::BeforePost() {
  TrimDataSetFields(QZnamky);
  if (QZnamky["ZNNAZEV"].IsNull()) throw Error("Vyplňte název předmětu.");
  for (int column = 1; column <= kGradeColumns; ++column) {
    const Field& grade = QZnamky["ZNZNAMKA" + QString::number(column)];
    if (!grade.IsNull() && !IsIntegerTextInRange(grade.Text(), 0, 5)) throw Error("Známka musí být 1 až 5.");
  }
  Field& profile = QZnamky["ZNPROFIL"];
  // In a new row the mark follows the list of the profile, whatever was ticked; in a stored row
  // the user's tick stands.
  if (QZnamky.State() == DatasetState::Insert) {
    const bool listed = IsInStarList(QZnamky["ZNNAZEV"].Text().toLower(), grades_.Profiles.toLower());
    profile.Set(listed ? "T" : "");
  }
  // The old text counts as well, since taking the mark away changes the profile just as setting it
  // does.
  if (profile.Text() == "T" || profile.OldText() == "T") Changed.OfProfile = true;
}

void TFZnamkySS::AddSubject() {
  // A row that cannot be stored stays in the grid with its message, and no new one is begun.
  if (!Settle()) return;
  QZnamky.InsertLast();
  // ZNRADEK is not set here; GradeRows::Store numbers the row when it is stored.
  QZnamky["ZNIDENT"].Set(grades_.Application);
  QZnamky["ZNSKR"].Set(grades_.Year);
  GZnamky.SetCurrentColumn(*GZnamky.FindColumn("ZNNAZEV"));
  GZnamky.SetFocus();
}

void TFZnamkySS::RemoveSubject() {
  // A row not stored yet just disappears, without a question and without a mark in Changed.
  if (QZnamky.State() == DatasetState::Insert) return QZnamky.Cancel();
  if (QZnamky.Empty()) return Beep();
  if (!AskYesNo("Opravdu zrušit", true)) return;
  QZnamky.Cancel();
  QZnamky.Delete();
  // Both flags are raised without asking whether the deleted subject was of the profile.
  Changed = { true, true };
}

// Stores the row that is being typed; false = it cannot be stored as it is.
bool TFZnamkySS::Settle() {
  try {
    // Text still in the cell editor has to reach the row first, or the test of the name below
    // would miss it.
    GZnamky.StoreTypedText();
    // A new row without a name is dropped silently, even if grades were typed into it.
    const bool untouched = QZnamky.State() == DatasetState::Insert && QZnamky["ZNNAZEV"].Text().trimmed().isEmpty();
    untouched ? QZnamky.Cancel() : QZnamky.SettleEdit();
    return true;
  } catch (const Error& error) {
    ShowMsg(error.Text);
    return false;
  }
}

GradeChanges ShowSchoolGrades(const SchoolGrades& grades) {
  TFZnamkySS window(grades);
  window.ShowModal();
  return window.Changed;
}

// ---- the leaving examination

namespace {

struct TFMatPrum : TVanteroForm {
  Numbered<TEdit, 8> EZnamka{ "EZnamka" };
  UI(TButton, BSpocitej, BNavrat)
  std::optional<int> Average;

  TFMatPrum();

 private:
  void Compute();
};

}  // namespace

TFMatPrum::TFMatPrum() : TVanteroForm("FMatPrum", "Výpočet maturitního průměru") {
  Items cells;
  for (int i = 1; i <= 8; ++i) {
    cells.push_back(Label(QString("Známka &%1").arg(i)));
    cells.push_back(EZnamka[i]);
    EZnamka[i].SetMaxLength(1);
    EZnamka[i].OnKeyPress = [](TComponent*, QChar& typed) {
      // Characters below the blank, such as Backspace, pass; of the others only the digits 1 to 5
      // do.
      if (typed >= ' ' && !IsOneOf(typed, "12345")) typed = QChar(0);
    };
  }
  Body({ Row({ Grid(4, cells), Spring }), Spring, Buttons({}, { BSpocitej("&Spočítej"), BNavrat("&Návrat") }) }, 320);
  BNavrat.ModalResult = mrCancel;
  BSpocitej.OnClick = [this](TComponent*) { Compute(); };
}

void TFMatPrum::Compute() {
  int sum = 0, count = 0;
  for (const TEdit& edit : EZnamka) {
    // An empty box converts to 0 and is skipped, so grades may stand in any of the boxes.
    if (const int grade = edit.Text().toInt(); grade > 0) {
      sum += grade;
      ++count;
    }
  }
  if (count < 2) return void(ShowMsg("Pro výpočet průměru zadejte minimálně dvě známky."));
  // Grades 1, 2 and 2 give 500 / 3 = 166.67, stored as 167 for 1.67; the 100.0 keeps the division
  // from being cut to an integer.
  Average = RoundHalfAway(100.0 * sum / count);
  ModalResult = mrOk;
}

std::optional<int> ComputeLeavingExamAverage() {
  TFMatPrum window;
  window.ShowModal();
  return window.Average;
}

// Profiles stays empty here, so FillFromProfile would find no subject to insert.
static const ApplicantPicture gradesPicture("FZnamkySS", [](TFUchazec& main) {
  return new TFZnamkySS({ .Application = main.CurrentKey().toInt(), .Year = main.Listed("USKR"), .MayEdit = true });
});
static const ApplicantPicture average("FMatPrum", [](TFUchazec&) { return new TFMatPrum; });
