#include "shell/session_registration.h"

#include "common/program_kind.h"
#include "platform/data/session.h"
#include "shell/database_session.h"
#include "shell/session_state.h"

static bool registered = false;

QString GetSessionClientInfo() { return GetClientInfo(ClientText::Session); }

void RegisterDbSession() {
  const bool byNumber = UsesPersonRegistry && !CurrentUserPersonalNo.isEmpty();
  ParamList params{ { "IDENTITY", byNumber ? CurrentUserPersonalNo : CurrentLogin },
                    { "PROGRAM", GetProgramExeKey() + GetSessionClientInfo() },
                    { "VERSION", ExeVersion } };
  try {
    MainSession().Run("BEGIN ASERP_SESSION_LOGIN_UZIV(:IDENTITY, :PROGRAM, :VERSION); END;", params);
    registered = true;
  } catch (const DbError&) {
    registered = false;
  }
}

void LogoutDbSession() {
  if (!std::exchange(registered, false) || !MainSession().Connected()) return;
  try {
    MainSession().Run("BEGIN ASP_SESSION_LOGOUT_DB; END;");
  } catch (const DbError&) {  // the database closes it with the connection
  }
}
