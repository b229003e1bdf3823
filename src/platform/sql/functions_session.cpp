// What the database knows of the session, and the sequences.
#include <QFileInfo>
#include <QSysInfo>

#include "platform/sql/function_call.h"
#include "platform/sql/ora_errors.h"

namespace {

// An unknown name gives NULL, so that a user's query runs as far as it can.
QString SessionValue(FunctionCall& call, QString name) {
  name = name.toUpper();
  if (name.endsWith("_USER") || name == "CURRENT_SCHEMA") return call.Session().User;
  if (name == "SERVER_HOST" || name == "HOST" || name == "TERMINAL") return QSysInfo::machineHostName();
  if (name == "INSTANCE_NAME" || name == "DB_NAME" || name == "SERVICE_NAME")
    return QFileInfo(QString::fromUtf8(sqlite3_db_filename(call.Engine(), "main"))).completeBaseName();
  if (name == "LANG") return "CS";
  if (name == "LANGUAGE") return "CZECH_CZECH REPUBLIC.AL32UTF8";
  if (name == "NLS_SORT") return "CZECH";
  if (name == "NLS_DATE_FORMAT") return "DD.MM.YYYY";
  return {};
}

QString TextOf(FunctionCall& call, int i) { return QString::fromStdString(std::string(call.Text(i))); }

void SysContext(FunctionCall& call) {
  if (call.Has(1) && TextOf(call, 0).toUpper() == "USERENV")
    call.Answer(SessionValue(call, TextOf(call, 1)).toStdString());
}

void NextValue(FunctionCall& call) {
  const std::string_view name = call.Text(0);
  sqlite3_stmt* statement = nullptr;
  sqlite3_prepare_v2(call.Engine(),
                     "UPDATE SEQUENCES SET LAST_NUMBER = LAST_NUMBER + 1 WHERE NAME = ?1 RETURNING LAST_NUMBER", -1,
                     &statement, nullptr);
  const std::unique_ptr<sqlite3_stmt, int (*)(sqlite3_stmt*)> finalize(statement, sqlite3_finalize);
  if (!statement) ThrowOra(2289);
  sqlite3_bind_text(statement, 1, name.data(), int(name.size()), SQLITE_TRANSIENT);
  const int code = sqlite3_step(statement);
  if (code == SQLITE_DONE) ThrowOra(2289);
  if (code != SQLITE_ROW) throw Error(QString::fromUtf8(sqlite3_errmsg(call.Engine())));
  call.Answer(qint64(sqlite3_column_int64(statement, 0)));
  sqlite3_step(statement);
}

}  // namespace

static const EngineFunction functions[] = {
  { "ora_user", 0, [](FunctionCall& call) { call.Answer(call.Session().User.toStdString()); }, true },
  { "ora_userenv", 1, [](FunctionCall& call) { call.Answer(SessionValue(call, TextOf(call, 0)).toStdString()); },
    true },
  { "ora_sys_context", -1, SysContext, true },
  { "ora_nextval", 1, NextValue, true },
  { "ora_fail", 1, [](FunctionCall& call) { ThrowOra(int(call.Integer(0))); }, true },
};

void RegisterSessionFunctions(sqlite3* engine, const FunctionContext* context) {
  RegisterFunctions(engine, context, functions);
}
