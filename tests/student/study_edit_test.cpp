/*
 * Drives the student window by keyboard alone and compares the messages, the focus and the stored
 * rows with what a user should get. The test case opens a house with two studies, then the window,
 * and corrects the financing of one of them: first with a code that is refused, then with a valid
 * one and its date.
 */
#include "student/record/study_edit.h"

#include <doctest/doctest.h>

#include "filters/filter_loading.h"
#include "platform/ui/screen.h"
#include "shown_messages.h"
#include "student/student_window.h"
#include "student/window/list_refresh.h"
#include "test_house.h"
#include "user_hand.h"

// Two bachelor studies without a fault, on 21 December 2026.
static const QString kStudies =
    "delete from STUDIUM; delete from HIST;"
    "insert into OSOBA (OIDENT, OPRIJMENI, OJMENO, OOBC, ORSTAT) values (911, 'Černá', 'Eva', '203', '203');"
    "insert into OSOBA (OIDENT, OPRIJMENI, OJMENO, OOBC, ORSTAT) values (912, 'Adam', 'Petr', '203', '203');"
    "insert into STUDIUM (SIDENT, SOIDENT, SFAK, SFID, SDRUH, SFST, SOBOR, SROKP, SDSTUPR, SBEH, SSTUPR, SNOBOR1, SFINANCE, SVZDPREDCH, SSTATVZDPR, SVYOBEC, SVYJAZYK, SSTAV, SDSTAV, SSKR, SROC, SREF, SPLAN, SKREDITNI, SDZAPIS, SPLUSCSSZ)"
    " select S, O, '90010', 1, 'B', 'P', 'BINF', 2025, date '2025-09-15', 1, 'B9001', '9001R001', '1', 'K', '203', '900001', 'CZE', 'S', date '2026-09-14', 2026, 2, 'REFP', 'BINF2020', 'A', date '2026-09-14', 'N'"
    " from (select 901 S, 911 O from DUAL union all select 902, 912 from DUAL)";

namespace {
// The base window is built before Said, so messages from its construction still go to the earlier
// handler; those from Show on are collected.
struct RunningWindow : StudentWindow {  // as the user finds it after the login
  ShownMessages Said;
  explicit RunningWindow(const QStringList& answers = {}) : Said(answers) {
    LoadCurrentFilters();
    FStudent->Started = false;
    FStudent->Show();
    ProcessMessages();
  }
};
}  // namespace

static std::string Focus() { return FStudent->ActiveControl ? FStudent->ActiveControl->Name.toStdString() : ""; }

// The limit of 60 steps turns a field that cannot be reached into a failed check instead of an
// endless loop.
static void TabTo(const std::string& field) {
  for (int steps = 0; steps < 60 && Focus() != field; ++steps) Press("Tab");
  REQUIRE(Focus() == field);
}

TEST_CASE("study edit: a wrong financing is corrected with its date, without the mouse") {
  // The house comes first so that it outlives the window, which needs the session until it is
  // gone.
  TestHouse house(kStudies);
  RunningWindow window;
  CHECK(Focus() == "GStudVyber");
  // From study 901 to 902, the one that the queries below look at.
  Press("Down");
  Press("Alt+U");  // "Student", "Oprava studia"
  Press("O");
  CHECK(Focus() == "EditSROKP");
  TabTo("EditSFINANCE");
  Type("99");
  Press("Enter");
  CHECK(window.Said.Take() == "financování studia: \nzadaný kód není v číselníku");
  CHECK(Focus() == "EditSFINANCE");
  CHECK(window->EditSFINANCE.Text() == "99");

  // The refused text is replaced, not extended: the row ends with 7, not 997.
  Type("7");  // in its place
  Press("Tab");
  CHECK(Focus() == "EditSDFinance");
  Type("1.12.2026");
  Press("Enter");
  CHECK(window.Said.Take() == "Informace o provedených změnách při změně dat o studiu\n\nZápis do historie: financování");
  // SDFINANCE takes the typed date, while SDT takes the standing clock of the house.
  CHECK(house.Rows("select SFINANCE, SDFINANCE, SKDO, SDT from STUDIUM where SIDENT = 902") == QStringList{ "7|2026-12-01 00:00:00|REFERENT|2026-12-21 10:00:00" });
  // The history keeps the replaced value 1 with the date 2025-09-15, the day that the rows above
  // give as SDSTUPR.
  CHECK(house.Rows("select HTAB, HIDENT, HTYP, HPODTYP, HINFO, HDATUM, HKDO, HDT from HIST") == QStringList{ "S|902|M|N|1|2025-09-15 00:00:00|REFERENT|2026-12-21 10:00:00" });
  CHECK_FALSE(window->Editing());
  CHECK(window->QStudVyber["SIDENT"].AsInt() == 902);
  CHECK(window->QStud1["SFINANCE"].Text() == "7");
  Press("Ctrl+Up");  // to the next study at once
  CHECK(window->QStud1["SIDENT"].AsInt() == 901);
}
