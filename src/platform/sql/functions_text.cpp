// Functions of texts. Positions and lengths count characters; all work on UTF-8 as the engine holds it.
#include <QCryptographicHash>

#include "platform/sql/base_letter.h"
#include "platform/sql/czech_order.h"
#include "platform/sql/date_formats.h"
#include "platform/sql/function_call.h"
#include "platform/sql/number_text.h"
#include "platform/sql/ora_errors.h"

namespace {

// In UTF-8 the bytes after the first one of a character have the form 10xxxxxx; the mask 0xC0
// keeps just those two top bits.
bool IsContinuation(char c) { return (uchar(c) & 0xC0) == 0x80; }

// Moves at least one byte before it looks, so loops built on it come to an end even on a text that
// starts with a continuation byte. Called at the end of the text it gives a place one past it;
// FirstCharacter relies on substr to clamp that.
size_t NextCharacter(std::string_view text, size_t at) {
  do ++at;
  while (at < text.size() && IsContinuation(text[at]));
  return at;
}

// Counts the bytes that begin a character, so "č" with its two bytes counts as one.
qint64 Length(std::string_view text) {
  return std::count_if(text.begin(), text.end(), [](char c) { return !IsContinuation(c); });
}

// Where character `number` (from 0) begins; the end of the text when it has fewer.
size_t PlaceOf(std::string_view text, qint64 number) {
  size_t at = 0;
  // A character takes at least one byte, so a number not below the byte count is past the end
  // without any walk. A negative number ends at 0, as the loop below does not run.
  if (number >= qint64(text.size())) return text.size();
  while (number > 0 && at < text.size()) {
    at = NextCharacter(text, at);
    --number;
  }
  return at;
}

std::string_view FirstCharacter(std::string_view text) { return text.substr(0, NextCharacter(text, 0)); }

// The pieces are views into `text`, which must outlive them. The byte count is an upper bound for
// the characters, so the vector is not reallocated while it fills.
std::vector<std::string_view> Characters(std::string_view text) {
  std::vector<std::string_view> characters;
  characters.reserve(text.size());
  for (; !text.empty(); text.remove_prefix(characters.back().size())) characters.push_back(FirstCharacter(text));
  return characters;
}

// Writes a code point as one to four bytes of UTF-8, six bits in each continuation byte. For
// U+010D the second branch gives 0xC0 | 4 = 0xC4 and 0x80 | 0x0D = 0x8D.
void Append(std::string& text, char32_t c) {
  if (c < 0x80) {
    text += char(c);
  } else if (c < 0x800) {
    text += { char(0xC0 | c >> 6), char(0x80 | (c & 0x3F)) };
  } else if (c < 0x10000) {
    text += { char(0xE0 | c >> 12), char(0x80 | (c >> 6 & 0x3F)), char(0x80 | (c & 0x3F)) };
  } else {
    text +=
        { char(0xF0 | c >> 18), char(0x80 | (c >> 12 & 0x3F)), char(0x80 | (c >> 6 & 0x3F)), char(0x80 | (c & 0x3F)) };
  }
}

// The reverse of Append; `character` must be one whole character and not empty. The length picks
// the mask for the first byte: with two bytes 0x7F >> 2 = 0x1F, so C4 8D gives 4, then 4 << 6 |
// 0x0D = 0x10D.
char32_t CodeOf(std::string_view character) {
  const uchar first = uchar(character[0]);
  char32_t code = first < 0x80 ? first : first & (0x7F >> character.size());
  for (const char c : character.substr(1)) code = code << 6 | (c & 0x3F);
  return code;
}

// Maps code point to code point, so the count of characters stays while the byte length may
// change. That is why the reserve is just a first guess and the result is built anew.
std::string MapLetters(std::string_view text, char32_t (*map)(char32_t)) {
  std::string result;
  result.reserve(text.size());
  for (size_t at = 0, next = 0; at < text.size(); at = next) {
    next = NextCharacter(text, at);
    Append(result, map(CodeOf(text.substr(at, next - at))));
  }
  return result;
}

// ASCII is answered without the Unicode tables. QChar maps one code point to one, so "ß" stays as
// it is instead of turning into two letters.
char32_t Upper(char32_t c) { return c < 128 ? (c >= 'a' && c <= 'z' ? c - 32 : c) : QChar::toUpper(c); }
char32_t Lower(char32_t c) { return c < 128 ? (c >= 'A' && c <= 'Z' ? c + 32 : c) : QChar::toLower(c); }

// A word runs over letters and digits, and anything else ends it: "o'neill 2ND" becomes "O'Neill
// 2nd". The digit counts as the inside of a word, hence the small "nd".
void InitCap(FunctionCall& call) {
  const std::string_view text = call.Text(0);
  QString result = QString::fromUtf8(text.data(), qsizetype(text.size()));
  bool inside = false;
  for (QChar& c : result) {
    c = inside ? c.toLower() : c.toUpper();
    inside = c.isLetterOrNumber();
  }
  call.Answer(result.toStdString());
}

// Positions count from 1, and 0 means the same as 1. A negative start counts from the end: "abcde"
// with -3 gives 5 - 3 = 2, so "cde". A start before the text, a length below 1 or a NULL length
// returns without an answer; without a third argument the rest of the text is taken.
void Substr(FunctionCall& call) {
  const std::string_view text = call.Text(0);
  if (!call.Has(1) || (call.Count() > 2 && call.IsNull(2))) return;
  qint64 start = call.Integer(1);
  if (start < 0) {
    start += Length(text);
    if (start < 0) return;
  } else if (start > 0) {
    --start;
  }
  std::string_view rest = text.substr(PlaceOf(text, start));
  if (call.Count() > 2) {
    const qint64 length = call.Integer(2);
    if (length < 1) return;
    rest = rest.substr(0, PlaceOf(rest, length));
  }
  call.Answer(rest);
}

// The length comes before the start here, the other way round than in Substr, and a start below 1
// is not counted from the end but returns without an answer.
void LobSubstr(FunctionCall& call) {
  const std::string_view text = call.Text(0);
  const qint64 length = call.Has(1) ? call.Integer(1) : 32767, start = call.Has(2) ? call.Integer(2) : 1;
  if (length < 1 || start < 1) return;
  const std::string_view rest = text.substr(PlaceOf(text, start - 1));
  call.Answer(rest.substr(0, PlaceOf(rest, length)));
}

// Searches by bytes and turns the place found into a character position at the end. A start of 0,
// or one further back than the text is long, skips both searches and answers 0.
void Instr(FunctionCall& call) {
  const std::string_view text = call.Text(0);
  if (!call.Has(1)) return;
  const std::string_view what = call.Text(1);
  qint64 start = call.Has(2) ? call.Integer(2) : 1, occurrence = call.Has(3) ? call.Integer(3) : 1;
  if (occurrence < 1) ThrowOra(1428, -1, QString::number(occurrence));
  size_t found = std::string_view::npos;
  if (start > 0) {
    for (size_t from = PlaceOf(text, start - 1); occurrence > 0; --occurrence) {
      found = text.find(what, from);
      if (found == std::string_view::npos) break;
      // Going on one byte further lets occurrences overlap: in "aaa" the second "aa" is at 2.
      // Landing inside a character does no harm, as valid UTF-8 cannot match from a continuation
      // byte.
      from = found + 1;
    }
  } else if (start < 0 && -start <= Length(text)) {
    // A negative start is the last place where a match may begin, and the search runs backwards
    // from it. In "abcabc" with "b" and -1, `from` is 5, rfind gives 4 and the answer is 5.
    for (size_t from = PlaceOf(text, Length(text) + start); occurrence > 0; --occurrence) {
      found = from == std::string_view::npos ? from : text.rfind(what, from);
      if (found == std::string_view::npos) break;
      // After a match at 0 nothing is left in front. rfind would read npos as "from the very end"
      // and find old matches again, so the loop tests for it before searching.
      from = found ? found - 1 : std::string_view::npos;
    }
  }
  // The characters before the match plus one give a position from 1; 0 stands for not found.
  call.Answer(found == std::string_view::npos ? 0 : Length(text.substr(0, found)) + 1);
}

// The search goes on in the source text behind each match, so replaced text is not searched again.
// Without a replacement the matches are cut out. The loop moves on by the size of `what`, which
// therefore must not be empty.
void Replace(FunctionCall& call) {
  const std::string_view text = call.Text(0);
  if (!call.Has(1)) return call.Answer(text);
  const std::string_view what = call.Text(1), with = call.Has(2) ? call.Text(2) : std::string_view();
  std::string result;
  size_t from = 0;
  for (size_t found = text.find(what); found != std::string_view::npos; found = text.find(what, from)) {
    result.append(text, from, found - from).append(with);
    from = found + what.size();
  }
  call.Answer(result.append(text, from));
}

// Each character is looked up in `from`, where the first of duplicates wins, and replaced by its
// partner in `to`. One without a partner is dropped: "a-b" with "ab-" and "xy" gives "xy".
void Translate(FunctionCall& call) {
  if (!call.Has(1) || !call.Has(2)) return;
  const std::string_view text = call.Text(0);
  const auto from = Characters(call.Text(1)), to = Characters(call.Text(2));
  std::string result;
  for (const std::string_view c : Characters(text)) {
    const size_t place = size_t(std::find(from.begin(), from.end(), c) - from.begin());
    if (place == from.size()) {
      result += c;
    } else if (place < to.size()) {
      result += to[place];
    }
  }
  call.Answer(result);
}

void Pad(FunctionCall& call, bool left) {
  const std::string_view text = call.Text(0);
  if (!call.Has(1) || (call.Count() > 2 && call.IsNull(2))) return;
  // The cap keeps a huge width from building a huge text; it limits the result to a million
  // characters.
  const qint64 width = std::min<qint64>(call.Integer(1), 1'000'000), missing = width - Length(text);
  if (width < 1) return;
  // A text that is too long loses its end whichever side is padded.
  if (missing <= 0) return call.Answer(text.substr(0, PlaceOf(text, width)));
  const auto fill = call.Count() > 2 ? Characters(call.Text(2)) : std::vector<std::string_view>{ " " };
  std::string padding;
  // The fill is repeated from its start and may break off in the middle: "7" padded left to 4 with
  // "ab" lacks 3 characters and becomes "aba7". The fill needs at least one character for the
  // remainder to work.
  for (qint64 i = 0; i < missing; ++i) padding += fill[size_t(i) % fill.size()];
  call.Answer(left ? padding.append(text) : std::string(text) + padding);
}

// The second argument is a set of characters, not a word: "xyxa" trimmed with "xy" leaves "a". By
// default the set holds a single space.
void Trim(FunctionCall& call, bool left, bool right) {
  std::string_view text = call.Text(0);
  if (call.Count() > 1 && call.IsNull(1)) return;
  const auto set = call.Count() > 1 ? Characters(call.Text(1)) : std::vector<std::string_view>{ " " };
  const auto isInSet = [&](std::string_view c) { return std::find(set.begin(), set.end(), c) != set.end(); };
  while (left && !text.empty() && isInSet(FirstCharacter(text))) text.remove_prefix(FirstCharacter(text).size());
  while (right && !text.empty()) {
    // Steps back over continuation bytes to the first byte of the last character, so that whole
    // characters are compared and cut.
    size_t last = text.size() - 1;
    while (last > 0 && IsContinuation(text[last])) --last;
    if (!isInSet(text.substr(last))) break;
    text = text.substr(0, last);
  }
  call.Answer(text);
}

// Skips NULL arguments instead of becoming NULL itself; the table turns NullIfNull off for it so
// that the body gets to see them.
void Concat(FunctionCall& call) {
  std::string result;
  for (int i = 0; i < call.Count(); ++i) {
    if (!call.IsNull(i)) result += call.Text(i);
  }
  call.Answer(result);
}

void FitText(FunctionCall& call) {
  const std::string_view text = call.IsNumber(0) ? call.Text(0) : call.Raw(0);
  const qint64 most = call.Integer(1);
  // There are never more characters than bytes, so the cheap byte test settles short texts and
  // spares the count.
  if (qint64(text.size()) <= most || Length(text) <= most) return call.Answer(text);
  const QString column = QString::fromStdString(std::string(call.Text(2)));
  ThrowOra(12899, -1, column + QString(" (actual: %1, maximum: %2)").arg(Length(text)).arg(most));
}

// The number is a Unicode code point, not a byte: 269 gives "č", and Ascii turns it back into 269.
// 0x10FFFF is the highest code point there is.
void Chr(FunctionCall& call) {
  const qint64 code = call.Integer(0);
  if (code < 0 || code > 0x10FFFF) ThrowOra(1428, -1, QString::number(code));
  std::string text;
  Append(text, char32_t(code));
  call.Answer(text);
}

void Ascii(FunctionCall& call) { call.Answer(qint64(CodeOf(FirstCharacter(call.Text(0))))); }

// Just the US7ASCII target, in these two spellings, changes the text; for any other it passes
// through as it is.
void Convert(FunctionCall& call) {
  const std::string_view to = call.Has(1) ? call.Text(1) : std::string_view();
  if (to != "US7ASCII" && to != "us7ascii") return call.Answer(call.Text(0));
  call.Answer(MapLetters(call.Text(0), WithoutAccent));
}

// An order that contains BINARY in any case sorts by the plain bytes. Any other, and none at all,
// gives the Czech key, answered as bytes like the plain text.
void NlsSort(FunctionCall& call) {
  const std::string_view text = call.Text(0);
  const std::string_view order = call.Has(1) ? call.Text(1) : std::string_view();
  if (MapLetters(order, Upper).find("BINARY") != std::string::npos) return call.AnswerBytes(text);
  const QByteArray key = CzechSortKey(QByteArrayView(text.data(), qsizetype(text.size())));
  call.AnswerBytes(std::string_view(key.constData(), size_t(key.size())));
}

// Without a method SHA1 is taken, an unknown one raises ORA-01428. The digest is answered as
// upper-case hex, so MD5 gives 32 characters.
void Hash(FunctionCall& call) {
  const std::string method = call.Has(1) ? MapLetters(call.Text(1), Upper) : "SHA1";
  const std::map<std::string, QCryptographicHash::Algorithm> methods = { { "MD5", QCryptographicHash::Md5 },
                                                                         { "SHA1", QCryptographicHash::Sha1 },
                                                                         { "SHA256", QCryptographicHash::Sha256 },
                                                                         { "SHA384", QCryptographicHash::Sha384 },
                                                                         { "SHA512", QCryptographicHash::Sha512 } };
  const auto found = methods.find(method);
  if (found == methods.end()) ThrowOra(1428, -1, QString::fromStdString(method));
  const std::string_view text = call.Text(0);
  call.Answer(QCryptographicHash::hash(QByteArrayView(text.data(), qsizetype(text.size())).toByteArray(), found->second)
                  .toHex()
                  .toUpper()
                  .toStdString());
}

}  // namespace

// Bodies listed with -1 take a varying number of arguments and test Has or Count themselves before
// they read an optional one.
static const EngineFunction functions[] = {
  { "ora_upper", 1, [](FunctionCall& call) { call.Answer(MapLetters(call.Text(0), Upper)); } },
  { "ora_lower", 1, [](FunctionCall& call) { call.Answer(MapLetters(call.Text(0), Lower)); } },
  { "ora_initcap", 1, InitCap },
  { "ora_length", 1, [](FunctionCall& call) { call.Answer(Length(call.Text(0))); } },
  { "ora_ascii", 1, Ascii },
  { "ora_chr", 1, Chr },
  { .Name = "ora_concat", .Arguments = -1, .Body = Concat, .NullIfNull = false },
  { "ora_substr", -1, Substr },
  { "ora_lob_substr", -1, LobSubstr },
  { "ora_instr", -1, Instr },
  { "ora_replace", -1, Replace },
  { "ora_translate", 3, Translate },
  { "ora_lpad", -1, [](FunctionCall& call) { Pad(call, true); } },
  { "ora_rpad", -1, [](FunctionCall& call) { Pad(call, false); } },
  { "ora_trim", -1, [](FunctionCall& call) { Trim(call, true, true); } },
  { "ora_ltrim", -1, [](FunctionCall& call) { Trim(call, true, false); } },
  { "ora_rtrim", -1, [](FunctionCall& call) { Trim(call, false, true); } },
  { "ora_convert", -1, Convert },
  { "ora_nlssort", -1, NlsSort },
  { "ora_fit_text", 3, FitText },
  { "ora_hash", -1, Hash },
};

std::span<const EngineFunction> TextFunctions() { return functions; }
