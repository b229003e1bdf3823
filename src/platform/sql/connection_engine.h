// The connection to a database file of the engine's: what the files connection_….cpp share.
#pragma once
#include <sqlite3.h>

#include "platform/sql/connection_base.h"
#include "platform/sql/connection_values.h"
#include "platform/sql/engine_functions.h"
#include "platform/sql/row_locks.h"

class QElapsedTimer;

// Lets unique_ptr own a statement of the engine's, so that it is finalized on every way out,
// exceptions included.
struct Finalize {
  void operator()(sqlite3_stmt* statement) const { sqlite3_finalize(statement); }
};
using StatementHandle = std::unique_ptr<sqlite3_stmt, Finalize>;

// Prepare makes one for each key in statements_. Engine stays empty for definitions and where the
// plan has no SQL. Writes is also set when only the engine sees that the statement writes. Running
// is true during RunEach and keeps the entry from being erased by a clean-up or handed out a
// second time.
struct PreparedStatement {
  std::shared_ptr<const Translation> Plan;
  StatementHandle Engine, OneRow;  // OneRow: the same answer, narrowed to one row of the first table
  bool Writes = false, NeedsTime = false, Running = false;
};

class EngineConnection : public ConnectionBase {
 public:
  EngineConnection(const QString& path, const ConnectionOptions& options);
  ~EngineConnection() override;
  std::vector<ResultColumn> Describe(const QString& sql) override;
  // Differs from InTransaction, which is already true after Begin, when the engine may not have
  // started anything.
  bool InWriteTransaction() const override { return EngineInTransaction(); }
  bool SetReadOnly(bool on) override;

  void SignIn(const QString& user, const QString& password) override;
  // Kept in capitals because ChangePassword compares it with an account name that it has put in
  // capitals.
  void SetUser(const QString& user) override { context_.User = user.toUpper(); }
  QString User() const override { return context_.User; }
  void StoreAccount(const QString& name, const QString& password) override;

  qint64 DataMark() override;
  std::shared_ptr<RowSet> ReadRow(const QString& sql, ParamList& params, qint64 row) override;
  bool LockRow(const QString& table, qint64 row) override { return locks_.Lock(table, row); }
  void UnlockRow(const QString& table, qint64 row) override { locks_.Unlock(table, row); }

 private:
  // The engine also returns to autocommit when an error makes it roll back by itself, which is how
  // Fail notices a lost transaction.
  bool EngineInTransaction() const { return !sqlite3_get_autocommit(engine_); }
  void Engine(const char* sql);
  StatementHandle Compile(const QByteArray& sql);
  QStringList Trusted(const char* sql, const QStringList& values);
  static int Authorize(void* self, int action, const char* object, const char*, const char*, const char*);
  void MakePrivateTables();
  SqlResult RunStatement(const QString& sql, ParamList& params, ParamList* variables) override;

  bool ReadCatalogue() override;
  // The reference points into statements_ and holds until that entry is erased, so RunStatement
  // copies the plan before it erases an ALTER USER.
  PreparedStatement& Prepare(const QString& sql, ParamList* variables = nullptr);

  // connection_transactions.cpp
  void BeginWriting();
  void CommitKeeping(size_t locks) override;
  void RollbackKeeping(size_t locks) override;
  QByteArray NumbersGiven();
  bool TakeBack(int point);
  void EngineRollback();
  Savepoint MarkPoint(const QString& name) override;
  void ReturnToPoint(const Savepoint& point) override;
  void ForgetPoint(const Savepoint& point) override;

  using Taker = std::function<bool(sqlite3_stmt* row)>;  // whether a row belongs to the answer
  // The longest list of values among the parameters gives the number of runs; without lists it
  // runs once. An empty `take` accepts each row.
  SqlResult RunRows(PreparedStatement& statement, ParamList& params, const Taker& take = {});
  SqlResult RunEach(PreparedStatement& statement, ParamList& params, qsizetype runs, const Taker& take);
  void Step(PreparedStatement& statement, ParamList& params, SqlResult& result, const Taker& take);
  [[noreturn]] void Fail(const PreparedStatement& statement);
  void Fetch(sqlite3_stmt* engine, const PreparedStatement& statement, SqlResult& result, const Taker& take);

  // connection_locks.cpp
  struct Change {  // what the running UPDATE or DELETE has written
    // Writes to other tables, as by triggers, are not noted.
    QString Table;
    std::vector<qint64> Rows = {};
  };
  bool WaitsOn(const QElapsedTimer& waited) const;
  SqlResult RunLocking(PreparedStatement& statement, ParamList& params);
  static void RowWritten(void* self, int, const char* database, const char* table, sqlite3_int64 row);
  SqlResult RunChanging(PreparedStatement& statement, ParamList& params);
  void LockTable(const Translation& plan) override;

  void Define(PreparedStatement& statement);
  QStringList FirstRow(const QByteArray& sql) override { return Trusted(sql, {}); }
  void SetPassword(const QString& account, const QString& password) override;

  sqlite3* engine_ = nullptr;
  RowLocks locks_;
  // In milliseconds, for the engine's busy timeout and for WaitsOn, which cuts it to 1000 while
  // this session is writing.
  const int wait_;
  // Decides in Fail whether a refused write stays ORA-16000 or, when only readOnly_ is set,
  // becomes ORA-1456.
  const bool alwaysReadOnly_;
  bool trusted_ = true;
  bool writing_ = false;  // the engine's transaction has begun …
  bool lost_ = false;     // … and ended of itself
  qint64 undone_ = 0;     // how often changes were taken back
  int lastPoint_ = 0;
  // Points to a local of RunChanging and is null outside it. A nested change puts the outer one
  // back when it ends.
  Change* change_ = nullptr;
  bool mayDefine_ = true;  // tools may, and of the accounts the owner
  StatementHandle foreignChanges_;
  // Now is set by the outermost statement that needs the time and cleared at its end, so nested
  // statements see the same moment.
  FunctionContext context_;
  // The key is the SQL text, then for each block variable character 1, its name and its type, then
  // a space for each running entry already in the way.
  std::unordered_map<QString, PreparedStatement> statements_;
};
