// What storing, sealing and dispatch ask about a PDF: whether it is signed, and whether it is fit for the archive.
#pragma once
#include "platform/pdf/pdfa_conversion.h"

struct PdfSignatureTest {
  int Kind = 0;          // 0 not signed, 1 signed, 4 sealed
  QString Message = {};  // of the validation service
  explicit operator bool() const { return Kind != 0; }
};
PdfSignatureTest IsPdfSigned(const QString& fileName);  // a file that cannot be read is not, after a message

bool IsStoredSigned(int deliveryId);  // the same of the delivery row's document, without a message

// True when the stored document is signed or needs no signature. Else the note says what is wrong.
bool FindUnsignedDocuments(const QString& documentType, int deliveryId, QString& note);

bool DetectPdfAConformance(const QString& fileName, QString* level = nullptr);  // true for PDF/A-3b
