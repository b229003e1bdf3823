// Prepares the session for work once the user has chosen a role: feature flags, code-list metadata, parameters of the
// faculties, folders and the caches of programme rules.
#pragma once

void InitSessionOnce();                                    // once per login; throws when something could not be read
void InitAfterLogin(const QString& codeTableColumn);       // what InitSessionOnce runs
void EndSessionSetup();                                    // the next login prepares the session anew
void SetFeatures();                                        // the flags below from the installation's switches
void SetFacultyFeatureSwitches(const QString& faculty);    // also after a change of role
void LoadProgrammeRepeatLimits(const QString& programme);  // sets ProgrammeMaxRepeats and ProgrammeRepeatRestricted

// Stored folders as they are used here: placeholders expanded, with a separator at the end.
QString ExpandWorkDir(const QString& stored);       // "%TEMP%\Student\"
QString ExpandDocumentsDir(const QString& stored);  // "%DOCUMENTS%\" is the user's documents folder, whatever follows

// Flags that follow from the installation's switches; false until InitAfterLogin.
inline bool Feature3733 = false, Feature15253 = false, Feature15838 = false, Feature17660 = false, Feature17383 = false,
            Feature18548 = false, Feature21873 = false, Feature23539 = false, Feature25147 = false,
            Feature28216 = false, Feature34311 = false, Feature37764 = false, Feature39890 = false,
            Feature22429 = false, Feature38757 = false;
inline bool StudyStateVExpired = false;  // the code V of the states of studies is no longer offered
inline bool IsDebugWorkstation = false, IsDebugSession = false, IsSecondDebugSession = false,
            IsDocumentDebugSession = false;

// Rules of the programmes, parallel lists of padded texts.
inline QStringList ProgrammeLimitIds, ProgrammeLimits, AccreditationKeys, AccreditationValues;
