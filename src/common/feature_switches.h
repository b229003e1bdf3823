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

// Flags that follow from the installation's switches; false until InitAfterLogin.
inline bool Feature3733 = false, Feature15253 = false, Feature15838 = false, Feature17660 = false, Feature17383 = false,
            Feature18548 = false, Feature21873 = false, Feature23539 = false, Feature25147 = false,
            Feature28216 = false, Feature34311 = false, Feature37764 = false, Feature39890 = false,
            Feature22429 = false, Feature38757 = false;
inline bool StudyStateVExpired = false;  // the code V of the states of studies is no longer offered
inline bool IsDebugWorkstation = false, IsDebugSession = false, IsSecondDebugSession = false,
            IsDocumentDebugSession = false;
