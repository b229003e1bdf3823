#include "shell/session_registration.h"

#include "shell/database_session.h"

void RegisterDbSession() {}
void LogoutDbSession() {}
QString GetSessionClientInfo() { return GetClientInfo(ClientText::Session); }
