/*
 * Compares two sets of CREATE statements and sorts the differences into what an upgrade can do and
 * what it must refuse. ReadTable cuts a table's statement into columns and rules, spelled alike,
 * so that they can be compared as plain texts. CompareTables then takes each wanted column as
 * unchanged, wider, new or refused. A refusal does not end the comparison, so the caller must look
 * at Refused before it acts on the other lists.
 */
#include "database/schema_comparison.h"

#include <QRegularExpression>

#include "platform/sql/lexer.h"

namespace {

struct TableText {
  QStringList Names = {};  // of the columns, in their order
  QHash<QString, QString> Columns = {};
  QHash<QString, Token> Lengths = {};  // of the text columns: where each stands in the statement
  QSet<QString> Rules = {};            // keys and checks that stand by themselves
};

// The tokens with one blank between them: comments, layout and the case of names make no difference.
QString Spelled(const TokenList& tokens, int first, int end) {
  QStringList words;
  for (int i = first; i < end; ++i) {
    words << (tokens[i].What == Token::Name ? tokens[i].Text.toString() : tokens.Between(i, i + 1));
  }
  return words.join(' ');
}

QString Spelled(const QString& statement) {
  const TokenList tokens(statement);
  return Spelled(tokens, 0, tokens.Count() - 1);
}

// Splits what stands between the outer parentheses at its commas. A part that begins with one of
// the rule words is a rule, any other part is a column.
TableText ReadTable(const QString& statement) {
  static const QStringList rules = { "PRIMARY", "UNIQUE", "CHECK", "FOREIGN", "CONSTRAINT" };
  const TokenList tokens(statement);
  TableText table;
  for (int at = 0, depth = 0, first = 0; at < tokens.Count(); ++at) {
    if (tokens[at].Is(u"(") && ++depth == 1) first = at + 1;
    // Only a comma at depth 1 ends a part: in "A NUMBER ( 10 , 2 ) , B DATE" the first comma is at
    // depth 2 and stays within A.
    const bool endsPart = (tokens[at].Is(u")") && --depth == 0) || (tokens[at].Is(u",") && depth == 1);
    if (!endsPart) continue;
    // Takes the start of the part that ends here and sets the next start behind the comma.
    const int begin = std::exchange(first, at + 1);
    const QString name = tokens[begin].Text.toString();
    const QString part = Spelled(tokens, begin, at);
    if (rules.contains(name)) {
      table.Rules << part;
    } else {
      table.Names << name;
      table.Columns[name] = part;
      // In NAME VARCHAR2 ( 20 ) the length is the third token after the name.
      if (tokens[begin + 1].Is(u"VARCHAR2")) table.Lengths[name] = tokens[begin + 3];
    }
  }
  return table;
}

// The rows that are there must do without a value of their own.
bool CanBeAdded(const QString& definition) {
  // The searches rely on the single blanks that Spelled puts between tokens.
  const bool needsValue = definition.contains(" NOT NULL") && !definition.contains(" DEFAULT ");
  // SQLite cannot add a key or unique column to a table that exists.
  return !needsValue && !definition.contains(" PRIMARY KEY") && !definition.contains(" UNIQUE");
}

// The new length of a text column that differs in nothing else; 0 = it is not just longer.
int WiderLength(const QString& stored, const QString& wanted) {
  // The groups are the part before the length, the length, and the rest, which must agree. "A
  // VARCHAR2 ( 20 )" against "A VARCHAR2 ( 40 )" gives 40; the other way round gives 0, since
  // stored texts might not fit.
  static const QRegularExpression textColumn(R"(^(\S+ VARCHAR2 \( )(\d+)( .*)$)");
  const QRegularExpressionMatch was = textColumn.match(stored), is = textColumn.match(wanted);
  const bool same =
      was.hasMatch() && is.hasMatch() && was.captured(1) == is.captured(1) && was.captured(3) == is.captured(3);
  const int length = is.captured(2).toInt();
  return same && length > was.captured(2).toInt() ? length : 0;
}

void CompareTables(const QString& name, const TableText& stored, const TableText& wanted, SchemaChanges& changes) {
  // Rules are compared as a set, so their order does not matter, but one more or one less is
  // refused.
  if (stored.Rules != wanted.Rules) changes.Refused << "tabulka " + name + " má jiný klíč nebo jiná pravidla";
  for (const QString& column : wanted.Names) {
    const QString definition = wanted.Columns[column];
    if (stored.Columns.contains(column)) {
      if (stored.Columns[column] == definition) continue;
      // 0 counts as false here, so a column that changed in any other way falls through to the
      // refusal.
      if (const int length = WiderLength(stored.Columns[column], definition)) {
        changes.WiderColumns.push_back({ name, column, length });
      } else {
        changes.Refused << "sloupec " + name + '.' + column + " se změnil";
      }
    } else if (CanBeAdded(definition)) {
      changes.NewColumns.push_back({ name, column, definition });
    } else {
      changes.Refused << "povinný sloupec " + name + '.' + column + " nelze přidat";
    }
  }
}

}  // namespace

SchemaChanges CompareSchemas(const SchemaTexts& stored, const SchemaTexts& wanted) {
  SchemaChanges changes;
  for (const auto& [name, text] : wanted.Tables.asKeyValueRange()) {
    if (stored.Tables.contains(name)) {
      CompareTables(name, ReadTable(stored.Tables[name]), ReadTable(text), changes);
    } else {
      changes.NewTables << name;
    }
  }
  for (const auto& [name, text] : wanted.Indexes.asKeyValueRange()) {
    if (!stored.Indexes.contains(name)) {
      changes.NewIndexes << name;
    } else if (Spelled(stored.Indexes[name]) != Spelled(text)) {
      // An index is not rebuilt: any difference in its spelled text is refused.
      changes.Refused << "index " + name + " se změnil";
    }
  }
  return changes;
}

QString WithWiderColumn(const QString& statement, const WiderColumn& column) {
  // The column must be a VARCHAR2 column of this statement, as ReadTable records no length for
  // others. Of the token only its positions are used, and they hold for the copy too.
  const Token length = ReadTable(statement).Lengths[column.Name];
  return QString(statement).replace(length.Offset, length.Finish - length.Offset, QString::number(column.Length));
}
