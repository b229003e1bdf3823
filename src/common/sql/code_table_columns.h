// How the columns of a code table are called, and two facts about the workstation.
#pragma once

struct CodeTableColumns {
  QString Key = "Kod", Name = "Nazev", EnglishName = "ANazev";
};
CodeTableColumns GetCodeTableKeyColumns(const QString& table);
QString GetCodeTableColumnList(const QString& table);  // the described columns, joined by ", "
QString GetComputerNameText();                         // at most 15 characters
constexpr bool IsDebugBuild() { return false; }

QString GetFieldCatalogueSql(int number, const QString& table);  // numbers repeat from table to table
QString GetFullCodeTableName(const QString& name);               // the first table whose name begins so
