/*
 * Drives the quick selection dialog by keys and controls over a window with a list of studies,
 * then checks which keys the list holds and what the caption says. ListWindow hands its query,
 * columns and label to ShowQuickSelection; confirming the dialog fills the query, and Keys reads
 * it back. The dialog is the global FiltryNoveRVyber and the condition in force the global
 * QuickSelectionWhere, so steps within a test build on what earlier ones left there. The tests set
 * up a TestHouse and load the filters before they make a window.
 */
#include "domain/filters/quick_selection.h"

#include <doctest/doctest.h>

#include "common/feature_switches.h"
#include "common/sql/sql_dialect.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/filters/filter_loading.h"
#include "domain/filters/filter_saving.h"
#include "domain/filters/filter_slots.h"
#include "failing_statement.h"
#include "shell/organisation_settings.h"
#include "shown_messages.h"
#include "user_hand.h"

namespace {
struct ListWindow : TForm {  // as a main window with its list of studies
  UI(TLabel, LFiltr)
  UI(TEdit, Other)
  Query Studies;
  const QStringList Columns{ " SIDENT", ",SPRIJMENI" };
  ListWindow() : TForm("FList", "") {
    delete std::exchange(FiltryNoveRVyber, nullptr);  // it may offer the fields of another program
    Body({ LFiltr, Other });
    Show();
  }
  // The dialog was given pointers to this window's query, columns and label, so it goes before
  // they do: the body of a destructor runs before the members are destroyed.
  ~ListWindow() override {
    delete FiltryNoveRVyber;
    FiltryNoveRVyber = nullptr;
  }
  void QuickSelection(const QString& mode = "STUD") {
    ShowQuickSelection(
        { .Mode = mode, .ListQuery = &Studies, .Columns = &Columns, .Host = this, .CaptionLabel = &LFiltr });
  }
  // Returns the keys in the order of the rows, without sorting. A query that is not open gives
  // closed, so a refused selection can be told from one that found nobody, which gives an empty
  // string.
  std::string Keys() {
    if (!Studies.Active()) return "closed";
    QStringList keys;
    for (Studies.First(); !Studies.Eof(); Studies.Next()) keys << Studies["SIDENT"].Text();
    return keys.join(' ').toStdString();
  }
};

void Press(std::initializer_list<const char*> keys) {
  for (const char* key : keys) Press(QString(key));
}
}  // namespace

TEST_CASE("quick selection: a value of a field by the keyboard, within the role's rights and sorted as the table") {
  TestHouse house;
  LoadCurrentFilters();
  CurrentSortHolder.SetValue(tbSTUD, FieldSort("1", tbSTUD));
  RefreshAllFilterStates();
  ShownMessages said;
  // Without a way, MODELOVA finds the same rows as modelová, so neither case nor accents count for
  // a surname; with diacritics ticked, modelova finds none. For SOBOR case does count: inf finds
  // nothing, INF five studies. The birth number loses its blank and slash on the way to the
  // caption. The value with quotes, % and ~ must end in an empty list, not in an error.
  const struct {
    const char* Way;  // from the value on
    const char *Typed, *Keys, *Caption;
  } cases[] = {
    { "", "vzorn", "1", "Příjmení:~vzorn%" },
    { "", "MODELOVA", "4 6", "Příjmení:~MODELOVA%" },
    { "diacritics", "modelova", "", "Příjmení:~modelova%" },
    { "diacritics", "modelová", "4 6", "Příjmení:~modelová%" },
    { "studying", "model", "4", "Příjmení:~model% Jen studující" },
    { "first name", "model", "4 6", "Příjmení:~model%;Jméno:~di%" },
    { "", "O'@%\"~", "", "Příjmení:~O'@%\"~%" },
    { "SIDENT", "*4*", "4", "ID studia:4" },
    { "SRODC", " 050314/91", "1", "Rodné číslo:05031491%" },
    { "SOBOR", "inf", "", "Obor:%inf" },
    { "SOBOR", "INF", "1 2 4 5 6", "Obor:%INF" },
  };
  for (const auto& each : cases) {
    CAPTURE(each.Typed);
    ListWindow window;
    window.QuickSelection();
    const QString way = each.Way;
    if (way.startsWith('S')) FiltryNoveRVyber->ChooseItem(way);
    Type(each.Typed);
    if (way == "first name") {
      Press({ "Tab" });
      Type("di");
    }
    if (way == "studying") FiltryNoveRVyber->chbStudujici.SetChecked(true);
    if (way == "diacritics") FiltryNoveRVyber->chbDiakritika.SetChecked(true);
    Press({ "Enter" });
    CHECK(said.Take() == "");
    CHECK(window.Keys() == each.Keys);
    CHECK(window.LFiltr.Caption() == QString(each.Caption));
    CHECK(window.LFiltr.Ink() == clRed);
    CHECK(window.Tag == 9999);
    CHECK(ActiveForm() == &window);
  }
}

TEST_CASE("quick selection: it can be sorted, given up, or made the main filter; a failure leaves the list as it was") {
  TestHouse house;
  LoadCurrentFilters();
  ShownMessages said;
  ListWindow window;
  window.QuickSelection();
  Type("model");
  Press({ "Enter" });
  RVObnovGrid("SIDENT desc");
  CHECK(window.Keys() == "6 4");
  // The failed sort is reported, but the rows of the sort before must still be there: 6 4, neither
  // closed nor empty.
  RVObnovGrid("NONSENSE");
  CHECK(said.Take().find("ORA-00904") != std::string::npos);
  CHECK(window.Keys() == "6 4");
  FilterTable = tbPOVINN;  // the filter of another list is changed meanwhile
  RefreshFilterState();
  CHECK(house.Value("select count(*) from STUD where " + PrepareSql(QuickSelectionWhere)) == "2");
  DataGrid report("GReport", &window);
  CurrentFilters[tbSTUD].AktualniTextFiltr = "Ročník:1";
  ExplainEmptyList(report, { tbSTUD });
  CHECK(report.Text() == "Nic neodpovídá filtru: rychlý výběr");  // it holds in the place of the filter

  window.QuickSelection();
  CHECK(FiltryNoveRVyber->edPolozkaShoda.Text() == "model");
  FiltryNoveRVyber->bZrusVyber.Click();
  CHECK(window.Tag == 8888);
  CHECK(QuickSelectionWhere == "");
  // Were the sort carried out, the keys would read 4 6. They stay 6 4, so without a selection in
  // force the call leaves the list alone.
  RVObnovGrid("SIDENT");
  CHECK(window.Keys() == "6 4");  // nothing is in force

  window.QuickSelection();
  // The surname field still holds model from the first use, so just the first name and the box are
  // set and the new main filter has three parts.
  FiltryNoveRVyber->edJmeno.SetText("dita");
  FiltryNoveRVyber->chbStudujici.SetChecked(true);
  FiltryNoveRVyber->bNastavHlavni.Click();
  CHECK(window.Tag == 8888);
  CHECK(CurrentFilters[tbSTUD].AktualniTextFiltr == "Příjmení:~model%;Jméno:~dita%;Stav studia:studující");
  SaveCurrentFilters();
  LoadCurrentFilters();  // another day
  Query list;
  list.SetSql("select SIDENT from STUD");
  AddFilterToQuery(list, tbSTUD);
  list.Open();
  CHECK(list.Count() == 1);
}

TEST_CASE("quick selection: a first name goes with its surname, until somebody is found") {
  TestHouse house;
  LoadCurrentFilters();
  ListWindow window;
  const struct {
    const char *Surname, *FirstName, *Caption;
  } typed[] = {
    { "modelx", "di", "Příjmení:~modelx%;Jméno:~di%" },
    { "model", "", "Příjmení:~model%;Jméno:~di%" },  // what was mistyped
    { "vzorn", "", "Příjmení:~vzorn%" },             // the next person
  };
  for (const auto& [surname, firstName, caption] : typed) {
    window.QuickSelection();
    FiltryNoveRVyber->edPolozkaShoda.SetText(surname);
    // An empty FirstName leaves the field as the dialog has it. The di survives the mistyped
    // modelx, which found nobody, and is still used for model; that finds somebody, so vzorn
    // starts without it.
    if (*firstName) FiltryNoveRVyber->edJmeno.SetText(firstName);
    FiltryNoveRVyber->BtnOK.Click();
    CHECK(window.LFiltr.Caption() == QString(caption));
  }
}

TEST_CASE("quick selection: keys from a list") {
  TestHouse house;
  LoadCurrentFilters();
  ShownMessages said;
  ListWindow window;
  QStringList thousand;
  // A thousand digits and 999 commas make 1999 characters, just within the limit of 2000; the case
  // that adds ,1 has 2001 and is refused. The keys run from 1 to 9 over and over, and a repeated
  // key lists its study once.
  for (int key = 0; key < 1000; ++key) thousand << QString::number(key % 9 + 1);
  const struct {
    QString Typed;
    const char *Keys, *Said;
  } cases[] = {
    { " 1,2 , 3,4", "1 2 4", "Ve výběru budou chybět ID, která nemá nikdo z vašich záznamů: 3" },  // another faculty's
    { thousand.join(','), "1 2 4 5 6", "Ve výběru budou chybět ID, která nemá nikdo z vašich záznamů: 3, 7, 8, 9" },
    { "1\r\n2\r\n4\r\n", "1 2 4", "" },
    { thousand.join(',') + ",1", "", "Seznam ID může mít nejvýše 2000 znaků. Zadaný seznam má 2001 znaků." },
    { " ", "", "Zadejte alespoň jedno ID. Více ID oddělte čárkami." },
    { "12,,13", "", "ID na pozici 2 je prázdné. Zkontrolujte oddělení čárkami." },
    { "12,1234567890", "", "ID na pozici 2 není platné číslo." },
    { "1) or (1=1", "", "ID na pozici 1 není platné číslo." },
  };
  for (const auto& each : cases) {
    CAPTURE(each.Typed.left(20));
    // Rows of the case before would hide a refusal, so the query is closed and must stay so when
    // no keys are expected.
    window.Studies.Close();
    window.QuickSelection();
    FiltryNoveRVyber->pcRV.SetActivePage(FiltryNoveRVyber->tsIdenty);
    FiltryNoveRVyber->edIdent.SetText(each.Typed);
    FiltryNoveRVyber->BtnOK.Click();
    CHECK(said.Take() == each.Said);
    CHECK(window.Keys() == (*each.Keys ? each.Keys : "closed"));
    if (!*each.Keys) FiltryNoveRVyber->Close();
    window.QuickSelection();
    CHECK(FiltryNoveRVyber->edPolozkaShoda.Focused());  // a name comes next
    FiltryNoveRVyber->Close();
  }
}

TEST_CASE("quick selection: a picker has a list of its own, and afterwards all is as it was") {
  TestHouse house;
  LoadCurrentFilters();
  ListWindow window, picker;
  window.QuickSelection();
  Type("model");
  Press({ "Enter" });
  PickerYear = "2027";
  // The picker's dialog is modal, so ShowQuickSelection returns once it is closed. The keys
  // therefore have to come from this hook, which runs in the meantime; the old hook is put back
  // afterwards.
  const auto before = std::exchange(AtModal, [](TForm&) {
    ProcessMessages();
    Press({ "Enter" });  // nothing was typed: it stays open
    CHECK(FiltryNoveRVyber->Visible());
    CHECK_FALSE(FiltryNoveRVyber->bNastavHlavni.Visible());
    Type("%");
    FiltryNoveRVyber->rbObsahuje.SetChecked(true);
    Press({ "Enter" });
  });
  ShownMessages said;
  ShowQuickSelection({ .Table = tbNUCHA,
                       .Mode = "PARA",
                       .ListQuery = &picker.Studies,
                       .Host = &picker,
                       .CaptionLabel = &picker.LFiltr });
  AtModal = before;
  CHECK(said.Take() == "Hodnota položky není vyplněná.");
  CHECK(picker.Studies.Active());
  CHECK(picker.LFiltr.Caption().contains("Ak.r.: 2027; Příjmení:~%%%"));
  CHECK(FiltryNoveRVyber->edPolozkaShoda.Text() == "model");
  // The refresh must reach window and its selection again, not the picker's list.
  RVObnovGrid("SIDENT");
  CHECK(window.Keys() == "4 6");
}

TEST_CASE("quick selection: each user ticks the fields that he wants; a failure takes none away") {
  TestHouse house;
  LoadCurrentFilters();
  ShownMessages said;
  const auto chosen = [&] {
    return house.Rows("select CISLO, PREDVOLENE from RYCHLYVYBER where FOIDENT = 2 order by to_number(CISLO)");
  };
  ListWindow window;
  window.QuickSelection();
  CHECK(chosen() == QStringList{ "1|", "2|T", "3|", "5|", "8|" });

  TFiltryNoveRVyber& quick = *FiltryNoveRVyber;
  quick.pcRV.SelectNext(false);  // "Nastavení"
  quick.tvVyber.SetFocus();
  Press({ "Home", "Down", "Space", "Down", "Down", "Enter" });
  CHECK(chosen() == QStringList{ "3|T", "5|", "8|" });
  quick.pcRV.SelectNext(true);
  CHECK(quick.rgPolozky.Items() == QStringList{ "rodné číslo", "osobní číslo", "obor" });
  quick.ChooseItem("SPRIJMENI");  // other windows select by fields that he has taken away
  CHECK(quick.rgPolozky.SelectedItem() == "příjmení");

  const QStringList before = chosen();
  // The statement that fails moves on with n, so the opening is broken off at one point after
  // another. The failure ends with each turn, so chosen then reads undisturbed.
  for (int n = 1; n < 10; ++n) {
    quick.Close();
    const FailingStatement failing(house, n);
    window.QuickSelection();
  }
  CHECK(chosen() == before);
}

TEST_CASE("quick selection: findings of the control agent, at its faculties") {
  TestHouse house(
      "insert into KOA_SPUSTENI (ID, DID, STAV) values (6, 1, 'N'), (7, 1, 'P');"  // only the last run is valid
      "insert into KOA_ZAZNAMY (ID, SPID, STAV, IDENTIFIKATOR, REKLAMACE)"
      " values (1, 7, 'P', 2, 'A'), (2, 7, 'P', 4, 'N'), (3, 7, 'V', 5, 'N'), (4, 6, 'P', 6, 'N')");
  // The settings are shared beyond this test, so the old faculties are copied before the change
  // and put back on leaving, by an exception too.
  const auto restore =
      qScopeGuard([codes = Settings().ControlAgentFaculties] { SettingsForTests().ControlAgentFaculties = codes; });
  LoadCodeListMetadata("TSTUDENT");
  LoadCurrentFilters();
  LoadControlAgentItems();
  FeatureFlags << "12514-0=A";
  ListWindow window;
  window.QuickSelection();
  TFiltryNoveRVyber& quick = *FiltryNoveRVyber;
  CHECK_FALSE(quick.tsKoan.TabVisible());
  quick.Close();
  SettingsForTests().ControlAgentFaculties = { "*90010*" };
  window.QuickSelection();
  quick.pcRV.SetActivePage(quick.tsKoan);
  quick.EKodKoan.SetText("1");
  CHECK(quick.ENazevKOAN.Text() == "chybějící údaje");
  // Run 7 has studies 2 and 4 in state 'P'; study 5 drops out for its state 'V' and study 6 for
  // belonging to run 6. The first choice gives both, the second the one with REKLAMACE 'A', the
  // third the one with 'N'.
  const char* const keys[] = { "2 4", "2", "4" };
  for (int which = 0; which < 3; ++which) {
    quick.rgKoAn.SetItemIndex(which);
    quick.BtnOK.Click();
    CHECK(window.Keys() == keys[which]);
  }
}
