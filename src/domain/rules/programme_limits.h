// The limits of repeated enrolments of a programme, and the accreditations, which are read at the login and kept.
#pragma once

void LoadProgrammeRepeatLimits(const QString& programme);  // sets ProgrammeMaxRepeats and ProgrammeRepeatRestricted

// Parallel lists of padded texts.
inline QStringList AccreditationKeys, AccreditationValues;
void LoadProgrammeCaches();   // fills the lists above
void FollowAccreditations();  // reads them again now and then, for a program that stays open
