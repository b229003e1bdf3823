/*
 * Draws one page of a PDF held in memory on white.
 */
#include "platform/pdf/pdf_picture.h"

#include <QBuffer>
#include <QPainter>
#include <QPdfDocument>

QImage RenderPdfPage(const QByteArray& file, int page, const QSize& largest) {
  QBuffer source;
  source.setData(file);
  source.open(QIODevice::ReadOnly);
  QPdfDocument document;
  document.load(&source);
  // A file that does not load has no pages, so this test catches it too.
  if (page >= document.pageCount()) throw Error("Soubor není platný dokument PDF.");
  // 595 x 842 points within 200 x 200 pixels give 141 x 200.
  const QSize size = document.pagePointSize(page).scaled(largest, Qt::KeepAspectRatio).toSize().expandedTo({ 1, 1 });
  QImage picture(size, QImage::Format_RGB32);
  picture.fill(Qt::white);
  QPainter(&picture).drawImage(0, 0, document.render(page, size));
  return picture;
}
