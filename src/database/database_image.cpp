#include "database/database_image.h"

#include <QFile>
#include <QSaveFile>

#include <sqlite3.h>

#include "database/embedded_texts.h"

static void Run(sqlite3* database, const char* sql) {
  char* message = nullptr;
  if (sqlite3_exec(database, sql, nullptr, nullptr, &message) == SQLITE_OK) return;
  const QString text = QString::fromUtf8(message);
  sqlite3_free(message);
  throw Error("Databázi nelze založit: " + text);
}

// Schema files in their order, then views and sequences, then the seed.
static std::vector<EmbeddedText> ScriptsInOrder() {
  std::vector<EmbeddedText> scripts;
  for (const EmbeddedText& text : EmbeddedTexts()) {
    if (QByteArrayView(text.Name).endsWith(".sql")) scripts.push_back(text);
  }
  const auto place = [](const EmbeddedText& text) {
    const std::string_view name = text.Name;
    const int group = name.starts_with("seed/") ? 3 : name == "schema/sequences.sql" ? 2
                                                  : name == "schema/views.sql"       ? 1
                                                                                     : 0;
    return std::pair(group, name);
  };
  std::sort(scripts.begin(), scripts.end(), [&](const EmbeddedText& a, const EmbeddedText& b) { return place(a) < place(b); });
  return scripts;
}

static QByteArray MakeImage() {
  sqlite3* database = nullptr;
  const int opened = sqlite3_open(":memory:", &database);
  const auto close = qScopeGuard([&] { sqlite3_close(database); });
  if (opened != SQLITE_OK) throw Error("Databázi nelze založit.");
  Run(database, "BEGIN");
  for (const EmbeddedText& script : ScriptsInOrder()) Run(database, script.Text);
  Run(database, "COMMIT");
  sqlite3_int64 size = 0;
  unsigned char* bytes = sqlite3_serialize(database, "main", &size, 0);
  if (!bytes) throw Error("Databázi nelze založit: došla paměť.");
  const QByteArray image(reinterpret_cast<const char*>(bytes), size);
  sqlite3_free(bytes);
  return image;
}

const QByteArray& DatabaseImage() {
  static const QByteArray image = MakeImage();
  return image;
}

void MakeDatabase(const QString& path) {
  if (QFile::exists(path)) throw Error("Soubor " + path + " už existuje.");
  QSaveFile file(path);
  if (!file.open(QIODevice::WriteOnly) || file.write(DatabaseImage()) != DatabaseImage().size() || !file.commit())
    throw Error("Databázi nelze zapsat do souboru " + path + ": " + file.errorString());
}
