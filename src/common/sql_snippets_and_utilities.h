// Pieces of SQL texts, random texts and small services for queries, edits and windows with a grid.
#pragma once
#include "platform/data/memory_table.h"
#include "platform/data/query.h"

struct DataGrid;
struct TControl;
struct TForm;

QString MakeSqlSubstr(const QString& expression, int start, int length = -1);  // -1: to the end
QString SqlToChar(const QString& expression);
QString MakeSqlDecode(const QString& expression, const QString& search, const QString& result,
                      const QString& otherwise);
QString MakeSqlNvl(const QString& expression, const QString& otherwise);

QString RandomString(int length);  // letters and digits
QString FormatNow(const QString& format);
QString DefaultIfEmpty(const QString& text, const QString& otherwise);
bool IsValidIdentifier(const QString& text, bool letterFirst);

void NastavSize(Dataset& dataset, const QString& table);  // text fields take the sizes of the table's columns
bool TableColumnExists(const QString& table, const QString& column = {});
void CopyFieldDefsToVirtualTable(MemoryTable& target, Query& source);
QString GetDBEditFieldText(const TControl& edit);
void FitFormToGridColumns(TForm& form, DataGrid& grid, int minWidth);
