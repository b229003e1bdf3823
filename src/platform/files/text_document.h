// A letter for the word processor: flowing paragraphs, texts that stay at their place on the page, a picture and a
// page footer with the page number. The user goes on writing in it.
#pragma once
#include "platform/drawing/canvas.h"

enum class ParagraphAlignment { Left, Centre, Right, Justified };

struct PageMargins {  // millimetres of an A4 page
  double Left = 25, Top = 15, Right = 25, Bottom = 15;
};

class TextDocument {
 public:
  // Whence the top of a placed text counts: from the page's edge, or from the open paragraph, with which it then moves.
  enum class Anchor { Page, Paragraph };

  explicit TextDocument(const PageMargins& margins = {});
  TextDocument(TextDocument&&) noexcept;
  ~TextDocument();
  void Write(const QString& text, const TextFont& font);  // goes on in the open paragraph
  void SetAlignment(ParagraphAlignment alignment);        // of the open paragraph and those after it
  void EndParagraph(double lineMillimetres = 0);          // the exact height of its lines; 0 = as the font needs
  void BreakPage();
  // One line, over the flowing text.
  void PlaceText(const QRectF& millimetres, const QString& text, const TextFont& font, Anchor anchor = Anchor::Page);
  void PlacePicture(const QRectF& millimetres, const QImage& picture);
  // The words with the page number behind them, in the middle.
  void SetPageFooter(const QString& words, const TextFont& font);
  void SaveDocx(const QString& path) const;

 private:
  std::unique_ptr<struct DocumentParts> parts_;
};
