// The rules of consistency.sql, which always hold. The workshop names the rows of a database that break one, and the
// tests run them after the programs' work.
#pragma once

class Connection;

struct ConsistencyRule {
  QString Name = {};      // "state-without-day"
  QString Sentence = {};  // what is wrong with the rows
  QString Query = {};
};

const std::vector<ConsistencyRule>& ConsistencyRules();

// What the programs still break, and how: names of rules, and of faults that ./dev office finds besides.
const QMap<QString, QString>& StillBroken();

// The rows that break the rule: "SIDENT 23, SSTAV S", columns without a value left out.
QStringList Contradictions(Connection& database, const ConsistencyRule& rule);

// "state-without-day: SIDENT 23, SSTAV S" for each such row. Rules that the programs still break are left out.
QStringList Contradictions(Connection& database);
