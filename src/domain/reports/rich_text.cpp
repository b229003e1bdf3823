/*
 * Turns marked-up text into pieces of uniform style, and draws them or breaks them into lines.
 * ReadRichText walks the text once, and TakeTag derives the style of a new piece from that of the
 * piece before. FontOf translates a style into a font both for measuring in Wrapping and for
 * drawing, so the widths that decide a break belong to the fonts DrawRichText uses. WrapRichText
 * feeds Wrapping letter by letter, and the lines it gets back are rich texts again, ready for
 * DrawRichText.
 */
#include "domain/reports/rich_text.h"

// Null when the name is that of no Greek letter.
static QChar GreekLetter(const QString& name) {
  // The dash holds the place of the final sigma, so that an index can be added to alpha: sigma has
  // index 18, and U+03B1 + 18 is U+03C3.
  static const QStringList names =
      QString(
          "alpha beta gamma delta epsilon zeta eta theta iota kappa lambda mu nu xi omicron pi rho - sigma tau "
          "upsilon phi chi psi omega")
          .split(' ');  // in the order of Unicode, where the final sigma stands before the usual one
  // Keeps a lone "-" from matching the placeholder in the list.
  if (name.size() < 2) return {};
  const qsizetype index = names.indexOf(name[0].toLower() + name.mid(1));
  return index < 0 ? QChar() : QChar(int(name[0].isUpper() ? u'Α' : u'α') + int(index));
}

// The style after the tag at the start of the text, and the length of the tag; 0 = there is none.
static qsizetype TakeTag(QStringView text, RichPiece& style) {
  // Scripts do not nest: an opening tag counts outside a script, a closing one inside a script of
  // its own kind. Otherwise the result is 0 and the tag is printed as text.
  const auto is = [&](const char16_t* tag) { return text.startsWith(tag); };
  if (is(u"<i>") || is(u"</i>")) {
    style.Bold = true;  // what follows the italics stays bold
    style.Italic = is(u"<i>");
  } else if (style.Place == RichPiece::Normal && (is(u"<sub>") || is(u"<sup>"))) {
    style.Place = is(u"<sub>") ? RichPiece::Low : RichPiece::High;
  } else if (style.Place != RichPiece::Normal && is(style.Place == RichPiece::Low ? u"</sub>" : u"</sup>")) {
    style.Place = RichPiece::Normal;
  } else {
    return 0;
  }
  return text.indexOf('>') + 1;
}

RichText ReadRichText(const QString& text) {
  if (!text.contains('<') && !text.contains('&')) return { { text } };
  RichText pieces(1);
  for (qsizetype at = 0; at < text.size(); ++at) {
    RichPiece style{ {}, pieces.back().Place, pieces.back().Bold, pieces.back().Italic };
    if (const qsizetype length = text[at] == '<' ? TakeTag(QStringView(text).mid(at), style) : 0) {
      pieces.push_back(style);
      at += length - 1;
      continue;
    }
    // Letter names are read outside scripts alone. In a script, or with an unknown name, the &
    // stays a plain character and reading goes on right behind it.
    const qsizetype end = text[at] == '&' && style.Place == RichPiece::Normal ? text.indexOf(';', at) : -1;
    const QChar letter = end > 0 ? GreekLetter(text.mid(at + 1, end - at - 1)) : QChar();
    pieces.back().Text += letter.isNull() ? text[at] : letter;
    if (!letter.isNull()) at = end;
  }
  return pieces;
}

static TextFont FontOf(const RichPiece& piece, ReportPages& pages, TextFont font) {
  constexpr int kSmallest = 5;
  // A quarter of the height of "2", in font units, comes off: a height of 12 turns size 10 into 7.
  // The result is at least 5.
  if (piece.Place != RichPiece::Normal)
    font.Size = std::max(kSmallest, font.Size - int(pages.In(font).TextHeight("2") / pages.Unit()) / 4);
  // A piece that is not bold stands before the first italics tag, so it keeps the italics of the
  // font itself.
  if (piece.Bold) font.Italic = piece.Italic;
  font.Bold = font.Bold || piece.Bold;
  return font;
}

void DrawRichText(ReportPages& pages, QPoint topLeft, const TextFont& font, const RichText& text) {
  for (const RichPiece& piece : text) {
    const TextFont own = FontOf(piece, pages, font);
    // In font units, downwards: at size 10 a low script sinks by 6, a high one rises by 1.
    const int down = piece.Place == RichPiece::Low ? 1 + font.Size / 2 : piece.Place == RichPiece::High ? -1 : 0;
    pages.DrawText(topLeft + QPoint(0, pages.Pixels(down)), own, piece.Text);
    if (&piece != &text.back()) topLeft.rx() += pages.In(own).TextWidth(piece.Text);
  }
}

namespace {
class Wrapping {
 public:
  Wrapping(ReportPages& pages, const TextFont& font, int width) : pages_(pages), font_(font), width_(width) {}

  void Add(const RichPiece& style, QChar letter) {
    // word_ holds a word together with the blanks behind it, so it is complete once another letter
    // follows a blank.
    if (letter == '\n' || (afterBlank_ && letter != ' ')) EndWord();
    afterBlank_ = letter == ' ';
    if (letter == '\n') return EndLine();
    Append(word_, { letter, style.Place, style.Bold, style.Italic });
  }

  std::vector<RichText> Lines() {
    EndWord();
    if (!line_.empty()) EndLine();
    return lines_;
  }

 private:
  static void Append(RichText& text, const RichPiece& piece) {
    const auto style = [](const RichPiece& of) { return std::tuple(of.Place, of.Bold, of.Italic); };
    if (text.empty() || style(text.back()) != style(piece)) return text.push_back(piece);
    text.back().Text += piece.Text;
  }

  static RichText Trimmed(RichText text) {
    while (!text.empty() && text.back().Text.endsWith(' ')) {
      text.back().Text.chop(1);
      if (text.back().Text.isEmpty()) text.pop_back();
    }
    return text;
  }

  int WidthOf(const RichText& text) {
    int width = 0;
    for (const RichPiece& piece : text) width += pages_.In(FontOf(piece, pages_, font_)).TextWidth(piece.Text);
    return width;
  }

  void EndWord() {
    if (word_.empty()) return;
    // The trailing blanks do not count here, but they do in used_. With width 100 and 60 used, a
    // word of 35 plus a blank of 3 fits (95) and leaves 98 used; a sum of exactly 100 already
    // breaks.
    if (!line_.empty() && used_ + WidthOf(Trimmed(word_)) >= width_) EndLine();
    used_ += WidthOf(word_);
    for (const RichPiece& piece : std::exchange(word_, {})) Append(line_, piece);
  }

  void EndLine() {
    lines_.push_back(Trimmed(std::exchange(line_, {})));
    used_ = 0;
  }

  ReportPages& pages_;
  const TextFont font_;
  const int width_;
  std::vector<RichText> lines_;
  RichText line_, word_;
  int used_ = 0;
  bool afterBlank_ = false;
};
}  // namespace

std::vector<RichText> WrapRichText(const QString& text, ReportPages& pages, const TextFont& font, int width) {
  QStringList paragraphs = text.split("\r\n");
  // Lone CR or LF characters vanish, so each '\n' after the join is a paragraph's end. Joining
  // before the parsing lets a style run on across paragraphs.
  for (QString& paragraph : paragraphs) paragraph.remove('\r').remove('\n');
  Wrapping wrapping(pages, font, width);
  for (const RichPiece& piece : ReadRichText(paragraphs.join('\n'))) {
    for (const QChar letter : piece.Text) wrapping.Add(piece, letter);
  }
  return wrapping.Lines();
}
