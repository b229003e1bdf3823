// What the database knows of the session.
#include <QSysInfo>

#include "platform/sql/function_call.h"
#include "platform/sql/ora_errors.h"

namespace {

// An unknown name gives NULL, so that a user's query runs as far as it can.
QString SessionValue(FunctionCall& call, QString name) {
  // Names match in any case because the upper-case form is what every test below compares.
  name = name.toUpper();
  // The suffix covers SESSION_USER and CURRENT_USER alike, and the schema is answered with the
  // same user.
  if (name.endsWith("_USER") || name == "CURRENT_SCHEMA") return call.Session().User;
  if (name == "SERVER_HOST" || name == "HOST" || name == "TERMINAL") return QSysInfo::machineHostName();
  if (name == "INSTANCE_NAME" || name == "DB_NAME" || name == "SERVICE_NAME") return call.Session().Database;
  if (name == "LANG") return "CS";
  if (name == "LANGUAGE") return "CZECH_CZECH REPUBLIC.AL32UTF8";
  if (name == "NLS_SORT") return "CZECH";
  if (name == "NLS_DATE_FORMAT") return "DD.MM.YYYY";
  return {};
}

QString TextOf(FunctionCall& call, int i) { return QString::fromStdString(std::string(call.Text(i))); }

// Another namespace than USERENV, or a missing second argument, ends without an Answer call. The
// count is open in the table (-1), so Has(1) must come before the arguments are read.
void SysContext(FunctionCall& call) {
  if (call.Has(1) && TextOf(call, 0).toUpper() == "USERENV")
    call.Answer(SessionValue(call, TextOf(call, 1)).toStdString());
}

}  // namespace

// The body of ora_fail gives no answer: ThrowOra does not return.
static const EngineFunction functions[] = {
  { "ora_user", 0, [](FunctionCall& call) { call.Answer(call.Session().User.toStdString()); }, true },
  { "ora_userenv", 1, [](FunctionCall& call) { call.Answer(SessionValue(call, TextOf(call, 0)).toStdString()); },
    true },
  { "ora_sys_context", -1, SysContext, true },
  { "ora_fail", 1, [](FunctionCall& call) { ThrowOra(int(call.Integer(0))); }, true },
};

// The span points into a static array, so it stays valid after the call.
std::span<const EngineFunction> SessionFunctions() { return functions; }
