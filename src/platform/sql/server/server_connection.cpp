/*
 * Opens the session on the server, checks that program, extension and database are of one version,
 * and keeps the catalogue and the login. Connect does this both for the constructor, when the
 * address names a user, and for SignIn. Until it has succeeded there is no link, and Link throws
 * ORA-03114. Later reading and the changing of accounts go through Send, marked with their Effect.
 */
#include "platform/sql/server/server_connection.h"

#include "platform/house.h"
#include "platform/sql/ora_errors.h"
#include "platform/sql/server/server_catalogue.h"

ServerConnection::ServerConnection(const QString& address, const ConnectionOptions& options)
    : address_(address),
      wait_(options.WaitMilliseconds),
      alwaysReadOnly_(options.ReadOnly),
      pretends_(!ServerAddressPart(address, "user").isEmpty()) {
  if (pretends_) Connect({});
}

// The server would free the locks by itself, but only some moments later.
ServerConnection::~ServerConnection() {
  if (link_) RollbackKeeping(0);
}

static ServerSchema SchemaOf(const ServerAnswer& answer) {
  return ReadServerSchema(answer.Count(), [&](int row, int column) { return answer.Cell(row, column); });
}

void ServerConnection::Connect(const ServerLogin& login) {
  ServerLogin waiting = login;
  waiting.WaitMilliseconds = wait_;
  auto link = std::make_unique<ServerLink>(address_, waiting);
  ServerSchema schema;
  try {
    // Catalogue and session opening share one round trip; the front answer is the catalogue, as
    // answers keep the order of the commands.
    schema = SchemaOf(link->Exchange({ { kServerCatalogueQuery }, { R"(SELECT "~open_session"())" } }).front());
  } catch (const DbError& error) {
    // ORA-00942 means that the catalogue's tables are missing, so the database was not made by
    // this program.
    if (error.Ora != 942) throw;
    throw DbError("Databáze na serveru patří jinému programu.");
  }
  const QString ours = ServerCodeVersion();
  if (schema.Versions.value("extension") != ours || schema.Versions.value("code") != ours) {
    const QString text =
        "Program (%1), rozšíření serveru (%2) a databáze (%3) nejsou stejné verze. Obraťte se na správce.";
    throw DbError(text.arg(ours, schema.Versions.value("extension"), schema.Versions.value("code")));
  }
  // The old session is given up only after the new one has passed the checks, so a failed sign-in
  // leaves it as it was.
  if (link_) RollbackKeeping(0);
  link_ = std::move(link);
  spare_.reset();
  login_ = waiting;
  catalogue_ = schema.Tables;
  pretence_.clear();
}

ServerLink& ServerConnection::Link() {
  if (!link_) throw OraError(3114);
  return *link_;
}

bool ServerConnection::ReadCatalogue() {
  const ServerSchema schema = SchemaOf(Send({ { kServerCatalogueQuery } }, Effect::Reads).front());
  // Pointers are compared, not contents: the result tells whether Catalogue::Of gave another
  // object.
  return std::exchange(catalogue_, schema.Tables) != schema.Tables;
}

void ServerConnection::SignIn(const QString& user, const QString& password) {
  const QString name = user.trimmed().toUpper();
  // In their place the library would take the system's user and look for a password in his files.
  if (name.isEmpty() || password.isEmpty()) throw OraError(1017);
  // Connect throws on failure, so user_ changes only after a successful login.
  Connect({ .User = name, .Password = password });
  user_ = name;
}

QStringList ServerConnection::FirstRow(const QByteArray& sql) {
  const ServerAnswer answer = Send({ { sql } }, Effect::Reads).front();
  QStringList cells;
  for (int column = 0; answer.Count() > 0 && column < answer.Columns(); ++column) cells << answer.Text(0, column);
  return cells;
}

// Only the verifier travels, so no log of the server's can show the password.
void ServerConnection::ChangeAccount(const QString& account, const QString& password, bool onlyPassword) {
  // An empty password becomes an empty value, which ServerLink::Send passes on as NULL.
  const QByteArray verifier = password.isEmpty() ? QByteArray() : Link().Verifier(account, password);
  Send({ { R"(SELECT "~store_account"($1, $2, $3))", { account.toUtf8(), verifier, onlyPassword ? "t" : "f" } } },
       Effect::Writes);
}

void ServerConnection::StoreAccount(const QString& name, const QString& password) {
  ChangeAccount(name, password, false);
}

void ServerConnection::SetPassword(const QString& account, const QString& password) {
  ChangeAccount(account, password, true);
}

// Painting asks for it, so the server is not asked: what other workstations change shows some seconds later.
qint64 ServerConnection::DataMark() {
  constexpr int kSeconds = 5;
  // The count of changes sits above the low 32 bits, the number of the five-second slice within
  // them. Without a change, seconds 100 and 104 give the same mark and second 105 the next.
  return (changes_ << 32) + Clock().toSecsSinceEpoch() / kSeconds;
}
