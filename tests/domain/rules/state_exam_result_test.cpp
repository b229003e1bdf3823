// Overall results of state examinations: parts written "1 D2/3" are a subject graded 1 and a defence graded 2 at the
// third attempt.
#include "domain/rules/state_exam_result.h"

#include <doctest/doctest.h>

#include "common/text/dates_and_holidays.h"
#include "domain/checks/plan_rows.h"
#include "exams.h"
#include "platform/data/query.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"
#include "shown_messages.h"
#include "test_house.h"

// Turns the short notation into statements that replace the examinations of study 1. The old rows
// go first, so each text stands for the whole state of the study, and an empty text leaves it with
// no examination.
static QString Parts(const QString& text) {
  std::vector<Exam> exams;
  for (const QString& part : text.split(' ', Qt::SkipEmptyParts)) {
    // A 'D' marks a defence only when a grade follows it: "D" and "D/2" are a subject graded D,
    // "DD" is a defence graded D. From "D2/3" the letter is cut, and splitting at the slash leaves
    // grade 2 and attempt 3.
    const bool defence = part.size() > 1 && part[0] == 'D' && part[1] != '/';
    const QStringList pieces = part.mid(defence ? 1 : 0).split('/');
    // Grades outside this list, such as 4, N and =, are stored as not passed.
    const bool passed = QString("123ABCDEPS").contains(pieces[0]);
    exams.push_back({ .Subject = defence ? "SZOBH" : "SZINF",
                      .Result = pieces[0],
                      .Attempts = pieces.value(1, "1").toInt(),
                      .Credits = 0,
                      .Type = defence ? "D" : "1",
                      .Passed = passed ? "S" : "N" });
  }
  return "delete from ZKOUS where ZIDENT = 1;" + Insert(1, exams);
}

namespace {
struct ComputedFaculty {  // 90010 has the rules of one of the faculties whose results are computed
  // A null pointer leaves 90010 without the code of a single faculty, so the general rule is
  // tested. The list of computed faculties gets 90010 in either case.
  explicit ComputedFaculty(QString OrganisationSettings::*faculty) {
    SettingsForTests().StateExamTotalFaculties.Stars = "*90010*";
    SettingsForTests().OrgFac01.clear();
    if (faculty) SettingsForTests().*faculty = "90010";
  }
  ~ComputedFaculty() { SettingsForTests() = Before; }
  // Filled before the body of the constructor runs, though it stands below it, so it holds the
  // settings as they were. The destructor puts the whole object back, including what a test
  // changes after the constructor.
  const OrganisationSettings Before = SettingsForTests();
};
}  // namespace

TEST_CASE("state exam result: rules of the faculties") {
  TestHouse house;
  using Codes = OrganisationSettings;
  struct Case {
    QString Codes::*Faculty;
    QString Parts, Result;
    bool CreditStudy = true;
  };
  // With a failed attempt as a four, "1/2 D1" is 4, 1 and 1, which averages 2. Under the general
  // rule, the null pointer, averages of 1.5 and 2.5 both end as 2, while OrgFac06 turns 2.5 into
  // 3. Order does not matter to OrgFac09: "E P" and "P E" both give E.
  for (const Case& c : {
           Case{ &Codes::OrgFac03, "1 1 D1", "1" }, Case{ &Codes::OrgFac03, "1 2 D1", "S" },
           // A failed attempt is a four.
           Case{ &Codes::OrgFac04, "1 D1", "1" }, Case{ &Codes::OrgFac04, "1/2 D1", "2" },
           Case{ &Codes::OrgFac04, "3 3 D2", "3" }, Case{ &Codes::OrgFac05, "1 2", "2" },
           Case{ &Codes::OrgFac05, "3 3 1", "3", false }, Case{ &Codes::OrgFac05, "3 1 1", "2", false },
           Case{ &Codes::OrgFac06, "2 3", "3" }, Case{ nullptr, "2 3", "2" }, Case{ nullptr, "3 3 2 2", "2" },
           Case{ nullptr, "1 2", "2" }, Case{ &Codes::OrgFac08, "1 2", "1" }, Case{ &Codes::OrgFac08, "1 2 2", "S" },
           Case{ &Codes::OrgFac08, "1 1/2", "S" }, Case{ &Codes::OrgFac09, "A B C", "B" },
           Case{ &Codes::OrgFac09, "E P", "E" }, Case{ &Codes::OrgFac09, "P E", "E" },
           Case{ &Codes::OrgFac09, "D E DD", "D" }, Case{ &Codes::OrgFac11, "1 1 D2", "1" },
           Case{ &Codes::OrgFac11, "1 2 D2", "2" }, Case{ &Codes::OrgFac11, "3 3 D2", "3" },
           Case{ &Codes::OrgFac16, "1 1/2", "2" }, Case{ &Codes::OrgFac16, "1 1/3", "2" },
           Case{ &Codes::OrgFac16, "2 2/3", "3" }, Case{ &Codes::OrgFac17, "1 1/3", "1" },
           Case{ &Codes::OrgFac17, "1 2 D2", "2" }, Case{ &Codes::OrgFac17, "3 D2", "2" },
           // What has no grade does not better the others.
           Case{ &Codes::OrgFac03, "P DS", "1" }, Case{ &Codes::OrgFac08, "P DS", "1" },
           Case{ &Codes::OrgFac11, "P DS", "1" }, Case{ &Codes::OrgFac06, "P 3", "3" },
           Case{ &Codes::OrgFac06, "P DS", "S" }, Case{ &Codes::OrgFac06, "1 DN", "x" },
           Case{ &Codes::OrgFac06, "", "x" },  // not all passed, nothing there
       }) {
    // Made anew in each pass, so the code of one faculty is gone before the next one is set.
    const ComputedFaculty computed(c.Faculty);
    CAPTURE(c.Parts);
    house.Run(Parts(c.Parts));
    // The "x" stands for the result known before. It comes back where the parts give no result,
    // which tells an untouched result from a computed one.
    CHECK(
        ComputeStateExamTotal({ .Study = 1, .Faculty = "90010", .Result = "x", .CreditStudy = c.CreditStudy }).Result ==
        c.Result);
  }
  const ComputedFaculty computed(nullptr);
  // This installation has a rule of its own: "1 2" gives 1 here but 2 in the table above, and "1
  // 3" gives 3, not the middle. The destructor of computed takes the setting back.
  SettingsForTests().InstallationD = InstallationCode;
  for (const auto& [parts, result] : { std::pair{ "1 2", "1" }, { "2 2", "2" }, { "1 3", "3" } }) {
    house.Run(Parts(parts));
    CHECK(ComputeStateExamTotal({ .Study = 1, .Faculty = "90010" }).Result == result);
  }
}

TEST_CASE("state exam result: parts that can no longer be passed, results of terms, and what is stored") {
  TestHouse house(Parts("1 D4/3"));
  // Write is on, so a result is also stored in the study, as the query on STUDIUM below confirms;
  // before is the result that the study is said to have had.
  const auto compute = [](const QString& before) {
    return ComputeStateExamTotal({ .Study = 1, .Faculty = "90010", .Result = before, .Write = true }).Result;
  };
  // A defence failed at the third attempt decides the whole: the result is 4 although the subject
  // was passed and no ComputedFaculty is in force.
  CHECK(compute("") == "4");
  CHECK(house.Value("select SCVYSLSZ from STUDIUM where SIDENT = 1") == "4");
  {
    // The inner scope ends the letters after one check: the same failure is F there and 4 outside.
    const ComputedFaculty letters(&OrganisationSettings::OrgFac09);
    CHECK(compute("") == "F");
  }
  house.Run(Parts("1 D=/3"));
  // The mark of the failed third attempt replaces the 4 that was known before.
  CHECK(compute("4") == "=");
  // The keys run against the dates, 71 in June and 72 in January, so the later term cannot be
  // found by its number. The row with the 3 has KONCEPT set and must not decide.
  house.Run(Parts("1 D1") +
            "insert into TERM_STUD (SIDENT, CVYSLSZ, KONCEPT) values (1, '3', 1);"
            // He failed in January and came again in June.
            "insert into ZKTERMIN (ZTID, ZTDATUM) values (71, date '2025-06-10');"
            "insert into ZKTERMIN (ZTID, ZTDATUM) values (72, date '2025-01-15');"
            "insert into TERM_STUD (SIDENT, CVYSLSZ, KONCEPT, TERM_ZTID) values (1, '4', 0, 72);"
            "insert into TERM_STUD (SIDENT, CVYSLSZ, KONCEPT, TERM_ZTID) values (1, '2', 0, 71)");
  CHECK(compute("1") == "1");  // results of this faculty are not computed
  // From here on results are computed, and the 2 of June beats both the given 1 and the two ones
  // of the parts.
  const ComputedFaculty computed(nullptr);
  const StateExamTotal total =
      ComputeStateExamTotal({ .Study = 1, .Faculty = "90010", .Result = "1", .WithParts = true });
  CHECK(total.Result == "2");
  CHECK(total.FromTerms);
  // The day comes from the parts, not from the June term that gave the result.
  CHECK(DateToText(total.LastPart) == "20.01.2025");
  // What is left with a term is the 4 of January. Parts that are passed outweigh it, so the result
  // is 1; once the defence is failed or the parts are gone, the 4 counts.
  house.Run("delete from TERM_STUD where TERM_ZTID = 71");  // the results of June were typed without their term
  CHECK(compute("") == "1");
  for (const char* failed : { "1 DN", "" }) {
    house.Run(Parts(failed));
    CHECK(compute("") == "4");
  }
}

TEST_CASE("state exam result: data of the certificate") {
  TestHouse house;
  struct Case {
    QString Parts, Result, ErrorCode, Listed, Defence;
  };
  // Listed has the subjects without the defence and stops at ten, so the 2 in the eleventh place
  // is missing and the code is 0020. An empty result gives 0030 even with both parts passed. Of
  // the three defences in "1 DN D2 DN" the passed one is shown.
  for (const Case& c :
       { Case{ "1 2 D1", "1", "0000", "12", "1" }, Case{ "1 2 DN", "1", "0100", "12", "N" },
         Case{ "1 N D1", "1", "0010", "1N", "1" }, Case{ "P DS", "S", "0000", "P", "S" },
         Case{ "1 D1", "", "0030", "1", "1" }, Case{ "1 DN D2 DN", "1", "0200", "1", "2" },
         Case{ "1 1 1 1 1 1 1 1 1 1 2", "1", "0020", "1111111111", "" }, Case{ "", "", "0030", "", "" } }) {
    CAPTURE(c.Parts);
    house.Run(Parts(c.Parts));
    const StateExamTotal total =
        ComputeStateExamTotal({ .Study = 1, .Faculty = "90010", .Result = c.Result, .WithParts = true });
    QString listed;
    for (const StateExamPart& part : total.Parts) listed += part.Result;
    // One joined text shows code, subjects and defence together when a case fails.
    CHECK(total.ErrorCode + "|" + listed + "|" + total.Defence.Result ==
          c.ErrorCode + "|" + c.Listed + "|" + c.Defence);
  }
}

TEST_CASE("state exam result: graduation without confirmed conditions is a question") {
  TestHouse house("update STUDIUM set SSMIPOSLSZ = 'N' where SIDENT = 1");
  Query study;
  study.SetSql("select * from STUDIUM where SIDENT = 1");
  study.Open();
  // One answer for each of the next two calls: the refusal stops the graduation, the consent lets
  // it go on.
  ShownMessages said({ "Ne", "Ano" });
  CHECK_FALSE(ConfirmStateExamConditionsBeforeGraduation(study));
  CHECK(ConfirmStateExamConditionsBeforeGraduation(study));
  CHECK(
      said.Take() ==
      "Potvrzení podmínek SZ není řádně vyplněno, přesto má být studium absolvováno\nPotvrzení podmínek SZ není řádně vyplněno, přesto má být studium absolvováno");
  house.Run("update STUDIUM set SSMIPOSLSZ = 'A' where SIDENT = 1");
  // The query still holds the row as it was opened, so without this the new 'A' would not be seen.
  study.Refresh();
  CHECK(ConfirmStateExamConditionsBeforeGraduation(study));  // no condition is open
  CHECK(said.Take() == "");
  // One subject in two records: the second copies this one and changes only ZNSEM, so that an
  // update can pick out a single semester.
  const Cells half{ { "ZIDENT", "1" }, { "ZMARX", "00001" }, { "ZTYP", "KK" }, { "ZDT", "20.01.2026" } };
  Cells second = half;
  second["ZNSEM"] = "2";
  house.Run("delete from ZKOUS where ZIDENT = 1;" + Passed("A", "20.01.2026", half) +
            Passed("A", "20.01.2026", second));
  // The confirmation was stored under the earlier clock, so what changes from here on comes after
  // it.
  house.SetNow("2026-12-22 10:00:00");
  house.Run(  // the second semester, by the teacher on the web
      "update ZKOUS set ZSPLCELK = 'N' where ZIDENT = 1;"
      "update ZKOUS set ZSPLSEM = 'N', ZDT = sysdate where ZIDENT = 1 and ZNSEM = '2'");
  // Both prepared answers are used up by now. The lost subject is only reported, and the call
  // still returns true.
  CHECK(ConfirmStateExamConditionsBeforeGraduation(study));
  CHECK(said.Take().starts_with("Po potvrzení podmínek SZ přišel student o splněný předmět A"));
  // Goes through 'N' so that the 'A' is a new confirmation, made on 23 December and thus later
  // than the loss on the 22nd. The row in study still matches, since the value ends as it was.
  house.Run("update STUDIUM set SSMIPOSLSZ = 'N' where SIDENT = 1");
  house.SetNow("2026-12-23 10:00:00");
  house.Run("update STUDIUM set SSMIPOSLSZ = 'A' where SIDENT = 1");
  CHECK(ConfirmStateExamConditionsBeforeGraduation(study));  // confirmed without it
  CHECK(said.Take() == "");
}

TEST_CASE("state exam result: who has passed all that his plan asks for awaits his graduation") {
  // The common start: conditions of study 2 are confirmed, no thesis is recorded, and A, B and C
  // are the required parts. Each case adds its own statements behind these.
  const QString conditions = R"(
    update STUDIUM set SSTAV = 'S', SSMIPOSLSZ = 'A' where SIDENT = 2; delete from DIPL;
    insert into SZZKOUS (SID, POVINN) select 2, POVINN from POVINN where POVINN in ('A', 'B', 'C');)";
  // Makes A and B members of one group of choice, so that passing one of them can be enough.
  const QString choice = SmallGroup("G", -1, "A B") + RowOf("POVINNSZ", { { "POVINN", "G" }, { "PLANKOD", "PLAN" } });
  const QString assigned = "insert into DIPL (DIDENT, DTYP) values (2, 'D');";
  // Puts a choice of B and D into the plan of a thesis in field F1. The last statement is left
  // open: a case completes it with 'F1' or 'F2', and that alone decides whether the choice
  // concerns the student.
  const QString ofThesis = SubPlanOf("SUB", { { "OBORSIMS", "F1" } }) +
                           PlanItem("M", "ABS", { { "POVINN", "G" } }, "SUB") + SmallGroup("G", -1, "B D") +
                           RowOf("POVINNSZ", { { "POVINN", "G" }, { "PLANKOD", "SUB" } }) +
                           "update PLKONTR set DIPLOMNI = 'D' where LKOD = 'SUB'; update STUDIUM set SDIPLOBOR = ";
  const Cells part{ { "ZTYP", "1" } }, defence{ { "ZTYP", "D" } };
  // A is passed as a subject and C as the defence, which leaves B as the open part.
  const QString day = "20.01.2026", both = Passed("A", day, part) + Passed("C", day, defence);
  // What names the case in a failure, Rows holds its statements and Awaits the expected answer.
  // With both alone B is open and the answer is false; with choice added it is true, as A meets
  // the group. Later changes of the plan do not take that back: an ended group, a member moved out
  // or a new code still give true.
  const struct {
    const char* What;
    QString Rows;
    bool Awaits;
  } cases[] = {
    { "another part is open", both, false },
    { "it was left out by choice", both + choice, true },
    { "the choice has ended since", both + choice + "update POVINN set VPLATIDO = '2025' where POVINN = 'G';", true },
    { "his subject has left the choice since",
      both + choice + "update PSKUP set PSDO = '2025' where PSPOVINN = 'A';" + Members("G", "D"), true },
    { "another subject of the choice has a new code",
      both + choice + "update PSKUP set PSPOVINN = 'D' where PSPOVINN = 'B';" + Rule("D Z B"), true },
    { "the choice has a new code, and he has taken a new subject",
      Passed("D", day, { { "ZTYP", "1" }, { "ZSKR", "2026" } }) + Passed("C", day, defence) + choice +
          SmallGroup("N", -1, "A B D") + RowOf("POVINNSZ", { { "POVINN", "N" }, { "PLANKOD", "PLAN" } }) +
          "update POVINN set VPLATIDO = '2025' where POVINN = 'G';",
      true },
    { "it is new, and the defence was carried over",
      both + choice +
          "update POVINN set VPLATIOD = '2026' where POVINN = 'G'; update ZKOUS set ZSKR2 = '2026' where ZPOVINN = 'C'",
      true },
    { "he was enrolled in it all the same", both + choice + Failed("B", part), true },
    { "only the check of the graduation knows of the choice",
      both + SmallGroup("G", -1, "A B ENDED") + PlanItem("N", "ABS", { { "POVINN", "G" } }), true },
    { "it belongs to another group of the choice",
      both + SmallGroup("G", -1, "H I") + SmallGroup("H", -1, "A") + SmallGroup("I", -1, "B") +
          RowOf("POVINNSZ", { { "POVINN", "G" }, { "PLANKOD", "PLAN" } }),
      true },
    { "it belongs to a thesis in his other field", both + ofThesis + "'F2'", true },
    { "it belongs to his thesis", both + ofThesis + "'F1'", false },
    { "he has passed what replaces the chosen one",
      Passed("D", day, part) + Passed("C", day, defence) + choice + Rule("A Z D"), true },
    { "he has failed it under its old code", both + Failed("B", part) + Rule("B Z A"), true },
    { "and the rule begins with the new code",
      both + Failed("B", part) + Rule("B Z A") + "update PREQ set REQOD = '2026'", true },
    { "he has passed its new code, which the plan names since",
      both + Failed("B", part) + Passed("D", "20.06.2026", part) + Rule("D Z B"), true },
    { "and his longest time is over since",
      both + choice + "update STUDIUM set SDSTUPR = '01.09.2015', SROKP = '2015' where SIDENT = 2", true },
    { "none was chosen", Passed("C", day, defence) + choice, false },
    { "the thesis is still to be defended", Passed("A", day, part) + choice + assigned, false },
    { "the programme has no thesis", Passed("A", day, part) + choice + "delete from SZZKOUS where POVINN = 'C'", true },
    { "a doctoral student has no thesis yet", Passed("A", day, part) + choice + "update STUDIUM set SDRUH = 'D';",
      false },
    { "he has defended, and nobody has confirmed his conditions",
      both + "delete from SZZKOUS; update STUDIUM set SDRUH = 'D', SSMIPOSLSZ = null", true },
    { "his conditions are not met", both + choice + "update STUDIUM set SSMIPOSLSZ = 'N'", false },
    { "nobody keeps conditions", both + "delete from SZZKOUS; update STUDIUM set SSMIPOSLSZ = null", true },
    { "the last part was failed", Passed("A", day, part) + Failed("C", defence) + choice, false },
  };
  for (const auto& test : cases) {
    CAPTURE(test.What);
    // Each case gets a new house, since several updates have no where clause and would carry over
    // into the next one.
    PlanHouse house(conditions + test.Rows);
    // Without a passed C the answer is false as long as C is required, and true once it is deleted
    // from SZZKOUS. An 'N' in SSMIPOSLSZ holds the study back even when the parts are passed,
    // while an empty value does not if SZZKOUS is empty too.
    CHECK(AwaitsGraduation(2) == test.Awaits);
    CHECK(house.Said.Take() == "");  // a list would stop at everybody
  }
}
