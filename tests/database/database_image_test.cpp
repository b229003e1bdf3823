#include <doctest/doctest.h>

#include "test_house.h"

TEST_CASE("a fresh database holds the seed and the test's own rows") {
  TestHouse house("insert into OSOBA (OIDENT, OPRIJMENI) values (1000999, 'Nováková')");
  CHECK(house.Value("select OPRIJMENI from OSOBA where OIDENT = 1000999") == "Nováková");
  CHECK(house.Rows("select OLOGIN, OIDENT from OSOBAUZIV where OLOGIN = 'REFERENT'").size() == 1);
}
