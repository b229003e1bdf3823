// The menus "Systém" and "Pomůcky" of the student window: what belongs to the signed-in user, and the tools that open
// windows shared with the other programs.
#include "common/forms/zoomed_menus.h"
#include "common/test_mode_and_help.h"
#include "domain/bulk_fill/bookmarks_window.h"
#include "domain/codelists/sql_vault_browser.h"
#include "domain/codelists/working_folders_dialog.h"
#include "domain/filters/filters_in_force_window.h"
#include "domain/filters/jump_window.h"
#include "domain/persons/person_opening_modes.h"
#include "platform/ui/dialogs.h"
#include "programs/start/login_window.h"
#include "programs/start/password_change_dialog.h"
#include "programs/student/window/main_window.h"
#include "shell/about_and_screen_lock.h"
#include "shell/message_window.h"
#include "shell/program_variant.h"
#include "shell/rights.h"
#include "shell/scratch_memo_window.h"
#include "shell/session_state.h"
#include "shell/window_list_window.h"

static void ChooseColour(TFStudent& f) {
  TColorDialog dialog;
  dialog.Chosen = PanelColor;
  if (!dialog.Execute()) return;
  PanelColor = dialog.Chosen;
  f.PaintPanels();
  ArrangePersonWindow();
}

static void ZoomBy(TFStudent& f, Zoom direction) {
  StepZoom(f, direction);
  f.mniZmenit1.SetEnabled(f.MyFormZoomCount > 0);
}

static const StudentCommands commands([](TFStudent& f) {
  f.MHeslo.OnClick = [](TComponent*) {
    if (ChangeDatabasePassword()) ShowMsg("Heslo bylo změněno");
  };
  f.MZamek.OnClick = [](TComponent*) { ShowScreenLock(Reauthenticate); };
  f.MAbout.OnClick = [](TComponent*) { ShowAboutBox(); };
  f.mWorkDir.OnClick = [](TComponent*) { ShowWorkDirsDialog(Variant().SettingsKey); };
  f.Mbarvy.OnClick = [&f](TComponent*) { ChooseColour(f); };

  f.MPomucky1.OnClick = [&f](TComponent*) {  // as it opens
    f.mniZmenit1.SetEnabled(f.MyFormZoomCount > 0);
    f.MSpravaEDok.SetVisible(CurrentRights.akParams && (!IsMultiFaculty || CurrentFaculty == InstallationCode));
  };
  f.mniZvtit1.OnClick = [&f](TComponent*) { ZoomBy(f, Zoom::Enlarge); };
  f.mniZmenit1.OnClick = [&f](TComponent*) { ZoomBy(f, Zoom::Reduce); };
  f.MZobrazFT.OnClick = f.BZobrazFT.OnClick = [](TComponent*) { ShowFiltersInForce(); };
  f.MSkok.OnClick = [&f](TComponent*) { ShowJumpWindow(f.QStudVyber); };
  f.MZalozky.OnClick = f.TZalozky.OnClick = [&f](TComponent*) { ShowBookmarks(f.QStudVyber); };
  f.MPridatZalozku.OnClick = [&f](TComponent*) { AddBookmark(f.QStudVyber); };
  f.MNotysek.OnClick = f.SpeedButton1.OnClick = [](TComponent*) { TFNotysek::The().Show(); };
  f.MOkna.OnClick = f.TOkna.OnClick = [&f](TComponent*) { TFOkna::Ukaz(&f); };
  f.MSQLVault.OnClick = [](TComponent*) { OpenSqlVault(); };
  f.TPodpora.OnClick = [](TComponent*) { OpenNewsPage(Variant().Kind); };
});
