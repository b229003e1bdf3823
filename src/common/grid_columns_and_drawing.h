// Sets up the columns of a data grid from parallel lists and colours its cells.
#pragma once
#include "shell/grid_classes.h"

struct ColumnLists {  // items separated by ";"; alignments: "<" left, ">" right, else centred
  QString Fields = {}, Captions = {}, Widths = {}, Alignments = {};
};
void SetupGridColumns(TDBGrid& grid, const ColumnLists& lists);  // only these columns, in this order
void ReopenKeepingColumnWidths(Dataset& query, DataGrid& grid);

// For OnCellStyle. The grid itself marks the selected rows and the current one. On black the text is white.
void DrawColoredCell(const Field& field, CellStyle& style, Color ground, Color font = clWindowText);
void DrawBoldColoredCell(const Field& field, CellStyle& style, Color ground, Color font = clWindowText);
void ShowRecordPosition(TControl& label, const Dataset& dataset);  // "[3/120]"
