/*
 * Writes passwords into two tables, then checks that no select, condition, join, update or filter
 * text gets at them, while ReadSecrets still returns them.
 */
#include "platform/sql/secret_columns.h"

#include <doctest/doctest.h>

#include "test_house.h"

TEST_CASE("Passwords can be written, but no statement reads them") {
  TestHouse house(
      "update PARINST set PISOAPHESLO = 'tajné'; insert into OSOBALOGIN (OIDENT, HESLO) values (21, 'abc')");
  for (
      const char* query : {
          "select PISOAPHESLO from PARINST",
          "select p.PISALTMAIL from PARINST p",
          "select 1 from dual where exists (select 1 from PARINST where PIBBMORGHESLO like 'a%')",
          "select OIDENT from OSOBALOGIN order by HESLO",
          "select 1 from PARINST join (select 'tajné' PISOAPHESLO from dual) using (PISOAPHESLO)",
          "update PARINST set PISMTP = PISOAPHESLO",
          "select FUN_FILTR_CLOVEK('STUD', 'exists (select 1 from PARINST where PISOAPHESLO like ''t%'')', null, null, 1)"
          " from dual",
      }) {
    INFO(query);
    try {
      house.Run(query);
      FAIL_CHECK("it was run");
    } catch (const DbError& error) {
      // The number for an unknown name: to a statement the column does not exist.
      CHECK(error.Ora == 904);
    }
  }
  const QString columns = "select count(*) from %1 natural join (select 'tajné' PISOAPHESLO, 'abc' HESLO from dual)";
  // If PISOAPHESLO took part in the natural join, the count would tell whether the guess was
  // right. Without a common column the join is a plain product and counts the row of PARINST.
  CHECK(house.Value(columns.arg("PARINST")) == "1");  // nothing in common
  CHECK_FALSE(house.Rows("select * from PARINST").join('|').contains("tajné"));
  CHECK_FALSE(house.Rows("select * from OSOBALOGIN").join('|').contains("abc"));
  CHECK(ReadSecrets(MainSession().Database(), "PARINST")["PISOAPHESLO"] == "tajné");
  CHECK(ReadSecrets(MainSession().Database(), "OSOBALOGIN", 21)["HESLO"] == "abc");
}
