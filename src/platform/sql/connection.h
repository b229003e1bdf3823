// One connection to a database: takes Oracle SQL and gives rows. Session (platform/data) is built on it;
// nothing else uses it, and nothing here shows which engine runs the statements.
#pragma once
#include "platform/sql/row_set.h"

enum class ParamDirection { In, Out, InOut, Result };

struct Param {
  QString Name = {};    // without the colon, compared without regard to case
  QVariant Value = {};  // invalid or empty text = NULL; QString, numbers, QDateTime, QByteArray
  ParamDirection Direction = ParamDirection::In;
  DataType Type = DataType::Text;  // of an out value
  QVariantList Values = {};        // one value a row: the statement runs once for each, in one transaction
};

struct ParamList : std::vector<Param> {
  using std::vector<Param>::vector;
  Param* Find(const QString& name);
  Param& operator[](const QString& name);  // made when missing
  using std::vector<Param>::operator[];
};

struct SqlResult {
  std::shared_ptr<RowSet> Rows = {};  // null when the statement gives none
  int Changed = 0;                    // rows inserted, updated or deleted
  QString UpdatedTable = {};          // of a SELECT: its first table
  // For datasets that write back: the number of each row in UpdatedTable (empty when the answer's rows are no rows of
  // it), and the number of the row that an INSERT made last.
  std::vector<qint64> RowNumbers = {};
  qint64 InsertedRow = 0;
};

struct ConnectionOptions {
  bool Create = false;            // make the file when it is missing
  bool ReadOnly = false;          // no statement writes, whatever it begins with
  QByteArray Image = {};          // the bytes of a database file that a database in memory begins with
  bool Durable = true;            // what is saved survives a power failure; tests save time without
  int WaitMilliseconds = 20'000;  // for another program's transaction or row lock
};

constexpr int DatabaseMark = 0x56414e54;  // the engine's application_id in files of ours; others are refused

class Connection {
 public:
  // An empty path is a database in memory. Throws DbError with a Czech text when the file cannot be used.
  static std::unique_ptr<Connection> Open(const QString& path, const ConnectionOptions& options = {});
  virtual ~Connection() = default;

  // Outside a transaction a statement is final at once, and whole or not at all. Out values and RETURNING come back in
  // params.
  virtual SqlResult Run(const QString& sql, ParamList& params) = 0;
  // A statement inside a block: names that are no columns there are taken from `variables` ("V_COUNT", "R.SIDENT"),
  // which also hold the binds and take what RETURNING gives.
  virtual SqlResult RunInBlock(const QString& sql, ParamList& variables) = 0;
  virtual std::vector<ResultColumn> Describe(const QString& sql) = 0;  // the columns of a SELECT without running it
  virtual void Call(const QString& routine, ParamList& params) = 0;    // a stored routine by name, named parameters

  // The engine's transaction begins with the first statement that writes, so that reading never makes others wait.
  virtual void Begin() = 0;   // goes on in a transaction that is open
  virtual void Commit() = 0;  // both also free the row locks
  virtual void Rollback() = 0;
  virtual bool InTransaction() const = 0;
  virtual bool InWriteTransaction() const = 0;  // something was written, others must wait
  // Meanwhile no statement writes, whatever it begins with: ORA-01456; gives the state before.
  virtual bool SetReadOnly(bool on) = 0;

  // ORA-01017 wrong account or password, ORA-28000 locked.
  virtual void SignIn(const QString& user, const QString& password) = 0;
  // What USER and sys_context answer; without a password, for tests and tools.
  virtual void SetUser(const QString& user) = 0;
  virtual QString User() const = 0;
  // Makes an account or gives it another password; an empty one drops it. Stored code calls it once it has checked the
  // user's right.
  virtual void StoreAccount(const QString& name, const QString& password) = 0;

  QStringList OutputLines = {};  // what stored code has printed by DBMS_OUTPUT

  virtual QStringList PrimaryKey(const QString& table) = 0;  // its columns; empty when it has none

  virtual qint64 DataMark() = 0;  // another value once anybody has changed any row: for answers that are kept

  // For datasets: one row of a query read again (by SqlResult::RowNumbers), and a lock on it while it is edited.
  // No row when it does not belong to the answer any more.
  virtual std::shared_ptr<RowSet> ReadRow(const QString& sql, ParamList& params, qint64 row) = 0;
  virtual bool LockRow(const QString& table, qint64 row) = 0;  // false when another session holds it
  virtual void UnlockRow(const QString& table, qint64 row) = 0;
};
