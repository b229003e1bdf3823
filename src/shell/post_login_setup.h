// Prepares the session for work once the user has chosen a role: feature flags, code-list metadata, parameters of the
// faculties, folders and the caches of programme rules.
#pragma once

void InitSessionOnce();
void InitAfterLogin(const QString& codeTableColumn);
void SetFacultyFeatureSwitches(const QString& faculty);    // also after a change of role
void LoadProgrammeRepeatLimits(const QString& programme);  // sets ProgrammeMaxRepeats and ProgrammeRepeatRestricted

// Flags that follow from the installation's switches; false until InitAfterLogin.
inline bool Feature3733 = false, Feature15253 = false, Feature15838 = false, Feature17660 = false, Feature17383 = false, Feature18548 = false,
            Feature21873 = false, Feature23539 = false, Feature25147 = false, Feature28216 = false, Feature34311 = false, Feature37764 = false,
            Feature39890 = false, Feature22429 = false, Feature38757 = false;
inline bool StudyStateVExpired = false;  // the code V of the states of studies is no longer offered
inline bool IsDebugWorkstation = false, IsDebugSession = false, IsSecondDebugSession = false, IsDocumentDebugSession = false;

// Rules of the programmes, parallel lists of padded texts.
inline QStringList ProgrammeLimitIds, ProgrammeLimits, AccreditationKeys, AccreditationValues;
