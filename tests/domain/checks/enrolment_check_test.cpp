// Which subjects may be enrolled, how they are gathered, and the dialogs on the way.
#include "domain/checks/enrolment_check.h"

#include "domain/checks/check_definitions.h"
#include "domain/checks/check_settings.h"
#include "domain/checks/error_lines_window.h"
#include "domain/checks/plan_rows.h"
#include "domain/rules/programme_limits.h"
#include "user_hand.h"
#include "window_hand.h"

// The common request, with no plan rows of its own; tests copy it and change single fields. The
// optional checks are all switched on, so a row of data alone decides which finding appears, and
// Batch is left unset, which makes this the run by hand.
static const EnrolmentCheck kByHand{ .Study = 2,
                                     .Faculty = "90010",
                                     .Plan = "PLAN",
                                     .StudyKind = 'B',
                                     .Year = 2026,
                                     .YearOfStudy = 3,
                                     .CreditCheck = true,
                                     .EctsCheck = true,
                                     .CapacityCheck = true,
                                     .MayImprove = true };

// The semester is answered in advance with 3, so a subject open in either semester gives two lines
// and no window has to be served. The pointer leads to a local variable and is good for the length
// of the call.
static EnrolmentLines Prepared(const QString& codes) {
  int both = 3;
  return PrepareSubjectsForEnrolment(
             { .Selection = codes.split(' '), .Year = 2026, .Faculty = "90010", .KeptSemester = &both })
      .Lines;
}

// "A B2": B is enrolled for the second time.
static QString Listed(const EnrolmentLines& lines) {
  // Attempt is 0 for a first enrolment, which therefore prints without a digit; a subject failed
  // once before prints as "A2".
  QStringList codes;
  for (const EnrolmentLine& line : lines)
    codes << line.Subject.Code + (line.Attempt ? QString::number(line.Attempt) : "");
  return codes.join(' ');
}

// Each row is checked twice over the same data. CheckEnrolment reports findings and also takes
// lines out of the list it is given, so the lists left behind show how strict each mode is: two
// earlier enrolments of A leave "A3" by hand, with a remark, and nothing in a batch.
TEST_CASE("enrolment: findings, and who stays by hand and in a batch") {
  // Ends with a semicolon because the rows join several statements into one script; a statement
  // written without one can stand only at the end of its row.
  const auto set = [](const QString& cells) { return "update POVINN set " + cells + " where POVINN = 'A';"; };
  // Marks A, B and C, but not D, with the attribute TV. With C passed, choosing "A B D" loses A
  // and B together, while D stays untouched.
  const QString sport =
      "insert into PATRIB (POVINN, FAKULTA, PATRTYP, PATROD, PATRDO) "
      "select POVINN, '90010', 'TV', '2000', '9999' from POVINN where POVINN in ('A', 'B', 'C');";
  // A capacity of one, with the seat taken in 2026 by student 1, so that student 2 is the one too
  // many. Where the subject belongs to faculty 90020 instead of the student's own, the same full
  // course removes the line by hand too.
  const QString full = set("PPOCMAX = '1'") + Failed("A", { { "ZIDENT", "1" }, { "ZSKR", "2026" } });
  // Neighbouring rows often differ in one cell, to show where a rule stops. With PAZKZAPISHNEDP
  // on, a compulsory subject from 2024 is reported for 2026 because 2025 was skipped; give the old
  // record ZSKR2 = 2025 and nothing is reported. In the same way "A P B" removes A when the rule
  // belongs to the student's plan, but not when it belongs to BHIS2020.
  const struct {
    // ByHand and InBatch are written as Listed prints them, and an empty text means that no line
    // was left. With one earlier enrolment and both semesters open, A gives "A2 A3" by hand; the
    // batch keeps "A2", since a third would exceed the limit of 2.
    QString Rows, Chosen, ByHand, InBatch;
    const char* Finding;  // the first one, from the dots on; a mark before it stands for "!!! "
  } cases[] = {
    { Failed("A"), "A B", "A2 B", "A2 B", "" },
    { "", "A A A", "A", "", "!v seznamu 3x, zapíše se jednou" },
    { Failed("A", { { "ZSKR", "2026" } }), "A", "", "", "!nezapíše se, už zapsán v 2026/1" },
    { Failed("A", { { "ZSKR2", "2026" } }), "A", "", "", "!nezapíše se, už povoleno plnění v 2026/1" },
    { Failed("A", { { "ZSKR2", "2027" } }), "A", "", "", "!nezapíše se, už povoleno plnění v 2027/1" },
    { Failed("A", { { "ZSKR2", "2026" } }) + set("VSEMZAC = '2'"), "A", "", "",
      "!nezapíše se, už povoleno plnění v 2026/1" },
    { Failed("A", { { "ZSKR2", "2026" }, { "ZVT", "3" }, { "ZKVYSL3", "4" } }), "A", "A2", "A2", "" },
    { set("VTYP = 'KK', VSEMPOC = '2', VSEMZAC = '2'") +  // the second half follows in the next year, the first is over
          Failed("A", { { "ZTYP", "KK" }, { "ZMARX", "7" }, { "ZSEM", "2" } }) +
          Failed("A",
                 { { "ZTYP", "KK" }, { "ZMARX", "7" }, { "ZNSEM", "2" }, { "ZSKR", "2026" }, { "ZSKR2", "2026" } }),
      "A", "A2", "A2", "" },
    { Failed("A", { { "ZTYP", "D" } }), "A", "", "",
      "!nezapíše se, opakovaný zápis části státní závěrečné zkoušky je vyloučen" },
    { Passed("A"), "A", "", "", "!neopakovatelný, splněn v 2025/1" },
    { Passed("A", "20.01.2026", { { "ZVYSL", "3" } }), "A", "A2", "A2", "neopakovatelný, splněn v 2025/1" },
    { set("VTYP = 'ZK', VSEMPOC = '2'") +  // the examination follows in the second half
          Passed("A", "20.01.2026", { { "ZTYP", "ZK" }, { "ZMARX", "7" }, { "ZVYSL", "Z" } }) +
          Passed("A", "10.06.2026",
                 { { "ZTYP", "ZK" }, { "ZMARX", "7" }, { "ZNSEM", "2" }, { "ZSEM", "2" }, { "ZVYSL", "3" } }),
      "A", "A2", "A2", "neopakovatelný, splněn v 2025/1" },
    { Passed("A A A") + set("PLZEOPAKOVAT = 'T'"), "A", "A4", "A4", "" },
    { Failed("A A"), "A", "A3", "", "už byl zapsán 2x" },
    { Failed("A") + Block("A", "A") + "update PARAMS set PAZKMAXZAPISPBC = '1'", "A", "A2", "",
      "povinný už byl zapsán 1x" },
    { Failed("A A A") + "update PARAMS set PAZKMAXZAPIS = '9'", "A", "A4", "A4", "" },
    { Failed("A") + set("VSEMZAC = '3'"), "A", "A2 A3", "A2",
      "v tomto zápise je překročen max. počet zapisů předmětu (2)" },
    { Failed("A", { { "ZSKR", "2026" }, { "ZSEM", "2" } }) + set("VSEMZAC = '3'"), "A", "A2", "A2",
      "už zapsán v 2026/2" },
    { Failed("A", { { "ZSKR", "2026" } }) + set("VSEMZAC = '3'") +
          "update PARAMS set PAAKTSEM = '2', PAZKMAXZAPIS = '9'",
      "A", "A3", "A3", "!nezapíše se, už zapsán v 2026/1" },
    { Failed("A", { { "ZSKR", "2024" } }) + Block("A", "A") + "update PARAMS set PAZKZAPISHNEDP = 'T'", "A", "A2", "",
      "nezapisuje v bezprostředně následujícím ročníku a předmět byl mezitím vyučován" },
    { Failed("A", { { "ZSKR", "2024" }, { "ZSKR2", "2025" } }) + Block("A", "A") +
          "update PARAMS set PAZKZAPISHNEDP = 'T'",
      "A", "A2", "A2", "" },
    { Failed("A") + set("PZAPPROOPAK = 'T'"), "A", "A2", "", "není splněný zápočet pro opakovaný zápis předmětu" },
    { Failed("A", { { "ZTYP", "*" }, { "ZZAPVYSL", "Z" } }) + set("PZAPPROOPAK = 'T'"), "A", "A2", "A2", "" },
    { Failed("A", { { "ZTYP", "*" }, { "ZZAPVYSL", "P" } }) + set("PZAPPROOPAK = 'T'"), "A", "A2", "A2", "" },
    { Failed("A", { { "ZTYP", "*" }, { "ZZAPVYSL", "N" } }) + set("PZAPPROOPAK = 'T'"), "A", "A2", "",
      "není splněný zápočet pro opakovaný zápis předmětu" },
    { sport + Passed("C"), "A B D", "D", "D",
      "!v tomto zápise by byl překročen max. počet zapisů předmětu (A,B) s atributem TV" },
    { set("VEBODY = null"), "A", "", "", "!nezapíše se - předmět nemá zadané EKredity, doplňte je v Tajemníkovi" },
    { full, "A", "A", "A", "naplněna kapacita předmětu=1, k zápisu celkem: 1, už zapsáno: 1" },
    { full + set("PFAKULTA = '90020'"), "A", "", "A",
      "!naplněna kapacita předmětu=1, k zápisu celkem: 1, už zapsáno: 1" },
    { set("PVYUCOVAN = 'P'"), "A", "", "A", "!nezapíše se - předmět je v přípravě" },
    { set("PVYUCOVAN = 'N'") + Rule("A Z B"), "A", "A", "A",
      "není vyučován, ale lze jej splnit záměnným vyučovaným předmětem B" },
    { set("PJENPGS = 'T'"), "A", "A", "", "předmět je určen pro doktorské studium" },
    { set("PPAPIR = 'T'"), "A", "A", "", "nutné lékařské potvrzení" },
    { set("PBZP = 'B', PBZPDNY = 10") + Passed("B") +
          RowOf("HAR",
                { { "FAK", "90010" }, { "SKR", "2026" }, { "SEM", "1" }, { "ENUM", "VYUKA" }, { "DO", "08.01.2027" } }),
      "A", "A", "A", "30.01.2026 konec platnosti \"Předmět B\"" },
    { Rule("A P B"), "A B", "B", "B", "nesplněná prerekvizita B-Předmět B" },
    { Rule("A P B", "PLAN"), "A B", "B", "B", "nesplněná prerekvizita B-Předmět B" },
    { Rule("A P B", "BHIS2020"), "A B", "A B", "A B", "" },
    { Rule("A P B"), "A@", "A", "A", "" },
    { Rule("A P B") + Rule("B Z C") + Passed("C"), "A", "A", "A", "" },
    { Rule("A K B"), "A B", "A B", "A B", "" },
    { Rule("A K B") + Rule("B P C"), "A B D", "D", "D", "nesplněná prerekvizita C-Předmět C" },
    { Rule("A K B") + Failed("B"), "A", "", "", "chybí korekvizita B-Předmět B" },
    { Rule("A N B"), "A B", "B", "B", "porušena neslučitelnost s B-Předmět B" },
    { Rule("A N B N"), "A B", "A B", "A B", "" },
    { Rule("A N B N") + Passed("B"), "A", "", "", "porušena neslučitelnost s B-Předmět B" },
    { Rule("A N B N") + Passed("B") + "update POVINN set VPLATIDO = '2025' where POVINN = 'B'", "A", "", "",
      "porušena neslučitelnost s B-Předmět B" },
    { Rule("B N A") + Block("A", "B"), "A", "A", "A",
      "je neslučitelný s dosud nezapsaným povinným předmětem B-Předmět B" },
  };
  for (const auto& test : cases) {
    INFO(test.Chosen, " ", test.Finding, " ", test.Rows);
    // A new house for each row, so that limits and examinations written by one row cannot reach
    // the next.
    PlanHouse house(test.Rows);
    HasEnrolmentCountAttributes = true;
    EnrolmentLines lines = Prepared(test.Chosen);
    // The lines are changed in place: what Listed prints below is what the check left of them.
    const EnrolmentFindings found = CheckEnrolment(kByHand, lines);
    // Errors stand before notes, so a note is compared only where there is no error. On two empty
    // lists value(0) gives an empty string instead of failing.
    const QString first = (found.Errors.Czech + found.Notes.Czech).value(0);
    // The subject's code and name before the dots are cut off. A line without dots gives an empty
    // text, so an empty Finding also accepts a plain note in first place.
    CHECK((first.startsWith("!!! ") ? "!" : "") + first.section("...", 1) == test.Finding);
    CHECK(Listed(lines) == test.ByHand);
    EnrolmentCheck batch = kByHand;
    batch.Batch = true;
    // The lines are prepared anew because the run by hand has already shortened them. The
    // assignment yields the variable itself, so the batch trims the same list that is read
    // afterwards.
    CheckEnrolment(batch, lines = Prepared(test.Chosen));
    CHECK(Listed(lines) == test.InBatch);
  }
}

// The limit comes from the student's field here, where MAXOPZAP is 1: one earlier enrolment is
// already enough for an error, although the rows above allowed a second one.
TEST_CASE("enrolment: without a plan the student's own field tells how often, whoever stands in the main window") {
  PlanHouse house(Failed("A") +
                  "update FDOPARAM set MAXOPZAP = 1 where FID = (select SFID from STUDIUM where SIDENT = 2)");
  // Fills the shared limits with those of another programme, as a different student in the main
  // window would. If the check took them, the result could depend on who is shown there.
  LoadProgrammeRepeatLimits("another one");
  EnrolmentCheck check = kByHand;
  // An empty plan is what sends the check to the field of study for its limit.
  check.Plan.clear();
  check.Batch = true;
  EnrolmentLines lines = Prepared("A");
  CHECK(Text(CheckEnrolment(check, lines).Errors.Czech).ends_with("už byl zapsán 1x"));
  CHECK(lines.empty());
}

// The same four subjects go through three settings. A lacks its prerequisite D, B is passed and
// may not be repeated, D has been enrolled twice, and C has nothing against it until its
// interchangeable subject D is counted with it.
TEST_CASE("enrolment: with errors, without them, and the rules of single faculties") {
  PlanHouse house(Rule("A P D") + Passed("B") + Failed("D D") + Rule("C Z D") +
                  PlanItem("B", "3", { { "HODN1", "30" } }));
  EnrolmentCheck check = kByHand;
  // With Restore, A stays in the list in spite of its unmet prerequisite, which would otherwise
  // remove it. B goes all the same, as its finding carries the mark "!!!".
  check.Restore = true;
  EnrolmentLines lines = Prepared("A B C D");
  CHECK(Text(CheckEnrolment(check, lines).Errors.English) ==
        R"(!!! B Course B            ...non-repeatable, and fulfilled in 2025/1
D Course D            ...has already been registered 2 times
A Course A            ...pre-requisite failed D-Course D)");
  // D3 is the third enrolment: it is reported, but by hand it stays.
  CHECK(Listed(lines) == "A C D3");

  // Both settings hold faculty masks, and this one matches 90010. With it the enrolments of
  // interchangeable subjects are added up: D was taken twice in 2025, so C would be the third,
  // over the limit of 2.
  SettingsForTests().InterchangeCountFaculties = SettingsForTests().YearlyRuleFaculties = { "*90010*" };
  const EnrolmentFindings found = CheckEnrolment(check, lines = Prepared("C"));
  CHECK(Text(found.Errors.Czech) == R"(C Předmět C           ...se záměnnostmi překročen počet povolených zápisů (2)
                         zapisuje: C, zapsáno: 2025/D, 2025/D)");
  // Three lines are compared, the heading, an empty one and the credits; whatever notes follow are
  // left out of the comparison.
  CHECK(Text(found.Notes.Czech.first(3)) == "Kontrola 3. ročník\n\nCelkový počet zapsaných kreditů: 10");

  // These settings outlive the test, so they are emptied again; the last check below also needs
  // them off, or C would have a finding too.
  SettingsForTests().InterchangeCountFaculties = SettingsForTests().YearlyRuleFaculties = {};
  check.Restore = false;
  // RejectAll drops each line that has a finding and returns no errors for it. A, B and D each
  // have one, so C remains alone.
  check.RejectAll = true;
  CHECK(CheckEnrolment(check, lines = Prepared("A B C D")).Errors.Czech.isEmpty());
  CHECK(Listed(lines) == "C");
}

// Lists for enrolment are gathered from three places: the enrolment in advance, the groups of the
// state examination and the compulsory blocks. All three give text lines of a subject, its
// semester and, where there is one, a doctoral item.
TEST_CASE("enrolment: subjects from the plan and from the enrolment in advance") {
  // The defaults describe a row that is taken: student 2, year 2026, semester 1, version 1. Each
  // call then changes one thing that matters.
  const auto advance = [](const QString& subject, const Cells& cells = {}) {
    return RowOf(
        "PZAPIS",
        { { "PZSIDENT", "2" }, { "PZPOVINN", subject }, { "PZSKR", "2026" }, { "PZSEMZAC", "1" }, { "PZVERSE", "1" } },
        cells);
  };
  // Of the rows in advance, B and D are left. A is already enrolled in 2026, one C has version 2
  // and the other belongs to student 1.
  PlanHouse house(advance("B", { { "PZPHDPOVID", "77" }, { "PZDT", "01.09.2026" } }) + advance("A") +
                  advance("C", { { "PZVERSE", "2" } }) + advance("C", { { "PZSIDENT", "1" } }) +
                  advance("D", { { "PZSEMZAC", "2" } }) + Failed("A", { { "ZSKR", "2026" } }) +
                  Subjects("E F", { { "VTYP", "B" }, { "VSEMZAC", "3" } }) + Block("A", "A E F") +
                  SmallGroup("G", -1, "C B") +
                  RowOf("POVINNSZ", { { "POVINN", "G" }, { "TERMKONTR", "SZA" }, { "PLANKOD", "PLAN" } }));
  // The old entry shows that loading replaces the list and does not append to it.
  QStringList lines{ "old" };
  // Semester 3 asks for both semesters, so B of the first and D of the second come together. The
  // date returned is the one in B's row, the only row here that has one.
  CHECK(LoadPreEnrolment({ .Study = 2, .Faculty = "90010", .Year = 2026, .Semester = 3 }, lines).date() ==
        QDate(2026, 9, 1));
  CHECK(lines.join('|') == "B              1 77|D              2");
  // The doctoral item written behind the semester has to survive the way from text to enrolment
  // line. G is added to see that the code of a small group is refused with a message while the
  // other lines are still prepared.
  CHECK(
      PrepareSubjectsForEnrolment({ .Selection = lines + QStringList{ "G" }, .Year = 2026 }).Lines.at(0).DoctoralItem ==
      "77");
  CHECK(house.Said.Take() == "Neexistuje G");
  LoadPreEnrolment({ .Study = 2, .Faculty = "90010", .Year = 2026, .Semester = 2 }, lines);
  CHECK(lines.size() == 1);
  // The other two sources have no rows here, and the answer is then a null time.
  for (const auto source : { PreEnrolmentQuery::WorkTable, PreEnrolmentQuery::ControlRows })
    CHECK(LoadPreEnrolment({ .Study = 2, .Year = 2026, .Source = source }, lines).isNull());

  // One variable serves both calls below: it starts as a request to ask and takes up the answer,
  // so it must live longer than a single call.
  int kept = kAskSemester, asked = 0;
  // The state examination names the group G, and its members B and C come out in its place, in
  // order of their codes.
  CHECK(LoadStateExamSubjects("PLAN", 2026, kept).join('|') == "B              1|C              1");
  // Picks the second semester and ticks the box that extends the choice to the subjects after it.
  // Closing with Esc does not lose what was chosen.
  AtModal = [&](TForm& dialog) {
    ++asked;
    dynamic_cast<TRadioGroup*>(dialog.FindComponent("RGSem"))->SetItemIndex(1);
    dynamic_cast<TCheckBox*>(dialog.FindComponent("chbDalsi"))->SetChecked(true);
    Press("Esc");
  };
  // A belongs to the compulsory block too, but is already enrolled in 2026 and is left out. E and
  // F can be taken in either semester, so the window has to open for them.
  CHECK(LoadCompulsorySubjects({ .Study = 2, .Plan = "PLAN", .Year = 2026 }, kept).join('|') ==
        "E              2|F              2");
  // Two subjects, one question: the ticked box settled F along with E.
  CHECK(asked == 1);
  // The handler refers to local variables and must be gone before they are.
  AtModal = {};
}

// Shows how the offered semester is found. It is the present one in 2026, so 2 where PAAKTSEM is
// 2, but 1 for the coming year 2027; VSEMSMI = '1' turns it to 1, and a repeatable subject is
// offered in both.
TEST_CASE("enrolment: the semester that Enter and a typed number take where the subject has either one") {
  const struct {
    const char *Subject, *Present, *Keys;
    int Year;
    // The semesters of the prepared lines, one digit after another: "12" stands for two lines,
    // first and second semester.
    const char* Enrolled;
  } cases[] = {
    { "", "1", "", 2026, "1" },
    { "", "2", "", 2026, "2" },
    { "", "2", "", 2027, "1" },
    { ", VSEMSMI = '1'", "2", "", 2026, "1" },
    { ", PLZEOPAKOVAT = 'T'", "1", "", 2026, "12" },
    { "", "1", "2", 2026, "2" },
    { "", "1", "Shift+3", 2026, "12" },  // as a Czech keyboard has it
  };
  for (const auto& test : cases) {
    INFO(test.Subject, " ", test.Present, " ", test.Keys, " ", test.Year);
    PlanHouse house(QString("update POVINN set VSEMZAC = '3'%1 where POVINN = 'A'; update PARAMS set PAAKTSEM = %2")
                        .arg(test.Subject, test.Present));
    // Answers the window of that name as long as this object lives, that is for both runs below.
    // An empty Keys means a bare Enter, which accepts what the window offers.
    const InWindow question("PrSemEdit", [&](TForm&) {
      if (*test.Keys) Press(test.Keys);
      Press("Enter");
    });
    int usual = kUsualSemester;  // as the blocks for a list take it
    // A null pointer and kUsualSemester must lead to the same result. The rows with keys show that
    // the window is obeyed in both cases: typing 2 while the present semester is 1 gives 2 each
    // time.
    for (int* kept : { static_cast<int*>(nullptr), &usual }) {
      QString semesters;
      const PreparationQuery query{ .Selection = { "A" }, .Year = test.Year, .KeptSemester = kept };
      for (const EnrolmentLine& line : PrepareSubjectsForEnrolment(query).Lines)
        semesters += QString::number(line.Semester);
      CHECK(semesters == test.Enrolled);
    }
    int ask = kAskSemester;  // a plan says when: nobody is asked
    const QString ofPlan = WriteSelectionLine({ .Subject = "A", .Semester = 2 });
    const PreparationQuery query{ .Selection = { ofPlan }, .Year = test.Year, .KeptSemester = &ask };
    // The semester written in the line wins in each row, also where the subject itself would be
    // offered in the first.
    CHECK(PrepareSubjectsForEnrolment(query).Lines.at(0).Semester == 2);
  }
}

// What Enter means depends on the findings: with errors it goes back to correct the list, with
// mere remarks it goes on and enrols. Esc gives up.
TEST_CASE("enrolment: the user's answer to the findings") {
  PlanHouse house("");
  const auto answer = [](const EnrolmentQuestion& question, const QString& keys) {
    AtModal = [&](TForm&) { Press(keys); };
    // Takes the handler away on every way out of the function, since it holds a reference to the
    // keys of this call.
    const auto clear = qScopeGuard([] { AtModal = {}; });
    return AskEnrolWithErrors(question);
  };
  CHECK(answer({ .Errors = { "chyba" } }, "Enter") == EnrolmentAnswer::Correct);
  CHECK(answer({ .Remarks = { "poznámka" } }, "Enter") == EnrolmentAnswer::WithErrors);
  CHECK(answer({ .Errors = { "chyba" } }, "Esc") == EnrolmentAnswer::None);
}

// The settings are a global that keeps its values between calls, so the order of the steps
// matters: refusals first, then a window filled in, then a call that has no need of one.
TEST_CASE("settings of examinations: asked for once, and again while there is no year") {
  PlanHouse house("");
  // ROK is not given and stays at its default, without a year, which is what makes the request
  // open the window.
  ExamCheckSettings = { .KTermin = kCurrentTerm, .KRok = 2026 };
  const SettingsRequest request{ .ShowTimetable = false };
  AtModal = [](TForm&) { Press("Esc"); };
  CHECK_FALSE(AskExamCheckSettings(request));
  // A refusal leaves the year unset, so the second call must not take the first for an answer.
  CHECK_FALSE(AskExamCheckSettings(request));

  // One window is used for two attempts. The year 1979 is refused with a message naming 1980 and
  // the window stays open, so the handler can correct it and press Enter again.
  AtModal = [&](TForm& dialog) {
    const auto type = [&](const char* edit, const char* text) {
      dynamic_cast<TEdit*>(dialog.FindComponent(edit))->SetText(text);
    };
    type("ESKR", "1979");
    type("Eroc", "2");
    type("EPlan", "BINF2020");
    Press("Enter");
    CHECK(house.Said.Take().find("1980") != std::string::npos);
    // Two digits are completed to a full year: 27 is read as 2027 below.
    type("ESKR", "27");
    dynamic_cast<TComboBox*>(dialog.FindComponent("CBTermin"))->SetItemIndex(2);
    Press("Enter");
  };
  CHECK(AskExamCheckSettings(request));
  AtModal = {};
  // With no handler set, this call succeeds on the year that was kept.
  CHECK(AskExamCheckSettings(request));
  CHECK(ExamCheckSettings.ROK == 2027);
  // Term and plan are joined so that one comparison covers both; index 2 of the list stands for
  // all terms of the state examination.
  CHECK(ExamCheckSettings.KTermin + ExamCheckSettings.KPlan == kAllStateExamTerms + "BINF2020");

  // The year of study goes with the academic year, but not one that the user has chosen.
  ExamCheckSettings.Rocnik = 3;
  // Force is needed because a year is already kept and the window would not open otherwise. The
  // rule gives 2 for 2026 and 3 for 2027, so the 3 set above is just what belongs to the year kept
  // so far.
  const SettingsRequest ofStudy{ .Force = true, .ShowTimetable = false, .YearOfStudy = [](int year) {
                                  return year - 2024;
                                } };
  // The passes build on each other. Moving to 2026 turns 3 into 2; in 2027 the user types 1 where
  // the rule would give 3; back in 2026 that 1 stays, although the rule says 2.
  for (const auto& [academicYear, yearOfStudy, taken] :
       { std::tuple("2026", "", 2), { "2027", "1", 1 }, { "2026", "", 1 } }) {
    AtModal = [&](TForm& dialog) {
      const auto type = [&](const char* edit, const QString& text) {
        dynamic_cast<TEdit*>(dialog.FindComponent(edit))->SetText(text);
      };
      type("ESKR", academicYear);
      if (*yearOfStudy) type("Eroc", yearOfStudy);
      Press("Enter");
    };
    CHECK(AskExamCheckSettings(ofStudy));
    CHECK(ExamCheckSettings.Rocnik == taken);
  }
  AtModal = {};
}

TEST_CASE("numbered column: missing and repeated numbers") {
  // Without a default, decode gives null for the remaining students, so student 4 has no number.
  // Student 1 has 1, students 2 and 3 share 3, and 2 is given to nobody.
  PlanHouse house("update STUDIUM set SSTCISLO = decode(SIDENT, 1, '1', 2, '3', 3, '3')");
  QStringList shown;
  // Types the range 1 to 3 and starts the check with Enter. The list is copied before Esc, as the
  // window's controls are not to be read after it has closed.
  AtModal = [&](TForm& window) {
    Type("1");
    Press("Tab");
    Type("3");
    Press("Enter");
    shown = dynamic_cast<TListBox*>(window.FindComponent("LBChyby"))->Items();
    Press("Esc");
  };
  // The condition limits the check to four students; without it all other empty numbers would be
  // counted as well.
  ShowNumberRangeCheck({ "STUDIUM", "SSTCISLO", "SIDENT <= 4" });
  AtModal = {};
  CHECK(Text(shown) == R"(Počet záznamů s nevyplněnou položkou SSTCISLO - 1
         2 - chybí
         3 - počet výskytů = 2
---------------------------
Výpočet dokončen - s chybami)");
}
