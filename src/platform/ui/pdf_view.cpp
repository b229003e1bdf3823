/*
 * Shows a PDF from memory: Load fills a buffer that the document reads from, and the view draws
 * that document.
 */
#include "platform/ui/pdf_view.h"

#include <QBuffer>
#include <QPdfDocument>
#include <QPdfView>

namespace {
struct PdfWidget : QPdfView {
  QBuffer Source;
  QPdfDocument Shown;
  PdfWidget() : QPdfView(nullptr) {
    setDocument(&Shown);
    setPageMode(PageMode::MultiPage);
    setZoomMode(ZoomMode::FitToWidth);
  }
  // The members die before the base class, which must not keep a pointer to Shown.
  ~PdfWidget() override { setDocument(nullptr); }
};
}  // namespace

TPdfView::TPdfView(const QString& name, TForm* owner) : TControl(name, owner) { Attach(new PdfWidget); }

void TPdfView::Clear() {
  auto& view = static_cast<PdfWidget&>(*widget_);
  // The document lets go of the buffer before its data are replaced.
  view.Shown.close();
  view.Source.close();
  view.Source.setData(QByteArray());
}

void TPdfView::Load(const QByteArray& file) {
  Clear();
  auto& view = static_cast<PdfWidget&>(*widget_);
  view.Source.setData(file);
  view.Source.open(QIODevice::ReadOnly);
  view.Shown.load(&view.Source);
  if (view.Shown.pageCount() == 0) throw Error("Soubor není platný dokument PDF.");
}
