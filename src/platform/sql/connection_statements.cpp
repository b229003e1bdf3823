// How the connection runs statements: translated and prepared once, whole or not at all.
#include "platform/data/accounts.h"
#include "platform/house.h"
#include "platform/sql/connection_engine.h"
#include "platform/sql/connection_errors.h"
#include "platform/sql/ora_errors.h"

constexpr size_t KeptStatements = 500;

SqlResult EngineConnection::RunStatement(const QString& sql, ParamList& params, ParamList* variables) {
  PreparedStatement& statement = Prepare(sql, variables);
  const std::shared_ptr<const Translation> plan = statement.Plan;
  if (plan->What == Statement::AlterUser) statements_.erase(sql);  // its text holds a password
  if (RunWithoutEngine(*plan, sql, params)) return {};
  if (plan->What == Statement::Definition) return Define(statement), SqlResult();
  if (plan->What == Statement::Update || plan->What == Statement::Delete) return RunChanging(statement, params);
  return plan->Locks.empty() ? RunRows(statement, params) : RunLocking(statement, params);
}

bool EngineConnection::ReadCatalogue() {
  const auto before = std::exchange(catalogue_, Catalogue::Of(engine_));
  return before != catalogue_;
}

// Inside a block the same text means something else when the block has other variables.
PreparedStatement& EngineConnection::Prepare(const QString& sql, ParamList* variables) {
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
  PreparedStatement made;
  made.Plan = Translated(sql, variables);
  if (!made.Plan->Sql.isEmpty() && made.Plan->What != Statement::Definition) {
    made.Engine = Compile(made.Plan->Sql);
    made.Writes = made.Plan->Writes || !sqlite3_stmt_readonly(made.Engine.get());
    made.NeedsTime = made.Writes || made.Plan->Sql.contains("ora_sysdate") || made.Plan->Sql.contains("ora_today");
  }
  return statements_.emplace(key, std::move(made)).first->second;
}

// Once, or once for each row of values.
SqlResult EngineConnection::RunRows(PreparedStatement& statement, ParamList& params, const Taker& take) {
  qsizetype runs = 0;
  for (const Param& param : params) runs = std::max(runs, param.Values.size());
  // A SELECT that writes would begin as a reader, which cannot always turn into a writer.
  const bool turns = statement.Writes && sqlite3_stmt_readonly(statement.Engine.get());
  if (runs > 0 || (turns && !open_))
    return Atomically([&] { return RunEach(statement, params, std::max(runs, qsizetype(1)), take); });
  return RunEach(statement, params, 1, take);
}

SqlResult EngineConnection::RunEach(PreparedStatement& statement, ParamList& params, qsizetype runs,
                                    const Taker& take) {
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

void EngineConnection::Step(PreparedStatement& statement, ParamList& params, SqlResult& result, const Taker& take) {
  sqlite3_stmt* engine = statement.Engine.get();
  const sqlite3_int64 before = sqlite3_total_changes64(engine_);
  if (!statement.Plan->ReturningInto.isEmpty()) {
    SqlResult returned;
    Fetch(engine, statement, returned, {});
    if (returned.Rows->Count() > 1 && statement.Plan->What != Statement::Insert) throw OraError(1422);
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
void EngineConnection::Fail(const PreparedStatement& statement) {
  DbError error = EngineError(engine_, {}, statement.Plan->Sql.startsWith("INSERT"));
  if (error.Ora == 16000 && readOnly_ && !alwaysReadOnly_) error = OraError(1456);
  if (writing_ && !EngineInTransaction()) lost_ = true;
  throw error;
}

// The whole answer, so that no half-read list stands in the way of the next save. `take` may leave rows out.
void EngineConnection::Fetch(sqlite3_stmt* engine, const PreparedStatement& statement, SqlResult& result,
                             const Taker& take) {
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

// As a server does it, a definition ends the transaction that is open.
void EngineConnection::Define(PreparedStatement& statement) {
  if (!mayDefine_) throw OraError(1031);
  if (open_) Commit();
  const QByteArray script = statement.Plan->Sql;
  Atomically([&] {
    BeginWriting();
    Engine(script.constData());
    return SqlResult();
  });
  std::erase_if(statements_, [](const auto& kept) { return !kept.second.Running; });
  ReadCatalogue();
}

void EngineConnection::SetPassword(const QString& account, const QString& password) {
  const QString salt = NewSalt();
  Trusted("UPDATE DBUCET SET SALT = ?2, HASH = ?3 WHERE NAME = ?1", { account, salt, PasswordHash(password, salt) });
  if (sqlite3_changes64(engine_) == 0) throw OraError(1918, -1, account);
}
