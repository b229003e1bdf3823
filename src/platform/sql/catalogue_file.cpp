// The catalogue of a database file: the engine keeps the text of every table and view as it was written.
#include <sqlite3.h>

#include "platform/sql/catalogue.h"
#include "platform/sql/ora_errors.h"

namespace {

// The rows of a query of the engine, each as its texts; none when the query asks for a table that is not there.
using Row = CatalogueTexts::Row;
std::vector<Row> Rows(sqlite3* database, const char* sql) {
  std::vector<Row> rows;
  sqlite3_stmt* statement = nullptr;
  if (sqlite3_prepare_v2(database, sql, -1, &statement, nullptr) != SQLITE_OK) return rows;
  const auto close = qScopeGuard([&] { sqlite3_finalize(statement); });
  int code = sqlite3_step(statement);
  for (; code == SQLITE_ROW; code = sqlite3_step(statement)) {
    Row& row = rows.emplace_back();
    for (int i = 0; i < sqlite3_column_count(statement); ++i) {
      const char* text = reinterpret_cast<const char*>(sqlite3_column_text(statement, i));
      row.emplace_back(text, text ? sqlite3_column_bytes(statement, i) : 0);
    }
  }
  if ((code & 0xff) == SQLITE_BUSY || (code & 0xff) == SQLITE_LOCKED) ThrowOra(54);
  if (code != SQLITE_DONE) ThrowOra(3113);  // an unreadable schema: nothing of this database can be used
  return rows;
}

}  // namespace

std::shared_ptr<const Catalogue> Catalogue::Of(sqlite3* database) {
  static constexpr const char* tables =
      "SELECT type, name, sql FROM main.sqlite_master WHERE type IN ('table', 'view')"
      " AND name NOT LIKE 'sqlite\\_%' ESCAPE '\\' "
      "UNION ALL SELECT type, name, sql FROM temp.sqlite_master WHERE type IN ('table', 'view')";
  const std::vector<Row> made = Rows(database, tables);
  const std::vector<Row> traits =
      Rows(database, "SELECT TABLE_NAME, GENERATED_KEY, FIRST_KEY, ALWAYS_NEW, OF_SESSION FROM TABLE_TRAITS");
  const std::vector<Row> sequences = Rows(database, "SELECT NAME FROM SEQUENCES");
  return Of(CatalogueTexts{ made, traits, sequences });
}
