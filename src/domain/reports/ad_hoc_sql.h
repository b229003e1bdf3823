// The window for hand-written queries: it runs one SELECT at a time, also from a script, and saves the result as text
// or as a spreadsheet. Other windows show their prepared statements in it.
#pragma once

class Dataset;
struct DataGrid;

void ShowSQLStat(const QStringList& statement = {});  // with a statement, in plain Oracle SQL, it only shows the result
// The user chooses the script. Its first statement is run and shown; or, where the program says so, all are run and
// their results saved beside it.
void RunSqlScriptFile();

// The whole text of one long value, beside the rows of a result.
inline QString DetailColumn;  // whose values the window follows; empty = none
void ShowBlobDetail(const QString& text, const QString& columnName);
void CloseBlobDetail();
void FollowLongValues(DataGrid& grid);    // a click or Enter on a long value shows it so
void LimitResultWidths(Dataset& result);  // before a grid shows it
