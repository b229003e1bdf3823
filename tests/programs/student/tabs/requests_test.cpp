/*
 * Drives the requests tab of the student window and its editor against a test database, and checks
 * the messages shown and the rows left behind. A test builds its rows as one SQL script and
 * registers a script per window name in Windows before the click that opens that window. The
 * script runs while the click is still under way, so the lines after the click see a closed window
 * and finished saves. A colleague's work is played by House.Run, which changes the database behind
 * the open dataset. Said.Take() hands over the messages gathered so far and empties them, so a
 * forgotten Take would spoil a later exact comparison.
 */
#include <QScopedValueRollback>

#include "all_or_nothing.h"
#include "common/feature_switches.h"
#include "domain/documents/output/external_generator.h"
#include "domain/reports/window_scripts.h"
#include "domain/requests/review_request_editor.h"
#include "domain/requests/review_request_rules.h"
#include "programs/student/record/study_edit.h"
#include "programs/student/running_window.h"
#include "records_service_in_use.h"
#include "shell/rights.h"
#include "shell/session_registration.h"
#include "window_hand.h"

namespace {

// Returns an insert with a leading semicolon, so that calls can be chained behind another script.
// The argument result goes to VYSLEDEKF, while VYSLEDEKR is fixed to 'X' and DATA to '2'; a test
// that needs another rector's result appends an update. The three texts are filled by one arg
// call, so a percent sign in one of them is not taken for a placeholder.
QString Request(int id, int study, const QString& type, const QString& state, const QString& result = "X") {
  return QString(
             ";insert into SPREZKUMY (ID, IDENT, TYP, STAV, VYSLEDEKF, VYSLEDEKR, OBDRZENO, DATA)"
             " values (%1, %2, '%3', '%4', '%5', 'X', date '2026-12-01', '2')")
      .arg(id)
      .arg(study)
      .arg(type, state, result);
}

// The study 901 is shown; the request 50 of the other one must stay as it is.
struct RequestsOfStudy {
  // The order of the fields matters: House fills the database before Main is constructed, and
  // members are destroyed in reverse, so the window goes before the house.
  TestHouse House;
  RunningWindow Main;
  WindowScripts Windows;
  // The old requests are deleted first, then number 50 of study 902 is inserted, and the caller's
  // rows come last, so they may update or refer to what precedes them. The answers are what the
  // window gets for its questions, by default "Ano".
  explicit RequestsOfStudy(const QString& rows, const QStringList& answers = { "Ano" })
      : House(kStudies + ";delete from SPREZKUMY" + Request(50, 902, "C", "1") + rows), Main(answers) {
    // The study is found before the tab is opened, so the tab is read for 901. REQUIRE stops the
    // test here, as nothing later would mean anything with another study shown.
    REQUIRE(Main->LocateRecord("901"));
    Main->NastavActivePage(Main->TSPrezkumy);
  }
  // The check runs in the destructor body, while House is still alive, and so covers every test
  // that uses this fixture. "1X" is STAV '1' joined to the default VYSLEDEKF 'X'.
  ~RequestsOfStudy() { CHECK(House.Value("select STAV || VYSLEDEKF from SPREZKUMY where ID = 50") == "1X"); }
};

// Folds three properties of a button into one text that a table can hold: a hidden one gives "", a
// visible but disabled one "off", a usable one its caption. Visibility is asked first, so a hidden
// button gives "" whether or not it is enabled.
QString Look(const TButton& button) { return !button.Visible() ? "" : button.Enabled() ? button.Caption() : "off"; }

}  // namespace

TEST_CASE("requests: the print and the further action follow the type, the state and the result") {
  // A decision sent for request 60; the placeholder is its STORNO. In the table 'N' turns the
  // print off, because a valid decision has already left, while 'A' leaves the print on as if
  // nothing had been sent.
  const QString dispatched =
      ";insert into DORUCOVANI (SIDENT, ID_SPREZKUMY, DATUMODESLANI, STORNO) values (901, 60, sysdate, '%1')";
  // Print and Action are compared with what Look returns. The first row has no request for the
  // study and the second an unknown type, and both expect the two buttons to be hidden, not merely
  // disabled.
  const struct {
    QString Rows, Print, Action;
  } cases[] = {
    { "", "", "" },
    { Request(60, 901, "??", "2", "V"), "", "" },
    { Request(60, 901, "C", "2", "V"), "Tisk rozhodnutí", "Nastavit přerušení studia" },
    { Request(60, 901, "C", "0", "V"), "off", "off" },
    { Request(60, 901, "C", "9", "V"), "off", "off" },
    { Request(60, 901, "C", "2", "N"), "Tisk rozhodnutí", "off" },
    { Request(60, 901, "C", "2", "V") + dispatched.arg("N"), "off", "Nastavit přerušení studia" },
    { Request(60, 901, "C", "2", "V") + dispatched.arg("A"), "Tisk rozhodnutí", "Nastavit přerušení studia" },
    // The faculty has granted the appeal against its refusal itself.
    { Request(60, 901, "C", "2", "V") + dispatched.arg("N") + ";update DORUCOVANI set KLADNEROZH = 'N'",
      "Tisk rozhodnutí", "Nastavit přerušení studia" },
    { Request(60, 901, "C", "2", "N") + dispatched.arg("N") + ";update DORUCOVANI set KLADNEROZH = 'N'", "off", "off" },
    { Request(60, 901, "E", "2", "V"), "off", "" },
    { Request(60, 901, "I", "2", "V"), "Tisk rozhodnutí", "off" },
    { Request(60, 901, "E1", "2", "M"), "Tisk rozhodnutí", "" },  // granted in part
    { Request(60, 901, "F", "3") + ";update SPREZKUMY set STAV = '8', VYSLEDEKR = 'N' where ID = 60", "Tisk rozhodnutí",
      "" },
    { Request(60, 901, "F", "3"), "off", "" },
    { Request(60, 901, "SP", "1"), "off", "Změnit stud. program" },
  };
  // Each case gets its own house and window, so no row or button state is carried over. CAPTURE
  // prints the SQL of the case that fails.
  for (const auto& one : cases) {
    CAPTURE(one.Rows);
    RequestsOfStudy tab(one.Rows);
    CHECK(Look(tab.Main->bSPTiskRozhodnuti) == one.Print);
    CHECK(Look(tab.Main->bDalsiAkce) == one.Action);
  }
}

TEST_CASE("requests: their buttons follow what a colleague has decided since the tab was read") {
  // Two requests are on the tab, so the one under test has to be located by its ID. The row in
  // XPOVINN belongs to request 60 and has no value in its column XPOVINN yet, which is how a
  // subject not taken over looks here.
  RequestsOfStudy tab(Request(60, 901, "I", "2", "V") + Request(61, 901, "C", "2", "V") +
                      ";insert into XPOVINN (ID, SIDENT, ID_ZADOSTI, PREVOD) values (1, 901, 60, 'A')");
  // The switch is set after the constructor has read the tab, so the dataset is refreshed to let
  // the buttons be worked out with it. The rollback restores the former list at the end of the
  // scope, also when a REQUIRE leaves the test early.
  const QScopedValueRollback switches(FeatureFlags, QStringList{ "18681-0=A" });
  tab.Main->QSP.Refresh();
  REQUIRE(tab.Main->QSP.Locate({ "ID" }, { "60" }));
  REQUIRE(tab.Main->bDalsiAkce.Enabled());
  // The dataset still holds the granted result and the button is still enabled, so the click must
  // look into the database again. It then finds 'N', refuses and takes over no subject.
  tab.House.Run("update SPREZKUMY set VYSLEDEKF = 'N' where ID = 60");
  tab.Main->bDalsiAkce.Click();
  CHECK(tab.Main.Said.Take() == "Příkaz nelze provést, záznam mezitím změnil jiný uživatel.");
  CHECK(tab.House.Value("select XPOVINN from XPOVINN") == "");
  tab.House.Run("delete from SPREZKUMY where ID = 60");
  // With the row gone there is nothing left to compare, so another message is expected than for a
  // changed row. The study must not be left in editing after either failure.
  CHECK(ErrorsShown([&] { tab.Main->bDalsiAkce.Click(); }) == "Žádost mezitím smazal jiný uživatel.");
  CHECK_FALSE(tab.Main->Editing());
}

TEST_CASE("requests: the subjects of the chosen one are taken over also when settled, granted in part or on appeal") {
  // The number fills the subject's ID, the request it belongs to and its name, because arg
  // replaces every occurrence of the placeholder. Course 60 thus hangs on request 60, and the
  // final query can tell by ID which one was taken over.
  const QString course = R"(;
    insert into XPOVINN (ID, SIDENT, ID_ZADOSTI, PREVOD, PNAZEV, PANAZEV, VTYP, PSTAT, PPROFAK, PVYJAZYK, BODY,
                         VROZSAHPR1, VROZSAHCV1, VYSL, SEM)
    values (%1, 901, %1, 'A', 'Sítě %1', 'Nets', 'K', '276', 'TH', 'ENG', 4, 2, 0, '1', '1'))";
  // The columns are the state, the faculty's result and the rector's. The last three rows are
  // refused by the faculty with 'N' and granted, at least in part, by the rector, and the subjects
  // must be taken over all the same.
  for (const auto& [state, faculty, rector] : { std::tuple("13", "V", "X"),
                                                { "1", "V", "X" },
                                                { "2", "M", "X" },
                                                { "13", "M", "X" },
                                                { "8", "N", "V" },
                                                { "8", "N", "M" },
                                                { "13", "N", "V" } }) {
    // The second request has a subject of its own that could be taken over too. If the action went
    // by the study and not by the chosen request, the message would count two subjects and the
    // query would return 60 and 61.
    RequestsOfStudy tab(Request(60, 901, "I", state, faculty) + course.arg(60) + Request(61, 901, "I", "13", "V") +
                        course.arg(61) +  // left out long ago
                        QString(";update SPREZKUMY set VYSLEDEKR = '%1' where ID = 60").arg(rector));
    const QScopedValueRollback switches(FeatureFlags, QStringList{ "18681-0=A" });
    tab.Main->QSP.Refresh();
    // The action opens a window with settings before it does its work; the script confirms it
    // unchanged. It has to be registered before the click.
    tab.Windows["FZkKam"] = [](Window settings) { settings.Click("BOk"); };
    REQUIRE(tab.Main->QSP.Locate({ "ID" }, { "60" }));
    REQUIRE(tab.Main->bDalsiAkce.Enabled());
    tab.Main->bDalsiAkce.Click();
    CHECK(tab.Main.Said.Take() == "Převeden 1 předmět.");
    CHECK(tab.House.Rows("select ID from XPOVINN where XPOVINN is not null") == QStringList("60"));
  }
}

TEST_CASE("requests: one that was settled with a wrong result, or waits for an opinion, can be put right") {
  for (const char* state : { "13", "6" }) {
    RequestsOfStudy tab(Request(60, 901, "I", state, "N"));
    // In both states deletion is disabled, yet the correction must still be possible. The future
    // day brings a question, the fixture answers it with "Ano", and the save goes through, as the
    // stored 'V' shows.
    tab.Windows["FESPrezkumy"] = [&](Window editor) {
      CHECK_FALSE(editor.Get<TButton>("btnSmazat").Enabled());
      editor.Click("bOprava");
      editor.TypeInto("EditVYSLEDEKF", "V");
      editor.TypeInto("EditDNABYTI", "28.12.2027");  // as typed in January without its year
      editor.Click("bOK");
      CHECK(tab.Main.Said.Take().ends_with("právní moci: zadali jste budoucí datum. Je to v pořádku ?"));
      CHECK(tab.House.Value("select VYSLEDEKF from SPREZKUMY where ID = 60") == "V");
      editor.Click("bZmiz");
    };
    tab.Main->bSPdetail.Click();
  }
}

TEST_CASE("requests: an answer that waits does not leave with the former day of the request, or what it asked for") {
  // Four letters, of which just 702 may change: 701 has been sent, 703 belongs to the request of
  // the other study, and 704 is of another type and carries no verdict. The blank behind the '2'
  // in DATA is there while the first case edits another field, and must not count as a change of
  // what was asked for.
  RequestsOfStudy tab(Request(60, 901, "C", "2", "V") + R"(;
    update SPREZKUMY set ODUVODNENI = 'chybí kredity', DATA = '2 ' where ID = 60;
    insert into DORUCOVANI (ID, SIDENT, TYPSOUBORU, ID_SPREZKUMY, KLADNEROZH, DATUMODESLANI) values (701, 901, 'SDELSZ', 60, 'A', sysdate);
    insert into DORUCOVANI (ID, SIDENT, TYPSOUBORU, ID_SPREZKUMY, KLADNEROZH) values (702, 901, 'ROZPOP', 60, 'A');
    insert into DORUCOVANI (ID, SIDENT, TYPSOUBORU, ID_SPREZKUMY, KLADNEROZH) values (703, 902, 'ROZPOP', 50, 'A');
    insert into DORUCOVANI (ID, SIDENT, TYPSOUBORU, ID_SPREZKUMY) values (704, 901, 'ROZS12', 60))");
  // The last column is the KLADNEROZH expected on letter 702. The reference number leaves the
  // letter valid with 'A'; the day, the wish and the reasons turn it to 'X'.
  const std::tuple<const char*, const char*, QString> cases[] = { { "EditCJFAK", "UZ/7", "A" },
                                                                  { "EditOBDRZENO", "2.12.2026", "X" },
                                                                  { "EditDATA", "3", "X" },
                                                                  { "MemoODUVODNENI", "chybí 5 kreditů", "X" } };
  for (const auto& [control, typed, verdict] : cases) {
    // An earlier round may have left 'X' on the letter, which would let the next case pass without
    // any work done. It therefore starts from 'A' every time.
    tab.House.Run("update DORUCOVANI set KLADNEROZH = 'A' where ID = 702");
    tab.Windows["FESPrezkumy"] = [&](Window editor) {
      editor.Click("bOprava");
      editor.TypeInto(control, typed);
      editor.Click("bOK");
      editor.Click("bZmiz");
    };
    tab.Main->bSPdetail.Click();
    // The rows come as 701, 702, 703 and 704; the last text is empty because 704 has no verdict.
    // Comparing the whole list also proves that no letter was added or removed.
    CHECK(tab.House.Rows("select KLADNEROZH from DORUCOVANI where ID > 700 order by ID") ==
          QStringList{ "A", verdict, "A", "" });
  }
}

TEST_CASE("requests: nobody who has graduated is transferred, and a refused edit leaves nothing to the next one") {
  // The transfer was granted on appeal: the faculty's result is 'N' and the rector's 'V'. The
  // action is therefore offered, and it is the state of the study that must stop it.
  RequestsOfStudy tab(Request(60, 901, "SP", "8", "N") + ";update SPREZKUMY set VYSLEDEKR = 'V' where ID = 60" +
                      ";update STUDIUM set SSTAV = 'A', SDSTAV = date '2026-12-15' where SIDENT = 901");
  tab.Main->bDalsiAkce.Click();
  CHECK(tab.Main.Said.Take() == "Převod nelze provést. Student absolvoval.");
  // The same request now asks for an interruption, and the refresh lets the tab see that. The
  // study is deleted only after the refresh, so the tab still believes in it when the button is
  // clicked.
  tab.House.Run("update SPREZKUMY set TYP = 'C' where ID = 60");
  tab.Main->QSP.Refresh();
  tab.House.Run("delete from STUDIUM where SIDENT = 901");
  tab.Main->bDalsiAkce.Click();
  CHECK(tab.Main.Said.Take() == "Studium mezitím smazal jiný uživatel.");
  // StudyEdit outlives the click. If the flag stayed set after the refused action, the next edit
  // of a study would start as an interruption that nobody asked for.
  CHECK_FALSE(StudyEdit.RequestEditInterruption);
}

TEST_CASE("requests: a new one is checked, saved and shown on the tab; a granted interruption opens the study's edit") {
  RequestsOfStudy tab({});
  tab.Windows["FESPrezkumy"] = [&](Window editor) {
    // The first save is tried with an empty form and must name the missing type. The window stays
    // open after a refusal, so the script goes on in the same form.
    editor.Click("bOK");
    CHECK(QString::fromStdString(tab.Main.Said.Take()).contains("Typ žádosti"));
    editor.TypeInto("EditTYP", "C");
    editor.TypeInto("EditVYSLEDEKF", "V");
    editor.TypeInto("EditDVYRIZENI", "1.12.2026");
    editor.Click("bOK");
    CHECK(tab.Main.Said.Take() == "Žádost nemůže být vyřízena dříve, než byla obdržena.");
    // No control is named here: the text goes to the one that has the focus. The next save passes
    // this check, so the refusal must have put the focus on the wrong date. The same is done for
    // the second date further down.
    Type("21.12.2026");
    editor.TypeInto("EditDNABYTI", "21.12.2025");
    editor.Click("bOK");
    CHECK(QString::fromStdString(tab.Main.Said.Take()).contains("právní moci dříve"));
    Type("21.12.2026");
    editor.Click("bOK");
    // Once the request is saved, the type can no longer be overwritten without starting a
    // correction.
    CHECK(editor.Get<TDBEdit>("EditTYP").ReadOnly());
    editor.Click("bZmiz");
  };
  tab.Main->BOknoZadosti.Click();
  CHECK(tab.Main.Said.Take() == "");
  // The script typed just the type, the result and the dates. The state '1', the academic year
  // 2026, the semester and the clerk's name were filled in by the save.
  CHECK(tab.House.Rows("select TYP, STAV, VYSLEDEKF, SKR, SEM, KDO from SPREZKUMY where IDENT = 901") ==
        QStringList{ "C|1|V|2026|1|REFERENT" });
  // The saved request has reached the tab without a refresh by the test, and as a granted
  // interruption it enables the action. That opens the edit of the study on the page with its
  // state; the edit is cancelled so that the window is not destroyed in the middle of it.
  REQUIRE(tab.Main->bDalsiAkce.Enabled());
  tab.Main->bDalsiAkce.Click();
  CHECK(tab.Main->Editing());
  CHECK(tab.Main->SNotes.ActivePage() == &tab.Main->TSStav);
  tab.Main->BStudCancel.Click();
}

TEST_CASE("requests: an appeal against the end of a study is one against the decision that ends it") {
  // The fourth placeholder has no quotes, because a whole SQL date expression is put there. The
  // four texts are passed to a single arg call, which fills them in one pass.
  const QString decision =
      ";insert into DORUCOVANI (ID, SIDENT, TYPSOUBORU, DATUMODESLANI, STORNO, PRAVNIMOC, DATUMPRAVNIMOCI)"
      " values (%1, %2, '%3', %4, 'N', 'A', date '2026-12-20')";
  const QString sent = "date '2026-12-01'";
  // Just 70 is a decision that the appeal can contest: 71 has a later dispatch day, in January
  // 2027, 72 is of another type and 73 belongs to another study. All four start in legal force
  // from 20 December.
  RequestsOfStudy tab(decision.arg("70", "901", "ROZUKS", sent) +
                      decision.arg("71", "901", "ROZUKS", "date '2027-01-05'") +
                      decision.arg("72", "901", "ROZUP", sent) + decision.arg("73", "902", "ROZUKS", sent));
  for (const char* type : { "F", "IP" }) {
    tab.Windows["FESPrezkumy"] = [&](Window editor) {
      // The first request is typed straight into the window, which opens ready for a new one. By
      // the second round the study has a request, and bNova switches to a new one so that the
      // former is not touched.
      if (type == QString("IP")) editor.Click("bNova");
      editor.TypeInto("EditTYP", type);
      editor.Click("bOK");
      editor.Click("bZmiz");
    };
    tab.Main->BOknoZadosti.Click();
  }
  // The appeal has found its decision by itself and taken that decision's legal force away. The
  // other type, saved in the same way, names no decision and changes none.
  CHECK(tab.House.Rows("select TYP, IDPUVDOC from SPREZKUMY where IDENT = 901 order by ID") ==
        QStringList{ "F|70", "IP|" });
  CHECK(tab.House.Rows("select ID from DORUCOVANI where PRAVNIMOC = 'A' and ID >= 70 order by ID") ==
        QStringList{ "71", "72", "73" });

  // The first text is a piece of SQL that continues "set STAV = ", the second the day typed in
  // December. The days differ, so a letter found by its day must have been written in this round.
  const std::pair<QString, QString> ends[] = { { "'8', VYSLEDEKF = 'N', VYSLEDEKR = 'N'", "21" },
                                               { "'10', VYSLEDEKF = 'N', VYSLEDEKR = 'X'", "22" },
                                               { "'9', VYSLEDEKF = 'X', VYSLEDEKR = 'X'", "23" } };
  for (const auto& [end, day] : ends) {
    tab.House.Run("update SPREZKUMY set STAV = " + end + " where IDPUVDOC = 70");
    tab.Windows["FESPrezkumy"] = [&](Window editor) {
      editor.Click("bOprava");
      editor.TypeInto("EditDNABYTI", day + ".12.2026");
      for (const char* button : { "bOK", "bZmiz" }) editor.Click(button);
    };
    REQUIRE(tab.Main->QSP.Locate({ "IDPUVDOC" }, { "70" }));
    tab.Main->bSPdetail.Click();
    // The day typed on the request has to arrive on the contested decision. The other three keep
    // the 20th, so the query returns 70 alone.
    CHECK(tab.House.Rows("select ID from DORUCOVANI where DATUMPRAVNIMOCI = date '2026-12-" + day + "'") ==
          QStringList("70"));
  }

  // The study has been ended on the day that is put right now.
  tab.House.Run("update STUDIUM set SSTAV = 'Z', SZSTAV = '1', SDSTAV = date '2026-12-23' where SIDENT = 901");
  // The rounds build on each other. The request comes in with the 23rd, the day the study ended:
  // moving it to the 22nd is told. Moving it from the 22nd to the 21st is not, since the former
  // day was no longer that of the study. Granting the appeal is told although the request then
  // bears the 21st.
  for (const auto& [field, value, told] : { std::tuple("EditDNABYTI", "22.12.2026", true),
                                            { "EditDNABYTI", "21.12.2026", false },
                                            { "EditVYSLEDEKF", "V", true } }) {
    if (value == QString("V")) tab.House.Run("update SPREZKUMY set STAV = '1' where IDPUVDOC = 70");  // came by post
    tab.Windows["FESPrezkumy"] = [&](Window editor) {
      editor.Click("bOprava");
      editor.TypeInto(field, value);
      for (const char* button : { "bOK", "bZmiz" }) editor.Click(button);
    };
    // Messages of earlier steps are thrown away, because the check below compares the whole text
    // and expects an empty one in the second round.
    tab.Main.Said.Take();
    tab.Main->bSPdetail.Click();
    CHECK(tab.Main.Said.Take() ==
          (told ? "Studium zůstává ukončené ke dni 23.12.2026. Opravte ho v údajích o studiu." : ""));
  }
  // The study runs again, so the remaining corrections are judged without an end that has already
  // been written into it.
  tab.House.Run("update STUDIUM set SSTAV = 'S', SZSTAV = null where SIDENT = 901");

  tab.House.Run("update SPREZKUMY set STAV = '8', VYSLEDEKF = 'N' where IDPUVDOC = 70");  // should have been granted
  // The columns are the field, the typed value, the PRAVNIMOC expected on decision 70, and whether
  // the request keeps its day. A refusal that stays a refusal keeps both; the other two
  // corrections take the legal force away and empty the day.
  const std::tuple<const char*, const char*, const char*, bool> corrections[] = {
    { "EditVYSLEDEKF", "N", "A", true },
    { "EditSTAV", "3", "N", false },  // nor could the faculty refuse it: it goes to the rectorate
    { "EditVYSLEDEKF", "V", "N", false },
  };
  for (const auto& [field, value, inForce, keepsDay] : corrections) {
    // The state and the legal force are put back for each case, but not DNABYTI. The case that
    // keeps the day therefore has to come first, while there is still a day to keep.
    tab.House.Run("update SPREZKUMY set STAV = '8' where IDPUVDOC = 70");
    tab.House.Run("update DORUCOVANI set PRAVNIMOC = 'A' where ID = 70");
    tab.Windows["FESPrezkumy"] = [&](Window editor) {
      editor.Click("bOprava");
      editor.TypeInto(field, value);
      for (const char* button : { "bOK", "bZmiz" }) editor.Click(button);
    };
    tab.Main->bSPdetail.Click();
    CHECK(tab.House.Value("select PRAVNIMOC from DORUCOVANI where ID = 70") == inForce);
    // Read it as two opposites: the day must be null exactly when keepsDay is false.
    CHECK(tab.House.Value("select DNABYTI from SPREZKUMY where IDPUVDOC = 70").isNull() != keepsDay);
  }
}

TEST_CASE("requests: saving a new web request receives it and tells the student once") {
  RequestsOfStudy tab(Request(60, 901, "C", "0") + ";update OSOBA set OMAIL = 'eva@skola.test' where OIDENT = 911");
  const QString mails = "select count(*) from JOB_MAIL";
  // The mails are counted from what the house already holds, so the check does not depend on its
  // contents.
  const int before = tab.House.Value(mails).toInt();
  tab.Windows["FESPrezkumy"] = [](Window editor) {
    // The request is saved twice in one window. The first save moves it from state '0' to received
    // and writes the mail; the second finds it received and must not write another.
    for (const char* button : { "bOprava", "bOK", "bOprava", "bOK", "bZmiz" }) editor.Click(button);
  };
  tab.Main->bSPdetail.Click();
  CHECK(tab.Main->QSP["CSTAV"].Text() == "přijato");
  CHECK(tab.House.Value(mails).toInt() == before + 1);
}

TEST_CASE("requests: their attachments are listed wherever the files lie, also when the academic year was corrected") {
  // Attachment 801 has its content in the row and bears another academic year than the rest, 802
  // has just the number of a storage, 803 has neither and 804 belongs to request 50. The list must
  // hold the first two.
  RequestsOfStudy tab(Request(60, 901, "C", "1") + R"(;
    insert into UPPRILOHA (UPPID, UPPREZKUM, UPSKR, UPPNAZEVS, UPPSOUBOR) values (801, 60, '2025', 'v databázi', 'text');
    insert into UPPRILOHA (UPPID, UPPREZKUM, UPSKR, UPPNAZEVS, UPULOZISTEID) values (802, 60, '2026', 'z webu', '7');
    insert into UPPRILOHA (UPPID, UPPREZKUM, UPSKR, UPPNAZEVS) values (803, 60, '2026', 'bez souboru');
    insert into UPPRILOHA (UPPID, UPPREZKUM, UPSKR, UPPNAZEVS, UPULOZISTEID) values (804, 50, '2026', 'cizí', '8'))");
  tab.Windows["FESPrezkumy"] = [](Window editor) {
    // The click on bPrilohy opens a second window from inside this script, so the script for that
    // window is registered too before the outer click.
    for (const char* button : { "bPrilohy", "bZmiz" }) editor.Click(button);
  };
  QStringList listed;
  tab.Windows["FUPPriloha"] = [&](Window attachments) {
    // The names are copied while the window is open; afterwards the test has just this list to
    // look at.
    listed = ListFieldValues(*attachments.Get<TDBGrid>("GPrilohy").Source()->Data(), "UPPNAZEVS");
    attachments.Click("bZmiz");
  };
  tab.Main->bSPdetail.Click();
  CHECK(listed.join(", ") == "v databázi, z webu");
}

TEST_CASE("requests: one is deleted with its steps, unless something rests on it") {
  // The step of request 50 is there to show that the deletion goes by the request, and the subject
  // already carries a value in XPOVINN, so it counts as taken over.
  RequestsOfStudy tab(Request(60, 901, "I", "2") + ";insert into SPREZPRUCHOD (IDSPREZ, KROK) values (60, 1)" +
                      ";insert into SPREZPRUCHOD (IDSPREZ, KROK) values (50, 1)" +
                      ";insert into XPOVINN (SIDENT, ID_ZADOSTI, XPOVINN) values (901, 60, 'X00000001')");
  const QScopedValueRollback switches(FeatureFlags, QStringList{ "18681-0=A" });
  tab.Windows["FESPrezkumy"] = [&](Window editor) {
    // Each attempt meets one obstacle, and the script then removes it and adds the next, so a
    // message can come from nothing else. The first attempt fails on the changed state; the second
    // gets past it without the window being reopened.
    tab.House.Run("update SPREZKUMY set STAV = '3' where ID = 60");  // a colleague goes on with it
    editor.Click("btnSmazat");
    CHECK(QString::fromStdString(tab.Main.Said.Take()).contains("Její stav mezitím změnil jiný uživatel"));
    editor.Click("btnSmazat");
    CHECK(QString::fromStdString(tab.Main.Said.Take()).contains("Ze žádosti byly již přeneseny předměty"));
    // Emptying the column sets the subject free again. The letter has a day of dispatch, which is
    // what makes it an obstacle; letter 73 below has none and stops nothing.
    tab.House.Run(
        "update XPOVINN set XPOVINN = null;"
        "insert into DORUCOVANI (ID, SIDENT, TYPSOUBORU, ID_SPREZKUMY, STORNO, DATUMODESLANI) values (70, 901, 'ROZUP', 60, 'N', sysdate)");
    editor.Click("btnSmazat");
    CHECK(QString::fromStdString(tab.Main.Said.Take()).contains("Rozhodnutí o ní už bylo odesláno"));
    // Decision 72 concerns the same student but names no request. It stays in the table during the
    // last attempt, which succeeds, so it must not be taken for an obstacle.
    tab.House.Run(
        "delete from DORUCOVANI where ID = 70;"
        "insert into DP_ROZHODNUTI (ID, SIDENT, ID_ZADOSTI) values (71, 901, 60);"
        "insert into DP_ROZHODNUTI (ID, SIDENT, ID_ZADOSTI) values (72, 901, null)");
    editor.Click("btnSmazat");
    CHECK(QString::fromStdString(tab.Main.Said.Take()).contains("rozhodnuto o doktorském stipendiu"));
    tab.House.Run(
        "delete from DP_ROZHODNUTI where ID = 71;"
        "insert into DORUCOVANI (ID, SIDENT, TYPSOUBORU, ID_SPREZKUMY, STORNO) values (73, 901, 'ROZUP', 60, 'N')");
    editor.Click("btnSmazat");
    editor.Click("bZmiz");
  };
  tab.Main->bSPdetail.Click();
  CHECK(tab.Main->QSP.Empty());
  // The steps of the deleted request went with it, the step of request 50 did not. The subject
  // that was no longer taken over is gone as well.
  CHECK(tab.House.Rows("select IDSPREZ from SPREZPRUCHOD") == QStringList{ "50" });
  CHECK(tab.House.Value("select count(*) from XPOVINN where ID_ZADOSTI = 60") == "0");
  CHECK(tab.House.Value("select KLADNEROZH from DORUCOVANI where ID = 73") == "X");  // its answer does not leave
}

TEST_CASE("requests: the result that the student was sent, or whose subjects he has, changes only after a question") {
  // Three things rest on the result at once: a letter sent, a subject taken over and a decision on
  // a scholarship. The answers follow the script: no to the first save, yes to the second, no to
  // the cancellation, and yes for leaving the edit.
  RequestsOfStudy tab(Request(60, 901, "I", "2", "V") +
                          ";insert into DORUCOVANI (SIDENT, TYPSOUBORU, ID_SPREZKUMY, STORNO, DATUMODESLANI)"
                          " values (901, 'ROZUP', 60, 'N', sysdate)"
                          ";insert into XPOVINN (SIDENT, ID_ZADOSTI, XPOVINN) values (901, 60, 'X00000001')"
                          ";insert into DP_ROZHODNUTI (ID, SIDENT, ID_ZADOSTI) values (60, 901, 60)",
                      { "Ne", "Ano", "Ne", "Ano" });
  const QScopedValueRollback switches(FeatureFlags, QStringList{ "18681-0=A" });
  // Reads the result from the database and not from the form, where the typed 'N' stands even
  // after the save was refused.
  const auto result = [&] { return tab.House.Value("select VYSLEDEKF from SPREZKUMY where ID = 60"); };
  tab.Windows["FESPrezkumy"] = [&](Window editor) {
    editor.Click("bOprava");
    editor.TypeInto("EditVYSLEDEKF", "N");
    editor.Click("bOK");
    const QString asked = QString::fromStdString(tab.Main.Said.Take());
    // One question has to name all three reasons, so that the clerk does not agree to one and
    // learn of the others later.
    for (const char* why : { "už bylo odesláno", "už byly přeneseny", "o doktorském stipendiu" })
      CHECK(asked.contains(why));
    CHECK(result() == "V");
    // The "Ne" has left the form in editing with the typed value, so a second click on bOK is
    // enough to save it.
    editor.Click("bOK");
    CHECK(result() == "N");
    tab.Main.Said.Take();
    editor.Click("bOprava");
    editor.TypeInto("EditSTAV", "9");
    editor.Click("bOK");
    CHECK(QString::fromStdString(tab.Main.Said.Take()).contains("Opravdu chcete žádost zrušit"));
    // The state typed is '9', but the answer was "Ne", so '2' must still be stored. The edit is
    // still open and is dropped with bNavrat before the window closes.
    CHECK(tab.House.Value("select STAV from SPREZKUMY where ID = 60") == "2");
    editor.Click("bNavrat");
    editor.Click("bZmiz");
  };
  tab.Main->bSPdetail.Click();
}

TEST_CASE("requests: the rectorate answers an appeal, and is asked only when it changes its own answer") {
  RequestsOfStudy tab(Request(60, 901, "C", "4", "N") +
                      ";insert into DORUCOVANI (SIDENT, TYPSOUBORU, ID_SPREZKUMY, STORNO, DATUMODESLANI)"
                      " values (901, 'ROZPOP', 60, 'N', sysdate)");
  // From here to the end of the scope the program runs as the rectorate, which is why the script
  // can type into EditVYSLEDEKR. The former faculty is put back for the tests that follow.
  const QScopedValueRollback rectorate(CurrentFaculty, InstallationCode);
  // The second round builds on the first. The first answer 'N' replaces the initial 'X' and brings
  // no warning although a letter has been sent; 'V' then changes an answer already given and does.
  for (const char* answer : { "N", "V" }) {
    tab.Windows["FESPrezkumy"] = [&](Window editor) {
      editor.Click("bOprava");
      editor.TypeInto("EditVYSLEDEKR", answer);
      for (const char* button : { "bOK", "bZmiz" }) editor.Click(button);
    };
    tab.Main->bSPdetail.Click();
    CHECK(tab.House.Value("select VYSLEDEKR from SPREZKUMY where ID = 60") == answer);
    CHECK((tab.Main.Said.Take().find("už bylo odesláno") != std::string::npos) == (answer == QString("V")));
  }
}

TEST_CASE("requests: the legal force of a refusal waits for the rectorate's answer, and follows its corrected day") {
  // The first placeholder is the letter's ID, the second its REKTORATNI. Letter 701 is the
  // faculty's own with 'N', letter 702 the rectorate's with 'A'; both start in force from 12
  // December.
  const QString letter =
      ";insert into DORUCOVANI (ID, SIDENT, TYPSOUBORU, ID_SPREZKUMY, KLADNEROZH, REKTORATNI, PRAVNIMOC, DATUMPRAVNIMOCI)"
      " values (%1, 901, 'ROZPOP', 60, 'N', '%2', 'A', date '2026-12-12')";
  // The second variant cuts the letter off from its request and its verdict and gives it a day of
  // dispatch. The same results are expected, so the letter must be found without the request's
  // number.
  for (
      const char* fromFile :
      { "",
        ";update DORUCOVANI set ID_SPREZKUMY = null, KLADNEROZH = null, KDY = sysdate, DATUMODESLANI = sysdate where ID = 701" }) {
    RequestsOfStudy tab(Request(60, 901, "C", "2", "N") + letter.arg("701", "N") + letter.arg("702", "A") + fromFile);
    // Passing the request on with state '3' takes the force from 701 and leaves its day. A
    // corrected day moves 701 from the 12th to the 14th. Letter 702 stays as it was in both.
    for (const auto& [field, value, letters] :
         { std::tuple("EditSTAV", "3", QStringList{ "N|12.12.", "A|12.12." }),
           { "EditDNABYTI", "14.12.2026", QStringList{ "A|14.12.", "A|12.12." } } }) {
      tab.Windows["FESPrezkumy"] = [&](Window editor) {
        editor.Click("bOprava");
        editor.TypeInto(field, value);
        for (const char* button : { "bOK", "bZmiz" }) editor.Click(button);
      };
      tab.Main->bSPdetail.Click();
      CHECK(tab.House.Rows("select PRAVNIMOC, to_char(DATUMPRAVNIMOCI, 'DD.MM.') from DORUCOVANI where ID > 700"
                           " order by ID") == letters);
      // Makes ready for the second correction: the rectorate has confirmed the refusal, the
      // faculty's letter is in force again and the request bears the same day as the letter. In
      // the last round it has no further use.
      tab.House.Run(
          "update DORUCOVANI set PRAVNIMOC = 'A' where ID = 701;"
          "update SPREZKUMY set STAV = '8', VYSLEDEKR = 'N', DNABYTI = date '2026-12-12' where ID = 60");
    }
  }
}

TEST_CASE("requests: who refuses again what the rectorate has returned hears that the former refusal still holds") {
  // A request that was returned has state '5'. The warning belongs to a new refusal that stays
  // with the faculty; a granted result or passing the request on with state '3' brings none.
  for (const auto& [answer, state, told] : { std::tuple("N", "2", true), { "V", "2", false }, { "N", "3", false } }) {
    RequestsOfStudy tab(Request(60, 901, "C", "5", "N") +
                        ";insert into DORUCOVANI (ID, SIDENT, TYPSOUBORU, ID_SPREZKUMY, KLADNEROZH, DATUMODESLANI)"
                        " values (701, 901, 'ROZPOP', 60, 'N', date '2026-11-10')");
    tab.Windows["FESPrezkumy"] = [&](Window editor) {
      editor.Click("bOprava");
      editor.TypeInto("EditVYSLEDEKF", answer);
      editor.TypeInto("EditSTAV", state);
      for (const char* button : { "bOK", "bZmiz" }) editor.Click(button);
    };
    tab.Main->bSPdetail.Click();
    CHECK((tab.Main.Said.Take().find("odeslané 10.11.2026, které rektorát vrátil, dál platí") != std::string::npos) ==
          told);
  }
}

TEST_CASE(
    "requests: an interruption or another programme that is in the study is refused later only after a question") {
  // The study is both interrupted and in the requested programme, so the three granted requests
  // have something resting on them, 62 by the rector's result. Each of the three takes two
  // answers, "Ne" for the save and "Ano" for leaving the edit; request 61 must use up none, or the
  // later pairs would shift.
  RequestsOfStudy tab(Request(60, 901, "C", "2", "V") + Request(61, 901, "C", "1") + Request(62, 901, "C", "8", "N") +
                          Request(63, 901, "SP", "2", "V") +
                          ";update STUDIUM set SNSTAV = 'P', SFID = 2 where SIDENT = 901"
                          ";update SPREZKUMY set VYSLEDEKR = 'V' where ID = 62",
                      { "Ne", "Ano", "Ne", "Ano", "Ne", "Ano" });
  for (const int request : { 60, 61, 62, 63 }) {  // nothing rests on the one that was not granted
    REQUIRE(tab.Main->QSP.Locate({ "ID" }, { QString::number(request) }));
    const bool granted = request != 61, onAppeal = request == 62;
    // Request 62 was granted on appeal, so it is changed as the rectorate. For the others the
    // rollback is given the present value and changes nothing, which lets one line serve both
    // cases.
    const QScopedValueRollback office(CurrentFaculty, onAppeal ? InstallationCode : CurrentFaculty);
    tab.Windows["FESPrezkumy"] = [&](Window editor) {
      editor.Click("bOprava");
      editor.TypeInto(onAppeal ? "EditVYSLEDEKR" : "EditVYSLEDEKF", "N");
      editor.Click("bOK");
      // A refused save leaves the form in editing, so bNavrat must drop the edit before bZmiz.
      // Request 61 is saved at once and has no edit to drop.
      if (granted) editor.Click("bNavrat");
      editor.Click("bZmiz");
    };
    tab.Main->bSPdetail.Click();
    const char* stays = request == 63 ? "už je do požadovaného programu převedený" : "Studium je přerušené";
    CHECK((tab.Main.Said.Take().find(stays) != std::string::npos) == granted);
  }
  // The pairs are the faculty's and the rector's result. Request 61 alone has changed, from 'X' to
  // 'N'; the other three kept what was granted.
  CHECK(tab.House.Rows("select VYSLEDEKF, VYSLEDEKR from SPREZKUMY where ID in (60, 61, 62, 63) order by ID") ==
        QStringList{ "V|X", "N|X", "N|V", "V|X" });
}

TEST_CASE("requests: whoever takes back a granted request hears what the study keeps of it") {
  // The columns are the type of the request, what is set on the study, and a part of the expected
  // reason. An empty third text means that no reason may be given.
  const std::tuple<const char*, const char*, const char*> cases[] = {
    { "PZ", "SSTAV = 'Z', SZSTAV = '3'", "Studium je ukončené" },
    { "PZ", "SSTAV = 'S'", "" },
    { "K", "SFST = '2'", "Forma studia už je změněná" },  // as he has asked
    { "K", "SFST = 'D'", "" },
    { "N", "SNSTAV = 'O'", "opakuje" },
    { "IP", "SISP = '1'", "individuální studijní plán" },
    { "IP", "SISP = '1', SDOISP = date '2026-06-30'", "" },
    { "C", "SSTAV = 'S'", "budoucí stav" },
    { "F", "SSTAV = 'Z'", "" },
  };
  for (const auto& [type, study, stays] : cases) {
    // No window is needed, since the rule is called directly. The result 'M' shows that a request
    // granted in part counts too. Every case has a future interruption from February 2027, yet
    // just the request for an interruption may mention it. For type "K" the form '2' equals the
    // DATA that Request writes, and 'D' does not.
    TestHouse house(kStudies + ";delete from SPREZKUMY" + Request(60, 901, type, "2", "M") +
                    ";insert into BUDSSTAV (BID, BSIDENT, BSTAV, BSTAVOD) values (1, 901, 'P', date '2027-02-01')"
                    ";update STUDIUM set " +
                    study + " where SIDENT = 901");
    const QString why = WhyReviewStands(60);
    CAPTURE(type);
    CHECK_MESSAGE((*stays ? why.contains(stays) : why.isEmpty()), why);
  }
}

TEST_CASE("requests: the rectorate hears that the faculty has cancelled the decision that an appeal contests") {
  // The second column lists the letters that the faculty has cancelled. An appeal of type "F"
  // names letter 701, so its fate decides. For type "C" both letters belong to the request, and
  // one that still holds is enough to ask nothing.
  const std::tuple<const char*, const char*, bool> cases[] = {
    { "F", "701", true },  // the appeal names it
    { "F", "701, 702", true }, { "F", "702", false },
    { "C", "701, 702", true }, { "C", "701", false },  // the faculty has answered anew
  };
  for (const auto& [type, cancelled, asked] : cases) {
    const bool ofEnd = *type == 'F';
    // The first placeholder is replaced by itself and so survives this call; the two calls of
    // decision.arg below fill it with the letter's number. The third has no quotes, so it can
    // become null or 60.
    const QString decision = QString(
                                 ";insert into DORUCOVANI (ID, SIDENT, TYPSOUBORU, ID_SPREZKUMY, DATUMODESLANI)"
                                 " values (%1, 901, '%2', %3, date '2026-11-20')")
                                 .arg("%1", ofEnd ? "ROZUKS" : "ROZPOP", ofEnd ? "null" : "60");
    RequestsOfStudy tab(Request(60, 901, type, "3", ofEnd ? "X" : "N") + decision.arg(701) + decision.arg(702) +
                            (ofEnd ? ";update SPREZKUMY set IDPUVDOC = 701 where ID = 60" : "") +
                            ";update DORUCOVANI set STAV = 'S' where ID in (" + cancelled + ")",
                        { "Ne", "Ano" });
    const QScopedValueRollback rectorate(CurrentFaculty, InstallationCode);
    tab.Windows["FESPrezkumy"] = [&](Window editor) {
      editor.Click("bOprava");
      editor.TypeInto("EditVYSLEDEKR", "N");
      editor.Click("bOK");
      if (asked) editor.Click("bNavrat");
      editor.Click("bZmiz");
    };
    tab.Main->bSPdetail.Click();
    const std::string said = tab.Main.Said.Take();
    CAPTURE(type);
    CAPTURE(cancelled);
    CHECK_MESSAGE((said.find("fakulta stornovala") != std::string::npos) == asked, said);
    // Where the question came, "Ne" was answered and the rector's result stays 'X'. Otherwise the
    // same click has saved 'N'.
    CHECK(tab.House.Value("select VYSLEDEKR from SPREZKUMY where ID = 60") == (asked ? "X" : "N"));
  }
}

TEST_CASE("requests: a result stands also when the office has written the answer to it itself") {
  // The letter names no request, so it can be tied to the refusal just by its study, its type, the
  // day it was written and the fact that it was sent.
  TestHouse house(kStudies + ";delete from SPREZKUMY; delete from DORUCOVANI" + Request(60, 901, "IP", "2", "N") + R"(;
    insert into DORUCOVANI (ID, SIDENT, TYPSOUBORU, KDY, DATUMODESLANI) values (701, 901, 'ROZPUP', sysdate, sysdate))");
  // This has to hold before the changes below mean anything: with the letter untouched the rule
  // must find it.
  CHECK(WhyReviewStands(60).endsWith("už byla odeslána."));
  // Each change breaks one condition: the letter is not sent, is of another type, belongs to
  // another study, was written too early, or is cancelled. Any one of them is enough for the
  // reason to vanish.
  for (const char* change :
       { "DATUMODESLANI = null", "TYPSOUBORU = 'ROZUP'", "SIDENT = 902", "KDY = date '2026-01-10'", "STORNO = 'A'" }) {
    CAPTURE(change);
    // Nothing commits it, so the change is meant to last for one pass. If one stayed, the later
    // passes would return an empty reason whatever their own change did.
    const DbTransaction undone;
    house.Run(QString("update DORUCOVANI set ") + change);
    CHECK(WhyReviewStands(60) == "");
  }
}

TEST_CASE("requests: a granted appeal against the end of a study is cancelled only after a question") {
  for (const char* result : { "V", "N" }) {
    const bool granted = *result == 'V';
    // The rector's result is set by an update, as Request leaves it at 'X'. With 'V' the end of
    // the study had been overturned, so a cancellation would bring it back and must be asked
    // about; with 'N' there is nothing to bring back and the state is saved at once.
    RequestsOfStudy tab(Request(60, 901, "F", "8") + ";update SPREZKUMY set VYSLEDEKR = '" + result + "' where ID = 60",
                        { "Ne", "Ano" });
    tab.Windows["FESPrezkumy"] = [&](Window editor) {
      editor.Click("bOprava");
      editor.TypeInto("EditSTAV", "9");
      editor.Click("bOK");
      if (granted) editor.Click("bNavrat");
      editor.Click("bZmiz");
    };
    tab.Main->bSPdetail.Click();
    CHECK(tab.House.Value("select STAV from SPREZKUMY where ID = 60") == (granted ? "8" : "9"));
    CHECK((tab.Main.Said.Take().find("znovu platit") != std::string::npos) == granted);
  }
}

TEST_CASE("requests: whoever deletes a granted request hears that the study stays interrupted") {
  // The sole answer is "Ne", so the request is not deleted. The warning and the question have to
  // come in one message, which is compared as a whole.
  RequestsOfStudy tab(Request(60, 901, "C", "2", "V") + ";update STUDIUM set SSTAV = 'P' where SIDENT = 901", { "Ne" });
  tab.Windows["FESPrezkumy"] = [](Window editor) {
    for (const char* button : { "btnSmazat", "bZmiz" }) editor.Click(button);
  };
  tab.Main->bSPdetail.Click();
  CHECK(tab.Main.Said.Take() == "Studium je přerušené a zůstane tak.\nOpravdu vymazat žádost ?");
}

TEST_CASE("requests: a state is not saved over the result that a colleague has given meanwhile") {
  RequestsOfStudy tab(Request(60, 901, "C", "1", "V"));
  tab.Windows["FESPrezkumy"] = [&](Window editor) {
    editor.Click("bOprava");
    editor.TypeInto("EditSTAV", "2");
    // The colleague changes another field than the one being typed. A save of STAV alone would not
    // overwrite his result, but would settle the request with a result the clerk has never seen.
    // The expected "1N" shows the old state and the colleague's result.
    tab.House.Run("update SPREZKUMY set VYSLEDEKF = 'N' where ID = 60");
    editor.Click("bOK");
    CHECK(QString::fromStdString(tab.Main.Said.Take()).contains("změnil jiný uživatel"));
    CHECK(tab.House.Value("select STAV || VYSLEDEKF from SPREZKUMY where ID = 60") == "1N");
    editor.Click("bNavrat");
    editor.Click("bZmiz");
  };
  tab.Main->bSPdetail.Click();
}

TEST_CASE("requests: one from the filing office stays while the records service keeps its document") {
  RequestsOfStudy tab(Request(60, 901, "C", "1") + ";update SPREZKUMY set SPSLPODID = 'P1', SPSLPODZDROJ = 'TmapEss'");
  RecordsServiceInUse service(tab.House);
  service.Receive("P1", {}, "sken");
  tab.Windows["FESPrezkumy"] = [&](Window editor) {
    // The fault lasts until it is set to None. While the service cannot take the document back,
    // the request must not be deleted, or the document would belong to nothing; the second attempt
    // finds the request still there and succeeds.
    service.Server.Fail(PartnerFault::ServerError);
    editor.Click("btnSmazat");
    CHECK(QString::fromStdString(tab.Main.Said.Take()).contains("Nepodařilo se vrátit záznam zpět do podatelny."));
    service.Server.Fail(PartnerFault::None);
    editor.Click("btnSmazat");
    CHECK(tab.Main.Said.Take() == "Opravdu vymazat žádost ?");
    editor.Click("bZmiz");
  };
  tab.Main->bSPdetail.Click();
  CHECK(tab.Main->QSP.Empty());
  // The last thing the service was asked for is the return of the document, so the request has not
  // merely vanished from the tab.
  CHECK(service.LastRequest().contains("DokumentVraceni"));
}

TEST_CASE("requests: only the corrected value of an element is written, and an answer that waits says the former one") {
  // The values and letters are made by a select over the requests, so 50 and 60 get one each, with
  // letters 750 and 760. Request 50 thus shows whether a correction touches more than the chosen
  // one.
  RequestsOfStudy tab(Request(60, 901, "C", "1") + ";insert into SPREZFORM_PRVKY values (7, 1, 'duvod')" +
                      ";insert into SPREZFORM_HODN (ZADOST, PRVEK, HODNOTA) select ID, 7, 'nemoc' from SPREZKUMY" +
                      ";insert into DORUCOVANI (ID, SIDENT, TYPSOUBORU, ID_SPREZKUMY, KLADNEROZH)"
                      " select 700 + ID, IDENT, 'ROZPOP', ID, 'A' from SPREZKUMY");
  // The first value equals the original one and so corrects nothing: the letter keeps 'A'. The
  // second differs and turns letter 760 to 'X'. The verdict is not put back between the rounds, so
  // the case without a change has to come first.
  for (const auto& [typed, verdict] : { std::pair("nemoc", "A"), { "úraz", "X" } }) {
    tab.House.Run("update SPREZFORM_HODN set HODNOTAUPR = null");
    tab.Windows["FPrvkyZadosti"] = [&](Window elements) {
      elements.Click("bOprava");
      elements.TypeInto("MemoHODNOTAUPR", typed);
      elements.Click("bOK");
      elements.Click("bZmiz");
    };
    tab.Main->bPrvek.Click();
    CHECK(tab.House.Rows("select KLADNEROZH from DORUCOVANI where ID > 700 order by ID") ==
          QStringList{ "A", verdict });
  }
  // The original HODNOTA is kept beside the correction, and request 50 has none. The text ends its
  // first part with a bar because the correction there is null.
  CHECK(tab.House.Rows("select ZADOST, HODNOTA, HODNOTAUPR from SPREZFORM_HODN where PRVEK = 7 order by ZADOST")
            .join(' ') == "50|nemoc| 60|nemoc|úraz");
}

TEST_CASE("requests: an applicant's appeal and its reasons are saved together, and the reasons only once") {
  // The reason of applicant 2 is there to be left alone; the last check of the test looks for it
  // again.
  TestHouse house(
      "delete from SPREZKUMY; delete from UPREZKDUVODY; insert into UPREZKDUVODY (UIDENT, DPRKOD) values (2, '1')");
  LoadCodeListMetadata("TUCHAZEC");
  ShownMessages said;
  WindowScripts windows;
  windows["FESPrezkumy"] = [&](Window editor) {
    editor.Get<TCheckBox>("chbDuvod1").SetChecked(true);
    // The colleague's appeal for the same applicant appears after the form was opened. The save
    // must not add a second one, so 77 stays the sole row; once it is deleted, the same form can
    // be saved.
    house.Run("insert into SPREZKUMY (ID, IDENT, UIDENT, STAV) values (77, -1, 1, '1')");  // a colleague is faster
    editor.Click("bOK");
    CHECK(house.Rows("select ID from SPREZKUMY") == QStringList{ "77" });
    house.Run("delete from SPREZKUMY");
    editor.Click("bOK");
    editor.Click("bOprava");  // two clerks write to the reasons
    // The colleague adds reason 2 while this form changes the note of reason 1. Both must survive,
    // so the save may write just the reasons that were changed here and not replace the whole set.
    house.Run("insert into UPREZKDUVODY (UIDENT, DPRKOD, DPRPOZN) values (1, '2', 'kolegy')");
    editor.Get<TEdit>("eDuvod1").SetText("body");
    editor.Click("bOK");
    CHECK(house.Rows("select DPRKOD, DPRPOZN from UPREZKDUVODY where UIDENT = 1 order by DPRKOD") ==
          QStringList{ "1|body", "2|kolegy" });
    editor.Click("bOprava");
    // Now both clerks change the same note, so the first save has to be refused. The message tells
    // the clerk of the other text, and the second save then stores his empty one.
    house.Run("update UPREZKDUVODY set DPRPOZN = 'jinak' where UIDENT = 1 and DPRKOD = '1'");
    editor.Get<TEdit>("eDuvod1").SetText("");
    said.Take();
    editor.Click("bOK");
    CHECK(QString::fromStdString(said.Take()).contains("mezitím změnil jiný uživatel"));
    editor.Click("bOK");
    CHECK(house.Rows("select DPRKOD, DPRPOZN from UPREZKDUVODY where UIDENT = 1 order by DPRKOD") ==
          QStringList{ "1|", "2|kolegy" });
    // The helper gets the row, a way to type and a way to save. Typing begins with a refresh, so
    // an attempt starts from what is stored, and it touches a reason as well, so the appeal and
    // its reasons are tested as one unit.
    CheckAllOrNothing(house, { .Row = *editor.Get<TDBEdit>("EditSTAV").Source()->Data(),
                               .Type =
                                   [&] {
                                     editor.Get<TDBEdit>("EditSTAV").Source()->Data()->Refresh();
                                     editor.Get<TButton>("bOprava").Click();
                                     editor.Get<TCheckBox>("chbDuvod2").SetChecked(true);
                                     editor.Get<TEdit>("eDuvod2").SetText("chřipka");
                                   },
                               .Save = [&] { editor.Get<TButton>("bOK").Click(); } });
    editor.Click("bZmiz");
  };
  // This call opens the window and runs the whole script above. An applicant's appeal has no
  // study, so it is stored with IDENT -1 and the type "-".
  CHECK(OpenUPrezkumy({ .Application = 1 }) == 1);
  CHECK(house.Rows("select IDENT, UIDENT, TYP, STAV from SPREZKUMY") == QStringList{ "-1|1|-|1" });
  // The note 'chřipka' has replaced the colleague's one, reason 1 has kept its empty note, and no
  // reason is there twice.
  CHECK(house.Rows("select UIDENT, DPRKOD, DPRPOZN from UPREZKDUVODY order by UIDENT, DPRKOD") ==
        QStringList{ "1|1|", "1|2|chřipka", "2|1|" });
}

TEST_CASE("requests: one from the filing office gets its date, number and file, and is handed over") {
  RequestsOfStudy tab({});
  RecordsServiceInUse service(tab.House);
  RegisterDbSession();
  tab.House.Run("update REFERENT set SPISOIDOS = '90000002'");
  service.Receive("P1", { { "dmFileDescr", "zadost.pdf" } }, SamplePdf({ "žádost" }),
                  { { "TypDokumentu", "SZPS" },
                    { "TypSubjektu", "Fyzicka" },
                    { "idStudia", "901" },
                    { "DatumCasVytvoreni", "2026-12-18T09:30:00" } });
  tab.Windows["FSPSLPodatelnaFiltrUS"] = [](Window picker) { picker.Click("btnOK"); };
  // Used by all three takeovers below: it picks the type by its text, saves and closes. Waiting
  // messages are processed first, so the form has finished opening before the focus is set.
  const auto type = [](Window editor) {
    ProcessMessages();
    editor.Get<TComboBox>("cbTyp").SetFocus();
    editor.Get<TComboBox>("cbTyp").SetText("přerušení studia");
    editor.Click("bOK");
    editor.Click("bZmiz");
  };
  tab.Windows["FESPrezkumy"] = type;
  tab.Main->MNezpracovanaPodatelna.OnClick(nullptr);
  // The list of documents stays open after the click that opened it, so the test finds it and owns
  // it from here on, and it is deleted at the end of the scope.
  const std::unique_ptr<TForm> inbox(FindForm("FormSPSLPodatelna"));
  // The list is read again before the takeover, since documents arrive after it was opened. The
  // messages are returned together, because the result is just a part of them.
  const auto take = [&] {
    Click(*inbox, "btnObnovit");
    Click(*inbox, "btnPrevzit");
    return tab.Main.Said.Take();
  };
  Click(*inbox, "btnPrevzit");
  CHECK(tab.Main.Said.Take() == "P1 - Převzetí záznamu ukončeno.");
  // The day of receipt is that of the document with its time cut off: 09:30 on 18 December becomes
  // midnight. The reference number is the one the service gave, and the file is stored with the
  // request.
  CHECK(tab.House
            .Rows("select TYP, OBDRZENO, CJFAK, SPSLPODID, nvl2(ZADOSTPDF, 'A', 'N') from SPREZKUMY where IDENT = 901")
            .join('/') == "C|2026-12-18 00:00:00|" + service.Document("P1")["CisloJednaci"] + "|P1|A");
  CHECK(service.Document("P1")["Drzeni"] == "Tevor");

  service.Receive("P2", {}, "sken", { { "TypDokumentu", "SZPS" }, { "idStudia", "901" } });
  tab.Windows["FESPrezkumy"] = [&](Window editor) {
    // While the editor is open, a colleague files the same document under study 902. The leading
    // semicolon is cut off because the insert starts the script here. The save must then notice
    // that P2 is taken and add no request after number 70.
    tab.House.Run(Request(70, 902, "C", "1").mid(1) +
                  ";update SPREZKUMY set SPSLPODID = 'P2', SPSLPODZDROJ = 'TmapEss' where ID = 70");
    type(editor);
  };
  CHECK(take().find("P2 - Dokument mezitím převzal jiný uživatel.") != std::string::npos);
  CHECK(tab.House.Rows("select ID from SPREZKUMY where SPSLPODID = 'P2' or ID > 70") == QStringList{ "70" });

  // Both requests that came from the filing office are removed, so P2 can be taken over again and
  // the last check finds just the new one.
  tab.House.Run("delete from SPREZKUMY where SPSLPODID is not null");
  service.Receive("P2", { { "dmFileDescr", "zadost.pdf" } }, SamplePdf({ "žádost" }),
                  { { "TypDokumentu", "SZPS" }, { "TypSubjektu", "Fyzicka" }, { "idStudia", "901" } });
  tab.Windows["FESPrezkumy"] = [&](Window editor) {
    type(editor);
    // The fault comes after the editor has saved and closed, so the request exists but its file
    // cannot be fetched.
    service.Server.Fail(PartnerFault::ServerError, 500);
  };
  CHECK(take().find("Nepodařilo se připojit přílohu") != std::string::npos);
  service.Server.Fail(PartnerFault::None, 0);
  // The second takeover of P2 must find the request made by the first and add just the file. The
  // editor's script would make another one, and the query below would then return 901 twice.
  CHECK(take() == "P2 - Doplněny přílohy. Převzetí záznamu ukončeno.");
  CHECK(tab.House.Rows("select IDENT from SPREZKUMY where ZADOSTPDF is not null").join(' ') == "901");
}
