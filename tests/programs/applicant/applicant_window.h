// The applicant program's window, running on the test's database as it does after the login.
#pragma once
#include "domain/agenda/list_way.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/filters/filter_loading.h"
#include "domain/filters/filter_slots.h"
#include "domain/filters/semaphore_checks.h"
#include "domain/letters/dispatcher/letters_dispatcher.h"
#include "domain/persons/person_host.h"
#include "platform/ui/screen.h"
#include "programs/applicant/record/application_edit_mode.h"
#include "programs/applicant/window/applicant_window.h"
#include "shell/program_variant.h"
#include "shell/session_state.h"
#include "shown_messages.h"
#include "test_house.h"

// 801 and 802 belong to the user's faculty, 803 too but its file is closed, 804 is another faculty's.
inline const QString kApplications = R"(
  delete from PRIHLASKA;
  insert into OSOBA (OIDENT, OPRIJMENI, OJMENO, ORODC, OOBC, ORSTAT) values (811, 'Černá', 'Eva', '0853031234', '203', '203');
  insert into OSOBA (OIDENT, OPRIJMENI, OJMENO, ORODC, OOBC, ORSTAT) values (812, 'Adam', 'Petr', '0801011232', '203', '203');
  insert into OSOBA (OIDENT, OPRIJMENI, OJMENO, OOBC, ORSTAT) values (813, 'Zelený', 'Jan', '203', '203');
  insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, USPIS, UFID, UDRUH, UFST, UOBOR, USTUPR, UNOBOR1, UVYJAZYK, USKR, UBEH, UREF,
                         UPLATBA, UDPRIHL, UVPR, UPRIJAT, UVPRDOPLNOVACI, UVPRPREZKUM, UPREZKUM, UPREZKUMPREDAN)
  select U, O, F, S, 1, 'B', 'D', 'BINF', 'B9001', '9001R001', 'CZE', '2027', '1', 'REFP',
         'N', date '2026-11-20', '90', 'N', 'X', 'X', 'N', 'N'
    from (select 801 U, 811 O, '90010' F, 'O' S from DUAL union all select 802, 812, '90010', 'O' from DUAL
          union all select 803, 813, '90010', 'U' from DUAL union all select 804, 812, '90020', 'O' from DUAL))";

// Ties the process-wide state of the applicant program to a scope: the constructor sets the
// globals and makes FUchazec, the destructor puts back variant 'S' and tbSTUD for the next test.
// Declare the TestHouse first, because the metadata and filters are loaded while this is being
// constructed.
struct ApplicantWindow {
  ShownMessages Said;
  explicit ApplicantWindow(const QStringList& answers = {}) : Said(answers) {
    ChooseVariant(RunningProgram = 'U');
    CurrentAgendaTable = tbNUCHA;
    LoadCodeListMetadata("TUCHAZEC");
    LoadCurrentFilters();
    LoadSemaforItems();
    MakeApplicantWindow();
    FUchazec->Show();
    ProcessMessages();
  }
  ~ApplicantWindow() {
    // An edit that a test left open is ended first, while the form still exists and Said,
    // destroyed only after this body, can still take its messages.
    if (FUchazec->Editing()) EndApplicationEdit([] {});
    // The global is already null when the form's own destructor runs, so code called from there
    // cannot reach the half-destroyed form through it.
    delete std::exchange(FUchazec, nullptr);
    HostMainWindow = nullptr;
    CurrentWay = {};
    PersonHost = {};
    RequestOnScreen = {};
    QuickSelectionWhere.clear();
    CurrentAgendaTable = tbSTUD;
    ChooseVariant(RunningProgram = 'S');
  }
  TFUchazec* operator->() const { return FUchazec; }

  // Leaves the edit open and unsaved; the destructor ends it if the test does not. The map is
  // sorted by key, so the columns are set in alphabetical order, whatever order the test wrote
  // them in.
  void Edit(int application, const QVariantMap& typed = {}) {
    LocateApplication(application);
    FUchazec->MStEdit.Click();
    for (const auto& [column, value] : typed.asKeyValueRange()) FUchazec->QUcha1[column].Set(value);
  }
};
