// Brings drawings of a Canvas into a PDF: each becomes a form, which is put on a page or into a signature.
// Only the PDF document uses it.
#pragma once
#include "platform/pdf/qpdf_library.h"

#include "platform/drawing/canvas.h"

struct Drawing {
  Recording Drawn = {};
  QSizeF Points = {};
  QSize Pixels = {};
  Canvas Surface;
  Drawing(const QSizeF& points, const QSize& pixels) : Points(points), Pixels(pixels), Surface(Drawn, pixels) {}
};

struct PageBox {  // the visible part of a page
  QRectF Points = {};
  int Turned = 0;  // clockwise, 0 to 270
  QSizeF Seen() const { return Turned % 180 == 0 ? Points.size() : Points.size().transposed(); }
};

PageBox BoxOf(QPDFObjectHandle page);
QPDFObjectHandle BlankPage(const QSizeF& points);
std::vector<QPDFObjectHandle> MakeForms(QPDF& document, const std::vector<const Drawing*>& drawings);
// Over what is there, as the reader sees the page.
void PutOnPage(QPDF& document, QPDFObjectHandle page, QPDFObjectHandle form);
