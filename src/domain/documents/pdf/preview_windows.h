// The two windows that show what is about to be printed: a drawn page, and a finished PDF.
#pragma once

class PagePreview;
class QImage;

// Shows one page, counted from 1, and returns the page that the user wants next, or -1 at the end.
int ShowPrintPreviewPage(const QImage& picture, int page, int pageCount);
void ShowPrintPreview(const PagePreview& pages);  // turns the pages until the user closes it

// The window stays open beside the others, and the next call shows its file in it.
void ShowDocumentPreview(const QString& fileName, const QString& caption = {}, bool deleteOnClose = false);
