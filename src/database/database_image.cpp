/*
 * Builds a database in memory from the embedded scripts and gives its bytes as a file image.
 * BuildDatabase sets the order: engine functions, schema, marks, seed, triggers. MakeDatabase
 * writes the image kept for the whole process, while MakeInstallation has one built without the
 * seed's people.
 */
#include "database/database_image.h"

#include <QFile>
#include <QSaveFile>

#include <sqlite3.h>

#include "database/database_marks.h"
#include "database/embedded_texts.h"
#include "database/mended_texts.h"
#include "database/triggers.h"
#include "platform/sql/connection_file.h"
#include "platform/sql/engine_functions.h"

static void Run(sqlite3* database, const char* sql) {
  char* message = nullptr;
  if (sqlite3_exec(database, sql, nullptr, nullptr, &message) == SQLITE_OK) return;
  // The engine owns the message: it is copied, then freed, before the throw leaves the function.
  const QString text = QString::fromUtf8(message);
  sqlite3_free(message);
  throw Error("Databázi nelze založit: " + text);
}

// The scripts of "schema/" or "seed/" by number, then those without one, views last.
static std::vector<EmbeddedText> Scripts(std::string_view folder) {
  std::vector<EmbeddedText> scripts;
  for (const EmbeddedText& text : EmbeddedTexts()) {
    if (std::string_view(text.Name).starts_with(folder)) scripts.push_back(text);
  }
  std::sort(scripts.begin(), scripts.end(),
            [](const EmbeddedText& a, const EmbeddedText& b) { return std::string_view(a.Name) < b.Name; });
  return scripts;
}

// A single numeric key becomes the engine's own row number: half the size, and every look-up by it one search less.
// A key that the database gives never comes back after its row was deleted.
static QByteArray EngineSchema(QByteArray script) {
  // Matches this exact spelling only; a key column written with other spacing or a precision stays
  // as it is.
  return script.replace(" NUMBER NOT NULL PRIMARY KEY", " INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT");
}

// Expects an empty database. The journal is off during the build, so a failure cannot be rolled
// back: after an exception the database has to be thrown away.
void BuildDatabase(sqlite3* database, const std::function<void()>& fill) {
  RegisterEngineFunctions(database);  // some indexes are over their answers
  Run(database, "PRAGMA application_id = " + QByteArray::number(DatabaseMark));
  // Nobody sees it before it is whole.
  Run(database, "PRAGMA journal_mode = OFF; PRAGMA synchronous = OFF; PRAGMA cache_size = -400000; BEGIN");
  for (const EmbeddedText& script : Scripts("schema/")) Run(database, EngineSchema(script.Text));
  // The engine keeps the last key given, not the next: FIRST_KEY 1000 stores 999, and the first
  // new row gets 1000. The table sqlite_sequence exists only once a table with AUTOINCREMENT does,
  // hence after the schema.
  Run(database, "INSERT INTO sqlite_sequence SELECT TABLE_NAME, FIRST_KEY - 1 FROM TABLE_TRAITS WHERE FIRST_KEY > 1");
  Run(database, "INSERT INTO DATABASE_MARKS (SCHEMA_MARK, ADDED_CODES) VALUES (" + QByteArray::number(SchemaMark()) +
                    ", " + QByteArray::number(CountOfAddedCodes()) + ')');
  for (const EmbeddedText& script : Scripts("seed/")) {
    if (fill && std::string_view(script.Name) == "seed/07_people.sql") {
      // The script's full name is compared, so renaming it would bring the people back into
      // installations.
      fill();
    } else {
      Run(database, script.Text);
    }
  }
  // Triggers come last, so that the seed's rows do not set them off.
  Run(database, TriggerScript(database));
  Run(database, "COMMIT");
}

static QByteArray MakeImage(const std::function<void()>& fill = {}) {
  sqlite3* database = nullptr;
  const int opened = sqlite3_open(":memory:", &database);
  // Stands before the check because a failed opening can also leave a handle that must be closed.
  const auto close = qScopeGuard([&] { sqlite3_close(database); });
  if (opened != SQLITE_OK) throw Error("Databázi nelze založit.");
  BuildDatabase(database, fill);
  sqlite3_int64 size = 0;
  unsigned char* bytes = sqlite3_serialize(database, "main", &size, 0);
  if (!bytes) throw Error("Databázi nelze založit: došla paměť.");
  // Copies the bytes, since the engine's own buffer is freed next.
  const QByteArray image(reinterpret_cast<const char*>(bytes), size);
  sqlite3_free(bytes);
  return image;
}

const QByteArray& DatabaseImage() {
  static const QByteArray image = MakeImage();
  return image;
}

static void WriteImage(const QString& path, const QByteArray& image) {
  // The check is needed because QSaveFile would replace an existing file. It writes beside the
  // target and renames at commit, so a failure leaves no partial file.
  if (QFile::exists(path)) throw Error("Soubor " + path + " už existuje.");
  QSaveFile file(path);
  if (!file.open(QIODevice::WriteOnly) || file.write(image) != image.size() || !file.commit())
    throw Error("Databázi nelze zapsat do souboru " + path + ": " + file.errorString());
  KeepPrivate(path);
}

void MakeDatabase(const QString& path) { WriteImage(path, DatabaseImage()); }

void MakeInstallation(const QString& path) {
  // The function does nothing but is not empty as a std::function, so BuildDatabase calls it in
  // place of the people's script.
  WriteImage(path, MakeImage([] {}));
}
