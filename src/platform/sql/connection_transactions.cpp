// The transactions of a connection to a file: their ends and their savepoints.
#include "platform/sql/connection_engine.h"
#include "platform/sql/connection_errors.h"
#include "platform/sql/ora_errors.h"

// The engine's savepoints are numbered. Number 0 stands before the first write of every transaction.
static QByteArray PointName(int number) { return "POINT_" + QByteArray::number(number); }

// The first write of a transaction makes it one that writes: others wait from here on, not halfway.
void EngineConnection::BeginWriting() {
  if (lost_) throw OraError(2091, -1, "transaction rolled back");
  if (!open_ || EngineInTransaction()) return;
  Engine("BEGIN IMMEDIATE; SAVEPOINT " + PointName(0));
  writing_ = true;
}

void EngineConnection::CommitKeeping(size_t locks) {
  const bool lost = std::exchange(lost_, false);
  writing_ = false;
  const auto release = qScopeGuard([&] { locks_.Release(locks); });
  if (lost) throw OraError(2091, -1, "transaction rolled back");
  if (!EngineInTransaction() || sqlite3_exec(engine_, "COMMIT", nullptr, nullptr, nullptr) == SQLITE_OK) return;
  const DbError error = EngineError(engine_, "COMMIT");
  EngineRollback();
  throw error;
}

void EngineConnection::RollbackKeeping(size_t locks) {
  lost_ = false;
  EngineRollback();
  locks_.Release(locks);
}

// The statements that set all generated keys and sequences to where they stand now.
QByteArray EngineConnection::NumbersGiven() {
  static const std::pair<const char*, const char*> sources[] = {
    { "sqlite_sequence", R"(
      SELECT 'DELETE FROM main.sqlite_sequence; INSERT INTO main.sqlite_sequence VALUES '
             || group_concat(printf('(%Q, %d)', name, seq)) || ';'
        FROM main.sqlite_sequence)" },
    { "SEQUENCES", R"(
      SELECT group_concat(printf('UPDATE SEQUENCES SET LAST_NUMBER = %d WHERE NAME = %Q;', LAST_NUMBER, NAME), '')
        FROM SEQUENCES)" },
  };
  QByteArray script;
  for (const auto& [table, query] : sources) {
    const int found =
        sqlite3_table_column_metadata(engine_, "main", table, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr);
    if (found == SQLITE_OK) script += Trusted(query, {}).value(0).toUtf8();
  }
  return script;
}

// Takes back all that followed the savepoint, except the numbers that were given: a window may still hold one of them.
// Answers whether there were any.
bool EngineConnection::TakeBack(int point) {
  ++undone_;
  const QByteArray given = NumbersGiven();
  Engine("ROLLBACK TO " + PointName(point));
  if (NumbersGiven() == given) return false;
  Engine(given);
  return true;
}

// Ends the engine's transaction, so that others may write. Never throws.
void EngineConnection::EngineRollback() {
  try {
    if (EngineInTransaction() && TakeBack(0)) Engine("COMMIT");
  } catch (const DbError&) {  // with a full disk the numbers are taken back as well
  }
  if (EngineInTransaction()) sqlite3_exec(engine_, "ROLLBACK", nullptr, nullptr, nullptr);
  writing_ = false;
  ++undone_;
}

EngineConnection::Savepoint EngineConnection::MarkPoint(const QString& name) {
  const Savepoint point{ .Name = name, .Number = EngineInTransaction() ? ++lastPoint_ : 0, .Locks = locks_.Held() };
  if (point.Number != 0) Engine("SAVEPOINT " + PointName(point.Number));
  return point;
}

// The savepoint stays. When it cannot be reached, the whole transaction is lost, which its next write or commit says.
void EngineConnection::ReturnToPoint(const Savepoint& point) {
  try {
    if (point.Number == 0) {
      EngineRollback();
    } else if (EngineInTransaction()) {
      TakeBack(point.Number);
    }
  } catch (const DbError&) {
    EngineRollback();
    lost_ = true;
  }
  locks_.Release(point.Locks);
}

// The engine's savepoint is gone already when a block has committed in between.
void EngineConnection::ForgetPoint(const Savepoint& point) {
  if (point.Number != 0) sqlite3_exec(engine_, "RELEASE " + PointName(point.Number), nullptr, nullptr, nullptr);
}
