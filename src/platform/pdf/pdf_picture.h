// A page of a PDF document as a picture, for previews.
#pragma once

class QImage;

QImage RenderPdfPage(const QByteArray& file, int page, const QSize& largest);  // on white; Error when it is no PDF
