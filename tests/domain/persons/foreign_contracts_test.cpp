/*
 * Checks on four contract rows which ones DeleteForeignContracts deletes and which it merely
 * detaches from the study.
 */
#include "domain/persons/foreign_contracts.h"

#include <doctest/doctest.h>

#include "test_house.h"

TEST_CASE("contracts with foreign universities stay with their other owner") {
  TestHouse house("delete from STUDIUM2SMLOUVA");
  house.Run(
      "insert into STUDIUM2SMLOUVA (ID, SIDENT) values (1, 1); insert into STUDIUM2SMLOUVA (ID, SIDENT, UIDENT)"
      " values (2, 1, 3);"
      "insert into STUDIUM2SMLOUVA (ID, SIDENT) values (3, 1); insert into STUDIUM2SMLOUVA (ID, SIDENT) values (4, 2)");
  // The second argument picks one contract by its ID: row 3 goes, while row 1 of the same study
  // stays.
  CHECK(DeleteForeignContracts(1, 3));
  CHECK(house.Rows("select ID from STUDIUM2SMLOUVA order by ID").join("") == "124");
  CHECK(DeleteForeignContracts(1));
  // Contract 2 has an UIDENT, so it survives and just loses its SIDENT; contract 4 belongs to
  // study 2 and is untouched.
  CHECK(house.Rows("select ID, SIDENT, UIDENT from STUDIUM2SMLOUVA order by ID").join(" ") == "2||3 4|2|");
}
