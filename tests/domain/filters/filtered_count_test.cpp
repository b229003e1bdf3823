/*
 * Counts the studies that pass the user's rights together with the filter in force, then tries a
 * quick selection, an empty filter and a broken condition, checking the number and the message.
 */
#include "domain/filters/filtered_count.h"

#include <doctest/doctest.h>

#include <QScopedValueRollback>

#include "domain/filters/filter_slots.h"
#include "shell/rights.h"
#include "shown_messages.h"
#include "test_house.h"

TEST_CASE("records in the filter are counted as the list shows them") {
  TestHouse house;
  CurrentAgendaTable = tbSTUD;
  // Joined to the filter without brackets, this or would let studies of the first faculty past it.
  const QString rights = std::exchange(CurrentRights.UFiltr[tbSTUD], "SFAK = \"90020\" or SFAK = \"90010\"");
  // The brackets balance once the two lines are joined.
  CurrentFilters[tbSTUD].AktualniSQLFiltr = QStringList{ "((SDRUH = \"D\")", ")" };
  ShownMessages said;
  CHECK(CountRecordsInFilter(true) == "1");
  CHECK(said.Take() == "Počet záznamů v aktuálním filtru: 1");
  {
    const QScopedValueRollback quickSelection(QuickSelectionWhere, QString("SIDENT in (1, 2)"));
    CHECK(CountRecordsInFilter(false) == "2");
  }
  CurrentFilters[tbSTUD] = {};
  CHECK(CountRecordsInFilter(false) == house.Value("select count(*) from STUD"));
  CurrentRights.UFiltr[tbSTUD] = "NENI = 1";
  CHECK(CountRecordsInFilter(true).isEmpty());
  CHECK(said.Take().starts_with("Chyba při zjišťování počtu záznamů v aktuálním filtru: ORA-00904"));
  CurrentRights.UFiltr[tbSTUD] = rights;
}
