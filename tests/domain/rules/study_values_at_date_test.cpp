// Studies of the past, worked out by hand.
#include "domain/rules/study_values_at_date.h"

#include <doctest/doctest.h>

#include "domain/rules/study_history.h"
#include "shown_messages.h"
#include "test_house.h"

// Takes ISO dates, unlike the to_date texts in the SQL here, which put the day first. A text in
// another form gives an invalid QDate and no error.
static QDate Day(const QString& text) { return QDate::fromString(text, "yyyy-MM-dd"); }

// 201 studied year 1 in 2021 and 2022, repeating it, with an individual plan in the spring of 2022; year 2 since 2023,
// interrupted from March to August 2024, and is to be in year 3 from September 2024. 202 spreads year 1 for the third
// academic year. 203 is in year 2 for the second academic year, though it neither repeats nor spreads it.
static const char kStudies[] =
    "insert into STUDIUM (SIDENT, SOIDENT, SDSTUPR, SSTAV, SDSTAV, SDOSTAV, SROC, SSKR, SNROC, SNSTAV, SDNSTAV,"
    " SFST, SDDRUHFST, SDRUH, SFINANCE)"
    " values (201, 1000001, to_date('1.10.2021'), 'P', to_date('1.3.2024'), to_date('31.8.2024'), '2', '2023',"
    " '3', 'S', to_date('1.9.2024'), 'K', to_date('1.10.2022'), 'B', '1');"
    "insert into STUDIUM (SIDENT, SOIDENT, SDSTUPR, SSTAV, SDSTAV, SROC, SSKR)"
    " values (202, 1000001, to_date('1.10.2021'), 'R', to_date('1.10.2023'), '1', '2023');"
    "insert into STUDIUM (SIDENT, SOIDENT, SDSTUPR, SSTAV, SDSTAV, SROC, SSKR, SNROC)"
    " values (203, 1000001, to_date('1.10.2021'), 'S', to_date('1.10.2023'), '2', '2023', '3');"
    "insert into HIST (HID, HIDENT, HTAB, HTYP, HPODTYP, HINFO, HDATUM, HROC, HSKR)"
    " values (921, 201, 'S', 'S', 'S', null, to_date('1.10.2021'), '1', '2021');"
    "insert into HIST (HID, HIDENT, HTAB, HTYP, HPODTYP, HINFO, HDATUM, HROC, HSKR)"
    " values (922, 201, 'S', 'S', 'O', null, to_date('1.10.2022'), '1', '2022');"
    "insert into HIST (HID, HIDENT, HTAB, HTYP, HPODTYP, HINFO, HDATUM, HROC, HSKR)"
    " values (923, 201, 'S', 'S', 'S', null, to_date('1.10.2023'), '2', '2023');"
    "insert into HIST (HID, HIDENT, HTAB, HTYP, HPODTYP, HINFO, HDATUM, HROC, HSKR)"
    " values (924, 201, 'S', 'I', '5', '30.06.2022', to_date('1.2.2022'), '1', '2021');"
    "insert into HIST (HID, HIDENT, HTAB, HTYP, HPODTYP, HINFO, HDATUM, HROC, HSKR)"
    " values (925, 201, 'S', 'M', 'F', 'P', to_date('1.10.2021'), '1', '2021');"
    "insert into HIST (HID, HIDENT, HTAB, HTYP, HPODTYP, HINFO, HDATUM, HROC, HSKR)"
    " values (926, 201, 'S', 'M', 'F', 'D', to_date('1.2.2022'), '1', '2021');"
    "insert into HIST (HID, HIDENT, HTAB, HTYP, HPODTYP, HINFO, HDATUM, HROC, HSKR)"
    " values (927, 202, 'S', 'S', 'R', null, to_date('1.10.2021'), '1', '2021');"
    "insert into HIST (HID, HIDENT, HTAB, HTYP, HPODTYP, HINFO, HDATUM, HROC, HSKR)"
    " values (928, 202, 'S', 'S', 'R', null, to_date('1.10.2022'), '1', '2022');"
    "insert into HIST (HID, HIDENT, HTAB, HTYP, HPODTYP, HINFO, HDATUM, HROC, HSKR)"
    " values (929, 203, 'S', 'S', 'S', null, to_date('1.10.2021'), '1', '2021');"
    "insert into HIST (HID, HIDENT, HTAB, HTYP, HPODTYP, HINFO, HDATUM, HROC, HSKR)"
    " values (930, 203, 'S', 'S', 'S', null, to_date('1.10.2022'), '2', '2022');";

// The answer is put together from two places: HIST holds the former states with the day each
// began, and STUDIUM holds the current one from SDSTAV to SDOSTAV. A day before the first state,
// or a study that does not exist, gives an empty text.
TEST_CASE("study values: what held on a day") {
  TestHouse house(kStudies);
  struct Case {
    int Study;
    StudyValue What;
    QString Date, Value;
  };
  using enum StudyValue;
  // On 2024-09-01 the state is empty but the year is already "3": a planned state is not reported,
  // while a planned year with a date is. For the form, HINFO "D" is dated 2022-02-01 and holds
  // from 2 February, whereas the current "K" holds from SDDRUHFST itself. An individual plan runs
  // through the last day, written in its HINFO, so 30 June still gives "5" and 1 July nothing.
  for (const Case& c : { Case{ 201, State, "2021-09-30", "" }, Case{ 201, State, "2022-05-01", "S" },
                         Case{ 201, State, "2022-12-24", "O" }, Case{ 201, State, "2024-02-29", "S" },
                         Case{ 201, State, "2024-03-01", "P" }, Case{ 201, State, "2024-08-31", "P" },
                         Case{ 201, State, "2024-09-01", "" },
                         Case{ 201, Form, "2022-02-01", "P" },  // a former value holds from the day after
                         Case{ 201, Form, "2022-02-02", "D" }, Case{ 201, Form, "2022-10-01", "K" },
                         Case{ 201, IndividualPlan, "2022-06-30", "5" }, Case{ 201, IndividualPlan, "2022-07-01", "" },
                         Case{ 201, YearOfStudy, "2021-09-30", "" }, Case{ 201, YearOfStudy, "2023-09-30", "1" },
                         Case{ 201, YearOfStudy, "2023-10-01", "2" },
                         // Planned without a date.
                         Case{ 201, YearOfStudy, "2024-09-01", "3" }, Case{ 203, YearOfStudy, "2024-09-01", "2" },
                         Case{ 201, SameYearAsYearBefore, "2022-12-24", "1" },
                         Case{ 201, SameYearAsYearBefore, "2023-12-24", "0" }, Case{ 999, State, "2023-12-24", "" } }) {
    CAPTURE(c.Study);
    CAPTURE(int(c.What));
    CAPTURE(c.Date);
    CHECK(GetStudyValueAtDate(c.Study, c.What, Day(c.Date)) == c.Value);
  }
  // 201 studies until 29 February 2024 and is interrupted from 1 March, so February counts and
  // March does not. 202 has no SDOSTAV, so its current state reaches as far as 2030.
  CHECK(WasStudyActiveInMonth(201, 2, 2024));
  CHECK_FALSE(WasStudyActiveInMonth(201, 3, 2024));
  CHECK(WasStudyActiveInMonth(202, 3, 2030));
  CHECK_FALSE(WasStudyActiveInMonth(999, 3, 2024));
}

TEST_CASE("study values: in which months there is no study") {
  TestHouse house(QString(kStudies) + R"(
    insert into BUDSSTAV (BID, BSIDENT, BSTAV, BSTAVOD) values (1, 202, 'P', date '2027-02-15');
    insert into BUDSSTAV (BID, BSIDENT, BSTAV, BSTAVOD) values (2, 202, 'P', date '2026-11-01'))");  // long since
  const QStringList months{ "202612", "202701", "202702", "202703" };
  // The interruption planned for 15 February takes out the whole of February, though the study
  // still runs in its first half. The row from November 2026 has no effect, or December and
  // January would be missing too.
  CHECK(MonthsWithoutStudy(202, months) == months.mid(2));
  CHECK(MonthsWithoutStudy(203, months).isEmpty());

  // The month in which a study starts counts as studied even from the 12th, so only December is
  // missing.
  house.Run("update STUDIUM set SDSTUPR = date '2027-01-12' where SIDENT = 203");
  CHECK(MonthsWithoutStudy(203, months) == months.first(1));
  // A history row of type '*' names in HINFO the study that this one continues. 202 has run since
  // 2021 and so covers December for 203. Its own interruption from February does no harm, because
  // 203 itself is running by then.
  house.Run("insert into HIST (HIDENT, HTAB, HTYP, HINFO, HPOZN) values (203, 'S', '*', '202', 'Převod z progr: B')");
  CHECK(MonthsWithoutStudy(203, months).isEmpty());
  // With 202 starting in January as well, neither of the linked studies covers December, and it is
  // missing again.
  house.Run("update STUDIUM set SDSTUPR = date '2027-01-05' where SIDENT = 202");  // nor did he study before that one
  CHECK(MonthsWithoutStudy(203, months) == months.first(1));
}

// GetYearOfStudyInfo answers each question with one text, which may be a code ("Ih", "R"), an
// academic year ("2022") or an error beginning "Chyba:". A caller that tests only for an empty
// text would take the error for a fact. It comes up here for 202 and 203, whose current year of
// study has no dated end; year 2 of 201 has a next state dated 2024-09-01 and gives no error.
TEST_CASE("study values: how a year of study went") {
  TestHouse house(kStudies);
  struct Case {
    int Study, Year;
    QString Plain, Plan, Repeated, Spread;
  };
  for (const Case& c : { Case{ 201, 1, "", "Ih", "2022", "" }, Case{ 201, 2, "", "", "", "" },
                         Case{ 202, 1, "", "Chyba: konec useku=0", "", "R" },
                         Case{ 203, 2, "", "Chyba: konec useku=0", "", "" }, Case{ 203, 0, "", "", "", "" } }) {
    CAPTURE(c.Study);
    CAPTURE(c.Year);
    CHECK(GetYearOfStudyInfo(c.Study, YearOfStudyFact::TwoYearsPlain, c.Year) == c.Plain);
    CHECK(GetYearOfStudyInfo(c.Study, YearOfStudyFact::IndividualPlan, c.Year) == c.Plan);
    CHECK(GetYearOfStudyInfo(c.Study, YearOfStudyFact::Repeated, c.Year) == c.Repeated);
    CHECK(GetYearOfStudyInfo(c.Study, YearOfStudyFact::Spread, c.Year) == c.Spread);
  }
  // The pair passed in is what comes back for a bound that is not known, and the year 2000 makes
  // it easy to recognise. Year 1 has both bounds of its own, ending the day before year 2 begins
  // on 2023-10-01. Year 2 has no later year in the history, so it returns the given end.
  const StudyYearPeriod year = GetStudyYearPeriod(201, 1, { Day("2000-01-01"), Day("2000-12-31") });
  CHECK(year.Start == Day("2021-10-01"));
  CHECK(year.End == Day("2023-09-30"));
  CHECK(GetStudyYearPeriod(201, 2, { Day("2000-01-01"), Day("2000-12-31") }).End == Day("2000-12-31"));
}

TEST_CASE("study history: rules of merit scholarships") {
  TestHouse house(kStudies);
  // A rule set to 1 leaves the study out ("nepocitat"), and one set to 2 hands it over for a
  // decision by hand ("resit individualne"). With RuleRepeat = 1, study 201 is left out in
  // December 2022; with RuleSpreadTwoYears = 2, study 202 is marked Individual.
  ScholarshipRuleSettings out{ .AcademicYear = 2023,
                               .RuleIsp = 1,
                               .RuleRepeat = 1,
                               .RuleSpreadFirstYear = 1,
                               .RuleSpreadTwoYears = 2,
                               .RuleSameSectionOverYear = 2,
                               .RulePrevIsp = 2,
                               .RulePrevRepeat = 1,
                               .RulePrevRepeatOther = 0,
                               .RulePrevSpreadTwoYears = 1,
                               .RulePrevSpreadOneYear = 1,
                               .RulePrevTwoYears = 1 };
  struct Case {
    int Study, YearOfStudy;
    QString Date, Notes, PreviousResult;
    bool Individual;
  };
  // Notes gather every rule that applies, each closed by '#'. In year 2, study 201 meets two rules
  // about the year before, and the one set to 2 is enough to make it Individual. 203 entered year
  // 2 in October 2022, so by December 2023 it has been there for more than a year.
  for (const Case& c :
       { Case{ 201, 1, "2022-03-01", "RD: studuje ISP - nepocitat#", "", false },
         Case{ 201, 1, "2022-12-24", "RD: opakuje - nepocitat#", "O", false },
         Case{ 201, 2, "2023-12-24", "PU: studoval ISP (Ih) - resit individualne#PU: opakoval PU - nepocitat#", "2022",
               true },
         Case{ 202, 1, "2023-12-24", "RD: rozklada 2 a vice let - resit individualne#", "", true },
         Case{ 203, 2, "2023-12-24", "RD: studuje stejny usek vic jak rok - resit individualne#", "", true },
         Case{ 203, 1, "2021-12-24", "", "", false } }) {
    CAPTURE(c.Study);
    CAPTURE(c.Date);
    const StudyHistoryAnswer answer =
        CheckStudyHistoryRules({ .Study = c.Study, .YearOfStudy = c.YearOfStudy, .KeyDate = Day(c.Date) }, out);
    CHECK(answer.Notes == c.Notes);
    CHECK(answer.PreviousResult == c.PreviousResult);
    CHECK(answer.Individual == c.Individual);
    // Any note takes the study out of the count, also one that only asks for a decision by hand.
    CHECK(answer.Counted == c.Notes.isEmpty());
  }
  // Settings left at their defaults exclude nothing, but the repeated year is still reported:
  // PreviousResult tells what happened, whatever the rules make of it.
  const StudyHistoryAnswer lenient =
      CheckStudyHistoryRules({ .Study = 201, .YearOfStudy = 2, .KeyDate = Day("2023-12-24") }, {});
  CHECK(lenient.Counted);
  CHECK(lenient.PreviousResult == "2022");
}

TEST_CASE("study values: deadlines of the written paper") {
  TestHouse house(kStudies);
  // 31 January is cut to the last day of February, and December passes into the next year. 24
  // September moves by a plain month, while the 25th goes to the end of October.
  for (const auto& [date, shifted] : { std::pair("2023-01-31", "2023-02-28"), std::pair("2024-09-25", "2024-10-31"),
                                       std::pair("2024-09-24", "2024-10-24"), std::pair("2024-12-15", "2025-01-15") }) {
    CHECK(ShiftOneMonth(Day(date)).toString("yyyy-MM-dd") == shifted);
  }
  ShownMessages said;
  QString error;
  // The end belongs to the academic year after the one given, moved on by a month. For 2040 the
  // message below names the year 2041 and falls back to 30.9.2042, which ShiftOneMonth's rule for
  // late September turns into 2042-10-31.
  CHECK(GetAcademicYearEnd("90010", 2025, error) == Day("2027-10-31"));
  CHECK(said.Take() == "");
  CHECK(GetAcademicYearEnd("90010", 2040, error) == Day("2042-10-31"));
  CHECK(said.Take() == "Neexistuje datum konce akad. roku 2041 pro fakultu 90010. Bude použito 30.9.2042");

  house.Run("update STUDIUM set SROC = '4' where SIDENT = 201");
  // With year 4 only in STUDIUM, the entry is the start of the current state, 2024-03-01, and the
  // year comes from SSKR. Once a history row has year 4 too, its earlier date wins. A study that
  // has not reached year 4 gives 0.
  CHECK(GetFourthYearEntry(201).Year == 2023);
  CHECK(GetFourthYearEntry(201).Date == Day("2024-03-01"));
  house.Run("update HIST set HROC = '4' where HID = 922");
  CHECK(GetFourthYearEntry(201).Date == Day("2022-10-01"));
  CHECK(GetFourthYearEntry(202).Year == 0);
}
