/*
 * Shows the rows of a data set in columns; the grid and its columns are a thin front over one
 * DataGridParts widget, which holds the state they share: the source, the list of columns, the
 * current column and the editor. Setters store a value there or in the column and then ask for as
 * much renewal as the change needs, from a repaint or a single row up to ShapeChanged. Columns
 * know their field by name only and look it up in the current data set when asked. Typed text has
 * to be stored before the editor is dropped.
 */
#include "platform/ui/data_grid.h"

#include "platform/ui/data_grid_parts.h"
#include "platform/ui/widget_support.h"

// ---- columns

Field* GridColumn::Data() const {
  // Looked up anew each time, so no field pointer outlives a change of the source. Null without a
  // data set or for an unknown name; callers must allow for both.
  Dataset* data = grid_.Data();
  return data ? data->FindField(FieldName) : nullptr;
}

int GridColumn::Index() const {
  const auto& columns = grid_.parts_->Columns;
  return int(std::find_if(columns.begin(), columns.end(), [this](const auto& one) { return one.get() == this; }) -
             columns.begin());
}

void GridColumn::SetIndex(int index) { grid_.parts_->MoveColumn(*this, index); }

QString GridColumn::Title() const {
  // Null means "no title of its own" and falls back to the field's label, then to its name. An
  // empty title is a real one and stays blank, which is why SetTitle turns null into "".
  if (!title_.isNull()) return title_;
  const Field* field = Data();
  return field && !field->Label.isEmpty() ? field->Label : FieldName;
}

void GridColumn::SetTitle(const QString& title) {
  title_ = title.isNull() ? QString("") : title;
  grid_.parts_->UpdateRow(0);
}

void GridColumn::SetTitleBold(bool bold) {
  titleBold_ = bold;
  grid_.parts_->UpdateRow(0);
}

void GridColumn::SetWidth(int width) {
  // Set before the early return, so that giving the present width also counts as a choice.
  widthSet_ = true;
  if (width_ == width) return;
  width_ = std::max(0, width);
  grid_.parts_->ShapeChanged();
}

bool GridColumn::Visible() const {
  // This tests whether visible_ was set, not whether it is true. Unset, the column follows its
  // field, and without a field it shows.
  const Field* field = visible_ ? nullptr : Data();
  return visible_.value_or(!field || field->Visible);
}

void GridColumn::SetVisible(bool visible) {
  visible_ = visible;
  grid_.parts_->ShapeChanged();
}

void GridColumn::SetAlignment(Align align) {
  // The title follows the cells, so a different SetTitleAlignment has to come after this call, and
  // after SetTicks, which centres both.
  alignment_ = titleAlignment_ = align;
  alignmentSet_ = true;
  grid_.Repaint();
}

void GridColumn::SetTitleAlignment(Align align) {
  titleAlignment_ = align;
  grid_.Repaint();
}

bool GridColumn::ReadOnly() const {
  const Field* field = Data();
  return readOnly_ || !field || !field->Editable();
}

void GridColumn::SetTicks(const QString& checked, const QString& unchecked) {
  checked_ = checked;
  unchecked_ = unchecked;
  SetAlignment(Align::Center);
}

// ---- the grid

DataGrid::DataGrid(const QString& name, TForm* owner) : TControl(name, owner), parts_(new DataGridParts(*this)) {
  Attach(parts_);
  // The grid runs OnDblClick itself instead of leaving it to the layer.
  plainDblClick_ = false;
}

void DataGrid::SetDataSource(DataSource* source) {
  // The old source must forget this widget before the pointer to it is replaced.
  if (parts_->Source) parts_->Source->Unwatch(parts_);
  parts_->Source = source;
  if (source) source->Watch(parts_);
  parts_->RowsChanged();
}

DataSource* DataGrid::Source() const { return parts_->Source; }
Dataset* DataGrid::Data() const { return parts_->Source ? parts_->Source->Data() : nullptr; }

GridColumn& DataGrid::AddColumn(const QString& field, const QString& title, int width, std::optional<Align> align) {
  // Columns that did not come from AddColumn give way to the first one that does. ClearColumns
  // resets OwnColumns, so the flag is set only afterwards.
  if (!parts_->OwnColumns) ClearColumns();
  parts_->OwnColumns = true;
  parts_->Columns.emplace_back(new GridColumn(*this, field));
  GridColumn& column = *parts_->Columns.back();
  column.title_ = title;
  // Here the width is multiplied by the scale, while SetWidth takes pixels as they are: 80 at a
  // scale of 1.5 becomes 120.
  column.width_ = qRound(width * ScaleOf(*this));
  column.visible_ = true;
  column.alignment_ = column.titleAlignment_ = align.value_or(Align::Left);
  column.alignmentSet_ = align.has_value();
  parts_->ShapeChanged();
  return column;
}

void DataGrid::ClearColumns() {
  // The editor and the current column go first, since the columns are destroyed here. Pointers and
  // references from AddColumn, Columns or FindColumn end with them.
  parts_->DropEditor();
  parts_->CurrentColumn = nullptr;
  parts_->Columns.clear();
  parts_->OwnColumns = false;
  parts_->ShapeChanged();
}

std::vector<GridColumn*> DataGrid::Columns() {
  std::vector<GridColumn*> columns;
  for (const auto& column : parts_->Columns) columns.push_back(column.get());
  return columns;
}

GridColumn* DataGrid::FindColumn(const QString& field) {
  for (const auto& column : parts_->Columns) {
    if (column->FieldName.compare(field, Qt::CaseInsensitive) == 0) return column.get();
  }
  return nullptr;
}

GridColumn* DataGrid::CurrentColumn() { return parts_->ColumnAt(parts_->Current().Column); }

void DataGrid::SetCurrentColumn(GridColumn& column) {
  // If the edit in progress cannot be finished, the current column stays and OnColumnEnter does
  // not run.
  if (parts_->CurrentColumn == &column || !parts_->FinishEditing()) return;
  parts_->CurrentColumn = &column;
  parts_->ShowCell(parts_->Current());
  Repaint();
  if (OnColumnEnter) OnColumnEnter(this);
}

void DataGrid::SetColumnsMovable(bool movable) { parts_->ColumnsMovable = movable; }

QRect DataGrid::CellArea(GridColumn& column, int row) {
  // On the surface, row 0 holds the titles and one column precedes those of the data, so the
  // column with index 2 is surface column 3. The area is relative to the viewport and is moved
  // into the grid's coordinates.
  const QRect area = parts_->VisibleArea(column.Index() + 1, parts_->SurfaceRow(row));
  return area.isEmpty() ? QRect() : area.translated(parts_->viewport()->pos());
}

int DataGrid::RowAt(const QPoint& point) const {
  const int row = parts_->CellAt(parts_->viewport()->mapFromParent(point)).Row;
  // The title row and points outside the rows give -1.
  return row > 0 ? parts_->DataRow(row) : -1;
}

GridColumn* DataGrid::ColumnAt(const QPoint& point) const {
  return parts_->ColumnAt(parts_->CellAt(parts_->viewport()->mapFromParent(point)).Column);
}

void DataGrid::SetEditing(bool editing) { parts_->Editing = editing; }
void DataGrid::SetRowSelect(bool wholeRows) { parts_->RowSelect = wholeRows; }
void DataGrid::SetRowDragging(bool dragging) { parts_->RowDragging = dragging; }
void DataGrid::SetSearchBar(bool shown) { parts_->ShowLine(parts_->SearchLine, "Hledat", shown); }
void DataGrid::SetFilterBar(bool shown) { parts_->ShowLine(parts_->FilterLine, "Filtr", shown); }
bool DataGrid::SearchBar() const { return parts_->SearchLine; }
bool DataGrid::FilterBar() const { return parts_->FilterLine; }

void DataGrid::SetRowHeight(int pixels) {
  parts_->FixedHeight = pixels;
  parts_->ShapeChanged();
}

void DataGrid::SetMultiSelect(bool several) {
  parts_->MultiSelect = several;
  parts_->SetRows({});
}

void DataGrid::StoreTypedText() { parts_->StoreTyped(); }

void DataGrid::Leaving() {
  // If storing throws, the editor stays with its text, and the focus stays in the grid.
  parts_->StoreTyped();
  parts_->DropEditor();
}

void DataGrid::TitleClick(GridColumn& column) {
  if (OnTitleClick) OnTitleClick(column);
}
void DataGrid::ColumnMoved(int from, int to) {
  if (OnColumnMoved) OnColumnMoved(from, to);
}
void DataGrid::ColumnResized(GridColumn& column) {
  if (OnColumnResized) OnColumnResized(column);
}
void DataGrid::TopLeftDblClick() {
  if (OnTopLeftDblClick) OnTopLeftDblClick(this);
}

void DataGrid::Scaled(double factor) {
  // Writes width_ directly, so scaling does not count as a chosen width and the layout is renewed
  // once at the end: 75 at a factor of 1.25 becomes 94.
  for (const auto& column : parts_->Columns) column->width_ = int(std::lround(column->width_ * factor));
  parts_->FixedHeight = int(std::lround(parts_->FixedHeight * factor));
  parts_->ShapeChanged();
}
