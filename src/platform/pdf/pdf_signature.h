// The signature inside a PDF file: its field, the range of bytes that it covers, and the removal of old ones.
// Only the PDF document uses it.
#pragma once
#include "platform/pdf/qpdf_library.h"

#include "platform/pdf/pdf_document.h"

bool HasSignature(QPDF& document);
void DropSignatures(QPDF& document);  // a changed document would show them as broken

// Writes the document with a signature over all its bytes.
QByteArray WriteSigned(QPDF& document, const PdfSigning& signing, QPDFObjectHandle appearance,
                       const std::function<QByteArray()>& write);
