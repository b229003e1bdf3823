// Which changes and options this installation has switched on, and the settings that it shares with the web
// application.
#pragma once

enum class Feature {
#define SWITCH(name, key) name,
#include "common/feature_switches.inc"
#undef SWITCH
};

inline QStringList FeatureFlags;  // "12514-0=A": number of the change, step, state
void LoadFeatureList();           // once per login, right after connecting

// "" when the installation does not list it. A switch that each faculty has for itself is asked with the faculty's
// code.
QString FeatureState(Feature feature, const QString& faculty = {});
inline bool IsFeatureOn(Feature feature, const QString& faculty = {}) { return FeatureState(feature, faculty) == "A"; }

struct WConfigKey {
  QString Module = {}, Name = {}, Level = {};
  bool LevelLike = false;  // Level is only the beginning
  QString Faculty = {};    // where there are several
  QString Default = {};    // for a setting that is there but empty, and when reading fails
  QString ErrorCaption = {};
  bool ShowError = true;
};
QString GetWConfigValue(const WConfigKey& key);  // "" for a setting that is not there

// Flags of the session; false until InitAfterLogin.
inline bool ExamPartsAreCoded = false;   // at the current faculty, see Feature::CodedExamParts
inline bool StudyStateVExpired = false;  // the code V of the states of studies is no longer offered
inline bool IsDebugWorkstation = false, IsDebugSession = false, IsSecondDebugSession = false,
            IsDocumentDebugSession = false;
