#include "domain/documents/pdf/preview_windows.h"

#include "shell/not_built_yet.h"

int ShowPrintPreviewPage(const QImage&, int, int) { NotBuiltYet("Písemnosti"); }
void ShowPrintPreview(const PagePreview&) { NotBuiltYet("Písemnosti"); }
void ShowDocumentPreview(const QString&, const QString&, bool) { NotBuiltYet("Písemnosti"); }
