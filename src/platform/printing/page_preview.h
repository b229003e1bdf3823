// Pages drawn as for the printer, shown on the screen: previews of letters and reports.
#pragma once
#include "platform/drawing/canvas.h"

class PagePreview {  // pages count from 0
 public:
  // Drawn in the pixels of the printer; begins with the font of the page before.
  Canvas& NewPage(const QSize& pixels);
  int PageCount() const { return static_cast<int>(pages_.size()); }
  QImage Picture(int page, int width) const;  // the page on white, that many pixels wide

 private:
  struct Page {
    Recording Drawn;
    std::unique_ptr<Canvas> Surface;
  };
  std::vector<std::unique_ptr<Page>> pages_;
};
