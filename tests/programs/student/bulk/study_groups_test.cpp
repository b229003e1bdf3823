/*
 * Deals the listed students out to numbered study groups through the group window and compares
 * what was stored, what was said and where the main window then stands. A test loads its rows by
 * script, has the list read, types a first number and a group size, and clicks the button that
 * starts the run. The group window is reached through one shared instance, so its settings outlive
 * a case. The moment at which the list is read matters: several tests change a row afterwards, so
 * that list and database disagree when the command starts.
 */
#include "programs/student/bulk/study_groups.h"

#include "colleague.h"
#include "common/sql/statements.h"
#include "domain/filters/filter_slots.h"
#include "programs/student/bulk/batch_window.h"

// With pairs counted from 5, studies 901 and 902 get 5, 903 and 905 get 6, 906 and 907 get 7; 904
// is passed over and takes no place in a pair.
TEST_CASE("study groups: runs of the list get their numbers, and a later run goes on where the last one stopped") {
  // Seven studies, 901 to 907. The fourth has only a next state, and the last two are a year ahead.
  TestHouse house(kStudies + R"(;
    insert into STUDIUM (SIDENT, SOIDENT, SFAK, SDRUH, SSTAV, SROC)
      select 902 + level, 912, '90010', 'B', 'S', case when level > 3 then 3 else 2 end from DUAL connect by level <= 5;
    update STUDIUM set SSTAV = null, SNSTAV = 'S' where SIDENT = 904)");
  RunningWindow window;
  FilTrid& sort = CurrentFilters[tbSTUD];
  sort.AktualniPolozkyTrideni = { QString("Ročník").leftJustified(54) + "SROC" };
  sort.AktualniSQLTrideni = { "SROC, SIDENT" };
  SetOpenQStudVyber();
  TFKruh& groups = TFKruh::The();
  const std::string beginner =
      "Počet studií, která začnou až v novém akad. roce a kruh nedostala: 1\nPřidělte jim nový kruh.";
  // Groups shows the studies in order of SIDENT, '-' standing for no group and 'n' for one of the
  // next year. StandsOn is 906 where the run stopped short, and 903, the study located beforehand,
  // where it came to the end.
  const struct {
    const char* What;
    int Column, StopAt;
    bool AfterEachGroup;
    int Runs;
    const char *Groups, *Last;
    std::string Said;
    const char* StandsOn;
  } cases[] = {
    { "all", 0, 0, false, 1, "5 5 6 - 6 7 7", "Kruh: 7 Počet: 2", beginner, "903" },
    { "never twice", 0, 0, false, 2, "5 5 6 - 6 7 7", "Kruh: 7 Počet: 2",
      beginner + "\nSeznam je už zpracován až do konce.", "903" },
    { "group by group", 0, 0, true, 2, "5 5 6 - 6 - -", "Kruh: 6 Počet: 2", beginner, "906" },
    { "until another year", 0, 1, false, 1, "5 5 6 - 6 - -", "Kruh: 6 Počet: 2", beginner, "906" },
    { "next year", 1, 0, false, 1, "- - - n5 - - -", "Nový kruh: 5 Počet: 1", "", "903" },
  };
  for (const auto& one : cases) {
    CAPTURE(QString(one.What));
    // The window is shared by the cases, so the database has to be emptied of groups or the next
    // run would meet those of the last.
    house.Run("update STUDIUM set SKRUH = null, SNKRUH = null");
    window->QStudVyber.Locate({ "SIDENT" }, { "903" });
    window->MHromKruhRozdel.Click();
    groups.RGco.SetItemIndex(one.Column);
    groups.RGzmena.SetItemIndex(one.StopAt);
    groups.ChB1.SetChecked(one.AfterEachGroup);
    groups.Ekruh.SetText("5");
    groups.Epocet.SetText("2");
    // A second run started by this key would show in the result, for instance as the message that
    // the list is already done.
    Later([] { Press("Enter"); });  // an impatient one, during the run
    for (int run = 0; run < one.Runs; ++run) groups.BPracuj.Click();
    CHECK(house.Rows("select nvl(SKRUH || nvl2(SNKRUH, 'n' || SNKRUH, null), '-') from STUDIUM order by SIDENT")
              .join(' ') == one.Groups);
    CHECK(groups.Ltext.Text() == one.Last);
    CHECK(window.Said.Take() == one.Said);
    groups.BZmiz.Click();
    CHECK(window->CurrentKey() == one.StandsOn);  // whoever has run to the end goes on with his student
  }
  CHECK(window->QStud1["SKDO"].Text() == "REFERENT");  // the main window has read its study again

  window->MHromKruhRozdel.Click();
  // Queued before the click, because these checks belong inside the run: input is locked and Close
  // refuses until the abort. Once the click has returned, Close succeeds.
  Later([&] {
    CHECK(window->InputLocked());
    CHECK_FALSE(groups.Close());
    groups.BAbort.Click();
  });
  groups.BPracuj.Click();
  CHECK(house.Value("select count(SKRUH) from STUDIUM") == "0");
  CHECK(groups.Close());
}

TEST_CASE("study groups: who has a group already keeps it unless the clerk wants all to be distributed") {
  TestHouse house(kStudies + "; update STUDIUM set SKRUH = 31 where SIDENT = 902");
  for (const QString answer : { "Ne", "Ano" }) {
    RunningWindow window({ answer });
    SetOpenQStudVyber();
    TFKruh& groups = TFKruh::The();
    window->MHromKruhRozdel.Click();
    groups.Ekruh.SetText("5");
    groups.Epocet.SetText("9");
    groups.BPracuj.Click();
    // The database outlives the first round. There only 902 has a group, so the question counts 1;
    // by the second round 901 has got its 5 and the count is 2.
    CHECK(window.Said.Take().find("už mají vyplněný \"Kruh\": " + std::string(answer == "Ne" ? "1" : "2")) !=
          std::string::npos);
    CHECK(house.Rows("select SKRUH from STUDIUM order by SIDENT") == QStringList{ "5", answer == "Ne" ? "31" : "5" });
    groups.BZmiz.Click();
  }
}

TEST_CASE("study groups: a group that a colleague gives during the run stays") {
  TestHouse house(kStudies + "; update STUDIUM set SKRUH = 3");
  RunningWindow window({ "Ano" });
  SetOpenQStudVyber();
  TFKruh& groups = TFKruh::The();
  window->MHromKruhRozdel.Click();
  groups.Ekruh.SetText("5");
  groups.Epocet.SetText("9");
  // The change is tied to the text of the run's own update, so it comes after the list was read.
  // The run has to notice that 902 no longer holds 3, although the clerk agreed to overwrite.
  Colleague other(house, "update STUDIUM set SKRUH",
                  [] { return std::to_string(Change("update STUDIUM set SKRUH = 88 where SIDENT = 902")); });
  groups.BPracuj.Click();
  CHECK(other.Answer() == "1");
  CHECK(house.Rows("select SKRUH from STUDIUM order by SIDENT") == QStringList{ "5", "88" });
  CHECK(window.Said.Take().find("mezitím mu někdo jiný přidělil 88") != std::string::npos);
  groups.BZmiz.Click();
}

TEST_CASE("a study that was transferred since the list was read is out of the faculty's reach, in bulk and alone") {
  for (const bool ofFaculty : { false, true }) {
    CAPTURE(ofFaculty);
    TestHouse house(kStudies);
    CurrentRights.UFiltr[tbSTUD] = ofFaculty ? R"(SFAK="90010")" : "";
    RunningWindow window;
    TFKruh& groups = TFKruh::The();
    // Moved after the window has read its list, so the list alone cannot tell the run that 902 has
    // left the faculty.
    house.Run("update STUDIUM set SFAK = '90020' where SIDENT = 902");
    window->MHromKruhRozdel.Click();
    groups.Ekruh.SetText("5");
    groups.Epocet.SetText("2");
    groups.BPracuj.Click();
    CHECK(house.Rows("select SIDENT || nvl(SKRUH, '-') from STUDIUM order by 1") ==
          QStringList{ "9015", ofFaculty ? "902-" : "9025" });
    groups.BZmiz.Click();
    window.Said.Take();

    SetOpenQStudVyber();
    house.Run("update STUDIUM set SFAK = '90020'");
    window->MStEdit.Click();
    CHECK(window->Editing() != ofFaculty);
    CHECK(window.Said.Take() == (ofFaculty ? "Studium už je mimo rozsah vaší role." : ""));
    if (!ofFaculty) continue;
    CHECK(window->CurrentKey().isEmpty());  // the list was read again

    // Nor does any command reach what belongs to the study.
    const auto belongings = [&] {
      return house.Rows(R"(
        select (select count(*) from ZKOUS) || ' ' || (select count(*) from POPLATKY) || ' ' ||
               (select count(*) from HIST) || ' ' || (select count(*) from DORUCOVANI) || ' ' || max(SNSTAV)
          from STUDIUM)");
    };
    const QStringList before = belongings();
    for (const char* name :
         { "MStPriprava", "MStEditDruh", "MZkNovaPredm", "BPopNew", "BHistNovy", "MTiskPDFVyslZk" }) {
      CAPTURE(name);
      // Each refusal has the list read again, which leaves it empty. The study is therefore
      // brought back, listed and moved away anew for every command.
      house.Run("update STUDIUM set SFAK = '90010'");
      SetOpenQStudVyber();
      house.Run("update STUDIUM set SFAK = '90020'");
      TComponent* command = window->FindComponent(name);
      // A command is either a menu item or a control. A name that is neither would leave nothing
      // said and fail the check below.
      if (auto* item = dynamic_cast<TMenuItem*>(command)) item->Click();
      if (auto* button = dynamic_cast<TControl*>(command)) button->Click();
      CHECK(window.Said.Take() == "Studium už je mimo rozsah vaší role.");
    }
    CHECK(belongings() == before);
    house.Run("update STUDIUM set SFAK = '90010'");
    SetOpenQStudVyber();
    window->MStEdit.Click();
    window.Said.Take();
    house.Run("update STUDIUM set SFAK = '90020'");
    // Here editing began while the study was still in reach. The save is refused but the edit
    // stays open, so what was typed is not lost.
    window->BStudPostRefresh.Click();
    CHECK(window->Editing());
    CHECK(window.Said.Take() == "Studium už je mimo rozsah vaší role.");
    window->BStudCancel.Click();
    // The rights are global and would narrow the lists of later tests.
    CurrentRights.UFiltr[tbSTUD].clear();
  }
}

TEST_CASE("study groups: after a trial on one student the whole list begins with its first") {
  BatchWindow window(AlsoStudy(903) + AlsoStudy(904));
  TFKruh& groups = TFKruh::The();
  window->MHromKruhRozdel.Click();
  groups.Ekruh.SetText("5");
  groups.Epocet.SetText("9");
  // The trial gives 902 group 5. The second run starts at 901 although the window stands on 902,
  // and goes on with number 6 without its being typed again.
  for (const char* listed : { "SIDENT = 902", "1 = 1" }) {
    window->BringToFront();
    window.List(listed);
    LocateStudyInList(902);
    window->MHromKruhRozdel.Click();
    groups.BPracuj.Click();
  }
  CHECK(window.Studies("SKRUH") == "6 6 6 6");
  groups.BZmiz.Click();
}

TEST_CASE("study groups: the window that stands open offers to stop by the sort that was chosen meanwhile") {
  BatchWindow window(AlsoStudy(903));
  TFKruh& groups = TFKruh::The();
  window->MHromKruhRozdel.Click();
  for (const QString field : { "Obor", "Ročník" }) {
    window->BringToFront();
    CurrentFilters[tbSTUD].AktualniPolozkyTrideni = { field.leftJustified(54) + "SROC" };
    window->MHromKruhRozdel.Click();
    CHECK(groups.RGzmena.Items() == QStringList{ "Ne", field });
    groups.RGzmena.SetItemIndex(1);
    // Reopening under an unchanged sort must keep the chosen stop; only another sort replaces the
    // offered item.
    window->BringToFront();
    window->MHromKruhRozdel.Click();
    CHECK(groups.RGzmena.ItemIndex() == 1);
  }
  groups.BZmiz.Click();
}

TEST_CASE("study groups: after a look at somebody else the next run goes on where the last one stopped") {
  BatchWindow window(AlsoStudy(903) + AlsoStudy(904), { "Ne" });
  TFKruh& groups = TFKruh::The();
  window->MHromKruhRozdel.Click();
  groups.Ekruh.SetText("5");
  groups.Epocet.SetText("2");
  groups.ChB1.SetChecked(true);
  groups.BPracuj.Click();
  // Only the main window moves to 901. The second run still begins with 903, where the first one
  // stopped after filling group 5.
  LocateStudyInList(901);
  groups.BPracuj.Click();
  CHECK(window.Studies("SKRUH") == "5 5 6 6");
  groups.BZmiz.Click();
}

TEST_CASE("groups of the new year that came before its preparation stay when a study is edited meanwhile") {
  BatchWindow window("; update STUDIUM set SNKRUH = '3'");
  LocateStudyInList(901);
  FStudent->MStEdit.Click();
  FStudent->QStud1["SPOZN"].Set(QString("volat"));
  FStudent->BStudPostRefresh.Click();
  CHECK(window.Studies("SPOZN, SNKRUH") == "volat|3 |3");
}
