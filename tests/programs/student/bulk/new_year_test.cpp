/*
 * Tests the change of academic year by driving the main window against a test database. A case
 * builds a BatchWindow from SQL, changes rows behind the window through window.House.Run, starts
 * menu commands by Run or Work, and compares the messages and the stored rows. Preparation writes
 * a plan into the SN... columns of STUDIUM, and the advance (MHromPostup) then turns that plan
 * into the present state, year and group. The preparation reads the global NewYearPrepSettings, so
 * a case sets it before PrepareAll. The order of preparation, typed changes and advance is mostly
 * the very thing under test.
 */
#include "common/feature_switches.h"
#include "domain/checks/check_settings.h"
#include "domain/codelists/code_list_metadata.h"
#include "failing_statement.h"
#include "programs/one_by_one.h"
#include "programs/student/bulk/batch_window.h"
#include "programs/student/exams/exam_results_window.h"
#include "programs/student/window/study_tabs.h"
#include "shell/organisation_settings.h"
#include "shell/progress_window.h"

// Studies joins the columns of a row by "|" and the rows by a blank. "S|3|312|01.10.27|" therefore
// reads as state S, year 3, group 312, from 1 October 2027, with an empty last day after the final
// bar.
static const QString kNextState = "SNSTAV, SNROC, SNKRUH, to_char(SDNSTAV, 'DD.MM.YY'), to_char(SDONSTAV, 'DD.MM.YY')";
// The leading semicolon lets this be appended to other SQL. There is no where clause, so it plans
// S and year 3 for the rows that exist when it runs. Studies added behind it by AlsoStudy keep
// their own next state or have none, while those added before it are overwritten, so its place in
// the script matters.
static const QString kPrepared = ";update STUDIUM set SNSTAV = 'S', SNROC = 3, SDNSTAV = date '2027-10-01'";
// A fragment of a column list that ends in a comma, so something has to follow it. It makes a
// study one of the doctoral second run, which has its own advance in the middle of the year.
static const QString kSecondRun = "SDRUH = 'D', SFID = 3, SOBOR = 'DINF', SBEH = 2, ";

static std::string PrepareAll(BatchWindow& window) {
  // The lambda only clears the two boxes; the press that does the work comes from Work after the
  // lambda has returned. With ChB1 ticked, a press would handle a single study instead of the
  // whole list. The returned text holds the messages of the run.
  return window.Work(window->MHromPriprava, "FPripr2", [](TForm& form) { Untick(form, { "ChB1", "ChBNelze" }); });
}

TEST_CASE("new year: what the preparation makes of a study") {
  const struct {
    // Pasted behind "update STUDIUM set", so it must be a valid list of assignments.
    const char* Study;
    // Replaces the whole of the global settings, so what a row does not name falls back to its
    // default and nothing leaks in from the row before.
    NewYearSettings Settings;
    // Next is compared with kNextState, where "||||" means that nothing was prepared. An empty
    // Said means that no message but the plain confirmation may appear.
    const char *Next, *Said = "";
  } cases[] = {
    { "SKRUH = 212", { .Group = NextGroup::Renumbered }, "S|3|312|01.10.27|" },
    { "SROC = 3, SKRUH = 7",
      { .Group = NextGroup::Copied, .Start = QDate(2020, 9, 15), .NextState = "D", .StateEnd = QDate(2027, 10, 31) },
      "D|3|7|15.09.27|31.10.27" },
    { "SSPLNIL2 = 'O'", { .ByFulfilment = true }, "O|2||01.10.27|" },
    { "SSPLNIL2 = 'O', SDSTUPR = date '2026-12-01'",
      { .ByFulfilment = true },
      "O|2||01.10.27|",
      "studuje až od 01.12.2026, ověřte opakování ročníku" },
    { "SSPLNIL2 = null", { .ByFulfilment = true }, "N|3||01.10.27|" },
    { "SSPLNIL2 = 'U'", { .ByFulfilment = true }, "||||", "už splnil/a pro ukončení studia" },
    { "SSTAV = 'R', SDOSTAV = date '2028-09-30'", {}, "R|2||01.10.27|30.09.28" },
    { "SDRUH = 'D', SFID = 3, SOBOR = 'DINF', SBEH = 2, SSTAV = 'O', SDOSTAV = date '2027-03-01'",
      {},
      "O|2||01.10.27|" },
    { "SSTAV = 'V', SDOSTAV = date '2028-01-31'", {}, "V|3||01.10.27|31.01.28" },
    { "SSTAV = 'V', SDOSTAV = date '2028-01-31', SSPLNIL2 = 'O'",
      { .ByFulfilment = true },
      "V|3||01.10.27|31.01.28",
      "postoupí do 3. ročníku, plnění je ale" },
    { "SSTAV = 'V', SDOSTAV = date '2027-01-31'",
      {},
      "||||",
      "výjezd na stáž končí 31.01.2027, před novým akad. rokem" },
    { "SFINANCE = '11', SDOSTAV = date '2027-02-12'", {}, "||||", "stáž končí 12.02.2027, před novým akad. rokem" },
    { "SDRUH = 'V', SFINANCE = '7', SDOSTAV = date '2027-02-12'", {}, "||||", "stáž končí 12.02.2027" },
    { "SFINANCE = '11', SDOSTAV = date '2028-01-31', SSPLNIL2 = 'N'", { .ByFulfilment = true }, "S|3||01.10.27|" },
    { "SNSTAV = 'P', SDNSTAV = date '2027-10-01', SSPLNIL2 = 'N'",
      { .ByFulfilment = true },
      "P|3||01.10.27|",
      "postoupí do 3. ročníku, plnění je ale" },
    { "SNSTAV = 'D', SNROC = 3", {}, "D|3|||", "už je připraven" },
    { "SNSTAV = 'R'", {}, "R||||", "má NStav bez ročníku" },
    { "SNSTAV = 'N'", {}, "N||||", "má NStav bez ročníku" },
    { "SNSTAV = 'S', SDRUH = 'D', SFID = 3, SOBOR = 'DINF', SBEH = 2", {}, "S||||", "už je připraven" },
    { "SNSTAV = 'D'", { .Overwrite = true }, "S|3||01.10.27|" },
    { "SNSTAV = 'P', SNPSTAV = '1', SPONSTAV = 'nemoc', SDONSTAV = date '2028-09-30', SSPLNIL2 = 'S'",
      { .ByFulfilment = true, .Overwrite = true },
      "S|3||01.10.27|",
      "NStav \"přeruší studium\" bude přepsán" },
    { "SNSTAV = 'P', SDNSTAV = date '2027-10-01'", { .Overwrite = true }, "P|3||01.10.27|" },
    { "SSKR = 2027, SSTAV = null", {}, "||||", "nově přijat" },
    { "SSTAV = 'P'", {}, "||||", "nástup po přerušení v novém ak. roce lze zadat opravou" },
    { "SROC = 4", {}, "||||", "už je v nejvyšším ročníku" },
    { "SDSTUPR = date '2022-09-01'",
      {},
      "S|3||01.10.27|",
      "Pro přípravu byly použity dny nutné na nabytí právní moci" },
    { "SDSTUPR = date '2022-07-01'", {}, "||||", "přesahuje max. dobu studia + 60 dní" },
  };
  // Some rows traced: group 212 with Renumbered becomes 312, because the study goes from year 2 to
  // year 3. A Start of 15.9.2020 is stored as 15.09.27, so only its day and month count and the
  // year comes from the prepared academic year. A stay abroad that ends on 31.01.2028 is carried
  // on with its last day, but one that ended on 31.01.2027 is refused, being over before the new
  // year begins.
  for (const auto& one : cases) {
    CAPTURE(std::string(one.Study));
    // Study 902 is deleted so that one study remains, and Studies returns a single row that can be
    // compared directly with Next.
    BatchWindow window(QString(";delete from STUDIUM where SIDENT = 902; update STUDIUM set ") + one.Study);
    // The last two rows lie on either side of this grace period: a study begun on 1.9.2022 is
    // still prepared, with a note that the extra days were used, while one begun on 1.7.2022
    // exceeds the maximum plus 60 days and is refused.
    const QScopedValueRollback grace(ParPlusDny, 60);
    const QScopedValueRollback requested(StudyStateVExpired, true);  // stays abroad begin and end with their requests
    SettingsForTests().GroupRenumberFaculties = { "*90010*" };
    NewYearPrepSettings = one.Settings;
    const std::string said = window.Run(window->MStPriprava);
    // Both sides are truth values, so the check works in two directions: without an expected
    // message the confirmation must be the whole text, and with one the text must differ from the
    // bare confirmation. An unexpected additional message therefore fails here.
    CHECK((said == "Černá Eva: opravdu chcete připravit studium pro akad. rok 2027 ?") == !*one.Said);
    CHECK_SAYS(said, one.Said);
    CHECK(window.Studies(kNextState) == one.Next);
    // Matters for the row that plans an interruption with SNPSTAV and the reason "nemoc": once it
    // is overwritten by S, neither may remain beside the new state.
    CHECK(window.Studies("SNPSTAV || SPONSTAV") == "");
    // Preparation only plans. History rows belong to the advance.
    CHECK(window.History("HID").empty());
  }
}

TEST_CASE("new year: who is prepared or filled in with all others keeps his planned interruption or stay abroad") {
  BatchWindow window(R"(;
    update STUDIUM set SNSTAV = 'O', SNROC = 2, SDNSTAV = date '2027-10-01';
    update STUDIUM set SNSTAV = 'P', SNPSTAV = '1', SDONSTAV = date '2028-09-30' where SIDENT = 902)" +
                     AlsoStudy(903, "SNSTAV = 'V', SNROC = 3, SDONSTAV = date '2028-01-31'"));
  // Overwrite has not been set here, so the plans that were already there stay as they are. "P21"
  // reads as state P, year 2 and SNPSTAV 1.
  PrepareAll(window);
  CHECK(window.Studies("SNSTAV || SNROC || SNPSTAV") == "O2 P21 V3");
  // With Overwrite the repetition of 901 gives way to S and year 3, but P of 902 and V of 903
  // still hold. Overwriting is thus no licence to drop a planned absence.
  NewYearPrepSettings.Overwrite = true;
  PrepareAll(window);
  CHECK(window.Studies("SNSTAV || SNROC || SNPSTAV") == "S3 P21 V3");
  FillForAll("STUD", "SNSTAV", "N");
  CHECK(window.Studies("SNSTAV || SNROC || SNPSTAV") == "N3 P21 V3");
  // N alone could be replaced by the fill-in for all, as S was just before. The last day turns it
  // into a condition set for this one student, and the following FillForAll with S has to leave it
  // alone.
  window.House.Run("update STUDIUM set SDONSTAV = date '2027-12-31' where SIDENT = 901");  // the dean's condition
  FillForAll("STUD", "SNSTAV", "S");
  CHECK(window.Studies("SNSTAV || SNROC || SNPSTAV") == "N3 P21 V3");
}

TEST_CASE("new year: who may go on although he fails is not prepared anew with all others") {
  BatchWindow window("; update STUDIUM set SSPLNIL2 = 'S', SNSTAV = 'S', SNROC = 3" + AlsoStudy(903, "SNSTAV = 'S'") +
                     AlsoStudy(904));
  // All four studies now count as failed. Study 902 gets a typed O together with SDT, and 904 gets
  // N with a last day, while the S of 901 and 903 was not typed anew. The preparation therefore
  // turns 901 and 903 into N and leaves 902 and 904 as they were entered.
  window.House.Run(
      "update STUDIUM set SSPLNIL2 = 'N'; update STUDIUM set SNSTAV = 'O', SNROC = 2, SDT = sysdate where SIDENT = 902;"
      "update STUDIUM set SNSTAV = 'N' where SIDENT = 904;"  // undetermined, until it gets a last day
      "update STUDIUM set SDONSTAV = date '2027-11-30', SDT = sysdate where SIDENT = 904");
  NewYearPrepSettings = { .ByFulfilment = true, .Overwrite = true };
  CHECK_SAYS(PrepareAll(window), "přepsat ho lze jen u jednoho studenta");
  CHECK(window.Studies("SNSTAV || to_char(SDONSTAV, 'DD.MM.')") == "N O N N30.11.");
}

TEST_CASE(
    "new year: what the dean allowed is kept however he was judged, before or since, and what was earned is not") {
  const struct {
    const char *Before, *Typed, *Now, *Prepared;  // Splnil 2, the next state typed then, Splnil 2 when all are prepared
  } cases[] = {
    { "null", "O", "'N'", "O" }, { "null", "D", "'O'", "D" }, { "null", "S", "'O'", "O" }, { "null", "O", "'S'", "S" },
    { "'O'", "D", "'O'", "D" },  { "'S'", "S", "'O'", "O" },  { "'O'", "O", "'N'", "N" },  { "null", "O", "null", "O" },
    { "'O'", "N", "'O'", "N" },  { "null", "N", "'O'", "O" },
  };
  // What decides is the judgement at the time of typing and the one now. O typed while nothing was
  // judged survives a later N. O typed when the judgement was already O merely followed it, so a
  // later N replaces it. S typed after a judgement of S was earned, and goes when the judgement
  // becomes O.
  for (const auto& [before, typed, now, prepared] : cases) {
    INFO(before << typed << now);
    // The value of Before is inserted without quotes so that a row can also pass null; the texts
    // in the table bring their own quotes. Typed has none, as the SQL below adds them.
    BatchWindow window(QString("; update STUDIUM set SNSTAV = null, SSPLNIL2 = ") + before);
    // Two statements in this order: the state has to be typed while the old judgement still
    // stands, and only then does the judgement change. In a single update the two moments could
    // not be told apart.
    window.House.Run(
        QString("update STUDIUM set SNSTAV = '%1', SNROC = 2, SDT = sysdate; update STUDIUM set SSPLNIL2 = %2")
            .arg(typed, now));
    NewYearPrepSettings = { .ByFulfilment = true, .Overwrite = true };
    PrepareAll(window);
    CHECK(window.House.Value("select SNSTAV from STUDIUM where SIDENT = 902") == prepared);
  }
}

TEST_CASE("new year: a further preparation keeps the groups of the new year, and a year of study that was put right") {
  BatchWindow window("; update STUDIUM set SNSTAV = null, SSPLNIL2 = 'S', SKRUH = 5" +
                     AlsoStudy(903, "SSPLNIL2 = 'S', SKRUH = 6"));
  NewYearPrepSettings = { .Group = NextGroup::Copied, .ByFulfilment = true };
  // Copies the present groups 5, 5 and 6 into the plan, which gives the untouched starting point
  // for the changes that follow.
  PrepareAll(window);
  CHECK(window.Studies("SNSTAV || SNROC || '/' || SNKRUH") == "S3/5 S3/5 S3/6");
  // The later SDT goes with a typed change. Group 21 is typed for 901 and 902, and 902 is also put
  // back to year 2. The present group of all becomes 7, which shows whose planned group is copied
  // anew: only 903, whose 6 was never touched, gets 7.
  window.House.Run(R"(
    update STUDIUM set SNKRUH = 21, SDT = sysdate where SIDENT <> 903;
    update STUDIUM set SNROC = 2, SDT = sysdate + 1 where SIDENT = 902;
    update STUDIUM set SKRUH = 7)");
  NewYearPrepSettings.Overwrite = true;
  CHECK_SAYS(PrepareAll(window), "\"studuje\" do 2. ročníku, přepsat ho lze jen u jednoho studenta");
  CHECK(window.Studies("SNSTAV || SNROC || '/' || SNKRUH") == "S3/21 S2/21 S3/7");
  // A last day and a condition beside the planned S are entries for one student, so the next
  // preparation has to keep both: 903 ends with 0110, 3112 and the text.
  window.House.Run(
      "update STUDIUM set SDONSTAV = date '2027-12-31', SPONSTAV = 'do MAT225', SDT = sysdate + 2 where SIDENT = 903");
  PrepareAll(window);
  CHECK(window.Studies("to_char(SDNSTAV, 'DDMM') || to_char(SDONSTAV, 'DDMM') || SPONSTAV") ==
        "0110 0110 01103112do MAT225");
  // A plan that begins in October 2026 belongs to the year that is ending. The preparation renews
  // it from 2027 and drops its last day too, so the last row shows nothing behind 2027.
  window.House.Run(
      "update STUDIUM set SDNSTAV = date '2026-10-01', SDT = sysdate + 2 where SIDENT = 903");  // left behind
  PrepareAll(window);
  CHECK(window.Studies("to_char(SDNSTAV, 'YYYY') || to_char(SDONSTAV, 'DDMM')") == "2027 2027 2027");
  // Repeating means year 2. The 21 of 901 was planned with year 3, so it is given up and the
  // present group 7 is copied, whereas 902 had 21 already with year 2 and keeps it.
  window.House.Run("update STUDIUM set SSPLNIL2 = 'O'");  // of a group of a higher year nothing remains
  PrepareAll(window);
  CHECK(window.Studies("SNSTAV || SNROC || '/' || SNKRUH") == "O2/7 O2/21 O2/7");
  window.House.Run("update STUDIUM set SSPLNIL2 = 'S'");
  PrepareAll(window);
  CHECK(window.Studies("SNSTAV || SNROC") == "S3 S3 S3");
  // The O of 901 is typed while the judgement is D, which would have let him go on, so it is his
  // own wish and outlasts the later S. In the table of the earlier case, O typed before any
  // judgement gives way to S.
  window.House.Run(
      "update STUDIUM set SSPLNIL2 = 'D' where SIDENT = 901;"
      "update STUDIUM set SNSTAV = 'O', SNROC = 2, SDT = sysdate + 3 where SIDENT = 901;"  // as he asked
      "update STUDIUM set SSPLNIL2 = 'S' where SIDENT = 901;"
      "update STUDIUM set SNSTAV = 'N', SDT = sysdate + 3 where SIDENT = 902");  // he owes a document
  PrepareAll(window);
  CHECK(window.Studies("SNSTAV || SNROC") == "O2 N3 S3");
}

TEST_CASE("new year: who is let go on by hand goes up a year of study, also when only the state was typed") {
  for (const bool prepared : { true, false }) {
    BatchWindow window("; update STUDIUM set SSPLNIL2 = 'O', SNSTAV = null" + AlsoStudy(903, "SSPLNIL2 = 'S'") +
                       AlsoStudy(904, "SSPLNIL2 = 'S'"));
    // One update plans a different state for each study: N, S, P and R. SNROC stays empty, as when
    // somebody types only the state. The second decode has no default, so only 901 gets a last
    // day.
    window.House.Run(R"(
      update STUDIUM set SNSTAV = decode(SIDENT, 901, 'N', 902, 'S', 903, 'P', 'R'), SDNSTAV = date '2027-10-01', SNKRUH = 35,
                         SDONSTAV = decode(SIDENT, 901, date '2027-12-31'), SDT = sysdate + 1)");
    NewYearPrepSettings = { .ByFulfilment = true };
    if (prepared) PrepareAll(window);
    // Overwrite is off, so the preparation adds just the missing year 3 and touches neither state
    // nor group. Without a preparation the year is still empty at this point.
    CHECK(window.Studies("SNSTAV || SNROC || '/' || SNKRUH") ==
          (prepared ? "N3/35 S3/35 P3/35 R3/35" : "N/35 S/35 P/35 R/35"));
    window.Run(window->MHromPostup);
    // The same result is expected in both rounds: where the plan has no year, the advance has to
    // work it out itself. 901 and 902 go up to year 3 although their judgement is O, because they
    // were let go on by hand, and N with a last day becomes D.
    CHECK(window.Studies("SSTAV || SROC || '/' || SKRUH") == "D3/35 S3/35 P3/35 R3/35");
  }
  // The contrast to the loop: here S stood in the plan before the judgement O arrived, so it is no
  // permission. The preparation then reports the missing year instead of filling in 3.
  BatchWindow window("; update STUDIUM set SSPLNIL2 = null, SNSTAV = 'S', SDNSTAV = date '2027-10-01'");
  window.House.Run("update STUDIUM set SSPLNIL2 = 'O'");  // was filled in for all before they were judged
  NewYearPrepSettings = { .ByFulfilment = true };
  CHECK_SAYS(PrepareAll(window), "má NStav bez ročníku, doplňte ho opravou");
  window.House.Run(
      "update STUDIUM set SNSTAV = 'N', SDONSTAV = date '2027-12-31', SDT = sysdate + 1 where SIDENT = 902");
  // With Overwrite the S of 901 follows the judgement and becomes O with year 2. The N of 902 has
  // a last day and was typed after the judgement, so it stays and gets year 3.
  NewYearPrepSettings.Overwrite = true;
  PrepareAll(window);
  CHECK(window.Studies("SNSTAV || SNROC") == "O2 N3");
}

TEST_CASE(
    "new year: whose next state was typed gets the group and the enrolment that the preparation gives all others") {
  BatchWindow window(AlsoStudy(903) + AlsoStudy(904) +
                     "; update PARAMS set PAPRIPRKRUH = 1, PAPRIPRDNZAPIS = 'A', PAPRIPRSPLNIL = 2;"
                     "update STUDIUM set SKRUH = 5, SNSTAV = null, SSPLNIL2 = 'S'");
  window.House.Run(R"(
    update STUDIUM set SNSTAV = 'N', SNROC = 3, SDNSTAV = date '2027-10-01', SDONSTAV = date '2027-12-31',
                       SDT = sysdate + 1 where SIDENT = 901)");
  // Runs after 901 was typed but before 903 and 904 are, so 901 receives group and enrolment day
  // from the preparation without losing his N.
  PrepareAll(window);
  window.House.Run(R"(
    update STUDIUM set SNSTAV = decode(SIDENT, 903, 'N', 'P'), SDONSTAV = date '2027-12-31', SNKRUH = null, SDNZAPIS = null,
                       SDT = sysdate + 2 where SIDENT in (903, 904);
    update STUDIUM set SNSTAV = 'S', SDT = sysdate + 3 where SIDENT = 904)");  // does not interrupt after all
  window.Run(window->MHromPostup);
  // 901 and 902 show group 5 and an enrolment. The group and day of 903 were emptied along with
  // his typed N and stay empty, hence "DN". 904 went from P back to S and gets both again at the
  // advance.
  CHECK(window.Studies("SSTAV || SKRUH || nvl2(SDZAPIS, 'A', 'N')") == "D5A S5A DN S5A");
}

TEST_CASE("new year: a typed next state without a year of study renumbers the group by the present one") {
  SettingsForTests().GroupRenumberFaculties = { "*90010*" };
  BatchWindow window("; update PARAMS set PAPRIPRKRUH = 2; update STUDIUM set SKRUH = 201, SNSTAV = null, SROC = 2");
  // No preparation runs in this case, so the plan has neither year nor group. The advance has to
  // take the year from SROC, and with O that is still 2, so 201 must not become 301.
  window.House.Run("update STUDIUM set SNSTAV = 'O', SDNSTAV = date '2027-10-01', SDT = sysdate + 1");
  window.Run(window->MHromPostup);
  CHECK(window.Studies("SSTAV || SKRUH") == "O201 O201");
}

TEST_CASE("new year: a group that is numbered by the year of study follows who repeats after all") {
  SettingsForTests().GroupRenumberFaculties = { "*90010*" };
  BatchWindow window(
      "; update PARAMS set PAPRIPRKRUH = 2, PAPRIPRSPLNIL = 2;"
      "update STUDIUM set SKRUH = 212, SNSTAV = null, SROC = 2, SSPLNIL2 = null");
  PrepareAll(window);
  CHECK(window.Studies("SNSTAV || SNROC || '/' || SNKRUH") == "N3/312 N3/312");
  // Tells a calculated group from one that was given: once both repeat, the 312 of 901 goes back
  // to 212, while the 305 typed for 902 remains although it starts with the digit of year 3.
  window.House.Run("update STUDIUM set SNKRUH = 305, SDT = sysdate + 1 where SIDENT = 902");  // given to him
  FillForAll("STUD", "SNSTAV", "O");
  window.Run(window->MHromPostup);
  CHECK(window.Studies("SSTAV || SROC || '/' || SKRUH") == "O2/212 O2/305");
}

TEST_CASE("new year: groups stay as the preparation left them, whatever the faculty's parameter says") {
  SettingsForTests().GroupRenumberFaculties = { "*90010*" };
  for (const bool renumbers : { true, false }) {
    BatchWindow window(QString("; update PARAMS set PAPRIPRKRUH = %1;"
                               "update STUDIUM set SKRUH = 212, SNSTAV = null, SROC = 2")
                           .arg(renumbers ? 1 : 2));
    // Deliberately the opposite of the parameter set above: parameter 1 copies and 2 renumbers. If
    // the advance worked out the group again by the parameter, 312 and 212 would change places.
    NewYearPrepSettings.Group = renumbers ? NextGroup::Renumbered : NextGroup::Copied;
    PrepareAll(window);
    // Clears the settings so that the advance has only the stored plan to go by.
    NewYearPrepSettings = {};  // the advance comes in another month
    window.Run(window->MHromPostup);
    CHECK(window.Studies("SROC || '/' || SKRUH") == (renumbers ? "3/312 3/312" : "3/212 3/212"));
  }
}

TEST_CASE("new year: what a student has asked for, or the dean has set him, stays also where all get one state") {
  for (const bool byFulfilment : { false, true }) {  // there a conditional result lets him go on
    BatchWindow window(AlsoStudy(903, "SNSTAV = 'S'") + "; update PARAMS set PANASTAVSTUDSTAV = 'A'");
    NewYearPrepSettings = { .ByFulfilment = byFulfilment, .Overwrite = true };
    const QString result = "update STUDIUM set SSPLNIL2 = 'D'";
    window.House.Run(result);
    PrepareAll(window);
    window.House.Run(R"(
      update STUDIUM set SNSTAV = 'O', SNROC = 2, SDT = sysdate + 1 where SIDENT = 901;
      update STUDIUM set SNSTAV = 'N', SDONSTAV = date '2027-12-31', SDT = sysdate + 1 where SIDENT = 902)");
    // The same judgement is stored once more after the two entries were typed. A repeated
    // evaluation must not make them look outdated: O of 901 and N with its last day of 902 stay,
    // in both modes, and only 903 is prepared anew.
    window.House.Run(result);
    CHECK_SAYS(PrepareAll(window), "přepsat ho lze jen u jednoho studenta");
    CHECK(window.Studies("SNSTAV || SNROC || to_char(SDONSTAV, 'DDMM')") == "O2 N33112 S3");
  }
}

TEST_CASE("new year: a conditional enrolment keeps the last day that it was allowed until, also once it is earned") {
  BatchWindow window("; update STUDIUM set SSPLNIL2 = 'D', SNSTAV = null");
  window.House.Run(R"(
    update STUDIUM set SNSTAV = 'N', SNROC = 3, SDNSTAV = date '2027-10-01', SDT = sysdate;
    update STUDIUM set SDONSTAV = date '2027-12-31', SPONSTAV = 'do MAT225', SDT = sysdate + 1 where SIDENT = 902)");
  // The judgement D makes both typed N states into D. For 902 the last day and the subject that is
  // still owed have to survive that change, as they limit the enrolment; 901 had none and gets
  // none.
  NewYearPrepSettings = { .ByFulfilment = true, .Overwrite = true };
  PrepareAll(window);
  CHECK(window.Studies("SNSTAV || to_char(SDONSTAV, 'DD.MM.') || SPONSTAV") == "D D31.12.do MAT225");
}

TEST_CASE("new year: who was enrolled into it on a day of his own keeps that day") {
  BatchWindow window(
      "; update PARAMS set PAPRIPRDNZAPIS = 'A'; update STUDIUM set SNSTAV = null, SDNZAPIS = sysdate - 5;"
      "update STUDIUM set SDNZAPIS = sysdate - 300 where SIDENT = 902");
  PrepareAll(window);
  // The day five days ago counts as an enrolment into the new year and stays. The one 300 days ago
  // belongs to the year before and is replaced by today, which gives 0.
  CHECK(window.Studies("trunc(sysdate) - trunc(SDNZAPIS)") == "5 0");
}

TEST_CASE("new year: a list of those who fail and are to repeat can be prepared again") {
  BatchWindow window("; update STUDIUM set SSPLNIL2 = 'N'");
  // The second round meets the O that the first one wrote. Since that came from a batch and was
  // not typed, it may be replaced, and the start moves from the 20th to the 27th.
  for (const int day : { 20, 27 }) {
    NewYearPrepSettings = {
      .ByFulfilment = false, .Overwrite = true, .Start = QDate(2027, 9, day), .NextState = "O", .Fulfilment2 = "N"
    };
    PrepareAll(window);
  }
  CHECK(window.Studies("SNSTAV || to_char(SDNSTAV, 'DD')") == "O27 O27");
}

TEST_CASE("new year: who has failed is prepared without regard to it only after a question") {
  BatchWindow window("; update STUDIUM set SSPLNIL2 = 'O'" + AlsoStudy(903, "SSPLNIL2 = 'S'") +
                         AlsoStudy(904, "SSPLNIL2 = 'N', SNSTAV = 'O'"),
                     { "Ne" });
  // Without regard to fulfilment the run would let 901 and 902 go on although they failed. 904
  // failed too, but already has a next state and Overwrite is off, so he is not counted and the
  // question names 2.
  NewYearPrepSettings.ByFulfilment = false;
  CHECK_SAYS(PrepareAll(window), "2 studentů ve filtru podle Splnil 2 nesplnilo ročník");
  CHECK_SAYS(window.Run(window->MStPriprava), "Podle Splnil 2 ročník nesplnil/a");
  CHECK(window.Studies("SSPLNIL2, SNSTAV") == "O| O| S| N|O");
  window.List("SIDENT > 902");
  // Three presses under changing conditions, the last of them made by Work itself. At first nobody
  // in the list needs the question, as 904 is already planned. With Overwrite on, 904 counts and
  // the question names 1. With it off again and the whole list shown, 901 and 902 count, hence 2.
  // Count and list must therefore be read afresh at each press.
  const std::string said = window.Work(window->MHromPriprava, "FPripr2", [&](TForm& form) {
    Untick(form, { "ChB1", "ChBNelze" });
    Click(form, "BPracuj");
    // While the window stays open, the settings are changed in the main window's menu, and then the list.
    NewYearPrepSettings.Overwrite = true;
    Click(form, "BPracuj");
    NewYearPrepSettings.Overwrite = false;
    window.List("1 = 1");
  });
  CHECK_SAYS(said, "1 studentů ve filtru podle Splnil 2 nesplnilo ročník");
  CHECK_SAYS(said, "2 studentů ve filtru podle Splnil 2 nesplnilo ročník");
  CHECK(window.Studies("SSPLNIL2, SNSTAV") == "O| O| |S N|O");
}

TEST_CASE("new year: a further run names who cannot be prepared before those that are") {
  BatchWindow window(kPrepared + AlsoStudy(903, "SSTAV = 'U'"));
  // Three are left out: 901 and 902 because they are prepared already, 903 because he has
  // graduated. The one who cannot be prepared at all has to come directly after the count,
  // although his number is the highest.
  CHECK_SAYS(PrepareAll(window), "nezpracováno: 3\n\nAdam Petr (ID studia 903): absolvování");
}

TEST_CASE("new year: an absence that was planned in spring gets its year of study from the preparation") {
  BatchWindow window(R"(;
    update STUDIUM set SSPLNIL2 = 'S', SNSTAV = 'V', SDNSTAV = date '2027-10-01', SDONSTAV = date '2028-01-31';
    update STUDIUM set SNSTAV = 'P', SNPSTAV = '1' where SIDENT = 902)" +
                     AlsoStudy(903, "SSPLNIL2 = 'O', SNSTAV = 'V', SDNSTAV = date '2027-10-01'"));
  for (const bool overwrite : { false, true }) {
    CAPTURE(overwrite);
    // Empties the year again in each round, otherwise the second one would find what the first
    // filled in. States and last days must be the same with and without Overwrite; just the year
    // follows the judgement, 3 for S and 2 for O.
    window.House.Run("update STUDIUM set SNROC = null");
    NewYearPrepSettings = { .ByFulfilment = true, .Overwrite = overwrite };
    PrepareAll(window);
    CHECK(window.Studies("SNSTAV || SNPSTAV, SNROC, to_char(SDONSTAV, 'DD.MM.')") == "V|3|31.01. P1|3|31.01. V|2|");
    // The run must leave the global setting as it was, even though absences are handled
    // differently from other plans.
    CHECK(NewYearPrepSettings.Overwrite == overwrite);
  }
}

TEST_CASE("new year: the advance does not end an absence that was prolonged after the preparation") {
  BatchWindow window(kPrepared +
                     AlsoStudy(903,
                               "SSTAV = 'P', SPSTAV = '1', SDOSTAV = date '2028-09-30', SNSTAV = 'S',"
                               " SNROC = 2, SDNSTAV = date '2027-10-01'") +
                     AlsoStudy(904) + AlsoStudy(905, "SNSTAV = 'R'") + R"(;
    update STUDIUM set SSTAV = 'V', SDOSTAV = date '2028-01-31' where SIDENT = 901;
    update STUDIUM set SSTAV = 'V', SDOSTAV = date '2027-09-30' where SIDENT = 902;
    update STUDIUM set SSTAV = 'R', SDOSTAV = date '2028-09-30' where SIDENT > 903)");
  // The last day of the present state is compared with the start of the plan. 901 is away until
  // 31.01.2028, beyond 1.10.2027, and is refused; 902 ends on 30.09.2027, the day before, and
  // advances. 905 has an end in 2028 as well but continues in the same state R, so nothing is cut
  // short. 904 has no plan.
  const std::string said = window.Run(window->MHromPostup);
  CHECK_SAYS(said, "(ID studia 901): má aktuální stav \"na stáži\" do 31.01.2028, NStav ale od 01.10.2027");
  CHECK_SAYS(said, "(ID studia 903): má aktuální stav \"přerušil/a studium\" do 30.09.2028");
  CHECK(window.Studies("SSTAV, SSKR") == "V|2026 S|2027 P|2026 R|2026 R|2027");
}

TEST_CASE(
    "new year: an intern goes on into the new academic year until the end of his stay, if that is not over by then") {
  BatchWindow window(AlsoStudy(903) + AlsoStudy(904) +
                     "; update STUDIUM set SFINANCE = '11', SDOSTAV = date '2028-01-31'" + kPrepared);
  // Sets the three deviations from 901, who keeps his end of 31.01.2028. 902 has a last day in the
  // plan, which wins and gives 0628. 903 ends before the new year and is refused. 904 is no intern
  // by SFINANCE, so he advances and his end is cleared.
  window.House.Run(R"(
    update STUDIUM set SDONSTAV = date '2028-06-30' where SIDENT = 902;
    update STUDIUM set SDOSTAV = date '2027-06-30' where SIDENT = 903;
    update STUDIUM set SFINANCE = '1', SDOSTAV = date '2027-12-31' where SIDENT = 904)");
  CHECK_SAYS(window.Run(window->MHromPostup), "(ID studia 903): stáž končí 30.06.2027, před novým akad. rokem");
  CHECK(window.Studies("SSKR || to_char(SDOSTAV, 'MMYY')") == "20270128 20270628 20260627 2027");
}

TEST_CASE("new year: the advance also reports the foreigner who interrupts by the plan, as his own save would") {
  // Both persons get the same values in OSOBA. Only 901 is planned to interrupt, so the report
  // about one and not the other can come from nothing but the interruption.
  BatchWindow window(kPrepared + R"(;
    update PARAMS set PAEMAILVIZA = 'viza@uni.cz';
    update OSOBA set OOBC = '804', OTRVCR = 'N' where OIDENT in (select SOIDENT from STUDIUM);
    update STUDIUM set SNSTAV = 'P', SNPSTAV = '1', SDONSTAV = date '2028-09-30' where SIDENT = 901)");
  const std::string said = window.Run(window->MHromPostup);
  CHECK_SAYS(said, "Vízová povinnost pro: Černá Eva");
  CHECK(said.find("Vízová povinnost pro: Adam") == std::string::npos);
}

TEST_CASE("new year: an interruption that begins with the advance moves the deadline of the state examination") {
  BatchWindow window(kPrepared + R"(;
    update PARAMS set PABRISAKONTRSZ = 'A';
    delete from SZZKOUS; insert into SZZKOUS (SID, POVINN, VZNIK, DT) select SIDENT, 'XY', sysdate, sysdate from STUDIUM;
    update STUDIUM set SNSTAV = 'P', SNPSTAV = '1', SDONSTAV = date '2028-09-30' where SIDENT = 901)");
  // Both studies start with a row in SZZKOUS. That of 901 has to disappear with the interruption,
  // while that of 902, who simply advances, must stay.
  window.Run(window->MHromPostup);
  CHECK(window.House.Rows("select SID from SZZKOUS") == QStringList{ "902" });  // computed anew, 901 has none
}

TEST_CASE("new year: the batch prepares one study at each press, by the settings") {
  BatchWindow window(AlsoStudy(903, "SSTAV = 'Z'"));
  {
    const InWindow settings("FPriprav", [&](TForm& form) {
      Fill(form, "eZac", "15.9.2026");
      // The start has to lie in the prepared year: 15.9.2026 is rejected and the dialog stays
      // open, so the corrected date can be entered in the same form.
      CHECK(window.Run(Named(form, "bOK")) == "Rok v datu začátku studia musí být 2027");
      Fill(form, "eZac", "15.9.2027");
      Click(form, "bOK");
    });
    window->MPripravaNastav.Click();
  }
  // One study for each press: after the first only 901 has a date, and the two blanks stand for
  // the empty rows of 902 and 903. The second press prepares 902. The press by Work reaches 903,
  // who has ended his studies, and leaves the reason in LText.
  window.Work(window->MHromPriprava, "FPripr2", [&](TForm& form) {
    Named<TCheckBox>(form, "ChB1").SetChecked(true);
    Click(form, "BPracuj");
    CHECK(window.Studies("to_char(SDNSTAV, 'DD.MM.')") == "15.09.  ");
    Click(form, "BPracuj");
  });
  CHECK(window.Studies("SNSTAV") == "S S ");
  CHECK(Named(*FindForm("FPripr2"), "LText").Text() == "nelze připravit, už skončil studium");

  // Without the calendar entry for the new year the command reports the missing event instead of
  // opening its work on the list.
  window.House.Run("delete from HAR where SKR = '2027' and SEM = '2'");
  CHECK_SAYS(window.Run(window->MHromPriprava), "Chybí událost AKADSEM pro rok 2027");
}

TEST_CASE("new year: the button names a conditional enrolment, which may have been set for another list") {
  BatchWindow window("");
  const auto button = [&](const QString& nextState) {
    NewYearPrepSettings = { .ByFulfilment = false, .NextState = nextState };
    QString caption;
    // The lambda reads the caption while the form is open, since the text depends on the settings
    // at that time. The ampersand marks the shortcut key and is removed before comparing.
    window.Work(window->MHromPriprava, "FPripr2",
                [&](TForm& form) { caption = Named(form, "BPracuj").Text().remove('&'); });
    return caption;
  };
  CHECK(button("D") == "Připravit podmíněně 2 studia");
  CHECK(button("S") == "Připravit 2 studia");
}

TEST_CASE("new year: the listed studies advance once, and those left out are named") {
  BatchWindow window(kPrepared + AlsoStudy(903) + AlsoStudy(904, "SNSTAV = 'N'") + AlsoStudy(905, "SSTAV = 'U'") + R"(;
    delete from ZKOUS;
    insert into ZKOUS (ZIDENT, ZPOVINN, ZMARX, ZNSEM, ZSKR, ZSKR2, ZSEM, ZROC, ZTYP, ZSPLSEM)
      select SIDENT, 'SZINF', 1, 1, '2026', '2026', '2', 2, '1', 'N' from STUDIUM)",
                     { "Ano", "Ne", "Ano" });
  // Takes 902 out of the list although he is prepared. He must remain in 2026 with his plan, which
  // shows that the advance works on the list and not on the table.
  window.List("SIDENT <> 902");
  const std::string said = window.Run(window->MHromPostup);
  CHECK_SAYS(said, "1 studentů ve filtru není připraveno");
  CHECK_SAYS(said, "Postoupeno 1 studentů.\nU uzavřených studií posunuto 1 státnic.");
  CHECK_SAYS(said, "Adam Petr (ID studia 903): není připraven\nAdam Petr (ID studia 904): má NStav=neurčeno");
  // Only 901 has moved, and his plan is empty afterwards. That is why he is not taken a second
  // time below.
  CHECK(window.Studies("SSKR, SROC, SNSTAV") == "2027|3| 2026|2|S 2026|2| 2026|2|N 2026|2|");
  // 901 takes his unfinished state examination along, and 905 has it moved although his study is
  // closed and does not advance itself.
  CHECK(window.House.Rows("select ZIDENT from ZKOUS where ZSKR2 = '2027' order by 1") == QStringList{ "901", "905" });

  CHECK_SAYS(window.Run(window->MHromPostup), "Postoupeno 1 studentů.");
  // In the second run 904 is enrolled as D for want of another next state, and 901 is unchanged.
  // The history has two rows each for 901 and 904, so the repeated run added nothing for 901.
  CHECK(window.Studies("SSTAV, SSKR, to_char(SDOSTAV, 'DD.MM.')") == "S|2027| S|2026| S|2026| D|2027|22.12. U|2026|");
  CHECK(window.History("HIDENT, HTYP, HSKR, HROC") == "901|S|2026|2 901|D|2026|2 904|S|2026|2 904|D|2026|2");
}

TEST_CASE("new year: a conditional enrolment lasts until the day that was entered with it, or for one day") {
  BatchWindow window(kPrepared + R"(;
    update STUDIUM set SNSTAV = 'N';
    update STUDIUM set SDONSTAV = date '2027-11-30' where SIDENT = 902)",
                     { "Ne", "Ano" });
  // Answered with "Ne", so 901, whose N has no last day, stays where he is. 902 has one and is
  // enrolled without depending on that answer, from the planned 1 October to 30 November.
  CHECK_SAYS(window.Run(window->MHromPostup), "1 studentů ve filtru má NStav=neurčeno");  // who has failed stays
  CHECK(GetCodeName("NSTAV", "N").startsWith("neurčeno"));                                // and is not told otherwise
  const QString state = "SSTAV || to_char(SDSTAV, 'DD.MM.') || to_char(SDOSTAV, 'DD.MM.')";
  CHECK(window.Studies(state) == "S14.09. D01.10.30.11.");
  // Now answered with "Ano". Having no last day, 901 gets D from the day of the advance, 21.12.,
  // until the next day, and not from the planned start. 902 must not move again.
  window.Run(window->MHromPostup);
  CHECK(window.Studies(state) == "D21.12.22.12. D01.10.30.11.");
}

TEST_CASE("new year: whoever repeats or interrupts is named with the subjects that he got for the new year before") {
  BatchWindow window(kPrepared + AlsoStudy(903, "SNSTAV = 'S', SNROC = 3, SDNSTAV = date '2027-10-01'") + R"(;
    update STUDIUM set SNSTAV = 'O', SNROC = 2 where SIDENT = 901;
    update STUDIUM set SNSTAV = 'P', SNPSTAV = '1', SDONSTAV = date '2028-09-30' where SIDENT = 902;
    delete from ZKOUS;
    insert into ZKOUS (ZIDENT, ZPOVINN, ZMARX, ZNSEM, ZSKR, ZSKR2, ZSEM, ZROC, ZTYP, ZVYSL, ZSPLSEM)
      select SIDENT, 'A', 1, 1, '2026', '2026', '1', '2', 'K', '4', 'N' from STUDIUM union all
      select SIDENT, 'A', 2, 1, '2027', '2027', '1', '3', 'K', '-', 'N' from STUDIUM union all
      select SIDENT, 'B', 3, 1, '2027', '2027', '1', '3', 'K', '-', 'N' from STUDIUM)");
  // All three have A and B for 2027. 901 repeats and failed A in 2026, so he may well need it
  // again and only B is named. 902 interrupts and needs neither, so both are named. 903 goes up
  // normally and does not appear.
  const std::string said = window.Run(window->MHromPostup);
  CHECK_SAYS(said, "(ID studia 901): B\n");
  CHECK_SAYS(said, "(ID studia 902): A B");
  CHECK(said.find("903") == std::string::npos);
}

TEST_CASE("new year: whoever advances although he only waits for his graduation is named") {
  BatchWindow window(kPrepared + R"(;
    delete from ZKOUS; delete from SZZKOUS; update STUDIUM set SSMIPOSLSZ = 'A';
    insert into ZKOUS (ZIDENT, ZPOVINN, ZMARX, ZNSEM, ZSKR, ZSKR2, ZSEM, ZROC, ZTYP, ZVYSL, ZSPLSEM, ZSPLCELK)
      select SIDENT, 'A', 1, 1, '2026', '2026', '2', '2', 'D', '1', 'S', decode(SIDENT, 901, 'S', 'N') from STUDIUM)");
  // The two differ only in ZSPLCELK of their examination: S for 901, who has nothing left to do
  // but graduate, and N for 902, who must not be named.
  const std::string said = window.Run(window->MHromPostup);
  CHECK_SAYS(said, "zadejte jim absolvování");
  CHECK_SAYS(said, "(ID studia 901)");
  CHECK(said.find("902") == std::string::npos);
}

TEST_CASE("new year: whoever has passed on the web what he got for the new year again is named") {
  BatchWindow window(kPrepared + R"(;
    delete from ZKOUS;
    insert into ZKOUS (ZIDENT, ZPOVINN, ZMARX, ZNSEM, ZSKR, ZSKR2, ZSEM, ZROC, ZTYP, ZVYSL, ZSPLSEM, ZSPLCELK)
      select SIDENT, 'A', 1, 1, '2026', '2026', '1', '2', 'K', '2', 'S', 'S' from STUDIUM where SIDENT = 901 union all
      select SIDENT, 'A', 1, 1, '2026', '2026', '1', '2', 'K', '4', 'N', 'N' from STUDIUM where SIDENT = 902 union all
      select SIDENT, 'B', 2, 1, '2025', '2025', '1', '1', 'K', '-', 'N', 'N' from STUDIUM union all
      select SIDENT, 'B', 3, 1, '2024', '2024', '1', '1', 'K', '2', 'S', 'S' from STUDIUM union all
      select SIDENT, 'A', 4, 1, '2027', '2027', '1', '2', 'K', '-', 'N', 'N' from STUDIUM)");
  // A counts for 901 because he passed it in 2026 and has it once more for 2027. 902 failed it in
  // 2026, so repeating it is in order. B was passed in 2024 and stands open in 2025, but not in
  // the new year, so it is not reported for either.
  const std::string said = window.Run(window->MHromPostup);
  CHECK_SAYS(said, "(ID studia 901): A (2027)");
  CHECK(said.find("902") == std::string::npos);
}

TEST_CASE(
    "new year: once the faculty has raised its year in autumn, nobody goes on into the one after without a question") {
  for (const bool meant : { false, true }) {
    // Year 2027 is both the present year of the studies and that of the faculty, and the clock is
    // set to October of it. One step further would be 2028/2029, and each of the three commands
    // has to ask about that first.
    BatchWindow window(kPrepared + "; update STUDIUM set SSKR = 2027; update PARAMS set PAAKTSKR = 2027",
                       { meant ? "Ano" : "Ne" });
    window.House.SetNow("2027-10-05 10:00:00");
    for (TMenuItem* command : { &window->MHromPriprava, &window->MHromPostup, &window->MHromPosunU }) {
      const std::string said = window.Run(*command);
      CHECK_SAYS(said, "už do akad. roku 2028/2029");
      // The answer must have an effect: after "Ne" nothing is reported as advanced, after "Ano" it
      // is. Only the advance reports in this wording, so the other two commands are not checked.
      if (command == &window->MHromPostup) CHECK((said.find("Postoupeno") != std::string::npos) == meant);
    }
  }
}

TEST_CASE("new year: each faculty says whether the advance locks the examinations of the ended year") {
  BatchWindow window(kPrepared + R"(;
    update STUDIUM set SFAK = '90020' where SIDENT = 902;
    update PARAMS set PAZAMEKZKPOSTUP = 'A' where PATAG = '90020')");
  CurrentRights.UFiltr[tbSTUD].clear();  // the role works for both
  CHECK_SAYS(window.Run(window->MHromPostup), "Postoupeno 2 studentů.");
  // Both advance in one run, yet the lock follows the faculty of the single study: 901 has none,
  // and 902 of faculty 90020 shows 20262, the ended year 2026 with a 2 behind it.
  CHECK(window.Studies("SSKR, SZAMSKRSEM") == "2027| 2027|20262");
}

TEST_CASE("new year: who has ended stays so, who comes back leaves the quota of his stay, a trainee has his end") {
  BatchWindow window(kPrepared + AlsoStudy(903, "SSTAV = 'Z', SNSTAV = 'S', SDNSTAV = date '2027-10-01'") + R"(;
    update STUDIUM set SFINANCE = '11', SDOSTAV = date '2028-01-31' where SIDENT = 902;
    update STUDIUM set SSTAV = 'V', SSTAZ = 'E', SSTAZSTAT = '276', SSTAZSML = 'SK-1', SPOSTAZ = 'Graz' where SIDENT = 901)");
  CHECK_SAYS(window.Run(window->MHromPostup), "(ID studia 903): už skončil studium");
  // The third part joins the four columns about the stay, so its being empty shows that 901 lost
  // each of them on his return. 903 stays in 2026 in spite of his plan.
  CHECK(window.Studies("SSTAV, SSKR, SSTAZ || SSTAZSTAT || SSTAZSML || SPOSTAZ") == "S|2027| S|2027| Z|2026|");
  CHECK(window.Studies("to_char(SDOSTAV, 'DD.MM.YY')") == " 31.01.28 ");
}

TEST_CASE("new year: who has passed since he was prepared to repeat advances so only after a question") {
  BatchWindow window(kPrepared + R"(;
    update STUDIUM set SNSTAV = 'O', SNROC = 2, SSPLNIL2 = 'S' where SIDENT = 902)" +
                         AlsoStudy(903, "SNSTAV = 'D', SSPLNIL2 = 'S'") +
                         AlsoStudy(904, "SNSTAV = 'O', SSPLNIL2 = 'D'") +
                         AlsoStudy(905, "SNSTAV = 'S', SSPLNIL2 = 'D'"),  // granted by hand
                     { "Ne" });
  // Three have a judgement better than their plan: 902 plans O with S, 903 D with S and 904 O with
  // D. 905 plans S with a mere D, which is more than he earned and no reason to ask.
  CHECK_SAYS(window.Run(window->MHromPostup), "3 studentů ve filtru má Splnil 2 lepší než NStav");
  CHECK(window.Studies("SSKR") == "2026 2026 2026 2026 2026");
  window.List("SIDENT in (901, 905)");
  // The only prepared answer is "Ne", so a run ends at the question it meets. This general text
  // therefore stands for a run in which none of the special questions came up; later cases rely on
  // the same sign.
  CHECK_SAYS(window.Run(window->MHromPostup), "Postup už nelze");
  window.House.Run(
      "update STUDIUM set SSPLNIL2 = 'S' where SIDENT = 901; update STUDIUM set SSPLNIL2 = 'O' where SIDENT = 901");
  CHECK_SAYS(window.Run(window->MHromPostup), "1 studentů ve filtru má Splnil 2 lepší než NStav");
  window.House.Run(R"(
    update STUDIUM set SNSTAV = 'D', SSPLNIL2 = null where SIDENT = 901;
    update STUDIUM set SSPLNIL2 = 'N' where SIDENT = 901)");  // judged for the first time
  CHECK_SAYS(window.Run(window->MHromPostup), "1 studentů ve filtru má Splnil 2 lepší než NStav");
}

TEST_CASE("new year: who has passed a subject since his fulfilment was evaluated repeats only after a question") {
  BatchWindow window(kPrepared + R"(;
    update STUDIUM set SNSTAV = 'O', SNROC = 2, SSPLNIL2 = 'O', SDSPLNIL2 = date '2026-09-15';
    delete from ZKOUS;
    insert into ZKOUS (ZIDENT, ZPOVINN, ZMARX, ZNSEM, ZSKR, ZSEM, ZTYP, ZVYSL, ZSPLSEM, ZDT)
    values (901, 'INF101', 1, 1, '2026', '1', 'K', '2', 'S', date '2026-09-15'),
           (901, 'INF102', 2, 1, '2026', '2', 'K', '4', 'N', date '2026-09-18'),
           (901, 'INF103', 3, 1, '2027', '1', 'K', '2', 'U', date '2026-09-18'),
           (902, 'INF101', 1, 1, '2026', '1', 'K', '2', 'S', date '2026-09-18'))",
                     { "Ne" });
  // Only 902 counts, who passed INF101 on the 18th, after the evaluation of the 15th. For 901 one
  // subject was passed on the day of the evaluation itself, one was failed after it, and one
  // belongs to 2027.
  CHECK_SAYS(window.Run(window->MHromPostup), "1 studentů ve filtru má NStav podle plnění");
  window.List("SIDENT = 901");
  CHECK_SAYS(window.Run(window->MHromPostup), "Postup už nelze");

  // Stays in force until the end of the case and is then put back, so the remaining steps below
  // run with this switch as well.
  const QScopedValueRollback switches(FeatureFlags, QStringList{ "18681-0=A" });
  window.House.Run(R"(
    insert into SPREZKUMY (ID, IDENT, TYP, STAV, VYSLEDEKF) values (60, 901, 'I', '2', 'V'), (61, 902, 'I', '2', 'N');
    insert into XPOVINN (ID, SIDENT, ID_ZADOSTI, PREVOD) values (1, 901, 60, 'A'), (2, 902, 61, 'A'))");
  // The list still holds 901 alone, so the one counted is he: his request in SPREZKUMY has the
  // result V and is tied to a subject in XPOVINN.
  CHECK_SAYS(window.Run(window->MHromPostup), "1 studentů ve filtru má NStav podle plnění");
  // A request from before the evaluation was already taken into account by it. The next step takes
  // the date back and gives the subject a code in XPOVINN, which also ends the question.
  window.House.Run("update SPREZKUMY set OBDRZENO = date '2024-09-10'");  // it was left out long ago
  CHECK_SAYS(window.Run(window->MHromPostup), "Postup už nelze");
  window.House.Run("update SPREZKUMY set OBDRZENO = null; update XPOVINN set XPOVINN = 'X00000001'");
  CHECK_SAYS(window.Run(window->MHromPostup), "Postup už nelze");

  window.List("SIDENT in (901, 902)");
  window.House.Run(R"(
    update STUDIUM set SNSTAV = 'S', SSPLNIL2 = 'S', SDSPLNIL2 = trunc(sysdate);
    update ZKOUS set ZSPLCELK = 'S')");
  CHECK_SAYS(window.Run(window->MHromPostup), "Postup už nelze");
  window.House.SetNow("2026-12-21 18:00:00");
  // Now the other direction: 902 is planned to go on, and a result is withdrawn. SDSPLNIL2 holds
  // only the day, and the withdrawal falls on that same day, yet it has to be noticed.
  window.House.Run("update ZKOUS set ZSPLCELK = 'N', ZDT = sysdate where ZIDENT = 902");  // corrected on the web
  CHECK_SAYS(window.Run(window->MHromPostup), "1 studentů ve filtru má NStav podle plnění");
  window.House.SetNow("2026-12-21 19:00:00");  // evaluated and prepared again
  // From here the plan to repeat agrees with the withdrawn result, so there is nothing left to ask
  // about.
  window.House.Run("update STUDIUM set SNSTAV = 'O', SSPLNIL2 = 'O' where SIDENT = 902");
  CHECK_SAYS(window.Run(window->MHromPostup), "Postup už nelze");
}

TEST_CASE("new year: who was sent the decision to end his study advances only after a question") {
  BatchWindow window(kPrepared + R"(;
    insert into DORUCOVANI (ID, SIDENT, TYPSOUBORU, DATUMODESLANI)
    values (71, 901, 'ROZUKS', date '2026-12-15'), (72, 902, 'ROZUKS', null))",
                     { "Ne" });
  // Row 72 has no date of sending, so only the decision for 901 counts.
  CHECK_SAYS(window.Run(window->MHromPostup), "1 studentů ve filtru má odeslané rozhodnutí o ukončení studia");
  {
    const QScopedValueRollback settings(SettingsForTests());
    SettingsForTests().UniversityInstallation = "1";  // elsewhere the other one has left on paper
    // Under this installation a date in KDY counts as sent too, which makes 2. Once the block ends
    // and the settings are put back, the same row 72 no longer counts.
    window.House.Run("update DORUCOVANI set KDY = date '2026-12-15' where ID = 72");
    CHECK_SAYS(window.Run(window->MHromPostup), "2 studentů ve filtru má odeslané rozhodnutí o ukončení studia");
  }
  // The appeal refers to decision 71 through IDPUVDOC. As it was refused, the decision stands and
  // 901 is still counted.
  window.House.Run(  // an appeal that was refused, although nobody has entered since when
      "insert into SPREZKUMY (ID, IDENT, TYP, STAV, VYSLEDEKR, IDPUVDOC) values (60, 901, 'F', '8', 'N', 71)");
  CHECK_SAYS(window.Run(window->MHromPostup), "1 studentů ve filtru má odeslané rozhodnutí o ukončení studia");
  const char* const undone[] = {
    "update SPREZKUMY set STAV = '2', VYSLEDEKF = 'V', VYSLEDEKR = 'X'",
    "update SPREZKUMY set VYSLEDEKF = 'N'; update DORUCOVANI set STAV = 'S' where ID = 71",
    "update DORUCOVANI set STAV = null; update STUDIUM set SSTAV = 'Z', SDSTAV = date '2026-12-18' where SIDENT = 901;"
    "update STUDIUM set SSTAV = 'S', SDSTAV = date '2026-09-01' where SIDENT = 901",
  };
  // The three steps build on each other, and the second and third first take back what made the
  // step before harmless. In turn these are an appeal that succeeded, a decision whose own STAV is
  // S, and a study that was ended after the decision and then taken up again.
  for (const char* sql : undone) {
    window.House.Run(sql);
    CHECK_SAYS(window.Run(window->MHromPostup), "Postup už nelze");
  }
}

TEST_CASE("new year: nor is he enrolled conditionally with those whose next state is undetermined") {
  BatchWindow window(kPrepared + R"(;
    update STUDIUM set SNSTAV = 'N';
    insert into DORUCOVANI (ID, SIDENT, TYPSOUBORU, DATUMODESLANI) values (71, 901, 'ROZUKS', date '2026-12-15'))",
                     { "Ano", "Ne" });
  // "Ano" accepts the undetermined ones, and the question about the decision has to follow all the
  // same. Its "Ne" stops the whole run, so 902 stays in 2026 too.
  CHECK_SAYS(window.Run(window->MHromPostup), "1 studentů ve filtru má odeslané rozhodnutí o ukončení studia");
  CHECK(window.Studies("SSTAV, SSKR") == "S|2026 S|2026");
}

TEST_CASE("new year: who interrupts in a year of study that his fulfilment denies does so only after a question") {
  const QString interrupts = "SNSTAV = 'P', SNPSTAV = '1', ";
  BatchWindow window(kPrepared + AlsoStudy(903, interrupts + "SSPLNIL2 = 'N', SNROC = 3") +
                         AlsoStudy(904, interrupts + "SSPLNIL2 = 'S', SNROC = 3") +
                         AlsoStudy(905, interrupts + "SSPLNIL2 = 'N', SNROC = 2") +
                         AlsoStudy(906, interrupts + "SSPLNIL2 = 'S', SNROC = 2") +  // has passed since the preparation
                         AlsoStudy(907, interrupts + "SSPLNIL2 = 'S', SROC = 3, SNROC = 3") +
                         AlsoStudy(908, interrupts + kSecondRun + "SSPLNIL2 = 'S', SNROC = 2"),
                     { "Ne" });
  // Plan and judgement contradict each other for 903, who failed but has year 3, and for 906, who
  // passed but has year 2. 904 and 905 agree. 907 is already in year 3 and cannot go higher, and
  // 908 of the second run keeps his year in autumn.
  const std::string said = window.Run(window->MHromPostup);
  CHECK_SAYS(said, "2 studentů ve filtru přeruší studium, vyjede na stáž");
  CHECK_SAYS(said, "Splnil 2.\nAdam Petr (ID studia 903)\nAdam Petr (ID studia 906)\nOpravdu je chcete postoupit");
  window.List("SIDENT not in (903, 906)");
  CHECK_SAYS(window.Run(window->MHromPostup), "Postup už nelze");
}

TEST_CASE("new year: who comes back had failed, or had passed the year of study, only after a question") {
  // Ends in an open assignment, so each study has to append its judgement and may add further
  // columns after it.
  const QString returns =
      "SSTAV = 'P', SPSTAV = '1', SNSTAV = 'S', SDSTAV = date '2027-06-20', SDNSTAV = date '2027-10-01', SSPLNIL2 = ";
  BatchWindow window(kPrepared + AlsoStudy(903, returns + "'N'") + AlsoStudy(904, returns + "'S'") +
                         AlsoStudy(905, returns + "'S', SNROC = 3") + AlsoStudy(906, returns + "'S', SROC = 3") +
                         AlsoStudy(907, returns + "'N'") + AlsoStudy(908, returns + "'O'") +
                         AlsoStudy(909, returns + "'N'") + AlsoStudy(910, kSecondRun + returns + "'S'") + R"(;
                         update STUDIUM set SDSTAV = date '2027-02-14' where SIDENT = 907;
                         update STUDIUM set SDNSTAV = date '2028-10-01' where SIDENT = 909)",
                     { "Ne" });
  // Counted are 903, who had failed, and 904, who had passed but has no higher year in his plan.
  // 905 has year 3 planned and 906 is there already. 907 interrupted as early as February, 909
  // returns only in October 2028, and 910 belongs to the second run.
  CHECK_SAYS(window.Run(window->MHromPostup), "2 studentů ve filtru se vrátí z přerušení");
  window.List("SIDENT not in (903, 904)");
  CHECK_SAYS(window.Run(window->MHromPostup), "Postup už nelze");
}

TEST_CASE("new year: what is planned for its summer semester does not hold in the winter") {
  BatchWindow window(AlsoStudy(903) + AlsoStudy(904) + AlsoStudy(905) + AlsoStudy(906) + R"(;
    update STUDIUM set SNSTAV = 'P', SNPSTAV = '1', SNROC = 3, SDNSTAV = date '2027-10-15', SDONSTAV = date '2028-09-30';
    update STUDIUM set SDNSTAV = date '2028-02-01' where SIDENT <> 901;
    update STUDIUM set SNSTAV = 'V', SNPSTAV = null where SIDENT = 903;
    update STUDIUM set SNSTAV = 'S', SNPSTAV = null, SDONSTAV = null, SDOSTAV = date '2028-01-31' where SIDENT > 903;
    update STUDIUM set SSTAV = 'P', SPSTAV = '1' where SIDENT = 904;
    update STUDIUM set SSTAV = 'V' where SIDENT = 905;
    update STUDIUM set SNSTAV = 'U', SDOSTAV = null where SIDENT = 906)");
  // The start need not be the first day of the year: 901 interrupts from 15 October, still in the
  // winter, and advances. A start on 1 February 2028 is too late for the others, and each kind of
  // change has its own wording.
  const std::string said = window.Run(window->MHromPostup);
  CHECK_SAYS(said, "Adam Petr (ID studia 902): přeruší až od 01.02.2028");
  CHECK_SAYS(said, "(ID studia 903): na stáž vyjede až od 01.02.2028");
  CHECK_SAYS(said, "(ID studia 904): z přerušení se vrátí až od 01.02.2028");
  CHECK_SAYS(said, "(ID studia 905): ze stáže se vrátí až od 01.02.2028");
  CHECK_SAYS(said, "(ID studia 906): má NStav až od 01.02.2028");
  CHECK(window.Studies("SSTAV, SSKR") == "P|2027 S|2026 S|2026 P|2026 V|2026 S|2026");
}

TEST_CASE("new year: a student who has died is neither prepared nor advances") {
  const QString died = ";update OSOBA set OZEMREL = 'A' where OIDENT = 912";
  BatchWindow window(died);
  PrepareAll(window);
  CHECK(window.Studies("SNSTAV") == "S ");
  // The preparation gave 902 no plan, so one is written by SQL. Otherwise the advance would leave
  // him out as unprepared, and the check for a death would not be reached.
  window.House.Run("update STUDIUM set SNSTAV = 'S', SNROC = 3, SDNSTAV = date '2027-10-01'");
  CHECK_SAYS(window.Run(window->MHromPostup), "(ID studia 902): osoba zemřela");
  CHECK(window.Studies("SSKR") == "2027 2026");
}

TEST_CASE("new year: nobody advances before the year of his next state, nor skips one") {
  BatchWindow window(
      kPrepared + R"(;
    update STUDIUM set SSTAV = 'P', SPSTAV = '1', SDOSTAV = date '2028-09-30', SDNSTAV = date '2028-10-01' where SIDENT = 902)" +
      AlsoStudy(903, "SSTAV = null, SDSTAV = null, SSKR = 2027, SNSTAV = 'S', SDNSTAV = date '2027-06-25'") +
      AlsoStudy(904, "SSTAV = 'O', SDSTAV = date '2027-10-05', SNSTAV = 'S', SDNSTAV = date '2027-10-01'"));
  // 902 plans for October 2028, a year too far. 904 is in his present state since 5.10.2027, later
  // than his plan begins, so the plan is out of date. 903 was admitted for 2027 already; his state
  // is set and his year does not rise to 2028.
  const std::string said = window.Run(window->MHromPostup);
  CHECK_SAYS(said, "Adam Petr (ID studia 902): má NStav od 01.10.2028, ne do akad. roku 2027");
  CHECK_SAYS(said, "Adam Petr (ID studia 904): má NStav od 01.10.2027, aktuální stav ale od 05.10.2027");
  CHECK(window.Studies("SSTAV, SSKR") == "S|2027 P|2026 S|2027 O|2026");

  // The faculty's year is raised before the others are prepared and advanced.
  window.House.Run("update PARAMS set PAAKTSKR = 2027; update STUDIUM set SSTAV = 'S', SDSTAV = SDZAPIS, SSKR = 2026" +
                   kPrepared + " where SIDENT = 901");
  // The faculty's year was just changed in the table, and this loads it into the program, so that
  // the advance now aims at 2028. In the SQL above, the where clause belongs only to the last
  // statement, the one from kPrepared; the other columns are reset for all studies.
  LoadFacultyParams();
  window.List("SIDENT = 901");
  CHECK_SAYS(window.Run(window->MHromPostup), "má NStav od 01.10.2027, ne do akad. roku 2028");
  NewYearPrepSettings.Overwrite = true;
  // Even with Overwrite a study that is still in 2026 cannot be prepared beyond 2027, as that
  // would skip a year. The stored year has to stay as it is.
  CHECK_SAYS(window.Run(window->MStPriprava), "má akad. rok 2026, v akad. roce 2027 není zapsán");
  CHECK(window.House.Value("select SSKR from STUDIUM where SIDENT = 901") == "2026");
}

TEST_CASE("new year: a study advances whole or not at all, and the university tries again") {
  BatchWindow window(kPrepared + "; delete from STUDIUM where SIDENT = 902");
  SettingsForTests().UniversityInstallation = "other";
  const QString reset = "update STUDIUM set SSKR = 2026, SROC = 2, SDSTAV = date '2026-09-14', SDZAPIS = SDSTAV" +
                        kPrepared + "; delete from HIST";
  int refused = 0;
  // Lets the first statement of the advance fail, then the second, and so on, starting from the
  // same rows each time. The loop ends when the advance needs fewer than n statements, so that the
  // failure is not reached.
  for (int n = 1;; ++n) {
    window.House.Run(reset);
    window.List("1 = 1");
    // An optional, so that the failure can be ended by reset before Studies runs its own query;
    // otherwise that query could be the one that fails.
    std::optional<FailingStatement> failing(std::in_place, window.House, n);
    window.Run(window->MHromPostup);
    const bool reached = failing->Reached();
    failing.reset();
    const std::string stored = window.Studies("SSKR, (select count(*) from HIST)");
    // Only two outcomes are whole: the old year without history, or the new year with both history
    // rows. A mixture such as 2027|0 would mean a study stored in part.
    CHECK_MESSAGE((stored == "2026|0" || stored == "2027|2"), n, ": ", stored);
    if (!reached) break;
    // Keeps the last position at which a failure undid the entire advance, so that the retry below
    // is tried where the most work is lost.
    if (stored == "2026|0") refused = n;
  }
  // Guards the loop: if the failures did not reach the statements of the advance, the checks above
  // would pass without having tested anything.
  REQUIRE(refused > 5);

  window.House.Run(reset);
  window.List("1 = 1");
  SettingsForTests().UniversityInstallation = InstallationCode;
  const FailingStatement failing(window.House, refused);
  // The same failure that undid the advance under the other installation must not prevent it here,
  // since the statement fails once and the study is then tried again.
  CHECK_SAYS(window.Run(window->MHromPostup), "Postoupeno 1 studentů.");
}

TEST_CASE("new year: doctoral students of the second run advance in the middle of it, once") {
  BatchWindow window(R"(;
    update STUDIUM set SDRUH = 'D', SFID = 3, SOBOR = 'DINF', SBEH = 2;
    update STUDIUM set SNSTAV = 'S', SDNSTAV = date '2027-10-01', SNROC = SROC;
    update STUDIUM set SSTAV = 'V', SDOSTAV = date '2027-01-31' where SIDENT = 902)",
                     { "Ano" }, "2027-03-02 10:00:00");
  const auto advance = [&] {
    return window.Work(window->MHromPostupPHD2, "FPostupPHD2", [](TForm& form) { Fill(form, "eDatum", "1.3.2027"); });
  };
  const std::string said = advance();
  // 901 goes from year 2 to 3 in March while SSKR stays 2026. 902 is refused because his stay
  // abroad ended on 31.01.2027 and his state was never put right.
  CHECK_SAYS(said, "Postoupeno 1 studentů.");
  CHECK_SAYS(said, "(ID studia 902): výjezd na stáž skončil 31.01.2027, nejprve opravte studijní stav");
  // Neither the academic year nor the state changes in this advance, so the command has to
  // recognise by other means that 901 has been through it, and must not raise him to year 4.
  CHECK_SAYS(advance(), "(ID studia 901): zřejmě už postoupen");
  CHECK(window.Studies("SSKR, SROC, SNROC") == "2026|3|3 2026|2|2");  // nor does the prepared year take him back
}

// ---- a whole year

static void EditStudy(BatchWindow& window, const QVariantMap& values) {
  // Edits the study on which the list stands, so callers place it with LocateStudyInList first.
  window->MStEdit.Click();
  // A QVariantMap is sorted by key, so the columns are set in alphabetical order and not as the
  // caller wrote them: SDOSTAV comes before SSTAV.
  for (const auto& [column, value] : values.asKeyValueRange()) window->QStud1[column].Set(value.toString());
  const std::string said = window.Run(window->BStudPostRefresh);
  // A refused save leaves the window in editing mode. Stopping here with the message avoids later
  // checks that would fail for an unclear reason.
  REQUIRE_MESSAGE(!window->Editing(), said);
}

TEST_CASE("new year: an interruption planned for it that is taken back does not bring last year's enrolment") {
  BatchWindow window(R"(;
    update STUDIUM set SNSTAV = 'P', SNPSTAV = '1', SDNSTAV = date '2027-10-01', SDONSTAV = date '2028-09-30', SNROC = SROC)");
  window.Run(window->MHromPostup);
  LocateStudyInList(901);
  EditStudy(window, { { "SSTAV", "S" }, { "SDOSTAV", "" } });
  // Both advanced as P and have no enrolment day for 2027. When 901 is put back to S, the column
  // must stay empty rather than show the day of 2026.
  CHECK(window.Studies("SSTAV, SSKR, SDZAPIS") == "S|2027| P|2027|");
}

TEST_CASE("new year: the prepared year of study follows another next state, and another present year") {
  const struct {
    // Prepared is the state before, Column and Value the single change, and Year the planned year
    // that fits it afterwards.
    const char *Prepared, *Column, *Value, *Year;
    // False where the planned year is right already or there is no plan at all, so a single edit
    // is saved without a question.
    bool Asked = true;
  } cases[] = {
    { "SNSTAV = 'S', SNROC = 3", "SNSTAV", "O", "2" },
    { "SNSTAV = 'N', SNROC = 3", "SNSTAV", "O", "2" },
    { "SNSTAV = 'O', SNROC = 2", "SNSTAV", "S", "3" },
    { "SNSTAV = 'N', SNROC = 3", "SNSTAV", "S", "3", false },
    { "SNSTAV = 'O', SNROC = 3, SROC = 3", "SNSTAV", "S", "3", false },  // there is no higher one
    { "SNSTAV = 'S', SNROC = 2, SSTAV = 'P', SPSTAV = '1', SDOSTAV = date '2027-09-30'", "SNSTAV", "O", "2", false },
    { "SNSTAV = 'S', SNROC = 3", "SROC", "1", "2" },
    { "SNSTAV = 'S', SNROC = 3", "SROC", "3", "3", false },
    { "SNSTAV = null, SDNSTAV = null", "SROC", "1", "", false },
  };
  for (const auto& one : cases) {
    CAPTURE(std::string(one.Prepared) + " -> " + one.Column + " " + one.Value);
    // The start is set first so that a row can still empty it, as the last one does to have no
    // plan.
    const QString prepared =
        QString("; update STUDIUM set SDNSTAV = date '2027-10-01'; update STUDIUM set %1").arg(one.Prepared);
    {
      BatchWindow window(prepared);
      // The change for all adapts the year without asking: S with year 3 becomes O with year 2, in
      // both studies.
      FillForAll("STUD", one.Column, one.Value);
      CHECK(window.Studies("SNROC") == std::string(one.Year) + " " + one.Year);
      CHECK(window.Studies(one.Column) == std::string(one.Value) + " " + one.Value);
    }
    // A new window with the original rows, as the fill-in above has changed them. "Ne" refuses to
    // save with a year that does not fit.
    BatchWindow window(prepared, { "Ne" });
    LocateStudyInList(901);
    window->MStEdit.Click();
    window->QStud1[one.Column].Set(one.Value);
    const std::string said = window.Run(window->BStudPostRefresh);
    CHECK_MESSAGE((said.find(std::string("odpovídá nový ročník ") + one.Year) != std::string::npos) == one.Asked, said);
    // A refusal must leave the study open for editing, so that the year can be corrected. Where
    // nothing was asked, the save has gone through.
    CHECK(window->Editing() == one.Asked);
    if (!window->Editing()) continue;
    // With the fitting year typed by hand the save must pass without any message, so the question
    // does not come back for an entry that is consistent.
    window->QStud1["SNROC"].Set(one.Year);
    CHECK(window.Run(window->BStudPostRefresh) == "");
    CHECK_FALSE(window->Editing());
  }
}

// Enters a subject for the located study and gives it the result 1 on the given day. Both dialog
// handlers are set up before the commands run, because the dialogs open during those commands. The
// faculty's current year is used, so that has to be loaded first. Finally the list tab is shown
// again, as the steps after it work on the list.
static void PassExam(BatchWindow& window, const QString& subject, const QString& date) {
  window->NastavActivePage(window->TSZkousky);
  ExamCheckSettings.Vim = true;
  ExamCheckSettings.ROK = GetFacultyParams().pmAktSkr;
  const InWindow codes("FZkouskyMemo", [&](TForm& form) {
    Fill(form, "Memo1", subject);
    Click(form, "BOKNeukazovat");
  });
  const InWindow results("FHromZk2", [&](TForm& form) {
    auto& grid = static_cast<TFHromZk2&>(form);
    // The form lists more than one subject over time, so the right row has to be found before
    // typing; a missing one stops the test here.
    REQUIRE(grid.qZk.Locate({ "ZPOVINN" }, { subject }));
    for (const auto& [column, text] : { std::pair<QString, QString>{ "ZKVYSL", "1" }, { "ZKDATUM1", date } }) {
      grid.GZk.SetCurrentColumn(*grid.GZk.FindColumn(column));
      Type(text);
      grid.GZk.StoreTypedText();
    }
    grid.qZk.Post();
    Click(form, "BZmiz");
  });
  window.Run(window->MZkNovaPredm);
  window.Run(window->MZkVyplnovani);
  window->ShowListTab();
}

TEST_CASE("a year of a faculty: from the enrolment to the diploma") {
  // Both studies begin as newly admitted in year 1 without an enrolment day. Programme 9 and the
  // pair (1, 9) in ZMENASP are there for the transfer of 902 in the following summer.
  BatchWindow window(R"(;
    delete from ZKOUS; delete from DIPL; delete from STIP; delete from KONTRVYSL;
    update OSOBA set OVZDPR = 'K', OID_OSOBA = OIDENT, OPOHL = '2' where OIDENT in (911, 912);
    update STUDIUM set SSTAV = 'X', SROC = 1, SROKP = 2026, SDSTUPR = date '2026-09-01', SDSTAV = date '2026-09-01', SDZAPIS = null;
    insert into OBOR (KOD, NAZEV, FAKULTA, STUPR, NOBOR1) values ('BDAT', 'Data', '90010', '9001', '9001R001');
    insert into FDOPARAM (FID, FAKULTA, DRUH, FST, OBOR, DELKA, MAXDELKA, MAXROC, AFID, SPLATI, VYOBEC)
      values (9, '90010', 'B', 'D', 'BDAT', '40', '060', 4, 1, 'T', '900001');
    insert into ZMENASP values (1, 9))",
                     { "Ano" }, "2026-10-02 10:00:00");
  {
    const InWindow enrolment("FHromStavX", [](TForm& form) {
      Choose(form, "rgStav", 0);
      for (const char* box : { "chbStav", "chbDatum" }) Named<TCheckBox>(form, box).SetChecked(true);
      Fill(form, "eDatum", "1.10.2026");
      Click(form, "BtnOK");
    });
    // Gives 902 a different start, so that the message has to list two dates with one study each
    // instead of a single date for both.
    window.House.Run("update STUDIUM set SDSTUPR = date '2026-09-15', SDSTAV = date '2026-09-15' where SIDENT = 902");
    const std::string said = window.Run(window->MHromXnaS);
    CHECK_SAYS(said, "Dosavadní data zápisu: 01.09.2026 (1), 15.09.2026 (1)");
    CHECK_SAYS(said, "Hotovo");
    CHECK(window.Studies("to_char(SDZAPIS, 'DD.MM.')") == "01.10. 01.10.");
  }
  window.House.SetNow("2027-09-20 10:00:00");
  PassExam(window, "INF101", "20.1.2027");
  {
    const InWindow protocol("FChybyZapisu", [](TForm& form) {
      CHECK(Named<TListBox>(form, "LBChyby").Items().last() ==
            "Celkový výsledek kontrol: nesplnil/a");  // too few credits
    });
    ExamCheckSettings.KTermin = "1";
    window.Run(window->TKontrola);
    // The check on the protocol sits in the handler and would be skipped silently if the form
    // never opened; the counter rules that out.
    CHECK(protocol.Shown == 1);
  }
  PrepareAll(window);
  CHECK_SAYS(window.Run(window->MHromPostup), "Postoupeno 2 studentů.");

  window.House.Run("update PARAMS set PAAKTSKR = 2027, PANOVEZKSKR = 2027");
  window.House.SetNow("2028-06-30 10:00:00");
  {
    // Loading the parameters may change WorkDir, and this puts the folder back right afterwards.
    const QScopedValueRollback folder(WorkDir);
    LoadFacultyParams();
  }
  StudyFaculty.clear();
  window.List("1 = 1");
  LocateStudyInList(902);
  // Two edits make a complete interruption from 1.11.2027 to 12.2.2028, with the return on the day
  // after. Both have to be found in the history at the end.
  EditStudy(window, { { "SSTAV", "P" }, { "SPSTAV", "1" }, { "SDSTAV", "1.11.2027" }, { "SDOSTAV", "12.2.2028" } });
  EditStudy(window, { { "SSTAV", "S" }, { "SDSTAV", "13.2.2028" }, { "SDOSTAV", "" } });
  {
    const InWindow transfer("FObDat", [](TForm& form) {
      Fill(form, "eDatum", "1.3.2028");
      Click(form, "bOK");
    });
    CHECK_SAYS(window.Run(window->MStNStupr), "Převod dokončen.");
  }
  LocateStudyInList(901);
  PassExam(window, "SZINF", "15.6.2028");
  {
    const InWindow graduation("FEAbs", [](TForm& form) {
      Fill(form, "EditSDStav", "15.6.2028");
      Fill(form, "EditSCVyslSZ", "1");
      Click(form, "BtnOK");
    });
    CHECK_SAYS(window.Run(window->MStAbsolv), "Zápis do historie");
  }
  // Only the graduate is left in the list, so the numbering of diplomas starting at 41 gives a
  // number to 901 and none to 902.
  window.List("SSTAV = 'A'");
  window.Work(window->MHromDiplCis, "FDiplCis", [](TForm& form) { Fill(form, "eCislo", "41"); });

  CHECK(window.Studies("SSTAV, to_char(SDSTAV, 'DD.MM.YY'), SSKR, SROC, SFID, SDIPL") ==
        "A|15.06.28|2027|2|1|41 S|01.03.28|2027|2|9|");
  // The history holds the states that were entered on the way, with their year: both enrolments of
  // each student, and for 902 the interruption and the return in February. The graduation and the
  // transfer are not among the rows of this kind.
  CHECK(window.History("HIDENT, HPODTYP, to_char(HDATUM, 'DD.MM.YY'), HSKR, HROC", "HTYP = 'S' and HTAB = 'S'") ==
        "901|S|01.10.26|2026|1 901|S|01.10.27|2027|2 "
        "902|S|01.10.26|2026|1 902|S|01.10.27|2027|2 902|P|01.11.27|2027|2 902|S|13.02.28|2027|2");
}

TEST_CASE("new year: a study that somebody holds keeps nobody else from advancing") {
  BatchWindow window(kPrepared);
  SettingsForTests().UniversityInstallation = InstallationCode;
  // A second connection to the same database plays the other user. It is declared after the
  // window, so it is closed before the window goes.
  const std::unique_ptr<Connection> holder = Connection::Open(window.House.File());
  ParamList none;
  holder->Begin();
  // The transaction begun before is not ended, so the lock on the row of 901 lasts through the
  // whole advance.
  holder->Run("select SIDENT from STUDIUM where SIDENT = 901 for update", none);
  const std::string said = window.Run(window->MHromPostup);
  CHECK_SAYS(said, "Postoupeno 1 studentů.");
  CHECK_SAYS(said, "Černá Eva (ID studia 901): Záznam má právě otevřený jiný uživatel");
  // The locked study is left out as a whole and named with the reason, and the run goes on with
  // 902 instead of waiting or stopping.
  CHECK(window.Studies("SSKR") == "2026 2027");
}
