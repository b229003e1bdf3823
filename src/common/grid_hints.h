// Texts that are cut off, shown in full as hints, and the width of a field in characters.
#pragma once
#include "platform/ui/data_grid.h"

QString ConsentCellHint(DataGrid& grid, Field& field);                    // for OnCellHint: over a given consent the text in the next column
void SetWrappedHint(TControl& edit, const QString& text, int width = 0);  // lines as wide as the edit, or as the width; none when one line holds it

struct FieldWidth {
  int Characters = 0, Precision = 0, Scale = 0;
};
FieldWidth GetFieldWidthChars(Dataset& query, const QString& fieldName);
