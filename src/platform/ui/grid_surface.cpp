#include "platform/ui/grid_surface.h"

#include <QApplication>
#include <QMouseEvent>
#include <QPainter>
#include <QScrollBar>
#include <QToolTip>

#include "platform/ui/second_click.h"
#include "platform/ui/widget_support.h"

static constexpr int HintSeconds = 60;
static constexpr int NarrowestColumn = 8;  // by the mouse: a column of width 0 would be hidden for good

GridSurface::GridSurface() {
  setFocusPolicy(Qt::StrongFocus);
  setAttribute(Qt::WA_InputMethodEnabled);
  viewport()->setAttribute(Qt::WA_OpaquePaintEvent);
  viewport()->setMouseTracking(true);
  QScrollBar* bar = verticalScrollBar();
  connect(bar, &QScrollBar::actionTriggered, this, [this, bar] {
    const bool down = bar->sliderPosition() > bar->value() && !bar->isSliderDown();
    bar->setSliderPosition(WholeRows(bar->sliderPosition(), down));
  });
}

// The nearest scroll position, further down or up, at which a whole row stands under the titles. A very high row is
// scrolled through.
int GridSurface::WholeRows(int scrolled, bool down) const {
  const int fixed = RowTop(std::min(FixedRows, RowCount())), row = RowAtHeight(scrolled + fixed);
  if (scrolled <= 0 || row >= RowCount() || RowTop(row) == scrolled + fixed) return scrolled;
  if (RowTop(row + 1) - RowTop(row) > (viewport()->height() - fixed) / 2) return scrolled;
  return RowTop(down ? row + 1 : row) - fixed;
}

// ---- places

int GridSurface::ColumnLeft(int column) const {
  return edges_[size_t(column)] - (column >= FixedColumns ? horizontalScrollBar()->value() : 0);
}
int GridSurface::RowY(int row) const { return RowTop(row) - (row >= FixedRows ? verticalScrollBar()->value() : 0); }

QRect GridSurface::CellArea(int column, int row) const {
  if (column < 0 || row < 0 || column >= int(edges_.size()) - 1 || row >= RowCount()) return {};
  return QRect(ColumnLeft(column), RowY(row), edges_[size_t(column) + 1] - edges_[size_t(column)],
               RowTop(row + 1) - RowTop(row));
}

QRect GridSurface::VisibleArea(int column, int row) const {
  QRect part = viewport()->rect();
  if (column >= FixedColumns) part.setLeft(edges_[size_t(std::min(FixedColumns, int(edges_.size()) - 1))]);
  if (row >= FixedRows) part.setTop(RowTop(std::min(FixedRows, RowCount())));
  return CellArea(column, row) & part;
}

int GridSurface::ColumnAt(int x) const {
  const int fixed = std::min(FixedColumns, int(edges_.size()) - 1);
  if (x >= edges_[size_t(fixed)]) x += horizontalScrollBar()->value();
  const auto edge = std::upper_bound(edges_.begin(), edges_.end(), x);
  return edge == edges_.end() ? -1 : int(edge - edges_.begin()) - 1;
}

CellPlace GridSurface::CellAt(const QPoint& point) const {
  const int fixed = RowTop(std::min(FixedRows, RowCount()));
  const int row = RowAtHeight(point.y() < fixed ? point.y() : point.y() + verticalScrollBar()->value());
  return { ColumnAt(point.x()), row < RowCount() ? row : -1 };
}

void GridSurface::ShapeChanged() {
  edges_.resize(size_t(ColumnCount()) + 1);
  for (int i = 0; i < ColumnCount(); ++i) edges_[size_t(i) + 1] = edges_[size_t(i)] + ColumnWidth(i);
  SetRanges();
  PlaceEditor();
  viewport()->update();
  ColumnsShifted();
}

void GridSurface::SetRanges() {
  const int rows = RowCount(), columns = int(edges_.size()) - 1;
  const int height = viewport()->height(), width = viewport()->width();
  const int fixedHeight = RowTop(std::min(FixedRows, rows)),
            fixedWidth = edges_[size_t(std::min(FixedColumns, columns))];
  verticalScrollBar()->setRange(0, WholeRows(std::max(0, RowTop(rows) - height), true));
  verticalScrollBar()->setPageStep(std::max(1, height - fixedHeight));
  verticalScrollBar()->setSingleStep(rows > FixedRows ? RowTop(FixedRows + 1) - fixedHeight : 20);
  horizontalScrollBar()->setRange(0, std::max(0, edges_.back() - width));
  horizontalScrollBar()->setPageStep(std::max(1, width - fixedWidth));
  horizontalScrollBar()->setSingleStep(40);
}

void GridSurface::ShowCell(const CellPlace& cell) {
  const auto show = [](QScrollBar* bar, int from, int to, int fixed, int room) {  // not scrolled
    if (to - bar->value() > room) bar->setValue(to - room);
    if (from - bar->value() < fixed) bar->setValue(from - fixed);
  };
  if (cell.Row >= FixedRows && cell.Row < RowCount()) {
    show(verticalScrollBar(), RowTop(cell.Row), RowTop(cell.Row + 1), RowTop(FixedRows), viewport()->height());
    verticalScrollBar()->setValue(WholeRows(verticalScrollBar()->value(), true));
  }
  if (cell.Column >= FixedColumns && cell.Column < int(edges_.size()) - 1) {
    show(horizontalScrollBar(), edges_[size_t(cell.Column)], edges_[size_t(cell.Column) + 1],
         edges_[size_t(FixedColumns)], viewport()->width());
  }
}

int GridSurface::RowsInView() const {
  const int top = verticalScrollBar()->value(), fixed = RowTop(std::min(FixedRows, RowCount()));
  return std::max(1, RowAtHeight(top + viewport()->height() - 1) - RowAtHeight(top + fixed));
}

void GridSurface::UpdateRow(int row) {
  if (row < 0 || row >= RowCount()) return;
  viewport()->update(QRect(0, RowY(row) - 1, viewport()->width(), RowTop(row + 1) - RowTop(row) + 2));
}

void GridSurface::resizeEvent(QResizeEvent* event) {
  const int row = Current().Row, scrolled = verticalScrollBar()->value();
  const bool inView = row >= FixedRows && row < RowCount() && RowTop(row) - scrolled >= RowTop(FixedRows) &&
                      RowTop(row + 1) - scrolled <= event->oldSize().height();
  SetRanges();
  PlaceEditor();
  if (inView) ShowCell({ -1, row });  // also when the other scroll bar takes its place
}

// The current row may have been chosen before there was a size.
void GridSurface::showEvent(QShowEvent*) {
  if (!std::exchange(shown_, true)) ShowCell({ -1, Current().Row });
}

void GridSurface::scrollContentsBy(int dx, int dy) {
  if (mouse_ == Mouse::Idle) pressed_ = {};  // other rows are seen now
  const QRect all = viewport()->rect();
  const int x = edges_[size_t(std::min(FixedColumns, int(edges_.size()) - 1))],
            y = RowTop(std::min(FixedRows, RowCount()));
  if (dx == 0) {
    viewport()->scroll(0, dy, QRect(0, y, all.width(), all.height() - y));
  } else if (dy == 0) {
    viewport()->scroll(dx, 0, QRect(x, 0, all.width() - x, all.height()));
  } else {
    viewport()->update();
  }
  PlaceEditor();
  if (dx != 0) ColumnsShifted();
}

// ---- painting

void GridSurface::paintEvent(QPaintEvent* event) {
  QPainter painter(viewport());
  const int columns = int(edges_.size()) - 1, rows = RowCount();
  const int fixedColumns = std::min(FixedColumns, columns), fixedRows = std::min(FixedRows, rows);
  const int x = edges_[size_t(fixedColumns)], y = RowTop(fixedRows), width = viewport()->width(),
            height = viewport()->height();
  const QRect dirty = event->rect();
  PaintPart(painter, dirty & QRect(x, y, width - x, height - y),
            QRect(fixedColumns, fixedRows, columns - fixedColumns, rows - fixedRows));
  PaintPart(painter, dirty & QRect(0, y, x, height - y), QRect(0, fixedRows, fixedColumns, rows - fixedRows));
  PaintPart(painter, dirty & QRect(x, 0, width - x, y), QRect(fixedColumns, 0, columns - fixedColumns, fixedRows));
  PaintPart(painter, dirty & QRect(0, 0, x, y), QRect(0, 0, fixedColumns, fixedRows));
  painter.setClipping(false);
  const QColor accent = Shades().Accent;
  if (moveTo_ >= 0) {
    const int left =
        ColumnLeft(moveTo_) + (moveTo_ > pressed_.Column ? edges_[size_t(moveTo_) + 1] - edges_[size_t(moveTo_)] : 0);
    painter.fillRect(QRect(left - 1, 0, 3, height), accent);
  }
  if (drop_ >= 0 && drop_ < rows) {
    painter.setPen(QPen(accent, 2));
    painter.drawRect(QRect(1, RowY(drop_) + 1, width - 2, RowTop(drop_ + 1) - RowTop(drop_) - 2));
  }
}

// Paints the cells that a part of the viewport shows. The titles' ground goes on behind the last column.
void GridSurface::PaintPart(QPainter& painter, const QRect& part, const QRect& cells) {
  if (part.isEmpty()) return;
  const GridColors& colors = Shades();
  const bool titles = cells.top() < FixedRows && FixedRows > 0;
  painter.setClipRect(part);
  painter.fillRect(part, titles ? colors.Title : colors.Ground);
  const int scrolledX = cells.left() >= FixedColumns ? horizontalScrollBar()->value() : 0;
  const auto first = std::upper_bound(edges_.begin() + cells.left(), edges_.begin() + cells.left() + cells.width() + 1,
                                      part.left() + scrolledX);
  const int firstColumn = std::max(cells.left(), int(first - edges_.begin()) - 1),
            lastColumn = cells.left() + cells.width();
  const int scrolledY = titles ? 0 : verticalScrollBar()->value();
  for (int row = std::max(cells.top(), RowAtHeight(part.top() + scrolledY)); row < cells.top() + cells.height();
       ++row) {
    const int y = RowY(row), height = RowTop(row + 1) - RowTop(row);
    if (y > part.bottom()) break;
    if (height <= 0) continue;
    for (int column = firstColumn; column < lastColumn; ++column) {
      const QRect area(ColumnLeft(column), y, edges_[size_t(column) + 1] - edges_[size_t(column)], height);
      if (area.left() > part.right()) break;
      if (area.isEmpty()) continue;
      painter.save();
      painter.setClipRect(area & part);
      PaintCell(painter, { column, row }, area);
      painter.restore();
      if (Lines) painter.fillRect(QRect(area.right(), y, 1, height), titles ? colors.TitleLine : colors.Line);
    }
    if (Lines || titles) {
      const int right = titles ? part.right() : std::min(part.right(), ColumnLeft(lastColumn) - 1);
      painter.fillRect(QRect(QPoint(part.left(), y + height - 1), QPoint(right, y + height - 1)),
                       titles ? colors.TitleLine : colors.Line);
    }
  }
}

void GridSurface::focusInEvent(QFocusEvent* event) {
  QAbstractScrollArea::focusInEvent(event);
  if (editor_) editor_->setFocus();
  viewport()->update();
}

void GridSurface::focusOutEvent(QFocusEvent* event) {
  QAbstractScrollArea::focusOutEvent(event);
  viewport()->update();
}

// ---- mouse

// The column whose right border is under the point of a title; -1 = none.
int GridSurface::TitleBorder(const QPoint& point) const {
  if (!ColumnsSizable || FixedRows == 0 || point.y() >= RowTop(std::min(FixedRows, RowCount()))) return -1;
  for (const int x : { point.x() - 4, point.x() + 4 }) {
    const int column = ColumnAt(x);
    if (column >= 0 &&
        std::abs(ColumnLeft(column) + edges_[size_t(column) + 1] - edges_[size_t(column)] - point.x()) <= 4)
      return column;
  }
  return -1;
}

// A click on a row that is cut off at the edge scrolls it into view. The pointer is over the next one by then, but the
// rest of the click, or of a double click, is still meant for the row that was seen there.
CellPlace GridSurface::MeantCell(const QPoint& point) const {
  const bool stays = (point - pressPoint_).manhattanLength() < QApplication::startDragDistance();
  return stays && pressed_.Row >= FixedRows && pressed_.Row < RowCount() ? pressed_ : CellAt(point);
}

void GridSurface::mousePressEvent(QMouseEvent* event) {
  const QPoint point = event->position().toPoint();
  if (!FinishEditing()) return;
  pressed_ = IsSecondClick() ? MeantCell(point) : CellAt(point);
  pressPoint_ = point;
  const bool left = event->button() == Qt::LeftButton;
  if (const int border = TitleBorder(point); left && border >= 0) {
    pressed_.Column = border;
    pressWidth_ = ColumnWidth(border);
    mouse_ = Mouse::Sizing;
    return;
  }
  if (pressed_.Row < 0) return;
  if (pressed_.Row < FixedRows) {
    if (left && pressed_.Column >= 0) mouse_ = Mouse::Title;
    return;
  }
  if (!left && event->button() != Qt::RightButton) return;
  CellPlace cell = pressed_;  // beside the cells the row is meant
  if (cell.Column < FixedColumns) cell.Column = Current().Column;
  wasCurrent_ = cell == Current() && pressed_.Column >= FixedColumns;
  const CellPlace pressed = pressed_;
  if (!GoTo(cell)) return;
  pressed_ = pressed;  // a message may have come between, and the row may have scrolled into view
  if (left) Chosen(event->modifiers(), true);
  if (left) mouse_ = Mouse::Cell;
}

void GridSurface::mouseMoveEvent(QMouseEvent* event) {
  const QPoint point = event->position().toPoint();
  if (hinted_.Row >= 0 && CellAt(point) != hinted_) {
    hinted_ = {};
    QToolTip::hideText();
  }
  if (mouse_ != Mouse::Idle && !(event->buttons() & Qt::LeftButton)) EndMouse();  // let go over a message
  const bool far = (point - pressPoint_).manhattanLength() >= QApplication::startDragDistance();
  switch (mouse_) {
    case Mouse::Idle:
      viewport()->setCursor(TitleBorder(point) >= 0 ? Qt::SplitHCursor : Qt::ArrowCursor);
      break;
    case Mouse::Sizing:
      SizeColumn(pressed_.Column, std::max(NarrowestColumn, pressWidth_ + point.x() - pressPoint_.x()));
      break;
    case Mouse::Title:
      if (!far) break;
      if (!ColumnsMovable || pressed_.Column < FixedColumns) return EndMouse();
      mouse_ = Mouse::Moving;
      [[fallthrough]];
    case Mouse::Moving:
      MoveTitle(point);
      break;
    case Mouse::Cell:
      if (!far || !CanDragRow(pressed_.Row)) break;
      mouse_ = Mouse::Dragging;
      scrollTimer_ = startTimer(100);
      [[fallthrough]];
    case Mouse::Dragging:
      DragRow(event->globalPosition().toPoint());
      break;
  }
}

void GridSurface::MoveTitle(const QPoint& point) {
  const int column = CellAt(point).Column;
  moveTo_ = column >= FixedColumns ? column : column < 0 && point.x() > 0 ? ColumnCount() - 1 : FixedColumns;
  if (moveTo_ == pressed_.Column) moveTo_ = -1;
  viewport()->update();
}

static GridSurface* SurfaceAt(const QPoint& screen) {
  for (QWidget* widget = QApplication::widgetAt(screen); widget; widget = widget->parentWidget()) {
    if (auto* surface = dynamic_cast<GridSurface*>(widget)) return surface;
  }
  return nullptr;
}

void GridSurface::MarkDrop(int row) {
  if (std::exchange(drop_, row) != row) viewport()->update();
}

void GridSurface::DragRow(const QPoint& screen) {
  GridSurface* surface = SurfaceAt(screen);
  const int row = surface ? surface->CellAt(surface->viewport()->mapFromGlobal(screen)).Row : -1;
  const bool taken = surface && row != (surface == this ? pressed_.Row : NoRow) &&
                     (row < 0 || row >= surface->FixedRows) && surface->CanTake(*this, row);
  if (over_ && over_ != surface) over_->MarkDrop(NoRow);
  over_ = taken ? surface : nullptr;
  if (surface) surface->MarkDrop(taken ? row : NoRow);
  viewport()->setCursor(taken ? Qt::DragMoveCursor : Qt::ForbiddenCursor);
}

void GridSurface::timerEvent(QTimerEvent* event) {  // a row is dragged: near an edge the rows move on
  if (event->timerId() != scrollTimer_) return QAbstractScrollArea::timerEvent(event);
  GridSurface* surface = SurfaceAt(QCursor::pos());
  if (!surface) return;
  const int edge = 20, y = surface->viewport()->mapFromGlobal(QCursor::pos()).y();
  QScrollBar* bar = surface->verticalScrollBar();
  if (y < surface->RowTop(std::min(surface->FixedRows, surface->RowCount())) + edge)
    bar->setValue(bar->value() - 3 * bar->singleStep());
  if (y > surface->viewport()->height() - edge) bar->setValue(bar->value() + 3 * bar->singleStep());
}

void GridSurface::EndMouse() {
  if (scrollTimer_) killTimer(std::exchange(scrollTimer_, 0));
  if (over_) over_->MarkDrop(NoRow);
  over_ = nullptr;
  mouse_ = Mouse::Idle;
  moveTo_ = -1;
  viewport()->unsetCursor();
  viewport()->update();
}

void GridSurface::mouseReleaseEvent(QMouseEvent* event) {
  const Mouse was = mouse_;
  const CellPlace pressed = pressed_, under = MeantCell(event->position().toPoint());
  const int column = moveTo_, row = over_ ? over_->drop_ : NoRow;
  GridSurface* over = over_;
  const bool wasCurrent = std::exchange(wasCurrent_, false);
  EndMouse();
  switch (was) {
    case Mouse::Sizing:
      return SizedColumn(pressed.Column);
    case Mouse::Title:
      if (under == pressed) ClickedTitle(pressed.Column);
      return;
    case Mouse::Moving:
      if (column >= 0) MoveColumn(pressed.Column, column);
      return;
    case Mouse::Dragging:
      if (over) over->Take(*this, row);
      return;
    case Mouse::Cell:
      if (under != pressed) return;
      ClickedCell(pressed, event->modifiers());
      if (wasCurrent && TypingEdits && event->modifiers() == Qt::NoModifier) {
        OpenEditor();
        pressed_ = pressed;  // as in a press
      }
      return;
    case Mouse::Idle:
      return;
  }
}

void GridSurface::mouseDoubleClickEvent(QMouseEvent* event) {
  const CellPlace cell = MeantCell(event->position().toPoint());
  if (event->button() == Qt::LeftButton && cell == CellPlace{ 0, 0 } && FixedColumns > 0 && FixedRows > 0 &&
      TitleBorder(event->position().toPoint()) < 0) {
    DoubleClickedCorner();
  } else {
    mousePressEvent(event);
    if (mouse_ != Mouse::Cell || cell.Column < 0) return;
    EndMouse();  // the handler may open a window that gets the release
    DoubleClickedCell(cell);
  }
}

bool GridSurface::viewportEvent(QEvent* event) {
  if (event->type() != QEvent::ToolTip) return QAbstractScrollArea::viewportEvent(event);
  const auto* help = static_cast<QHelpEvent*>(event);
  const CellPlace cell = CellAt(help->pos());
  const QString text = cell.Column < 0 || cell.Row < 0 ? QString() : HintOf(cell);
  hinted_ = cell;
  if (text.trimmed().isEmpty()) {
    QToolTip::hideText();
    event->ignore();
  } else {
    ShowTipText(*viewport(), help->globalPos(), text, HintSeconds);
  }
  return true;
}

std::vector<int> ChosenRows(std::vector<int> selected, int anchor, int row, Qt::KeyboardModifiers modifiers,
                            bool byMouse) {
  if (modifiers & Qt::ShiftModifier && anchor >= 0) {
    std::vector<int> range;
    for (int at = anchor, step = anchor <= row ? 1 : -1; at != row + step; at += step) range.push_back(at);
    return range;
  }
  if (!(modifiers & Qt::ControlModifier)) return { row };
  if (byMouse && !std::erase(selected, row)) selected.push_back(row);
  return selected;
}
