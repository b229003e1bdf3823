/*
 * Gives queries and windows small services: it builds fragments of Oracle SQL, asks the database
 * about the shape of tables, and fits fields and forms to what it finds. The fragment builders
 * only join texts, so expressions and literals must arrive as finished SQL, quotes included. The
 * functions that look at tables describe or open a query of their own and leave the caller's data
 * alone, changing at most the field definitions.
 */
#include "common/sql_snippets_and_utilities.h"

#include <QRandomGenerator>

#include "platform/house.h"
#include "platform/ui/data_grid.h"
#include "shell/message_window.h"
#include "shell/session_state.h"

QString MakeSqlSubstr(const QString& expression, int start, int length) {
  return " substr(" + expression + "," + QString::number(start) + (length == -1 ? "" : "," + QString::number(length)) +
         ") ";
}

QString SqlToChar(const QString& expression) { return "To_Char(" + expression + ")"; }

QString MakeSqlDecode(const QString& expression, const QString& search, const QString& result,
                      const QString& otherwise) {
  return " DECODE(" + expression + ", " + search + ", " + result + ", " + otherwise + ") ";
}

QString MakeSqlNvl(const QString& expression, const QString& otherwise) {
  return " NVL(" + expression + ", " + otherwise + ") ";
}

QString RandomString(int length) {
  static const QString letters = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ1234567890";
  QString text;
  // The upper bound is exclusive, so the index stays within the 62 characters. A length of zero or
  // less gives an empty text.
  for (int i = 0; i < length; ++i) text += letters[QRandomGenerator::global()->bounded(int(letters.size()))];
  return text;
}

QString FormatNow(const QString& format) { return Clock().toString(format); }

QString DefaultIfEmpty(const QString& text, const QString& otherwise) { return text.isEmpty() ? otherwise : text; }

// Accepts ASCII letters only, so a name with a Czech accent is refused. Without letterFirst an
// empty text passes, because no character breaks the rule.
bool IsValidIdentifier(const QString& text, bool letterFirst) {
  const auto letter = [](QChar c) { return (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z'); };
  const auto allowed = [&](QChar c) { return letter(c) || (c >= '0' && c <= '9') || c == '_' || c == '#' || c == '$'; };
  if (letterFirst && (text.isEmpty() || !letter(text[0]))) return false;
  return std::all_of(text.begin(), text.end(), allowed);
}

void NastavSize(Dataset& dataset, const QString& table) {
  Query columns;
  columns.SetSql("select * from " + table);
  try {
    columns.Describe();
  } catch (const Error& error) {
    // Outside restricted mode a failed description passes silently, and the dataset keeps the
    // sizes it had.
    if (IsRestrictedMode) ShowMsg("LADĚNÍ (NastavSize): " + error.Text + "\r\n(" + columns.SqlText() + ")");
    return;
  }
  for (const Field* column : columns.Fields()) {
    // A column that is no text, or that the dataset does not have, is passed over.
    Field* field = column->Type == DataType::Text ? dataset.FindField(column->Name) : nullptr;
    if (field) field->Size = column->Size;
  }
}

// The data dictionary lists only what the current account may see, and an error also answers
// false. So false means "not found", not proof that the table is missing. The table name is
// compared exactly as given, while the column is put in capitals first.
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
  target.ClearFields();
  for (const Field* field : source.Fields()) target.AddField(field->Name, field->Type, field->Size);
}

QString GetDBEditFieldText(const TControl& edit) {
  const auto* bound = dynamic_cast<const BoundControl*>(&edit);
  const Field* field = bound ? bound->BoundField() : nullptr;
  return field ? field->Text() : QString();
}

// Sums the visible columns plus 75 for the rest of the window, raises that to minWidth and then
// caps it at nine tenths of the desktop, so the cap wins over minWidth. Adding 9 rounds up: a
// desktop of 1366 allows 1230. The form is centred only when it would stick out on the right.
void FitFormToGridColumns(TForm& form, DataGrid& grid, int minWidth) {
  int width = 75;
  for (const GridColumn* column : grid.Columns()) width += column->Visible() ? column->Width() : 0;
  const QRect desktop = DesktopArea();
  width = std::min(std::max(width, minWidth), (desktop.width() * 9 + 9) / 10);
  form.SetSize(width, form.Height());
  if (form.Left() + width > desktop.right()) form.SetPosition((desktop.width() - width) / 2, form.Top());
}
