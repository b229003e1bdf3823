// The connection to a database on a PostgreSQL server: what the files server_….cpp of this class share. Each
// statement is one round trip; whatever must go before or behind it travels with it.
#pragma once
#include <QDeadlineTimer>

#include <atomic>

#include "platform/sql/connection_base.h"
#include "platform/sql/server/server_link.h"

class QElapsedTimer;

struct ExpectedAnswers {                         // of a ReadAhead
  QHash<QByteArray, ServerAnswer> Answers = {};  // by text and values
  std::vector<ServerCommand> Asked = {};         // the queries that were run meanwhile
  QDeadlineTimer Until{ 5000 };
};

class ServerConnection : public ConnectionBase {
 public:
  // An address that names a user is a tool's or a test's: it connects at once and tells the server who works and what
  // time it is. Any other waits for SignIn.
  ServerConnection(const QString& address, const ConnectionOptions& options);
  ~ServerConnection() override;

  std::vector<ResultColumn> Describe(const QString& sql) override;
  bool InWriteTransaction() const override { return wrote_; }
  bool SetReadOnly(bool on) override { return std::exchange(readOnly_, on); }

  void SignIn(const QString& user, const QString& password) override;
  void SetUser(const QString& user) override { user_ = user.toUpper(); }
  QString User() const override { return user_; }
  void StoreAccount(const QString& name, const QString& password) override;

  qint64 DataMark() override;
  std::shared_ptr<RowSet> ReadRow(const QString& sql, ParamList& params, qint64 row) override;
  bool LockRow(const QString& table, qint64 row) override;
  void UnlockRow(const QString& table, qint64 row) override;
  QString HolderOf(const QString& table, qint64 row);  // the account of the session that has locked it; never throws

  // For ReadAhead. Neither throws: what is wrong with a query is told when it is run. Expect gives nothing inside a
  // transaction; while other answers are expected, it adds to those and gives nothing either.
  std::vector<ServerCommand> CommandsOf(const QStringList& queries);
  std::shared_ptr<ExpectedAnswers> Expect(const std::vector<ServerCommand>& queries);
  void ForgetExpected() { expected_.reset(); }

 private:
  using Row = std::pair<QString, qint64>;  // a table and a row number
  enum class Effect { Reads, Locks, Writes };

  // server_connection.cpp
  void Connect(const ServerLogin& login);
  ServerLink& Link();
  bool ReadCatalogue() override;
  QStringList FirstRow(const QByteArray& sql) override;
  void SetPassword(const QString& account, const QString& password) override;
  void ChangeAccount(const QString& account, const QString& password, bool onlyPassword);

  // server_statements.cpp
  SqlResult RunStatement(const QString& sql, ParamList& params, ParamList* variables) override;
  static ServerCommand CommandOf(const Translation& plan, ParamList& params, qsizetype run = 0);
  static SqlResult ResultOf(const Translation& plan, const ServerAnswer& answer,
                            const std::function<bool(int row)>& take = {});
  SqlResult Ask(const Translation& plan, const ServerCommand& query);
  SqlResult RunRows(const Translation& plan, ParamList& params);
  void Define(const Translation& plan);

  // server_transactions.cpp
  std::vector<ServerAnswer> Send(std::vector<ServerCommand> commands, Effect effect);  // whole or not at all
  void AddPretence();
  void Flush();
  void Undo(const QByteArray& point);
  void TransactionEnds();
  std::optional<bool> WasCommitted() const;
  void CommitKeeping(size_t locks) override;
  void RollbackKeeping(size_t locks) override;
  Savepoint MarkPoint(const QString& name) override;
  void ReturnToPoint(const Savepoint& point) override;
  void ForgetPoint(const Savepoint& point) override;

  // server_locks.cpp
  bool WaitsOn(const QElapsedTimer& waited) const;
  std::set<Row> Lock(const QString& table, const std::set<qint64>& rows, bool ofSession);
  void Release(const std::vector<Row>& rows);
  void ReleaseLocks(size_t keep);  // all but the first so many; never throws
  SqlResult RunLocking(const Translation& plan, ParamList& params);
  SqlResult RunChanging(const Translation& plan, ParamList& params);
  void LockTable(const Translation& plan) override;

  const QString address_;
  const int wait_;
  const bool alwaysReadOnly_;
  const bool pretends_;
  ServerLogin login_;
  std::unique_ptr<ServerLink> link_;
  std::unique_ptr<ServerLink> spare_;  // for what windows ask while they wait for a long query
  std::weak_ptr<ExpectedAnswers> expected_;
  QString user_;
  QByteArray pretence_;                            // the user and the time that the server was told last
  std::vector<ServerCommand> waiting_;             // go out before the next statement
  bool begun_ = false;                             // the server's transaction …
  bool wrote_ = false;                             // … has written, or locked a table
  bool lost_ = false;                              // … has ended of itself
  QByteArray number_;                              // … is known there by this, once it has written
  int lastPoint_ = 0, endedPoints_ = 0;            // savepoints up to the second number belong to ended transactions
  std::vector<Row> locks_;                         // of the session, in the order they were taken
  static inline std::atomic<qint64> changes_ = 0;  // by any connection of this program
};
