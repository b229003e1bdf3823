/*
 * Reads typed dates by pattern, completes the year from the Clock, and takes a time after the date
 * if there is one.
 */
#include "platform/typed_date.h"

#include <QRegularExpression>

#include "platform/house.h"

QDate ReadTypedDate(const QString& text) {
  static const QRegularExpression form(R"(^(\d{1,2})\. ?(\d{1,2})(?:\. ?(\d{2}|\d{4})?)?$)");
  const QRegularExpressionMatch parts = form.match(text.trimmed());
  if (!parts.hasMatch()) return {};
  int year = parts.captured(3).toInt();
  if (parts.capturedLength(3) < 4) {
    // In 2024 earliest is 1974: "24" gives 1974 + (24 - 74 + 100) % 100 = 2024, and "73" gives
    // 2073.
    const int thisYear = Clock().date().year(), earliest = thisYear - 50;
    // Two digits mean the year between 50 years ago and 49 years ahead.
    year = parts.capturedLength(3) == 0 ? thisYear : earliest + (year - earliest % 100 + 100) % 100;
  }
  // A day that does not exist, such as 31.2., makes a null QDate.
  return QDate(year, parts.captured(2).toInt(), parts.captured(1).toInt());
}

QDateTime ReadTypedDateTime(const QString& text) {
  static const QRegularExpression timed(R"(^(.*) (\d{1,2})(?::(\d{1,2})(?::(\d{1,2}))?)?$)");
  const QString clean = text.simplified();
  // The plain date goes first: "1.2. 20" means the year 2020, not eight in the evening.
  if (const QDate day = ReadTypedDate(clean); day.isValid()) return QDateTime(day, QTime(0, 0));
  const QRegularExpressionMatch parts = timed.match(clean);
  const QDate day = ReadTypedDate(parts.captured(1));
  // Missing minutes and seconds are captured as empty texts and count as 0.
  const QTime time(parts.captured(2).toInt(), parts.captured(3).toInt(), parts.captured(4).toInt());
  return day.isValid() && time.isValid() ? QDateTime(day, time) : QDateTime();
}
