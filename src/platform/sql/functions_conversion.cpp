// TO_CHAR, TO_DATE, TO_NUMBER and CAST, with Oracle's number formats.
#include "platform/house.h"
#include "platform/sql/date_formats.h"
#include "platform/sql/function_call.h"
#include "platform/sql/number_text.h"
#include "platform/sql/ora_errors.h"

namespace {

// "FM999G990D00", "S99", "9999MI", "09.9PR", "$99", "L99"
struct NumberFormat {
  std::string Digits;  // 0, 9, point as ".", group as ","
  // Filled keeps the padding blanks and the closing zeros, and FM clears it. An S before the first
  // digit, point or group mark sets Sign, and a later one sets SignLast.
  bool Filled = true, Sign = false, SignLast = false, MinusLast = false, Angled = false, Dollar = false,
       Currency = false;

  // Reads the model from left to right in upper case. One-character elements leave the loop body
  // through continue, while FM, MI and PR reach the extra ++i at the bottom, which steps over
  // their second letter. MI and PR count just at the very end of the model.
  explicit NumberFormat(std::string_view format) {
    const std::string text = QString::fromUtf8(format.data(), qsizetype(format.size())).toUpper().toStdString();
    for (size_t i = 0; i < text.size(); ++i) {
      const char c = text[i];
      const std::string_view two = std::string_view(text).substr(i, 2);
      if (two == "FM") {
        Filled = false;
      } else if (two == "MI" && i + 2 == text.size()) {
        MinusLast = true;
      } else if (two == "PR" && i + 2 == text.size()) {
        Angled = true;
      } else if (c == 'S') {
        (Digits.empty() ? Sign : SignLast) = true;
        continue;
      } else if (c == '$' || c == 'L') {
        (c == '$' ? Dollar : Currency) = true;
        continue;
      } else if (c == '0' || c == '9' || c == '.' || c == ',' || c == 'D' || c == 'G') {
        // D and G are kept as neutral marks here, and FormatNumber later puts the characters from
        // Marks in their place.
        const char mark = c == 'D' ? '.' : c == 'G' ? ',' : c;
        if (mark == '.' && Digits.find('.') != std::string::npos) ThrowOra(1481);
        Digits += mark;
        continue;
      } else {
        ThrowOra(1481);
      }
      ++i;
    }
  }
};

// The characters for point and group: NLS_NUMERIC_CHARACTERS = ', '
std::pair<std::string, std::string> Marks(std::string_view nls) {
  // Without the word NUMERIC the search starts at the end of the text and finds nothing, so the
  // defaults apply. The same happens when fewer than two characters follow the quote.
  const size_t quote = nls.find('\'', nls.find("NUMERIC") == std::string_view::npos ? nls.size() : nls.find("NUMERIC"));
  if (quote == std::string_view::npos || quote + 2 >= nls.size()) return { ".", "," };
  return { std::string(1, nls[quote + 1]), std::string(1, nls[quote + 2]) };
}

// Cuts model and number at their points, fills the whole places from the left, adds the decimals,
// then the sign and currency. 1234.5 under 9G990D00 with default marks becomes "1,234.50" after
// one blank for the sign.
std::string FormatNumber(double number, std::string_view model, std::string_view nls) {
  const NumberFormat format(model);
  const auto [point, group] = Marks(nls);
  // The minimum turns "not found" into the length, so a model without a point is all whole part.
  const size_t dot = std::min(format.Digits.find('.'), format.Digits.size());
  const std::string whole = format.Digits.substr(0, dot),
                    decimals = dot < format.Digits.size() ? format.Digits.substr(dot + 1) : "";
  char rounded[NumberTextSize];
  const double scale = std::pow(10.0, double(decimals.size()));
  // RoundToDecimal goes first because 1.005 * 100 is 100.49999999999999 in binary, and std::round
  // alone would take that down to 100 instead of up to 101.
  number = std::round(RoundToDecimal(number * scale)) / scale;
  const std::string_view plain(rounded, size_t(WriteNumber(std::fabs(number), rounded)));
  const size_t plainDot = std::min(plain.find('.'), plain.size());
  // Both are views into the buffer `rounded`, which must stay untouched while they are used.
  std::string_view digits = plain.substr(0, plainDot),
                   fraction = plainDot < plain.size() ? plain.substr(plainDot + 1) : "";
  if (digits == "0" && !decimals.empty()) digits = "";  // ".5" unless a 0 asks for the digit

  const size_t places = size_t(std::count_if(whole.begin(), whole.end(), [](char c) { return c != ','; }));
  // The width of the hashes is that of the model plus room for the sign, two places with PR and
  // one otherwise: 123 under 99 gives "###".
  const size_t width = whole.size() + (dot < format.Digits.size() ? decimals.size() + 1 : 0) + (format.Angled ? 2 : 1);
  if (digits.size() > places) return std::string(width, '#');

  // From the left: blanks until the first digit or 0, then digits and groups.
  std::string text;
  size_t place = 0;
  bool begun = false;
  for (const char c : whole) {
    if (c == ',') {
      // A group mark before the first digit still takes one blank, which keeps columns of numbers
      // aligned.
      text += begun ? group : " ";
      continue;
    }
    // Counts down from `places` to 1, so the digit is picked from the right end. 42 under 0999
    // gives "0042": the leading 0 sets begun, and from then on empty places print 0.
    const size_t fromRight = places - place++;
    begun |= c == '0' || fromRight <= digits.size();
    if (!begun) {
      text += ' ';
    } else {
      text += fromRight <= digits.size() ? digits[digits.size() - fromRight] : '0';
    }
  }
  if (dot < format.Digits.size()) {
    std::string shown(fraction);
    // With FM, zeros are added just as far as the last 0 of the model: 1.5 under FM990D009 shows
    // "1.50", under FM990D999 "1.5".
    const size_t least = format.Filled                              ? decimals.size()
                         : decimals.rfind('0') == std::string::npos ? 0
                                                                    : decimals.rfind('0') + 1;
    if (shown.size() < least) shown.append(least - shown.size(), '0');
    // The point is written even when no decimals follow, so 5 under FM99D99 gives "5.".
    text += point + shown;
  }

  // Sign and currency go in after the leading blanks, next to the first digit: -5 under 999 gives
  // two blanks and "-5".
  const size_t blanks = std::min(text.find_first_not_of(' '), text.size());
  // The sign is read after rounding, so -0.001 under 9.99 has become zero and gets no minus.
  const bool negative = number < 0;
  std::string before = format.Currency ? "Kč" : format.Dollar ? "$" : "", after;
  if (format.Angled) {
    before.insert(0, negative ? "<" : " ");
    after = negative ? ">" : " ";
  } else if (format.MinusLast || format.SignLast) {
    after = negative ? "-" : format.SignLast ? "+" : " ";
  } else {
    before.insert(0, negative ? "-" : format.Sign ? "+" : " ");
  }
  text = text.substr(0, blanks) + before + text.substr(blanks) + after;
  if (format.Filled) return text;
  // FM also drops the blank that stands for a plus, at either end.
  const size_t first = text.find_first_not_of(' ');
  return first == std::string::npos ? "" : text.substr(first, text.find_last_not_of(' ') - first + 1);
}

// ENGLISH or AMERICAN anywhere in the text, in either case, selects English. An absent argument or
// another language means Czech.
DateLanguage LanguageOf(FunctionCall& call, int i) {
  if (!call.Has(i)) return DateLanguage::Czech;
  const std::string nls = QString::fromStdString(std::string(call.Text(i))).toUpper().toStdString();
  return nls.find("ENGLISH") != std::string::npos || nls.find("AMERICAN") != std::string::npos ? DateLanguage::English
                                                                                               : DateLanguage::Czech;
}

void ToChar(FunctionCall& call) {
  if (call.Count() < 2) return call.Answer(call.Text(0));
  if (call.IsNull(1)) return;
  // A date that ReadStoredDate cannot read goes on to the number path below.
  if (call.IsDate(0)) {
    if (const auto date = ReadStoredDate(call.Raw(0)))
      return call.Answer(FormatDate(*date, call.Text(1), LanguageOf(call, 2)));
  }
  call.Answer(FormatNumber(call.Number(0), call.Text(1), call.Has(2) ? call.Text(2) : std::string_view()));
}

void ToDate(FunctionCall& call) {
  if (call.IsDate(0)) return call.AnswerArgument(0);
  if (call.Count() < 2) return call.Answer(StoredDate(ParseDate(call.Text(0))));
  if (call.IsNull(1)) return;
  const QByteArray& now = call.Session().Now;
  const QDate today = Clock().date();
  // The session's Now comes first, and the clock's date at hand is used when Now cannot be read.
  const DatabaseDate from = ReadStoredDate(std::string_view(now.constData(), size_t(now.size())))
                                .value_or(DatabaseDate::Of(today.year(), today.month(), today.day()));
  call.Answer(StoredDate(ParseDate(call.Text(0), call.Text(1), from, LanguageOf(call, 2))));
}

// A whole number keeps all its digits, or is refused.
void AnswerNumber(FunctionCall& call, std::string_view text) {
  const double number = TextToNumber(text);
  // Up to 2^53, about 9.007e15, a double holds whole numbers exactly, so below this bound the
  // double is enough. Above it the text is read again as a 64-bit integer.
  if (std::fabs(number) < 9e15) return call.Answer(number);
  bool whole = false;
  const qint64 exact = QByteArray(text.data(), qsizetype(text.size())).toLongLong(&whole);
  if (whole) return call.Answer(exact);
  if (LosesDigits(text)) ThrowOra(1426);
  call.Answer(number);
}

void ToNumber(FunctionCall& call) {
  if (call.IsNumber(0)) return call.AnswerArgument(0);
  if (!call.Has(1)) return AnswerNumber(call, call.Raw(0));
  const auto [point, group] = Marks(call.Has(2) ? call.Text(2) : std::string_view());
  const NumberFormat format(call.Text(1));
  QString text = QString::fromStdString(std::string(call.Raw(0))).trimmed();
  // Groups must go before the point is replaced. With point "," and group ".", "1.234,5" becomes
  // "1234,5" and then "1234.5"; in the other order both marks would be removed.
  if (!group.empty()) text.remove(QString::fromStdString(group));
  text.replace(QString::fromStdString(point), ".");
  if (format.Dollar || format.Currency) text.remove("$").remove("Kč");
  // A closing minus and angle brackets both become a leading minus: "5-" and "<5>" are read as -5.
  if (text.endsWith('-') || (text.startsWith('<') && text.endsWith('>')))
    text = '-' + text.remove('-').remove('<').remove('>');
  AnswerNumber(call, text.toStdString());
}

void Cast(FunctionCall& call) {
  const QString type = QString::fromStdString(std::string(call.Text(1))).toUpper();
  const qsizetype open = type.indexOf('(');
  // NUMBER(10,2) gives the sizes "10" and "2" and leaves NUMBER as the name.
  const QStringList sizes = open < 0 ? QStringList() : type.mid(open + 1, type.indexOf(')') - open - 1).split(',');
  const QString name = type.left(open < 0 ? type.size() : open).trimmed();
  if (name.contains("CHAR") || name.endsWith("CLOB")) {
    const std::string_view text = call.Text(0);
    if (sizes.isEmpty()) return call.Answer(text);
    // The first word alone is the length, so "10 CHAR" also reads as 10.
    QString cut =
        QString::fromUtf8(text.data(), qsizetype(text.size())).left(sizes[0].trimmed().section(' ', 0, 0).toInt());
    return call.Answer(cut.toStdString());
  }
  if (name == "DATE" || name.startsWith("TIMESTAMP")) return call.Answer(StoredDate(ParseDate(call.Text(0))));
  const double number = call.Number(0);
  if (name == "INTEGER" || name == "INT" || name == "SMALLINT") return call.Answer(std::round(number));
  if (sizes.isEmpty()) return call.Answer(number);
  const double scale = std::pow(10.0, sizes.value(1, "0").toInt());
  const double rounded = std::round(RoundToDecimal(number * scale)) / scale;
  // The limit is checked after rounding. NUMBER(5,2) allows values below 10^3, so 999.996 rounds
  // to 1000 and is refused. A precision that is not a number, as in NUMBER(*,2), reads as 0 and
  // skips the check.
  if (const int precision = sizes[0].toInt();
      precision && std::fabs(rounded) >= std::pow(10.0, precision - sizes.value(1, "0").toInt()))
    ThrowOra(1438);
  call.Answer(rounded);
}

}  // namespace

// Entries with -1 take a varying number of arguments, so their functions ask Count or Has before
// they read the later ones.
static const EngineFunction functions[] = {
  { "ora_to_char", -1, ToChar },
  { "ora_to_date", -1, ToDate },
  { "ora_to_number", -1, ToNumber },
  { "ora_cast", 2, Cast },
  { "ora_value", 1, [](FunctionCall& call) { call.AnswerArgument(0); } },  // for a server: the same in another type
};

std::span<const EngineFunction> ConversionFunctions() { return functions; }
