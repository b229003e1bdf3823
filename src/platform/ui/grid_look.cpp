#include "platform/ui/grid_look.h"

#include <QFontMetrics>
#include <QPainter>

#include "platform/ui/appearance.h"
#include "platform/ui/tree_view.h"

static constexpr int TextMargin = 5;

QColor Mixed(const QColor& ground, const QColor& other, double share) {
  const auto part = [&](int a, int b) { return int(std::lround(a + (b - a) * share)); };
  return QColor(part(ground.red(), other.red()), part(ground.green(), other.green()),
                part(ground.blue(), other.blue()));
}

QColor InkOn(const QColor& ground, Color ink) {
  return ScreenColor(Readable(ink, Color::Rgb(ground.red(), ground.green(), ground.blue())));
}

const GridColors& Shades() {
  static const GridColors colors = [] {
    const Tints& tints = HouseTints();
    return GridColors{ tints.Surface,
                       tints.Ink,
                       Mixed(tints.Surface, tints.Line, 0.5),
                       tints.Ground,
                       Mixed(tints.Surface, tints.Ink, 0.8),
                       tints.Line,
                       tints.Selected,
                       tints.Hover,
                       tints.Accent };
  }();
  return colors;
}

bool CellTextFits(const QFontMetrics& metrics, const QRect& area, const QString& text) {
  const int room = area.width() - 2 * TextMargin;
  return text.size() * metrics.maxWidth() <= room || metrics.horizontalAdvance(text) <= room;
}

void DrawCellText(QPainter& painter, const QRect& area, const QString& text, Qt::Alignment alignment) {
  if (text.isEmpty()) return;
  const QRect inner = area.adjusted(TextMargin, 0, -TextMargin, 0);
  const QFontMetrics metrics = painter.fontMetrics();
  QString line = text;
  // One line a row.
  if (const qsizetype end = text.indexOf(QChar('\n')); end >= 0) line = text.left(end).trimmed() + QChar(0x2026);
  if (!CellTextFits(metrics, area, line)) line = metrics.elidedText(line.left(1000), Qt::ElideRight, inner.width());
  painter.drawText(inner, int(alignment) | Qt::AlignVCenter | Qt::TextSingleLine | Qt::TextDontClip, line);
}

void DrawMark(QPainter& painter, const QRect& area, Mark mark) {
  const GridColors& colors = Shades();
  if (mark == Mark::None) return;
  const double size = std::floor(area.height() * 0.7);
  const QRectF box(std::floor(area.center().x() - size / 2) + 0.5, std::floor(area.center().y() - size / 2) + 0.5, size,
                   size);
  const bool full = mark == Mark::Ticked, radio = mark == Mark::RadioOff || mark == Mark::RadioOn;
  painter.save();
  painter.setRenderHint(QPainter::Antialiasing);
  painter.setPen(QPen(full || mark == Mark::RadioOn ? colors.Accent : Mixed(colors.Ground, colors.Text, 0.45), 1));
  painter.setBrush(full ? colors.Accent : colors.Ground);
  radio ? painter.drawEllipse(box) : painter.drawRoundedRect(box, 2.5, 2.5);
  if (full) {
    painter.setPen(QPen(colors.Ground, 1.8, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    painter.drawPolyline(QPolygonF({ box.topLeft() + QPointF(size * 0.22, size * 0.52),
                                     box.topLeft() + QPointF(size * 0.42, size * 0.72),
                                     box.topLeft() + QPointF(size * 0.78, size * 0.3) }));
  } else if (mark == Mark::Partly || mark == Mark::RadioOn) {
    painter.setPen(Qt::NoPen);
    painter.setBrush(colors.Accent);
    const QRectF inner = box.adjusted(size * 0.27, size * 0.27, -size * 0.27, -size * 0.27);
    radio ? painter.drawEllipse(inner) : painter.drawRect(inner);
  }
  painter.restore();
}
