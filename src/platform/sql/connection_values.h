// Values on their way between parameters, the engine and answers. Connection's own.
#pragma once
#include "platform/sql/connection.h"
#include "platform/sql/translation.h"

struct sqlite3_stmt;
struct sqlite3_value;

struct BoundParam {
  const Param* Value = nullptr;
  std::optional<DataType> Type = {};
};
using BindPlan = std::vector<BoundParam>;                           // for each place of the statement its parameter
BindPlan ArrangeBinds(const Translation& plan, ParamList& params);  // ORA-01008 when one is missing
void BindValues(sqlite3_stmt* engine, const BindPlan& places, qsizetype run = 0);  // run: which of Param::Values

void AddCell(RowSet& rows, sqlite3_value* value);
void GiveBack(const QStringList& names, const RowSet& rows, ParamList& params);  // RETURNING … INTO
