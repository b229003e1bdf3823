/*
 * Checks the examinations tab of the student window against a small test database, and the exam
 * rules behind it as plain functions. Each tab test builds an ExamsTabOpen, which fills the
 * tables, sets the rights and opens the tab on study 901. The test then works through clicks, keys
 * or dataset calls and compares column texts, cell colours, shown messages and stored rows. The
 * last two tests call rule functions without that window. Rights, filters and the chosen faculty
 * are global, so they have to be set before the query, window or rule that reads them.
 */
#include "programs/student/exams/exams_tab.h"

#include <doctest/doctest.h>

#include "domain/checks/requisites.h"
#include "domain/filters/filter_loading.h"
#include "domain/filters/filter_slots.h"
#include "own_settings.h"
#include "programs/student/exams/exam_query.h"
#include "programs/student/exams/exam_tab_rules.h"
#include "programs/student/student_window.h"
#include "programs/student/window/study_tabs.h"
#include "programs/student/window/window_rights.h"
#include "shell/organisation_settings.h"
#include "shown_messages.h"
#include "test_house.h"
#include "user_hand.h"

namespace {

// Study 901 is locked up to 2025/1 (SZAMSKRSEM '20251') and has three examinations: 00001 failed
// in the locked period, 00002 is the passed repeat of the same subject in 2026/1, and 00003 has no
// attempt yet in 2026/2. Study 902 has none. The text ends without a semicolon, so SQL that a test
// appends must begin with one.
const QString kExams =
    "delete from STUDIUM; delete from ZKOUS;"
    "insert into STUDIUM (SIDENT, SOIDENT, SFAK, SDRUH, SROC, SSTAV, SPLAN, SZAMSKRSEM)"
    " values (901, 1000002, '90010', 'B', '2', 'S', 'BINF2020', '20251');"
    "insert into STUDIUM (SIDENT, SOIDENT, SFAK, SDRUH, SROC, SSTAV) values (902, 1000003, '90010', 'B', '1', 'S');"
    "insert into ZKOUS (ZIDENT, ZMARX, ZNSEM, ZPOVINN, ZSKR, ZSKR2, ZSEM, ZTYP, ZROC, ZVYSL, ZPOKUS, ZVT,"
    " ZDATUM, ZSPLSEM, ZSPLCELK, ZBODY, ZKVYSL1) values (901, '00001', '1', 'INF101', '2025', '2025', '1', 'K',"
    " '1', '4', '1', '2', date '2026-01-20', 'N', 'N', 6, '4');"
    "insert into ZKOUS (ZIDENT, ZMARX, ZNSEM, ZPOVINN, ZSKR, ZSKR2, ZSEM, ZTYP, ZROC, ZVYSL, ZPOKUS, ZVT,"
    " ZSPLSEM, ZSPLCELK, ZBODY) values (901, '00002', '1', 'INF101', '2026', '2026', '1', 'K', '2', '1', '1',"
    " '1', 'S', 'S', 6);"
    "insert into ZKOUS (ZIDENT, ZMARX, ZNSEM, ZPOVINN, ZSKR, ZSKR2, ZSEM, ZTYP, ZROC, ZVYSL, ZPOKUS, ZVT,"
    " ZSPLSEM, ZSPLCELK, ZBODY, ZREPAZ, ZREPAK, ZZAPVT) values (901, '00003', '2', 'MAT101', '2026', '2026',"
    " '2', 'ZK', '2', '-', '0', '0', 'U', 'N', 5, '0', '0', '0')";

// House stands before Window because members are built in this order and destroyed in reverse: the
// tables exist before the window opens and outlast it.
struct ExamsTabOpen {
  TestHouse House;
  StudentWindow Window;
  explicit ExamsTabOpen(const QString& rows = {}) : House(kExams + rows) {
    LoadCurrentFilters();
    // Has to come before Show. A test that changes the rights later must call SetupStudentWindow
    // or OpenExamsQuery to make the open window follow them.
    CurrentRights.URec[tbZKOUS] = 15;
    SetOpenQStudVyber();
    Window->Show();
    Window->NastavActivePage(Window->TSZkousky);
  }
  TFStudent* operator->() { return FStudent; }
  // Reads one column down all rows, joined by '|', so that one comparison covers both the values
  // and the order of the rows. RowScope makes each row current for one pass of the loop; the
  // cursor itself stays, which the check of Row() below relies on.
  std::string Column(const char* name) {
    QStringList values;
    for (int row = 0; row < FStudent->QZkous.Count(); ++row) {
      const Dataset::RowScope scope(FStudent->QZkous, row);
      values << FStudent->QZkous[name].Text();
    }
    return values.join('|').toStdString();
  }
  // Calls the grid's own style handler, so a colour can be checked without painting. The scope
  // must live until the handler returns, because a cell's colour can depend on other columns of
  // its row, as the locked period does.
  Color Ground(int row, const char* column) {
    const Dataset::RowScope scope(FStudent->QZkous, row);
    CellStyle style;
    FStudent->GZkous.OnCellStyle(FStudent->QZkous[column], style);
    return style.Ground;
  }
};

}  // namespace

TEST_CASE("exams tab: a role that only reads grants no further attempt") {
  ExamsTabOpen tab;
  for (const int rights : { 15, 1 }) {
    CurrentRights.URec[tbZKOUS] = rights;
    SetupStudentWindow();
    // Going by way of the last row makes sure that the cursor really moves to the first one,
    // wherever it stood before.
    tab->QZkous.Last();
    tab->QZkous.First();  // failed
    CHECK(tab->bDalsiPokusZK.Enabled() == (rights == 15));
  }
}

TEST_CASE("exams tab: what its columns and colours say") {
  ExamsTabOpen tab(";update PARAMS set PAAKTSKR = 2026 where PATAG = '90010'");
  CHECK(tab.Column("CSKRSEM") == "2025-1|2026-1|2026-2");
  CHECK(tab.Column("PREDMET") == "Úvod do programování|Úvod do programování|Matematická analýza");
  CHECK(tab.Column("CTYP") == "zkouška|zkouška|zkouška");
  // Row 0 has ZPOKUS 1 and ZVT 2, hence "1 + 1"; row 1 has 1 in both and shows a plain 1; row 2
  // has 0 in both.
  CHECK(tab.Column("ZZKPOKUSY") == "1 + 1|1|0");  // one was forfeited
  CHECK(tab.Column("ZZAPPOKUSY") == "-|-|-");
  // Only the subject enrolled repeatedly is numbered: INF101 gets 1 and 2, while MAT101, enrolled
  // once, stays empty.
  CHECK(tab.Column("PORADI_ZAPISU") == "1|2|");
  CHECK(tab.Column("POCZK") == "3|3|3");
  CHECK(tab->QZkous.Row() == 1);  // the first one of this academic year

  // This list is global, so the end of the test empties it again; otherwise later tests would
  // colour INF101 by it.
  FulfilledOtherwiseList = QStringList{ "901", "INF101*1" };
  ClickAt(tab->GZkous, tab->GZkous.CellArea(*tab->GZkous.FindColumn("PREDMET"), 2).center(), true);  // marks it
  // Expected colours are mostly taken from the legend shapes of the window, so a changed legend
  // colour is followed here while a cell that no longer matches its legend fails. Row 0 is locked
  // because its 2025/1 does not lie after 20251; row 1, in 2026/1, keeps the plain window colour.
  const struct {
    int Row;
    const char* Column;
    Color Ground;
  } cells[] = {
    { 0, "CSKRSEM", tab->shLegZk09.Ground() },  // locked
    { 1, "CSKRSEM", clWindow },
    { 0, "ZROC", tab->shLegZk02.Ground() },  // compulsory
    { 0, "ZZKPOKUSY", tab->shLegZk05.Ground() },
    { 0, "CPOVINN", tab->shLegZk08.Ground() },  // fulfilled by another one
    { 1, "CPOVINN", tab->shLegZk03.Ground() },
    { 2, "ZBODY", tab->shLegZk07.Ground() },
    { 2, "CTYP", tab->shLegZk14.Ground() },
    { 1, "ZVYSL", tab->shLegZk04.Ground() },
    { 2, "ZVYSL", clWindow },
    { 1, "ZNSEM", clWindow },
    { 2, "ZNSEM", clAqua },
    { 2, "ZSIGNR", clYellow },
  };
  for (const auto& cell : cells) {
    CAPTURE(cell.Row);
    CAPTURE(cell.Column);
    CHECK(tab.Ground(cell.Row, cell.Column) == cell.Ground);
  }
  FulfilledOtherwiseList.clear();
}

TEST_CASE("exams tab: the user's filter, and marks that go with the study") {
  ExamsTabOpen tab;
  // Texts in the stored filter stand in double quotes, and the query must still treat them as
  // string values. ZSPLSEM is N, S and U in the three rows, so the first one alone remains.
  CurrentFilters[tbZKOUS].AktualniSQLFiltr =
      QStringList{ "ZSPLSEM = \"N\" and exists (select 1 from POVINN where POVINN.POVINN = ZPOVINN)" };
  OpenExamsQuery();
  CHECK(tab.Column("ZMARX") == "00001");
  // AktualniSQLFiltr selects the rows and AktualniTextFiltr is the wording for the user, which the
  // empty grid repeats.
  CurrentFilters[tbZKOUS] = { .AktualniSQLFiltr = { "ZPOVINN = \"nikde\"" }, .AktualniTextFiltr = "Předmět: nikde" };
  OpenExamsQuery();
  CHECK(tab->GZkous.Text() == "Nic neodpovídá filtru: Předmět: nikde");
  CurrentFilters[tbZKOUS] = {};
  // The three arguments name the year, the semester and the pair to stand on; without them this
  // check could not count on the third row being current.
  OpenExamsQuery("2026", "2", "00003");
  CHECK(tab->QZkous["ZPOVINN"].Text() == "MAT101");
  Press("Ctrl+Space");
  // The key is the subject padded to 10 characters, then 00003, then a 2 (which the row has in
  // both ZNSEM and ZSEM), then the study padded to 10. The padding is part of the comparison.
  CHECK(tab->LBzkousky.Items() == QStringList{ "MAT101    000032901       " });
  Press("Ctrl+Space");
  CHECK(tab->LBzkousky.Count() == 0);
  // Marked once more, so that moving to study 902 has something to clear.
  Press("Ctrl+Space");
  tab->Bnext.Click();
  CHECK(tab->QZkous.Empty());
  CHECK(tab->GZkous.Text() == "");  // this study has no examinations
  CHECK(tab->LBzkousky.Count() == 0);
}

TEST_CASE("exams tab: only the sign is typed into the list, by those who may write") {
  ExamsTabOpen tab;
  // Typing opens the cell of the current row, which is 00002, and Enter saves it. The same save
  // writes the user and the day into ZKDO and ZDT.
  Type("7");
  Press("Enter");
  CHECK(tab.House.Value("select ZSIGNR || ZKDO || to_char(ZDT, 'DD.MM.YYYY') from ZKOUS where ZMARX = '00002'") ==
        "7REFERENT21.12.2026");
  // The numbering of enrolments must survive the save of a single row.
  CHECK(tab.Column("PORADI_ZAPISU") == "1|2|");
  for (const char* leaving : { "F12", "Ctrl+Down" }) {  // what stands in the open cell is saved first
    CAPTURE(QString(leaving));
    // The first letter of the key's name serves as the sign, so F and then C is stored. As the
    // values differ, the second round cannot pass on what the first one left.
    Type(QString(leaving[0]));
    Press(leaving);
    CHECK(tab.House.Value("select ZSIGNR from ZKOUS where ZMARX = '00002'") == QString(leaving[0]));
  }
  // Takes back the Ctrl+Down of the loop, so that the 8 goes into 00002 again.
  Press("Ctrl+Up");
  Type("8");
  // Hits the first tab of the page control; the open cell has to be saved before the page changes.
  ClickAt(tab->SNotes, { 20, 10 });
  CHECK(tab->SNotes.ActivePage() == &tab->TSVyber);
  CHECK(tab.House.Value("select ZSIGNR from ZKOUS where ZMARX = '00002'") == "8");
  // Abort ends the action without adding or removing a row; the history test below has to set
  // ExamAppendAllowed before it may insert.
  CHECK_THROWS_AS(tab->QZkous.Insert(), Abort);
  CHECK_THROWS_AS(tab->QZkous.Delete(), Abort);
  CHECK_FALSE(tab->QZkous["ZBODY"].Editable());
  CurrentRights.URec[tbZKOUS] = 1;
  OpenExamsQuery();
  CHECK_FALSE(tab->QZkous["ZSIGNR"].Editable());
}

TEST_CASE("exams tab: changes in the locked period stay in the history") {
  ExamsTabOpen tab;
  ShownMessages said;
  // Sets the values on the given examination, posts them and returns what was shown, which is
  // empty when nothing went into the history. Take also empties the messages, so each call reports
  // its own change.
  const auto change = [&](const char* pair, const QVariantMap& values) {
    REQUIRE(tab->QZkous.Locate({ "ZMARX" }, { pair }));
    for (auto value = values.begin(); value != values.end(); ++value) tab->QZkous[value.key()].Set(value.value());
    tab->QZkous.Post();
    return said.Take();
  };
  CHECK(change("00001", { { "ZBODY", 5 } }) == "Zápis do historie: 2025/1 Oprava bodů: INF101 Původní body: 6");
  CHECK(change("00001", { { "ZSPLSEM", "S" } }) == "");
  CHECK(change("00001", { { "ZSPLSEM", "U" } }) == "Zápis do historie: 2025/1 Oprava uznání: INF101 Původně:neuznáno");
  CHECK(change("00002", { { "ZBODY", 5 } }) == "");  // not locked
  // ZSKR stays 2025 and ZSKR2 alone moves to 2026. That is enough to free the row: the change of
  // credits on the next line is no longer recorded.
  CHECK(change("00001", { { "ZSKR2", "2026" } }) == "");
  CHECK(change("00001", { { "ZBODY", 4 } }) == "");  // it was moved out of the locked period

  const QVariantMap values = { { "ZIDENT", 901 },       { "ZMARX", "00004" }, { "ZNSEM", "1" },
                               { "ZPOVINN", "MAT101" }, { "ZSKR", "2025" },   { "ZSKR2", "2025" },
                               { "ZSEM", "1" },         { "ZTYP", "ZK" },     { "ZROC", "1" } };
  // The flag is needed just for Insert, so it is dropped at once; filling in the values and Post
  // work without it.
  tab->ExamAppendAllowed = true;
  tab->QZkous.Insert();
  tab->ExamAppendAllowed = false;
  // Adds a second history entry to the one for the new examination, with this note in place of the
  // period.
  tab->PendingRecognitionNote = "dle rozhodnutí";
  for (auto value = values.begin(); value != values.end(); ++value) tab->QZkous[value.key()].Set(value.value());
  tab->QZkous.Post();
  CHECK(
      said.Take() ==
      "Zápis do historie: 2025/1 Nová zkouška: MAT101 zápočet/zkouška\nZápis do historie: dle rozhodnutí : MAT101 zápočet neopakovatelný, splněn za 3");
  // Four entries in the order they were made: credits, recognition, new examination and the note.
  // The changes that showed no message left no row either.
  CHECK(tab.House.Rows("select HTYP, HPODTYP, HROC, HINFO, HPOZN, HKDO from HIST where HIDENT = 901 order by HID") ==
        QStringList{ "E|B|1|2025/1|INF101 Původní body: 6|REFERENT", "E|U|1|2025/1|INF101 Původně:neuznáno|REFERENT",
                     "E|+|1|2025/1|MAT101 zápočet/zkouška|REFERENT",
                     "E|3|1|dle rozhodnutí|MAT101 zápočet neopakovatelný, splněn za 3|REFERENT" });

  // Calls the rule directly, without the grid. LockedPeriod is the year followed by the semester,
  // so 2025 and 1 fall just inside it. The entry quotes Before, here 4/1 20.01.2026. A positive
  // return means that an entry was made, -1 that there was nothing to record.
  ExamResultChange result{ .LockedPeriod = "20251",
                           .Study = "901",
                           .YearOfStudy = "1",
                           .Subject = "INF101 ",
                           .Types = "K",
                           .Part = "1",
                           .Year = "2025",
                           .Semester = "1",
                           .MovedYear = "2025",
                           .Before = { "4", "1", "20.01.2026" },
                           .Now = { "2", "2", "27.01.2026" } };
  CHECK(LogLockedExamResultChange(result) > 0);
  CHECK(said.Take() == "Zápis do historie: 2025/1 Oprava výsledku: INF101 zkouška výsl:4/1 20.01.2026");
  // With '-' as the former result the text stops there, without attempt or date.
  result.Before = { "-", "0", "" };
  CHECK(LogLockedExamResultChange(result) > 0);
  CHECK(said.Take().ends_with("výsl:-"));
  result.Semester = "2";  // the period ends with the winter
  CHECK(LogLockedExamResultChange(result) == -1);
  result.Semester = "1";
  result.MovedYear = "2026";  // the lock goes by the year to which it was moved
  CHECK(LogLockedExamResultChange(result) == -1);
  // Back inside the lock, so that the equality of Before and Now is the one thing left to give -1.
  result.MovedYear = "2025";
  result.Now = result.Before;
  CHECK(LogLockedExamResultChange(result) == -1);
}

TEST_CASE("exams tab: a locked enrolment in advance is shown and unlocked") {
  ExamsTabOpen tab(
      ";insert into WCONFIG (CMODUL, CNAME, CFAK, CVALUE) values ('predm_st2', 'zamek_zapisu', '90010', '1')"
      ";insert into PZAPIS (PZSIDENT, PZPOVINN, PZSKR, PZSEMZAC, PZZDROJ) values (901, 'INF101', '2025', '2', 'T')"
      ";insert into PZAPIS (PZSIDENT, PZPOVINN, PZSKR, PZSEMZAC, PZZDROJ) values (901, 'INF102', '2026', '2', 'T')");
  // The window was opened before this setting of WCONFIG was loaded, so the parameters are read
  // and the lock display is worked out anew.
  LoadFacultyParams();
  StudyFacultyParams = GetFacultyParams("90010");
  tab->ZkNastavZamekZapis();
  CHECK(tab->LZamekZapisKdy.Text() == "2026-2");
  ShownMessages said({ "Ano" });
  tab->bZamekZapis.Click();
  CHECK(said.Take() == "Odemknout předběžný zápis pro období 2026-2 ?");
  CHECK(tab->LZamekZapisKdy.Text() == "2025-2");
  CHECK_FALSE(tab->bZamekZapis.Visible());  // that one is over
}

TEST_CASE("exam rules: was the last attempt passed?") {
  // The latest result other than '-' decides: 4 followed by 2 gives S, 4 followed by '-' remains
  // N. The two ZK cases differ in their second value alone, and 1 there leaves the state empty
  // instead of N.
  const struct {
    ExamAttempts Exam;
    const char* State;
  } cases[] = {
    { { "K", "1", "4", "-", "" }, "N" },  // a forfeited attempt says nothing
    { { "K", "1", "4", "2", "" }, "S" }, { { "ZK", "2", "", "", "" }, "N" },
    { { "ZK", "1", "", "", "" }, "" },   { { "K", "", "F", "", "" }, "N" },
  };
  for (const auto& one : cases) CHECK(ExamResultState(one.Exam) == one.State);
}

TEST_CASE("exam rules: the overall result, further attempts, English names") {
  const OwnSettings settings;
  TestHouse house("delete from ZKOUS; delete from DIPL; update PARAMS set PABODY = 0");
  // Adds a recognised examination of study 1. The first arg fills %1 with the pair, which must be
  // a single digit to give five characters; the second fills %2 and %3 together.
  const auto stateExam = [&](int pair, const char* result, const char* attempts) {
    house.Run(QString("insert into ZKOUS (ZIDENT, ZMARX, ZNSEM, ZPOVINN, ZSKR, ZSEM, ZTYP, ZVYSL, ZPOKUS, ZSPLSEM,"
                      " ZSPLCELK) values (1, '0000%1', '1', 'INF101', '2026', '2', '1', '%2', '%3', 'S', 'S')")
                  .arg(pair)
                  .arg(result, attempts));
  };
  ShownMessages said({ "Ano" });
  // An empty faculty makes the computation ask, which the prepared "Ano" answers.
  StudyFaculty = "";
  const auto result = [] { return ComputeOverallStudyResult(1, "90010", "B"); };
  CHECK(result() == "X");
  CHECK(said.Take() == "Celkový výsledek nelze spočítat (nevyplněné SZ)");
  stateExam(1, "1", "1");
  stateExam(2, "2", "1");
  CHECK(result() == "1");  // one two is forgiven
  // With the results 1, 2 and 2 the overall result is empty; the single 2 before still gave 1.
  stateExam(3, "2", "1");
  CHECK(result() == "");
  StudyFaculty = "90010";  // does not ask
  house.Run("delete from ZKOUS where ZMARX <> '00001'");
  CHECK(result() == "");

  CheckEnglishNames(2);
  CHECK(said.Take() == "Student nemá žádné zkoušky");
  house.Run(
      "update ZKOUS set ZTYP = 'K'; update POVINN set PANAZEV = null where POVINN = 'INF101';"
      " insert into DIPL (DID, DIDENT, DTYP) values (901, 1, 'B')");
  // Gathers the list of the modal window and the ordinary messages into one text, so the check
  // does not depend on which of them carries the findings.
  QString shown;
  AtModal = [&](TForm& window) {
    shown = static_cast<TListBox&>(*window.FindComponent("LBChyby")).Items().join('\n');
    window.Close();
  };
  CheckEnglishNames(1);
  // The hook refers to the local variable shown, so it must not stay set after this test.
  AtModal = {};
  shown += QString::fromStdString(said.Take());
  CHECK(shown.contains(
      "Zkoušky, které nemají v předmětu vyplněný anglický název:\n2026 INF101 (Splněno)   Úvod do programování\n\nNevyplněný anglický název dipl. práce"));

  CHECK(GrantNewAttempt({ .Study = 1, .Year = "2026", .Semester = "2", .Pair = "00001", .Credit = true }));
  CHECK(said.Take() == "Skutečně nastavit nový pokus pro zápočet?");
  // A null adds nothing to ||, so a single 0 proves that just one of the two columns was filled;
  // both would give 00.
  CHECK(house.Value("select ZREPAZ || ZREPAK from ZKOUS where ZIDENT = 1") == "0");
}
