/*
 * Refuses whatever date, time or academic year it is given, without reading the arguments. No
 * control is written, no message shown and no Errors list filled, so a caller sees only the false.
 * Of the two functions that return no bool, DateTimeModeFor gives Date for either flag and
 * ExpandYear gives 0.
 */
#include "validation/date_year_checks.h"

bool CheckDateEdit(const CheckedItem&, const DateRule&) { return false; }
bool CheckDateTimeEdit(const CheckedItem&) { return false; }
DateParts DateTimeModeFor(bool) { return DateParts::Date; }
bool CheckDateOrder(const CheckedItem&, TControl&) { return false; }
bool CheckDateDistance(const CheckedItem&, TControl&, int) { return false; }
bool CheckDateNotAfter(const CheckedItem&, TControl*) { return false; }
bool CompareDateEdits(const DateComparison&) { return false; }
bool CheckDateNotBefore(TControl&, const QString&, const QDate&) { return false; }
bool CheckDateNotAfterDate(TControl&, const QString&, const QDate&) { return false; }
int ExpandYear(int, int) { return 0; }
bool CheckAcademicYear(const CheckedItem&) { return false; }
bool CheckYearNearDate(const CheckedItem&, const QString&, const QDate&) { return false; }
bool CheckAcademicYearRange(const CheckedItem&, const YearLimits&) { return false; }
bool CheckYearRange(const CheckedItem&, const YearLimits&) { return false; }
