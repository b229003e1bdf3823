// Dates as the users write them, the Czech public holidays, and dates that move by months and keep to working days.
#pragma once

QString DateToText(const QDate& date);        // dd.mm.yyyy; "" for none
QString DateToTextOrNull(const QDate& date);  // "Null" for none
// Formats as in "d. MMMM yyyy"; the names of months and days are English or Czech. "" for none.
QString FormatDateTimeLang(bool english, const QString& format, const QDateTime& dateTime);

QDate TextToDate(const QString& text);  // null for an empty text; throws Error for one that is no date
// Gives false and a null date for anything that is no date, also for an empty text.
bool TryTextToDate(const QString& text, QDate& date);
bool IsValidDateParts(int year, int month, int day);
// Reads "1.2.2024 13:45". An empty text gives a null value, and a text that is no date gives none.
std::optional<QDateTime> ParseDateTime(const QString& text);
std::optional<QDate> YyyymmddToDate(const QString& text);  // likewise
QDate DateOf(const QString& text);                         // the day of such a date and time; null for anything else

QDate GetEasterMonday(int year);
bool IsHoliday(const QDate& date);
bool IsNonWorkingDay(const QDate& date);
QDate NextWorkingDay(QDate date);  // the day itself when it is one

struct DateMove {
  int Months = 0;
  int Day = 0;  // of the month that was reached; 0 keeps it, -1 is the last one. A month that lacks it: its last
  int Days = 0;
  bool SkipBack = false;  // from a day off to the last working day before it
};
QDate AddMonthsAndDays(const QDate& date, const DateMove& move);
