/*
 * Copies the person's name and title and the study's faculty id into the study at graduation, and
 * blanks them again when that is undone. Both calls work on the open record, and the test posts it
 * afterwards.
 */
#include "domain/rules/archive_names.h"

#include <doctest/doctest.h>

#include "failing_statement.h"
#include "platform/data/query.h"
#include "test_house.h"

TEST_CASE("graduation keeps the person's name with the study") {
  TestHouse house(
      "insert into OSOBA (OIDENT, OPRIJMENI, OJMENO, OTITUL, OPOHL) values (911, 'Nová', 'Jana', 'Bc.', '2');"
      "insert into STUDIUM (SIDENT, SOIDENT, SFID) values (901, 911, 1)");
  Query study;
  study.SetSql("select * from STUDIUM where SIDENT = 901");
  study.Open();
  {
    // The failure lasts only for this block, and the error must reach the caller.
    const FailingStatement failing(house, 1);
    CHECK_THROWS_AS(SetArchiveNames(study), Error);
  }
  SetArchiveNames(study);
  study.Post();
  CHECK(house.Rows("select SARCPRIJMENI, SARCJMENO, SARCTITUL, SARCPOHL, SAFID from STUDIUM where SIDENT = 901") ==
        QStringList{ "Nová|Jana|Bc.|2|1" });
  ClearArchiveNames(study);
  study.Post();
  CHECK(house.Value("select SARCPRIJMENI || SAFID from STUDIUM where SIDENT = 901") == "");
}
