/*
 * Reads dates, times and years as users type them, judges them against limits and writes them back
 * in one form. Text becomes a date in ReadDateTime and a whole year in TakeYear; the checks build
 * on these two and report through Refuse, Ask or Tell. The checks that compare two controls read
 * them through EnteredDate, which throws on text that is no date, so the controls must have passed
 * a check of their own before. The Accepts functions do not refuse a doubtful day outright but ask
 * about it.
 */
#include "domain/validation/date_year_checks.h"

#include <QRegularExpression>

#include "common/sql/row_helpers.h"
#include "common/text/dates_and_holidays.h"
#include "platform/house.h"
#include "platform/ui/bound_controls.h"
#include "shell/message_window.h"

// "1.2.2024", "1.2.24 8:30", "1.2.2024 08:30:00"; null for an empty text, none for anything else.
static std::optional<QDateTime> ReadDateTime(const QString& text) {
  if (text.isEmpty()) return QDateTime();
  // The first group is lazy, so that a time at the end falls to the other groups: "1.2.24 8:30"
  // gives "1.2.24", 8 and 30. Groups that took no part are empty and count as 0, which makes a
  // date alone midnight.
  static const QRegularExpression form("^(.+?)(?: +(\\d{1,2}):(\\d{2})(?::(\\d{2}))?)?$");
  const QRegularExpressionMatch parts = form.match(text);
  QDate day;
  const QTime time(parts.captured(2).toInt(), parts.captured(3).toInt(), parts.captured(4).toInt());
  if (!TryTextToDate(parts.captured(1), day) || !time.isValid()) return {};
  return QDateTime(day, time);
}

static QString DateTimeText(const QDateTime& date) {
  // Midnight is left out, and reading the shorter text gives the same value again.
  return date.toString(date.time().msecsSinceStartOfDay() ? "dd.MM.yyyy HH:mm:ss" : "dd.MM.yyyy");
}

QDateTime EnteredDate(TControl& control) {
  const QString text = EnteredText(control);
  const std::optional<QDateTime> date = ReadDateTime(text);
  if (!date) throw Error("\"" + text + "\" není platné datum");
  return *date;
}

// An empty date comes before all others.
static bool IsBefore(const QDateTime& a, const QDateTime& b) { return a.isNull() || b.isNull() ? !b.isNull() : a < b; }

// The standard message that says what is wrong with the date; 0 = nothing.
static int FaultOfDate(const std::optional<QDateTime>& date, const DateRule& rule, bool required) {
  static const QDate lowest(1899, 12, 30);
  const int badDate = rule.Parts == DateParts::DateWithTime ? 33 : 1;
  if (!date || (date->isNull() && required)) return badDate;
  // An empty date that is not required still fails where a future one is needed.
  if (date->isNull()) return rule.After == Future::Needed ? 38 : 0;
  if (date->date() < lowest) return 37;
  // Midnight cannot be told from a time that was not typed, so "1.2.2024 00:00" is refused here as
  // well.
  if (rule.Parts == DateParts::DateWithTime && !date->time().msecsSinceStartOfDay()) return 33;
  const bool isFuture = *date > GetServerDateTime();
  // Relies on the order of the values in Future: Refused and Asked stand before Allowed.
  // CheckDateEdit turns fault 36 into a question for Asked.
  if (isFuture && rule.After < Future::Allowed) return 36;
  return !isFuture && rule.After == Future::Needed ? 38 : 0;
}

bool CheckDateEdit(const CheckedItem& item, const DateRule& rule) {
  std::optional<QDateTime> date = ReadDateTime(TrimEntry(item.Control));
  if (date && !date->isNull()) {
    // The time goes before the date is judged, so today counts as midnight and is not in the
    // future. The text is written back even if the date is then refused.
    if (rule.Parts == DateParts::Date) date->setTime(QTime(0, 0));
    WriteEntry(item.Control, DateTimeText(*date));
  }
  const int fault = FaultOfDate(date, rule, item.Required);
  const QString future = item.Label + ": zadali jste budoucí datum.";
  if (!fault) {
    // An empty date gives no warning, since IsBefore puts it before the present. The warning does
    // not change the result.
    if (rule.After == Future::Allowed && rule.Warn && IsBefore(GetServerDateTime(), *date))
      ShowMsg("Upozornění!\r\n" + future);
    return true;
  }
  if (rule.Focus) LeadTo(item.Control);
  if (fault == 36 && rule.After == Future::Asked) {
    // The user's answer is the result; with a list the future date is recorded as a fault instead.
    if (!item.Errors) return AskYesNo(future + " Je to v pořádku", true);
    Tell(item, future);
  } else {
    Tell(item, item.Errors ? StdMessage(fault) + ": " + item.Label : FaultText(fault, item));
  }
  return false;
}

bool IsLongOver(const QDate& deadline) { return deadline.isValid() && deadline < Clock().date().addMonths(-1); }

static QString OverQuestion(const QString& label, const QDate& deadline) {
  return label + ": datum " + DateToText(deadline) + " už dávno uplynulo. Je to v pořádku";
}

bool AcceptsDeadline(const QString& label, const QDate& deadline) {
  return !IsLongOver(deadline) || AskYesNo(OverQuestion(label, deadline), true);
}

bool AcceptsDeadline(const CheckedItem& item, const QDate& deadline) {
  return !IsLongOver(deadline) || Ask(item, OverQuestion(item.Label, deadline));
}

bool AcceptsPeriod(const QString& label, TDBEdit& first, TDBEdit& last) {
  const Field &since = *first.BoundField(), &until = *last.BoundField();
  // Asks only about an end that was changed, so an old period can be saved again without a
  // question. Both controls must be bound to a field.
  if (!until.Changed() || !IsLongOver(until.AsDay())) return true;
  const QString from = since.IsNull() ? QString() : "od " + DateToText(since.AsDay()) + " ";
  return Ask({ since.Changed() ? first : last },
             label + ": období " + from + "do " + DateToText(until.AsDay()) + " už dávno uplynulo. Je to v pořádku");
}

// On 10.1.2026 the limit is 10.7.2026, so 15.12.2026 is far ahead and 1.7.2026 is not.
bool IsFarAhead(const QDate& day) { return day.isValid() && day > Clock().date().addMonths(6); }

static QString AheadQuestion(const QString& label) { return label + ": zadali jste budoucí datum. Je to v pořádku"; }

bool AcceptsComingDay(const QString& label, const QDate& day) {
  return !IsFarAhead(day) || AskYesNo(AheadQuestion(label), true);
}

bool AcceptsComingDay(const CheckedItem& item, const QDate& day) {
  return !IsFarAhead(day) || Ask(item, AheadQuestion(item.Label));
}

bool AcceptsDayOfChange(const CheckedItem& item, const QDate& day) {
  const QDate today = Clock().date(), nextYear = day.addYears(1);
  // Asks about a past day only if the same day a year later lies within the next three months. On
  // 20.12.2025, 1.1.2025 gives 1.1.2026 and is asked about, while 1.1.2024 gives 1.1.2025 and
  // passes as an old date meant so.
  const bool comesSoon = nextYear > today && nextYear <= today.addMonths(3);
  return (!comesSoon || AcceptsDeadline(item, day)) && AcceptsComingDay(item, day);
}

bool CheckDateTimeEdit(const CheckedItem& item) {
  const std::optional<QDateTime> date = ReadDateTime(TrimEntry(item.Control));
  if (date && date->isNull() && !item.Required) return true;
  if (!date || date->isNull() || date->date().year() < 1900) return Refuse(item, FaultText(33, item));
  // Written with the time even at midnight, unlike in DateTimeText.
  WriteEntry(item.Control, date->toString("dd.MM.yyyy HH:mm:ss"));
  return true;
}

// In a list the label stands before the message, in a window above it.
static bool RefuseDates(const CheckedItem& item, int stdMessage, const QString& suffix = {}) {
  if (!item.Errors)
    return Refuse(item, (item.Label.isEmpty() ? QString() : item.Label + ": \r\n") + StdMessage(stdMessage) + suffix);
  return Refuse(item, (item.Label.isEmpty() ? QString() : item.Label + " - ") + StdMessage(stdMessage));
}

bool CheckDateOrder(const CheckedItem& from, TControl& to) {
  // Compares days without their times; the same day fails.
  return EnteredDate(from.Control).date() < EnteredDate(to).date() || RefuseDates(from, 3);
}

bool CheckDateDistance(const CheckedItem& from, TControl& to, int days) {
  const QDate begin = EnteredDate(from.Control).date(), end = EnteredDate(to).date();
  // The end must lie more than the given days later: with 30 days from 1.3.2024, 31.3.2024 fails
  // and 1.4.2024 passes.
  if (begin.addDays(days) < end) return true;
  const bool canLead = from.Control.CanFocus();
  return RefuseDates({ .Control = canLead ? from.Control : to, .Label = from.Label, .Errors = from.Errors }, 32,
                     QString(" (%1).").arg(days));
}

bool CheckDateNotAfter(const CheckedItem& item, TControl& latest) {
  // An empty date passes, but a filled one is refused when the latest is empty. Times count here.
  if (!IsBefore(EnteredDate(latest), EnteredDate(item.Control))) return true;
  return Refuse({ .Control = item.Control.CanFocus() ? item.Control : latest, .Errors = item.Errors }, item.Label);
}

bool CompareDateEdits(const CheckedItem& first, const CheckedItem& second, const DateComparison& comparison) {
  const QDateTime a = EnteredDate(first.Control), b = EnteredDate(second.Control);
  const bool earlier = comparison.Order == DateOrder::Earlier;
  if ((earlier ? IsBefore(a, b) : IsBefore(b, a)) || (comparison.OrEqual && a == b)) return true;
  const QString prefix = comparison.DatePrefix ? "Datum: " : "";
  // The text speaks of the second date, where the focus goes, so the words are turned round: if
  // "A" must be earlier than or equal to "B", it reads "B zadejte větší nebo rovno A".
  const QString composed = prefix + second.Label + " zadejte " + (earlier ? "větší" : "menší") +
                           (comparison.OrEqual ? " nebo rovno " : " než ") + prefix.toLower() + first.Label;
  return Refuse({ .Control = second.Control, .Errors = first.Errors },
                comparison.Message.isEmpty() ? composed : comparison.Message);
}

bool CheckDateNotBefore(TControl& edit, const QString& text, const QDate& earliest) {
  const QDate date = EnteredDate(edit).date();
  return (!date.isNull() && date >= earliest) || Refuse({ edit }, text + " " + DateToText(earliest));
}

bool CheckDateNotAfterDate(TControl& edit, const QString& text, const QDate& latest) {
  const QDate date = EnteredDate(edit).date();
  // A null date sorts before all others and would pass without the first test.
  return (!date.isNull() && date <= latest) || Refuse({ edit }, text + " " + DateToText(latest));
}

// The whole year, written back; -1 when it is no number. Two digits below `lastCentury` belong to this century.
static int TakeYear(TControl& control, int lastCentury) {
  bool number = false;
  int year = TrimEntry(control).toInt(&number);
  if (!number || year < 0) return -1;
  // With 31 as the limit, "24" becomes 2024, "31" becomes 1931 and "98" becomes 1998. Years from
  // 100 up stay as typed.
  if (year < 100) year += year < lastCentury ? 2000 : 1900;
  WriteEntry(control, QString::number(year));
  return year;
}

static bool PassesEmpty(const CheckedItem& item) { return !item.Required && EnteredText(item.Control).isEmpty(); }

bool CheckAcademicYear(const CheckedItem& item) {
  if (PassesEmpty(item)) return true;
  const int year = TakeYear(item.Control, 31);
  // The -1 for text that is no year falls below the range and is refused with it.
  return (year >= 1348 && year <= 2099) || Refuse(item, FaultText(2, item));
}

bool CheckYearNearDate(const CheckedItem& item, const QString& hint, const QDate& date) {
  if (PassesEmpty(item)) return true;
  const int year = TakeYear(item.Control, 31);
  // The date must be valid, as the year of an invalid one is 0. For a day in 2024, the years 2023
  // to 2025 pass.
  if (year >= date.year() - 1 && year <= date.year() + 1) return true;
  return Refuse(item,
                FaultText(2, item, QString(" %1 (%2 až %3)").arg(hint).arg(date.year() - 1).arg(date.year() + 1)));
}

namespace {
struct RangeWords {
  QString Question, TooLow, TooHigh;  // each followed by the year
};
}  // namespace

static bool IsYearWithin(const CheckedItem& item, const YearLimits& limits, const RangeWords& words) {
  if (PassesEmpty(item)) return true;
  // The limit is 30 here, so "30" means 1930, while CheckAcademicYear reads it as 2030.
  const int year = TakeYear(item.Control, 30);
  // Text that is no year is refused before the question, so it cannot be confirmed.
  if (year < 0) return Refuse(item, FaultText(2, item));
  if (year >= limits.Min && year <= limits.Max) return true;
  if (limits.Ask) return Ask(item, words.Question + QString::number(year));
  const auto bound = [](const QString& text, int number) { return text.isEmpty() ? QString::number(number) : text; };
  return Refuse(item, year < limits.Min ? words.TooLow + bound(limits.MinText, limits.Min)
                                        : words.TooHigh + bound(limits.MaxText, limits.Max));
}

bool CheckAcademicYearRange(const CheckedItem& item, const YearLimits& limits) {
  const QString label = item.Label.isEmpty() ? "Akademický rok" : item.Label;
  const RangeWords words{ "Opravdu chcete v položce " + label + " zadat ", label + " nesmí být menší než ",
                          label + " nesmí být větší než " };
  return Settle(item.Control, IsYearWithin(item, limits, words));
}

bool CheckYearRange(const CheckedItem& item, const YearLimits& limits) {
  const RangeWords words{ item.Label + " Opravdu chcete zadat rok : ", item.Label + " nemůže být menší než ",
                          item.Label + " nemůže být větší než " };
  return Settle(item.Control, IsYearWithin(item, limits, words));
}
