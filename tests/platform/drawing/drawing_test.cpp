/*
 * Checks pictures, bar codes and recorded drawing by their outcome: sizes, sampled pixels and sums
 * of bar widths. The pictures are made in memory, so the tests need no files.
 */
#include <doctest/doctest.h>

#include <QBuffer>
#include <QImage>
#include <QPainter>

#include <numeric>

#include "platform/drawing/barcode.h"
#include "platform/drawing/canvas.h"
#include "platform/drawing/photograph.h"

// Builds a JPEG and puts an Exif block with the orientation right behind its first two bytes. The
// painter is a temporary and finishes before the image is saved.
static QByteArray Jpeg(const QSize& size, int orientation = 1) {  // the left half is red, the right one blue
  QImage image(size, QImage::Format_RGB32);
  image.fill(Qt::blue);
  QPainter(&image).fillRect(0, 0, size.width() / 2, size.height(), Qt::red);
  QByteArray bytes;
  QBuffer buffer(&bytes);
  buffer.open(QIODevice::WriteOnly);
  image.save(&buffer, "JPG");
  // The length 25 is given because the text contains zero bytes and would otherwise end at the
  // first. With the orientation and 6 zeros the block has 32 bytes; the length written below is
  // 34, as it counts its own two.
  const QByteArray note = QByteArray("Exif\0\0MM\0*\0\0\0\x08\0\x01\x01\x12\0\x03\0\0\0\x01\0", 25) +
                          char(orientation) + QByteArray(6, '\0');
  return bytes.insert(2, QByteArray("\xFF\xE1\0", 3) + char(note.size() + 2) + note);
}

TEST_CASE("Photographs are read upright and no larger than shown; hostile ones are refused") {
  const QByteArray lying = Jpeg({ 1600, 1200 }, 6);  // to be turned clockwise: red comes to the top
  const QImage shown = ReadPicture(lying, { 300, 300 });
  // Turned upright, 1600 x 1200 becomes 1200 x 1600. Fitting that into 300 x 300 scales it by
  // 300/1600, which gives 225 x 300.
  CHECK(shown.size() == QSize(225, 300));
  // JPEG does not keep colours exactly, so the checks ask for a strong red or blue and not for
  // 255.
  CHECK(qRed(shown.pixel(100, 10)) > 200);
  CHECK(qBlue(shown.pixel(100, 290)) > 200);
  CHECK(ReadPicture(Jpeg({ 40, 30 }), { 300, 300 }).size() == QSize(40, 30));
  CHECK(!ReadPicture(lying.chopped(2)).isNull());  // only the end mark is missing

  QByteArray huge = Jpeg({ 16, 16 });
  // The frame mark is followed by two bytes of length and one of precision, so height and width
  // start at offset 5. Both become 0xFF00, or 65280, which would need over four billion pixels
  // from a tiny file.
  const qsizetype frame = huge.indexOf("\xFF\xC0");
  huge.replace(frame + 5, 4, "\xFF\x00\xFF\x00");
  for (const QByteArray& bytes : { QByteArray(), QByteArray("\xFF\xD8\xFF"), QByteArray("<svg width='9' height='9'/>"),
                                   lying.left(60), lying.left(lying.size() / 2), huge }) {
    CHECK_THROWS_AS(ReadPicture(bytes), Error);
  }
}

TEST_CASE("Every bar code symbol has its own bars of the right width") {
  std::set<std::vector<int>> seen;
  for (int value = 0; value <= 106; ++value) {
    // Values up to 94 are the characters from 32 to 126, and the rest start at 195: value 95 is
    // character 195, and the stop sign 106 is 206.
    const std::vector<int> bars = Code128Bars(QChar(value <= 94 ? value + 32 : value + 100));
    CHECK(std::accumulate(bars.begin(), bars.end(), 0) == (value == 106 ? 13 : 11));
    // The insertion reports false for a pattern already seen. The set is kept for the second loop,
    // so the two codes may not share a pattern either.
    CHECK(seen.insert(bars).second);
  }
  for (const QChar letter : QString("0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ-. $/+%*")) {
    const std::vector<int> bars = Code39Bars(letter);
    CHECK(std::accumulate(bars.begin(), bars.end(), 0) == 16);
    CHECK(seen.insert(bars).second);
  }
}

TEST_CASE("A recorded page is painted as it was drawn, at any scale") {
  Recording page;
  Canvas canvas(page, { 2100, 2970 });
  canvas.DrawText(QPoint(10, 10), "gone");
  canvas.Wipe();
  canvas.SetFont({ "Arial", -52 });
  // The default is 96 dots per inch, so 52 points come to 69 pixels. A negative size means the
  // whole cell, a positive one only the em: 12 points at 600 dots are 12 * 600 / 72 = 100, and the
  // cell is higher.
  CHECK(std::abs(canvas.TextHeight("X") - 52 * 96 / 72) <= 1);  // the height of the cell
  canvas.SetResolution(600);
  canvas.SetFont({ "Arial", 12 });
  CHECK(std::abs(canvas.TextHeight("X") - 112) <= 2);  // an em of 100 pixels and what accents need
  canvas.Fill({ 1000, 1000, 1000, 1000 }, clRed);
  canvas.SetClip({ 0, 0, 1500, 2970 });
  // The rectangle would reach from 1200 to 2000, but the clip ends it at 1500. At a tenth of the
  // size, pixel 130 is therefore teal and pixel 160 still red.
  canvas.Fill({ 1200, 1200, 800, 300 }, clTeal);

  QImage shown(210, 297, QImage::Format_RGB32);
  shown.fill(Qt::white);
  QPainter painter(&shown);
  painter.scale(0.1, 0.1);
  page.Paint(painter);
  CHECK(shown.pixelColor(5, 5) == QColor(Qt::white));
  CHECK(shown.pixelColor(110, 110) == ScreenColor(clRed));
  CHECK(shown.pixelColor(130, 130) == ScreenColor(clTeal));
  CHECK(shown.pixelColor(160, 130) == ScreenColor(clRed));
}
