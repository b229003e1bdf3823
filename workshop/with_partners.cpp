// ./dev run --partners: starts every stand-in partner, points the demonstration at them, and runs the program. The
// user's own settings are not touched, and the installation's record is put back at the end.
//   workshop partners PROGRAM [ARGUMENT...]
#include <csignal>

#include <QProcess>
#include <QTemporaryDir>

#include "common/sql/statements.h"
#include "common/workstation_settings.h"
#include "platform/data/session.h"
#include "platform/desktop/settings_store.h"
#include "platform/files/file_bytes.h"
#include "platform/sql/secret_columns.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"
#include "workshop/partners/partner.h"
#include "workshop/partners/seal_service.h"
#include "workshop/tools.h"

// Of two lines with one name the later counts.
static void AddLines(const QString& path, const QMap<QString, QString>& values) {
  QByteArray text = QFile::exists(path) ? LoadFile(path) : QByteArray();
  for (auto value = values.begin(); value != values.end(); ++value)
    text += ('\n' + value.key() + " = " + *value).toUtf8();
  SaveFile(path, text + '\n');
  QFile::setPermissions(path, QFile::ReadOwner | QFile::WriteOwner);
}

// Returns what the columns held before.
static QMap<QString, QString> SetInstallation(const QMap<QString, QString>& columns) {
  QMap<QString, QString> before;
  const QHash<QString, QString> secrets = ReadSecrets(MainSession().Database(), "PARINST");
  for (auto column = columns.begin(); column != columns.end(); ++column) {
    before[column.key()] = secrets.contains(column.key())
                               ? secrets[column.key()]
                               : Value("select " + column.key() + " from PARINST").toString();
    Change("update PARINST set " + column.key() + " = :HODNOTA", { { "HODNOTA", *column } });
  }
  return before;
}

// Whoever has a data box gets only signed letters, and few who try the programs have a token.
static void SignWithTrialKey(const QString& file) {
  SettingsStore store(RegistryBaseKey);
  for (Dataset& user : Rows("select distinct OIDENT from OSOBAUZIV")) {
    const QString name = user["OIDENT"].Text() + "%1ElPodpisFile";
    if (!store.ReadOwn(name.arg("Chk")).isEmpty()) continue;
    store.Write(name.arg("Chk"), "1");
    store.Write(name.arg("Edt"), file);
  }
}

int RunWithPartners(const QStringList& arguments) {
  if (arguments.isEmpty()) throw Error("workshop partners PROGRAM [ARGUMENT...]");
  MainSession().Server = Settings().DefaultServerAlias;
  PartnerSetup setup{ .Database = MainSession().DatabaseFile() };
  if (!QFile::exists(setup.Database)) throw Error("the stand-ins serve only the file with the demonstration data");
  setup.Folder = QFileInfo(setup.Database).absolutePath() + "/partners";
  MainSession().AttachForTests(Connection::Open(setup.Database), "REFERENT");

  std::vector<std::shared_ptr<Partner>> running;
  for (const auto& [name, start] : DemoPartner::All()) {
    running.push_back(start(setup));
    std::fprintf(stderr, "%s: %s\n", qPrintable(name), qPrintable(running.back()->Address()));
  }
  std::fprintf(stderr, "ADDRESS/fail?how=500 makes one fail; also page, empty, timeout, hangup, cut, broken, none\n");

  const QTemporaryDir settings;
  WorkDir = settings.path() + "/";  // for error files
  if (QFile::exists(SettingsFolder())) QProcess::execute("cp", { "-a", SettingsFolder() + "/.", settings.path() });
  AddLines(settings.filePath("organisation.conf"), setup.Settings);
  AddLines(settings.filePath("secrets.conf"), setup.Secrets);
  const auto putBack = qScopeGuard([before = SetInstallation(setup.Installation)] { SetInstallation(before); });
  const auto seal = [](const char* sealed) {  // decisions on admission; without the service none could be made
    Change("update TPISEMNOSTI set PECETENI = :HODNOTA where KOD = 'ROZH'", { { "HODNOTA", sealed } });
  };
  seal("A");
  const auto unseal = qScopeGuard([&] { seal("N"); });

  // Ctrl+C or a closed terminal ends the program, and this one tidies up after it.
  for (const int end : { SIGINT, SIGHUP, SIGTERM }) std::signal(end, [](int) {});
  qputenv("VANTERO_SETTINGS", settings.path().toUtf8());
  SignWithTrialKey(TrialKeyFile(setup.Folder));
  qunsetenv("QT_QPA_PLATFORM");
  if (const QByteArray screen = qgetenv("PROGRAM_PLATFORM"); !screen.isEmpty()) qputenv("QT_QPA_PLATFORM", screen);
  return QProcess::execute(arguments[0], arguments.mid(1));
}
