// Makes and keeps a database on a PostgreSQL server, and makes an office's file; docs/server.md and
// docs/administration.md tell when to use what.
#include <QTemporaryDir>
#include <QTextStream>

#include <termios.h>
#include <unistd.h>

#include "database/database_image.h"
#include "database/server/server_database.h"
#include "platform/sql/connection.h"
#include "platform/sql/server/server_link.h"
#include "programs/start/login_window.h"
#include "shell/login_account.h"
#include "workshop/tools.h"

static const char kUsage[] = R"(workshop server new ADDRESS               a database with the rows of a new installation
workshop server copy FILE ADDRESS         a database with all rows of the file
workshop server upgrade ADDRESS           brings it to the schema and version of these programs
workshop server account NAME ADDRESS      makes or unlocks an account; its password is read from standard input
ADDRESS names the database and an administrator of the server: postgresql:///vantero?host=/run/postgresql&user=postgres
For a new database (NAME.db) and an account it may also be a file.
--extension PATH says where the server finds vantero.so, if not among its own libraries.)";

// Reads one line, without echo at a terminal. When the input is a pipe, tcgetattr fails and
// neither prompt nor terminal change happens. The prompt goes to stderr, so standard output stays
// free of it.
static QString ReadPassword() {
  termios before = {};
  const bool terminal = tcgetattr(STDIN_FILENO, &before) == 0;
  termios hidden = before;
  hidden.c_lflag &= ~tcflag_t(ECHO);
  if (terminal && tcsetattr(STDIN_FILENO, TCSANOW, &hidden) == 0) std::fputs("Password: ", stderr);
  const QString password = QTextStream(stdin).readLine();
  // The echo comes back before the check for an empty password, whose exception would otherwise
  // leave the terminal mute.
  if (terminal && tcsetattr(STDIN_FILENO, TCSANOW, &before) == 0) std::fputs("\n", stderr);
  if (password.isEmpty()) throw Error("The password is empty.");
  return password;
}

static void MakeAccount(const QString& name, const QString& database) {
  // Opened before the question, so a wrong address fails before anybody types a password.
  const std::unique_ptr<Connection> connection = Connection::Open(database);
  const QString typed = ReadPassword();
  // An administrator's password is stored as typed, that of other accounts in its derived form.
  connection->StoreAccount(name, IsAdminAccount(name) ? typed : DeriveDbPassword(typed));
}

int ServerTool(const QStringList& given) {
  QStringList arguments = given;
  ServerSetup setup;
  if (const qsizetype at = arguments.indexOf("--extension"); at >= 0 && at + 1 < arguments.size()) {
    setup.Extension = arguments[at + 1];
    // Option and path go together, so the counts in `is` see only the command and its operands:
    // "new --extension PATH ADDRESS" leaves two.
    arguments.remove(at, 2);
  }
  // Without arguments this is empty, which ends in the usage text below.
  setup.Address = arguments.value(arguments.size() - 1);
  const auto is = [&](const char* command, int count) { return arguments.size() == count && arguments[0] == command; };
  if (is("new", 2) && setup.Address.endsWith(".db") && !IsServerAddress(setup.Address)) {
    MakeInstallation(setup.Address);
    return 0;
  }
  // Only a file that exists counts, so a mistyped path brings the usage text.
  const bool isFile = is("account", 3) && QFile::exists(setup.Address);
  if (!isFile && (!IsServerAddress(setup.Address) || ServerAddressPart(setup.Address, "user").isEmpty()))
    throw Error(kUsage);
  if (is("copy", 3)) {
    CopyToServer(arguments[1], setup);
  } else if (is("new", 2) || is("upgrade", 2)) {
    // Both commands work from a freshly made installation in a temporary folder, which goes when
    // this branch ends.
    const QTemporaryDir folder;
    MakeInstallation(folder.filePath("model.db"));
    (is("new", 2) ? CopyToServer : UpgradeServer)(folder.filePath("model.db"), setup);
  } else if (is("account", 3)) {
    // Account names are passed on in capitals: "novak" becomes "NOVAK".
    MakeAccount(arguments[1].toUpper(), setup.Address);
  } else {
    throw Error(kUsage);
  }
  return 0;
}
