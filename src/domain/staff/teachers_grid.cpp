#include "domain/staff/teachers_grid.h"

#include "common/feature_switches.h"
#include "common/program_kind.h"
#include "common/sql/sql_conditions.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "domain/staff/person_choice.h"
#include "domain/staff/teacher_editor.h"
#include "platform/ui/pictures.h"
#include "shell/faculty_parameters.h"
#include "shell/rights.h"

namespace {

struct TFGUcit : TVanteroForm {
  UI(TOraQuery, QUcit)
  DataSource dsUcit{ &QUcit };
  UI(TDBGrid, GUcit)
  UI(TEdit, EZacKod, eVNazvu, EZacDalsi, eLogin, eOidos)
  UI(TCheckBox, ChBPresne, chbPrijmeniDriv)
  UI(TLabel, lFakulta)
  UI(TComboBox, cbFakulta)
  UI(TButton, bVyber, bNovy, bOprava, bZmiz)
  UI(TTimer, TimerFiltr)
  bool Saved = false;

  TFGUcit(bool editable, const QString& faculty);

 private:
  void SetUpGrid();
  void SetUpFilters();
  Where Filter();
  void RefreshTeachersGrid(const QString& code = {});
  void ShowSaved(const QString& code);
  bool HasRow() const { return QUcit.Active() && !QUcit.Empty(); }
  bool MayEditRow() { return editable_ && !(ParBlokaceUcit && HasRow() && !QUcit["OSCISLO"].IsNull()); }
  void ShowRow();
  void EditRow();

  const bool editable_;
  QString sort_ = "NAZEV";
  bool descending_ = false;
};

TFGUcit::TFGUcit(bool editable, const QString& faculty)
    : TVanteroForm("FGUcit", "Učitelé - školitelé"), editable_(editable) {
  Body({ Fill(GUcit),
         Lines({
             { Label("Příjmení / Název obsahuje"), eVNazvu, Label("Kód začíná"), EZacKod },
{ Label(""), Row({ ChBPresne("Jen přesná shoda"), chbPrijmeniDriv("+ rodné příjmení"), Spring }) },
             { Label("Login obsahuje"), eLogin, Label("Os. číslo obsahuje"), eOidos },
             { Label("Ústav ="), EZacDalsi, lFakulta("Fakulta"), cbFakulta },
         }),
         Buttons({ bVyber("&Výběr"), bNovy("&Nový") }, { bOprava("&Oprava"), bZmiz("&Zmiz") }) },
       1000, 580);
  AsksAtEscape = false;
  bNovy.SetVisible(editable);
  SetVisible({ lFakulta, cbFakulta }, WorksForOneFaculty());
  cbFakulta.SetEnabled(false);
  for (Dataset& row : Rows("select KOD, NAZEV from FAK order by KOD")) {
    cbFakulta.Add(row["NAZEV"].Text(), row["KOD"].Text());
    if (cbFakulta.Count() == 1 || row["KOD"].Text() == faculty) cbFakulta.SetItemIndex(cbFakulta.Count() - 1);
  }
  SetUpGrid();
  SetUpFilters();
  bNovy.OnClick = [this, faculty](TComponent*) {
    const QString code = NewTeacher(faculty).Code;
    if (!code.isEmpty()) ShowSaved(code);
  };
  GUcit.OnDblClick = bOprava.OnClick = [this](TComponent*) { EditRow(); };
  OnShow = [this] { eVNazvu.SetFocus(); };
  RefreshTeachersGrid();
}

void TFGUcit::SetUpGrid() {
  const std::tuple<const char*, const char*, int> columns[] = {
    { "KOD", "Kód", 60 },          { "NAZEV", "Název", 130 },         { "PRIJMENIDRIV", "Rodné příjmení", 100 },
    { "USTAV", "Ústav", 56 },      { "EXTERNI", "Exter.", 44 },       { "AKTIVNI", "Aktivní", 50 },
    { "NEUCI", "Není učit.", 64 }, { "OSCISLO", "Osobní číslo", 80 }, { "POZNAMKA", "Poznámka", 90 },
    { "FAKULTA", "Fakulta", 54 },  { "CELEJMENO", "Učitel", 180 },
  };
  for (const auto& [column, title, width] : columns) GUcit.AddColumn(column, title, width);
  GUcit.SetFieldLabel("Učitelé");
  const bool marksMissing =
      !CurrentRights.akDoplnOIDOS || !CurrentRights.akUzivMuzeVse || GetFacultyParams().pmBlokOsoba;
  GUcit.OnCellStyle = [marksMissing](Field& field, CellStyle& style) {
    if (marksMissing && field.Name == "OSCISLO" && field.IsNull()) style.Ground = kStaffMarkColor;
  };
  GUcit.OnTitleClick = [this](GridColumn& column) {
    descending_ = sort_ == column.FieldName && !descending_;
    sort_ = column.FieldName;
    RefreshTeachersGrid(HasRow() ? QUcit["KOD"].Text() : QString());
  };
  QUcit.ReadOnly = true;
  GUcit.SetDataSource(&dsUcit);
  dsUcit.OnDataChange = [this](Field*) { ShowRow(); };
}

void TFGUcit::SetUpFilters() {
  TimerFiltr.SetEnabled(false);
  TimerFiltr.SetInterval(500);
  TimerFiltr.OnTimer = bVyber.OnClick = [this](TComponent*) { RefreshTeachersGrid(); };
  const Event typed = [this](TComponent*) {
    TimerFiltr.SetEnabled(true);
    TimerFiltr.Restart();
  };
  ChBPresne.OnClick = chbPrijmeniDriv.OnClick = typed;
  ChBPresne.SetHint("Jen přesná shoda názvu");
  chbPrijmeniDriv.SetHint("Příjmení / Název / Rodné příjmení obsahuje");
  for (TEdit* edit : { &EZacKod, &EZacDalsi, &eLogin }) edit->SetLetters(Letters::Upper);
  AcceptOnlyKeys(eOidos, "0123456789");
  for (TEdit* edit : { &EZacKod, &eVNazvu, &EZacDalsi, &eLogin, &eOidos }) {
    edit->OnChange = typed;
    edit->OnKeyDown = [this](TComponent*, KeyStroke& key) {
      if (!key.Plain() || !HasRow() || (key.Code != keyUp && key.Code != keyDown)) return;
      std::exchange(key.Code, 0) == keyUp ? QUcit.Prior() : QUcit.Next();
    };
  }
}

Where TFGUcit::Filter() {
  Where where = "1 = 1";
  QStringList names{ "NAZEV", "PRIJMENI" };
  if (chbPrijmeniDriv.Checked()) names << "PRIJMENIDRIV";
  if (!eVNazvu.Text().trimmed().isEmpty()) where = AnyColumnContains(names, eVNazvu.Text(), ChBPresne.Checked());
  const SearchCondition searches[] = {
    { "FAKULTA", cbFakulta.Visible() ? cbFakulta.Data(cbFakulta.ItemIndex()).toString() : QString(), Match::Equals,
      true },
    { "KOD", EZacKod.Text(), Match::BeginsWith, true },
    { "USTAV", EZacDalsi.Text(), Match::Equals, true },
    { "OSCISLO", eOidos.Text() },
    { "LOGIN", eLogin.Text() },
  };
  for (const SearchCondition& search : searches) {
    if (!search.Value.trimmed().isEmpty()) AddSearchCondition(where, search);
  }
  return where;
}

void TFGUcit::RefreshTeachersGrid(const QString& code) {
  TimerFiltr.SetEnabled(false);
  const Where where = Filter();
  QUcit.Close();
  QUcit.SetSql(R"(
    select KOD, NAZEV, PRIJMENIDRIV, USTAV, EXTERNI, AKTIVNI, NEUCI, OSCISLO, POZNAMKA, FAKULTA, KODOLD,
           substr(ltrim(TITULPRED || ' ') || JMENO || ' ' || PRIJMENI || nvl2(TITULZA, ', ' || TITULZA, null),
                  1, 200) CELEJMENO
      from ZAM
     where )" + where.Sql() +
                   " order by " + sort_ + (descending_ ? " desc" : "") + ", KODOLD",
               where.Values);
  if (ExecQuery(QUcit, { .Caption = "Nelze otevřít dotaz na pohled ZAM" })) QUcit.Locate({ "KOD" }, { code });
  for (GridColumn* column : GUcit.Columns()) column->SetTitleBold(column->FieldName == sort_);
  ShowRow();
  if (Visible() && dynamic_cast<TButton*>(ActiveControl)) GUcit.SetFocus();
}

void TFGUcit::ShowRow() {
  bOprava.SetEnabled(HasRow());
  bOprava.SetText(MayEditRow() ? "&Oprava" : "&Detailně");
}

void TFGUcit::EditRow() {
  if (TimerFiltr.Enabled()) RefreshTeachersGrid();  // Enter right after typing means the teacher typed
  if (!HasRow()) return;
  const QString code = QUcit["KOD"].Text();
  if (!EditTeacher({ IsFeatureOn(Feature::TeachersArePersons) ? QUcit["KODOLD"].Text() : code, QUcit["FAKULTA"].Text(),
                     MayEditRow() }))
    return;
  ShowSaved(code);
}

// The next command is meant for this teacher, so no search may hide him.
void TFGUcit::ShowSaved(const QString& code) {
  Saved = true;
  RefreshTeachersGrid(code);
  if (HasRow() && QUcit["KOD"].Text() == code) return;
  for (TEdit* search : { &EZacKod, &eVNazvu, &EZacDalsi, &eLogin, &eOidos }) search->SetText({});
  RefreshTeachersGrid(code);
}

}  // namespace

bool ShowTeachersGrid(bool editable, const QString& faculty) {
  TFGUcit window(editable, faculty);
  window.ShowModal();
  return window.Saved;
}

static const Picture picture("FGUcit", [](const QString&) { return new TFGUcit(true, CurrentFaculty); });
