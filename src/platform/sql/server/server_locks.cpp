// Locks on a server. Inside a transaction they are the server's own row locks, which every client meets. Outside one
// they are advisory locks of the connection, so that no transaction stays open while a user edits. Each kind respects
// the other.
#include <QElapsedTimer>
#include <QThread>

#include "platform/sql/emitter.h"
#include "platform/sql/ora_errors.h"
#include "platform/sql/server/server_connection.h"

bool ServerConnection::WaitsOn(const QElapsedTimer& waited) const {
  if (waited.elapsed() > wait_) return false;
  QThread::msleep(50);
  return true;
}

// Gives the rows that it has got; it never waits.
std::set<ServerConnection::Row> ServerConnection::Lock(const QString& table, const std::set<qint64>& rows,
                                                       bool ofSession) {
  Link();
  const CatalogueTable* found = catalogue_->Find({ table });
  if (!found) throw OraError(942);
  if (link_->Busy()) throw OraError(54);
  expected_.reset();
  std::set<Row> got;
  if (found->Private || rows.empty()) {
    for (const qint64 row : rows) got.insert({ table, row });
    return got;
  }
  QByteArrayList numbers;
  for (const qint64 row : rows) numbers << QByteArray::number(row);
  const QString sql =
      QString(R"(
    WITH advised AS MATERIALIZED (SELECT n FROM unnest($2::numeric[]) AS n WHERE %3("~lock"($1, n))),
         taken AS MATERIALIZED (SELECT %2 AS n FROM %1 WHERE %2 IN (SELECT n FROM advised) FOR UPDATE SKIP LOCKED)
    SELECT n, n IN (SELECT n FROM taken) FROM advised)")
          .arg(QuotedName(table), ServerRowNumber(*found), ofSession ? "pg_try_advisory_lock" : "\"~free\"");
  // A lock of the session only makes sure that nobody has the real one.
  std::optional<Savepoint> point;
  if (ofSession && begun_) point = MarkPoint({});
  const ServerCommand command{
    sql.toUtf8(), { table.toUtf8(), '{' + numbers.join(',') + '}' }, {}, ServerCommand::Kept
  };
  const ServerAnswer answer = Send({ command }, ofSession ? Effect::Reads : Effect::Locks).front();
  if (point) {
    ReturnToPoint(*point);
    ForgetPoint(*point);
  }
  std::vector<Row> needless;  // the server counts how often an advisory lock was taken
  for (int i = 0; i < answer.Count(); ++i) {
    const Row row{ table, answer.Cell(i, 0).toLongLong() };
    const bool taken = answer.Cell(i, 1) == QByteArrayView("t");
    if (taken) got.insert(row);
    if (ofSession) (taken && std::ranges::count(locks_, row) == 0 ? locks_ : needless).push_back(row);
  }
  Release(needless);
  return got;
}

void ServerConnection::Release(const std::vector<Row>& rows) {
  std::vector<ServerCommand> commands;
  for (const auto& [table, row] : rows) {
    commands.push_back({ R"(SELECT pg_advisory_unlock("~lock"($1, $2)))",
                         { table.toUtf8(), QByteArray::number(row) },
                         {},
                         ServerCommand::Kept });
  }
  try {
    if (!commands.empty()) Send(std::move(commands), Effect::Reads);
  } catch (const DbError&) {  // they have ended with the connection, which the next statement says
  }
}

void ServerConnection::ReleaseLocks(size_t keep) {
  if (locks_.size() <= keep) return;
  const std::vector<Row> rows(locks_.begin() + qsizetype(keep), locks_.end());
  locks_.resize(keep);
  Release(rows);
}

bool ServerConnection::LockRow(const QString& table, qint64 row) {
  return std::ranges::count(locks_, Row{ table, row }) > 0 || !Lock(table, { row }, true).empty();
}

void ServerConnection::UnlockRow(const QString& table, qint64 row) {
  if (std::erase(locks_, Row{ table, row }) > 0) Release({ { table, row } });
}

// An edited row is held by an advisory lock, a written one by the transaction that its xmax names.
QString ServerConnection::HolderOf(const QString& table, qint64 row) {
  const CatalogueTable* found = catalogue_->Find({ table });
  if (!found) return {};
  const QString sql = QString(R"(
    SELECT min(a.usename)
      FROM pg_locks l JOIN pg_stat_activity a ON a.pid = l.pid
     WHERE l.granted AND l.pid <> pg_backend_pid()
       AND (l.locktype = 'advisory' AND (l.classid::bigint << 32) + l.objid::bigint = "~lock"($1, $2::numeric)
            OR l.transactionid = (SELECT xmax FROM %1 WHERE %2 = $2::numeric)))")
                          .arg(QuotedName(table), ServerRowNumber(*found));
  try {
    const ServerCommand command{ sql.toUtf8(), { table.toUtf8(), QByteArray::number(row) } };
    return QString::fromUtf8(Send({ command }, Effect::Reads).front().Cell(0, 0)).toUpper();
  } catch (const DbError&) {  // the message goes without the name
    return {};
  }
}

// Reads the rows, locks them, and reads them again: they may have changed until their lock held.
SqlResult ServerConnection::RunLocking(const Translation& plan, ParamList& params) {
  QElapsedTimer waited;
  waited.start();
  const Savepoint before = MarkPoint({});
  const auto forget = qScopeGuard([&] { ForgetPoint(before); });
  std::set<Row> held, tried;
  for (;;) {
    const ServerAnswer answer = Send({ CommandOf(plan, params) }, Effect::Reads).front();
    const auto rowAt = [&](int row, const RowLock& lock) {
      const QByteArrayView number = answer.Cell(row, lock.Column);
      return number.isEmpty() ? std::nullopt : std::optional(Row{ lock.Table, number.toLongLong() });
    };
    const size_t known = tried.size();
    for (const RowLock& lock : plan.Locks) {
      std::set<qint64> wanted;
      for (int i = 0; i < answer.Count(); ++i) {
        if (const auto row = rowAt(i, lock); row && tried.insert(*row).second) wanted.insert(row->second);
      }
      held.merge(Lock(lock.Table, wanted, !open_));
    }
    if (held.size() < tried.size() && plan.LockMode != Translation::SkipLocked) {
      ReturnToPoint(before);
      if (plan.LockMode == Translation::NoWait) throw OraError(54);
      if (!WaitsOn(waited)) throw OraError(30006);
      held.clear();
      tried.clear();
    } else if (tried.size() == known) {
      return ResultOf(plan, answer, [&](int i) {
        return std::ranges::all_of(plan.Locks, [&](const RowLock& lock) {
          const auto row = rowAt(i, lock);
          return !row || held.contains(*row);
        });
      });
    }
  }
}

// A change that meets the advisory lock of another session fails with ORA-30006, and is tried again.
SqlResult ServerConnection::RunChanging(const Translation& plan, ParamList& params) {
  const auto change = [&] { return RunRows(plan, params); };
  QElapsedTimer waited;
  waited.start();
  for (;;) {
    try {
      return plan.ReturningInto.isEmpty() ? change() : Atomically(change);  // its answer may still be refused
    } catch (const DbError& error) {
      if (error.Ora != 30006) throw;
      if (!WaitsOn(waited)) throw OraError(54);
    }
  }
}

// It keeps out only those who lock the table too. The real lock would deadlock with what they have updated before.
void ServerConnection::LockTable(const Translation& plan) {
  const bool waits = plan.LockMode != Translation::NoWait;
  const QByteArray function = waits ? "pg_advisory_xact_lock" : "pg_try_advisory_xact_lock";
  const ServerCommand command{ "SELECT " + function + R"(("~lock"($1, NULL)))", { plan.Table.toUtf8() } };
  if (Send({ command }, Effect::Locks).front().Cell(0, 0) == QByteArrayView("f")) throw OraError(54);
  wrote_ |= begun_;
}
