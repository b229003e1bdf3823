#include "database/triggers.h"

#include <sqlite3.h>

namespace {

constexpr char current[] = "999999999999999999";  // NEXT_MASTER_ID of the snapshot in force

QStringList FirstColumn(sqlite3* database, const QString& query) {
  QStringList rows;
  sqlite3_stmt* statement = nullptr;
  if (sqlite3_prepare_v2(database, query.toUtf8(), -1, &statement, nullptr) != SQLITE_OK)
    throw Error(QString::fromUtf8(sqlite3_errmsg(database)));
  while (sqlite3_step(statement) == SQLITE_ROW)
    rows << QString::fromUtf8(reinterpret_cast<const char*>(sqlite3_column_text(statement, 0)));
  sqlite3_finalize(statement);
  return rows;
}

QStringList Columns(sqlite3* database, const QString& table) {
  return FirstColumn(database, "SELECT name FROM pragma_table_info('" + table + "') ORDER BY cid");
}

QString List(const QStringList& columns, const QString& pattern, const QString& separator = ", ") {
  QStringList items;
  for (const QString& column : columns) items << QString(pattern).replace('%', '"' + column + '"');
  return items.join(separator);
}

// Each change of a row leaves a snapshot under its number in LMT_MASTER; the one before learns that number. The
// snapshot of a deletion follows itself, so that it counts as no current one.
QString Journal(sqlite3* database, const QString& table) {
  const QString journal = "ZZZL_" + table;
  const QStringList kept = Columns(database, journal);
  QStringList columns = Columns(database, table);
  columns.removeIf([&](const QString& column) { return !kept.contains(column); });
  // By its journal's index first, then by whatever else tells the row from others.
  QStringList key = FirstColumn(database, "SELECT name FROM pragma_index_info('" + journal + "_KEY')");
  const QStringList primary =
      FirstColumn(database, "SELECT name FROM pragma_table_info('" + table + "') WHERE pk > 0 ORDER BY pk");
  for (const QString& column : primary.isEmpty() ? columns : primary) {
    if (!key.contains(column)) key << column;
  }

  const auto trigger = [&](const QString& event, const QString& row, const QString& next) {
    QString text = "CREATE TRIGGER " + journal + "_" + event + " AFTER " + event + " ON " + table + " BEGIN\n";
    text +=
        "  INSERT INTO LMT_MASTER (PERS_SESSION_ID, CAS, PODDRUH) SELECT (SELECT MAX(PERS_SESSION_ID) FROM ALT_PERS_SESSION "
        "WHERE DATABASE_LOGIN = ora_user() AND STAV = '1ACT'), ora_sysdate(), '" +
        event + "';\n";
    if (event != "INSERT") {
      text += "  UPDATE " + journal + " SET NEXT_MASTER_ID = last_insert_rowid() WHERE " +
              List(key, "% IS OLD.%", " AND ") + " AND NEXT_MASTER_ID = " + current + ";\n";
    }
    text += "  INSERT INTO " + journal + " (MASTER_ID, NEXT_MASTER_ID, " + List(columns, "%") +
            ") VALUES (last_insert_rowid(), " + next + ", " + List(columns, row + ".%") + ");\n";
    return text + "END;\n";
  };
  return trigger("INSERT", "NEW", current) + trigger("UPDATE", "NEW", current) +
         trigger("DELETE", "OLD", "last_insert_rowid()");
}

// A fee follows its instalments while switch 15010-1 is on.
QString PaidSums() {
  const QString trigger = R"(
CREATE TRIGGER POPSPLATKY_SUMS_# AFTER # ON POPSPLATKY WHEN (SELECT STAV FROM KVIRREAL WHERE KVIR_ID = 15010 AND KROK = 1) = 'A' BEGIN
  UPDATE POPLATKY SET POCETSPLATEK = N, MINDSPLATNOSTI_NEUHRSPLAT = FIRST_OPEN, MAXDSPLATNOSTI_SPLATEK = LAST_DUE,
    UHRAZENO = IIF(N, PAID, UHRAZENO), DUHRAZENO = IIF(N, PAID_ON, DUHRAZENO),
    SP1SPLACENO = IIF(N, IIF(ALL_PAID, SETTLED, NULL), SP1SPLACENO),
    STAV = CASE WHEN N AND STAV IN ('S', 'F') THEN IIF(ALL_PAID, 'F', 'S') ELSE STAV END
  FROM (SELECT COUNT(*) N, ROUND(TOTAL(UHRAZENO), 2) PAID, MAX(DUHRAZENO) PAID_ON, MAX(COALESCE(DSPLACENO, DUHRAZENO)) SETTLED,
          TOTAL(STAV IS NOT 'F') = 0 ALL_PAID, MIN(IIF(STAV IS NOT 'F', DSPLATNOSTI, NULL)) FIRST_OPEN, MAX(DSPLATNOSTI) LAST_DUE
        FROM POPSPLATKY WHERE IDPOP = %.IDPOP) s
  WHERE ID = %.IDPOP;
END;)";
  const auto on = [&](const char* event, const char* row) {
    return QString(trigger).replace('#', event).replace('%', row);
  };
  return on("INSERT", "NEW") + on("DELETE", "OLD") +
         on("UPDATE", "NEW")
             .replace("AFTER UPDATE", "AFTER UPDATE OF STAV, UHRAZENO, DUHRAZENO, DSPLACENO, DSPLATNOSTI");
}

// A unique rule over several columns also holds when some of them are empty; the engine takes every NULL for another
// value.
QString UniqueRules(sqlite3* database) {
  QString script;
  for (const QString& index :
       FirstColumn(database, "SELECT name FROM sqlite_master WHERE type = 'index' AND sql LIKE 'CREATE UNIQUE%'")) {
    const QStringList columns = FirstColumn(database, "SELECT name FROM pragma_index_info('" + index + "')");
    if (columns.size() < 2 || columns.contains("")) continue;
    const QString table =
        FirstColumn(database, "SELECT tbl_name FROM sqlite_master WHERE name = '" + index + "'").value(0);
    script += "CREATE UNIQUE INDEX " + index + "_EMPTY ON " + table + " (" + List(columns, "IFNULL(%, '')") + ");\n";
  }
  return script;
}

}  // namespace

QByteArray TriggerScript(sqlite3* database) {
  QString script = UniqueRules(database) + PaidSums();
  for (const QString& journal : FirstColumn(
           database, "SELECT name FROM sqlite_master WHERE type = 'table' AND name LIKE 'ZZZL\\_%' ESCAPE '\\'")) {
    script += Journal(database, journal.mid(5));
  }
  return script.toUtf8();
}
