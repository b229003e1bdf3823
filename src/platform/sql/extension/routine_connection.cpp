/*
 * Runs the queries of stored routines inside the server process. A text is translated from the
 * dialect and planned by Prepared, kept under that text, and then run by Run with the caller's
 * parameters; Run also puts the rows in order when the translation asks for it. Whatever writes,
 * locks or controls transactions ends in Refuse. One connection serves the whole process.
 */
#include "platform/sql/extension/routine_connection.h"

#include "platform/sql/extension/backend.h"
#include "platform/sql/ora_errors.h"
#include "platform/sql/server/server_catalogue.h"
#include "platform/sql/server/server_values.h"
#include "platform/sql/stored_code.h"
#include "platform/sql/translation.h"

namespace {

constexpr qsizetype kKeptQueries = 200;  // conditions come as texts, so there is no end to new ones

class InsideServer : public Connection {
 public:
  SqlResult Run(const QString& sql, ParamList& params) override;
  // Plans the query without running it, so a statement that Run would refuse is refused here too.
  std::vector<ResultColumn> Describe(const QString& sql) override { return Prepared(sql)->Plan->Columns; }
  void Call(const QString& routine, ParamList& params) override { CallRoutine(*this, routine, params); }
  QString User() const override { return BackendSession().User; }
  bool InTransaction() const override { return false; }
  bool InWriteTransaction() const override { return false; }

  SqlResult RunInBlock(const QString&, ParamList&) override { Refuse(); }
  void Begin() override { Refuse(); }
  void Commit() override { Refuse(); }
  void Rollback() override { Refuse(); }
  // There is nothing to switch, since Prepared lets through only queries that neither write nor
  // lock.
  bool SetReadOnly(bool) override { return true; }
  void SignIn(const QString&, const QString&) override { Refuse(); }
  void SetUser(const QString&) override { Refuse(); }
  void StoreAccount(const QString&, const QString&) override { Refuse(); }
  QStringList PrimaryKey(const QString&) override { Refuse(); }
  qint64 DataMark() override { Refuse(); }
  std::shared_ptr<RowSet> ReadRow(const QString&, ParamList&, qint64) override { Refuse(); }
  bool LockRow(const QString&, qint64) override { Refuse(); }
  void UnlockRow(const QString&, qint64) override { Refuse(); }

 private:
  struct Query {
    std::shared_ptr<const Translation> Plan;
    BackendQuery Kept;
  };
  // As it does not return, the overrides above need no value to give back.
  [[noreturn]] static void Refuse() { ThrowOra(14551, -1, "cannot perform a DML operation inside a query"); }
  std::shared_ptr<const Query> Prepared(const QString& sql);

  std::shared_ptr<const Catalogue> catalogue_;
  QHash<QString, std::shared_ptr<const Query>> queries_;
};

std::shared_ptr<const InsideServer::Query> InsideServer::Prepared(const QString& sql) {
  if (std::shared_ptr<const Query> known = queries_.value(sql)) return known;
  // The catalogue is read with the first query and then kept with the connection; Translate needs
  // it for every new text.
  if (!catalogue_) {
    const std::shared_ptr<RowSet> rows = BackendQuery(kServerCatalogueQuery, {}).Run({});
    catalogue_ = ReadServerSchema(rows->Count(), [&](int row, int column) { return rows->Cell(row, column); }).Tables;
  }
  const std::shared_ptr<const Translation> plan = Translate(sql, *catalogue_);
  if (plan->What != Statement::Query || plan->Writes || !plan->Locks.empty()) Refuse();
  if (queries_.size() >= kKeptQueries) queries_.clear();  // those that are running live on with their callers
  // Built in place, because a BackendQuery cannot be copied. If the planning throws, nothing has
  // been inserted and the next call tries again.
  std::shared_ptr<const Query> made(new Query{ plan, BackendQuery(plan->Sql, ServerBindTypes(*plan)) });
  queries_.insert(sql, made);
  return made;
}

SqlResult InsideServer::Run(const QString& sql, ParamList& params) {
  const std::shared_ptr<const Query> query = Prepared(sql);
  const Translation& plan = *query->Plan;
  const std::shared_ptr<RowSet> found = query->Kept.Run(ServerBindValues(plan, params));
  auto rows = std::make_shared<RowSet>();
  rows->Columns = plan.Columns;
  RowSorter sorter(plan.Order);
  for (int row = 0; row < found->Count(); ++row) {
    const auto cell = [&](int column) { return found->Cell(row, column); };
    // Only the columns of the translation go into the answer, while the sorter can read any column
    // of the found row through `cell`.
    for (int i = 0; i < int(plan.Columns.size()); ++i) rows->AddCell(cell(i));
    rows->EndRow();
    sorter.Add(cell);
  }
  return { .Rows = plan.Order.empty() ? rows : InOrder(rows, sorter.Order()) };
}

}  // namespace

Connection& RoutineConnection() {
  static Connection& connection = *new InsideServer;  // never destroyed: its plans end with the server's process
  return connection;
}
