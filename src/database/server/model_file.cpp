/*
 * Reads an SQLite file for its transfer to a server: it lists the tables to take over, reports
 * cells that do not fit their columns, and writes rows in the text format of PostgreSQL's COPY.
 * Misfits and Rows share the select made by AllRows, which has the stored columns first and the
 * rowid last. All reading goes through EachRow, inside the one transaction that the constructor
 * opens. Rows does not check the values, so Misfits has to be asked first.
 */
#include "database/server/model_file.h"

#include <sqlite3.h>

#include "platform/sql/connection_errors.h"
#include "platform/sql/connection_file.h"
#include "platform/sql/date_formats.h"
#include "platform/sql/emitter.h"
#include "platform/sql/number_text.h"

ModelFile::ModelFile(const QString& path) : file_(OpenEngine(path, { .ReadOnly = true })) {
  // The destructor does not run when a constructor throws, so until dismiss this guard closes the
  // file.
  auto close = qScopeGuard([this] { sqlite3_close(file_); });
  // The transaction holds one state of the file for the reads that follow, so the rows that were
  // checked are the rows that are written.
  Ask("BEGIN");
  catalogue_ = Catalogue::Of(file_);
  close.dismiss();
}

ModelFile::~ModelFile() { sqlite3_close(file_); }

// Accounts become the server's roles, and sequences its own.
std::vector<const CatalogueTable*> ModelFile::Tables() const {
  std::vector<const CatalogueTable*> tables = catalogue_->Tables();
  std::erase_if(tables, [](const CatalogueTable* table) {
    return table->IsView || table->Name == "DBUCET" || table->Name == "SEQUENCES";
  });
  return tables;
}

// The row is valid only during the call of take. The guard finalizes the statement even if take
// throws.
void ModelFile::EachRow(const QString& sql, const std::function<void(sqlite3_stmt* row)>& take) const {
  sqlite3_stmt* statement = nullptr;
  if (sqlite3_prepare_v2(file_, sql.toUtf8(), -1, &statement, nullptr) != SQLITE_OK) throw EngineError(file_, sql);
  const auto close = qScopeGuard([&] { sqlite3_finalize(statement); });
  int code = SQLITE_OK;
  while ((code = sqlite3_step(statement)) == SQLITE_ROW) take(statement);
  // An error also ends the loop; without this test a half-read table would pass for a complete
  // one.
  if (code != SQLITE_DONE) throw EngineError(file_, sql);
}

// The bytes are not copied: they belong to SQLite and last until the next step, so a caller that
// keeps them must copy. NULL gives an empty array, and an integer comes as its decimal text.
static QByteArray Cell(sqlite3_stmt* row, int column) {
  if (sqlite3_column_type(row, column) == SQLITE_FLOAT) return NumberText(sqlite3_column_double(row, column));
  const auto* bytes = static_cast<const char*>(sqlite3_column_blob(row, column));
  return QByteArray::fromRawData(bytes, sqlite3_column_bytes(row, column));
}

std::vector<QStringList> ModelFile::Ask(const QString& sql) const {
  std::vector<QStringList> rows;
  EachRow(sql, [&](sqlite3_stmt* row) {
    QStringList& cells = rows.emplace_back();
    for (int i = 0; i < sqlite3_column_count(row); ++i) cells << QString::fromUtf8(Cell(row, i));
  });
  return rows;
}

std::vector<const CatalogueColumn*> StoredColumns(const CatalogueTable& table) {
  std::vector<const CatalogueColumn*> columns;
  for (const CatalogueColumn& column : table.Columns()) {
    if (!column.Computed) columns.push_back(&column);
  }
  return columns;
}

static QString AllRows(const CatalogueTable& table) {
  QStringList names;
  for (const CatalogueColumn* column : StoredColumns(table)) names << QuotedName(column->Name);
  return "SELECT " + names.join(", ") + ", rowid FROM " + QuotedName(table.Name) + " ORDER BY rowid";
}

// What is wrong with a cell; empty when it fits. An empty text counts as NULL.
static QString Misfit(sqlite3_stmt* row, int place, const CatalogueColumn& column) {
  // The type must be read before Cell, which may make SQLite convert the value and leaves its type
  // undefined afterwards.
  const int kind = sqlite3_column_type(row, place);
  const QByteArray cell = Cell(row, place);
  if (cell.isEmpty()) return column.NotNull ? "chybí hodnota" : "";
  if (column.Type == DataType::Blob) return {};
  if (column.Type == DataType::Date) return ReadStoredDate(cell.toStdString()) ? "" : "není datum";
  if (column.Type == DataType::Number) {
    if (kind != SQLITE_INTEGER && kind != SQLITE_FLOAT) return "není číslo";
    if (column.Precision == 0) return {};
    // Precision 5 and scale 2 leave three digits before the point: 999.99 fits, 1000 does not.
    if (std::fabs(cell.toDouble()) >= std::pow(10.0, column.Precision - column.Scale)) return "číslo je příliš velké";
    const qsizetype point = cell.indexOf('.');
    return point >= 0 && cell.size() - point - 1 > column.Scale ? "číslo má příliš mnoho desetinných míst" : "";
  }
  if (cell.contains('\0') || !QByteArrayView(cell).isValidUtf8()) return "text obsahuje nepovolený znak";
  // Counts characters, not bytes, by skipping the continuation bytes of UTF-8: "č" has two bytes
  // and counts once.
  const auto characters = std::count_if(cell.begin(), cell.end(), [](char c) { return (uchar(c) & 0xC0) != 0x80; });
  return column.Size && characters > column.Size ? QString("text je delší než %1").arg(column.Size) : "";
}

QStringList ModelFile::Misfits(const CatalogueTable& table) const {
  struct Found {
    QString First;
    int Count = 0;
  };
  const std::vector<const CatalogueColumn*> columns = StoredColumns(table);
  std::map<int, Found> found;
  EachRow(AllRows(table), [&](sqlite3_stmt* row) {
    for (int i = 0; i < int(columns.size()); ++i) {
      // NULL passes unreported, so a missing value is noted only for empty texts.
      if (sqlite3_column_type(row, i) == SQLITE_NULL) continue;
      const QString fault = Misfit(row, i, *columns[size_t(i)]);
      // The order of the tests matters: found[i] creates an entry, so it may be reached only after
      // a fault. Later faults of the column are counted, but the first one is kept.
      if (fault.isEmpty() || found[i].Count++ > 0) continue;
      found[i].First = fault + ", ROWID = " + QString::number(sqlite3_column_int64(row, int(columns.size())));
    }
  });
  QStringList lines;
  for (const auto& [place, one] : found) {
    lines << table.Name + '.' + columns[size_t(place)]->Name + ": " + one.First +
                 (one.Count > 1 ? QString(" (celkem řádků: %1)").arg(one.Count) : "");
  }
  return lines;
}

static void AddEscaped(QByteArray& line, const QByteArray& cell) {
  for (const char c : cell) {
    // A backslash, line break, return or tab would be read as part of the format, so it goes out
    // as a backslash and a letter or second backslash.
    const char escaped = c == '\\' ? c : c == '\n' ? 'n' : c == '\r' ? 'r' : c == '\t' ? 't' : '\0';
    escaped ? line.append('\\').append(escaped) : line.append(c);
  }
}

void ModelFile::Rows(const CatalogueTable& table, const std::function<void(const QByteArray& line)>& put) const {
  const std::vector<const CatalogueColumn*> columns = StoredColumns(table);
  // Where the key is not the row number, the rowid follows as one more field, and the receiving
  // table needs a column for it.
  const size_t count = columns.size() + (table.KeyIsRowNumber() ? 0 : 1);
  QByteArray line;
  EachRow(AllRows(table), [&](sqlite3_stmt* row) {
    line.resize(0);
    for (size_t i = 0; i < count; ++i) {
      const QByteArray cell = Cell(row, int(i));
      if (cell.isEmpty()) {
        // Empty texts become NULL just like real NULLs, as Misfit assumes.
        line += "\\N";
      } else if (i < columns.size() && columns[i]->Type == DataType::Blob) {
        // This writes two backslashes, which COPY reads as one, leaving the hex form of a bytea:
        // the bytes 0A FF go out as \\x0aff.
        line += "\\\\x" + cell.toHex();
      } else {
        AddEscaped(line, cell);
      }
      line += i + 1 < count ? '\t' : '\n';
    }
    put(line);
  });
}
