// Statements that meet the locks of other sessions: FOR UPDATE, UPDATE, DELETE and LOCK TABLE.
#include <QElapsedTimer>
#include <QThread>

#include "platform/sql/connection_engine.h"
#include "platform/sql/ora_errors.h"

namespace {
struct RowIsLocked {};
}  // namespace

// Sleeps before the next try, or answers false when it has waited enough. A session that has written keeps all others
// from writing, perhaps also the one that it waits for, so it gives up soon.
bool EngineConnection::WaitsOn(const QElapsedTimer& waited) const {
  constexpr int kWhileWriting = 1000;
  if (waited.elapsed() > (EngineInTransaction() ? std::min(wait_, kWhileWriting) : wait_)) return false;
  QThread::msleep(50);
  return true;
}

// Locks each row as it comes. Then the rows are read again: they may have changed until their lock held.
SqlResult EngineConnection::RunLocking(PreparedStatement& statement, ParamList& params) {
  const Translation& plan = *statement.Plan;
  const size_t before = locks_.Held();
  QElapsedTimer waited;
  waited.start();
  for (;;) {
    const size_t held = locks_.Held();
    bool blocked = false;
    const auto take = [&](sqlite3_stmt* row) {
      for (const RowLock& lock : plan.Locks) {
        if (sqlite3_column_type(row, lock.Column) == SQLITE_NULL) continue;
        if (locks_.Lock(lock.Table, sqlite3_column_int64(row, lock.Column))) continue;
        if (plan.LockMode == Translation::SkipLocked) return false;
        blocked = true;
      }
      return true;
    };
    SqlResult result = RunRows(statement, params, take);
    if (!blocked && locks_.Held() == held) return result;
    if (!blocked) continue;
    locks_.Release(before);
    if (plan.LockMode == Translation::NoWait) throw OraError(54);
    if (!WaitsOn(waited)) throw OraError(30006);
  }
}

// The engine calls it after each row that it has written, also for triggers and work tables.
void EngineConnection::RowWritten(void* self, int, const char* database, const char* table, sqlite3_int64 row) {
  auto* change = static_cast<EngineConnection*>(self)->change_;
  if (change && change->Table == QLatin1String(table) && std::string_view(database) == "main")
    change->Rows.push_back(row);
}

// Changed rows stay locked until the transaction ends. When one of them is another session's, the statement is taken
// back and tried again.
SqlResult EngineConnection::RunChanging(PreparedStatement& statement, ParamList& params) {
  const auto changeAndLock = [&] {
    Change change{ statement.Plan->Table };
    const auto back = qScopeGuard([this, outer = std::exchange(change_, &change)] { change_ = outer; });
    SqlResult result = RunRows(statement, params);
    for (const qint64 row : change.Rows) {
      if (!locks_.LockWritten(change.Table, row)) throw RowIsLocked();
    }
    return result;
  };
  QElapsedTimer waited;
  waited.start();
  for (;;) {
    try {
      return Atomically(changeAndLock);
    } catch (const RowIsLocked&) {
      if (!WaitsOn(waited)) throw OraError(54);
    }
  }
}

// With one writer at a time, the writing transaction itself keeps the others out. Outside one, the lock ends at once.
void EngineConnection::LockTable(const Translation& plan) {
  const auto back = qScopeGuard([this] { sqlite3_busy_timeout(engine_, wait_); });
  if (plan.LockMode == Translation::NoWait) sqlite3_busy_timeout(engine_, 0);
  BeginWriting();
}
