/*
 * Drives the student window over a small set of studies and checks its list: column texts, sorting
 * by titles, filters, quick selections, coloured cells, and the cursor after a refresh. The later
 * cases move to the tabs, whose detail datasets follow the study the list stands on, though a tab
 * that is not active reads its data when it is opened. The tests load the current filters before
 * they create the window and open the list, and set rights before the list is opened, since both
 * decide what it shows. Dialogs are scripted by form name before the command that opens them.
 */
#include "programs/student/window/study_list.h"

#include <doctest/doctest.h>

#include "common/sql/statements.h"
#include "domain/agenda/agenda_list.h"
#include "domain/fees/pairing_window.h"
#include "domain/filters/filter_dialog.h"
#include "domain/filters/filter_loading.h"
#include "domain/filters/filter_slots.h"
#include "domain/filters/quick_selection_conditions.h"
#include "domain/filters/quick_selection_list.h"
#include "programs/student/student_window.h"
#include "programs/student/window/list_refresh.h"
#include "programs/student/window/study_datasets.h"
#include "programs/student/window/study_list_colours.h"
#include "programs/student/window/study_tabs.h"
#include "shown_messages.h"
#include "test_house.h"
#include "window_hand.h"

// Three studies of faculty 90010 for two persons, and 904 of another faculty, which the list must
// leave out. Person 901 has a birth date and no birth number, person 902 the reverse, and study
// 903 carries an archived name.
static const QString kStudies =
    "delete from STUDIUM;"
    "insert into OSOBA (OIDENT, OPRIJMENI, OJMENO, OTITUL, ODATNAR)"
    " values (901, 'Černá', 'Eva', 'Bc.', to_date('03.04.2004', 'dd.mm.yyyy'));"
    "insert into OSOBA (OIDENT, OPRIJMENI, OJMENO, ORODC) values (902, 'Adam', 'Petr', '9501011234');"
    "insert into STUDIUM (SIDENT, SOIDENT, SFAK, SDRUH, SFST, SROC, SOBOR, SSTAV, SSKR, SREF)"
    " values (901, 901, '90010', 'N', 'P', '1', 'NMAT', 'S', '2026', 'REFP');"
    "insert into STUDIUM (SIDENT, SOIDENT, SFAK, SDRUH, SFST, SROC, SOBOR, SSTAV, SSKR)"
    " values (902, 902, '90010', 'B', 'P', '2', 'BMAT', 'S', '2025');"
    "insert into STUDIUM (SIDENT, SOIDENT, SFAK, SDRUH, SFST, SROC, SOBOR, SSTAV, SSKR, SARCPRIJMENI,"
    " SARCJMENO) values (903, 901, '90010', 'B', 'K', '3', 'BMAT', 'A', '2025', 'Bílá', 'Eva');"
    "insert into STUDIUM (SIDENT, SOIDENT, SFAK, SSTAV) values (904, 902, '90020', 'S')";  // another faculty's

// Joins one column over all rows with '|', so a single comparison covers both values and order. An
// empty cell leaves nothing between the bars.
static std::string Column(const char* name) {
  Dataset& list = FStudent->QStudVyber;
  QStringList values;
  for (int row = 0; row < list.Count(); ++row) {
    // Makes the row current for the reading of this one value.
    const Dataset::RowScope scope(list, row);
    values << list[name].Text();
  }
  return values.join('|').toStdString();
}

// Calls the grid's title handler directly. The column must exist, since the result of FindColumn
// is dereferenced.
static void ClickTitle(const char* column) {
  FStudent->GStudVyber.OnTitleClick(*FStudent->GStudVyber.FindColumn(column));
}

TEST_CASE("study list: what its columns say, and what the rights hide") {
  TestHouse house(kStudies);
  LoadCurrentFilters();
  StudentWindow window;
  SetOpenQStudVyber();
  CHECK(Column("SIDENT") == "901|902|903");
  CHECK(Column("CJMENO") == "Černá Eva, Bc.|Adam Petr|Černá Eva, Bc.");
  CHECK(Column("CARCJMENO") == "||Bílá Eva");
  // Petr Adam has no birth date stored, so his is read from the birth number: 950101 gives
  // 01.01.1995.
  CHECK(Column("CDATUMNAR") == "03.04.2004|01.01.1995|03.04.2004");
  CHECK(Column("CSKR") == "|2025|2025");  // only another year than the faculty's
  CHECK(PocetVeFiltruStud(false) == 3);
  CHECK(window->LidDatNar.Visible());

  // Without the right to read the items, names are masked by '#', while the birth date disappears
  // from both the grid and the header. The list has to be opened again for this to take effect.
  CurrentRights.StudPolozkyCist = 0;
  SetOpenQStudVyber();
  CHECK(Column("CJMENO").starts_with("##############|"));
  CHECK_FALSE(window->GStudVyber.FindColumn("CDATUMNAR")->Visible());
  CHECK_FALSE(window->LidDatNar.Visible());
}

TEST_CASE("study list: a title is clicked once, twice, and back to the sort in force") {
  TestHouse house(kStudies);
  LoadCurrentFilters();
  StudentWindow window;
  SetOpenQStudVyber();
  // Starts from the last row, so that the check of row 0 below shows that sorting moves the cursor
  // to the top.
  window->QStudVyber.Last();
  ClickTitle("CJMENO");
  CHECK(Column("SIDENT") == "902|901|903");
  CHECK(window->QStudVyber.Row() == 0);
  CHECK(window->GStudVyber.FindColumn("CJMENO")->Title() == "? Jméno");
  CHECK(window->LTrideni[1].Ink() == clRed);
  ClickTitle("CJMENO");
  // The second click turns the order round.
  CHECK(Column("SPRIJMENI") == "Černá|Černá|Adam");
  ClickTitle("SOBOR");  // another column begins anew
  CHECK(Column("SOBOR") == "BMAT|BMAT|NMAT");
  CHECK(window->GStudVyber.FindColumn("CJMENO")->Title() == "Jméno");

  // The rows are BMAT, BMAT, NMAT. The first click skips the rest of the BMAT group and lands on
  // row 2; the second finds no further group and stays there. Going up leads to the start of the
  // BMAT group, row 0, and not to row 1.
  window->Bdown[1].Click();  // to the next field of study, to the end, and back
  CHECK(window->QStudVyber["SOBOR"].Text() == "NMAT");
  window->Bdown[1].Click();
  CHECK(window->QStudVyber.Row() == 2);
  window->BUp[1].Click();
  CHECK(window->QStudVyber.Row() == 0);

  // These are the second and third clicks on this title. The third drops the sort by title, so the
  // rows, the title and the label's colour are as before.
  ClickTitle("SOBOR");
  ClickTitle("SOBOR");
  CHECK(Column("SIDENT") == "901|902|903");
  CHECK(window->GStudVyber.FindColumn("SOBOR")->Title() == "Obor");
  CHECK(window->LTrideni[1].Ink() == clWindowText);

  // Ends study 904 and sets the others running, so Adam has one running study and Černá two. Had
  // 904 stayed running, his second study could have made the two equal.
  house.Run("update STUDIUM set SSTAV = decode(SIDENT, 904, 'Z', 'S')");
  ClickTitle("SPOC");  // by the number of the person's running studies
  CHECK(Column("SPRIJMENI") == "Adam|Černá|Černá");
}

TEST_CASE("study list: after a refresh the cursor is on the study again") {
  TestHouse house(kStudies);
  LoadCurrentFilters();
  CurrentRights.URec[tbZKOUS] = 1;
  StudentWindow window;
  ShownMessages said;
  SetOpenQStudVyber();
  CHECK(window->TSZkousky.TabVisible());
  // Row 1 is study 902. Once 901 is deleted it becomes row 0, so a cursor restored by row number
  // would miss it.
  window->QStudVyber.GoTo(1);
  house.Run("update STUDIUM set SROC = '5' where SIDENT = 902; delete from STUDIUM where SIDENT = 901");
  RefreshStudentList();
  CHECK(window->QStudVyber["SIDENT"].AsInt() == 902);
  CHECK(window->QStudVyber["SROC"].Text() == "5");
  // Study 904 exists but belongs to another faculty, so the refresh cannot find it in the list: it
  // warns and goes to the first row.
  RefreshStudentList({ .Sident = 904, .WarnIfOutside = true });
  CHECK(said.Take() == "Nový student nepatří do nastaveného filtru");
  CHECK(window->QStudVyber.Row() == 0);

  window->NastavActivePage(window->TSStav);
  window->MStEdit.Tag = 100;
  // With no study left, the window must leave the state tab for the list, hide that tab and
  // disable editing.
  house.Run("delete from STUDIUM");
  RefreshStudentList();
  CHECK(window->SNotes.ActivePage() == &window->TSVyber);
  CHECK_FALSE(window->TSStav.TabVisible());
  CHECK_FALSE(window->MStEdit.Enabled());
  // Entering a new study reverses this: the study's tabs come back although the list is empty, and
  // the list's own tab is hidden.
  UpdateStudentTabs(true);  // a new study is entered
  CHECK(window->TSStav.TabVisible());
  CHECK_FALSE(window->TSVyber.TabVisible());
}

TEST_CASE("study list: it follows a filter on students that was set in another window") {
  TestHouse house(kStudies);
  LoadCurrentFilters();
  StudentWindow window;
  // Takes a filter item from the catalogue; at(0) throws if there is none. WithKeys then gives it
  // the study numbers to look for.
  const auto one = ReadCatalogueItems("VSELE = 'STUD' and TYP = 'P' and CISLO = '1'").at(0);
  PutFilterItem(tbSTUD, WithKeys(one, { "902" }));
  FilterTable = tbSTUD;
  RefreshFilterState();
  SetOpenQStudVyber();
  CHECK(Column("SIDENT") == "902");

  // Answers the filter dialog that opens from within the workload window: chooses the table of
  // students, removes its items and applies the result.
  const InWindow filters("FiltryNove", [](TForm& form) {
    auto& tables = Named<TComboBox>(form, "cmbVyberTabulek");
    tables.SetItemIndex(int(tables.Items().indexOf(TableCaptions[tbSTUD])));
    // The handler is called after the index is set, so that the form works with the students'
    // items before they are removed.
    tables.OnClick(&tables);
    Click(form, "btnOdstranVsechnyPol");
    Click(form, "bNastavFiltryTrideni");
  });
  const InWindow workload("FVytiZen", [](TForm& form) { Click(form, "TFil3"); });
  window->MVytiZen.Click();
  // Makes sure that the dialog did open; otherwise the checks below would say nothing about it.
  REQUIRE(filters.Shown == 1);
  CHECK(Column("SIDENT") == "901|902|903");
  CHECK(FStudent->LFiltr.Text() == GetFilterCaptionWithRights(tbSTUD));
}

// The examinations are read once, then marked as changed. Two openings of the filter dialog
// follow, the second of which changes nothing, and the mark has to survive both until the tab is
// opened.
TEST_CASE("study list: what it has to read again is not forgotten when the filter dialog opens once more") {
  TestHouse house(
      kStudies +
      ";insert into ZKOUS (ZIDENT, ZSKR, ZSEM, ZMARX, ZPOVINN, ZNSEM) values (901, '2026', '1', '1', 'A', '1')");
  LoadCurrentFilters();
  CurrentRights.URec[tbZKOUS] = 1;
  StudentWindow window;
  SetOpenQStudVyber();
  window->Show();
  window->NastavActivePage(window->TSZkousky);
  CHECK(window->QZkous.Count() == 1);
  // The row is added after QZkous was read, so the dataset still holds one examination and must be
  // read again to find the second.
  Change("insert into ZKOUS (ZIDENT, ZSKR, ZSEM, ZMARX, ZPOVINN, ZNSEM) values (901, '2026', '1', '2', 'B', '1')");
  CurrentFilters[tbZKOUS].Zmeneno = true;  // as a command does that has enrolled examinations
  window->NastavActivePage(window->TSVyber);

  const auto one = ReadCatalogueItems("VSELE = 'STUD' and TYP = 'P' and CISLO = '1'").at(0);
  int opened = 0;
  const InWindow filters("FiltryNove", [&](TForm& form) {
    // The dialog opens twice, once for each button clicked in FDuplUSt. The first time it sets the
    // filter, the second time it is left as it is.
    if (++opened > 1) return;
    PutFilterItem(tbSTUD, WithKeys(one, { "901" }));
    MarkFilterChanged();
    Click(form, "bNastavFiltryTrideni");
  });
  const InWindow marks("FDuplUSt", [](TForm& form) {
    Click(form, "SBFilSt");
    Click(form, "SBFilUch");
  });
  window->MOznDupl.Click();
  REQUIRE(opened == 2);
  CHECK(Column("SIDENT") == "901");
  window->NastavActivePage(window->TSZkousky);
  // Two rows prove that the tab read its data again; a lost mark would leave the one read at the
  // start.
  CHECK(window->QZkous.Count() == 2);
}

TEST_CASE("study list: after a search that found nobody the next student is shown on the page where the user was") {
  TestHouse house(kStudies);
  LoadCurrentFilters();
  StudentWindow window;
  SetOpenQStudVyber();
  window->Show();
  const auto one = ReadCatalogueItems("VSELE = 'STUD' and TYP = 'P' and CISLO = '1'").at(0);
  // Runs a quick selection for one study number and then calls the window's activation handler by
  // hand, after which the page on show is settled.
  const auto search = [&](const QString& study) {
    SelectQuickly({ .ListQuery = &window->QStudVyber,
                    .Columns = &ListSelectColumns,
                    .Host = &*FStudent,
                    .CaptionLabel = &window->LFiltr },
                  { { WithKeys(one, { study }) } });
    window->OnActivate();
    return window->SNotes.ActivePage();
  };
  window->NastavActivePage(window->TSDipl);
  CHECK(search("902") == &window->TSDipl);
  // No study has the number 999. The list is empty, so its own page is shown, but the page the
  // user was on is remembered for the next search that finds somebody.
  CHECK(search("999") == &window->TSVyber);
  CHECK(search("901") == &window->TSDipl);
  // A user who chose the list's page himself stays on it; the diploma page must not come back from
  // the earlier searches.
  window->NastavActivePage(window->TSVyber);
  CHECK(search("902") == &window->TSVyber);
}

TEST_CASE("study list: its quick selection outlives the filters that a window has for itself") {
  TestHouse house(kStudies);
  LoadCurrentFilters();
  StudentWindow window;
  SetOpenQStudVyber();
  const auto one = ReadCatalogueItems("VSELE = 'STUD' and TYP = 'P' and CISLO = '1'").at(0);
  SelectQuickly({ .ListQuery = &window->QStudVyber,
                  .Columns = &ListSelectColumns,
                  .Host = &*FStudent,
                  .CaptionLabel = &window->LFiltr },
                { { WithKeys(one, { "902" }) } });

  // Applies the filters on students unchanged. That belongs to the pairing window and must not
  // cancel the quick selection of 902.
  const InWindow filters("FiltryNove", [](TForm& form) {
    auto& tables = Named<TComboBox>(form, "cmbVyberTabulek");
    tables.SetItemIndex(int(tables.Items().indexOf(TableCaptions[tbSTUD])));
    tables.OnClick(&tables);
    Click(form, "bNastavFiltryTrideni");
  });
  const InWindow pairing("FParovaniVQ", [](TForm& form) { Click(form, "TFil3poplatkyTemp"); });
  OpenPaymentPairing("1");
  REQUIRE(filters.Shown == 1);
  CHECK(Column("SIDENT") == "902");
  // Counts the studies that the list's condition reaches in the database, so that commands built
  // on it touch the same studies as the list shows.
  const auto reached = [] { return Value("select count(*) from STUD where " + ShownListCondition()).toInt(); };
  CHECK(reached() == 1);
  // Opening the list anew drops the quick selection, and both the rows and the condition return to
  // three studies.
  SetOpenQStudVyber();
  CHECK(Column("SIDENT") == "901|902|903");
  CHECK(reached() == 3);
}

// Dates in the cases are judged against the day of the house, 21.12.2026. MAXDELKA '050' works as
// five years: a start on 2021-12-20 ran out yesterday, 2022-01-18 leaves 28 days and is marked,
// 2022-01-21 leaves 31 and is not.
TEST_CASE("study list: marks of cells, the first that applies") {
  TestHouse house(kStudies);  // 21.12.2026
  LoadCurrentFilters();
  house.Run("update FDOPARAM set MAXDELKA = '050'; update STUDIUM set SFID = 1");
  StudentWindow window;
  SetOpenQStudVyber();
  // An empty hint means that the cell has no mark. Where both the state and the ISP have expired,
  // the state's mark wins. The last case changes nothing, since study 902 is in year 2 already;
  // its mark comes from the birth date in 1995.
  const struct {
    const char *Changes, *Column, *Hint;
  } cases[] = {
    { "SNOTES = 1", "CREF", "Má vyplněný údaj Informace pro učitele nebo Studentský notýsek" },
    { "SDOSTAV = date '2026-12-21'", "CJMENO", "" },
    { "SDOSTAV = date '2026-12-20', SDOISP = date '2026-12-20'", "CJMENO",
      "Překročení data do kdy platí studijní stav" },
    { "SDOISP = date '2026-12-20'", "CJMENO", "Překročení data do kdy platí ISP" },
    { "SSTAV = null, SNSTAV = 'N'", "CJMENO", "Přijat ke studiu" },
    { "SDKCOD = date '2026-12-21'", "CFST", "Datum \"Od kdy platit\" je menší nebo rovno dnešnímu datu" },
    { "SDKCOD = date '2026-12-21', SSTAV = 'Z'", "CFST", "" },  // a study that ended has no marks
    { "SDNOVAAKR = date '2026-09-01'", "SOBOR", "Studium převedeno do nové akreditace" },
    { "SDSTUPR = date '2021-12-20'", "CJMENO", "Překročení maximální doby studia" },
    { "SDSTUPR = date '2022-01-18'", "CJMENO", "Do překročení maximální doby studia zbývá méně než 30 dní" },
    { "SDSTUPR = date '2022-01-21'", "CJMENO", "" },
    { "SROC = '2'", "CDATUMNAR", "Student starší 26 let" },
  };
  for (const auto& one : cases) {
    CAPTURE(one.Changes);
    // Clears the marks left by the previous case before the new change is made.
    house.Run(
        QString("update STUDIUM set SNOTES = null, SDOSTAV = null, SDOISP = null, SDKCOD = null, SDNOVAAKR = null,"
                " SSTAV = 'S', SNSTAV = null where SIDENT = 902; update STUDIUM set %1 where SIDENT = 902")
            .arg(one.Changes));
    // Names the study to stand on, because the colour is computed for the current row.
    RefreshStudentList({ .Sident = 902 });
    QString hint;
    const Color ground = GetStudyListCellColour(window->QStudVyber, one.Column, hint);
    CHECK(hint == one.Hint);
    // Ground and hint go together: a cell has the plain window colour exactly when there is no
    // hint.
    CHECK((ground == clWindow) == hint.isEmpty());
  }
}

TEST_CASE("study tabs: only the active one follows the list; the others do when they are opened") {
  TestHouse house(
      kStudies +
      ";insert into ZKOUS (ZIDENT, ZSKR, ZSEM, ZMARX, ZPOVINN, ZNSEM) values (901, '2026', '1', '00001', 'A', '1')"
      ";insert into ZKOUS (ZIDENT, ZSKR, ZSEM, ZMARX, ZPOVINN, ZNSEM) values (902, '2026', '1', '00001', 'B', '1')"
      ";insert into HIST (HID, HIDENT, HTAB, HTYP, HPODTYP, HINFO, HDT)"
      " values (901, 902, 'S', 'M', 'O', 'BFYZ', date '2026-12-20')"
      ";insert into HIST (HID, HIDENT, HTAB, HTYP, HPODTYP, HINFO, HDT)"
      " values (902, 902, 'O', 'Z', 'K', '1100', date '2026-12-21')"
      ";insert into HIST (HID, HIDENT, HTAB, HTYP, HPODTYP, HINFO, HDT)"
      " values (903, 901, 'O', 'Z', 'K', '1100', date '2026-12-21')");
  LoadCurrentFilters();
  CurrentRights.URec[tbZKOUS] = CurrentRights.URec[tbHIST] = 1;
  StudentWindow window;
  SetOpenQStudVyber();
  window->Show();
  window->NastavActivePage(window->TSZkousky);
  CHECK(window->QZkous["ZPOVINN"].Text() == "A");
  // Leaves the examinations before the study changes, so that their tab is not the active one when
  // the list moves on.
  window->NastavActivePage(window->TSSkola);
  window->Bnext.Click();
  CHECK(window->QStud1["SIDENT"].AsInt() == 902);
  CHECK(window->LidCJmeno.Text() == "Adam Petr");
  // Still the examination of study 901: QZkous was not read when the list moved, which saves a
  // query for a tab nobody sees.
  CHECK(window->QZkous["ZPOVINN"].Text() == "A");
  window->NastavActivePage(window->TSZkousky);
  CHECK(window->QZkous["ZPOVINN"].Text() == "B");

  window->NastavActivePage(window->TSPrubeh);
  Dataset& history = *window->SHist.Data();
  // Two of the three history rows belong to 902, and the newer one comes first.
  CHECK(history.Count() == 2);
  CHECK(history["HID"].AsInt() == 902);  // written today

  // While the study is being edited, the list may move to 901 but QStud1 must keep 902, or the
  // edit would end up on another study.
  window->QStud1.Edit();  // the study being edited stays
  window->QStudVyber.First();
  CHECK(window->QStud1["SIDENT"].AsInt() == 902);
  window->QStud1.Cancel();

  window->NastavActivePage(window->TSVyber);
  // Moves the studies to another faculty, so that the list opened anew is empty.
  Change("update STUDIUM set SFAK = '90020'");  // an empty list names nobody
  window->QStudVyber.Close();
  SetOpenQStudVyber();
  REQUIRE(window->QStudVyber.Empty());
  CHECK(window->LidCJmeno.Text() == "");
}

// Study 902 gets rows in the tables behind several tabs, among them some that must not appear: fee
// 903 of the type XNOSTRI and review 903 without a state.
TEST_CASE("study tabs: what each of them finds for a study") {
  TestHouse house(
      kStudies +
      ";insert into POPLATKY (ID, PIDENT, TYP, STAV, ACASTKA) values (901, 902, 'XKONSOL', 'S', 100)"
      ";insert into POPLATKY (ID, PIDENT, TYP, STAV, KONSOLIDACE_ID) values (902, 902, 'S1', 'K', 901)"
      ";insert into POPLATKY (ID, PIDENT, TYP, STAV) values (903, 902, 'XNOSTRI', 'S')"
      ";insert into DIPL (DID, DIDENT, DNAZEV) values (901, 902, 'Práce');"
      " insert into PUBLIKACE (PUID, PUSIDENT, PUTISK) values (901, 902, 'T')"
      ";insert into SPREZKUMY (ID, IDENT, STAV) values (901, 902, '0'); insert into SPREZKUMY (ID, IDENT, STAV)"
      " values (902, 902, '2'); insert into SPREZKUMY (ID, IDENT) values (903, 902)"
      ";insert into SPREZPRUCHOD (IDSPREZ, KROK, DSPLNENO, LHUTA_DATUM)"
      " values (902, 1, date '2026-12-01', date '2026-12-02')"
      ";insert into SPREZPRUCHOD (IDSPREZ, KROK, LHUTA_DATUM) values (902, 2, date '2026-12-24')"
      ";insert into SZZKOUS (SID, POVINN) values (902, 'SZ1')"
      ";insert into UPPRILOHA (UPPID, UPSIDENT, UPPAPLIKACE, UPPNAZEVS) values (901, 902, 'PRIHL', 'b.pdf');"
      " insert into UPPRILOHA (UPPID, UPSIDENT, UPPAPLIKACE, UPPNAZEVS) values (902, 902, 'PRIHL', 'a.pdf')"
      ";update OSOBA set ORODC = '9501011234' where OIDENT = 902"
      ";insert into POPSIMS (RODC, VSFAK, STUPR, DZAPIS, DZAHVETA, UBYTSTIP)"
      " values ('9501011234', '90010', 'B1', date '2024-09-01', date '2024-09-01', 'A')"
      ";insert into POPSIMS (RODC, VSFAK, STUPR, DZAPIS, DZAHVETA, UBYTSTIP)"
      " values ('9501011234', '90010', 'B1', date '2024-09-01', date '2025-02-01', 'A')"
      ";insert into POPSIMS (RODC, VSFAK, STUPR, DZAPIS, DZAHVETA)"
      " values ('9501011234', '90020', 'B2', date '2025-09-01', date '2025-09-01')");
  LoadCurrentFilters();
  CurrentRights.URec.fill(1);
  StudentWindow window;
  SetOpenQStudVyber();
  LocateStudyInList(902);
  // Key is the column by which the dataset is tied to the study or its master row, and Values are
  // the texts of Column joined by '|'. Fee 902 shows up among the consolidated ones because its
  // KONSOLIDACE_ID points to fee 901. The deadline of review 902 is that of step 2, as step 1 has
  // been fulfilled. Of the two B1 stages, the first shows the enrolment date and the second the
  // 'A' in UBYTSTIP.
  const struct {
    Dataset& Data;
    const char *Key, *Column, *Values;
  } cases[] = {
    { window->qPopS, "PIDENT", "ID", "901|902" },
    { window->orqryQPopSXKonsol, "ID", "ID", "902" },
    { window->QDiplS, "DIDENT", "DNAZEV", "Práce" },
    { window->qPublik, "PUSIDENT", "PUTISK", "Ano" },
    { window->QSP, "IDENT", "ID", "902|901" },
    { window->QSP, "IDENT", "LHUTA_DATUM", "24.12.2026|" },
    { window->QTSZ, "SID", "POVINN", "SZ1" },
    { window->QPriloha, "UPSIDENT", "UPPNAZEVS", "a.pdf|b.pdf" },
    { window->QSIMS, "RODC", "DZAPIS_U", "01.09.2024||01.09.2025" },  // the stages of one study show it once
    { window->QSIMS, "RODC", "UBYTSTIP", "|A|" },
  };
  for (const auto& one : cases) {
    CAPTURE(one.Key);
    CAPTURE(one.Column);
    // Reads the dataset for the current study directly, so no tab has to be opened.
    SynchronizeDetailDataset(one.Data, one.Key);
    QStringList values;
    for (int row = 0; row < one.Data.Count(); ++row) {
      const Dataset::RowScope scope(one.Data, row);
      values << one.Data[one.Column].Text();
    }
    CHECK(values.join('|') == one.Values);
  }
}

// Person 902 has the running study 902 and the former study 905, which ran from 2020 to 2022, so a
// mail addressed just to the person must be assigned to one of them by its date.
TEST_CASE("study tabs: mails of a study, its applications and its person") {
  TestHouse house(kStudies +
                  ";update STUDIUM set SDSTUPR = date '2025-09-01' where SIDENT = 902"
                  ";insert into STUDIUM (SIDENT, SOIDENT, SFAK, SSTAV, SDSTUPR, SDSTAV)"
                  " values (905, 902, '90010', 'Z', date '2020-09-01', date '2022-06-30')"
                  ";insert into PRIHLASKA (UIDENT, UOIDENT, USIDENT) values (77, 902, 902)"
                  ";insert into JOB_MAIL_TEXT (MAIL, SUBJECT) values (1, 'x')");
  // QString::arg fills the lowest free placeholder, so the calls must keep this order: columns,
  // id, values. The values have to match the columns in number and order.
  const auto mail = [&](int id, const char* columns, const char* values) {
    house.Run(QString("insert into JOB_MAIL (MAIL_ID, MAIL, DTPOSLANO, %1) values (%2, 1, %3)")
                  .arg(columns)
                  .arg(id)
                  .arg(values));
  };
  mail(1, "KOMU_OIDENT, KOMU_SIDENT", "date '2026-01-01', 902, 902");
  // Sent before study 902 began and without its number; it belongs there through application 77,
  // whose USIDENT is 902.
  mail(2, "KOMU_OIDENT, KOMU_UIDENT", "date '2025-05-01', 902, 77");
  mail(3, "KOMU_OIDENT, OD_OIDENT", "date '2026-01-01', 902, -90010");
  mail(4, "KOMU_OIDENT, OD_OIDENT", "date '2021-01-01', 902, -90010");  // while the former study ran
  mail(5, "KOMU_OIDENT, OD_OIDENT", "date '2026-01-01', 902, -90020");  // another faculty's
  mail(6, "KOMU_OIDENT, KOMU_SIDENT, KDOJEKDO", "date '2026-01-01', 902, 902, 'U'");
  mail(7, "KOMU_OIDENT, KOMU_SIDENT, POSLANO", "date '2026-01-01', 902, 902, '4'");
  LoadCurrentFilters();
  StudentWindow window;
  SetOpenQStudVyber();
  const auto mails = [&](int study) {
    LocateStudyInList(study);
    SynchronizeDetailDataset(window->QEmaily, "SIDENT");
    QStringList ids;
    for (int row = 0; row < window->QEmaily.Count(); ++row) {
      const Dataset::RowScope scope(window->QEmaily, row);
      ids << window->QEmaily["MAIL_ID"].Text();
    }
    return ids.join(' ').toStdString();
  };
  // Mail 1 names the study, 2 its application, and 3 the person during this study. The order is by
  // descending number and not by date, as 2 is the oldest of them. Mail 5 comes from another
  // faculty, and 7 is left out for its POSLANO '4'.
  CHECK(mails(902) == "3 2 1");
  CHECK(mails(905) == "4");
  // The box adds the mail with KDOJEKDO 'U'; mail 7 stays hidden even so.
  window->chbMailyKdojekdo.SetChecked(true);
  CHECK(mails(902) == "6 3 2 1");
}
