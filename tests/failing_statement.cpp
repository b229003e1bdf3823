#include "failing_statement.h"

// Counts statements and commits; everything else goes to the real connection.
struct FailingStatement::Counting : Connection {
  std::unique_ptr<Connection> Real;
  int Left;
  Counting(std::unique_ptr<Connection> real, int number) : Real(std::move(real)), Left(number) {}

  void Count() {
    if (--Left != 0) return;
    DbError error("ORA-03113: end-of-file on communication channel");
    error.Ora = 3113;
    throw error;
  }
  SqlResult Run(const QString& sql, ParamList& params) override { return Count(), Real->Run(sql, params); }
  SqlResult RunInBlock(const QString& sql, ParamList& variables) override { return Real->RunInBlock(sql, variables); }
  std::vector<ResultColumn> Describe(const QString& sql) override { return Real->Describe(sql); }
  void Call(const QString& routine, ParamList& params) override { Count(), Real->Call(routine, params); }
  void Begin() override { Real->Begin(); }
  void Commit() override { Count(), Real->Commit(); }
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
FailingStatement::FailingStatement(int number) : number_(number) {
  const QString user = MainSession().User;
  auto counted = std::make_unique<Counting>(MainSession().AttachForTests(nullptr, user), number);
  connection_ = counted.get();
  MainSession().AttachForTests(std::move(counted), user);
}

FailingStatement::~FailingStatement() {
  const QString user = MainSession().User;
  MainSession().AttachForTests(std::move(connection_->Real), user);
}

int FailingStatement::Counted() const { return number_ - connection_->Left; }

bool FailingStatement::Reached() const { return connection_->Left <= 0; }
