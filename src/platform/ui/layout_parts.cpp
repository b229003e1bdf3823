/*
 * Arranges fields, buttons, legends and scrolled window content by rules that the plain Qt layouts
 * lack. Qt asks each class for its sizes, then calls setGeometry or sends an event, and the
 * placing is done there. LinesLayout objects that share a PageColumns measure each other's cells,
 * so laying out one of them places the others too. FlowLayout and LegendWidget each use a single
 * routine for measuring and placing. ContentArea sizes its widget and switches its scroll bars
 * itself, while WindowLayout caps the height and width that a window demands.
 */
#include "platform/ui/layout_parts.h"

#include <QComboBox>
#include <QPainter>
#include <QScrollBar>
#include <QTimer>

#include "platform/ui/form_widget.h"

// ---- lines

// The lengths of fields are often set after the layout was made, so this is asked each time.
static bool Wide(const QBoxLayout& box) {
  for (int i = 0; i < box.count(); ++i) {
    QLayoutItem* item = box.itemAt(i);
    // Asked before isEmpty(), because Qt calls every spacer empty. The weak kRest springs drop out
    // at that next test.
    if (item->spacerItem() && box.stretch(i) == kGrow) return true;
    if (item->isEmpty()) continue;
    const QWidget* widget = item->widget();
    const auto* nested = qobject_cast<QBoxLayout*>(item->layout());
    // Equal minimum and maximum widths mean a fixed field, whatever its size policy says.
    const bool wide = nested ? Wide(*nested)
                             : !widget || (widget->minimumWidth() != widget->maximumWidth() &&
                                           widget->sizePolicy().horizontalPolicy() & QSizePolicy::ExpandFlag);
    if (wide) return true;
  }
  return false;
}

namespace {
struct GridCell {
  QLayoutItem* Content = nullptr;
  int Row = 0, Column = 0, Rows = 0, Columns = 0;
};
}  // namespace

static std::vector<GridCell> CellsOf(const QGridLayout& grid) {
  std::vector<GridCell> cells;
  for (int i = 0; i < grid.count(); ++i) {
    GridCell& cell = cells.emplace_back(GridCell{ grid.itemAt(i) });
    grid.getItemPosition(i, &cell.Row, &cell.Column, &cell.Rows, &cell.Columns);
  }
  return cells;
}

// The siblings reach this layout through a plain pointer in Doubles, so it must be taken out
// before the layout is gone.
LinesLayout::~LinesLayout() {
  if (page_) std::erase(page_->Doubles, this);
}

void LinesLayout::Share(const std::shared_ptr<PageColumns>& page) {
  page_ = page;
  page_->Doubles.push_back(this);
}

// Measures columns 0 to 3 over all layouts of the page: the widest minimum, the widest hint, and
// whether some cell grows. Cells over several columns are left out, as their width belongs to no
// single column, and hidden content claims no room. Needs page_.
std::array<LinesLayout::Column, 4> LinesLayout::SharedColumns() const {
  std::array<Column, 4> columns;
  for (const LinesLayout* lines : page_->Doubles) {
    for (const GridCell& cell : CellsOf(*lines)) {
      if (cell.Columns > 1 || cell.Column >= 4 || cell.Content->isEmpty()) continue;
      Column& column = columns[size_t(cell.Column)];
      const auto* box = qobject_cast<QBoxLayout*>(cell.Content->layout());
      column.Least = std::max(column.Least, cell.Content->minimumSize().width());
      column.Liked = std::max(column.Liked, cell.Content->sizeHint().width());
      column.Grows = column.Grows || (box && Wide(*box));
    }
  }
  return columns;
}

QSize LinesLayout::minimumSize() const {
  if (!page_) return QGridLayout::minimumSize();
  // Three gaps and the shared minimum of each column, so every layout of the page asks for at
  // least the same width, even if its own fields are short.
  int width = 3 * horizontalSpacing();
  for (const Column& column : SharedColumns()) width += column.Least;
  return QGridLayout::minimumSize().expandedTo({ width, 0 });
}

// A column of short fields only leaves the room to the others.
void LinesLayout::ShareOutRoom() {
  std::vector<bool> grows(size_t(columnCount()), false);
  std::vector<std::pair<int, int>> wideAcross;  // first and last column of long fields that reach over several
  for (const GridCell& cell : CellsOf(*this)) {
    auto* box = qobject_cast<QBoxLayout*>(cell.Content->layout());
    if (!box) continue;
    const bool wide = Wide(*box);
    for (int i = 0; i < box->count(); ++i) {
      auto* nested = qobject_cast<QBoxLayout*>(box->itemAt(i)->layout());
      // Stretches inside a cell are renewed on each pass, since a nested field may have got
      // another width or been hidden meanwhile.
      if (nested) box->setStretch(i, Wide(*nested) ? kGrow : 0);
    }
    if (cell.Columns == 1 && wide) grows[size_t(cell.Column)] = true;
    if (cell.Columns > 1 && wide) wideAcross.emplace_back(cell.Column, cell.Column + cell.Columns - 1);
  }
  for (const auto& [first, last] : wideAcross) {
    const auto end = grows.begin() + last + 1;
    // A long field over columns 1 to 3 changes nothing if one of them grows already. If none does,
    // only the last one, column 3, is made to grow.
    if (std::find(grows.begin() + first, end, true) == end) grows[size_t(last)] = true;
  }
  for (int column = 0; column < columnCount(); ++column) {
    const int stretch = grows[size_t(column)] ? kGrow : column + 1 == columnCount() ? kRest : 0;
    // Setting a stretch invalidates the layout even if the value is the same, so unchanged columns
    // are left alone during the pass.
    if (stretch != columnStretch(column)) setColumnStretch(column, stretch);
  }
}

// The grid has settled the heights; the widths are those of the whole page.
void LinesLayout::PlaceCells(const std::array<Column, 4>& columns) {
  const QRect area = geometry();
  if (!area.isValid()) return;
  const int gap = horizontalSpacing();
  // What the two field columns share. With a width of 600, labels of 80 and 70 and gaps of 10,
  // room is 420: if both grow, each gets 210; if only the first grows and the other likes 100, the
  // first gets 320.
  const int room = area.width() - columns[0].Least - columns[2].Least - 3 * gap;
  const int liked = !columns[1].Grows ? columns[1].Liked : columns[3].Grows ? room / 2 : room - columns[3].Liked;
  // The second field column keeps its minimum as long as the first one still has its own; the
  // minimum of the first wins.
  const int first = std::max(columns[1].Least, std::min(liked, room - columns[3].Least));
  const int widths[] = { columns[0].Least, first, columns[2].Least, room - first };
  // edges[i] is the left side of column i, and the fifth entry lies one gap behind column 3. A
  // cell therefore finds its right side at the edge after its last column, less the gap, and must
  // not reach past column 3.
  int edges[5] = { area.left() };
  for (int i = 0; i < 4; ++i) edges[i + 1] = edges[i] + widths[i] + gap;
  for (const GridCell& cell : CellsOf(*this)) {
    const QRect row = cellRect(cell.Row, 0);
    const int left = edges[cell.Column], right = edges[cell.Column + cell.Columns] - gap;
    cell.Content->setGeometry({ left, row.top(), right - left, row.height() });
  }
}

// The order matters: stretches first, then Qt's own pass, which settles the row heights that
// PlaceCells reads through cellRect. After that all layouts of the page are placed again, because
// a change here may have moved the shared columns; those without a valid geometry yet are passed
// over.
void LinesLayout::setGeometry(const QRect& area) {
  ShareOutRoom();
  QGridLayout::setGeometry(area);
  if (!page_) return;
  const std::array<Column, 4> columns = SharedColumns();
  for (LinesLayout* lines : page_->Doubles) lines->PlaceCells(columns);
}

void CodedLayout::setGeometry(const QRect& area) {
  if (!name_) return;
  // Without a picker a combo box may use the full width, as it has its own button; another name
  // field leaves the place free.
  const bool missing = picker_ ? picker_->isHidden() : !qobject_cast<QComboBox*>(name_.data());
  const int place = missing ? qRound(Space.Field * FontScale(*name_)) + spacing() : 0;
  const int spare = std::max(0, area.width() - minimumSize().width());
  // The place is given up only from spare width. With an area of 300, a minimum of 290 and a place
  // of 30, the fields lose just 10.
  QHBoxLayout::setGeometry(area.adjusted(0, 0, -std::min(place, spare), 0));
}

// ---- rows that break

QSize FlowLayout::sizeHint() const { return QHBoxLayout::sizeHint().expandedTo({ 0, height_ }); }
QSize FlowLayout::maximumSize() const { return QHBoxLayout::maximumSize().expandedTo({ 0, height_ }); }

// A rigid row demands the minimum of the whole line, another one only that of its widest item, so
// that the window can become narrow enough to break it.
QSize FlowLayout::minimumSize() const {
  QSize least = QHBoxLayout::minimumSize().expandedTo({ 0, height_ });
  if (rigid_) return least;
  least.setWidth(0);
  for (int i = 0; i < count(); ++i) least.setWidth(std::max(least.width(), itemAt(i)->minimumSize().width()));
  return least;
}

// What follows a spring stands at the right end of its line.
int FlowLayout::Break(const QRect& area, bool place) const {
  if (area.width() >= QHBoxLayout::minimumSize().width()) return 0;
  const QMargins margins = contentsMargins();
  const QRect inner = area - margins;
  // Taken from the base class, since the hint of this class contains height_ and would make every
  // line as high as all lines together.
  const int height = QHBoxLayout::sizeHint().height() - margins.top() - margins.bottom();
  std::vector<std::pair<QLayoutItem*, bool>> line;
  int used = 0, top = inner.top();
  const auto endLine = [&] {
    int left = inner.left();
    for (const auto& [item, right] : line) {
      const int width = item->minimumSize().width();
      // used counts a spacing behind the last item too, hence it is added back. In 250 pixels, two
      // items of 100 with a spacing of 10 give used = 220; a right one moves by 40, from 110 to
      // 150, and ends at 250.
      if (place) item->setGeometry({ left + (right ? inner.width() - used + spacing() : 0), top, width, height });
      left += width + spacing();
    }
    top += height + spacing();
    line.clear();
    used = 0;
  };
  bool right = false;
  for (int i = 0; i < count(); ++i) {
    QLayoutItem* item = itemAt(i);
    right = right || (item->spacerItem() && stretch(i) == kGrow);
    if (item->isEmpty()) continue;
    // An item wider than the whole line still gets a line, without an empty one before it.
    if (!line.empty() && used + item->minimumSize().width() > inner.width()) endLine();
    line.emplace_back(item, right);
    used += item->minimumSize().width() + spacing();
  }
  endLine();
  // Takes off the spacing behind the last line: two lines of 25 with a spacing of 5 make 55.
  return top - spacing() - area.top() + margins.bottom();
}

// A page that is not in view has no true width yet, so it keeps the height that it has.
void FlowLayout::AskForHeight() {
  // Runs from a timer, after the pass that found the wrong height. The parent's layout is
  // invalidated too, so that it asks for the new sizes; height_ goes back to 0 when one line is
  // enough again.
  if (!parentWidget()->isVisible() || Break(area_, false) == height_) return;
  height_ = Break(area_, false);
  invalidate();
  parentWidget()->layout()->invalidate();
}

void FlowLayout::setGeometry(const QRect& area) {
  if (!parentWidget()) return;
  if (area_.isNull()) parentWidget()->installEventFilter(this);
  area_ = area;
  if (Break(area, true)) {
    // Only records the area. The box layout's version would put the items back into one line.
    QLayout::setGeometry(area);
  } else {
    QHBoxLayout::setGeometry(area);
  }
  if (Break(area, false) != height_) QTimer::singleShot(0, this, [this] { AskForHeight(); });
}

bool FlowLayout::eventFilter(QObject*, QEvent* event) {
  if (event->type() == QEvent::Show) QTimer::singleShot(0, this, [this] { AskForHeight(); });
  // The filter just listens; the parent must still get its event.
  return false;
}

// ---- legends

static QString WordsOf(const QWidget& part) {
  const TControl* control = ControlOf(&part);
  return dynamic_cast<const TShape*>(control) ? control->Hint.simplified() : QString();
}

// Returns the room for all swatches, with their words if asked. Swatches of 16, a gap of 8 and
// words of 40 and 50 need 48 without words and 154 with them.
QSize LegendWidget::Arrange(bool words, bool place) const {
  const int gap = qRound(Space.Gap * FontScale(*this));
  QSize used(0, fontMetrics().height());
  for (QWidget* part : findChildren<QWidget*>(Qt::FindDirectChildrenOnly)) {
    // Qt also reports a child as hidden before it is first shown, so only those hidden on purpose
    // are left out.
    if (part->isHidden() && part->testAttribute(Qt::WA_WState_ExplicitShowHide)) continue;
    const QSize size = part->sizeHint().boundedTo(part->maximumSize());
    if (place) part->setGeometry({ QPoint(used.width(), (height() - size.height()) / 2), size });
    const int text = words && !WordsOf(*part).isEmpty() ? fontMetrics().horizontalAdvance(WordsOf(*part)) + gap : 0;
    used = { used.width() + size.width() + text + gap, std::max(used.height(), size.height()) };
  }
  return used;
}

// Without room for the words each swatch tells them all: whoever looks one colour up sees the others, too.
QString LegendWidget::Tip() const {
  QString rows;
  for (const QWidget* part : findChildren<QWidget*>(Qt::FindDirectChildrenOnly)) {
    const auto* shape = dynamic_cast<const TShape*>(ControlOf(part));
    if (!shape || part->isHidden() || shape->Hint.isEmpty()) continue;
    // All three values go in by one call of arg, so a percent sign with a digit in a hint is not
    // replaced. The hint is escaped before its line breaks become tags, or the tags would be shown
    // as text.
    rows += QString(
                "<tr><td style='background-color: %1; border: 1px solid %2'>&nbsp;&nbsp;&nbsp;&nbsp;&nbsp;</td>"
                "<td>%3</td></tr>")
                .arg(ScreenColor(Softened(shape->Ground())).name(), HouseTints().FieldLine.name(),
                     PlainLines(shape->Hint).toHtmlEscaped().replace('\n', "<br>"));
  }
  return words_ || rows.isEmpty() ? QString() : "<table cellspacing='3' cellpadding='2'>" + rows + "</table>";
}

bool LegendWidget::event(QEvent* event) {
  const QEvent::Type type = event->type();
  if (type == QEvent::LayoutRequest) updateGeometry();
  if (type == QEvent::LayoutRequest || type == QEvent::Resize || type == QEvent::Show) {
    // Whether the words fit is decided before placing, as it moves every swatch after the first.
    words_ = Arrange(true, false).width() <= width();
    Arrange(words_, true);
    update();
  }
  return QWidget::event(event);
}

void LegendWidget::paintEvent(QPaintEvent*) {
  if (!words_) return;
  QPainter painter(this);
  // Half of the gap that Arrange reserves for the words stands before them, the other half behind.
  const int gap = qRound(Space.Gap * FontScale(*this) / 2);
  for (const QWidget* part : findChildren<QWidget*>(Qt::FindDirectChildrenOnly)) {
    const QRect beside = rect().adjusted(part->geometry().right() + 1 + gap, 0, 0, 0);
    if (part->isVisible()) painter.drawText(beside, Qt::AlignVCenter, WordsOf(*part));
  }
}

// ---- the content of a window

ContentArea::ContentArea() {
  setFrameShape(QFrame::NoFrame);
  setFocusPolicy(Qt::NoFocus);
  setWidget(new QWidget);
  // Must follow setWidget, which switches the filling of the widget's background on.
  widget()->setAutoFillBackground(false);
  viewport()->setAutoFillBackground(false);
}

void ContentArea::Arrange() {
  QSize least = widget()->minimumSizeHint(), room = size();
  const TForm* form = RootForm(FormOf(this));
  const bool full = form && window()->height() >= WidgetOf(*form).Room().height();
  const int bar = verticalScrollBar()->sizeHint().width(), gap = qRound(Space.Line * FontScale(*this));
  if (full && hasHeightForWidth()) {  // wrapped texts get their height by scrolling
    // Reckoned as if the vertical bar were there, so wrapped text does not need more height once
    // the bar takes its width.
    const int width = std::max(least.width(), room.width() - bar - gap);
    least.setHeight(std::max(least.height(), widget()->layout()->totalMinimumHeightForWidth(width)));
  }
  // Each bar takes room that may call for the other. With a room of 400 x 300, a bar of 15 and a
  // content of 410 x 290, the lower bar leaves a height of 285, so the side bar comes as well.
  const bool across = least.width() > room.width() - (least.height() > room.height() ? bar : 0);
  if (across) room.rheight() -= bar;
  const bool down = least.height() > room.height();
  if (down) room.rwidth() -= bar + gap;
  setHorizontalScrollBarPolicy(across ? Qt::ScrollBarAlwaysOn : Qt::ScrollBarAlwaysOff);
  setVerticalScrollBarPolicy(down ? Qt::ScrollBarAlwaysOn : Qt::ScrollBarAlwaysOff);
  widget()->resize(room.expandedTo(least));
}

bool ContentArea::event(QEvent* event) {
  const bool taken = QScrollArea::event(event);
  if (event->type() == QEvent::LayoutRequest) updateGeometry();
  if (event->type() == QEvent::LayoutRequest || event->type() == QEvent::Resize) Arrange();
  return taken;
}

// The base class would scroll on arrow and page keys; an ignored key goes on to the parent.
void ContentArea::keyPressEvent(QKeyEvent* event) { event->ignore(); }

QSize WindowLayout::minimumSize() const {
  const int menu = menuBar() && !menuBar()->isHidden() ? menuBar()->sizeHint().height() : 0;
  // Qt adds the height of the menu bar to this size, so it is taken off the limit first. The
  // parent must be a FormWidget.
  return QVBoxLayout::minimumSize().boundedTo(static_cast<FormWidget*>(parentWidget())->Room() - QSize(0, menu));
}
