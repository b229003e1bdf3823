#include "database/consistency.h"

#include <QRegularExpression>

#include "database/embedded_texts.h"
#include "platform/sql/connection.h"

// "-- name: Sentence." and the query below it; "-- still broken, name: how" anywhere.
static std::vector<ConsistencyRule> ReadRules(const QString& text) {
  static const QRegularExpression rule(R"(^-- ([a-z-]+): ((?:.+\n)(?:-- .+\n)*)([^;]+);$)",
                                       QRegularExpression::MultilineOption),
      broken("^-- still broken, ([a-z-]+): (.+)$", QRegularExpression::MultilineOption), lineEnd("\n(-- )?");
  std::vector<ConsistencyRule> rules;
  for (const QRegularExpressionMatch& found : rule.globalMatch(text)) {
    rules.push_back({ .Name = found.captured(1),
                      .Sentence = found.captured(2).replace(lineEnd, " ").trimmed(),
                      .Query = found.captured(3) });
  }
  for (const QRegularExpressionMatch& found : broken.globalMatch(text)) {
    const auto one = std::ranges::find(rules, found.captured(1), &ConsistencyRule::Name);
    if (one == rules.end()) throw Error("consistency.sql has no rule " + found.captured(1));
    one->Broken = found.captured(2);
  }
  return rules;
}

const std::vector<ConsistencyRule>& ConsistencyRules() {
  static const std::vector<ConsistencyRule> rules = [] {
    const auto text = std::ranges::find(EmbeddedTexts(), std::string_view("consistency.sql"),
                                        [](const EmbeddedText& one) { return std::string_view(one.Name); });
    return ReadRules(QString::fromUtf8(text->Text));
  }();
  return rules;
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
    rows << cells.join(", ");
  }
  return rows;
}

QStringList Contradictions(Connection& database) {
  QStringList all;
  for (const ConsistencyRule& rule : ConsistencyRules()) {
    if (!rule.Broken.isEmpty()) continue;
    for (const QString& row : Contradictions(database, rule)) all << rule.Name + ": " + row;
  }
  return all;
}
