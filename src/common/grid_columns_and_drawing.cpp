/*
 * Defines the grid functions with empty bodies, so a call leaves grid, dataset, cell style and
 * label unchanged.
 */
#include "common/grid_columns_and_drawing.h"

void SetupGridColumns(TDBGrid&, const ColumnLists&) {}
void ReopenKeepingColumnWidths(Dataset&, DataGrid&) {}
void DrawColoredCell(const Field&, CellStyle&, Color, Color) {}
void DrawBoldColoredCell(const Field&, CellStyle&, Color, Color) {}
void ShowRecordPosition(TControl&, const Dataset&) {}
