/*
 * Drives the code list picker in two ways: the first test runs the statement built for a list and
 * compares the codes it returns, while the others open the real window through PickCode or
 * ShowCodeListPicker. A window is worked by a function left in AtModal, which gets the form once
 * it opens and ends by confirming or leaving it. Within a test the order of the openings matters,
 * because search texts, grid layout and picked codes carry over from one opening to the next.
 */
#include "domain/codelists/code_list_picker.h"

#include <doctest/doctest.h>

#include <QDeadlineTimer>

#include "domain/codelists/code_list_metadata.h"
#include "domain/codelists/picker_statement.h"
#include "domain/codelists/picker_window.h"
#include "shown_messages.h"
#include "test_house.h"
#include "user_hand.h"

// Codes 11, 12 and 21 are the valid towns; 31 has an end date in DDO and 41 the mark 'A' in
// NEPLATNOST, so a plain list leaves both out. XC has no faculty, XOB2 names XOB1 as its MATKA,
// and XOB3 has a programme row without SPLATI.
static const char* const Towns =
    "delete from OBEC;"
    "insert into OBEC (KOD, NAZEV, ANAZEV, PSC) values ('11', 'Horní Lhota', 'Upper', '10000');"
    "insert into OBEC (KOD, NAZEV, PSC) values ('12', 'Dolní Lhota', '20000');"
    "insert into OBEC (KOD, NAZEV, PSC) values ('21', 'Česká Ves', '20000');"
    "insert into OBEC (KOD, NAZEV, DDO) values ('31', 'Zaniklá Lhota', date '2026-12-01');"
    "insert into OBEC (KOD, NAZEV, NEPLATNOST) values ('41', 'Mylná Lhota', 'A');"
    "insert into USTAV (KOD, NAZEV, FAKULTA) values ('XA', 'Ústav A', '90010');"
    "insert into USTAV (KOD, NAZEV, FAKULTA) values ('XB', 'Ústav B', '90020');"
    "insert into USTAV (KOD, NAZEV, FAKULTA) values ('XC', 'Ústav C', null);"
    "insert into OBOR (KOD, NAZEV) values ('XOB1', 'Obor 1');"
    "insert into OBOR (KOD, NAZEV, MATKA) values ('XOB2', 'Obor 2', 'XOB1');"
    "insert into OBOR (KOD, NAZEV) values ('XOB3', 'Obor 3');"
    "insert into FDOPARAM (FID, FAKULTA, DRUH, FST, OBOR, SPLATI) values (901, '90010', 'B', 'D', 'XOB1', 'T');"
    "insert into FDOPARAM (FID, FAKULTA, DRUH, FST, OBOR, SPLATI) values (902, '90010', 'B', 'D', 'XOB2', 'T');"
    "insert into FDOPARAM (FID, FAKULTA, DRUH, FST, OBOR) values (903, '90010', 'N', 'D', 'XOB3')";

static std::string Listed(const PickerList& list) {
  // The searched values travel apart from the text and are bound by name, so the case with "' or
  // '1' = '1" looks for a town of that name and finds none.
  const Where statement = PickerStatement(list);
  Query rows;
  rows.SetSql(statement.Text);
  for (auto value = statement.Values.begin(); value != statement.Values.end(); ++value)
    rows.Params[value.key()].Value = value.value();
  QStringList codes;
  for (rows.Open(); !rows.Eof(); rows.Next()) codes << rows["KOD"].Text();
  return codes.join(' ').toStdString();
}

TEST_CASE("code list picker: which rows it lists, and in which order") {
  TestHouse house(Towns);
  house.Run("insert into NUMKODFAK (NKFNUM, NKFKOD, NKFFAK) values ('OBEC', '21', '90010')");
  // Valid rows come first whatever the sort: with KOD DESC the valid ones run 21 12 11, yet 31 and
  // 41 still close the list. StartCode lets one invalid row in, so 41 appears without 31.
  const struct {
    // Conditions add up: lhota fits 11 and 12, and PSC with 2 leaves 12. The restriction on :A or
    // :B names 11 and 31 but gives 11 alone, so its OR must not reach past the test for validity.
    // In the last case the star parts two conditions: SPLATI drops XOB3 and MATKA drops XOB2.
    PickerList List;
    const char* Codes;
  } cases[] = {
    { { .Table = "OBEC" }, "11 12 21" },
    { { .Table = "OBEC", .ByName = true }, "21 12 11" },
    { { .Table = "OBEC", .AlsoInvalid = true }, "11 12 21 31 41" },
    { { .Table = "OBEC", .AlsoInvalid = true, .Sort = "KOD DESC" }, "21 12 11 31 41" },
    { { .Table = "OBEC", .StartCode = "41" }, "11 12 21 41" },
    { { .Table = "OBEC", .CodeBegins = "1" }, "11 12" },
    { { .Table = "OBEC", .NameHolds = " ceska" }, "21" },
    { { .Table = "OBEC", .NameHolds = "ceska", .Exact = true }, "" },
    { { .Table = "OBEC", .NameHolds = "' or '1' = '1" }, "" },
    { { .Table = "OBEC", .NameHolds = "lhota", .Column = "PSC", .ColumnHolds = "2" }, "12" },
    { { .Table = "OBEC", .Faculty = "90010", .MostUsed = true }, "21" },
    { { .Table = "OBEC", .Restriction = { "KOD = :A or KOD = :B", { { "A", "11" }, { "B", "31" } } } }, "11" },
    { { .Table = "USTAV", .Faculty = "90010", .OfFaculty = true, .CodeBegins = "X" }, "XA XC" },
    { { .Table = "OBOR", .Faculty = "90010", .CodeBegins = "XOB", .OfProgrammes = true }, "XOB1 XOB2 XOB3" },
    { { .Table = "OBOR",
        .Faculty = "90010",
        .CodeBegins = "XOB",
        .Restriction = "SPLATI is not null",
        .OfProgrammes = true },
      "XOB1 XOB2" },
    { { .Table = "OBOR",
        .Faculty = "90010",
        .CodeBegins = "XOB",
        .Restriction = "SPLATI is not null*MATKA is null",
        .OfProgrammes = true },
      "XOB1" },
  };
  for (const auto& one : cases) {
    CAPTURE(one.List.Table);
    CAPTURE(one.List.NameHolds);
    CAPTURE(one.List.CodeBegins);
    CHECK(Listed(one.List) == one.Codes);
  }
}

// Opens the picker and does something in it; what was picked, or "-" for nothing.
static std::string With(const std::function<void(TFNum&)>& hand, CodeChoice choice = {}) {
  if (choice.Table.isEmpty()) choice.Table = "OBEC";
  // The former hook is put back by the guard even when a check throws, so With can run inside
  // another hook. The cast to a reference throws if the window that opened is not a picker.
  const auto before = std::exchange(AtModal, [&](TForm& form) { hand(dynamic_cast<TFNum&>(form)); });
  const auto back = qScopeGuard([&] { AtModal = before; });
  // BNic counts as a choice of nothing: code and name are empty and the result is a single space,
  // which tells it from "-".
  return PickCode(choice) ? (choice.Code + " " + choice.Name).toStdString() : "-";
}

// Handles messages until the filter timer is no longer enabled. After five seconds it gives up
// without failing, so a list not yet reloaded shows up in the check that follows.
static void Wait(TFNum& picker) {
  for (QDeadlineTimer patience(5000); picker.TimerFiltr.Enabled() && !patience.hasExpired();) ProcessMessages();
}

TEST_CASE("code list picker: typed texts narrow the list, the keys choose from it") {
  TestHouse house(Towns);
  LoadCodeListMetadata("TSTUDENT");
  CHECK(With([](TFNum&) { Press("Down"), Press("Enter"); }) == "12 Dolní Lhota");
  CHECK(With([](TFNum&) { Press("Esc"); }) == "-");
  CHECK(With([](TFNum& picker) { picker.BNic.Click(); }) == " ");
  CHECK(With([](TFNum& picker) {
          Type("lhota");
          Press("Enter");  // not seen yet: it stays open
          CHECK(picker.Visible());
          CHECK(picker.Rows().Count() == 2);
          Press("Enter");
        }) == "12 Dolní Lhota");

  // A search without a result empties nothing.
  CHECK(With(
            [](TFNum& picker) {
              Type("nikde");
              Press("Enter"), Press("Enter");
              CHECK((picker.Visible() && picker.Rows().Empty()));
              // Left behind for the next opening, which expects to find lhota selected.
              picker.EVNazvu.SetText("lhota");
              Press("Esc");
            },
            { .Table = "OBEC", .Code = "21" }) == "-");

  // What was typed last time is there again, unless the user does not want it or looks for something else.
  CHECK(With([](TFNum& picker) {
          CHECK(picker.EVNazvu.SelectedText() == "lhota");  // the first letter begins a new search
          picker.cbAktivni.SetChecked(false);
          Press("Esc");
        }) == "-");
  CHECK(With([](TFNum& picker) {
          CHECK(picker.EVNazvu.Text() == "");
          picker.cbAktivni.SetChecked(true);
          Type("horni");
          Press("Esc");
        }) == "-");
  With([](TFNum& picker) {
    picker.cbDalsiPole.SetItemIndex(int(picker.cbDalsiPole.Items().indexOf("PSČ")));
    picker.EZacDalsi.SetText("10000");
    Press("Esc");
  });
  // Both remembered texts apply here: horni and the postal code 10000 meet in town 11.
  With([](TFNum& picker) {
    CHECK(picker.Rows().Count() == 1);  // the postal code is not looked for in another column
    Press("Esc");
  });
  CHECK(With(
            [](TFNum& picker) {
              CHECK(picker.EVNazvu.Text() == "Ves");
              Press("Enter");
            },
            { .Table = "OBEC", .NameFilter = "Ves" }) == "21 Česká Ves");

  // The present code stays at hand, even an invalid one; another invalid one is refused.
  ShownMessages said({ "Ne", "Ano" });
  // Clears the remembered search and waits for the list with invalid rows, as Locate may not find
  // the row earlier. A refused choice leaves ModalResult at mrNone, and Esc then ends the window.
  const auto also = [](const char* code) {
    return [code](TFNum& picker) {
      picker.EVNazvu.SetText("");
      picker.ChBNeplatne.SetChecked(true);
      Wait(picker);
      picker.Rows().Locate({ "KOD" }, { code });
      picker.BOk.Click();
      if (picker.ModalResult == mrNone) Press("Esc");
    };
  };
  CHECK(With([](TFNum&) { Press("Enter"); }, { .Table = "OBEC", .Code = "41", .NameFilter = "lhota" }) ==
        "41 Mylná Lhota");
  With([](TFNum& picker) { CHECK(picker.Rows().Count() > 0), Press("Esc"); }, { .Table = "FDOP", .Code = "XOB1" });
  CHECK(said.Take() == "");
  CHECK(With(also("41")) == "-");
  CHECK(said.Take() == "Vybrali jste neplatnou položku číselníku.");
  // 41 is refused outright, whereas 31 is put to the user: the prepared answers are used in turn,
  // Ne for this call and Ano for the next.
  CHECK(With(also("31")) == "-");
  CHECK(With(also("31")) == "31 Zaniklá Lhota");
}

TEST_CASE("code list picker: each table keeps its columns, size and sorting by titles") {
  TestHouse house(Towns);
  LoadCodeListMetadata("TSTUDENT");
  With([](TFNum& picker) {
    picker.SetSize(1250, 600);
    picker.gFNUM.FindColumn("NAZEV")->SetWidth(333);
    picker.gFNUM.FindColumn("PSC")->SetIndex(0);
    GridColumn& name = *picker.gFNUM.FindColumn("NAZEV");
    // Clicks the title of the name column and gives the code of the first row. The clicks
    // alternate between rising and falling names, so Česká Ves (21) and Horní Lhota (11) take
    // turns.
    const auto first = [&] {
      picker.gFNUM.OnTitleClick(name);
      const Dataset::RowScope at(picker.Rows(), 0);
      return picker.Rows()["KOD"].Text();
    };
    CHECK(first() == "21");
    CHECK(first() == "11");
    CHECK(first() == "21");
    Press("Esc");
  });
  CHECK(house.Rows("select TABULKA, FORMW, FORMH from TABSPARAMGRID") == QStringList{ "OBEC|1250|600" });
  With(
      [](TFNum& picker) {
        CHECK(picker.gFNUM.FindColumn("NAZEV")->Width() != 333);
        Press("Esc");
      },
      { .Table = "FINANCE" });
  With([](TFNum& picker) {
    CHECK(picker.gFNUM.FindColumn("NAZEV")->Width() == 333);
    CHECK(picker.gFNUM.FindColumn("PSC")->Index() == 0);
    Press("Esc");
  });
}

TEST_CASE("code list picker: several codes at once, and a picker above a picker") {
  TestHouse house(Towns);
  LoadCodeListMetadata("TSTUDENT");
  QStringList codes = { "21" };
  PickerRequest request;
  request.Table = "OBEC";
  // The request holds a pointer to codes, which changes when the picker is confirmed with BOk and
  // stays as it was after BNavrat.
  request.Selected = &codes;
  const auto pick = [&](bool confirm) {
    const auto before = std::exchange(AtModal, [&](TForm& form) {
      auto& picker = dynamic_cast<TFNum&>(form);
      picker.gFNUM.SetFocus();
      picker.Rows().Last();
      Press("Space");
      // The inner With replaces AtModal while the second picker runs, and the first must keep its
      // table and its marks.
      CHECK(With([](TFNum& above) { above.BOk.Click(); }, { .Table = "FINANCE", .Code = "6" }) == "6 samoplátce");
      CHECK(picker.Table() == "OBEC");
      CHECK(picker.lbVyber.Items() == QStringList{ "21", "11" });
      (confirm ? picker.BOk : picker.BNavrat).Click();
    });
    const auto back = qScopeGuard([&] { AtModal = before; });
    return ShowCodeListPicker(request);
  };
  CHECK_FALSE(pick(false));
  CHECK(codes == QStringList{ "21" });
  CHECK(pick(true));
  CHECK(codes == QStringList{ "21", "11" });

  codes.clear();  // whoever marks none takes the row only where codes are added; elsewhere none may mean all
  // The rounds share codes: with Adds off and nothing marked it stays empty, then 11 is added,
  // then 21 joins it.
  for (const QString town : { "", "11", "21" }) {
    request.Adds = !town.isEmpty();
    const auto before = std::exchange(AtModal, [&](TForm& form) {
      dynamic_cast<TFNum&>(form).Rows().Locate({ "KOD" }, { town });
      Press("Enter");
    });
    CHECK(ShowCodeListPicker(request));
    AtModal = before;
    CHECK(codes == (town == "" ? QStringList() : town == "11" ? QStringList("11") : QStringList{ "11", "21" }));
  }
}
