// Filters and sorts are kept whole or not at all, and come back as they were.
#include "domain/filters/filter_saving.h"

#include <doctest/doctest.h>

#include "domain/filters/filter_loading.h"
#include "domain/filters/filter_slots.h"
#include "domain/filters/filter_sql_builder.h"
#include "domain/filters/title_sorting.h"
#include "platform/data/query.h"
#include "shell/session_registration.h"
#include "shell/session_state.h"
#include "shown_messages.h"
#include "test_house.h"

// Fields of the catalogue with a condition each, on their own table and on linked ones.
static std::vector<TPolozka_Row> SomeItems() {
  std::vector<TPolozka_Row> items;
  Query ff;
  ff.SetSql(
      "SELECT * FROM FF WHERE TYP IN ('P', 'F') AND FUSED = 'T' AND SQL <> '-' AND VSELE IN ('STUD', 'ZKOUS')"
      " ORDER BY BCISLO");
  int number = 0;
  for (ff.Open(); !ff.Eof(); ff.Next()) {
    TPolozka_Row item = FilterItemFromFF(ff, ff["VSELE"].Text() == "STUD" ? "" : "ZKOUS");
    // Every fifth item is inactive: number is raised before the test, so items 5, 10, 15 and so
    // on.
    item.aktivni = ++number % 5 != 0;
    if (item.typ == "P") {
      const bool date = item.DTyp == "D";
      // The bounds suit the field: dates for DTyp D, otherwise 7 to 9. An empty DTyp gets an upper
      // bound with an apostrophe, an at sign and a double quote, so that such characters have to
      // survive the way to the table and back.
      TPodm_Row condition{ .PolTyp = item.typ,
                           .PolCislo = item.cislo,
                           .Promenna = item.DTyp == "V"   ? "#POCET#"
                                       : item.DTyp == "G" ? ""
                                                          : item.SQLDotaz,
                           .Relace = "VN",
                           .Hodnota1 = date ? "1.2.2020" : "7",
                           .Hodnota2 = date                  ? "3.4.2021"
                                       : item.DTyp.isEmpty() ? StoredValue("O'Ne@il\"")
                                                             : "9",
                           .Typ = ckInterval };
      // The assignment replaces the whole condition, so no bound or relation of the interval stays
      // in the variant. Items that have a Vazba keep their interval.
      if (number % 3 == 0 && item.Vazba.isEmpty())
        condition = { .PolTyp = item.typ,
                      .PolCislo = item.cislo,
                      .Identifikator = "1",
                      .PodminkaText = "studující",
                      .Typ = ckVariant };
      condition.PolTabulka = tbSTUD;
      // The SQL of a variant is built from a copy, so the item itself keeps the SQLDotaz that it
      // got from the catalogue.
      TPolozka_Row from = item;
      if (condition.Typ == ckVariant) from.SQLDotaz = "SSTUDUJE = \"A\"";
      if (condition.PodminkaText.isEmpty()) condition.PodminkaText = ConditionText(condition);
      condition.SQL = BuildConditionSql(condition, from);
      item.podminky = { condition };
      item.negace = number % 4 == 0;
      // Remainders 0 and 1 of the same division exclude each other, so no item asks for a filled
      // and an empty field at once. Negation runs in its own cycle: item 8 can be negated and
      // empty, item 28 negated and filled.
      item.vyplneno = item.DTyp != "V" && number % 7 == 0;
      item.nevyplneno = item.DTyp != "V" && number % 7 == 1;
      // Comes last because the text is made from the conditions and flags set above.
      item.PodminkyText = ConditionsText(item);
    }
    items.push_back(item);
  }
  return items;
}

// Two states count as equal when these texts are equal. Inactive items are listed too; Trvani is
// not, so a test that needs it has to compare it separately.
static std::string Shown(tCo table) {  // all that makes a filter and a sort
  QStringList lines{ CurrentFilterHolder.GetSQLWhere(table), CurrentFilterHolder.GetFilterCaption(table),
                     CurrentSortHolder.GetSQLOrderBy(table), CurrentSortHolder.GetTrideniCaption(table) };
  for (const TPolozka_Row& item : CurrentFilterHolder.GetValue(table).Polozky) {
    lines << item.typ + ' ' + item.Vazba + ' ' + item.cislo + ' ' + item.nazev + ' ' + item.ikona + ' ' +
                 item.PodminkyText + ' ' + BuildItemSql(item) + (item.aktivni ? "aktivní" : "");
    for (const TPodm_Row& condition : item.podminky)
      lines << condition.Hodnota1 + '|' + condition.Hodnota2 + '|' + condition.Relace + '|' + condition.Identifikator +
                   '|' + condition.SQL;
  }
  return lines.join('\n').toStdString();
}

// Puts fresh holders in place, so whatever is found after the next load came from the database.
// FiltersAtLogin and SortsAtLogin are left as they are.
static void Forget() {
  CurrentFilterHolder = TFiltryN(FilterableTables);
  CurrentSortHolder = TTRideniN(FilterableTables);
}

TEST_CASE("filters: what was in force comes back at the next login") {
  TestHouse house;
  LoadCurrentFilters();
  CurrentFilterHolder.GetValue(tbSTUD).Polozky = SomeItems();
  CurrentFilterHolder.GetValue(tbSTUD).Trvani = 12;
  CurrentSortHolder.SetValue(tbSTUD, FieldSort("2", tbSTUD));
  CurrentSortHolder.GetValue(tbSTUD).Polozky[0].TrDesc = true;
  CurrentSortHolder.SetValue(tbNUCHA, PredefinedSort("14", tbNUCHA));
  KlonujTN(CurrentSortHolder, DialogSortBackup);  // as when the dialog takes changes back
  KlonujTN(DialogSortBackup, CurrentSortHolder);
  const std::string before = Shown(tbSTUD), applicants = Shown(tbNUCHA);
  // The second round saves what the first one loaded, so a loss that shows up only in reloaded
  // data, or rows that pile up with each save, would be caught as well.
  for (int login = 0; login < 2; ++login) {
    SaveCurrentFilters();
    Forget();
    LoadCurrentFilters();
    CHECK(Shown(tbSTUD) == before);
    CHECK(Shown(tbNUCHA) == applicants);
    CHECK(CurrentFilterHolder.GetValue(tbSTUD).Trvani == 12);
    CHECK(house.Value("SELECT COUNT(*) FROM FILTRY WHERE AKTUALNI = 'T'") == "1");
    // A predefined sort is kept by its number in CISLO with an empty KOD, a sort by a field the
    // other way round, with the field in KOD.
    CHECK(house.Rows("SELECT TABULKA, CISLO, KOD FROM TRIDENIPOLOZKY ORDER BY TABULKA") ==
          QStringList{ "NUCHA|14|", "STUD||2" });
  }
}

TEST_CASE("filters: what was changed in one program stays when another one is closed after it") {
  TestHouse house;
  // Zero items leaves the table with an empty filter, so that just the sort changes.
  const auto sortAndFilter = [](tCo table, const QString& field, size_t items) {
    std::vector<TPolozka_Row> some = SomeItems();
    some.resize(items);
    CurrentFilterHolder.GetValue(table).Polozky = some;
    CurrentSortHolder.SetValue(table, FieldSort(field, table));
  };
  LoadCurrentFilters();
  sortAndFilter(tbSTUD, "1", 3);
  SaveCurrentFilters();
  LoadCurrentFilters();  // both programs begin
  // These copies are the memory of the second program as it was at its login, before the first one
  // changes anything.
  const auto filters = CurrentFilterHolder;
  const auto sorts = CurrentSortHolder;
  sortAndFilter(tbSTUD, "2", 5);
  const std::string ofStudents = Shown(tbSTUD);
  SaveCurrentFilters();  // the first one ends
  // Both the current state and the state at login go back to the copy. From here the process
  // stands for the second program, which has not touched tbSTUD, so its save must leave there what
  // the first one stored.
  CurrentFilterHolder = FiltersAtLogin = filters;
  CurrentSortHolder = SortsAtLogin = sorts;
  sortAndFilter(tbNUCHA, "1", 0);
  const std::string ofApplicants = Shown(tbNUCHA);
  SaveCurrentFilters();
  Forget();
  LoadCurrentFilters();
  CHECK(Shown(tbSTUD) == ofStudents);
  CHECK(Shown(tbNUCHA) == ofApplicants);
}

TEST_CASE("filters: a saved one holds its active items and leaves those of others alone") {
  TestHouse house(
      "INSERT INTO FILTRY (FILTRID, FOIDENT, FIDXX, NAZEV) VALUES (500, 77, 4, 'cizí');"
      " INSERT INTO FILTRYPOLOZKY (FILTRID, TABULKA, TYP, CISLO) VALUES (500, 'STUD', 'P', '2')");
  LoadCurrentFilters();
  std::vector<TPolozka_Row> items = SomeItems();
  CurrentFilterHolder.GetValue(tbSTUD).Polozky = items;
  CurrentSortHolder.SetValue(tbSTUD, FieldSort("2", tbSTUD));
  // The key goes in as the number of somebody else's filter (FOIDENT 77). The save has to replace
  // it with a new one and not write over filter 500.
  int key = 500;
  REQUIRE(UlozFiltry({ .Name = "Můj", .Table = tbSTUD, .WithSort = true }, key));
  CHECK(key != 500);
  CHECK(house.Rows("SELECT COUNT(*) FROM FILTRYPOLOZKY WHERE FILTRID = 500") == QStringList{ "1" });
  // The sort saved along is found through NAVAZANETRIDENIPRAC and must not be marked as the
  // current one.
  CHECK(house.Value("SELECT COUNT(*) FROM FILTRY F, TRIDENI T, TRIDENIPOLOZKY P WHERE T.TRIDID = F.NAVAZANETRIDENIPRAC"
                    " AND P.TRIDID = T.TRIDID AND T.AKTUALNI = 'F'") == "1");

  const QString where = CurrentFilterHolder.GetSQLWhere(tbSTUD);
  Forget();
  LoadSavedFilter(key, tbSTUD);
  // Only the WHERE text is compared, since Shown would list inactive items too.
  CHECK(CurrentFilterHolder.GetSQLWhere(tbSTUD) == where);
  const int again = key;
  // Saving again under the same key rewrites that filter, so the key stays.
  REQUIRE(UlozFiltry({ .Name = "Můj", .Table = tbSTUD }, key));
  CHECK(key == again);
  REQUIRE(VymazFiltr(key));
  CHECK(house.Value("SELECT COUNT(*) FROM FILTRYPOLOZKY WHERE FILTRID <> 500") == "0");
}

TEST_CASE("filters: a save that fails changes nothing") {
  TestHouse house;
  LoadCurrentFilters();
  CurrentFilterHolder.GetValue(tbSTUD).Polozky = SomeItems();
  CurrentSortHolder.SetValue(tbSTUD, FieldSort("2", tbSTUD));
  int key = 0;
  REQUIRE(UlozFiltry({ .Name = "první", .Table = tbSTUD, .WithSort = true }, key));
  // Covers filters, items, conditions and sorts together, so a write that got only part of the way
  // changes the result.
  const auto stored = [&] {
    return house.Rows("SELECT F.NAZEV, P.CISLO FROM FILTRY F, FILTRYPOLOZKY P WHERE P.FILTRID = F.FILTRID") +
           house.Rows("SELECT CISLO, HODNOTA1 FROM FILTRYPOLOZKYPODM") + house.Rows("SELECT TRIDID FROM TRIDENI");
  };
  const QStringList before = stored();
  ShownMessages said;
  // Each round takes away another table, so that the save breaks off at a different step and
  // everything done before it has to be taken back.
  for (const QString table : { "TRIDENIPOLOZKY", "FILTRYPOLOZKY", "FILTRYPOLOZKYPODM", "FILTRY" }) {
    house.Run("ALTER TABLE " + table + " RENAME TO AWAY");
    const int own = key;
    CHECK_FALSE(UlozFiltry({ .Name = "druhý", .Table = tbSTUD, .WithSort = true }, key));
    // Deletion is not tried while TRIDENIPOLOZKY is away: if it went through, the later rounds
    // would have no filter to work on.
    if (table != "TRIDENIPOLOZKY") CHECK_FALSE(VymazFiltr(key));
    CHECK(key == own);
    CHECK(said.Take() != "");
    // The table must be back before stored() is called, because stored() reads three of the four
    // tables.
    house.Run("ALTER TABLE AWAY RENAME TO " + table);
    CHECK(stored() == before);
  }
}

TEST_CASE("filters: what could not be read is not written over") {
  TestHouse house;
  LoadCurrentFilters();
  CurrentFilterHolder.GetValue(tbSTUD).Polozky = SomeItems();
  SaveCurrentFilters();
  const QString items = house.Value("SELECT COUNT(*) FROM FILTRYPOLOZKY");
  ShownMessages said;
  // The items can still be read but their conditions cannot, so the load fails halfway. The save
  // that follows must not store this incomplete state over the good rows.
  house.Run("ALTER TABLE FILTRYPOLOZKYPODM RENAME TO AWAY");
  LoadCurrentFilters();
  CHECK(said.Take().find("Chyba inicializace filtrů: ") != std::string::npos);
  house.Run("ALTER TABLE AWAY RENAME TO FILTRYPOLOZKYPODM");
  SaveCurrentFilters();
  CHECK(house.Value("SELECT COUNT(*) FROM FILTRYPOLOZKY") == items);
}

TEST_CASE("filters: a saved one whose variant, field or link is gone selects nobody and says so") {
  // Each loss is permanent in its database, hence a new TestHouse for every round.
  for (const char* loss :
       { "delete from VARIANTY", "delete from FF where BCISLO = 1033", "delete from FF where BCISLO = 5002" }) {
    CAPTURE(loss);
    TestHouse house(R"(
      insert into FILTRYPOLOZKY (FILTRID, TABULKA, TYP, CISLO, NAZEV, NEGACE, VYPLNENO, VAZBA)
      values (500, 'STUD', 'P', '21', 'Stav', 'T', null, null), (500, 'STUD', 'P', '2', 'Rok', null, 'T', 'ZKOUS');
      insert into FILTRYPOLOZKYPODM (FILTRID, TABULKA, TYP, CISLO, IDENTIFIKATOR, TYPPODM)
      values (500, 'STUD', 'P', '21', '2', 2))");
    // The states are refreshed first, so that AddFilterToQuery works with the filter as it was
    // last loaded.
    const auto selected = [] {
      Query list;
      list.SetSql("select SIDENT from STUD");
      RefreshAllFilterStates();
      AddFilterToQuery(list, tbSTUD);
      list.Open();
      return list.Count();
    };
    ShownMessages said;
    LoadCurrentFilters();
    LoadSavedFilter(500, tbSTUD);
    // Before the loss the filter selects somebody and says nothing, so the zero and the message
    // below are due to the loss.
    CHECK(selected() > 0);
    CHECK(said.Take() == "");
    house.Run(loss);
    // The first round saves the filter loaded before the loss, the second the one loaded after it.
    // The broken item must outlast both, or the filter would quietly start to select more.
    for (int login = 0; login < 2; ++login) {
      SaveCurrentFilters();
      LoadCurrentFilters();
      CHECK(selected() == 0);
      CHECK(said.Take().starts_with("Filtr nad tabulkou Studenti nevybere žádný záznam"));
    }
  }
}
