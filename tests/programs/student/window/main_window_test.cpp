/*
 * Checks the student window as a whole: what rights, role, faculty and study let the user do, how
 * the window reacts when the database moves on under it, and how keys, tools and closing behave.
 * Rights and faculty are shared session state, and SetupStudentWindow carries them over to the
 * controls, so a test sets the state first and then calls it again. Changes by other people are
 * played by statements run through TestHouse while the window is open. The next command then has
 * to notice them, and MPocet serves as that command in several tests.
 */
#include <doctest/doctest.h>
#include <QScopedValueRollback>

#include "domain/checks/check_settings.h"
#include "platform/ui/screen.h"
#include "programs/other_role.h"
#include "programs/start/login_window.h"
#include "programs/start/post_login_setup.h"
#include "programs/start/role_choice.h"
#include "programs/student/record/new_year_preparation.h"
#include "programs/student/record/study_editability.h"
#include "programs/student/student_window.h"
#include "programs/student/window/keys_and_closing.h"
#include "programs/student/window/study_tabs.h"
#include "programs/student/window/window_rights.h"
#include "shell/form_edit_modes.h"
#include "shell/organisation_settings.h"
#include "shell/rights.h"
#include "shell/session_registration.h"
#include "shell/session_state.h"
#include "shown_messages.h"
#include "test_house.h"

// The window is set up several times in one session with different rights. What an earlier role
// was allowed must not remain after the next setup, and what it was refused must be able to come
// back.
TEST_CASE("student window: rights decide what a role may use until the next one") {
  TestHouse house;
  StudentWindow window;
  CurrentRights.URec[tbSTUD] = 1 | 2 | 4 | 8;
  CurrentRights.URec[tbZKOUS] = 1;
  SetupStudentWindow();
  CHECK(window->MStEdit.Enabled());
  CHECK(window->TStEdit.Tag == 100);
  CHECK(window->MStZrus.Enabled());
  CHECK(window->MStKontrola.Enabled());
  CHECK_FALSE(window->MZkNovaPredm.Enabled());

  // Each table keeps only the lowest bit and examinations lose even that, while the separate
  // permissions are taken away one by one. The commands that need more have to go off, although
  // the first role had them.
  CurrentRights.URec.fill(1);
  CurrentRights.URec[tbZKOUS] = 0;
  CurrentRights.akStat = CurrentRights.akPisemnosti = false;
  CurrentRights.StudPolozkyPsat = 0;
  CurrentRights.akSPrezkumy = CurrentRights.akStipendia = 2;  // to look at
  SetupStudentWindow();
  CHECK_FALSE(window->MStat.Enabled());
  // ApplyTagRights switches controls when the window changes between its modes. It must not switch
  // on what the role has lost, so both levels are tried on the same controls.
  for (const int level : { 2, 1 }) {  // neither editing nor browsing gives it back
    ApplyTagRights(*FStudent, level);
    CHECK_FALSE(window->MStEdit.Enabled());
    CHECK_FALSE(window->MStKontrola.Enabled());
    CHECK_FALSE(window->mniPsemnosti1.Enabled());
    CHECK_FALSE(window->mniHromadndoruen1.Enabled());
    CHECK_FALSE(window->Spisovsluba1.Enabled());
    CHECK_FALSE(window->mniHromadnzpracovnspisovsluby1.Enabled());
    CHECK_FALSE(window->mniHromadnaVerifikaceDS.Enabled());
    CHECK_FALSE(window->MZaznamenaniDPMS.Enabled());
    for (TButton* ofRecord : { &window->bZamekZapis, &window->bDalsiPokusZZ, &window->bDalsiPokusZK, &window->btnPRSE,
                               &window->btnTiskPoplatku, &window->bSPTiskRozhodnuti, &window->BsmazatChybu }) {
      CAPTURE(ofRecord->Name);
      // The record is said to allow the button, yet the missing right has to win.
      EnableAllowed({ *ofRecord }, true);  // nor does a record that would allow it
      CHECK_FALSE(ofRecord->Enabled());
    }
  }
  CurrentRights.akPisemnosti = true;
  SetupStudentWindow();
  CHECK((window->mniPsemnosti1.Enabled() && window->mniHromadndoruen1.Enabled()));
  CurrentRights.akPisemnosti = false;
  // akPisemnosti is off again, so here the letters are opened by the right to fees alone. The
  // menus come back as wholes, but the items inside are still judged singly: SMLOUVA stays off and
  // POZVPROM is on.
  CurrentRights.URec[tbPOPLATKY] = 1 | 2;  // an officer of fees writes to students, too
  SetupStudentWindow();
  CHECK((window->mniPsemnosti1.Enabled() && window->mniHromadndoruen1.Enabled()));
  for (const TMenuItem* letter : window->mniPsemnosti1.Items()) {
    if (letter->Hint == "SMLOUVA") CHECK_FALSE(letter->Enabled());
    if (letter->Hint == "POZVPROM") CHECK(letter->Enabled());
  }

  // These are the rights to studies with which MStZrus was enabled at the start of the test. Here
  // the faculty is that of the whole university, and that alone has to turn the deletion off.
  CurrentRights.URec[tbSTUD] = 1 | 2 | 4 | 8;
  CurrentFaculty = Settings().UniversityInstallation;
  SetupStudentWindow();
  CHECK_FALSE(window->MStZrus.Enabled());  // the whole university deletes no studies
}

TEST_CASE("student window: another role works in the academic year that the faculty has begun meanwhile") {
  // Creates roles 61 to 63 for one user. The decode puts 63 at faculty 90020 and the other two at
  // 90010, so a role can be changed both within a faculty and to another one.
  TestHouse house(R"(
    insert into ROLE (RID, RNAZEV) select 61, 'První' from DUAL union all select 62, 'Druhá' from DUAL
      union all select 63, 'Vedlejší' from DUAL;
    insert into ROLEPRAVA (PRID, PRNAZEV, PRHODNOTA) select RID, 'AKSTUDENT', '1' from ROLE where RID > 60;
    insert into XX (IDXX, XOIDENT, XROLE, XFAKULTA, XREF, XUSTAV, XNAZEV)
      select RID, 2, RID, decode(RID, 63, '90020', '90010'), '---', '---', RNAZEV from ROLE where RID > 60;
    update PARINST set PIMULTI = 'T')");
  // Declared between the house and the window, so at the end the window goes first, then the
  // session setup is undone, and the database is still there for it.
  const auto end = qScopeGuard(EndSessionSetup);
  StudentWindow window;
  // The steps of the login are made by hand and in this order, because the list of roles and the
  // session's settings have to exist before another role can be taken.
  REQUIRE(TFLogin::The().LoadUserAndInstallation());
  REQUIRE(TFLogin::The().LoadRoles());
  InitSessionOnce();       // as the login did
  StudyFaculty = "90010";  // a study of it was shown
  StudyFacultyParams = GetFacultyParams(StudyFaculty);
  CHECK(StudyFacultyParams.pmAktSkr == 2026);
  // Only the table moves to 2027; the program still holds 2026 from the check above. Taking
  // another role has to read the parameters again, even when the faculty stays the same.
  house.Run("update PARAMS set PAAKTSKR = 2027");
  NewYearPrepSettings.ByFulfilment = false;
  // Takes the first role that belongs to the faculty. One has to be in the list, as the search has
  // no other end.
  const auto choose = [&](const QString& faculty) {
    int role = 0;
    while (RoleLine::Of(UserRoleList.value(role)).Faculty != faculty) ++role;
    TakeOtherRole(window->MRole, role);
  };
  choose("90010");
  CHECK(StudyFacultyParams.pmAktSkr == 2027);
  CHECK(ExamCheckSettings.KRok == 2027);
  CHECK(NewYearPrepSettings.ByFulfilment == false);
  // The command no longer finds a difference between the year it holds and the one in the table,
  // so it must not complain about the academic year.
  ShownMessages said;
  window->MPocet.Click();
  CHECK(said.Take().find("akademický rok") == std::string::npos);
  choose("90020");  // which prepares its studies for the new year by its own parameters
  CHECK(CurrentFaculty == "90020");
  CHECK(!NewYearPrepSettings.ByFulfilment);
}

TEST_CASE(
    "student window: open since before the faculty's new semester or year, it writes nothing into the former one") {
  TestHouse house;
  StudentWindow window;
  ShownMessages said;
  const std::string moved =
      "Fakulta mezitím přešla na jiný akademický rok nebo semestr. Ukončete program a spusťte ho znovu.";
  // Only faculty 90020 moves on. This stops a command run for the whole university, which includes
  // that faculty, but not one run for the user's own 90010, as the two clicks below show.
  house.Run("update PARAMS set PAAKTSKR = 2027, PANOVEZKSKR = 2027 where PATAG = '90020'");
  {
    // The rollback puts the former faculty back at the end of the block, so the next click is made
    // for a single faculty again.
    const QScopedValueRollback wholeUniversity(CurrentFaculty, InstallationCode);
    window->MPocet.Click();
    CHECK(said.Take() == moved);
  }
  window->MPocet.Click();
  CHECK(said.Take().find("akademický rok") == std::string::npos);
  // The dean moves the day that decides on the advance.
  const TParamsF& held = GetFacultyParams();  // as the window of payments does
  const QScopedValueRollback shown(StudyFaculty, QString("90010"));
  // Two parameters change at once. The date must be taken over by the next command, while the new
  // folder must not move WorkDir under a program that is already working in it.
  house.Run("update PARAMS set PADROZHPROPOSTUP = '15.02.2027', PATMP = 'D:\\Jinde' where PATAG = '90010'");
  const QString folder = WorkDir;
  window->MPocet.Click();
  CHECK(held.pmDRozhProPostup == QDate(2027, 2, 15));
  CHECK(StudyFacultyParams.pmDRozhProPostup == QDate(2027, 2, 15));
  CHECK(WorkDir == folder);
  // Throws away what the last click showed, so that the comparisons below see only their own
  // message.
  said.Take();
  // The enrolment in subjects begins before the year.
  for (const char* begun : { "PAAKTSEM = 3 - PAAKTSEM", "PAAKTSEM = 3 - PAAKTSEM, PANOVEZKSKR = 2027" }) {
    house.Run(QString("update PARAMS set ") + begun);
    for (TMenuItem* command : { &window->MPocet, &window->MZkNovaPredm, &window->MHromPriprava }) {
      command->Click();
      CHECK(said.Take() == moved);
    }
  }
}

TEST_CASE("student window: a role that an administrator has taken away works no longer in a program that stays open") {
  TestHouse house;
  StudentWindow window;
  ShownMessages said;
  // This click is made while the role still exists and its message is dropped, so the text read at
  // the end can only come from the click after the role was deleted.
  window->MPocet.Click();
  said.Take();
  house.Run("delete from XX where IDXX = " + QString::number(RoleRowId));
  house.SetNow("2027-01-01 10:00:00");
  window->MPocet.Click();
  CHECK(said.Take() == "Vaše role byla mezitím odebrána. Ukončete program a spusťte ho znovu.");
}

TEST_CASE("student window: a study decides which of its fields are edited") {
  // 901 and 902 differ only in SDSTAV, on either side of the beginning of 2014, so that date alone
  // decides whether the diploma number can be edited. 903 is still studying and has an
  // examination, which locks its credit setting.
  TestHouse house(
      "insert into STUDIUM (SIDENT, SOIDENT, SFAK, SDRUH, SSTAV, SDSTAV)"
      " values (901, 1, '90010', 'B', 'A', to_date('15.03.2014', 'dd.mm.yyyy'));"
      "insert into STUDIUM (SIDENT, SOIDENT, SFAK, SDRUH, SSTAV, SDSTAV)"
      " values (902, 1, '90010', 'B', 'A', to_date('31.12.2013', 'dd.mm.yyyy'));"
      "insert into STUDIUM (SIDENT, SOIDENT, SFAK, SDRUH, SSTAV, SDSTAV)"
      " values (903, 1, '90010', 'P', 'S', to_date('01.10.2025', 'dd.mm.yyyy'));"
      "insert into ZKOUS (ZIDENT, ZSKR, ZSEM, ZMARX, ZPOVINN, ZNSEM) values (903, '2025', '1', '00001', 'X', '1')");
  // All groups of fields are opened by right, so whatever is locked below is locked by the study
  // itself.
  CurrentRights.StudPolozkyPsat = CurrentRights.StudPolozkyCist = 0xFFFF;
  StudentWindow window;
  // Each flag says whether a field is expected to be editable, which the window marks by Tag -1.
  // The last case opens 901 again as a new study: the restrictions of the stored one do not apply
  // and every field is open.
  struct {
    QString Study;
    bool NewStudy, DiplomaNumber, Credits, Enrolment, Course;
  } const cases[] = {
    { "901", false, false, true, false, false },  // a diploma in the register keeps its number
    { "902", false, true, true, false, false },
    { "903", false, true, false, false, true },  // it has examinations
    { "901", true, true, true, true, true },
  };
  for (const auto& expected : cases) {
    CAPTURE(expected.Study);
    window.OpenStudy(expected.Study);
    SetStudyEditability(true, expected.NewStudy);
    CHECK((window->EditSDipl.Tag == -1) == expected.DiplomaNumber);
    CHECK((window->chbSKreditni.Tag == -1) == expected.Credits);
    CHECK((window->EditSDSTUPR.Tag == -1) == expected.Enrolment);
    CHECK((window->BTSCzv.Tag == -1) == expected.Course);
  }
}

TEST_CASE("student window: without the right to a group of fields its commands and boxes stay off for every study") {
  TestHouse house("insert into STUDIUM (SIDENT, SOIDENT, SFAK, SDRUH, SSTAV) values (901, 1, '90010', 'B', 'S')");
  StudentWindow window;
  // Takes away the right to write one group at a time by clearing its bit, for example 0xFFFF
  // without bit 3 is 0xFFF7. Group 0 is the control: it concerns neither command, so both stay on.
  // The study is opened after the setup because showing a record must not give back what the right
  // denies.
  for (const int locked : { 0, 2, 3 }) {  // 2: the school, 3: the states
    CurrentRights.StudPolozkyPsat = 0xFFFF & ~(1 << locked);
    SetupStudentWindow();
    window.OpenStudy("901");
    CHECK(window->MStKreditni.Enabled() == (locked != 3));
    CHECK(window->chbSNePoplatky.Enabled() == (locked != 2));
  }
  // The same with the right to read. Without the addresses no address labels can be printed, while
  // the identification labels do not depend on them and stay available.
  for (const int hidden : { 0, 4 }) {  // 4: the addresses
    CurrentRights.StudPolozkyCist = 0xFFFF & ~(1 << hidden);
    SetupStudentWindow();
    CHECK(window->MHromTiskAdrStitekTrv.Enabled() == (hidden != 4));
    CHECK(window->MHromTiskIdentStitek.Enabled());
  }
}

TEST_CASE("student window: keys, commands of later and closing") {
  TestHouse house;
  StudentWindow window;
  window->Show();
  ProcessMessages();
  CHECK(window->TFil3.Hint == "Nastavení filtru a třídění (F5)");
  CHECK(window->SpeedButton1.Hint == "Notýsek (F8)");
  CHECK(window->TMusSkol.TabStop());
  window->GStudVyber.SetFocus();
  // Hides a tab that has a number, so that typing 24 below can show that a hidden page is not
  // opened.
  window->tsSIMS.SetTabVisible(false);
  // Types the number of a tab digit by digit with Ctrl down. A code set to 0 means that the window
  // has used the key and no control gets it. The active page is read only after Ctrl is released,
  // when the number is complete.
  const auto type = [](const QString& digits) {  // Ctrl is held meanwhile
    for (const QChar digit : digits) {
      KeyStroke key{ .Code = digit.unicode(), .Ctrl = true };
      FStudent->OnKeyDown(FStudent, key);
      CHECK(key.Code == 0);
    }
    KeyStroke released{ .Code = keyCtrl };
    FStudent->OnKeyUp(FStudent, released);
    return FStudent->SNotes.ActivePage()->Name;
  };
  CHECK(type("20") == "TSZkousky");
  CHECK(type("24") == "TSZkousky");  // hidden
  CHECK(type("15") == "TSZkousky");  // no tab has this number
  // Choosing a tab by number leaves the focus where it was. Only the following Tab key moves it
  // into the grid of the chosen page.
  window->BZobrazFT.SetFocus();
  type("20");
  CHECK(window->BZobrazFT.Focused());
  KeyStroke tab{ .Code = keyTab };
  window->OnKeyDown(FStudent, tab);
  CHECK(window->GZkous.Focused());  // it goes on from there
  CHECK(type("10") == "TSVyber");

  ShownMessages said;
  // The visible panel stands for a record being edited. Until it is finished, neither moving to
  // the next study nor closing may go through, as both would leave the edit behind.
  window->PanelOkCanc.SetVisible(true);
  KeyStroke next{ .Code = keyDown, .Ctrl = true };
  window->OnKeyDown(FStudent, next);
  CHECK(said.Take() == "Nejprve dokončete opravu záznamu tlačítkem OK nebo Návrat.");
  CHECK_FALSE(window->Close());
  window->PanelOkCanc.SetVisible(false);
  CHECK(window->Close());
}

TEST_CASE("student window: tools open their windows; the zoom goes back to the plain size, not below it") {
  TestHouse house;
  StudentWindow window;
  SetOpenQStudVyber();
  window->Show();
  QString opened;
  // A modal tool is noted and closed from here, since its click would not return otherwise. The
  // former handler is kept and put back by the guard even if the test ends early, because this one
  // refers to a local variable.
  const auto before = std::exchange(AtModal, [&](TForm& form) {
    opened = form.Name;
    form.Close();
  });
  const auto after = qScopeGuard([&] { AtModal = before; });
  const std::pair<TMenuItem*, QString> tools[] = {
    { &window->mWorkDir, "FDirDocs" }, { &window->MZobrazFT, "FZobrazFiltr" }, { &window->MSQLVault, "FSelecty_vyber" },
    { &window->MSkok, "FSkok" },       { &window->MNotysek, "FNotysek" },      { &window->MOkna, "FOkna" },
  };
  for (const auto& [item, name] : tools) {
    // Emptied before each tool, so that a name left by the previous one cannot pass for this one.
    opened.clear();
    item->Click();
    // A tool that is not modal never reaches the handler, so it is looked up by name and closed
    // here.
    if (TForm* form = FindForm(name); form && form->Visible()) {
      opened = name;
      form->Close();
    }
    CHECK(opened == name);
  }

  const int width = window->Width();
  window->mniZvtit1.Click();
  CHECK(window->Width() > width);
  // One step larger, then two steps back: the second must change nothing. A difference of one
  // pixel is allowed for rounding, and at the plain size the command has to be off.
  for (int i = 0; i < 2; ++i) window->mniZmenit1.Click();
  CHECK(std::abs(window->Width() - width) <= 1);
  CHECK_FALSE(window->mniZmenit1.Enabled());
}
