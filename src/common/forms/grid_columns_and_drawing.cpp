/*
 * Turns parallel lists into columns and decides how cells look. SetupGridColumns hides all
 * columns, then shows the listed ones in order with zoomed widths, and lets a saved layout of the
 * user change the result at the end. The drawing functions only fill in a CellStyle, which the
 * grid uses afterwards.
 */
#include "common/forms/grid_columns_and_drawing.h"

#include "common/forms/grid_layout_store.h"
#include "shell/base_window.h"
#include "shell/records_service_use.h"
#include "shell/session_state.h"

static Align AlignOf(const QString& sign) {
  return sign == "<" ? Align::Left : sign == ">" ? Align::Right : Align::Center;
}

void SetupGridColumns(TDBGrid& grid, const ColumnLists& lists) {
  // One empty list leaves the grid as it is, before any column is hidden.
  if (lists.Fields.isEmpty() || lists.Captions.isEmpty() || lists.Widths.isEmpty() || lists.Alignments.isEmpty())
    return;
  for (GridColumn* column : grid.Columns()) column->SetVisible(false);
  const QStringList fields = lists.Fields.split(';'), captions = lists.Captions.split(';'),
                    widths = lists.Widths.split(';'), alignments = lists.Alignments.split(';');
  for (int i = 0; i < fields.size(); ++i) {
    GridColumn* column = grid.FindColumn(fields[i]);
    // A field without a column ends the work here: later ones stay hidden and no saved layout is
    // applied.
    if (!column) return;
    column->SetTitle(captions.value(i));
    bool number = false;
    const int width = widths.value(i).toInt(&number);
    const bool absent = column->FieldName.toUpper() == "DATUMVYPRAVENI" && !IsSpslActive(CurrentFaculty);
    // A width that is missing or not a number counts as 10, before zoom.
    column->SetWidth(absent ? 0 : qRound((number ? width : 10) * GridZoomRatio(grid)));
    column->SetVisible(!absent);
    column->SetAlignment(AlignOf(alignments.value(i)));
    if (column->FieldName.toUpper() == "ID") column->SetTitleAlignment(Align::Left);
    column->SetIndex(i);
  }
  // A layout saved before a column was added does not know its width, and is then passed over as a
  // whole.
  if (grid.XMLColumn && LayoutCovers(*grid.XMLColumn, fields)) ApplySavedGridLayout(grid);
}

void ReopenKeepingColumnWidths(Dataset& query, DataGrid& grid) {
  std::vector<int> widths;
  for (const GridColumn* column : grid.Columns()) widths.push_back(column->Width());
  const Dataset::Hold still(query);
  query.Close();
  query.Open();
  const std::vector<GridColumn*> columns = grid.Columns();
  // Widths go back by position; both bounds are checked because the columns are asked for anew
  // after Open.
  for (size_t i = 0; i < columns.size() && i < widths.size(); ++i) columns[i]->SetWidth(widths[i]);
}

void DrawColoredCell(const Field& field, CellStyle& style, Color ground, Color font) {
  // A text already set in the style counts before the field's own.
  const bool separator = style.Text.value_or(field.Text()).startsWith("-----");
  style.FixedPitch = separator;
  style.Ground = separator ? clWindow : ground;
  style.Font = ground == clBlack && !separator ? clWhite : font;
}

void DrawBoldColoredCell(const Field& field, CellStyle& style, Color ground, Color font) {
  DrawColoredCell(field, style, ground, font);
  style.Bold = true;
}

void ShowRecordPosition(TControl& label, const Dataset& dataset) {
  label.SetText(QString("[%1/%2]").arg(dataset.Row() + 1).arg(dataset.Count()));
}
