// Which parts an entrance examination has, by all ways in which faculties define them.
#include "domain/rules/admission_parameters.h"

#include <doctest/doctest.h>

#include "common/feature_switches.h"
#include "domain/rules/exam_terms.h"
#include "platform/data/session.h"
#include "shown_messages.h"
#include "test_house.h"

// The loaded parameters must not reach the next test.
static const HouseStep noParameters({}, [] { AdmissionParams = {}; });

// Runs through the ways of defining the parts of an examination. PARAMS and FDOPARAM are changed
// for each case and loaded anew, and the last checks read values that no case alters.
TEST_CASE("admission parameters: the parts that count") {
  AdmissionParams = {};
  TestHouse house(
      "update PARAMS set PAUZK1NAZ = 'společná ' || PATAG, PAUCHNZK2 = 'Zk2', PAUCHPOCZKOUS = 2; update"
      " FDOPARAM set MINB1 = null, MINB2 = 4.5, UZK2VAHA = 0.5, TYP3 = 'F', UZK2JE1K = 'A', MAXB2 = 40");
  // HowDefined goes to PAUCHJAKZK, Eighth to PAUCHZK8 and Defined to UCHAZKOUS. Counted lists the
  // numbers of the parts expected to count, and Ordinary is how many of them are expected in
  // CountedExams.
  struct Case {
    int HowDefined, Eighth;
    bool Coded;
    const char *Defined, *Counted, *Names;
    int Ordinary;
  };
  // In "++-+   +" the plus signs stand at 1, 2, 4 and 8. With Eighth 1 the eighth part drops out
  // and "124" remains, while "+      +" with Eighth 0 keeps it and gives "18". In
  // "a*b**d*e*f*g*h*" the stars separate names and the third is empty, so parts 3 and 8 are
  // missing from "124567".
  for (const Case& c : {
           Case{ 0, 1, false, "", "12", ",Zk2,", 2 },
           Case{ 1, 1, false, "++-+   +", "124", ",Zk2,", 3 },
           Case{ 1, 0, false, "+      +", "18", ",Zk2,", 2 },
           Case{ 2, 1, false, "Test*-*Esej*", "13", "Test,-,Esej", 1 },  // the third one is of type F
           Case{ 2, 4, false, "a*b**d*e*f*g*h*", "124567", "a,b,", 6 },
           Case{ 2, 1, true, "", "12", "MAT,POH,Zk. 3", 2 },
       }) {
    CAPTURE(c.Defined);
    CAPTURE(c.HowDefined);
    house.Run(QString("update FDOPARAM set UCHAZKOUS = '%1'; update PARAMS"
                      " set PAUCHJAKZK = %2, PAUCHZK8 = %3; update UZKCASTI set ZKRATKA = KOD")
                  .arg(c.Defined)
                  .arg(c.HowDefined)
                  .arg(c.Eighth));
    // The faculty parameters are kept in memory, so they are cleared and loaded again after each
    // change of PARAMS.
    ClearFacultyParams();
    LoadFacultyParams();
    ExamPartsAreCoded = c.Coded;
    AdmissionParams = {};
    REQUIRE(LoadAdmissionParams("1", "90010"));
    QString counted;
    // Parts are counted from 1 to 8, and the index is used as it is, with no shift to zero.
    for (int part = 1; part <= 8; ++part) counted += AdmissionParams.Counted[part] ? QString::number(part) : QString();
    CHECK(counted == c.Counted);
    CHECK(
        QStringList{ AdmissionParams.ShortNames[1], AdmissionParams.ShortNames[2], AdmissionParams.ShortNames[3] }.join(
            ",") == c.Names);
    CHECK(AdmissionParams.CountedExams == c.Ordinary);
  }
  CHECK(AdmissionParams.Weights[1] == 1);
  CHECK(AdmissionParams.Weights[2] == 0.5);
  // MINB1 is null, and a missing minimum becomes a very low number; part 2 has 4.5, which is
  // enough to set AnyMinimum.
  CHECK(AdmissionParams.MinPoints[1] == -999999);
  CHECK(AdmissionParams.MinPoints[2] == 4.5);
  CHECK(AdmissionParams.AnyMinimum);
  CHECK(AdmissionParams.FirstRoundMaxSum == "40");
}

TEST_CASE("admission parameters: of the field that was asked for, as they are now") {
  AdmissionParams = {};
  // The year is changed only for faculty 90010, so the check with 90020 below shows whose
  // parameters were taken.
  TestHouse house(
      "update PARAMS set PAUCHJAKZK = '0', PAUZK1NAZ = 'společná ' || PATAG; update PARAMS set PAUCHSKR = 2028 where PATAG = '90010'");
  REQUIRE(LoadAdmissionParams("1", "90010"));
  CHECK(AdmissionParams.Names[1] == "společná 90010");
  CHECK(AdmissionParams.Year == 2028);
  CHECK(AdmissionParams.MaxApplicants == "60");
  // The same field is loaded a second time after a change in the table. It must be read again,
  // although it is the one already loaded.
  house.Run("update FDOPARAM set MAXUCH = '99' where FID = 1");
  REQUIRE(LoadAdmissionParams("1", "90010"));
  CHECK(AdmissionParams.MaxApplicants == "99");
  REQUIRE(LoadAdmissionParams("4", "90020"));
  CHECK(AdmissionParams.Names[1] == "společná 90020");
  CHECK(AdmissionParams.Year != 2028);
  // Without the table both loads fail, and LoadedFid still names field 4, the last one that
  // succeeded.
  house.Run("drop table FDOPARAM");
  ShownMessages said;
  CHECK_FALSE(LoadAdmissionParams("1", "90010"));
  CHECK_FALSE(LoadAdmissionParams("1", "90010"));  // a failure is not remembered as done
  CHECK(AdmissionParams.LoadedFid == "4");
  CHECK(said.Take().starts_with("Nelze načíst parametry přij. řízení"));
}

TEST_CASE("students leave terms of examinations") {
  TestHouse house("delete from ZKTRMST; delete from ZKTERMIN");
  // Called before each deletion, because the calls remove rows and the expected remainders all
  // start from the same five terms.
  const auto reset = [&] {
    house.Run("delete from ZKTRMST; delete from ZKTERMIN");
    // Each text holds the id, day, subject, year and semester, with quotes where SQL needs them,
    // and is split at ", " below.
    for (const char* term : { "1, '10.01.2027', 'INF101', '2026', '1'", "2, '20.01.2027', 'INF101', '2026', '1'",
                              "3, '20.01.2027', 'MAT101', '2026', '1'", "4, '10.06.2027', 'MAT101', '2026', '2'",
                              "5, '10.01.2028', 'MAT101', '2027', '1'" }) {
      const QStringList t = QString(term).split(", ");
      house.Run(QString("insert into ZKTERMIN (ZTID, ZTDATUM) values (%1, %2);"
                        " insert into ZKTRMST (STUDENT, TERMIN, ZTSTTYP, ZTSTZPOV, ZTSTSKR, ZTSTSEM)"
                        " values (1, %1, 'K', %3, %4, %5)")
                    .arg(t[0], t[1], t[2], t[3], t[4]));
    }
  };
  // The ids have one digit, so they can be joined without a separator: "145" means that terms 1, 4
  // and 5 are left.
  const auto left = [&] { return house.Rows("select TERMIN from ZKTRMST order by TERMIN").join(""); };
  const QDate after(2027, 1, 15);
  // Term 1 lies before 15 January 2027 and stays in every case. With LastYear 2026 and semester 1
  // only terms 2 and 3 go, since 4 is in semester 2 and 5 in year 2027. With FirstYear 2027 only
  // term 5 goes, and for study 2 nothing does.
  for (const auto& [terms, rest] : { std::pair(ComingTerms{ .Study = 1, .After = after }, "1"),
                                     { { .Study = 1, .After = after, .Subject = "MAT101" }, "12" },
                                     { { .Study = 1, .After = after, .LastYear = "2026", .Semester = "1" }, "145" },
                                     { { .Study = 1, .After = after, .FirstYear = "2027" }, "1234" },
                                     { { .Study = 2, .After = after }, "12345" } }) {
    reset();
    CHECK(DeleteFutureExamTerms(terms));
    CHECK(left() == rest);
  }
  reset();
  // The student leaves term 3 and the call returns 1; the other four stay.
  CHECK(MoveExamTerm({ .Study = 1, .Term = 3, .Type = "K", .Subject = "MAT101", .Semester = "1", .Year = "2026" }) ==
        1);
  CHECK(left() == "1245");
  // Once a row in TERM_STUD ties the student to term 4, the call returns 6 and the term is kept.
  house.Run("insert into TERM_STUD (SIDENT, TERM_ZTID, KOMISE) values (1, 4, 1)");
  CHECK(MoveExamTerm({ .Study = 1, .Term = 4, .Type = "K", .Subject = "MAT101", .Semester = "2", .Year = "2026" }) ==
        6);
  CHECK(left() == "1245");
}
