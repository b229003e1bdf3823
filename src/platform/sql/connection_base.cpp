/*
 * Takes the text of a statement through translation and does whatever needs no SQL of the
 * engine's. Texts enter through RunText, and EngineConnection's RunStatement comes back here for
 * Translated and RunWithoutEngine. The state of the transaction is open_, the savepoints in
 * points_ and the counter ended_; End changes all three together. Atomically compares ended_
 * before and after its action to learn whether the caller's savepoints still exist.
 */
#include "platform/sql/connection_base.h"

#include <QRegularExpression>

#include "platform/sql/block_interpreter.h"
#include "platform/sql/ora_errors.h"
#include "platform/sql/parser.h"
#include "platform/sql/stored_code.h"

SqlResult ConnectionBase::RunText(const QString& sql, ParamList& params, ParamList* variables) {
  try {
    return RunStatement(sql, params, variables);
  } catch (DbError& error) {
    // An error that a nested statement has already labelled keeps that inner text.
    if (error.Sql.isEmpty()) error.Sql = WithoutPasswords(sql);
    throw;
  }
}

void ConnectionBase::Call(const QString& routine, ParamList& params) {
  Atomically([&] { return CallRoutine(*this, routine, params), SqlResult(); });
}

QStringList ConnectionBase::PrimaryKey(const QString& table) {
  if (!catalogue_) throw OraError(3114);
  const CatalogueTable* found = catalogue_->Find({ table });
  // The table may be newer than the catalogue, so a miss costs one reread, and the search is
  // repeated only if that brought a change.
  if (!found && ReadCatalogue()) found = catalogue_->Find({ table });
  return found ? found->PrimaryKey() : QStringList();
}

QHash<QString, QString> ConnectionBase::Secrets(const QString& table, qint64 key) {
  const CatalogueTable* found = catalogue_ ? catalogue_->Find({ table }) : nullptr;
  if (!found) throw OraError(942);
  QStringList names;
  for (const CatalogueColumn& column : found->Columns()) {
    if (column.Secret) names << column.Name;
  }
  if (names.isEmpty()) return {};
  QString sql = "SELECT \"" + names.join("\", \"") + "\" FROM \"" + table + '"';
  // Key 0 sets no condition. Any other key is compared with the first column of the primary key,
  // so the table must have one.
  if (key) sql += " WHERE \"" + found->PrimaryKey().first() + "\" = " + QString::number(key);
  const QStringList row = FirstRow(sql.toUtf8());
  QHash<QString, QString> secrets;
  for (int i = 0; i < row.size(); ++i) secrets[names[i]] = row[i];
  return secrets;
}

std::shared_ptr<const Translation> ConnectionBase::Translated(const QString& sql, ParamList* variables) {
  if (!catalogue_) throw OraError(3114);
  const auto translate = [&] {
    if (!variables) return Translate(sql, *catalogue_);
    // Inside a block a name may be one of its variables, so the translation can ask for the type;
    // nullopt tells it that there is none.
    Statement statement = ParseSql(sql);
    return Translate(statement, *catalogue_, [&](const QString& path) -> std::optional<DataType> {
      const Param* found = variables->Find(path);
      return found ? std::optional(found->Type) : std::nullopt;
    });
  };
  try {
    return translate();
  } catch (const DbError& error) {  // a table that another program has made since?
    // A second try makes sense only with a changed catalogue. Its own error goes straight to the
    // caller, so there is no loop.
    if (error.Ora != 942 || !ReadCatalogue()) throw;
    return translate();
  }
}

bool ConnectionBase::RunWithoutEngine(const Translation& plan, const QString& sql, ParamList& params) {
  const bool onlyReads = plan.What == Statement::Query && plan.Locks.empty();
  // Checked before the switch, so blocks, COMMIT and queries with row locks are refused here too.
  if (readOnly_ && !onlyReads) throw OraError(1456);
  switch (plan.What) {
    case Statement::Block:
      return Atomically([&] { return RunBlock(*this, sql, params), SqlResult(); }), true;
    case Statement::Commit:
      return Commit(), true;
    case Statement::Rollback:
      return Rollback(), true;
    case Statement::Savepoint:
    case Statement::RollbackTo:
    case Statement::Release:
      return UseSavepoint(plan), true;
    case Statement::SetTransaction:
      return Begin(), true;
    case Statement::LockTable:
      return LockTable(plan), true;
    case Statement::AlterUser:
      return ChangePassword(sql), true;
    default:
      return false;
  }
}

void ConnectionBase::ChangePassword(const QString& sql) {
  static const QRegularExpression form(
      R"~(^\s*ALTER\s+USER\s+"?([\w$#]+)"?\s+IDENTIFIED\s+BY\s+(?:"([^"]+)"|([\w$#]+))\s*;?\s*$)~",
      QRegularExpression::CaseInsensitiveOption);
  const QRegularExpressionMatch match = form.match(sql);
  if (!match.hasMatch()) throw OraError(922);
  const QString account = match.captured(1).toUpper();
  if (!User().isEmpty() && account != User()) throw OraError(1031);
  // One of the two groups is empty, as the password matched either quoted or bare, so joining them
  // gives the one that was written.
  SetPassword(account, match.captured(2) + match.captured(3));
}

void ConnectionBase::End(bool commit, size_t locks) {
  // The state changes before the engine is asked. If the commit throws inside Atomically, its
  // handler calls End again to roll back.
  open_ = false;
  points_.clear();
  ++ended_;
  commit ? CommitKeeping(locks) : RollbackKeeping(locks);
}

// SAVEPOINT, ROLLBACK TO and RELEASE SAVEPOINT. Outside a transaction a savepoint ends with its own statement.
void ConnectionBase::UseSavepoint(const Translation& plan) {
  if (plan.What == Statement::Savepoint) {
    if (open_) points_.push_back(MarkPoint(plan.Table));
    return;
  }
  // Searched from the latest, so a repeated name means its newest savepoint.
  const auto found =
      std::find_if(points_.rbegin(), points_.rend(), [&](const Savepoint& point) { return point.Name == plan.Table; });
  if (found == points_.rend()) throw OraError(1086, -1, plan.Table);
  // base() points just behind the one found, which therefore stays. With A, B, C and ROLLBACK TO
  // B, only C is erased and B is now the last.
  points_.erase(found.base(), points_.end());
  if (plan.What == Statement::RollbackTo) return ReturnToPoint(points_.back());
  ForgetPoint(points_.back());
  points_.pop_back();
}

// Runs several statements as one: outside a transaction in one of their own, inside it undone together. Locks that
// were taken before stay, and the caller's savepoints are out of the action's reach.
SqlResult ConnectionBase::Atomically(const std::function<SqlResult()>& action) {
  const bool own = !open_;
  const Savepoint point = MarkPoint({});
  Begin();
  const auto callers = std::exchange(points_, {});
  const qint64 transaction = ended_;
  const auto back = qScopeGuard([&] {
    // Once a transaction has ended within the action, the caller's savepoints are gone with it and
    // must not come back.
    if (ended_ == transaction) points_ = callers;
  });
  try {
    SqlResult result = action();
    own ? End(true, point.Locks) : ForgetPoint(point);
    return result;
  } catch (...) {
    if (own) {
      End(false, point.Locks);
    } else {
      ReturnToPoint(ended_ == transaction ? point : Savepoint());  // else the action has begun another one
      ForgetPoint(point);
    }
    throw;
  }
}
