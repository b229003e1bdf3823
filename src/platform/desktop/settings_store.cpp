/*
 * Keeps settings in INI files through QSettings, opened anew for each call. Reading tries the
 * user's file and then the first machine file found; writing and removing touch the user's file
 * only. Names go through StoredName, so that another spelling finds the existing entry.
 */
#include "platform/desktop/settings_store.h"

#include <QDir>
#include <QFile>
#include <QSettings>
#include <QStandardPaths>

QString SettingsFolder() {
  const QString folder = qEnvironmentVariable("VANTERO_SETTINGS");
  return folder.isEmpty() ? QStandardPaths::writableLocation(QStandardPaths::GenericConfigLocation) + "/vantero"
                          : folder;
}

static QString UserFile() { return SettingsFolder() + "/workstation.conf"; }

// As a rule /etc/xdg/vantero/workstation.conf.
static QString MachineFile() {
  // The first folder is skipped because it is the user's own.
  for (const QString& folder : QStandardPaths::standardLocations(QStandardPaths::GenericConfigLocation).mid(1)) {
    if (QFile::exists(folder + "/vantero/workstation.conf")) return folder + "/vantero/workstation.conf";
  }
  return {};
}

// Names are compared in any case, as they always were; the file keeps them as they were first written.
static QString StoredName(const QSettings& settings, const QString& name) {
  // childKeys lists the current group only, so beginGroup must come before this.
  for (const QString& known : settings.childKeys()) {
    if (known.compare(name, Qt::CaseInsensitive) == 0) return known;
  }
  return name;
}

// Leaves the group open, so each QSettings object serves for one call.
static QString ValueIn(QSettings& settings, const QString& key, const QString& name) {
  settings.beginGroup(key);
  // A list: text with commas that somebody wrote by hand.
  return settings.value(StoredName(settings, name)).toStringList().join(", ");
}

// QSettings separates groups by slashes: "Software\Vantero\Student\" becomes
// "software/vantero/student".
SettingsStore::SettingsStore(const QString& key) : key_(key.toLower().split('\\', Qt::SkipEmptyParts).join('/')) {}

QString SettingsStore::ReadOwn(const QString& name) const {
  QSettings own(UserFile(), QSettings::IniFormat);
  return ValueIn(own, key_, name);
}

QString SettingsStore::Read(const QString& name) const {
  const QString value = ReadOwn(name);
  // An empty value of the user's counts as missing, so it cannot hide the machine's.
  if (!value.isEmpty()) return value;
  const QString file = MachineFile();
  if (file.isEmpty()) return {};
  QSettings machine(file, QSettings::IniFormat);
  return ValueIn(machine, key_, name);
}

QStringList SettingsStore::Names() const {
  QSettings own(UserFile(), QSettings::IniFormat);
  own.beginGroup(key_);
  return own.childKeys();
}

void SettingsStore::Write(const QString& name, const QString& value) {
  QDir().mkpath(SettingsFolder());
  QFile file(UserFile());
  // Creates the file readable by its owner alone before QSettings first writes to it. NewOnly
  // leaves a file alone that appeared in the meantime.
  if (!file.exists() && file.open(QIODevice::WriteOnly | QIODevice::NewOnly, QFile::ReadOwner | QFile::WriteOwner))
    file.close();
  QSettings own(UserFile(), QSettings::IniFormat);
  own.beginGroup(key_);
  own.setValue(StoredName(own, name), value);
  // Writes at once, so that status() below can tell whether it worked.
  own.sync();
  if (own.status() != QSettings::NoError) throw Error("Nastavení nelze uložit do souboru " + UserFile() + ".");
}

void SettingsStore::Remove(const QString& name) {
  QSettings own(UserFile(), QSettings::IniFormat);
  own.beginGroup(key_);
  own.remove(StoredName(own, name));
}
