// Texts that do not fit, told by hints. A data grid by itself shows the whole text of a cell that cuts it off.
#pragma once
#include "platform/ui/data_grid.h"

// OnCellHint of grids with consents: over a given one its text, from the next column.
QString ConsentCellHint(DataGrid& grid, Field& field);
// None when the edit shows it whole; else in lines as wide as the edit, or as told.
void SetWrappedHint(TControl& edit, const QString& text, int width = 0);

struct FieldWidth {
  int Characters = 0, Precision = 0, Scale = 0;
};
FieldWidth GetFieldWidthChars(Dataset& query, const QString& fieldName);
