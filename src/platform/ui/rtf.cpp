/*
 * Turns RTF into styled paragraphs and back. Reading is one pass over the bytes: braces save and
 * restore the state, a backslash starts a control, and the rest are letters. Letters gather
 * undecoded until a change of style, a special character or the end of a group or paragraph sends
 * them to the current paragraph, decoded by the font that held for them. A change of style
 * therefore has to flush first. Writing builds the body before the header, since only the body
 * shows which fonts and colours the tables need.
 */
#include "platform/ui/rtf.h"

#include "platform/files/code_page.h"

// WriteRtf names the same page as plain text in its header (\ansicpg1250, \fcharset238), so these
// must change together.
static constexpr int CentralEuropean = 1250;

namespace {
struct RtfFont {
  QString Family = "Arial";
  int CodePage = 0;  // 0 = that of the document
};

// Good for one Read: position, tables and paragraphs are not reset, and the result is moved out.
// It keeps only a reference to the input, which has to outlive it.
class RtfReader {
 public:
  explicit RtfReader(const QByteArray& rtf) : rtf_(rtf) {}

  std::vector<StyledParagraph> Read() {
    if (!rtf_.trimmed().startsWith("{\\rtf")) throw Error("Text není ve formátu RTF.");
    paragraphs_.emplace_back();
    while (at_ < rtf_.size()) {
      const char c = rtf_[at_++];
      if (c == '{') {
        groups_.push_back(now_);
      } else if (c == '}') {
        // The letters belong to the style inside the group, so they go out before the outer state
        // comes back. The opening brace needs no such step, as the inner state starts as a copy.
        Flush();
        if (groups_.empty()) break;
        now_ = groups_.back();
        groups_.pop_back();
      } else if (c == '\\') {
        Control();
      } else if (c != '\r' && c != '\n') {
        Byte(c);
      }
    }
    Flush();
    // The last mark ends the text.
    if (paragraphs_.size() > 1 && paragraphs_.back().Runs.empty()) paragraphs_.pop_back();
    return std::move(paragraphs_);
  }

 private:
  enum class Part { Text, Skipped, Fonts, Colors };
  // What a closing brace takes back. Alignment, the document's code page and the tables lie
  // outside it and outlast their group.
  struct State {
    Part Where = Part::Text;
    int Font = 0, HalfPoints = 24, Ink = 0;
    bool Bold = false, Italic = false, Underline = false;
    int Substitutes = 1;  // characters after \u for readers that do not know it
  };

  void Control() {
    if (at_ >= rtf_.size()) return;
    const char c = rtf_[at_];
    if (!std::isalpha(static_cast<unsigned char>(c))) return Symbol();
    QByteArray word;
    while (at_ < rtf_.size() && std::isalpha(static_cast<unsigned char>(rtf_[at_]))) word += rtf_[at_++];
    QByteArray digits;
    if (at_ < rtf_.size() && rtf_[at_] == '-') digits += rtf_[at_++];
    while (at_ < rtf_.size() && std::isdigit(static_cast<unsigned char>(rtf_[at_]))) digits += rtf_[at_++];
    if (at_ < rtf_.size() && rtf_[at_] == ' ') ++at_;
    Word(word, digits.isEmpty() ? std::nullopt : std::optional<int>(digits.toInt()));
  }

  void Symbol() {
    const char c = rtf_[at_++];
    if (c == '\'') {
      const int code = rtf_.mid(at_, 2).toInt(nullptr, 16);
      at_ += 2;
      return Byte(char(code));
    }
    if (c == '*') now_.Where = Part::Skipped;  // a destination that old readers skip, too
    if (c == '~') Add(QChar(0xa0));
    if (c == '_') Add(QChar(0x2011));
    if (c == '\n' || c == '\r') EndParagraph();
    if (c == '{' || c == '}' || c == '\\') Byte(c);
  }

  void Word(const QByteArray& word, std::optional<int> number) {
    static const QHash<QByteArray, QString> characters = {
      { "tab", "\t" },      { "line", QString(QChar::LineSeparator) },
      { "emdash", "—" },    { "endash", "–" },
      { "lquote", "‘" },    { "rquote", "’" },
      { "ldblquote", "“" }, { "rdblquote", "”" },
      { "bullet", "•" }
    };
    static const QSet<QByteArray> skipped = { "stylesheet",        "info",      "pict",     "object",  "header",
                                              "headerl",           "headerr",   "headerf",  "footer",  "footerl",
                                              "footerr",           "footerf",   "footnote", "fldinst", "listtable",
                                              "listoverridetable", "themedata", "datastore" };
    const int value = number.value_or(0);
    // A switch without a number is on: \b gives true, \b0 false.
    const bool on = number.value_or(1) != 0;
    // This comes before the test for skipped parts: the raw bytes may hold braces, which would
    // upset the groups even within a picture that is passed over.
    if (word == "bin") {
      at_ += std::max(0, value);
    } else if (now_.Where == Part::Skipped) {
      return;
    } else if (skipped.contains(word)) {
      now_.Where = Part::Skipped;
    } else if (word == "fonttbl") {
      // Flushed while the part is still Text, because from here on bytes_ collects the font's
      // name.
      Change([&] { now_.Where = Part::Fonts; });
    } else if (word == "colortbl") {
      now_.Where = Part::Colors;
    } else if (now_.Where == Part::Colors) {
      if (word == "red") red_ = value;
      if (word == "green") green_ = value;
      if (word == "blue") blue_ = value;
    } else if (word == "f") {
      Change([&] { now_.Font = value; });
    } else if (word == "fcharset") {
      static const QHash<int, int> pages = { { 0, 1252 },   { 238, 1250 }, { 204, 1251 },
                                             { 161, 1253 }, { 162, 1254 }, { 186, 1257 } };
      fonts_[now_.Font].CodePage = pages.value(value);
    } else if (word == "ansicpg") {
      if (value / 10 == 125) codePage_ = value;  // 1250 to 1258
    } else if (word == "u") {
      Add(QChar(char16_t(value)));
      pass_ = now_.Substitutes;
    } else if (word == "uc") {
      now_.Substitutes = value;
    } else if (word == "par" || word == "sect" || word == "page" || word == "row") {
      EndParagraph();
    } else if (word == "cell") {
      Add('\t');
    } else if (word == "pard" || word == "ql" || word == "qj") {
      side_ = Align::Left;
    } else if (word == "qr") {
      side_ = Align::Right;
    } else if (word == "qc") {
      side_ = Align::Center;
    } else if (word == "plain") {
      // Only the character style goes back to its defaults (12 points); the part being read and
      // the count of substitutes are no style and stay.
      Change([&] { now_ = State{ now_.Where, 0, 24, 0, false, false, false, now_.Substitutes }; });
    } else if (word == "b") {
      Change([&] { now_.Bold = on; });
    } else if (word == "i") {
      Change([&] { now_.Italic = on; });
    } else if (word == "ul" || word == "ulnone") {
      Change([&] { now_.Underline = on && word == "ul"; });
    } else if (word == "fs") {
      Change([&] { now_.HalfPoints = value; });
    } else if (word == "cf") {
      Change([&] { now_.Ink = value; });
    } else if (const auto character = characters.constFind(word); character != characters.constEnd()) {
      Add((*character)[0]);
    }
  }

  void Byte(char c) {
    if (pass_ > 0) {
      --pass_;
      return;
    }
    // An entry ends at its semicolon. In {\colortbl ;\red255\green0\blue0;} the first one stores
    // entry 0 and the second stores red as entry 1, which \cf1 asks for.
    if (now_.Where == Part::Colors && c == ';') {
      colors_.push_back(colors_.empty() ? clWindowText : Color::Rgb(red_, green_, blue_));  // the first is "any"
      red_ = green_ = blue_ = 0;
    } else if (now_.Where == Part::Fonts && c == ';') {
      RtfFont& font = fonts_[now_.Font];
      font.Family = FromCodePage(std::exchange(bytes_, {}), codePage_).trimmed();
      if (font.Family.endsWith(" CE")) font = { font.Family.chopped(3), CentralEuropean };  // how old systems called it
    } else if (now_.Where == Part::Text || now_.Where == Part::Fonts) {
      bytes_ += c;
    }
  }

  void Add(QChar character) {
    if (now_.Where != Part::Text) return;
    // Letters waiting in bytes_ came before this character, but Flush puts text_ ahead of bytes_,
    // so they have to leave first.
    Flush();
    text_ += character;
  }

  template <class Setter>
  void Change(const Setter& set) {
    Flush();
    set();
  }

  // The letters read so far go to the paragraph in the style that held for them.
  void Flush() {
    if (now_.Where != Part::Text) return;
    const RtfFont font = fonts_.value(now_.Font);
    if (!bytes_.isEmpty()) text_ += FromCodePage(std::exchange(bytes_, {}), font.CodePage ? font.CodePage : codePage_);
    if (text_.isEmpty()) return;
    TextStyle style;
    style.Font = { font.Family, std::max(1, now_.HalfPoints / 2), now_.Bold, now_.Italic, now_.Underline };
    // Entry 0 and numbers outside the table leave the default ink of the style.
    if (now_.Ink > 0 && now_.Ink < int(colors_.size())) style.Ink = colors_[size_t(now_.Ink)];
    std::vector<StyledRun>& runs = paragraphs_.back().Runs;
    if (runs.empty() || runs.back().Style != style) runs.push_back({ {}, style });
    runs.back().Text += std::exchange(text_, {});
  }

  void EndParagraph() {
    Flush();
    // The alignment in force at the end of the paragraph counts, and it carries on to the next
    // until another alignment word or \pard.
    paragraphs_.back().Side = side_;
    paragraphs_.emplace_back();
  }

  const QByteArray& rtf_;
  qsizetype at_ = 0;
  State now_;
  std::vector<State> groups_;
  QByteArray bytes_;  // letters in the font's code page
  QString text_;      // and what came as characters before them
  int pass_ = 0, codePage_ = CentralEuropean;
  int red_ = 0, green_ = 0, blue_ = 0;  // of the colour being read
  Align side_ = Align::Left;
  QHash<int, RtfFont> fonts_;
  std::vector<Color> colors_;
  std::vector<StyledParagraph> paragraphs_;
};
}  // namespace

std::vector<StyledParagraph> ReadRtf(const QByteArray& rtf) { return RtfReader(rtf).Read(); }

// Escapes what the reader would take for controls. Control words end in a space, so that letters
// after them are not read as part of the word.
static QByteArray Written(const QString& text) {
  QByteArray written;
  for (const QChar c : text) {
    if (c == '\\' || c == '{' || c == '}') {
      written += '\\' + QByteArray(1, c.toLatin1());
    } else if (c == '\t') {
      written += "\\tab ";
    } else if (c == QChar::LineSeparator) {
      written += "\\line ";
    } else if (c.unicode() < 0x80) {
      written += c.toLatin1();
    } else {
      // For old readers.
      const QByteArray substitute = ToCodePage(c.isSurrogate() ? QString("?") : QString(c), CentralEuropean);
      written += "\\u" + QByteArray::number(qint16(c.unicode())) + "\\'" + substitute.left(1).toHex();
    }
  }
  return written;
}

QByteArray WriteRtf(const std::vector<StyledParagraph>& paragraphs) {
  QStringList fonts{ "Arial" };
  std::vector<Color> colors;
  QByteArray body;
  for (const StyledParagraph& paragraph : paragraphs) {
    body += paragraph.Side == Align::Right ? "\\pard\\qr" : paragraph.Side == Align::Center ? "\\pard\\qc" : "\\pard";
    for (const auto& [text, style] : paragraph.Runs) {
      if (!fonts.contains(style.Font.Family)) fonts << style.Font.Family;
      auto color = std::find(colors.begin(), colors.end(), style.Ink);
      // An insertion may move the vector, so the returned iterator replaces the old one. A
      // negative Stored gets neither an entry nor a \cf word.
      if (style.Ink.Stored >= 0 && color == colors.end()) color = colors.insert(colors.end(), style.Ink);
      body += "\\plain\\f" + QByteArray::number(fonts.indexOf(style.Font.Family)) + "\\fs" +
              QByteArray::number(2 * std::abs(style.Font.Size));
      if (style.Font.Bold) body += "\\b";
      if (style.Font.Italic) body += "\\i";
      if (style.Font.Underline) body += "\\ul";
      // Entry 0 is the empty one that opens the colour table, hence the + 1.
      if (style.Ink.Stored >= 0) body += "\\cf" + QByteArray::number(color - colors.begin() + 1);
      // The space ends the last control word and the reader eats it, so a space at the start of
      // the text survives.
      body += ' ' + Written(text);
    }
    // The last \par opens one more empty paragraph, which Read drops again.
    body += "\\par\n";
  }
  QByteArray rtf = "{\\rtf1\\ansi\\ansicpg1250\\uc1\\deff0{\\fonttbl";
  for (qsizetype i = 0; i < fonts.size(); ++i)
    rtf += "{\\f" + QByteArray::number(i) + "\\fnil\\fcharset238 " + Written(fonts[i]) + ";}";
  rtf += "}{\\colortbl ;";
  for (const Color color : colors)
    rtf += "\\red" + QByteArray::number(color.Stored & 0xFF) + "\\green" +
           QByteArray::number(color.Stored >> 8 & 0xFF) + "\\blue" + QByteArray::number(color.Stored >> 16 & 0xFF) +
           ';';
  return rtf + "}\n" + body + "}\n";
}
