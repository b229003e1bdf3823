#include "shell/role_reach.h"

#include "common/sql/sql_dialect.h"
#include "common/sql/statements.h"
#include "shell/rights.h"

static QString Key() { return CurrentAgendaTable == tbSTUD ? "SIDENT" : "UIDENT"; }

// Empty: the role sees all.
static QString SeenRecords(const QString& column) {
  if (CurrentAgendaTable != tbSTUD && CurrentAgendaTable != tbNUCHA) return {};
  const QString& seen = CurrentRights.UFiltr[CurrentAgendaTable];
  if (seen.isEmpty()) return {};
  return QString("select %1 from %2 where (%3) and ").arg(column, TableNames[CurrentAgendaTable], PrepareSql(seen)) +
         Key();
}

bool IsInReachOfRole(const QVariant& key) {
  const QString records = SeenRecords("count(*)");
  return records.isEmpty() || Value(records + " = :KEY", { { "KEY", key } }).toInt() > 0;
}

QString KeysInReachOfRole(const QString& keys) {
  const QString records = SeenRecords(Key());
  if (records.isEmpty()) return keys;
  QStringList seen;
  for (Dataset& record : Rows(records + " in (" + keys + ")")) seen << record[Key()].Text();
  return seen.join(',');
}
