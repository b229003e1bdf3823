// Short forms for stored code: run a statement with its values, take one row or one value. Used by the routines only.
#pragma once
#include "platform/sql/ora_errors.h"
#include "platform/sql/stored_code.h"

inline SqlResult Ask(Connection& database, const QString& sql, ParamList values = {}) { return database.Run(sql, values); }

// The values of the first row; an empty list when there is none.
inline QVariantList FirstRow(Connection& database, const QString& sql, ParamList values = {}) {
  const SqlResult result = database.Run(sql, values);
  QVariantList row;
  for (int i = 0; result.Rows->Count() > 0 && i < int(result.Rows->Columns.size()); ++i) row << result.Rows->Value(0, i);
  return row;
}

inline QVariant OneValue(Connection& database, const QString& sql, ParamList values = {}) { return FirstRow(database, sql, std::move(values)).value(0); }

constexpr auto OutParam = ParamDirection::Out;
constexpr auto InParam = ParamDirection::In;
