#include "all_or_nothing.h"

#include <doctest/doctest.h>
#include <sqlite3.h>

#include "failing_statement.h"
#include "platform/ui/screen.h"
#include "shell/saved_field_values.h"
#include "user_hand.h"

namespace {

// The house's file as the engine sees it, past the programs' session.
class DatabaseFile {
 public:
  explicit DatabaseFile(const QString& path) {
    sqlite3_open(path.toUtf8().constData(), &file_);
    sqlite3_open(":memory:", &copy_);
    sqlite3_exec(file_, "pragma synchronous = off", nullptr, nullptr, nullptr);
    Copy(file_, copy_);
    tables_ = Lines("select name from sqlite_schema where type = 'table' order by name");
  }
  ~DatabaseFile() {
    sqlite3_close(file_);
    sqlite3_close(copy_);
  }
  void PutBack() { Copy(copy_, file_); }

  QSet<QString> Rows() {
    QSet<QString> rows;
    for (const QString& table : tables_) {
      if (table.contains("sequence", Qt::CaseInsensitive)) continue;  // numbers may be drawn in vain
      for (const QString& line : Lines("select * from \"" + table + '"')) {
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
    REQUIRE(sqlite3_backup_step(backup, -1) == SQLITE_DONE);
    sqlite3_backup_finish(backup);
  }
  QStringList Lines(const QString& sql) {
    QStringList lines;
    const auto add = [](void* to, int count, char** cells, char**) {
      QStringList line;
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

QString Differences(const QSet<QString>& expected, const QSet<QString>& found) {
  QStringList lines;
  for (const QString& row : expected - found) lines << "missing " + row;
  for (const QString& row : found - expected) lines << "extra " + row;
  return lines.join('\n');
}

}  // namespace

int CheckAllOrNothing(TestHouse& house, const SaveUnderTest& save) {
  DatabaseFile file(house.File());
  const auto press = [&] {
    ErrorsShown([&] {
      save.Save();
      ProcessMessages();
    });
  };
  save.Type();
  press();
  REQUIRE_FALSE(save.Row.Editing());
  const QSet<QString> saved = file.Rows();

  int refused = 0;
  for (int number = 1, reached = true; reached; ++number) {
    CAPTURE(number);
    file.PutBack();
    save.Type();
    save.Row.StoreTypedText();
    const QStringList typed = SaveFieldValues(save.Row).Values;
    const QSet<QString> before = file.Rows();
    {
      const FailingStatement failing(house, number);
      press();
      reached = failing.Reached();
    }
    REQUIRE_FALSE(MainSession().InTransaction());
    if (save.Row.Editing()) {
      ++refused;
      CHECK(Differences(before, file.Rows()) == "");
      CHECK(SaveFieldValues(save.Row).Values.join('|') == typed.join('|'));
      press();
    }
    REQUIRE_FALSE(save.Row.Editing());
    CHECK(Differences(saved, file.Rows()) == "");
  }
  return refused;
}
