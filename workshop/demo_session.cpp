/*
 * Signs a user in without a keyboard and opens windows for the tools that look at them. The
 * constructor first redirects signals, dialogs and messages, then SignIn copies the database into
 * a temporary folder and takes the user's first role. Open signs in again when a window belongs to
 * another program, which closes the windows of the one before. Doing names the current work and
 * starts a time limit, and Fault reports under that name.
 */
#include "workshop/demo_session.h"

#include <unistd.h>

#include <csignal>

#include "common/feature_switches.h"
#include "common/forms/zoom_and_forms.h"
#include "common/sql/row_helpers.h"
#include "domain/agenda/list_way.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/persons/person_host.h"
#include "platform/desktop/open_file.h"
#include "platform/house.h"
#include "platform/printing/printer.h"
#include "programs/start/installation_record.h"
#include "programs/start/post_login_setup.h"
#include "programs/start/role_choice.h"
#include "shell/base_window.h"
#include "shell/main_window.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/program_pictures.h"
#include "shell/program_variant.h"
#include "shell/session_state.h"
#include "workshop/tools.h"

QString TakeOption(QStringList& arguments, const QString& name) {
  const auto at = arguments.indexOf(name);
  if (at < 0) return {};
  const QString value = arguments.value(at + 1);
  // An option at the very end has no value: of "a --x" only one entry is removed and the result is
  // empty, the same as for an option that is not there.
  arguments.remove(at, std::min<qsizetype>(2, arguments.size() - at));
  return value;
}

bool TakeFlag(QStringList& arguments, const QString& name) { return arguments.removeAll(name) > 0; }

bool AreKnown(const QStringList& typed, const QStringList& known) {
  bool all = true;
  for (const QString& name : typed) {
    if (known.contains(name)) continue;
    std::fprintf(stderr, "unknown: %s\n", qPrintable(name));
    all = false;
  }
  return all;
}

// Windows of a program other than these three are left out.
QStringList PicturedWindows() {
  QStringList windows;
  for (const QChar program : { 'S', 'U', 'O' }) {
    for (const auto& [name, open] : Picture::All()) {
      if (PictureIn::ProgramOf(name) == program) windows << name;
    }
  }
  return windows;
}

void Settle() {
  // Handling a message may queue further ones, hence several rounds.
  for (int i = 0; i < 5; ++i) ProcessMessages();
}

// Written in advance by Doing, because a signal handler may neither allocate nor format text.
static char crashNote[400];

static void TellCrash(int signal) {
  [[maybe_unused]] const auto written = write(STDOUT_FILENO, crashNote, std::strlen(crashNote));
  // With the default handling back, the same signal ends the process, so whoever started it sees
  // the real cause.
  std::signal(signal, SIG_DFL);
  std::raise(signal);
}

static void Dismiss(TForm& window) {
  // A window may refuse to close, and then it is at least out of the way.
  if (!window.Close()) window.Hide();
}

DemoSession::DemoSession(const QString& database) : database_(database) {
  // SIGALRM comes from the alarm in Doing, so a program that hangs ends like one that crashes.
  for (const int signal : { SIGSEGV, SIGABRT, SIGFPE, SIGBUS, SIGALRM }) std::signal(signal, TellCrash);
  AtModal = Dismiss;
  // Keeps a pointer to this session, which therefore has to live as long as messages can appear.
  AtMessage = [this](TForm& window, const QString& text) {
    Said << text;
    Dismiss(window);
  };
  AtDialog = [](CommonDialog&) { return false; };
  AtPopup = [](TPopupMenu&) {};
  AskForPrinter = [](Printer&) { return false; };
  OpenOnDesktop = [](const QUrl&) { return true; };
  SignIn('S');
  ReportError = [this](const std::exception& error) {
    const QString text = error.what();
    Said << text;
    // Database errors are left to OnError below, which can also name the statement.
    if (dynamic_cast<const DbError*>(&error)) return;
    Fault("an exception ended the action: " + text + " If it only refuses, show the message and return.");
  };
  MainSession().OnError = [this](const DbError& error) {
    Fault("a statement failed: " + error.Text + " in: " + error.Sql.simplified().left(200));
  };
}

// Each level enlarges by 100/90: 100 percent is level 0, 90 is -1 and 150 is 4. The percentage has
// to be above 0.
static int LevelOf(int percent) { return qRound(std::log(percent / 100.0) / std::log(100 / 90.0)); }

// Windows store layouts and the like, so they get a copy of the demonstration data.
void DemoSession::SignIn(QChar program) {
  // The copy is made once. Signing in to another program later keeps the connection and what
  // earlier windows stored.
  if (!MainSession().Connected()) {
    Session demonstration;
    demonstration.Server = database_.isEmpty() ? Settings().DefaultServerAlias : database_;
    if (const int failed = database_.isEmpty() ? RunTool("demo", {}) : 0)
      throw Error("demo: " + QString::number(failed));
    const QString copy = folder_.filePath("pictures.db");
    if (!QFile::copy(demonstration.DatabaseFile(), copy))
      throw Error(demonstration.DatabaseFile() + " cannot be copied");
    // Holds changes that are not yet in the main file. It has to be there before the copy is
    // opened; usually there is none, so a failure is ignored.
    QFile::copy(demonstration.DatabaseFile() + "-wal", copy + "-wal");  // there while another program works
    MainSession().Server = copy;
    MainSession().AttachForTests(Connection::Open(copy, { .Durable = false }), "REFERENT");
  }
  ChooseVariant(RunningProgram = program);
  // The windows are closed first, while the state they work with still exists. The first sign-in
  // is for 'S', with which program_ starts, and so skips this.
  if (std::exchange(program_, program) != program) {
    CloseAllBut(nullptr);
    HostMainWindow = nullptr;
    CurrentWay = {};  // its pages are gone with it
    PersonHost = {};
    ForgetCodeLists();
    EndSessionSetup();
  }
  IsRestrictedMode = false;
  RegistryTemporary = folder_.path();
  CurrentLogin = CurrentDbUser = program == 'O' ? "VEDOUCI" : "REFERENT";
  // Needs the connection and the login set just above.
  CurrentUserId = SelectValues("OSOBAUZIV", "OIDENT", { "OLOGIN = :LOGIN", { { "LOGIN", CurrentLogin } } });
  LoadFeatureList();
  LoadInstallationRecord();
  const RoleLine role = RoleLine::Of(ReadRoleLines().value(0));
  TakeRole(role, role.Faculty);
  // What the windows write lands in the temporary folder and goes away with it.
  WorkDir = DocumentsDir = folder_.path() + "/";
  if (zoom_ != 100) SaveZoomLevel(LevelOf(zoom_));  // each user has his own
}

void DemoSession::Doing(const QString& what) {
  constexpr int kPatience = 120;  // seconds
  doing_ = what;
  std::snprintf(crashNote, sizeof crashNote, "%s: the program crashed or hangs.\n", qUtf8Printable(what));
  // Replaces the alarm that was running, so each piece of work gets the full time.
  alarm(kPatience);
}

void DemoSession::Fault(const QString& text) {
  // Only the part before the first comma counts: the same text on "Window, page 1" and "Window,
  // page 2" is printed once.
  const QString key = doing_.section(',', 0, 0) + text;
  if (faults_.contains(key)) return;
  faults_ << key;
  std::printf("%s: %s\n", qUtf8Printable(doing_), qUtf8Printable(text));
  // A crash message bypasses the output buffer, so faults still in it would be lost or out of
  // order.
  std::fflush(stdout);
}

void DemoSession::SetZoom(int percent) {
  if (std::exchange(zoom_, percent) != percent) SaveZoomLevel(LevelOf(percent));
}

void DemoSession::Zoom(TForm& form, int percent) {
  SetZoom(percent);
  ZoomForm(form, LevelOf(percent));
}

TForm& DemoSession::Open(const QString& window, const QString& key) {
  const QChar program = PictureIn::ProgramOf(window);
  if (RunningProgram != program || program_ != program) SignIn(program);  // the window before was another program's
  TForm& form = *Picture::All().at(window)(key);
  if (zoom_ != 100 && !dynamic_cast<TVanteroForm*>(&form)) Zoom(form, zoom_);  // the others do it themselves
  form.Show();
  Settle();
  return form;
}

static bool Reachable(const TComponent* component) {
  const auto* page = dynamic_cast<const TTabSheet*>(component);
  const auto* box = dynamic_cast<const TControl*>(component);
  // Goes up through the parents, and a single hidden one is enough for false. A tab page is judged
  // by its tab. The walk ends with true where no control is left.
  return !box || ((page ? page->TabVisible() : box->Visible()) && Reachable(box->Parent));
}

static void TurnTo(TTabSheet& page) {
  for (TComponent* box = page.Parent; box; box = box->Parent) {
    // Outer tabs are turned first, as a page inside a hidden one would not be seen.
    if (auto* outer = dynamic_cast<TTabSheet*>(box)) TurnTo(*outer);
  }
  page.PageControl()->SelectPage(page);
}

void DemoSession::EachPage(TForm& form, const std::function<void(TTabSheet* page)>& visit) {
  // Collected before the first visit, so that a visit which adds components does not disturb the
  // walk.
  std::vector<TTabSheet*> pages;
  for (TComponent* component : form.Components) {
    auto* tabs = dynamic_cast<TPageControl*>(component);
    if (tabs) pages.insert(pages.end(), tabs->Pages().begin(), tabs->Pages().end());
  }
  bool visited = false;
  for (TTabSheet* page : pages) {
    if (!Reachable(page)) continue;
    TurnTo(*page);
    Settle();
    // The tabs may have refused the change, and then another page would be visited under this
    // one's name.
    if (page->PageControl()->ActivePage() != page) continue;
    visit(page);
    visited = true;
  }
  // Also reached when there are tabs but none could be brought to the front.
  if (!visited) visit(nullptr);
}

void DemoSession::CloseAllBut(const TForm* kept) {
  for (TForm* form : std::vector(Forms())) {
    // Works on a copy of the list, and closing one window may have removed another. The pointer is
    // only compared until it is found to be still listed.
    const bool there = std::ranges::count(Forms(), form) > 0;
    if (there && form != kept && !form->Parent && form->Visible()) Dismiss(*form);
  }
}
