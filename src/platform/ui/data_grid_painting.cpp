// How the cells of a data grid look.
#include <QPainter>

#include "platform/data/query.h"
#include "platform/ui/data_grid_parts.h"
#include "platform/ui/tree_view.h"
#include "platform/ui/widget_support.h"

// Gives the horizontal part only; what is neither right nor centred stands left.
static Qt::Alignment Side(Align align) {
  return align == Align::Right ? Qt::AlignRight : align == Align::Center ? Qt::AlignHCenter : Qt::AlignLeft;
}

// A hook that fails is asked no more until the next opening: a message for each painted cell would stop the user.
CellStyle DataGridParts::StyleOf(Field& field, int row, bool selected) {
  CellStyle style;
  style.Ground = Owner.Ground();
  style.Font = Owner.Ink();
  style.Selected = selected;
  if (!Owner.OnCellStyle || styleFailed_) return style;
  // The hook's fields must read the painted row, not the current one. The scope ends with this
  // method, so a caller that goes on to read the field needs one of its own, as PaintCell has.
  const Dataset::RowScope at(*Data(), row);
  // The hook works on a copy: if it fails halfway, the untouched style is returned and no
  // half-changed one reaches the screen.
  CellStyle changed = style;
  styleFailed_ = !Guarded([&] { Owner.OnCellStyle(field, changed); });
  return styleFailed_ ? style : changed;
}

// Yellow marks what can be typed into, in grids as among fields.
QColor DataGridParts::GroundOf(const CellStyle& style) const {
  return style.Ground == clYellow && Editing ? HouseTints().Entry : ScreenColor(Softened(style.Ground));
}

// Column 0 and row 0 go to methods of their own; the other cells belong to a row of the dataset.
// The ground is laid first, then the tick or text, and last the lines of the current row, which
// the ground would otherwise cover.
void DataGridParts::PaintCell(QPainter& painter, const CellPlace& cell, const QRect& area) {
  const GridColumn* column = ColumnAt(cell.Column);
  if (!column) return PaintIndicator(painter, cell, area);
  if (cell.Row == 0) return PaintTitle(painter, *column, area);
  Dataset* data = Data();
  Field* field = column->Data();
  const GridColors& colors = Shades();
  const int row = DataRow(cell.Row);
  // With multiple selection the current row need not be a selected one, so the two are kept apart:
  // selection decides the ground, being current brings the lines at the end.
  const bool current = row == data->Row(), selected = MultiSelect ? selected_.contains(row) : current;
  CellStyle style;
  if (field) style = StyleOf(*field, row, selected);
  // Selection beats the hook's ground, which is why PaintIndicator repeats those colours at the
  // left. An open editor counts as focus, or the row would turn pale while the user types in it.
  const QColor ground = !selected ? GroundOf(style) : hasFocus() || EditorOpen() ? colors.Selected : colors.Unfocused;
  painter.fillRect(area, ground);
  if (field) {
    const Dataset::RowScope at(*data, row);
    if (!column->checked_.isNull()) {
      DrawMark(painter, area, field->Text() == column->checked_ ? Mark::Ticked : Mark::Empty);
    } else {
      if (style.Bold || style.FixedPitch) {
        QFont font = this->font();
        font.setBold(style.Bold || font.bold());
        if (style.FixedPitch) font.setFamily("Liberation Mono");
        painter.setFont(font);
      }
      // The ink is chosen against the ground really painted, which on a selected row is not the
      // one the hook asked for.
      painter.setPen(InkOn(ground, style.Font));
      DrawCellText(painter, area, style.Text ? *style.Text : ShownText(*field), Side(column->alignment_));
    }
  }
  if (!current) return;
  painter.setPen(hasFocus() || EditorOpen() ? colors.Accent : Mixed(colors.Ground, colors.Accent, 0.5));
  painter.drawLine(area.topLeft(), area.topRight());
  painter.drawLine(area.left(), area.bottom() - 1, area.right(), area.bottom() - 1);
  // The frame meets the lower line: in an area 20 high from 0 that line lies at 18, and the
  // rectangle, cut to a height of 18, is drawn down to 18 as well.
  if (!RowSelect && cell.Column == Current().Column && (hasFocus() || EditorOpen()))
    painter.drawRect(area.adjusted(0, 0, -2, -2));
}

void DataGridParts::PaintTitle(QPainter& painter, const GridColumn& column, const QRect& area) const {
  const GridColors& colors = Shades();
  painter.fillRect(area, colors.Title);
  painter.setPen(column.titleBold_ ? colors.Text : colors.TitleText);
  if (column.titleBold_) {
    QFont font = this->font();
    font.setBold(true);
    painter.setFont(font);
  }
  DrawCellText(painter, area, column.Title(), Side(column.titleAlignment_));
}

// The colours with a meaning that a row has, from left to right.
std::vector<QColor> DataGridParts::ColorsOf(int row) {
  std::vector<QColor> found;
  for (const auto& column : Columns) {
    Field* field = ColumnShown(*column) ? column->Data() : nullptr;
    if (!field) continue;
    // Asked as for an unselected row, since the selection's blue is just what hides these colours.
    const CellStyle style = StyleOf(*field, row, false);
    if (style.Ground == Owner.Ground() || style.Ground == clWindow || style.Ground == clWhite) continue;
    const QColor color = GroundOf(style);
    // Compared after conversion, so grounds that look the same on the screen make one band.
    if (std::find(found.begin(), found.end(), color) == found.end()) found.push_back(color);
  }
  return found;
}

// The row's mark: an arrow, a pencil while it is edited, a star for a new one. Behind it stand the colours of a
// selected row, whose cells are blue.
void DataGridParts::PaintIndicator(QPainter& painter, const CellPlace& cell, const QRect& area) {
  const GridColors& colors = Shades();
  const Dataset* data = Data();
  const int row = cell.Row > 0 ? DataRow(cell.Row) : -1;
  const bool selected = selected_.contains(row);
  painter.fillRect(area, selected ? colors.Selected : colors.Title);
  if (row >= 0 && (selected || (row == data->Row() && !MultiSelect))) {
    const std::vector<QColor> own = ColorsOf(row);
    const int count = int(own.size());
    for (int i = 0; i < count; ++i) {
      // Both edges come from the same formula, so the bands leave no gap: three colours in a
      // height of 20 take 0 to 6, 6 to 13 and 13 to 20.
      const int top = area.height() * i / count, bottom = area.height() * (i + 1) / count;
      painter.fillRect(area.left(), area.top() + top, area.width(), bottom - top, own[size_t(i)]);
    }
  }
  if (row < 0 || row != data->Row()) return;
  const QPointF middle = QRectF(area).center();
  const double size = area.height() / 5.0;
  painter.setRenderHint(QPainter::Antialiasing);
  painter.setPen(QPen(colors.Accent, 1.6, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
  if (data->State() == DatasetState::Insert) {
    // Three strokes through the middle, 60 degrees apart in radians, make a star with six arms.
    for (const double angle : { 0.0, 1.0472, 2.0944 }) {
      const QPointF arm(size * std::cos(angle), size * std::sin(angle));
      painter.drawLine(middle - arm, middle + arm);
    }
  } else if (data->State() == DatasetState::Edit) {
    painter.drawLine(middle + QPointF(-size, size), middle + QPointF(size, -size));
    painter.drawLine(middle + QPointF(-size, size), middle + QPointF(-size * 0.2, size));
  } else {
    painter.setBrush(colors.Accent);
    painter.drawPolygon(QPolygonF({ middle + QPointF(-size * 0.6, -size), middle + QPointF(size * 0.7, 0),
                                    middle + QPointF(-size * 0.6, size) }));
  }
}

// A list without rows says so; its own text says why, also before there is a statement. One that failed is no answer.
void DataGridParts::paintEvent(QPaintEvent* event) {
  GridSurface::paintEvent(event);
  const QString reason = Owner.Text();
  const auto* query = dynamic_cast<const Query*>(Owner.Data());
  // Row 1 and up mean there are records. Without open data the message needs a text of the grid's
  // own, and a query that has a statement but is not open stays blank.
  if (RowCount() > 1 || (!Data() && (reason.isEmpty() || (query && !query->Sql.isEmpty())))) return;
  QPainter painter(viewport());
  painter.setPen(Mixed(Shades().Ground, Shades().Text, 0.7));
  const QRect below = viewport()->rect().adjusted(0, RowTop(1) + RowHeight() / 2, 0, 0);
  painter.drawText(below, Qt::AlignTop | Qt::AlignHCenter | Qt::TextWordWrap,
                   !reason.isEmpty() ? reason
                   : Filtered()      ? "Filtru nic neodpovídá"
                                     : "Žádné záznamy");
}
