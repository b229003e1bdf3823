/*
 * Hands the request for secret columns to ConnectionBase; a connection of another kind gets
 * ORA-03114.
 */
#include "platform/sql/secret_columns.h"

#include "platform/sql/connection_base.h"
#include "platform/sql/ora_errors.h"

QHash<QString, QString> ReadSecrets(Connection& database, const QString& table, qint64 key) {
  auto* connection = dynamic_cast<ConnectionBase*>(&database);
  if (!connection) ThrowOra(3114);
  return connection->Secrets(table, key);
}
