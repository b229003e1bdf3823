/*
 * Fills in exam results through the grid window as a user does and checks what the window asks,
 * what it refuses and what reaches the database. A test seeds rows with SQL text, registers
 * handlers in tab.Windows under the names of the windows that will open, and clicks a menu item of
 * the exams window. The handlers have to be registered before that click, because they work the
 * grid while it is open. Click then returns the messages as one text, and Stored reads the rows
 * back. Answers to questions are handed to ExamsWindow beforehand.
 */
#include "programs/student/exams/exam_results_window.h"
#include "common/sql/statements.h"
#include "failing_statement.h"
#include "programs/student/exams/exams_window.h"

namespace {

// Wraps the form of an open results window for the length of one handler. The cast is unchecked,
// so it may only be built from the window registered as FHromZk2.
struct ResultsGrid {
  TFHromZk2& Form;
  explicit ResultsGrid(Window window) : Form(static_cast<TFHromZk2&>(window.Form)) {}
  // Puts text into one cell of the current row and leaves the row open, so several cells can be
  // filled before anything is checked as a whole. The result of FindColumn is dereferenced at
  // once, so the column has to exist in the grid.
  void Enter(const QString& column, const QString& text) {
    Form.GZk.SetCurrentColumn(*Form.GZk.FindColumn(column));
    Type(text);
    Form.GZk.StoreTypedText();
  }
  // Moves down, which makes the grid post the row. A refused row keeps the cursor and stays in
  // editing, so tests look at Row() or Editing() afterwards. On the last row there is nowhere to
  // go, yet the key still posts it.
  void Leave() {
    ErrorsShown([] { Press("Down"); });
  }
};

// Stored joins the columns of a row with "|" and the rows with a blank, and a null shows as
// nothing. An untouched enrolment therefore reads "-|0|N|N|||" for these seven columns.
const QString kOutcome = "ZVYSL, ZPOKUS, ZSPLSEM, ZSPLCELK, ZKVYSL1, ZKVYSL2, ZKUCIT2";

}  // namespace

TEST_CASE("grid of results: the typed result belongs to the last attempt, and the ones before it were failures") {
  ExamsWindow tab(Enrolled("A B") + "update STUDIUM set SZAMSKRSEM = '20261' where SIDENT = 2;");
  RoleReferent = "REFP";  // only an officer may write in a locked period
  // Runs when the examiner typed as "x" has to be picked from the list. It presses btnOk three
  // times: with a failing statement, with a text that fits several people, and with one that fits
  // a single person.
  tab.Windows["DlgVyberUcitele"] = [](Window choice) {
    choice.Get<TEdit>("edJmenoUcitele").SetText("a");
    {
      // Lives only to the end of the inner block, so the next click on btnOk reaches a working
      // database again.
      const FailingStatement failing(1);
      choice.Click("btnOk");  // tells the error, and not that nobody has such a name
    }
    choice.Click("btnOk");
    CHECK(choice.Form.ModalResult == mrNone);  // several, and nobody has seen them yet
    const QString name = Value("select PRIJMENI from UCIT where KOD = '00021'").toString();
    // The surname is typed in lower case, so the search must ignore case to find 00021, the code
    // expected in ZKUCIT2 below.
    choice.Get<TEdit>("edJmenoUcitele").SetText(name.toLower());
    choice.Click("btnOk");
  };
  tab.Windows["FHromZk2"] = [&](Window window) {
    ResultsGrid grid(window);
    grid.Form.qZk.First();
    grid.Enter("ZKVYSL", "2");
    // One result with two dates: the 2 goes to the attempt of 15.12., and the attempt of 1.12. is
    // filled in as a failure. That is why the row ends with ZKVYSL1 = 4, ZKVYSL2 = 2 and ZPOKUS =
    // 2.
    grid.Enter("ZKDATUM1", "1.12.2026");
    grid.Enter("ZKDATUM2", "15.12.2026");
    grid.Enter("ZKUCIT2", "x");
    // While a row is being edited the window cannot be closed by its button, so a test has to post
    // the row or give it up first.
    CHECK_FALSE(grid.Form.BZmiz.Enabled());
    grid.Leave();
    CHECK(grid.Form.qZk.Row() == 1);
    window.Click("BZmiz");
  };
  CHECK(tab.Click(tab->MZkVyplnovani)
            .find("end-of-file on communication channel\nZadání odpovídá více učitelů. Vyberte ze seznamu.\n"
                  "Zápis do historie: 2026/1 Oprava výsledku: A") != std::string::npos);
  CHECK(tab.Stored(kOutcome) == "2|2|S|S|4|2|00021 -|0|N|N|||");
  // The exams window behind the grid must show the new result too, without being opened again.
  CHECK(tab->QZkous.Locate({ "ZVYSL" }, { "2" }));
}

TEST_CASE("grid of results: a refused row stays as typed, and nothing of it is stored") {
  // Meanwhile is SQL run between typing and leaving the row, and Told is a part of the message
  // expected. The last case ends the study on 15.11.2026, so an exam on 1.12.2026 falls after its
  // end.
  const struct {
    const char *Result, *Date, *Meanwhile, *Told;
  } cases[] = {
    { "7", "1.12.2026", "", "výsledek zkoušky: Chybný výsledek" },
    { "1", "", "", "datum 1. pokusu o zkoušku: Chybí datum." },
    { "1", "1.12.2031", "", "datum 1. pokusu o zkoušku" },
    { "1", "1.12.2026", "update ZKOUS set ZKPOZN1 = 'kolega'", "mezitím změnil jiný uživatel" },
    { "1", "1.12.2026", "update STUDIUM set SSTAV = 'Z', SDSTAV = date '2026-11-15' where SIDENT = 2",
      "datum 1. pokusu o zkoušku" },
  };
  for (const auto& one : cases) {
    CAPTURE(one.Told);
    ExamsWindow tab(Enrolled("A B"));
    tab.Windows["FHromZk2"] = [&](Window window) {
      ResultsGrid grid(window);
      grid.Form.qZk.First();
      grid.Enter("ZKVYSL", one.Result);
      grid.Enter("ZKDATUM1", one.Date);
      // Has to come after the row was opened for editing: only then does the grid hold older
      // values than the database, which the fourth case needs to be refused.
      tab.House.Run(one.Meanwhile);
      grid.Leave();
      CHECK(grid.Form.qZk.Row() == 0);
      CHECK(grid.Form.qZk["ZKVYSL"].Text() == one.Result);
      // F12 gives up the edit. Without it the row would still be open and the window could not be
      // closed.
      Press("F12");
      window.Click("BZmiz");
    };
    const QString told = QString::fromStdString(tab.Click(tab->MZkVyplnovani));
    CHECK_MESSAGE(told.contains(one.Told), told);
    CHECK(tab.Stored("ZVYSL, ZKVYSL1") == "-| -|");
  }
}

TEST_CASE("grid of results: a day of the former year, as one types it in January, is asked about") {
  for (const bool meant : { false, true }) {
    ExamsWindow tab(Enrolled("A B"), { meant ? "Ano" : "Ne" });
    // With the clock in January 2027, 18.1.2026 is a likely slip for 18.1.2027. It lies before the
    // enrolment in 2026/1, and that is what the question is about.
    tab.House.SetNow("2027-01-20 10:00:00");
    tab.Windows["FHromZk2"] = [&](Window window) {
      ResultsGrid grid(window);
      grid.Form.qZk.First();
      grid.Enter("ZKVYSL", "1");
      grid.Enter("ZKDATUM1", "18.1.2026");
      grid.Leave();
      // "Ano" stores the row and ends the edit, while "Ne" leaves it open with the typed values,
      // so that only the date has to be entered again.
      CHECK(grid.Form.qZk.Editing() != meant);
      if (!meant) grid.Enter("ZKDATUM1", "18.1.2027");
      if (!meant) grid.Leave();
      window.Click("BZmiz");
    };
    const QString told = QString::fromStdString(tab.Click(tab->MZkVyplnovani));
    // Exactly one question: the corrected date of 2027 must pass without another.
    CHECK_MESSAGE(told.count("18.01.2026 je dřív, než byl předmět zapsán (2026/1 A)") == 1, told);
    CHECK(tab.Stored("ZVYSL, to_char(ZDATUM, 'DD.MM.YYYY')") == (meant ? "1|18.01.2026 -|" : "1|18.01.2027 -|"));
  }
}

TEST_CASE("grid of results: a day of September is asked about where the subject is still open in the former year") {
  for (const bool open : { false, true }) {
    // Adds an enrolment of A from 2025 whose ZSKR2 is either 2025 or 2024. Only with 2025 does it
    // still cover 24.9.2026, a day that belongs to the academic year 2025/2026, so only then is
    // there something to ask.
    ExamsWindow tab(Enrolled("A B") + QString(R"(;
                      insert into ZKOUS (ZIDENT, ZMARX, ZNSEM, ZPOVINN, ZSKR, ZSKR2, ZSEM, ZTYP, ZVYSL, ZSPLSEM)
                        select ZIDENT, '09', '1', ZPOVINN, '2025', '%1', '1', ZTYP, '-', 'N' from ZKOUS where ZPOVINN = 'A')")
                                          .arg(open ? 2025 : 2024),
                    { "Ne" });
    tab.House.SetNow("2026-10-05 10:00:00");
    tab.Windows["FHromZk2"] = [&](Window window) {
      ResultsGrid grid(window);
      // A now has two rows, so the row is chosen by its year and not by its position.
      grid.Form.qZk.Locate({ "ZSKR" }, { "2026" });
      grid.Enter("ZKVYSL", "1");
      grid.Enter("ZKDATUM1", "24.9.2026");
      grid.Leave();
      CHECK(grid.Form.qZk.Editing() == open);
      if (open) Press("F12");
      window.Click("BZmiz");
    };
    const QString told = QString::fromStdString(tab.Click(tab->MZkVyplnovani));
    CHECK_MESSAGE(told.contains("24.09.2026 je ještě z akad. roku 2025/2026") == open, told);
  }
}

TEST_CASE("grid of results: the result of the next term replaces a failure only after a question") {
  for (const bool meant : { false, true }) {
    // Both subjects start with a failed first attempt of 1.12. Typing 15.12. over that date could
    // mean a correction or a second attempt, and the window cannot tell which.
    ExamsWindow tab(Enrolled("A B", { { "ZKVYSL1", "4" }, { "ZPOKUS", "1" }, { "ZVT", "1" } }) +
                        "update ZKOUS set ZDATUM = date '2026-12-01', ZKDATUM1 = date '2026-12-01'",
                    { meant ? "Ano" : "Ne" });
    tab.Windows["FHromZk2"] = [&](Window window) {
      ResultsGrid grid(window);
      grid.Form.qZk.First();
      grid.Enter("ZKVYSL", "2");
      grid.Enter("ZKDATUM1", "15.12.2026");
      grid.Leave();
      CHECK(grid.Form.qZk.Editing() != meant);
      // After "Ne" the old date goes back to the first attempt and the new one into the second.
      // The failure is kept: "2|2|4|2" instead of "2|1|2|", where the 2 has taken its place.
      if (!meant) {
        grid.Enter("ZKDATUM1", "1.12.2026");
        grid.Enter("ZKDATUM2", "15.12.2026");
        grid.Leave();
      }
      window.Click("BZmiz");
    };
    const QString told = QString::fromStdString(tab.Click(tab->MZkVyplnovani));
    CHECK_MESSAGE(told.count("15.12.2026 by nahradilo neúspěšný pokus z 01.12.2026") == 1, told);
    CHECK(tab.Stored("ZVYSL, ZPOKUS, ZKVYSL1, ZKVYSL2") == (meant ? "2|1|2| -|1|4|" : "2|2|4|2 -|1|4|"));
  }
}

TEST_CASE("grid of results: a passed attempt is replaced, or failed by a further one, only after a question") {
  // A starts as passed with 2 and B as failed with 4, both on 1.12.2026. The single "Ne" serves
  // for all the questions of this test.
  ExamsWindow tab(Enrolled("A B", { { "ZPOKUS", "1" }, { "ZVT", "1" } }) + R"(
                    update ZKOUS
                       set ZDATUM = date '2026-12-01', ZKDATUM1 = date '2026-12-01', ZVYSL = decode(ZPOVINN, 'A', '2', '4'),
                           ZKVYSL1 = decode(ZPOVINN, 'A', '2', '4'), ZSPLSEM = decode(ZPOVINN, 'A', 'S', 'N'))",
                  { "Ne" });
  tab.Windows["FHromZk2"] = [](Window window) {
    ResultsGrid grid(window);
    // Three ways to harm the pass of A: a failure after it, a later day in its place, an earlier
    // day in its place. The fourth entry adds a second failure to B, where no pass is at stake, so
    // it is stored unasked.
    for (const auto& [row, date, day] : { std::tuple(0, "ZKDATUM2", "15.12.2026"),
                                          { 0, "ZKDATUM1", "15.12.2026" },
                                          { 0, "ZKDATUM1", "20.11.2026" },
                                          { 1, "ZKDATUM2", "15.12.2026" } }) {
      grid.Form.qZk.GoTo(row);
      grid.Enter("ZKVYSL", "4");
      grid.Enter(date, day);
      grid.Leave();
      CHECK(grid.Form.qZk.Editing() == (row == 0));
      // Brings back the stored values, so that the next variant starts again from the pass of
      // 1.12.
      if (row == 0) Press("F12");
    }
    grid.Form.qZk.GoTo(0);  // the failure before it comes in late
    // The pass moves to the second attempt with its day unchanged, and 20.11. becomes the first.
    // The 2 stays with the last attempt and the new first one gets 4. This is not asked about, as
    // the count of 3 below shows.
    grid.Enter("ZKDATUM2", "1.12.2026");
    grid.Enter("ZKDATUM1", "20.11.2026");
    grid.Leave();
    window.Click("BZmiz");
  };
  const QString told = QString::fromStdString(tab.Click(tab->MZkVyplnovani));
  CHECK_MESSAGE(told.count("pokus z 01.12.2026 byl úspěšný (2)") == 3, told);
  CHECK(tab.Stored("ZVYSL, ZPOKUS, ZKVYSL1, ZKVYSL2") == "2|2|4|2 4|2|4|4");
}

TEST_CASE("grid of results: a failure gets the result of a later attempt that is taken back only after a question") {
  for (const bool passed : { false, true }) {
    ExamsWindow tab(
        Enrolled("A B") +
            "update ZKOUS set ZVYSL = '2', ZPOKUS = '2', ZVT = '2', ZSPLSEM = 'S', ZKVYSL1 = '4', ZKDATUM1 = date '2026-12-01', ZKVYSL2 = '2',"
            " ZKDATUM2 = date '2026-12-15', ZDATUM = date '2026-12-15'",
        { passed ? "Ano" : "Ne" });
    tab.Windows["FHromZk2"] = [&](Window window) {
      ResultsGrid grid(window);
      // Takes the second attempt back by emptying its date. The field is cleared directly instead
      // of by typing, so the row has to be put into editing first.
      const auto takeBack = [&](int row) {
        grid.Form.qZk.GoTo(row);
        grid.Form.qZk.Edit();
        grid.Form.qZk["ZKDATUM2"].Clear();
      };
      // Without the second date the 2 would fall to the attempt of 1.12., which was a failure.
      // "Ano" accepts that and gives "2|1|2|"; after "Ne" the result is typed as 4 and the row
      // ends as "4|1|4|".
      takeBack(0);
      grid.Leave();
      CHECK(grid.Form.qZk.Editing() != passed);
      if (!passed) grid.Enter("ZKVYSL", "4");
      if (!passed) grid.Leave();
      takeBack(1);
      // Here the result is set back to 4 before the row is left, so nothing contradicts the stored
      // failure and no second question comes.
      grid.Enter("ZKVYSL", "4");
      grid.Leave();
      window.Click("BZmiz");
    };
    const QString told = QString::fromStdString(tab.Click(tab->MZkVyplnovani));
    CHECK_MESSAGE(told.count("Pokus z 01.12.2026 byl neúspěšný.") == 1, told);
    CHECK(tab.Stored("ZVYSL, ZPOKUS, ZKVYSL1, ZKVYSL2") == (passed ? "2|1|2| 4|1|4|" : "4|1|4| 4|1|4|"));
  }
}

TEST_CASE("grid of results: a result without its own day, typed over a failure of another sitting, is asked about") {
  // In one sitting the 2 corrects a 4 typed a moment ago and simply replaces it. After the window
  // was closed and opened again, the 4 counts as an earlier failure, and a 2 without a day of its
  // own is questioned.
  for (const int sittings : { 1, 2 }) {
    ExamsWindow tab(Enrolled("A"), { "Ne" });
    // Lives outside the handler because the handler runs once per opening. It makes sure that the
    // failure is typed in the first one only.
    bool failed = false;
    tab.Windows["FHromZk2"] = [&](Window window) {
      ResultsGrid grid(window);
      if (!std::exchange(failed, true)) {
        grid.Enter("ZKVYSL", "4");
        grid.Enter("ZKDATUM1", "15.12.2026");
        grid.Leave();
        if (sittings == 2) return window.Click("BZmiz");
      }
      grid.Enter("ZKVYSL", "2");
      grid.Leave();
      CHECK(grid.Form.qZk.Editing() == (sittings == 2));
      if (sittings == 2) grid.Enter("ZKDATUM2", "21.12.2026");
      // With one sitting the row is already stored here and this changes nothing. With two it
      // posts the row that now has its second date.
      grid.Leave();
      window.Click("BZmiz");
    };
    for (int sitting = 0; sitting < sittings; ++sitting) tab.Click(tab->MZkVyplnovani);
    CHECK(tab.Stored("ZVYSL, ZPOKUS, ZKVYSL1, ZKVYSL2") == (sittings == 2 ? "2|2|4|2" : "2|1|2|"));
  }
}

TEST_CASE("grid of results: a defence that is cleared at the wrong subject stays with the thesis by the right one") {
  // The list names the subjects passed at the start; instr in the SQL below picks the rows whose
  // code occurs in it. The defence is cleared at O in both cases, so only "O P" leaves another
  // subject that still carries it.
  for (const QString passed : { "O P", "O" }) {
    ExamsWindow tab(
        Subjects("O P", { { "VTYP", "D" } }) + Enrolled("O P", { { "ZTYP", "D" } }) +
        "update ZKOUS set ZVYSL = '1', ZKVYSL1 = '1', ZKDATUM1 = date '2026-12-01', ZDATUM = date '2026-12-01',"
        " ZVT = '1', ZPOKUS = '1', ZSPLSEM = 'S', ZSPLCELK = 'S' where instr('" +
        passed +
        "', ZPOVINN) > 0;"
        "delete from DIPL where DIDENT = 2;"
        "insert into DIPL (DIDENT, DTYP, DZAMEK, DOBHAJOBA, DDUSPECH)"
        " values (2, 'B', 'Z', 'O', date '2026-12-01')");
    tab.Windows["FHromZk2"] = [&](Window window) {
      ResultsGrid grid(window);
      REQUIRE(grid.Form.qZk.Locate({ "ZPOVINN" }, { "O" }));
      grid.Form.qZk.Edit();
      // Result and day go together: the aim is to take the whole attempt back, not to leave a
      // result without its date.
      for (const char* column : { "ZKVYSL", "ZKDATUM1" }) grid.Form.qZk[column].Clear();
      ErrorsShown([&] { grid.Form.qZk.Post(); });
      window.Click("BZmiz");
    };
    tab.Click(tab->MZkVyplnovani);
    // DIPL keeps the defence as long as P is passed, and loses it when O was the only one.
    CHECK(tab.House.Rows("select DOBHAJOBA from DIPL where DIDENT = 2") == QStringList{ passed == "O P" ? "O" : "" });
  }
}

TEST_CASE("grid of results: points are stored with the day of their attempt only") {
  ExamsWindow tab(Enrolled("A B"));
  SettingsForTests().PointsGradingInstallations = { "*" + InstallationCode + "*" };
  // The setting is shared by the tests of this process. The guard empties it even when a REQUIRE
  // or an exception ends the test early, so that later tests do not grade by points.
  const auto restore = qScopeGuard([] { SettingsForTests().PointsGradingInstallations = {}; });
  tab.Windows["FHromZk2"] = [&](Window window) {
    ResultsGrid grid(window);
    ProcessMessages();
    grid.Form.qZk.First();
    grid.Enter("ZKVYSLB1", "70");
    // Refused, because the points have no day yet. The row stays open, so adding the date is
    // enough to store it, and 70 points then become the grade 2.
    grid.Leave();
    CHECK(grid.Form.qZk.Row() == 0);
    CHECK(tab.Stored("ZVYSL, ZKVYSLB1") == "-| -|");
    grid.Enter("ZKDATUM1", "1.12.2026");
    grid.Leave();
    window.Click("BZmiz");
  };
  const std::string said = tab.Click(tab->MZkVyplnovani);
  CHECK_MESSAGE(said.find("datum 1. pokusu o zkoušku: Chybí datum.") != std::string::npos, said);
  CHECK(tab.Stored("ZVYSL, ZKVYSLB1") == "2|70 -|");
}

TEST_CASE("grid of results: a grade that was stored without the day of its attempt survives the edit of its examiner") {
  // The seeded row has a grade for the first attempt but no ZKDATUM1, so an edit of the examiner
  // alone already meets the check for a missing date.
  ExamsWindow tab(Passed("A", "20.01.2026", { { "ZKVYSL1", "1" } }));
  RoleReferent = "REFP";
  tab.Windows["FHromZk2"] = [&](Window window) {
    ResultsGrid grid(window);
    ProcessMessages();
    grid.Form.qZk.First();
    grid.Enter("ZKUCIT1", "00021");
    ErrorsShown([&] { Attempt([&] { grid.Form.qZk.Post(); }); });
    // Gives the row up if the post was refused, since an open row would keep the window from
    // closing.
    if (grid.Form.qZk.Editing()) Press("F12");
    window.Click("BZmiz");
  };
  const std::string said = tab.Click(tab->MZkVyplnovani);
  CHECK_MESSAGE(said.find("datum 1. pokusu o zkoušku: Chybí datum.") != std::string::npos, said);
  CHECK(tab.Stored("ZVYSL, ZKVYSL1, ZSPLSEM") == "1|1|S");
}

TEST_CASE("grid of results: a graduate's grade changes only after a question, and his average with it") {
  // The average is kept times a hundred: grades 1 and 3 give 200, and 1 and 1 give 100. It follows
  // the new grade only where it matched the old ones. A stored 150 does not match, so it is left
  // as it is.
  const struct {
    const char *Answer, *Average, *Left;  // the average: as it was
  } cases[] = { { "Ne", "200", "200 3" }, { "Ano", "200", "100 1" }, { "Ano", "150", "150 1" } };  // typed by hand
  for (const auto& one : cases) {
    CAPTURE(one.Average);
    ExamsWindow tab(
        Passed("A") +
            Passed("B", "20.01.2026", { { "ZVYSL", "3" }, { "ZKVYSL1", "3" }, { "ZKDATUM1", "20.01.2026" } }) +
            "update STUDIUM set SSTAV = 'A', SDSTAV = date '2026-12-01', SABSPRUM = " + one.Average +
            " where SIDENT = 2;",
        { one.Answer });
    RoleReferent = "REFP";  // only an officer may write in a locked period
    tab.Windows["FHromZk2"] = [&](Window window) {
      ResultsGrid grid(window);
      REQUIRE(grid.Form.qZk.Locate({ "ZPOVINN" }, { "B" }));
      grid.Enter("ZKVYSL", "1");
      ErrorsShown([&] { Attempt([&] { grid.Form.qZk.Post(); }); });
      if (grid.Form.qZk.Editing()) Press("F12");
      window.Click("BZmiz");
    };
    const std::string said = tab.Click(tab->MZkVyplnovani);
    CHECK_MESSAGE(said.find("z absolvovaného studia") != std::string::npos, said);
    // Joins average and grade into one value, so "200 3" shows that after "Ne" neither has
    // changed.
    CHECK(tab.House.Value("select SABSPRUM || ' ' || (select ZVYSL from ZKOUS where ZIDENT = 2 and ZPOVINN = 'B')"
                          " from STUDIUM where SIDENT = 2") == one.Left);
  }
}

TEST_CASE(
    "grid of results: who has not passed a subject after all no longer counts as ready for his state examination") {
  // Type is the ZTYP of the subject and Left the readiness flag SSMIPOSLSZ afterwards. Only a
  // failure in a subject of type K clears it; a better grade there, or a failure in type 1, leaves
  // it at A.
  const struct {
    const char *Type, *Result, *Left;
  } cases[] = { { "K", "4", "N" }, { "K", "1", "A" }, { "1", "4", "A" } };
  for (const auto& one : cases) {
    CAPTURE(one.Type);
    ExamsWindow tab(
        Passed("B", "20.01.2026",
               { { "ZTYP", one.Type }, { "ZVYSL", "3" }, { "ZKVYSL1", "3" }, { "ZKDATUM1", "20.01.2026" } }) +
        "update STUDIUM set SSMIPOSLSZ = 'A', SSPLNIL2 = 'S';");
    RoleReferent = "REFP";
    tab.Windows["FHromZk2"] = [&](Window window) {
      ResultsGrid grid(window);
      REQUIRE(grid.Form.qZk.Locate({ "ZPOVINN" }, { "B" }));
      grid.Enter("ZKVYSL", one.Result);
      ErrorsShown([&] { Attempt([&] { grid.Form.qZk.Post(); }); });
      window.Click("BZmiz");
    };
    const std::string said = tab.Click(tab->MZkVyplnovani);
    CHECK(tab.House.Value("select ZVYSL from ZKOUS where ZIDENT = 2 and ZPOVINN = 'B'") == one.Result);
    CHECK(tab.House.Value("select SSMIPOSLSZ from STUDIUM where SIDENT = 2") == one.Left);
    CHECK((said.find("Přepočítejte podmínky SZ. Znovu vyhodnoťte") != std::string::npos) == (*one.Left == 'N'));
  }
}

TEST_CASE("grid of results: who loses the credits of one semester has to be evaluated again") {
  // One subject spread over two semesters, 5 credits each, tied by the same ZMARX. The second half
  // is failed, so when the first is failed too, the message counts from 5 down to 0.
  const Cells half{ { "ZMARX", "00001" }, { "ZTYP", "KK" }, { "ZSPLCELK", "N" }, { "ZBODY", "5" } };
  Cells second = half;
  second.insert({ { "ZNSEM", "2" }, { "ZSEM", "2" } });
  for (const bool evaluated : { true, false }) {
    // SSPLNIL2 = 'S' stands for an evaluation already made. Without it there is nothing to repeat,
    // and the message must not appear.
    ExamsWindow tab(Passed("B", "20.01.2026", half) + Failed("B", second) +
                    "update ZKOUS set ZKVYSL1 = '3', ZVYSL = '3', ZKDATUM1 = ZDATUM where ZNSEM = '1';" +
                    (evaluated ? "update STUDIUM set SSPLNIL2 = 'S';" : ""));
    RoleReferent = "REFP";
    tab.Windows["FHromZk2"] = [&](Window window) {
      ResultsGrid grid(window);
      REQUIRE(grid.Form.qZk.Locate({ "ZPOVINN", "ZNSEM" }, { "B", "1" }));
      grid.Enter("ZKVYSL", "4");
      ErrorsShown([&] { Attempt([&] { grid.Form.qZk.Post(); }); });
      window.Click("BZmiz");
    };
    const std::string said = tab.Click(tab->MZkVyplnovani);
    CHECK(tab.House.Value("select ZSPLSEM from ZKOUS where ZIDENT = 2 and ZNSEM = '1'") == "N");
    CHECK_MESSAGE((said.find("kredity: měl 5, má 0. Znovu vyhodnoťte") != std::string::npos) == evaluated, said);
  }
}

TEST_CASE(
    "grid of results: whoever corrects a failure after the advance is asked to verify the state that rests on it") {
  // Since is the first day of the state and Day the day of the failure that is corrected. The
  // question comes for O and D when the failure is older than the state. A failure of 15.09. came
  // after the state of 10.09., so the state does not rest on it.
  const struct {
    const char *State, *Since, *Day;
    bool Asked;
  } cases[] = {
    { "O", "10.09.2026", "20.01.2026", true },
    { "D", "10.09.2026", "20.01.2026", true },
    { "S", "10.09.2026", "20.01.2026", false },
    { "D", "10.09.2026", "15.09.2026", false },  // which he has met since
  };
  for (const auto& one : cases) {
    CAPTURE(one.State);
    CAPTURE(one.Day);
    ExamsWindow tab(
        Passed("A") +
        Passed("B", one.Day,
               { { "ZVYSL", "4" },
                 { "ZSPLSEM", "N" },
                 { "ZSPLCELK", "N" },
                 { "ZKVYSL1", "4" },
                 { "ZKDATUM1", one.Day },
                 { "ZPOKUS", "1" },
                 { "ZVT", "1" } }) +
        QString("update STUDIUM set SSTAV = '%1', SDSTAV = '%2' where SIDENT = 2").arg(one.State, one.Since));
    RoleReferent = "REFP";
    tab.Windows["FHromZk2"] = [&](Window window) {
      ResultsGrid grid(window);
      REQUIRE(grid.Form.qZk.Locate({ "ZPOVINN" }, { "B" }));
      grid.Enter("ZKVYSL", "2");
      ErrorsShown([&] { grid.Form.qZk.Post(); });
      window.Click("BZmiz");
    };
    const std::string said = tab.Click(tab->MZkVyplnovani);
    CHECK_MESSAGE((said.find(": B. Ověřte, zda stav platí.") != std::string::npos) == one.Asked, said);
    CHECK(tab.House.Value("select ZSPLCELK from ZKOUS where ZPOVINN = 'B'") == "S");
  }
}

TEST_CASE("grid of results: whoever takes back a pass of a former year learns that the subject is not enrolled again") {
  // Each pair holds extra SQL and the subjects expected in the message. The last three each give a
  // reason to stay silent: a new enrolment in 2026, an enrolment carried over to 2026, and a
  // subject whose PLZEOPAKOVAT is T.
  const std::pair<QString, const char*> cases[] = {
    { "", "A (2025)" },
    { Enrolled("A"), "" },
    { "update ZKOUS set ZSKR2 = '2026' where ZPOVINN = 'A'", "" },  // carried over
    { "update POVINN set PLZEOPAKOVAT = 'T' where POVINN = 'A'", "" },
  };
  for (const auto& [rows, named] : cases) {
    CAPTURE(rows);
    const Cells own{ { "ZKVYSL1", "1" }, { "ZKDATUM1", "20.01.2026" }, { "ZPOKUS", "1" }, { "ZVT", "1" } };
    ExamsWindow tab(Passed("A", "20.01.2026", own) + Failed("B") + rows);  // B was to be seen before
    RoleReferent = "REFP";
    tab.Windows["FHromZk2"] = [&](Window window) {
      ResultsGrid grid(window);
      REQUIRE(grid.Form.qZk.Locate({ "ZPOVINN", "ZSKR" }, { "A", "2025" }));
      grid.Enter("ZKVYSL", "4");
      ErrorsShown([&] { grid.Form.qZk.Post(); });
      window.Click("BZmiz");
    };
    const QString said = QString::fromStdString(tab.Click(tab->MZkVyplnovani));
    // Cuts out what stands between the phrase and the next full stop. If the phrase is missing,
    // section yields an empty string, so the same comparison also proves that no message came.
    CHECK_MESSAGE(said.section("není znovu zapsán: ", 1).section(". ", 0, 0) == named, said);
    CHECK(tab.House.Value("select ZVYSL from ZKOUS where ZPOVINN = 'A' and ZSKR = '2025'") == "4");
  }
}

TEST_CASE("grid of results: whoever corrects a result learns which other records have taken it over") {
  const Cells own{ { "ZKVYSL1", "1" }, { "ZKDATUM1", "20.01.2026" }, { "ZPOKUS", "1" }, { "ZVT", "1" } };
  const Cells credit{ { "ZTYP", "*" },     { "ZVYSL", "Z" },  { "ZDATUM", "10.01.2026" },  { "ZZVYSL1", "Z" },
                      { "ZZAPVYSL", "Z" }, { "ZZAPVT", "1" }, { "ZZDATUM1", "10.01.2026" } };
  const auto with = [](Cells cells, const Cells& more) {
    cells.insert(more);
    return cells;
  };
  // A record of study 1 that took its result from study 2: ZPUVDATUM repeats the day of the
  // original exam. The result is either the grade itself or U, where only the pass was recognised.
  const auto recognised = [](const char* subject, const char* result) {
    return Passed(subject, "02.10.2026",
                  { { "ZIDENT", "1" }, { "ZSPLSEM", "U" }, { "ZPUVDATUM", "20.01.2026" }, { "ZVYSL", result } });
  };
  // Both studies get the same SOIDENT, which ties them to one person. A and B are taken over by
  // the other study, C and D by a 2026 enrolment of the same study, C through its credit and D
  // through its examination.
  const QString rows =
      "update STUDIUM set SOIDENT = (select SOIDENT from STUDIUM where SIDENT = 2) where SIDENT = 1;"
      "update POVINN set VTYP = '*' where POVINN = 'C';" +
      Passed("A B", "20.01.2026", own) + recognised("A", "1") + recognised("B", "U") +
      Failed("C", with(credit, { { "ZZAPSPLSEM", "S" }, { "ZMARX", "00001" } })) +
      Failed("C", with(credit, { { "ZZAPSPLSEM", "U" }, { "ZSKR", "2026" }, { "ZSKR0", "2025" } })) +
      Passed("D", "20.01.2026", with(own, { { "ZSPLSEM", "N" }, { "ZZKSPLSEM", "S" }, { "ZMARX", "00002" } })) +
      Passed("D", "20.01.2026",
             with(own, { { "ZSPLSEM", "N" }, { "ZZKSPLSEM", "U" }, { "ZSKR", "2026" }, { "ZSKR0", "2025" } }));
  // Turns the parts taken over in the 2026 enrolments into passes of their own. C also gets a new
  // date while D keeps its old one, so D still rests on the result of 2025.
  const QString passedSince =
      "update ZKOUS set ZSPLSEM = 'S', ZZAPSPLSEM = 'S', ZZKSPLSEM = 'S', ZDATUM = decode(ZPOVINN, 'C', date '2026-12-01',"
      " ZDATUM) where ZSKR0 = '2025'";
  // Named is the record the message must list, empty if none. For B the grade was not taken over,
  // so 1 to 2 concerns nobody, but 1 to 4 removes the pass itself.
  const struct {
    const char *Subject, *Column, *Text, *Named;
    bool PassedSince = false;  // what was left of it, in the new enrolment
  } cases[] = {
    { "A", "ZKVYSL", "2", "A (studium 1)" },
    { "A", "ZKDATUM1", "22.01.2026", "" },
    { "B", "ZKVYSL", "2", "" },  // recognised without its grade
    { "B", "ZKVYSL", "4", "B (studium 1)" },
    { "C", "ZZAPVYSL", "K", "C (2026)" },
    { "C", "ZKVYSL", "2", "" },  // a late examination leaves the credit as it was
    { "C", "ZZAPVYSL", "K", "C (2026)", true },
    { "D", "ZKVYSL", "2", "D (2026)" },
    { "D", "ZKVYSL", "2", "D (2026)", true },
    { "D", "ZKDATUM1", "22.01.2026", "D (2026)", true },
  };
  for (const auto& one : cases) {
    CAPTURE(one.Subject);
    CAPTURE(one.Text);
    CAPTURE(one.PassedSince);
    ExamsWindow tab(rows + (one.PassedSince ? passedSince : ""));
    RoleReferent = "REFP";  // only an officer may write in a locked period
    tab.Windows["FHromZk2"] = [&](Window window) {
      ResultsGrid grid(window);
      ProcessMessages();
      REQUIRE(grid.Form.qZk.Locate({ "ZPOVINN", "ZSKR" }, { one.Subject, "2025" }));
      grid.Enter(one.Column, one.Text);
      // C starts without any examination date, and a result without its day would be refused.
      if (*one.Subject == 'C' && QString(one.Column) == "ZKVYSL") grid.Enter("ZKDATUM1", "30.01.2026");
      ErrorsShown([&] { grid.Form.qZk.Post(); });
      window.Click("BZmiz");
    };
    const QString said = QString::fromStdString(tab.Click(tab->MZkVyplnovani));
    const QString named = said.section("zůstal beze změny: ", 1).section(". ", 0, 0);
    CHECK_MESSAGE(named == one.Named, said);
    // The correction itself must be stored in the 2025 row. The typed text may be a result, a
    // credit or a date, so it is looked for in all three columns.
    CHECK(tab.House.Value(QString("select count(*) from ZKOUS where ZIDENT = 2 and ZPOVINN = '%1' and ZSKR = '2025'"
                                  " and '%2' in (ZVYSL, ZZAPVYSL, to_char(ZDATUM, 'DD.MM.YYYY'))")
                              .arg(one.Subject, one.Text)) == "1");
  }
}

TEST_CASE("grid of results: one subject of the listed studies, with the date that F11 enters") {
  ExamsWindow tab(Enrolled("A B") + Enrolled("A", { { "ZIDENT", "1" } }) + Failed("A"));
  tab.Windows["FHromZk2"] = [&](Window window) {
    ResultsGrid grid(window);
    // Only A of 2026 is listed, once for each of the two studies. B and the failed A of 2025 stay
    // out.
    CHECK(grid.Form.qZk.Count() == 2);
    REQUIRE(grid.Form.qZk.Locate({ "ZIDENT" }, { "2" }));
    grid.Enter("ZKVYSL", "1");
    grid.Form.GZk.SetCurrentColumn(*grid.Form.GZk.FindColumn("ZKDATUM1"));
    Press("F11");
    grid.Form.qZk.Post();
    window.Click("BZmiz");
  };
  // Opens before the grid although it is registered after it, because handlers are found by window
  // name. The date set here is the one that F11 puts into the grid.
  tab.Windows["FHromStud"] = [](Window preparation) {
    ProcessMessages();
    Type("a");
    preparation.Get<TEdit>("EDefDatum").SetText("14.12.2026");
    preparation.Click("BJedeme");
    preparation.Click("BZmiz");
  };
  CHECK(tab.Click(tab->MHromZkous) == "");
  CHECK(tab.Stored("ZPOVINN, ZSKR, ZVYSL, to_char(ZDATUM, 'DD.MM.')") == "A|2025|-| A|2026|1|14.12. B|2026|-|");
  // The second argument selects study 1, whose row was listed as well but must stay without a
  // result.
  CHECK(tab.Stored("ZVYSL", 1) == "-");
}

TEST_CASE("grid of results: points become grades") {
  // Values at the edges of the scale: 50 still fails and 51 passes, 66 and 86 reach the next
  // number. 101 lies above the scale and gives an empty grade in both notations.
  const std::tuple<int, const char*, const char*> cases[] = { { 50, "4", "F" }, { 51, "3", "E" },  { 66, "2", "D" },
                                                              { 86, "1", "B" }, { 100, "1", "A" }, { 101, "", "" } };
  for (const auto& [points, number, letter] : cases) {
    CHECK(PointsToGrade(points, false) == number);
    CHECK(PointsToGrade(points, true) == letter);
  }
}

TEST_CASE("grid of results: examiners typed down a column stay in it where a subject has no examination") {
  ExamsWindow tab(Enrolled("A C", { { "ZTYP", "X" }, { "ZZUCIT1", "00021" } }) + Enrolled("B", { { "ZTYP", "Z" } }));
  RoleReferent = "REFP";  // only an officer may write in a locked period
  tab.Windows["FHromZk2"] = [](Window window) {
    ResultsGrid grid(window);
    ProcessMessages();
    grid.Form.qZk.Locate({ "ZPOVINN" }, { "A" });
    grid.Form.GZk.SetCurrentColumn(*grid.Form.GZk.FindColumn("ZKUCIT1"));
    // The rows come as A, B, C. B has type Z and no examination, so the text typed there is
    // dropped, but the cursor must stay in ZKUCIT1 for C to receive its examiner.
    for (int subject = 0; subject < 3; ++subject) {
      Type("00022");
      grid.Leave();
    }
    if (grid.Form.qZk.Editing()) grid.Form.qZk.Post();
    window.Click("BZmiz");
  };
  CHECK(tab.Click(tab->MZkVyplnovani) == "");
  CHECK(tab.Stored("ZPOVINN, ZZUCIT1, ZKUCIT1") == "A|00021|00022 B|| C|00021|00022");
}

TEST_CASE("grid of results: whoever comes down the credits to an examination types its result first, and back up") {
  ExamsWindow tab(Enrolled("A", { { "ZTYP", "Z" } }) + Enrolled("B", { { "ZTYP", "K" } }));
  RoleReferent = "REFP";  // only an officer may write in a locked period
  tab.Windows["FHromZk2"] = [](Window window) {
    ResultsGrid grid(window);
    ProcessMessages();
    // Sets the column only before the arrow key. The grid itself has to move to the result column
    // that suits the new row, or the result, date and examiner typed next would land in the wrong
    // cells.
    const auto enter = [&](const QString& from, const QString& towards, const QString& result) {
      grid.Form.GZk.SetCurrentColumn(*grid.Form.GZk.FindColumn(from));
      Press(towards);
      Type(result);
      Press("Tab");
      Type("1.12.2026");
      Press("Tab");
      Type("00021");
      Press("Return");
    };
    grid.Form.qZk.Locate({ "ZPOVINN" }, { "A" });
    enter("ZZAPVYSL", "Down", "2");
    // Starts on B, where the first call ended, and goes up to A. There the cursor must change from
    // the examination to the credit, and the small z is stored as Z.
    enter("ZKVYSL", "Up", "z");
    window.Click("BZmiz");
  };
  tab.Click(tab->MZkVyplnovani);
  CHECK(tab.Stored("ZPOVINN, ZVYSL, ZZUCIT1, ZKUCIT1") == "A|Z|00021| B|2||00021");
}
