/*
 * Checks CheckMinimumVersion against a table of lowest versions and deadlines, with the running
 * version set to 25.02.0.1. At login the function gets the open PARINST query and says whether the
 * program may start. While the program runs it gets a timer instead, lets the work go on and sets
 * the interval to the next check.
 */
#include "common/version_check.h"

#include <doctest/doctest.h>

#include "platform/data/query.h"
#include "platform/ui/forms.h"
#include "shell/session_state.h"
#include "shown_messages.h"
#include "test_house.h"

constexpr int kQuarter = 900'000, kHour = 3'600'000;

TEST_CASE("The lowest version that an installation allows") {
  TestHouse house;
  const auto restore = qScopeGuard([version = ExeVersion] { ExeVersion = version; });
  ExeVersion = "25.02.0.1";
  const char advice[] = "Používáte starší verzi programu.\nCo nejdříve si nainstalujte verzi alespoň ";
  struct Case {
    const char *Lowest, *Deadline;  // today is 21. 12. 2026
    bool AtLogin, MayRun;
    std::string Says;
    int Next;
  };
  const Case cases[] = {
    { "", "", true, true, "", 0 },
    { "25.02.9.9", "", true, true, "", 0 },
    { "9.10", "", true, true, "", 0 },
    { "25.03", "", true, true, advice + std::string("25.03 !"), 0 },
    { "26.01", "", true, false, "Nainstalujte si verzi alespoň 26.01", 0 },
    { "26.01", "2026-12-22", true, true, advice + std::string("26.01 !"), 0 },
    { "25.03", "2026-12-20", true, false, "UKONČUJI PROGRAM...\nJe nutné nainstalovat verzi alespoň 25.03 !", 0 },
    { "", "", false, true, "", kHour },
    { "25.03", "", false, true, advice + std::string("25.03 !"), kHour },
    { "25.03", "2026-12-22", false, true, advice + std::string("25.03 !"), kQuarter },
    { "25.03", "2026-12-20", false, true,
      "Za 15 minut bude program ukončen z důvodu neaktuálnosti. Nainstalujte si verzi alespoň 25.03", kQuarter + 1 },
  };
  ShownMessages said;
  for (const Case& test : cases) {
    CAPTURE(test.Lowest);
    CAPTURE(test.Deadline);
    house.Run(QString("UPDATE PARINST SET PISVERZE = '%1', PISDVERZE = TO_DATE('%2', 'YYYY-MM-DD')")
                  .arg(test.Lowest, test.Deadline));
    TTimer timer("TimerVerze", nullptr);
    timer.SetInterval(kQuarter);
    Query installation;
    installation.SetSql("SELECT * FROM PARINST");
    installation.Open();
    CHECK(CheckMinimumVersion(test.AtLogin ? &installation : nullptr, test.AtLogin ? nullptr : &timer) == test.MayRun);
    CHECK(said.Take() == test.Says);
    if (!test.AtLogin) CHECK(timer.Interval() == test.Next);
  }
}
