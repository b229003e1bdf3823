/*
 * Builds the SQL and captions of one table by handing its row to the builders, and converts typed
 * values to their stored form and back.
 */
#include "domain/filters/filter_model.h"

#include "common/sql/sql_dialect.h"
#include "domain/filters/filter_sql_builder.h"

// The links come from the shared LinkItemHolder even for a filter that is not in force, so
// LoadAktVazby has to run first.
QString TFiltryN::GetSQLWhere(tCo table) const {
  return ReplaceZavinac(BuildFilterWhere(GetValue(table).Polozky, LinkItemHolder.GetValue(table).Polozky, table));
}

QString TFiltryN::GetFilterCaption(tCo table) const { return BuildFilterCaption(GetValue(table).Polozky); }

QString TTRideniN::GetSQLOrderBy(tCo table) const { return BuildSortOrderBy(GetValue(table).Polozky, table); }

QString TTRideniN::GetTrideniCaption(tCo table) const { return BuildSortCaption(GetValue(table).Polozky); }

QString TTRideniN::GetSingleItems(tCo table) const { return BuildSortSingleItems(GetValue(table).Polozky); }

QStringList TTRideniN::GetActualItems(tCo table) const { return BuildSortItemList(GetValue(table).Polozky); }

// The word itself is stored in two pieces, as inside an SQL literal. Nothing else gives an apostrophe without its pair.
static const char kWord[] = "ZAVINAC", kBrokenWord[] = "ZAVINA'||'C";

// Splitting first keeps a typed ZAVINAC apart from the one that stands for @. Inside an SQL
// literal the broken form joins up again: 'ZAVINA'||'C'.
QString StoredValue(const QString& typed) {
  QStringList pieces = typed.split(kWord);
  for (QString& piece : pieces) piece = EscapeQuotes(piece, kWord, '\'', false);
  return pieces.join(kBrokenWord);
}

QString TypedValue(const QString& stored) {
  QStringList pieces = stored.split(kBrokenWord);
  for (QString& piece : pieces) piece = EscapeQuotes(piece, kWord, '\'', true);
  return pieces.join(kWord);
}
