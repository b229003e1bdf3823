// Who holds a row that somebody else wants.
#pragma once
class Connection;

QString RowHolder(Connection& connection, const QString& table, qint64 row);  // an account; empty when nobody knows
// ORA-00054 in words for the user, with the account.
DbError RowIsHeld(Connection& connection, const QString& table, qint64 row);
