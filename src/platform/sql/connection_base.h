// What the connections to a file and to a server have in common: the translation of texts, blocks, savepoints, and
// actions that are whole or not at all. Each engine adds how it runs statements and ends transactions.
#pragma once
#include "platform/sql/catalogue.h"
#include "platform/sql/connection.h"
#include "platform/sql/translation.h"

class ConnectionBase : public Connection {
 public:
  SqlResult Run(const QString& sql, ParamList& params) override { return RunText(sql, params, nullptr); }
  SqlResult RunInBlock(const QString& sql, ParamList& variables) override {
    return RunText(sql, variables, &variables);
  }
  void Call(const QString& routine, ParamList& params) override;

  void Begin() override { open_ = true; }
  void Commit() override { End(true, 0); }
  void Rollback() override { End(false, 0); }
  bool InTransaction() const override { return open_; }
  QStringList PrimaryKey(const QString& table) override;
  QHash<QString, QString> Secrets(const QString& table, qint64 key);  // see secret_columns.h

 protected:
  struct Savepoint {
    QString Name = {};
    int Number = 0;    // the engine's; 0 = its transaction had not begun
    size_t Locks = 0;  // row locks held before it
  };

  // `variables`: of the block that the statement stands in.
  virtual SqlResult RunStatement(const QString& sql, ParamList& params, ParamList* variables) = 0;
  virtual bool ReadCatalogue() = 0;              // true when it has changed
  virtual void CommitKeeping(size_t locks) = 0;  // the first so many row locks stay
  virtual void RollbackKeeping(size_t locks) = 0;
  virtual Savepoint MarkPoint(const QString& name) = 0;
  virtual void ReturnToPoint(const Savepoint& point) = 0;  // it stays; never throws
  virtual void ForgetPoint(const Savepoint& point) = 0;    // it may be gone already, when a block has committed
  virtual void LockTable(const Translation& plan) = 0;
  virtual QStringList FirstRow(const QByteArray& sql) = 0;  // the cells, asked in the engine's own SQL
  virtual void SetPassword(const QString& account, const QString& password) = 0;

  std::shared_ptr<const Translation> Translated(const QString& sql, ParamList* variables);
  // Does what needs no SQL of the engine's: blocks, COMMIT, savepoints … False for queries, changes and definitions.
  bool RunWithoutEngine(const Translation& plan, const QString& sql, ParamList& params);
  SqlResult Atomically(const std::function<SqlResult()>& action);

  std::shared_ptr<const Catalogue> catalogue_;
  bool open_ = false;  // Begin was called
  bool readOnly_ = false;

 private:
  SqlResult RunText(const QString& sql, ParamList& params, ParamList* variables);
  void End(bool commit, size_t locks);
  void UseSavepoint(const Translation& plan);
  void ChangePassword(const QString& sql);

  qint64 ended_ = 0;               // how many transactions have ended
  std::vector<Savepoint> points_;  // that statements have set, the latest last
};
