#include "domain/documents/signing/pdf_signer.h"

#include "shell/not_built_yet.h"

SignedPdf SignPdfFile(const PdfToSign&) { NotBuiltYet("Písemnosti"); }
void MPdfSigner::SignToFileEx(PdfKit&, const QString&, const SignatureOptions&) { NotBuiltYet("Písemnosti"); }
QByteArray MPdfSigner::SignToData(PdfKit&, const SignatureOptions&) { NotBuiltYet("Písemnosti"); }
int CreateSignatureAppearance(PdfKit&, bool, const QString&) { NotBuiltYet("Písemnosti"); }
QString CheckPdfHeader(const QString&) { NotBuiltYet("Písemnosti"); }
