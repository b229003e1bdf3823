// The version of the running program and the lowest one that the installation still allows.
#pragma once

class Query;
struct TForm;
struct TTimer;

QString GetExeVersion();  // "25.02.0.1"
void SetFormCaptionWithVersion(TForm& form, const QString& text);

// Returns false, after a message, when this version may not run any more. installation: an open query over PARINST, at
// the login; null = it is read anew, and a program that may not run ends. timer: calls this again and gets the time of
// the next check.
bool CheckMinimumVersion(Query* installation, TTimer* timer);
