/*
 * Resets the approval of three stipend claims, then compares the month and approval that the table
 * holds for each.
 */
#include "domain/fees/scholarship_claims.h"

#include <doctest/doctest.h>

#include "test_house.h"

TEST_CASE("a changed claim loses its approval and moves to a later month, unless it was paid") {
  TestHouse house(R"(
    insert into WSTIP (WID, ROKMES, WKDOSCHVALIL) values (901, '202611', 2);
    insert into WSTIP (WID, ROKMES, WKDOSCHVALIL) values (902, '202703', 2);
    insert into WSTIP (WID, ROKMES, WKDOSCHVALIL, WDP) values (903, '202611', 2, sysdate))");
  QString year = "2026", month = "12";
  // December 2026 rolls over to 202701: 901 moves there, 902 keeps its later 202703, and 903, with
  // WDP set, keeps even its approval.
  const QString next = NextYearMonth(year, month);
  for (const char* id : { "901", "902", "903" }) ResetStipendApproval({ id, next, "90010" });
  CHECK(house.Rows("select ROKMES, WKDOSCHVALIL from WSTIP where WID > 900 order by WID").join(' ') ==
        "202701| 202703| 202611|2");
}
