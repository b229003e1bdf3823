/*
 * Gives a graduate the number after the highest one in use, or "0" when the study is not entitled
 * to one. A number whose tail is not numeric does not disturb the sequence.
 */
#include "domain/rules/diploma_number.h"

#include <doctest/doctest.h>

#include "platform/data/query.h"
#include "test_house.h"

TEST_CASE("diplomas: graduates without a number get the next one") {
  TestHouse house(
      "update STUDIUM set SDIPL = '2026/00041' where SIDENT = 1; update STUDIUM set SDIPL = '2026/X9999'"
      " where SIDENT = 2");
  Query study;
  // The first two cases fix the limit: graduation on 02.01.2014 counts, a day earlier does not.
  // Changes stay in the row, so the case that sets SDRUH has to be the last.
  for (const auto& [change, number] : { std::pair("SSTAV = 'A', SDSTAV = '02.01.2014'", "2026/00042"),
                                        { "SSTAV = 'A', SDSTAV = '01.01.2014'", "0" },
                                        { "SSTAV = 'S', SDSTAV = '01.07.2026'", "0" },
                                        { "SDRUH = 'C', SSTAV = 'A', SDSTAV = '01.07.2026'", "0" } }) {
    CAPTURE(change);
    house.Run(QString("update STUDIUM set SDIPL = null, %1 where SIDENT = 6").arg(change));
    study.Close();
    study.SetSql("select * from STUDIUM where SIDENT = 6");
    study.Open();
    CHECK(FillDiplomaNumber(study) == number);
  }
}
