/*
 * Takes a zoom command and leaves the form unchanged.
 */
#include "database/consistency.h"

#include <QRegularExpression>

#include "database/embedded_texts.h"
#include "platform/sql/connection.h"

static QString RulesText() {
  // Relies on consistency.sql being among the embedded texts.
  const auto text = std::ranges::find(EmbeddedTexts(), std::string_view("consistency.sql"),
                                      [](const EmbeddedText& one) { return std::string_view(one.Name); });
  return QString::fromUtf8(text->Text);
}

const std::vector<ConsistencyRule>& ConsistencyRules() {
  // The query runs to the first semicolon, which must end its line, so a query cannot hold one
  // inside, not even in a literal. Names take only small letters and hyphens; "still broken, ..."
  // has spaces and a comma and is therefore no rule.
  static const std::vector<ConsistencyRule> rules = [] {
    // "-- name: Sentence." on one line or more, and the query below it.
    static const QRegularExpression rule(R"(^-- ([a-z-]+): ((?:.+\n)(?:-- .+\n)*)([^;]+);$)",
                                         QRegularExpression::MultilineOption),
        lineEnd("\n(-- )?");
    std::vector<ConsistencyRule> all;
    for (const QRegularExpressionMatch& found : rule.globalMatch(RulesText())) {
      // Joins the sentence's lines: "one\n-- two\n" becomes "one two".
      all.push_back({ .Name = found.captured(1),
                      .Sentence = found.captured(2).replace(lineEnd, " ").trimmed(),
                      .Query = found.captured(3) });
    }
    return all;
  }();
  return rules;
}

const QMap<QString, QString>& StillBroken() {
  static const QMap<QString, QString> broken = [] {
    static const QRegularExpression line("^-- still broken, ([^:\n]+): (.+)$", QRegularExpression::MultilineOption);
    QMap<QString, QString> all;
    // If a name stands there twice, the later line counts.
    for (const QRegularExpressionMatch& found : line.globalMatch(RulesText()))
      all[found.captured(1)] = found.captured(2);
    return all;
  }();
  return broken;
}

QStringList Contradictions(Connection& database, const ConsistencyRule& rule) {
  ParamList none;
  const std::shared_ptr<RowSet> found = database.Run(rule.Query, none).Rows;
  QStringList rows;
  for (int row = 0; row < found->Count(); ++row) {
    QStringList cells;
    for (int column = 0; column < int(found->Columns.size()); ++column) {
      const QString cell = found->Text(row, column);
      if (!cell.isEmpty()) cells << found->Columns[size_t(column)].Name + ' ' + cell;
    }
    // A row whose cells are all empty still adds an empty line, so the number of lines equals the
    // number of rows.
    rows << cells.join(", ");
  }
  return rows;
}

QStringList Contradictions(Connection& database) {
  QStringList all;
  for (const ConsistencyRule& rule : ConsistencyRules()) {
    if (StillBroken().contains(rule.Name)) continue;
    for (const QString& row : Contradictions(database, rule)) all << rule.Name + ": " + row;
  }
  return all;
}
