#include "domain/appeals/appeal_record.h"

#include <doctest/doctest.h>

#include "test_house.h"

TEST_CASE("appeal record: an application has one valid appeal, whatever was cancelled before") {
  TestHouse house(R"(
    insert into PRIHLASKA (UIDENT, UOIDENT, USKR, UFAK, UUJAKAADR, UPDPRIJETI)
    values (801, 1000007, '2027', '90010', '2', date '2026-12-10');
    insert into AUCHA (UIDENT, USKR, UFAK, UULICE) values (802, '2026', '90010', 'Archivní 2');
    insert into UPREZKUM (UPID, UPUIDENT, UPSKR, UPNEPLATNY, UPCJ) values (701, 801, '2027', 'A', 'ZRUSENE');
    insert into UPREZKUM (UPID, UPUIDENT, UPSKR, UPNEPLATNY, UPCJ) values (702, 801, '2026', 'N', 'LONI');
    insert into UZADOSTI (ID, UIDENT, TYP, CJZ) values (601, 801, 'P', 'UZ/1'), (602, 801, 'P', 'UZ/2'), (603, 801, 'M', 'UZ/3'))");
  CHECK(ValidAppeal("801").Empty());
  for (int again = 0; again < 2; ++again) CreateAppealRecord(801);
  CreateAppealRecord(802);
  CHECK(house.Rows("select UPSKR, UPCJ, UPTRVADR from UPREZKUM where UPUIDENT = 801 order by UPSKR, UPNEPLATNY") ==
        QStringList{ "2026|LONI|", "2027|ZRUSENE|", "2027|UZ/2|N" });
  CHECK(ValidAppeal("801")["UPCJ"].Text() == "UZ/2");
  CHECK(ValidAppeal("802")["UPULICE"].Text() == "Archivní 2");
  CHECK_THROWS_AS(CreateAppealRecord(803), Error);

  // It went back to the faculty, which has handed it over again.
  house.Run(R"(
    update UPREZKUM set UPNEPLATNY = 'A', UPMTYPOSOBY = '2', UPMJMENOZAST = 'JUDr. Malá', UPMESTO = 'Brno', UPTRVADR = 'N'
     where UPCJ = 'UZ/2')");
  CreateAppealRecord(801);
  QueryRows again = ValidAppeal("801");
  CHECK(again["UPMTYPOSOBY"].Text() + again["UPMJMENOZAST"].Text() + again["UPMESTO"].Text() == "2JUDr. MaláBrno");
}
