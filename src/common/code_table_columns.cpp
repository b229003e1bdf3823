/*
 * Tells which columns of a code table to use, from fixed exceptions or from the table TABULKY, and
 * gives a short name of this computer.
 */
#include "common/code_table_columns.h"

#include <QSysInfo>

#include "common/sql_execution.h"

// Columns that are not named here keep the defaults of CodeTableColumns. The comparison is
// case-sensitive, unlike the lookup in GetCodeTableColumnList.
CodeTableColumns GetCodeTableKeyColumns(const QString& table) {
  if (table == "AKRFDOPARAM") return { .Key = "AFID" };
  if (table == "RN_MISTNOST") return { .Name = "Zkratka", .EnglishName = "ANazevMistn" };
  return {};
}

// A failed query and a table without lines in TABULKY both give an empty string.
QString GetCodeTableColumnList(const QString& table) {
  Query query;
  query.SetSql("select SLOUPEC from TABULKY where upper(TABULKA) = :TABLE_NAME order by CISLO");
  query.Params["TABLE_NAME"].Value = table.toUpper();
  if (!OpenQuery(query)) return {};
  QStringList columns;
  for (; !query.Eof(); query.Next()) columns << query["SLOUPEC"].Text();
  return columns.join(", ");
}

// Drops the domain and keeps at most 15 characters: "pc-12.example.org" gives "PC-12".
QString GetComputerNameText() { return QSysInfo::machineHostName().section('.', 0, 0).left(15).toUpper(); }
