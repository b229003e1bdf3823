/*
 * Wraps a query's set-up and its run through RunQuery into single calls, so failures arrive as
 * exceptions; Value and the range-for both build on QueryRows.
 */
#include "common/sql/statements.h"

#include "common/sql/sql_execution.h"

QueryRows::QueryRows(const QString& sql, const QVariantMap& values, const QString& caption) {
  SetSql(sql, values);
  RunQuery(*this, caption);
}

QueryRows::Cursor QueryRows::begin() {
  // Going back to the first row lets the same rows be walked again.
  First();
  return { *this };
}

QueryRows Rows(const QString& sql, const QVariantMap& values, const QString& caption) {
  return { sql, values, caption };
}

QVariant Value(const QString& sql, const QVariantMap& values, const QString& caption) {
  QueryRows rows = Rows(sql, values, caption);
  return rows.Empty() ? QVariant() : rows.Fields().front()->Value();
}

int Change(const QString& sql, const QVariantMap& values, const QString& caption) {
  Query statement;
  statement.SetSql(sql, values);
  const auto noRows = [](const QVariant& value) {
    return value.typeId() == QMetaType::QVariantList && value.toList().isEmpty();
  };
  // An empty list means no places to run for, so the statement is skipped and counts as no change.
  if (std::any_of(values.begin(), values.end(), noRows)) return 0;
  RunQuery(statement, caption);
  return statement.RowsAffected();
}
