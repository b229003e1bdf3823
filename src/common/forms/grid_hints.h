// Texts that do not fit, shown in hints. A data grid by itself shows the whole text of a cell that cuts it off.
#pragma once
#include "platform/ui/data_grid.h"

// Sets no hint when the edit shows the text whole; else its lines are as wide as the edit, or as given.
void SetWrappedHint(TControl& edit, const QString& text, int width = 0);

struct FieldWidth {
  int Characters = 0, Precision = 0, Scale = 0;
};
FieldWidth GetFieldWidthChars(Dataset& query, const QString& fieldName);
