/*
 * Checks the calendar rules and the reading and writing of dates, largely through tables of input
 * and expected text. Day and Shown convert between QDate and the yyyy-MM-dd form. An invalid date
 * is shown as empty text, which is how the tables write a refusal.
 */
#include "common/text/dates_and_holidays.h"

#include <doctest/doctest.h>

#include "platform/typed_date.h"
#include "test_house.h"

static QDate Day(const QString& text) { return QDate::fromString(text, "yyyy-MM-dd"); }
static QString Shown(const QDate& date) { return date.toString("yyyy-MM-dd"); }

TEST_CASE("dates: public holidays with the movable feasts") {
  for (const char* easterMonday : { "1961-04-03", "2000-04-24", "2008-03-24", "2011-04-25", "2019-04-22", "2024-04-01",
                                    "2025-04-21", "2038-04-26" }) {
    CHECK(Shown(GetEasterMonday(Day(easterMonday).year())) == easterMonday);
  }
  struct Case {
    QString Day;
    bool Holiday, Off;
  };
  // Saturday 19 April 2025 lies between Good Friday and Easter Monday: it is no holiday, yet a day
  // off.
  for (const Case& c :
       { Case{ "2025-04-18", true, true }, Case{ "2025-04-21", true, true }, Case{ "2025-04-19", false, true },
         Case{ "2025-04-22", false, false }, Case{ "2024-05-08", true, true }, Case{ "2024-05-09", false, false },
         Case{ "2024-10-28", true, true }, Case{ "2024-12-24", true, true } }) {
    CAPTURE(c.Day);
    CHECK(IsHoliday(Day(c.Day)) == c.Holiday);
    CHECK(IsNonWorkingDay(Day(c.Day)) == c.Off);
  }
}

TEST_CASE("dates: moving by months and days") {
  struct Case {
    QString From;
    DateMove Move;
    QString To;
  };
  // Months move first and the day is cut to the length of the month: 31 January plus one month
  // gives 29 February 2024. Day then sets the day, with -1 for the last one, and Days is added at
  // the end: 20 November goes to 20 December, 1 December and 10 December.
  for (const Case& c :
       { Case{ "2024-01-31", { .Months = 1 }, "2024-02-29" }, Case{ "2023-02-15", { .Day = -1 }, "2023-02-28" },
         Case{ "2023-12-15", { .Months = 2, .Day = 31 }, "2024-02-29" },
         Case{ "2024-03-31", { .Months = -13 }, "2023-02-28" },
         Case{ "2024-11-20", { .Months = 1, .Day = 1, .Days = 9 }, "2024-12-10" },
         Case{ "2024-05-12", { .SkipBack = true }, "2024-05-10" },  // Sunday
         // Easter Monday: back over the whole feast.
         Case{ "2025-04-21", { .SkipBack = true }, "2025-04-17" } }) {
    CAPTURE(c.From);
    CHECK(Shown(AddMonthsAndDays(Day(c.From), c.Move)) == c.To);
  }
}

TEST_CASE("dates: as people and files write them") {
  // The year of the fixed clock completes 1.2. to 2026.
  const TestHouse house({}, "2026-12-21 10:00:00");
  struct Typed {
    QString Text, Date;  // "" = refused
  };
  for (const Typed& c :
       { Typed{ "1.2.2024", "2024-02-01" }, Typed{ " 01. 02. 2024 ", "2024-02-01" }, Typed{ "1.2.24", "2024-02-01" },
         Typed{ "1.2.85", "1985-02-01" }, Typed{ "1.2.", "2026-02-01" }, Typed{ "30.2.2024", "" },
         Typed{ "1.2.2024 8:00", "" }, Typed{ "včera", "" } }) {
    CAPTURE(c.Text);
    QDate date;
    CHECK(TryTextToDate(c.Text, date) == !c.Date.isEmpty());
    CHECK(Shown(date) == c.Date);
  }
  CHECK(TextToDate("").isNull());
  CHECK_THROWS_AS(TextToDate("30.2.2024"), Error);

  // Here the time may stop at the hour, and the unreadable seconds of 7:05:x count as zero, but a
  // date without a year is refused.
  for (const Typed& c :
       { Typed{ "1.2.2024", "2024-02-01 00:00:00" }, Typed{ "1.2.2024 13:45", "2024-02-01 13:45:00" },
         Typed{ "1.2.2024 7", "2024-02-01 07:00:00" }, Typed{ "1.2.2024 7:05:x", "2024-02-01 07:05:00" },
         Typed{ "1.2.", "" }, Typed{ "1.2.2024 25:00", "" }, Typed{ "31.11.2024", "" } }) {
    CAPTURE(c.Text);
    const std::optional<QDateTime> time = ParseDateTime(c.Text);
    CHECK(time.has_value() == !c.Date.isEmpty());
    CHECK((time ? time->toString("yyyy-MM-dd HH:mm:ss") : QString()) == c.Date);
  }
  // This function returns no optional: a refused text comes back as an invalid time, which is
  // formatted as empty text.
  for (const Typed& c : { Typed{ "1.2.24", "2024-02-01 00:00:00" }, Typed{ "1. 2. 24", "2024-02-01 00:00:00" },
                          Typed{ "1. 2. 24 8:30", "2024-02-01 08:30:00" }, Typed{ "1.2.24 25:00", "" } }) {
    CHECK(ReadTypedDateTime(c.Text).toString("yyyy-MM-dd HH:mm:ss") == c.Date);
  }
  // Empty text is accepted as a null time, unlike a refused text, which gives no value.
  CHECK(ParseDateTime("").value().isNull());
  CHECK(YyyymmddToDate("20240201") == Day("2024-02-01"));
  CHECK_FALSE(YyyymmddToDate("20240230").has_value());

  const QDateTime time(Day("2024-01-05"), QTime(14, 30));
  CHECK(FormatDateTimeLang(true, "MMMM d, yyyy 'at' hh:mm AP", time) == "January 5, 2024 at 02:30 PM");
  CHECK(FormatDateTimeLang(false, "d. MMMM yyyy", time) == "5. ledna 2024");
  CHECK(FormatDateTimeLang(false, "d. MMMM yyyy", {}) == "");
}
