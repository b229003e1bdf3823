/*
 * Lays out texts in boxes on A4 pages and draws them into a PDF. A story owns paragraphs and lists
 * the boxes through which its text runs; pages own the boxes. Compose() cuts each story into
 * lines, box after box, and leaves them in the boxes, and Render() draws what it finds there, so
 * it has to come second. Measuring and drawing use the same resolution, which makes the computed
 * breaks hold on the page.
 */
#include "domain/documents/pdf/text_layout.h"

namespace {

// Lengths are hundredths of a millimetre, 2540 to the inch. The page width of 21000 becomes 2480
// pixels at 300 to the inch.
constexpr int kResolution = 300, kPerInch = 2540;
constexpr QSize kPage(21000, 29700);

int ToPixels(int length) { return qRound(double(length) * kResolution / kPerInch); }
int FromPixels(int pixels) { return qRound(double(pixels) * kPerInch / kResolution); }

// A story as it is printed: its placeholders filled, a line feed behind every paragraph.
struct PrintText {
  QString Text;
  std::map<int, const TPDFParagraph*> ByEnd;  // the position of its line feed

  // The story needs at least one box. Its first box gives the page number for the whole text, even
  // where that runs on to later pages.
  explicit PrintText(const TPDFStory& story) {
    for (const TPDFParagraph& paragraph : story.Paragraphs) {
      Text += QString(paragraph.Text)
                  .replace("<PageNum>", QString::number(story.Boxes.front()->Page->PageNumber()), Qt::CaseInsensitive)
                  .replace("<PageCount>", QString::number(story.Document.PageCount()), Qt::CaseInsensitive);
      ByEnd[int(Text.size())] = &paragraph;
      Text += '\n';
    }
  }

  const TPDFParagraph* At(int position) const {
    // For the paragraphs "ab" and "c" the text is "ab\nc\n" with the keys 2 and 4: positions 0 to
    // 2 belong to the first, 3 and 4 to the second, and 5 to none.
    const auto found = ByEnd.lower_bound(position);
    return found == ByEnd.end() ? nullptr : found->second;
  }
};

// Fills one box from a given position of the story. position_ is the reading place, while next_
// moves only when a line is closed, so text on an unfinished line is left for the next box.
// paragraph_ is null once the story is used up, and the methods that read it must not run then.
class BoxFiller {
 public:
  BoxFiller(TPDFBox& box, const PrintText& story, int start)
      : box_(box),
        document_(box.Page->Document),
        story_(story),
        right_(box.Bounds.width() - box.MarginRight),
        position_(start),
        next_(start),
        paragraph_(story.At(start)) {}

  // Returns where the next box begins.
  int Fill() {
    box_.Lines.clear();
    box_.HasOverflow = paragraph_ != nullptr;
    if (paragraph_) BeginLine(box_.MarginTop);
    // Tested again after each word, so a line that begins too low is given up after its first word
    // at the latest.
    while (paragraph_ && line_.Top + line_.Height < box_.Bounds.height() - box_.MarginBottom) {
      const QChar character = story_.Text[position_];
      if (character == '\n') {
        EndParagraph();
      } else if (character <= ' ') {
        // Any other control character, such as a tab, counts as one blank. Blanks move only x_, so
        // those before a line break leave nothing behind.
        x_ += Width(" ");
        ++position_;
      } else {
        TakeWord();
      }
    }
    return next_;
  }

 private:
  int Width(const QString& text) { return document_.TextWidth(text, paragraph_->Font); }

  void BeginLine(int top) {
    const int spacing = paragraph_->LineSpacing;
    line_ = { .Font = paragraph_->Font,
              .Top = top,
              .Height = spacing > 0 ? spacing : document_.TextHeight(paragraph_->Font) };
    x_ = box_.MarginLeft;
  }

  // The last line of a paragraph, and one cut off by a word too wide for any line, come without
  // `stretch` and keep their natural gaps.
  void CloseLine(bool stretch) {
    std::vector<TPDFWord>& words = line_.Words;
    const int room = right_ - box_.MarginLeft;
    const PdfTextAlignment alignment = paragraph_->Alignment;
    if (alignment == PdfTextAlignment::Justify && stretch && words.size() > 1) {
      int ink = 0;
      for (const TPDFWord& word : words) ink += word.Width;
      // With a room of 1000, no margin and words of 300, 300 and 200, each gap is 200 / 2 = 100
      // and the words stand at 0, 400 and 800. x stays a fraction so that rounding does not add
      // up, and the test for two words avoids a division by zero.
      double x = box_.MarginLeft;
      for (TPDFWord& word : words) {
        word.Left = qRound(x);
        x += word.Width + double(room - ink) / double(words.size() - 1);
      }
    } else if (!words.empty() && (alignment == PdfTextAlignment::Center || alignment == PdfTextAlignment::Right)) {
      const int rest = room - words.back().Left - words.back().Width;
      for (TPDFWord& word : words) word.Left += alignment == PdfTextAlignment::Right ? rest : rest / 2;
    }
    box_.Lines.push_back(line_);
  }

  void EndParagraph() {
    CloseLine(false);
    // Reckoned before paragraph_ moves on, because the space after belongs to the paragraph that
    // ends.
    const int below = line_.Top + line_.Height + paragraph_->SpaceAfter;
    // Steps over the line feed: the paragraph is done and the next box must not begin with it.
    next_ = ++position_;
    paragraph_ = story_.At(position_);
    box_.HasOverflow = paragraph_ != nullptr;
    if (paragraph_) BeginLine(below + paragraph_->SpaceBefore);
  }

  // The longest beginning that fits a line and ends with neither a letter nor a digit; it may be empty.
  QString Shortened(QString word) {
    // "one-two-three" is cut to "one-two-" and, if that is still too wide, to "one-". A word of
    // letters alone ends up empty.
    while (true) {
      while (!word.isEmpty() && word.back().isLetterOrNumber()) word.chop(1);
      if (word.isEmpty() || box_.MarginLeft + Width(word) <= right_) return word;
      word.chop(1);
    }
  }

  // A line that has no room in the box is never closed, so the next box begins with its first word.
  void TakeWord() {
    // The line feed behind each paragraph ends the search, also at the end of the text.
    int end = position_;
    while (story_.Text[end] > ' ') ++end;
    QString word = story_.Text.mid(position_, end - position_);
    int width = Width(word);
    if (x_ + width > right_) {
      const bool tooWide = box_.MarginLeft + width > right_;
      if (tooWide) width = Width(word = Shortened(word));
      // On a line without words only x_ goes back to the margin, which drops leading blanks that
      // pushed the word out.
      if (!line_.Words.empty() || word.isEmpty()) {
        CloseLine(!tooWide);
        BeginLine(line_.Top + line_.Height);
        next_ = position_;
      }
      x_ = box_.MarginLeft;
    }
    // Nothing has been read, so Fill() opens line after line until the box is full, and
    // HasOverflow stays true.
    if (word.isEmpty()) return;
    line_.Words.push_back({ word, x_, width });
    x_ += width;
    // Moves on by the part that was placed. The rest of a shortened word is read as a word of its
    // own, with no blank before it.
    position_ += int(word.size());
  }

  TPDFBox& box_;
  TPDFDocument& document_;
  const PrintText& story_;
  const int right_;
  int position_, next_;
  const TPDFParagraph* paragraph_;
  TPDFLine line_;
  int x_ = 0;
};

void Draw(Canvas& canvas, const TPDFBox& box) {
  const QRect& bounds = box.Bounds;
  const QRect area(ToPixels(bounds.x()), ToPixels(bounds.y()), ToPixels(bounds.width()), ToPixels(bounds.height()));
  if (box.Brush) canvas.Fill(area, *box.Brush);
  if (box.Pen) {
    canvas.SetInk(box.Pen->Ink);
    canvas.SetPenWidth(ToPixels(box.Pen->Width));
    canvas.DrawFrame(area);
  }
  // The frame has changed the ink, which texts use as well.
  canvas.SetInk(clBlack);
  // Cuts off what reaches beyond the box. It has to be lifted at the end, or the next box would be
  // cut by this one.
  canvas.SetClip(area);
  for (const TPDFLine& line : box.Lines) {
    canvas.SetFont(line.Font);
    for (const TPDFWord& word : line.Words)
      canvas.DrawText(QPoint(ToPixels(bounds.x() + word.Left), ToPixels(bounds.y() + line.Top)), word.Text);
  }
  canvas.SetClip({});
}

}  // namespace

void TPDFStory::SetText(const QString& text) {
  Paragraphs.clear();
  // Each line becomes a paragraph, an empty one too: "a\n" gives two.
  for (const QString& line : QString(text).replace("\r\n", "\n").split('\n'))
    Paragraphs.push_back({ Document.Default, line });
}

TPDFParagraph& TPDFStory::AddParagraph(const QString& text) {
  // Line breaks turn into blanks, so the text stays one paragraph. The caller sets its format
  // through the returned reference.
  Paragraphs.push_back({ {}, QString(text).replace("\r\n", " ").replace('\n', ' ').trimmed() });
  return Paragraphs.back();
}

TPDFBox& TPDFPage::AddBox(const QRect& bounds, TPDFStory* story) {
  if (!story) story = &Document.stories_.emplace_back(TPDFStory{ Document });
  Boxes.push_back(
      { .Page = this, .Story = story, .Bounds = bounds, .Pen = Document.DefaultPen, .Brush = Document.DefaultBrush });
  // The story keeps the address of the box, so Boxes must not move its elements as it grows. A new
  // box comes last in the story and gets what the earlier ones leave over.
  story->Boxes.push_back(&Boxes.back());
  return Boxes.back();
}

TPDFBox* TPDFPage::GetBoxByName(const QString& name) {
  const auto found =
      std::ranges::find_if(Boxes, [&](const TPDFBox& box) { return box.Name.toUpper() == name.toUpper(); });
  return found == Boxes.end() ? nullptr : &*found;
}

bool TPDFPage::HasOverflow() const { return std::ranges::any_of(Boxes, &TPDFBox::HasOverflow); }

int TPDFPage::PageNumber() const {
  // Found by address, so the number follows when an earlier page is deleted.
  const auto own = std::ranges::find_if(Document.pages_, [this](const TPDFPage& page) { return &page == this; });
  return int(std::distance(Document.pages_.begin(), own)) + 1;
}

TPDFDocument::TPDFDocument() : ruler_(unseen_, { ToPixels(kPage.width()), ToPixels(kPage.height()) }) {
  ruler_.SetResolution(kResolution);
}

TPDFPage& TPDFDocument::AddPage() { return pages_.emplace_back(TPDFPage{ *this }); }

TPDFPage* TPDFDocument::GetPage(int number) {
  return number < 1 || number > PageCount() ? nullptr : &*std::next(pages_.begin(), number - 1);
}

TPDFPage* TPDFDocument::DuplicatePage(int number, bool keepEmpty) {
  const TPDFPage* source = GetPage(number);
  if (!source) return nullptr;
  TPDFPage& page = AddPage();
  for (const TPDFBox& box : source->Boxes) {
    if (box.DuplicateMode == PdfBoxDuplicate::Discard) continue;
    // ExpandStory lets the same story run on into the new box. Otherwise the copy gets a story of
    // its own with the same paragraphs.
    TPDFBox& copy = page.AddBox(box.Bounds, box.DuplicateMode == PdfBoxDuplicate::ExpandStory ? box.Story : nullptr);
    TPDFStory* const story = copy.Story;
    if (story != box.Story) story->Paragraphs = box.Story->Paragraphs;
    // Overwrites the page and the story too, so both are put back below. The lines are dropped,
    // and the copy shows no text until the next Compose().
    copy = box;
    copy.Page = &page;
    copy.Story = story;
    copy.Lines.clear();
  }
  if (keepEmpty || !page.Boxes.empty()) return &page;
  // Takes away the page added above when no box was copied to it.
  pages_.pop_back();
  return nullptr;
}

void TPDFDocument::DeletePage(int number) {
  TPDFPage* const page = GetPage(number);
  if (!page) return;
  // Has to come before the page goes: Compose() would otherwise follow pointers to boxes that no
  // longer exist.
  for (TPDFBox& box : page->Boxes) std::erase(box.Story->Boxes, &box);
  pages_.erase(std::next(pages_.begin(), number - 1));
}

Canvas& TPDFDocument::Ruler(const TextFont& font) {
  // Words are measured one by one, mostly in the same font, so it is set only when it changes.
  if (ruler_.Font() != font) ruler_.SetFont(font);
  return ruler_;
}

int TPDFDocument::TextWidth(const QString& text, const TextFont& font) {
  return FromPixels(Ruler(font).TextWidth(text));
}
int TPDFDocument::TextHeight(const TextFont& font) { return FromPixels(Ruler(font).TextHeight("X")); }

void TPDFDocument::Compose() {
  for (const TPDFStory& story : stories_) {
    // Stories whose boxes went with a deleted page stay in the list; PrintText could not ask them
    // for a page.
    if (story.Boxes.empty()) continue;
    // The page count is filled in here, so pages added later need another Compose().
    const PrintText text(story);
    int position = 0;
    for (TPDFBox* box : story.Boxes) {
      // Taken counts characters of the filled text: a first box that ends at 400 has taken 400,
      // and the second starts there. Boxes behind the end of the text are left without lines.
      box->Taken = BoxFiller(*box, text, position).Fill() - position;
      position += box->Taken;
    }
  }
}

void TPDFDocument::Render() {
  pdf_.Close();
  pdf_.CreateMemDocument();
  // Needed before the first page: read as millimetres, a width of 21000 would be 21 metres.
  pdf_.SetUnit(PdfUnit::HundredthMm);
  for (const TPDFPage& page : pages_) {
    Canvas& canvas = pdf_.AddPage(kPage, ruler_.Size());
    canvas.SetResolution(kResolution);
    for (const TPDFBox& box : page.Boxes) Draw(canvas, box);
    pdf_.FinishPage();
  }
}
