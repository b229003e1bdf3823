// Passwords of the database accounts (table DBUCET): how a hash is made and checked. The session signs in with it,
// ALTER USER and the making of a database write it.
#pragma once

inline int PasswordCost = 15;  // of new hashes: time and memory double with each step. Tests lower it

QString NewSalt();                                                   // random, one for each password
QString PasswordHash(const QString& password, const QString& salt);  // what DBUCET.HASH keeps; slow on purpose
bool PasswordFits(const QString& password, const QString& salt, const QString& hash);  // false for an empty hash
