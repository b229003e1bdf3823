/*
 * Updates a row by its key and inserts it when the update reached none, both inside one
 * transaction.
 */
#include "common/sql/row_merging.h"

#include "common/sql/statements.h"
#include "common/sql/transactions.h"

static QString Pairs(const QVariantMap& values, const char* separator) {
  QStringList pairs;
  for (const QString& column : values.keys()) pairs << column + " = :" + column;
  return pairs.join(separator);
}

void MergeRow(const QString& table, const QVariantMap& key, const QVariantMap& values) {
  QVariantMap all = values;
  // On a column present in both maps the key's value wins.
  all.insert(key);
  const QStringList columns = all.keys();
  DbTransaction together;
  // Without the lock two sessions could both update nothing and then both insert the row.
  Change("lock table " + table + " in share row exclusive mode");
  if (Change("update " + table + " set " + Pairs(values, ", ") + " where " + Pairs(key, " and "), all) == 0)
    Change("insert into " + table + " (" + columns.join(", ") + ") values (:" + columns.join(", :") + ")", all);
  together.Commit();
}
