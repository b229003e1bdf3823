// One connection to a database: takes Oracle SQL and gives rows. Session (platform/data) is built on it;
// nothing else uses it, and nothing here shows which engine runs the statements.
#pragma once
#include "platform/sql/row_set.h"

enum class ParamDirection { In,
                            Out,
                            InOut,
                            Result };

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
};

struct ConnectionOptions {
  bool Create = false;    // make the file when it is missing
  bool ReadOnly = false;  // no statement writes, whatever it begins with
  QByteArray Image = {};  // the bytes of a database file that a database in memory begins with
};

class Connection {
 public:
  // An empty path is a database in memory. Throws DbError with a Czech text when the file cannot be used.
  static std::unique_ptr<Connection> Open(const QString& path, const ConnectionOptions& options = {});
  virtual ~Connection() = default;

  virtual SqlResult Run(const QString& sql, ParamList& params) = 0;    // out values and RETURNING come back in params
  virtual std::vector<ResultColumn> Describe(const QString& sql) = 0;  // the columns of a SELECT without running it
  virtual void Call(const QString& routine, ParamList& params) = 0;    // a stored routine by name, named parameters
  virtual void Begin() = 0;                                            // goes on in a transaction that is open
  virtual void Commit() = 0;
  virtual void Rollback() = 0;
  virtual bool InTransaction() const = 0;
  virtual bool InWriteTransaction() const = 0;                            // something was written, others must wait
  virtual void SignIn(const QString& user, const QString& password) = 0;  // ORA-01017 wrong account or password, ORA-28000 locked
  virtual void SetUser(const QString& user) = 0;                          // what USER and sys_context answer; without a password, for tests and tools
};
