/*
 * Enrols a student's subjects into timetable slips, then counts and deletes the slips of one
 * examination; a repeated enrolment finds nothing left to add.
 */
#include "domain/calendar/timetable_entries.h"

#include <doctest/doctest.h>

#include "platform/data/query.h"
#include "test_house.h"

TEST_CASE("timetable entries of an examination") {
  TestHouse house("delete from ROZVST");
  CHECK(EnrolTimetableSlips(2, "2026", "1") == 1);
  CHECK(EnrolTimetableSlips(2, "2026", "1") == 0);
  Query exam;
  exam.SetSql("select * from ZKOUS where ZIDENT = 2 and ZPOVINN = 'INF201'");
  exam.Open();
  CHECK(CountTimetableEntries(exam) == 1);
  CHECK(DeleteTimetableEntries(exam));
  CHECK(CountTimetableEntries(exam) == 0);
}
