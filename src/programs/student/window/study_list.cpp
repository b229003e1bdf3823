/*
 * Makes and shows the list of studies on the tab "Výběr". The table kColumns drives the grid, the
 * calculated fields, the visibility by rights and the sort by a click on a title.
 * SetOpenQStudVyber builds the statement from the filter and sort in force, runs it, adapts the
 * columns and tells the followers and tabs. A sort by a click lives in TemporarySortHolder beside
 * the one in CurrentSortHolder, and the flag Zmeneno in CurrentFilters says that the list no
 * longer fits its filter or sort. The handlers registered at the end connect grid, menus and check
 * buttons with these functions.
 */
#include "programs/student/window/study_list.h"

#include "common/forms/grid_columns_and_drawing.h"
#include "common/sql/sql_dialect.h"
#include "common/sql/sql_execution.h"
#include "common/test_mode.h"
#include "domain/agenda/agenda_list.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/filters/filter_slots.h"
#include "domain/filters/filtered_count.h"
#include "domain/filters/jump_window.h"
#include "domain/filters/quick_selection.h"
#include "domain/filters/quick_selection_list.h"
#include "domain/filters/title_sorting.h"
#include "domain/persons/birth_numbers_and_addresses.h"
#include "domain/reports/layout_lines.h"
#include "programs/student/doctoral/study_supervisors.h"
#include "programs/student/record/study_edit.h"
#include "programs/student/window/list_refresh.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_list_colours.h"
#include "programs/student/window/study_tabs.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/records_service_use.h"
#include "shell/rights.h"

StudyListTab::StudyListTab() {
  QStudVyber.ReadOnly = true;
  GStudVyber.SetDataSource(&SStudVyber);
  // The same condition guards the marks of the graduation check in the colours of the list, so the
  // legend explains them only where they can appear.
  const bool graduates = AtUniversity();
  const QString checkWaits =
      graduates
          ? "(sloupec \"Jméno při ukončení\"): Čeká na provedení kontroly údajů\r\npro generování dokladů o absolvování\r\n"
          : "";
  const QString checked =
      graduates
          ? "(sloupec \"Jméno při ukončení\"): Provedena kontrola údajů \r\npro generování dokladů o absolvování\r\n"
          : "";
  const QString otherStudies =
      AtInstallation(Settings().InstallationB) ? "\r\n(sloupec \"Poč\"): Na škole má další aktivní studium" : "";
  pLeg1.SetInk(Color(0x494949));
  pLeg1.SetHint("šedivý text: Ukončené studium.\r\nV tomto případě se další podbarvování nepoužívá.");
  // GetStudyListCellColour repeats these colours as numbers, except that the graduation check
  // reads the grounds of shLeg02 and shLeg07. A colour changed here has to be changed there too.
  // The condition in the last entry is also the one under which that colour is used.
  SetLegend(
      { { shLeg01, Color(0xE2DFC2),
          "(sloupec \"Referent\"): Má vyplněný údaj \"Informace pro učitele\" nebo \"Studentský notýsek\"" },
        { shLeg02, clRed,
          "(sloupec \"Jméno\"): Překročení maximální doby studia\r\n" + checkWaits +
              "(sloupec \"Obor\"): Studijní program není akreditován" },
        { shLeg09, Color(0xCBC1FF), "(sloupec \"Jméno\"): Do překročení maximální doby studia zbývá méně než 30 dní" },
        { shLeg03, clAqua, "(sloupec \"Jméno\"): Překročení data do kdy platí studijní stav" },
        { shLeg04, Color(0xFF7DBE),
          "(sloupec \"Jméno\"): Překročení data do kdy platí ISP\r\n(sloupec \"Obor\"): Studium převedeno do nové akreditace" },
        { shLeg05, clYellow, "(sloupec \"Jméno\"): Přijat ke studiu" },
        { shLeg06, Color(0xE0E0E0),
          "(sloupec \"Druh\", \"FST\"): Datum \"Od kdy platit\" je menší nebo rovno dnešnímu datu" },
        { shLeg07, clMoneyGreen, checked + "(sloupec \"Narozen\"): Má platný záznam uznané doby rodičovství" },
        { shLeg08, Color(0xF4F0D7), "(sloupec \"Narozen\"): Student starší 26 let" + otherStudies },
        { shLeg11, Color(0x6AB5FF), "Poslední poplatek za studium generován >= 150 dny",
          AtInstallation(Settings().InstallationD) } });
}

Item StudyListTab::ListPage() { return In(TSVyber("Výběr"), { Fill(GStudVyber) }); }

// ---- what the list shows

namespace {
struct ListColumn {
  const char *Field, *Title;
  int Width;             // pixels without zoom
  int Calculated;        // its size; 0 = a column of the database
  const char* ShownFor;  // the user must be allowed to read this field; empty = always shown
  const char* SortItem;  // of the field catalogue, for a click on the title; empty = cannot be sorted by
};
// The order here is the order in which the grid gets its columns. A column of size 0 must be in
// the statement under the same name; one with a size gets its value in CalculateRow.
// ShowAllowedColumns looks up each of them by name in both dataset and grid.
constexpr ListColumn kColumns[] = {
  { "SFAK", "Fak", 52, 0, "SFAK", "" },
  { "CDRUH", "Druh", 130, 25, "SDRUH", "99P" },
  { "CFST", "FST", 84, 15, "SFST", "4P" },
  { "CJMENO", "Jméno", 190, 60, "", "14" },
  { "CARCJMENO", "Jméno při ukončení", 170, 60, "", "1321P" },
  { "CDATUMNAR", "Narozen", 80, 10, "SRODC", "46P" },
  { "SROC", "R", 24, 0, "SROC", "7P" },
  { "SOBOR", "Obor", 80, 0, "SOBOR", "5P" },
  { "SSTAV", "S", 24, 0, "SSTAV", "21P" },
  { "CSKR", "Ak.r.", 44, 4, "SSKR", "130P" },
  { "CNROCSTAV", "Příp.", 44, 4, "SNSTAV", "" },
  { "CREF", "Referent", 120, 20, "SREF", "101P" },
  { "SPOC", "Poč", 36, 0, "", "5447P" },
  { "SSPIS", "Název spisu", 140, 0, "SSPIS", "" },
  { "SPOZN", "Poznámka", 300, 0, "SPOZN", "" },
};
}  // namespace

// CalculateRow and the colours read these columns by name, so one may be dropped only if neither
// uses it. For SDMAXDOBASTUD, a SMAXDELKA of '40' with no additional days gives 40 * 36 - 70 =
// 1370: the function is asked from the 1371st day after SDSTUPR. A SMAXDELKA with other characters
// than digits counts as 0 and is asked about early; a null one makes the comparison unknown and
// leaves the date null, as it is for studies in state A or Z.
static const char* const kSelected =
    "SIDENT, SOIDENT, SRODC, SDATNAR, SPRIJMENI, SJMENO, STITUL, STITULZA, SFID, SDRUH, SFST, SFAK, SFAK2,"
    " SOBOR, SSKR, SSTAV, SDSTAV, SDOSTAV, SNSTAV, "
    "SROC, SNROC, SSTUPR, SSTUPR2, SNOBOR1, SNOBOR2, SUCIT, SUCIT2, SUSTAV, SREF, SDKCOD, SOBC, SDSTUPR,"
    " SARCPRIJMENI, SARCJMENO, SARCTITUL, SARCPOHL, "
    "SPLAN, SKREDITNI, SDOISP, SVYJAZYK, SCZV, SIDOS, SRMISTO, SDIPLOBOR, SROKP, SBEH, SNOTES, SUCITINFO,"
    " STRVCR, SPOZN, SPOHL, SETAPA, SSTCISLO, SMESTOP, "
    "SSTATP, SPSCP, SULICEP, SBYTP, SSTAT, SMESTO, SPSC, SULICE, SBYT, SJAKAADR, SZSTAV, SDS, SWEBID, SSPIS,"
    " SNZSTAV, SCJ, SSTREDJMENO, SCPORI, SCPORIP, "
    "SCPORIP2, SDPOSPOP, SDNOVAAKR, SDDIPL, SDKONTRTISKDIPL, SROZEN, SJESTAZ, SVYJEZD, SPRIJEZD, SSPISJID, "
    "case when SOIDENT in (select ROIDENT from OSOBA2RODIC where PLATNY = 'A' and RODDO >= trunc(SYSDATE))"
    " then 1 else 0 end RODIC, "
    // For a mark that warns a month ahead. The function is slow, so it is asked only about the running studies that may
    // be so far: their field's tenths of a year, at 36 days each, are nearly over.
    "case when nvl(SSTAV, '-') not in ('A', 'Z') then case when SDSTUPR + (nvl(SDNYPOMAXDOBA, 0) - 70 + "
    "case when ltrim(SMAXDELKA, '0123456789') is null then to_number(SMAXDELKA) * 36 else 0 end)"
    " < SYSDATE then FUN_MAX_DELKA_STUDIA_DATUM(SIDENT) end end SDMAXDOBASTUD";

// Decides both the subquery for SPOC and the visibility of its column, which have to agree.
static bool OtherStudiesAreCounted() { return AtInstallation(Settings().InstallationB); }

// Fills the calculated columns of the row on which the dataset stands. It is called through
// CalcFields, so it should stay cheap and read only columns that the statement selects.
static void CalculateRow(Dataset& row) {
  const auto text = [&](const char* column) { return row[column].Text(); };
  const auto name = [&](const QString& surname, const QString& first, const QString& title) {
    return surname + ' ' + first + (title.isEmpty() ? "" : ", " + title);
  };
  // The two name columns have no right of their own in kColumns and stay visible, so the names are
  // masked here for a user who may not read the surname.
  if (CurrentRights.MayReadGroup(row["SPRIJMENI"].Group)) {
    const QString now = name(text("SPRIJMENI"), text("SJMENO"), text("STITUL"));
    const QString atEnd = name(text("SARCPRIJMENI"), text("SARCJMENO"), text("SARCTITUL"));
    row["CJMENO"].Set(now);
    // The name at the end of the study appears only if it differs from the present one; a
    // different title is enough. Otherwise the cell stays empty.
    if (atEnd != now && !row["SARCPRIJMENI"].IsNull()) row["CARCJMENO"].Set(atEnd);
  } else {
    for (const char* hidden : { "CJMENO", "CARCJMENO" }) row[hidden].Set("##############");
  }
  row["CDRUH"].Set(GetCodeName("DRUH", text("SDRUH")));
  row["CFST"].Set(GetCodeName("FST", text("SFST")));
  const QString year = text("SSKR"), faculty = text("SFAK");
  // Only a year other than the faculty's pmAktSkr is shown: with 2024 there, a study in 2023 shows
  // 2023 and one in 2024 shows nothing.
  if (year != QString::number(GetFacultyParams(faculty).pmAktSkr)) row["CSKR"].Set(year);
  // The stored date of birth has precedence; the birth number serves only where it is missing.
  row["CDATUMNAR"].Set(row["SDATNAR"].IsNull() ? BirthNumberToDateText(text("SRODC")) : text("SDATNAR"));
  if (!row["SNSTAV"].IsNull()) row["CNROCSTAV"].Set(text("SNROC") + '/' + text("SNSTAV"));
  // For doctoral studies of the faculties in the settings the column "Referent" shows the
  // supervisor from SUCIT instead of the clerk from SREF.
  const bool supervisor = text("SDRUH") == "D" && Settings().SupervisorColumnFaculties.Contains(faculty);
  row["CREF"].Set(supervisor ? GetCodeName("ZAM", text("SUCIT")) : GetCodeName("REFERENT", text("SREF")));
}

// Adapts dataset and grid to the rights of the user. The groups must be assigned first, because
// readable() asks about the group of each field. All fields are then hidden and only the permitted
// ones of kColumns shown again, so the helper columns of the statement never become visible.
static void ShowAllowedColumns(TFStudent& f) {
  ApplyFieldGroupTags(f.QStudVyber, f.StudyFieldGroups);
  const auto readable = [&](const char* column) { return CurrentRights.MayReadGroup(f.QStudVyber[column].Group); };
  for (Field* field : f.QStudVyber.Fields()) field->Visible = false;
  const bool files = IsSpslActive();
  for (const ListColumn& column : kColumns) {
    const QString name = column.Field;
    const bool used = name == "SPOC" ? OtherStudiesAreCounted() : name != "SSPIS" || files;
    const bool shown = used && (!*column.ShownFor || readable(column.ShownFor));
    f.QStudVyber[name].Visible = shown;
    f.GStudVyber.FindColumn(name)->SetVisible(shown);
  }
  // This label combines three columns, so it needs the right to read all of them.
  f.LidFST.SetVisible(readable("SFAK") && readable("SDRUH") && readable("SFST"));
  for (TLabel* label : { &f.LidDatNar, &f.LidHvezdicka }) label->SetVisible(readable("SRODC"));
}

// ---- the statement

static QString OtherStudiesColumn() {
  // The count includes the row's own study while that is running, which the limits in the colours
  // allow for. Elsewhere a constant 0 keeps the column in the result, since the code reads SPOC by
  // name in any case.
  return OtherStudiesAreCounted()
             ? "(select sum(1) from STUDIUM S2 where STUD.SOIDENT = S2.SOIDENT and S2.SSTAV not in ('Z', 'A')) SPOC"
             : "0 SPOC";
}

void SetOpenQStudVyber() {
  TFStudent& f = *FStudent;
  // During an edit the list is left as it is. The two flags remember that it is out of date, so
  // that it can be made anew later.
  if (f.Editing()) {
    CurrentFilters[CurrentAgendaTable].Zmeneno = StudyEdit.ListOutdated = true;
    return;
  }
  FollowListsOfSupervisors();
  f.ShowFilterAndSort();
  // The hold lasts until the function returns, so it covers the closing, the new query and the
  // calls to the followers.
  const Dataset::Hold hold(f.QStudVyber);
  f.QStudVyber.Close();
  // The selected columns are kept in ListSelectColumns because the quick selection works with
  // them; see QuickListOf.
  ListSelectColumns = BuildListStatement(f.QStudVyber, { kSelected, OtherStudiesColumn() });
  // After a failure only the columns are left unadapted. The flag is cleared all the same, and the
  // jump window, followers and tabs still learn of the change.
  if (ExecQuery(f.QStudVyber)) ShowAllowedColumns(f);
  CurrentFilters[CurrentAgendaTable].Zmeneno = false;
  if (const TForm* jump = FindForm("FSkok"); jump && jump->Visible()) TFSkok::The().NapojNaData(f.QStudVyber);
  StudyFollower::Tell(StudyEvent::NewList);
  UpdateStudentTabs();
}

// The count arrives as text and is empty on failure, so a filter that finds nothing gives 0 and
// stays distinct from -1.
int PocetVeFiltruStud(bool hlaska) {
  const QString count = CountRecordsInFilter(hlaska);
  return count.isEmpty() ? -1 : count.toInt();
}

// ---- a sort by a click on a title

static void PaintSortLabels(TFStudent& f, Color ink) {
  for (TLabel& label : f.LTrideni) label.SetInk(ink);
}

// Takes off the two characters that SortByTitle puts before a title. It has to run before another
// title is marked, or the marks would add up.
static void UnmarkTitles(TFStudent& f) {
  for (GridColumn* column : f.GStudVyber.Columns()) {
    if (column->Title().startsWith("? ")) column->SetTitle(column->Title().mid(2));
  }
}

// Hands the sort over to the general function of the same name with two arguments. The flag makes
// the list count as outdated until it is opened again.
static void TakeSort(const TTRideniN& sorts) {
  CurrentFilters[tbSTUD].Zmeneno = true;
  TakeSort(tbSTUD, sorts);
}

// The row is taken by reference, so clearing it changes the holder itself. Titles and labels lose
// their marks before the sort in force is handed over again.
void VynulujDocasneTrideni() {
  TTrideniN_Row& click = TemporarySortHolder.GetValue(tbSTUD);
  click.Docasne = 0;
  click.DocSloupec.clear();
  UnmarkTitles(*FStudent);
  PaintSortLabels(*FStudent, clWindowText);
  TakeSort(CurrentSortHolder);
}

// A column that is not in the table gives an empty item, which SortByTitle treats as one that
// cannot be sorted by.
static const char* SortItemOf(const GridColumn& column) {
  for (const ListColumn& one : kColumns) {
    if (column.FieldName == one.Field) return one.SortItem;
  }
  return "";
}

// The first click on a title sorts by it, the second the other way round, the third brings the sort in force back; so
// does a click on a title that nothing can be sorted by.
static void SortByTitle(TFStudent& f, GridColumn& column) {
  // This is a copy, because the test of click.Docasne further down needs the state before the
  // click, whatever the calls in between do to the holder.
  const TTrideniN_Row click = TemporarySortHolder.GetValue(tbSTUD);
  // A click on another title starts from 0. With CJMENO sorted and Docasne 1, a click on CJMENO
  // reverses the order, while one on SOBOR begins a new sort by SOBOR.
  const int step = click.DocSloupec == column.FieldName ? click.Docasne : 0;
  const QString item = SortItemOf(column);
  const bool sorted = step == 0 ? !item.isEmpty() && NastavTrideniNaKlik(tbSTUD, item, column.FieldName)
                                : step == 1 && InvertujTrideniNaKlik(tbSTUD);
  if (sorted) {
    UnmarkTitles(f);
    column.SetTitle("? " + column.Title());
    PaintSortLabels(f, clRed);
    TakeSort(TemporarySortHolder);
  } else if (click.Docasne != 0) {
    VynulujDocasneTrideni();
  } else {
    // No sort by click was in force and none came about, so the list need not be read again.
    return;
  }
  // With the caption in red the grid is renewed by RVObnovGrid, and the flag that TakeSort has
  // just set must be taken back. In the other case the flag stays set for the refresh.
  if (f.LFiltr.Ink() == clRed) {
    RVObnovGrid();
    CurrentFilters[tbSTUD].Zmeneno = false;  // the next refresh keeps the selection
  } else {
    RefreshStudentList({ .Sident = -9 });
  }
}

// ---- filter, quick selection and numbered checks

static void OpenFilter() {
  FilterTable = tbSTUD;
  OpenFilterDialog();
  // A changed filter ends the sort by a click; an unchanged one leaves it in force.
  if (CurrentFilters[tbSTUD].Zmeneno) VynulujDocasneTrideni();
  RefreshStudentList({ .Sident = -9, .Reopen = false });
}

// Passes pointers to the live query and column list, so the quick selection sees what the last
// SetOpenQStudVyber produced.
static QuickList QuickListOf(TFStudent& f) {
  return { .ListQuery = &f.QStudVyber, .Columns = &ListSelectColumns, .Host = &f, .CaptionLabel = &f.LFiltr };
}

// What each of them finds.
static const char* const kChecks[] = {
  "Studenti, kteří překročili\r\nmax. dobu studia",
  "Studenti, kteří překročili\r\nlhůtu pro vykonání části SZ",
  "Studenti s ISP, kteří mají\r\ntermín \"ISP do\" v minulosti",
  "Studenti, u kterých došlo ke změně\r\nčástky u spárovaných plateb",
  "Studenti, u kterých končí\r\nlhůta žádosti o přezkum",
  "Studenti, kteří překročili dobu\r\npřerušení studia / výjezdu na stáž",
  "Studenti, kteří mají nevyřešenou\r\nžádost o výjezd na stáž",
  "Studenti, kteří mají\r\npoplatek po splatnosti",
  "Studující PhD, u kterých se neshoduje\r\nPracoviště školitele a Ústav-katedra",
  "Studenti s platným záznamem\r\nuznané doby rodičovství",
  "Studia, která mají nezpracované\r\nzáznamy v PZAPISu",
  "Studující PhD: osoby u práce\r\njsou jiné než osoby u studia",
  "Studenti, kteří mají\r\nsplátku po splatnosti",
  "Studenti-absolventi, kteří\r\nnemají stav \"Absolvoval\"",
  "Písemnosti, u kterých je třeba\r\npotvrdit nabytí právní moci",
  "Studenti k zanechání",
  "Studující PhD: nezaložené ISP po více než\r\n60 dnech od data zápisu do studia",
  "Studující PhD: nezaložené RH po více než\r\n365 dnech trvání stud. stavu \"studuje\"/\"výjezd na stáž\"\r\nod posledního data schválení RH",
  "Studující PhD: Stejný ročník po více než 365 dnech",
  "Studenti ve stavu P, kteří požádali\r\no zápis po přerušení studia",
};

static void CountChecks(TFStudent& f) {
  KontrolySemafor({ .Buttons = &f.tbSemafor, .Recount = &f.TObnovaSemafor });
  // The ground of the panel shows the user whether the program runs in test mode.
  f.pSemafor.SetGround(IsTestMode() ? Color(0x9DDFBC) : clBtnFace);
}

// The check replaces the contents of the list, so the tabs must follow the row that is current
// afterwards.
static void ApplyCheck(TFStudent& f, TComponent* button) {
  ApplySemaforFromMainWindow(QuickListOf(f), *button);
  UpdateStudentTabs();
}

static void ShowCell(TFStudent& f, Field& field, CellStyle& style) {
  QString hint;
  // The hint is needed only by the call's signature here; OnCellHint asks for it separately.
  const Color ground = GetStudyListCellColour(f.QStudVyber, field.Name, hint);
  const QString state = f.QStudVyber["SSTAV"].Text().left(1);
  // The grey ink has to be set before the cell is drawn, because DrawColoredCell receives it.
  // Cells with the ground clWindow keep the grid's usual drawing.
  if (state == "A" || state == "Z") style.Font = Color(0x494949);
  if (ground != clWindow) DrawColoredCell(field, style, ground, style.Font);
}

static const StudentCommands commands([](TFStudent& f) {
  for (const ListColumn& column : kColumns) {
    // Calculated fields must exist in the dataset before CalculateRow can set them, so they are
    // added before CalcFields is assigned.
    if (column.Calculated) f.QStudVyber.AddCalculated(column.Field, DataType::Text, column.Calculated);
    f.GStudVyber.AddColumn(column.Field, column.Title, column.Width);
  }
  f.GStudVyber.SetRowSelect(true);
  f.QStudVyber.CalcFields = [&f] { CalculateRow(f.QStudVyber); };
  f.GStudVyber.OnCellStyle = [&f](Field& field, CellStyle& style) { ShowCell(f, field, style); };
  // Hint and colour come from the same function, so they cannot disagree.
  f.GStudVyber.OnCellHint = [&f](Field& field) {
    QString hint;
    GetStudyListCellColour(f.QStudVyber, field.Name, hint);
    return hint;
  };
  f.GStudVyber.OnTitleClick = [&f](GridColumn& column) { SortByTitle(f, column); };

  f.MoveIn(f.GStudVyber);
  f.MPocet.OnClick = [](TComponent*) { PocetVeFiltruStud(true); };
  f.MFil3.OnClick = f.TFil3.OnClick = [](TComponent*) { OpenFilter(); };
  f.MRychlyFiltr.OnClick = f.TRychlyFiltr.OnClick = [&f](TComponent*) { ShowQuickSelection(QuickListOf(f)); };
  f.TObnovaSemafor.OnClick = [&f](TComponent*) { CountChecks(f); };
  f.TZrusVyberSemafor.OnClick = [&f](TComponent*) {
    EndQuickSelection(QuickListOf(f));
    f.Tag = 0;  // the list is made anew at once, not when the window is active again
    RefreshStudentList();
  };
  // Buttons are numbered from 1 and texts from 0, so b[1] gets kChecks[0]. The order of the texts
  // is therefore fixed by the buttons, and SemaphoreChecks must not exceed their number, 20.
  for (int check = 1; check <= SemaphoreChecks; ++check) {
    f.b[check].Hint = kChecks[check - 1];
    f.b[check].OnClick = [&f](TComponent* button) { ApplyCheck(f, button); };
    f.b[check].Tag = 20000;  // the checks alone enable it
  }
  f.btn2.OnClick = [&f](TComponent*) { StoreGridLayout(f.GStudVyber); };
});
