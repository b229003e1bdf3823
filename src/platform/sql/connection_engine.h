// The connection to a database file of the engine's: what the files connection_….cpp share.
#pragma once
#include <sqlite3.h>

#include "platform/sql/catalogue.h"
#include "platform/sql/connection_values.h"
#include "platform/sql/engine_functions.h"
#include "platform/sql/row_locks.h"

class QElapsedTimer;

struct Finalize {
  void operator()(sqlite3_stmt* statement) const { sqlite3_finalize(statement); }
};
using StatementHandle = std::unique_ptr<sqlite3_stmt, Finalize>;

struct PreparedStatement {
  std::shared_ptr<const Translation> Plan;
  StatementHandle Engine, OneRow;  // OneRow: the same answer, narrowed to one row of the first table
  bool Writes = false, NeedsTime = false, Running = false;
};

class EngineConnection : public Connection {
 public:
  EngineConnection(const QString& path, const ConnectionOptions& options);
  ~EngineConnection() override;
  SqlResult Run(const QString& sql, ParamList& params) override { return RunPrepared(sql, params, nullptr); }
  SqlResult RunInBlock(const QString& sql, ParamList& variables) override {
    return RunPrepared(sql, variables, &variables);
  }
  std::vector<ResultColumn> Describe(const QString& sql) override;
  void Call(const QString& routine, ParamList& params) override;

  void Begin() override { open_ = true; }
  void Commit() override;
  void Rollback() override;
  bool InTransaction() const override { return open_; }
  bool InWriteTransaction() const override { return EngineInTransaction(); }
  bool SetReadOnly(bool on) override;

  void SignIn(const QString& user, const QString& password) override;
  void SetUser(const QString& user) override { context_.User = user.toUpper(); }
  QString User() const override { return context_.User; }
  void StoreAccount(const QString& name, const QString& password) override;

  QStringList PrimaryKey(const QString& table) override;
  qint64 DataMark() override;
  std::shared_ptr<RowSet> ReadRow(const QString& sql, ParamList& params, qint64 row) override;
  bool LockRow(const QString& table, qint64 row) override { return locks_.Lock(table, row); }
  void UnlockRow(const QString& table, qint64 row) override { locks_.Unlock(table, row); }

 private:
  bool EngineInTransaction() const { return !sqlite3_get_autocommit(engine_); }
  void Engine(const char* sql);
  StatementHandle Compile(const QByteArray& sql);
  QStringList Trusted(const char* sql, const QStringList& values);
  static int Authorize(void* self, int action, const char* object, const char*, const char*, const char*);
  void MakePrivateTables();
  SqlResult RunPrepared(const QString& sql, ParamList& params, ParamList* variables);

  bool ReadCatalogue();
  PreparedStatement& Prepare(const QString& sql, ParamList* variables = nullptr);
  std::shared_ptr<const Translation> Translated(const QString& sql, ParamList* variables);

  // connection_transactions.cpp
  struct Savepoint {
    QString Name = {};
    int Number = 0;    // the engine's; 0 = nothing was written before it
    size_t Locks = 0;  // row locks held before it
  };
  void BeginWriting();
  void CommitKeeping(size_t locks);  // the first so many row locks stay
  void RollbackKeeping(size_t locks);
  QByteArray NumbersGiven();
  bool TakeBack(int point);
  void EngineRollback();
  Savepoint MarkPoint(const QString& name);
  void ReturnToPoint(const Savepoint& point);
  void ForgetPoint(const Savepoint& point);
  void UseSavepoint(const Translation& plan);
  SqlResult Atomically(const std::function<SqlResult()>& action);

  using Taker = std::function<bool(sqlite3_stmt* row)>;  // whether a row belongs to the answer
  SqlResult RunRows(PreparedStatement& statement, ParamList& params, const Taker& take = {});
  SqlResult RunEach(PreparedStatement& statement, ParamList& params, qsizetype runs, const Taker& take);
  void Step(PreparedStatement& statement, ParamList& params, SqlResult& result, const Taker& take);
  [[noreturn]] void Fail(const PreparedStatement& statement);
  void Fetch(sqlite3_stmt* engine, const PreparedStatement& statement, SqlResult& result, const Taker& take);

  // connection_locks.cpp
  struct Change {  // what the running UPDATE or DELETE has written
    QString Table;
    std::vector<qint64> Rows = {};
  };
  bool WaitsOn(const QElapsedTimer& waited) const;
  SqlResult RunLocking(PreparedStatement& statement, ParamList& params);
  static void RowWritten(void* self, int, const char* database, const char* table, sqlite3_int64 row);
  SqlResult RunChanging(PreparedStatement& statement, ParamList& params);
  void LockTable(const Translation& plan);

  void Define(PreparedStatement& statement);
  void ChangePassword(const QString& sql);

  sqlite3* engine_ = nullptr;
  RowLocks locks_;
  const int wait_;
  const bool alwaysReadOnly_;
  bool readOnly_ = false, trusted_ = true;
  bool open_ = false;              // Begin was called
  bool writing_ = false;           // the engine's transaction has begun …
  bool lost_ = false;              // … and ended of itself
  qint64 undone_ = 0;              // how often changes were taken back
  qint64 ended_ = 0;               // how many transactions have ended
  std::vector<Savepoint> points_;  // that statements have set, the latest last
  int lastPoint_ = 0;
  Change* change_ = nullptr;
  bool mayDefine_ = true;  // tools may, and of the accounts the owner
  StatementHandle foreignChanges_;
  FunctionContext context_;
  std::shared_ptr<const Catalogue> catalogue_;
  std::unordered_map<QString, PreparedStatement> statements_;
};
