// Small settings of this workstation, kept under keys such as "Software\Vantero\Student\": the user's own values and,
// behind them, those of the machine. A key or value that is missing is an empty text.
#pragma once

QString SettingsFolder();  // of the user: VANTERO_SETTINGS, else the configuration folder / "vantero"

class SettingsStore {
 public:
  explicit SettingsStore(const QString& key);             // in any case, with or without a closing backslash
  QString Read(const QString& name) const;                // the user's; when that is empty, the machine's
  QString ReadOwn(const QString& name) const;             // the user's only
  QStringList Names() const;                              // of the user's values
  void Write(const QString& name, const QString& value);  // the user's; Error when it cannot be kept
  void Remove(const QString& name);

 private:
  QString key_;
};
