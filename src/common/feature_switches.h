// Which changes and options this installation has switched on, and the settings that it shares with the web
// application.
#pragma once

inline QStringList FeatureFlags;  // "12514-0=A": number of the change, step, state
void LoadFeatureList();           // once per login, right after connecting

QString FeatureState(const QString& key);  // "12514-0"; "" when the installation does not list it
inline bool IsFeatureOn(const QString& key) { return FeatureState(key) == "A"; }

struct WConfigKey {
  QString Module = {}, Name = {}, Level = {};
  bool LevelLike = false;  // Level is only the beginning
  QString Faculty = {};    // where there are several
  QString Default = {};    // for a setting that is there but empty, and when reading fails
  QString ErrorCaption = {};
  bool ShowError = true;
};
QString GetWConfigValue(const WConfigKey& key);  // "" for a setting that is not there
