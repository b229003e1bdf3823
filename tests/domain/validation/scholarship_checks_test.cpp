/*
 * Runs the scholarship checks against a test database and compares both the verdict and the text
 * shown to the user. TestHouse takes the SQL that sets the scene and must stand before the checks,
 * which find their limits and parameters there. ShownMessages collects what the user was told, and
 * Take hands it over and starts afresh.
 */
#include "domain/validation/scholarship_checks.h"

#include <doctest/doctest.h>

#include "shown_messages.h"
#include "test_house.h"

TEST_CASE("a scholarship stays below the year's maximum of its group") {
  // Studies 901 and 902 share SOIDENT 1 and types T1 and T2 share group G, so 400.50 and the
  // archived 500 count together: 900.50 of 1000. The 999 with VYPLATIT 'N', study 903 of another
  // SOIDENT and the payment of 202512 stay out.
  TestHouse house(
      "insert into STUDIUM (SIDENT, SOIDENT) values (901, 1);"
      "insert into STUDIUM (SIDENT, SOIDENT) values (902, 1);"
      "insert into STUDIUM (SIDENT, SOIDENT) values (903, 2);"
      "insert into TSTIPNAD (KOD, NAZEV, MAXSTIP) values ('G', 'Skupina', 1000);"
      "insert into TSTIP (KOD, NAZEV, STIPX) values ('T1', 'První', 'G');"
      "insert into TSTIP (KOD, NAZEV, STIPX) values ('T2', 'Druhý', 'G');"
      "insert into TSTIP (KOD, NAZEV) values ('T3', 'Bez skupiny');"
      "insert into STIP (STIPID, SIDENT, TYPSTIP, CASTKA, VYPLATIT, ROKMES)"
      " values (1, 901, 'T1', 400.50, 'A', '202601');"
      "insert into STIP (STIPID, SIDENT, TYPSTIP, CASTKA, VYPLATIT, ROKMES) values (2, 901, 'T1', 999, 'N', '202602');"
      "insert into STIPARCH (SIDENT, TYPSTIP, CASTKA, VYPLATIT, ROKMES) values (902, 'T2', 500, 'A', '202603');"
      "insert into STIPARCH (SIDENT, TYPSTIP, CASTKA, VYPLATIT, ROKMES) values (903, 'T2', 500, 'A', '202603');"
      "insert into STIPARCH (SIDENT, TYPSTIP, CASTKA, VYPLATIT, ROKMES) values (901, 'T2', 500, 'A', '202512')");
  const auto pays = [](const char* type, qint64 amount, int id = 0) {
    return CheckMaxScholarship({ .Study = 901, .Year = 2026, .Id = id, .Type = type, .Amount = amount });
  };
  ShownMessages said;
  // The amount is in hundredths: 99.50 is left, so 9950 just fits and 9951 is refused.
  CHECK(pays("T1", 9950));
  CHECK(said.Take() == "");
  CHECK_FALSE(pays("T1", 9951));
  CHECK(said.Take() ==
        "Příliš velké stipendium, student by překročil max. povolenou hodnotu tohoto typu (T1) za rok 2026 - 1000 Kč.");
  CHECK(pays("T1", 50000, 1));  // the payment being edited counts once
  // T3 has no group and hence no maximum; below, a MAXSTIP of -1 lifts the limit for T1 as well.
  CHECK(pays("T3", 99999999));
  house.Run("update TSTIPNAD set MAXSTIP = -1");
  CHECK(pays("T1", 99999999));
}

TEST_CASE("a scholarship's source of money begins with the faculty's letter where none of the code list is asked for") {
  TestHouse house("update PARAMS set PASTIPPOVDISP = null");
  ShownMessages said;
  for (const char* good : { "P123", "P-123" }) CHECK(CheckFundingSource({ .Code = good }));
  CHECK_FALSE(CheckFundingSource({ .Code = "P12A" }));
  CHECK(said.Take() == "Zdroj financování musí být \"P\" a číslo");
  CHECK_FALSE(CheckFundingSource({ .Code = "G12" }));
  CHECK(said.Take() == "Zdroj financování nezačíná písmenem P");
  // The letter depends on the faculty: G12, refused above, passes for 90020.
  CHECK(CheckFundingSource({ .Code = "G12", .Faculty = "90020" }));
}
