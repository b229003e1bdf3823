/*
 * Breaks running text into lines in two ways and moves the caller's y down with them. The plain
 * way gathers words in LetterState.Layout until the next one would pass the line width, then
 * writes them with more blanks between; the buffer can wait there for a later call. The marked way
 * cuts the text into words measured in their own style, then lays out, places and draws one line
 * at a time. For the word processor both hand over the words without stretching them.
 */
#include "domain/letters/engine/letter_text_layout.h"

#include "domain/documents/output/word_processor_output.h"
#include "platform/files/regular_expression.h"

// The pair goes first: otherwise CR LF would become two CRs and thus an empty line.
static QString WithPlainLineEnds(QString text) { return text.replace("\r\n", "\r").replace('\n', '\r'); }

// ---- paragraphs in one font, justified by more blanks

static const QString kIndent(11, ' ');

// Every buffered word ends in its blank.
static QString PaddedLine(const QStringList& words, int width) {
  // Needs two words or more, for it divides by the gaps. The added 1 gives back the blank behind
  // the last word, which `width` includes. With 50 pixels free and a blank of 10, extra is 6; over
  // 4 gaps that makes 2, 2, 1 and 1 more blanks.
  const Canvas& canvas = OutputCanvas();
  const int blank = std::max(1, canvas.TextWidth(" "));
  const int gaps = int(words.size()) - 1;
  const int extra = std::max(0, qRound(double(PrintLineWidth() - width) / blank) + 1);
  QString line;
  for (int i = 0; i < gaps; ++i) line += words[i] + QString(extra / gaps + (i < extra % gaps), ' ');
  const int target = PrintLineWidth() + blank / 2;
  // The line is measured again as a whole, and what is still missing goes before the last word,
  // rounded up: 25 pixels at 10 a blank make 3.
  const int missing = target - canvas.TextWidth(line + words.last().trimmed());
  return line + QString(std::max(0, (missing + blank - 1) / blank), ' ') + words.last();
}

static void WriteBufferedLine(bool padded, int& y, const ParagraphStyle& style) {
  LetterLayout& letter = LetterState.Layout;
  // Emptied before writing, so the word that did not fit starts a new buffer.
  const QStringList words = std::exchange(letter.JustifyBuffer, {});
  const int width = std::exchange(letter.JustifyWidth, 0);
  const bool pad = padded && words.size() > 1 && !LetterState.WordProcessor;
  y += style.LineGap;
  PrintLetterLine(pad ? PaddedLine(words, width) : words.join(QString()), y,
                  { .Code = style.Code,
                    .Fraction = style.Fraction,
                    .ParaAlign = style.Justify ? ParagraphAlignment::Justified : ParagraphAlignment::Left,
                    .Continues = std::exchange(letter.ParagraphOpen, true) });
}

static void PrintJustifiedWord(const QString& word, int& y, const ParagraphStyle& style) {
  LetterLayout& letter = LetterState.Layout;
  // The new word counts without its blank, which may hang over the margin. A word wider than the
  // line is still buffered once the buffer is empty. An empty word never ends a line but is
  // buffered as a blank, so an empty paragraph takes a line.
  const bool overflow = OutputCanvas().TextWidth(word) + letter.JustifyWidth > PrintLineWidth();
  if (overflow && !word.isEmpty() && !letter.JustifyBuffer.isEmpty()) WriteBufferedLine(style.Justify, y, style);
  letter.JustifyBuffer << (word == kIndent ? word : word + ' ');
  letter.JustifyWidth += OutputCanvas().TextWidth(letter.JustifyBuffer.last());
}

void PrintFormattedParagraph(const QString& marked, int& y, const ParagraphStyle& style) {
  const QString text = WithPlainLineEnds(marked).remove("<b>", Qt::CaseInsensitive).remove("</b>", Qt::CaseInsensitive);
  // The first letters are appended to the indent, so both form one word and justifying cannot
  // widen the space between them.
  QString word = style.Indent ? kIndent : QString();
  const auto endParagraph = [&] {
    PrintJustifiedWord(std::exchange(word, {}), y, style);
    WriteBufferedLine(false, y, style);
    LetterState.Layout.ParagraphOpen = false;
  };
  for (qsizetype at = 0; at < text.size(); ++at) {
    if (text[at] == '\r') {
      endParagraph();
      word = kIndent;
    } else if (QStringView(text).mid(at).startsWith(u"<NP>")) {
      endParagraph();
      BreakLetterPage(y);
      y += LineHeight();
      // The loop's own step passes the fourth character of the mark.
      at += 3;
    } else if (text[at] != ' ') {
      word += text[at];
    } else if (at == 0 || text[at - 1] != ' ') {
      // "v Praze" becomes one word here, whose inner blank is neither widened nor a place to wrap.
      if (word.size() == 1)
        word += ' ';
      else
        PrintJustifiedWord(std::exchange(word, {}), y, style);
    }
  }
  if (style.FinalFlush)
    endParagraph();
  else
    PrintJustifiedWord(word, y, style);
}

// ---- marked text, justified by wider blanks

namespace {
struct TWord {
  QString Text = {};  // letters without a blank, blanks, a line break (CR) or a page break (form feed)
  LetterFont Style = {};
  int Width = 0, X = 0;

  bool IsBreak() const { return Text == "\r" || Text == "\f"; }
  bool IsBlank() const { return Text[0] == ' '; }
  bool IsLetters() const { return !IsBreak() && !IsBlank(); }
  // "a" and "ve" are short; "A4", "a," and "5" are not.
  bool IsShort() const {
    const bool beginsWithLetter = Text[0].unicode() < 128 && Text[0].isLetter();
    return beginsWithLetter &&
           (Text.size() == 1 || (Text.size() == 2 && !Text[1].isDigit() && !QString(",-.").contains(Text[1])));
  }
};

using TextLine = std::vector<TWord>;

// Words are measured in the constructor, so the font's size must be set before and stay the same
// until Print has ended.
class TFormatText {
 public:
  TFormatText(const QString& text, const MarkedStyle& style)
      : style_(style), left_(PrintLeftMargin() + style.Indent), right_(PrintPageWidth() - PrintLeftMargin()) {
    Decode(WithPlainLineEnds(text));
  }

  int Print(int& y) const {  // the number of lines
    int lines = 0;
    bool continues = false;
    for (size_t next = 0; next < words_.size();) {
      const TextLine line = LayOutLine(next);
      if (line.empty()) break;
      if (style_.Code < kNoBreak) BreakPageIfFull(y, style_.Fraction);
      if (WordProcessorOutput* document = WordProcessorInUse())
        Flow(*document, line, y, continues);
      else
        Draw(line, y);
      // Back to regular before LineHeight, so that the spacing does not depend on the style of the
      // line's last word.
      SetStyle({});
      y += LineHeight();
      if (line.back().Text == "\f") BreakLetterPage(y);
      continues = !line.back().IsBreak();
      ++lines;
    }
    SetStyle({});
    return lines;
  }

 private:
  static void SetStyle(const LetterFont& style) {
    SetPrintFont({ .Bold = style.Bold, .Italic = style.Italic, .Underline = style.Underline });
  }

  void Add(const QString& text, const LetterFont& style) {
    SetStyle(style);
    for (qsizetype at = 0; at < text.size();) {
      // Each blank becomes a word of its own and can be widened by itself. A no-break space is
      // greater than ' ' and so holds its neighbours together.
      qsizetype end = at + 1;
      while (text[at] > ' ' && end < text.size() && text[end] > ' ') ++end;
      TWord word{ text.mid(at, end - at), style };
      if (text[at] < ' ' && !word.IsBreak()) word.Text = QString(text[at] == '\t' ? 5 : 1, ' ');
      if (!word.IsBreak()) word.Width = OutputCanvas().TextWidth(word.Text);
      words_.push_back(word);
      at = end;
    }
  }

  // A "<" that opens no mark is an ordinary character.
  void Decode(const QString& text) {
    // Only the first two letters after "<" are compared, the rest up to ">" is skipped: "<strong>"
    // is read as ST and left out, while "a < b" stays.
    static const RegularExpression marks("<(/?)([A-Za-z][A-Za-z]?)[^<>]*>");
    LetterFont style;
    int done = 0;
    for (const RegexMatch& mark : marks.FindAll(text)) {
      Add(text.mid(done, mark.Start - done), style);
      done = mark.Start + mark.Length;
      const QString name = mark.Groups[2].toUpper();
      const bool opens = mark.Groups[1].isEmpty();
      if (name == "B") style.Bold = opens;
      if (name == "I") style.Italic = opens;
      if (name == "U") style.Underline = opens;
      if (name == "NL" || name == "NP") Add(name == "NL" ? "\r" : "\f", style);
    }
    Add(text.mid(done), style);
  }

  // Where the line that would end before `end` ends in fact; never at its first word.
  size_t EndOfLine(size_t first, size_t end) const {
    if (end == words_.size() || words_[end - 1].IsBreak()) return end;
    // "re<B>port</B>" is two words without a blank between. If only "re" fits, both go to the next
    // line, unless they began this one.
    size_t whole = end;  // a mark inside a word is no place to break it
    while (whole > first && words_[whole].IsLetters() && words_[whole - 1].IsLetters()) --whole;
    if (whole > first) end = whole;
    if (!style_.MoveShortWords || words_.size() - end <= 1) return end;
    const auto movable = [&](size_t at) {
      return words_[at].IsBlank() || (words_[at].IsShort() && !words_[at - 1].IsLetters());
    };
    // Goes back over blanks and short words: in "Jan je v Praze", broken before "Praze", the line
    // keeps "Jan" and "je v" moves on. The first word always stays, so each line makes progress.
    size_t kept = end;
    while (kept - 1 > first && movable(kept - 1)) --kept;
    return kept;
  }

  TextLine LayOutLine(size_t& next) const {
    const auto beginsParagraph = [&] { return next == 0 || words_[next - 1].IsBreak(); };
    if (!style_.KeepLeadingBlanks || !beginsParagraph()) {
      while (next < words_.size() && words_[next].IsBlank()) ++next;
    }
    const size_t first = next;
    if (first == words_.size()) return {};
    // The first word is taken even when it is too wide; otherwise the loop in Print would never
    // end.
    for (int x = left_; next < words_.size() && (next == first || x + words_[next].Width <= right_);) {
      x += words_[next].Width;
      if (words_[next++].IsBreak()) break;
    }
    next = EndOfLine(first, next);

    TextLine line(words_.begin() + first, words_.begin() + next);
    int gap = right_ - left_;
    int blanks = 0;
    for (const TWord& word : line) {
      gap -= word.Width;
      blanks += word.IsBlank();
    }
    // The end of the text and lines with a fifth or more of their width free keep their natural
    // blanks.
    const bool stretched = words_.size() - next > 1 && gap > 0 && gap < (right_ - left_) / 5;
    int x = left_;
    int blank = 0;
    for (TWord& word : line) {
      // The remainder goes to the first blanks, one pixel each: a gap of 17 over 5 blanks gives 4,
      // 4, 3, 3, 3.
      if (stretched && word.IsBlank()) word.Width += gap / blanks + (blank++ < gap % blanks);
      word.X = std::exchange(x, x + word.Width);
    }
    return line;
  }

  static void Draw(const TextLine& line, int y) {
    for (const TWord& word : line) {
      // Blanks need no drawing, as X already holds the widened places. Underlined ones are drawn,
      // in enough blanks to cover the width, so that the underline does not break off.
      if (word.IsBreak() || (word.IsBlank() && !word.Style.Underline)) continue;
      SetStyle(word.Style);
      const int blank = std::max(1, OutputCanvas().TextWidth(" "));
      DrawLetterText({ word.X, y }, word.IsBlank() ? QString((word.Width + blank - 1) / blank, ' ') : word.Text);
    }
  }

  // The word processor wraps and justifies the paragraph anew.
  static void Flow(WordProcessorOutput& document, const TextLine& line, int y, bool continues) {
    for (const TWord& word : line) {
      if (word.IsBreak()) continue;
      SetStyle(word.Style);
      // The blank at which the line was wrapped has been dropped; without a new one, its last word
      // would run into the next line's first.
      const bool lacksBlank = &word == &line.back() && word.IsLetters();
      document.DocTextOut(OutputCanvas(), { .At = { PrintLeftMargin(), y },
                                            .Text = lacksBlank ? word.Text + ' ' : word.Text,
                                            .Continues = std::exchange(continues, true) });
    }
  }

  MarkedStyle style_;
  int left_, right_;
  std::vector<TWord> words_;
};
}  // namespace

void PrintWrappedText(const QString& text, int& y, const MarkedStyle& style) {
  // A text of blanks alone also lays out no line and gets its empty one here.
  if (TFormatText(text, style).Print(y) == 0)
    PrintLetterLine({}, y, { .Code = style.Code, .Fraction = style.Fraction });
}

void PrintMarkedText(const QString& text, int& y, const MarkedStyle& style) { TFormatText(text, style).Print(y); }
