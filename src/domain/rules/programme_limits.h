// The limits of repeated enrolments and the accreditations of programmes, read once at the login.
#pragma once

void LoadProgrammeRepeatLimits(const QString& programme);  // sets ProgrammeMaxRepeats and ProgrammeRepeatRestricted

// Rules of the programmes, parallel lists of padded texts.
inline QStringList ProgrammeLimitIds, ProgrammeLimits, AccreditationKeys, AccreditationValues;
void LoadProgrammeCaches();  // fills the lists above
