#include "common/text/text_functions.h"

#include <QRandomGenerator>

#include "platform/house.h"

static const QString identifierCharacters = QStringLiteral(
    "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789_#áÁčČďĎéÉěĚíÍňŇóÓřŘšŠťŤúÚůýÝžŽäÄöÖüÜ");

static bool InIdentifier(QChar c) { return identifierCharacters.contains(c); }

QChar GetCharAt(const QString& text, int pos) { return pos >= 1 && pos <= text.size() ? text[pos - 1] : QChar(0); }

QString CopyFrom(const QString& text, int pos) { return text.mid(std::max(pos, 1) - 1); }

QString CutAtSecondDash(const QString& text) {
  const int first = text.indexOf('-');
  const int second = first < 0 ? -1 : text.indexOf('-', first + 1);
  return second < 0 ? text : text.left(second);
}

int ChooseInt(bool condition, int a, int b) { return condition ? a : b; }
QString ChooseStr(bool condition, const QString& a, const QString& b) { return condition ? a : b; }

QString PadOrCut(const QString& text, int length) { return text.leftJustified(std::max(length, 0), ' ', true); }

QString RepeatToLength(const QString& text, int length) {
  if (text.isEmpty()) return text;
  return text.repeated(std::max(length, 0) / text.size() + 1).left(std::max<int>(length, 0));
}

QString PadLeft(const QString& text, int length, QChar with) { return text.rightJustified(length, with); }
QString PadRight(const QString& text, int length, QChar with) { return text.leftJustified(length, with); }

QString PadLeftForProportional(const QString& text, int length) {
  return QString(2 * std::max<int>(length - text.size(), 0), ' ') + text;
}

QString FitToWidth(const QString& text, int width, bool alignRight) {
  if (text.size() > width) return QString(std::max(width, 0), '*');
  return alignRight ? text.rightJustified(width) : text;
}

int AddIndentedLine(QStringList* list, int level, const QString& text) {
  if (list) *list << QString(std::clamp(level * 4, 0, 59), ' ') + text;
  return 1;
}

QString CutToByteLength(const QString& text, int maxBytes) {
  int bytes = 0, length = 0;
  while (length < text.size()) {
    bytes += text[length].unicode() > 0x80 ? 2 : 1;
    if (bytes > maxBytes) break;
    ++length;
  }
  return text.left(length);
}

bool ContainsWholeWord(const QString& word, const QString& text) {
  FoundWordPos = 0;
  if (word.isEmpty()) return false;
  for (int at = text.indexOf(word); at >= 0; at = text.indexOf(word, at + 1)) {
    const int after = at + word.size();
    const bool freeBefore = at == 0 || !InIdentifier(text[at - 1]);
    if (freeBefore && (after >= text.size() || !InIdentifier(text[after]))) {
      FoundWordPos = at + 1;
      return true;
    }
  }
  return false;
}

static QString WordAt(int pos, const QString& text, bool underscore) {
  int end = pos - 1;
  while (pos >= 1 && end < text.size() && InIdentifier(text[end]) && (underscore || text[end] != '_')) ++end;
  return pos >= 1 ? text.mid(pos - 1, end - pos + 1) : QString();
}

QString GetWordAt(int pos, const QString& text) { return WordAt(pos, text, true); }
QString GetWordAtNoUnderscore(int pos, const QString& text) { return WordAt(pos, text, false); }

QString RemoveWord(const QString& text, const QString& word) {
  QString rest = text.trimmed();
  const QString wanted = word.trimmed();
  const QString key = " " + wanted;
  int at = rest.toUpper().indexOf(key);
  while (at >= 0) {
    if (GetWordAt(at + 2, rest).toUpper() == wanted) {
      rest.remove(at, key.size());
    } else {
      ++at;
    }
    at = rest.toUpper().indexOf(key, at);
  }
  return rest.trimmed();
}

QString StripSortKeywords(const QString& item) {
  return RemoveWord(RemoveWord(RemoveWord(item, "DESC"), "NULLS"), "LAST");
}

QString ReplaceAllRepeated(const QString& text, const QString& pattern, const QString& replacement) {
  if (pattern.isEmpty() || replacement.contains(pattern)) return text;
  QString result = text;
  for (int at = result.indexOf(pattern); at >= 0; at = result.indexOf(pattern))
    result.replace(at, pattern.size(), replacement);
  return result;
}

bool FindPrefixInList(const QStringList& list, const QString& prefix) {
  const auto found =
      std::find_if(list.begin(), list.end(), [&](const QString& item) { return item.startsWith(prefix); });
  FoundItemIndex = found == list.end() ? -1 : int(found - list.begin());
  return FoundItemIndex >= 0;
}

int IndexOfColumnItem(const QStringList& list, const QString& text) {
  if (list.isEmpty()) return -1;
  return list.first() == " " + text ? 0 : int(list.indexOf("," + text));
}

QString RemoveSpaces(const QString& text) { return QString(text).remove(' '); }

bool ContainsDigit(const QString& text) {
  return std::any_of(text.begin(), text.end(), [](QChar c) { return c >= '0' && c <= '9'; });
}

bool IsFailedResult(const QString& result) { return result.startsWith('-') || result.startsWith('='); }

QString SetFirstLetterCase(const QString& text, bool lower) {
  if (text.isEmpty()) return text;
  return (lower ? text[0].toLower() : text[0].toUpper()) + text.mid(1);
}

QString RemoveDiacritics(const QString& text) {
  QString result = text;
  for (QChar& c : result) {
    while (c.unicode() > 127 && c.decompositionTag() == QChar::Canonical) c = c.decomposition().at(0);
  }
  return result;
}

bool FirstLetterBefore(const QString& text, QChar letter) {
  if (text.isEmpty()) return true;
  QChar first = text[0].toUpper();
  const QChar limit = letter.toUpper();
  if (first == limit) return false;
  first = RemoveDiacritics(first).at(0).toUpper();
  return limit.unicode() < 128 ? first < limit : first <= RemoveDiacritics(limit).at(0).toUpper();
}

QString Quoted(const QString& text) { return '"' + text + '"'; }

QString EscapeXml(const QString& text) {
  QString result;
  for (QChar c : text) {
    switch (c.unicode()) {
      case '"':
        result += "&quot;";
        break;
      case '&':
        result += "&amp;";
        break;
      case '\'':
        result += "&apos;";
        break;
      case '<':
        result += "&lt;";
        break;
      case '>':
        result += "&gt;";
        break;
      default:
        result += c;
    }
  }
  return result;
}

QString MakeStarList(const QString& text) {
  if (text.isEmpty()) return text;
  QString list = text.toLower();
  if (list.contains("\\\\")) {
    if (list.startsWith('*')) list.remove(0, 1);
    QStringList pieces = list.split('*');
    if (pieces.last().isEmpty()) pieces.removeLast();
    list.clear();
    for (const QString& piece : pieces) list += piece.section("\\\\", 0, 0) + '*';
  }
  if (!list.startsWith('*')) list.prepend('*');
  if (!list.endsWith('*')) list += '*';
  return list;
}

bool IsIntegerTextInRange(const QString& text, int min, int max) {
  if (text.contains('$') || text.contains('x')) return false;
  bool isNumber = false;
  const int number = text.trimmed().toInt(&isNumber);
  return isNumber && number >= min && number <= max;
}

QString NormalizeDecimalSeparator(const QString& text) {
  const QString separator = QLocale().decimalPoint();
  const int at = text.indexOf(separator == "," ? '.' : ',');
  return at < 0 ? text : QString(text).replace(at, 1, separator);
}

double StrToFloatSafe(const QString& text) {
  QLocale locale;
  locale.setNumberOptions(QLocale::RejectGroupSeparator);
  const double number = locale.toDouble(NormalizeDecimalSeparator(text.trimmed()));
  return std::isfinite(number) ? number : 0;  // as for all that is not a number: "INF" may be a code
}

QString FormatDecimal(int decimals, bool decimalComma, double value) {
  // Halves go away from zero as the number is written, not as it is stored: 1.025 is stored a little smaller.
  const double scale = std::pow(10, std::abs(decimals));
  const double units = std::round(QString::number(value * scale, 'g', 15).toDouble());
  QString text = QString::number(units == 0 ? 0 : units / scale, 'f', std::abs(decimals));
  const bool keepZeros = decimalComma && decimals >= 0;
  if (!keepZeros && text.contains('.')) {
    while (text.endsWith('0')) text.chop(1);
    if (text.endsWith('.')) text.chop(1);
  }
  return decimalComma ? text.replace('.', ',') : text;
}

QString FormatAcademicYear(const QString& year, int digits) {
  const int next = year.trimmed().toInt() + 1;
  if (next < 1348 || next > 9999) return {};
  return year + "/" + QString::number(next).right(digits < 1 || digits > 4 ? 4 : digits);
}

TextFont ReadFontSpec(const QString& spec) {
  TextFont font;
  font.Family = spec.left(33).trimmed();
  bool isNumber = false;
  font.Size = spec.mid(33, 2).trimmed().toInt(&isNumber);
  if (!isNumber) font.Size = 10;
  if (font.Family == "MS Sans Serif") {
    font.Family = "Microsoft Sans Serif";
    --font.Size;
  }
  font.Bold = GetCharAt(spec, 36) == 'B';
  font.Italic = GetCharAt(spec, 37) == 'I';
  font.Underline = GetCharAt(spec, 38) == 'U';
  font.StrikeOut = GetCharAt(spec, 39) == 'S';
  return font;
}

QString MakeFontSpec(const TextFont& font) {
  return PadOrCut(font.Family, 33) + PadOrCut(QString::number(font.Size), 2) + (font.Bold ? 'B' : ' ') +
         (font.Italic ? 'I' : ' ') + (font.Underline ? 'U' : ' ') + (font.StrikeOut ? 'S' : ' ');
}

void AddCountedStrings(QStringList& flat, const QStringList* items) {
  flat << QString::number(items ? items->size() : 0);
  if (items) flat << *items;
}

void ReadCountedStrings(const QStringList& flat, int& index, QStringList& items) {
  if (index < 0 || index >= flat.size()) return;
  const int count = std::clamp<int>(flat[index].trimmed().toInt(), 0, flat.size() - index - 1);
  items << flat.mid(index + 1, count);
  index += count + 1;
}

void CopyStringArray(const QStringList& source, QStringList& target) {
  if (target.size() < source.size()) target.resize(source.size());
  std::copy(source.begin(), source.end(), target.begin());
}

QString RandomString(int length) {
  static const QString letters = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ1234567890";
  QString text;
  for (int i = 0; i < length; ++i) text += letters[QRandomGenerator::system()->bounded(int(letters.size()))];
  return text;
}

QString FormatNow(const QString& format) { return Clock().toString(format); }

QString DefaultIfEmpty(const QString& text, const QString& otherwise) { return text.isEmpty() ? otherwise : text; }

bool IsValidIdentifier(const QString& text, bool letterFirst) {
  const auto letter = [](QChar c) { return (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z'); };
  const auto allowed = [&](QChar c) { return letter(c) || (c >= '0' && c <= '9') || c == '_' || c == '#' || c == '$'; };
  if (letterFirst && (text.isEmpty() || !letter(text[0]))) return false;
  return std::all_of(text.begin(), text.end(), allowed);
}
