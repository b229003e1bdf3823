// The appeals program's window, running on the test's database as it does after the login.
#pragma once
#include "domain/agenda/list_way.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/filters/filter_loading.h"
#include "domain/filters/filter_slots.h"
#include "domain/filters/quick_selection.h"
#include "domain/letters/dispatcher/letters_dispatcher.h"
#include "domain/persons/person_host.h"
#include "platform/ui/screen.h"
#include "programs/appeals/appeals_window.h"
#include "shell/program_variant.h"
#include "shell/rights.h"
#include "shell/session_state.h"
#include "shown_messages.h"
#include "test_house.h"

// 801 to 805 were handed over to the rectorate: 802 is decided, the file of 803 is closed, 804 is another faculty's,
// 805 has no appeal record yet. 806 is archived. 807 stayed at its faculty.
inline const QString kAtRectorate = R"(
  delete from UPREZKUM; delete from PRIHLASKA; delete from AUCHA;
  insert into OSOBA (OIDENT, OPRIJMENI, OJMENO, ORODC, OOBC, ORSTAT) values (811, 'Černá', 'Eva', '0853031234', '203', '203');
  insert into OSOBA (OIDENT, OPRIJMENI, OJMENO, ORODC, OOBC, ORSTAT) values (812, 'Adam', 'Petr', '0801011232', '203', '203');
  insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, USPIS, UFID, UDRUH, UFST, UOBOR, USTUPR, UVYJAZYK, USKR, UREF, UDPRIHL,
                         UVPR, UPRIJAT, UVPRPREZKUM, UPREZKUM, UPREZKUMPREDAN)
  select U, O, F, S, 1, 'B', 'D', 'BINF', 'B9001', 'CZE', '2027', 'REFP', date '2026-11-20', '30', 'N', 'X', 'A', P
    from (select 801 U, 811 O, '90010' F, 'O' S, 'A' P from DUAL union all select 802, 812, '90010', 'O', 'A' from DUAL
          union all select 803, 812, '90010', 'U', 'A' from DUAL union all select 804, 811, '90020', 'R', 'A' from DUAL
          union all select 805, 811, '90020', 'O', 'A' from DUAL union all select 807, 811, '90010', 'O', 'N' from DUAL);
  insert into AUCHA (UIDENT, UOIDENT, UFAK, USPIS, UDRUH, UFST, UOBOR, USTUPR, USKR, UVPR, UPRIJMENI, UJMENO, UDPRIHL,
                     UPREZKUMPREDAN)
  values (806, 812, '90010', 'O', 'B', 'D', 'BINF', 'B9001', '2026', '30', 'Adam', 'Petr', date '2025-11-20', 'A');
  insert into UPREZKUM (UPUIDENT, UPSKR, UPNEPLATNY, UPMTYPOSOBY, UPVYRAZEN) values (801, '2027', 'A', '1', 'A');
  insert into UPREZKUM (UPUIDENT, UPSKR, UPNEPLATNY, UPMTYPOSOBY) values (801, '2027', 'N', '0');
  insert into UPREZKUM (UPUIDENT, UPSKR, UPNEPLATNY, UPVYSLEDEK, UPDVYSLEDEK) values (802, '2027', 'N', 'N', date '2026-12-20');
  insert into UPREZKUM (UPUIDENT, UPSKR, UPNEPLATNY) values (803, '2027', 'N');
  insert into UPREZKUM (UPUIDENT, UPSKR, UPNEPLATNY, UPMTYPOSOBY) values (804, '2027', 'N', '2');
  insert into UPREZKUM (UPUIDENT, UPSKR, UPNEPLATNY) values (806, '2026', 'N'))";

// Brings up the appeals window for one test and takes it down again. The constructor sets the
// program variant, the rights and the agenda table first, then loads the metadata and the filters,
// and creates and shows the window last. All of this is global state, so two objects must not
// overlap in time. The destructor deletes the windows and puts the globals back to fixed values,
// those of variant 'S' with tbSTUD, not to what stood there before. Tests reach the window through
// the arrow operator and its messages through Said.
struct AppealsWindow {
  ShownMessages Said;
  // Said is built before the body runs, so the answers are ready for a message shown while the
  // window opens.
  explicit AppealsWindow(int level = 3, int agenda = 2, const QStringList& answers = {}) : Said(answers) {
    ChooseVariant(RunningProgram = 'O');
    CurrentRights.akOdvolani = agenda;
    CurrentRights.akUchPrezk = level;
    // The agenda decides two things that must agree: 1 gives tbSTUD here and TSTUDENT below, while
    // another number, such as the default 2, gives tbODVONUCHA and TUCHAZEC.
    CurrentAgendaTable = agenda == 1 ? tbSTUD : tbODVONUCHA;
    LoadCodeListMetadata(agenda == 1 ? "TSTUDENT" : "TUCHAZEC");
    LoadCurrentFilters();
    MakeAppealsWindow();
    FOdvolani->Show();
    ProcessMessages();
  }
  ~AppealsWindow() {
    // The exchange sets the global pointer to null before the deletion starts, so code that runs
    // during it finds no window instead of one half destroyed.
    delete std::exchange(FOdvolani, nullptr);
    delete std::exchange(FiltryNoveRVyber, nullptr);  // it offers this program's items
    HostMainWindow = nullptr;
    CurrentWay = {};
    PersonHost = {};
    RequestOnScreen = {};
    QuickSelectionWhere.clear();
    CurrentAgendaTable = tbSTUD;
    ChooseVariant(RunningProgram = 'S');
  }
  TFOdvolani* operator->() const { return FOdvolani; }
};
