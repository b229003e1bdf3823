/*
 * Runs the bulk commands of the student window against a small database and reads back what they
 * wrote. Each case builds a BatchWindow with its own rows beside studies 901 and 902, plays the
 * dialogs through InWindow hooks or the callback of Work, and compares the messages and the stored
 * columns. Expected strings go by key, and an empty place is a study without a value. Many cases
 * run a command again or change rows in between, so later checks rest on what earlier steps left
 * behind.
 */
#include <QTemporaryDir>
#include <QTimer>

#include "colleague.h"
#include "common/text/text_file_output.h"
#include "domain/checks/check_settings.h"
#include "domain/filters/filter_slots.h"
#include "platform/desktop/open_file.h"
#include "platform/files/code_page.h"
#include "platform/files/file_bytes.h"
#include "platform/ui/dialogs.h"
#include "programs/student/bulk/batch_window.h"
#include "shell/progress_window.h"

TEST_CASE("state D: listed students get it with their history, until one fails the checks") {
  // In key order the run meets 900, whose person has OZEMREL set, and passes over him; 901 gets
  // state D; 903 is not in state S; and 904, which has no SFINANCE, fails the checks and ends the
  // run.
  BatchWindow window(AlsoStudy(903, "SSTAV = 'A'") + AlsoStudy(904, "SFINANCE = null") + AlsoStudy(905, "SSTAV = 'R'") +
                     "; update STUDIUM set SDOSTAV = date '2027-01-31' where SSTAV = 'S'" +
                     "; insert into OSOBA (OIDENT, OPRIJMENI, OZEMREL) values (918, 'Mrtvá', 'A')" +
                     AlsoStudy(900, "SOIDENT = 918"));
  const InWindow date("FPjNDatum", [](TForm& form) { form.ModalResult = mrOk; });
  window.List("SIDENT <> 902");
  const std::string said = window.Run(window->MHromSnaD);
  CHECK_SAYS(said, "U 3 studentů ve filtru");
  CHECK_SAYS(said, "1 má rozložený ročník");
  CHECK_SAYS(said, "Změnu studijního stavu nelze dokončit. Stav změněn u 1 studentů.");
  // Reads 900 to 905. 902 is S because it was not listed, 904 because it failed.
  CHECK(window.Studies("SSTAV") == "S D S A S R");
  CHECK(window.History("HIDENT, HPODTYP") == "901|S");
}

TEST_CASE("state D: what a colleague changes during the batch stays") {
  BatchWindow window(";update STUDIUM set SDOSTAV = date '2027-01-31' where SSTAV = 'S'");
  const QScopedValueRollback university(InstallationCode, Settings().UniversityInstallation);  // tries again
  // The present handler is copied into own before the hook replaces it, so the hook calls the
  // original and not itself. The colleague's change falls after the record was opened for editing
  // and before it is saved, where it would be easiest to overwrite.
  const QScopedValueRollback edit(window->QStud1.AfterEdit, Hook([&, own = window->QStud1.AfterEdit] {
                                    own();
                                    window.House.Run("update STUDIUM set SSTAV = 'P' where SIDENT = 901");
                                  }));
  const InWindow date("FPjNDatum", [](TForm& form) { form.ModalResult = mrOk; });
  window.List("SIDENT = 901");
  CHECK_SAYS(window.Run(window->MHromSnaD), "studium mezitím změnil jiný uživatel");
  CHECK(window.Studies("SSTAV") == "P S");
}

TEST_CASE(
    "state X: the deletion goes around the list, leaves out open requests and stops at a study that is something else") {
  // 903 has no present state, only X as the next one, and may be deleted. 904 is X now but has S
  // as its next state, which is the one that stops the run.
  BatchWindow window(";update STUDIUM set SSTAV = 'X'" + AlsoStudy(903, "SSTAV = null, SNSTAV = 'X'") +
                     AlsoStudy(904, "SNSTAV = 'S'"));
  QString outcome;
  const InWindow dialog("FStudMazat", [&](TForm& form) {
    form.Show();
    ProcessMessages();
    Named(form, "BOK").SetFocus();
    // The key press is queued before the click and arrives while the batch works with BOK in
    // focus. It must not start the deletion a second time.
    Later([] { Press("Enter"); });  // an impatient one, during the run
    Click(form, "BOK");
    outcome = Named(form, "LText").Text();
  });
  // The run begins at the current record and not at the top: 903 goes, 904 stops it, and 901 and
  // 902 are never reached.
  LocateStudyInList(903);
  CHECK_SAYS(window.Run(window->MHromStudX), "(ID studia 904): studium nelze vymazat. Má jiný stud. stav");
  CHECK(outcome == "Mazání přerušeno");
  CHECK(window.Studies("SIDENT") == "901 902 904");

  // Started from 902, the run has to go round to 901. Both are refused this time, 901 for a
  // request received on 10.12.2026 and 902 for an application still awaiting its distance
  // enrolment. Such refusals are told but do not interrupt, hence "Mazání dokončeno".
  window.List("SIDENT <> 904");
  LocateStudyInList(902);
  window.House.Run(R"(
    delete from SPREZKUMY; delete from UZADOSTI;
    insert into SPREZKUMY (ID, IDENT, TYP, STAV, OBDRZENO) values (1, 901, 'C', '1', date '2026-12-10');
    update PRIHLASKA set USIDENT = decode(UIDENT, 1, 902, 2, 903);
    update STUDIUM set SDSTUPR = sysdate + 9 where SIDENT = 902;
    insert into UZADOSTI (ID, UIDENT, TYP, VYSLEDEKZ) values (1, 1, 'Z', 'S'), (2, 2, 'Z', 'Z'))");
  const std::string said = window.Run(window->MHromStudX);
  CHECK_SAYS(said, "datum zápisu teprve před sebou: 1");
  CHECK_SAYS(said, "ze dne 10.12.2026 ještě není vyřízená");
  CHECK_SAYS(said, "(ID studia 902): má požádáno o distanční zápis");
  CHECK(outcome == "Mazání dokončeno");
  CHECK(window.Studies("SIDENT") == "901 902 904");
  // The request of 901 now has a result and he is deleted. 902 was refused exactly 14 days ago and
  // is still kept; one more day, set below, and he goes too.
  window.House.Run(
      "update SPREZKUMY set VYSLEDEKF = 'N'; update UZADOSTI set VYSLEDEKZ = 'Z', DVYSLEDEKZ = trunc(sysdate) - 14");
  window.Run(window->MHromStudX);
  CHECK(window.Studies("SIDENT") == "902 904");  // whoever was refused may still come himself
  window.House.Run("update UZADOSTI set DVYSLEDEKZ = DVYSLEDEKZ - 1");
  window.Run(window->MHromStudX);
  CHECK(window.Studies("SIDENT") == "904");
}

TEST_CASE("state X: the clerk hears who is to be enrolled on a later day before all begin to study") {
  BatchWindow window(
      ";update STUDIUM set SSTAV = 'X', SDSTUPR = sysdate - 1;"
      "update STUDIUM set SDSTUPR = sysdate + 9 where SIDENT = 902");
  // Item 0 of rgStav with chbStav ticked makes the command start the studies of the whole list;
  // the following cases use the same choice.
  const InWindow dialog("FHromStavX", [](TForm& form) {
    Choose(form, "rgStav", 0);
    Named<TCheckBox>(form, "chbStav").SetChecked(true);
    Click(form, "BtnOK");
  });
  CHECK_SAYS(window.Run(window->MHromXnaS), "datum zápisu teprve před sebou: 1");
}

TEST_CASE("state X: before all begin to study the clerk hears whom the admission office does not count as coming") {
  struct Case {
    const char* Application;
    bool Named;
  };
  // An entry in UZAPIS decides when there is one: N is named, B and F are not, even beside UZAPISU
  // = 'N' or UPRIJAT = 'N'. Only where UZAPIS is null does N in either of the other two columns
  // get the student named.
  for (const auto& [application, named] : { Case{ "UPRIJAT = 'A', UZAPIS = null", false },
                                            { "UPRIJAT = 'A', UZAPIS = 'B'", false },
                                            { "UPRIJAT = 'A', UZAPIS = 'N'", true },
                                            { "UPRIJAT = 'A', UZAPISU = 'N'", true },
                                            { "UPRIJAT = 'A', UZAPISU = 'N', UZAPIS = 'B'", false },
                                            { "UPRIJAT = 'N', UZAPIS = null", true },
                                            { "UPRIJAT = 'N', UZAPIS = 'F'", false } }) {
    CAPTURE(application);
    // Application 1 belongs to 901 and stays harmless in each round; the tested values go to
    // application 2 of 902, so the count is one or the message is absent.
    BatchWindow window(
        ";update STUDIUM set SSTAV = 'X', SDSTUPR = sysdate - 1; update PRIHLASKA set UPRIJAT = 'A', UZAPIS = null,"
        " USIDENT = decode(UIDENT, 1, 901, 2, 902); update PRIHLASKA set " +
        QString(application) + " where UIDENT = 2");
    const InWindow dialog("FHromStavX", [](TForm& form) {
      Choose(form, "rgStav", 0);
      Named<TCheckBox>(form, "chbStav").SetChecked(true);
      Click(form, "BtnOK");
    });
    const std::string said = window.Run(window->MHromXnaS);
    CHECK((said.find("označení jako nezapsaní: 1") != std::string::npos) == named);
    // The message only warns: with "Ano" as the answer both studies begin in each round.
    CHECK(window.Studies("SSTAV") == "S S");
  }
}

TEST_CASE("state X: before all begin to study the clerk hears who was not allowed to enrol from a distance") {
  struct Case {
    const char *Result, *Enrolled;
    bool Named;
  };
  // Results X and Z are named and S is not. Z together with UZAPIS = 'B' is not named either,
  // since the student was enrolled after all.
  for (const auto& [result, enrolled, named] :
       { Case{ "X", "", true }, { "Z", "", true }, { "S", "", false }, { "Z", "B", false } }) {
    CAPTURE(result);
    BatchWindow window(QString(R"(;
      update STUDIUM set SSTAV = 'X', SDSTUPR = sysdate - 1; delete from UZADOSTI;
      update PRIHLASKA set UPRIJAT = 'A', UZAPIS = '%2', USIDENT = decode(UIDENT, 1, 901, 2, 902);
      insert into UZADOSTI (ID, UIDENT, TYP, VYSLEDEKZ, DVYSLEDEKZ) values (1, 2, 'Z', '%1', sysdate - 1))")
                           .arg(result, enrolled));
    const InWindow dialog("FHromStavX", [](TForm& form) {
      Choose(form, "rgStav", 0);
      Named<TCheckBox>(form, "chbStav").SetChecked(true);
      Click(form, "BtnOK");
    });
    CHECK((window.Run(window->MHromXnaS).find("nebylo jim (zatím) vyhověno: 1") != std::string::npos) == named);
  }
}

TEST_CASE(
    "state X: who was admitted twice is named before both his studies begin, and not when one of them is listed") {
  BatchWindow window(";update STUDIUM set SSTAV = 'X', SDSTUPR = sysdate - 1" + AlsoStudy(903));
  // Gives 902 and 903 the same person whatever the copied rows held, which is the condition under
  // test.
  window.House.Run("update STUDIUM set SOIDENT = (select SOIDENT from STUDIUM where SIDENT = 902) where SIDENT = 903");
  const InWindow dialog("FHromStavX", [](TForm& form) {
    Choose(form, "rgStav", 0);
    Named<TCheckBox>(form, "chbStav").SetChecked(true);
    Click(form, "BtnOK");
  });
  // These messages take over from those of the window. "Ne" keeps the studies in state X, so the
  // command can be run again on the shorter list.
  ShownMessages refused({ "Ne" });
  const auto asks = [&] {
    window.Run(window->MHromXnaS);
    return refused.Take().find("začnou studovat všechna: 1") != std::string::npos;
  };
  CHECK(asks());
  // 902 alone is listed now. The question is about persons of whom several listed studies would
  // begin, so it must not come.
  window.List("SIDENT <> 903");
  CHECK_FALSE(asks());
}

TEST_CASE("state X: who never came in an earlier year is named before he begins with the present ones") {
  for (const bool earlier : { false, true }) {
    BatchWindow window(QString("; update STUDIUM set SSTAV = 'X', SDSTUPR = sysdate - 1") +
                           (earlier ? "; update STUDIUM set SSKR = SSKR - 1 where SIDENT = 902" : ""),
                       { "Ne" });
    const InWindow dialog("FHromStavX", [](TForm& form) {
      Choose(form, "rgStav", 0);
      Named<TCheckBox>(form, "chbStav").SetChecked(true);
      Click(form, "BtnOK");
    });
    const std::string said = window.Run(window->MHromXnaS);
    INFO(said);
    CHECK((said.find("dřívějšího akad. roku, začnou studovat také: 1") != std::string::npos) == earlier);
  }
}

TEST_CASE("state examinations: in the summer semester the batch offers to enrol into it") {
  for (const int present : { 1, 2 }) {
    BatchWindow window(QString("; update PARAMS set PAAKTSEM = %1").arg(present));
    // Zero would mean that the dialog never came. The chosen semester is noted first, because
    // Abort then leaves the batch before it enrols anyone.
    int offered = 0;
    const InWindow question("PrSemEdit", [&](TForm& form) {
      offered = Named<TRadioGroup>(form, "RGSem").ItemIndex() + 1;
      throw Abort();
    });
    window.Run(window->MHromStudZapisSZ);
    CHECK(offered == present);
  }
}

TEST_CASE("end of studies: interns leave after their stay, but not before it begins, and the others are listed") {
  // 903 has an end of stay in the past, 904 has none but carries a next state with day and year,
  // and 905 begins only in February. 902 is no intern at all.
  BatchWindow window(AlsoStudy(903, "SFINANCE = '11', SDOSTAV = date '2026-11-30'") +
                     AlsoStudy(904, "SFINANCE = '11', SNSTAV = 'S', SDNSTAV = date '2027-10-01', SNROC = 3") +
                     AlsoStudy(905, "SFINANCE = '11', SDSTUPR = date '2027-02-01'"));
  window.List("SIDENT > 901");
  const std::string said =
      window.Work(window->mHromKonecStaz, "FHromAbsCZV", [](TForm& form) { Fill(form, "eSDStav", "15.12.2026"); });
  CHECK_SAYS(said, "902 Adam Petr; Druh: B; Forma: D; Obor: BINF -> Nejedná se o zahraničního stážistu");
  CHECK_SAYS(said, "Stáž začne až 01.02.2027");
  // An intern with a known end leaves on the day after it: 30.11. gives 01.12. for 903. 904 has no
  // end and gets the day typed in, 15.12.; the others keep their state and day.
  CHECK(window.Studies("SSTAV, SZSTAV, to_char(SDSTAV, 'DD.MM.')") ==
        "S||14.09. S||14.09. Z|U|01.12. Z|U|15.12. S||14.09.");
  CHECK(window.Studies("SNSTAV || SDNSTAV || SNROC") == "    ");  // nobody studies again after the next advance
  CHECK(window.History("HIDENT, HPODTYP") == "903|S 904|S");
}

TEST_CASE("end of studies: an intern whose stay goes on is ended only if the office wants it") {
  for (const auto& [answer, oneDay] :
       { std::pair(QString("Ne"), false), { "Ano", false }, { "Ne", true }, { "Ano", true } }) {
    // The stay of 903 ended before the typed day, that of 904 runs until 30.06.2027, so the
    // question counts one student.
    BatchWindow window(AlsoStudy(903, "SFINANCE = '11', SDOSTAV = date '2026-11-30'") +
                           AlsoStudy(904, "SFINANCE = '11', SDOSTAV = date '2027-06-30'"),
                       { answer });
    window.List("SIDENT > 902");
    // The ticked box changes the day that is written, not whom the office is asked about: the
    // outcome depends on the answer alone in all four rounds.
    const std::string said = window.Work(window->mHromKonecStaz, "FHromAbsCZV", [&, all = oneDay](TForm& form) {
      Fill(form, "eSDStav", "15.12.2026");
      Named<TCheckBox>(form, "chbDatumAll").SetChecked(all);
    });
    CHECK_SAYS(said, "jejichž stáž ještě trvá: 1");
    const bool stays = answer == "Ne";
    if (stays) CHECK_SAYS(said, "Stáž trvá do 30.06.2027");
    CHECK(window.Studies("SSTAV") == (stays ? "S S Z S" : "S S Z Z"));
  }
}

TEST_CASE("end of studies: a course is graduated, a rigorous procedure is not") {
  // 903 alone meets the conditions. 904 is of another kind, 905 belongs to another academic year,
  // and 906 begins on the 16th, one day after the day typed in.
  BatchWindow window(AlsoStudy(903, "SDRUH = 'V'") + AlsoStudy(904, "SDRUH = 'R'") +
                     AlsoStudy(905, "SDRUH = 'V', SSKR = 2025") +
                     AlsoStudy(906, "SDRUH = 'V', SDSTUPR = date '2026-12-16'"));
  const std::string said =
      window.Work(window->mHromAbsCZV, "FHromAbsCZV", [](TForm& form) { Fill(form, "eSDStav", "15.12.2026"); });
  INFO(said);
  CHECK(window.Studies("SSTAV") == "S S A S S S");
  for (const char* why : { "Nejedná se o druh studia CŽV", "je to rigorózní řízení", "akad. rok studia není shodný",
                           "studuje až od 16.12.2026" })
    CHECK_SAYS(said, why);
}

TEST_CASE(
    "end of studies: an intern in the list of courses neither graduates nor leaves with them, the interrupted only leave") {
  for (const bool leaves : { false, true }) {
    BatchWindow window(AlsoStudy(903, "SDRUH = 'V'") +
                       AlsoStudy(904, "SDRUH = 'V', SFINANCE = '11', SDOSTAV = date '2027-06-30'") +
                       AlsoStudy(905, "SDRUH = 'V', SSTAV = 'P', SPSTAV = '1'"));
    const std::string said = window.Work(window->mHromAbsCZV, "FHromAbsCZV", [&](TForm& form) {
      // The flag serves as the index: 0 graduates the course and 1 ends it without graduation,
      // which also needs a value in eSzStav.
      Choose(form, "rgJak", leaves);
      if (leaves) Fill(form, "eSzStav", "3");
      Fill(form, "eSDStav", "15.12.2026");
    });
    CHECK_SAYS(said, "je to přijíždějící stážista");
    // 904 counts as an intern because of SFINANCE although his SDRUH is that of a course, and
    // keeps S both ways. 905 is interrupted: he cannot graduate, but he can leave.
    CHECK(window.Studies("SSTAV") == (leaves ? "S S Z S Z" : "S S A S P"));
    CHECK((said.find("má přerušené studium") == std::string::npos) == leaves);
  }
}

TEST_CASE("end of studies: the day and the result of one course are not those of the next one") {
  BatchWindow window(AlsoStudy(903, "SDRUH = 'V'") + AlsoStudy(904, "SDRUH = 'V'"));
  window.List("SIDENT = 903");
  window.Work(window->mHromAbsCZV, "FHromAbsCZV", [](TForm& form) {
    Fill(form, "eSDStav", "15.12.2026");
    Fill(form, "eSCVyslSZ", "1");
  });
  window.List("SIDENT = 904");
  // Nothing is typed in for the second course. The complaint about the date shows that the 15.12.
  // of the first one was not carried over.
  CHECK_SAYS(window.Work(window->mHromAbsCZV, "FHromAbsCZV", [](TForm&) {}), "Datum");
  window.Work(window->mHromAbsCZV, "FHromAbsCZV", [](TForm& form) { Fill(form, "eSDStav", "18.12.2026"); });
  CHECK(window.Studies("SSTAV, to_char(SDSTAV, 'DD.MM.'), SCVYSLSZ") == "S|14.09.| S|14.09.| A|15.12.|1 A|18.12.|");

  window->mHromAbsCZV.Click();
  TForm& open = *FindForm("FHromAbsCZV");
  // The window was opened by the menu and not by Work, so the test must close it itself, also when
  // a check fails.
  const auto close = qScopeGuard([&] { Click(open, "BZmiz"); });
  Fill(open, "eSDStav", "19.12.2026");
  // The same list is still in force, so a second call only brings the open window back with its
  // entries. Once another list is chosen, the next call empties them.
  window->mHromAbsCZV.Click();
  CHECK(Named(open, "eSDStav").Text() == "19.12.2026");
  window.List("SIDENT = 903");
  window->mHromAbsCZV.Click();  // it stood behind the main window
  CHECK(Named(open, "eSDStav").Text() == "");
}

TEST_CASE("end of studies: whose results speak against the end of a course is ended so only if the office wants it") {
  const struct {
    bool Leaves;
    // Left is what "Ne" gives, All what "Ano" gives. The person asked about is 904 when graduating
    // and 903 when leaving; 906 and 907 begin after the chosen day and are counted in neither
    // question.
    const char *Asked, *Why, *Left, *All;
  } cases[] = {
    { false, "která mají nesplněný předmět: 1", "Nemá splněný předmět B", "S S A S A S S", "S S A A A S S" },
    { true, "která mají všechny předměty splněné: 1", "Má splněné všechny předměty", "S S S Z Z S S", "S S Z Z Z S S" }
  };
  for (const auto& one : cases) {
    for (const QString answer : { "Ne", "Ano" }) {
      // 903 failed in 2025 and passed another subject in 2026, and counts as having fulfilled all;
      // 904 has an open subject. 905 has only a subject without an examination: that does not
      // hinder graduation, nor does it count as success that speaks against leaving.
      BatchWindow window(AlsoStudy(903, "SDRUH = 'V'") + AlsoStudy(904, "SDRUH = 'V'") + AlsoStudy(905, "SDRUH = 'V'") +
                             AlsoStudy(906, "SDRUH = 'V', SDSTUPR = date '2026-12-16'") +  // begin later
                             AlsoStudy(907, "SDRUH = 'V', SDSTUPR = date '2026-12-16'") + R"(; delete from ZKOUS;
        insert into ZKOUS (ZIDENT, ZMARX, ZNSEM, ZPOVINN, ZSKR, ZSKR2, ZSEM, ZTYP, ZVYSL, ZSPLSEM, ZSPLCELK) values
          (901, 1, 1, 'A', '2026', '2026', '1', 'K', '-', 'N', 'N'), (903, 1, 1, 'A', '2025', '2025', '1', 'K', '4', 'N', 'N'),
          (903, 2, 1, 'A', '2026', '2026', '1', 'K', '1', 'S', 'N'), (904, 1, 1, 'B', '2026', '2026', '1', 'K', '-', 'N', 'N'),
          (906, 1, 1, 'B', '2026', '2026', '1', 'K', '-', 'N', 'N'), (907, 1, 1, 'B', '2026', '2026', '1', 'K', '1', 'S', 'N'),
          (905, 1, 1, 'C', '2026', '2026', '1', '-', '-', 'S', 'S'))",                     // without an examination
                         { answer });
      const std::string said = window.Work(window->mHromAbsCZV, "FHromAbsCZV", [&](TForm& form) {
        Choose(form, "rgJak", one.Leaves);
        if (one.Leaves) Fill(form, "eSzStav", "3");
        Fill(form, "eSDStav", "15.12.2026");
      });
      CHECK_SAYS(said, one.Asked);
      CHECK((said.find(one.Why) != std::string::npos) == (answer == "Ne"));
      CHECK(window.Studies("SSTAV") == (answer == "Ne" ? one.Left : one.All));
    }
  }
}

TEST_CASE("semesters are promoted once, near the beginning of the next one") {
  BatchWindow window(AlsoStudy(903, "SETAPA = '32'") + AlsoStudy(904, "SETAPA = '2C'") +
                     AlsoStudy(905, "SETAPA = '22', SFINANCE = '11'") + AlsoStudy(906, "SROC = 1") +
                     AlsoStudy(907, "SETAPA = '24', SSTAV = 'O'") +
                     AlsoStudy(908, "SROC = 1, SDSTUPR = date '2027-02-01'") +
                     AlsoStudy(909, "SETAPA = '0', SROC = 1") +
                     "; update STUDIUM set SETAPA = '24' where SIDENT = 902; update PARAMS set PAPOVYSETAPA = '20261'");
  const auto press = [&](const QString& button) {
    bool offered = false;
    // Reports whether the button could be pressed and clicks it only then, so a disabled button
    // shows up as false.
    const InWindow dialog("FHromPovySem", [&](TForm& form) {
      if ((offered = Named(form, button).Enabled())) Click(form, button);
    });
    window.Run(window->MPovyseniSem);
    return offered;
  };
  // In December the first semester is already promoted and the next one still far off, so stages
  // cannot be moved. The years of study can be recomputed at the same time, which makes 903 come
  // out with 3.
  CHECK_FALSE(press("bEtapa"));
  press("bRocnik");
  CHECK(window.Studies("SROC") == "2 2 3 2 2 1 2 1 1");  // the field has three years
  window.House.SetNow("2027-02-01 10:00:00");
  // From 1 February the stages may be promoted, but a single time: the second press on the same
  // day finds the button disabled.
  CHECK(press("bEtapa"));
  CHECK_FALSE(press("bEtapa"));
  // The first came into his year, the second takes the summer again in which he had left, the seventh repeats his year,
  // the next has just begun, and the last was an applicant.
  CHECK(window.Studies("SETAPA, SROC") == "24|2 24|2 32|3 2C|2 22|2 22|1 24|2 21|1 22|1");
}

TEST_CASE("promotion: a year of study that was put right without its stage is not replaced unasked") {
  // Who began in summer goes on counting.
  BatchWindow window(
      "; update STUDIUM set SETAPA = '21', SROC = 2, SDSTUPR = date '2026-02-09'"
      "; update PARAMS set PAPOVYSETAPA = '20261'",
      { "Ne" }, "2027-02-01 10:00:00");
  for (const char* button : { "bRocnik", "bEtapa" }) {
    const InWindow dialog("FHromPovySem", [&](TForm& form) { Click(form, button); });
    CHECK_SAYS(window.Run(window->MPovyseniSem), "2. -> 1.");
  }
  CHECK(window.Studies("SETAPA, SROC") == "21|2 21|2");
  // The note of the last promoted semester stays at 20261, so the promotion can still be done
  // later.
  CHECK(window.House.Value("select max(PAPOVYSETAPA) from PARAMS") == "20261");
}

TEST_CASE("promotion: whom the advance has left behind keeps his year of study until it is decided") {
  // 902 stands in academic year 2025 while the clock says October 2026: the yearly advance did not
  // take him along.
  BatchWindow window(
      "; update STUDIUM set SETAPA = '22', SROC = 2; update STUDIUM set SSKR = 2025, SROC = 1 where SIDENT = 902"
      "; update PARAMS set PAPOVYSETAPA = '20252'",
      { "Ano" }, "2026-10-01 10:00:00");
  const InWindow dialog("FHromPovySem", [&](TForm& form) {
    // Both commands run in the same dialog, stages first. Each study moves from '22' to '23', yet
    // the year of 902 remains 1 even though the second button recomputes years.
    Click(form, "bEtapa");
    Click(form, "bRocnik");
  });
  const std::string said = window.Run(window->MPovyseniSem);
  INFO(said);
  CHECK(window.Studies("SETAPA, SROC") == "23|2 23|1");
}

TEST_CASE("stages follow the final examination of the first cycle, and a study without one waits for its semester") {
  BatchWindow window(AlsoStudy(903, "SETAPA = 'U1', SOBOR = 'BINF  MAT'") + R"(;
    insert into ZKOUS (ZIDENT, ZPOVINN, ZMARX, ZNSEM, ZSPLSEM) values (902, 'PBINF  900', 1, 1, 'S'))");
  SettingsForTests().FacultyCodeK = "90010";
  const auto recompute = [&] {
    // Queued before the command is fired, because the command does not return until the progress
    // window has been worked through.
    Later([] { TFPokrok::The().BPracuj.Click(); });
    Fire(window->MZkAfterPost.OnClick, nullptr);
    return window.Studies("SETAPA, SETAPA2");
  };
  // While a promoted semester is noted, a study with an empty stage is left empty. Without the
  // note the stages are filled in: 902, who has passed "PBINF  900", gets 2C and 901 gets 1C.
  window.House.Run("update PARAMS set PAPOVYSETAPA = '20261'");
  CHECK(recompute() == "| | U1|1C");
  window.House.Run("update PARAMS set PAPOVYSETAPA = null");
  CHECK(recompute() == "1C| 2C| U1|1C");
}

TEST_CASE("plans: a listed study gets the only one that fits") {
  // Of those without a plan only 901 gets one. For 903, admitted in 2019, none fits; for 904,
  // admitted in 2026, the added plan NOVY fits beside the existing one, and between two the batch
  // does not choose.
  BatchWindow window(";update STUDIUM set SPLAN = null" + AlsoStudy(903, "SROKP = 2019") +
                     AlsoStudy(904, "SROKP = 2026") + AlsoStudy(905, "SPLAN = 'NINF2020'") +
                     AlsoStudy(906, "SPLAN = 'NINF2020', SNSTAV = 'S'") +
                     AlsoStudy(907, "SPLAN = 'NINF2020', SSTAV = 'A'") + AlsoStudy(908, "SSMIPOSLSZ = 'A'") +
                     AlsoStudy(909, "SFINANCE = '11'") +
                     "; insert into PLANY (KOD, FAKULTA, DRUH, FST, OBOR, LOD, KREDITNI)"
                     " values ('NOVY', '90010', 'B', 'D', 'BINF', '2026', 'T')"
                     "; update STUDIUM set SSPLNIL2 = 'S'");
  window.List("SIDENT <> 902");
  // The second round goes on from the result of the first. 901 already has his plan by then, so
  // the two changes announced are 905 and 906.
  for (const bool overwrite : { false, true }) {
    const InWindow dialog("FHromPlan", [&](TForm& form) {
      Named<TCheckBox>(form, "chbPrepsat").SetChecked(overwrite);
      Click(form, "BPracuj");
    });
    const std::string said = window.Run(window->MHromPlan);
    for (const char* told : { "kterým se změní studijní plán: 2", "(ID studia 905)", "podle původního plánu: 1" })
      CHECK((said.find(told) != std::string::npos) == overwrite);
    // Who has ended or may take the last examination keeps his plan, or none; a visitor from abroad has none.
    CHECK(window.Studies("SPLAN") ==
          std::string("BINF2020    ") + (overwrite ? "BINF2020 BINF2020" : "NINF2020 NINF2020") + " NINF2020  ");
    // Overwriting empties the mark of 905, which was earned under the former plan. 906 changes his
    // plan too but keeps the mark.
    CHECK(window.Studies("SSPLNIL2") ==
          std::string("S S S S ") + (overwrite ? " S" : "S S") + " S S S");  // by the former plan
  }
}

TEST_CASE("plans: one that a colleague gives while the question stands is not replaced unasked") {
  // The two answers belong to two questions: the first is agreed to, the second, put again after
  // the colleague's change, is refused.
  BatchWindow window(";update STUDIUM set SPLAN = 'NINF2020' where SIDENT = 901", { "Ano", "Ne" });
  Colleague dean(
      window.House, "from STUDIUM where SPLAN is not null",
      [&] {
        window.House.Run("update STUDIUM set SPLAN = 'NINF2020' where SIDENT = 902");
        return std::string("given");
      },
      3);  // the question has read the list and who has been judged
  const InWindow dialog("FHromPlan", [&](TForm& form) {
    Named<TCheckBox>(form, "chbPrepsat").SetChecked(true);
    Click(form, "BPracuj");
  });
  const std::string said = window.Run(window->MHromPlan);
  CHECK(dean.Answer() == "given");
  INFO(said);
  // A count of 2 includes 902, who got NINF2020 only while the first question stood, so the
  // question was put anew with fresh numbers. Refusing it leaves both plans as they are.
  CHECK(said.find("kterým se změní studijní plán: 2") != std::string::npos);
  CHECK(window.Studies("SPLAN") == "NINF2020 NINF2020");
}

TEST_CASE("import from a file: what is not taken stands in the protocol") {
  // 903 belongs to another faculty, and the import must report him as if he did not exist.
  BatchWindow window(AlsoStudy(903, "SFAK = '90020'"));
  const QTemporaryDir folder;
  const QScopedValueRollback documents(DocumentsDir, folder.path());
  // The protocol would otherwise be opened on the desktop of whoever runs the tests, and the
  // choice of a file would wait for a click.
  const QScopedValueRollback open(OpenOnDesktop, decltype(OpenOnDesktop)([](const QUrl&) { return true; }));
  const QScopedValueRollback choice(AtDialog, decltype(AtDialog)([&](CommonDialog& dialog) {
                                      static_cast<FileDialog&>(dialog).FileName = folder.filePath("data.csv");
                                      return true;
                                    }));
  QString outcome;
  // Writes the file, runs the command and returns the protocol read as code page 1250. Line breaks
  // become single blanks, which is why several reports stand in one expected string.
  const auto import = [&](int what, const QStringList& lines, const QString& protocol) {
    WriteTextFile(folder.filePath("data.csv"), lines);
    const InWindow dialog("FKruhImpo", [&](TForm& form) {
      Choose(form, "rgCo", what);
      Click(form, "BPracuj");
      outcome = Named(form, "LPocet").Text();
    });
    window.Run(window->MImportDatStud);
    return FromCodePage(LoadFile(folder.filePath(protocol)), 1250).simplified();
  };
  // The heading and the empty line pass without a word, and " 07" is stored as 7. "konec" is
  // reported as a faulty record, and the good line "902;5" behind it has no effect.
  CHECK(import(1, { "ID;kruh", "901; 07", "", "902;", "9x;1", "903;2", "konec", "902;5" }, "PROTOKOL_KRUHY.TXT") ==
        "902: špatný formát kruhu () pro toto ID studia 9x: nenalezen student s tímto ID studia "
        "903: nenalezen student s tímto ID studia ???? : konec Chybný záznam v souboru:");
  CHECK(window.Studies("SNKRUH") == "7  ");
  // A single study bears the stamp of time and user, the one whose group changed.
  CHECK(window.House.Value("select count(*) from STUDIUM where SDT = sysdate and SKDO is not null") ==
        "1");  // as typed
  // The apostrophe in the number must survive SQL. One number cannot belong to two persons, so the
  // second line names the present holder.
  CHECK(import(2, { "901;A'1;", "902;A'1" }, "PROTOKOL_PRUKAZ.TXT") ==
        "Číslo čipu \"A'1\" (Adam Petr) je již přiřazeno osobě OIDENT: 911 (Černá Eva)");
  // Quoted fields are understood, but a third field makes the number invalid. As 901 also comes
  // twice, nothing of his is stored and A'1 remains.
  CHECK(import(2, { "901;", "\"902\";\"A'1\"", "901;77;Adam" }, "PROTOKOL_PRUKAZ.TXT") ==
        "901: chybí číslo čipu Číslo čipu \"A'1\" (Adam Petr) je již přiřazeno osobě OIDENT: 911 (Černá Eva) "
        "901: chybné číslo čipu (77;Adam) 901: je v souboru víckrát, jeden z řádků možná patří někomu jinému");
  CHECK(window.House.Value("select OCIPCISLO from OSOBA where OIDENT = 911") == "A'1");
  // The filter in the user's rights holds for the import too: 902 is reported in the same words as
  // an unknown key.
  CurrentRights.UFiltr[tbSTUD] = "SIDENT <> 902";
  CHECK(import(0, { "901;3", "902;3" }, "PROTOKOL_KRUHY.TXT") == "902: nenalezen student s tímto ID studia");
  CHECK(window.Studies("SKRUH") == "3  ");
  for (const auto& [answer, groups] : { std::pair("Ne", "3  "), { "Ano", "4  " } }) {  // it may be next year's file
    const ShownMessages said({ answer });
    import(0, { "901;3", "901;4", "901;4" }, "PROTOKOL_KRUHY.TXT");
    CHECK(window.Studies("SKRUH") == groups);
    CHECK(outcome.endsWith(", soubor se nenačetl celý") == (answer == QLatin1String("Ne")));
  }
  import(2, { "901;B2" }, "PROTOKOL_PRUKAZ.TXT");
  for (const auto& [answer, number] : { std::pair("Ne", "B2"), { "Ano", "A'1" } }) {  // of his former card
    const ShownMessages said({ answer });
    import(2, { "901;A'1" }, "PROTOKOL_PRUKAZ.TXT");
    CHECK(window.House.Value("select OCIPCISLO from OSOBA where OIDENT = 911") == number);
  }
  window.House.SetNow("2026-10-05 10:00:00");  // those of this year, as the advance is over
  for (const auto& [answer, group] : { std::pair("Ne", "7  "), { "Ano", "9  " } }) {
    const ShownMessages said({ answer });
    import(1, { "901;9" }, "PROTOKOL_KRUHY.TXT");
    CHECK(window.Studies("SNKRUH") == group);
  }
  for (const auto& [answer, number] : { std::pair("Ne", "007"), { "Ano", "7" } }) {  // the file was in a spreadsheet
    // Set back in each round, because "Ano" has overwritten it. "007" and "7" are different
    // numbers here, and the lost zeros are not accepted without asking.
    window.House.Run("update OSOBA set OCIPCISLO = '007' where OIDENT = 911");
    const ShownMessages said({ answer });
    import(2, { "901;7" }, "PROTOKOL_PRUKAZ.TXT");
    CHECK(window.House.Value("select OCIPCISLO from OSOBA where OIDENT = 911") == number);
  }
  // A study in state Z is over, and one without a state has not begun. Both are refused with a
  // reason of their own and the person's name.
  for (const auto& [state, reason] :
       { std::pair("'Z'", "studium už skončilo (Černá Eva)"),
         { "null", "začne studovat až v novém akad. roce, načtěte mu nový kruh (Černá Eva)" } }) {
    window.House.Run(QString("update STUDIUM set SSTAV = %1 where SIDENT = 901").arg(state));
    CHECK(import(0, { "901;5" }, "PROTOKOL_KRUHY.TXT") == QString("901: ") + reason);
  }
}

TEST_CASE("diploma numbers: a taken number stops the run and costs nobody his own") {
  BatchWindow window(AlsoStudy(903, "SDIPL = 'AB 00003'") + AlsoStudy(904, "SDIPL = '10', SDIPLM = '11'") +
                     ";update STUDIUM set SDIPL = '8', SSTAV = 'A', SDKONTRTISKDIPL = sysdate where SIDENT = 902");
  const auto number = [&](TMenuItem& command, const QString& first) {
    // An empty first presses btCislo, which fills in a number itself; otherwise the given one is
    // typed.
    return window.Work(command, "FDiplCis",
                       [&](TForm& form) { first.isEmpty() ? Click(form, "btCislo") : Fill(form, "eCislo", first); });
  };
  window.List("SIDENT < 904");
  // 901 gets 9. The next number, 10, belongs to 904, who is not in the list but still blocks it,
  // so the run stops and 902 keeps his 8.
  const std::string said = number(window->MHromDiplCis, "9");
  CHECK_SAYS(said, "s dosavadním číslem už byly odeslány (1×)");
  CHECK_SAYS(said, "Číslo diplomu 10 již existuje");
  CHECK(window.Studies("SDIPL") == "9 8 AB 00003 10");
  // The highest number in use is 10, so the proposed series starts at 11 and the three listed
  // studies get 11, 12 and 13.
  number(window->MHromDiplCis, {});
  // Register numbers may be shared where diploma numbers may not: 902 gets 11, which 904 already
  // has in the same field, and the run only mentions it.
  CHECK_SAYS(number(window->MHromDiplMCis, "10"), "v témž oboru i někdo jiný: 1\n");
  CHECK(window.Studies("SDIPL, SDIPLM") == "11|10 12|11 13|12 10|11");

  SettingsForTests().DiplomaNumberPrefix = "AB";
  // With a prefix five digits are required, so "998" is rejected. From 99998 there is room for two
  // studies; the third keeps 13 when the series ends.
  CHECK_SAYS(number(window->MHromDiplCis, "998"), "Špatné zadání");
  CHECK_SAYS(number(window->MHromDiplCis, "99998"), "Číselná řada skončila");
  CHECK(window.Studies("SDIPL") == "AB 99998 AB 99999 13 10");
}

TEST_CASE("diploma numbers: the next run goes on with the series, and leaves out who is not to get one") {
  // 905 has already been handed his diploma and keeps 7. The handover of 906 lies in the future,
  // so his 8 may still be replaced.
  BatchWindow window(AlsoStudy(903, "SSTAV = 'A'") + AlsoStudy(904, "SSTAV = 'Z'") +
                         AlsoStudy(905, "SSTAV = 'A', SDIPLM = '7', SDDIPLPREDAN = date '2026-11-01'") +
                         AlsoStudy(906, "SSTAV = 'A', SDIPLM = '8', SDDIPLPREDAN = date '2027-02-01'") +
                         AlsoStudy(907, "SSTAV = 'A', SDRUH = 'C'") +
                         ";update STUDIUM set SSTAV = 'A' where SIDENT = 901",
                     { "Ano", "Ne" });
  std::string said = window.Work(window->MHromDiplMCis, "FDiplCis", [](TForm& form) { Fill(form, "eCislo", "100"); });
  for (const char* why :
       { "ještě neabsolvoval", "zanechal studia", "diplom s číslem 7 už převzal", "tento druh studia diplom nemá" })
    CHECK_SAYS(said, why);
  CHECK(window.Studies("SDIPLM") == "100  101  7 102 ");
  // The field moves to the number after the last one given, ready for the next run, and keeps it
  // after the window is closed.
  CHECK(Named(*FindForm("FDiplCis"), "eCislo").Text() == "103");
  window.List("SIDENT = 907");
  said = window.Work(window->MHromDiplMCis, "FDiplCis", [&](TForm& form) {
    Fill(form, "eCislo", "1");
    // The list is changed after the number was typed but before the run. The batch must ask about
    // the list then in force, and "Ne" protects the number of 906.
    window.List("SIDENT = 906");  // the user turns to other graduates, who have their numbers
  });
  CHECK_SAYS(said, "1 studentů ve filtru má vyplněné číslo matriky diplomu");
  CHECK(window.Studies("SDIPLM") == "100  101  7 102 ");
  // 907 was passed over among the others as a kind of study without this diploma; listed alone,
  // the same study gets its number.
  window.List("SIDENT = 907");  // graduates of courses alone have their own series
  window.Work(window->MHromDiplMCis, "FDiplCis", [](TForm& form) { Fill(form, "eCislo", "1"); });
  CHECK(window.Studies("SDIPLM") == "100  101  7 102 1");
}

TEST_CASE("diploma numbers are generated for graduates who have none") {
  BatchWindow window(";update STUDIUM set SSTAV = 'A' where SIDENT = 901");
  const auto generate = [&] { return window.Work(window->MHromSDipl, "FDiplCisVQ", [](TForm&) {}); };
  // Only 901 has graduated. The second run finds his number in place and gives him no other.
  CHECK_SAYS(generate(), "Vygenerováno čísel diplomů: 1");
  CHECK_SAYS(generate(), "(ID studia 901): už má číslo diplomu");
}

TEST_CASE("dates of enrolment: a study that needs one must stand in a filter of an open event") {
  // Event 1 is open until now for two filters that both lead to the person named Adam, event 2
  // ended two days ago, and event 3 has no filter. 904 is over and still bears an old mark, 905 is
  // of another faculty.
  BatchWindow window(AlsoStudy(903, "SDNZAPIS = sysdate") + AlsoStudy(904, "SSTAV = 'Z', STERMOK = 'A'") +
                     AlsoStudy(905, "SFAK = '90020'") + R"(;
    insert into HAR (HARID, ENUM, SKR, SEM, FAK, "DO") select 1, 'TZAPIS', '2027', '1', '90010', sysdate from DUAL
      union all select 2, 'TZAPIS', '2027', '1', '90010', sysdate - 2 from DUAL
      union all select 3, 'TNZAPIS', '2027', '1', '90010', sysdate from DUAL;
    insert into HARFY (HARID, TABULKA, FILTR) select 1, 'STUD', 'SPRIJMENI = "Adam"' from DUAL
      union all select 1, 'STUD', 'SIDENT = 902' from DUAL union all select 2, 'STUD', null from DUAL)");
  int kind = 0;
  const InWindow dialog("FKontrXS", [&](TForm& form) {
    Fill(form, "EAkRok", "2027");
    // The counter makes the first run check item 0 and the second one item 1.
    Named<TRadioGroup>(form, "RGCoKontr").SetItemIndex(kind++);
    Click(form, "BPracuj");
  });
  CHECK_SAYS(window.Run(window->MKontrola), "Kontrola úspěšně zpracována");
  // 901 would fit only the ended event and gets N. 902 and 903 fit the open one, the old mark of
  // 904 is removed, and 905 is left alone.
  CHECK(window.Studies("STERMOK") == "N A A  ");
  CHECK(window.House.Value("select max(STERMOKINFO) from STUDIUM") == "21.12.2026 10:00:00  2027-1");
  window.Run(window->MKontrola);
  CHECK(window.Studies("SNTERMOK") == "A A A  ");  // an event without a filter is for all
}

TEST_CASE("ceremonies: a full term passes the list on to the next one") {
  // Terms 1 and 2 are graduations with one place each, 3 and 4 matriculations with three places,
  // on days running from 02.02. to 05.02.2027. 903 has SDIPLNE set and is passed over at
  // graduation, but not at matriculation.
  BatchWindow window(AlsoStudy(903, "SDIPLNE = 'A'") + AlsoStudy(904) + AlsoStudy(905) + R"(;
    insert into PROMOCE_TERMIN (TIDTERMIN, TTYP, TSTAV, TUCEBNA, TOD)
      select rownum, T, 'O', 'A', date '2027-02-01' + rownum from (select 'P' T from DUAL union all select 'P' from DUAL
        union all select 'I' from DUAL union all select 'I' from DUAL);
    insert into PROMOCE_FAKULTA (FIDTERMIN, FFAK) select TIDTERMIN, '90010' from PROMOCE_TERMIN;
    insert into PROMOCE_KAPACITY (KUCEBNA, KTYP, KSKR, KMAXSTUDENTU)
      select 'A', 'P', '2026', 1 from DUAL union all select 'A', 'I', '2026', 3 from DUAL)");
  const auto first = [](TForm& form) { Click(form, "bVybrat"); };
  const InWindow graduations("FPromoce", first), matriculations("FImatrikulace", first);
  const auto pick = [](TForm& form) { Click(form, "BVyber"); };
  CHECK_SAYS(window.Work(window->MHromTerminPromoce, "FPromoceHrom", pick), "Nepodařilo se najít další vhodný termín.");
  // Two places are filled by 901 and 902. 904 and 905 find no further term and stay without one.
  CHECK(window.Studies("SIDDIPL") == "1 2   ");
  CHECK_SAYS(window.Work(window->MHromTerminImat, "FImatrHromStud", pick),
             "Přidělování termínů imatrikulací bylo dokončeno.\n\n"
             "Termín: 04.02.2027 00:00  Počet: 3\nTermín: 05.02.2027 00:00  Počet: 2");
  CHECK(window.House.Rows("select IDIMAT from IMAT2USA order by SIDENT").join("") == "33344");
  // One that is full and may go beyond its capacity takes the list when the user says so, also when he chooses it anew.
  window.House.Run("update PROMOCE_TERMIN set TSTAV = 'Y' where TIDTERMIN = 1");
  CHECK_SAYS(window.Work(window->MHromTerminPromoce, "FPromoceHrom",
                         [&](TForm& form) {
                           for (int twice = 0; twice < 2; ++twice) pick(form);
                         }),
             "bylo dokončeno.\n\nTermín: ");
  // Term 1 has one place and had been taken by 901; in state Y it accepts 904 and 905 as well
  // after the question.
  CHECK(window.Studies("SIDDIPL") == "1 2  1 1");
}

TEST_CASE(
    "ceremonies: a term goes to whom the ceremony awaits, and to others of the list only when the user wants it") {
  for (const auto& [answer, graduations, matriculations] :
       { std::tuple("Ano", "1 1    1    1 1 1", "901 902 906 910"), { "Ne", "     1      1", "902" } }) {
    CAPTURE(answer);
    // Each study stands for one reason to ask or to refuse: interrupted, other state, other kind
    // of study, dead, intern, graduated long ago or lately. The capacity of 9 keeps full terms out
    // of the matter.
    BatchWindow window(AlsoStudy(903, "SSTAV = 'P', SPSTAV = '1'") + AlsoStudy(904, "SSTAV = 'N'") +
                           AlsoStudy(905, "SDRUH = 'V'") + AlsoStudy(906, "SSTAV = 'U'") +
                           AlsoStudy(907, "SDRUH = 'C'") + AlsoStudy(908, "SOIDENT = 918") +
                           AlsoStudy(909, "SFINANCE = '11'") + AlsoStudy(910) +
                           AlsoStudy(911, "SSTAV = 'A', SDSTAV = date '2025-06-15'") +
                           AlsoStudy(912, "SSTAV = 'A', SDSTAV = date '2026-06-15'") + R"(;
      insert into OSOBA (OIDENT, OPRIJMENI, OZEMREL) values (918, 'Mrtvá', 'A');
      update STUDIUM set SROC = '1' where SIDENT in (902, 903, 904, 905, 907, 908, 909, 910); delete from IMAT2USA;
      insert into IMAT2USA (SIDENT, IDIMAT) select SIDENT, -2 from STUDIUM where SIDENT in (903, 910);
      insert into PROMOCE_TERMIN (TIDTERMIN, TTYP, TSTAV, TUCEBNA, TOD)
        select 1, 'P', 'O', 'A', date '2027-02-01' from DUAL union all select 2, 'I', 'O', 'A', date '2027-02-02' from DUAL;
      insert into PROMOCE_FAKULTA (FIDTERMIN, FFAK) select TIDTERMIN, '90010' from PROMOCE_TERMIN;
      insert into PROMOCE_KAPACITY (KUCEBNA, KTYP, KSKR, KMAXSTUDENTU) select 'A', TTYP, '2026', 9 from PROMOCE_TERMIN)",
                       { answer });
    const auto first = [](TForm& form) { Click(form, "bVybrat"); };
    const InWindow graduation("FPromoce", first), matriculation("FImatrikulace", first);
    const std::string said =
        window.Work(window->MHromTerminPromoce, "FPromoceHrom", [](TForm& form) { Click(form, "BVyber"); });
    // Those three are 901, 902 and 910; the graduate of more than a year ago is 911. With "Ne"
    // only 906, in state U, and 912, who graduated in June, get the term.
    CHECK_SAYS(said, "kteří ještě studují: 3");
    CHECK_SAYS(said, "kteří absolvovali už před více než rokem: 1");
    CHECK_SAYS(said, "má přerušené studium");
    CHECK(window.Studies("SIDDIPL") == graduations);
    CHECK_SAYS(window.Work(window->MHromTerminImat, "FImatrHromStud", [](TForm& form) { Click(form, "BVyber"); }),
               "termín imatrikulace odebrán: 1");
    // "Ne" leaves only 902, who is in his first year and was never assigned. 910 had IDIMAT -2,
    // which the question reports as a term taken away, and 901 and 906 are not in the first year.
    CHECK(window.House.Rows("select SIDENT from IMAT2USA where IDIMAT > 0 order by SIDENT").join(' ') ==
          matriculations);
  }
}

TEST_CASE(
    "who has left since the list was read gets no place at the matriculation and no study group; nobody gets a closed term") {
  BatchWindow window(R"(;
    update STUDIUM set SROC = '1'; delete from IMAT2USA;
    insert into PROMOCE_TERMIN (TIDTERMIN, TTYP, TSTAV, TUCEBNA, TOD) values (2, 'I', 'O', 'A', date '2027-02-02');
    insert into PROMOCE_FAKULTA (FIDTERMIN, FFAK) values (2, '90010');
    insert into PROMOCE_KAPACITY (KUCEBNA, KTYP, KSKR, KMAXSTUDENTU) values ('A', 'I', '2026', 9))");
  const InWindow terms("FImatrikulace", [](TForm& form) { Click(form, "bVybrat"); });
  const auto closed = [&](TForm& form) {
    Click(form, "BVyber");
    // The term is closed after it was picked and before BPracuj, so the run must look at its state
    // again instead of trusting the dialog.
    window.House.Run("update PROMOCE_TERMIN set TSTAV = 'U'");
  };
  CHECK_SAYS(window.Work(window->MHromTerminImat, "FImatrHromStud", closed), "termín mezitím někdo uzavřel");
  window.House.Run("update PROMOCE_TERMIN set TSTAV = 'O'");
  // The list is not opened anew: it still shows 901 as studying, and only a fresh look at the
  // record tells that he has ended.
  window.House.Run("update STUDIUM set SSTAV = 'Z', SZSTAV = '1' where SIDENT = 901");
  CHECK_SAYS(window.Work(window->MHromTerminImat, "FImatrHromStud", [](TForm& form) { Click(form, "BVyber"); }),
             "už skončil studium");
  CHECK(window.House.Rows("select SIDENT from IMAT2USA").join(' ') == "902");
  const auto enter = [](TForm& form) {
    Fill(form, "Ekruh", "5");
    Fill(form, "Epocet", "9");
  };
  // Reads the list again so that 901 is known to have ended, and then ends 902 behind its back.
  // Neither may get a study group.
  window.List("SIDENT > 0");
  window.House.Run("update STUDIUM set SSTAV = 'Z', SZSTAV = '1' where SIDENT = 902");
  CHECK_SAYS(window.Work(window->MHromKruhRozdel, "FKruh", enter), "už skončil studium");
  CHECK(window.Studies("SKRUH") == " ");
}

TEST_CASE("ceremonies: who has had his own day keeps it, also where terms are replaced") {
  // 901 was handed his diploma on 01.09.2025 and has a matriculation day without a term, IDIMAT 0.
  // Both days are past and must stay.
  BatchWindow window(AlsoStudy(903) + R"(;
    update STUDIUM set SDDIPLPREDAN = date '2025-09-01' where SIDENT = 901;
    delete from IMAT2USA; insert into IMAT2USA (SIDENT, IDIMAT, DATIMAT) values (901, 0, date '2025-10-21');
    insert into PROMOCE_TERMIN (TIDTERMIN, TTYP, TSTAV, TUCEBNA, TOD)
      select 1, 'P', 'O', 'A', date '2027-02-01' from DUAL union all select 2, 'I', 'O', 'A', date '2027-02-02' from DUAL;
    insert into PROMOCE_FAKULTA (FIDTERMIN, FFAK) select TIDTERMIN, '90010' from PROMOCE_TERMIN;
    insert into PROMOCE_KAPACITY (KUCEBNA, KTYP, KSKR, KMAXSTUDENTU) select 'A', TTYP, '2026', 9 from PROMOCE_TERMIN)");
  const auto first = [](TForm& form) { Click(form, "bVybrat"); };
  const InWindow graduations("FPromoce", first), matriculations("FImatrikulace", first);
  for (const bool replacing : { false, true }) {
    CAPTURE(replacing);
    const auto pick = [&](TForm& form) {
      Click(form, "BVyber");
      Named<TCheckBox>(form, "chbPrepsat").SetChecked(replacing);
    };
    const std::string said = window.Work(window->MHromTerminPromoce, "FPromoceHrom", pick) +
                             window.Work(window->MHromTerminImat, "FImatrHromStud", pick);
    // He is mentioned only when existing terms are to be replaced; without that he already counts
    // as settled and is passed over silently.
    for (const char* why : { "diplom už převzal/a 01.09.2025", "už byl/a imatrikulován/a 21.10.2025" })
      CHECK_MESSAGE((said.find(why) != std::string::npos) == replacing, said);
    // Assigning a term also writes its day: 902 and 903 get term 1 and 01.02., while 901 keeps
    // 01.09. and no term.
    CHECK(window.Studies("SIDDIPL || to_char(SDDIPLPREDAN, ' DD.MM.')") == " 01.09. 1 01.02. 1 01.02.");
    CHECK(window.House.Rows("select IDIMAT || to_char(DATIMAT, ' DD.MM.') from IMAT2USA order by SIDENT").join(' ') ==
          "0 21.10. 2 02.02. 2 02.02.");
  }
}

TEST_CASE("ceremonies: who has not graduated by his ceremony gets the next one") {
  // All three were assigned to the ceremony of 29.10.2026, which is over. Only 903 has graduated;
  // the others still have their examinations before them.
  BatchWindow window(AlsoStudy(903) + R"(;
    insert into PROMOCE_TERMIN (TIDTERMIN, TTYP, TSTAV, TUCEBNA, TOD)
      select 1, 'P', 'U', 'A', date '2026-10-29' from DUAL union all select 2, 'P', 'O', 'A', date '2027-02-01' from DUAL;
    insert into PROMOCE_FAKULTA (FIDTERMIN, FFAK) select TIDTERMIN, '90010' from PROMOCE_TERMIN;
    insert into PROMOCE_KAPACITY (KUCEBNA, KTYP, KSKR, KMAXSTUDENTU) values ('A', 'P', '2026', 9);
    update STUDIUM set SSTAV = decode(SIDENT, 903, 'A', 'U'), SIDDIPL = 1, SDDIPL = date '2026-10-29')");
  const InWindow terms("FPromoce", [](TForm& form) { Click(form, "bVybrat"); });
  LocateStudyInList(901);
  // The single choice for 901 already passes over the old term and offers term 2 first. The batch
  // then does the same for 902 without being told to replace, and 903 keeps the ceremony he had.
  window->TSIdDipl.Click();
  CHECK(window.Studies("SIDDIPL") == "2 1 1");
  window.Work(window->MHromTerminPromoce, "FPromoceHrom", [](TForm& form) { Click(form, "BVyber"); });
  CHECK(window.Studies("SIDDIPL") == "2 2 1");
}

TEST_CASE("ceremonies: who works for all faculties gives each student a term of his own") {
  BatchWindow window(AlsoStudy(903, "SFAK = '90020'") + R"(;
    insert into PROMOCE_TERMIN (TIDTERMIN, TTYP, TSTAV, TUCEBNA, TOD)
      select 1, 'P', 'O', 'A', date '2027-02-01' from DUAL union all select 2, 'P', 'O', 'A', date '2027-02-02' from DUAL;
    insert into PROMOCE_FAKULTA (FIDTERMIN, FFAK) select 1, '90010' from DUAL union all select 2, '90020' from DUAL;
    insert into PROMOCE_KAPACITY (KUCEBNA, KTYP, KSKR, KMAXSTUDENTU) values ('A', 'P', '2026', 9))");
  // The code of the whole installation in place of a faculty, together with empty filters, makes a
  // user who sees students of both faculties.
  const QScopedValueRollback faculty(CurrentFaculty, InstallationCode);
  const QScopedValueRollback everybody(CurrentRights.UFiltr, {});
  const InWindow terms("FPromoce", [](TForm& form) { Click(form, "bVybrat"); });
  CHECK_SAYS(window.Work(window->MHromTerminPromoce, "FPromoceHrom", [](TForm& form) { Click(form, "BVyber"); }),
             "termín je pro jinou fakultu");
  CHECK(window.Studies("SIDDIPL") == "1 1 ");
  LocateStudyInList(903);
  // For a single student only terms of his own faculty are offered: the first one for 903 is term
  // 2, whereas the batch had picked term 1 for the whole list.
  window->TSIdDipl.Click();
  CHECK(window.Studies("SIDDIPL") == "1 1 2");
}

TEST_CASE("a consent is added to the people of a quick selection who have none") {
  BatchWindow window(";delete from SOUHLAS2STUD");
  // The list itself still shows both studies. The consent must go by the condition of the quick
  // selection, so only 902 receives one.
  const QScopedValueRollback selection(QuickSelectionWhere, QString("SIDENT = 902"));
  const InWindow dialog("FOknoVyberHodnot02", [](TForm& form) {
    Fill(form, "editTypSouhl", "FOTO");
    Fill(form, "mInfo", " první \n\ndruhý");
    Choose(form, "rgStav", 2);
    Click(form, "bOK");
  });
  CHECK_SAYS(window.Run(window->MHromVlozSouhlasS), "Přidáno souhlasů: 1");
  CHECK_SAYS(window.Run(window->MHromVlozSouhlasS), "Přidáno souhlasů: 0");
  // The lines of the note are trimmed and empty ones dropped. One row after two runs shows that
  // the second added nothing.
  CHECK(window.House.Rows("select OIDENT, SIDENT, POPIS from SOUHLAS2STUD") == QStringList{ "912|902|první\r\ndruhý" });
}

TEST_CASE("parts of the state examination are enrolled for all whose study runs") {
  BatchWindow window(AlsoStudy(903, "SSTAV = 'A'") +
                     AlsoStudy(904, "SSTAV = 'P', SDSTAV = date '2026-09-20', SDOSTAV = date '2027-08-31'") +
                     AlsoStudy(905) + AlsoStudy(906, "SPLAN = 'VOLBA'") + R"(;
    delete from ZKOUS; delete from SZZKOUS; update STUDIUM set SSMIPOSLSZ = 'A' where SIDENT = 905;
    insert into SZZKOUS (SID, POVINN, VZNIK, DT) select SIDENT, 'SZINF', sysdate, sysdate from STUDIUM;
    insert into ZKOUS (ZIDENT, ZPOVINN, ZMARX, ZNSEM, ZSKR, ZSEM, ZTYP, ZVYSL, ZSPLSEM, ZSPLCELK, ZDT)
    values (905, 'INF101', 1, 1, '2026', '1', 'K', '2', 'S', 'S', sysdate);
    insert into POVINN (POVINN, VPLATIOD, VPLATIDO, PSKUPINA, VSMINLIMIT) values ('SZVOL', '1348', '9999', 'M', -1);
    insert into PSKUP (POVINN, PSPOVINN, PSOD, PSDO) values ('SZVOL', 'SZINF', '1348', '9999');
    insert into PSKUP (POVINN, PSPOVINN, PSOD, PSDO) values ('SZVOL', 'INF101', '1348', '9999');
    insert into POVINNSZ (POVINN, PLANKOD) values ('SZVOL', 'VOLBA');
    insert into ZKOUS (ZIDENT, ZPOVINN, ZMARX, ZNSEM, ZSKR, ZTYP, ZSPLCELK) values (906, 'INF101', 1, 1, '2025', '1', 'N'))");
  window.House.SetNow("2026-12-21 18:00:00");
  // The result on which 905 relied turns into a failure at a later time, while his SSMIPOSLSZ
  // still says 'A'. The run must go by the results and refuse him.
  window.House.Run(
      "update ZKOUS set ZVYSL = '4', ZSPLSEM = 'N', ZSPLCELK = 'N', ZDT = sysdate");  // corrected on the web
  const QTemporaryDir folder;
  const QScopedValueRollback open(OpenOnDesktop, decltype(OpenOnDesktop)([](const QUrl&) { return true; }));
  const QScopedValueRollback choice(AtDialog, decltype(AtDialog)([&](CommonDialog& dialog) {
                                      static_cast<FileDialog&>(dialog).FileName = folder.filePath("chyby.txt");
                                      return true;
                                    }));
  const QScopedValueRollback semester(AtModal, decltype(AtModal)([](TForm& form) { form.ModalResult = mrOk; }));
  QTimer user;
  QString announced, outcome;
  // The command keeps control until its progress window is closed, so a timer plays the user. It
  // notes each text, confirms when BPracuj is enabled, and closes the window once the text is no
  // longer a count of students.
  user.callOnTimeout([&] {
    TFPokrok& progress = TFPokrok::The();
    if (!progress.Visible() || progress.LCoDelam.Text().isEmpty()) return;
    outcome = progress.LCoDelam.Text();
    if (progress.BPracuj.Enabled()) {
      announced = outcome;
      return progress.BPracuj.Click();
    }
    if (!outcome.startsWith("Studentů")) progress.BZmiz.Click();  // on a busy computer the batch has yet to begin
  });
  user.start(1);
  Fire(window->MHromStudZapisSZ.OnClick, nullptr);
  CHECK(outcome == "HOTOVO");
  CHECK(window.House.Rows("select ZIDENT from ZKOUS where ZPOVINN = 'SZINF' order by 1") ==
        QStringList{ "901", "902" });
  const std::string protocol = FromCodePage(LoadFile(folder.filePath("chyby.txt")), 1250).toStdString();
  CHECK_SAYS(protocol, "[905]: už nesmí složit všechny (zbývající) části SZ");
  CHECK_SAYS(protocol, "[903]: zanechal nebo absolvoval");
  CHECK_SAYS(protocol, "[904]: přerušené studium");

  // Discards what the first run said, so that the next check can be met only by the second one.
  window.Main.Said.Take();
  window.House.Run("delete from ZKOUS where ZIDENT = 901 and ZPOVINN = 'SZINF'");  // a part that he does not take
  Fire(window->MHromStudZapisSZ.OnClick, nullptr);
  CHECK_SAYS(window.Main.Said.Take(), "bylo smazáno: SZINF");

  window.House.Run("delete from ZKOUS where ZPOVINN = 'SZINF'");
  ExamCheckSettings.ROK = 2027;  // chosen by "Kam nové zkoušky"
  Fire(window->MHromStudZapisSZ.OnClick, nullptr);
  CHECK_SAYS(announced.toStdString(), "do akad. roku 2027/2028");
  // For the later year 904 is enrolled too, since his interruption ends on 31.08.2027, before that
  // year begins. The year of study written to the examination is one above the present one.
  CHECK(window.House.Rows("select ZIDENT, ZSKR, ZROC - SROC from ZKOUS join STUDIUM on SIDENT = ZIDENT"
                          " where ZPOVINN = 'SZINF' order by 1") ==
        QStringList{ "901|2027|1", "902|2027|1", "904|2027|1" });
}
