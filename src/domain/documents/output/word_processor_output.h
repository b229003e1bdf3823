// Turns what a letter lays out on an A4 page into a document for the word processor. A text at the left margin flows as
// a paragraph; any other one becomes a box at its place. The letter engine writes here in place of drawing.
#pragma once
#include "platform/files/text_document.h"

struct DocText {
  QPoint At = {};  // in pixels of the page
  QString Text = {};
  ParagraphAlignment Alignment = ParagraphAlignment::Justified;  // of flowing text
  int WidthExtra = 0;                                            // of a box, in points
  bool Continues = false;                                        // flowing text goes on in the open paragraph
  bool Pinned = false;  // a box stays at its place on the page, else it moves with the text beside it
};

class WordProcessorOutput {
 public:
  WordProcessorOutput(const QSize& pagePixels, int leftMargin, int top);
  void DocTextOut(const Canvas& canvas, const DocText& text);  // in the canvas's font; an empty text ends the paragraph
  void PlacePicture(const QRect& area, const QImage& picture);
  void SetPageFooter(const QString& words, const QString& fontName);  // the first one holds for the document

  // The layout has left a full page at `from` and goes on at `to`; the word processor breaks its pages itself.
  void FollowLayout(int from, int to);
  void BreakPage();
  void Save(const QString& path);

 private:
  double Millimetres(double pixels) const;
  void EndParagraph();

  QSize page_;
  int leftMargin_, pageTop_;
  TextDocument document_;
  int top_, bottom_;  // of the open paragraph, in the layout
  int lineHeight_ = 0;
  bool hasText_ = false, hasFooter_ = false;
};
