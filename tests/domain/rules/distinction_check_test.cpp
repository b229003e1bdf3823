// Who graduates with distinction, and the reasons why not.
#include "domain/rules/distinction_check.h"

#include <doctest/doctest.h>

#include "domain/codelists/code_list_metadata.h"
#include "exams.h"
#include "platform/data/query.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"
#include "shown_messages.h"
#include "test_house.h"

// Stores the overall result, reads study 1 afresh and returns the reasons against distinction as
// one text. Every call also checks that distinction is earned exactly when there is no reason. It
// works on the main session, so a TestHouse must already exist.
static std::string Reasons(const QString& overallResult = "1", const QString& oldState = {}) {
  MainSession().Run(QString("update STUDIUM set SCVYSLSZ = '%1' where SIDENT = 1").arg(overallResult));
  Query study;
  study.SetSql("select * from STUDIUM where SIDENT = 1");
  study.Open();
  const Distinction distinction = CheckDistinctionConditions(study, { .AcademicYear = 2026, .OldState = oldState });
  CHECK(distinction.Earned == distinction.Reasons.isEmpty());
  return distinction.Reasons.toStdString();
}

// The result is that of the last attempt; the attempts before it are failures, so two attempts
// mean one failure.
static Exam Graded(const QString& result, int attempts = 1, const QString& subject = "INF101") {
  return { .Subject = subject, .Result = result, .Attempts = attempts };
}
// A part of the state final examination, told from ordinary exams by its type.
static Exam Final(const QString& result, int attempts = 1) {
  return { .Subject = "SZINF", .Result = result, .Attempts = attempts, .Type = "1" };
}
// Only builds the statements that replace all exams of study 1. They end so that more SQL can be
// appended before the whole is run.
static QString Exams(const std::vector<Exam>& exams) {
  return "delete from ZKOUS where ZIDENT = 1;" + Insert(1, exams);
}

namespace {
// Puts the settings back when the test ends, even after a failed check. It must be created before
// the first change, because it copies the settings at that moment.
struct Rules {
  ~Rules() { SettingsForTests() = Before; }
  const OrganisationSettings Before = SettingsForTests();
};
}  // namespace

TEST_CASE("distinction: rules that hold everywhere") {
  // Averages are held in hundredths and leave out the final examination: (1 + 2) / 2 is 150, which
  // just meets the general limit of 150.
  TestHouse house(Exams({ Graded("1"), Graded("2"), Final("1") }));
  const Rules rules;
  InstallationCode = "95000";  // no rules of its own
  CHECK(Reasons() == "");
  CHECK(Reasons("F") == "nemůže splnit všechny zapsané SZ");
  CHECK(Reasons("2") == "nemá celkový výsledek SZ za 1");
  // The same exams fail once the faculty of the study is the one with the stricter limit of 125.
  SettingsForTests().OrgFac14 = "90010";
  CHECK(Reasons() == "průměr (150) vetší než 125");
  SettingsForTests().OrgFac14.clear();
  // The grades 1, 2 and 2 give 167. All reasons that apply are listed, joined by commas, not just
  // the first.
  house.Run(Exams({ Graded("1"),
                    Graded("2"),
                    Graded("2"),
                    Final("3"),
                    { .Subject = "SZOBH", .Result = "U", .Type = "D", .Passed = "U" } }));
  CHECK(Reasons() == "má uznanou SZ, má SZ za tři nebo opakovanou, průměr (167) vetší než 150");
  // With no ordinary exam there is no average, and 0 is a reason of its own instead of passing as
  // an excellent result.
  house.Run(Exams({ Final("1") }));
  CHECK(Reasons() == "průměr nebyl spočítán (0)");
  // Here the limit is 120, so three ones and a two, 125, are already too much.
  SettingsForTests().InstallationB = InstallationCode;
  house.Run(Exams({ Graded("1"), Graded("1"), Graded("1"), Graded("2"), Final("1") }) +
            "update STUDIUM set SDRUH = 'N' where SIDENT = 1");
  CHECK(Reasons() == "průměr (125) vetší než 120");
}

TEST_CASE("distinction: faculties of the university") {
  TestHouse house;
  const Rules rules;
  // Nine ones keep the average low, so that a case can test its own rule without the average
  // getting in the way.
  const std::vector<Exam> ones(9, Graded("1"));
  const auto with = [&](std::vector<Exam> more) {
    more.insert(more.end(), ones.begin(), ones.end());
    return Exams(more);
  };
  const std::string final01 = "student neabsolvoval všechny části SZ s prospěchem \"výborně\"",
                    tooLong = "délka studia je větší než stand. délka";
  using Codes = OrganisationSettings;
  // Faculty points to the setting that will hold the code of the study's faculty, and so chooses
  // whose rules apply.
  struct Case {
    QString Codes::*Faculty;
    std::vector<Exam> Exams;
    std::string Reasons;
  };
  // A failure enters the average as a 4. Two threes, a one at the second attempt and the nine ones
  // make 20 / 13, that is 154, above the limit. A one at the third attempt gives 18 / 12 = 150 and
  // passes on the average, so only the two failures are reported.
  for (
      const Case& c : {
          Case{ &Codes::OrgFac01, { Final("1"), Graded("3") }, "" }, Case{ &Codes::OrgFac01, { Final("2") }, final01 },
          Case{ &Codes::OrgFac01, { Final("1"), Graded("1", 2) }, "" },  // one failure, made up for by a one
          Case{ &Codes::OrgFac01,
                { Final("1"), Graded("2", 2) },
                "student byl po dobu studia klasifikován 1x známkou \"neprospěl\"" },
          Case{ &Codes::OrgFac01,
                { Final("1"), Graded("1", 3) },
                "student byl po dobu studia klasifikován 2x známkou \"neprospěl\"" },
          Case{ &Codes::OrgFac01, { Final("1"), Graded("3"), Graded("3") }, "" },
          Case{ &Codes::OrgFac01,
                { Final("1"), Graded("3"), Graded("3"), Graded("1", 2) },
                "průměr (154) vetší než 150, "
                "student má 2 známky horší než 2 a byl po dobu studia klasifikován známkou \"neprospěl\"" },
          Case{ &Codes::OrgFac01,
                { Final("1"), Graded("3"), Graded("3"), Graded("3") },
                "student má 3 známky horší než 2" },
          Case{ &Codes::OrgFac05, { Final("1"), Final("2"), Graded("3") }, "" },
          Case{
              &Codes::OrgFac05,
              { Final("2"), Final("2"), Graded("3"), Graded("3"), Graded("2", 2) },
              "průměr (162) vetší než 150, "
              "student neabsolvoval všechny části SZ s prospěchem \"výborně\" nebo nejvýše v jedné části SZ s prospěchem \"velmi dobře\", "
              "student má více než 1 zkoušku hodnocenu \"dobře\", student byl po dobu studia klasifikován známkou \"neprospěl\"" },
          Case{ &Codes::OrgFac15, { Final("1"), Graded("3") }, "student má horší známku než 2" },
          Case{ &Codes::OrgFac17, { Final("1"), Graded("2") }, "" },
          Case{ &Codes::OrgFac17, { Final("1"), Graded("3") }, "student má horší známku než 2" },
          Case{ &Codes::OrgFac12, { Final("1"), Graded("3") }, "" },  // no rule
      }) {
    CAPTURE(c.Reasons);
    // Cleared first, because the case may set this very member again on the next line.
    SettingsForTests().OrgFac01.clear();
    SettingsForTests().*c.Faculty = "90010";
    // Every exam becomes a subject of its own. Left as INF101, they would count as one subject of
    // the plan enrolled again and again, which is a reason in itself.
    house.Run(with(c.Exams) + "update ZKOUS set ZPOVINN = 'SEM' || ZMARX where ZIDENT = 1 and ZPOVINN = 'INF101'");
    CHECK(Reasons() == c.Reasons);
    SettingsForTests() = rules.Before;
  }

  // A new enrolment of the subject has taken its result over.
  for (const Exam& exam : { Graded("3"), Graded("1", 2) }) {
    const QString last = "(select max(ZMARX) from ZKOUS where ZIDENT = 1 and ZPOVINN = 'OBOJI')";
    std::vector<Exam> exams{ Final("1"), exam, exam };
    exams[1].Subject = exams[2].Subject = "OBOJI";
    if (exam.Attempts == 1) exams.push_back(Graded("3"));
    house.Run(with(exams) + "update ZKOUS set ZSKR0 = '2023' where ZMARX = " + last);
    CHECK(Reasons() == "");
  }

  // The same exams without ZOVERIL were refused for OrgFac15 in the table above.
  house.Run(with({ Final("1"), Graded("3") }) + "update ZKOUS set ZOVERIL = 'T' where ZIDENT = 1 and ZVYSL = '3'");
  SettingsForTests().OrgFac01.clear();
  SettingsForTests().OrgFac15 = "90010";  // a verified three does no harm
  CHECK(Reasons() == "");
  SettingsForTests() = rules.Before;

  SettingsForTests().OrgFac01.clear();
  SettingsForTests().OrgFac05 = "90010";  // INF101 stands in the plan and was enrolled nine times
  house.Run(with({ Final("1") }));
  CHECK(Reasons() == "student má víckrát zapsaný P nebo PV předmět");
  // The way leads from the plan OBA through PLKONTR to the check 9001, whose PLANKOD names
  // BINF2020, where INF101 is found.
  house.Run(  // a plan of two fields has its subjects in those of both
      "insert into PLANY (KOD, FAKULTA) values ('OBA', '90010');"
      "update PLANY set PODPLAN = 'T' where KOD = 'BINF2020';"
      "insert into KONTROLY (ID, PLANKOD) values (9001, 'BINF2020');"
      "insert into PLKONTR (LKOD, KID) values ('OBA', 9001);"
      "update STUDIUM set SPLAN = 'OBA' where SIDENT = 1");
  CHECK(Reasons() == "student má víckrát zapsaný P nebo PV předmět");
  // The later checks need the original plan again.
  house.Run("update STUDIUM set SPLAN = 'BINF2020' where SIDENT = 1");
  SettingsForTests() = rules.Before;

  // Begun in October 2026, three years and one more.
  house.Run("update STUDIUM set SDSTAV = '15.10.2030' where SIDENT = 1");
  CHECK(Reasons() == tooLong + " + 1 rok");
  // Four years from October 2026 end with September 2030, so this date still fits while the one a
  // month later did not.
  house.Run("update STUDIUM set SDSTAV = '15.09.2030', SDRUH = 'N' where SIDENT = 1");
  CHECK(Reasons() == "");
  SettingsForTests().OrgFac01.clear();
  SettingsForTests().OrgFac09 = "90010";  // follow-up studies only since October 2020
  house.Run("update STUDIUM set SDSTAV = '15.10.2030' where SIDENT = 1");
  CHECK(Reasons() == tooLong + " + 1 rok");
  // Ten years of study are no obstacle here, since the study ended the day before October 2020.
  house.Run("update STUDIUM set SDSTUPR = '01.10.2010', SROKP = '2010', SDSTAV = '30.09.2020' where SIDENT = 1");
  CHECK(Reasons() == "");
  SettingsForTests() = rules.Before;

  SettingsForTests().OrgFac01.clear();
  SettingsForTests().OrgFac02 = "90010";
  // Without these checks the number of credits can't be judged. That counts against distinction,
  // and a message tells why.
  house.Run("delete from KONTROLY where TYP = 'B'");
  ShownMessages said;
  CHECK(Reasons().starts_with("student nezískal v průběhu studia vždy normální počet kreditů, "));
  CHECK(said.Take() == "NormPocKr: Nenalezeny potřebné bodové kontroly.");
}

TEST_CASE("distinction: the normal number of credits in every year") {
  // PABODY has to be changed before the faculty parameters are loaded, or the old value would be
  // used.
  TestHouse house(Exams({ Graded("1"), Final("1") }) + "update PARAMS set PABODY = '3'");
  const Rules rules;
  LoadFacultyParams();
  LoadCodeListMetadata("TSTUDENT");
  SettingsForTests().OrgFac01.clear();
  SettingsForTests().OrgFac02 = "90010";
  // HODN1 is the normal number and decides. The study has met HODN2, but that is not enough;
  // lowering HODN1 to 5 is.
  house.Run("update KONTROLY set HODN1 = '6', HODN2 = '5' where TYP = 'B'");
  const std::string tooFew = "student nezískal v průběhu studia vždy normální počet kreditů (roč. 1)";
  CHECK(Reasons() == tooFew);
  house.Run("update KONTROLY set HODN1 = '5' where TYP = 'B'");
  CHECK(Reasons() == "");

  // A fifth may be optional. One from another school is not when a request has put it into a group of the plan.
  house.Run(Exams({ Graded("1"), Graded("1", 1, "OBOJI"), Final("1") }) +
            "update KONTROLY set HODN1 = '10', HODN4 = '20' where TYP = 'B'");
  CHECK(Reasons() == tooFew);
  // The request names group 7 in FS, and the group belongs to the plan linked with BINF2020. OBOJI
  // then counts as a PV subject with its full 5 credits, which makes 10.
  house.Run(R"(
    insert into MV_PLAN2PLANY (MV_PLAN_ID, PLANY_KOD) values (1, 'BINF2020');
    insert into MV_SKUPINA (ID, MV_PLAN_ID, TYP) values (7, 1, 'PV');
    insert into XPOVINN (ID, SIDENT, FS, XPOVINN, SKBODY) values (1, 1, '7', 'OBOJI', 5))");
  CHECK(Reasons() == "");

  // A plan of the planning program has its rules there.
  house.Run(R"(
    delete from KONTROLY where TYP = 'B';
    update PLANY set MORVIK = 'T' where KOD = 'BINF2020';
    insert into MV_KREDITY (ID, MV_PLAN_ID, ROCNIK, SEMESTR, KREDITYNORM) values (1, 1, 1, '2', 11))");
  CHECK(Reasons() == tooFew);
  house.Run("update MV_KREDITY set KREDITYNORM = 10");
  CHECK(Reasons() == "");
}

TEST_CASE("distinction: rules of the installation with repeated years") {
  TestHouse house(Exams({ Graded("1"), Final("1") }));
  const Rules rules;
  InstallationCode = SettingsForTests().InstallationC = "93000";
  CHECK(Reasons() == "");
  // The state before graduation is passed separately, because the study itself may already show
  // the new one.
  CHECK(Reasons("1", "O") == "student opakoval");  // he is just graduating
  // From here on the repeated year is found in the history, with no old state passed.
  house.Run("insert into HIST (HID, HIDENT, HTAB, HTYP, HPODTYP, HDATUM) values (901, 1, 'S', 'S', 'O', '01.10.2024')");
  // Four ones and a three average 140, so the average adds no reason and only the three rules of
  // this installation show.
  house.Run(Exams({ Graded("1"), Graded("1"), Graded("1"), Graded("1"), Graded("3"), Final("1") }) +
            "update ZKOUS set ZREPAK = '0' where ZIDENT = 1 and ZVYSL = '3'");
  CHECK(Reasons() ==
        "student opakoval, student má horší známku než 2, student má nesplněný předmět nebo měl opravný termín");
}
