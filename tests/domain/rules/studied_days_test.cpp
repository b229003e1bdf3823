// Studied time that fees stand on, worked out by hand.
#include "domain/rules/studied_days.h"

#include <doctest/doctest.h>

#include "domain/rules/study_history.h"
#include "shell/organisation_settings.h"
#include "test_house.h"

// Checks the count of studied days against periods added up by hand. The test writes history,
// leaves and the clock into the database, then passes the study's dates and states in a query, and
// the counter returns the days and can hand back the periods they came from. Ranges include their
// first day and exclude their last, and a running period ends tomorrow so that today counts. The
// cases build on one another, so the order of the inserts matters.
static QDate Day(const QString& text) { return QDate::fromString(text, "yyyy-MM-dd"); }

// The periods are optional: a caller that wants only the number gets a throwaway object, and the
// last study found is dropped.
static int Count(const StudiedDaysQuery& query, StudyPeriods* periods = nullptr) {
  StudyPeriods own;
  int lastStudy = 0;
  return CountStudiedDays(periods ? *periods : own, query, lastStudy);
}

TEST_CASE("studied days: without interruptions and parental leave") {
  // From October to February (151 days), and from September up to tomorrow (112 days).
  TestHouse house(
      "insert into STUDIUM (SIDENT, SOIDENT, SDSTUPR, SSTAV, SDSTAV)"
      " values (301, 1000001, to_date('1.10.2025'), 'S', to_date('1.9.2026'));"
      "insert into HIST (HID, HIDENT, HTAB, HTYP, HPODTYP, HDATUM)"
      " values (941, 301, 'S', 'S', 'S', to_date('1.10.2025'));"
      "insert into HIST (HID, HIDENT, HTAB, HTYP, HPODTYP, HDATUM)"
      " values (942, 301, 'S', 'S', 'P', to_date('1.3.2026'));",
      "2026-12-21 10:00:00");
  // The history gives S from 1 October and P from 1 March, which closes the first period. The
  // current state S from 1 September opens the second.
  const StudiedDaysQuery study{ .Study = 301,
                                .FromDate = Day("2025-10-01"),
                                .StateDate = Day("2026-09-01"),
                                .InitialState = "S",
                                .CurrentState = "S" };
  StudyPeriods periods;
  // October to February is 31 + 30 + 31 + 31 + 28 = 151 days. September to 21 December is 30 + 31
  // + 30 + 21 = 112.
  CHECK(Count(study, &periods) == 151 + 112);
  CHECK((periods.Category3 == DayRanges{ { DayNumber(Day("2025-10-01")), DayNumber(Day("2026-03-01")) },
                                         { DayNumber(Day("2026-09-01")), DayNumber(Day("2026-12-22")) } }));
  CHECK(periods.Category4 == periods.Category3);
  CHECK(periods.Categories[2].Total == 151);  // the running period is not in it yet
  CHECK(periods.Categories[2].Start == Day("2026-09-01"));

  StudiedDaysQuery interrupted = study;
  // The state that began on 1 September is now P, so nothing after 1 March counts.
  interrupted.CurrentState = "P";
  CHECK(Count(interrupted) == 151);
  // A start after the end of the only studied period, in state P, leaves no day at all.
  interrupted.FromDate = Day("2026-04-01");
  interrupted.InitialState = "P";
  CHECK(Count(interrupted) == 0);

  // Advanced ahead of a year that begins in February: he has studied up to tomorrow.
  StudiedDaysQuery ahead = study;
  ahead.FromDate = Day("2026-09-01");
  // The current state starts only in the future, so InitialState decides for the days from 1
  // September until tomorrow.
  ahead.StateDate = Day("2027-02-01");
  StudyPeriods untilTomorrow;
  CHECK(Count(ahead, &untilTomorrow) == 112);
  // Merged first, so that the comparison does not depend on how many pieces the period was
  // collected in.
  MergeRanges(untilTomorrow.Category3);
  CHECK((untilTomorrow.Category3 == DayRanges{ { DayNumber(Day("2026-09-01")), DayNumber(Day("2026-12-22")) } }));
  CHECK(untilTomorrow.Categories[2].End == Day("2026-12-22"));

  // Two leaves inside the first period (10 and 15 days; a third row says the same again), one over the end of the
  // second.
  house.Run(
      "insert into OSOBA2RODIC (RID, ROIDENT, RODOD, RODDO)"
      " values (1, 1000001, to_date('1.11.2025'), to_date('10.11.2025'));"
      "insert into OSOBA2RODIC (RID, ROIDENT, RODOD, RODDO)"
      " values (2, 1000001, to_date('10.2.2026'), to_date('24.2.2026'));"
      "insert into OSOBA2RODIC (RID, ROIDENT, RODOD, RODDO)"
      " values (3, 1000001, to_date('15.2.2026'), to_date('24.2.2026'));"
      "insert into OSOBA2RODIC (RID, ROIDENT, RODOD, RODDO)"
      " values (4, 1000001, to_date('1.12.2026'), to_date('31.1.2027'));"
      "insert into OSOBA2RODIC (RID, ROIDENT, RODOD, RODDO, PLATNY)"  // the office has cancelled it
      " values (6, 1000001, to_date('1.9.2025'), to_date('31.3.2026'), 'N');");
  // The first two leaves take 10 + 15 = 25 days from the 151. The third lies wholly inside the
  // second and must not be deducted again, and the cancelled row takes nothing.
  CHECK(Count(study) == 151 - 25 + 90);  // 1 September to 30 November
  house.Run(
      "insert into OSOBA2RODIC (RID, ROIDENT, RODOD, RODDO)"
      " values (5, 1000001, to_date('1.9.2025'), to_date('31.3.2026'))");
  // This leave has the dates of the cancelled one but is valid. It covers the whole first period
  // and reaches past both its ends, yet takes no more than the period's own days.
  CHECK(Count(study) == 90);
}

TEST_CASE("studied days: old studies, and what is missing") {
  TestHouse house(
      "insert into STUDIUM (SIDENT, SOIDENT, SSTAV, SDSTAV) values (302, 1000001, 'S', to_date('1.10.1998'));",
      "1999-01-10 10:00:00");
  const StudiedDaysQuery old{ .Study = 302,
                              .FromDate = Day("1998-10-01"),
                              .StateDate = Day("1998-10-01"),
                              .InitialState = "S",
                              .CurrentState = "S" };
  CHECK(Count(old) == 10);  // since the first of January
  const QString before = SettingsForTests().InstallationB;
  SettingsForTests().InstallationB = "90000";
  // With this installation the count runs from the real start: 31 + 30 + 31 days of 1998 and 10 of
  // 1999.
  CHECK(Count(old) == 102);
  SettingsForTests().InstallationB = before;

  // Without a start date the result is 0, and the reason is written to POPCHYBY under the study's
  // number.
  CHECK(Count({ .Study = 302, .StateDate = Day("1998-10-01") }) == 0);
  CHECK(house.Value("select CHYBA from POPCHYBY where IDSTUD = 302 and POLOZKA = 'datumOd'") ==
        "není vyplněno datum odkdy se berou data z HIST");
  int lastStudy = 0;
  CHECK(GetStandardStudyLength({ "90010", "B", "D", "BINF" }, 302, lastStudy) == 30);
  // An unknown field gives no value instead of a zero length, and leaves its own row in POPCHYBY.
  CHECK_FALSE(GetStandardStudyLength({ "90010", "B", "D", "?" }, 302, lastStudy).has_value());
  CHECK(house.Value("select CHYBA from POPCHYBY where IDSTUD = 302 and POLOZKA = 'maxDelka'") ==
        "nenalezena stand. délka studia");
}
