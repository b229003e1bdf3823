/*
 * Checks that the summary of specific needs counts approved and other records, follows them from
 * the web application to the application and the study, and shows no figures without the right.
 * One database carries the whole case, so each step builds on the links and deletions before it.
 */
#include "domain/persons/specific_needs_summary.h"

#include <doctest/doctest.h>

#include "domain/rules/carried_over.h"
#include "shell/rights.h"
#include "test_house.h"

TEST_CASE("specific needs are told only to those who may know") {
  TestHouse house("delete from ZDRAVOMEZ");
  house.Run(
      "insert into ZDRAVOMEZ (ZOSCHVALENO, ZOUWEBID) values ('A', 50);"  // the web knows no person
      " insert into ZDRAVOMEZ (ZOSCHVALENO, ZOOIDENT, ZOUIDENT) values ('A', 1000007, 1);"
      "insert into ZDRAVOMEZ (ZOSCHVALENO, ZOOIDENT, ZOUIDENT) values ('N', 1000007, 1); update PRIHLASKA"
      " set UWEBID = 50, USIDENT = 7, UOIDENT = 1000007 where UIDENT = 1");
  CurrentRights.akZdravOmez = 1;
  house.Run(
      "delete from ROLEPRAVA where PRNAZEV = 'AKZDRAVOMEZ'; insert into ROLEPRAVA (PRID, PRNAZEV, PRHODNOTA)"
      " values (2, 'AKZDRAVOMEZ', '1')");
  // One A and one N record give 1/1; the web record is not linked yet.
  CHECK(GetSpecificNeedsSummary({ .Kind = "U", .Id = 1 }) == "Specifické potřeby (1/1) ");
  CHECK(LinkSpecificNeeds(CarriedOver::FromApplication, 1000007));
  // Linking brings in the web record through UWEBID 50, so the approved ones go from 1 to 2.
  CHECK(GetSpecificNeedsSummary({ .Kind = "S", .Id = 7 }) == "Specifické potřeby (2/1) ");
  CHECK(GetSpecificNeedsSummary({ .Kind = "PU", .WebApplication = 50 }) == "Specifické potřeby (1/0) ");
  CHECK(CountSpecificNeeds({ .Kind = "O", .Person = 1000007 }) == 3);
  CHECK(GetSpecificNeedsSummary({ .Kind = "S" }) == "Specifické potřeby ");
  CHECK(DeleteSpecificNeeds('S', 7));
  // The application keeps them.
  CHECK(house.Value("select count(*) || '/' || count(ZOSIDENT) from ZDRAVOMEZ") == "3/0");
  // So does the web application, which may be registered again.
  CHECK(DeleteSpecificNeeds('U', 1));
  // The two records entered with the application are gone; the one with web number 50 survives.
  CHECK(house.Value("select count(*) || '/' || count(ZOUWEBID) from ZDRAVOMEZ") == "1/1");
  CHECK(LinkSpecificNeeds(CarriedOver::FromWebApplication, 1000007));
  CHECK(GetSpecificNeedsSummary({ .Kind = "U", .Id = 1 }) == "Specifické potřeby (1/0) ");
  CurrentRights.akZdravOmez = 0;
  CHECK(GetSpecificNeedsSummary({ .Kind = "U", .Id = 1 }) == "Specifické potřeby ");
}
