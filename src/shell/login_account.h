// The database account that belongs to a login.
#pragma once

QString LoginToDbUser(const QString& login);  // "novak/prf.skola.test" → the database account
bool IsAdminAccount(const QString& login);    // signs in with the password as typed and works as any user
