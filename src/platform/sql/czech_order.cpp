/*
 * Orders UTF-8 texts by three weights: letter, accent and case. Tables gives the characters below
 * TableSize their weights at startup and is only read afterwards; Reader turns bytes into these
 * elements, with "ch" as one. CompareCzech walks two readers side by side, while CzechSortKey
 * writes the same weights into one string. Both must go on using the same elements, or keys and
 * comparisons would disagree.
 */
#include "platform/sql/czech_order.h"

namespace {

// A character, or "ch", in the three steps of a comparison. Primary weights of known characters stand in the
// highest byte; all others sort behind them by their number.
struct Element {
  quint32 Primary = 0;  // 0 = end of the text
  uchar Accent = 1, Case = 1;
};

constexpr int TableSize = 0x250;
// The number of a character fits below the highest byte. The weights of known characters have to
// stay below 0xFE there.
constexpr quint32 Unknown = 0xFE000000;

struct Tables {
  std::array<Element, TableSize> Letters;
  Element Ch;  // case is set by its letters

  Tables() {
    uchar weight = 1;
    // The first weight given is 2, so 0 is left for the end of the text.
    const auto next = [&] { return quint32(++weight) << 24; };
    for (char32_t c = 0; c < TableSize; ++c) {
      if (c < 0xC0 && !QChar(c).isLetterOrNumber()) Letters[c].Primary = next();
    }
    // A no-break space equals a space.
    Letters[0xA0] = Letters[' '];
    for (const char16_t c : u"0123456789") {
      // The loop also meets the closing zero of the literal, which must not get a weight.
      if (c) Letters[c].Primary = next();
    }
    for (const char16_t c : u"abcčdefgh\1ijklmnopqrřsštuvwxyzž") {  // \1 is the place of "ch"
      if (!c) continue;
      (c == 1 ? Ch : Letters[c]).Primary = next();
    }
    // Runs last, as it derives from the weights given above. Capitals come before their small
    // letters here, so Derived may call itself: Á asks for á, which takes the weight of a with
    // accent 2, and Á adds case 2.
    for (char32_t c = 'A'; c < TableSize; ++c) {
      if (!Letters[c].Primary) Letters[c] = Derived(char16_t(c));
    }
  }

  // Capitals and letters with other accents, from their base letter.
  Element Derived(char16_t c) const {
    // Pairs of a character and its base, for those whose base is not taken from their
    // decomposition.
    static const char16_t bases[] = u"đdłløoæaœoßsþtðdıiħhŧtŋnªaºo¹1²2³3";
    Element element;
    if (const char16_t lower = QChar(c).toLower().unicode(); lower != c && lower < TableSize) {
      element = Letters[lower].Primary ? Letters[lower] : Derived(lower);
      element.Case = 2;
      return element;
    }
    const QString parts = QChar(c).decomposition();
    char16_t base = parts.isEmpty() ? 0 : parts[0].unicode();
    uchar accent = 9;
    if (parts.size() > 1) {
      // The position in this list is the rank of the accent, from 2 to 8: ú gets 2 and ů gets 4,
      // so ú comes first. Other marks share 9.
      const qsizetype known = QStringView(u"\u0301\u030C\u030A\u0308\u0302\u0300\u0303").indexOf(parts[1]);
      if (known >= 0) accent = uchar(2 + known);
    }
    for (int i = 0; bases[i]; i += 2) {
      if (bases[i] == c) base = bases[i + 1];
    }
    if (!base || base >= TableSize || base == c) return { Unknown | c, 1, 1 };
    element = Letters[base].Primary ? Letters[base] : Derived(base);
    element.Accent = accent;
    return element;
  }
};
const Tables tables;

class Reader {
 public:
  Reader(const char* at, const char* end)
      : at_(reinterpret_cast<const uchar*>(at)), end_(reinterpret_cast<const uchar*>(end)) {}

  Element Next() {
    if (at_ == end_) return {};
    const uchar c = *at_++;
    if (c < 0x80) {
      if ((c == 'c' || c == 'C') && at_ < end_ && (*at_ | 0x20) == 'h') {
        Element ch = tables.Ch;
        // ch, Ch, cH and CH get 1, 2, 3 and 4.
        ch.Case = uchar(1 + (c == 'C') + (*at_++ == 'H') * 2);
        return ch;
      }
      return tables.Letters[c];
    }
    char32_t character = c < 0xE0 ? c & 0x1F : c < 0xF0 ? c & 0x0F : c & 0x07;
    // A sequence that breaks off ends at the first byte that does not continue it, or at the end
    // of the text.
    for (int rest = c < 0xC0   ? 0
                    : c < 0xE0 ? 1
                    : c < 0xF0 ? 2
                               : 3;
         rest > 0 && at_ < end_ && (*at_ & 0xC0) == 0x80; --rest) {
      character = character << 6 | (*at_++ & 0x3F);
    }
    if (character < TableSize) return tables.Letters[character];
    // Dashes and curly quotes equal their plain forms, so CompareCzech may answer 0 for texts with
    // different bytes.
    if (character >= 0x2010 && character <= 0x2015) return tables.Letters['-'];
    if (character >= 0x2018 && character <= 0x201F) return tables.Letters[character < 0x201C ? '\'' : '"'];
    const char32_t lower = QChar::toLower(character);
    return { Unknown | lower, 1, uchar(1 + (lower != character)) };
  }

 private:
  const uchar *at_, *end_;
};

}  // namespace

int CompareCzech(QByteArrayView a, QByteArrayView b) {
  // What both begin with cannot decide, but it may end inside a character or between "c" and "h".
  const auto [differs, ignored] = std::mismatch(a.begin(), a.end(), b.begin(), b.end());
  qsizetype from = differs - a.begin();
  if (from == a.size() && from == b.size()) return 0;
  const auto isInside = [&](QByteArrayView text) { return from < text.size() && (uchar(text[from]) & 0xC0) == 0x80; };
  while (from > 0 && (isInside(a) || isInside(b))) --from;
  // For "ch" and "ci" the first difference is at 1. Stepping back to 0 lets "ch" be read as one
  // letter, which puts it after "ci". Looking at a is enough, since b has the same bytes up to
  // here.
  if (from > 0 && (a[from - 1] | 0x20) == 'c') --from;

  Reader readerA(a.data() + from, a.data() + a.size()), readerB(b.data() + from, b.data() + b.size());
  int accent = 0, letterCase = 0;
  for (;;) {
    const Element x = readerA.Next(), y = readerB.Next();
    if (x.Primary != y.Primary) return x.Primary < y.Primary ? -1 : 1;
    // Equal weights mean that both texts end here. Only the first difference of each kind counts,
    // and accent goes before case: "Rad" comes before "rád" although its capital alone would put
    // it behind.
    if (!x.Primary) return accent ? accent : letterCase;
    if (!accent) accent = int(x.Accent) - int(y.Accent);
    if (!letterCase) letterCase = int(x.Case) - int(y.Case);
  }
}

QByteArray CzechSortKey(QByteArrayView text) {
  QByteArray key, accents, cases;
  // Enough for any text: a known character adds three bytes, an unknown one six but takes at least
  // two in UTF-8.
  key.reserve(text.size() * 3 + 2);
  Reader reader(text.data(), text.data() + text.size());
  for (Element element = reader.Next(); element.Primary; element = reader.Next()) {
    key += char(element.Primary >> 24);
    if (element.Primary >= Unknown)
      key.append(char(element.Primary >> 16)).append(char(element.Primary >> 8)).append(char(element.Primary));
    accents += char(element.Accent);
    cases += char(element.Case);
  }
  // "Áb" gives the weights of a and b, then 0, 2, 1, then 0, 2, 1. The separator is lower than the
  // first byte of any letter weight, so a text sorts before its continuations.
  return key.append('\0').append(accents).append('\0').append(cases);
}
