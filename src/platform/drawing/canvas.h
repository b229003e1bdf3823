// The one surface of letters, reports, previews, printers and owner-drawn lists.
#pragma once
#include "platform/drawing/color.h"

class QImage;
class QPainter;

struct TextFont {
  QString Family = "Arial";  // also "Code 128" and "Code39 Notext": drawn as bars
  int Size = 8;              // negative: height of the character cell in pixels
  bool Bold = false, Italic = false, Underline = false;
  bool operator==(const TextFont&) const = default;
};

class Canvas {
 public:
  explicit Canvas(QPainter& painter);
  TextFont Font() const;
  void SetFont(const TextFont& font);
  void SetInk(Color color);  // of texts, lines and frames
  int TextWidth(const QString& text) const;
  int TextHeight(const QString& text) const;
  void DrawText(const QPoint& topLeft, const QString& text);
  void DrawText(const QRect& area, const QString& text);  // from the left, in the middle of the height
  void DrawTurnedText(const QPoint& topLeft, double degrees, const QString& text);
  void DrawLine(const QPoint& from, const QPoint& to);
  void DrawFrame(const QRect& area);
  void DrawFocus(const QRect& area);
  void DrawPicture(const QRect& area, const QImage& picture);
  void Fill(const QRect& area, Color color);
  void Wipe();  // the page is empty again

 private:
  QPainter& painter_;
  TextFont font_;
  Color ink_ = clBlack;
};
