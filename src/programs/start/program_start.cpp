/*
 * Takes a program from its command line to a running event loop: the variant is chosen, the launch
 * code tested, the user signs in and picks a role, the windows are made, and RunScreen then serves
 * them until the start window quits it. The variant must be chosen first, because the launch code,
 * the title, the settings key of FKorvel and the right to run are read from it. FKorvel is created
 * before the login and shown after it. A guard takes down the read-ahead, the connection and the
 * keep-awake on every return after it is set.
 */
#include "programs/start/program_start.h"

#include <QCoreApplication>

#include "common/program_kind.h"
#include "platform/house.h"
#include "platform/ui/hourglass.h"
#include "programs/start/database_session.h"
#include "programs/start/login_window.h"
#include "programs/start/start_reading.h"
#include "programs/start/startup_window.h"
#include "shell/keep_awake.h"
#include "shell/main_window.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/program_variant.h"
#include "shell/session_state.h"
#include "shell/window_list_window.h"

static bool IsLaunchCode(const QString& code) {
  return code == Variant().LaunchCode || code == "KWOB" || SameCode(Settings().DebugLaunchWord, code);
}

static void ComeToFront() {
  // Prefers the active window, so that a dialog over the main window comes up and not the window
  // under it. With nothing active and no main window yet, nothing happens.
  TForm* front = ActiveForm() ? ActiveForm() : HostMainWindow ? &HostMainWindow->Form() : nullptr;
  if (!front) return;
  if (front->Minimized()) front->Restore();
  front->BringToFront();
}

// Everything up to the chosen role. False = the program ends; the user knows why.
static bool SignIn(const QStringList& arguments) {
  IsRestrictedMode = arguments.value(1) == "KWOB";
  MainSession().Server = arguments.size() > 2 ? arguments[2] : Settings().DefaultServerAlias;
  IsLdapMode = arguments.value(3) == "LDAP";
  InitProgramKind(MainSession().Server, Variant().Kind);
  FKorvel = new TFKorvel;
  if (!LoginDialog()) return false;
  if (Variant().MayRun()) return true;
  ShowMsg(Variant().NoRightText);
  return false;
}

// Most windows are made when they are first used; only the main window has to be there.
static void MakeWindows() {
  const Hourglass busy;
  FKorvel->SetFixedSize(!IsRestrictedMode);
  FKorvel->Show();
  for (int progress = 10; progress <= 100; progress += 10) {
    FKorvel->Gauge.SetPosition(progress);
    // No event loop runs yet, so each step has to paint the windows itself.
    PaintWindows();
    if (progress == 50 && MakeMainWindow) MakeMainWindow();
  }
  // FindForm runs when an entry is used, not while the list is filled.
  for (const auto& [caption, name] : Variant().WindowList)
    TFOkna::The().LBMoznosti.push_back({ caption, [name] { return FindForm(name); } });
  if (!FKorvel->pnlBottom.Visible()) FKorvel->Gauge.SetVisible(false);
}

int RunProgram(QChar kind, int argc, char** argv) {
  if (argc < 2) return 0;
  StartScreen(argc, argv);
  QLocale::setDefault(QLocale(QLocale::Czech, QLocale::Czechia));  // numbers look the same on every desktop
  ChooseVariant(kind);
  const QStringList arguments = QCoreApplication::arguments();
  if (!IsLaunchCode(arguments.value(1))) return 0;
  QCoreApplication::setApplicationName(Variant().Title);
  QCoreApplication::setApplicationVersion(Variant().Version);
  for (const QString& problem : SettingsProblems()) std::fprintf(stderr, "%s\n", qPrintable(problem));
  ShowErrorsInMessages();
  // Read at each call, since WorkAs may change the login later.
  UserName = [] { return CurrentLogin; };
  ShowRunningProgram = ComeToFront;
  if (kind != 'O') KeepAwakeStart();
  const auto end = qScopeGuard([] {
    EndStartReading();
    Conn.reset();
    KeepAwakeRelease();
  });
  Conn = std::make_unique<TConn>();
  try {
    if (!SignIn(arguments)) return 0;
    MakeWindows();
  } catch (const Abort&) {  // the user was told
    return 0;
  } catch (const std::exception& error) {
    ReportError(error);
    return 1;
  }
  ConnectAllowed = Variant().MayReconnect;
  if (RunningProgram != 'S' && AtUniversity()) Conn->tmRefresh.SetInterval(60'000);  // keeps the session alive
  // Queued for the event loop that RunScreen starts; FormClose of the start window ends that loop.
  Later([] { FKorvel->StartSTUDENT(); });
  return RunScreen();
}
