// What the window for hand-written queries accepts, and the statements of a script file.
#pragma once

bool IsPlainSelect(const QString& statement);  // it is a query, and holds no word of a statement that writes

struct ScriptStatement {
  QStringList Lines = {};   // without the closing semicolon
  QString OutputName = {};  // what the comment behind it names, without folder and ending
};
std::vector<ScriptStatement> SplitSqlScript(const QString& script);  // a line that holds ";" ends a statement
