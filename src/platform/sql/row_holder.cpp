/*
 * Builds the error for a row that another user holds. It names that user in brackets if the
 * connection is a ServerConnection that knows the account, and leaves the brackets out otherwise.
 */
#include "platform/sql/row_holder.h"

#include "platform/sql/server/server_connection.h"

// A file does not know who has locked it.
QString RowHolder(Connection& connection, const QString& table, qint64 row) {
  auto* server = dynamic_cast<ServerConnection*>(&connection);
  return server ? server->HolderOf(table, row) : QString();
}

DbError RowIsHeld(Connection& connection, const QString& table, qint64 row) {
  const QString who = RowHolder(connection, table, row);
  DbError error("Záznam má právě otevřený jiný uživatel" + (who.isEmpty() ? QString() : " (" + who + ")") + ".");
  // The text is written here, so number and kind must be set by hand.
  error.Ora = 54;
  error.Kind = DbErrorKind::Locked;
  return error;
}
