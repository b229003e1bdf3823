/*
 * Fills and joins texts that exist in two languages and reads them back in each.
 */
#include "common/text/wording.h"

#include <doctest/doctest.h>

#include "test_house.h"

TEST_CASE("a wording is filled and joined in both languages, and Czech stands in for missing English") {
  const Wording credits{ "kreditů", "credits" };
  // The first argument itself contains %2, which must come out unchanged and not as 5.
  const Wording line = Wording{ "%1: chybí %2 %3", "%1: %2 %3 missing" }.Arg("A%2", 5, credits);
  CHECK(line.In(Language::Czech) == "A%2: chybí 5 kreditů");
  CHECK(line.In(Language::English) == "A%2: 5 credits missing");
  CHECK((Wording{ "Plán %1, " }.Arg(7) + credits).In(Language::English) == "Plán 7, credits");
}
