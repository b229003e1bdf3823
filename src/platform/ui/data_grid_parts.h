// The widget behind a data grid: the dataset's rows on the surface, their selection, editing and the bar below
// them. For platform/ui only.
#pragma once
#include <unordered_set>

#include "platform/ui/data_grid.h"
#include "platform/ui/grid_surface.h"

struct DataGridParts : GridSurface, DatasetWatcher {
  DataGrid& Owner;
  DataSource* Source = nullptr;
  std::vector<std::unique_ptr<GridColumn>> Columns;  // in the order of the screen
  GridColumn* CurrentColumn = nullptr;
  bool OwnColumns = false;  // made by the window, not from the fields
  bool MultiSelect = false, RowDragging = false;
  int FixedHeight = 0;        // of rows; 0 = as the font wants it
  std::vector<int> Selected;  // rows in the order of selection

  explicit DataGridParts(DataGrid& owner);
  ~DataGridParts() override;

  Dataset* Data() const;  // null unless it is open and shown
  GridColumn* ColumnAt(int column) const {
    return column > 0 && column < ColumnCount() ? Columns[size_t(column) - 1].get() : nullptr;
  }
  static bool ColumnShown(const GridColumn& column) { return column.width_ > 0 && column.Visible(); }
  int DataRow(int row) const { return Filtered() ? shown_[size_t(row) - 1] : row - 1; }  // of a row of the surface
  int SurfaceRow(int row) const;                                                         // -1 = filtered away
  int RowHeight() const;
  void SetRows(std::vector<int> rows);  // the selection
  void SelectRow(int row, bool selected);
  bool RowSelected(int row) const { return selected_.contains(row); }
  void MoveColumn(GridColumn& column, int to);
  bool SettleEdit();  // posts what was typed; false = refused

  // The strip below the rows: one line finds the next row with a text, the other hides the rows without it.
  QLineEdit *SearchLine = nullptr, *FilterLine = nullptr;  // null = not shown
  void ShowLine(QLineEdit*& line, const QString& caption, bool shown);

  // What the dataset tells.
  void RowsChanged() override;
  void RowChanged() override;
  void FieldChanged(Field& field) override;
  void StateChanged() override;
  void StoreTypedText() override { StoreTyped(); }
  void Gone() override;

  // What the surface asks.
  int ColumnCount() const override { return int(Columns.size()) + 1; }
  int RowCount() const override;
  int ColumnWidth(int column) const override;
  int RowTop(int row) const override { return row * RowHeight(); }
  int RowAtHeight(int y) const override { return std::max(0, y) / RowHeight(); }
  void PaintCell(QPainter& painter, const CellPlace& cell, const QRect& area) override;
  CellPlace Current() const override;

 protected:
  bool GoTo(const CellPlace& cell) override;
  void Chosen(Qt::KeyboardModifiers modifiers, bool byMouse) override;
  void ClickedCell(const CellPlace& cell, Qt::KeyboardModifiers modifiers) override;
  void DoubleClickedCell(const CellPlace& cell) override;
  void ClickedTitle(int column) override;
  void DoubleClickedCorner() override;
  void SizeColumn(int column, int width) override;
  void SizedColumn(int column) override;
  void ColumnsShifted() override;
  void MoveColumn(int from, int to) override;
  bool CanDragRow(int) override { return RowDragging; }
  bool CanTake(GridSurface& source, int row) override;
  void Take(GridSurface& source, int row) override;
  QString HintOf(const CellPlace& cell) override;
  bool PressedKey(QKeyEvent* event) override;
  bool CanEdit(const CellPlace& cell) override;
  bool BeginEditing() override;
  QString EditedText(const CellPlace& cell) override;
  QStringList Choices(const CellPlace& cell) override;
  int MaxLength(const CellPlace& cell) override;
  void StoreText(const CellPlace& cell, const QString& text) override;
  bool Accepted() override;
  bool Cancelled(bool editor) override;
  void changeEvent(QEvent* event) override;
  void paintEvent(QPaintEvent* event) override;
  void resizeEvent(QResizeEvent* event) override;
  bool eventFilter(QObject* object, QEvent* event) override;

 private:
  bool Filtered() const { return !filter_.isEmpty(); }
  void MakeColumns();
  void FitColumns();
  int WidthOfValues(Field& field);
  int SpareWidth() const;
  void Opened();
  QString KeyOf(int row) const;  // what tells a row from the others
  void KeepKey();                // of the current row, which may have been posted with other values
  void FindSelection();
  CellStyle StyleOf(Field& field, int row, bool selected);
  QColor GroundOf(const CellStyle& style) const;
  std::vector<QColor> ColorsOf(int row);
  void PaintIndicator(QPainter& painter, const CellPlace& cell, const QRect& area);
  void PaintTitle(QPainter& painter, const GridColumn& column, const QRect& area) const;
  void TurnTicks(GridColumn& column);
  bool RowHolds(int row, const QString& text);  // in one of the columns seen
  void FilterRows();
  void Search(int from, int step);

  QStringList keys_;                  // of the selected rows, in the same order
  std::unordered_set<int> selected_;  // the selected rows again, to be found fast
  int anchor_ = -1;                   // where a range begins
  Dataset* linked_ = nullptr;
  const GridColumn* stretched_ = nullptr;  // takes the width that the others leave; only compared
  int lastRow_ = -1;
  bool wasActive_ = false, fitting_ = false, styleFailed_ = false;
  std::vector<int> shown_;  // by the filter, in their order
  QString filter_;          // without accents and in small letters
  QWidget* strip_ = nullptr;
};
