// Checks of entered dates, times and academic years. The value is written back as the programs show it everywhere.
#pragma once
#include "domain/validation/checked_item.h"

struct TDBEdit;

QDateTime EnteredDate(TControl& control);  // null for an empty one; throws Error when it holds no date

enum class DateParts { Date, DateTime, DateWithTime };  // the time must be there
enum class Future {
  Refused,
  Asked,  // the user may confirm a date after today; in bulk work it is a fault
  Allowed,
  Needed
};  // so an empty date fails, too
struct DateRule {
  DateParts Parts = DateParts::Date;
  Future After = Future::Asked;
  bool Warn = false;  // of a date after today that is allowed
  bool Focus = true;  // also in bulk work
};
bool CheckDateEdit(const CheckedItem& item, const DateRule& rule = {});
// In autumn a deadline of the coming spring is typed without its year, and would be that of the last one.
bool IsLongOver(const QDate& deadline);  // for more than a month; what was decided lately may be entered after it
bool AcceptsDeadline(const QString& label, const QDate& deadline);     // not over so long, or confirmed by the user
bool AcceptsDeadline(const CheckedItem& item, const QDate& deadline);  // "Ne" leads to the control, as for the next
// Who types a period without its year has the same one in mind for both days, so the question leads to the first of
// them that was typed. The controls show columns.
bool AcceptsPeriod(const QString& label, TDBEdit& first, TDBEdit& last);
// A decision may be prepared for a day to come. In January one of December is typed without its year, and would be that
// of the next one.
bool AcceptsComingDay(const QString& label, const QDate& day);  // not far ahead, or confirmed by the user
bool AcceptsComingDay(const CheckedItem& item, const QDate& day);
bool IsFarAhead(const QDate& day);  // by more than half a year
// Since when a change holds. In December "1.1." means the coming one, in January "15.12." the last one.
bool AcceptsDayOfChange(const CheckedItem& item, const QDate& day);
bool CheckDateTimeEdit(const CheckedItem& item);  // since 1900; a date alone gets the time 00:00:00
inline DateParts DateTimeModeFor(bool timeNeeded) { return timeNeeded ? DateParts::DateWithTime : DateParts::DateTime; }

// These compare controls that hold valid dates already.
bool CheckDateOrder(const CheckedItem& from, TControl& to);  // `to` is later
bool CheckDateDistance(const CheckedItem& from, TControl& to, int days);
bool CheckDateNotAfter(const CheckedItem& item, TControl& latest);  // the label is the whole message

enum class DateOrder { Earlier, Later };
struct DateComparison {  // how the first date must stand to the second
  DateOrder Order = DateOrder::Earlier;
  bool OrEqual = false;
  bool DatePrefix = false;  // "Datum: " before the labels
  QString Message = {};     // in place of the composed one
};
bool CompareDateEdits(const CheckedItem& first, const CheckedItem& second, const DateComparison& comparison = {});
bool CheckDateNotBefore(TControl& edit, const QString& text, const QDate& earliest);
bool CheckDateNotAfterDate(TControl& edit, const QString& text, const QDate& latest);

// Years may be typed with two digits.
bool CheckAcademicYear(const CheckedItem& item);
bool CheckYearNearDate(const CheckedItem& item, const QString& hint, const QDate& date);  // at most one year away
struct YearLimits {
  int Min = 0, Max = 0;
  bool Ask = false;                    // the user may confirm a year outside
  QString MinText = {}, MaxText = {};  // in place of the numbers
};
bool CheckAcademicYearRange(const CheckedItem& item, const YearLimits& limits);
bool CheckYearRange(const CheckedItem& item, const YearLimits& limits);
