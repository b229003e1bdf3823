/*
 * Records each page once and replays the recording at whatever width is asked for.
 */
#include "platform/printing/page_preview.h"

#include <QImage>
#include <QPainter>

Canvas& PagePreview::NewPage(const QSize& pixels) {
  // Pages are held by pointer, so canvases handed out earlier stay valid when the list grows.
  Page& page = *pages_.emplace_back(std::make_unique<Page>());
  page.Surface = std::make_unique<Canvas>(page.Drawn, pixels);
  if (pages_.size() > 1) page.Surface->TakeStyle(*pages_[pages_.size() - 2]->Surface);
  return *page.Surface;
}

QImage PagePreview::Picture(int page, int width) const {
  const Page& shown = *pages_.at(page);
  const QSize size = shown.Surface->Size();
  // A page of 4960 x 7016 shown 800 wide becomes 1132 high.
  const double scale = double(width) / size.width();
  QImage image(width, std::max(1, qRound(size.height() * scale)), QImage::Format_RGB32);
  image.fill(Qt::white);
  QPainter painter(&image);
  painter.setRenderHints(QPainter::Antialiasing | QPainter::TextAntialiasing | QPainter::SmoothPixmapTransform);
  painter.scale(scale, scale);
  shown.Drawn.Paint(painter);
  return image;
}
