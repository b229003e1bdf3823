#include "platform/sql/connection.h"

#include <QElapsedTimer>
#include <QRegularExpression>
#include <QThread>

#include <sqlite3.h>

#include "platform/data/accounts.h"
#include "platform/house.h"
#include "platform/sql/block_interpreter.h"
#include "platform/sql/catalogue.h"
#include "platform/sql/connection_errors.h"
#include "platform/sql/connection_file.h"
#include "platform/sql/connection_values.h"
#include "platform/sql/engine_functions.h"
#include "platform/sql/ora_errors.h"
#include "platform/sql/parser.h"
#include "platform/sql/row_locks.h"
#include "platform/sql/stored_code.h"
#include "platform/sql/translation.h"

Param* ParamList::Find(const QString& name) {
  for (Param& param : *this) {
    if (QStringView(param.Name).compare(name, Qt::CaseInsensitive) == 0) return &param;
  }
  return nullptr;
}

Param& ParamList::operator[](const QString& name) {
  if (Param* found = Find(name)) return *found;
  push_back({ name });
  return back();
}

namespace {

struct Finalize {
  void operator()(sqlite3_stmt* statement) const { sqlite3_finalize(statement); }
};
using StatementHandle = std::unique_ptr<sqlite3_stmt, Finalize>;

struct Prepared {
  std::shared_ptr<const Translation> Plan;
  StatementHandle Engine, OneRow;  // OneRow: the same answer, narrowed to one row of the first table
  bool Writes = false, NeedsTime = false, Running = false;
};

using Taker = std::function<bool(sqlite3_stmt* row)>;  // whether a row belongs to the answer

constexpr size_t KeptStatements = 500;

class EngineConnection : public Connection {
 public:
  EngineConnection(const QString& path, const ConnectionOptions& options)
      : engine_(OpenEngine(path, options)), locks_(path), wait_(options.WaitMilliseconds), alwaysReadOnly_(options.ReadOnly) {
    try {
      RegisterEngineFunctions(engine_, &context_);
      RegisterStoredCode(engine_, *this);
      MakePrivateTables();
      sqlite3_set_authorizer(engine_, Authorize, this);
      trusted_ = false;
      if (alwaysReadOnly_) Engine("PRAGMA query_only = 1");
      catalogue_ = Catalogue::Of(engine_);
    } catch (...) {
      sqlite3_close(engine_);
      throw;
    }
  }

  ~EngineConnection() override {
    statements_.clear();
    foreignChanges_.reset();
    sqlite3_close_v2(engine_);
  }

  SqlResult Run(const QString& sql, ParamList& params) override { return RunPrepared(sql, params, nullptr); }
  SqlResult RunInBlock(const QString& sql, ParamList& variables) override { return RunPrepared(sql, variables, &variables); }

  std::vector<ResultColumn> Describe(const QString& sql) override {
    const Prepared& statement = Prepare(sql);
    return statement.Plan->Columns;
  }

  void Call(const QString& routine, ParamList& params) override {
    Atomically([&] { return CallRoutine(*this, routine, params), SqlResult(); });
  }

  // ---- transactions

  void Begin() override { open_ = true; }

  void Commit() override {
    const bool lost = std::exchange(lost_, false);
    open_ = false;
    const auto release = qScopeGuard([this] { locks_.Release(); });
    writing_ = false;
    if (lost) throw OraError(2091, -1, "transaction rolled back");
    if (!EngineInTransaction() || sqlite3_exec(engine_, "COMMIT", nullptr, nullptr, nullptr) == SQLITE_OK) return;
    const DbError error = EngineError(engine_, "COMMIT");
    EngineRollback();
    throw error;
  }

  void Rollback() override {
    open_ = lost_ = false;
    EngineRollback();
    locks_.Release();
  }

  bool InTransaction() const override { return open_; }
  bool InWriteTransaction() const override { return EngineInTransaction(); }

  bool SetReadOnly(bool on) override {
    const bool before = std::exchange(readOnly_, on);
    if (before != on && !alwaysReadOnly_) Engine(on ? "PRAGMA query_only = 1" : "PRAGMA query_only = 0");
    return before;
  }

  // ---- accounts

  void SignIn(const QString& user, const QString& password) override {
    const QString name = user.trimmed().toUpper();
    const QStringList account = Trusted("SELECT SALT, HASH, LOCKED FROM DBUCET WHERE NAME = ?1", { name });
    if (!PasswordFits(password, account.value(0), account.value(1))) throw OraError(1017);
    if (account.value(2) == "A") throw OraError(28000);
    context_.User = name;
  }

  void SetUser(const QString& user) override { context_.User = user.toUpper(); }
  QString User() const override { return context_.User; }

  void StoreAccount(const QString& name, const QString& password) override {
    BeginWriting();
    if (password.isEmpty()) {
      Trusted("DELETE FROM DBUCET WHERE NAME = ?1", { name });
      return;
    }
    const QString salt = NewSalt();
    Trusted("INSERT INTO DBUCET (NAME, SALT, HASH) VALUES (?1, ?2, ?3) ON CONFLICT (NAME) DO UPDATE SET SALT = excluded.SALT, HASH = excluded.HASH, LOCKED = 'N'",
            { name, salt, PasswordHash(password, salt) });
  }

  // ---- single rows

  QStringList PrimaryKey(const QString& table) override {
    const CatalogueTable* found = catalogue_->Find({ table });
    if (!found && ReadCatalogue()) found = catalogue_->Find({ table });
    return found ? found->PrimaryKey() : QStringList();
  }

  qint64 DataMark() override {
    if (!foreignChanges_) foreignChanges_ = Compile("PRAGMA data_version");
    const auto reset = qScopeGuard([this] { sqlite3_reset(foreignChanges_.get()); });
    const qint64 foreign = sqlite3_step(foreignChanges_.get()) == SQLITE_ROW ? sqlite3_column_int64(foreignChanges_.get(), 0) : 0;
    return (foreign << 40) + (undone_ << 32) + sqlite3_total_changes64(engine_);
  }

  std::shared_ptr<RowSet> ReadRow(const QString& sql, ParamList& params, qint64 row) override {
    Prepared& statement = Prepare(sql);
    const int place = int(statement.Plan->Binds.size()) + 1;
    if (!statement.OneRow) statement.OneRow = Compile("SELECT * FROM (" + statement.Plan->Sql + ") WHERE \"ROW NUMBER\" = ?" + QByteArray::number(place));
    sqlite3_stmt* engine = statement.OneRow.get();
    const auto reset = qScopeGuard([&] { sqlite3_reset(engine); });
    BindValues(engine, ArrangeBinds(*statement.Plan, params));
    sqlite3_bind_int64(engine, place, row);
    SqlResult result;
    Fetch(engine, statement, result, {});
    return result.Rows;
  }

  bool LockRow(const QString& table, qint64 row) override { return locks_.Lock(table, row); }
  void UnlockRow(const QString& table, qint64 row) override { locks_.Unlock(table, row); }

 private:
  // ---- the engine

  bool EngineInTransaction() const { return !sqlite3_get_autocommit(engine_); }

  void Engine(const char* sql) {
    const auto back = qScopeGuard([this, before = std::exchange(trusted_, true)] { trusted_ = before; });
    if (sqlite3_exec(engine_, sql, nullptr, nullptr, nullptr) != SQLITE_OK) throw EngineError(engine_, QString::fromUtf8(sql));
  }

  StatementHandle Compile(const QByteArray& sql) {
    sqlite3_stmt* made = nullptr;
    if (sqlite3_prepare_v3(engine_, sql.constData(), int(sql.size()) + 1, SQLITE_PREPARE_PERSISTENT, &made, nullptr) != SQLITE_OK) throw EngineError(engine_, {});
    return StatementHandle(made);
  }

  // A statement of the connection's own, about accounts; gives the cells of the first row.
  QStringList Trusted(const char* sql, const QStringList& values) {
    const auto back = qScopeGuard([this, before = std::exchange(trusted_, true)] { trusted_ = before; });
    const StatementHandle statement = Compile(sql);
    for (int i = 0; i < values.size(); ++i) sqlite3_bind_text(statement.get(), i + 1, values[i].toUtf8(), -1, SQLITE_TRANSIENT);
    QStringList cells;
    const int code = sqlite3_step(statement.get());
    if (code != SQLITE_ROW && code != SQLITE_DONE) throw EngineError(engine_, {});
    for (int i = 0; code == SQLITE_ROW && i < sqlite3_column_count(statement.get()); ++i) cells << QString::fromUtf8(reinterpret_cast<const char*>(sqlite3_column_text(statement.get(), i)));
    return cells;
  }

  // What no statement may do, even if the front end let it through.
  static int Authorize(void* self, int action, const char* object, const char*, const char*, const char*) {
    if (static_cast<EngineConnection*>(self)->trusted_) return SQLITE_OK;
    switch (action) {
      case SQLITE_ATTACH:
      case SQLITE_DETACH:
        return SQLITE_DENY;
      case SQLITE_READ:
      case SQLITE_INSERT:
      case SQLITE_UPDATE:
      case SQLITE_DELETE:
        return object && sqlite3_stricmp(object, "DBUCET") == 0 ? SQLITE_DENY : SQLITE_OK;
    }
    return SQLITE_OK;
  }

  // Work tables whose rows belong to one session stand in its own temporary database, in front of the shared ones.
  void MakePrivateTables() {
    const StatementHandle exists = Compile("SELECT 1 FROM sqlite_master WHERE name = 'TABLE_TRAITS'");
    if (sqlite3_step(exists.get()) != SQLITE_ROW) return;
    const StatementHandle tables = Compile("SELECT m.sql FROM TABLE_TRAITS t JOIN sqlite_master m ON m.name = t.TABLE_NAME WHERE t.OF_SESSION = 'A' AND m.type = 'table'");
    std::vector<QByteArray> definitions;
    while (sqlite3_step(tables.get()) == SQLITE_ROW) definitions.push_back(reinterpret_cast<const char*>(sqlite3_column_text(tables.get(), 0)));
    for (QByteArray& definition : definitions) Engine(definition.replace(0, 12, "CREATE TEMP TABLE").constData());
  }

  SqlResult RunPrepared(const QString& sql, ParamList& params, ParamList* variables) {
    try {
      Prepared& statement = Prepare(sql, variables);
      switch (statement.Plan->What) {
        case Statement::Block:
          return Atomically([&] { return RunBlock(*this, sql, params), SqlResult(); });
        case Statement::Commit:
          return Commit(), SqlResult();
        case Statement::Rollback:
          return Rollback(), SqlResult();
        case Statement::SetTransaction:
          return Begin(), SqlResult();
        case Statement::LockTable:
          return LockTable(*statement.Plan), SqlResult();
        case Statement::AlterUser:
          return ChangePassword(sql), SqlResult();
        case Statement::Definition:
          return Define(statement), SqlResult();
        default:
          return statement.Plan->Locks.empty() ? RunRows(statement, params) : RunLocking(statement, params);
      }
    } catch (DbError& error) {
      if (error.Sql.isEmpty()) error.Sql = WithoutPassword(sql);
      throw;
    }
  }

  // ---- preparing

  bool ReadCatalogue() {
    const auto before = std::exchange(catalogue_, Catalogue::Of(engine_));
    return before != catalogue_;
  }

  // Inside a block the same text means something else when the block has other variables.
  Prepared& Prepare(const QString& sql, ParamList* variables = nullptr) {
    if (statements_.size() >= KeptStatements) {
      std::erase_if(statements_, [](const auto& kept) { return !kept.second.Running; });
    }
    QString key = sql;
    if (variables) {
      for (const Param& variable : *variables) key += QChar(1) + variable.Name + QChar('0' + int(variable.Type));
    }
    for (auto found = statements_.find(key); found != statements_.end(); found = statements_.find(key)) {
      if (!found->second.Running) return found->second;
      key += ' ';  // a statement that runs itself again, through stored code, gets a further place
    }
    Prepared made;
    try {
      made.Plan = Translated(sql, variables);
    } catch (const DbError& error) {  // a table that another program has made since?
      if (error.Ora != 942 || !ReadCatalogue()) throw;
      made.Plan = Translated(sql, variables);
    }
    if (!made.Plan->Sql.isEmpty() && made.Plan->What != Statement::Definition) {
      made.Engine = Compile(made.Plan->Sql);
      made.Writes = made.Plan->Writes || !sqlite3_stmt_readonly(made.Engine.get());
      made.NeedsTime = made.Writes || made.Plan->Sql.contains("ora_sysdate") || made.Plan->Sql.contains("ora_today");
    }
    return statements_.emplace(key, std::move(made)).first->second;
  }

  std::shared_ptr<const Translation> Translated(const QString& sql, ParamList* variables) {
    if (!variables) return Translate(sql, *catalogue_);
    Statement statement = ParseSql(sql);
    return Translate(statement, *catalogue_, [&](const QString& path) -> std::optional<DataType> {
      const Param* found = variables->Find(path);
      return found ? std::optional(found->Type) : std::nullopt;
    });
  }

  // ---- running

  // The first write of a transaction makes it one that writes: others wait from here on, not halfway.
  void BeginWriting() {
    if (lost_) throw OraError(2091, -1, "transaction rolled back");
    if (!open_ || EngineInTransaction()) return;
    Engine("BEGIN IMMEDIATE");
    writing_ = true;
  }

  void EngineRollback() {
    if (EngineInTransaction()) sqlite3_exec(engine_, "ROLLBACK", nullptr, nullptr, nullptr);
    writing_ = false;
    ++undone_;
  }

  // Runs several statements as one: outside a transaction in one of their own, inside it undone together.
  SqlResult Atomically(const std::function<SqlResult()>& action) {
    const bool own = !open_, point = EngineInTransaction();
    if (own) Begin();
    if (point) Engine("SAVEPOINT STATEMENT_BEGIN");
    try {
      SqlResult result = action();
      if (point && EngineInTransaction()) sqlite3_exec(engine_, "RELEASE STATEMENT_BEGIN", nullptr, nullptr, nullptr);  // gone when the action committed
      if (own) Commit();
      return result;
    } catch (...) {
      if (own) {
        Rollback();
      } else if (!point) {
        EngineRollback();
      } else if (EngineInTransaction()) {
        sqlite3_exec(engine_, "ROLLBACK TO STATEMENT_BEGIN; RELEASE STATEMENT_BEGIN", nullptr, nullptr, nullptr);
        ++undone_;
      }
      throw;
    }
  }

  // Once, or once for each row of values.
  SqlResult RunRows(Prepared& statement, ParamList& params, const Taker& take = {}) {
    qsizetype runs = 0;
    for (const Param& param : params) runs = std::max(runs, param.Values.size());
    // A SELECT that writes would begin as a reader, which cannot always turn into a writer.
    const bool turns = statement.Writes && sqlite3_stmt_readonly(statement.Engine.get());
    if (runs > 0 || (turns && !open_)) return Atomically([&] { return RunEach(statement, params, std::max(runs, qsizetype(1)), take); });
    return RunEach(statement, params, 1, take);
  }

  SqlResult RunEach(Prepared& statement, ParamList& params, qsizetype runs, const Taker& take) {
    if (statement.Writes) BeginWriting();
    const bool setsTime = statement.NeedsTime && context_.Now.isEmpty();
    if (setsTime) context_.Now = CellOfDate(Clock());
    sqlite3_stmt* engine = statement.Engine.get();
    statement.Running = true;
    const auto end = qScopeGuard([&] {
      sqlite3_reset(engine);
      statement.Running = false;
      if (setsTime) context_.Now.clear();
    });
    for (const QString& into : statement.Plan->ReturningInto) params[into];
    const BindPlan binds = ArrangeBinds(*statement.Plan, params);
    SqlResult result;
    result.UpdatedTable = statement.Plan->Table;
    for (qsizetype run = 0; run < runs; ++run) {
      if (run > 0) sqlite3_reset(engine);
      BindValues(engine, binds, run);
      Step(statement, params, result, take);
    }
    return result;
  }

  void Step(Prepared& statement, ParamList& params, SqlResult& result, const Taker& take) {
    sqlite3_stmt* engine = statement.Engine.get();
    const sqlite3_int64 before = sqlite3_total_changes64(engine_);
    if (!statement.Plan->ReturningInto.isEmpty()) {
      SqlResult returned;
      Fetch(engine, statement, returned, {});
      GiveBack(statement.Plan->ReturningInto, *returned.Rows, params);
    } else if (sqlite3_column_count(engine) > 0) {
      Fetch(engine, statement, result, take);
    } else if (sqlite3_step(engine) != SQLITE_DONE) {
      Fail(statement);
    }
    if (!statement.Writes || sqlite3_total_changes64(engine_) == before) return;
    const int direct = int(sqlite3_changes64(engine_));
    result.Changed += std::max(direct, 1);  // none in a view that passes its changes on
    result.InsertedRow = direct > 0 ? sqlite3_last_insert_rowid(engine_) : 0;
  }

  // Some failures, such as a full disk, end the engine's transaction. What follows must not be saved without it.
  [[noreturn]] void Fail(const Prepared& statement) {
    DbError error = EngineError(engine_, {}, statement.Plan->Sql.startsWith("INSERT"));
    if (error.Ora == 16000 && readOnly_ && !alwaysReadOnly_) error = OraError(1456);
    if (writing_ && !EngineInTransaction()) lost_ = true;
    throw error;
  }

  // The whole answer, so that no half-read list stands in the way of the next save. `take` may leave rows out.
  void Fetch(sqlite3_stmt* engine, const Prepared& statement, SqlResult& result, const Taker& take) {
    result.Rows = std::make_shared<RowSet>();
    RowSet& rows = *result.Rows;
    rows.Columns = statement.Plan->Columns;
    for (const ResultColumn& column : rows.Columns) {
      if (result.UpdatedTable.isEmpty()) result.UpdatedTable = column.Table;
    }
    const int count = int(rows.Columns.size()), number = statement.Plan->RowNumber;
    int code;
    while ((code = sqlite3_step(engine)) == SQLITE_ROW) {
      if (take && !take(engine)) continue;
      for (int i = 0; i < count; ++i) AddCell(rows, sqlite3_column_value(engine, i));
      rows.EndRow();
      if (number >= 0) result.RowNumbers.push_back(sqlite3_column_int64(engine, number));
    }
    if (code != SQLITE_DONE) Fail(statement);
  }

  // ---- row locks

  // Locks each row as it comes. Then the rows are read again: they may have changed until their lock held.
  SqlResult RunLocking(Prepared& statement, ParamList& params) {
    const Translation& plan = *statement.Plan;
    const size_t before = locks_.Held();
    QElapsedTimer waited;
    waited.start();
    for (;;) {
      const size_t held = locks_.Held();
      bool blocked = false;
      const auto take = [&](sqlite3_stmt* row) {
        for (const RowLock& lock : plan.Locks) {
          if (sqlite3_column_type(row, lock.Column) == SQLITE_NULL || locks_.Lock(lock.Table, sqlite3_column_int64(row, lock.Column))) continue;
          if (plan.LockMode == Translation::SkipLocked) return false;
          blocked = true;
        }
        return true;
      };
      SqlResult result = RunRows(statement, params, take);
      if (!blocked) {
        if (open_ && !EngineInTransaction()) {
          BeginWriting();
        } else if (locks_.Held() == held) {
          return result;
        }
        continue;
      }
      locks_.Release(before);
      if (plan.LockMode == Translation::NoWait) throw OraError(54);
      if (waited.elapsed() > wait_) throw OraError(30006);
      QThread::msleep(50);
    }
  }

  // With one writer at a time, the writing transaction itself keeps the others out. Outside one, the lock ends at once.
  void LockTable(const Translation& plan) {
    const auto back = qScopeGuard([this] { sqlite3_busy_timeout(engine_, wait_); });
    if (plan.LockMode == Translation::NoWait) sqlite3_busy_timeout(engine_, 0);
    BeginWriting();
  }

  // ---- definitions and accounts

  // As a server does it, a definition ends the transaction that is open.
  void Define(Prepared& statement) {
    if (open_) Commit();
    const QByteArray script = statement.Plan->Sql;
    Atomically([&] {
      BeginWriting();
      Engine(script.constData());
      return SqlResult();
    });
    statements_.clear();
    ReadCatalogue();
  }

  // Errors are shown, logged and written into files.
  static QString WithoutPassword(const QString& sql) {
    const qsizetype secret = sql.indexOf("IDENTIFIED", 0, Qt::CaseInsensitive);
    return secret < 0 ? sql : sql.left(secret) + "IDENTIFIED BY …";
  }

  void ChangePassword(const QString& sql) {
    const auto forget = qScopeGuard([&] { statements_.erase(sql); });
    static const QRegularExpression form(R"~(^\s*ALTER\s+USER\s+"?([\w$#]+)"?\s+IDENTIFIED\s+BY\s+(?:"([^"]+)"|([\w$#]+))\s*;?\s*$)~", QRegularExpression::CaseInsensitiveOption);
    const QRegularExpressionMatch match = form.match(sql);
    if (!match.hasMatch()) throw OraError(922);
    const QString name = match.captured(1).toUpper(), password = match.captured(2) + match.captured(3), salt = NewSalt();
    if (!context_.User.isEmpty() && name != context_.User) throw OraError(1031);
    Trusted("UPDATE DBUCET SET SALT = ?2, HASH = ?3 WHERE NAME = ?1", { name, salt, PasswordHash(password, salt) });
    if (sqlite3_changes64(engine_) == 0) throw OraError(1918, -1, name);
  }

  sqlite3* engine_ = nullptr;
  RowLocks locks_;
  const int wait_;
  const bool alwaysReadOnly_;
  bool readOnly_ = false, trusted_ = true;
  bool open_ = false;     // Begin was called
  bool writing_ = false;  // the engine's transaction has begun …
  bool lost_ = false;     // … and ended of itself
  qint64 undone_ = 0;     // how often changes were taken back
  StatementHandle foreignChanges_;
  FunctionContext context_;
  std::shared_ptr<const Catalogue> catalogue_;
  std::unordered_map<QString, Prepared> statements_;
};

}  // namespace

std::unique_ptr<Connection> Connection::Open(const QString& path, const ConnectionOptions& options) {
  return std::make_unique<EngineConnection>(path, options);
}
