/*
 * Fills columns for many listed rows at once, and checks what is stored, what goes to the history
 * and what the user is told. Filling sets up three studies and the main window. Modal windows are
 * played by scripts kept in Windows under the name of the form, so a script must be set before the
 * call that opens its window. Other tests work without the grid: they load FilledRecords, set
 * values in the current row, check and store it, and then cancel or post the row in memory.
 * Filters, quick selection and feature switches are global and act on the next load.
 */
#include <QScopedValueRollback>

#include "all_or_nothing.h"
#include "common/feature_switches.h"
#include "common/sql/statements.h"
#include "domain/bulk_fill/bulk_fill_grid.h"
#include "domain/bulk_fill/bulk_fill_row_checks.h"
#include "domain/bulk_fill/bulk_fill_templates.h"
#include "domain/bulk_fill/common_value_dialog.h"
#include "domain/bulk_fill/template_store.h"
#include "domain/filters/filter_slots.h"
#include "domain/reports/window_scripts.h"
#include "own_settings.h"
#include "platform/house.h"
#include "platform/ui/list_view.h"
#include "platform/ui/tree_view.h"
#include "programs/student/running_window.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

namespace {

// Takes the definitions from the catalogue table FF, in the order of the names given, and makes
// each one editable whatever the catalogue says. A name that the catalogue lacks ends the test
// here.
std::vector<FillItem> Editable(const QString& columns, const QString& table = "STUD") {
  std::vector<FillItem> items;
  for (const QString& column : columns.split(' ')) {
    QueryRows row =
        Rows("select * from FF where TYP = 'P' and VSELE = :T and SQL = :C", { { "T", table }, { "C", column } });
    REQUIRE(!row.Empty());
    items.push_back(FillItemOf(row));
    items.back().Editable = true;
  }
  return items;
}

struct FillGrid {
  Window Shown;
  // The grid and its rows are looked up in the window, so Shown has to be the first member.
  DataGrid& Grid = Shown.Get<DataGrid>("DBGHrom");
  Dataset& Rows = *Grid.Data();
  void GoTo(const QString& column) { Grid.SetCurrentColumn(*Grid.FindColumn(column)); }
  // Types into the current row and leaves it in edit. Nothing is stored until the row is left or
  // the window is finished.
  void Enter(const QString& column, const QString& text) {
    ProcessMessages();  // a window that has just opened takes the keys
    GoTo(column);
    Type(text);
  }
};

// The list shows Adam (902) and Černá (901), and the study 903 of Černá in the third year.
struct Filling {
  // Members are created from the top and destroyed from the bottom, so the database exists before
  // the main window and outlives it.
  OwnSettings Own;
  TestHouse House;
  RunningWindow Main;
  WindowScripts Windows;
  // The caller's statements run last and can therefore change the base data, including study 903
  // and the code REFH. Questions are answered "Ano" unless the test gives other answers.
  explicit Filling(const QString& rows = {}, const QStringList& answers = { "Ano" })
      : House(kStudies +
              ";insert into STUDIUM (SIDENT, SOIDENT, SFAK, SDRUH, SFST, SOBOR, SSTAV, SROC, SREF, SFINANCE)"
              " values (903, 911, '90010', 'N', 'D', 'BINF', 'S', '3', 'REFP', '1');"
              " update REFERENT set FAKULTA = null where KOD = 'REFH';" +
              rows),
        Main(answers) {
    // The sort item is the heading padded to 54 characters and followed by the column name. By
    // surname Adam comes first, so study 902 is row 0 of the grid.
    CurrentFilters[tbSTUD].AktualniPolozkyTrideni = QStringList(QString("Příjmení").leftJustified(54) + "SPRIJMENI");
    CurrentFilters[tbSTUD].AktualniSQLTrideni = "SPRIJMENI";
    Main->RefreshList("902");
  }
  void Fill(const std::vector<FillItem>& items, const std::function<void(FillGrid& grid)>& work,
            FillKind kind = FillKind::Agenda) {
    Windows["FHromStud2"] = [&](Window window) {
      // The script runs inside OpenBulkFillGrid, which returns after BKonec has closed the window.
      // A row still in edit is stored on the way out, so a test may end its work with Enter alone.
      FillGrid grid{ window };
      work(grid);
      window.Click("BKonec");
    };
    OpenBulkFillGrid(kind, items);
  }
  QString Stored(const QString& columns) {
    // The order is by SIDENT, 901, 902, 903, while the grid is sorted by surname. The row that the
    // grid shows first is therefore the second group in this string.
    return House.Rows("select " + columns + " from STUD order by SIDENT").join(' ');
  }
  QString History() {
    return House.Rows("select HTAB, HIDENT, HTYP || HPODTYP, HINFO from HIST order by 2, 3").join(' ');
  }
};

}  // namespace

TEST_CASE("bulk filling: a template is defined by keys, and the row that the user leaves is stored with its history") {
  Filling office;
  office.Windows["FHromPredpisyDefinice"] = [](Window definition) {
    ProcessMessages();
    auto& tree = definition.Get<TTreeView>("tvPolozky");
    for (const char* column : { "SREF", "SOBC", "SPRIJMENI" }) {
      const QString name = Editable(column).front().Heading;
      // The State condition passes over nodes that carry the same text but cannot be chosen.
      tree.Select(tree.Find([&](TreeNode& node) { return node.Text() == name && node.State(); }));
      tree.SetFocus();
      Press("Space");
    }
    definition.Get<TListView>("lvVybrane").SetFocus();
    // The surname was chosen last; these steps bring it to the front, where the script of the grid
    // expects it.
    for (int step = 0; step < 3; ++step) Press("Ctrl+Up");
    definition.Click("BOk");
  };
  office.Windows["FUlozeniStrom"] = [](Window saving) {
    // The apostrophe checks that the name gets through the SQL statements unharmed.
    Type("Moje ' šablona");
    saving.Click("BUlozit");
  };
  office.Windows["FHromStud2"] = [&](Window window) {
    FillGrid grid{ window };
    CHECK((grid.Grid.Columns().front()->FieldName == "SPRIJMENI" && grid.Grid.Columns().front()->ReadOnly()));
    grid.Enter("SREF", "nikdo");
    // Moving down leaves the row, which sets off its check. The wrong code keeps the row in edit,
    // and BHotovo does not get past it either.
    Press("Down");
    CHECK(office.Main.Said.Take().ends_with(" - nesprávná hodnota"));
    window.Click("BHotovo");
    ProcessMessages();
    CHECK(grid.Rows.Editing());
    FindForm("FHromStud2")->ModalResult = mrNone;  // its own loop, which waits for this play, would refuse to close
    Press("F12");
    grid.Enter("SREF", "refh");
    Press("Tab");
    Type("703");
    window.Click("BHotovo");
  };
  office.Windows["FHromSablony"] = [](Window templates) {
    templates.Click("bNova");
    CHECK(templates.Get<TEdit>("edNazev").Text() == "01-Moje ' šablona");
    templates.Click("bVyplnovat");
    templates.Click("BZmiz");
  };
  office.Main->MHromVyplnovani.Click();
  // Only the middle study, 902, has new values and the user in SKDO. The history below holds the
  // replaced values, REFP under the study and 203 under the person.
  CHECK(office.Stored("SREF, SOBC, SKDO") == "REFP|203| REFH|703|REFERENT REFP|203|");
  CHECK(office.History() == "S|902|ZR|REFP O|912|MS|203");
  // The main window shows the new value although the test does not refresh it.
  CHECK(office.Main->QStud1["SREF"].Text() == "REFH");
}

TEST_CASE("bulk filling: what each type of column accepts and stores") {
  // Each row is a column type, its code list, the typed text, and either the stored value or the
  // refusal. Type F may be emptied and G may not. Type R completes a short year: 5 gives 2005, 45
  // gives 1945. Type f rounds 1,23456 to 1.235, and type p stores 0 as empty. For the unknown type
  // X the outcome is the message ending in "X" followed by the stored "x", so the value is
  // reported as unchecked but still stored.
  const struct {
    char Type;
    const char *CodeList, *Typed, *Outcome;
  } cases[] = {
    { 'F', "REFERENT", " refh", "REFH" },
    { 'F', "REFERENT", "", "" },
    { 'G', "REFERENT", "", "Pole - nesprávná hodnota" },
    { 'F', "REFERENT", "refu", "Pole - neplatná položka číselníku" },
    { 'I', "", "1,5", "Nesprávně vyplněné číslo" },
    { 'K', "", "a", "Pole - \"A\" lze vyplnit jen u nematričních studentů" },
    { 'L', "", "a", "A" },
    { 'L', "", "x", "Pole - nesprávná hodnota. Vyplňte A nebo N" },
    { 'P', "", "binf2020", "BINF2020" },
    { 'P', "", "nic", "Pole - nesprávná hodnota" },
    { 'R', "", "5", "2005" },
    { 'R', "", "45", "1945" },
    { 'R', "", "-1", "Nesprávný rok" },
    { 'S', "", "nic", "Vyplněné zaměření nepřísluší k oboru" },
    { 'U', "", " d'a ", "D'A" },
    { 'E', "", "1.1.2027", "Lze hromadně nastavovat jen u přijíždějících stážistů s vyplněným aktuálním stud. stavem" },
    { 'f', "", "1,23456", "1.235" },
    { 'i', "", "1 or 1=1", "Nesprávně vyplněné číslo" },
    { 'p', "", "50", "Průměr smí být 0 nebo větší než 99" },
    { 'p', "", "0", "" },
    { 'p', "", "150", "150" },
    { 'p', "", "1850", "Průměr smí být nejvýše 500" },
    { 'X', "", "x", "Neumím zkontrolovat: SPOZN / Xx" },
  };
  Filling office("; update REFERENT set NEPLATNOST = 'A' where KOD = 'REFU'");
  const auto outcome = [&](const FillItem& item, const QString& typed) {
    FilledRecords records(FillKind::Agenda, { item });
    records.Load();
    records.Table[item.Column].Set(typed);
    // The guard ends the edit on both ways out, after a store and after a refusal, so the next
    // case can load its own records.
    const auto end = qScopeGuard([&] { records.Table.Cancel(); });
    try {
      const QString unknown = CheckFilledRow(records).join("");
      StoreFilledRow(records);
      return unknown + office.House.Value("select " + item.Column + " from STUDIUM where SIDENT = 902");
    } catch (const Error& error) {
      return error.Text;
    }
  };
  for (const auto& one : cases) {
    // Starting from 'before' makes an empty outcome meaningful: the typed value really replaced
    // the old one.
    office.House.Run("update STUDIUM set SPOZN = 'before'");
    CHECK(outcome({ "SPOZN", "Pole", one.CodeList, one.Type, 0, 0, true }, one.Typed) == QString(one.Outcome));
  }
  // Flags among the texts, beside a mark of the officer's own.
  CHECK(outcome(Editable("SDIPLNE")[0], "a") == "A");
  CHECK(outcome(Editable("SDIPLNE")[0], "1") == "Nezúčastní se promoce - nesprávná hodnota. Vyplňte A nebo N");
  CHECK(outcome(Editable("SDIPLNE")[0], "") == "");
  CHECK(outcome(Editable("SSIGN")[0], "z") == "z");
}

TEST_CASE("bulk filling: a study is changed as by its edit, or not at all") {
  // Each row prepares study 902, names the columns and their new values, and gives the beginning
  // of the outcome and the history expected. A new value starts on the test's day, 21.12.26.
  // Financing 1 held since 1 October goes to the history as MN1, one entered the same day as NN1,
  // and one that starts only in February cannot be replaced. SUCIT without an earlier start is
  // stored without a date, hence the blank at the end of "00021 ".
  const struct {
    const char *Study, *Columns, *Values, *Outcome, *History = "";
  } cases[] = {
    { "SDFINANCE = date '2026-10-01'", "SFINANCE", "7", "7 21.12.26", "MN1 01.10.26" },
    { "SDFINANCE = date '2026-12-21'", "SFINANCE", "7", "7 21.12.26", "NN1 21.12.26" },  // a mistake of today
    { "SDFINANCE = date '2027-02-01'", "SFINANCE", "7", "Nahrazovaná hodnota platí až od 01.02.2027" },
    { "SSTAV = 'Z'", "SFINANCE", "7", "Studium už skončilo" },
    { "SSTAV = 'A'", "SISP", "A", "Studium už skončilo" },
    { "SSTAV = 'A', SDSTAV = date '2026-06-26'", "SDZAPIS", "20.9.2026", "Studium už skončilo" },
    { "SFINANCE = '1'", "SFINANCE", "11", "Financování přijíždějícího stážisty" },
    { "SFINANCE = '1'", "SFINANCE", "6", "Kombinace financování 6 a jazyk výuky \"čeština\" není povolena." },
    { "SDVYOBEC = null", "SVYOBEC", "900002", "900002 21.12.26", "MM900001 15.09.25" },
    { "SUCIT = null", "SUCIT", "00021", "00021 " },  // from the beginning
    { "SROC = 1", "SREF", "REFU", "REFU: zadaný kód není v číselníku fakulty studia" },
    { "SROC = 1", "SROC", "9", "Ročník zadejte v rozsahu 1 až" },
    { "SROC = 1", "SSKR", "2030", "Akademický rok běžícího studia mění jen postup" },
    { "SSKR = 2025, SDSTAV = date '2025-09-15'", "SSKR", "2026", "Akademický rok běžícího studia lze změnit jen" },
    { "SROC = 1", "SDOSTAV", "1.1.2020", "Datum \"od\" zadejte menší než \"do\"" },
    { "SSTAV = 'A'", "SDOSTAV", "1.1.2028", "U stud. stavu Absolvoval nebo Zanechal" },
    { "SROC = 1", "SNSTAV", "S", "S 01.10.27" },
    { "SROC = 1", "SNSTAV SDNSTAV", "O 15.9.2027", "O 15.09.27" },
    { "SROC = 1", "SDNSTAV", "15.9.2027", "Vyplňte položku: NOVÝ studijní stav" },
    { "SSTAV = 'A'", "SNSTAV", "S", "Po ukončení nesmí následovat žádný nový stav" },
    { "SROC = 1", "SNSTAV", "P", "Nový stav" },
    { "SDIPLNE = 'A', SIDDIPL = 1", "SDIPLNE", "N", "Neúčast u již přiděleného termínu lze zrušit" },
    { "SNSTAV = 'S', SDNSTAV = date '2027-10-01', SDONSTAV = date '2028-09-30'", "SNSTAV", "", " " },
    { "SNSTAV = 'P', SNPSTAV = '1', SDNSTAV = date '2028-02-01'", "SNSTAV", "", "Nový stav" },
    { "SSTAV = 'V', SDOSTAV = date '2028-01-31', SNSTAV = 'V', SDNSTAV = date '2027-10-01'", "SNSTAV", "", " " },
    { "SNSTAV = 'P', SNPSTAV = '1', SDNSTAV = date '2028-02-01'", "SDNSTAV", "1.10.2027", "Nový stav" },
  };
  for (const auto& one : cases) {
    CAPTURE(std::string(one.Study) + " / " + one.Columns + " = " + one.Values);
    Filling office(QString("update STUDIUM set ") + one.Study + " where SIDENT = 902");
    FilledRecords records(FillKind::Agenda, Editable(one.Columns));
    records.Load();
    const QStringList columns = QString(one.Columns).split(' '), values = QString(one.Values).split(' ');
    // value(i) gives an empty string when there are fewer values than columns, where an index
    // would fail.
    for (int i = 0; i < columns.size(); ++i) records.Table[columns[i]].Set(values.value(i));
    QString outcome;
    try {
      StoreFilledRow(records);
      // The name of the start date comes from the column: SFINANCE gives SDFINANCE, SVYOBEC gives
      // SDVYOBEC. It is needed only after a successful store; a refusal jumps over it.
      const QString since = columns[0] == "SNSTAV" ? "SDNSTAV" : "SD" + columns[0].mid(1);
      outcome = office.House.Value("select " + columns[0] + " || ' ' || to_char(" + since +
                                   ", 'DD.MM.YY') from STUDIUM where SIDENT = 902");
    } catch (const Error& error) {
      outcome = error.Text;
    }
    records.Table.Cancel();
    CHECK_MESSAGE(outcome.startsWith(one.Outcome), outcome);
    // The whole history is compared, so a refused change must leave no entry behind.
    CHECK(office.House.Rows("select HTYP || HPODTYP || HINFO || ' ' || to_char(HDATUM, 'DD.MM.YY') from HIST")
              .join('/') == QString(one.History));
    // SKDO is written with a stored change, so it must still be empty in the studies that were not
    // edited.
    CHECK(office.House.Value("select count(*) from STUDIUM where SIDENT <> 902 and SKDO is not null") == "0");
  }
}

TEST_CASE("bulk filling: who stays interrupted for longer is no longer called to the day set for his return") {
  Filling office(
      "update STUDIUM set SSTAV = 'P', SPSTAV = '1', SDOSTAV = date '2027-01-31', SDNTPRER = date '2027-02-08',"
      " SDZADOSTPOPRER = date '2026-12-01'");
  FilledRecords records(FillKind::Agenda, Editable("SDOSTAV SDNTPRER"));
  records.Load();
  const struct {
    const char *Until, *Enrol, *Stored;
  } cases[] = { { "15.1.2027", "8.2.2027", "08.02.27 01.12.26" },
                { "30.6.2027", "8.2.2027", "" },
                { "30.9.2027", "11.10.2027", "11.10.27" } };
  // Nothing here moves to another row, so the cases build on each other. The stay until 15.1. ends
  // before the return on 8.2. and both dates remain. With 30.6. the return would fall within the
  // stay, so it is cleared together with the request. The third case stores a new return day, and
  // the request date stays empty because the second one cleared it.
  for (const auto& [until, enrol, stored] : cases) {
    records.Table["SDOSTAV"].Set(until);
    records.Table["SDNTPRER"].Set(enrol);
    StoreFilledRow(records);
    records.Table.Post();
    CHECK(office.House.Value("select trim(to_char(SDNTPRER, 'DD.MM.YY') || ' ' || to_char(SDZADOSTPOPRER, 'DD.MM.YY'))"
                             " from STUDIUM where SIDENT = " +
                             records.Key("IDENT").Text()) == stored);
  }
}

TEST_CASE("bulk filling: supervisors and consultants who are listed with their days are changed only there") {
  // Without this row the supervisor 00021 can be stored, as in the table of changed studies; with
  // it the grid must refuse the column.
  Filling office("insert into KVIRREAL (KVIR_ID, KROK, STAV) values (17109, 0, 'A')");
  for (const QString column : { "SUCIT", "SUCIT2" }) {
    FilledRecords records(FillKind::Agenda, Editable(column));
    records.Load();
    records.Table[column].Set("00021");
    QString outcome;
    try {
      StoreFilledRow(records);
    } catch (const Error& error) {
      outcome = error.Text;
    }
    records.Table.Cancel();
    CHECK_MESSAGE(outcome.startsWith("Školitele a konzultanty lze změnit jen"), outcome);
    // count of a column skips nulls, so 0 means that no study received the value.
    CHECK(office.House.Value("select count(" + column + ") from STUDIUM") == "0");
  }
}

TEST_CASE("bulk filling: a value that a colleague has entered since the list was read is not overwritten") {
  Filling office;
  FilledRecords records(FillKind::Agenda, { { "SPOZN", "Poznámka", "", 'A', 0, 0, true } });
  records.Load();
  // The change is made after Load, so the records still hold the old value. The store has to
  // compare it with the database before it writes, and its message names the value found there.
  office.House.Run("update STUDIUM set SPOZN = 'kolega'");
  records.Table["SPOZN"].Set("moje");
  std::string fault;
  try {
    StoreFilledRow(records);
  } catch (const Error& error) {
    fault = error.Text.toStdString();
  }
  records.Table.Cancel();
  CHECK(fault.find("Poznámka - hodnota se mezitím změnila, nyní je \"kolega\"") == 0);
  CHECK(office.House.Value("select count(*) from STUDIUM where SPOZN <> 'kolega'") == "0");
}

TEST_CASE("bulk filling: study, person and history are stored together or not at all") {
  Filling office;
  office.Fill(Editable("SREF SOBC"), [&](FillGrid& grid) {
    const auto type = [&] {
      {
        // This restores the starting values only in the rows in memory: without its BeforePost
        // hook the Post stores nothing. The hook is back at the end of the block, before the new
        // values are set, so the later Post in save does write. The preparation can thus be
        // repeated and still leaves a real change to save.
        const QScopedValueRollback onlyInMemory(grid.Rows.BeforePost, Hook());
        grid.Rows["SREF"].Set("REFP");
        grid.Rows["SOBC"].Set("203");
        grid.Rows.Post();
      }
      grid.Rows["SREF"].Set("REFH");
      grid.Rows["SOBC"].Set("703");
    };
    const auto save = [&] { ErrorsShown([&] { Attempt([&] { grid.Rows.Post(); }); }); };
    CHECK(CheckAllOrNothing(office.House, { grid.Rows, type, save }) > 3);
  });
}

TEST_CASE("bulk filling: another study plan drops what was fulfilled by the former one") {
  Filling office("update STUDIUM set SPLAN = 'NINF2020', SSPLNIL2 = 'S', SDSPLNIL2 = sysdate");
  office.Fill(Editable("SPLAN"), [&](FillGrid& grid) { grid.Enter("SPLAN", "binf2020"); });
  // Only 902 got the new plan and lost its SSPLNIL2. The other two keep both, so the common value
  // that follows has two more to clear, as its message says.
  CHECK(office.Stored("SPLAN, SSPLNIL2") == "NINF2020|S BINF2020| NINF2020|S");
  CHECK(office.Main.Said.Take().find("Splnil 2 je vyhodnocené podle původního plánu") == 0);
  office.Windows["FHroDtto"] = [](Window dialog) {
    ProcessMessages();
    Type("binf2020");
    dialog.Click("BPracuj");
    dialog.Click("BZmiz");
  };
  office.Fill(Editable("SPLAN"), [](FillGrid& grid) { grid.Shown.Click("Tdtto"); });
  CHECK(office.Main.Said.Take().find("Vymaže se jim Splnil 2, vyhodnocené podle původního plánu: 2") !=
        std::string::npos);
  office.House.Run("update STUDIUM set SPLAN = 'NINF2020', SSPLNIL2 = 'S', SNSTAV = 'S'");  // it is used already
  office.Fill(Editable("SPLAN"), [&](FillGrid& grid) { grid.Enter("SPLAN", "binf2020"); });
  // With a following state already set, the new plan is stored but the fulfilled mark S remains,
  // unlike in the first part of the test.
  CHECK(office.Stored("SPLAN, SSPLNIL2") == "NINF2020|S BINF2020|S NINF2020|S");
}

TEST_CASE("bulk filling: only the listed rows, and only the columns that the role may see and write") {
  Filling office;
  std::vector<FillItem> items = Editable("SKRUH SPOZN SSIGN");
  items[1].Group = 14;
  items[2].Group = 15;
  // The rights are bit masks indexed by the group of the column. Group 14 cannot be read, so its
  // column is missing from the grid; group 15 can be read but not written, so its column is there
  // read-only.
  CurrentRights.StudPolozkyCist &= ~(1 << 14);
  CurrentRights.StudPolozkyCist |= 1 << 15;
  CurrentRights.StudPolozkyPsat &= ~(1 << 15);
  CurrentFilters[tbSTUD].AktualniSQLFiltr = QStringList{ "SROC = \"2\"" };
  // The filter alone lists the two studies in the second year. The quick selection takes its place
  // and does not narrow it: SROC 3 lies outside the filter and still gives one row.
  for (const auto& [selection, rows] : { std::pair("", 2), std::pair("SROC = \"3\"", 1) }) {
    QuickSelectionWhere = selection;
    office.Fill(items, [&, rows = rows](FillGrid& grid) {
      CHECK(grid.Rows.Count() == rows);
      CHECK((!grid.Grid.FindColumn("SPOZN") && grid.Grid.FindColumn("SSIGN")->ReadOnly()));
    });
    CHECK(office.Main.Said.Take() ==
          ("Nemáte právo vidět: " + items[1].Heading + " . Nemáte právo opravit: " + items[2].Heading + " .")
              .toStdString());
  }
  // The quick selection is global and would otherwise limit the lists of the tests that follow.
  QuickSelectionWhere.clear();
}

TEST_CASE("bulk filling: sums, jumps by the sort, and the jump window on the rows of the grid") {
  Filling office;
  office.Fill(Editable("SROC"), [&](FillGrid& grid) {
    grid.Shown.Click("TSuma");
    CHECK(office.Main.Said.Take() == "Součet hodnot: 7");
    // The sort is by surname, with Adam in row 0 and Černá in rows 1 and 2. Bdown1 jumps to the
    // next surname, Bnext moves by one row, and BUp1 jumps from Černá back to Adam.
    for (const auto& [button, row] : { std::pair("Bdown1", 1), { "Bnext", 2 }, { "BUp1", 0 } }) {
      grid.Shown.Get<TControl>(button).Click();
      CHECK(grid.Rows.Row() == row);
    }
    Press("F2");
    ProcessMessages();
    Type("Č");
    Press("Enter");
    CHECK(grid.Rows.Row() == 1);
  });
  // The jumps moved only the grid; the main window still stands on 902.
  CHECK((!FindForm("FSkok")->Visible() && office.Main->CurrentKey() == "902"));
}

TEST_CASE("bulk filling: every column that the catalogue offers can be shown and written") {
  Filling office(R"(
    delete from POPLATKY;
    insert into POPLATKY (ID, PIDENT, TYP) values (7, 901, 'SDE');
    insert into POPLATKY (ID, PIDENT, TYP) values (8, 901, 'XNOSTRI');
    insert into POPREZKUM (ID, POPID) values (9, 7))");
  std::vector<FilledApplication> recomputed;
  // The real sharing and recomputing is replaced by a list, so the test can count the applications
  // handed over. The hook is global and is reset before the final checks.
  FillingOfApplications.ShareAndRecompute = [&](const FilledApplication& change, auto&) {
    recomputed.push_back(change);
  };
  for (const auto& [agenda, kind] :
       { std::pair(tbSTUD, FillKind::Agenda), std::pair(tbSTUD, FillKind::Fees),
         std::pair(tbSTUD, FillKind::ReviewRequests), std::pair(tbNUCHA, FillKind::Agenda) }) {
    const QScopedValueRollback listed(CurrentAgendaTable, agenda);
    std::vector<FillItem> items;
    // The catalogue is read as it is: 'T' in HUSED makes a column editable, any other value only
    // shows it.
    for (Dataset& row : Rows("select * from FF where TYP = 'P' and VSELE = :T and HUSED is not null and SQL <> '-'",
                             { { "T", TableNames[TemplateTable(kind)] } })) {
      items.push_back(FillItemOf(row));
      items.back().Editable = row["HUSED"].Text() == "T";
    }
    FilledRecords records(kind, items);
    records.Load();
    REQUIRE((kind == FillKind::Agenda ? !records.Table.Empty() : records.Table.Count() == 1));
    for (const FillItem& item : records.Items) {
      Field& cell = records.Table[item.Column];
      if (!item.Editable) continue;
      cell.Set(cell.Type == DataType::Date ? QVariant(QDate(2026, 1, 1)) : QVariant("1"));
      // Only the agenda of studies is stored column by column, so that one refused value does not
      // hide the result of the others. For the other kinds the values gather in one row, which is
      // stored after the loop.
      if (kind != FillKind::Agenda || agenda != tbSTUD) continue;
      CAPTURE(item.Column);
      try {
        StoreFilledRow(records);
        records.Table.Post();
      } catch (const DbError& error) {
        FAIL(error.Text);
      } catch (const Error&) {  // such a study could not be saved
        records.Table.Cancel();
      }
    }
    CHECK_NOTHROW(StoreFilledRow(records));
    ShareFilledApplications(records);
    records.Table.Cancel();
  }
  FillingOfApplications = {};
  CHECK(recomputed.size() == 1);
  // Two fees were inserted but only one was listed, so the second must have neither the note nor
  // the name of the user.
  CHECK(office.House.Rows("select POZNAMKA, DKDO from POPLATKY order by ID") == QStringList{ "1|REFERENT", "|" });
  CHECK(office.House.Value("select DOPKOMISE || KDO from POPREZKUM where ID = 9") == "1REFERENT");
}

// The program may end, or a statement fail, before what follows from the result is computed.
TEST_CASE("bulk filling: an application waits for its recount from the moment when its result is stored") {
  Filling office;
  const QScopedValueRollback listed(CurrentAgendaTable, tbNUCHA);
  FilledRecords records(FillKind::Agenda, Editable("UVPR USIGN", "NUCHA"));
  records.Load();
  const auto waiting = [&] { return office.House.Value("select count(*) from PRIHLASKA where UVPRPREPOCITAT = 'A'"); };
  const int before = waiting().toInt();
  records.Table["USIGN"].Set("X");
  StoreFilledRow(records);
  // USIGN has no influence on the result, so storing it must not ask for a recount.
  CHECK(waiting().toInt() == before);
  records.Table["UVPR"].Set("71");
  StoreFilledRow(records);
  // ShareFilledApplications has not been called, so the request must have been written by
  // StoreFilledRow itself.
  CHECK(waiting().toInt() == before + 1);
  records.Table.Cancel();
}

TEST_CASE("bulk filling: the state and the due date of a fee keep to its payments and its instalments") {
  // Three unlike fees of 400: the first has one unpaid instalment, the second is fully paid, and
  // the third is split into two unpaid instalments of 200. This is why the same column is accepted
  // for one and refused for another.
  Filling office(R"(
    delete from POPLATKY; delete from POPSPLATKY; delete from KVIRREAL where KVIR_ID = 15010;
    insert into KVIRREAL (KVIR_ID, KROK, STAV) values (15010, 1, 'A');
    insert into POPLATKY (ID, PIDENT, TYP, STAV, SP1STAV, CASTKA, ACASTKA, SP1CASTKA, ASPLATNOST)
      select ID, 901, 'XKOPIE', 'S', 'S', 400, 400, 400, date '2026-11-30'
        from (select 1 ID from DUAL union all select 2 from DUAL union all select 3 from DUAL);
    insert into POPSPLATKY (IDPOP, CASTKA, UHRAZENO, STAV, DUHRAZENO, DSPLATNOSTI)
      select 1, 400, 0, 'S', null, date '2026-11-30' from DUAL
      union all select 2, 400, 400, 'F', date '2026-11-20', date '2026-11-30' from DUAL
      union all select 3, 200, 0, 'S', null, date '2026-11-30' from DUAL
      union all select 3, 200, 0, 'S', null, date '2026-12-30' from DUAL)");
  FeatureFlags.prepend("15010-1=A");
  // The cases share one database and run in this order. Only the last two are stored, and the
  // final check reads their effect: fee 1 falls due on 1 May, fee 3 is cancelled. Cancelling for
  // all is refused for fee 2, on which 400 is paid, but accepted for fee 3.
  const struct {
    int Fee;
    const char *Column, *Value, *Fault;
    bool ForAll = false;
  } cases[] = {
    { 1, "STAV", "F", "Stav - poplatek není celý uhrazen" },
    { 1, "STAV", "", "Vyplňte položku: Stav" },
    { 2, "STAV", "X", "Stav - na poplatek je uhrazeno 400. Má-li se přesto zrušit, zadejte to jen u něj", true },
    { 1, "STAV", "O", "Stav - poplatek se odstraňuje tlačítkem \"Odstranit\"" },
    { 1, "STAV", "K", "Stav - konsolidaci poplatku lze změnit jen v jeho detailu" },
    { 2, "STAV", "S", "Stav - poplatek je celý uhrazen" },
    { 3, "ASPLATNOST", "1.5.2027", "Splatnost - poplatek má splátkový kalendář, změňte splatnost jeho splátek" },
    { 1, "ASPLATNOST", "1.5.2027", "" },
    { 3, "STAV", "X", "", true }
  };
  for (const auto& each : cases) {
    CAPTURE(each.Fee);
    CAPTURE(QString(each.Value));
    FilledRecords records(FillKind::Fees, Editable("STAV ASPLATNOST", "POPLATKY"));
    records.Load();
    REQUIRE(records.Table.Locate({ "ID" }, { QString::number(each.Fee) }));
    records.Table[each.Column].Set(each.Value);
    // Makes the checks treat the change as one made for all rows, and is taken back at the end of
    // each case.
    const QScopedValueRollback common(CommonValueRunning, each.ForAll);
    QString fault;
    try {
      CheckFilledRow(records);
      StoreFilledRow(records);
    } catch (const Error& error) {
      fault = error.Text;
    }
    records.Table.Cancel();
    CHECK(fault == each.Fault);
  }
  CHECK(office.House
            .Rows("select STAV, nvl2(NEPLATNA, 'since', ''), to_char(MINDSPLATNOSTI_NEUHRSPLAT, 'DD.MM.') from"
                  " POPLATKY order by ID")
            .join(' ') == "S||01.05. F|| X|since|30.11.");
}

TEST_CASE("bulk filling: the decision on a fee is not in legal force when the request to review it came in time") {
  Filling office(R"(
    delete from POPLATKY; delete from POPREZKUM; delete from DORUCOVANI;
    insert into POPLATKY (ID, PIDENT, TYP, STAV, CASTKA, ACASTKA) values (1, 901, 'XSAMO', 'S', 400, 400);
    insert into POPREZKUM (ID, POPID, DPODATELNA) values (5, 1, date '2026-12-15');
    insert into DORUCOVANI (ID, SIDENT, TYPSOUBORU, POPLATEKID, DATUMODESLANI, DATUMDORUCENI, DATUMPRAVNIMOCI, PRAVNIMOC, STORNO)
    values (7, 901, 'ROZP', 1, date '2026-11-10', date '2026-11-15', date '2026-12-01', 'A', 'N'))");
  // The decision was delivered on 15 November and comes into force on 1 December. A request
  // received on 10 December is too late and leaves it in force; one received on 20 November takes
  // the force away.
  for (const auto& [received, inForce] : { std::pair("10.12.2026", "A"), { "20.11.2026", "N" } }) {
    FilledRecords records(FillKind::ReviewRequests, Editable("DPODATELNA", "POPREZKUM"));
    records.Load();
    REQUIRE(records.Table.Count() == 1);
    records.Table["DPODATELNA"].Set(received);
    CheckFilledRow(records);
    StoreFilledRow(records);
    CHECK(office.House.Value("select PRAVNIMOC from DORUCOVANI where ID = 7") == inForce);
  }
}

TEST_CASE(
    "common value: confirmed, taken back, stopped at a change of the sort; who is refused is left out and named") {
  // Referents lists the studies by SIDENT. With University set, the values remain after BZmiz;
  // elsewhere they remain only after BCommit, and BZmiz takes them back. Stopping at a change of
  // "Příjmení" fills only Adam, study 902, because the next row has another surname. A study
  // without SFINANCE is refused and keeps REFP, while the rest are filled.
  const struct {
    bool University;
    const char *Stop, *Rows, *End, *Referents;
  } cases[] = {
    { true, "Ne", "", "BZmiz", "REFH REFH REFH" },
    { false, "Ne", "", "BCommit", "REFH REFH REFH" },
    { false, "Ne", "", "BZmiz", "REFP REFP REFP" },
    { false, "Příjmení", "", "BCommit", "REFP REFH REFP" },
    { true, "Ne", "update STUDIUM set SFINANCE = null where SIDENT = 903", "BZmiz", "REFH REFH REFP" },
    { false, "Ne", "update STUDIUM set SFINANCE = null where SIDENT = 901", "BCommit", "REFP REFH REFH" },
  };
  for (const auto& one : cases) {
    CAPTURE(&one - cases);
    Filling office(one.Rows);
    if (!one.University) SettingsForTests().UniversityInstallation = "other";
    office.Windows["FHroDtto"] = [&](Window dialog) {
      ProcessMessages();
      Type("refh");
      auto& stop = dialog.Get<TRadioGroup>("RGzmena");
      // The item is found by its text, so the test does not depend on the order of the choices.
      stop.SetItemIndex(int(stop.Items().indexOf(one.Stop)));
      dialog.Click("BPracuj");
      // The dialog may stay open for long before it is confirmed, so it must not hold a
      // transaction while it waits.
      CHECK_FALSE(MainSession().InTransaction());
      dialog.Click(one.End);
    };
    office.Fill(Editable("SREF SFINANCE"), [&](FillGrid& grid) {
      grid.GoTo("SREF");
      grid.Shown.Click("Tdtto");
      CHECK_FALSE(grid.Rows.Editing());
      for (grid.Rows.First(); !grid.Rows.Eof(); grid.Rows.Next())  // the grid shows what is stored
        CHECK(office.House.Value("select SREF from STUDIUM where SIDENT = " + grid.Rows["SIDENT"].Text()) ==
              grid.Rows["SREF"].Text());
    });
    CHECK(office.Stored("SREF") == one.Referents);
    // Each study that ended with REFH must have one history entry, and values that were taken back
    // must have left none.
    CHECK(office.History().count("ZR") == QString(one.Referents).count("REFH"));
    const std::string said = office.Main.Said.Take();
    // Statements are given just in the cases with a refusal, and the refused study belongs to
    // Černá in both, so her name must be said exactly then.
    CHECK((said.find("Černá Eva") != std::string::npos) == bool(*one.Rows));
    CHECK((said.find("která se přepíše: 3") != std::string::npos) == one.University);
  }
}

TEST_CASE("common value: the question tells that some have another one than the rest, as a prolonged stay") {
  // The first update gives all three studies the end 31.01.2027 and the second moves that of 902
  // to 30.06.2027. The question must therefore split its total of 3 into 2 and 1.
  Filling office(
      "; update STUDIUM set SFINANCE = '11', SDSTAV = date '2026-09-14', SDOSTAV = date '2027-01-31';"
      "update STUDIUM set SDOSTAV = date '2027-06-30' where SIDENT = 902",
      { "Ne" });
  office.Windows["FHroDtto"] = [](Window dialog) {
    ProcessMessages();
    Type("12.2.2027");
    dialog.Click("BPracuj");
    dialog.Click("BZmiz");
  };
  office.Fill(Editable("SDOSTAV"), [](FillGrid& grid) {
    grid.GoTo("SDOSTAV");
    grid.Shown.Click("Tdtto");
  });
  const std::string said = office.Main.Said.Take();
  CHECK_MESSAGE(said.find("která se přepíše: 3 (31.01.2027: 2, 30.06.2027: 1)") != std::string::npos, said);
}

TEST_CASE("common value: the question names the year of a day that was typed without it") {
  Filling office({}, { "Ne" });
  office.Windows["FHroDtto"] = [](Window dialog) {
    ProcessMessages();
    Type("28.12.");
    dialog.Click("BPracuj");
    dialog.Click("BZmiz");
  };
  office.Fill(Editable("SDZAPIS"), [](FillGrid& grid) {
    grid.GoTo("SDZAPIS");
    grid.Shown.Click("Tdtto");
  });
  // The year is taken from Clock, so the expectation follows the time that the program works with.
  CHECK(QString::fromStdString(office.Main.Said.Take()).contains("28.12." + Clock().toString("yyyy")));
}

TEST_CASE("bulk filling: a day of another year than was meant is asked about, and the row stays in edit") {
  const struct {
    const char *Column, *Typed, *Asked;
  } cases[] = { { "SDZAPIS", "18.12.2027", "zadali jste budoucí datum 18.12.2027" },
                { "SDOISP", "15.02.2026", "datum 15.02.2026 už dávno uplynulo" },
                { "SDNZAPIS", "25.06.2026", "" },
                { "SDZAPIS", "15.02.2026", "" } };
  for (const auto& [column, typed, asked] : cases) {
    CAPTURE(column);
    Filling office({}, { "Ne" });
    office.Fill(Editable(column), [&](FillGrid& grid) {
      grid.Enter(column, typed);
      Press("Down");
      // An empty text is contained in any message, so for the cases without a question the real
      // check is the next one: the row must have left the edit.
      CHECK(office.Main.Said.Take().c_str() == doctest::Contains(asked));
      CHECK(grid.Rows.Editing() == (*asked != 0));
      // Without this, closing the grid would try to store the doubtful day again.
      grid.Rows.Cancel();
    });
  }
}

TEST_CASE("common value: a code that has ended is asked about, as in the single record") {
  Filling office("; update REFERENT set DDO = date '2026-01-31' where KOD = 'REFH'", { "Ne" });
  office.Windows["FHroDtto"] = [](Window dialog) {
    ProcessMessages();
    Type("refh");
    dialog.Click("BPracuj");
    dialog.Click("BZmiz");
  };
  const QString before = office.Stored("SREF");
  office.Fill(Editable("SREF"), [](FillGrid& grid) {
    grid.GoTo("SREF");
    grid.Shown.Click("Tdtto");
  });
  CHECK(office.Main.Said.Take().starts_with("Vyplnili jste expirovanou položku číselníku"));
  // The answer "Ne" must leave all three studies as they were, not only the current one.
  CHECK(office.Stored("SREF") == before);
}

TEST_CASE("common value: the return of appeals to the faculty is asked about, and stored in capitals") {
  Filling office;
  // A plain table in memory is enough here, since SetCommonValue takes its rows and its column as
  // arguments.
  MemoryTable appeals;
  appeals.AddField("UPVRACENONAFAK", DataType::Text, 1);
  for (const char* returned : { "N", "A", "" }) appeals.Append({ returned });
  int posted = 0;
  appeals.BeforePost = [&] { posted += appeals["UPVRACENONAFAK"].Text() == "A"; };
  office.Windows["FHroDtto"] = [](Window dialog) {
    dialog.Click("BPracuj");
    dialog.Click("BZmiz");
  };
  SetCommonValue({ .Rows = appeals, .Column = "UPVRACENONAFAK", .Preset = "a" });
  CHECK(office.Main.Said.Take().starts_with("Vráceno na fakultu - jedná se o nevratnou akci."));
  // The preset is a small "a", but only posts with a capital "A" are counted. Two of the three
  // rows are posted; the one that already has "A" is skipped.
  CHECK(posted == 2);
}

TEST_CASE("templates of bulk filling: who sees which, and the definitions of older versions") {
  Filling office(R"(
    insert into VYPLN values (1, 'STUD', '01-Starý', chr(10) || rpad('E Skupina', 32) || '17' || chr(10) || rpad('E', 32) || '2');
    insert into VYPLN values (2, 'STUD', '01-Prázdný', chr(10) || rpad('E Nic', 32) || '99999');
    insert into VYPLN values (3, 'STUD', '02-Cizí', chr(10) || rpad('E Skupina', 32) || '17'))");
  // The second round checks that a repeated conversion adds nothing. The template whose only
  // number, 99999, is not in the catalogue is not taken over at all.
  for (int round = 0; round < 2; ++round) ConvertLegacyDefinitions();
  CHECK(office.House.Rows(
            "select s.NAZEV, CISLO, JENCIST, KDO from EDITSABLONY s join EDITSABPOLOZKY p on p.EDITID = s.EDITID"
            " order by 1, PORADI") ==
        QStringList{ "01-Starý|17||AUTOMAT", "01-Starý|2|T|AUTOMAT", "02-Cizí|17||AUTOMAT" });
  InsertTemplate(tbSTUD, { .ParentId = 2, .Name = "vlastní" }, false, {});
  InsertTemplate(tbPOPLATKY, { .ParentId = 1, .Name = "01-Poplatky" }, true, {});
  const int colleagues = InsertTemplate(tbSTUD, { .ParentId = 2, .Name = "01-kolegova" }, false, {});
  // Handing the template to another person must hide it from the list, although it has the right
  // table and prefix. The template for fees is left out because it belongs to another table.
  office.House.Run("update EDITSABLONY set FOIDENT = 77 where EDITID = " + QString::number(colleagues));
  office.Windows["FHromSablony"] = [](Window templates) {
    auto& tree = templates.Get<TTreeView>("tvPredpisy");
    const auto listed = [&] {
      QStringList names;
      for (TreeNode* node = tree.First(); node; node = node->Next()) names << node->Text();
      return names.join(' ');
    };
    // With the prefix box ticked, only public templates that begin with 01- are listed, while the
    // user's own appear without it. Clearing the box brings in 02-Cizí.
    CHECK(listed() == "VEŘEJNÉ 01-Starý MOJE vlastní");
    CHECK_FALSE(templates.Get<TButton>("bVymazani").Enabled());
    Press("Down");
    Press("Delete");
    templates.Get<TCheckBox>("cbPrefix").SetChecked(false);
    CHECK(listed() == "VEŘEJNÉ 02-Cizí MOJE vlastní");
    templates.Click("BZmiz");
  };
  ShowBulkFillTemplates();
  // Deleting 01-Starý must take its two items with it; the one left belongs to 02-Cizí.
  CHECK(office.House.Value("select count(*) from EDITSABPOLOZKY") == "1");

  const int shared = InsertTemplate(tbSTUD, { .ParentId = 1, .Name = "02-Společná" }, true, { { "17", "Skupina" } });
  const TemplateItems morning = LoadTemplateItems(shared), colleague{ { "17", "Skupina" }, { "2", "Jméno", true } };
  CHECK(SaveTemplateItems(shared, tbSTUD, morning, colleague));
  // The items loaded in the morning serve as the expected state. After the colleague's save they
  // no longer match, so this save returns false and leaves the colleague's items in place.
  CHECK_FALSE(SaveTemplateItems(shared, tbSTUD, morning, { { "2", "Jméno" } }));
  CHECK(LoadTemplateItems(shared) == colleague);
}

TEST_CASE("bookmarks: their window and the jump window share them") {
  Filling office;
  office.Main->MPridatZalozku.Click();
  // Moving away from 902 first makes the return by Enter visible.
  office.Main->Bnext.Click();
  office.Main->MZalozky.Click();
  ProcessMessages();
  Press("Enter");
  CHECK(office.Main->CurrentKey() == "902");
  Press("Esc");
  CHECK_FALSE(FindForm("FZalozky")->Visible());
}
