// The appeals window from its first activation to its end, and the commands that its menus share with the other main
// windows.
#include "common/program_kind.h"
#include "common/version_check.h"
#include "common/workstation_settings.h"
#include "domain/agenda/agenda_tools.h"
#include "domain/agenda/list_commands.h"
#include "domain/agenda/list_way.h"
#include "domain/filters/filter_slots.h"
#include "domain/filters/filtered_count.h"
#include "domain/filters/quick_selection.h"
#include "domain/persons/person_host.h"
#include "domain/persons/person_opening_modes.h"
#include "domain/reports/ad_hoc_sql.h"
#include "programs/appeals/appeal_tabs.h"
#include "programs/appeals/appeals_window.h"
#include "programs/appeals/command_rules.h"
#include "programs/start/login_window.h"
#include "programs/start/password_change_dialog.h"
#include "programs/start/post_login_setup.h"
#include "programs/start/user_memo.h"
#include "shell/form_edit_modes.h"
#include "shell/message_window.h"
#include "shell/notice_board.h"
#include "shell/rights.h"
#include "shell/session_state.h"

// Runs at the first activation and after each change of role. The field groups are loaded before
// the list is opened, because a new row makes Synchronizuj apply them to QOdv1.
static void SetUpForRole(TFOdvolani& f) {
  f.AppealFieldGroups = LoadFieldGroups(CurrentAgendaTable);
  f.DBTUStuPr.DataField = AgendaLetter() + QString("STUPR");
  f.DBTUStuPr2.DataField = AgendaLetter() + QString("STUPR2");
  SetOpenQOdvVyber();
  SetUpAppealsWindow();
  ArrangePersonWindow();
}

// The first activation does the set-up, in which SetUpAppealsWindow also clears Tag, so a request
// left from before is dropped. Later, 8888 reads the list again, 9999 sets the tabs and follows
// the search, and other values do nothing.
static void Activate(TFOdvolani& f) {
  if (!std::exchange(f.Started, true)) {
    SetUpForRole(f);
    if (f.GOdvVyber.CanFocus()) f.GOdvVyber.SetFocus();
  }
  // Taken and cleared in one step, so a request is served once and not at each activation.
  const int asked = std::exchange(f.Tag, 0);  // by a window that changed the selection meanwhile
  if (asked == 8888) RefreshAppealSelection();
  if (asked != 9999) return;
  NastavONotes();
  FollowSearch();
}

// Asked both when the window closes and before a change of role; false stops either. The memo is
// saved last, only when the edit mode and the dependent windows have agreed.
static bool PutAway(TFOdvolani& f) {
  if (!MayCloseInMode(f.Editing())) return false;
  RegistryMainWindow = GetWindowBoundsText(f);
  if (!CloseDependentWindows()) return false;
  SaveUserMemo();
  return true;
}

static void ChangeRole(TFOdvolani& f) {
  // The layouts are saved while the grid still has the columns of the former role. If PutAway or
  // the choice of a role then fails, the list stays open as it was.
  f.SaveGridLayouts(true);
  if (!PutAway(f) || !ChooseOtherRole()) return;
  SetUpForChosenRole(f, [&f] {
    f.QOdvVyber.Close();  // the grid takes the layout of the new role when it opens
    f.Away = false;       // the list of the former role is not read again
    f.ShowListTab();
    SetFacultyFeatureSwitches(CurrentFaculty);
    SetUpForRole(f);
    SetFormCaptionWithVersion(f, "Odvolání");
  });
  if (const QString notice = GetNoticeBoardText(Notices::OfProgram); !notice.isEmpty()) ShowMsg(notice);
}

static QuickList AppealQuickList(TFOdvolani& f) {
  // Made anew for each use, since the agenda's table changes with the role. The pointers lead into
  // the window itself, so the quick selection works on the live list, its columns and its label.
  return { .Table = CurrentAgendaTable,
           .Mode = "ODVO",
           .ListQuery = &f.QOdvVyber,
           .Columns = &f.SelectionColumns,
           .Host = &f,
           .CaptionLabel = &f.LFiltr };
}

static void OpenFilter() {
  FilterTable = CurrentAgendaTable;
  OpenFilterDialog();
  RefreshAppealSelection({ .Application = -9, .Reopen = false });
}

// Opened during an edit, the menu turns the refresh off, and only another look into it turns that on again.
static void EnableTools(TFOdvolani& f) {
  // Nothing is disabled here during an edit; it is Refresh that looks at the flag and returns.
  f.RefreshOff = f.Editing();
  if (!f.Editing()) SetEnabled({ f.MObnova, f.TObnova }, true);
}

// The return to the list tab comes here too, through the click on TObnova, so RefreshOff holds for
// it as well. The followers are told only after the refresh of the selection has been asked for.
static void Refresh(TFOdvolani& f) {
  if (f.RefreshOff) return;
  CloseShownPerson();
  RefreshAppealSelection();
  AppealFollower::Tell(AgendaEvent::Refresh);
}

static const AppealCommands commands([](TFOdvolani& f) {
  // Has to come first: the lines below take over the handlers that MKonec and MPomucky1 have by
  // then.
  ConnectAgendaTools(f, { .ChangePassword = ChangeDatabasePassword,
                          .Reauthenticate = Reauthenticate,
                          .PaintPanels = [&f] { f.PaintPanels(); } });
  f.OnActivate = [&f] { Activate(f); };
  f.OnCloseQuery = [&f] { return PutAway(f); };
  f.btnKonec.OnClick = f.MKonec.OnClick;
  f.MRole.OnClick = [&f](TComponent*) { ChangeRole(f); };
  // The former handler is copied into the lambda before the assignment replaces it. It runs after
  // EnableTools, and not at all during an edit.
  f.MPomucky1.OnClick = [&f, shared = f.MPomucky1.OnClick](TComponent* sender) {
    EnableTools(f);
    if (!f.Editing()) shared(sender);
  };
  f.MObnova.OnClick = f.TObnova.OnClick = [&f](TComponent*) { Refresh(f); };
  f.MPocet.OnClick = [](TComponent*) { CountRecordsInFilter(true); };
  f.MFil3.OnClick = f.TFil3.OnClick = [](TComponent*) { OpenFilter(); };
  f.MRychlyFiltr.OnClick = f.TrychlyVyber.OnClick = [&f](TComponent*) { ShowQuickSelection(AppealQuickList(f)); };
  f.MProSpravce.OnClick = [](TComponent*) { ShowSQLStat(); };
  f.MStOsoba.OnClick = WithListed([] { ShowListedPerson(PersonMode::Show); }, "Není co ...");
  // Goes through the menu item, so the person's window starts the same quick selection as the menu
  // and the tool bar.
  PersonHost.QuickSelection = [&f] { f.MRychlyFiltr.Click(); };
});
