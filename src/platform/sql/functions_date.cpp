// Arithmetic and functions of dates.
#include "platform/house.h"
#include "platform/sql/date_formats.h"
#include "platform/sql/function_call.h"
#include "platform/sql/number_text.h"
#include "platform/sql/ora_errors.h"

namespace {

// A number is refused with an error instead of being read as a date text.
DatabaseDate DateOf(FunctionCall& call, int i) {
  if (call.IsNumber(i)) ThrowOra(932, -1, "DATE got NUMBER");
  return ParseDate(call.Raw(i));
}

void DateAdd(FunctionCall& call) {
  if (call.IsNull(1)) return;
  const DatabaseDate date = DateOf(call, 0);
  const double days = call.Number(1);
  // This bound comes before the conversion, so that days * 86400 stays far inside the range of
  // qint64.
  if (std::fabs(days) > 4e6) ThrowOra(1841);
  // Works in whole seconds since day 0, so that a fraction such as 1/24 becomes exactly 3600
  // seconds after rounding.
  const qint64 seconds = qint64(date.Day) * 86400 + date.Second + qint64(std::llround(days * 86400));
  // Must precede the division, since / and % cut toward zero and would split a negative total
  // wrongly.
  if (seconds < 0) ThrowOra(1841);
  call.Answer(StoredDate({ int(seconds / 86400), int(seconds % 86400) }));
}

void Days(FunctionCall& call) {
  if (call.IsNull(1)) return;
  const DatabaseDate a = DateOf(call, 0), b = DateOf(call, 1);
  // Equal times give a whole number; otherwise the result is a fraction, such as 0.5 for noon
  // minus midnight.
  if (a.Second == b.Second) return call.Answer(a.Day - b.Day);
  call.Answer(double(qint64(a.Day - b.Day) * 86400 + a.Second - b.Second) / 86400);
}

void MonthsBetween(FunctionCall& call) {
  if (call.IsNull(1)) return;
  const DatabaseDate a = DateOf(call, 0), b = DateOf(call, 1);
  const auto [yearA, monthA, dayA] = a.Calendar();
  const auto [yearB, monthB, dayB] = b.Calendar();
  const int months = (yearA - yearB) * 12 + monthA - monthB;
  const bool bothLast = dayA == DaysInMonth(yearA, monthA) && dayB == DaysInMonth(yearB, monthB);
  // Here the times of day are ignored: 31 March minus 28 February 2023 is exactly 1.
  if (dayA == dayB || bothLast) return call.Answer(months);
  // The remainder counts in months of 31 days: 15 March minus 1 February is 1 + 14/31.
  call.Answer(months + ((dayA - dayB) * 86400.0 + a.Second - b.Second) / (31 * 86400.0));
}

void LastDay(FunctionCall& call) {
  const DatabaseDate date = DateOf(call, 0);
  const auto [year, month, day] = date.Calendar();
  call.Answer(StoredDate(DatabaseDate::Of(year, month, DaysInMonth(year, month), date.Second)));
}

void NextDay(FunctionCall& call) {
  if (call.IsNull(1)) return;
  DatabaseDate date = DateOf(call, 0);
  // Numbers 1 to 7 become 0 to 6, as DayOfWeek counts.
  const int wanted = call.IsNumber(1) ? int(call.Integer(1)) - 1 : DayOfWeekByName(call.Text(1));
  if (wanted < 0 || wanted > 6) ThrowOra(1846);
  // Moves 1 to 7 days ahead. When the date already falls on the wanted day, (0 + 6) % 7 + 1 gives
  // 7.
  date.Day += (wanted - date.DayOfWeek() + 6) % 7 + 1;
  call.Answer(StoredDate(date));
}

void Extract(FunctionCall& call) {
  if (call.IsNull(1)) return;
  const std::string_view part = call.Text(0);
  const DatabaseDate date = DateOf(call, 1);
  const auto [year, month, day] = date.Calendar();
  if (part == "YEAR") return call.Answer(year);
  if (part == "MONTH") return call.Answer(month);
  if (part == "DAY") return call.Answer(day);
  if (part == "HOUR") return call.Answer(date.Second / 3600);
  if (part == "MINUTE") return call.Answer(date.Second / 60 % 60);
  if (part == "SECOND") return call.Answer(date.Second % 60);
  ThrowOra(30089);
}

std::string Now(FunctionCall& call) {
  const QByteArray& now = call.Session().Now;
  // ora_today overwrites eight characters from position 11, so both sources must keep the layout
  // of date, one separator and time.
  return now.isEmpty() ? Clock().toString("yyyy-MM-dd HH:mm:ss").toStdString() : now.toStdString();
}

}  // namespace

static const EngineFunction functions[] = {
  { "ora_sysdate", 0, [](FunctionCall& call) { call.Answer(Now(call)); } },
  { "ora_today", 0, [](FunctionCall& call) { call.Answer(Now(call).replace(11, 8, "00:00:00")); } },
  { "ora_date_add", 2, DateAdd },
  { "ora_days", 2, Days },
  { "ora_add_months", 2,
    [](FunctionCall& call) {
      if (call.Has(1)) call.Answer(StoredDate(AddMonths(DateOf(call, 0), call.Integer(1))));
    } },
  { "ora_months_between", 2, MonthsBetween },
  { "ora_last_day", 1, LastDay },
  { "ora_next_day", 2, NextDay },
  { "ora_extract", 2, Extract },
};

std::span<const EngineFunction> DateFunctions() { return functions; }
