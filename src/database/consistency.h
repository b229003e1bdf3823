// The rules of consistency.sql, which always hold. The workshop names the rows of a database that break one, and the
// tests run them after the programs' work.
#pragma once

class Connection;

struct ConsistencyRule {
  QString Name = {};      // "state-without-day"
  QString Sentence = {};  // what is wrong with the rows
  QString Query = {};
  QString Broken = {};  // how the programs still break the rule; empty = they do not
};

const std::vector<ConsistencyRule>& ConsistencyRules();

// The rows that break the rule: "SIDENT 23, SSTAV S", columns without a value left out.
QStringList Contradictions(Connection& database, const ConsistencyRule& rule);

// "state-without-day: SIDENT 23, SSTAV S" for each such row. Rules that the programs still break are left out.
QStringList Contradictions(Connection& database);
