// Single lines of a letter, its page breaks with the page footer, and ruled lines. Every routine takes the layout's
// vertical position and moves it down; positions are pixels of the page.
#pragma once
#include "domain/letters/engine/letter_output.h"
#include "platform/files/text_document.h"

// Alignment codes. The others are columns: 3 at 3/5 of the page's width, 5 at 2/7, 6 at 5/7, 7 at 1/15, 8 at 8/15, 10
// at 5/33, 12 at 3/14, 13 at 7/15, 15 at 1/3; 4 and 14 centre right of 2/5, 9 right of 2/7, 11 right of the middle.
inline constexpr int kAtMargin = 0, kCentred = 1, kAtRight = 2;
inline constexpr int kBesideMargin = 16;  // looks like kAtMargin, but a word processor keeps the text at its place
inline constexpr int kNoBreak = 90;       // added to a code: the line stays on the page however low it stands
int GetAlignedX(const QString& text, int code);

struct LineStyle {
  int Code = kAtMargin;
  double Fraction = 0;  // of the page, below which the line goes to the next one; 0 = the letter's BodyLimit
  // For a word processor: of a line at the margin, and points by which the box of another one is wider.
  ParagraphAlignment ParaAlign = ParagraphAlignment::Justified;
  int BoxExtra = 0;
  bool Continues = false;  // it belongs to the paragraph of the line before
};
void PrintLetterLine(const QString& text, int& y, const LineStyle& style = {});
void PrintLineBeside(const QString& text, int& y,
                     const LineStyle& style = {});                       // y stays on the line, for the next text
void PrintLineRepeated(int count, int& y, const LineStyle& style = {});  // empty lines

// Without a page break, from x. The font shrinks until the text fits the width; a width of 0 keeps it.
// Returns the x behind the text.
struct TextPlace {
  int X = 0, MaxWidth = 0;
  bool Pinned = false;  // at the foot of the page: in a word processor it does not move with the text
};
int PrintTextFitted(const QString& text, int& y, const TextPlace& place);
void PrintCentredFitted(const QString& text, int& y);  // a line that shrinks to stay between the margins

// All texts of letters are drawn by it. LetterLacks: no installed font has one of the letters, and it would vanish.
void DrawLetterText(const QPoint& topLeft, const QString& text);
inline std::function<void(const QPoint& topLeft, const QString& text)> OnLetterText;  // set by the tools

void PrintPageFooter();  // "stránka č. 2"; a page break does it for the page that it leaves
void BreakLetterPage(int& y);
void BreakPageIfFull(int& y, double fraction = 0);
// Draws the block, on the next page when it would not stay on this one: the last words with the signature, say.
void KeepOnOnePage(int& y, const std::function<void(int& y)>& block);

void DrawHorizontalLine(int x1, int x2, int y);
void DrawVerticalLine(int x, int y1, int y2);
void DrawFrameRect(const QRect& area);
void DrawCrossMark(int xFromMargin, int y, const QString& box);  // over the box character written there
