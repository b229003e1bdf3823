// Marks a document as PDF/A-3b and tells whether it may be marked. The PDF document and the conversion use it.
#pragma once
#include "platform/pdf/qpdf_library.h"

bool FitsArchive(QPDF& document);  // declares PDF/A and its colours do not need a profile of their own
void MarkAsArchive(QPDF& document);
void RemoveArchiveMark(QPDF& document);
