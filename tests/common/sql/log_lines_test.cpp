/*
 * Writes two log lines and reads them back: 150 characters are cut to 100, and both rows name
 * REFERENT.
 */
#include "common/sql/log_lines.h"

#include <doctest/doctest.h>

#include "test_house.h"

TEST_CASE("lines of the log keep who wrote them, and fit") {
  TestHouse house;
  CHECK(WriteLogLines({ "první", QString(150, 'x') }, "ZOPR+"));
  CHECK(house.Rows("select IDENT, KDO, Length(TEXT), TYPLOG from LOGCHYBY") ==
        QStringList{ "|REFERENT|5|ZOPR+", "|REFERENT|100|ZOPR+" });
}
