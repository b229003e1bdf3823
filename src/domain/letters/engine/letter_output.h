// Where a letter goes: a PDF, the printer, a preview or a word processor. Whoever runs letters opens and ends the
// output here; a layout begins with BeginLetter and draws with letter_lines.h and letter_text_layout.h. See README.md.
#pragma once
#include "domain/documents/pdf/fonts_and_watermarks.h"

class PagePreview;
class WordProcessorOutput;
struct TParamsF;

enum class LetterTarget { Pdf, Printer, Preview, WordProcessor };

struct LetterOutput {
  LetterTarget Target = LetterTarget::Pdf;
  bool Fine = false;       // a PDF of 4961 × 7016 pixels with the margin 300, else of 2100 × 2970 with the margin 240
  bool Landscape = false;  // on the printer and in its preview
  QString Watermark = {};  // of every page
  QString Code = {};       // of the document: its name is the PDF's title
  // With a file or a token, and without a watermark, the first page of a PDF shows who signs.
  bool SignatureStamp = false, English = false;
  QString SignatureFile = {};
  int TokenSlot = PrintPage().SignatureMode;
};

// Replaces the output before it, and with it all that earlier letters have set. A PDF then stands in CurrentPdfInfo.
// False: it could not be made, and a message has said why. Errors of the printer are thrown.
bool CreateLetterPdf(const LetterOutput& output = {});
void NewLetterPage();  // without a footer and without counting: before another letter, copy or language

// Before a letter is stored or printed: throws when a statement has failed since the output was opened, for a name that
// could not be read leaves a gap in the letter.
void RequireWholeLetter();

// Ends the printer's job, shows the preview, or saves the file. Without a path, a document for the word processor is
// saved in the documents folder and opened.
void FinishLetterOutput(const QString& path = {});
void CloseLetterOutput();  // frees the output; a job that was not finished is cancelled
// One job on the printer that the user chooses first. A failure cancels the job and is shown.
void PrintOnChosenPrinter(const std::function<void()>& layout);

// What one letter sets for its layout. BeginLetter makes it anew, so nothing outlives a letter that failed.
struct LetterLayout {
  QString LetterFontName = "Times New Roman";
  double BodyLimit = 0.94;  // of the page's height: a line that begins below it goes to the next page
  int PrintCopyNumber = 0;  // named in the page footer; 0 = none
  bool FooterInEnglish = false;
  QString FooterText = {};        // takes the place of the footer's words
  bool ClearPageOnBreak = false;  // a full page is erased and used again
  QStringList JustifyBuffer = {};
  int JustifyWidth = 0;
  bool ParagraphOpen = false;  // lines of the justified paragraph have been written
};

struct LetterOutputState {
  LetterOutput Output = {};
  LetterLayout Layout = {};
  std::shared_ptr<PagePreview> Preview = {};
  std::shared_ptr<WordProcessorOutput> WordProcessor = {};
  std::shared_ptr<Canvas> Measure = {};  // what a word processor's text is laid out on
  bool PrinterWasLandscape = false;
  bool Trial = false;
  int Sheets = 1;    // pages of all letters of this output
  int Failures = 0;  // of the session, when it was opened
};
inline LetterOutputState LetterState;

void BeginLetter(const LetterLayout& layout = {});  // page 1, the regular font in the base size
int LetterBaseSize();                               // 8 on the ordinary PDF, else 10: both look alike

struct LetterFont {
  int Size = -1;  // -1 keeps it
  bool Bold = false, Italic = false, Underline = false;
};
void SetLetterFont(const LetterFont& font);  // in the letter's face
int LineHeight();                            // of the current font

inline int PrintLeftMargin() { return PrintMetrics.Resolution; }
inline int PrintPageWidth() { return PrintMetrics.PageWidth; }
inline int PrintPageHeight() { return PrintMetrics.PageHeight; }
inline int PrintLineWidth() { return PrintMetrics.UsableWidth; }
void SetPrintLeftMargin(int pixels);        // until the next BeginLetter
WordProcessorOutput* WordProcessorInUse();  // null on every other output, and in a trial

struct FooterRoom {
  int Lines = 0;  // that close the letter, without those of the faculty's footer
  int LineHeight = 0;
  bool Extended = false;  // a representative signs, too
};
struct FooterLimit {
  int Limit = 0;        // the y at which the closing lines begin
  double Fraction = 1;  // of the page, down to which the body may run
};
FooterLimit GetFooterLimit(const TParamsF& faculty, const FooterRoom& room);

// Runs a layout without drawing anything and returns how many times it broke the page. The font, the page number and
// the letter's settings are afterwards as before.
int CountPageBreaks(const std::function<void()>& layout);
// Draws the letter in the largest size, from `size` down, in which it has one page; in size 1 when there is none.
void FitOnOnePage(int size, const std::function<void(int size)>& layout);
