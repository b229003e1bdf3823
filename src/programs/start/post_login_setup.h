// Prepares the session for work once the user has chosen a role: feature flags, code-list metadata, parameters of the
// faculties, folders and the caches of programme rules.
#pragma once

void InitSessionOnce();                                  // once per login, later only a new academic year; may throw
void InitAfterLogin(const QString& codeTableColumn);     // what InitSessionOnce runs
void EndSessionSetup();                                  // the next login prepares the session anew
void SetFacultyFeatureSwitches(const QString& faculty);  // also after a change of role

void FreeSessionCaches();  // at the end of a login, which it logs out of the database
