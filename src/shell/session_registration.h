// Registers the signed-in session with the database, which tells the web application and the journals who works. Also
// holds what belongs to the chosen role's line.
#pragma once
#include "platform/drawing/color.h"

void RegisterDbSession();  // silent when it fails; then there is no logout either
void LogoutDbSession();
QString GetSessionClientInfo();

struct SqlVaultLists {
  QString NeKlic = "F", Oblibene = "F";
};
inline Color RoleColor = clTeal;  // of the main window
inline int RoleRowId = 0;         // IDXX of the role's line
inline SqlVaultLists SqlVaultInfo;
inline QStringList RoleSettingList1, RoleSettingList2;  // "name:value"
inline QString EmailPresetState = "F";

QString GetPersSessionId(const QString& applicationPrefix);  // "-1" when there is none
