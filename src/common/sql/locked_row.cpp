/*
 * Keeps colleagues off a row in two ways. LockedRow selects it for update and reads it fresh,
 * retrying for about a second; HeldRow asks the database layer for a lock that its destructor
 * gives back.
 */
#include "common/sql/locked_row.h"

#include <QElapsedTimer>
#include <QThread>

#include "common/sql/sql_execution.h"
#include "platform/sql/row_holder.h"

static QString Lock(const QString& table, const QString& columns) {
  const QString key = MainSession().Database().PrimaryKey(table).value(0);
  return "select " + columns + " from " + table + " where " + key + " = :KEY";
}

LockedRow::LockedRow(const QString& table, const QVariant& key)
    : QueryRows(Lock(table, "*") + " for update skip locked", { { "KEY", key } }, {}) {
  constexpr int kMoment = 1000, kGlance = 50;  // milliseconds
  QElapsedTimer waited;
  for (waited.start(); Empty(); RunQuery(*this)) {
    // Skip locked returns nothing for a held row as well as for a deleted one; the count without a
    // lock tells them apart.
    if (::Value(Lock(table, "count(*)"), { { "KEY", key } }).toInt() == 0) throw RowIsGone();
    if (waited.elapsed() > kMoment) throw RowIsHeld(MainSession().Database(), table, key.toLongLong());
    QThread::msleep(kGlance);
  }
}

HeldRow::HeldRow(const QString& table, qint64 key)
    : table_(table), key_(key), held_(MainSession().Database().LockRow(table, key)) {}

HeldRow::~HeldRow() {
  if (held_ && MainSession().Connected()) MainSession().Database().UnlockRow(table_, key_);
}

void HeldRow::Require() const {
  if (!held_) throw RowIsHeld(MainSession().Database(), table_, key_);
}
