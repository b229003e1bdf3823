// Reads a PDF file that may come from anybody. Only files beside this one use it.
#pragma once
#include "platform/pdf/qpdf_library.h"

// Reads all objects at once, within bounds of depth, memory and time, so that nothing done with the document later can
// meet what they keep out. A file beyond them is an Error.
void ReadForeignDocument(QPDF& document, const QByteArray& bytes);
