/*
 * Looks up the place of a database alias in databases.conf and names the folder for the user's
 * data. A missing file or section gives an empty string, whereas an unreadable file or an
 * incomplete section throws DbError.
 */
#include "platform/data/database_places.h"

#include <QFile>
#include <QSettings>
#include <QStandardPaths>
#include <QUrl>

#include "platform/desktop/settings_store.h"

QString PlaceOfAlias(const QString& alias) {
  const QString path = SettingsFolder() + "/databases.conf";
  if (!QFile::exists(path)) return {};
  // What cannot be read must not lead to a file on this computer in silence.
  const QSettings settings(path, QSettings::IniFormat);
  const QStringList sections = settings.childGroups();
  // The file is also opened directly, so that the decision does not rest on the status of
  // QSettings alone.
  if (settings.status() != QSettings::NoError || !QFile(path).open(QIODevice::ReadOnly)) {
    throw DbError("Soubor " + path + " nelze přečíst.");
  }
  // Case does not matter; of several matching names the first is taken.
  const auto found =
      std::ranges::find_if(sections, [&](const QString& name) { return name.toUpper() == alias.toUpper(); });
  if (found == sections.end()) return {};
  const auto value = [&](const char* key) { return settings.value(*found + '/' + key).toString(); };
  // A file wins over a server when the section names both.
  if (!value("File").isEmpty()) return value("File");
  if (value("Host").isEmpty() || value("Database").isEmpty()) {
    throw DbError("V souboru " + path + " chybí u databáze " + alias + " Host a Database, nebo File.");
  }
  // Keeps a value from breaking the address: "a&b" becomes "a%26b". Slashes stay as they are, for
  // paths.
  const auto part = [&](const char* key) { return QString::fromLatin1(QUrl::toPercentEncoding(value(key), "/")); };
  return "postgresql:///?dbname=" + part("Database") + "&host=" + part("Host") + "&port=" + part("Port") +
         "&sslrootcert=" + part("RootCertificate");
}

QString DataFolder() {
  const QString folder = qEnvironmentVariable("VANTERO_DATA");
  return folder.isEmpty() ? QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation) + "/vantero" : folder;
}
