// Sets up the columns of a data grid from parallel lists, and colours its cells.
#pragma once
#include "shell/grid_classes.h"

struct ColumnLists {  // items separated by ";"; alignments: "<" left, ">" right, else centred
  QString Fields = {}, Captions = {}, Widths = {}, Alignments = {};
};
void SetupGridColumns(TDBGrid& grid, const ColumnLists& lists);  // shows these columns only, in this order
void ReopenKeepingColumnWidths(Dataset& query, DataGrid& grid);

// For OnCellStyle; the grid marks the current row and the selected ones by itself. On black the text is white, and a
// text that begins with "-----" separates rows.
void DrawColoredCell(const Field& field, CellStyle& style, Color ground, Color font = clWindowText);
void DrawBoldColoredCell(const Field& field, CellStyle& style, Color ground, Color font = clWindowText);
void ShowRecordPosition(TControl& label, const Dataset& dataset);  // "[3/120]"
