/*
 * Ties the shared menu items and buttons of a main window to their work, by component name.
 * ConnectAgendaTools does it once for a window; what differs between windows comes as callbacks in
 * AgendaTools. Several names given to one Connect do the same work, as a menu item and its button.
 * What depends on zoom or rights is set again when the tools menu opens and after each zoom step.
 */
#include "domain/agenda/agenda_tools.h"

#include "common/forms/zoomed_menus.h"
#include "common/online_help.h"
#include "common/program_kind.h"
#include "domain/agenda/list_commands.h"
#include "domain/bulk_fill/bookmarks_window.h"
#include "domain/codelists/sql_vault_browser.h"
#include "domain/codelists/working_folders_dialog.h"
#include "domain/filters/filters_in_force_window.h"
#include "domain/filters/jump_window.h"
#include "domain/persons/person_opening_modes.h"
#include "platform/ui/dialogs.h"
#include "shell/about_and_screen_lock.h"
#include "shell/base_window.h"
#include "shell/debug_window.h"
#include "shell/main_window.h"
#include "shell/message_window.h"
#include "shell/program_variant.h"
#include "shell/rights.h"
#include "shell/scratch_memo_window.h"
#include "shell/session_registration.h"
#include "shell/window_list_window.h"

// Every name gets its own copy of the work, wrapped to drop the sender that a command handler
// receives.
static void Connect(TForm& window, const QStringList& names, const std::function<void()>& work) {
  for (const QString& name : names) ConnectCommand(window, name, [work](TComponent*) { work(); });
}

static void ChooseColour(const AgendaTools& tools) {
  TColorDialog dialog;
  dialog.Chosen = RoleColor;
  if (!dialog.Execute()) return;
  // Set before the panels are painted, as they take the role's colour. A cancelled dialog has
  // returned above and changes nothing.
  RoleColor = dialog.Chosen;
  tools.PaintPanels();
  ArrangePersonWindow();
}

// A name that is missing, or belongs to something other than a TMenuItem, gives null in the cast
// and is passed over.
static void ShowToolsThatApply(TVanteroForm& window) {
  const auto item = [&](const char* name) { return dynamic_cast<TMenuItem*>(window.FindComponent(name)); };
  for (const char* name : { "mniZmenit1", "MLupaMene" })
    if (TMenuItem* reduce = item(name)) reduce->SetEnabled(window.MyFormZoomCount > 0);
  if (TMenuItem* documents = item("MSpravaEDok"))
    documents->SetVisible(CurrentRights.akParams && !WorksForOneFaculty());
}

static void ZoomBy(TVanteroForm& window, Zoom direction) {
  StepZoom(window, direction);
  // Comes after the step, because the items for reducing go by MyFormZoomCount: at 0 they are
  // disabled.
  ShowToolsThatApply(window);
}

// DebugWindow may give null; then nothing is shown.
static void ShowDebugWindow() {
  if (TFLadeni* window = DebugWindow()) window->Show();
}

void ConnectAgendaTools(TVanteroForm& f, const AgendaTools& tools) {
  // The handlers run long after this call, so they copy tools. The window is held by reference and
  // must outlive them.
  Connect(f, { "MHeslo" }, [tools] {
    if (tools.ChangePassword()) ShowMsg("Heslo bylo změněno");
  });
  Connect(f, { "MZamek" }, [tools] { ShowScreenLock(tools.Reauthenticate); });
  Connect(f, { "MAbout" }, [] { ShowAboutBox(); });
  Connect(f, { "mWorkDir" }, [] { ShowWorkDirsDialog(Variant().SettingsKey); });
  Connect(f, { "Mbarvy" }, [tools] { ChooseColour(tools); });
  Connect(f, { "MKonec" }, [&f] { f.Close(); });

  Connect(f, { "MPomucky1" }, [&f] { ShowToolsThatApply(f); });  // as it opens
  Connect(f, { "mniZvtit1", "MLupaVic" }, [&f] { ZoomBy(f, Zoom::Enlarge); });
  Connect(f, { "mniZmenit1", "MLupaMene" }, [&f] { ZoomBy(f, Zoom::Reduce); });
  Connect(f, { "MZobrazFT", "BZobrazFT" }, [] { ShowFiltersInForce(); });
  // HostMainWindow and its list are looked up at the click, not while connecting.
  Connect(f, { "MSkok", "TSkok" }, [] { ShowJumpWindow(*HostMainWindow->List()); });
  Connect(f, { "MZalozky", "TZalozky" }, [] { ShowBookmarks(*HostMainWindow->List()); });
  Connect(f, { "MPridatZalozku" }, [] { AddBookmark(*HostMainWindow->List()); });
  Connect(f, { "MNotysek", "SpeedButton1" }, [] { TFNotysek::The().Show(); });
  Connect(f, { "MOkna", "TOkna" }, [&f] { TFOkna::Ukaz(&f); });
  Connect(f, { "MSQLVault" }, [] { OpenSqlVault(); });
  Connect(f, { "TPodpora" }, [] { OpenNewsPage(Variant().Kind); });

  Connect(f, { "btLadeni" }, ShowDebugWindow);
  // A window named FX that is 700 high shows "TFX.Height = 700".
  Connect(f, { "bVyskaForm" }, [&f] { ShowMsg('T' + f.Name + ".Height = " + QString::number(f.Height())); });
  // This takes the window's only OnShow: a handler set before is replaced, and one set later ends
  // the call to ShowDebugWindow.
  f.OnShow = ShowDebugWindow;
}
