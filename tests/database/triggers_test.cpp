/*
 * Drives the database triggers through plain SQL on a fresh TestHouse and reads back what they
 * left behind. A change to STUDIUM or ZKOUS has to write a journal row that is linked to its
 * successor, and a change to POPSPLATKY has to recompute the fee in POPLATKY. The last two cases
 * check that STOSOBA writes through to OSOBA and that a duplicate in WCONFIG is refused.
 * Statements run in order within a house, so later checks build on the earlier ones.
 */
#include <doctest/doctest.h>

#include "test_house.h"

TEST_CASE("every change of a row leaves a snapshot chained to the next one") {
  TestHouse house(
      "insert into ALT_PERS_SESSION (PERS_SESSION_ID, STAV, DATABASE_LOGIN, AUT_LOGIN)"
      " values (7, '1ACT', 'REFERENT', 'REFERENT')",
      "2026-12-21 10:00:00");
  house.Run("update STUDIUM set SROC = '2' where SIDENT = 1");
  house.SetNow("2026-12-21 11:00:00");
  house.Run("update STUDIUM set SROC = '3' where SIDENT = 1; delete from STUDIUM where SIDENT = 1");
  // The inner select follows NEXT_MASTER_ID, so the last field is the kind of the next change:
  // INSERT leads to UPDATE, and the final DELETE leads to an entry that is a DELETE too. The
  // update and the delete share 11:00, so the order has to come from MASTER_ID and not from CAS.
  CHECK(house.Rows("select m.PODDRUH, m.CAS, m.PERS_SESSION_ID, z.SROC, (select n.PODDRUH from LMT_MASTER n"
                   " where n.MASTER_ID = z.NEXT_MASTER_ID) "
                   "from ZZZL_STUDIUM z join LMT_MASTER m on m.MASTER_ID = z.MASTER_ID where z.SIDENT = 1"
                   " order by z.MASTER_ID") ==
        QStringList{ "INSERT|2026-10-01 00:00:00||1|UPDATE", "UPDATE|2026-12-21 10:00:00|7|2|UPDATE",
                     "UPDATE|2026-12-21 11:00:00|7|3|DELETE", "DELETE|2026-12-21 11:00:00|7|3|DELETE" });
}

TEST_CASE("journals tell rows apart that share their first key") {
  TestHouse house;
  house.Run("update ZKOUS set ZVYSL = '2' where ZIDENT = 2 and ZMARX = '00002' and ZNSEM = '1'");
  // The value 999999999999999999 marks a snapshot with no successor yet, so there must be one for
  // each live row. If the trigger matched on ZIDENT alone, changing one exam would also close the
  // snapshots of its siblings and the count would fall short.
  CHECK(house.Value("select count(*) from ZZZL_ZKOUS where ZIDENT = 2 and NEXT_MASTER_ID = 999999999999999999") ==
        house.Value("select count(*) from ZKOUS where ZIDENT = 2"));
}

TEST_CASE("a fee follows its instalments while the switch is on") {
  const QString fee =
      "select UHRAZENO, DUHRAZENO, STAV, SP1SPLACENO, POCETSPLATEK, MINDSPLATNOSTI_NEUHRSPLAT,"
      " MAXDSPLATNOSTI_SPLATEK from POPLATKY where ID = 1";
  const QString instalments =
      "insert into POPSPLATKY (ID, IDPOP, STAV, DSPLATNOSTI, CASTKA, UHRAZENO)"
      " values (1, 1, 'S', '10.01.2027', 2500.1, 0);\n"
      "insert into POPSPLATKY (ID, IDPOP, STAV, DSPLATNOSTI, CASTKA, UHRAZENO)"
      " values (2, 1, 'S', '10.02.2027', 2499.9, 0)";
  TestHouse house;
  house.Run(instalments);
  CHECK(house.Rows(fee)[0].startsWith("0||S||"));
  // The fee ignored the first two instalments, so they are removed and inserted again once the
  // switch row is 'A'.
  house.Run("delete from POPSPLATKY; update KVIRREAL set STAV = 'A' where KVIR_ID = 15010 and KROK = 1");
  house.Run(instalments);
  house.Run("update POPSPLATKY set UHRAZENO = 2500.1, DUHRAZENO = '2027-01-05 00:00:00', STAV = 'F' where ID = 1");
  CHECK(house.Rows(fee)[0] == "2500.1|2027-01-05 00:00:00|S||2|2027-02-10 00:00:00|2027-02-10 00:00:00");
  house.Run("update POPSPLATKY set UHRAZENO = 2499.9, DUHRAZENO = '2027-02-05 00:00:00', STAV = 'F' where ID = 2");
  // 2500.1 + 2499.9 = 5000 settles the fee: it turns to 'F', takes the date of the last payment,
  // and has no earliest unpaid due date any more.
  CHECK(house.Rows(fee)[0] == "5000|2027-02-05 00:00:00|F|2027-02-05 00:00:00|2||2027-02-10 00:00:00");
  // Instalment 2 becomes unpaid again, which would reopen an ordinary fee, but the state 'V' must
  // survive the recomputation.
  house.Run("update POPLATKY set STAV = 'V' where ID = 1; update POPSPLATKY set UHRAZENO = 0, STAV = 'S' where ID = 2");
  CHECK(house.Value("select STAV from POPLATKY where ID = 1") == "V");
}

TEST_CASE("second names of tables take changes") {
  TestHouse house;
  house.Run(
      "insert into STOSOBA (OIDENT, OPRIJMENI) values (1000500, 'Nová'); update STOSOBA set OJMENO = 'Eva'"
      " where OIDENT = 1000500");
  CHECK(house.Rows("select OPRIJMENI, OJMENO from OSOBA where OIDENT = 1000500") == QStringList{ "Nová|Eva" });
  house.Run("delete from STOSOBA where OIDENT = 1000500");
  CHECK(house.Rows("select 1 from OSOBA where OIDENT = 1000500").isEmpty());
}

TEST_CASE("unique rules hold over empty columns") {
  TestHouse house("insert into WCONFIG (CMODUL, CNAME, CVALUE) values ('m', 'n', '1')");
  // Both rows agree in CMODUL and CNAME and differ in CVALUE alone, so the second is refused
  // although the insert names no other column.
  CHECK_THROWS(house.Run("insert into WCONFIG (CMODUL, CNAME, CVALUE) values ('m', 'n', '2')"));
}
