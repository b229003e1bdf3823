// A page for tests of letters and reports. Every letter is as many pixels wide as its font has points, and twice as
// high, whatever fonts this computer has; so a page in the usual 10 points reads like a typed one:
//
//   RecordingCanvas page;
//   DrawTheLetter(page);
//   CHECK(page.Lines() == QStringList{ "Rozhodnutí", "  Jan Novák    2026", "------" });
#pragma once
#include "platform/drawing/canvas.h"

class RecordingCanvas : private Recording, public Canvas {
 public:
  explicit RecordingCanvas(const QSize& pixels = { 800, 1200 }) : Canvas(*this, pixels) {}

  // One line for each height at which texts begin, from the top; a text stands in the column of its x. A horizontal
  // line is a row of dashes, a vertical one a bar in the lines that it crosses, a picture "[obrázek]".
  QStringList Lines(int pixelsPerColumn = 10) const;
  QStringList Texts() const;  // in the order of drawing, with place and font: "120,40 10BI text"

  using Canvas::DrawText;
  int TextWidth(const QString& text) const override { return int(text.size()) * std::abs(Font().Size); }
  int TextHeight(const QString&) const override { return 2 * std::abs(Font().Size); }
  void DrawText(const QPoint& topLeft, const QString& text) override;
  void DrawTurnedText(const QPoint& topLeft, double, const QString& text) override { DrawText(topLeft, text); }
  void DrawLine(const QPoint& from, const QPoint& to) override { lines_.push_back(QRect::span(from, to)); }
  void DrawFrame(const QRect& area) override;
  void DrawPicture(const QRect& area, const QImage&) override { DrawText(area.topLeft(), "[obrázek]"); }
  void Wipe() override;

 private:
  struct Drawn {
    QPoint At;
    QString Text;
    TextFont Font;
  };
  std::vector<Drawn> texts_;
  std::vector<QRect> lines_;
};
