// Accounts of the database, logins of the central service, and the register of values that no second person may get.
#pragma once

struct AccountChange {
  QString DbLogin = {}, PersonLogin = {};
  QString Action = {};  // as the database calls it
  QString Password = {};
};
bool RunUserAdminProc(const AccountChange& change);  // false: the user was told why

std::optional<QString> GetCasLogin(int personNumber);    // of the central service; a fault is shown
QString GetPasswordStatus(const QString& personNumber);  // there: "VALID_INTERNAL", "EXPIRED" …; "???" = not known
QString GetPasswordStatusText(const QString& personNumber);  // the same in Czech

enum class UsedValue { Login, BirthCode };
bool IsValueUnused(const QString& value, UsedValue kind, bool showMessage = true);
// False also for a real birth number, which is not recorded.
bool RecordUsedValue(const QString& value, UsedValue kind);
