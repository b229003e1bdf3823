/*
 * Judges whether a text is a single-purpose query and cuts a script into statements with the names
 * of their outputs.
 */
#include "domain/reports/sql_script.h"

#include <QRegularExpression>

#include "common/text/text_functions.h"

bool IsPlainSelect(const QString& statement) {
  // Blanks, opening brackets and both kinds of comment may precede the first word.
  static const QRegularExpression start(R"(^(?:[\s(]|--[^\n]*+|/\*.*?\*/)*+(?:SELECT|WITH)\b)",
                                        QRegularExpression::DotMatchesEverythingOption);
  const QString text = statement.toUpper();
  // The words are sought in the whole text, so "select 'drop' from dual" is refused as well.
  for (const char* word : { "INSERT", "UPDATE", "DELETE", "GRANT", "REVOKE", "DROP", "CREATE" }) {
    if (ContainsWholeWord(word, text)) return false;
  }
  return start.match(text).hasMatch();
}

static QString OutputNameOf(const QString& comment) {
  // From "-- C:\out\stud.txt" the ending goes first, then the folder with the dashes before it,
  // leaving "stud".
  static const QRegularExpression folder(R"(^.*[:\\/])"), dashes(R"(^[-\s]+)");
  return comment.section('.', 0, 0).remove(folder).remove(dashes).trimmed();
}

std::vector<ScriptStatement> SplitSqlScript(const QString& script) {
  std::vector<ScriptStatement> statements(1);
  for (const QString& line : QString(script).remove('\r').split('\n')) {
    ScriptStatement& statement = statements.back();
    const QString text = line.section(';', 0, 0);
    // Blank lines before a statement are dropped, those within it kept. A semicolon with nothing
    // before it ends no statement.
    if (!statement.Lines.isEmpty() || !text.trimmed().isEmpty()) statement.Lines << text;
    if (!line.contains(';') || statement.Lines.isEmpty()) continue;
    statement.OutputName = OutputNameOf(line.section(';', 1));
    statements.emplace_back();
  }
  if (statements.back().Lines.isEmpty()) statements.pop_back();
  return statements;
}
