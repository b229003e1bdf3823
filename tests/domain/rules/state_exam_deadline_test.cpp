// Deadlines of the state examination, moved by hand past interruptions, leave and days off.
#include "domain/rules/state_exam_deadline.h"

#include <doctest/doctest.h>

#include "common/text/dates_and_holidays.h"
#include "platform/data/query.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"
#include "test_house.h"

static QDate Day(const QString& text) { return TextToDate(text); }
// An empty term comes out as " - ", which is what the case with the cut-off expects.
static QString Text(const StateExamDeadline& term) { return DateToText(term.Start) + " - " + DateToText(term.End); }

// 101 never stopped. 102 was interrupted from March to June 2024. 103 is interrupted until the end of June 2024.
// 104 was interrupted for 20 days in September 2024 and is again from 10 to 19 April 2025.
static const char kStudies[] =
    "insert into STUDIUM (SIDENT, SOIDENT, SDSTUPR, SSTAV, SDSTAV)"
    " values (101, 1000001, '01.10.2020', 'S', '01.10.2020');"
    "insert into STUDIUM (SIDENT, SDSTUPR, SSTAV, SDSTAV) values (102, '01.10.2020', 'S', '01.10.2024');"
    "insert into STUDIUM (SIDENT, SDSTUPR, SSTAV, SPSTAV, SDSTAV, SDOSTAV)"
    " values (103, '01.10.2020', 'P', '1', '01.03.2024', '30.06.2024');"
    "insert into STUDIUM (SIDENT, SDSTUPR, SSTAV, SPSTAV, SDSTAV, SDOSTAV)"
    " values (104, '01.10.2020', 'P', '1', '10.04.2025', '19.04.2025');"
    "insert into HIST (HID, HIDENT, HTAB, HTYP, HPODTYP, HDATUM) values (901, 102, 'S', 'S', 'S', '01.10.2020');"
    "insert into HIST (HID, HIDENT, HTAB, HTYP, HPODTYP, HDATUM) values (902, 102, 'S', 'S', 'P', '01.03.2024');"
    "insert into HIST (HID, HIDENT, HTAB, HTYP, HPODTYP, HDATUM) values (903, 102, 'S', 'S', 'S', '01.07.2024');"
    "insert into HIST (HID, HIDENT, HTAB, HTYP, HPODTYP, HDATUM) values (904, 104, 'S', 'S', 'S', '01.10.2020');"
    "insert into HIST (HID, HIDENT, HTAB, HTYP, HPODTYP, HDATUM) values (905, 104, 'S', 'S', 'P', '01.09.2024');"
    "insert into HIST (HID, HIDENT, HTAB, HTYP, HPODTYP, HDATUM) values (906, 104, 'S', 'S', 'S', '21.09.2024');";

TEST_CASE("state exam deadline: from the day the conditions were met") {
  TestHouse house(kStudies);
  struct Case {
    int Study;
    QString Met;
    int Months;
    QString Term;
  };
  // A term starts on the first day of the month after the conditions were met, or after the
  // interruption if that ends later. The end moves off a holiday, the start does not: 01.05.2024
  // stands. In the last case 01.04.2025 plus 20 days is 21.04.2025, past the start of the next
  // interruption, whose 10 days lead to 01.05.2025, a holiday, and so to 02.05.2025.
  for (const Case& c : {
           Case{ 101, "15.03.2024", 12, "01.04.2024 - 01.04.2025" },
           Case{ 101, "10.12.2023", 24, "01.01.2024 - 02.01.2026" },  // a new year, and no examination on its first day
           Case{ 101, "20.04.2024", 12, "01.05.2024 - 02.05.2025" },
           Case{ 102, "10.04.2024", 12, "01.07.2024 - 01.07.2025" },  // starts after the interruption
           Case{ 103, "10.04.2024", 12, "01.07.2024 - 01.07.2025" },
           Case{ 104, "10.02.2024", 12, "01.03.2024 - 21.03.2025" },  // 20 days more
           // Which reach the next interruption: 10 more, and a holiday.
           Case{ 104, "15.03.2024", 12, "01.04.2024 - 02.05.2025" },
       }) {
    CAPTURE(c.Study);
    CAPTURE(c.Met);
    CHECK(Text(ComputeStateExamDeadline({ .Study = c.Study, .Months = c.Months, .ConditionsMet = Day(c.Met) })) ==
          c.Term);
  }
  // With no day of conditions the given term is used and its start is kept. The 20 days of
  // September 2024 lengthen the end to 20.10.2024, a Sunday, so it becomes the Monday.
  CHECK(Text(ComputeStateExamDeadline({ .Study = 104, .Otherwise = { Day("01.08.2024"), Day("30.09.2024") } })) ==
        "01.08.2024 - 21.10.2024");
  StateExamDeadlineQuery late{ .Study = 101, .Months = 12, .ConditionsMet = Day("15.03.2024"), .ApplyCutoff = true };
  CHECK(Text(ComputeStateExamDeadline(late)) == " - ");
  // The cut-off goes by today's date, not by the dates of the study: the query that has just given
  // an empty term gives a full one when the clock stands in 2017.
  house.SetNow("2017-09-30 10:00:00");
  CHECK(Text(ComputeStateExamDeadline(late)) == "01.04.2024 - 01.04.2025");
  // The study is now interrupted until 30.01.2025, so the term starts on the very next day and not
  // on the first of a month. One month after the 31st is then cut to the last day of February.
  house.Run("update STUDIUM set SSTAV = 'P', SDSTAV = '01.01.2024', SDOSTAV = '30.01.2025' where SIDENT = 101");
  late.Months = 1;
  CHECK(Text(ComputeStateExamDeadline(late)) == "31.01.2025 - 28.02.2025");  // February has no 31st
}

TEST_CASE("state exam deadline: by academic years") {
  TestHouse house(kStudies);
  struct Case {
    QString Reference;
    bool Plan;
    QString Term;
  };
  // Without a plan these terms start on 1 July: May still gets that of the same year, October
  // waits for the next. With a plan a month can matter: 20.06.2023 gives 01.10.2023, but
  // 20.07.2023 gives a start one year later. The term from 01.02.2024 ends on Monday 03.02.2025
  // because 01.02.2025 is a Saturday.
  for (const Case& c :
       { Case{ "10.05.2023", false, "01.07.2023 - 01.07.2024" }, Case{ "10.10.2023", false, "01.07.2024 - 01.07.2025" },
         Case{ "20.06.2023", true, "01.10.2023 - 01.10.2024" }, Case{ "20.07.2023", true, "01.10.2024 - 01.10.2025" },
         Case{ "20.12.2023", true, "01.02.2024 - 03.02.2025" },
         Case{ "20.01.2024", true, "01.07.2024 - 01.07.2025" } }) {
    CAPTURE(c.Reference);
    CHECK(Text(ComputeStateExamDeadlineByYear(
              { .Study = 101, .Months = 12, .ReferenceDate = Day(c.Reference), .IndividualPlan = c.Plan })) == c.Term);
  }
}

TEST_CASE("state exam deadline: leave during a plan for parenthood") {
  // Two children: the second leave begins before the first one ends. In August 2023 the study was interrupted anyway.
  TestHouse house(
      QString(kStudies) +
      "update STUDIUM set SISP = 'R', SDISP = '01.03.2023', SDOISP = '31.12.2023' where SIDENT = 101;"
      "insert into HIST (HID, HIDENT, HTAB, HTYP, HPODTYP, HINFO, HDATUM)"
      " values (911, 101, 'S', 'I', 'R', '28.02.2023', '01.01.2023');"
      "insert into HIST (HID, HIDENT, HTAB, HTYP, HPODTYP, HDATUM) values (912, 101, 'S', 'S', 'S', '01.10.2020');"
      "insert into HIST (HID, HIDENT, HTAB, HTYP, HPODTYP, HDATUM) values (913, 101, 'S', 'S', 'P', '01.08.2023');"
      "update STUDIUM set SDSTAV = '01.09.2023' where SIDENT = 101;"
      "insert into OSOBA2RODIC (RID, ROIDENT, PLATNY, RODOD, MATEROD, MATERDO)"
      " values (901, 1000001, 'A', '01.01.2023', '01.01.2023', '30.06.2023');"
      "insert into OSOBA2RODIC (RID, ROIDENT, PLATNY, RODOD, MATEROD, MATERDO)"
      " values (902, 1000001, 'A', '01.06.2023', '01.06.2023', '31.10.2023');"
      "insert into OSOBA2RODIC (RID, ROIDENT, PLATNY, RODOD, MATEROD, MATERDO)"
      " values (903, 1000001, 'N', '01.06.2023', '01.06.2023', '31.12.2023');");
  // The open row goes into each question together with the state and its date. That date, 1
  // September 2023, closes the interruption that the history opened on 1 August.
  Query row;
  row.SetSql("select * from STUDIUM where SIDENT = 101");
  row.Open();
  struct Case {
    QString From, To;
    int Days;
  };
  // Days are the distance from the first day to the last: 01.01. to 31.10.2023 is 303, less the 31
  // days of August. The overlap in June counts once; adding the two leaves apart would give 180 +
  // 152. Leave 903 is marked 'N' in PLATNY and does not count, so November and December give 0.
  // August alone is 0 as well, not 30 - 31.
  for (const Case& c : { Case{ "01.01.2023", "31.12.2023", 303 - 31 }, Case{ "01.01.2022", "31.01.2023", 30 },
                         Case{ "01.10.2023", "31.12.2024", 30 }, Case{ "01.08.2023", "31.08.2023", 0 },
                         Case{ "01.11.2023", "31.12.2024", 0 }, Case{ "01.01.2010", "31.03.2013", 0 } }) {
    CAPTURE(c.From);
    CHECK(CountParenthoodLeaveDays({ .Study = 101,
                                     .From = Day(c.From),
                                     .To = Day(c.To),
                                     .Row = &row,
                                     .State = "S",
                                     .StateDate = Day("01.09.2023") }) == c.Days);
  }
  // The second code tells an interruption for parenthood from others; studies 103 and 104 above
  // carry '1'.
  CHECK(IsParenthoodInterruption("P", "2"));
  CHECK_FALSE(IsParenthoodInterruption("P", "1"));
}
