// Averages worked out by hand from a few examinations, the rules of single faculties, and the same averages as the
// database computes them.
#include "domain/rules/study_averages.h"

#include <doctest/doctest.h>
#include <QTemporaryDir>

#include "database/demo/demo_database.h"
#include "exams.h"
#include "platform/data/query.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"
#include "shown_messages.h"
#include "test_house.h"

// Checks the averages in hundredths, so 300 is a 3.00. These rows mix passes, failures, a
// recognised subject, a state examination and kinds that do not count, so that each rule moves the
// result by an amount that can be added up by hand. The kind chooses the rules digit by digit or
// names an average computed in the database, and the period narrows the rows. Each computation
// also leaves its sum and counts in global variables, which hold only until the next one.
static const std::vector<Exam> exams = {
  { .Subject = "INF101", .Result = "1", .Credits = 6 },
  { .Subject = "INF102", .Result = "2", .Attempts = 3, .Credits = 4, .Semester = 2, .Date = "20.06.2025" },
  { .Subject = "INF201", .Result = "-", .Attempts = 0, .Credits = 5, .Passed = "N" },  // never came
  // Graded credit.
  { .Subject = "INF202", .Result = "3", .Credits = 2, .Type = "F", .YearOfStudy = 2, .AcademicYear = 2025 },
  { .Subject = "MAT101", .Result = "2", .Attempts = 0, .Credits = 3, .Passed = "U" },  // recognised
  { .Subject = "MAT102", .Result = "4", .Attempts = 2, .Credits = 5, .Passed = "N" },
  { .Subject = "SZINF", .Result = "3", .Credits = 0, .Type = "1" },
  { .Subject = "SEM", .Result = "Z", .Type = "Z" },
  { .Subject = "HOST", .Result = "1", .Type = "H" },  // never counts
};

TEST_CASE("averages: digits of the kind and periods") {
  TestHouse house("delete from ZKOUS where ZIDENT = 1;" + Insert(1, exams));
  struct Case {
    int Kind, Period, Average;
  };
  // Reading the kind from the left: 3 instead of 2 drops recognised subjects. The second digit
  // says how failures and absences count, and 1 or 0 in the third means plain or weighted by
  // credits. A period is a year of study, a year with its semester, an academic year, or an
  // academic year followed by the semester: 20241 leaves (1 + 2 + 4) / 3 = 2.33.
  for (const Case& c : {
           Case{ 2110, 0, 300 },     // (1 + 2 + 2×4 + 3 + 2 + 4 + 4) / 8
           Case{ 2010, 0, 267 },     // without what was failed: 16 / 6
           Case{ 3010, 0, 280 },     // nor what was recognised: 14 / 5
           Case{ 2210, 0, 311 },     // who did not come has a four: 28 / 9
           Case{ 2310, 0, 240 },     // last grades only: 12 / 5
           Case{ 2410, 0, 267 },     // attempts count at what was failed: 16 / 6
           Case{ 2011, 0, 260 },     // without the graded credit: 13 / 5
           Case{ 2000, 0, 252 },     // by credits: (6 + 8 + 32 + 6 + 6) / 23
           Case{ 2002, 0, 209 },     // failed attempts lower the grade itself: (6 + 13.32 + 6 + 6) / 15
           Case{ 2003, 0, 195 },     // and without the graded credit: (6 + 13.32 + 6) / 13
           Case{ 2310, 1, 225 },     // year of study: (1 + 2 + 2 + 4) / 4
           Case{ 2310, 112, 200 },   // its summer semester
           Case{ 2310, 2025, 300 },  // academic year
           Case{ 2310, 20241, 233 }, Case{ 2310, 3, 0 },  Case{ 0, 0, 0 },
           Case{ 5, 0, 300 },  // in the database, with the failed attempts
           Case{ 5, 1, 300 },        Case{ 5, 112, 333 }, Case{ 5, 20241, 275 },
       }) {
    CAPTURE(c.Kind);
    CAPTURE(c.Period);
    CHECK(ComputeStudyAverage({ .Study = 1, .Faculty = "90010", .Period = c.Period, .Kind = c.Kind }) == c.Average);
  }
  for (const int kind : { 5, 2310 }) {
    // INF102 is dated in June, after the limit, and INF201 has no grade. INF101 and INF202 remain:
    // 1 + 3 gives a sum of 400 over 2 grades, whichever side computes it.
    CHECK(ComputeStudyAverage({ .Study = 1,
                                .Faculty = "90010",
                                .Kind = kind,
                                .Condition = "ZPOVINN like 'INF%' or ZPOVINN is null",
                                .Until = QDateTime(QDate(2025, 2, 1), QTime()) }) == 200);
    CHECK(LastAverageSum == 400);
    CHECK(LastAverageCount == 2);
  }
  CHECK(FormatStudyAverage(1, 0) == "3,00");
  // A study without an average is shown as empty text, not as a zero.
  CHECK(FormatStudyAverage(2000000, 0) == "");
}

TEST_CASE("averages: who has only the credit of an examination has a four where those who did not come have one") {
  TestHouse house("delete from ZKOUS where ZIDENT = 1;" +
                  Insert(1, { { .Subject = "INF101", .Result = "1" },
                              { .Subject = "INF102", .Result = "P", .Attempts = 0, .Passed = "N" },
                              { .Subject = "INF201", .Result = "P", .Type = "#" } }));  // passed without a grade
  const auto average = [](int kind) { return ComputeStudyAverage({ .Study = 1, .Faculty = "90010", .Kind = kind }); };
  // INF102 has its credit but no examination and counts as a four: (1 + 4) / 2. INF201 was passed
  // without a grade and enters neither average.
  CHECK(average(2210) == 250);
  CHECK(average(2310) == 100);
}

TEST_CASE("averages: a grade that a new enrolment of the subject takes over counts once") {
  // The second MAT101 row is recognised in 2025, and ZSKR0 points back to 2024, where its grade
  // came from.
  TestHouse house("delete from ZKOUS where ZIDENT = 1;" +
                  Insert(1, { { .Subject = "MAT101", .Result = "1" },
                              { .Subject = "INF101", .Result = "3" },
                              { .Subject = "MAT101", .Result = "1", .Passed = "U", .AcademicYear = 2025 } }) +
                  "update ZKOUS set ZSKR0 = '2024' where ZIDENT = 1 and ZSKR = '2025'");
  const auto average = [](int kind) { return ComputeStudyAverage({ .Study = 1, .Faculty = "90010", .Kind = kind }); };
  for (const char* lacking :
       { "", "update ZKOUS set ZSPLSEM = decode(ZSKR, '2025', 'S', 'N') where ZPOVINN = 'MAT101'" }) {
    house.Run(lacking);  // the course credit, which came in the new year
    // (1 + 3) / 2 = 2.00. Counting the grade taken over once more would give 5 / 3 = 1.67, the
    // value expected further down, where a new date makes it an examination of its own.
    for (const int kind : { 5, 2010, 2310 }) CHECK(average(kind) == 200);
  }
  house.Run("update ZKOUS set ZDATUM = date '2026-01-20' where ZIDENT = 1 and ZSKR = '2025'");  // examined again
  CHECK(average(5) == 167);
  CHECK(average(2310) == 167);
}

TEST_CASE("averages: each attempt by itself") {
  TestHouse house("delete from ZKOUS where ZIDENT = 1;" + Insert(1, exams));
  house.Run(R"(
    update ZKOUS set ZKVYSL1 = '4', ZKVYSL2 = '4', ZKVYSL3 = '2', ZZVYSL1 = '4', ZZVYSL2 = '3'
     where ZIDENT = 1 and ZPOVINN = 'INF102';
    update ZKOUS set ZKVYSL1 = '1' where ZIDENT = 1 and ZPOVINN = 'INF101')");
  AverageQuery query{ .Study = 1, .Faculty = "90010", .Kind = 2110, .Condition = "ZSIGN is null", .UseAttempts = true };
  // The credit attempts in ZZVYSL1 and ZZVYSL2 stay out of the sum, as do the subjects for which
  // no separate attempts were filled in.
  CHECK(ComputeStudyAverage(query) == 275);  // (4 + 4 + 2 + 1) / 4
  query.Kind = 2410;                         // without the failures before a pass
  // INF102 now gives only the final 2: (2 + 1) / 2.
  CHECK(ComputeStudyAverage(query) == 150);
  CHECK(LastAverageRows == 2);
}

TEST_CASE("averages: rules of single faculties and installations") {
  // PAPROSTIPB sets the worth of grade B, here 1.1. It takes effect only after the parameters have
  // been loaded.
  TestHouse house("update PARAMS set PAPROSTIPB = 1.1 where PATAG = '90010'; delete from ZKOUS where ZIDENT = 1;" +
                  Insert(1, { { .Subject = "HIS1", .Result = "1", .Credits = 6 },
                              { .Subject = "INF1", .Result = "2", .Credits = 4 },
                              { .Subject = "INF2", .Result = "B", .Credits = 1 } }));
  LoadFacultyParams();
  OrganisationSettings& settings = SettingsForTests();
  const OrganisationSettings before = settings;
  AverageQuery query{ .Study = 1, .Faculty = "90010", .Kind = 2000, .Condition = "ZVYSL <> 'B'" };
  // By credits: (6×1 + 4×2) / 10. The B is left out by the condition.
  CHECK(ComputeStudyAverage(query) == 140);
  query.ForgiveOneTwo = true;
  // A single two no longer spoils the average.
  CHECK(ComputeStudyAverage(query) == 100);
  query.ForgiveOneTwo = false;

  settings.OrgFac08 = "90010";               // subjects weigh by what they are
  CHECK(ComputeStudyAverage(query) == 125);  // (6×1 + 2×2) / 8
  settings.OrgFac08.clear();
  settings.OrgFac11 = CurrentFaculty;
  CHECK(ComputeStudyAverage(query) == 1400);
  settings.OrgFac11.clear();

  query.Condition = "ZVYSL in ('1', 'B')";  // 1.05 exactly
  query.Kind = 2010;
  // Plain (1 + 1.1) / 2, which the database has to match to the hundredth.
  CHECK(ComputeStudyAverage(query) == 105);
  CHECK(GetDbAverage({ .Faculty = "90010", .Condition = query.Condition, .Study = 1 }) == 105);

  ShownMessages said;
  query.Kind = 14;
  // Kind 14 belongs to one installation. Elsewhere it gives 0 and a message, and the same query
  // works below once InstallationB matches.
  CHECK(ComputeStudyAverage(query) == 0);
  CHECK(said.Take() ==
        "Chyba výpočtu průměru, zadejte prosím požadavek do KVIRa! (s informací, jaký průměr a kde jste počítali)");
  settings.InstallationB = InstallationCode;
  CHECK(ComputeStudyAverage(query) == 101);  // (6×1 + 1.1) / 7
  // Cleared first, so that the default kind is decided by InstallationD alone.
  settings.InstallationB.clear();
  settings.InstallationD = InstallationCode;
  CHECK(DefaultAverageKind() == 142);
  settings = before;
}

TEST_CASE("averages: the database and the program agree on the demonstration data") {
  TestHouse house;
  const QTemporaryDir folder;
  const QString file = folder.filePath("demo.db");
  MakeDemoDatabase(file);
  // From here the queries go to the demonstration file instead of the house, so the faculty
  // parameters have to be read again from there.
  MainSession().AttachForTests(Connection::Open(file), "REFERENT");
  LoadFacultyParams();
  Query studies;
  studies.SetSql("select SIDENT, SFAK from STUDIUM");
  int different = 0, averages = 0;
  for (studies.Open(); !studies.Eof(); studies.Next()) {
    AverageQuery query{ .Study = studies["SIDENT"].AsInt(), .Faculty = studies["SFAK"].Text(), .Kind = 2110 };
    const int own = ComputeStudyAverage(query);
    query.Kind = 5;
    different += ComputeStudyAverage(query) != own;
    averages += own > 0;
  }
  CHECK(different == 0);
  // Guards against agreement on nothing, as two zeros would also count as equal.
  CHECK(averages > 100);

  for (const int kind : { 2, 3, 5, 7, 13, 14, 42 }) {  // which examinations count: as a condition, and one by one
    CAPTURE(kind);
    if (kind == 13) SettingsForTests().InstallationB = InstallationCode;
    Query counted, each;
    // Only types of one character are compared, since the check in the program looks at a single
    // character and would judge a longer type by its first.
    counted.Sql << "select count(*) from ZKOUS where length(ZTYP) = 1";
    AddExamTypeConditions("90010", kind, counted.Sql);
    counted.Open();
    each.SetSql("select ZTYP, ZSIGNR from ZKOUS where length(ZTYP) = 1");
    int count = 0;
    for (each.Open(); !each.Eof(); each.Next())
      count += ExamCountsForAverage(kind, each["ZTYP"].Text()[0],
                                    each["ZSIGNR"].Text().isEmpty() ? QChar() : each["ZSIGNR"].Text()[0]);
    CHECK(counted.Fields()[0]->AsInt() == count);
    // Back to the default after each kind, so that the installation set for 13 does not reach the
    // next ones.
    SettingsForTests().InstallationB = OrganisationSettings().InstallationB;
  }
}

TEST_CASE("averages: counts of examinations") {
  TestHouse house("delete from ZKOUS where ZIDENT = 1;" + Insert(1, exams) +
                  Insert(1, { { .Subject = "SZOBH", .Result = "1", .Type = "D", .Passed = "U" } }));
  struct Case {
    int Code, Period, Count;
  };
  // Code 303 shows the periods: it finds INF202, taken in the second year of study and in 2025, so
  // period 1 gives none and 2025 gives one.
  for (const Case& c : { Case{ 0, 0, 0 }, Case{ 99, 0, 2 }, Case{ 104, 0, 1 }, Case{ 403, 0, 1 }, Case{ 303, 0, 1 },
                         Case{ 303, 1, 0 }, Case{ 303, 2025, 1 }, Case{ 5, 0, 2 }, Case{ 101, 0, 0 } }) {
    CAPTURE(c.Code);
    CHECK(CountExamRecords({ .Faculty = "90010", .Study = 1, .Period = c.Period, .Code = c.Code }) == c.Count);
  }
  // Only before an examination that was passed.
  CHECK(CountRepeatedAttempts({ .Faculty = "90010", .Study = 1, .Code = 1 }) == 2);
  CHECK(CountRepeatedAttempts({ .Faculty = "90010", .Study = 1, .Period = 2, .Code = 1 }) == 0);
  CHECK(GradeListWithValue(3, "90010") == "(ZVYSL in ('3','E'))");
  // No grade is worth 2.5, yet the result must still be a valid condition, one that matches no
  // row.
  CHECK(house.Value("select count(*) from ZKOUS where " + GradeListWithValue(2.5, "90010")) == "0");
  // The two functions differ only at an exact half beside an even number: 2.5 goes to 3 or 2,
  // while 157.5 goes to 158 in both because 158 is even.
  for (const auto& [value, away, even] :
       { std::tuple{ 2.5, 3, 2 }, { -2.5, -3, -2 }, { -1.2, -1, -1 }, { 157.5, 158, 158 } }) {
    CHECK(RoundHalfAway(value) == away);
    CHECK(RoundHalfEven(value) == even);
  }
}
