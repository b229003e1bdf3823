/*
 * Decides which unfinished examinations move into the next academic year, and whether one of them
 * may be moved by hand. The first test builds the shift query for a student with seven
 * examinations and reads back which are found, while the faculty's settings change from step to
 * step. The second passes an edited examination to the check, which answers with a permission; the
 * enrolment in advance that the move makes needless is deleted by a separate call, to be made
 * after the record is posted.
 */
#include "domain/checks/exam_year_shift.h"

#include <doctest/doctest.h>

#include "common/sql/sql_conditions.h"
#include "domain/checks/plan_rows.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"
#include "test_house.h"

TEST_CASE("exam year shift: which unfinished examinations go on into the next year") {
  TestHouse house(
      "delete from ZKOUS; update POVINN set PSMIVICLET = null;"
      "insert into STUDIUM (SIDENT, SOIDENT, SFAK, SDRUH, SROC, SSTAV, SPLAN, SKREDITNI)"
      " values (901, 1000002, '90010', 'B', '1', 'S', 'BINF2020', 'A');"
      "insert into POVINN (VID, POVINN, VPLATIOD, VPLATIDO, PFAKULTA, PSMIVICLET)"
      " values (9001, 'MOVES', '1348', '9999', '90010', 'T');"
      "insert into POVINN (VID, POVINN, VPLATIOD, VPLATIDO, PFAKULTA, PSMIVICLET)"
      " values (9002, 'ELSEWHERE', '1348', '9999', '90020', 'T');"
      "insert into POVINN (VID, POVINN, VPLATIOD, VPLATIDO, PFAKULTA) values (9003, 'STAYS', '1348', '9999', '90010');"
      "insert into PHD_PLAN (PLANID, SIDENT, PLATNY) values (901, 901, 'T');"
      " insert into PHD_POV (POVID, PLANID, TYP, POVINN) values (901, 901, '1', 'STAYS')");
  // Adds one examination without a result. The number given as pair goes into ZMARX, so the lists
  // of results below can be read against these calls. The default of more repeats a value already
  // inserted, which keeps the update valid when nothing is to change.
  const auto add = [&](int pair, const char* subject, const char* year, const char* type,
                       const char* more = "ZSPLSEM = 'N'") {
    house.Run(QString("insert into ZKOUS (ZIDENT, ZMARX, ZNSEM, ZPOVINN, ZSKR, ZSKR2, ZSEM, ZTYP, ZVYSL, ZSPLSEM, ZVT,"
                      " ZZAPVT) values (901, '%1', '1', '%2', '%3', '%3', '1', '%4', '-', 'N', '0', '0');"
                      "update ZKOUS set %5 where ZMARX = '%1'")
                  .arg(pair)
                  .arg(subject, year, type, more));
  };
  add(1, "MOVES", "2025", "K");
  add(2, "ELSEWHERE", "2025", "K");
  add(3, "STAYS", "2025", "Z");
  add(4, "INF101", "2025", "K");  // compulsory in the plan
  add(5, "INF201", "2025", "1");  // a part of the state examination
  add(6, "INF102", "2025", "1", "ZSPLSEM = 'S'");
  add(7, "MAT101", "2025", "1", "ZVT = '3', ZKVYSL3 = '4'");  // no attempt left

  TParamsF faculty = GetFacultyParams("90010");
  faculty.pmAktSkr = 2025;
  // The shift is taken by value, so the fixed fields can be filled in here and each call states
  // just what differs.
  const auto found = [&](ExamShift shift) {
    shift.Columns = "k.ZMARX";
    shift.Year = 2026;
    shift.Study = 901;
    const Where where = BuildExamShiftQuery(shift);
    Query query;
    // Sorted, because the expected texts depend on the order of the numbers.
    query.SetSql(where.Text + " order by 1");
    query.Bind(where.Values);
    query.Open();
    QStringList pairs;
    for (; !query.Eof(); query.Next()) pairs << query["ZMARX"].Text();
    return pairs.join(' ');
  };
  // 1 and 2 go on because their subjects carry PSMIVICLET, 5 as a part of the state examination. 3
  // and 4 have no such mark, 6 is fulfilled and 7 has used up its attempts.
  CHECK(found({ .Faculty = faculty, .Kind = "B" }) == "1 2 5");
  // For this faculty the compulsory subject of the plan, number 4, is added.
  SettingsForTests().CarryOverYearRuleFaculty = "90010";
  for (const int year : { 2025, 2026 }) {  // before the faculty raises its year, and after
    faculty.pmAktSkr = year;
    CHECK(found({ .Faculty = faculty, .Kind = "B" }) == "1 2 4 5");
  }
  SettingsForTests().CarryOverYearRuleFaculty = {};
  faculty.pmAktSkr = 2025;
  // With the plan block forced, the plan decides in place of the mark: 1 and 2 drop out and 4
  // comes in.
  CHECK(found({ .Faculty = faculty, .Kind = "B", .UsePlanBlock = true, .ForcePlanBlock = true }) == "4 5");
  // The student's plan is now TWO, which reaches BINF2020 as a partial plan through a check.
  // INF101 has to be found by that detour too.
  house.Run(
      "update STUDIUM set SPLAN = 'TWO' where SIDENT = 901; insert into PLANY (KOD) values ('TWO');"
      "update PLANY set PODPLAN = 'T' where KOD = 'BINF2020'; insert into KONTROLY (ID, PLANKOD) values (901, 'BINF2020');"
      "insert into PLKONTR (LKOD, KID) values ('TWO', 901)");
  CHECK(found({ .Faculty = faculty, .Kind = "B", .UsePlanBlock = true, .ForcePlanBlock = true }) == "4 5");
  // The faculty's switches stay on for the calls that follow. From here on 2 is out, since its
  // subject belongs to another faculty.
  faculty.pmZkPosunIgnor = true;
  CHECK(found({ .Faculty = faculty, .Kind = "B", .UsePlanBlock = true }) == "1 5");
  // For doctoral studies the individual plan counts, and it lists STAYS, number 3.
  faculty.pmZkPosunDlePHDISP = true;
  CHECK(found({ .Faculty = faculty, .Kind = "D" }) == "3 5");
  // Asking for one subject finds it without any mark, provided that year and semester fit.
  CHECK(found({ .Faculty = faculty, .Subject = "STAYS", .SubjectYear = "2025", .SubjectSemester = "1" }) == "3");
  CHECK(found({ .Faculty = faculty, .Subject = "STAYS", .SubjectYear = "2025", .SubjectSemester = "2" }) == "");
  house.Run("insert into PZAPIS (PZSIDENT, PZPOVINN, PZSKR, PZVERSE) values (901, 'MOVES', '2026', '1')");
  // MOVES is already enrolled in advance for 2026, so moving number 1 there would enrol it twice.
  CHECK(found({ .Faculty = faculty, .Kind = "B" }) == "5");
}

TEST_CASE("moving an examination: refusals, and the enrolment in advance goes only with the post") {
  const QString advance = "insert into PZAPIS (PZSIDENT, PZPOVINN, PZSKR) values (%1, 'A', '2027');";
  // The two answers are used up in order by the two attempts to move A into 2027; the other moves
  // get by without a question.
  PlanHouse house(Failed("A B") + Failed("B", { { "ZSKR", "2026" } }) + advance.arg(1) + advance.arg(2),
                  { "Ne", "Ano" });
  // Sets the new year in the open record and passes the old one beside it, as the check needs
  // both. The record is read anew each time, so no attempt sees the year set by the one before.
  const auto move = [](const char* subject, const char* year) {
    Query exam;
    exam.SetSql(QString("select * from ZKOUS where ZIDENT = 2 and ZSKR = '2025' and ZPOVINN = '%1'").arg(subject));
    exam.Open();
    exam["ZSKR2"].Set(year);
    return CheckExamYearShift(exam, "2025");
  };
  CHECK(move("A", "2026").Allowed);
  CHECK_FALSE(move("A", "2024").Allowed);
  // B was enrolled again in 2026, later than the record being moved, and that blocks the move
  // whatever the target year.
  CHECK_FALSE(move("B", "2027").Allowed);
  CHECK(house.Said.Take().ends_with("ve vyšším roce než 2025"));
  CHECK_FALSE(move("A", "2027").Allowed);
  // This time the answer is yes, yet both enrolments in advance are still there afterwards: a move
  // that is given up before the post must lose nothing. The later call removes the one of student
  // 2 and leaves that of student 1.
  const YearShift shift = move("A", "2027");
  CHECK(house.Rows("select PZSIDENT from PZAPIS where PZPOVINN = 'A'").size() == 2);
  DropPreEnrolment(shift);
  CHECK(house.Rows("select PZSIDENT from PZAPIS where PZPOVINN = 'A'") == QStringList{ "1" });

  // The study ended in 2025, so 2026 is past its end.
  house.Run("update STUDIUM set SSTAV = 'Z', SSKR = 2025 where SIDENT = 2");
  CHECK_FALSE(move("A", "2026").Allowed);
  CHECK(house.Said.Take().ends_with("studium skončilo dříve"));
}
