/*
 * Defines the hint and width functions without work: empty texts and zero widths come back.
 */
#include "common/grid_hints.h"

QString ConsentCellHint(DataGrid&, Field&) { return {}; }
void SetWrappedHint(TControl&, const QString&, int) {}
FieldWidth GetFieldWidthChars(Dataset&, const QString&) { return {}; }
