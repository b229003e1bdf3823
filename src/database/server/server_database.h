// Makes and upgrades the database on a PostgreSQL server, always after the model of a database file. The tool
// `workshop server` and the tests call it, signed in as an administrator of the server.
#pragma once

struct ServerSetup {
  QString Address = {};                   // "postgresql://…/database?user=postgres"
  QString Extension = "$libdir/vantero";  // where the server finds vantero.so
};

// Makes the database that the address names, with the schema and all rows of the file; whole or not at all. Throws
// Error, first of all with a list of the values that do not fit their columns. The accounts come without passwords.
void CopyToServer(const QString& file, const ServerSetup& setup);

// Adds the tables, columns, indexes and sequences that the file has and the server lacks, and renews views, functions,
// triggers and rights, in one transaction. No row changes. What would need more is refused by name.
void UpgradeServer(const QString& file, const ServerSetup& setup);
