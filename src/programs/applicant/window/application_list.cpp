/*
 * Reads the list of applications, computes and colours its cells, and ties the filter, quick
 * selection and numbered checks to it. SetOpenQUchaVyber builds the statement from the current
 * filter and kSelected, opens it, shows the columns, tells the followers and renews the tabs.
 * While rows are shown, CalculateRow fills the computed columns and MarkOf decides colour and
 * hint. During an edit the list is not read again; ListOutdated records that it should be.
 */
#include "programs/applicant/window/application_list.h"

#include "common/feature_switches.h"
#include "common/forms/grid_columns_and_drawing.h"
#include "common/sql/sql_execution.h"
#include "domain/applicants/applicant_records.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/filters/filter_slots.h"
#include "domain/filters/filtered_count.h"
#include "domain/filters/jump_window.h"
#include "domain/filters/quick_selection.h"
#include "domain/filters/semaphore_checks.h"
#include "domain/persons/birth_numbers_and_addresses.h"
#include "domain/rules/admission_result_codes.h"
#include "domain/rules/state_register_batches.h"
#include "programs/applicant/record/application_edit_mode.h"
#include "programs/applicant/window/applicant_window.h"
#include "programs/applicant/window/application_tabs.h"
#include "shell/organisation_settings.h"
#include "shell/rights.h"
#include "shell/session_state.h"

Item ApplicationListTab::ListPage() {
  QUchaVyber.ReadOnly = true;
  GUchaVyber.SetDataSource(&SUchaVyber);
  // The shapes are more than a legend: MarkOf takes its colours and hints from them, so a change
  // here also changes the cells of the list.
  SetLegend(
      { { shPrijat, Color::Rgb(234, 224, 215), "Přijat, vše v pořádku" },
        { shMuzeBytPrijat, Color::Rgb(222, 207, 192), "Může být přijat, čeká se na podklady nebo doložení vzdělání" },
        { shPodklady, Color::Rgb(249, 169, 89), "Nedodal podklady nebo nedoložil vzdělání" },
        { shPulobor, Color::Rgb(255, 145, 145), "Jen pro FFVQ: povinně dvouobor, chybí druhý půlobor", AtUniversity() },
        { shZastaveno, Color::Rgb(232, 65, 47), "Zastavené přijímací řízení" },
        { shSpis, clRed, "Spis je uzavřen nebo předán" } });
  return In(TSVyber("Výběr"), { Fill(GUchaVyber) });
}

// ---- what the list shows

namespace {
// One row describes a grid column for all its uses: its creation when commands are connected and
// its visibility in ShowColumns. A column with Calculated 0 must come from the statement, any
// other must be filled by CalculateRow.
struct ListColumn {
  const char *Field, *Title;
  int Width;       // pixels without zoom
  int Calculated;  // its size; 0 = a column of the database
};
constexpr ListColumn kColumns[] = {
  { "UFAK", "Fak", 52, 0 },        { "CDRUH", "Druh", 150, 25 },       { "CFST", "FST", 90, 13 },
  { "CJMENO", "Jméno", 220, 60 },  { "CDATUMNAR", "Narozen", 80, 10 }, { "UOBOR", "Obor", 90, 0 },
  { "UCJ", "Č. jednací", 140, 0 }, { "UVPR", "Př.", 34, 0 },           { "CREF", "Referent", 140, 20 },
  { "UPOZN", "Poznámka", 300, 0 }, { "USKR", "Rok", 48, 0 },
};

// A ground of clWindow means that the cell has no mark and is drawn in the usual way.
struct CellMark {
  Color Ground = clWindow;
  QString Hint = {};
  bool Outdated = false;  // the value waits to be computed again
};
}  // namespace

// Many of these columns are not displayed but are read by name, here and in other files; the
// enrolment sheets, for example, need UNOBOR1, UDRUH and USPIS. Dropping one breaks its readers
// only at run time. The counting subquery at the end concerns rows with UDRUH 'D'; the others get
// 0.
static const char* const kSelected =
    "UIDENT, UOIDENT, UFID, UFAK, UFAK2, UDRUH, UFST, UVYJAZYK, UPRIJMENI, UJMENO, UTITUL, UTITULZA, URODC, UOBOR, UCJ,"
    " UVPR, UREF, UOBC, UOBCQ, USKR, UBEH, UVZDELANI, UPODKLADY, UDDO_PODKLADY, UUREZ3, USTUPR, USTUPR2, UNOBOR1, UNOBOR2,"
    " UPDAT1, UPDAT2, UUDAT1, UUDAT2, UDAT5, UKOMISE1, UKOMISE2, UKOMISE3, UKOMISE4, UKOMISE5,"
    " UZK1, UZK2, UZK3, UZK4, UZK5, UZK6, UZK7, UZK8, UZK1UZN, UZK2UZN, UZK3UZN, UZK4UZN, UZK5UZN, UZK6UZN, UZK7UZN,"
    " UZK8UZN, UNT1, UNT2, UNT3, UNT4, UNT5, UPROT1, UPROT2, UPROT3, UPROT4, UPROT5, UVPRPREPOCITAT,"
    " UPODKLADYPREPOCITAT, UPRIJAT, UVPRDOPLNOVACI, UVPRPREZKUM, UWEBID, UUCIT, UUCIT2, UPOZN, USIDENT, UIDOS,"
    " UZMENAFST, UDZMENAFST, UZASTAVENEPRIJRIZ, UDIPL, UUSTAV, UPOHL, UULICE, UBYT, UMESTO, UPSC, USTAT, UUJAKAADR,"
    " UULICEP2, UBYTP2, UMESTOP2, UPSCP2, USTATP2, ULOGIN, USPIS, UUREZ1, UDROZH, UDS, UDPRIHL, USTREDJMENO, UDATNAR,"
    " URMISTO,"  // by it the check of data boxes tells persons apart
    // Other forms of study that a doctoral applicant could be offered.
    " case when UDRUH = 'D' then (select count(*) from FDOPARAM f, OBOR o where o.KOD = f.OBOR"
    " and 'P' || o.STUPR = USTUPR and f.FAKULTA = UFAK and f.DRUH = UDRUH and f.FST <> UFST and f.UPLATI is not null)"
    " else 0 end NABIDKAFST";

static void CalculateRow(Dataset& row) {
  const auto text = [&](const char* column) { return row[column].Text(); };
  row["CDRUH"].Set(GetCodeName("DRUH", text("UDRUH")));
  row["CFST"].Set(GetCodeName("FST", text("UFST")));
  row["CJMENO"].Set(text("UPRIJMENI") + ' ' + text("UJMENO"));
  // The date of birth is taken from UDATNAR and only when that is null derived from the birth
  // number.
  row["CDATUMNAR"].Set(row["UDATNAR"].IsNull() ? BirthNumberToDateText(text("URODC")) : text("UDATNAR"));
  row["CREF"].Set(GetCodeName("REFERENT", text("UREF")));
}

// Gives the mark of one cell in the current row; both the hint and the style of the grid use it.
// Within a column a later condition replaces an earlier one, so an admitting result with UPRIJAT
// 'A' shows shPrijat, not shMuzeBytPrijat.
static CellMark MarkOf(TFUchazec& f, const QString& column) {
  Dataset& row = f.QUchaVyber;
  const auto is = [&](const char* field, const char* value) { return row[field].Text() == value; };
  const auto as = [](const TShape& shape) { return CellMark{ shape.Ground(), shape.Hint }; };
  CellMark mark;
  if (column == "UCJ") {
    if (IsApplicantFileElsewhere(row["USPIS"].Text()) && !IsDocumentDebugSession) mark = as(f.shSpis);
  } else if (column == "UOBOR") {
    if (is("UPODKLADY", "N")) mark = as(f.shPodklady);
  } else if (column == "UVPR") {
    // A null result becomes -1 and fails the test for at least 0. So 0 and 9.5 are marked, while
    // 10 and a missing result are not.
    const double sixth = row["UZK6"].IsNull() ? -1 : row["UZK6"].Value().toDouble();
    if (SameCode(Settings().TwoPartFaculty, row["UFAK"].Text()) && sixth >= 0 && sixth < 10) mark = as(f.shPulobor);
    if (is("UVZDELANI", "N")) mark = as(f.shPodklady);
    // Being outdated replaces only the hint. A ground set above remains, and the font turns red
    // and bold on it.
    mark.Outdated = is("UVPRPREPOCITAT", "A");
    if (mark.Outdated) mark.Hint = "Výsledek přijímacího řízení je nutno přepočítat";
  } else if (column == "CJMENO") {
    if (IsAdmittingResult(row["UVPR"].Text())) mark = as(f.shMuzeBytPrijat);
    if (is("UPRIJAT", "A")) mark = as(f.shPrijat);
    mark.Outdated = is("UPODKLADYPREPOCITAT", "A");
    if (mark.Outdated) mark.Hint = "\"Dodal podklady\" je nutno přepočítat";
  } else if (column == "CDATUMNAR") {
    // The chain goes by the column's name, so the stopped proceedings below colour only columns
    // without a branch of their own, such as UFAK, CDRUH or CREF.
    if (row["VZDPRED"].AsInt() > 0) mark = { f.shPrijat.Ground(), "Má záznam v uznávání předchozího vzdělání" };
  } else if (is("UZASTAVENEPRIJRIZ", "A")) {
    mark = as(f.shZastaveno);
  }
  return mark;
}

static void ShowColumns(TFUchazec& f) {
  ApplyFieldGroupTags(f.QUchaVyber, f.FieldGroups);
  // Everything is hidden first, then the columns of kColumns are shown. The hidden fields remain
  // readable by name in the row.
  for (Field* field : f.QUchaVyber.Fields()) field->Visible = false;
  for (const ListColumn& column : kColumns) {
    const bool shown = column.Field != QString("UPOZN") || Settings().InstallationBUnits.Contains(CurrentFaculty) ||
                       SameCode(Settings().InstallationB, CurrentFaculty);
    f.QUchaVyber[column.Field].Visible = shown;
    f.GUchaVyber.FindColumn(column.Field)->SetVisible(shown);
  }
}

// ---- reading it

void SetOpenQUchaVyber() {
  TFUchazec& f = *FUchazec;
  // An open edit would lose its record if the queries were closed, so the request is only noted,
  // in the filter and in the edit state.
  if (f.Editing()) {
    CurrentFilters[tbNUCHA].Zmeneno = ApplicationEdit.ListOutdated = true;
    return;
  }
  f.ShowFilterAndSort();
  const Dataset::Hold hold(f.QUchaVyber);
  f.QUchaVyber.Close();
  // The detail is closed with the list so that it cannot stay on an application the new list may
  // not contain; NastavUNotes at the end renews the tabs.
  f.QUcha1.Close();
  // With the feature off the column is a constant 0 but still exists, because MarkOf reads VZDPRED
  // in either case.
  const QString recognitions =
      IsFeatureOn(Feature::PreviousEducation) ? "(select count(*) from VZDELANIPRED where PUOIDENT = UOIDENT)" : "0";
  // The returned columns are kept because the quick selection works with them, see
  // ApplicantQuickList.
  f.ListColumns = BuildListStatement(f.QUchaVyber, { kSelected, recognitions + " VZDPRED" });
  // Only a successful query has the fields that ShowColumns looks up by name.
  if (ExecQuery(f.QUchaVyber)) ShowColumns(f);
  CurrentFilters[tbNUCHA].Zmeneno = false;
  // An open jump window still works with the former result, so it is connected to the new one.
  if (const TForm* jump = FindForm("FSkok"); jump && jump->Visible()) TFSkok::The().NapojNaData(f.QUchaVyber);
  ApplicationFollower::Tell(ApplicationEvent::NewList);
  NastavUNotes();
}

// The way for other files to renew the list. SetOpenQUchaVyber is handed on as the function that
// opens it anew, so RefreshSelection need not know the statement.
void RefreshApplicantSelection(const SelectionRefresh& refresh) {
  if (FUchazec->Editing()) {
    ApplicationEdit.ListOutdated = true;
  } else {
    RefreshSelection(FUchazec->QUchaVyber, refresh, SetOpenQUchaVyber);
  }
}

bool LocateApplication(int application) { return LocateInList(FUchazec->QUchaVyber, "UIDENT", application); }

bool ListHasColumn(const QString& column) {
  return FUchazec->QUchaVyber.Active() && FUchazec->QUchaVyber.FindField(column);
}

// ---- filter, quick selection and numbered checks

QuickList ApplicantQuickList() {
  // The result points into the window itself, so it is made anew for each use and is valid only
  // while the window exists.
  TFUchazec& f = *FUchazec;
  return { .Table = tbNUCHA,
           .Mode = "UCHA",
           .ListQuery = &f.QUchaVyber,
           .Columns = &f.ListColumns,
           .Host = &f,
           .CaptionLabel = &f.LFiltr };
}

void CountApplicantChecks() {
  KontrolySemafor({ .Buttons = &FUchazec->tbSemaforU, .Recount = &FUchazec->TObnovaSemaforU });
  FUchazec->pSemaforU.SetGround(clBtnFace);
}

static void OpenFilter() {
  // Set before the dialog is opened, as the call itself does not say which table is to be
  // filtered.
  FilterTable = tbNUCHA;
  OpenFilterDialog();
  RefreshApplicantSelection({ .Application = -9, .Reopen = false });
}

static const ApplicantCommands commands([](TFUchazec& f) {
  for (const ListColumn& column : kColumns) {
    // Calculated is both flag and size: CJMENO with 60 gets a text field of 60 characters, UFAK
    // with 0 gets only its grid column.
    if (column.Calculated) f.QUchaVyber.AddCalculated(column.Field, DataType::Text, column.Calculated);
    f.GUchaVyber.AddColumn(column.Field, column.Title, column.Width);
  }
  f.GUchaVyber.SetRowSelect(true);
  f.QUchaVyber.CalcFields = [&f] { CalculateRow(f.QUchaVyber); };
  f.GUchaVyber.OnCellHint = [&f](Field& field) { return MarkOf(f, field.Name).Hint; };
  f.GUchaVyber.OnCellStyle = [&f](Field& field, CellStyle& style) {
    const CellMark mark = MarkOf(f, field.Name);
    if (mark.Outdated) style.Font = clRed;
    style.Bold = mark.Outdated;
    if (mark.Ground != clWindow) DrawColoredCell(field, style, mark.Ground, style.Font);
  };
  f.MoveIn(f.GUchaVyber);

  f.MObnova.OnClick = f.TObnova.OnClick = [](TComponent*) {
    RefreshApplicantSelection();
    // Followers are told of the refresh separately, apart from the NewList that SetOpenQUchaVyber
    // sends when the list is opened.
    ApplicationFollower::Tell(ApplicationEvent::Refresh);
  };
  f.MPocet.OnClick = [](TComponent*) { CountRecordsInFilter(true); };
  f.MFil3.OnClick = f.TFil3.OnClick = [](TComponent*) { OpenFilter(); };
  f.MRychlyFiltr.OnClick = f.TRychlyFiltr.OnClick = [](TComponent*) { ShowQuickSelection(ApplicantQuickList()); };
  f.TObnovaSemaforU.OnClick = [](TComponent*) { CountApplicantChecks(); };
  f.TZrusVyberSemaforU.OnClick = [&f](TComponent*) {
    EndQuickSelection(ApplicantQuickList());
    f.Tag = 0;  // the list is made anew at once, not when the window is active again
    RefreshApplicantSelection();
  };
  // All the checks share one handler, which passes on the clicked button, so the button decides
  // which check is applied.
  for (TSpeedButton& check : f.b) {
    check.OnClick = [](TComponent* button) {
      ApplySemaforFromMainWindow(ApplicantQuickList(), *button);
      NastavUNotes();
    };
  }
  f.MStuPrK.OnClick = [](TComponent*) { RecalcSimsProgrammesBatch({ .Kind = 'U' }); };
});
