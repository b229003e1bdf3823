/*
 * Writes the triggers and additional unique indexes of a database file, working from the tables
 * and indexes that the file already has, so these must be made first. Journals finds the journal
 * tables by their prefix and describes each with its table, shared columns and key; the server's
 * triggers are built from the same descriptions. TriggerScript joins the unique rules, row
 * triggers and journal triggers into one text and leaves running it to the caller.
 */
#include "database/triggers.h"

#include <sqlite3.h>

#include "database/row_triggers.h"
#include "platform/sql/catalogue.h"

// Every % in the pattern becomes the quoted column. For A and B, the pattern % IS OLD.% with AND
// between gives "A" IS OLD."A" AND "B" IS OLD."B".
QString ColumnList(const QStringList& columns, const QString& pattern, const QString& separator) {
  QStringList items;
  for (const QString& column : columns) items << QString(pattern).replace('%', '"' + column + '"');
  return items.join(separator);
}

namespace {

QStringList FirstColumn(sqlite3* database, const QString& query) {
  QStringList rows;
  sqlite3_stmt* statement = nullptr;
  if (sqlite3_prepare_v2(database, query.toUtf8(), -1, &statement, nullptr) != SQLITE_OK)
    throw Error(QString::fromUtf8(sqlite3_errmsg(database)));
  // A NULL comes out as an empty string, which UniqueRules relies on to recognise expressions.
  while (sqlite3_step(statement) == SQLITE_ROW)
    rows << QString::fromUtf8(reinterpret_cast<const char*>(sqlite3_column_text(statement, 0)));
  sqlite3_finalize(statement);
  return rows;
}

QStringList Columns(sqlite3* database, const QString& table) {
  return FirstColumn(database, "SELECT name FROM pragma_table_info('" + table + "') ORDER BY cid");
}

Journal JournalOf(sqlite3* database, const QString& table) {
  const QString journal = "ZZZL_" + table;
  const QStringList kept = Columns(database, journal);
  QStringList columns = Columns(database, table);
  // Only columns that both tables have are recorded. One that the journal lacks is passed over
  // without an error.
  columns.removeIf([&](const QString& column) { return !kept.contains(column); });
  // By its journal's index first, then by whatever else tells the row from others.
  QStringList key = FirstColumn(database, "SELECT name FROM pragma_index_info('" + journal + "_KEY')");
  const QStringList primary =
      FirstColumn(database, "SELECT name FROM pragma_table_info('" + table + "') WHERE pk > 0 ORDER BY pk");
  // A table without a primary key is told apart by all its recorded columns. The journal's index
  // may name only columns of the table itself, because the triggers compare each key column with
  // OLD.
  for (const QString& column : primary.isEmpty() ? columns : primary) {
    if (!key.contains(column)) key << column;
  }
  return { journal, table, columns, key };
}

// Each change of a row leaves a snapshot under its number in LMT_MASTER; the one before learns that number. The
// snapshot of a deletion follows itself, so that it counts as no current one.
QString JournalTriggers(const Journal& of) {
  const QString &journal = of.Name, &table = of.Table, current = kCurrentSnapshot;
  const QStringList &columns = of.Columns, &key = of.Key;
  // A row inserted as change 5 leaves the snapshot 5 marked current. An update as change 8 makes 5
  // point to 8 and adds 8 as current; a deletion as change 9 makes 8 point to 9 and adds 9
  // pointing to 9.
  const auto trigger = [&](const QString& event, const QString& row, const QString& next) {
    QString text = "CREATE TRIGGER " + journal + "_" + event + " AFTER " + event + " ON " + table + " BEGIN\n";
    text +=
        "  INSERT INTO LMT_MASTER (PERS_SESSION_ID, CAS, PODDRUH) SELECT (SELECT MAX(PERS_SESSION_ID)"
        " FROM ALT_PERS_SESSION "
        "WHERE DATABASE_LOGIN = ora_user() AND STAV = '1ACT'), ora_sysdate(), '" +
        event + "';\n";
    if (event != "INSERT") {
      // This must come before the new snapshot is inserted, or that one would match as well and be
      // closed at once. It also leaves last_insert_rowid() at the number from LMT_MASTER, which
      // the insert below still needs. IS, unlike an equals sign, takes two NULLs as the same.
      text += "  UPDATE " + journal + " SET NEXT_MASTER_ID = last_insert_rowid() WHERE " +
              ColumnList(key, "% IS OLD.%", " AND ") + " AND NEXT_MASTER_ID = " + current + ";\n";
    }
    text += "  INSERT INTO " + journal + " (MASTER_ID, NEXT_MASTER_ID, " + ColumnList(columns, "%") +
            ") VALUES (last_insert_rowid(), " + next + ", " + ColumnList(columns, row + ".%") + ");\n";
    return text + "END;\n";
  };
  return trigger("INSERT", "NEW", current) + trigger("UPDATE", "NEW", current) +
         trigger("DELETE", "OLD", "last_insert_rowid()");
}

QString OfRow(const RowTrigger& trigger, const Catalogue& catalogue) {
  const auto on = [&](const QString& event, const QString& row, const QString& columns = {}) {
    return QString("CREATE TRIGGER %1_%2 AFTER %2%3 ON %4 BEGIN\n%5END;\n")
        .arg(trigger.Name, event, columns, trigger.Table, TriggerBody(trigger, row, catalogue));
  };
  // A trigger in SQLite has a single event, so one RowTrigger becomes three, each with the event
  // at the end of its name.
  return on("INSERT", "NEW") + on("DELETE", "OLD") +
         on("UPDATE", "NEW", trigger.Columns.isEmpty() ? "" : " OF " + ColumnList(trigger.Columns, "%"));
}

// A unique rule over several columns also holds when some of them are empty; the engine takes every NULL for another
// value.
QString UniqueRules(sqlite3* database) {
  QString script;
  for (const QString& index :
       FirstColumn(database, "SELECT name FROM sqlite_master WHERE type = 'index' AND sql LIKE 'CREATE UNIQUE%'")) {
    const QStringList columns = FirstColumn(database, "SELECT name FROM pragma_index_info('" + index + "')");
    // A unique column on its own may be empty in many rows, so it gets no second index. An
    // expression has no column name and reads as empty, which also keeps the _EMPTY indexes made
    // here from being extended in turn.
    if (columns.size() < 2 || columns.contains("")) continue;
    const QString table =
        FirstColumn(database, "SELECT tbl_name FROM sqlite_master WHERE name = '" + index + "'").value(0);
    // With a unique rule over A and B, the engine lets ('x', NULL) in twice. Here both rows count
    // as ('x', ''), and the second is refused.
    script +=
        "CREATE UNIQUE INDEX " + index + "_EMPTY ON " + table + " (" + ColumnList(columns, "IFNULL(%, '')") + ");\n";
  }
  return script;
}

}  // namespace

std::vector<Journal> Journals(sqlite3* database) {
  std::vector<Journal> journals;
  // The underscore is escaped because LIKE takes a bare one for any character. The five characters
  // of the prefix are then cut off to get the name of the recorded table.
  const QString query = R"(SELECT name FROM sqlite_master WHERE type = 'table' AND name LIKE 'ZZZL\_%' ESCAPE '\')";
  for (const QString& journal : FirstColumn(database, query)) journals.push_back(JournalOf(database, journal.mid(5)));
  return journals;
}

QByteArray TriggerScript(sqlite3* database) {
  QString script = UniqueRules(database);
  const std::shared_ptr<const Catalogue> catalogue = Catalogue::Of(database);
  for (const RowTrigger& trigger : RowTriggers()) script += OfRow(trigger, *catalogue);
  for (const Journal& journal : Journals(database)) script += JournalTriggers(journal);
  return script.toUtf8();
}
