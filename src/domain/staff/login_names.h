// Which logins are kept for administrators, and whose a typed web login is.
#pragma once

struct TControl;
struct TEdit;

bool HasAdmPrefix(const QString& text);
bool IsReservedLogin(const QString& login);  // of an administrator, or kept for one
void ShowWebLoginPerson(const QString& login, TEdit& email, TControl& name, QChar source = {});
