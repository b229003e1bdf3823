/*
 * Checks how lists of codes between stars and "code=value" pairs are matched, above all that
 * something empty never counts as a match.
 */
#include "shell/organisation_settings.h"

#include <doctest/doctest.h>

TEST_CASE("settings: an unset list or code matches nothing, a single star everything") {
  struct {
    // Codes match whole: "9002" is not found in "*90020*". Even the single star refuses an empty
    // code.
    const char *Stars, *Code;
    bool Matches;
  } cases[] = { { "*90010*90020*", "90020", true },
                { "*90010*90020*", "9002", false },
                { "*90010*", "", false },
                { "", "90010", false },
                { "", "", false },
                { "*", "90010", true },
                { "*", "", false } };
  for (const auto& one : cases)
    CHECK_MESSAGE(CodeList{ one.Stars }.Contains(one.Code) == one.Matches, one.Stars, " ", one.Code);
  CHECK_FALSE(SameCode("", ""));
  CHECK(ValueOfCode("6400=101;D=116", "D") == "116");
  CHECK(ValueOfCode("6400=101;D=116", "").isEmpty());
}
