// Interruptions of studies, worked out by hand.
#include "domain/rules/interruption_days.h"

#include <doctest/doctest.h>

#include "domain/rules/study_values_at_date.h"
#include "failing_statement.h"
#include "platform/data/query.h"
#include "shown_messages.h"
#include "test_house.h"

static QDate Day(const QString& text) { return QDate::fromString(text, "yyyy-MM-dd"); }

// 101 was interrupted from March to August 2024 (184 days) and goes on; 102 is still interrupted then and will go on;
// 103 will be interrupted; 104 was left after two months of interruption; 105 is interrupted and has no history.
static const char kStudies[] =
    "insert into STUDIUM (SIDENT, SDSTUPR, SSTAV, SDSTAV) values (101, to_date('1.10.2023'), 'S', to_date('1.9.2024'));"
    "insert into STUDIUM (SIDENT, SDSTUPR, SSTAV, SPSTAV, SDSTAV, SDOSTAV)"
    " values (102, to_date('1.10.2023'), 'P', '2', to_date('1.3.2024'), to_date('31.8.2024'));"
    "insert into STUDIUM (SIDENT, SDSTUPR, SSTAV, SDSTAV, SNSTAV, SNPSTAV, SDNSTAV, SDONSTAV)"
    " values (103, to_date('1.10.2023'), 'S', to_date('1.10.2023'), 'P', '1', to_date('1.3.2024'),"
    " to_date('31.8.2024'));"
    "insert into STUDIUM (SIDENT, SDSTUPR, SSTAV, SDSTAV) values (104, to_date('1.10.2023'), 'Z', to_date('1.5.2024'));"
    "insert into STUDIUM (SIDENT, SDSTUPR, SSTAV, SPSTAV, SDSTAV, SDOSTAV)"
    " values (105, to_date('1.10.2023'), 'P', '2', to_date('1.3.2024'), to_date('31.8.2024'));"
    "insert into HIST (HID, HIDENT, HTAB, HTYP, HPODTYP, HINFO, HDATUM, HTRIDA)"
    " values (901, 101, 'S', 'S', 'S', null, to_date('1.10.2023'), '6');"
    "insert into HIST (HID, HIDENT, HTAB, HTYP, HPODTYP, HINFO, HDATUM, HTRIDA)"
    " values (902, 101, 'S', 'S', 'P', '1', to_date('1.3.2024'), '6');"
    "insert into HIST (HID, HIDENT, HTAB, HTYP, HPODTYP, HINFO, HDATUM, HTRIDA)"
    " values (903, 101, 'S', 'S', 'P', '1', to_date('1.11.2023'), '7');"
    "insert into HIST (HID, HIDENT, HTAB, HTYP, HPODTYP, HINFO, HDATUM, HTRIDA)"
    " values (904, 102, 'S', 'S', 'S', null, to_date('1.10.2023'), null);"
    "insert into HIST (HID, HIDENT, HTAB, HTYP, HPODTYP, HINFO, HDATUM, HTRIDA)"
    " values (905, 104, 'S', 'S', 'S', null, to_date('1.10.2023'), '6');"
    "insert into HIST (HID, HIDENT, HTAB, HTYP, HPODTYP, HINFO, HDATUM, HTRIDA)"
    " values (906, 104, 'S', 'S', 'P', '1', to_date('1.3.2024'), '6');";

TEST_CASE("interruptions: days in a period") {
  TestHouse house(kStudies);
  struct Case {
    int Study;
    QString From, To, Reasons;
    int Days;
  };
  for (const Case& c :
       { Case{ 101, "2023-10-01", "2024-12-31", "*", 184 }, Case{ 101, "2023-10-01", "2024-12-31", "*2*M*", 0 },
         Case{ 101, "2024-06-01", "2024-07-31", "*1*2*", 61 },  // inside: June and July
         Case{ 101, "2024-09-01", "2024-12-31", "*", 0 },
         Case{ 102, "2023-10-01", "2024-04-30", "*", 61 },  // still lasts: March and April
         // Since before the period: from the one day to the other.
         Case{ 102, "2024-04-01", "2024-04-30", "*", 29 }, Case{ 102, "2023-10-01", "2024-12-31", "*", 184 },
         Case{ 102, "2024-09-01", "2024-12-31", "*", 0 },
         // The time before the planned interruption was studied.
         Case{ 103, "2023-10-01", "2024-06-30", "*", 122 }, Case{ 104, "2023-10-01", "2024-12-31", "*", 61 },
         Case{ 104, "2024-06-01", "2024-12-31", "*", 0 }, Case{ 105, "2023-10-01", "2024-04-30", "*", 61 },
         Case{ 999, "2023-10-01", "2024-04-30", "*", 0 } }) {
    CAPTURE(c.Study);
    CAPTURE(c.From);
    CHECK(CountInterruptionDays({ .Study = c.Study, .From = Day(c.From), .To = Day(c.To), .Reasons = c.Reasons }) ==
          c.Days);
  }
}

TEST_CASE("interruptions: a change that is being edited counts from its day, what is stored before it") {
  TestHouse house(kStudies);
  Query row;
  row.SetSql("select * from STUDIUM where SIDENT = 101");
  row.Open();
  InterruptionQuery edited{ .Study = 101,
                            .From = Day("2023-10-01"),
                            .To = Day("2025-03-31"),
                            .Row = &row,
                            .State = "P",
                            .Reason = "2",
                            .StateDate = Day("2025-01-01"),
                            .StateEndDate = Day("2025-06-30"),
                            .OldState = "S" };
  CHECK(CountInterruptionDaysInPeriod(edited) == 184 + 89);
  edited.Reasons = "*2*";
  CHECK(CountInterruptionDaysInPeriod(edited) == 89);
  edited.Reasons = "*";
  edited.From = Day("2025-03-01");  // the change is older than the period
  CHECK(CountInterruptionDaysInPeriod(edited) == 30);
  // A graduation that is entered on its own day, long after he came back.
  edited.From = Day("2023-10-01");
  edited.State = "A";
  edited.StateDate = edited.To;
  CHECK(CountInterruptionDaysInPeriod(edited) == 184);
}

TEST_CASE("interruptions: what cannot be read is told") {
  TestHouse house(kStudies);
  QStringList errors;
  std::optional<FailingStatement> failing(std::in_place, house, 2);
  CHECK(CountInterruptionDays(
            { .Study = 101, .From = Day("2023-10-01"), .To = Day("2024-12-31"), .Errors = &errors }) == 0);
  REQUIRE(errors.size() == 1);
  CHECK(errors[0].startsWith("Nelze zpracovat data v průběhu studia: "));
  ShownMessages said;
  failing.emplace(house, 2);
  CountInterruptionDays({ .Study = 101, .From = Day("2023-10-01"), .To = Day("2024-12-31") });
  CHECK(said.Take() == errors[0].toStdString());
}

TEST_CASE("interruptions: a deadline moves by the days that were lost") {
  TestHouse house(kStudies);
  struct Case {
    int Study;
    QString From, Deadline, Extended;
  };
  for (const Case& c : { Case{ 101, "2023-10-01", "2024-02-29", "2024-02-29" },  // before the interruption
                         Case{ 101, "2023-10-01", "2024-03-31", "2024-10-01" },  // March is left for September
                         Case{ 101, "2023-10-01", "2024-12-31", "2025-07-03" },  // all 184 days
                         // Begins on its own deadline while interrupted.
                         Case{ 101, "2024-05-15", "2024-05-15", "2024-09-01" },
                         Case{ 102, "2023-10-01", "2024-08-31", "2025-03-03" },  // on the last day of the interruption
                         Case{ 103, "2023-10-01", "2024-03-31", "2024-10-01" },  // only planned
                         Case{ 104, "2023-10-01", "2024-03-31", "2024-05-31" } }) {
    CAPTURE(c.Study);
    CAPTURE(c.Deadline);
    CHECK(ExtendByInterruptions(c.Study, Day(c.From), Day(c.Deadline)).toString("yyyy-MM-dd") == c.Extended);
  }
}
