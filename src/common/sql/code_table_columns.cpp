/*
 * Looks up how code tables are described: key and name columns, the list of described columns, and
 * statements or full names kept in catalogue tables. The catalogue lookups go through
 * SelectValues, which throws on failure, while GetCodeTableColumnList turns a failure into an
 * empty text.
 */
#include "common/sql/code_table_columns.h"

#include <QSysInfo>

#include "common/sql/row_helpers.h"
#include "common/sql/sql_execution.h"

CodeTableColumns GetCodeTableKeyColumns(const QString& table) {
  if (table == "AKRFDOPARAM") return { .Key = "AFID" };
  // The members not named keep their defaults, so the key of RN_MISTNOST stays "Kod".
  if (table == "RN_MISTNOST") return { .Name = "Zkratka", .EnglishName = "ANazevMistn" };
  return {};
}

QString GetCodeTableColumnList(const QString& table) {
  Query query;
  query.SetSql("select SLOUPEC from TABULKY where upper(TABULKA) = :TABLE_NAME order by CISLO");
  query.Params["TABLE_NAME"].Value = table.toUpper();
  if (!OpenQuery(query)) return {};
  QStringList columns;
  for (; !query.Eof(); query.Next()) columns << query["SLOUPEC"].Text();
  return columns.join(", ");
}

// "pc-12.example.org" becomes "PC-12".
QString GetComputerNameText() { return QSysInfo::machineHostName().section('.', 0, 0).left(15).toUpper(); }

QString GetFieldCatalogueSql(int number, const QString& table) {
  const QVariantMap values{ { "N", QString::number(number) }, { "TABLE_NAME", table } };
  return SelectValues("FF", "SQL", { "TYP = 'P' and CISLO = :N and VSELE = :TABLE_NAME", values });
}

QString GetFullCodeTableName(const QString& name) {
  return SelectValues(
      "TABNUM", "TTABJMENO",
      { "substr(TTABJMENO, 1, 10) = :BEGINNING order by TTABJMENO", { { "BEGINNING", name.toUpper() } } });
}
