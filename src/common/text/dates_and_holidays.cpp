/*
 * Converts dates to and from text, and calculates with Czech public holidays and working days. The
 * readers keep an empty text apart from a wrong one: empty gives a null date, while wrong input
 * gives an error, false or no value, depending on the function. The working day functions all rest
 * on IsHoliday, which derives the movable feasts from GetEasterMonday.
 */
#include "common/text/dates_and_holidays.h"

#include <QRegularExpression>

#include "platform/typed_date.h"

QString DateToText(const QDate& date) { return date.toString("dd.MM.yyyy"); }

QString DateToTextOrNull(const QDate& date) { return date.isNull() ? "Null" : DateToText(date); }

QString FormatDateTimeLang(bool english, const QString& format, const QDateTime& dateTime) {
  static const QLocale czechWords(QLocale::Czech, QLocale::Czechia),
      englishWords(QLocale::English, QLocale::UnitedStates);
  return dateTime.isNull() ? QString() : (english ? englishWords : czechWords).toString(dateTime, format);
}

bool TryTextToDate(const QString& text, QDate& date) {
  date = ReadTypedDate(text);
  return date.isValid();
}

QDate TextToDate(const QString& text) {
  if (text.trimmed().isEmpty()) return {};
  const QDate date = ReadTypedDate(text);
  if (!date.isValid()) throw Error("\"" + text.trimmed() + "\" není platné datum");
  return date;
}

bool IsValidDateParts(int year, int month, int day) {
  // The range keeps the year to at most four digits, which QDate alone would not demand.
  return year > 0 && year < 10000 && QDate::isValid(year, month, day);
}

std::optional<QDateTime> ParseDateTime(const QString& text) {
  if (text.trimmed().isEmpty()) return QDateTime();
  // Hours, minutes and seconds may each be left out from the right: "5. 3. 2024 14:30" gives 5
  // March 2024, 14:30:00.
  static const QRegularExpression form("^(\\d+)\\. *(\\d+)\\. *(\\d{4})(?: +(\\d+)(?::(\\d+)(?::(.*))?)?)?$");
  const QRegularExpressionMatch parts = form.match(text.trimmed());
  const auto number = [&](int part) { return parts.captured(part).toInt(); };  // 0 for a missing one
  const QDate day(number(3), number(2), number(1));
  const QTime time(number(4), number(5), number(6));
  // When the form does not match, all parts read as 0, the date is invalid and the result is no
  // value.
  return day.isValid() && time.isValid() ? std::optional(QDateTime(day, time)) : std::nullopt;
}

// Here empty and unreadable texts both end as a null date, so use ParseDateTime where the
// difference matters.
QDate DateOf(const QString& text) { return ParseDateTime(text).value_or(QDateTime()).date(); }

std::optional<QDate> YyyymmddToDate(const QString& text) {
  if (text.isEmpty()) return QDate();
  // Only the first eight characters are read, so a time may follow the date.
  const QDate date = QDate::fromString(text.left(8), "yyyyMMdd");
  return date.isValid() ? std::optional(date) : std::nullopt;
}

// The Gregorian computus; the epact first, then the full moon and the Sunday after it.
QDate GetEasterMonday(int year) {
  // For 2024, golden is 11, skippedLeapDays 3, moonCorrection 1 and sunday 2517; the epact becomes
  // 19 and the full moon 25 March.
  const int golden = year % 19 + 1, century = year / 100 + 1;
  const int skippedLeapDays = 3 * century / 4 - 12, moonCorrection = (8 * century + 5) / 25 - 5;
  const int sunday = 5 * year / 4 - skippedLeapDays - 10;
  int epact = (11 * golden + 20 + moonCorrection - skippedLeapDays) % 30;
  if (epact < 0) epact += 30;
  if ((epact == 25 && golden > 11) || epact == 24) ++epact;
  int fullMoon = 44 - epact;
  // A full moon before 21 March is too early, so the next one counts.
  if (fullMoon < 21) fullMoon += 30;
  // The sum is the Sunday's day of March; added to 1 March it lands one day later, on the Monday.
  // For 2024 that is 25 + 7 - 1 = 31, hence 1 April.
  return QDate(year, 3, 1).addDays(fullMoon + 7 - (sunday + fullMoon) % 7);
}

bool IsHoliday(const QDate& date) {
  static const std::set<std::pair<int, int>> publicHolidays = { { 1, 1 },   { 5, 1 },   { 5, 8 },   { 7, 5 },
                                                                { 7, 6 },   { 9, 28 },  { 10, 28 }, { 11, 17 },
                                                                { 12, 24 }, { 12, 25 }, { 12, 26 } };
  if (date.isNull()) return false;
  const QDate easterMonday = GetEasterMonday(date.year()), goodFriday = easterMonday.addDays(-3);
  return date == easterMonday || date == goodFriday || publicHolidays.contains({ date.month(), date.day() });
}

// A null date has weekday 0 and is no holiday, so it counts as working, and the loops that use
// this stop at once.
bool IsNonWorkingDay(const QDate& date) { return date.dayOfWeek() >= Qt::Saturday || IsHoliday(date); }

QDate AddMonthsAndDays(const QDate& date, const DateMove& move) {
  if (date.isNull()) return {};
  // A negative Day counts back from the end of the target month, so the calculation starts at the
  // first of the month after it.
  const QDate month = QDate(date.year(), date.month(), 1).addMonths(move.Months + (move.Day < 0 ? 1 : 0));
  const int day = move.Day < 0 ? 1 : move.Day > 0 ? move.Day : date.day();
  // The day is cut to the month's length before Days is added: 31 January 2024 plus one month is
  // 29 February. A Day of -1 gives the last day of the target month.
  QDate result = month.addDays(std::min(day, month.daysInMonth()) - 1 + std::min(move.Day, 0) + move.Days);
  while (move.SkipBack && IsNonWorkingDay(result)) result = result.addDays(-1);
  return result;
}

// A working day is returned unchanged; Good Friday, 29 March 2024, moves past the weekend and
// Easter Monday to 2 April.
QDate NextWorkingDay(QDate date) {
  while (IsNonWorkingDay(date)) date = date.addDays(1);
  return date;
}
