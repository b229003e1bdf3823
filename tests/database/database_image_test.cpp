/*
 * Checks a new database from several sides: the seed rows, the numbers given to new rows, the
 * embedded schema texts and the catalogue of report fields. TestHouse makes the database and runs
 * the SQL handed to it.
 */
#include <doctest/doctest.h>

#include <QFile>

#include "database/embedded_texts.h"
#include "test_files.h"
#include "test_house.h"

TEST_CASE("a fresh database holds the seed and the test's own rows") {
  TestHouse house("insert into OSOBA (OIDENT, OPRIJMENI) values (1000999, 'Nováková')");
  CHECK(house.Value("select OPRIJMENI from OSOBA where OIDENT = 1000999") == "Nováková");
  CHECK(house.Rows("select OLOGIN, OIDENT from OSOBAUZIV where OLOGIN = 'REFERENT'").size() == 1);
}

TEST_CASE("the database numbers rows from the first number of the table and never twice") {
  TestHouse house(
      "insert into OSOBA (OPRIJMENI) values ('Nová'); insert into FILTRY (NAZEV) values ('x');"
      " insert into XPOMTAB (NAZEV) values ('a')");
  CHECK(house.Value("select OIDENT from OSOBA where OPRIJMENI = 'Nová'") == "1000011");
  CHECK(house.Value("select min(FILTRID) from FILTRY where NAZEV = 'x'") == "100");
  // The table is empty again, yet the new row gets 2, since number 1 was used up by the deleted
  // row.
  house.Run("delete from XPOMTAB; insert into XPOMTAB (NAZEV) values ('b')");
  CHECK(house.Value("select ID from XPOMTAB") == "2");
}

TEST_CASE("the library carries the texts of schema and seed as their files hold them") {
  for (const EmbeddedText& text : EmbeddedTexts()) {
    // Compares with the source files byte for byte, so the sources must lie beside the test files.
    QFile file(TestFile("../src/database/") + text.Name);
    REQUIRE(file.open(QIODevice::ReadOnly));
    CHECK_MESSAGE(file.readAll() == text.Text, text.Name);
  }
}

TEST_CASE("a field of the reports' catalogue keeps its number, by which stored reports name it") {
  TestHouse house;
  CHECK(house.Value("select SQL from FF where VSELE = 'PSKUP' and CISLO = '16215'") == "POVINN");
  CHECK(house.Value("select SQL from FF where VSELE = 'WUCHA' and CISLO = '16529'") == "UPLATNA");
}
