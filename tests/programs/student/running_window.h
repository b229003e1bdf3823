// The running student window with two studies, as the user finds it after the login.
#pragma once
#include <doctest/doctest.h>

#include "domain/filters/filter_loading.h"
#include "platform/ui/screen.h"
#include "programs/student/student_window.h"
#include "programs/student/window/study_tabs.h"
#include "shown_messages.h"
#include "test_house.h"
#include "user_hand.h"

// Two bachelor studies without a fault, on 21 December 2026.
inline const QString kStudies =
    "delete from STUDIUM; delete from HIST;"
    "insert into OSOBA (OIDENT, OPRIJMENI, OJMENO, OOBC, ORSTAT) values (911, 'Černá', 'Eva', '203', '203');"
    "insert into OSOBA (OIDENT, OPRIJMENI, OJMENO, OOBC, ORSTAT) values (912, 'Adam', 'Petr', '203', '203');"
    "insert into STUDIUM (SIDENT, SOIDENT, SFAK, SFID, SDRUH, SFST, SOBOR, SROKP, SDSTUPR, SBEH, SSTUPR,"
    " SNOBOR1, SFINANCE, SVZDPREDCH, SSTATVZDPR, SVYOBEC, SVYJAZYK, SSTAV, SDSTAV, SSKR, SROC, SREF, SPLAN,"
    " SKREDITNI, SDZAPIS, SPLUSCSSZ)"
    " select S, O, '90010', 1, 'B', 'D', 'BINF', 2025, date '2025-09-15', 1, 'B9001', '9001R001', '1', 'K',"
    " '203', '900001', 'CZE', 'S', date '2026-09-14', 2026, 2, 'REFP', 'BINF2020', 'A', date '2026-09-14', 'N'"
    " from (select 901 S, 911 O from DUAL union all select 902, 912 from DUAL)";

// Said is a member, so it exists before the constructor's body runs, and messages that come up
// while the window is shown already meet the given answers. The filters are loaded before Show,
// and ProcessMessages lets waiting events run, so that a test starts with a settled window.
struct RunningWindow : StudentWindow {
  ShownMessages Said;
  explicit RunningWindow(const QStringList& answers = {}) : Said(answers) {
    LoadCurrentFilters();
    StudyFaculty.clear();  // of the window before
    FStudent->Started = false;
    FStudent->Show();
    ProcessMessages();
  }
};

// An empty name means that no control has the focus.
inline std::string Focus() { return FStudent->ActiveControl ? FStudent->ActiveControl->Name.toStdString() : ""; }

// Gives up after 60 presses, so a field that Tab cannot reach ends the test at REQUIRE instead of
// looping forever. No key is pressed when the field has the focus already.
inline void TabTo(const std::string& field) {
  for (int steps = 0; steps < 60 && Focus() != field; ++steps) Press("Tab");
  REQUIRE(Focus() == field);
}
