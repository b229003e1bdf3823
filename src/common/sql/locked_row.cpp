#include "common/sql/locked_row.h"

#include <QElapsedTimer>
#include <QThread>

#include "common/sql/sql_execution.h"

static QString Lock(const QString& table, const QString& columns) {
  const QString key = MainSession().Database().PrimaryKey(table).value(0);
  return "select " + columns + " from " + table + " where " + key + " = :KEY";
}

LockedRow::LockedRow(const QString& table, const QVariant& key)
    : QueryRows(Lock(table, "*") + " for update skip locked", { { "KEY", key } }, {}) {
  constexpr int kMoment = 1000, kGlance = 50;  // milliseconds
  QElapsedTimer waited;
  for (waited.start(); Empty(); RunQuery(*this)) {
    if (::Value(Lock(table, "count(*)"), { { "KEY", key } }).toInt() == 0) throw RowIsGone();
    if (waited.elapsed() > kMoment) throw RowIsHeld();
    QThread::msleep(kGlance);
  }
}

DbError RowIsHeld() {
  DbError held("záznam má právě otevřený jiný uživatel");
  held.Ora = 54;
  held.Kind = DbErrorKind::Locked;
  return held;
}
