#include "common/text/test_numbers_and_number_words.h"

#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "platform/house.h"

static bool IsSerialOfTerm(int serial, QChar kind, int term) {
  using Ranges = std::array<std::pair<int, int>, 5>;
  static const std::map<QChar, Ranges> ranges{
    { 'X', { { { 0, 499 }, { 500, 999 }, { 1000, 1499 }, { 1500, 1999 }, { 9000, 9999 } } } },
    { 'P', { { { 2000, 2399 }, { 2400, 2799 }, { 0, 0 }, { 0, 0 }, { 2800, 2999 } } } },
    { 'B', { { { 3000, 3399 }, { 3400, 3799 }, { 3800, 4199 }, { 4200, 4599 }, { 4600, 4999 } } } },
    { 'Y', { { { 5000, 5199 }, { 5200, 5399 }, { 5400, 5599 }, { 5600, 5799 }, { 5800, 5999 } } } },
    { 'A', { { { 7000, 7399 }, { 7400, 7799 }, { 7800, 8199 }, { 8200, 8599 }, { 8600, 8999 } } } },
  };
  if (!ranges.contains(kind)) return false;
  const auto [first, last] = ranges.at(kind)[size_t(term - 1)];
  return serial >= first && serial <= last;
}

bool IsValidTestNumber(const QString& number, QChar kind, QChar variant) {
  if (number.size() != 8 || !std::ranges::all_of(number, [](QChar c) { return c >= '0' && c <= '9'; })) return false;
  const char* terms = variant == '4' ? "1234" : variant == '5' ? "12345" : variant == 'N' ? "5" : "";
  if (2000 + number.left(2).toInt() != Clock().date().year() || !IsOneOf(number[3], terms) ||
      !IsSerialOfTerm(number.mid(4).toInt(), kind, number[3].digitValue()))
    return false;
  constexpr int weights[] = { 19, 17, 0, 13, 11, 5, 3, 2 };
  int sum = 0;
  for (int i = 0; i < 8; ++i) sum += weights[i] * number[i].digitValue();
  return number[2].digitValue() == 7 - sum % 7;
}

QString FormatCzechCount(const QString& count, const QString& noun, bool asIs) {
  if (asIs) return count;
  const QChar separator = count.contains('.') ? '.' : ',';
  const int whole = std::abs(count.section(separator, 0, 0).toInt()) % 100,
            last = whole >= 5 && whole <= 20 ? 0 : whole % 10;
  const bool fraction = count.section(separator, 1).toInt() > 0;
  return count + " " + noun + (fraction ? "u" : last == 1 ? "" : last >= 2 && last <= 4 ? "y" : "ů");
}

QString EnglishOrdinal(const QString& number) {
  const int value = number.toInt(), last = value / 10 % 10 == 1 ? 0 : value % 10;
  return number + QStringList{ "th", "st", "nd", "rd" }.value(last, "th");
}

QString FormatDecimalPadded(int width, int decimals, double value) {
  return PadLeft(FormatDecimal(decimals, false, value), width);
}

QString FormatDateOrDefault(const QString& format, const QString& otherwise, const QDateTime& date) {
  return date.isValid() ? FormatDateTimeLang(false, format, date) : otherwise;
}

QChar StarListPosition(const QString& list, const QString& item) {
  const qsizetype found = list.indexOf(item + '*');
  return found < 0 ? QChar() : QString::number(list.left(found + 1).count('*') + 1)[0];
}
