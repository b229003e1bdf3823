/*
 * Shows a list of items with columns, tick boxes and pictures, drawn by a grid surface instead of
 * one widget per item. TListView is what windows call; it keeps columns, items and settings in
 * ListParts, which answers the grid's questions about sizes, clicks, keys, dragging and painting.
 * ListParts owns the items, and each item points back to its list to ask for a repaint. Added and
 * removed items are announced by a queued call, so code that needs the new shape at once must call
 * ShapeChanged first. Handlers of the window mostly run through Guarded or Fire.
 */
#include "platform/ui/list_view.h"

#include <QImage>
#include <QKeyEvent>
#include <QPainter>

#include "platform/sql/czech_order.h"
#include "platform/ui/grid_surface.h"
#include "platform/ui/tree_view.h"
#include "platform/ui/widget_support.h"

static constexpr int PictureRoom = 20;  // of a tick box or a picture, pixels at 100 %

namespace {
struct ListColumn {
  QString Caption = {};
  int Width = 100;
  Align Side = Align::Left;
};
}  // namespace

// Grid rows count the title row, if there is one, while Rows does not. ItemOf and RowOf translate
// between the two, so other code should not index Rows by a grid row.
struct ListParts : GridSurface {  // declared in the header
  TListView& Owner;
  std::vector<ListColumn> Columns;
  // Held by pointer so that references given out by Add, and Cursor, stay valid when items are
  // inserted or sorted.
  std::vector<std::unique_ptr<ListItem>> Rows;
  // An item of Rows or null; it must be cleared before its item is destroyed.
  ListItem* Cursor = nullptr;
  bool Ticks = false, MultiSelect = false, Sorted = false, Dragging = false;

  explicit ListParts(TListView& owner) : Owner(owner) {
    FixedColumns = FixedRows = 0;
    RowSelect = true;
    TypingEdits = ColumnsMovable = Lines = false;
    ShapeChanged();
  }

  void Changed() {  // filling adds thousands of items
    // Only the first call before the queue runs posts an event; the rest find the flag set. It is
    // cleared before ShapeChanged, so a change made during that call is queued anew.
    if (std::exchange(queued_, true)) return;
    QMetaObject::invokeMethod(
        this,
        [this] {
          queued_ = false;
          ShapeChanged();
        },
        Qt::QueuedConnection);
  }

  int Scaled(int pixels) const { return int(std::lround(pixels * ScaleOf(Owner))); }
  // Null for the title row and for rows outside the list. With a title, row 1 is Rows[0].
  ListItem* ItemOf(int row) const {
    return row >= FixedRows && row < RowCount() ? Rows[size_t(row - FixedRows)].get() : nullptr;
  }
  // Searches from the start, so its cost grows with the list; -1 for null or an unknown item.
  int RowOf(const ListItem* item) const {
    const auto found = std::find_if(Rows.begin(), Rows.end(), [=](const auto& row) { return row.get() == item; });
    return found == Rows.end() ? -1 : int(found - Rows.begin()) + FixedRows;
  }

  // A list without columns still has one to draw its captions in, as wide as the viewport.
  int ColumnCount() const override { return std::max(1, int(Columns.size())); }
  int RowCount() const override { return int(Rows.size()) + FixedRows; }
  int ColumnWidth(int column) const override {
    const int width = Columns.empty() ? 0 : Columns[size_t(column)].Width;
    if (column < ColumnCount() - 1) return width;
    int before = 0;  // the last column takes the rest
    for (int i = 0; i < column; ++i) before += Columns[size_t(i)].Width;
    // Columns of 100 and 100 in a viewport of 300 give the last one 200. If the others leave too
    // little, it keeps its own width.
    return std::max(width, viewport()->width() - before);
  }
  int RowHeight() const { return fontMetrics().height() * 4 / 3; }
  int RowTop(int row) const override { return row * RowHeight(); }
  // May lie behind the last row; ItemOf then gives null.
  int RowAtHeight(int y) const override { return std::max(0, y) / RowHeight(); }
  CellPlace Current() const override { return { 0, RowOf(Cursor) }; }

  bool GoTo(const CellPlace& cell) override {
    SetCursor(ItemOf(cell.Row));
    return true;
  }

  void SetCursor(ListItem* item) {
    // Keeps OnSelect from firing again for the same item, also when both are null.
    if (item == Cursor) return;
    Cursor = item;
    // In a list with single choice the selection follows the cursor. For null the row is -1, which
    // finds no item, so everything is deselected.
    if (!MultiSelect) SelectOnly({ RowOf(item) });
    viewport()->update();
    Guarded(Owner.OnSelect, item);
  }

  void SelectOnly(const std::vector<int>& rows) {
    for (const auto& item : Rows) item->selected_ = false;
    for (const int row : rows) {
      if (ListItem* item = ItemOf(row)) item->selected_ = true;
    }
    viewport()->update();
  }

  // Settles the selection after a click or key in a list with multiple choice; single choice is
  // done in SetCursor. The rows selected before are collected first, as SelectOnly wipes all
  // marks.
  void Chosen(Qt::KeyboardModifiers modifiers, bool byMouse) override {
    if (!MultiSelect || !Cursor) return;
    std::vector<int> selected;
    for (int row = FixedRows; row < RowCount(); ++row) {
      if (ItemOf(row)->selected_) selected.push_back(row);
    }
    const int now = RowOf(Cursor);
    SelectOnly(ChosenRows(selected, anchor_, now, modifiers, byMouse));
    // The anchor stays while Shift is held: after a click on row 2, Shift clicks on 5 and then 3
    // both start from 2.
    if (anchor_ < 0 || !(modifiers & Qt::ShiftModifier)) anchor_ = now;
  }

  // Without ticks the width is 0, so no click falls inside, but the left margin still counts for
  // TextArea.
  QRect TickArea(const QRect& cell) const {
    return QRect(cell.left() + Scaled(3), cell.top(), Ticks ? Scaled(PictureRoom) : 0, cell.height());
  }

  void ClickedCell(const CellPlace& cell, Qt::KeyboardModifiers) override {
    ListItem* item = ItemOf(cell.Row);
    // A click on the tick box reports OnCheck first and then OnClick, like a click elsewhere in
    // the row.
    if (item && cell.Column == 0 && TickArea(CellArea(0, cell.Row)).contains(Pressed()))
      item->SetChecked(!item->checked_);
    Fire(Owner.OnClick, &Owner);
  }
  void DoubleClickedCell(const CellPlace& cell) override {
    // Two quick clicks on a tick box are two clicks: the second one takes the tick back and no
    // OnDblClick follows.
    if (cell.Column == 0 && TickArea(CellArea(0, cell.Row)).contains(Pressed())) return ClickedCell(cell, {});
    Fire(Owner.OnDblClick, &Owner);
  }
  void ClickedTitle(int column) override { Guarded(Owner.OnColumnClick, column); }
  void SizeColumn(int column, int width) override {
    if (!Columns.empty()) Columns[size_t(column)].Width = width;
    ShapeChanged();
  }

  // True means that the key is used up. Ctrl+Space marks the current item in a list with multiple
  // choice, and Space alone ticks it if ticks are shown; otherwise the grid gets the key.
  bool PressedKey(QKeyEvent* event) override {
    if (event->key() == Qt::Key_Space && Cursor) {
      if (event->modifiers() == Qt::ControlModifier && MultiSelect)
        return Cursor->SetSelected(!Cursor->selected_), true;
      if (event->modifiers() == Qt::NoModifier && Ticks) return Cursor->SetChecked(!Cursor->checked_), true;
    }
    if (!event->matches(QKeySequence::SelectAll) || !MultiSelect) return false;
    for (const auto& item : Rows) item->selected_ = true;
    viewport()->update();
    return true;
  }
  QString SoughtText(int row) override { return ItemOf(row) ? ItemOf(row)->Caption() : QString(); }
  QString EditedText(const CellPlace& cell) override {
    // Gives the whole row with tabs between its texts, whichever column was asked for.
    return ItemOf(cell.Row) ? ItemOf(cell.Row)->texts_.join('\t') : QString();
  }

  bool CanDragRow(int) override { return Dragging; }
  bool CanTake(GridSurface& source, int row) override {
    bool taken = false;
    TControl* from = ControlOf(&source);
    // Taken only if the source is a known control and the handler agrees without failing. Over
    // free space the handler gets a null item.
    return from && Owner.OnDragOver && Guarded([&] { taken = Owner.OnDragOver(*from, ItemOf(row)); }) && taken;
  }
  void Take(GridSurface& source, int row) override {
    TControl* from = ControlOf(&source);
    Guarded([&] {
      if (Owner.OnDrop) Owner.OnDrop(*from, ItemOf(row));
    });
  }

  QRect TextArea(const CellPlace& cell, const QRect& area) const {
    const ListItem* item = ItemOf(cell.Row);
    // Only the first column of an item starts further right: at 100 % by 3 for the margin, 20 for
    // the tick box and 20 for the picture, 43 in all. Title cells keep their full area.
    const int before = cell.Column > 0 || !item ? 0
                                                : TickArea(area).right() + 1 - area.left() +
                                                      (item->image_ >= 0 && Owner.Images ? Scaled(PictureRoom) : 0);
    return area.adjusted(before, 0, 0, 0);
  }

  QString HintOf(const CellPlace& cell) override {
    const ListItem* item = ItemOf(cell.Row);
    const QString text = item ? item->Text(cell.Column) : QString();
    // A hint appears only for text that is cut off, measured in the same area in which it is
    // painted.
    return CellTextFits(fontMetrics(), TextArea(cell, CellArea(cell.Column, cell.Row)), text) ? QString() : text;
  }

  // Paints in layers: ground, selection, tick box and picture, text, cursor lines. Title cells
  // return early, as they have no item.
  void PaintCell(QPainter& painter, const CellPlace& cell, const QRect& area) override {
    const GridColors& colors = Shades();
    const ListColumn column = Columns.empty() ? ListColumn() : Columns[size_t(cell.Column)];
    const auto side = column.Side == Align::Right    ? Qt::AlignRight
                      : column.Side == Align::Center ? Qt::AlignHCenter
                                                     : Qt::AlignLeft;
    if (cell.Row < FixedRows) {
      painter.fillRect(area, colors.Title);
      painter.setPen(colors.TitleText);
      return DrawCellText(painter, area, column.Caption, side);
    }
    const ListItem& item = *ItemOf(cell.Row);
    Color ground = Owner.Ground(), ink = Owner.Ink();
    // Once the handler has failed it is not called again for this list, or each repaint would fail
    // anew for every cell.
    if (Owner.OnItemColors && !colorsFailed_)
      colorsFailed_ = !Guarded([&] { Owner.OnItemColors(item, cell.Column, ground, ink); });
    painter.fillRect(area, ScreenColor(Softened(ground)));
    // An item in the usual colour gets the plain selection colour. One with a colour of its own is
    // only tinted, so that its colour can still be told.
    if (item.selected_)
      painter.fillRect(area, ground == Owner.Ground() ? (hasFocus() ? colors.Selected : colors.Unfocused)
                                                      : Mixed(ScreenColor(Softened(ground)), colors.Accent, 0.18));
    const QRect text = TextArea(cell, area);
    if (cell.Column == 0) {
      if (Ticks) DrawMark(painter, TickArea(area), item.checked_ ? Mark::Ticked : Mark::Empty);
      if (item.image_ >= 0 && Owner.Images) {
        const int size = Scaled(16);
        painter.setRenderHint(QPainter::SmoothPixmapTransform);
        // The picture stands left of the text: with the text at 43 and a size of 16 it starts at
        // 25, behind the tick box that ends at 23.
        painter.drawImage(QRect(text.left() - size - Scaled(2), text.center().y() - size / 2, size, size),
                          Owner.Images(item.image_));
      }
    }
    painter.setPen(InkOn(ScreenColor(Softened(ground)), ink));
    DrawCellText(painter, text, item.Text(cell.Column), side);
    // With multiple choice the cursor may stand on an item that is not selected, so it gets lines
    // of its own.
    if (&item != Cursor || !MultiSelect || !hasFocus()) return;
    painter.setPen(colors.Accent);
    painter.drawLine(area.topLeft(), area.topRight());
    painter.drawLine(area.bottomLeft(), area.bottomRight());
  }

  // The last column depends on the width of the viewport, just as the row height depends on the
  // font.
  void resizeEvent(QResizeEvent*) override { ShapeChanged(); }
  void changeEvent(QEvent* event) override {
    GridSurface::changeEvent(event);
    if (event->type() == QEvent::FontChange) ShapeChanged();
  }

 private:
  // The grid row where a range begins; -1 before the first choice.
  int anchor_ = -1;
  bool queued_ = false, colorsFailed_ = false;
};

// ---- items

void ListItem::SetText(int column, const QString& text) {
  // Missing texts up to this column are filled with empty ones. The item keeps its place, in a
  // sorted list too.
  if (texts_.size() <= column) texts_.resize(column + 1);
  texts_[column] = text;
  list_->parts_->viewport()->update();
}

void ListItem::SetChecked(bool checked) {
  // The new state is stored before OnCheck runs, so a handler sees it and may set the same value
  // without a second event.
  if (std::exchange(checked_, checked) == checked) return;
  list_->parts_->viewport()->update();
  Guarded([this] {
    if (list_->OnCheck) list_->OnCheck(*this);
  });
}

void ListItem::SetImage(int index) {
  image_ = index;
  list_->parts_->viewport()->update();
}

bool ListItem::Selected() const { return selected_; }

void ListItem::SetSelected(bool selected) {
  // With single choice, selecting means moving the cursor, which deselects the others and fires
  // OnSelect. Deselecting only clears the mark and leaves the cursor where it is.
  if (selected && !list_->parts_->MultiSelect) return list_->parts_->SetCursor(this);
  selected_ = selected;
  list_->parts_->viewport()->update();
}

// Counts from 0 whether or not a title is shown.
int ListItem::Index() const { return list_->parts_->RowOf(this) - list_->parts_->FixedRows; }

// ---- the list

TListView::TListView(const QString& name, TForm* owner) : TControl(name, owner), parts_(new ListParts(*this)) {
  Attach(parts_);
  plainDblClick_ = false;
}

void TListView::Scaled(double factor) {
  for (ListColumn& column : parts_->Columns) column.Width = int(std::lround(column.Width * factor));
  parts_->ShapeChanged();
}

void TListView::AddColumn(const QString& caption, int width, Align align) {
  // The first column brings the title row. Later ones leave it alone, so SetHeader(false) holds
  // once a column exists.
  if (parts_->Columns.empty()) parts_->FixedRows = 1;
  parts_->Columns.push_back({ caption, width, align });
  parts_->ShapeChanged();
}

void TListView::ClearColumns() {
  parts_->Columns.clear();
  parts_->FixedRows = 0;
  parts_->ShapeChanged();
}

int TListView::ColumnCount() const { return int(parts_->Columns.size()); }
int TListView::ColumnWidth(int column) const { return parts_->Columns.at(size_t(column)).Width; }
// An unknown column throws std::out_of_range, and a negative width becomes 0.
void TListView::SetColumnWidth(int column, int width) {
  parts_->Columns.at(size_t(column)).Width = std::max(0, width);
  parts_->ShapeChanged();
}

static int CompareCaptions(const ListItem& a, const ListItem& b) {
  return CompareCzech(a.Caption().toUtf8(), b.Caption().toUtf8());
}

// A negative or too large index adds at the end; in a sorted list the index is ignored. Equal
// captions stay in the order in which they were added, since upper_bound finds the place behind
// them.
ListItem& TListView::Add(const QStringList& texts, int index) {
  std::unique_ptr<ListItem> item(new ListItem);
  item->list_ = this;
  item->texts_ = texts;
  auto& rows = parts_->Rows;
  auto place = index < 0 || index > int(rows.size()) ? rows.end() : rows.begin() + index;
  if (parts_->Sorted)
    place = std::upper_bound(rows.begin(), rows.end(), item,
                             [](const auto& a, const auto& b) { return CompareCaptions(*a, *b) < 0; });
  // May stand before the insertion because the grid is told only later, from the event queue.
  parts_->Changed();
  return **rows.insert(place, std::move(item));
}

// The index is read and the cursor cleared while the item still exists; the reference is dead
// after erase. If it was the current item, the next one takes over, or the one before at the end:
// of five items, deleting index 4 selects 3. An emptied list fires no OnSelect.
void TListView::Delete(ListItem& item) {
  const int index = item.Index();
  const bool current = parts_->Cursor == &item;
  if (current) parts_->Cursor = nullptr;
  parts_->Rows.erase(parts_->Rows.begin() + index);
  parts_->Changed();
  if (current) SetItemIndex(std::min(index, Count() - 1));
}

void TListView::Clear() {
  // Set directly, so clearing does not fire OnSelect.
  parts_->Cursor = nullptr;
  parts_->Rows.clear();
  parts_->Changed();
}

void TListView::Exchange(int first, int second) {
  // Only the pointers change places, so cursor, ticks and selection move with their items. An
  // index outside the list throws.
  std::swap(parts_->Rows.at(size_t(first)), parts_->Rows.at(size_t(second)));
  parts_->viewport()->update();
}

const std::vector<std::unique_ptr<ListItem>>& TListView::ListItems() const { return parts_->Rows; }
ListItem* TListView::Current() const { return parts_->Cursor; }
int TListView::ItemIndex() const { return parts_->Cursor ? parts_->Cursor->Index() : -1; }

void TListView::SetItemIndex(int index) {
  parts_->SetCursor(index >= 0 && index < Count() ? ListItems()[size_t(index)].get() : nullptr);
  // Items added just before may still wait for their queued call, so the grid learns its shape
  // here before it scrolls to the row.
  parts_->ShapeChanged();
  parts_->ShowCell(parts_->Current());
}

std::vector<ListItem*> TListView::SelectedItems() const {
  std::vector<ListItem*> items;
  for (const auto& item : ListItems()) {
    if (item->selected_) items.push_back(item.get());
  }
  return items;
}

ListItem* TListView::ItemAt(const QPoint& point) const {
  // The point is in the coordinates of the viewport's parent. The title row and free space give
  // null.
  return parts_->ItemOf(parts_->CellAt(parts_->viewport()->mapFromParent(point)).Row);
}

void TListView::SetTicks(bool shown) {
  parts_->Ticks = shown;
  Repaint();
}
void TListView::SetMultiSelect(bool several) { parts_->MultiSelect = several; }

void TListView::SetSorted(bool sorted) {
  parts_->Sorted = sorted;
  // Sorting moves only the pointers, so the cursor stays on its item. Switching off keeps the
  // present order and lets Add follow its index again.
  if (sorted)
    std::stable_sort(parts_->Rows.begin(), parts_->Rows.end(),
                     [](const auto& a, const auto& b) { return CompareCaptions(*a, *b) < 0; });
  parts_->viewport()->update();
}

void TListView::SetHeader(bool shown) {
  parts_->FixedRows = shown ? 1 : 0;
  parts_->ShapeChanged();
}
void TListView::SetDragging(bool dragging) { parts_->Dragging = dragging; }
