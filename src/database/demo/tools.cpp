/*
 * Turns dates into text cells and writes rows to SQLite. AddRow prepares a statement the first
 * time a table and its list of columns occur, then binds the cells, steps and resets it, and keeps
 * it until the writer is destroyed. Failures are thrown as Error with SQLite's message.
 */
#include "database/demo/tools.h"

#include <sqlite3.h>

// Writes leading zeros, so 7 with two digits becomes "07". Anything but 4 digits means two.
static void Put(std::string& text, int number, int digits) {
  for (int divisor = digits == 4 ? 1000 : 10; divisor; divisor /= 10) text += char('0' + number / divisor % 10);
}

Cell::Cell(const QDate& day, const QTime& time) {
  if (!day.isValid()) return;
  What = Text;
  Words.reserve(19);
  Put(Words, day.year(), 4);
  Put(Words += '-', day.month(), 2);
  Put(Words += '-', day.day(), 2);
  Put(Words += ' ', time.hour(), 2);
  Put(Words += ':', time.minute(), 2);
  Put(Words += ':', time.second(), 2);
}

TableWriter::~TableWriter() {
  for (const auto& [key, statement] : statements_) sqlite3_finalize(statement);
}

qint64 TableWriter::AddRow(const char* table, const Cells& cells) {
  // The key is made of the addresses of the names and their order, not their letters. A name built
  // at run time could leave its address to another one and so pick the wrong statement.
  size_t key = std::hash<const void*>()(table);
  // Names are literals.
  for (const auto& [name, cell] : cells) key = key * 1099511628211 ^ std::hash<const void*>()(name);
  sqlite3_stmt*& statement = statements_[key];
  if (!statement) {
    QByteArray columns, places;
    for (const auto& [name, cell] : cells) {
      columns += (columns.isEmpty() ? "\"" : ", \"") + QByteArray(name) + '"';
      places += places.isEmpty() ? "?" : ", ?";
    }
    const QByteArray sql = "INSERT INTO " + QByteArray(table) + " (" + columns + ") VALUES (" + places + ")";
    if (sqlite3_prepare_v2(database_, sql, -1, &statement, nullptr) != SQLITE_OK)
      throw Error(table + QString(": ") + sqlite3_errmsg(database_));
  }
  int place = 0;
  for (const auto& [name, cell] : cells) {
    ++place;
    if (cell.What == Cell::Number) {
      sqlite3_bind_int64(statement, place, cell.Whole);
    } else if (cell.What == Cell::Text) {
      // SQLite does not copy the text. The cells outlive the step, and the next call binds every
      // place anew before stepping.
      sqlite3_bind_text(statement, place, cell.Words.data(), int(cell.Words.size()), SQLITE_STATIC);
    } else {
      sqlite3_bind_null(statement, place);
    }
  }
  const int code = sqlite3_step(statement);
  // Reset comes before the check so that the statement can be used again after a failure; it keeps
  // the error of the step for the message.
  sqlite3_reset(statement);
  if (code != SQLITE_DONE) throw Error(table + QString(": ") + sqlite3_errmsg(database_));
  return sqlite3_last_insert_rowid(database_);
}

void TableWriter::Run(const QByteArray& script) {
  if (sqlite3_exec(database_, script, nullptr, nullptr, nullptr) != SQLITE_OK)
    throw Error(QString::fromUtf8(sqlite3_errmsg(database_)));
}

std::vector<QStringList> TableWriter::Rows(const QByteArray& query) {
  std::vector<QStringList> rows;
  const auto add = [](void* list, int count, char** cells, char**) {
    QStringList row;
    for (int i = 0; i < count; ++i) row << QString::fromUtf8(cells[i]);
    static_cast<std::vector<QStringList>*>(list)->push_back(row);
    return 0;
  };
  if (sqlite3_exec(database_, query, add, &rows, nullptr) != SQLITE_OK)
    throw Error(QString::fromUtf8(sqlite3_errmsg(database_)));
  return rows;
}
