// Arithmetic and functions of numbers, with decimal results.
#include <QRandomGenerator>

#include "platform/sql/date_formats.h"
#include "platform/sql/decimal_sum.h"
#include "platform/sql/function_call.h"
#include "platform/sql/number_text.h"
#include "platform/sql/ora_errors.h"

// Looks for the smallest of four scales at which the number is whole, and adds it to the integer
// sum_. 0.1 fails at 1 but is 10 at 100, so it adds 10 * (scale / 100) without binary error. This
// needs a scale that the tried values divide evenly. Numbers that fit none go to rest_.
void DecimalSum::Add(double number, int sign) {
  for (const qint64 tried : { 1, 100, 10'000, 1'000'000 }) {
    const double scaled = std::nearbyint(number * double(tried));
    if (std::fabs(scaled) < 9e15 && scaled / double(tried) == number) {
      sum_ += __int128(scaled) * (scale / tried) * sign;
      return;
    }
  }
  rest_ += sign * static_cast<long double>(number);
  // Counts down with sign -1, so once the inexact numbers are all taken out again, Value ignores
  // what is left in rest_.
  restCount_ += sign;
  largest_ = std::max(largest_, std::fabs(number));
}

double DecimalSum::Value() const {
  // Within these bounds sum_ converts to a double exactly, and the one division gives the nearest
  // double to the decimal result.
  const bool small = sum_ > -9'000'000'000'000'000 && sum_ < 9'000'000'000'000'000;
  const double exact = small ? double(qint64(sum_)) / double(scale) : double(static_cast<long double>(sum_) / scale);
  if (!restCount_) return small ? exact : RoundToDecimal(exact);
  const double value = double(static_cast<long double>(exact) + rest_);
  return std::fabs(value) < largest_ * 1e-15 ? 0 : RoundToDecimal(value);  // less is a remainder of binary arithmetic
}

namespace {

// Products and quotients that are a decimal number but for their last binary digits become that number.
double Snapped(double number) {
  if (number == std::trunc(number)) return number;
  const double rounded = RoundToDecimal(number);
  // The tolerance is about two steps of a double's precision: 1.1 * 1.1 comes out as
  // 1.2100000000000002 and becomes 1.21.
  return std::fabs(rounded - number) <= std::fabs(number) * 4.5e-16 ? rounded : number;
}

// The clamp keeps the power finite and above zero, as doubles end near 1.8e308.
double PowerOfTen(qint64 digits) { return std::pow(10.0, double(std::clamp<qint64>(digits, -300, 300))); }

// A whole number of more than 15 digits is exact only as long as it is not turned into a fraction.
void RefuseLongWhole(const FunctionCall& call, int i) {
  if (call.IsInteger(i) && std::abs(call.Integer(i)) >= 9'000'000'000'000'000) ThrowOra(1426);
}

// The first argument and all others with this sign.
void Add(FunctionCall& call, int sign) {
  // Stays true while the result can be kept as a 64-bit integer. A null argument ends the call
  // without an answer before anything is added.
  bool whole = true;
  for (int i = 0; i < call.Count(); ++i) {
    if (call.IsNull(i)) return;
    whole &= call.IsInteger(i);
  }
  qint64 result = whole ? call.Integer(0) : 0;
  for (int i = 1; whole && i < call.Count(); ++i) {
    const qint64 next = call.Integer(i);
    // An overflow clears `whole` and sends the arguments to the decimal path, where
    // RefuseLongWhole first refuses those too long for a double.
    whole = sign > 0 ? !__builtin_add_overflow(result, next, &result) : !__builtin_sub_overflow(result, next, &result);
  }
  if (whole) return call.Answer(result);
  for (int i = 0; i < call.Count(); ++i) RefuseLongWhole(call, i);
  DecimalSum sum;
  for (int i = 0; i < call.Count(); ++i) sum.Add(i ? sign * call.Number(i) : call.Number(i));
  call.Answer(sum.Value());
}

void Multiply(FunctionCall& call) {
  if (call.IsNull(1)) return;
  qint64 result = 0;
  if (call.IsInteger(0) && call.IsInteger(1)) {
    // An overflow is an error here and does not fall back to a double, which would lose the last
    // digits.
    if (__builtin_mul_overflow(call.Integer(0), call.Integer(1), &result)) ThrowOra(1426);
    return call.Answer(result);
  }
  for (const int i : { 0, 1 }) RefuseLongWhole(call, i);
  call.Answer(Snapped(call.Number(0) * call.Number(1)));
}

void Divide(FunctionCall& call) {
  if (call.IsNull(1)) return;
  const double by = call.Number(1);
  // Must come before the integer % below, which is undefined for a zero divisor.
  if (by == 0) ThrowOra(1476);
  // A quotient without remainder stays an integer, like 6 / 3; 7 / 2 goes on to the double
  // division.
  if (call.IsInteger(0) && call.IsInteger(1) && call.Integer(0) % call.Integer(1) == 0)
    return call.Answer(call.Integer(0) / call.Integer(1));
  RefuseLongWhole(call, 0);
  call.Answer(Snapped(call.Number(0) / by));
}

// Checks of account numbers divide texts of more digits than a number keeps.
std::optional<qint64> ModOfDigits(std::string_view digits, qint64 divisor) {
  // Long division digit by digit: "1234" by 97 leaves 1, 12, 26 and then 264 % 97 = 70. The rest
  // stays smaller than the divisor, so ten times it fits into 128 bits. A sign, blank or point
  // gives nullopt, and Mod goes on with the doubles.
  __int128 rest = 0;
  for (const char digit : digits) {
    if (digit < '0' || digit > '9') return std::nullopt;
    rest = (rest * 10 + digit - '0') % divisor;
  }
  return qint64(rest);
}

void Mod(FunctionCall& call) {
  if (call.IsNull(1)) return;
  const double a = call.Number(0), b = call.Number(1);
  // A zero divisor gives back the first argument, and the check also protects the integer % on the
  // next line.
  if (b == 0) return call.Answer(a);
  if (call.IsInteger(0) && call.IsInteger(1)) return call.Answer(call.Integer(0) % call.Integer(1));
  if (!call.IsNumber(0) && call.IsInteger(1)) {
    // Must come before the check of size below, because the text still has the digits that `a` has
    // lost.
    if (const auto rest = ModOfDigits(call.Raw(0), call.Integer(1))) return call.Answer(*rest);
  }
  if (std::fabs(a) >= 9e15) ThrowOra(1426);  // its last digits are not known
  if (a == std::trunc(a) && b == std::trunc(b)) return call.Answer(std::fmod(a, b));
  DecimalSum rest;  // a - b * whole part of a / b
  rest.Add(a);
  // std::fmod(1, 0.1) would give 0.09999999999999995, since 0.1 is not exact in binary. Here the
  // quotient is 10, its product is 1, and the rest is 0.
  rest.Add(-Snapped(b * std::trunc(Snapped(a / b))));
  call.Answer(rest.Value());
}

// What decimal digits say counts: 2.675 is 2.68 to two places.
double RoundNumber(double number, qint64 digits, bool cut) {
  if (digits >= 15) return number;
  const double scale = PowerOfTen(std::abs(digits));
  // Negative digits divide by a whole power of ten instead of multiplying by an inexact fraction:
  // 1250 to -2 digits is 12.5, which rounds to 13 and gives 1300, or 1200 when cut.
  const double scaled = RoundToDecimal(digits < 0 ? number / scale : number * scale);
  const double whole = cut ? std::trunc(scaled) : std::round(scaled);
  return digits < 0 ? whole * scale : whole / scale;
}

DatabaseDate RoundDate(const DatabaseDate& date, std::string_view format, bool cut) {
  std::string unit(format);
  std::transform(unit.begin(), unit.end(), unit.begin(), [](char c) { return char(std::toupper(uchar(c))); });
  const auto isOneOf = [&](std::initializer_list<std::string_view> names) {
    return std::find(names.begin(), names.end(), unit) != names.end();
  };
  const auto [year, month, day] = date.Calendar();
  const auto halfUp = [&](int unitLength, int second) {  // to whole units of the day
    // 23:45 rounded to hours is 85500 / 3600 = 23 plus 1, so 24 hours, which the next line turns
    // into the following day at second 0.
    const int whole = second / unitLength + (!cut && second % unitLength * 2 >= unitLength);
    return DatabaseDate{ date.Day + whole * unitLength / 86400, whole * unitLength % 86400 };
  };
  const auto week = [&](int sinceStart) {  // rounds up from the noon of its fourth day
    const bool up = !cut && sinceStart * 86400 + date.Second >= 3 * 86400 + 43200;
    return DatabaseDate{ date.Day - sinceStart + (up ? 7 : 0), 0 };
  };
  if (isOneOf({ "DD", "DDD", "J" })) return halfUp(86400, date.Second);
  // The condition serves as the number of months to add: 16 May rounds to 1 June, 15 May to 1 May.
  if (isOneOf({ "MM", "MON", "MONTH", "RM" })) return AddMonths(DatabaseDate::Of(year, month, 1), !cut && day >= 16);
  if (isOneOf({ "YYYY", "YEAR", "SYYYY", "YYY", "YY", "Y", "RRRR", "RR" }))
    return DatabaseDate::Of(year + (!cut && month >= 7), 1, 1);
  if (isOneOf({ "Q" })) {
    // 0 to 2 for the month within its quarter. The quarter turns on the 16th of its second month,
    // so 16 February rounds to 1 April.
    const int inQuarter = (month - 1) % 3;
    return AddMonths(DatabaseDate::Of(year, month - inQuarter, 1),
                     !cut && (inQuarter == 2 || (inQuarter == 1 && day >= 16)) ? 3 : 0);
  }
  if (isOneOf({ "IW", "DAY", "DY", "D" })) return week(date.DayOfWeek());
  // Weeks count from 1 January here and from the first of the month for W, whatever weekday that
  // is; IW and DAY use the calendar week.
  if (isOneOf({ "WW" })) return week((date.Day - DatabaseDate::Of(year, 1, 1).Day) % 7);
  if (isOneOf({ "W" })) return week((day - 1) % 7);
  if (isOneOf({ "HH", "HH24", "HH12" })) return halfUp(3600, date.Second);
  if (isOneOf({ "MI" })) return halfUp(60, date.Second);
  ThrowOra(1898);
}

void Round(FunctionCall& call, bool cut) {
  if (call.Count() > 1 && call.IsNull(1)) return;
  if (call.IsDate(0)) {
    if (const auto date = ReadStoredDate(call.Raw(0)))
      return call.Answer(StoredDate(RoundDate(*date, call.Count() > 1 ? call.Text(1) : "DD", cut)));
  }
  const qint64 digits = call.Count() > 1 ? call.Integer(1) : 0;
  // Comes before the check of size, so that long whole numbers pass unchanged when no digits
  // before the point are rounded.
  if (call.IsInteger(0) && digits >= 0) return call.Answer(call.Integer(0));
  if (std::fabs(call.Number(0)) >= 9e15) ThrowOra(1426);
  call.Answer(RoundNumber(call.Number(0), digits, cut));
}

void FitNumber(FunctionCall& call) {
  const qint64 precision = call.Integer(1), scale = call.Integer(2);
  const bool whole = call.IsInteger(0) && scale >= 0;
  // Rounds before the check: with precision 5 and scale 2 the limit is 10^3, and 999.996 becomes
  // 1000 and is refused. A whole number skips the rounding and is handed back as it came.
  const double number = whole ? call.Number(0) : RoundNumber(call.Number(0), scale, false);
  if (std::fabs(number) >= PowerOfTen(precision - scale)) ThrowOra(1438);
  whole ? call.AnswerArgument(0) : call.Answer(number);
}

// The first argument gives the type in which all are compared.
void Extreme(FunctionCall& call, int wanted) {
  // `wanted` is 1 for the greatest and -1 for the least. The comparison is strict, so the first of
  // equal arguments stays. A null anywhere ends the call without an answer.
  int best = 0;
  for (int i = 0; i < call.Count(); ++i) {
    if (call.IsNull(i)) return;
    int order = 0;
    if (call.IsNumber(0)) {
      const double a = call.Number(i), b = call.Number(best);
      order = (a > b) - (a < b);
    } else if (call.IsDate(0)) {
      // Dates are compared in their stored text form, so this relies on that form sorting by time.
      order = StoredDate(ParseDate(call.Raw(i))).compare(StoredDate(ParseDate(call.Raw(best))));
    } else {
      order = std::string(call.Text(i)).compare(std::string(call.Text(best)));
    }
    if (order * wanted > 0) best = i;
  }
  if (call.IsDate(0)) return call.Answer(StoredDate(ParseDate(call.Raw(best))));
  if (call.IsNumber(0)) return call.Answer(call.Number(best));
  call.Answer(call.Text(best));
}

void Random(FunctionCall& call) {
  // The value is at least 0 and below 1, so with two arguments the upper bound itself is normally
  // not reached.
  const double value = QRandomGenerator::global()->generateDouble();
  if (call.Count() < 2) return call.Answer(value);
  call.Answer(call.Number(0) + value * (call.Number(1) - call.Number(0)));
}

// Makes an engine function from one that takes and gives a double. The parameter's type also picks
// the right overload of names such as std::ceil.
template <double (*Function)(double)>
void Of(FunctionCall& call) {
  call.Answer(Snapped(Function(call.Number(0))));
}

double Logarithm(double x) {
  // std::log would quietly give minus infinity or NaN here, so the error must be raised first.
  if (x <= 0) ThrowOra(1428, -1, QString::fromUtf8(NumberText(x)));
  return std::log(x);
}

double Root(double x) {
  if (x < 0) ThrowOra(1428, -1, QString::fromUtf8(NumberText(x)));
  return std::sqrt(x);
}

}  // namespace

static const EngineFunction functions[] = {
  { "ora_add", -1, [](FunctionCall& call) { Add(call, 1); } },
  { "ora_subtract", 2, [](FunctionCall& call) { Add(call, -1); } },
  { "ora_multiply", 2, Multiply },
  { "ora_divide", 2, Divide },
  { "ora_negate", 1, [](FunctionCall& call) { call.Answer(-call.Number(0)); } },
  { "ora_mod", 2, Mod },
  { "ora_abs", 1, Of<std::fabs> },
  { "ora_ceil", 1, Of<std::ceil> },
  { "ora_floor", 1, Of<std::floor> },
  { "ora_exp", 1, Of<std::exp> },
  { "ora_sqrt", 1, Of<Root> },
  { "ora_ln", 1, Of<Logarithm> },
  { "ora_sign", 1, [](FunctionCall& call) { call.Answer((call.Number(0) > 0) - (call.Number(0) < 0)); } },
  { "ora_power", 2,
    [](FunctionCall& call) {
      if (call.Has(1)) call.Answer(Snapped(std::pow(call.Number(0), call.Number(1))));
    } },
  { "ora_log", 2,
    [](FunctionCall& call) {
      // The base is the first argument. For base 10 and 1000 the quotient is 2.9999999999999996,
      // which Snapped turns into 3.
      if (call.Has(1)) call.Answer(Snapped(Logarithm(call.Number(1)) / Logarithm(call.Number(0))));
    } },
  { "ora_trunc", -1, [](FunctionCall& call) { Round(call, true); } },
  { "ora_round", -1, [](FunctionCall& call) { Round(call, false); } },
  { "ora_fit_number", 3, FitNumber },
  { "ora_greatest", -1, [](FunctionCall& call) { Extreme(call, 1); } },
  { "ora_least", -1, [](FunctionCall& call) { Extreme(call, -1); } },
  { .Name = "ora_random", .Arguments = -1, .Body = Random, .Volatile = true, .NullIfNull = false },
};

std::span<const EngineFunction> NumberFunctions() { return functions; }
