/*
 * Turns text placed at pixel positions into a flowing document measured in millimetres. Text at
 * the left margin becomes paragraphs, anything else a box or picture. top_ and bottom_ hold, in
 * pixels, where the current paragraph begins and ends; boxes and gaps are measured from top_, so
 * each step that ends or moves a paragraph must keep both up to date.
 */
#include "domain/documents/output/word_processor_output.h"

static constexpr double kPaperWidth = 210, kBottomMargin = 12, kSpareWidth = 8, kMillimetresPerPoint = 25.4 / 72;

WordProcessorOutput::WordProcessorOutput(const QSize& pagePixels, int leftMargin, int top)
    : page_(pagePixels),
      leftMargin_(leftMargin),
      pageTop_(top),
      document_({ Millimetres(leftMargin), Millimetres(top), Millimetres(leftMargin), kBottomMargin }),
      top_(top),
      bottom_(top) {}

// The page width stands for 210 mm, and heights use the same scale: on a page 2100 pixels wide,
// 100 pixels are 10 mm.
double WordProcessorOutput::Millimetres(double pixels) const { return pixels * kPaperWidth / page_.width(); }

void WordProcessorOutput::EndParagraph() {
  // Does nothing without open text, so it can be called before any step that needs a finished
  // paragraph.
  if (!std::exchange(hasText_, false)) return;
  document_.EndParagraph(Millimetres(lineHeight_));
  top_ = bottom_;
}

void WordProcessorOutput::DocTextOut(const Canvas& canvas, const DocText& text) {
  if (text.Text.isEmpty()) return EndParagraph();
  const int y = text.At.y();
  const int height = canvas.TextHeight(text.Text);
  if (text.At.x() != leftMargin_ || text.Pinned) {
    // A box below the open paragraph belongs to the next one. Ending the paragraph moves top_
    // down, and the offset of the box is counted from there.
    if (y >= bottom_) EndParagraph();
    // A box exactly as wide as its text would be wrapped wherever the word processor measures a little more.
    const double left = Millimetres(text.At.x());
    const double width =
        Millimetres(canvas.TextWidth(text.Text)) + kSpareWidth + text.WidthExtra * kMillimetresPerPoint;
    // Cut at the right edge of the paper: a box at 150 mm that wants 78 mm gets 60.
    const QRectF box(left, Millimetres(text.Pinned ? y : y - top_), std::min(width, kPaperWidth - left),
                     Millimetres(height));
    document_.PlaceText(box, text.Text, canvas.Font(),
                        text.Pinned ? TextDocument::Anchor::Page : TextDocument::Anchor::Paragraph);
    return;
  }
  if (!text.Continues) EndParagraph();
  if (!hasText_ && y > top_) {  // an empty paragraph keeps the room of gaps and boxes
    document_.EndParagraph(Millimetres(y - top_));
    top_ = y;
  }
  document_.SetAlignment(text.Alignment);
  document_.Write(text.Text, canvas.Font());
  hasText_ = true;
  lineHeight_ = height;
  // Text placed above top_ cannot pull the flow back up.
  bottom_ = std::max(y, top_) + height;
}

void WordProcessorOutput::PlacePicture(const QRect& area, const QImage& picture) {
  document_.PlacePicture(
      { Millimetres(area.x()), Millimetres(area.y()), Millimetres(area.width()), Millimetres(area.height()) }, picture);
}

void WordProcessorOutput::SetPageFooter(const QString& words, const QString& fontName) {
  // Only the first footer is taken; later calls change nothing.
  if (!std::exchange(hasFooter_, true)) document_.SetPageFooter(words, { .Family = fontName, .Size = 8 });
}

void WordProcessorOutput::FollowLayout(int from, int to) {
  // Both move by the same distance, so the height of an open paragraph stays the same.
  top_ += to - from;
  bottom_ += to - from;
}

void WordProcessorOutput::BreakPage() {
  EndParagraph();
  document_.BreakPage();
  document_.EndParagraph(0.1);
  top_ = bottom_ = pageTop_;
}

void WordProcessorOutput::Save(const QString& path) {
  // Closes the last paragraph, which is otherwise ended only by later text or a page break.
  EndParagraph();
  document_.SaveDocx(path);
}
