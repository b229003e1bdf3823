/*
 * Runs statements through RunOrThrow, which restores a lost connection, executes or opens the
 * query, and on failure saves a script and throws an error headed by the caption. RunQuery lets
 * that error through, while ExecQuery turns it into a message and false. StatementScript builds
 * the SQL*Plus script for both the error file and the debug folder, with parameters declared as
 * variables and assigned before the statement.
 */
#include "common/sql/sql_execution.h"

#include <QFile>
#include <QSaveFile>

#include "common/feature_switches.h"
#include "common/program_kind.h"
#include "common/sql/open_transaction.h"
#include "common/sql/sql_dialect.h"
#include "platform/files/code_page.h"
#include "platform/sql/ora_errors.h"
#include "platform/ui/hourglass.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

QString ErrorFileName() { return WorkDir + "Err_" + AgendaLetter() + ".TXT"; }

bool IsDebugAccount() { return Settings().DebugAccounts.Contains(CurrentLogin); }

// Goes by the name alone: a parameter that carries a password must have one of these words in its
// name to be masked in scripts.
static bool IsSecret(const QString& name) {
  return name.contains("HESLO", Qt::CaseInsensitive) || name.contains("PASSWORD", Qt::CaseInsensitive) ||
         name == "SECRET";
}

// The type of the value held decides first. The declared type counts only when the value tells
// nothing more exact, as with a text or an unset value.
QString ParamToSqlPlusVariable(const Param& param) {
  switch (param.Value.typeId()) {
    case QMetaType::Bool:
      return "VARCHAR2(1)";
    case QMetaType::Int:
    case QMetaType::UInt:
    case QMetaType::LongLong:
    case QMetaType::ULongLong:
    case QMetaType::Double:
      return "NUMBER";
    case QMetaType::QDate:
    case QMetaType::QDateTime:
      return "DATE";
    case QMetaType::QByteArray:
      return "BLOB(1000)";
  }
  switch (param.Type) {
    case DataType::Number:
      return "NUMBER";
    case DataType::Date:
      return "DATE";
    case DataType::Memo:
      return "CLOB(1000)";
    case DataType::Blob:
      return "BLOB(1000)";
    default:
      return "VARCHAR2(1000)";
  }
}

QString ParamValueToPlsql(const Param& param, int row) {
  // A parameter with a list gives its value for this row; a row beyond the end of the list gives
  // an unset value, written as ''.
  const QVariant value = param.Values.isEmpty() ? param.Value : param.Values.value(row);
  if (IsSecret(param.Name)) return "'***'";
  switch (value.typeId()) {
    case QMetaType::Bool:
      return value.toBool() ? "'A'" : "'N'";
    case QMetaType::Int:
    case QMetaType::UInt:
    case QMetaType::LongLong:
    case QMetaType::ULongLong:
    case QMetaType::Double:
      return value.toString();
    case QMetaType::QDate:
    case QMetaType::QDateTime:
      // The script goes to SQL*Plus without PrepareSql, so the double quotes of the notation are
      // changed here.
      return FormatSqlDateTime(value.toDateTime()).replace('"', '\'');
    case QMetaType::QByteArray:
      // Only the size is written, as a note for the reader, not the bytes.
      return QString("'%1 B'").arg(value.toByteArray().size());
    default:
      return "'" + value.toString() + "'";
  }
}

// Passwords are blanked in the joined text, before it is split into lines again. For one parameter
// ID with the values 5 and 6, the script declares ID once, then assigns 5 and repeats the
// statement, then assigns 6 and repeats it.
QStringList StatementScript(const QStringList& sql, const ParamList& params) {
  QStringList statement = WithoutPasswords(sql.join('\n')).split('\n');
  if (!statement.join('\n').trimmed().endsWith(';')) statement << ";";
  if (params.empty()) return statement;

  QStringList script;
  for (const Param& param : params) script << QString("VARIABLE %1 %2").arg(param.Name, ParamToSqlPlusVariable(param));
  // The first parameter's list sets the number of runs; plain values have no list and give one.
  const int rows = std::max<int>(1, params[0].Values.size());
  for (int row = 0; row < rows; ++row) {
    script << "BEGIN";
    for (const Param& param : params) script << QString("  :%1 := %2;").arg(param.Name, ParamValueToPlsql(param, row));
    // SQL*Plus runs a PL/SQL block only at a line with a slash.
    script << "END;"
           << "/";
    script += statement;
  }
  return script;
}

// QSaveFile replaces the target only at commit, so a failed write leaves the previous script
// whole.
static bool SaveScript(const QString& path, const QStringList& lines) {
  QSaveFile file(path);
  if (!file.open(QIODevice::WriteOnly)) return false;
  file.setPermissions(QFile::ReadOwner | QFile::WriteOwner);  // it holds what the user was working on
  file.write(ToCodePage(lines.join("\r\n") + "\r\n", 1250));
  return file.commit();
}

bool SaveErrorFile(const QStringList& sql, const ParamList& params) {
  return SaveScript(ErrorFileName(), StatementScript(sql, params));
}

void SaveDebugSql(const Query& query, const QString& name, const QString& extension) {
  if (Settings().DebugFolder.isEmpty()) return;
  // The heading lines are SQL comments, so the file can still be run as a script.
  const QStringList head = { "-- sever: " + query.Database().Server, "-- login: " + CurrentDbUser,
                             "-- uzivatel: " + CurrentLogin,         "-- role: " + QString::number(CurrentRoleId),
                             "-- fakulta: " + CurrentFaculty,        "" };
  // The folder setting must end with a separator, since the name is appended directly. The
  // extension may come with or without its dot.
  const QString path = Settings().DebugFolder + name + (extension.contains('.') ? "" : ".") + extension;
  if (!SaveScript(path, head + StatementScript(query.Sql, query.Params)) && IsDebugSession) {
    ShowMsg("LADĚNÍ: Ladící sql se nepodařilo uložit: " + path);
  }
}

// The session refuses to connect again once the program runs; the refusal is then the statement's error. In the middle
// of a transaction the rest of it would be final by itself, so there every statement fails until it has ended.
static void RestoreConnection(Session& session) {
  while (!session.Connected() && !InDbTransaction()) {
    session.Connect();
    if (session.Connected()) return;
    // Refusing ends the process at once, without destructors or any further saving.
    if (!AskYesNo("Nepodařilo se obnovit ztracené spojení s databází. Má se program dále snažit spojení obnovit", true))
      std::_Exit(77);
  }
}

static void RunOrThrow(Query& query, bool execute, const QString& caption) {
  const Hourglass busy;
  try {
    // Inside the try, so that a failed reconnection is reported with the statement and its script
    // too.
    RestoreConnection(query.Database());
    execute ? query.Execute() : query.Open();
  } catch (const Error& error) {
    const QString place = SaveErrorFile(query.Sql, query.Params) ? "\r\n(viz soubor " + ErrorFileName() + "): " : ": ";
    const auto* cause = dynamic_cast<const DbError*>(&error);
    // Copying the DbError keeps its database details for callers that test them; only the text in
    // the base part is then replaced by the headed one. Other errors become a DbError with just
    // the text.
    DbError headed = cause ? *cause : DbError(error.Text);
    static_cast<Error&>(headed) = Error((caption.isEmpty() ? "Chyba" : caption) + place + error.Text);
    throw headed;
  }
}

void RunQuery(Query& query, const QString& caption) { RunOrThrow(query, true, caption); }

// The error file is written even with ShowError off; the caller then learns of the failure only
// from the result.
bool ExecQuery(Query& query, const ExecOptions& options) {
  try {
    RunOrThrow(query, options.Execute, options.Caption);
    return true;
  } catch (const Error& error) {
    if (options.ShowError) ShowMsg(error.Text);
    return false;
  }
}

bool OpenQuery(Query& query) { return ExecQuery(query); }

bool IsConnectionLostError(const QString& text) {
  for (const char* sign : { "ora-03114", "ora-03135", "ora-12541", "oci_invalid_handle", "connection is not connected",
                            "(ztrata spojeni)" }) {
    // The assignment is intended: it sets the flag and returns true. A text without a sign leaves
    // an earlier true in place.
    if (text.contains(sign, Qt::CaseInsensitive)) return IsConnectionLost = true;
  }
  return false;
}

// Expects the raw Oracle text, since the number is cut off by length. ORA-00904: "SROC": invalid
// identifier gives "SROC": invalid identifier [SROC]; a text without quotes ends in empty
// brackets.
QString FormatOraErrorText(const QString& text) {
  if (text.isEmpty()) return text;
  constexpr int kNumberLength = 11;  // "ORA-00904: "
  return text.section('\n', 0, 0).mid(kNumberLength) + " [" + text.section('"', 1, 1) + "]";
}
