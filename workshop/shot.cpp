// Saves a picture of a window: shot WINDOW FILE.png [KEY] [--tab PAGE] [--zoom 150]. Without a window it lists them.
#include <QFileInfo>
#include <QTemporaryDir>

#include "common/feature_switches.h"
#include "common/forms/zoom_and_forms.h"
#include "common/sql/row_helpers.h"
#include "platform/ui/pictures.h"
#include "programs/start/installation_record.h"
#include "programs/start/role_choice.h"
#include "shell/base_window.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"
#include "workshop/tools.h"

static QString TakeOption(QStringList& arguments, const QString& name) {
  const auto at = arguments.indexOf(name);
  if (at < 0) return {};
  const QString value = arguments.value(at + 1);
  arguments.remove(at, std::min<qsizetype>(2, arguments.size() - at));
  return value;
}

// Windows store layouts and the like, so they get a copy of the demonstration data.
static void SignIn(const QTemporaryDir& folder) {
  if (const int failed = RunTool("demo", {})) throw Error("demo: " + QString::number(failed));
  Session demonstration;
  demonstration.Server = Settings().DefaultServerAlias;
  const QString copy = folder.filePath("pictures.db");
  if (!QFile::copy(demonstration.DatabaseFile(), copy)) throw Error(demonstration.DatabaseFile() + " cannot be copied");
  MainSession().Server = copy;
  MainSession().AttachForTests(Connection::Open(copy, { .Durable = false }), "REFERENT");
  ProgramKind = 'S';
  IsRestrictedMode = false;
  RegistryTemporary = folder.path();
  CurrentLogin = CurrentDbUser = "REFERENT";
  CurrentUserId = SelectValues("OSOBAUZIV", "OIDENT", { "OLOGIN = :LOGIN", { { "LOGIN", CurrentLogin } } });
  LoadFeatureList();
  LoadInstallationRecord();
  const RoleLine role = RoleLine::Of(ReadRoleLines().value(0));
  TakeRole(role, role.Faculty);
}

// Windows of the programs take the user's zoom, which goes in steps; the ground's own get it from here.
static void ZoomWindow(TForm& form, int percent) {
  if (percent == 100 || dynamic_cast<TVanteroForm*>(&form)) return;
  form.ScaleBy(percent, 100);
  for (TComponent* component : form.Components) {
    if (auto* menu = dynamic_cast<MainMenu*>(component)) menu->SetFont({ .Size = (8 * percent + 50) / 100 });
  }
}

int Shot(const QStringList& given) {
  QStringList arguments = given;
  const int zoom = std::max(50, TakeOption(arguments, "--zoom").toInt() ?: 100);
  const QString tab = TakeOption(arguments, "--tab");
  const auto found = Picture::All().find(arguments.value(0));
  if (found == Picture::All().end() || arguments.size() < 2) {
    for (const auto& [name, open] : Picture::All()) std::printf("%s\n", qPrintable(name));
    return arguments.isEmpty() ? 0 : 2;
  }
  const QString file = QFileInfo(arguments[1]).absoluteFilePath();  // signing in changes the current folder
  const QTemporaryDir folder;
  AtMessage = [](TForm& window, const QString& text) {  // nobody could answer
    std::fprintf(stderr, "%s\n", qPrintable(text));
    window.Close();
  };
  if (arguments[0] != "Gallery") SignIn(folder);
  SaveZoomLevel(qRound(std::log(zoom / 100.0) / std::log(100 / 90.0)));
  TForm& form = *found->second(arguments.value(2));
  ZoomWindow(form, zoom);
  form.Show();
  if (auto* page = dynamic_cast<TTabSheet*>(tab.isEmpty() ? nullptr : form.FindComponent(tab))) {
    page->PageControl()->SetActivePage(*page);
    Fire(page->PageControl()->OnChange, page->PageControl());  // as after a click on the tab
  }
  for (int i = 0; i < 5; ++i) ProcessMessages();
  form.SavePicture(file);
  return 0;
}
