/*
 * Takes a DatabaseMoment of a small test database, then changes one row, deletes one and inserts
 * one, and compares the text of the differences with the expected lines. PutBack must then leave
 * no difference. The moment has to be taken after the house has its rows, or these would count as
 * insertions.
 */
#include "../../workshop/changed_rows.h"

#include <doctest/doctest.h>

#include "platform/sql/server/server_link.h"
#include "test_house.h"

TEST_CASE("changed rows: what became of the database since a moment, and whose it is") {
  TestHouse house(
      "insert into OSOBA (OIDENT, OPRIJMENI) values (71, 'Nová');"
      "insert into STUDIUM (SIDENT, SOIDENT, SFAK, SUZAVRENYSPIS) values (701, 71, '90010', 'T');"
      "insert into DORUCOVANI (ID, SIDENT, OIDENT, DATUMDORUCENI, STORNO) values (801, 701, 71, sysdate, 'N');"
      "insert into DORUCOVANI (ID, SIDENT, OIDENT, STORNO) values (802, 701, 71, 'N')");
  if (IsServerAddress(house.File())) return;
  const DatabaseMoment before(house.File());
  const auto changes = [&] {
    QStringList lines;
    for (const ChangedRow& row : before.Changes()) lines << row.Text();
    return lines.join('\n');
  };
  CHECK(changes() == "");
  house.Run(
      "update DORUCOVANI set STORNO = 'A' where ID = 801; delete from DORUCOVANI where ID = 802;"
      "insert into HIST (HID, HIDENT, HTAB, HTYP) values (901, 71, 'O', 'Z')");
  // Row 802 was stored without DATUMDORUCENI, so its line does not name that column among the lost
  // values.
  CHECK(changes() ==
        "~ DORUCOVANI 801 (STUDIUM 701, 90010) !delivered, closed file: STORNO N -> A\n"
        "- DORUCOVANI 802 (STUDIUM 701, 90010) !closed file: ID 802, OIDENT 71, SIDENT 701, STORNO N\n"
        "+ HIST 901 (OSOBA 71, ): HID 901, HIDENT 71, HTAB O, HTYP Z");
  before.PutBack();
  CHECK(changes() == "");
}
