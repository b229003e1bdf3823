// A table of texts that code fills cell by cell; row 0 is usually the header. shell/control_classes derives the
// programs' TStringGrid from it.
#pragma once
#include <any>

#include "platform/ui/forms.h"

struct StringGridParts;

struct DrawnCell {
  int Column = 0, Row = 0;
  QRect Area = {};
  bool Fixed = false, Selected = false, Focused = false;
};

struct StringGrid : TControl {
  // In place of the grid's own drawing; may call SetRowHeight.
  std::function<void(Canvas& canvas, const DrawnCell& cell)> OnDrawCell;
  std::function<bool(int column, int row)> OnSelectCell;  // false refuses the move
  // The user changed a cell; it holds the text already.
  std::function<void(int column, int row, const QString& text)> OnEdited;
  std::function<void(int column)> OnTitleClick;            // a fixed cell of row 0; not after a drag
  std::function<void(int from, int to)> OnColumnMoved;     // by the user
  std::function<QString(int column, int row)> OnCellHint;  // unset: texts that do not fit

  explicit StringGrid(const QString& name, TForm* owner = Building);

  int ColumnCount() const;
  int RowCount() const;
  void SetColumnCount(int count);
  void SetRowCount(int count);           // cells that stay keep their texts
  void SetFixed(int columns, int rows);  // 1, 1 unless told otherwise
  int FixedColumns() const;
  int FixedRows() const;
  QString Cell(int column, int row) const;                 // "" outside
  void SetCell(int column, int row, const QString& text);  // nothing outside
  QStringList RowTexts(int row) const;
  void SetRowTexts(int row, const QStringList& texts);
  std::any& Object(int column, int row);  // data of the caller's own, moves with its cell; throws Error outside
  void ClearCells();

  int Column() const;  // the current cell
  int Row() const;
  void Select(int column, int row);  // runs OnSelectCell, too
  int TopRow() const;
  void SetTopRow(int row);
  QPoint CellAt(const QPoint& point) const;  // column and row under a point of the grid; -1 where there is none

  int ColumnWidth(int column) const;
  void SetColumnWidth(int column, int width);
  int RowHeight(int row) const;
  void SetRowHeight(int row, int height);
  void SetDefaultRowHeight(int height);  // of all rows
  void SetRowSelect(bool wholeRows);
  void SetEditing(bool editing);
  void SetColumnsMovable(bool movable);
  void SetColumnsSizable(bool sizable);
  void SetLines(bool shown);
  void SetWordWrap(bool wrap);  // long texts take several lines, and rows without a height of their own grow with them
  void MoveColumn(int from, int to);
  void MoveRow(int from, int to);
  void InsertRow(int row);
  void DeleteRow(int row);
  // Those below the fixed ones, in Czech order; equal ones by their whole text.
  void SortRows(int column, bool descending = false);

 private:
  void Leaving() override;
  void Scaled(double factor) override;
  StringGridParts* parts_;  // the widget
};
