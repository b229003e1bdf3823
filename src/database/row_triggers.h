// What the database does by itself after a row has changed, written once in Oracle's SQL. The front end translates it
// for the file and for a server; the making of a database turns it into their triggers.
#pragma once

class Catalogue;

struct RowTrigger {
  QString Name, Table;
  QStringList Columns = {};  // an UPDATE counts only when it sets one of them; empty = always
  // :ROW_X is the column X of the row, as it was when it has been deleted. The table that a statement changes has no
  // alias. A query FOR UPDATE makes other writers wait on a server, so that each sees what the last one has done.
  QStringList Statements = {};
};

const std::vector<RowTrigger>& RowTriggers();

// The statements in the SQL of the catalogue's engine, each with its semicolon. `row`: "NEW" or "OLD".
QString TriggerBody(const RowTrigger& trigger, const QString& row, const Catalogue& catalogue);
