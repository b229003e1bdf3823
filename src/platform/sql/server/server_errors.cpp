/*
 * Translates failures reported by libpq into Oracle errors, on which the rest of the program can
 * decide by number and kind. ServerError goes by the SQLSTATE of a result, from special cases down
 * to a table; ConnectError has no result to look at and must search the message, so it needs the
 * verbose form with the state in it.
 */
#include "platform/sql/server/server_errors.h"

#include <postgresql/libpq-fe.h>

#include "platform/sql/ora_errors.h"

// Pairs our own wording with the kind that OraError knows for the number; 54 is written as
// ORA-00054.
static DbError Explained(int number, const QString& text) {
  DbError error(QString("ORA-%1: %2").arg(number, 5, 10, QChar('0')).arg(text));
  error.Ora = number;
  error.Kind = OraError(number).Kind;
  return error;
}

DbError ServerError(const pg_result* result, const QByteArray& sql) {
  // A field that the result lacks is a null pointer and becomes an empty string.
  const auto field = [&](int code) { return QString::fromUtf8(PQresultErrorField(result, code)); };
  const QString state = field(PG_DIAG_SQLSTATE);
  const QString text = field(PG_DIAG_MESSAGE_PRIMARY);
  const QString rule = "STDOWNER." + field(PG_DIAG_CONSTRAINT_NAME);
  const bool inserting = sql.startsWith("INSERT");
  // Without a state it is the library's own complaint, about the wire.
  if (state.isEmpty() || state.startsWith("08") || state.startsWith("57P0")) return OraError(3135);
  // In "ORA-20001: text" the number starts at 4 and the text at 11, behind the colon and the
  // space.
  if (text.startsWith("ORA-")) return Explained(text.mid(4, 5).toInt(), text.mid(11));  // from our own functions
  if (state == "23505") return OraError(1, -1, rule);
  if (state == "23514") return OraError(2290, -1, rule);
  // One state covers a missing parent and a child that still refers to the row, so the statement
  // decides the number.
  if (state == "23503") return OraError(inserting ? 2291 : 2292, -1, rule);
  if (state == "23502") {
    const QString column = R"("STDOWNER"."%1"."%2")";
    return OraError(inserting ? 1400 : 1407, -1, column.arg(field(PG_DIAG_TABLE_NAME), field(PG_DIAG_COLUMN_NAME)));
  }
  if (state == "22001") return OraError(12899, -1, '(' + text + ')');
  if (state == "55000" && text.contains("currval")) return OraError(8002);
  if (state == "54001") return OraError(3001, -1, "the statement is nested too deeply");
  if (state == "53100") return Explained(1653, "Na disku serveru není místo, změna nebyla uložena.");
  // XX001 and XX002 report damaged data or a damaged index. XX000 is a general internal error and
  // goes on to the end.
  if (state.startsWith("XX00") && state != "XX000") {
    return Explained(1578, "Databáze je poškozena. Nepracujte s ní dál a obnovte ji ze zálohy.");
  }
  static const QHash<QString, int> numbers = {
    { "21000", 1427 }, { "22003", 1438 }, { "22012", 1476 },  { "22025", 1424 }, { "22P02", 1722 },
    { "25006", 1456 }, { "40P01", 60 },   { "42501", 1031 },  { "42701", 1430 }, { "42803", 979 },
    { "42P01", 942 },  { "42P07", 955 },  { "42P20", 30483 }, { "55P03", 54 },   { "57014", 1013 },
  };
  // A state that is not in the table keeps the server's own text under ORA-00900.
  return numbers.contains(state) ? OraError(numbers[state]) : Explained(900, text);
}

DbError ConnectError(const pg_conn* server) {
  const QString text = QString::fromUtf8(PQerrorMessage(server));
  // The verbose message ends with a place in the server's source, which is cut off before the
  // lines are joined.
  const QString reason = text.section("\nLOCATION:", 0, 0).simplified();
  if (text.contains(" 28P01:") || PQconnectionNeedsPassword(server)) return OraError(1017);
  if (text.contains("pg_hba.conf")) return Explained(12541, "Server se z tohoto počítače připojit nedovolí: " + reason);
  if (text.contains(" 28000:") && PQconnectionUsedPassword(server)) return OraError(28000);
  if (text.contains(" 42501:")) return OraError(1031);
  if (text.contains("certificate") || text.contains("SSL")) {
    return Explained(29024, "Pravost databázového serveru nelze ověřit: " + reason);
  }
  return Explained(12541, "K databázovému serveru se nelze připojit: " + reason);
}
