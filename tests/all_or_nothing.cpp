/*
 * Tests that a save is stored whole or not at all. CheckAllOrNothing saves once undisturbed to
 * learn the expected rows, then repeats the save from the same start while its first, second,
 * third statement and so on fails. After each round the database and the typed values are
 * compared. StoredRows puts the contents back and reads them over a connection of its own, with
 * one class for an SQLite file and one for a database server.
 */
#include "all_or_nothing.h"

#include <doctest/doctest.h>
#include <sqlite3.h>

#include "failing_statement.h"
#include "platform/sql/server/server_link.h"
#include "platform/ui/screen.h"
#include "shell/saved_field_values.h"
#include "user_hand.h"

namespace {

// The house's database as its engine sees it, past the programs' session.
struct StoredRows {
  virtual ~StoredRows() = default;
  virtual void PutBack() = 0;        // as it was when this was made
  virtual QSet<QString> Rows() = 0;  // equal for equal contents
};

class DatabaseFile : public StoredRows {
 public:
  explicit DatabaseFile(const QString& path) {
    sqlite3_open(path.toUtf8().constData(), &file_);
    sqlite3_open(":memory:", &copy_);
    sqlite3_exec(file_, "pragma synchronous = off", nullptr, nullptr, nullptr);
    // This copy in memory is what PutBack returns to, so the object must be made before the first
    // save of the test.
    Copy(file_, copy_);
    // The list of tables is read once; a table created later is not compared.
    tables_ = Lines("select name from sqlite_schema where type = 'table' order by name");
  }
  ~DatabaseFile() override {
    sqlite3_close(file_);
    sqlite3_close(copy_);
  }
  void PutBack() override { Copy(copy_, file_); }

  QSet<QString> Rows() override {
    QSet<QString> rows;
    for (const QString& table : tables_) {
      if (table.contains("sequence", Qt::CaseInsensitive)) continue;  // numbers may be drawn in vain
      for (const QString& line : Lines("select * from \"" + table + '"')) {
        // Equal rows would fall together in a set, so repeated ones get a mark: three equal rows
        // become "T: x", "T: x+" and "T: x++", and a lost duplicate shows up.
        QString row = table + ": " + line;
        while (rows.contains(row)) row += '+';
        rows << row;
      }
    }
    return rows;
  }

 private:
  static void Copy(sqlite3* from, sqlite3* to) {
    sqlite3_backup* backup = sqlite3_backup_init(to, "main", from, "main");
    REQUIRE(backup);
    // With -1 all pages are copied in one step, so anything but SQLITE_DONE means that the copy is
    // not complete.
    REQUIRE(sqlite3_backup_step(backup, -1) == SQLITE_DONE);
    sqlite3_backup_finish(backup);
  }
  QStringList Lines(const QString& sql) {
    QStringList lines;
    const auto add = [](void* to, int count, char** cells, char**) {
      QStringList line;
      // A NULL cell arrives as a null pointer and becomes an empty text, so NULL and '' look the
      // same in the comparison.
      for (int i = 0; i < count; ++i) line << QString::fromUtf8(cells[i]);
      *static_cast<QStringList*>(to) << line.join('|');
      return 0;
    };
    REQUIRE(sqlite3_exec(file_, sql.toUtf8().constData(), add, &lines, nullptr) == SQLITE_OK);
    return lines;
  }

  sqlite3 *file_ = nullptr, *copy_ = nullptr;
  QStringList tables_;
};

// It looks only at the tables that were written since the seed; see test_database.cpp.
class DatabaseOnServer : public StoredRows {
 public:
  explicit DatabaseOnServer(const QString& address) : server_(address) {
    // PostgreSQL checks foreign keys by triggers, too, so the tables can be refilled in any order.
    server_.Script("SET session_replication_role = replica");  // without triggers
    server_.Script("CREATE TEMP TABLE numbers AS SELECT name, pg_sequence_last_value(name) AS last FROM seed.numbers");
    // Tables written before this moment no longer equal the seed, so each gets a temporary copy.
    // For the others the seed itself serves as the copy.
    kept_ = Written();
    for (const QString& table : kept_)
      server_.Script(QString(R"(CREATE TEMP TABLE "kept %1" AS TABLE "%1")").arg(table));
  }

  void PutBack() override {
    for (const QString& table : Written()) {
      const QString source = kept_.contains(table) ? "\"kept " + table + '"' : Seed(table);
      server_.Run("SELECT seed.fill($1, $2)", { table.toUtf8(), source.toUtf8() });
    }
    // Sequences that have moved are set back, so that the next save draws the same numbers and its
    // rows can equal the expected ones.
    server_.Script("SELECT setval(name, last) FROM numbers WHERE pg_sequence_last_value(name) <> last");
  }

  QSet<QString> Rows() override {
    // Only the differences from the seed are fetched: 'new' for rows it lacks, 'gone' for rows it
    // has beyond the table. EXCEPT ALL counts duplicates, and the key ~ROW is taken out first so
    // that its value does not matter.
    const QString differences = R"(
      WITH now AS (SELECT to_jsonb(t) - '~ROW' FROM "%1" t), seed AS (SELECT to_jsonb(t) - '~ROW' FROM %2 t)
      SELECT 'new', * FROM (TABLE now EXCEPT ALL TABLE seed) t UNION ALL
      SELECT 'gone', * FROM (TABLE seed EXCEPT ALL TABLE now) t)";
    QSet<QString> rows;
    for (const QString& table : Written()) {
      const ServerAnswer answer = server_.Run(differences.arg(table, Seed(table)).toUtf8());
      for (int i = 0; i < answer.Count(); ++i) {
        QString row = table + ": " + answer.Text(i, 0) + ' ' + answer.Text(i, 1);
        while (rows.contains(row)) row += '+';
        rows << row;
      }
    }
    return rows;
  }

 private:
  QStringList Written() {
    // The names come joined by blanks, so a table name must not contain one. Names with ~ are left
    // out. With nothing written the aggregate is NULL and the list ends up empty.
    return server_.Run("SELECT string_agg(DISTINCT name, ' ') FROM seed.written WHERE name !~ '~'")
        .Text(0, 0)
        .split(' ', Qt::SkipEmptyParts);
  }
  QString Seed(const QString& table) { return server_.Run("SELECT seed.source($1)", { table.toUtf8() }).Text(0, 0); }

  ServerLink server_;
  QStringList kept_;
};

QString Differences(const QSet<QString>& expected, const QSet<QString>& found) {
  QStringList lines;
  // A changed row appears twice, as missing with its old contents and as extra with the new ones.
  for (const QString& row : expected - found) lines << "missing " + row;
  for (const QString& row : found - expected) lines << "extra " + row;
  return lines.join('\n');
}

}  // namespace

int CheckAllOrNothing(TestHouse& house, const SaveUnderTest& save) {
  std::unique_ptr<StoredRows> stored;
  if (IsServerAddress(house.File())) {
    stored = std::make_unique<DatabaseOnServer>(house.File());
  } else {
    stored = std::make_unique<DatabaseFile>(house.File());
  }
  StoredRows& file = *stored;
  const auto press = [&] {
    ErrorsShown([&] {
      save.Save();
      ProcessMessages();
    });
  };
  // Taken before anything is typed, to tell later whether typing alone already writes to the
  // database.
  const QSet<QString> atFirst = file.Rows();
  save.Type();
  press();
  REQUIRE_FALSE(save.Row.Editing());
  const QSet<QString> saved = file.Rows();

  int refused = 0;
  // The loop ends after the round whose number was not reached, which is a save without a failure.
  // If a save has three statements and each failure refuses it, rounds 1 to 3 count, round 4 ends
  // the loop and the result is 3.
  for (int number = 1, reached = true; reached; ++number) {
    CAPTURE(number);
    file.PutBack();
    save.Type();
    // Moves the last typed text from the control into its field; otherwise the values remembered
    // here could differ from those after the save, which stores it as well.
    save.Row.StoreTypedText();
    const QStringList typed = SaveFieldValues(save.Row).Values;
    // Read after typing, so that rows written by the typing itself are not blamed on the refused
    // save.
    const QSet<QString> before = file.Rows();
    {
      // Lives only in this block, so the second press below runs without the failure.
      const FailingStatement failing(house, number);
      press();
      reached = failing.Reached();
    }
    REQUIRE_FALSE(MainSession().InTransaction());
    // Still editing means that the save was refused: the database must be as before and the typed
    // values must still be there. A failure that the save gets over is not counted, but has to end
    // with the same rows as an undisturbed save.
    if (save.Row.Editing()) {
      ++refused;
      CHECK(Differences(before, file.Rows()) == "");
      CHECK(SaveFieldValues(save.Row).Values.join('|') == typed.join('|'));
      // If typing has written rows of its own, putting back would remove them as well, so it is
      // done only when there are none.
      if (before == atFirst) file.PutBack();  // returns the numbers that the refused save has drawn
      press();
    }
    REQUIRE_FALSE(save.Row.Editing());
    // Holds for every round: after a refusal the repeated save must give exactly the rows of the
    // first one, with nothing left over from the failed attempt.
    CHECK(Differences(saved, file.Rows()) == "");
  }
  return refused;
}
