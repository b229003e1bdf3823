#include "domain/documents/pdf/pdf_pages.h"

#include "shell/not_built_yet.h"

void FinishPdfPage(PdfKit*) { NotBuiltYet("Písemnosti"); }
ChangedPdf StampImportDate(const QString&, QString&) { NotBuiltYet("Písemnosti"); }
ChangedPdf StampBarcodeOnPdf(const BarcodeStamp&, QString&) { NotBuiltYet("Písemnosti"); }
ChangedPdf MakeDocumentTranscript(const QString&) { NotBuiltYet("Písemnosti"); }
QString MergePdfPages(const QString&, bool, const QString&) { NotBuiltYet("Písemnosti"); }
int AppendPdfFile(MyInfoPDF&, bool, const QString&) { NotBuiltYet("Písemnosti"); }
