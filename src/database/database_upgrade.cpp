/*
 * Brings an existing database file to the structure of a newly made one and keeps a copy of the
 * old state. UpgradeDatabase compares the schemas, copies the file and then applies the changes.
 * The new database is attached to the same connection as WANTED, so structure and rows can be
 * taken from it by SQL. Changes are made in one transaction: an exception closes the connection
 * before the commit, and the engine takes them back.
 */
#include "database/database_upgrade.h"

#include <QFile>

#include <sqlite3.h>

#include "database/database_image.h"
#include "database/database_marks.h"
#include "database/mended_texts.h"
#include "database/schema_comparison.h"
#include "platform/house.h"
#include "platform/sql/connection_file.h"
#include "platform/sql/engine_functions.h"

namespace {

// The file, with a new database attached to it as WANTED. What was not committed at its end is taken back.
class Upgrade {
 public:
  explicit Upgrade(const QString& path) : path_(path), engine_(OpenEngine(path, {}), sqlite3_close) {
    RegisterEngineFunctions(engine_.get());  // some indexes are over their answers
    // The engine reads these bytes in place and does not free them. That works because the image
    // lives as long as the process, and read-only mode keeps the engine from writing through the
    // const_cast.
    const QByteArray& image = DatabaseImage();
    auto* bytes = reinterpret_cast<unsigned char*>(const_cast<char*>(image.constData()));
    Run("ATTACH ':memory:' AS WANTED");
    sqlite3_deserialize(engine_.get(), "WANTED", bytes, image.size(), image.size(), SQLITE_DESERIALIZE_READONLY);
  }

  // The file's schema goes first, the wanted one second. A difference that cannot be carried over
  // throws here, before anything is changed.
  SchemaChanges Changes() const {
    const SchemaChanges changes = CompareSchemas({ Texts("main", "table"), Texts("main", "index") },
                                                 { Texts("WANTED", "table"), Texts("WANTED", "index") });
    if (!changes.Refused.isEmpty()) Refuse(changes.Refused.join("; "));
    return changes;
  }

  void CopyTo(const QString& copy) const {
    // NewOnly fails if the file exists, so no older copy is overwritten. The empty file is made
    // private before data goes in; VACUUM INTO accepts an empty target.
    if (!QFile(copy).open(QIODevice::NewOnly)) Refuse("kopii " + copy + " nelze založit");
    KeepPrivate(copy);
    // VACUUM cannot run inside a transaction, so the copy has to be made before Apply begins one.
    Run("VACUUM main INTO '" + QString(copy).replace("'", "''") + "'", "kopie " + copy);
  }

  void Apply(const SchemaChanges& changes) const {
    const auto tables = Texts("WANTED", "table"), indexes = Texts("WANTED", "index");
    const auto views = Texts("WANTED", "view"), triggers = Texts("WANTED", "trigger");
    Run("BEGIN");
    // Old triggers go first, so that they neither fire nor refer to something half changed. Only
    // names that the new database has are dropped; others in the file stay.
    for (const QString& name : triggers.keys()) Run("DROP TRIGGER IF EXISTS main.\"" + name + '"', name);
    for (const QString& name : Texts("main", "view").keys()) {
      // A view also goes when its name now belongs to a table, which could not be created
      // otherwise. Views unknown to the new database stay.
      if (views.contains(name) || tables.contains(name)) Run("DROP VIEW main.\"" + name + '"', name);
    }
    for (const QString& name : changes.NewTables) Run(tables[name], name);
    for (const NewColumn& column : changes.NewColumns) {
      Run("ALTER TABLE main.\"" + column.Table + "\" ADD COLUMN " + column.Definition,
          column.Table + '.' + column.Name);
    }
    // Indexes follow the columns, since they may cover new ones.
    for (const QString& name : changes.NewIndexes) Run(indexes[name], name);
    // Views before triggers, as a trigger may stand on a view.
    for (const auto* renewed : { &views, &triggers }) {
      for (const auto& [name, text] : renewed->asKeyValueRange()) Run(text, name);
    }
    Widen(changes.WiderColumns);
    // Makes a reader for one of the two databases. The constant 'text' serves as the key in
    // Answer's map, so the value can be fetched by it; without a matching row the result is an
    // empty text.
    const auto textIn = [this](const QString& database) {
      return [this, database](const QString& column, const QString& table, const QString& condition) {
        return Answer("SELECT 'text', \"" + column + "\" FROM " + database + ".\"" + table + "\" WHERE " + condition)
            .value("text");
      };
    };
    for (const QString& statement : MendedTexts(textIn("main"), textIn("WANTED"))) Run(statement);
    // Traits are replaced, but sequences that the file has already keep their state, and key
    // counters are added only where none exists, so used numbers do not come again. The row of
    // marks is added if missing, and DEMO_MARK is left alone. The new mark is set just before the
    // commit, so it appears together with the changes or not at all.
    Run(R"(
      INSERT OR REPLACE INTO main.TABLE_TRAITS SELECT * FROM WANTED.TABLE_TRAITS;
      INSERT OR IGNORE INTO main.SEQUENCES SELECT * FROM WANTED.SEQUENCES;
      INSERT INTO main.sqlite_sequence
      SELECT TABLE_NAME, FIRST_KEY - 1 FROM main.TABLE_TRAITS
       WHERE FIRST_KEY > 1 AND TABLE_NAME NOT IN (SELECT name FROM main.sqlite_sequence);
      INSERT INTO main.DATABASE_MARKS (SCHEMA_MARK) SELECT 0 WHERE NOT EXISTS (SELECT 1 FROM main.DATABASE_MARKS);
      UPDATE main.DATABASE_MARKS
         SET (SCHEMA_MARK, ADDED_CODES) = (SELECT SCHEMA_MARK, ADDED_CODES FROM WANTED.DATABASE_MARKS);
      COMMIT)");
  }

 private:
  [[noreturn]] void Refuse(const QString& why) const {
    throw Error("Databázi " + path_ + " nelze převést na novou strukturu a zůstává, jak byla: " + why + '.');
  }

  void Run(const QString& sql, const QString& subject = {}) const {
    if (sqlite3_exec(engine_.get(), sql.toUtf8(), nullptr, nullptr, nullptr) == SQLITE_OK) return;
    Refuse((subject.isEmpty() ? "" : subject + ": ") + QString::fromUtf8(sqlite3_errmsg(engine_.get())));
  }

  // A longer text is stored like a shorter one: only the table's definition tells the length. The engine goes on with
  // what it has read of it, so this comes after all that changes the table.
  void Widen(const std::vector<WiderColumn>& columns) const {
    // The map holds each definition as changed so far: two wider columns of one table build on
    // each other, and the second update does not undo the first.
    QMap<QString, QString> tables = Texts("main", "table");
    // In defensive mode the engine ignores writable_schema and refuses the update of
    // sqlite_master.
    sqlite3_db_config(engine_.get(), SQLITE_DBCONFIG_DEFENSIVE, 0, nullptr);
    Run("PRAGMA writable_schema = ON");
    for (const WiderColumn& column : columns) {
      QString& table = tables[column.Table];
      table = WithWiderColumn(table, column);
      Run("UPDATE main.sqlite_master SET sql = '" + QString(table).replace("'", "''") +
              "' WHERE type = 'table' AND name = '" + column.Table + "'",
          column.Table + '.' + column.Name);
    }
    Run("PRAGMA writable_schema = OFF");
  }

  // Leaves out the engine's own objects, such as sqlite_sequence and automatic indexes, which have
  // no text to run.
  QMap<QString, QString> Texts(const QString& database, const QString& kind) const {
    return Answer("SELECT name, sql FROM " + database + ".sqlite_master WHERE type = '" + kind +
                  "' AND name NOT LIKE 'sqlite%'");
  }

  // By the first column the second one.
  QMap<QString, QString> Answer(const QString& query) const {
    // Without captures the lambda converts to the C callback, so the map comes in through the
    // first parameter. Returning 0 lets the query go on; a repeated first column overwrites the
    // earlier entry.
    const auto keep = [](void* texts, int, char** cells, char**) {
      static_cast<QMap<QString, QString>*>(texts)->insert(cells[0], cells[1]);
      return 0;
    };
    QMap<QString, QString> texts;
    if (sqlite3_exec(engine_.get(), query.toUtf8(), keep, &texts, nullptr) != SQLITE_OK) {
      Refuse(QString::fromUtf8(sqlite3_errmsg(engine_.get())));
    }
    return texts;
  }

  const QString path_;
  const std::unique_ptr<sqlite3, int (*)(sqlite3*)> engine_;
};

}  // namespace

// For "a.db" on 1 March 2025 it gives "a.db.2025-03-01", then "a.db.2025-03-01.2" if that is
// taken, and so on. It only finds a free name and creates nothing.
QString AsidePath(const QString& path) {
  const QString dated = path + Clock().toString(".yyyy-MM-dd");
  QString aside = dated;
  for (int number = 2; QFile::exists(aside); ++number) aside = dated + '.' + QString::number(number);
  return aside;
}

QString UpgradeDatabase(const QString& path) {
  const Upgrade upgrade(path);
  const SchemaChanges changes = upgrade.Changes();
  const QString copy = AsidePath(path);
  // Set before the copying, so that a partial copy is removed too. Only after Apply has committed
  // is the copy kept and its path returned.
  auto forget = qScopeGuard([&] { QFile::remove(copy); });
  upgrade.CopyTo(copy);
  upgrade.Apply(changes);
  forget.dismiss();
  return copy;
}
