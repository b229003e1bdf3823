#include "domain/filters/filter_model.h"

#include "common/sql/sql_dialect.h"
#include "domain/filters/filter_sql_builder.h"

QString TFiltryN::GetSQLWhere(tCo table) const {
  return ReplaceZavinac(BuildFilterWhere(GetValue(table).Polozky, LinkItemHolder.GetValue(table).Polozky, table));
}

QString TFiltryN::GetFilterCaption(tCo table) const { return BuildFilterCaption(GetValue(table).Polozky); }

QString TTRideniN::GetSQLOrderBy(tCo table) const { return BuildSortOrderBy(GetValue(table).Polozky, table); }

QString TTRideniN::GetTrideniCaption(tCo table) const { return BuildSortCaption(GetValue(table).Polozky); }

QString TTRideniN::GetSingleItems(tCo table) const { return BuildSortSingleItems(GetValue(table).Polozky); }

QStringList TTRideniN::GetActualItems(tCo table) const { return BuildSortItemList(GetValue(table).Polozky); }

QString StoredValue(const QString& typed) { return EscapeQuotes(typed, "ZAVINAC", '\'', false); }

QString TypedValue(const QString& stored) { return EscapeQuotes(stored, "ZAVINAC", '\'', true); }
