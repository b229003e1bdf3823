/*
 * Decides which logins the current user must leave alone, and fills a form's e-mail and name from
 * a typed web login.
 */
#include "domain/staff/login_names.h"

#include "common/sql/sql_dialect.h"
#include "common/sql/sql_execution.h"
#include "domain/codelists/code_list_metadata.h"
#include "platform/ui/forms.h"
#include "shell/login_account.h"
#include "shell/session_state.h"

bool HasAdmPrefix(const QString& text) { return text.startsWith("ADM", Qt::CaseInsensitive); }

bool IsReservedLogin(const QString& login) {
  // An administrator's account is reserved for everybody, while a login such as "adm1" is reserved
  // only from users who are not administrators themselves.
  return IsAdminAccount(login) || (!IsAdminAccount(CurrentLogin) && HasAdmPrefix(login));
}

void ShowWebLoginPerson(const QString& login, TEdit& email, TControl& name, QChar source) {
  email.SetText({});
  name.SetText({});
  Query query;
  query.Sql = {
    "select OMAIL, OJMENO, OPRIJMENI, UFAKULTA from OSOBAWEB left join UCITNUM on UOIDENT = OIDENT"
    " where OLOGIN = :LOGIN"
  };
  query.Params["LOGIN"].Value = login;
  if (!source.isNull()) {
    query.Sql << " and OZDROJ = :SOURCE";
    query.Params["SOURCE"].Value = QString(source);
  }
  // Both controls were emptied above, so an unknown login leaves no details of the previous person
  // behind.
  if (!ExecQuery(query, { .ShowError = false }) || query.Empty()) return;
  email.SetText(query["OMAIL"].Text());
  const QString faculty = query["UFAKULTA"].IsNull() ? QString() : GetCodeName("FAK", query["UFAKULTA"].Text());
  const bool known = !faculty.isEmpty() && !faculty.contains("??");
  name.SetText(query["OJMENO"].Text().trimmed() + " " + query["OPRIJMENI"].Text() + (known ? ", " + faculty : ""));
}
