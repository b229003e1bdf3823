#include "shell/korvel_main.h"

#include <QCoreApplication>

#include "common/program_kind.h"
#include "platform/house.h"
#include "shell/database_session.h"
#include "shell/keep_awake.h"
#include "shell/login_window.h"
#include "shell/main_window.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/program_variant.h"
#include "shell/session_state.h"
#include "shell/startup_window.h"

static bool IsLaunchCode(const QString& code) { return code == Variant().LaunchCode || code == "KWOB" || SameCode(Settings().DebugLaunchWord, code); }

static void ComeToFront() {
  TForm* front = ActiveForm() ? ActiveForm() : HostMainWindow ? &HostMainWindow->Form()
                                                              : nullptr;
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

static void MakeWindows(const ProgramStart& start) {
  SetScreenPointer(Pointer::Wait);
  const auto ready = qScopeGuard([] { SetScreenPointer(Pointer::Default); });
  FKorvel->SetFixedSize(!IsRestrictedMode);
  FKorvel->Show();
  for (const ProgramStart::Step& step : start.Steps) {
    FKorvel->Gauge.SetPosition(step.Progress);
    ProcessMessages();
    if (step.Work) step.Work();
  }
  TFOkna::The().LBMoznosti = start.WindowList;
  FKorvel->Gauge.SetPosition(100);
  if (!FKorvel->pnlBottom.Visible()) FKorvel->Gauge.SetVisible(false);
}

int RunProgram(const ProgramStart& start, int& argc, char** argv) {
  if (argc < 2) return 0;
  StartScreen(argc, argv);
  ChooseVariant(start.Kind);
  const QStringList arguments = QCoreApplication::arguments();
  if (!IsLaunchCode(arguments.value(1))) return 0;
  QCoreApplication::setApplicationName(Variant().Title);
  QCoreApplication::setApplicationVersion(start.Version);
  for (const QString& problem : SettingsProblems()) std::fprintf(stderr, "%s\n", qPrintable(problem));
  ShowErrorsInMessages();
  UserName = [] { return CurrentLogin; };
  ShowRunningProgram = ComeToFront;
  KeepAwakeStart();
  const auto end = qScopeGuard([] {
    Conn.reset();
    KeepAwakeRelease();
  });
  Conn = std::make_unique<TConn>();
  try {
    if (!SignIn(arguments)) return 0;
    MakeWindows(start);
  } catch (const Abort&) {  // the user was told
    return 0;
  } catch (const std::exception& error) {
    ReportError(error);
    return 1;
  }
  ConnectAllowed = start.MayReconnect;
  Later([] { FKorvel->StartSTUDENT(); });
  return RunScreen();
}

// ---- the student program

int RunKorvel(int argc, char** argv) {
  ProgramStart start{ .Kind = 'S', .Version = "25.02.0.1" };
  start.Steps = { { 10 }, { 20 }, { 30 }, { 40 }, { 50, [] { if (MakeMainWindow) MakeMainWindow(); } }, { 60 }, { 70 }, { 80 }, { 90 } };
  const auto main = [] { return HostMainWindow ? &HostMainWindow->Form() : nullptr; };
  start.WindowList = {
    { "Student", main },
    { "Skok" },
    { "Záložky" },
    { "Rozdělení do kruhů" },
    { "Hrom. příprava pro nový ak.rok" },
    { "Hrom. postup PHD 2. běhu" },
    { "Generování zkoušek" },
    { "Notýsek" },
    { "Fotografie studenta" },
    { "Kontrola údajů pro doklady o absolvování" },
    { "Osobní údaje studenta" },
    { "Přidělení čísla diplomu" },
    { "Generování čísla diplomu" },
    { "Přidělení termínu promoce" },
    { "Přidělení termínu imatrikulace" },
    { "Studentův notýsek" },
    { "Studijní plán" },
    { "Individuální studijní plán" },
    { "Návrhy na výjezd na stáž" },
  };
  return RunProgram(start, argc, argv);
}
