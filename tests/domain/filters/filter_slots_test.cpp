/*
 * Checks the filters and sorts held in memory for each table: how they are filled at login,
 * changed by a click and applied to a query. Each test loads the state with LoadCurrentFilters
 * from a TestHouse database and then reads the shared holders. Answers to questions are given in
 * advance through ShownMessages, in the order in which they will be asked.
 */
#include "domain/filters/filter_slots.h"

#include <doctest/doctest.h>

#include "domain/filters/filter_loading.h"
#include "domain/filters/filter_saving.h"
#include "domain/filters/title_sorting.h"
#include "platform/ui/forms.h"
#include "shown_messages.h"
#include "test_house.h"

TEST_CASE("filters: the login cleans up doubled items and asks before a slow filter") {
  // Item 15 is there three times, twice active, and one row names an unknown table. Clean-up
  // leaves one 15, the 16 and the unknown one, which is 3 of 5 rows.
  TestHouse house(
      "INSERT INTO FILTRY (FILTRID, FOIDENT, FIDXX, AKTUALNI, TRVANI) VALUES (500, 2, 4, 'T', 12000);"
      "INSERT INTO FILTRYPOLOZKY (FILTRID, TABULKA, TYP, CISLO, AKTIVNI) VALUES (500, 'STUD', 'F', '15', 'T');"
      "INSERT INTO FILTRYPOLOZKY (FILTRID, TABULKA, TYP, CISLO, AKTIVNI) VALUES (500, 'STUD', 'F', '15', 'T');"
      "INSERT INTO FILTRYPOLOZKY (FILTRID, TABULKA, TYP, CISLO) VALUES (500, 'STUD', 'F', '15');"
      "INSERT INTO FILTRYPOLOZKY (FILTRID, TABULKA, TYP, CISLO, AKTIVNI) VALUES (500, 'STUD', 'F', '16', 'T');"
      "INSERT INTO FILTRYPOLOZKY (FILTRID, TABULKA, TYP, CISLO, AKTIVNI) VALUES (500, 'NENÍ', 'F', '16', 'T')");
  ShownMessages said({ "Ano", "Ne" });
  LoadCurrentFilters();
  CHECK(said.Take().starts_with("Nastavený hlavní filtr se může načítat delší dobu"));
  CHECK(CurrentFilters[tbSTUD].AktualniTextFiltr ==
        "překročení max. doby studia;překročení lhůty pro vykonání části SZ");
  CHECK(house.Value("SELECT COUNT(*) FROM FILTRYPOLOZKY") == "3");
  LoadCurrentFilters();  // "Ne"
  CHECK(CurrentFilters[tbSTUD].AktualniTextFiltr == "");
  // Refusing empties the filter in force but keeps its items.
  CHECK(CurrentFilterHolder.GetValue(tbSTUD).Polozky.size() == 2);

  const int copy = CopyFilter(500);
  CHECK(house.Value(QString("SELECT COUNT(*) FROM FILTRYPOLOZKY WHERE FILTRID = %1").arg(copy)) == "3");
  CHECK(CopyFilter(499) == -1);
}

TEST_CASE("filters: sorting by a click on a title") {
  TestHouse house;
  LoadCurrentFilters();
  const auto order = [] { return TemporarySortHolder.GetSQLOrderBy(tbSTUD); };
  REQUIRE(NastavTrideniNaKlik(tbSTUD, "15", "SOBOR"));
  CHECK(order() == "SOBOR, LPad(SROC, 2, '0'), SPRIJMENI, SJMENO");
  InvertujTrideniNaKlik(tbSTUD);
  CHECK(order() == "SOBOR DESC, LPad(SROC, 2, '0') DESC, SPRIJMENI DESC, SJMENO DESC");
  // An unknown number fails and leaves the previous, inverted sort in place.
  CHECK_FALSE(NastavTrideniNaKlik(tbSTUD, "77777", "SROC"));
  CHECK(TemporarySortHolder.GetValue(tbSTUD).Docasne == 2);
  REQUIRE(NastavTrideniNaKlik(tbSTUD, "12P", "SOBC"));
  CHECK(order() == "SOBC");
}

TEST_CASE("filters: a batch stops when a field of the sort changes") {
  TestHouse house;
  LoadCurrentFilters();
  CurrentSortHolder.SetValue(tbSTUD, PredefinedSort("15", tbSTUD));
  RefreshAllFilterStates();
  TForm form("Test", "");
  TRadioGroup group("RGzmena", &form);
  FillSortRadioGroup(group);
  // The choices go from the last field of the sort to the first, after "Ne".
  CHECK(group.Items() == QStringList{ "Ne", "Jméno", "Příjmení", "Ročník", "Obor" });
  Query studies;
  studies.SetSql("select SIDENT, SOBOR, SROC, SPRIJMENI, SJMENO from STUD");
  AddFilterToQuery(studies, tbSTUD);
  studies.Open();
  CHECK(GetRadioSortFieldIndexes(studies, group).empty());
  group.SetItemIndex(3);
  // Item 3 is the year, column 2 of the query. The field sorted before it, SOBOR in column 1, is
  // included, since a new value there begins a new batch too.
  CHECK(GetRadioSortFieldIndexes(studies, group) == std::vector{ 2, 1 });
}
