/*
 * Turns drawing calls into steps on a QPainter: Do runs a step at once when the canvas has a
 * painter, or adds it to a Recording, whose Paint replays the steps in order. A step captures
 * colours, lettering and coordinates by value, so a later change of style leaves recorded steps as
 * they were. Measuring and drawing share one Lettering, which SetFont rebuilds from font and
 * resolution; both therefore agree on the size. With house colours on, Fill remembers its ground
 * and the upright texts drawn afterwards choose their ink against it, so the ground has to be
 * filled first.
 */
#include "platform/drawing/canvas.h"

#include <QFontMetricsF>
#include <QImage>
#include <QPaintEngine>
#include <QPainter>

#include "platform/drawing/barcode.h"

static QString Printable(QString text) {  // a tab or a line end takes one blank, measured or drawn
  std::replace_if(
      text.begin(), text.end(), [](QChar letter) { return letter < ' '; }, QChar(' '));
  return text;
}

// A null Bars means ordinary letters. Otherwise it returns the widths of bars and gaps in turn,
// beginning with a bar, and Letters and Metrics play no part.
struct Lettering {  // declared in the header
  QFont Letters;
  QFontMetricsF Metrics;
  std::vector<int> (*Bars)(const QString&) = nullptr;
  int Module = 1, Cell = 0;  // pixels of the thinnest bar and of the whole height

  int Width(const QString& text) const {
    if (!Bars) return qRound(Metrics.horizontalAdvance(text));
    int modules = 0;
    // Gaps count as well as bars: widths 2, 1, 2 with a Module of 3 make 15 pixels.
    for (const int width : Bars(text)) modules += width;
    return modules * Module;
  }

  void Draw(QPainter& painter, const QPointF& topLeft, const QString& text, const QColor& ink) const {
    if (!Bars) {
      painter.setFont(Letters);
      painter.setPen(ink);
      // Qt places text by its baseline; adding the ascent makes topLeft the upper edge of the
      // letters.
      painter.drawText(topLeft + QPointF(0, Metrics.ascent()), text);
      return;
    }
    qreal x = topLeft.x();
    bool bar = true;
    for (const int width : Bars(text)) {
      if (bar) painter.fillRect(QRectF(x, topLeft.y(), width * Module, Cell), ink);
      x += width * Module;
      bar = !bar;
    }
  }
};

static std::shared_ptr<const Lettering> WithLetters(const QFont& font, const QFontMetricsF& metrics) {
  return std::make_shared<Lettering>(
      Lettering{ font, metrics, nullptr, 1, qRound(metrics.ascent() + metrics.descent()) });
}

static std::shared_ptr<const Lettering> MakeLettering(const TextFont& font, int resolution, bool paper) {
  // Points are 1/72 inch: 8 points at 96 pixels per inch are 10.67, so 11 pixels. At least one, as
  // Qt takes no pixel size of zero.
  const int pixels = std::max(1, qRound(std::abs(font.Size) * resolution / 72.0));
  const bool code128 = font.Family.compare("Code 128", Qt::CaseInsensitive) == 0;
  if (code128 || font.Family.compare("Code39 Notext", Qt::CaseInsensitive) == 0) {
    // A character is half as wide as high: 11 modules of Code 128, 16 of Code 39.
    const int module = std::max(1, qRound(pixels / (code128 ? 22.0 : 32.0)));
    // A height of 44 pixels gives a module of 2 for Code 128 and of 1 for Code 39. The metrics are
    // a mere filler here, since QFontMetricsF cannot be made without a font.
    return std::make_shared<Lettering>(
        Lettering{ {}, QFontMetricsF(QFont()), code128 ? Code128Bars : Code39Bars, module, pixels });
  }
  // Screen fonts of the same look: what else the computer took for them could be too high for the lines.
  const bool likeArial = font.Family.endsWith("Sans Serif") || font.Family == "Segoe UI";
  QFont letters(likeArial ? "Arial" : font.Family);
  letters.setBold(font.Bold);
  letters.setItalic(font.Italic);
  letters.setUnderline(font.Underline);
  letters.setStrikeOut(font.StrikeOut);
  if (paper) letters.setHintingPreference(QFont::PreferNoHinting);  // widths then stay true at every scale
  letters.setPixelSize(pixels);
  // Here pixels is the height wanted for ascent and descent together. The font is measured with
  // that em and shrunk in proportion: for 16 wanted and 18.4 measured, 256 / 18.4 gives an em of
  // 14.
  if (font.Size < 0) {
    const QFontMetricsF em(letters);
    letters.setPixelSize(std::max(1, qRound(pixels * pixels / (em.ascent() + em.descent()))));
  }
  return WithLetters(letters, QFontMetricsF(letters));
}

void Recording::Paint(QPainter& painter) const {
  for (const Step& step : steps_) step(painter);
}

Canvas::Canvas(QPainter& painter) : painter_(&painter), size_(painter.device()->width(), painter.device()->height()) {
  const QFont font = painter.font();
  // A font set in pixels reports no point size, so it is converted back: 16 pixels at 96 per inch
  // are 12 points.
  const int size = font.pointSize() > 0 ? font.pointSize() : qRound(font.pixelSize() * 72.0 / resolution_);
  font_ = { font.family(), size, font.bold(), font.italic(), font.underline(), font.strikeOut() };
  // The painter's own font is taken as it is, with the metrics of its device; only a later SetFont
  // or SetResolution goes through MakeLettering.
  lettering_ = WithLetters(font, QFontMetricsF(font, painter.device()));
}

Canvas::Canvas(Recording& recording, const QSize& pixels) : recording_(&recording), size_(pixels) { SetFont({}); }

void Canvas::Do(Recording::Step step) {
  if (!clip_.isEmpty()) {
    // The clip in force now is bound into the step. It is intersected with whatever clip the
    // painter has when the step runs, and save and restore keep it from reaching the next step.
    step = [clip = clip_, inner = std::move(step)](QPainter& painter) {
      painter.save();
      painter.setClipRect(clip, Qt::IntersectClip);
      inner(painter);
      painter.restore();
    };
  }
  if (painter_)
    step(*painter_);
  else
    recording_->Add(std::move(step));
}

void Canvas::SetResolution(int pixelsPerInch) {
  resolution_ = pixelsPerInch;
  // The lettering holds pixels, so it must be made again for the new resolution.
  SetFont(font_);
}

void Canvas::SetFont(const TextFont& font) {
  font_ = font;
  lettering_ = MakeLettering(font, resolution_, recording_ != nullptr);
}

void Canvas::TakeStyle(const Canvas& other) {
  ink_ = other.ink_;
  penWidth_ = other.penWidth_;
  resolution_ = other.resolution_;
  // Comes after the resolution, from which SetFont works out the pixels. Clip and house colours
  // are not taken over.
  SetFont(other.font_);
}

void Canvas::SetInk(Color color) { ink_ = color; }

void Canvas::SetPenWidth(int pixels) { penWidth_ = std::max(1, pixels); }

void Canvas::SetClip(const QRect& area) { clip_ = area; }

int Canvas::TextWidth(const QString& text) const { return lettering_->Width(Printable(text)); }

int Canvas::TextHeight(const QString&) const { return lettering_->Cell; }

void Canvas::DrawText(const QPoint& topLeft, const QString& text) {
  if (text.isEmpty()) return;
  const QColor ink = ScreenColor(soft_ ? Readable(ink_, filled_) : ink_);
  // The shared pointer keeps this lettering alive in a recording after the canvas has moved on to
  // another font.
  Do([lettering = lettering_, topLeft, text = Printable(text), ink](QPainter& painter) {
    lettering->Draw(painter, topLeft, text, ink);
  });
}

void Canvas::DrawText(const QRect& area, const QString& text) {
  const QRect before = std::exchange(clip_, clip_.isEmpty() ? area : clip_ & area);
  // An empty intersection must stop here, because Do takes an empty clip for no clip at all. A
  // cell of 13 in an area of 20 begins 3 pixels down; a cell higher than the area begins above it
  // and is cut.
  if (!clip_.isEmpty()) DrawText(QPoint(area.left(), area.top() + (area.height() - TextHeight(text)) / 2), text);
  clip_ = before;
}

void Canvas::DrawTurnedText(const QPoint& topLeft, double degrees, const QString& text) {
  Do([lettering = lettering_, topLeft, degrees, text = Printable(text), ink = ScreenColor(ink_)](QPainter& painter) {
    painter.save();
    painter.translate(topLeft);
    // QPainter turns clockwise for positive angles, hence the minus. The origin is moved first, so
    // that the turn is around topLeft.
    painter.rotate(-degrees);
    lettering->Draw(painter, {}, text, ink);
    painter.restore();
  });
}

void Canvas::DrawLine(const QPoint& from, const QPoint& to) {
  Do([from, to, pen = QPen(ScreenColor(ink_), penWidth_, Qt::SolidLine, Qt::SquareCap)](QPainter& painter) {
    painter.setPen(pen);
    painter.drawLine(from, to);
  });
}

void Canvas::DrawFrame(const QRect& area) {
  Do([area, pen = QPen(ScreenColor(ink_), penWidth_, Qt::SolidLine, Qt::SquareCap, Qt::MiterJoin)](QPainter& painter) {
    painter.setPen(pen);
    painter.setBrush(Qt::NoBrush);
    // A pen one pixel wide covers one pixel more than the rectangle's width and height; less one,
    // the frame stays inside the area.
    painter.drawRect(area.adjusted(0, 0, -1, -1));
  });
}

void Canvas::DrawFocus(const QRect& area) {
  Do([area, pen = QPen(ScreenColor(ink_), 1, Qt::DotLine)](QPainter& painter) {
    painter.setPen(pen);
    painter.setBrush(Qt::NoBrush);
    painter.drawRect(area.adjusted(0, 0, -1, -1));
  });
}

// Emblems, stamps and signatures consist mostly of plain areas; in a photograph few neighbours are equal.
static bool IsPhotograph(const QImage& picture) {
  if (picture.depth() == 1) return false;
  constexpr int kSampledRows = 32;
  int equal = 0, all = 0;
  // Looks at 32 rows at most: a height of 1000 gives steps of 32, from row 0 to row 992.
  for (int y = 0; y < picture.height(); y += picture.height() / kSampledRows + 1) {
    for (int x = 1; x < picture.width(); ++x, ++all) equal += picture.pixel(x, y) == picture.pixel(x - 1, y);
  }
  // Below two thirds of equal neighbours it is a photograph: 199 of 300 pairs is one, 200 is not.
  // A picture one pixel wide has no pairs and is none.
  return equal < all * 2 / 3;
}

void Canvas::DrawPicture(const QRect& area, const QImage& picture) {
  Do([area, picture](QPainter& painter) {
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    // A PDF keeps every other picture as a JPEG in full colour.
    if (painter.paintEngine()->type() != QPaintEngine::Raster)
      painter.setRenderHint(QPainter::LosslessImageRendering, !IsPhotograph(picture));
    painter.drawImage(area, picture);
  });
}

void Canvas::Fill(const QRect& area, Color color) {
  // The softened colour is both painted and remembered, so DrawText measures its contrast against
  // what is really on the screen.
  if (soft_) filled_ = color = Softened(color);
  Do([area, ground = ScreenColor(color)](QPainter& painter) { painter.fillRect(area, ground); });
}

void Canvas::Wipe() {
  if (recording_)
    recording_->Clear();
  else
    painter_->fillRect(QRect({}, size_), Qt::white);
}
