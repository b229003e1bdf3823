// Short forms for stored code: its parameters, and the rows or the one value of a statement. Used by the routines only.
#pragma once
#include "platform/sql/ora_errors.h"
#include "platform/sql/stored_code.h"

inline RoutineParam TextIn(const QString& name) { return { name }; }
inline RoutineParam NumberIn(const QString& name) { return { name, DataType::Number }; }
inline RoutineParam MaybeText(const QString& name) { return { name, DataType::Text, ParamDirection::In, true }; }
inline RoutineParam MaybeNumber(const QString& name) { return { name, DataType::Number, ParamDirection::In, true }; }
inline RoutineParam TextOut(const QString& name) { return { name, DataType::Text, ParamDirection::Out, true }; }
inline RoutineParam NumberOut(const QString& name) { return { name, DataType::Number, ParamDirection::Out, true }; }
inline RoutineParam ResultOf(DataType type) { return { "RESULT", type, ParamDirection::Result }; }

inline std::shared_ptr<RowSet> Ask(Connection& database, const QString& sql, ParamList values = {}) {
  return database.Run(sql, values).Rows;
}

// The values of the first row; an empty list when there is none.
inline QVariantList FirstRow(Connection& database, const QString& sql, ParamList values = {}) {
  const std::shared_ptr<RowSet> rows = Ask(database, sql, std::move(values));
  QVariantList row;
  for (int i = 0; rows->Count() > 0 && i < int(rows->Columns.size()); ++i) row << rows->Value(0, i);
  return row;
}

inline QVariant OneValue(Connection& database, const QString& sql, ParamList values = {}) {
  return FirstRow(database, sql, std::move(values)).value(0);
}
