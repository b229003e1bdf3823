// Looks for applications whose admission is not properly finished, before their files are asked to be closed. The
// conditions are Oracle's SQL on NUCHA; a stopped procedure never fails a check. Both functions throw.
#pragma once

QStringList ApplicationsWithBlockingErrors(const QString& condition);
void ShowAdmissionErrors(const QString& condition);  // all of them, counted by referent; nothing when there is none
