/*
 * Hands attachments over from the web application to the application and on to the study, each
 * step finding them by their former owner. An earlier owner stays recorded, so the origin of an
 * attachment can still be traced.
 */
#include "domain/rules/carried_over.h"

#include <doctest/doctest.h>

#include "test_house.h"

TEST_CASE("attachments follow from the web to the study") {
  TestHouse house("delete from UPPRILOHA");
  house.Run(
      "insert into UPPRILOHA (UPPID, UPUWEBID, UPSKR, UPPDVLOZENI) values (1, 50, '2027', SYSDATE);"
      "insert into UPPRILOHA (UPPID, UPUWEBID, UPSKR) values (2, 50, '2027');"
      "insert into UPPRILOHA (UPPID, UPUWEBID, UPSKR) values (3, 50, '2026')");
  const auto owners = [&] {
    return house.Rows("select UPUIDENT, UPSIDENT, UPPKDOVLOZIL from UPPRILOHA order by UPPID").join(" ");
  };
  CHECK(TransferAttachments({ .From = CarriedOver::FromWebApplication,
                              .Owner = 7,
                              .FormerOwner = 50,
                              .Year = "2027",
                              .InsertedBy = "1000007" }));
  // The row without UPPDVLOZENI gets no InsertedBy, and the row of 2026 is left alone.
  CHECK(owners() == "7||1000007 7|| ||");
  CHECK(TransferAttachments({ .From = CarriedOver::FromApplication, .Owner = 1, .FormerOwner = 7, .Year = "2027" }));
  CHECK(owners() == "7|1|1000007 7|1| ||");
  house.Run("update UPPRILOHA set UPSKR = '2026' where UPPID = 2");  // the year of new examinations
  CHECK(TransferAttachments({ .From = CarriedOver::FromStudy, .Owner = 2, .FormerOwner = 1 }));
  // With no year given, only the attachment moved to 2026 changes its study, from 1 to 2.
  CHECK(owners() == "7|1|1000007 7|2| ||");
}
