#include "database/schema_comparison.h"

#include "platform/sql/lexer.h"

namespace {

struct TableText {
  QStringList Names = {};  // of the columns, in their order
  QHash<QString, QString> Columns = {};
  QSet<QString> Rules = {};  // keys and checks that stand by themselves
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

TableText ReadTable(const QString& statement) {
  static const QStringList rules = { "PRIMARY", "UNIQUE", "CHECK", "FOREIGN", "CONSTRAINT" };
  const TokenList tokens(statement);
  TableText table;
  for (int at = 0, depth = 0, first = 0; at < tokens.Count(); ++at) {
    if (tokens[at].Is(u"(") && ++depth == 1) first = at + 1;
    const bool endsPart = (tokens[at].Is(u")") && --depth == 0) || (tokens[at].Is(u",") && depth == 1);
    if (!endsPart) continue;
    const QString name = tokens[first].Text.toString();
    const QString part = Spelled(tokens, std::exchange(first, at + 1), at);
    if (rules.contains(name)) {
      table.Rules << part;
    } else {
      table.Names << name;
      table.Columns[name] = part;
    }
  }
  return table;
}

// The rows that are there must do without a value of their own.
bool CanBeAdded(const QString& definition) {
  const bool needsValue = definition.contains(" NOT NULL") && !definition.contains(" DEFAULT ");
  return !needsValue && !definition.contains(" PRIMARY KEY") && !definition.contains(" UNIQUE");
}

void CompareTables(const QString& name, const TableText& stored, const TableText& wanted, SchemaChanges& changes) {
  if (stored.Rules != wanted.Rules) changes.Refused << "tabulka " + name + " má jiný klíč nebo jiná pravidla";
  for (const QString& column : wanted.Names) {
    const QString definition = wanted.Columns[column];
    if (stored.Columns.contains(column)) {
      if (stored.Columns[column] != definition) changes.Refused << "sloupec " + name + '.' + column + " se změnil";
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
      changes.Refused << "index " + name + " se změnil";
    }
  }
  return changes;
}
