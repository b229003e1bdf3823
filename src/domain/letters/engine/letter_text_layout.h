// Running text of letters, wrapped between the margins and justified. A line end in a text is CR, LF or both.
#pragma once
#include "domain/letters/engine/letter_lines.h"

struct ParagraphStyle {
  int LineGap = 0;         // above every line
  bool Indent = false;     // of the first line; a line after a line end is always indented
  double Fraction = 0;     // as in LineStyle
  bool FinalFlush = true;  // else the last words wait for the next call
  bool Justify = true;
  int Code = kAtMargin;
};
// In the current font: bold marks are left out. "<NP>" breaks the page. A word of one letter stays with the next.
void PrintFormattedParagraph(const QString& text, int& y, const ParagraphStyle& style = {});

struct MarkedStyle {
  int Indent = 0;              // of all lines, from the left margin
  double Fraction = 0;         // as in LineStyle
  bool MoveShortWords = true;  // no line ends in a word of one or two letters
  bool KeepLeadingBlanks = false;
  int Code = kAtMargin;  // from kNoBreak on the text stays on the page
};
// With the marks <B>, <I>, <U> and their ends, <NL> for a new line and <NP> for a new page; other marks are left out.
// It begins and ends in the regular style of the current font. An empty text takes one line.
void PrintWrappedText(const QString& text, int& y, const MarkedStyle& style = {});
void PrintMarkedText(const QString& text, int& y, const MarkedStyle& style = {});  // likewise; an empty text takes none
