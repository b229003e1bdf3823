// Checks of entered dates, times and academic years. The value is written back as the programs show it everywhere.
#pragma once
#include "validation/checked_item.h"

enum class DateParts { Date,
                       DateTime,
                       DateWithTime };  // the time must be there
enum class Future { Refused,
                    Asked,  // the user may confirm a date after today; in bulk work it is a fault
                    Allowed,
                    Needed };  // after today, so an empty date fails, too
struct DateRule {
  DateParts Parts = DateParts::Date;
  Future After = Future::Asked;
  bool WarnOfFuture = false;  // where it is allowed
  bool Focus = true;          // also in bulk work
};
bool CheckDateEdit(const CheckedItem& item, const DateRule& rule = {});
bool CheckDateTimeEdit(const CheckedItem& item);  // since 1900; a date alone gets the time 00:00:00
DateParts DateTimeModeFor(bool timeNeeded);

// Both hold valid dates already; else they throw.
bool CheckDateOrder(const CheckedItem& from, TControl& to);  // `to` is later
bool CheckDateDistance(const CheckedItem& from, TControl& to, int days);
bool CheckDateNotAfter(const CheckedItem& item, TControl* other);  // the label is the whole message
struct DateComparison {
  TControl &First, &Second;
  QString FirstLabel = {}, SecondLabel = {};
  int Mode = 1;  // 1: the first is earlier, 2: later
  bool AllowEqual = false;
  bool DatePrefix = false;  // "Datum: " before the labels
  QString Message = {};     // in place of the composed one
  QStringList* Errors = nullptr;
};
bool CompareDateEdits(const DateComparison& dates);
bool CheckDateNotBefore(TControl& edit, const QString& text, const QDate& date);
bool CheckDateNotAfterDate(TControl& edit, const QString& text, const QDate& date);

// Two digits become a year of this or the last century.
int ExpandYear(int year, int firstOfLastCentury);
bool CheckAcademicYear(const CheckedItem& item);
bool CheckYearNearDate(const CheckedItem& item, const QString& hint, const QDate& date);  // at most one year away
struct YearLimits {
  int Min = 0, Max = 0;
  bool Ask = false;                    // the user may confirm a year outside
  QString MinText = {}, MaxText = {};  // in place of the numbers
};
bool CheckAcademicYearRange(const CheckedItem& item, const YearLimits& limits);
bool CheckYearRange(const CheckedItem& item, const YearLimits& limits);
