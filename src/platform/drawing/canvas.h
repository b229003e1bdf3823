// The one surface of letters, reports, previews, printers and owner-drawn lists. It draws at once, or it
// records a page that is painted later and at any scale.
#pragma once
#include "platform/drawing/color.h"

class QImage;
class QPainter;

struct TextFont {
  QString Family = "Arial";  // also "Code 128" and "Code39 Notext": drawn as bars
  int Size = 8;              // points; negative: the height of the whole character cell, not of the em
  bool Bold = false, Italic = false, Underline = false, StrikeOut = false;
  bool operator==(const TextFont&) const = default;
};

class Recording {  // what was drawn on a page
 public:
  using Step = std::function<void(QPainter&)>;
  void Add(Step step) { steps_.push_back(std::move(step)); }
  void Clear() { steps_.clear(); }
  bool Empty() const { return steps_.empty(); }
  void Paint(QPainter& painter) const;

 private:
  std::vector<Step> steps_;
};

class Canvas {
 public:
  explicit Canvas(QPainter& painter);  // begins with the painter's font
  Canvas(Recording& recording, const QSize& pixels);
  virtual ~Canvas() = default;
  QSize Size() const { return size_; }
  void SetResolution(int pixelsPerInch);  // how many pixels a point of a font takes; 96 unless set
  TextFont Font() const { return font_; }
  void SetFont(const TextFont& font);
  void TakeStyle(const Canvas& other);  // font, ink, pen and resolution
  void SetInk(Color color);             // of texts, lines and frames
  void SetPenWidth(int pixels);
  void UseHouseColors() { soft_ = true; }  // on the screen: fills are softened, and texts readable on the last fill
  virtual int TextWidth(const QString& text) const;
  virtual int TextHeight(const QString& text) const;
  virtual void DrawText(const QPoint& topLeft, const QString& text);
  // From the left, in the middle of the height, cut at the edges.
  void DrawText(const QRect& area, const QString& text);
  // Counter-clockwise around topLeft.
  virtual void DrawTurnedText(const QPoint& topLeft, double degrees, const QString& text);
  virtual void DrawLine(const QPoint& from, const QPoint& to);
  virtual void DrawFrame(const QRect& area);
  void DrawFocus(const QRect& area);
  virtual void DrawPicture(const QRect& area, const QImage& picture);  // stretched to the area
  void Fill(const QRect& area, Color color);
  void SetClip(const QRect& area);  // nothing is drawn outside; an empty one lifts it
  virtual void Wipe();              // the page is empty again

 private:
  void Do(Recording::Step step);

  QPainter* painter_ = nullptr;
  Recording* recording_ = nullptr;
  QSize size_;
  QRect clip_;
  TextFont font_;
  std::shared_ptr<const struct Lettering> lettering_;
  int resolution_ = 96, penWidth_ = 1;
  Color ink_ = clBlack;
  Color filled_ = clWindow;
  bool soft_ = false;
};
