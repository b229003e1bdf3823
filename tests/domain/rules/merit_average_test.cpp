// Averages for merit scholarships: which period counts, whose study, and what the faculties add.
#include "domain/rules/merit_average.h"

#include <doctest/doctest.h>

#include "domain/rules/credit_totals.h"
#include "exams.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"
#include "shown_messages.h"
#include "test_house.h"

static QDate Day(int year, int month, int day) { return { year, month, day }; }

// 301 is in its second year, 302 in the first year of a follow-up of 303, which was finished with a one.
static const QString studies =
    "insert into STUDIUM (SIDENT, SOIDENT, SFAK, SDRUH, SSTUPR, SSTAV, SDSTAV, SROC, SSKR, SDSTUPR)"
    " values (301, 1, '90010', 'B', 'B9001', 'S', '01.10.2026', '2', '2026', '01.10.2025');"
    "insert into STUDIUM (SIDENT, SOIDENT, SFAK, SDRUH, SSTUPR, SSTAV, SDSTAV, SROC, SSKR, SDSTUPR)"
    " values (302, 2, '90010', 'N', 'N9001', 'S', '01.10.2026', '1', '2026', '01.10.2026');"
    "insert into STUDIUM (SIDENT, SOIDENT, SFAK, SDRUH, SSTUPR, SSTAV, SDSTAV, SROC, SSKR, SCVYSL)"
    " values (303, 2, '90010', 'B', 'B9001', 'A', '20.06.2026', '3', '2025', '1');"
    "insert into HIST (HID, HIDENT, HTAB, HTYP, HPODTYP, HDATUM, HROC, HSKR)"
    " values (901, 301, 'S', 'S', 'S', '01.10.2025', '1', '2025');" +
    Insert(301,
           { { .Subject = "INF101", .Result = "1", .AcademicYear = 2025, .Date = "20.01.2026" },
             { .Subject = "INF102", .Result = "2", .AcademicYear = 2025, .Semester = 2, .Date = "20.06.2026" },
             { .Subject = "INF103", .Result = "3", .Type = "B", .AcademicYear = 2025, .Date = "20.06.2026" },
             { .Subject = "INF104", .Result = "1", .AcademicYear = 2025, .Date = "20.11.2026" },
             { .Subject = "INF201", .Result = "3", .YearOfStudy = 2, .AcademicYear = 2026, .Date = "20.10.2026" } }) +
    Insert(303, { { .Subject = "INF301", .Result = "2", .YearOfStudy = 3, .AcademicYear = 2025, .Date = "20.01.2026" },
                  { .Subject = "INF101", .Result = "1", .AcademicYear = 2023, .Date = "20.01.2024" } });

// Builds the query that the tests then change field by field. The decisive day, 31 October 2026,
// lies a month after the period ends, so of the 2025 results of 301 only INF104, dated 20.11.2026,
// comes too late. Positions 10 and 14 of RuleCode, here 'R' and '0', are the ones that the cases
// about period and study overwrite.
static ScholarshipAverageQuery Question(int study) {
  return { .Study = study,
           .Person = 2,
           .Faculty = "90010",
           .Kind = study == 302 ? "N" : "B",
           .Plan = "BINF2020",
           .Programme = "N9001",
           .CreditStudy = true,
           .AcademicYear = 2026,
           .RuleCode = "N000000000R00000000",
           .CreditsMode = 1002,
           .AverageKind = 2310,
           .PeriodStart = Day(2025, 10, 1),
           .PeriodEnd = Day(2026, 9, 30),
           .DecisiveDate = Day(2026, 10, 31) };
}

TEST_CASE("merit average: period and study that count") {
  TestHouse house(studies);
  TParamsF rules = GetFacultyParams("90010");
  // Holds rules by reference, so a flag changed between two checks is in force at the next call.
  // rules itself is a copy, which leaves the parameters held by the program unchanged.
  const auto average = [&](const ScholarshipAverageQuery& query) {
    return ComputeScholarshipAverage(query, rules).Average;
  };
  // Averages are in hundredths. With this flag on, INF103, the record of type B, counts too: (1 +
  // 2 + 3) / 3 gives 200. INF104 would lower it to 175 if its late date did not keep it out.
  rules.pmPSsouborne = true;
  ScholarshipAverageQuery query = Question(301);
  CHECK(average(query) == 200);  // the first year as it was known on the decisive day
  // Puts 90010 under the rule of another faculty for one check and keeps the old code, which has
  // to be back before the next check expects a plain average.
  const QString byCredits = std::exchange(SettingsForTests().OrgFac11, "90010");
  CHECK(average(query) == 2666);  // ten times 200 * 100 / (60 + the 15 credits of known subjects obtained by that day)
  SettingsForTests().OrgFac11 = byCredits;
  // Without INF103 the rest is (1 + 2) / 2, which is 150.
  rules.pmPSsouborne = false;
  CHECK(average(query) == 150);
  house.Run("update ZKOUS set ZSIGN = 'R' where ZIDENT = 301 and ZPOVINN = 'INF101'");  // a difference examination
  // With the flag off the marked INF101 is left out and INF102 alone gives 200; with it on both
  // count again.
  rules.pmPSrozdilove = false;
  CHECK(average(query) == 200);
  rules.pmPSrozdilove = true;
  CHECK(average(query) == 150);
  // INF102 is the one subject of 2025 in semester 2, hence 200. The two flags keep their last
  // values, so the whole year gives 150 again below.
  query.RuleCode[10] = '1';  // its summer semester
  rules.pmPSsem = 0;
  CHECK(average(query) == 200);
  query.RuleCode[10] = 'A';  // the academic year
  CHECK(average(query) == 150);

  // Starts from a fresh query, since the one above still carries the 'A' at position 10. With '1'
  // at position 14 the search moves on to 303, where only INF301 from 2025 counts; INF101 from
  // 2023 would make it 150.
  query = Question(302);
  CHECK(average(query) == 0);  // no year before the first one
  query.RuleCode[14] = '1';
  CHECK(average(query) == 200);  // the last year of the bachelor study
  query.RuleCode[14] = '2';
  CHECK(average(query) == 0);  // not after a result of one
}

TEST_CASE("merit average: problems") {
  TestHouse house(studies);
  const TParamsF& rules = GetFacultyParams("90010");
  ScholarshipAverageQuery query = Question(301);
  query.Plan.clear();
  // A problem comes back as a negative average, so a caller has to test the sign before using the
  // number as a grade.
  CHECK(ComputeScholarshipAverage(query, rules).Average == -InputMissing);
  query.CreditStudy = false;
  SettingsForTests().OrgFac08 = "90010";
  // Problems are added together, so one answer can report both the empty plan and the study
  // without credits.
  CHECK(ComputeScholarshipAverage(query, rules).Problems == NoPlanBlocks + NotCreditStudy);
  query.Plan = "BINF2020";
  CHECK(ComputeScholarshipAverage(query, rules).Average == -NotCreditStudy);
  house.Run("delete from BLOK where BBLOK = 'B'");
  CHECK(ComputeScholarshipAverage(query, rules).Average == -(EmptyPlanBlock + NotCreditStudy));
  SettingsForTests().OrgFac08 = OrganisationSettings().OrgFac08;
  ShownMessages said;
  query.Study = 999;
  // An unknown study is told to the user and also gives -1; said has to exist before the call to
  // catch the message.
  CHECK(ComputeScholarshipAverage(query, rules).Average == -1);
  CHECK(said.Take() == "Chyba: neznámý ročník!");
}

TEST_CASE("merit average: what single faculties add, and kinds of averages") {
  TestHouse house(Insert(2, { { .Subject = "INF102", .Result = "4", .Credits = 4, .Passed = "N" },
                              { .Subject = "SZINF", .Credits = 9, .Type = "1", .Passed = "N" } }));
  const OrganisationSettings& codes = SettingsForTests();
  // The numbers fit one hundredth off for each credit above 60: 70 in the period less 6 missed is
  // 4 above, so 180 becomes 176.
  CHECK(AdjustScholarshipAverage(180, codes.OrgFac16, { .InPeriod = 70, .MissedInPeriod = 6 }) == 176);
  // Here the average is divided instead: 150 * 100 / (60 + 60) is 125.
  CHECK(AdjustScholarshipAverage(150, codes.OrgFac11, { .UntilDecisiveDate = 60 }) == 125);
  CHECK(AdjustScholarshipAverage(150, codes.OrgFac09, { .InPeriod = 66 }) == 144);
  // A missing average stays 0. Taking off the 6 credits above 60 would make it negative, which
  // elsewhere means a problem.
  CHECK(AdjustScholarshipAverage(0, codes.OrgFac09, { .InPeriod = 66 }) == 0);

  // Both records count, 4 + 9 credits, although neither is passed.
  CHECK(CountCreditsForScholarship({ .Study = 2, .YearOfStudy = 1 }) == 13);
  // 13 of 24.
  CHECK(CountCreditsForScholarship({ .Study = 2, .YearOfStudy = 1, .Semester = 1, .Percentage = true }) == 54);
  // Under the rule of this faculty the 9 credits of the type 1 record drop out and 4 remain.
  SettingsForTests().OrgFac16 = "90010";
  CHECK(CountCreditsForScholarship({ .Study = 2, .YearOfStudy = 1 }) == 4);
  SettingsForTests().OrgFac16 = OrganisationSettings().OrgFac16;

  const MeritAverageKind kind =
      MeritScholarshipAverageKind({ .Faculty = codes.OrgFac08, .Recognised = 3, .FailingGrades = 1 });
  CHECK(kind.AverageKind == 2102);
  CHECK(kind.CreditsMode == 1003);
  CHECK(MeritScholarshipAverageKind({ .Faculty = codes.OrgFac01, .GradedCreditsCount = false }).AverageKind == 3011);
}

TEST_CASE("credits of one examination record") {
  struct Case {
    int Mode;
    char Type, Semester, Total;
    bool ByTotal;
    int Enrolled, Obtained;
  };
  // The cases with mode 0 differ in which result decides: semester 'N' with total 'S' obtains
  // nothing by semester, but 5 by total. Enrolled stays 5 either way, while a record that the mode
  // leaves out gives 0 in both.
  for (const Case& c : { Case{ 2, 'K', 'U', 'S', false, 0, 0 }, Case{ 3, 'K', 'U', 'S', false, 5, 5 },
                         Case{ 1, 'D', 'S', 'S', false, 5, 5 }, Case{ 2, 'D', 'S', 'S', false, 0, 0 },
                         Case{ 3, '1', 'S', 'S', false, 0, 0 }, Case{ 0, 'K', 'N', 'S', false, 5, 0 },
                         Case{ 0, 'K', 'N', 'S', true, 5, 5 }, Case{ 0, 'K', 'S', 'N', true, 5, 0 } }) {
    // A global switch, so it is set anew for each case and put back to false after the loop.
    ParBodyDleSplCelk = c.ByTotal;
    CreditTotals compulsory, others;
    AccumulateExamCreditsByGroup({ .PointsMode = c.Mode,
                                   .ExamType = c.Type,
                                   .SemesterResult = c.Semester,
                                   .TotalResult = c.Total,
                                   .Credits = 5 },
                                 'V', compulsory, others);
    CHECK(others.Enrolled == c.Enrolled);
    CHECK(others.Obtained == c.Obtained);
    // A record of group 'V' must go to the others alone.
    CHECK(compulsory.Enrolled == 0);
  }
  ParBodyDleSplCelk = false;
}
