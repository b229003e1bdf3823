/*
 * Reads column facts from the database, by describing a query or asking the dictionary view, and
 * carries names, types and sizes over to datasets.
 */
#include "common/sql/table_columns.h"

#include "shell/message_window.h"
#include "shell/session_state.h"

void NastavSize(Dataset& dataset, const QString& table) {
  Query columns;
  columns.SetSql("select * from " + table);
  try {
    columns.Describe();
  } catch (const Error& error) {
    if (IsRestrictedMode) ShowMsg("LADĚNÍ (NastavSize): " + error.Text + "\r\n(" + columns.SqlText() + ")");
    // The fields keep their sizes; only restricted mode shows why.
    return;
  }
  for (const Field* column : columns.Fields()) {
    Field* field = column->Type == DataType::Text ? dataset.FindField(column->Name) : nullptr;
    if (field) field->Size = column->Size;
  }
}

// Without a column it tests for the table alone. The table name is compared as given, so it needs
// the dictionary's capitals. False can also mean that the query failed.
bool TableColumnExists(const QString& table, const QString& column) {
  Query query;
  query.Sql = { "select TABLE_NAME from ALL_TAB_COLS where OWNER = 'STDOWNER' and TABLE_NAME = :TABLE_NAME" };
  query.Params["TABLE_NAME"].Value = table;
  if (!column.isEmpty()) {
    query.Sql << " and COLUMN_NAME = :COLUMN_NAME";
    query.Params["COLUMN_NAME"].Value = column.toUpper();
  }
  try {
    query.Open();
    return !query.Empty();
  } catch (const Error&) {
    return false;
  }
}

void CopyFieldDefsToVirtualTable(MemoryTable& target, Query& source) {
  source.Describe();
  // Old fields go first, so the target ends up with exactly the source's columns.
  target.ClearFields();
  for (const Field* field : source.Fields()) target.AddField(field->Name, field->Type, field->Size);
}
