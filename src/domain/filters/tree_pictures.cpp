/*
 * Draws the pictures of tree nodes as vectors on a field of 16 by 16 units and keeps the finished
 * images. TreePictures returns a function that works out the size in pixels from the zoom, looks
 * for the image in a store shared by all controls, and calls DrawPicture when it is not there yet.
 */
#include "domain/filters/tree_pictures.h"

#include <QImage>
#include <QPainter>
#include <QPainterPath>

#include "platform/ui/appearance.h"
#include "platform/ui/forms.h"

static void DrawLetters(QPainter& painter, const QString& letters, int size) {
  QFont font = ScreenFont({ .Bold = true });
  // The size is in units of the 16 by 16 field; the painter's scale enlarges it with the rest.
  font.setPixelSize(size);
  QPainterPath path;
  path.addText(0, 0, font, letters);
  const QPointF middle = path.boundingRect().center();
  // Letters are centred by the outline that they really fill, not by the font's metrics, so their
  // middle falls on (8, 8). Filling a path ignores the pen, hence its colour is passed on.
  painter.fillPath(path.translated(QPointF(8, 8) - middle), painter.pen().color());
}

static void DrawLines(QPainter& painter, const QList<QPolygonF>& lines) {
  for (const QPolygonF& line : lines) painter.drawPolyline(line);
}

// On a field of 16 by 16.
static void DrawPicture(QPainter& painter, int index) {
  switch (index) {
    case picFolder:
      painter.setBrush(QColor(0xF3, 0xDF, 0xA8));
      painter.setPen(QPen(QColor(0xB8, 0x92, 0x3A), 1.2, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
      return painter.drawPolygon(
          QPolygonF({ { 1.8, 13 }, { 1.8, 3.2 }, { 6.2, 3.2 }, { 7.6, 5 }, { 14.2, 5 }, { 14.2, 13 } }));
    case picNumber:
      return DrawLetters(painter, "12", 11);
    case picDate:
      painter.drawRect(QRectF(2.2, 3.2, 11.6, 10.6));
      return DrawLines(
          painter,
          { { { 2.2, 6.6 }, { 13.8, 6.6 } }, { { 5.2, 1.8 }, { 5.2, 4.4 } }, { { 10.8, 1.8 }, { 10.8, 4.4 } } });
    case picCondition:
      return painter.drawPolygon(
          QPolygonF({ { 2, 3 }, { 14, 3 }, { 9.5, 8.5 }, { 9.5, 13.4 }, { 6.5, 11.6 }, { 6.5, 8.5 } }));
    case picText:
      return DrawLetters(painter, "A", 13);
    case picTable:
      painter.drawRect(QRectF(1.8, 2.8, 12.4, 10.4));
      return DrawLines(
          painter, { { { 1.8, 6.2 }, { 14.2, 6.2 } }, { { 1.8, 9.7 }, { 14.2, 9.7 } }, { { 6, 2.8 }, { 6, 13.2 } } });
    case picSort:
      return DrawLines(painter, { { { 4.5, 2.5 }, { 4.5, 13.5 } },
                                  { { 2, 11 }, { 4.5, 13.5 }, { 7, 11 } },
                                  { { 9, 3.5 }, { 11, 3.5 } },
                                  { { 9, 7.5 }, { 12.5, 7.5 } },
                                  { { 9, 11.5 }, { 14, 11.5 } } });
    case picFavourites: {
      QPolygonF star;
      for (int i = 0; i < 10; ++i) {
        // Ten points alternate between the outer and the inner radius, 36 degrees apart, from the
        // top: i = 0 gives (8, 1.7), i = 1 about (9.7, 6.15).
        const double angle = M_PI * (i / 5.0 - 0.5), radius = i % 2 ? 2.9 : 6.8;
        star << QPointF(8 + radius * std::cos(angle), 8.5 + radius * std::sin(angle));
      }
      painter.setBrush(QColor(0xF6, 0xC9, 0x4D));
      painter.setPen(QPen(QColor(0xB8, 0x86, 0x1E), 1, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
      return painter.drawPolygon(star);
    }
    // An unknown index leaves the image transparent.
    default:
      return;
  }
}

std::function<QImage(int)> TreePictures(const TControl& shownIn) {
  // The control is held by reference and must outlive the returned function. Its scale is read at
  // each call, so a changed zoom takes effect without a new function.
  return [&shownIn](int index) {
    static QHash<std::pair<int, int>, QImage> drawn;
    const int pixels = qRound(16 * shownIn.Owner->Scale());
    // The lookup adds a null image for a new key, and the reference lets the code below fill it in
    // place. At scale 1.5 the key holds 24 pixels, apart from the image of 16.
    QImage& picture = drawn[{ index, pixels }];
    if (!picture.isNull()) return picture;
    picture = QImage(pixels, pixels, QImage::Format_ARGB32_Premultiplied);
    picture.fill(Qt::transparent);
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.scale(pixels / 16.0, pixels / 16.0);
    // The common pen for lines and letters; the folder and the star set their own pen and brush.
    painter.setPen(QPen(QColor(0x3D, 0x4F, 0x63), 1.2, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    DrawPicture(painter, index);
    return picture;
  };
}
