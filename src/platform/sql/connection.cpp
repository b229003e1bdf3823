/*
 * Sets up one SQLite connection and guards what may be done on it: accounts, read-only state,
 * private tables and forbidden actions. The connection's own statements run through Engine and
 * Trusted, which raise trusted_ meanwhile; Authorize lets them pass and holds the others to its
 * rules. The constructor clears trusted_ once its set-up is done. Connection::Open picks this
 * engine or the server by the form of the path.
 */
#include "platform/sql/connection_engine.h"

#include <QFileInfo>

#include <mutex>

#include <malloc.h>

#include "platform/data/accounts.h"
#include "platform/sql/connection_errors.h"
#include "platform/sql/connection_file.h"
#include "platform/sql/ora_errors.h"
#include "platform/sql/server/server_connection.h"
#include "platform/sql/statement_watch.h"
#include "platform/sql/stored_code.h"

EngineConnection::EngineConnection(const QString& path, const ConnectionOptions& options)
    : engine_(OpenEngine(path, options)),
      locks_(path),
      wait_(options.WaitMilliseconds),
      alwaysReadOnly_(options.ReadOnly) {
  try {
    context_.Database = QFileInfo(path).completeBaseName();
    RegisterEngineFunctions(engine_, &context_);
    RegisterStoredCode(engine_, *this);
    MakePrivateTables();
    sqlite3_set_authorizer(engine_, Authorize, this);
    sqlite3_update_hook(engine_, RowWritten, this);
    // The engine calls this about every 10,000 steps of its virtual machine; an answer other than
    // 0 interrupts the running statement.
    sqlite3_progress_handler(
        engine_, 10'000, [](void*) { return int(StatementWatch::GivesUp()); }, nullptr);
    trusted_ = false;
    // Must follow MakePrivateTables, because query_only refuses CREATE too.
    if (alwaysReadOnly_) Engine("PRAGMA query_only = 1");
    // Read after the private tables are made, for the schema includes the temporary database.
    catalogue_ = Catalogue::Of(engine_);
  } catch (...) {
    // No destructor runs for an object whose constructor throws, so the engine is closed here.
    sqlite3_close(engine_);
    throw;
  }
}

EngineConnection::~EngineConnection() {
  // Statements go before the engine: members are destroyed only after this body, and
  // sqlite3_close_v2 keeps a connection alive while statements of it remain.
  statements_.clear();
  foreignChanges_.reset();
  sqlite3_close_v2(engine_);
}

std::vector<ResultColumn> EngineConnection::Describe(const QString& sql) {
  const PreparedStatement& statement = Prepare(sql);
  return statement.Plan->Columns;
}

bool EngineConnection::SetReadOnly(bool on) {
  const bool before = std::exchange(readOnly_, on);
  // The engine is told only of a change. A connection opened read-only is left alone, so that
  // switching off here cannot make it writable.
  if (before != on && !alwaysReadOnly_) Engine(on ? "PRAGMA query_only = 1" : "PRAGMA query_only = 0");
  return before;
}

void EngineConnection::SignIn(const QString& user, const QString& password) {
  const QString name = user.trimmed().toUpper();
  const QStringList account = Trusted("SELECT SALT, HASH, LOCKED FROM DBUCET WHERE NAME = ?1", { name });
  if (account.value(1).isEmpty()) PasswordHash(password, name);  // an unknown name takes as long as a wrong password
  if (!PasswordFits(password, account.value(0), account.value(1))) throw OraError(1017);
  // Tested after the password, so a wrong password gives ORA-01017 for a locked account as well.
  if (account.value(2) == "A") throw OraError(28000);
  // Reached only when every check has passed; a failed attempt leaves the earlier user and rights
  // in place.
  context_.User = name;
  mayDefine_ = name == "STDOWNER";
}

// The name must come trimmed and in upper case, since SignIn looks for it in that form.
void EngineConnection::StoreAccount(const QString& name, const QString& password) {
  BeginWriting();
  if (password.isEmpty()) {
    Trusted("DELETE FROM DBUCET WHERE NAME = ?1", { name });
    return;
  }
  const QString salt = NewSalt();
  // For an existing account the new password also takes off the lock.
  Trusted(
      "INSERT INTO DBUCET (NAME, SALT, HASH) VALUES (?1, ?2, ?3) ON CONFLICT (NAME) DO UPDATE"
      " SET SALT = excluded.SALT, HASH = excluded.HASH, LOCKED = 'N'",
      { name, salt, PasswordHash(password, salt) });
}

qint64 EngineConnection::DataMark() {
  if (!foreignChanges_) foreignChanges_ = Compile("PRAGMA data_version");
  // A reset statement gives up its read lock and asks afresh at the next call.
  const auto reset = qScopeGuard([this] { sqlite3_reset(foreignChanges_.get()); });
  const qint64 foreign =
      sqlite3_step(foreignChanges_.get()) == SQLITE_ROW ? sqlite3_column_int64(foreignChanges_.get(), 0) : 0;
  // data_version moves when another connection commits, total_changes when this one changes rows,
  // so both are needed. Each count has its own bits: 2, 1 and 5 give 2 * 2^40 + 2^32 + 5 =
  // 2203318222853.
  return (foreign << 40) + (undone_ << 32) + sqlite3_total_changes64(engine_);
}

std::shared_ptr<RowSet> EngineConnection::ReadRow(const QString& sql, ParamList& params, qint64 row) {
  PreparedStatement& statement = Prepare(sql);
  // The row number is bound behind the query's own binds: with two of them it is ?3.
  const int place = int(statement.Plan->Binds.size()) + 1;
  // Compiled on first use and kept with the prepared statement, so reading further rows of the
  // same query only binds again.
  if (!statement.OneRow)
    statement.OneRow =
        Compile("SELECT * FROM (" + statement.Plan->Sql + ") WHERE \"ROW NUMBER\" = ?" + QByteArray::number(place));
  sqlite3_stmt* engine = statement.OneRow.get();
  const auto reset = qScopeGuard([&] { sqlite3_reset(engine); });
  BindValues(engine, ArrangeBinds(*statement.Plan, params));
  sqlite3_bind_int64(engine, place, row);
  SqlResult result;
  Fetch(engine, statement, result, {});
  return result.Rows;
}

void EngineConnection::Engine(const char* sql) {
  // Puts back the value from before rather than false, also after an exception, so a call made
  // within trusted work does not end the trust.
  const auto back = qScopeGuard([this, before = std::exchange(trusted_, true)] { trusted_ = before; });
  if (sqlite3_exec(engine_, sql, nullptr, nullptr, nullptr) != SQLITE_OK) throw EngineError(engine_, {});
}

StatementHandle EngineConnection::Compile(const QByteArray& sql) {
  sqlite3_stmt* made = nullptr;
  // The length includes the closing zero, which spares the engine a copy of the text. PERSISTENT
  // tells it that the statement will be kept for long.
  if (sqlite3_prepare_v3(engine_, sql.constData(), int(sql.size()) + 1, SQLITE_PREPARE_PERSISTENT, &made, nullptr) !=
      SQLITE_OK)
    throw EngineError(engine_, {});
  return StatementHandle(made);
}

// A statement of the connection's own, about accounts; gives the cells of the first row.
QStringList EngineConnection::Trusted(const char* sql, const QStringList& values) {
  const auto back = qScopeGuard([this, before = std::exchange(trusted_, true)] { trusted_ = before; });
  // The engine asks Authorize while it compiles, so trusted_ must be raised before this line.
  const StatementHandle statement = Compile(sql);
  // Parameters count from 1. The UTF-8 bytes are a temporary, so SQLITE_TRANSIENT makes the engine
  // copy them.
  for (int i = 0; i < values.size(); ++i)
    sqlite3_bind_text(statement.get(), i + 1, values[i].toUtf8(), -1, SQLITE_TRANSIENT);
  QStringList cells;
  const int code = sqlite3_step(statement.get());
  // No row is no error: the list stays empty, and SignIn reads its missing cells as empty texts.
  if (code != SQLITE_ROW && code != SQLITE_DONE) throw EngineError(engine_, {});
  for (int i = 0; code == SQLITE_ROW && i < sqlite3_column_count(statement.get()); ++i)
    cells << QString::fromUtf8(reinterpret_cast<const char*>(sqlite3_column_text(statement.get(), i)));
  return cells;
}

// What no statement may do, even if the front end let it through.
int EngineConnection::Authorize(void* self, int action, const char* object, const char*, const char*, const char*) {
  if (static_cast<EngineConnection*>(self)->trusted_) return SQLITE_OK;
  switch (action) {
    case SQLITE_ATTACH:
    case SQLITE_DETACH:
      return SQLITE_DENY;
    case SQLITE_READ:
    case SQLITE_INSERT:
    case SQLITE_UPDATE:
    case SQLITE_DELETE:
      // For these actions the object is the table, compared without regard to case as in SQL.
      // SQLITE_DENY makes the whole statement fail to compile.
      return object && sqlite3_stricmp(object, "DBUCET") == 0 ? SQLITE_DENY : SQLITE_OK;
  }
  return SQLITE_OK;
}

// Work tables whose rows belong to one session stand in its own temporary database, in front of the shared ones.
void EngineConnection::MakePrivateTables() {
  const StatementHandle exists = Compile("SELECT 1 FROM sqlite_master WHERE name = 'TABLE_TRAITS'");
  // A database without TABLE_TRAITS has no private tables to make.
  if (sqlite3_step(exists.get()) != SQLITE_ROW) return;
  const StatementHandle tables = Compile(
      "SELECT m.sql FROM TABLE_TRAITS t JOIN sqlite_master m ON m.name = t.TABLE_NAME WHERE t.OF_SESSION = 'A'"
      " AND m.type = 'table'");
  // All texts are collected before the first CREATE, so the schema does not change under the query
  // that reads it.
  std::vector<QByteArray> definitions;
  while (sqlite3_step(tables.get()) == SQLITE_ROW)
    definitions.push_back(reinterpret_cast<const char*>(sqlite3_column_text(tables.get(), 0)));
  // The stored text begins with "CREATE TABLE", 12 characters: "CREATE TABLE T (A)" becomes
  // "CREATE TEMP TABLE T (A)". Only the structure is taken over, no rows.
  for (QByteArray& definition : definitions) Engine(definition.replace(0, 12, "CREATE TEMP TABLE").constData());
}

// A list of all studies takes some hundred megabytes. By default the library returns them to the system when the list
// closes, and fetching them anew, page by page, then takes longer than reading the rows.
static void KeepMemoryOfLists() {
  constexpr int kMegabyte = 1 << 20;
  mallopt(M_MMAP_THRESHOLD, 1024 * kMegabyte);
  mallopt(M_TRIM_THRESHOLD, 256 * kMegabyte);
}

std::unique_ptr<Connection> Connection::Open(const QString& path, const ConnectionOptions& options) {
  static std::once_flag once;
  // mallopt acts on the whole process, so this runs once, before the first connection is made
  // here.
  std::call_once(once, KeepMemoryOfLists);
  if (IsServerAddress(path)) return std::make_unique<ServerConnection>(path, options);
  return std::make_unique<EngineConnection>(path, options);
}
