/*
 * Turns the last failure of an SQLite connection into a DbError with an Oracle number. Convert
 * tries the most exact source first: a ready ORA- text, then the extended code, then the primary
 * code, and last the wording of the message. For a broken unique rule it asks the schema for the
 * index through UniqueRule. EngineError adds the text of the statement.
 */
#include "platform/sql/connection_errors.h"

#include <sqlite3.h>

#include "platform/sql/ora_errors.h"

// The unique rule over exactly these columns of a table, named as its index; a primary key is TABLE_PK.
static QString UniqueRule(sqlite3* engine, const QString& failed) {
  if (failed.startsWith("index '")) {  // over expressions; "_EMPTY" only extends a rule to empty columns
    const QString name = failed.section('\'', 1, 1);
    // For example index 'UX_A_EMPTY' gives UX_A, as the suffix has six characters.
    return name.endsWith("_EMPTY") ? name.chopped(6) : name;
  }
  const QString table = failed.section('.', 0, 0);
  QStringList columns;
  // "T.A, T.B" gives the table T and the columns A and B, joined below to "A,B".
  for (const QString& column : failed.split(", ")) columns << column.section('.', 1);
  // The query leaves out primary keys, so this name stands when no other unique index fits.
  QString found = table + "_PK";
  sqlite3_stmt* statement = nullptr;
  // The inner ORDER BY puts the columns in index order before they are joined, so an index over
  // the same columns in another order does not match.
  sqlite3_prepare_v2(
      engine,
      "SELECT l.name FROM pragma_index_list(?1) l WHERE l.\"unique\" AND l.origin <> 'pk' "
      "AND (SELECT group_concat(name, ',') FROM (SELECT name FROM pragma_index_info(l.name) ORDER BY seqno)) = ?2",
      -1, &statement, nullptr);
  // SQLITE_TRANSIENT makes the engine copy the text, since the temporary byte array is gone after
  // this line.
  sqlite3_bind_text(statement, 1, table.toUtf8(), -1, SQLITE_TRANSIENT);
  sqlite3_bind_text(statement, 2, columns.join(',').toUtf8(), -1, SQLITE_TRANSIENT);
  if (sqlite3_step(statement) == SQLITE_ROW)
    found = QString::fromUtf8(reinterpret_cast<const char*>(sqlite3_column_text(statement, 0)));
  sqlite3_finalize(statement);
  return found;
}

// Pads the number to five digits, so 54 becomes ORA-00054, the same layout that Convert takes
// apart.
static DbError Explained(int number, const QString& text, DbErrorKind kind = DbErrorKind::Other) {
  DbError error(QString("ORA-%1: %2").arg(number, 5, 10, QChar('0')).arg(text));
  error.Ora = number;
  error.Kind = kind;
  return error;
}

static DbError Convert(sqlite3* engine, bool inserting) {
  // Code and message are both read first, because UniqueRule runs a statement on the same
  // connection and so replaces them.
  const int code = sqlite3_extended_errcode(engine);
  const QString text = QString::fromUtf8(sqlite3_errmsg(engine));
  if (text.startsWith("ORA-")) {  // from our functions, triggers and stored code
    // In "ORA-01403: text" the digits start at 4 and the words at 11. The kind is the one that
    // OraError gives this number.
    const int number = text.mid(4, 5).toInt();
    return Explained(number, text.mid(11), OraError(number).Kind);
  }
  const QString failed = text.section("failed: ", 1);
  switch (code) {
    case SQLITE_CONSTRAINT_UNIQUE:
    case SQLITE_CONSTRAINT_PRIMARYKEY:
    case SQLITE_CONSTRAINT_ROWID:
      return OraError(1, -1, "STDOWNER." + UniqueRule(engine, failed));
    case SQLITE_CONSTRAINT_NOTNULL:
      return OraError(inserting ? 1400 : 1407, -1,
                      QString("\"STDOWNER\".\"%1\".\"%2\"").arg(failed.section('.', 0, 0), failed.section('.', 1)));
    case SQLITE_CONSTRAINT_CHECK:
      return OraError(2290, -1, "STDOWNER." + failed);
    case SQLITE_CONSTRAINT_FOREIGNKEY:
      // The engine does not say which foreign key failed, so only the owner can be named.
      return OraError(inserting ? 2291 : 2292, -1, "STDOWNER");
    case SQLITE_FULL:
    // These write failures count as a full disk. The remaining I/O errors reach the second switch
    // and mean a lost connection.
    case SQLITE_IOERR_WRITE:
    case SQLITE_IOERR_FSYNC:
    case SQLITE_IOERR_TRUNCATE:
    case SQLITE_IOERR_SHMSIZE:
      return Explained(1653, "Do databáze nelze zapsat, na disku není místo. Změna nebyla uložena.");
    case SQLITE_READONLY_DBMOVED:
    // The commit hook HasMoved in connection_file.cpp makes the engine refuse the commit with this
    // code.
    case SQLITE_CONSTRAINT_COMMITHOOK:
      return Explained(3135, "Soubor databáze byl přesunut nebo smazán.", DbErrorKind::ConnectionLost);
  }
  // The low byte is the primary code: SQLITE_BUSY_SNAPSHOT is 517, and 517 & 0xff is 5,
  // SQLITE_BUSY.
  switch (code & 0xff) {
    case SQLITE_BUSY:
    case SQLITE_LOCKED:
      return Explained(54, "Databázi právě mění jiný program, zkuste to za chvíli znovu.", DbErrorKind::Locked);
    case SQLITE_FULL:
      return Explained(1653, "Na disku není místo, změna nebyla uložena.");
    case SQLITE_IOERR:
      return Explained(3135, "Soubor databáze nelze číst nebo zapsat (ztráta spojení).", DbErrorKind::ConnectionLost);
    case SQLITE_CORRUPT:
    case SQLITE_NOTADB:
      return Explained(1578, "Databáze je poškozena. Nepracujte s ní dál a obnovte ji ze zálohy.");
    case SQLITE_READONLY:
      return OraError(16000);
    case SQLITE_INTERRUPT:
      return OraError(1013);
    case SQLITE_MISMATCH:
      return OraError(1722);
    case SQLITE_AUTH:
      return text.contains("DBUCET") ? OraError(942) : OraError(1031);
    case SQLITE_NOMEM:
      return Explained(4030, "Došla paměť.");
    case SQLITE_TOOBIG:
      return OraError(1489);
  }
  // From here only the engine's English wording tells the cases apart. A message that fits none of
  // them is passed on under ORA-00900.
  if (text.endsWith(" already exists")) return OraError(955);
  if (text == "parser stack overflow" || text.startsWith("Expression tree is too large"))
    return OraError(3001, -1, "the statement is nested too deeply");
  if (text.startsWith("misuse of window function")) return OraError(30483);
  if (text.startsWith("misuse of aggregate")) return OraError(934);
  if (text.startsWith("wrong number of arguments")) return OraError(909);
  if (text.startsWith("no such index")) return OraError(1418);
  return Explained(900, text);
}

DbError EngineError(sqlite3* engine, const QString& sql, bool inserting) {
  DbError error = Convert(engine, inserting);
  // Fail passes an empty text, which RunText then fills in without passwords.
  error.Sql = sql;
  return error;
}
