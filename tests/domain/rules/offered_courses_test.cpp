/*
 * Checks which of four courses are counted for one faculty, kind, field and year.
 */
#include "domain/rules/offered_courses.h"

#include <doctest/doctest.h>

#include "test_house.h"

TEST_CASE("courses of lifelong learning that a study can name") {
  TestHouse house(
      "insert into CZV (KOD, FAKULTA, DRUH, SKR, OBOR, NEVEREJNY) values ('K1', '90010', 'C', '2026', 'BINF', 'P');"
      "insert into CZV (KOD, FAKULTA, DRUH, SKR, OBOR, NEVEREJNY) values ('K2', '90010', 'C', '2026', null, 'U');"
      "insert into CZV (KOD, FAKULTA, DRUH, SKR, OBOR, NEVEREJNY, DDO)"
      " values ('K3', '90010', 'C', '2026', 'BINF', 'P', date '2026-01-01');"
      "insert into CZV (KOD, FAKULTA, DRUH, SKR, OBOR, NEVEREJNY) values ('K4', '90010', 'C', '2025', 'BINF', 'P')");
  CourseQuestion question{ .Faculty = "90010", .Kind = "C", .Field = "BINF", .Year = 2026 };
  const CourseCount one = CountCzvCourses(question);
  CHECK(one.Count == 1);
  CHECK(one.OnlyCourse == "K1");
  // Apart from its code, K3 differs from K1 only by its end on 1 January 2026: it is not counted,
  // but Condition still selects it.
  CHECK(SelectValues("CZV", "KOD", one.Condition, { .AllRows = true }) == "K1, K3");
  question.Code = "K2";  // for every field
  CHECK(CountCzvCourses(question).Count == 1);
  // K4 is of 2025, so naming its code does not help while the question asks for 2026.
  question.Code = "K4";
  CHECK(CountCzvCourses(question).Count == 0);
}
