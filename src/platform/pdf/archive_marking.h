// Marks a document as PDF/A-3b and tells whether it may be marked. The PDF document and the conversion use it.
#pragma once
#include "platform/pdf/qpdf_library.h"

bool FitsArchive(QPDF& document);  // declares PDF/A and its colours do not need a profile of their own
struct PdfLabel {                  // for lists of files and for screen readers
  QString Title = {};
  QString Language = {};  // "cs"; empty leaves what the document says
};
void MarkAsArchive(QPDF& document, const PdfLabel& label = {});
void RemoveArchiveMark(QPDF& document);
