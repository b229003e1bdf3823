/*
 * Keeps a table of texts and shows it as a grid that can be edited. StringGrid is what programs
 * call; StringGridParts is the widget behind it, which holds widths, rows and cursor and answers
 * GridSurface about geometry, painting, moving and editing. Changes of shape end in Reshape, which
 * forgets the summed row positions and tells the surface, while a changed text without word wrap
 * only repaints its row. Operations that shift or remove cells first finish or drop the open
 * editor, since typed text is stored by column and row. At least one row and one column remain.
 */
#include "platform/ui/string_grid.h"

#include <QPainter>
#include <QScopedValueRollback>
#include <QScrollBar>

#include "platform/sql/czech_order.h"
#include "platform/ui/grid_surface.h"
#include "platform/ui/widget_support.h"

// HeightOf measures with it and PaintCell draws with it; if they differed, texts would wrap at
// other places than measured.
static constexpr int WrapMargin = 5;  // beside wrapped texts

namespace {
struct GridRow {
  // May be shorter than the table is wide; what is missing counts as empty.
  QStringList Texts = {};
  std::vector<std::any> Objects = {};  // as long as its last used cell
  int Height = 0;                      // 0 = the default
};
}  // namespace

// The sizes of Widths and Rows are the column and row counts. The geometry methods index them
// unchecked, so callers test with Has first.
struct StringGridParts : GridSurface {  // declared in the header
  StringGrid& Owner;
  std::vector<int> Widths = std::vector<int>(5, 64);
  std::vector<GridRow> Rows = std::vector<GridRow>(5);
  int DefaultHeight = Space.Row;
  bool WordWrap = false;
  CellPlace Cursor = { 1, 1 };

  explicit StringGridParts(StringGrid& owner) : Owner(owner) {
    ColumnsMovable = false;
    setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOn);
    ShapeChanged();
  }

  bool Has(int column, int row) const { return column >= 0 && column < ColumnCount() && row >= 0 && row < RowCount(); }

  void Reshape() {  // sizes may change while a cell is being drawn: the others then follow afterwards
    tops_.clear();
    if (!painting_) return ShapeChanged();
    // Joins the many changes of one painting into a single later call. As the widget is its
    // context object, Qt drops the call if the widget is gone by then.
    if (!std::exchange(queued_, true)) {
      QMetaObject::invokeMethod(
          this,
          [this] {
            queued_ = false;
            tops_.clear();
            ShapeChanged();
          },
          Qt::QueuedConnection);
    }
  }

  int ColumnCount() const override { return int(Widths.size()); }
  int RowCount() const override { return int(Rows.size()); }
  int ColumnWidth(int column) const override { return Widths[size_t(column)]; }
  // A height of the row's own wins. Otherwise it is the default, or the tallest wrapped text plus
  // 6 for the 3 pixels left free above and below. In a column of 64 a text gets 54 to wrap in; if
  // it comes out 34 high, the row needs 40.
  int HeightOf(int row) const {
    const GridRow& shown = Rows[size_t(row)];
    if (shown.Height > 0) return shown.Height;
    int height = DefaultHeight;
    for (int column = 0; WordWrap && column < std::min(ColumnCount(), int(shown.Texts.size())); ++column) {
      height = std::max(height, fontMetrics()
                                        .boundingRect(QRect(0, 0, Widths[size_t(column)] - 2 * WrapMargin, 1),
                                                      Qt::TextWordWrap, shown.Texts[column])
                                        .height() +
                                    6);
    }
    return height;
  }

  // Also takes RowCount() as the row, which gives the height of the whole table.
  int RowTop(int row) const override { return Tops()[size_t(row)]; }
  // Rows of 20, 30 and 20 have the tops 0, 20, 50 and 70. For y = 25 the first top above it has
  // index 2, so the row is 1. From 70 on the result is RowCount(), one past the last row; a
  // negative y gives 0.
  int RowAtHeight(int y) const override {
    const std::vector<int>& tops = Tops();
    return std::max(0, int(std::upper_bound(tops.begin(), tops.end(), y) - tops.begin()) - 1);
  }

  CellPlace Current() const override { return Cursor; }

  // Moves the cursor only if the open editor can be finished and OnSelectCell agrees; a handler
  // that throws counts as a refusal. The present cell is granted without asking.
  bool GoTo(const CellPlace& cell) override {
    if (cell == Cursor) return true;
    if (!FinishEditing()) return false;
    bool allowed = true;
    if (Owner.OnSelectCell && !Guarded([&] { allowed = Owner.OnSelectCell(cell.Column, cell.Row); })) return false;
    if (!allowed || !Has(cell.Column, cell.Row)) return false;  // the handler may have made the table smaller
    UpdateRow(Cursor.Row);
    Cursor = cell;
    UpdateRow(Cursor.Row);
    return true;
  }

  void ClickedCell(const CellPlace&, Qt::KeyboardModifiers) override { Fire(Owner.OnClick, &Owner); }
  void DoubleClickedCell(const CellPlace&) override { Fire(Owner.OnDblClick, &Owner); }
  void ClickedTitle(int column) override { Guarded(Owner.OnTitleClick, column); }
  void SizeColumn(int column, int width) override {
    Widths[size_t(column)] = width;
    Reshape();
  }
  void MoveColumn(int from, int to) override {
    Owner.MoveColumn(from, to);
    Guarded(Owner.OnColumnMoved, from, to);
  }

  QString HintOf(const CellPlace& cell) override {
    // Without a handler, a text with a line break or one too wide for its cell becomes the hint;
    // with word wrap it stays empty.
    QString hint;
    if (Owner.OnCellHint) {
      Guarded([&] { hint = Owner.OnCellHint(cell.Column, cell.Row); });
    } else if (const QString text = WordWrap ? QString() : Owner.Cell(cell.Column, cell.Row);
               text.contains('\n') || !CellTextFits(fontMetrics(), CellArea(cell.Column, cell.Row), text)) {
      hint = text;
    }
    return hint;
  }

  bool CanEdit(const CellPlace&) override { return Editing; }
  QString EditedText(const CellPlace& cell) override { return Owner.Cell(cell.Column, cell.Row); }
  void StoreText(const CellPlace& cell, const QString& text) override {
    if (text == Owner.Cell(cell.Column, cell.Row)) return;
    // Stored before the event, so that the handler finds the new text in the table. SetCell itself
    // fires nothing, so filling cells from code does not raise OnEdited.
    Owner.SetCell(cell.Column, cell.Row, text);
    if (Owner.OnEdited) Owner.OnEdited(cell.Column, cell.Row, text);
  }

  void PaintCell(QPainter& painter, const CellPlace& cell, const QRect& area) override {
    const bool fixed = cell.Column < FixedColumns || cell.Row < FixedRows;
    const bool selected = !fixed && cell.Row == Cursor.Row && (RowSelect || cell.Column == Cursor.Column);
    if (Owner.OnDrawCell && !drawingFailed_) {  // a handler that fails would show a message for each cell
      const QScopedValueRollback<bool> painting(painting_, true);
      // Set before the call and cleared only when the handler returns. One that throws leaves it
      // set, and from then on the grid draws its cells itself.
      drawingFailed_ = true;
      const DrawnCell drawn{ cell.Column, cell.Row, area, fixed, selected, selected && hasFocus() };
      PaintItem(painter, Owner,
                [&](Canvas& canvas, const DrawnItem&) { Owner.OnDrawCell(canvas, drawn), drawingFailed_ = false; }, {});
      return;
    }
    const GridColors& colors = Shades();
    painter.fillRect(area, fixed      ? colors.Title
                           : selected ? (hasFocus() ? colors.Selected : colors.Unfocused)
                                      : ScreenColor(Softened(Owner.Ground())));
    painter.setPen(fixed ? colors.TitleText : ScreenColor(Owner.Ink()));
    if (WordWrap) {
      painter.drawText(area.adjusted(WrapMargin, 3, -WrapMargin, -3),
                       Qt::TextWordWrap | (HeightOf(cell.Row) > DefaultHeight ? Qt::AlignTop : Qt::AlignVCenter),
                       Owner.Cell(cell.Column, cell.Row));
    } else {
      DrawCellText(painter, area, Owner.Cell(cell.Column, cell.Row), Qt::AlignLeft);
    }
    if (selected && !RowSelect && hasFocus()) {
      painter.setPen(colors.Accent);
      // A pen of one pixel draws at x + width: in an area 64 wide the right line falls on 62 and
      // leaves 63 free.
      painter.drawRect(area.adjusted(0, 0, -2, -2));
    }
  }

 private:
  // Summed when first needed, as wrapped rows have to be measured. Whoever changes widths, heights
  // or wrapped texts must go through Reshape, or old positions stay in use.
  const std::vector<int>& Tops() const {
    if (tops_.empty()) {
      tops_.push_back(0);
      for (int row = 0; row < RowCount(); ++row) tops_.push_back(tops_.back() + HeightOf(row));
    }
    return tops_;
  }

  mutable std::vector<int> tops_;  // of all rows, and the height of the whole; empty = to be summed again
  bool painting_ = false, queued_ = false, drawingFailed_ = false;
};

StringGrid::StringGrid(const QString& name, TForm* owner) : TControl(name, owner), parts_(new StringGridParts(*this)) {
  Attach(parts_);
  plainDblClick_ = false;
}

void StringGrid::Leaving() {
  parts_->StoreTyped();
  parts_->DropEditor();
}

void StringGrid::Scaled(double factor) {
  const auto scale = [factor](int& size) { size = int(std::lround(size * factor)); };
  for (int& width : parts_->Widths) scale(width);
  // Rows on the default height hold 0, which scaling leaves at 0, so they go on following it.
  for (GridRow& row : parts_->Rows) scale(row.Height);
  scale(parts_->DefaultHeight);
  parts_->Reshape();
}

// ---- cells

int StringGrid::ColumnCount() const { return parts_->ColumnCount(); }
int StringGrid::RowCount() const { return parts_->RowCount(); }

void StringGrid::SetColumnCount(int count) {
  parts_->DropEditor();
  parts_->Widths.resize(size_t(std::max(1, count)), 64);
  for (GridRow& row : parts_->Rows) {
    // Cut off for good: columns added again later start empty.
    if (row.Texts.size() > ColumnCount()) row.Texts.resize(ColumnCount());
    if (int(row.Objects.size()) > ColumnCount()) row.Objects.resize(size_t(ColumnCount()));
  }
  parts_->Cursor.Column = std::min(parts_->Cursor.Column, ColumnCount() - 1);
  parts_->Reshape();
}

void StringGrid::SetRowCount(int count) {
  parts_->DropEditor();
  parts_->Rows.resize(size_t(std::max(1, count)));
  parts_->Cursor.Row = std::min(parts_->Cursor.Row, RowCount() - 1);
  parts_->Reshape();
}

void StringGrid::SetFixed(int columns, int rows) {
  parts_->FixedColumns = columns;
  parts_->FixedRows = rows;
  // The cursor goes to the first cell that is not fixed, without asking OnSelectCell. The minimum
  // keeps it inside a small table: one row, itself fixed, gives row 0.
  parts_->Cursor = { std::min(columns, ColumnCount() - 1), std::min(rows, RowCount() - 1) };
  parts_->Reshape();
}

int StringGrid::FixedColumns() const { return parts_->FixedColumns; }
int StringGrid::FixedRows() const { return parts_->FixedRows; }
QString StringGrid::Cell(int column, int row) const {
  return parts_->Has(column, row) ? parts_->Rows[size_t(row)].Texts.value(column) : QString();
}

void StringGrid::SetCell(int column, int row, const QString& text) {
  if (!parts_->Has(column, row) || Cell(column, row) == text) return;
  QStringList& texts = parts_->Rows[size_t(row)].Texts;
  if (texts.size() <= column) texts.resize(column + 1);
  texts[column] = text;
  // With word wrap the row may need another height, which shifts all below it; otherwise
  // repainting this one is enough.
  parts_->WordWrap ? parts_->Reshape() : parts_->UpdateRow(row);
}

QStringList StringGrid::RowTexts(int row) const {
  QStringList texts;
  for (int column = 0; column < ColumnCount(); ++column) texts += Cell(column, row);
  return texts;
}

void StringGrid::SetRowTexts(int row, const QStringList& texts) {
  for (int column = 0; column < ColumnCount(); ++column) SetCell(column, row, texts.value(column));
}

// Even reading makes room for the cell. The reference points into the row's vector, so asking for
// a cell further right in that row, or changing the shape, may leave it dangling.
std::any& StringGrid::Object(int column, int row) {
  if (!parts_->Has(column, row)) throw Error(QString("Tabulka %1 nemá buňku %2, %3.").arg(Name).arg(column).arg(row));
  std::vector<std::any>& objects = parts_->Rows[size_t(row)].Objects;
  if (int(objects.size()) <= column) objects.resize(size_t(column) + 1);
  return objects[size_t(column)];
}

void StringGrid::ClearCells() {
  parts_->DropEditor();
  for (GridRow& row : parts_->Rows) row = { {}, {}, row.Height };
  parts_->viewport()->update();
}

// ---- cursor and view

int StringGrid::Column() const { return parts_->Cursor.Column; }
int StringGrid::Row() const { return parts_->Cursor.Row; }

void StringGrid::Select(int column, int row) {
  // GoTo grants the present cell, too, so selecting it again scrolls it back into view.
  if (parts_->Has(column, row) && parts_->GoTo({ column, row })) parts_->ShowCell({ column, row });
}

int StringGrid::TopRow() const {
  // Rows scroll beneath the fixed ones, so the top row begins where these end. With rows of 20,
  // one of them fixed and the bar at 40, 40 + 20 = 60 is row 3; SetTopRow(3) sets 60 - 20 = 40
  // again. SetFixed accepts more rows than exist, hence the minimum.
  return parts_->RowAtHeight(parts_->verticalScrollBar()->value() + parts_->RowTop(std::min(FixedRows(), RowCount())));
}
void StringGrid::SetTopRow(int row) {
  if (parts_->Has(0, row))
    parts_->verticalScrollBar()->setValue(parts_->RowTop(row) - parts_->RowTop(std::min(FixedRows(), RowCount())));
}

QPoint StringGrid::CellAt(const QPoint& point) const {
  const CellPlace cell = parts_->CellAt(parts_->viewport()->mapFromParent(point));
  return { cell.Column, cell.Row };
}

// ---- shape

int StringGrid::ColumnWidth(int column) const { return parts_->Has(column, 0) ? parts_->ColumnWidth(column) : 0; }
void StringGrid::SetColumnWidth(int column, int width) {
  if (!parts_->Has(column, 0) || ColumnWidth(column) == width) return;
  parts_->Widths[size_t(column)] = std::max(0, width);
  parts_->Reshape();
}

int StringGrid::RowHeight(int row) const { return parts_->Has(0, row) ? parts_->HeightOf(row) : 0; }
void StringGrid::SetRowHeight(int row, int height) {
  // This also lets OnDrawCell ask for the same height at each painting: once it is set, no new
  // Reshape follows.
  if (!parts_->Has(0, row) || RowHeight(row) == height) return;
  // At least 1, because 0 stands for the default height.
  parts_->Rows[size_t(row)].Height = std::max(1, height);
  parts_->Reshape();
}

void StringGrid::SetDefaultRowHeight(int height) {
  parts_->DefaultHeight = std::max(1, height);
  for (GridRow& row : parts_->Rows) row.Height = 0;
  parts_->Reshape();
}

void StringGrid::SetRowSelect(bool wholeRows) { parts_->RowSelect = wholeRows; }
void StringGrid::SetEditing(bool editing) { parts_->Editing = editing; }
void StringGrid::SetColumnsMovable(bool movable) { parts_->ColumnsMovable = movable; }
void StringGrid::SetColumnsSizable(bool sizable) { parts_->ColumnsSizable = sizable; }
void StringGrid::SetLines(bool shown) { parts_->Lines = shown; }
void StringGrid::SetWordWrap(bool wrap) {
  parts_->WordWrap = wrap;
  parts_->Reshape();
}

// ---- moving and sorting

template <class Sequence>
static void MoveItem(Sequence& items, int from, int to) {
  // The items in between shift by one: in a, b, c, d, moving 0 to 2 gives b, c, a, d, and moving 3
  // to 1 gives a, d, b, c.
  if (from < to) std::rotate(items.begin() + from, items.begin() + from + 1, items.begin() + to + 1);
  if (to < from) std::rotate(items.begin() + to, items.begin() + from, items.begin() + from + 1);
}

void StringGrid::MoveColumn(int from, int to) {
  if (!parts_->Has(from, 0) || !parts_->Has(to, 0) || !parts_->FinishEditing()) return;
  MoveItem(parts_->Widths, from, to);
  for (GridRow& row : parts_->Rows) {
    // Short rows are filled up first, as the rotation would otherwise run past their end.
    row.Texts.resize(ColumnCount());
    row.Objects.resize(size_t(ColumnCount()));
    MoveItem(row.Texts, from, to);
    MoveItem(row.Objects, from, to);
  }
  parts_->Reshape();
}

void StringGrid::MoveRow(int from, int to) {
  if (!parts_->Has(0, from) || !parts_->Has(0, to) || !parts_->FinishEditing()) return;
  MoveItem(parts_->Rows, from, to);
  parts_->Reshape();
}

void StringGrid::InsertRow(int row) {
  // A row equal to RowCount() appends. The cursor keeps its number, so after an insertion at or
  // above it, it stands on another row's texts.
  if (row < 0 || row > RowCount() || !parts_->FinishEditing()) return;
  parts_->Rows.insert(parts_->Rows.begin() + row, GridRow());
  parts_->Reshape();
}

void StringGrid::DeleteRow(int row) {
  if (!parts_->Has(0, row) || RowCount() == 1) return;
  parts_->DropEditor();
  parts_->Rows.erase(parts_->Rows.begin() + row);
  // Only deleting at the end of the table pulls the cursor up; otherwise its number stays the
  // same.
  parts_->Cursor.Row = std::min(parts_->Cursor.Row, RowCount() - 1);
  parts_->Reshape();
}

// Sort keys are built once per row and not at each comparison. Equal texts in the column are
// ordered by the whole row; rows equal throughout keep their order, which descending turns round,
// too.
void StringGrid::SortRows(int column, bool descending) {
  if (!parts_->FinishEditing()) return;
  struct Key {
    QByteArray Text, Whole;
    int Row;
  };
  std::vector<Key> keys;
  for (int row = FixedRows(); row < RowCount(); ++row)
    keys.push_back({ CzechSortKey(Cell(column, row).toUtf8()), CzechSortKey(RowTexts(row).join('\t').toUtf8()), row });
  std::stable_sort(keys.begin(), keys.end(),
                   [](const Key& a, const Key& b) { return std::tie(a.Text, a.Whole) < std::tie(b.Text, b.Whole); });
  if (descending) std::reverse(keys.begin(), keys.end());
  std::vector<GridRow> sorted;
  // Whole rows move, with their objects and heights. They go to a vector of their own first, since
  // writing in place would overwrite rows still to be moved. Below one fixed row, the texts c, a,
  // b are taken in the order 2, 3, 1, so that row 1 then holds a.
  for (const Key& key : keys) sorted.push_back(std::move(parts_->Rows[size_t(key.Row)]));
  std::move(sorted.begin(), sorted.end(), parts_->Rows.begin() + FixedRows());
  parts_->Reshape();
}
