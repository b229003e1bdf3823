
/*
 * Checks rules on credits, averages, visas, rewards and plans against a TestHouse database whose
 * rows the tests alter with SQL. The tests of faculty parameters keep one order: update PARAMS,
 * call LoadFacultyParams, then ask the rule, which is given the faculty's code and not the row.
 * The credit rule also depends on the shared FeatureFlags list. PlanOfField takes a whole study
 * row instead, which a select from DUAL makes up.
 */
#include <doctest/doctest.h>

#include "common/feature_switches.h"
#include "common/sql/statements.h"
#include "domain/persons/person_facts.h"
#include "domain/rules/credit_studies.h"
#include "domain/rules/study_field_rules.h"
#include "shell/faculty_parameters.h"
#include "test_house.h"

TEST_CASE("a study is kept in credits by its year of admission, and its kind or own mark") {
  TestHouse house("update PARAMS set PAKREDITSKR = '2010', PAKREDITD = 'A', PAKREDITOST = 'N' where PATAG = '90010'");
  LoadFacultyParams();
  const auto credits = [](const char* kind, int year, bool own) {
    return IsCreditStudy({ .Faculty = "90010", .Kind = kind, .AdmissionYear = year, .OwnFlag = own });
  };
  FeatureFlags.clear();
  CHECK(credits("C", 2010, true));
  CHECK_FALSE(credits("B", 2010, false));
  // With this switch the kind decides and the own mark stops counting: B and D pass unmarked,
  // while C fails with the very mark that let it pass above.
  FeatureFlags = QStringList{ "18548-0=A" };
  CHECK(credits("B", 2010, false));
  CHECK(credits("D", 2010, false));
  CHECK_FALSE(credits("C", 2010, true));
  // 2009 lies before the 2010 in PAKREDITSKR, and so does a year of 0, so B fails here although it
  // passes for 2010.
  CHECK_FALSE(credits("B", 2009, true));
  CHECK_FALSE(credits("B", 0, true));
}

TEST_CASE("the kind of a study's average follows from the faculty's parameters") {
  TestHouse house;
  const struct {
    const char* Parameters;
    int Degree, Other;
  } cases[] = {
    { "PASPVQ = 'A', PAPPVQ = 'N', PAPPSZ = 'N', PAPPKZ = 1", 5, 2 },
    { "PASPVQ = 'N', PASPSZ = 'N', PASPKZ = 0, PAPPVQ = 'N', PAPPSZ = 'A', PAPPKZ = 0", 5, 7 },
    { "PASPVQ = 'N', PASPSZ = 'A', PASPKZ = 1, PAPPVQ = 'A'", 1, 5 },
  };
  // The updates add up, because a row sets just the columns it names. The third keeps PAPPSZ = 'A'
  // from the second, yet kind C moves from 7 to 5, so PAPPVQ = 'A' goes before it.
  for (const auto& one : cases) {
    house.Run(QString("update PARAMS set ") + one.Parameters);
    LoadFacultyParams();
    CHECK(GetPointsMode("90010", "B", "S") == one.Degree);
    CHECK(GetPointsMode("90010", "C", "S") == one.Other);
  }
}

TEST_CASE("visas and rules of rewards") {
  TestHouse house("update ZEM set VIZOVAPOV = 'A' where KOD in ('203', '804')");
  CHECK(HasVisaObligation("804", false));
  CHECK_FALSE(HasVisaObligation("804", true));
  // 203 has the same VIZOVAPOV as 804 and still no obligation, so that column alone does not
  // decide.
  CHECK_FALSE(HasVisaObligation("203", false));
  CHECK(UsesRewardRules2018('A', { 2018, 10, 1 }));
  CHECK_FALSE(UsesRewardRules2018('A', { 2018, 9, 30 }));
  CHECK(UsesRewardRules2018('S', { 2018, 9, 30 }));
}

TEST_CASE("a plan that is for no field goes on only within its faculty, kind and form of study") {
  TestHouse house("insert into PLANY (KOD, FAKULTA, DRUH, FST) values ('SPOLECNY', '90010', 'B', 'S')");
  const auto plan = [](const QString& faculty, const QString& kind, const QString& form, const QString& field = "NOVY",
                       const QString& before = "SPOLECNY", const QString& financing = "1") {
    QueryRows study = Rows(R"(
      select :FACULTY SFAK, :KIND SDRUH, :FORM SFST, :FIELD SOBOR, '2025' SROKP, 'A' SKREDITNI, :PLAN SPLAN,
             null SSPEC, :FINANCING SFINANCE from DUAL)",
                           { { "FACULTY", faculty },
                             { "KIND", kind },
                             { "FORM", form },
                             { "FIELD", field },
                             { "PLAN", before },
                             { "FINANCING", financing } });
    return PlanOfField(study);
  };
  CHECK(plan("90010", "B", "S") == "SPOLECNY");
  CHECK(plan("90020", "B", "S") == "");
  CHECK(plan("90010", "N", "S") == "");
  CHECK(plan("90010", "B", "E") == "");
  house.Run(
      "insert into PLANY (KOD, FAKULTA, DRUH, FST, OBOR, KREDITNI) values ('JEDINY', '90010', 'B', 'D', 'X', 'T')");
  // There is no former plan to carry on here, so the plan is found by its own field X.
  CHECK(plan("90010", "B", "D", "X", {}) == "JEDINY");
  CHECK(plan("90010", "B", "D", "X", {}, "11") == "");  // a visitor studies by none
}
