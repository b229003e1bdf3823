#include "shell/role_reach.h"

#include "common/sql/sql_dialect.h"
#include "common/sql/statements.h"
#include "shell/rights.h"

static QString Key() { return CurrentAgendaTable == tbSTUD ? "SIDENT" : "UIDENT"; }

// Empty: the role sees all. An appeal that was returned to its faculty has left the list of every role.
static QString SeenRecords(const QString& column) {
  const bool appeals = CurrentAgendaTable == tbODVONUCHA;
  if (CurrentAgendaTable != tbSTUD && CurrentAgendaTable != tbNUCHA && !appeals) return {};
  const QString& seen = CurrentRights.UFiltr[CurrentAgendaTable];
  if (seen.isEmpty() && !appeals) return {};
  return QString("select %1 from %2 where (%3) and ")
             .arg(column, TableNames[CurrentAgendaTable], seen.isEmpty() ? "1 = 1" : PrepareSql(seen)) +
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
