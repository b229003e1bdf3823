// What the data grid and the string grid share: a scrolled table of cells with fixed rows and columns, its
// keyboard and mouse, moving and sizing of columns, the one open editor, hints. For platform/ui only.
#pragma once
#include <QAbstractScrollArea>
#include <QPointer>

#include "platform/ui/grid_look.h"

class QLineEdit;

struct CellPlace {
  int Column = -1, Row = -1;
  bool operator==(const CellPlace&) const = default;
};

class GridSurface : public QAbstractScrollArea {
 public:
  int FixedColumns = 1, FixedRows = 1;
  bool ColumnsMovable = true, ColumnsSizable = true, RowSelect = false, Editing = false, TypingEdits = true,
       Lines = true;

  GridSurface();

  QRect CellArea(int column, int row) const;     // on the viewport, whole, wherever it is scrolled to
  QRect VisibleArea(int column, int row) const;  // the part in view; may be empty
  CellPlace CellAt(const QPoint& point) const;   // -1 beside the table
  void ShapeChanged();                           // the number or sizes of rows or columns are others
  void UpdateRow(int row);
  int DraggedRow() const { return pressed_.Row; }
  QPoint Pressed() const { return pressPoint_; }  // where the mouse last went down on the viewport
  void ShowCell(const CellPlace& cell);           // scrolls it into view
  int RowsInView() const;

  // The editor over the current cell.
  bool EditorOpen() const { return editor_ != nullptr; }
  bool OpenEditor(const std::optional<QString>& typed = {});  // typed text takes the place of the cell's own
  void StoreTyped();     // its text goes into the cell; throws what the cell throws
  bool FinishEditing();  // stores and closes; false = refused: the editor stays, the user knows why
  void DropEditor();

  // The table.
  virtual int ColumnCount() const = 0;
  virtual int RowCount() const = 0;
  virtual int ColumnWidth(int column) const = 0;  // 0 = hidden
  virtual int RowTop(int row) const = 0;          // not scrolled; RowTop(RowCount()) is the height of all
  virtual int RowAtHeight(int y) const = 0;
  virtual void PaintCell(QPainter& painter, const CellPlace& cell, const QRect& area) = 0;
  virtual CellPlace Current() const = 0;

 protected:
  // What the user does.
  virtual bool GoTo(const CellPlace& cell) = 0;                    // false = refused
  virtual void Chosen(Qt::KeyboardModifiers, bool /*byMouse*/) {}  // the user went to the current cell
  virtual void ClickedCell(const CellPlace&, Qt::KeyboardModifiers) {}
  virtual void DoubleClickedCell(const CellPlace&) {}
  virtual void ClickedTitle(int) {}
  virtual void DoubleClickedCorner() {}
  virtual void SizeColumn(int column, int width) = 0;
  virtual void ColumnsShifted() {}  // scrolled, sized, moved
  virtual void SizedColumn(int) {}  // the mouse let it go
  virtual void MoveColumn(int, int) {}
  virtual bool CanDragRow(int) { return false; }
  // May its dragged row be dropped there? -1 = below the rows.
  virtual bool CanTake(GridSurface& /*source*/, int /*row*/) { return false; }
  virtual void Take(GridSurface& /*source*/, int /*row*/) {}
  virtual QString HintOf(const CellPlace&) { return {}; }
  virtual bool PressedKey(QKeyEvent*) { return false; }   // seen first; true = done
  virtual QString SoughtText(int /*row*/) { return {}; }  // typed letters go to the next row that begins with them

  // Editing.
  virtual bool CanEdit(const CellPlace&) { return false; }  // tab skips the others
  virtual bool BeginEditing() { return true; }              // before the first change; false = refused
  // Inside the cell's frame.
  virtual QRect EditorArea(const CellPlace& cell) { return CellArea(cell.Column, cell.Row).adjusted(1, 1, -2, -2); }
  virtual QString EditedText(const CellPlace&) { return {}; }  // also what Ctrl+C copies
  virtual QStringList Choices(const CellPlace&) { return {}; }
  virtual int MaxLength(const CellPlace&) { return 0; }
  virtual void StoreText(const CellPlace&, const QString&) {}
  virtual bool Accepted() { return false; }                  // Enter, after the text was stored; false = not ours
  virtual bool Cancelled(bool /*editor*/) { return false; }  // Esc, which may have closed the editor; false = not ours

  bool MoveBy(int key, Qt::KeyboardModifiers modifiers);
  bool NextEditable(bool forward);

  void paintEvent(QPaintEvent* event) override;
  void resizeEvent(QResizeEvent* event) override;
  void showEvent(QShowEvent* event) override;
  void scrollContentsBy(int dx, int dy) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;
  void mouseDoubleClickEvent(QMouseEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;
  void inputMethodEvent(QInputMethodEvent* event) override;
  void focusInEvent(QFocusEvent* event) override;
  void focusOutEvent(QFocusEvent* event) override;
  bool viewportEvent(QEvent* event) override;
  bool focusNextPrevChild(bool next) override;
  bool eventFilter(QObject* object, QEvent* event) override;
  void timerEvent(QTimerEvent* event) override;

 private:
  enum class Mouse { Idle, Title, Sizing, Moving, Cell, Dragging };
  int ColumnLeft(int column) const;
  int RowY(int row) const;
  int WholeRows(int scrolled, bool down) const;
  int ColumnAt(int x) const;
  CellPlace MeantCell(const QPoint& point) const;
  void PaintPart(QPainter& painter, const QRect& part, const QRect& cells);
  void SetRanges();
  void PlaceEditor();
  int TitleBorder(const QPoint& point) const;
  void MoveTitle(const QPoint& point);
  void DragRow(const QPoint& screen);
  void MarkDrop(int row);
  void EndMouse();
  bool EditorKey(QKeyEvent* event);
  bool SeekRow(const QString& typed);

  std::vector<int> edges_ = { 0 };  // left edge of each column and the right one of the last, not scrolled
  bool shown_ = false;
  QWidget* editor_ = nullptr;
  QLineEdit* line_ = nullptr;  // of the editor
  CellPlace edited_ = {};
  bool begun_ = false;  // the first change was allowed
  QString sought_ = {};
  qint64 soughtAt_ = 0;
  Mouse mouse_ = Mouse::Idle;
  CellPlace pressed_ = {}, hinted_ = {};
  QPoint pressPoint_ = {};
  static constexpr int NoRow = -2;
  int pressWidth_ = 0, scrollTimer_ = 0;
  int moveTo_ = -1;             // where the dragged title would go
  QPointer<GridSurface> over_;  // which would take the dragged row
  int drop_ = NoRow;            // before it is dropped here
  bool wasCurrent_ = false;     // the pressed cell
};

// The selection after the user went to a row: Shift selects all from the anchor on, a click with Ctrl turns one row
// over.
std::vector<int> ChosenRows(std::vector<int> selected, int anchor, int row, Qt::KeyboardModifiers modifiers,
                            bool byMouse);
