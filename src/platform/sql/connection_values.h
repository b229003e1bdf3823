// Values on their way between parameters, the engine and answers. Connection's own.
#pragma once
#include "platform/sql/connection.h"
#include "platform/sql/translation.h"

struct sqlite3_stmt;
struct sqlite3_value;

struct BoundParam {
  const Param* Value = nullptr;  // null = none was given
  std::optional<DataType> Type = {};
};
using BindPlan = std::vector<BoundParam>;  // for each place of the statement its parameter
BindPlan ArrangeBinds(sqlite3_stmt* engine, const Translation& plan, ParamList& params);
void BindValues(sqlite3_stmt* engine, const BindPlan& places, qsizetype run = 0);  // run: which of Param::Values

std::vector<ResultColumn> ColumnsOf(const Translation& plan, sqlite3_stmt* engine);
void AddCell(RowSet& rows, sqlite3_value* value);
void GiveBack(const QStringList& names, const RowSet& rows, ParamList& params);  // RETURNING … INTO
