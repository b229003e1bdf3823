/*
 * Takes conditions through the filter dialog from pending to in force and into the stored history,
 * and separately checks how a single typed value is normalised or refused. The dialog steps run
 * inside the AtModal hook, because OpenFilterDialog returns only after the window has closed.
 * ChooseState supplies the conditions, so no editor window is needed.
 */
#include "domain/filters/filter_dialog.h"

#include <doctest/doctest.h>

#include "common/feature_switches.h"
#include "domain/filters/filter_loading.h"
#include "domain/filters/filter_slots.h"
#include "domain/filters/filter_sql_builder.h"
#include "shown_messages.h"
#include "test_house.h"

// The SQL is built from the condition and its item, so the other fields have to be filled first.
// The change is marked last, once the dialog holds the item.
static void ChooseState(const QString& code) {
  Query ff;
  ff.SetSql("SELECT * FROM FF WHERE VSELE = 'STUD' AND TYP = 'P' AND CISLO = '21'");
  ff.Open();
  TPolozka_Row item = FilterItemFromFF(ff);
  TPodm_Row condition{ .Promenna = item.SQLDotaz, .PodminkaText = code, .Hodnota1 = code, .Typ = ckCode };
  condition.SQL = BuildConditionSql(condition, item);
  item.podminky = { condition };
  item.aktivni = true;
  PutDialogItem(item);
  MarkFilterChanged();
}

TEST_CASE("filter dialog: changes are put in force, taken back or asked about; the window does not close with them") {
  TestHouse house;
  FeatureFlags << "19390-0=A";
  LoadCurrentFilters();
  ShownMessages said({ "Ne" });
  const auto beforeModal = std::exchange(AtModal, [&](TForm&) {
    TFiltryNove& dialog = *FiltryNove;
    ChooseState("S");
    CHECK_FALSE(dialog.Close());
    dialog.bPocetUziv.Click();
    CHECK(dialog.lPocet.Caption() == house.Value("SELECT COUNT(*) FROM STUD WHERE SSTAV = 'S' AND SFAK = '90010'"));
    dialog.bNastavFiltryTrideni.Click();
    CHECK(CurrentFilters[tbSTUD].AktualniTextFiltr == "Stav studia:S");

    // The message about the empty result leaves the change pending and S in force, so the undo
    // returns to S.
    ChooseState("?");  // none
    dialog.bNastavFiltryTrideni.Click();
    CHECK(said.Take().starts_with("Zvolenému filtru neodpovídá žádný záznam."));
    CHECK(DialogChanged);
    dialog.bVratZpatky.Click();
    CHECK(CurrentFilterHolder.GetFilterCaption(tbSTUD) == "Stav studia:S");

    // The same state set again still counts as a new entry: the first five passes expect 1 to 5
    // rows, the sixth again 5.
    for (int times = 1; times <= 6; ++times) {  // the history keeps the last five
      ChooseState("S");
      dialog.bNastavFiltryTrideni.Click();
      CHECK(house.Value("select count(*) from FILTRY where AKTUALNI = 'X'").toInt() == std::min(times, 5));
    }

    dialog.pcFiltr.SetActivePage(dialog.tsTrideni);
    dialog.rbPracovni.SetChecked(true);
    CHECK(DialogChanged);
    dialog.bVratZpatky.Click();
    CHECK(dialog.rbPreddefinovane.Checked());
    // Closing succeeds now because the undo has left no change pending.
    CHECK(dialog.Close());
  });
  FilterTable = tbSTUD;
  OpenFilterDialog();
  AtModal = beforeModal;
  // A condition put in force is also recorded as used; the condition editor offers its favourites
  // from this table.
  CHECK(house.Value("SELECT MAX(HODNOTA1) FROM FILTRYZADANIHIST") == "S");
}

TEST_CASE("filter dialog: a value is put into the form that its field needs") {
  TestHouse house;
  TForm form("Test", "");
  TEdit edit("Edit1", &form);
  ShownMessages said;
  // Shown is compared for refused input too: 31.2.2024 stays as typed. Accepted input is
  // rewritten, so 24 becomes 2024 for kind R and 1,50 becomes 1.5 for f. Without a kind the column
  // decides: 460 01 loses its blank for SPSC but not for SMESTO.
  const struct {
    const char *Kind, *Typed, *Shown;
    bool Good;
    const char* Column = "";
  } cases[] = {
    { "D", " 1.2.2024 ", "01.02.2024", true },
    { "D", "31.2.2024", "31.2.2024", false },
    { "C", "1.2.2024 8:30", "01.02.2024 08:30:00", true },
    { "C", "1.2.2024", "01.02.2024", true },  // the whole day
    { "I", "12%", "12%", true },
    { "i", "12%", "12%", false },
    { "p", "1,5", "1,5", false },
    { "R", "24", "2024", true },
    { "f", "1,50", "1.5", true },
    { "U", "čj", "ČJ", true },
    { "", "cokoli'", "cokoli'", true },
    { "", " ", "", false },
    { "", "065312/6133", "0653126133", true, "SRODC" },
    { "", "460 01", "46001", true, "SPSC" },
    { "", "SW1A 1AA", "SW1A 1AA", true, "SPSC" },
    { "", "601 123 456", "601123456", true, "UMOBIL" },
    { "", "460 01", "460 01", true, "SMESTO" },
  };
  for (const auto& each : cases) {
    CAPTURE(each.Typed);
    TPolozka_Row item;
    item.DPodTyp = each.Kind;
    item.SQLDotaz = each.Column;
    edit.SetText(each.Typed);
    CHECK(ValidateConditionValue(edit, true, item) == each.Good);
    CHECK(edit.Text() == QString(each.Shown));
    CHECK((said.Take() == "") == each.Good);
  }
}
