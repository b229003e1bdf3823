/*
 * Wraps the main session's connection in one that calls a function before passing work on. The
 * constructor takes the real connection out of the session and attaches the wrapper in its place;
 * the destructor reverses this. The session owns the wrapper, and the wrapper owns the real
 * connection.
 */
#include "statement_tap.h"

#include "platform/data/session.h"

struct StatementTap::Tapped : Connection {
  std::unique_ptr<Connection> Real;
  std::function<void(const QString& sql)> Before;

  // The comma runs Before first; if it throws, the real connection never sees the statement.
  SqlResult Run(const QString& sql, ParamList& params) override { return Before(sql), Real->Run(sql, params); }
  // Passed on without a call of Before, which hears only of Run, Call and Commit.
  SqlResult RunInBlock(const QString& sql, ParamList& variables) override { return Real->RunInBlock(sql, variables); }
  std::vector<ResultColumn> Describe(const QString& sql) override { return Real->Describe(sql); }
  void Call(const QString& routine, ParamList& params) override { Before(routine), Real->Call(routine, params); }
  void Begin() override { Real->Begin(); }
  // A throw here leaves the real transaction uncommitted and still open.
  void Commit() override { Before("commit"), Real->Commit(); }
  void Rollback() override { Real->Rollback(); }
  bool InTransaction() const override { return Real->InTransaction(); }
  bool InWriteTransaction() const override { return Real->InWriteTransaction(); }
  bool SetReadOnly(bool on) override { return Real->SetReadOnly(on); }
  void SignIn(const QString& user, const QString& password) override { Real->SignIn(user, password); }
  void SetUser(const QString& user) override { Real->SetUser(user); }
  QString User() const override { return Real->User(); }
  void StoreAccount(const QString& name, const QString& password) override { Real->StoreAccount(name, password); }
  QStringList PrimaryKey(const QString& table) override { return Real->PrimaryKey(table); }
  qint64 DataMark() override { return Real->DataMark(); }
  std::shared_ptr<RowSet> ReadRow(const QString& sql, ParamList& params, qint64 row) override {
    return Real->ReadRow(sql, params, row);
  }
  bool LockRow(const QString& table, qint64 row) override { return Real->LockRow(table, row); }
  void UnlockRow(const QString& table, qint64 row) override { Real->UnlockRow(table, row); }
};

// The main session keeps its connection with all that it has prepared: a loop over many statements stays quick.
StatementTap::StatementTap(std::function<void(const QString& sql)> before) {
  const QString user = MainSession().User;
  auto tapped = std::make_unique<Tapped>();
  // Attaching nullptr hands out the present connection, and the session has none until the wrapper
  // is attached below.
  tapped->Real = MainSession().AttachForTests(nullptr, user);
  tapped->Before = std::move(before);
  connection_ = tapped.get();
  MainSession().AttachForTests(std::move(tapped), user);
}

// The session must still hold the wrapper here, so a tap has to end before its TestHouse does.
StatementTap::~StatementTap() {
  const QString user = MainSession().User;
  MainSession().AttachForTests(std::move(connection_->Real), user);
}
