/*
 * Stores lines in LOGCHYBY one insert at a time and stops at the first that fails; the lines
 * before it have been executed by then.
 */
#include "common/sql/log_lines.h"

#include "common/sql/row_helpers.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "shell/message_window.h"
#include "shell/session_state.h"

bool WriteLogLines(const QStringList& lines, const QString& type, int ident) {
  // Read once, so that the lines of one call share the same time.
  const QDateTime now = GetServerDateTime();
  for (const QString& line : lines) {
    Query insert;
    insert.SetSql("insert into LOGCHYBY (IDENT, KDO, DT, TEXT, TYPLOG) values (:IDENT, :KDO, :DT, :TEXT, :TYPLOG)");
    // An ident of 0 or less is stored as null.
    insert.Params["IDENT"].Value = ident > 0 ? QVariant(ident) : QVariant();
    insert.Params["KDO"].Value = CurrentLogin;
    insert.Params["DT"].Value = now;
    insert.Params["TEXT"].Value = line.left(100);
    insert.Params["TYPLOG"].Value = type;
    if (ExecQuery(insert, { .Execute = true, .ShowError = false })) continue;
    ShowMsg("Nelze zapisovat do souboru \"LOGCHYBY\"");
    return false;
  }
  return true;
}
