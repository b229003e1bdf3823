// What letters, decisions and lists draw on: pages of the printer or of a PDF in memory, their measures and font. The
// generators of letters open pages here; what the user keeps or views of a generated file is here, too.
#pragma once
#include "domain/documents/pdf/pdf_kit.h"

class Printer;

struct MyInfoPDF {  // a PDF being made; copies go on in the same document
  std::shared_ptr<PdfKit> lpdf = {};
  ::Canvas* Canvas = nullptr;             // of the page opened last
  int Width = 210, Height = 297;          // of a page, in millimetres
  int PDFWidth = 4961, PDFHeight = 7016;  // the same in pixels of the canvas
  ::Canvas* Img = nullptr;                // the preview of the page
  QString FileSign = {};                  // certificate file that signs it
  QString Vodoznak = {};                  // watermark of every page
};

struct PageMetrics {   // in pixels; the letters know them by numbers, from 0 in this order
  int Resolution = 0;  // the left and right margin of letters
  int PageWidth = 0, PageHeight = 0;
  int UsableWidth = 0;                   // between the margins
  int PreviewPage = 0, CurrentPage = 0;  // set and read by the generators
};
inline PageMetrics PrintMetrics;
inline bool PrintToPdf = false;          // else to the printer
inline Canvas* PrintCanvas = nullptr;    // what all print routines draw on
inline MyInfoPDF CurrentPdfInfo;         // of the page opened last: what goes on in the document continues from it
inline int LetterOutputMode = 0;         // 3 and 4: a word processor, see word_processor.h
inline bool PrintPreviewActive = false;  // pages of the printer's size are kept for the screen
// Set: it takes the place of the printer's or the PDF's page, in a preview, a trial layout or for a word processor.
inline Canvas* StandInCanvas = nullptr;
// The report generator replaces it by the font of the faculty.
inline QString DefaultPrintFontSpec = QString("Arial").leftJustified(33) + "10    ";

Printer& LetterPrinter();  // the printer of letters and lists: one for the whole program

inline bool IsPdfPageOpen(const MyInfoPDF& info) { return info.lpdf && info.lpdf->IsPageOpen(); }
void CreatePdfDocument(MyInfoPDF& info, Canvas* preview = nullptr);

struct PrintPage {
  bool ToPdf = false;  // else the printer's next page, whatever stands below
  bool English = false;
  Canvas* Preview = nullptr;
  bool Stamp = false;        // the first page shows who signs
  int SignatureMode = 1000;  // slot of the signing token; 1000 = none
  QString SignatureFile = {}, Watermark = {};
};
void NewPrintPage(MyInfoPDF& info, const PrintPage& page);

int BeginPrinterDoc();                 // width of the printer's page
QSize PreparePrinter(bool landscape);  // and begins the document: its page
struct PrintFont {
  int Size = -1;  // points; -1 keeps it
  bool Bold = false, Italic = false, Underline = false;
  QString Name = {};  // empty keeps it
};
void SetPrintFont(const PrintFont& font);

struct PageWatermark {
  QString Text = {};
  int FirstPage = 0;  // from 0; to the last
  QSize Pixels = {};  // of a page
};
void WatermarkPdfPages(PdfKit& document, const PageWatermark& watermark);

void SaveTempFileAs(const QString& fileName);  // the user keeps a generated file where he wants
// Every kind of generated file has a program that shows it.
inline QString GetViewerCommand(const QString&) { return "PDF"; }
void OpenAndPlaceWindow(const QString& fileName);
