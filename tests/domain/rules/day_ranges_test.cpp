/*
 * Works with periods as pairs of day numbers in which both ends count, and uses them to tell on
 * how many days a person studied. The periods of several studies are joined before they are
 * summed, so a day spent in two studies counts once.
 */
#include "domain/rules/day_ranges.h"

#include <doctest/doctest.h>

#include "platform/data/query.h"
#include "test_house.h"

TEST_CASE("day ranges: joined, taken away, common to two lists") {
  DayRanges ranges = { { 45010, 45020 }, { 45000, 45009 }, { 45030, 45040 }, { 45032, 45035 } };
  // Ranges that only touch are joined too: 45009 and 45010 are neighbours, which gives 45000 to
  // 45020. The range from 45032 disappears inside the longer one.
  MergeRanges(ranges);
  CHECK((ranges == DayRanges{ { 45000, 45020 }, { 45030, 45040 } }));
  // With both ends counted this is 21 + 11 = 32.
  CHECK(SumRangeLengths(ranges) == 32);

  const DayRanges period = { { 45000, 45100 } };
  CHECK((SubtractRanges(period, { { 45010, 45019 }, { 45050, 45200 } }) ==
         DayRanges{ { 45000, 45009 }, { 45020, 45049 } }));
  // Taking away a range that touches the edge costs just that one day at each end.
  CHECK((SubtractRanges(period, { { 44000, 45000 }, { 45100, 45100 } }) == DayRanges{ { 45001, 45099 } }));
  CHECK(SubtractRanges(period, { { 45000, 45100 } }).empty());
  CHECK((IntersectRanges(period, { { 44990, 45005 }, { 45050, 45060 }, { 45101, 45102 } }) ==
         DayRanges{ { 45000, 45005 }, { 45050, 45060 } }));
  // Day numbers count from 30 December 1899.
  CHECK(DayNumber(QDate(2024, 1, 1)) == 45292);
}

TEST_CASE("day ranges: days on which somebody studied") {
  // 111 studied from October to February (151 days) and since September (111 days up to yesterday); 112 from December
  // to March (121 days, 31 of them while 111 was interrupted); 113 begins next year.
  TestHouse house(
      "insert into STUDIUM (SIDENT, SDSTUPR, SSTAV, SDSTAV)"
      " values (111, to_date('1.10.2025'), 'S', to_date('1.9.2026'));"
      "insert into STUDIUM (SIDENT, SDSTUPR, SSTAV, SDSTAV)"
      " values (112, to_date('1.12.2025'), 'A', to_date('1.4.2026'));"
      "insert into STUDIUM (SIDENT, SDSTUPR, SSTAV, SDSTAV)"
      " values (113, to_date('1.2.2027'), 'S', to_date('1.2.2027'));"
      "insert into HIST (HID, HIDENT, HTAB, HTYP, HPODTYP, HDATUM)"
      " values (911, 111, 'S', 'S', 'S', to_date('1.10.2025'));"
      "insert into HIST (HID, HIDENT, HTAB, HTYP, HPODTYP, HDATUM)"
      " values (912, 111, 'S', 'S', 'P', to_date('1.3.2026'));",
      "2026-12-21 10:00:00");
  Query studies;
  studies.SetSql("select SIDENT, SSTAV from STUDIUM where SIDENT in (111, 112, 113)");
  studies.Open();
  // December to February belong to both studies, so 112 adds only the 31 days of March, 293 days
  // in all.
  CHECK(CountStudyDaysOfStudies(studies) == 151 + 111 + 31);
  // The studies between the asterisks are left out; without 111 all 121 days of 112 count.
  CHECK(CountStudyDaysOfStudies(studies, "*111*") == 121);
  // Only 113 is left, and it has not begun yet.
  CHECK(CountStudyDaysOfStudies(studies, "*111*112*") == 0);
}
