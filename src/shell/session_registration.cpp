/*
 * Reports the login and logout of the running session to the database and looks up the id of an
 * active personal session. The flag `registered` links the first two: a logout is sent only after
 * a login that succeeded.
 */
#include "shell/session_registration.h"

#include "common/program_kind.h"
#include "common/sql/sql_execution.h"
#include "platform/data/session.h"
#include "shell/client_info.h"
#include "shell/session_state.h"

static bool registered = false;

QString GetSessionClientInfo() { return GetClientInfo(ClientText::Session); }

void RegisterDbSession() {
  // The personal number identifies the user only where the person registry is used and the number
  // is known; otherwise the login does.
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
  // The flag is cleared before anything is sent, so a second call does nothing.
  if (!std::exchange(registered, false) || !MainSession().Connected()) return;
  try {
    MainSession().Run("BEGIN ASP_SESSION_LOGOUT_DB; END;");
  } catch (const DbError&) {  // the database closes it with the connection
  }
}

QString GetPersSessionId(const QString& applicationPrefix) {
  Query query;
  query.Sql = { "select PERS_SESSION_ID from ALT_PERS_SESSION where STAV = '1ACT' and DATABASE_LOGIN = :LOGIN",
                " and DBKLIENT_APLIKACE like :APPLICATION || '%' order by ZACATEK desc" };
  query.Params["LOGIN"].Value = CurrentDbUser;
  query.Params["APPLICATION"].Value = applicationPrefix;
  // The newest session comes first and only that row is read; a failed query also gives "-1",
  // without a message.
  return ExecQuery(query, { .ShowError = false }) && !query.Empty() ? query["PERS_SESSION_ID"].Text() : "-1";
}
