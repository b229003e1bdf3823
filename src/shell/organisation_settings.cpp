/*
 * Turns lines "Name = value" from two files into the fields of one OrganisationSettings. The table
 * in Entries ties each name to a setter; Store reads both files on the first call of TheStore and
 * keeps the values and the problems found for the rest of the run. StoreSecret writes to disk
 * first and then into the same object, so later calls of Settings see the new value without
 * another reading.
 */
#include "shell/organisation_settings.h"

#include <QDir>
#include <QFile>
#include <QSaveFile>

#include "platform/desktop/settings_store.h"
#include "shell/session_state.h"

namespace {

using Setter = std::function<void(OrganisationSettings&, const QString&)>;
struct Entry {
  bool Secret;
  Setter Set;
};

// The .inc list is included here with macros that make a table entry where the header's macros
// make a field, so a setting added to the list gets both. A NUMBER whose text cannot be parsed
// becomes 0.
const QHash<QString, Entry>& Entries() {
  static const QHash<QString, Entry> entries = {
#define TEXT(name, value) { #name, { false, [](OrganisationSettings& to, const QString& text) { to.name = text; } } },
#define SECRET(name, value) { #name, { true, [](OrganisationSettings& to, const QString& text) { to.name = text; } } },
#define NUMBER(name, value) \
  { #name, { false, [](OrganisationSettings& to, const QString& text) { to.name = text.toInt(); } } },
#define CODES(name, value) \
  { #name, { false, [](OrganisationSettings& to, const QString& text) { to.name.Stars = text; } } },
#include "shell/organisation_settings.inc"
#undef TEXT
#undef SECRET
#undef NUMBER
#undef CODES
  };
  return entries;
}

struct Store {
  OrganisationSettings Values;
  QStringList Problems;

  Store() {
    Read("organisation.conf", false);
    Read("secrets.conf", true);
  }

  void Read(const QString& name, bool secrets) {
    const QString path = SettingsFolder() + "/" + name;
    QFile file(path);
    if (!file.exists()) return;
    constexpr auto others = QFile::ReadGroup | QFile::WriteGroup | QFile::ReadOther | QFile::WriteOther;
    // A single read or write bit for group or others refuses the whole file: mode 640 leaves one
    // problem and no secrets.
    if (secrets && (file.permissions() & others)) {
      Problems << path + ": soubor smí číst jen jeho vlastník (chmod 600)";
      return;
    }
    if (!file.open(QIODevice::ReadOnly)) {
      Problems << path + ": " + file.errorString();
      return;
    }
    int number = 0;
    for (const QString& line : QString::fromUtf8(file.readAll()).split('\n')) {
      ++number;
      const QString text = line.trimmed();
      if (text.isEmpty() || text.startsWith('#')) continue;
      const int equals = text.indexOf('=');
      const auto entry = Entries().constFind(text.left(equals).trimmed());
      // The test for the end of the table must stand before entry->Secret, which would otherwise
      // read through an invalid iterator. A secret in organisation.conf, or a plain setting in
      // secrets.conf, is reported like an unknown name.
      if (equals < 0 || entry == Entries().constEnd() || entry->Secret != secrets) {
        Problems << QString("%1:%2: neznámé nastavení").arg(path).arg(number);
      } else {
        entry->Set(Values, text.mid(equals + 1).trimmed());
      }
    }
  }
};

Store& TheStore() {
  static Store store;
  return store;
}

}  // namespace

bool CodeList::Contains(const QString& code) const {
  if (code.isEmpty()) return false;
  // The stars around the code force a whole match: "*90010*90020*" contains "*90010*" but not
  // "*9001*".
  return Stars == "*" || Stars.contains("*" + code + "*");
}

QStringList CodeList::Codes() const { return Stars.split('*', Qt::SkipEmptyParts); }

const OrganisationSettings& Settings() { return TheStore().Values; }
OrganisationSettings& SettingsForTests() { return TheStore().Values; }
QStringList SettingsProblems() { return TheStore().Problems; }

void StoreSecret(const QString& name, const QString& value) {
  const auto entry = Entries().constFind(name);
  if (entry == Entries().constEnd() || !entry->Secret) throw Error("Neznámé tajné nastavení " + name);
  const QString path = SettingsFolder() + "/secrets.conf";
  QDir().mkpath(SettingsFolder());
  QStringList lines;
  if (QFile old(path); old.exists()) {
    if (!old.open(QIODevice::ReadOnly)) throw Error(path + ": " + old.errorString());
    lines = QString::fromUtf8(old.readAll()).split('\n', Qt::SkipEmptyParts);
  }
  lines.removeIf([&](const QString& line) { return line.section('=', 0, 0).trimmed() == name; });
  lines << name + " = " + value;
  // QSaveFile replaces the old file only in commit, so a failure before that leaves the stored
  // secrets as they were.
  QSaveFile file(path);
  if (!file.open(QIODevice::WriteOnly) || !file.setPermissions(QFile::ReadOwner | QFile::WriteOwner))
    throw Error(path + ": " + file.errorString());
  file.write((lines.join('\n') + '\n').toUtf8());
  if (!file.commit()) throw Error(path + ": " + file.errorString());
  entry->Set(TheStore().Values, value);
}

QString ValueOfCode(const QString& pairs, const QString& code) {
  if (code.isEmpty()) return {};
  for (const QString& pair : pairs.split(';', Qt::SkipEmptyParts)) {
    const int equals = pair.indexOf('=');
    // The first pair with the code wins, and a pair without a name before "=" is skipped:
    // "A=1;B=2" with code "B" gives "2".
    if (equals > 0 && pair.left(equals).trimmed() == code) return pair.mid(equals + 1).trimmed();
  }
  return {};
}

bool AtInstallation(const QString& setting) { return SameCode(setting, InstallationCode); }
bool AtUniversity() { return AtInstallation(Settings().UniversityInstallation); }
