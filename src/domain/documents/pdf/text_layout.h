// A small model for laying out text in a PDF: pages hold boxes, and stories of paragraphs flow through boxes, also
// from page to page. Lengths are hundredths of a millimetre. The transcript of an e-mail is made with it.
//
// Build the pages, Compose, duplicate pages and Compose again while the last one overflows, then Render and SaveToFile.
#pragma once
#include <list>

#include "domain/documents/pdf/pdf_kit.h"

class TPDFDocument;
struct TPDFBox;
struct TPDFPage;

enum class PdfTextAlignment { Left, Center, Right, Justify };
enum class PdfBoxDuplicate { Discard, ExpandStory, CopyStory };  // what becomes of a box on a duplicate of its page

struct PdfParagraphStyle {
  TextFont Font = { .Family = "Times New Roman", .Size = 12 };
  PdfTextAlignment Alignment = PdfTextAlignment::Left;
  int SpaceBefore = 0, SpaceAfter = 0;
  int LineSpacing = 0;  // 0 = as high as the font
};

struct TPDFParagraph : PdfParagraphStyle {
  QString Text = {};  // "<PageNum>" is the page of the story's first box, "<PageCount>" the number of all
};

struct TPDFStory {
  TPDFDocument& Document;
  std::vector<TPDFParagraph> Paragraphs = {};
  std::vector<TPDFBox*> Boxes = {};   // through which it flows
  void SetText(const QString& text);  // a paragraph in the document's default style for each line
  TPDFParagraph& AddParagraph(const QString& text);
};

struct TPDFWord {
  QString Text = {};
  int Left = 0, Width = 0;  // in its box
};

struct TPDFLine {
  std::vector<TPDFWord> Words = {};
  TextFont Font = {};
  int Top = 0, Height = 0;
};

struct PdfPen {
  Color Ink = clBlack;
  int Width = 25;
};

struct TPDFBox {
  TPDFPage* Page = nullptr;
  TPDFStory* Story = nullptr;
  QRect Bounds = {};  // from the page's top-left corner
  int MarginLeft = 100, MarginTop = 100, MarginRight = 100, MarginBottom = 100;
  std::optional<PdfPen> Pen = {};  // none: no frame
  std::optional<Color> Brush = {};
  QString Name = {};
  PdfBoxDuplicate DuplicateMode = PdfBoxDuplicate::Discard;

  // What Compose has laid into it. A word that is wider than the line is cut behind a character that is no letter or
  // digit; without one no box ever takes it.
  std::vector<TPDFLine> Lines = {};
  int Taken = 0;  // characters
  bool HasOverflow = false;
};

struct TPDFPage {
  TPDFDocument& Document;
  std::list<TPDFBox> Boxes = {};
  TPDFBox& AddBox(const QRect& bounds, TPDFStory* story = nullptr);  // without a story it begins one
  TPDFBox* GetBoxByName(const QString& name);                        // in any case; null = none
  bool HasOverflow() const;
  int PageNumber() const;  // from 1
};

class TPDFDocument {
 public:
  PdfParagraphStyle Default;  // of texts set from now on
  std::optional<PdfPen> DefaultPen = PdfPen();
  std::optional<Color> DefaultBrush;

  TPDFDocument();
  TPDFDocument(const TPDFDocument&) = delete;
  TPDFPage& AddPage();
  TPDFPage* GetPage(int number);  // from 1; null = none
  int PageCount() const { return int(pages_.size()); }
  TPDFPage* DuplicatePage(int number, bool keepEmpty = false);  // at the end; null = none was made
  void DeletePage(int number);

  int TextWidth(const QString& text, const TextFont& font);
  int TextHeight(const TextFont& font);
  void Compose();
  void Render();
  void SaveToFile(const QString& fileName) { pdf_.SaveToFile(fileName); }

 private:
  friend struct TPDFPage;
  Canvas& Ruler(const TextFont& font);

  std::list<TPDFPage> pages_;
  std::list<TPDFStory> stories_;
  Recording unseen_;
  Canvas ruler_;
  PdfKit pdf_;
};
