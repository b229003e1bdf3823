// What the database keeps in step by itself: journals of changes, paid sums of fees, unique rules over empty columns.
// Made from the tables that a database has; database_image puts them into every new one.
#pragma once

struct sqlite3;

// Statements that create them. The seed and bulk data go in before: what they insert leaves no trace in journals.
QByteArray TriggerScript(sqlite3* database);

constexpr char kCurrentSnapshot[] = "999999999999999999";  // NEXT_MASTER_ID of the snapshot in force

struct Journal {
  QString Name, Table;
  QStringList Columns;  // of the table, that it keeps
  QStringList Key;      // that tell a row from the others
};
std::vector<Journal> Journals(sqlite3* database);

// The pattern once for each column, whose name in quotes stands for every %.
QString ColumnList(const QStringList& columns, const QString& pattern, const QString& separator = ", ");
