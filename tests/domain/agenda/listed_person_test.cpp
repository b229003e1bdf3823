/*
 * Checks how the student list is brought up to date after a save, by rereading one person with
 * RefreshListedPerson or the whole list with RefreshList. Each case sets the filter and order of
 * tbSTUD, opens a RunningWindow, changes rows directly in the database as a save or a colleague
 * would, and then looks at the list, the current row, the active tab and what the window said. The
 * later cases follow the clerk's working order, which NextRecord and PriorRecord keep even when
 * the saved person has moved or left the list. CurrentFilters and FStudent are shared with the
 * window, so the filter has to be set before the refresh that reads it.
 */
#include "domain/agenda/listed_person.h"

#include "domain/agenda/list_way.h"
#include "domain/filters/filter_slots.h"
#include "programs/student/running_window.h"
#include "shell/base_window.h"
#include "shell/session_state.h"

// CurrentWay is global, so the second callback empties it to keep the order walked in one case out
// of the next.
static const HouseStep noWay([] {}, [] { CurrentWay = {}; });

// Each study as its surname and its clerk; one text stands for all that follow each other with it.
static std::string Listed() {
  QStringList rows;
  Dataset& list = FStudent->QStudVyber;
  for (int row = 0; row < list.Count(); ++row) {
    // Fields are read from the current row, so the scope moves the list there. The cursor has to
    // come back afterwards, because callers check the current study right after calling this.
    const Dataset::RowScope scope(list, row);
    const QString text = list["SPRIJMENI"].Text() + ' ' + list["SREF"].Text();
    if (rows.isEmpty() || rows.last() != text) rows << text;
  }
  return rows.join(", ").toStdString();
}

TEST_CASE("listed person: after a save his rows stand where they belong, and a colleague's far row is not read") {
  // The 300 people named Lada form a long block between the first rows and the two named Nový, so
  // study 5302 lies far from study 902.
  TestHouse house(kStudies + R"(;
    update STUDIUM set SREF = 'A';
    insert into OSOBA (OIDENT, OPRIJMENI, OJMENO)
      select 5000 + level, case when level <= 300 then 'Lada' else 'Nový' end, 'Jan' from DUAL connect by level <= 302;
    insert into STUDIUM (SIDENT, SOIDENT, SFAK, SSTAV, SREF)
      select OIDENT, OIDENT, '90010', 'S', 'A' from OSOBA where OIDENT between 5001 and 5302)");
  RunningWindow window;
  CurrentFilters[tbSTUD].AktualniSQLFiltr = QStringList("SSTAV = \"S\"");
  CurrentFilters[tbSTUD].AktualniSQLTrideni = "SPRIJMENI";
  CurrentFilters[tbSTUD].Zmeneno = true;
  window->RefreshList("902");
  CHECK(Listed() == "Adam A, Černá A, Lada A, Nový A");

  // Both studies change, but only person 912 is refreshed below. The 'B' of 5302 therefore stays
  // unseen, as "Nový A", until the last change forces a full read and "Nový B" appears.
  house.Run("update STUDIUM set SREF = 'B' where SIDENT in (902, 5302)");
  // The changes build on each other. With equal surnames the studies 902, 5001 to 5300 and 6000
  // come out as "Lada C, Lada A, Lada D", so one person's two rows can be parted by other
  // people's.
  for (const auto& [change, listed] : {
           std::pair("update STUDIUM set SREF = 'C' where SIDENT = 902", "Adam C, Černá A, Lada A, Nový A"),
           { "update OSOBA set OPRIJMENI = 'Dub' where OIDENT = 912", "Černá A, Dub C, Lada A, Nový A" },
           { "insert into STUDIUM (SIDENT, SOIDENT, SFAK, SSTAV, SREF) values (6000, 912, '90010', 'S', 'D')",
             "Černá A, Dub C, Dub D, Lada A, Nový A" },
           { "update OSOBA set OPRIJMENI = 'Lada' where OIDENT = 912", "Černá A, Lada C, Lada A, Lada D, Nový A" },
           { "update OSOBA set OPRIJMENI = 'Žák' where OIDENT = 912", "Černá A, Lada A, Nový A, Žák C, Žák D" },
           { "update STUDIUM set SSTAV = 'Z' where SIDENT = 6000", "Černá A, Lada A, Nový A, Žák C" },
           // The others stand elsewhere by now, so the whole list is read.
           { "update OSOBA set OPRIJMENI = decode(OIDENT, 911, 'Nová', 'Bílý') where OIDENT in (911, 912)",
             "Bílý C, Lada A, Nová A, Nový A, Nový B" },
       }) {
    house.Run(change);
    RefreshListedPerson("912");
    CHECK(Listed() == listed);
    // Person 912 has two studies after the third change, and the cursor must stay on the one that
    // was current, wherever its row went.
    CHECK(window->QStudVyber["SIDENT"].AsInt() == 902);
    CHECK(window->QStud1["SREF"].Text() == window->QStudVyber["SREF"].Text());
  }
  // Study 6000 already has 'Z', so this takes the last row of person 912 out of the filter. Which
  // row becomes current is left open, but the detail must show the same study as the list.
  house.Run("update STUDIUM set SSTAV = 'Z' where SIDENT = 902");
  RefreshListedPerson("912");
  CHECK(Listed() == "Lada A, Nová A, Nový A, Nový B");
  CHECK(window->QStud1["SIDENT"].Text() == window->QStudVyber["SIDENT"].Text());
  CHECK(window.Said.Take() == "");
}

TEST_CASE("listed person: who leaves the filter by a change is not followed by the first one on the same tab") {
  TestHouse house(kStudies + R"(;
    insert into OSOBA (OIDENT, OPRIJMENI, OJMENO) values (5001, 'Nový', 'Jan');
    insert into STUDIUM (SIDENT, SOIDENT, SFAK, SSTAV) values (5001, 5001, '90010', 'S'))");
  RunningWindow window;
  CurrentFilters[tbSTUD].AktualniSQLFiltr = QStringList("SSTAV = \"S\"");
  CurrentFilters[tbSTUD].Zmeneno = true;
  window->RefreshList();
  // Both ways of refreshing must behave alike. The second round starts from whichever study the
  // first one left current.
  for (const bool wholeList : { false, true }) {
    CAPTURE(wholeList);
    const QString study = window->CurrentKey(), person = window->QStudVyber["SOIDENT"].Text();
    const auto refresh = [&] { wholeList ? window->RefreshList() : RefreshListedPerson(person); };
    window->NastavActivePage(window->TSStav);
    // A refresh that keeps the study in the list must not disturb the open tab; only the next one,
    // after the study has left the filter, goes back to the list.
    refresh();
    CHECK(window->SNotes.ActivePage() == &window->TSStav);
    house.Run("update STUDIUM set SSTAV = 'Z' where SIDENT = " + study);
    refresh();
    CHECK(window->CurrentKey() != study);
    CHECK(window->SNotes.ActivePage() == &window->TSVyber);
  }
}

TEST_CASE("listed person: the next one after a save is who followed before, whatever was typed to the saved one") {
  TestHouse house(kStudies + R"(;
    update STUDIUM set SKRUH = null;
    insert into OSOBA (OIDENT, OPRIJMENI, OJMENO) select 5000 + level, 'Nový', 'Jan' from DUAL connect by level <= 5;
    insert into STUDIUM (SIDENT, SOIDENT, SFAK, SSTAV, SKRUH)
      select OIDENT, OIDENT, '90010', 'S', '5' from OSOBA where OIDENT between 5001 and 5005;
    insert into STUDIUM (SIDENT, SOIDENT, SFAK, SSTAV, SKRUH) values (6000, 5002, '90010', 'S', '5'))");
  RunningWindow window;
  CurrentFilters[tbSTUD].AktualniSQLFiltr = QStringList("SKRUH is not null");
  CurrentFilters[tbSTUD].AktualniSQLTrideni = "SKRUH, SOIDENT, SIDENT";
  CurrentFilters[tbSTUD].Zmeneno = true;
  window->RefreshList("5001");
  window->NastavActivePage(window->TSStav);
  QStringList saved;
  // All start in group 5, sorted by person. Typing 4 first moves the saved one to the top, and the
  // final group moves him again or drops him, yet the next one must still be the one who followed
  // at the start.
  for (const QString group : { "7", "", "2", "1" }) {  // who has none leaves the list
    const QString study = window->CurrentKey();
    saved << study;
    for (const QString& typed : { QString("4"), group }) {
      // The update goes by person, so for 5002 it changes study 6000 as well, and both rows move
      // or leave together.
      house.Run("update STUDIUM set SKRUH = '" + typed + "' where SOIDENT = " + study);
      RefreshListedPerson(study);
      CHECK((window->CurrentKey() == study) == !typed.isEmpty());
    }
    CHECK(window->NextRecord());
    CHECK(window->SNotes.ActivePage() == &window->TSStav);
    CHECK((window.Said.Take() == "") == !group.isEmpty());  // her other study has left the list, too
  }
  CHECK(saved.join(' ') == "5001 5002 5003 5004");
  CHECK(window->CurrentKey() == "5005");
  CHECK_FALSE(window->NextRecord());
  CHECK(window->PriorRecord());
  // The list now runs 5004, 5003, 5005, 5001, but going back from 5005 still follows the order in
  // which they were worked through.
  CHECK(window->CurrentKey() == "5004");
  window->NastavActivePage(window->TSVyber);
  {
    // The list tab is active but another window stands in front of it, so the working order still
    // counts: 5005 follows 5004, whereas the row below would be 5003.
    TVanteroForm person("FPred", "");
    person.Show();
    window->NextRecord();
    CHECK(window->CurrentKey() == "5005");
  }
  window->BringToFront();
  window->PriorRecord();  // in sight of the list it is the row above: 5004 (1), 5003 (2), 5005 (5), 5001 (7)
  CHECK(window->CurrentKey() == "5003");
  window->NastavActivePage(window->TSStav);
  window->QStudVyber.GoTo(0);  // whoever chooses one in the list goes on from there
  CHECK(window->NextRecord());
  CHECK(window->CurrentKey() == "5003");
}

TEST_CASE(
    "listed person: the one shown in place of who has left the list is edited as the next on the paper, or named") {
  TestHouse house(kStudies + R"(;
    update STUDIUM set SKRUH = null;
    insert into OSOBA (OIDENT, OPRIJMENI, OJMENO) select 5000 + level, 'Nový', 'Jan' from DUAL connect by level <= 8;
    insert into STUDIUM (SIDENT, SOIDENT, SFAK, SSTAV, SKRUH)
      select OIDENT, OIDENT, '90010', 'S', '5' from OSOBA where OIDENT between 5001 and 5008)");
  RunningWindow window;
  CurrentFilters[tbSTUD].AktualniSQLFiltr = QStringList("SKRUH is not null");
  CurrentFilters[tbSTUD].AktualniSQLTrideni = "SIDENT";
  CurrentFilters[tbSTUD].Zmeneno = true;
  window->RefreshList("5001");
  // Opens the page of a study and then takes that study out of the filter, which must bring the
  // list tab back to the front.
  const auto leave = [&](const QString& study) {
    window->LocateRecord(study);
    window->NastavActivePage(window->TSStav);
    house.Run("update STUDIUM set SKRUH = null where SIDENT = " + study);
    RefreshListedPerson(study);
    CHECK(window->SNotes.ActivePage() == &window->TSVyber);
  };
  // When 5001 leaves, the row shown is 5002, who is next anyway, so returning to the page is
  // silent. When 5003 leaves, 5002 is shown although 5004 would be next, so the clerk is told.
  for (const auto& [study, shown] : { std::pair("5001", "5002"), { "5003", "5002" } }) {
    leave(study);
    ReturnToPage();
    CHECK(window->CurrentKey() == shown);
    CHECK(window->SNotes.ActivePage() == &window->TSStav);
    CHECK((window.Said.Take() == "") == (QString(study) == "5001"));
  }
  leave("5004");
  house.Run("update STUDIUM set SKRUH = null where SIDENT = 5002");  // a colleague works from the top
  window->RefreshList();
  // The row that stood in for 5004 has gone as well, but the place after 5004 is still known and
  // leads to 5005, back on the page that was open.
  CHECK(window->NextRecord());
  CHECK(window->CurrentKey() == "5005");
  CHECK(window->SNotes.ActivePage() == &window->TSStav);
  CHECK(window.Said.Take() == "");

  house.Run("update STUDIUM set SKRUH = '5' where SIDENT < 1000");  // new ones at the top
  window->RefreshList();
  leave("5005");
  CHECK(window->CurrentKey() == "901");
  window->RefreshList();
  CHECK(window->NextRecord());
  CHECK(window->CurrentKey() == "5006");

  leave("5007");
  window->GStudVyber.OnClick(&window->GStudVyber);  // on the row shown: he means it
  ReturnToPage();
  CHECK(window.Said.Take() == "");
  leave("5006");
  NameWhoStandsIn(nullptr);  // as the person's window does, in which the user fills in the one who is shown
  CHECK(window.Said.Take() != "");
  leave("5008");  // the last one, and the pile has one sheet more
  // Nobody follows 5008, so there is no next record, and returning to the page has to name the
  // person who is shown instead.
  CHECK_FALSE(window->NextRecord());
  ReturnToPage();
  CHECK(window.Said.Take() != "");
}
