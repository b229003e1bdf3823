/*
 * Counts a person's studies by one-letter group against a clock fixed at 21 December 2026, so the
 * age of each dated state stays the same.
 */
#include "domain/rules/person_studies.h"

#include <doctest/doctest.h>

#include "test_house.h"

TEST_CASE("person's studies are counted by group") {
  TestHouse house(
      "insert into STUDIUM (SIDENT, SOIDENT, SDRUH, SSTAV, SDSTAV) values (901, 911, 'B', 'A', date '2026-09-12');"
      "insert into STUDIUM (SIDENT, SOIDENT, SDRUH, SSTAV, SDSTAV) values (902, 912, 'B', 'A', date '2026-06-04');"
      "insert into STUDIUM (SIDENT, SOIDENT, SDRUH, SSTAV) values (903, 912, 'I', 'S');"
      "insert into PRIHLASKA (UIDENT, UOIDENT, UDRUH) values (99001, 913, 'N')",
      "2026-12-21 10:00:00");
  // Folds both fields into one text: the sign is Any and the number is Count, so "+-1" means Any
  // with a count of -1.
  const auto count = [](int person, char group, int excluded = 0) {
    const PersonStudies studies = CountPersonStudies(person, QChar(group), excluded);
    return (studies.Any ? "+" : "-") + std::to_string(studies.Count);
  };
  CHECK(count(911, 'P') == "+1");  // a hundred days ago
  CHECK(count(912, 'P') == "-0");  // two hundred
  CHECK(count(912, 'M') == "+1");
  CHECK(count(912, 'C') == "+1");
  CHECK(count(912, 'S') == "+1");
  CHECK(count(912, 'Z') == "+2");
  // Leaving out 903 takes the count from 2 to 0, so 902 does not count alone.
  CHECK(count(912, 'Z', 903) == "-0");
  CHECK(count(913, 'N') == "+0");  // has only applied
  CHECK(count(913, 'M') == "-0");
  CHECK(count(913, 'A') == "+-1");  // not counted
}
