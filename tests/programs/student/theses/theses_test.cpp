/*
 * Drives the theses tab of the student window and the list of theses to assign, with a test
 * database behind them, and checks the stored rows as well as the messages shown. A test changes
 * rows through its ThesisHouse, often while a window is open, to play a colleague who works at the
 * same time. Modal forms are answered by AtModal, which has to be set before the click that opens
 * the form, since that click returns only after the form has ended. Questions take their answers
 * from the texts given to RunningWindow or ShownMessages. Rows changed behind the window reach it
 * only with MObnovaClick or a newly opened list, and several tests depend on that gap. The later
 * cases call the archiving and reward functions directly, without a window.
 */
#include "domain/theses/theses.h"

#include "domain/filters/filter_slots.h"
#include "domain/theses/theses_grid.h"
#include "domain/theses/thesis_window.h"
#include "failing_statement.h"
#include "programs/student/theses/supervisor_rewards.h"
#include "programs/student/theses/thesis_archiving.h"
#include "programs/student/window/list_refresh.h"
#include "shell/session_state.h"
#include "user_hand.h"
#include "window_hand.h"

// The study has to be in the student list, otherwise REQUIRE ends the test here. The pending
// messages are processed so that the tab has settled before a test presses its buttons.
static void ShowThesesOf(int study) {
  REQUIRE(LocateStudyInList(study));
  FStudent->NastavActivePage(FStudent->TSDipl);
  ProcessMessages();
}

// Assigns through the real button and list, for the study now shown. What is passed as meanwhile
// runs after the list has found its row and before the assignment is pressed, so it acts as
// another user's change that the list has not read.
static void AssignFromList(
    int thesis, const std::function<void()>& meanwhile = [] {}) {
  AtModal = [&](TForm& form) {
    auto& list = dynamic_cast<TDiplGrid&>(form);
    CHECK(list.QDipl.Locate({ "DID" }, { QString::number(thesis) }));
    meanwhile();
    list.BPridelit.Click();
    // A refused assignment leaves the list open, so it is cancelled here; otherwise the click on
    // BDiplNovy would not return.
    if (!list.Assigned) list.ModalResult = mrCancel;
  };
  FStudent->BDiplNovy.Click();
  // The handler refers to this function's parameters, which are gone after the return, so it must
  // not stay set for a later form.
  AtModal = {};
}

// The refusals come one after another on the same two theses, and before each the obstacle of the
// previous one is removed. A message therefore belongs to the one condition that has just been
// broken.
TEST_CASE("theses: a free thesis of the right type and faculty is assigned once") {
  ThesisHouse house(
      "insert into DIPLOBOR (DID, OBOR) values (802, 'BINF'); insert into DIPLOBOR (DID, OBOR) values (803, 'BHIS');"
      "update DIPL set DTEMA = DNAZEV, DNAZEV = null where DID = 802");
  RunningWindow window;
  ShowThesesOf(901);
  // Study 901 already holds thesis 801, so a second one is refused for it.
  CHECK(ErrorsShown([] { AssignFromList(802); }).starts_with("Student má již přiřazenou závěrečnou"));
  ShowThesesOf(902);
  AssignFromList(803);
  CHECK(window.Said.Take().ends_with("špatný typ práce nebo fakulta."));
  // The supervisor's limit is lowered only after the list is open, so the check has to read it at
  // the moment of assignment. With the limit at 2 the next attempts get past it and fail for other
  // reasons.
  AssignFromList(802, [&] { house.Run("update UCITNUM set UMAXPRACVEDOUCI = 1"); });
  CHECK(window.Said.Take().ends_with("pro vedoucího / oponenta."));
  house.Run("update UCITNUM set UMAXPRACVEDOUCI = 2");
  // The thesis goes to 901 while 902 is choosing it. Besides the message, the row is checked: the
  // late assignment must not overwrite the first.
  AssignFromList(802, [&] { house.Run("update DIPL set DIDENT = 901 where DID = 802"); });
  CHECK(window.Said.Take().starts_with("Práce je již přidělena jinému studentovi!"));
  CHECK(house.Thesis(802, "DIDENT") == "901");

  house.Run("update DIPL set DIDENT = null where DID = 802; update STUDIUM set SSTAV = 'Z' where SIDENT = 902");
  CHECK(ErrorsShown([] { AssignFromList(802); }).starts_with("Student zanechal studia"));
  house.Run("update STUDIUM set SSTAV = 'S' where SIDENT = 902");
  // The list still holds type B when the row becomes D. The answer has to be that somebody changed
  // the row, not that the type is wrong.
  AssignFromList(802, [&] { house.Run("update DIPL set DTYP = 'D' where DID = 802"); });
  CHECK(window.Said.Take().starts_with("Práci mezitím změnil jiný uživatel."));
  house.Run("update DIPL set DTYP = 'B' where DID = 802");
  // With no obstacle left, the assignment stores the student, the lock Z and today's date, and
  // takes the thesis's row out of DIPLOBOR. The row of 803 stays, which shows that the delete is
  // limited to the assigned thesis.
  AssignFromList(802);
  CHECK(window.Said.Take() == "");
  CHECK(house.Thesis(802, "DIDENT, DZAMEK, DDZADANO") == "902|Z|2026-12-21 00:00:00");
  CHECK(house.Rows("select DID from DIPLOBOR order by DID") == QStringList{ "803" });
  CHECK(window->QDiplS["NAZEV"].Text() == "Stromy");  // its topic: the title comes later

  // Prepares the way back: DOBOR is the field of study that must return to DIPLOBOR when 802 is
  // released. The other theses go to 902 as well, so that the tab has a row before and a row after
  // the one that disappears.
  house.Run(
      "update DIPL set DOBOR = 'BINF', DDVYPSANO = date '2026-09-01' where DID = 802;"
      "update DIPL set DIDENT = 902 where DID <> 802");
  window->MObnovaClick();
  window->QDiplS.Locate({ "DID" }, { "802" });
  ShownMessages said({ "Ano" });
  window->BDiplZrus.Click();
  CHECK(window->QDiplS["DID"].Text() == "803");  // the next one
  CHECK(house.Rows("select DID, OBOR from DIPLOBOR order by DID") == QStringList{ "802|BINF", "803|BHIS" });
}

// BNeprNext brings the list to 802. The row is then given to 902 behind the list's back, so the
// deletion must go by the table and not by what the list has read. A second list, opened after the
// thesis is free again, does delete it.
TEST_CASE("theses: the list deletes only a thesis that is still free") {
  ThesisHouse house;
  ShownMessages said({ "Ano" });
  TDiplGrid list({});
  list.BNeprNext.Click();
  house.Run("update DIPL set DIDENT = 902 where DID = 802");
  ErrorsShown([&] { list.BZrusit.Click(); });
  CHECK(house.Thesis(802, "DIDENT") == "902");
  house.Run("update DIPL set DIDENT = null where DID = 802");
  TDiplGrid again({});
  again.BNeprNext.Click();
  again.BZrusit.Click();
  CHECK(house.Rows("select DID from DIPL order by DID") == QStringList{ "801", "803" });
}

// 801 has a DANAZEV and is outside the filter, so the list opens on 802. Saving a name there takes
// 802 out of the filter too, and Next must then reach 803 without skipping it or starting again
// from the top.
TEST_CASE("theses: one that leaves the filter by its save is followed by the row below") {
  ThesisHouse house("update DIPL set DANAZEV = 'Graphs' where DID = 801");
  CurrentFilters[tbDIPL].AktualniSQLFiltr = QStringList("DANAZEV is null");
  TDiplGrid list({});
  AtModal = [](TForm& form) {
    Fill(form, "eDANazev", "Trees");
    Click(form, "BtnOK");
  };
  list.BOprava.Click();
  AtModal = {};
  CHECK(house.Thesis(802, "DANAZEV") == "Trees");
  list.QDipl.Next();
  CHECK(list.QDipl["DID"].Text() == "803");
}

TEST_CASE("theses: the state moves with its dates, and the assignment's file goes only with a stored change") {
  // Both 801 and 802 have a file in DIPL2DOC. The count may fall from 2 to 1 but no further,
  // because the file of 802 is not concerned by what happens to 801.
  ThesisHouse house(ThesisConfig("zadani_jako_soubor", "1") +
                    "update DIPL set DZAMEK = 'Z', DDPOTVRZENO = sysdate where DID = 801;"
                    "update PARAMS set PADIPLDOHIST = 'T';"
                    "insert into DIPL2DOC (DID, FID, FTYP) values (801, 1, 'ZA');"
                    "insert into DIPL2DOC (DID, FID, FTYP) values (802, 2, 'ZA')");
  RunningWindow window;
  ShowThesesOf(901);
  // Answers the choice of state with the given text and returns what is stored afterwards: lock,
  // date assigned, date confirmed and the number of files. "Z|10.10.|21.12.|2" is a confirmed
  // thesis with both files still there.
  const auto choose = [&](const QString& state) {
    ShownMessages said({ state });
    window->BDiplPotvrd.Click();
    return house.Thesis(801, "DZAMEK, To_Char(DDZADANO, 'DD.MM.'), To_Char(DDPOTVRZENO, 'DD.MM.')") + "|" +
           house.Value("select count(*) from DIPL2DOC");
  };
  // The window has not been refreshed, so it still takes the thesis for an open one. The change
  // must fail at the table, and the file must survive the failed change.
  house.Run("update DIPL set DUZAVRENO = 'V' where DID = 801");  // by a colleague
  CHECK(choose("Práce zadána") == "Z|10.10.|21.12.|2");
  // Now the window is refreshed and knows that the thesis is closed or, in the second pass,
  // defended. Neither lets the state go back.
  for (const char* ended : { "DUZAVRENO = 'V'", "DUZAVRENO = null, DOBHAJOBA = 'O'" }) {
    house.Run(QString("update DIPL set ") + ended + " where DID = 801");
    window->MObnovaClick();
    CHECK(choose("Práce zadána") == "Z|10.10.|21.12.|2");
  }
  house.Run("update DIPL set DOBHAJOBA = null where DID = 801");
  window->MObnovaClick();
  // Each step back clears the dates that belong to the states it leaves: from Z to A the
  // confirmation goes and 10.10. stays, and in the next step the lock and the date of assignment
  // go too. The file goes with the first step.
  CHECK(choose("Práce zadána") == "A|10.10.||1");
  CHECK(choose("Řešitel přihlášen") == "|||1");
  WebAppUrl.clear();
  // With the assignment kept as a file and no address of the web application, the confirmation is
  // refused and the row stays as it was. Once the setting is deleted and the parameters are loaded
  // again, the same choice stores Z and fills both dates with today, 21.12.
  CHECK(choose("Práce potvrzena (stud. oddělením)") == "|||1");  // nobody prints the assignment
  house.Run("delete from WCONFIG where CNAME = 'zadani_jako_soubor'");
  LoadFacultyParams();
  CHECK(choose("Práce potvrzena (stud. oddělením)") == "Z|21.12.|21.12.|1");

  ShownMessages said({ "Ano" });
  // A thesis that was handed in, or whose defence ended with N, can be released neither by the
  // button nor by choosing the state of a mere applicant; the lock stays Z both times.
  for (const char* done : { "DDODEVZDANI = sysdate", "DDODEVZDANI = null, DOBHAJOBA = 'N'" }) {
    house.Run(QString("update DIPL set %1 where DID = 801").arg(done));
    CHECK(ErrorsShown([&] { window->BDiplZrus.Click(); }).find("už odevzdal nebo obhajoval") != std::string::npos);
    CHECK(choose("Řešitel přihlášen").startsWith("Z|"));  // nor is he set free by this way
  }
  // Releasing clears the student, the lock, the date of assignment and the deadline. As
  // PADIPLDOHIST is T, a row in HIST keeps who had the thesis and its title.
  house.Run("update DIPL set DOBHAJOBA = null, DDTERMINODEVZDANI = date '2027-05-15' where DID = 801");
  window->BDiplZrus.Click();
  CHECK(house.Thesis(801, "DIDENT, DZAMEK, DDZADANO, DDTERMINODEVZDANI") == "|||");
  CHECK(house.Rows("select HIDENT, HPODTYP, HPOZN from HIST where HTYP = 'R'") == QStringList{ "901|B|Grafy" });
}

// The defence stands among the examinations before any thesis carries it. It has to be copied to
// the thesis when only one can be meant, whichever action makes that so: confirming, assigning,
// archiving another one or copying. A failed defence, result 4, leaves both fields empty in the
// same situations.
TEST_CASE("theses: a defence that was entered before it was clear of which thesis is noted at the only one") {
  for (const bool passed : { true, false }) {
    ThesisHouse house(QString(R"(
      delete from ZKOUS;
      insert into ZKOUS (ZIDENT, ZMARX, ZNSEM, ZTYP, ZVYSL, ZSPLSEM, ZDATUM)
        select SIDENT, '00001', '1', 'D', '%1', '%2', date '2026-12-01' from STUDIUM where SIDENT in (901, 902);
      update DIPL set DZAMEK = null where DID = 801)")
                          .arg(passed ? "1" : "4", passed ? "S" : "N"));
    const QString result = passed ? "|O|2026-12-01 00:00:00" : "||";
    const auto theses = [&] { return house.Rows("select DIDENT, DOBHAJOBA, DDUSPECH from DIPL order by DID"); };
    // 801 gets the result when its state is confirmed, and 802 when it is assigned to 902. 803 has
    // no student and stays empty.
    RunningWindow window({ "Práce potvrzena (stud. oddělením)" });
    ShowThesesOf(901);
    window->BDiplPotvrd.Click();
    ShowThesesOf(902);
    AssignFromList(802);
    CHECK(theses() == QStringList{ "901" + result, "902" + result, "||" });

    // Now 901 has two theses without a result. Archiving 802 leaves 801 as the only one still
    // open, so the defence is noted at 801 and not at the thesis being archived.
    house.Run("update DIPL set DIDENT = 901, DOBHAJOBA = null, DDUSPECH = null where DID in (801, 802)");
    ShowThesesOf(901);
    REQUIRE(window->QDiplS.Locate({ "DID" }, { "802" }));
    // Chooses the reason P by keyboard. The messages have to be processed first so that the form
    // is ready to take the keys.
    AtModal = [](TForm&) {
      ProcessMessages();
      Type("P");
      Press("Enter");
    };
    window->btnArchivace.Click();
    CHECK(theses() == QStringList{ "901" + result, "901||", "||" });

    // It was archived by then, and is copied.
    house.Run("update DIPL set DOBHAJOBA = null, DDUSPECH = null, DUZAVRENO = 'W', DEXPORT = 'N' where DIDENT = 901");
    // Both older theses of 901 are closed with W, so the new copy is the only one the defence can
    // belong to. It appears as the fourth row and carries the result, while the archived ones stay
    // empty.
    TDiplEdit copy({ .Thesis = 801, .Copy = ThesisCopy::SameStudent, .Faculty = "90010" });
    copy.BtnOK.Click();
    CHECK(theses() == QStringList{ "901||", "901||", "||", "901" + result });
  }
}

TEST_CASE("theses: a topic without a supervisor takes the doctoral student's") {
  // Thesis 801 has no supervisor and the study names 00013. Moving the thesis to the assigned
  // state has to fill in that person.
  ThesisHouse house(
      "insert into KVIRREAL (KVIR_ID, KROK, STAV) values (17109, 0, 'A');"
      "update STUDIUM set SDRUH = 'D', SUCIT = '00013' where SIDENT = 901;"
      "update DIPL set DTYP = 'I', DZAMEK = null, DVEDOUCI = null where DID = 801");
  RunningWindow window({ "Práce zadána" });
  ShowThesesOf(901);
  window->BDiplPotvrd.Click();
  CHECK(house.Thesis(801, "DZAMEK, DVEDOUCI") == "A|00013");

  // A new one is listed since today; the study names him only from its next edit on.
  house.Run(
      "insert into ZAM2STUDIUM (ID, SIDENT, ZAMKOD, TYP, DDO) values (0, 901, '00013', 'S', trunc(sysdate) - 1);"
      "insert into ZAM2STUDIUM (ID, SIDENT, ZAMKOD, TYP, DOD) values (0, 901, '00021', 'S', trunc(sysdate));"
      "update DIPL set DIDENT = null, DZAMEK = null, DVEDOUCI = null where DID = 801;"
      "update DIPL set DTYP = 'I', DVEDOUCI = '00013' where DID = 802");
  window->MObnovaClick();
  AssignFromList(802);
  CHECK(window.Said.Take().ends_with("vedoucí se neshoduje se školitelem."));
  AssignFromList(801);
  CHECK(house.Thesis(801, "DIDENT, DVEDOUCI") == "901|00021");
}

TEST_CASE("theses: a rigorous study is offered only the person's own defended thesis, and a wrong copy goes again") {
  // Study 902 becomes a rigorous one of person 911. All theses are marked as defended, so only the
  // owner can tell them apart: 802 is moved to study 4 and must not be offered, which leaves 801
  // as the source.
  ThesisHouse house(
      "update STUDIUM set SOIDENT = 911, SDRUH = 'R', SKONECRIGO = 'D' where SIDENT = 902;"
      "update DIPL set DTYP = 'D', DOBHAJOBA = 'O'; update DIPL set DIDENT = 4 where DID = 802");
  RunningWindow window({ "2026  Grafy" });
  ShowThesesOf(902);
  QString source;
  // The same handler serves the editor and the forms that its two buttons may open, and cancels
  // them all. The failure count of the session is compared because a statement that fails behind
  // these buttons need not show in any other way.
  AtModal = [&](TForm& form) {
    if (auto* editor = dynamic_cast<TDiplEdit*>(&form)) {
      source = editor->Q1Dipl["DKOPIEDID"].Text();
      const int failures = MainSession().Failures();
      editor->btObor.Click();
      editor->btNObor.Click();
      CHECK(MainSession().Failures() == failures);
    }
    form.ModalResult = mrCancel;
  };
  CHECK(window->bDiplKopieRigo.Visible());
  window->bDiplKopieRigo.Click();
  CHECK(source == "801");

  // The copy has a date of handing in, which keeps an ordinary thesis from being released, yet
  // this one of type G goes and keeps its result U. It also has DOBOR and DDVYPSANO like the
  // thesis released in the first test, but must not return to DIPLOBOR.
  house.Run(
      "update DIPL set DIDENT = 902, DTYP = 'G', DZAMEK = 'Z', DOBHAJOBA = 'U', DDODEVZDANI = date '2026-05-10',"
      " DDVYPSANO = date '2025-09-01', DOBOR = 'BINF' where DID = 803; delete from DIPLOBOR");
  window->MObnovaClick();
  ShownMessages said({ "Ano" });
  window->BDiplZrus.Click();
  CHECK(house.Thesis(803, "DIDENT, DOBHAJOBA") == "|U");
  CHECK(house.Value("select count(*) from DIPLOBOR") == "0");  // nobody is to choose it
}

TEST_CASE("theses: archiving and finalisation are done and taken back from the tab") {
  ThesisHouse house;
  // The answers are used in order by the presses that would take something back: no and then yes
  // for the archiving, no and then yes for the finalisation.
  RunningWindow window({ "Ne", "Ano", "Ne", "Ano" });
  ShowThesesOf(901);
  int answer = mrNo;
  AtModal = [&](TForm& form) {
    // The list of errors is ended with whatever answer holds at that moment. The other form that
    // comes here asks for the reason, which is chosen by keyboard.
    if (form.Name == "SeznamChyb") return void(form.ModalResult = answer);
    ProcessMessages();
    Type("P");
    Press("Enter");
  };
  const auto click = [&](TButton& button) {
    CHECK(button.Enabled());
    button.Click();
    return house.Thesis(801, "DUZAVRENO, DEXPORT, DNEDOKONCENIDUVOD");
  };
  CHECK(click(window->btnArchivace) == "W|N|P");
  CHECK_FALSE(window->btnFinalizace.Enabled());
  CHECK_FALSE(window->BDiplZrus.Enabled());
  // The student has left, so the question begins with that warning. It is answered with no, and
  // the thesis stays archived with its reason.
  house.Run("update STUDIUM set SSTAV = 'Z' where SIDENT = 901");
  CHECK(click(window->btnArchivace) == "W|N|P");
  CHECK(window.Said.Take().find("Student zanechal studia.") == 0);
  house.Run("update STUDIUM set SSTAV = 'S' where SIDENT = 901");
  CHECK(click(window->btnArchivace) == "||");
  CHECK(window.Said.Take() == "Práce už je archivovaná. Opravdu ji chcete znovu otevřít ?");
  CHECK(click(window->btnFinalizace) == "||");  // it has no result, and the user does not insist
  // With mrYes the same list of errors no longer stops the finalisation. It is started by a double
  // click, whose second half would meet a button that by then means the opposite.
  answer = mrYes;
  ClickAt(window->btnFinalizace, { 5, 5 }, true);
  CHECK(house.Thesis(801, "DUZAVRENO") == "V");  // the second click has not taken it back
  CHECK(window->btnFinalizace.Text() == "Zrušit finalizaci");
  CHECK(click(window->btnFinalizace) == "V||");  // pressed for one student after the other
  CHECK(click(window->btnFinalizace) == "||");
}

TEST_CASE("theses: a leaving student's theses are archived or freed, and those that cannot be are named") {
  // The new rows get the numbers 804 to 808 in the order of the inserts, and DPOZNREFER repeats
  // the number for the reader. 806 belongs to study 902 and has the same dates as 802, so it shows
  // that another student's thesis is left alone.
  ThesisHouse house(
      "insert into DIPL (DPOZNREFER, DIDENT, DZAMEK, DFAK, DTYP, DDOBHAJOBA)"
      " values ('804', 901, 'Z', '90010', 'B', date '2026-12-01');"
      "insert into DIPL (DPOZNREFER, DIDENT, DZAMEK, DFAK, DTYP, DDODEVZDANI)"
      " values ('805', 901, 'Z', '90010', 'B', sysdate);"
      "insert into DIPL (DPOZNREFER, DIDENT, DZAMEK, DFAK, DTYP) values ('806', 902, 'Z', '90010', 'B');"
      "insert into DIPL (DPOZNREFER, DIDENT, DFAK, DTYP, DUZAVRENO) values ('807', 901, '90010', 'B', 'V');"
      "insert into DIPL (DPOZNREFER, DIDENT, DFAK, DTYP, DNAZEV, DDODEVZDANI)"
      " values ('808', 901, '90010', 'B', 'Lesy', sysdate);"
      "update DIPL set DIDENT = 901 where DID = 802; update DIPL set DIDENT = 901, DZAMEK = 'A' where DID = 803;"
      "update DIPL set DDPRIHLASEN = date '2026-10-05', DDZADANO = date '2026-10-12',"
      " DDTERMINODEVZDANI = date '2027-05-15' where DID in (802, 803, 806)");
  QStringList notes;
  // Both calls add to the same list of notes, so the positions checked below depend on the order
  // of the calls.
  ArchiveStudyTheses({ .Study = 901, .KeptFaculties = "*90020*", .Date = QDate(2026, 12, 1), .Notes = &notes });
  ReleaseStudentFromTheses(901, &notes);
  // 801 is archived with reason Z and 802 loses its student. 804, 805 and 808 stay with 901 and
  // are the three named in the notes, for a planned defence, for work handed in and for an
  // unconfirmed assignment. 807 was closed before and needs no note.
  CHECK(house.Rows("select DID, DIDENT, DNEDOKONCENIDUVOD from DIPL order by DID").join(' ') ==
        "801|901|Z 802|| 803|901| 804|901| 805|901| 806|902| 807|901| 808|901|");
  // Only the freed 802 loses its dates. 801 and 803 stay with their student and keep them, and so
  // does 806 of the other study.
  CHECK(
      house
          .Rows(
              "select DID from DIPL where coalesce(DDPRIHLASEN, DDZADANO, DDTERMINODEVZDANI) is not null order by DID")
          .join(' ') == "801 803 806");
  REQUIRE(notes.size() == 3);
  CHECK(notes[2].endsWith("zadání není potvrzené: Lesy"));
  CHECK(notes[0].endsWith("(ID 805): Student již práci odevzdal."));
  CHECK(notes[1].endsWith("plánované obhajoby: 804"));
}

TEST_CASE("theses: a reward is made whole or not at all, and divided equally") {
  ThesisHouse house(
      "update STUDIUM set SDRUH = 'D', SUCIT = '00021';"
      "insert into WCONFIG (CMODUL, CNAME, CFAK, CVALUE) values ('odmeny', 'konf', '90010', '1.5')");
  const QString shares = "select OPIDENT, OPCASTKA, OPCASTKAREF from ODMENAPODIL order by OPIDENT";
  // Makes the first statement fail, then the second and so on, until a run gets through untouched.
  // After every failed run ODMENA must be empty, so no step may leave a part of the reward behind.
  for (int n = 1;; ++n) {
    QStringList errors;
    bool made = false;
    {
      const FailingStatement failing(house, n);
      made = OdmenySkolitelum(901, &errors);
      // A run that fails although the planned failure was not reached has another cause. Without
      // this check the loop would go on for ever.
      REQUIRE((made || failing.Reached()));
    }
    if (made) break;
    CHECK(house.Value("select count(*) from ODMENA") == "0");
  }
  CHECK(house.Rows(shares) == QStringList{ "00021|100|" });
  house.Run(
      "update ODMENA set OSUMA = 10000;"
      "insert into ODMENAPODIL (OPID, OPIDENT, OPVZTAH) values (901, '00013', 'E');"
      "insert into ODMENAPODIL (OPID, OPIDENT, OPVZTAH) values (901, '00022', 'E')");
  CHECK(OdmenySkolitelum(901));
  // Three people share, so each gets 100 / 3 = 33 whole percent, and 33 percent of 10000 is 3300.
  // The supervisor 00021 gets that amount times the configured 1.5, which is 4950.
  CHECK(house.Rows(shares).join(' ') == "00013|33|3300 00021|33|4950 00022|33|3300");
}

TEST_CASE("theses: a publication is entered, and deleted unless a doctoral plan counts on it") {
  ThesisHouse house;
  RunningWindow window({ "Ano" });
  ShowThesesOf(901);
  // Fills the form by keyboard as a user would. Where Tab lands in a combo box, a second Tab
  // passes over it, so that the next text goes into the field meant for it.
  AtModal = [](TForm& form) {
    ProcessMessages();
    for (const char* text : { "C", "2026", "Článek" }) {
      Type(text);
      Press("Tab");
      if (dynamic_cast<TComboBox*>(form.ActiveControl)) Press("Tab");
    }
    Press("Enter");
  };
  window->BPublikNovy.Click();
  const QString listed = "select PUTYP, PUROKV, PUNAZEVCAST from PUBLIKACE where PUSIDENT = 901";
  house.Run("insert into PHD_PAR (PUID) select PUID from PUBLIKACE");
  CHECK(ErrorsShown([&] { window->BPublikZrus.Click(); }).starts_with("Publikaci není možné odstranit"));
  CHECK(house.Rows(listed) == QStringList{ "C|2026|Článek" });
  house.Run("delete from PHD_PAR");

  // Of a graduate whose data have been sent, as long as it stands on his supplement.
  house.Run("update STUDIUM set SSTAV = 'A', SDKONTRTISKDIPL = date '2026-12-12' where SIDENT = 901");
  // The value is set in the bound field itself, so it does not depend on how the box stood before.
  // The warning must come for T and stay away for the empty value.
  for (const char* printed : { "", "T" }) {
    AtModal = [&](TForm& form) {
      Named<TDBCheckBox>(form, "chbPUTisk").BoundField()->Set(printed);
      Click(form, "BOK");
    };
    window->BPublikOprava.Click();
    CHECK((window.Said.Take().find("byly odeslány už 12.12.2026") != std::string::npos) == (*printed != 0));
  }
  // The last pass of the loop left the publication marked T, so deleting it warns as well. It only
  // warns: the row is gone afterwards.
  window->BPublikZrus.Click();
  CHECK(window.Said.Take().find("byly odeslány už 12.12.2026") != std::string::npos);
  CHECK(house.Rows(listed).isEmpty());
}
