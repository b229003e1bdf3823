// Columns that hold passwords. Statements write them, but for what reads they do not exist: users type queries and
// conditions. What the programs themselves need of them they read here. The catalogue names them.
#pragma once

class Connection;

// The secret columns that the table has, by name, of the row with this key or of the first one.
QHash<QString, QString> ReadSecrets(Connection& database, const QString& table, qint64 key = 0);
