/*
 * Drives the windows and functions that sum a study's points, propose and store its fulfilment,
 * compute figures for a list, and prepare certificates, reports and workload archives. The
 * constant of exams describes the study 2, and the numbers expected below follow from it. Where a
 * window takes part, a script is first stored under the window's name, and then a click on a
 * command of the main window opens the window and runs the script. Results are read back from the
 * database, and messages from what the main window has said. Filters and some settings are global,
 * so tests must set them before the click and not leave them behind.
 */
#include <QScopedValueRollback>

#include "common/sql/statements.h"
#include "domain/checks/check_definitions.h"
#include "domain/checks/check_results.h"
#include "domain/checks/plan_rows.h"
#include "domain/filters/filter_slots.h"
#include "domain/letters/calls/going_on.h"
#include "domain/reports/window_scripts.h"
#include "failing_statement.h"
#include "platform/house.h"
#include "platform/ui/string_grid.h"
#include "programs/student/checks/computed_values.h"
#include "programs/student/checks/study_points.h"
#include "programs/student/running_window.h"
#include "shell/organisation_settings.h"
#include "shell/progress_window.h"

// The study 2 is in its second year. It has passed A and, at the third attempt and a year late, B; D was recognised,
// and C of this year is still open.
static const QString kExams =
    Passed("A", "20.01.2026", { { "ZROC2", "1" }, { "ZPOKUS", "1" }, { "ZKVYSL1", "1" } }) +
    Passed("B", "20.11.2026",
           { { "ZROC2", "2" },
             { "ZSKR2", "2026" },
             { "ZTYP", "*" },
             { "ZVYSL", "3" },
             { "ZPOKUS", "3" },
             { "ZZVYSL1", "Z" },
             { "ZKVYSL1", "4" },
             { "ZKVYSL2", "4" },
             { "ZKVYSL3", "3" },
             { "ZKUCIT3", "U3" },
             { "ZBODY", "4" } }) +
    Passed("D", "01.10.2026",
           { { "ZROC", "2" },
             { "ZROC2", "2" },
             { "ZSKR", "2026" },
             { "ZSPLSEM", "U" },
             { "ZTYP", "Z" },
             { "ZVYSL", "U" },
             { "ZBODY", "2" } }) +
    Failed("C", { { "ZROC", "2" }, { "ZROC2", "2" }, { "ZSKR", "2026" }, { "ZPOKUS", "0" }, { "ZBODY", "6" } }) +
    Block("A", "A C") + Block("B", "B") + PlanItem("B", "2Z", { { "HODN1", "10" } }) +
    PlanItem("B", "2", { { "HODN1", "60" } }) +
    "update STUDIUM set SROKP = '2025', SSKR = '2026', SROC = '2', SSPLNIL1 = null, SSPLNIL2 = null where SIDENT = 2;"
    "update PARAMS set PAZKZAMEK = 'T';";

namespace {

// The main window lists the study 2 alone.
struct Office {
  // Members are built in the order of their declaration: the tables must be filled before the main
  // window opens on them, and the window must be there before the constructor reopens its list.
  PlanHouse House;
  RunningWindow Main;
  // Scripts by window name. A script stays until another is assigned to the same name, so a second
  // click on the command runs it again.
  WindowScripts Windows;
  // The extra rows run after the common ones and may therefore change them, as the tests do with
  // updates of STUDIUM. The answers are for the questions that the main window asks.
  explicit Office(const QString& rows = {}, const QStringList& answers = {}) : House(kExams + rows), Main(answers) {
    CurrentFilters[tbSTUD].AktualniSQLFiltr = { "SIDENT = 2" };
    SetOpenQStudVyber();
  }
  // The filters are global and would otherwise narrow the lists of the next test, including those
  // that a test has set on exams or fees.
  ~Office() { ClearCurrentFilters(); }
  // Columns come joined by a bar and a null as nothing, so two empty columns read as a single bar.
  QString Stored(const QString& columns) {
    return House.Rows("select " + columns + " from STUDIUM where SIDENT = 2")[0];
  }
};

}  // namespace

static QString Texts(Window window, const QString& names) {
  QStringList texts;
  for (const QString& name : names.split(' ')) texts << window.Get<TControl>(name).Text();
  return texts.join('|');
}

// The position in the list box is the number of the enumerator, so the order of the list and that
// of Computed must stay the same. The calculation runs over the list of the main window, with
// whatever filter it has at that moment.
static void ComputeFulfilment(Office& office) {
  office.Windows["FStPrumB"] = [](Window batch) {
    batch.Get<TListBox>("RGCo").SetItemIndex(int(Computed::Fulfilment2));
    batch.Click("BPracuj");
    batch.Click("BZmiz");
  };
  office.Main->MHromPrumBod.Click();
}

// The press in the progress window is queued before the click, because the click itself leads into
// that window and comes back only when its work is done.
static void RunInProgressWindow(Window window, const QString& button) {
  Later([] { TFPokrok::The().BPracuj.Click(); });
  window.Click(button);
}

// D brings 2 points. Without these rows they count as optional, with 4 points in EZiskCelkPV and 2
// in EZiskCelkVol, as the next test shows. The group 7 has the type PV, so here they move over: 4
// + 2 = 6, and nothing is left as optional. The second pass ties the group to a field that belongs
// to the plan only through the check 901.
TEST_CASE("points: a course of another school counts with the group that it was put into, also in one of two fields") {
  for (const QString plan : { "PLAN", "FIELD" }) {
    Office office(R"(
      insert into PLANY (KOD, PODPLAN) values ('FIELD', 'T'); insert into KONTROLY (ID, PLANKOD) values (901, 'FIELD');
      insert into PLKONTR (LKOD, KID) values ('PLAN', 901); insert into MV_SKUPINA (ID, MV_PLAN_ID, TYP) values (7, 1, 'PV');
      insert into XPOVINN (ID, SIDENT, FS, XPOVINN) values (1, 2, '7', 'D');
      insert into MV_PLAN2PLANY (MV_PLAN_ID, PLANY_KOD) values (1, ')" +
                  plan + "')");
    office.Windows["FBody"] = [](Window points) {
      CHECK(Texts(points, "EZiskCelkPV EZiskCelkVol") == "6|");
      points.Click("BZmiz");
    };
    office.Main->TSplnil.Click();
  }
}

TEST_CASE("points: the sums of a study, its two checks, their codes and the lock") {
  Office office({}, { "Ano" });
  office.Windows["FBody"] = [&](Window points) {
    // A has 5 points, B 4, C 6 and D 2. Year 1 enrolled A and B, 9 points, but obtained only the 5
    // of A, as B was passed a year late. Year 2 enrolled C and D, 8 points, and obtained B and D,
    // 6 points. The running sums are thus 5 and 11.
    CHECK(Texts(points, "EZapsP1 EZiskP1 EZapsP2 EZiskP2 EZapsP3 eZiskSum1 eZiskSum2 eZiskSum12") ==
          "9|5|8|6||5|11|11");
    // In all, 5 + 4 + 6 + 2 = 17 points are enrolled and 11 obtained. Of the 8 enrolled in the
    // current academic year only the 2 of D are obtained: B was passed in that year but enrolled
    // in the one before.
    CHECK(Texts(points, "EZapsCelkem EziskCelkem EZapsSKR EZiskSkr LENespl1") == "17|11|8|2|1");
    CHECK(Texts(points, "EZapsCelkPov EZiskCelkPov EZiskCelkPV EZiskCelkPPV EZiskCelkVol") == "11|5|4|9|2");
    for (const char* button : { "BKontrol1", "BKontrol2" }) points.Click(button);
    CHECK(points.Get<TButton>("TSpl1").Ink() == clRed);
    // The two checks only propose: the ink changes, but both columns are still empty. The codes
    // are stored by the buttons pressed next.
    CHECK(office.Stored("SSPLNIL1, SSPLNIL2") == "|");
    for (const char* button : { "TSpl1", "TSpl2", "TZamek2" }) points.Click(button);
    CHECK(office.Stored("SSPLNIL1, SSPLNIL2, SZAMSKRSEM") == "S|N|20262");
    CHECK_FALSE(points.Get<TButton>("TZamek1").Enabled());
    // This moves the lock back from 2026/2 to the end of 2025, which is why the question checked
    // below is asked. Once it is answered with "Ano", TZamek1 can be pressed again.
    points.Click("TZamek0");
    CHECK(points.Get<TButton>("TZamek1").Enabled());
    points.Click("BZmiz");
  };
  office.Main->TSplnil.Click();
  CHECK(office.Main.Said.Take() ==
        "Zkoušky jsou zamknuty až do 2026/2. Opravdu je chcete zamknout jen do konce 2025 ?");
  CHECK(office.Main->LZamSkrSem.Text() == "Zamčené zkoušky do 2025-2");
  CHECK(office.House.Value("select TERMIN from KONTRVYSL where SIDENT = 2") == "2");
}

TEST_CASE("points: a check proposes what the command \"Kontrola\" says, also with a decisive day") {
  Office office(PlanItem("N", "2", { { "POVINN", "B" } }));
  office.House.Run("update ZKOUS set ZDATUM = '10.02.2027' where ZIDENT = 2 and ZPOVINN = 'B'");
  QueryRows study = Rows("select * from STUDIUM where SIDENT = 2");
  // B was passed on 10.02.2027. With the decisive day 11.02. it counts, with 09.02. it comes too
  // late and is listed as missing. The day in September 2026 has no effect on this year, so B
  // counts again.
  for (const char* day : { "11.02.2027", "09.02.2027", "20.09.2026" }) {  // the last one is of the advance before
    office.House.Run(QString("update PARAMS set PADROZHPROPOSTUP = '%1'").arg(day));
    // The parameters are held in memory, so a changed row of PARAMS has to be loaded before the
    // checks can see it.
    LoadFacultyParams();
    const ProposedFulfilment proposal = ProposeFulfilment(study, 2);
    const StudyCheck check = RunStudyCheck(CheckedStudyOf(study), {}, { .KTermin = kCurrentTerm, .KRok = 2026 });
    // The protocol of the command has one line more at its start, which is skipped; from there on
    // both texts must agree line by line.
    CHECK(proposal.Check->Lines.Czech == check.Protocol.Lines.mid(1));
    CHECK(proposal.Check->Lines.Czech.contains("B Předmět B") == (QString(day) == "09.02.2027"));
  }
}

TEST_CASE("points: without a study plan an individual one forgives nothing, in the year for which it is granted") {
  Office office;
  SettingsForTests().UniversityInstallation.clear();
  SettingsForTests().InstallationB = InstallationCode;
  // The study is in the academic year 2026. Only the second row grants an individual plan that
  // covers it, from October 2026 with no end, and only there does the proposal turn from D to N.
  // The third row ends the day before that year begins, and the fourth begins a year later.
  const struct {
    const char *From, *Until, *Proposed;
  } cases[] = { { "null", "null", "D" },
                { "date '2026-10-01'", "null", "N" },
                { "date '2025-10-01'", "date '2026-09-30'", "D" },
                { "date '2027-10-01'", "date '2028-09-30'", "D" } };
  for (const auto& [from, until, proposed] : cases) {
    CAPTURE(from);
    office.House.Run(
        QString("update STUDIUM set SPLAN = null, SDRUH = 'B', SISP = nvl2(%1, 'A', null), SDISP = %1, SDOISP = %2"
                " where SIDENT = 2")
            .arg(from, until));
    QueryRows study = Rows("select * from STUDIUM where SIDENT = 2");
    CHECK(ProposeFulfilment(study, 2).Code == proposed);
  }
}

TEST_CASE("averages: points stand in the year of enrolment and in that of fulfilment") {
  Office office;
  office.Windows["FPrumBod"] = [](Window averages) {
    // Spaces are taken out of the cells, so that in the joined text a space can only part two
    // rows.
    const auto rows = [&](const char* name) {
      QStringList texts;
      for (const int row : { 1, 2, 3 }) texts << averages.Get<StringGrid>(name).RowTexts(row).join('|').remove(' ');
      return texts.join(' ');
    };
    // By year of enrolment, 2025 has A and B, 5 + 4 = 9, and 2026 has C and D, 6 + 2 = 8. The next
    // table goes by the year of fulfilment: B moves to 2026 and the open C drops out, which gives
    // 5 and 4 + 2 = 6.
    CHECK(rows("SGSkr") == "2025|9 2026|8 celkem|17");
    CHECK(rows("SGSkr2") == "2025|5|| 2026|6|1|2 celkem|11|1|2");
    CHECK(rows("SGRoc") == "1|2025|300| 2|2026||1 celkem||300|1");
    averages.Click("BZmiz");
  };
  office.Main->TPrumBody.Click();
}

TEST_CASE("computations: each quantity of a study") {
  PlanHouse house(kExams + R"(
    update PARAMS set PASTIPPB = '5', PAPROSPSTIP = '4';
    update STUDIUM set SSTIP1 = 100, SSTIP10 = 20, SSTCISLO = '0123' where SIDENT = 2;
    delete from POPLATKY; delete from FISMEZI; delete from FISPRIJ;
    insert into POPLATKY (ID, PIDENT, TYP, STAV, ACASTKA)
      select 1, 2, 'S', 'S', 500 from DUAL union all select 2, 2, 'S', 'S', 500 from DUAL
      union all select 3, 2, 'S', 'O', 70 from DUAL union all select 4, 1, 'S', 'S', 9000 from DUAL
      union all select 5, 2, 'S', 'K', 500 from DUAL union all select 6, 2, 'S', 'N', 300 from DUAL;
    insert into FISPRIJ (ID, FAKULTA, VAR_SMB, CASTKA)
      select 1, '90010', '5', 600 from DUAL union all select 2, '90010', '123', 30.5 from DUAL
      union all select 3, '90010', '0123', 4000 from DUAL;
    insert into FISMEZI (ID_FIS, FAKULTA, ID_DLUH, DSPAROVANI, POUZITO)
      select 1, '90010', 1, sysdate, 450 from DUAL union all select 1, '90010', 2, sysdate, 50 from DUAL
      union all select 1, '90010', 4, sysdate, 100 from DUAL union all select 3, '90010', 4, sysdate, 4000 from DUAL)");
  using enum Computed;
  // The account of fees is traced so: the fees 1 and 2 make a debt of 1000, of which payment 1
  // covers 450 + 50. Payment 2 is paired with nothing and belongs to the study by its symbol 123,
  // which equals 0123 without the leading zero. That gives 500 + 30.5 - 1000 = -469.5. Payment 3
  // has the symbol 0123 too, but is used up by fee 4 of another study. The fees in the states O, K
  // and N are no debt here.
  const std::pair<Computed, const char*> cases[] = {
    { Average, "300" },
    { AverageOfYearOfStudy, "" },
    { Obtained, "11" },
    { Enrolled, "17" },
    { ObtainedInEarlierYears, "5" },
    { Threes, "1" },
    { Recognised, "1" },
    { RecognisedInAcademicYear, "1" },
    { LapsedStateExams, "0" },
    { FilteredExams, "4" },
    { FilteredFees, "4" },
    { FilteredCoupons, "0" },
    { FilteredEmployments, "0" },
    { Scholarships, "120" },
    { StudiesOfPerson, "1" },
    { FailsWithoutOptionalCredits, "-1" },
    { FeeAccount, "-469.5" },
    { Fulfilment1, "S" },
    { Fulfilment2, "N" },
    { MeritOfLastYear, "9" },
    { MeritOfLastSemester, "" },
    { GraduationAverage, "300" },
  };
  QueryRows study = Rows("select * from STUD where SIDENT = 2");
  // An empty text stands for a quantity that has no value, which is not the same as the 0 expected
  // in other rows.
  for (const auto& [what, value] : cases) {
    CAPTURE(ComputedCaptions()[int(what)]);
    CHECK(ComputeValue(what, study).toString() == value);
  }
}

TEST_CASE(
    "computations: the account of fees counts euros in crowns, only what is left of them, and fees paid by hand") {
  PlanHouse house(R"(
    delete from POPLATKY; delete from FISMEZI; delete from FISPRIJ;
    insert into POPLATKY (ID, PIDENT, TYP, STAV, MENA, ACASTKA, UHRAZENO, PLATNOSTOD)
      select 1, 2, 'XSAMO', 'F', 'EUR', 1000, 1000, date '2026-11-01' from DUAL
      union all select 2, 2, 'XSAMO', 'S', 'EUR', 100, 40, date '2026-11-01' from DUAL
      union all select 3, 2, 'XSAMO', 'S', 'CZK', 7, 0, date '2026-11-01' from DUAL
      union all select 4, 2, 'XKURZ', 'F', 'CZK', 1800, 1800, date '2026-11-01' from DUAL;
    insert into FISPRIJ (ID, FAKULTA, CASTKA, CASTKA_MENA, AKCE_TEXT) values (1, '90010', 24800, 'CZK', '1000 EUR');
    insert into FISMEZI (ID_FIS, FAKULTA, ID_DLUH, DSPAROVANI, POUZITO, ZDROJ) values (1, '90010', 1, sysdate, 1000, 'NAHRAVANI_PLATEB'))");
  QueryRows study = Rows("select * from STUD where SIDENT = 2");
  // Of fee 2 there are 100 - 40 = 60 euros left, counted at 25 crowns each, which makes 1500; fee
  // 3 adds 7 crowns. Fee 1 is covered by its payment in euros and fee 4 by what was entered by
  // hand, so neither changes the sum.
  CHECK(ComputeValue(Computed::FeeAccount, study).toString() == "-1507");
  // The bank has returned the first of two payments that are paired with nothing.
  house.Run(R"(
    update STUDIUM set SSTCISLO = '26000002' where SIDENT = 2;
    insert into FISPRIJ (ID, FAKULTA, CASTKA, CASTKA_MENA, VAR_SMB)
      select 2, '90010', 500, 'CZK', '26000002' from DUAL union all select 3, '90010', 7, 'CZK', '26000002' from DUAL;
    insert into FISNEPAROVAT (FNID, FNFAKULTA, FNTYP) values (2, '90010', 'N'))");
  // The symbol that ties payments to the study was changed in STUDIUM, so the row read before has
  // to be read again. The later steps change only fees and payments and need no refresh. Of the
  // two new payments the returned 500 is left out and the 7 counts: -1507 + 7 = -1500.
  study.Refresh();
  CHECK(ComputeValue(Computed::FeeAccount, study).toString() == "-1500");
  // What was paid too much is settled, and the bank's records also hold its return.
  house.Run(R"(
    insert into FISPRIJ (ID, FAKULTA, CASTKA, CASTKA_MENA, VAR_SMB, ZNAMENKO)
      select 4, '90010', 900, 'CZK', '26000002', '+' from DUAL union all
      select 5, '90010', 900, 'CZK', '26000002', '-' from DUAL;
    insert into FISNEPAROVAT (FNID, FNFAKULTA, FNTYP) values (4, '90010', 'V'))");
  // Neither side of the 900 may count. The incoming payment alone would give -600, and the return
  // alone -2400.
  CHECK(ComputeValue(Computed::FeeAccount, study).toString() == "-1500");
  // What was entered by hand on a fee that has been returned or consolidated since is no debt either.
  house.Run(R"(
    insert into POPLATKY (ID, PIDENT, TYP, STAV, ACASTKA, UHRAZENO, VRCASTKA, VRVRACENO)
      select 5, 2, 'XKURZ', 'N', 300, 300, 300, sysdate from DUAL union all
      select 6, 2, 'XKURZ', 'K', 500, 200, null, null from DUAL)");
  // Fee 6 has 500 - 200 = 300 unpaid and would give -1800 if its state K were a debt.
  CHECK(ComputeValue(Computed::FeeAccount, study).toString() == "-1500");
}

TEST_CASE("computations: the list's studies get the value, and a check that fails stores no code") {
  Office office({}, { "Ne" });
  office.Windows["FStPrumB"] = [&](Window batch) {
    auto& what = batch.Get<TListBox>("RGCo");
    what.SetItemIndex(int(Computed::Obtained));
    batch.Click("BPracuj");
    CHECK(office.Main.Said.Take() == "Zaškrtněte, kam chcete spočtený údaj ukládat");
    batch.Get<TRadioGroup>("RGKam").SetItemIndex(2);
    batch.Click("BPracuj");
    CHECK(office.House.Rows("select SIDENT, SREZC3, SKDO from STUDIUM where SREZC3 is not null").join(' ') ==
          "2|11|REFERENT");
    what.SetItemIndex(int(Computed::Fulfilment1));
    // Each pass lets the failure fall one statement later, until a run gets through and stores the
    // code. The check at the start of a pass sees what the failed run before it has left: no code
    // may mean no check result either. The bound keeps the loop from running on if the code is
    // never stored.
    for (int number = 1; office.Stored("SSPLNIL1") == ""; ++number) {
      REQUIRE(number < 200);
      SetOpenQStudVyber();
      CHECK(office.House.Value("select count(*) from KONTRVYSL where SIDENT = 2") == "0");
      // The object lives only to the end of the pass, so the query in the loop's condition is no
      // longer disturbed by it.
      const FailingStatement failing(office.House, number);
      ErrorsShown([&] { batch.Click("BPracuj"); });
    }
    CHECK(office.Stored("SSPLNIL1") == "S");
    batch.Click("BZmiz");
  };
  office.Main->MHromPrumBod.Click();

  office.Windows["FStPrumB"] = [&](Window batch) {
    batch.Get<TListBox>("RGCo").SetItemIndex(int(Computed::GraduationAverage));
    batch.Click("BPracuj");
    batch.Click("BZmiz");
  };
  // This command opens the same window as the one for the list. The graduation average goes into
  // its own column, SABSPRUM, without a choice of the target.
  office.Main->TPrumBod.Click();
  CHECK(office.Stored("SABSPRUM") == "300");
  office.Main->MHromPrumBod.Click();
  // The run before stored the same 300, and a value that stays the same is not reported.
  CHECK(office.Main.Said.Take().find("nově je") == std::string::npos);
  office.House.Run("update STUDIUM set SABSPRUM = 250 where SIDENT = 2");  // the clerk has put it right
  office.Main->MHromPrumBod.Click();
  CHECK(office.Main.Said.Take().find("průměr při absolvování byl 250, nově je 300") != std::string::npos);
}

TEST_CASE("computations: a further run names whose number it replaces, as one that the clerk has put right") {
  Office office;
  CurrentFilters[tbSTUD].AktualniSQLFiltr = { "SIDENT < 6" };
  SetOpenQStudVyber();
  office.Windows["FStPrumB"] = [](Window batch) {
    batch.Get<TListBox>("RGCo").SetItemIndex(int(Computed::Obtained));
    batch.Get<TRadioGroup>("RGKam").SetItemIndex(2);
    batch.Click("BPracuj");
    batch.Click("BZmiz");
  };
  // The rows build on each other. The first run stores the numbers of the whole list. Then only
  // study 2 differs, which is taken for a correction and named. When all the studies carry 99, the
  // numbers are taken for those of an older run and nobody is named.
  const std::pair<const char*, const char*> cases[] = {
    { "", "" },
    { "update STUDIUM set SREZC3 = 99 where SIDENT = 2", "(ID studia 2): Číslo 3 bylo 99, nově je 11" },
    { "update STUDIUM set SREZC3 = 99", "" },  // of last year
  };
  for (const auto& [before, told] : cases) {
    office.House.Run(before);
    office.Main->MHromPrumBod.Click();
    const std::string said = office.Main.Said.Take();
    CHECK_MESSAGE((*told ? said.find(told) != std::string::npos : said.find("nově je") == std::string::npos), said);
    CHECK(office.Stored("SREZC3") == "11");
  }
}

TEST_CASE("computations: a filter that was left on the fees narrows their account only after a question") {
  Office office({}, { "Ne" });
  office.Windows["FStPrumB"] = [&](Window batch) {
    batch.Get<TListBox>("RGCo").SetItemIndex(int(Computed::FeeAccount));
    batch.Get<TRadioGroup>("RGKam").SetItemIndex(0);
    // The answer "Ne" to the question about this filter ends the run with nothing stored. Once the
    // filter text is cleared, the same button computes and stores the account.
    CurrentFilters[tbPOPLATKY].AktualniTextFiltr = "Rok:2025";
    batch.Click("BPracuj");
    CHECK(office.Main.Said.Take().find("Rok:2025") != std::string::npos);
    CHECK(office.Stored("SREZC1") == "");
    CurrentFilters[tbPOPLATKY].AktualniTextFiltr.clear();
    batch.Click("BPracuj");
    CHECK(office.Stored("SREZC1") != "");
    batch.Click("BZmiz");
  };
  office.Main->MHromPrumBod.Click();
}

TEST_CASE("computations: the fulfilment of a year that still runs is computed for a list only after a question") {
  // The current year of the tests lies in 2026. The answer "Ne" therefore leaves the column empty
  // for 2026, while for 2025 no question is asked and the code is stored. Comparing both sides
  // with the year checks the two directions at once.
  for (const int year : { 2025, 2026 }) {
    Office office(QString("update STUDIUM set SSTAV = 'S', SSPLNIL2 = null, SSKR = '%1'").arg(year), { "Ne" });
    ComputeFulfilment(office);
    CHECK((office.Stored("SSPLNIL2") == "") == (year == 2026));
    CHECK((office.Main.Said.Take().find("kterým ještě neskončil: 1") != std::string::npos) == (year == 2026));
  }
}

TEST_CASE("computations: a plan whose checks were forgotten is named when all pass the year") {
  // The number is the last year of study, and the study is in year 2. With 2 it is at its end and
  // no missing check is reported; with 6 it has years ahead and the plan is named. The code is S
  // both times.
  for (const int last : { 2, 6 }) {
    Office office(QString(R"(
      delete from PLKONTR;
      update STUDIUM set SSTAV = 'S', SROC = '2', SFID = 77;
      delete from FDOPARAM; insert into FDOPARAM (FID, MAXROC) values (77, %1);
      update ZKOUS set ZVYSL = '1', ZSPLSEM = 'S', ZSPLCELK = 'S', ZSPLVSESEM = 'S')")
                      .arg(last),
                  { "Ano" });
    ComputeFulfilment(office);
    CHECK(office.Stored("SSPLNIL2") == "S");
    const std::string said = office.Main.Said.Take();
    CHECK_MESSAGE((said.find("neexistuje kontrola plnění povinností") != std::string::npos) == (last > 2), said);
  }
}

TEST_CASE("computations: whom a later run for the list fails was let go on by hand, not by the run before") {
  // The first run stores S, as everything is passed. By hand it becomes O, or it stays. Then the
  // start of the study is moved back to 2015, and the second run gives N in both cases. Only for
  // the replaced O is there a reason to tell why the study went on.
  for (const bool byHand : { false, true }) {
    Office office(
        "delete from PLKONTR; update STUDIUM set SSTAV = 'S';"
        "update ZKOUS set ZVYSL = '1', ZSPLSEM = 'S', ZSPLCELK = 'S', ZSPLVSESEM = 'S'",
        { "Ano" });
    ComputeFulfilment(office);
    if (byHand) office.House.Run("update STUDIUM set SSPLNIL2 = 'O', SDT = sysdate where SIDENT = 2");
    // The clock goes on before the second run, so that its date differs from that of the first.
    office.House.SetNow("2026-12-28 10:00:00");
    office.House.Run("update STUDIUM set SDSTUPR = '01.09.2015', SROKP = '2015' where SIDENT = 2");  // too long
    ComputeFulfilment(office);
    CHECK(office.Stored("SSPLNIL2") == "N");
    CHECK(WhyGoesOnSinceFailing(2).isEmpty() != byHand);
  }
}

TEST_CASE("computations: a stored fulfilment outlives the study, and stays where none can be computed") {
  // Each study starts with U of 30.06.2026, and the row's own changes come after that. A result
  // dated 21.12.2026 was computed by this run; the old date means that code and date were both
  // left alone.
  const std::pair<const char*, const char*> cases[] = {
    { "SSTAV = 'S'", "N|21.12.2026" },
    { "SSTAV = 'S', SSPLNIL2 = 'N'", "N|21.12.2026" },
    { "SSTAV = 'S', SSPLNIL2 = 'O'", "N|21.12.2026" },
    { "SSTAV = 'A'", "U|30.06.2026" },
    { "SSKR = '2027'", "U|30.06.2026" },                  // has advanced
    { "SSKR = '2027', SROKP = '2027'", "U|30.06.2026" },  // will begin, as a third of the list in September
    { "SPLAN = null", "U|30.06.2026" },
    { "SPLAN = null, SSPLNIL2 = null, SDSPLNIL2 = null", "|" },
  };
  for (const auto& [study, stored] : cases) {
    CAPTURE(std::string(study));
    Office office(QString("update STUDIUM set SSPLNIL2 = 'U', SDSPLNIL2 = date '2026-06-30' where SIDENT = 2;"
                          "update STUDIUM set %1 where SIDENT = 2;")
                      .arg(study),
                  { "Ano" });
    ComputeFulfilment(office);
    CHECK(office.Stored("SSPLNIL2, to_char(SDSPLNIL2, 'DD.MM.YYYY')") == stored);
    const std::string said = office.Main.Said.Take();
    // Only a code that really changes is reported: U or O that becomes N, but not N that stays N.
    CHECK((said.find("Splnil 2 bylo") != std::string::npos) ==
          (std::string(study) == "SSTAV = 'S'" || std::string(study).ends_with("'O'")));
    CHECK((said.find("který ještě nelze vyhodnotit: 1") != std::string::npos) ==
          (std::string(study) == "SSKR = '2027'"));
    CHECK((said.find("už skončila a jejichž uložené plnění zůstává: 1") != std::string::npos) ==
          (std::string(study) == "SSTAV = 'A'"));
  }
}

TEST_CASE("computations: a series fills its columns and leaves the others") {
  // Each column holds 1 before a run, so a 1 afterwards marks a column that was left alone, and an
  // empty one was written without a value. The first series fills the columns 1 to 4, the second 5
  // to 8. The third takes all eight, with 9 + 8 = 17 in the last, and so has no target to choose.
  const struct {
    int What, Where;
    bool OnlyEnded;
    const char* Stored;
  } cases[] = { { 0, 0, true, "300||||1|1|1|1" },
                { 2, 4, false, "1|1|1|1|9|2||" },
                { 8, -1, false, "9|8|0|0|0|0|0|17" } };
  Office office;
  for (const auto& one : cases) {
    office.House.Run(
        "update STUDIUM set SREZC1 = 1, SREZC2 = 1, SREZC3 = 1, SREZC4 = 1, SREZC5 = 1, SREZC6 = 1, SREZC7 = 1, SREZC8 = 1");
    office.Windows["FKvenor"] = [&](Window batch) {
      batch.Get<TListBox>("RGCo").SetItemIndex(one.What);
      batch.Get<TRadioGroup>("RGKam").SetItemIndex(one.Where);
      batch.Get<TCheckBox>("ChZA").SetChecked(one.OnlyEnded);
      batch.Click("BPracuj");
      batch.Click("BZmiz");
    };
    office.Main->MHromPrumBodX.Click();
    CHECK(office.Stored("SREZC1, SREZC2, SREZC3, SREZC4, SREZC5, SREZC6, SREZC7, SREZC8") == one.Stored);
  }
}

TEST_CASE("certificates: the user's rows are made anew with the archived names, the parts and what is missing") {
  Office office(Subjects("SZ", { { "VTYP", "1" } }) + Subjects("OB", { { "VTYP", "D" } }) +
                Passed("SZ", "10.12.2026", { { "ZTYP", "1" }, { "ZVYSL", "2" } }) +
                Passed("OB", "11.12.2026", { { "ZTYP", "D" } }) + R"(
    delete from DIPL;
    update OSOBA set ORMISTO = null, OROZEN = 'García Rodríguez de la Vega';
    update STUDIUM set SARCPRIJMENI = 'Stará', SARCJMENO = 'Ida', SCVYSLSZ = '2' where SIDENT = 2;
    insert into OSVED (OKDO, OIDENT) values ('REFERENT', 1); insert into OSVED (OKDO, OIDENT) values ('JINY', 1))");
  office.Windows["FOsved"] = [](Window certificates) {
    RunInProgressWindow(certificates, "Button1");
    certificates.Click("BZmiz");
  };
  office.Main->MOsved.Click();
  // The row of JINY stays as it was, while that of REFERENT changes from study 1 to study 2, the
  // only one in the list. The day 11 is the later of the two exam dates, 10 and 11 December.
  CHECK(
      office.House
          .Rows(
              "select OKDO, OIDENT, OPRIJMENI, OCISPR1, OVYSL1, OCISPR2, OVYSLD, OVYSL, to_char(ODATUM, 'DD'), OCHYBA "
              "from OSVED order by OKDO")
          .join(' ') == "JINY|1|||||||| REFERENT|2|Stará|SZ|2||1|2|11|1001");
  CHECK(office.Main.Said.Take() == "");

  // A graduate's result stands on his diploma.
  const QScopedValueRollback computed(SettingsForTests().StateExamTotalFaculties, CodeList{ "*" });
  office.House.Run("update STUDIUM set SSTAV = 'A', SCVYSLSZ = '3' where SIDENT = 2");
  office.Main->MOsved.Click();
  // The two values are read side by side: the certificate takes the 3 of the study, and the study
  // keeps it, although the exams would still give the 2 of before.
  CHECK(office.House.Value("select OVYSL || SCVYSLSZ from OSVED join STUDIUM on SIDENT = OIDENT"
                           " where OKDO = 'REFERENT'") == "33");

  // What was corrected since is printed as it is now.
  office.House.Run("update STUDIUM set SCVYSLSZ = '1', SARCPRIJMENI = 'Nová' where SIDENT = 2");
  office.Windows["FTiskTed"] = [](Window report) { report.Click("BZmiz"); };
  office.Windows["FOsved"] = [](Window certificates) {
    // Only the print button is pressed, without preparing the rows again, so the new name and
    // result must come in with the printing itself.
    certificates.Click("Button3");
    certificates.Click("BZmiz");
  };
  office.Main->MOsved.Click();
  CHECK(office.House.Value("select OPRIJMENI || OVYSL from OSVED where OKDO = 'REFERENT'") == "Nová1");
  CHECK(office.House.Value("select count(*) from OSVED where OKDO = 'JINY'") == "1");
}

TEST_CASE("examination reports: rows of the three filters, with the last attempt or with all") {
  Office office(
      "insert into ZZPRAVY (ZZKDO, SIDENT, ZMARX, ZNSEM, ZPOVINN, ZTYP) "
      "select 'JINY', 2, ZMARX, '1', 'cizí', '*' from ZKOUS where ZPOVINN = 'B'");
  CurrentFilters[tbZKOUS].AktualniSQLFiltr = { "ZPOVINN = \"B\" or ZPOVINN = \"C\"" };
  const auto stored = [&] {
    return office.House
        .Rows(
            "select ZPOVINN, ZPOKUS, ZZHOTOVO, XVYSL0, XVYSL1, XVYSL2, XVYSL3, XUCIT3 from ZZPRAVY order by ZZKDO, ZPOVINN")
        .join(' ');
  };
  office.Windows["FZkusZpr"] = [&](Window reports) {
    RunInProgressWindow(reports, "BPriprav");
    // The filter lets B and C through, so A and D are missing. Without the box only the last
    // attempt is filled in, here the third with its 3; with it, the earlier results and the
    // examiner U3 follow. C has no attempt yet and stays empty.
    CHECK(stored() == "cizí||||||| B|3|T||||3| C|||||||");
    reports.Get<TCheckBox>("ChBPokusy").SetChecked(true);
    RunInProgressWindow(reports, "BPriprav");
    CHECK(stored() == "cizí||||||| B|3|T|Z|4|4|3|U3 C|||||||");
    {
      const QScopedValueRollback quickSelection(QuickSelectionWhere, QString("SIDENT <> 2"));  // as the list shows then
      RunInProgressWindow(reports, "BPriprav");
      // The user's old rows are removed even when no new ones take their place; the row of JINY is
      // not touched.
      CHECK(stored() == "cizí|||||||");
    }
    RunInProgressWindow(reports, "BPriprav");
    reports.Click("BZmiz");
  };
  office.Main->MZZpravy.Click();

  // What was corrected since is printed as it is now.
  office.House.Run(
      "update ZKOUS set ZVYSL = '1', ZKVYSL3 = '1', ZKUCIT3 = null where ZPOVINN = 'B'; delete from ZKOUS where ZPOVINN = 'C';"
      "update ZZPRAVY set XUCIT3 = null");
  office.Windows["FTiskTed"] = [](Window report) { report.Click("BZmiz"); };
  office.Windows["FZkusZpr"] = [](Window reports) {
    reports.Click("BTisk");
    reports.Click("BZmiz");
  };
  office.Main->MZZpravy.Click();
  // Printing has read B again, and C is gone together with its exam.
  CHECK(stored() == "cizí||||||| B|3|T|Z|4|4|1|");
}

TEST_CASE("prepared lists: rows that another window of the same user has prepared since are shown, not printed") {
  Office office;
  int printed = 0;
  office.Windows["FTiskTed"] = [&](Window report) {
    ++printed;
    report.Click("BZmiz");
  };
  const struct {
    TMenuItem& Command;
    const char *Window, *Prepare, *Print, *Others;
  } cases[] = {
    { office.Main->MZZpravy, "FZkusZpr", "BPriprav", "BTisk", "update ZZPRAVY set ZPOVINN = 'JINY'" },
    { office.Main->MOsved, "FOsved", "Button1", "Button3", "update OSVED set OIDENT = OIDENT + 1" },
  };
  for (const auto& each : cases) {
    office.Windows[each.Window] = [&](Window list) {
      RunInProgressWindow(list, each.Prepare);
      office.House.Run(each.Others);
      printed = 0;
      QString refused;
      // The error is caught here instead of being shown. The lambda is turned into the type of
      // ReportError first, because the rollback deduces one type from both arguments. The handler
      // is put back before the text that it writes to goes out of scope.
      const QScopedValueRollback report(ReportError, decltype(ReportError)([&](const std::exception& error) {
                                          refused = dynamic_cast<const Error&>(error).Text;
                                        }));
      list.Click(each.Print);
      CHECK(refused.startsWith("Pod Vaším přihlášením byl mezitím připraven jiný seznam."));
      CHECK(printed == 0);
      // After the refusal the list shows the changed rows, so a second press prints what the user
      // can now see.
      list.Click(each.Print);
      CHECK(printed == 1);
      list.Click("BZmiz");
    };
    each.Command.Click();
  }
}

TEST_CASE("workload: an archive holds the faculty's rows, and is replaced whole or not at all") {
  Office office("delete from ZKOUS where ZIDENT <> 2; update ZKOUS set ZSPLSEM = 'S';" +
                    Subjects("E", { { "PFAKULTA", "90020" } }) + Failed("E", { { "ZSKR", "2026" } }),
                { "Ano" });
  const auto archived = [&] {
    return office.House
        .Rows("select VAPOZN, VASEM, PREDMET from VYTIZENARCH a, VYTIZENA r where r.VAID = a.VAID order by 3")
        .join(' ');
  };
  office.Windows["FVytiZen"] = [&](Window workload) {
    CHECK_FALSE(workload.Get<TButton>("BOpravArch").Enabled());
    workload.Get<TEdit>("EPozn").SetText(" zima ");
    workload.Click("BNovyArch");
    office.House.Run("delete from ZKOUS where ZPOVINN = 'C'");
    // The loop goes on only while the old archive is there in full. A run that left it half
    // replaced would end the loop as well, and then fail the comparison below. That one expects D
    // alone, since the exam of C was deleted after the first archive was made.
    for (int number = 1; archived() == "zima|1|C zima|1|D"; ++number) {
      REQUIRE(number < 30);
      const FailingStatement failing(office.House, number);
      ErrorsShown([&] { workload.Click("BOpravArch"); });
    }
    CHECK(archived() == "|1|D");
    workload.Click("BZmiz");
  };
  office.Main->MVytiZen.Click();
  CHECK(office.Main.Said.Take().find("posledního výkazu smazat") != std::string::npos);
  // With the archive moved to another term, the question names that term; above, for the archive
  // made in the same run, it did not.
  office.House.Run("update VYTIZENARCH set VASKR = '2025', VASEM = '2'");
  office.Windows["FVytiZen"] = [&](Window workload) { workload.Click("BOpravArch"); };
  office.Main->MVytiZen.Click();
  CHECK(office.Main.Said.Take().find("posledního výkazu za 2025 - 2 smazat") != std::string::npos);
}
