/*
 * Drives commands of the student window that open windows of their own: the average to a day, the
 * control agent and the reservations. Each test fills a test database, scripts the window that the
 * command will open, clicks the command and reads the tables afterwards. Changes by a colleague
 * are imitated by SQL run while the window, or one of its questions, is open. The handlers must be
 * set before the click, because the scripted work happens inside it.
 */
#include "domain/checks/plan_rows.h"
#include "domain/reports/window_scripts.h"
#include "own_settings.h"
#include "programs/student/dialogs/control_agent_dialog.h"
#include "programs/student/running_window.h"

TEST_CASE("the average to a day is stored for one study, and for all listed ones") {
  TestHouse house(kStudies + ";" +
                  Passed("INF101", "20.01.2026", { { "ZIDENT", "902" }, { "ZVYSL", "2" }, { "ZPOKUS", "1" } }) +
                  Passed("INF102", "20.06.2026", { { "ZIDENT", "902" }, { "ZPOKUS", "1" } }));
  RunningWindow window;
  REQUIRE(window->LocateRecord("902"));
  // Answers the date question that the command opens and returns what both studies then hold, 901
  // before 902.
  const auto stored = [&](auto& command, const QString& day) {
    AtModal = [&](TForm&) {
      ProcessMessages();
      Type(day);
      Press("Enter");
    };
    command.Click();
    AtModal = {};
    return house.Rows("select SPRUMFSV, to_char(SDPRUMFSV, 'DD.MM.') from STUDIUM order by SIDENT").join(' ');
  };
  // By 1 March only the January exam with mark 2 counts, stored as 200; the June one brings the
  // average to 150. The first command leaves study 901 alone, while the one for all listed studies
  // gives it 0, as it has passed nothing.
  CHECK(stored(window->bbPrumKeDni, "1.3.2026") == "| 200|01.03.");
  CHECK(stored(window->MStudPrumKeDni, "1.9.2026") == "0|01.09. 150|01.09.");
  house.Run("update STUDIUM set SPRUMFSV = 120 where SIDENT = 902");  // the clerk has put it right
  window.Said.Take();
  stored(window->MStudPrumKeDni, "1.9.2026");
  CHECK(window.Said.Take().find("(ID studia 902): průměr byl 120, nově je 150") != std::string::npos);
  // Going through all listed studies must not leave the window on a different one.
  CHECK(window->CurrentKey() == "902");
}

TEST_CASE("control agent: findings are marked, disputed and checked again") {
  const OwnSettings own;
  SettingsForTests().ControlAgentFaculties = { "*90010*" };
  TestHouse house(kStudies + R"(;
    update KOA_DEFINICE set SQLDOTAZ = 'select SIDENT from STUD where SKRUH is null or SKRUH = "0"' where ID = 1;
    update STUDIUM set SKOAN = 'N7';
    insert into KOA_SPUSTENI (ID, DID, STAV) values (5, 1, 'P');
    insert into KOA_ZAZNAMY (ID, SPID, STAV, IDENTIFIKATOR, REKLAMACE) values (1, 5, 'P', 901, 'N');
    insert into KOA_ZAZNAMY (ID, SPID, STAV, IDENTIFIKATOR, REKLAMACE) values (2, 5, 'P', 902, 'N'))");
  RunningWindow window({ "Ano" });
  REQUIRE(window->LocateRecord("902"));
  CurrentRights.akStudUloz = true;
  WindowScripts windows;
  // Opens the agent by the given button, does the work and closes it. The result has one group for
  // each study, 901 first: the mark on the study, the state of the finding and the note of the
  // dispute.
  const auto in = [&](TControl& button, const std::function<void(Window)>& work) {
    windows["FKontrolniAgent"] = [&](Window agent) {
      work(agent);
      agent.Click("BZmiz");
    };
    button.Click();
    return house
        .Rows("select SKOAN, STAV, POZNAMKA from STUDIUM join KOA_ZAZNAMY on IDENTIFIKATOR = SIDENT order by SIDENT")
        .join(' ');
  };
  // The note loses its trailing space when stored. SKRUH is still null, so the new check finds the
  // study again and the finding keeps its state P.
  CHECK(in(window->bChybyKoa, [](Window agent) {
          agent.Get<TMemo>("mReklamace").SetText("d'Arc ");
          agent.Click("bReklamace");
          agent.Click("bPrepocitat");
          CHECK(agent.Get<TLabel>("LInfo").Text().contains("NEBYL(Y)"));
        }) == "N7|P| N7|P|d'Arc");
  CHECK(in(window->bKOA, [](Window agent) {
          Dataset& check = *agent.Get<DataGrid>("dbKoa").Data();
          // The two numbers are joined as text: 1 disputed and 2 remaining give "12". Marking then
          // replaces both N7 marks, with R1 for the disputed study and N1 for the other.
          CHECK(check["REKLAMOVANO"].Text() + check["ZBYVA"].Text() == "12");
          agent.Click("bOznacit");
        }) == "N1|P| R1|P|d'Arc");
  // Study 902 no longer meets the query, so its finding turns to V and its mark is cleared, while
  // the note stays.
  house.Run("update STUDIUM set SKRUH = '1' where SIDENT = 902");  // the other study is still found
  CHECK(in(window->bChybyKoa, [](Window agent) { agent.Click("bPrepocitat"); }) == "N1|P| |V|d'Arc");
  CHECK(window->bKOA.Hint == "Kontrolní agent: 1 chyb");
}

TEST_CASE(
    "reservations: who is signed off a date, or whose date is moved or deleted, gets an e-mail unless it is over") {
  // The last insert signs both studies on to all three dates, which makes six rows. The first date
  // is to come, the second belongs to another faculty, and the third is over.
  TestHouse house(kStudies + R"(;
    update OSOBA set OMAIL = OIDENT || '@skola.test' where OIDENT in (911, 912);
    insert into AKCE_TERMIN (ID, FAK, PROGRAM, NAZEV, DATUM) values (1, '90010', 'S', 'Průkazy', date '2027-02-01');
    insert into AKCE_TERMIN (ID, FAK, PROGRAM, NAZEV, DATUM) values (2, '90020', 'S', 'Cizí', date '2027-03-01');
    insert into AKCE_TERMIN (ID, FAK, PROGRAM, NAZEV, DATUM) values (3, '90010', 'S', 'Loni', date '2026-02-01');
    insert into AKCE_STUD (TEID, STUDENT) select ID, SIDENT from AKCE_TERMIN, STUDIUM)");
  RunningWindow window({ "Ano" });
  CurrentRights.URec[tbAKCE_TERMIN] = 15;
  WindowScripts windows;
  const QString signedOn = "select TEID || STUDENT from AKCE_STUD order by 1";
  windows["FRezervace"] = [&](Window dates) {
    dates.Click("bOprava");
    dates.Get<TDBEdit>("EditDATUM").SetFocus();
    Press("Ctrl+A");
    Type("2.2.2027 8:00");
    dates.Click("bOK");
    dates.Click("bOdhlasit");
    CHECK(house.Rows(signedOn).join(' ') == "1901 2901 2902 3901 3902");
    // The former handler is copied before it is replaced, so other questions are still answered as
    // usual. While the question about deleting is open, study 902 moves from date 2 to date 1, so
    // it has to be signed off and told as well. The warning about a past date is cancelled.
    AtMessage = [&, answer = AtMessage](TForm& question, const QString& text) {
      if (text.startsWith("Zrušit")) house.Run("update AKCE_STUD set TEID = 1 where TEID = 2 and STUDENT = 902");
      if (text.contains("05.01.2026 už dávno uplynulo")) return Window(question).Click("bCancel");
      answer(question, text);
    };
    dates.Click("bSmazat");
    CHECK(house.Rows(signedOn).join(' ') == "2901 3901 3902");
    dates.Click("bSmazat");  // last year's, of which nobody is told
    dates.Click("bNovy");
    Type("Nový");
    Press("Tab");
    // Without a year the day is taken as 05.01.2026. The warning is cancelled, so nothing is
    // stored, and the same entry is then corrected to 2027.
    Type("5.1. 9:30");  // of last year
    dates.Click("bOK");
    CHECK(house.Value("select count(*) from AKCE_TERMIN where NAZEV = 'Nový'") == "0");
    dates.Get<TDBEdit>("EditDATUM").SetFocus();
    Press("Ctrl+A");
    Type("5.1.2027 9:30");
    dates.Click("bOK");
    dates.Click("BZmiz");
  };
  window->MRezSystem.Click();
  CHECK(house.Rows(signedOn).join(' ') == "2901");
  CHECK(house.Rows("select FAK, PROGRAM, NAZEV from AKCE_TERMIN order by 1").join(' ') == "90010|S|Nový 90020|S|Cizí");
  const QString mails =
      "select count(*) || SUBJECT from JOB_MAIL join JOB_MAIL_TEXT using (MAIL) group by MAIL, SUBJECT";
  // Moving the date tells two students, signing off tells one, and deleting tells two, one of whom
  // joined during the question. Deleting last year's date adds none.
  CHECK(house.Rows(mails + " order by MAIL").join(", ") ==
        "2Změna termínu, 1Odhlášení z termínu, 2Odhlášení z termínu");
}

TEST_CASE("reservations: who was signed off a date by a colleague meanwhile gets no second e-mail") {
  TestHouse house(kStudies + R"(;
    update OSOBA set OMAIL = OIDENT || '@skola.test' where OIDENT = 911;
    insert into AKCE_TERMIN (ID, FAK, PROGRAM, NAZEV, DATUM) values (1, '90010', 'S', 'Průkazy', date '2027-02-01');
    insert into AKCE_STUD (TEID, STUDENT) values (1, 901))");
  RunningWindow window({ "Ano" });
  CurrentRights.URec[tbAKCE_TERMIN] = 15;
  AtMessage = [&, answer = AtMessage](TForm& question, const QString& text) {
    // The row disappears between the question and the answer, so the deletion that follows finds
    // nobody to sign off and must write no mail.
    if (text.startsWith("Opravdu odhlásit")) house.Run("delete from AKCE_STUD");
    answer(question, text);
  };
  WindowScripts windows;
  windows["FRezervace"] = [](Window dates) {
    dates.Click("bOdhlasit");
    CHECK(dates.Get<DataGrid>("GPrihlaseni").Data()->Empty());
    dates.Click("BZmiz");
  };
  window->MRezSystem.Click();
  CHECK(house.Value("select count(*) from JOB_MAIL") == "0");
}
