// The limits of repeated enrolments of a programme, and the accreditations, which are read once at the login.
#pragma once

void LoadProgrammeRepeatLimits(const QString& programme);  // sets ProgrammeMaxRepeats and ProgrammeRepeatRestricted

// Parallel lists of padded texts.
inline QStringList AccreditationKeys, AccreditationValues;
void LoadProgrammeCaches();  // fills the lists above
