/*
 * Puts the lines of a letter on the page and moves the layout's y down as it goes. A line first
 * checks whether y has passed the limit and may leave the page, which prints the footer, sets y to
 * the top and counts the page. Its text then goes through Write, either into the word processor's
 * document or through DrawLetterText onto the canvas. Heights and widths are measured in the
 * canvas's current font, so the font must be set before a line is placed.
 */
#include "domain/letters/engine/letter_lines.h"

#include "domain/documents/output/word_processor_output.h"
#include "domain/letters/engine/letter_wording.h"
#include "platform/drawing/missing_letters.h"

// Shares of the page's height: on a page 2970 high the text starts again at y = 89 and the footer
// stands at 2881.
static constexpr double kPageTop = 0.03, kFooterPlace = 0.97;

int GetAlignedX(const QString& text, int code) {
  const int page = PrintPageWidth();
  // Halves the room left between x and the page's right edge. On a page 2100 wide, a text of 500
  // stands at 800 with code 1, and at 840 + 380 = 1220 with code 4.
  const auto centredRightOf = [&](int x) { return x + (page - x - OutputCanvas().TextWidth(text)) / 2; };
  switch (code) {  // clang-format off
    case kCentred: return centredRightOf(0);
    case kAtRight: return page - OutputCanvas().TextWidth(text) - PrintLeftMargin();
    case 3: return 3 * page / 5;
    case 4: case 14: return centredRightOf(2 * page / 5);
    case 5: return 2 * page / 7;
    case 6: return 5 * page / 7;
    case 7: return page / 15;
    case 8: return 8 * page / 15;
    case 9: return centredRightOf(2 * page / 7);
    case 10: return 5 * page / 33;
    case 11: return centredRightOf(page / 2);
    case 12: return 3 * page / 14;
    case 13: return 7 * page / 15;
    case 15: return page / 3;
    case kBesideMargin: return PrintLeftMargin() + 1;
    default: return PrintLeftMargin();
  }  // clang-format on
}

void DrawLetterText(const QPoint& topLeft, const QString& text) {
  if (const QString missing = MissingLetters(text); !missing.isEmpty())
    throw LetterLacks({ "písmo se znaky " + missing }, false);
  // Trial layouts are not reported, otherwise a text that is measured first and then drawn would
  // be reported more than once.
  if (OnLetterText && !LetterState.Trial) OnLetterText(topLeft, text);
  OutputCanvas().DrawText(topLeft, text);
}

static void Write(const DocText& text) {
  if (WordProcessorOutput* document = WordProcessorInUse())
    document->DocTextOut(OutputCanvas(), text);
  else
    DrawLetterText(text.At, text.Text);
}

static QString FooterWords() {
  const LetterLayout& letter = LetterState.Layout;
  if (!letter.FooterText.isEmpty()) return letter.FooterText;
  const QString page = letter.FooterInEnglish ? "Page No. " : "stránka č. ";
  if (letter.PrintCopyNumber == 0) return page;
  return (letter.FooterInEnglish ? "Print-out no. " : "Výtisk č. ") + QString::number(letter.PrintCopyNumber) + ", " +
         page;
}

void PrintPageFooter() {
  const QString words = FooterWords();
  if (WordProcessorOutput* document = WordProcessorInUse())
    return document->SetPageFooter(words, LetterState.Layout.LetterFontName);
  const TextFont font = OutputCanvas().Font();
  // The small font must be set before GetAlignedX measures the words. They are centred without the
  // page number, which follows them.
  SetLetterFont({ .Size = 8 });
  OutputCanvas().DrawText(QPoint(GetAlignedX(words, kCentred), int(std::ceil(PrintPageHeight() * kFooterPlace))),
                          words + QString::number(PrintMetrics.CurrentPage));
  OutputCanvas().SetFont(font);
}

// The footer comes first, while the old page and its number are still current. A full page in a
// word processor is not broken by force: FollowLayout gets the old and the new y instead. In a
// trial NewLetterPage does nothing, and the raised CurrentPage is what CountPageBreaks reads.
static void LeavePage(int& y, bool full) {
  PrintPageFooter();
  const int left = std::exchange(y, qRound(PrintPageHeight() * kPageTop));
  if (LetterState.Layout.ClearPageOnBreak) {
    OutputCanvas().Wipe();
  } else if (full && WordProcessorInUse()) {
    WordProcessorInUse()->FollowLayout(left, y);
  } else {
    NewLetterPage();
  }
  ++PrintMetrics.CurrentPage;
}

void BreakLetterPage(int& y) { LeavePage(y, false); }

void BreakPageIfFull(int& y, double fraction) {
  if (y > PrintPageHeight() * (fraction > 0 ? fraction : LetterState.Layout.BodyLimit)) LeavePage(y, true);
}

// Breaks only if the block would be split here but would fit whole on a fresh page; a block longer
// than a page starts where it stands. The block runs up to twice on trial, each time with a copy
// of y, and then once for real, so it must lay out the same each time.
void KeepOnOnePage(int& y, const std::function<void(int& y)>& block) {
  const auto breaksFrom = [&](int top) { return CountPageBreaks([&] { block(top); }) > 0; };
  if (breaksFrom(y) && !breaksFrom(qRound(PrintPageHeight() * kPageTop))) BreakLetterPage(y);
  block(y);
}

void PrintLineBeside(const QString& text, int& y, const LineStyle& style) {
  // Codes from 90 up skip the check, and the remainder gives the alignment: 91 is a centred line
  // that stays on the page.
  if (style.Code < kNoBreak) BreakPageIfFull(y, style.Fraction);
  Write({ .At = { GetAlignedX(text, style.Code % kNoBreak), y },
          .Text = text,
          .Alignment = style.ParaAlign,
          .WidthExtra = style.BoxExtra,
          .Continues = style.Continues });
}

void PrintLetterLine(const QString& text, int& y, const LineStyle& style) {
  PrintLineBeside(text, y, style);
  y += LineHeight();
}

void PrintLineRepeated(int count, int& y, const LineStyle& style) {
  for (int line = 0; line < count; ++line) PrintLetterLine({}, y, style);
}

int PrintTextFitted(const QString& text, int& y, const TextPlace& place) {
  Canvas& canvas = OutputCanvas();
  const TextFont full = canvas.Font();
  const int height = LineHeight();
  TextFont font = full;
  // Sizes may be negative, so each step goes towards zero. It stops at 1, where the text may still
  // be too wide.
  while (place.MaxWidth != 0 && canvas.TextWidth(text) > place.MaxWidth && std::abs(font.Size) > 1) {
    font.Size += font.Size < 0 ? 1 : -1;
    canvas.SetFont(font);
  }
  // A shrunk text is lowered to end level with the full line: with heights 40 and 32 it is drawn
  // at y + 8, and y still moves by 40.
  if (!text.isEmpty()) Write({ .At = { place.X, y + height - LineHeight() }, .Text = text, .Pinned = place.Pinned });
  const int end = place.X + canvas.TextWidth(text);
  if (font != full) canvas.SetFont(full);
  y += height;
  return end;
}

void PrintCentredFitted(const QString& text, int& y) {
  if (OutputCanvas().TextWidth(text) <= PrintLineWidth()) return PrintLetterLine(text, y, { .Code = kCentred });
  // PrintTextFitted never breaks the page itself.
  BreakPageIfFull(y);
  PrintTextFitted(text, y, { PrintLeftMargin(), PrintLineWidth() });
}

void DrawHorizontalLine(int x1, int x2, int y) { OutputCanvas().DrawLine({ x1, y }, { x2, y }); }

void DrawVerticalLine(int x, int y1, int y2) { OutputCanvas().DrawLine({ x, y1 }, { x, y2 }); }

void DrawFrameRect(const QRect& area) { OutputCanvas().DrawFrame(area); }

// The cross is sized from the box as measured in the current font. For a box 30 wide and 50 high
// it spans x from 4 to 23 and y from 21 to 37.
void DrawCrossMark(int xFromMargin, int y, const QString& box) {
  Canvas& canvas = OutputCanvas();
  const int width = canvas.TextWidth(box);
  const int height = canvas.TextHeight(box);
  const int left = PrintLeftMargin() + xFromMargin + width / 7;
  const int right = PrintLeftMargin() + xFromMargin + int(width / 1.3);
  const int top = y + int(height / 2.3);
  const int bottom = top + height / 3;
  canvas.SetPenWidth(2);
  canvas.DrawLine({ left, top }, { right, bottom });
  canvas.DrawLine({ right, top }, { left, bottom });
  canvas.SetPenWidth(1);
}
