#include "domain/documents/pdf/pdf_a_and_signature_tests.h"

#include "shell/not_built_yet.h"

PdfSignatureTest IsPdfSigned(const QString&) { NotBuiltYet("Písemnosti"); }
bool FindUnsignedDocuments(const QString&, int, QString&) { NotBuiltYet("Písemnosti"); }
bool DetectPdfAConformance(const QString&, QString*) { NotBuiltYet("Písemnosti"); }
