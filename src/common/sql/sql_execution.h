// The one path on which the programs' statements run: it reports failures to the user and leaves the failing
// statement as a runnable script in the working folder.
#pragma once
#include "platform/data/query.h"

struct ExecOptions {
  bool Execute = false;  // a statement that gives no rows
  bool ShowError = true;
  QString Caption = {};  // heads the message; "Chyba" when empty
};

bool ExecQuery(Query& query, const ExecOptions& options = {});  // never throws; false = it failed
bool OpenQuery(Query& query);
// Runs the query anew like ExecQuery, but throws the text of a failure in place of showing it.
void RunQuery(Query& query, const QString& caption = {});

// The script of a failing or traced statement. Secrets (IDENTIFIED BY …, password parameters) are blanked out.
QString ErrorFileName();
QStringList StatementScript(const QStringList& sql, const ParamList& params);
bool SaveErrorFile(const QStringList& sql, const ParamList& params);
QString ParamToSqlPlusVariable(const Param& param);
QString ParamValueToPlsql(const Param& param, int row = 0);
// Writes the statement into the debug folder, where the settings name one.
void SaveDebugSql(const Query& query, const QString& name, const QString& extension);
bool IsDebugAccount();  // CurrentLogin is one of the settings' DebugAccounts

inline bool IsConnectionLost = false;
bool IsConnectionLostError(const QString& text);  // also remembers it
QString FormatOraErrorText(const QString& text);  // short form for display
