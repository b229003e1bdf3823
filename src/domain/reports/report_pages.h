// The pages on which reports and statistics are drawn, whatever becomes of them: the preview, paper or a PDF.
#pragma once
#include "platform/drawing/canvas.h"

struct PageDevice {
  QRect Area = {};  // of a sheet, inside its margins
  double Unit = 1;  // pixels of the sheet for one of a screen: small distances are told in those
  // Ends the sheet before, if there is one, and gives the next. May throw RunEnded.
  std::function<Canvas&()> NextSheet = {};
};

// Places count from the corner of the area. Pages outside the wanted range are laid out, but not drawn.
class ReportPages {
 public:
  ReportPages(const PageDevice& device, int firstPage = 1, int lastPage = 99999);
  int Width() const { return device_.Area.width(); }
  int Height() const { return device_.Area.height(); }
  double Unit() const { return device_.Unit; }
  int Pixels(int ofScreen) const { return qRound(ofScreen * device_.Unit); }
  int CurrentPage() const { return page_; }
  void NextPage();  // throws RunEnded after the last wanted one

  const Canvas& In(const TextFont& font);  // to measure with
  void DrawText(const QPoint& topLeft, const TextFont& font, const QString& text);
  void DrawLine(const QPoint& from, const QPoint& to);

 private:
  const PageDevice device_;
  const int firstPage_, lastPage_;
  int page_ = 1;
  Canvas* sheet_;
};
