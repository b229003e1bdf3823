/*
 * Turns a child's dates into a period of parenthood, its maternity part and the day the
 * certificate is due, using nothing but its argument. A birth and a child taken into care follow
 * separate branches. Both results then meet the same limits: the amendment day, the order of start
 * and end, and the end of the whole period.
 */
#include "domain/persons/parenthood_period_rule.h"

#include "common/text/dates_and_holidays.h"

constexpr int kWeek = 7, kBeforeDelivery = 8 * kWeek, kShortestCare = 22 * kWeek;

// A child of 29 February has its birthdays on 1 March.
static QDate Birthday(const QDate& born, int age) {
  return born.month() == 2 && born.day() == 29 ? QDate(born.year() + age, 3, 1) : born.addYears(age);
}

static int MaternityDays(bool gaveBirth, int children) {
  return kWeek * (gaveBirth ? (children > 1 ? 37 : 28) : (children > 1 ? 31 : 22));
}

ParenthoodPeriod ComputeParenthoodPeriod(const ChildFacts& child) {
  const QDate birth = child.Born.isNull() ? child.Expected : child.Born;
  ParenthoodPeriod period{ .To = child.EndedEarly.isNull() ? Birthday(birth, 3) : child.EndedEarly,
                           .CertificateDue = birth.addDays(kShortestCare) };
  if (child.TakenIntoCare.isNull()) {
    // A birth expected on 1 March 2024 gives a woman a start on 5 January, 56 days earlier.
    period.From = period.MaternityFrom = child.Woman ? child.Expected.addDays(-kBeforeDelivery) : child.Born;
    period.MaternityTo = period.From.addDays(MaternityDays(child.Woman, child.Children));
  } else {
    period.From = child.TakenIntoCare;
    // A child taken over 100 days before its third birthday still gets 154 days of care, provided
    // it is under seven.
    if (period.From.daysTo(period.To) < kShortestCare && period.From < Birthday(birth, 7))
      period.To = period.From.addDays(kShortestCare);
    if (Birthday(birth, 1) > period.From) {
      period.MaternityFrom = period.From;
      period.MaternityTo = std::min(period.From.addDays(MaternityDays(false, child.Children)), Birthday(birth, 1));
    }
  }

  const QDate amendment(2013, 4, 1);  // the law knows no parenthood before this day
  // The start before the cut is kept, since the fault text below quotes it and chooses its wording
  // by it.
  const QDate computed = std::exchange(period.From, std::max(period.From, amendment));
  if (period.From > period.To) {
    const QString fault =
        computed < amendment
            ? "Vypočítaná uznaná doba rodičovství s počátkem\r\nod %1 do %2\r\nnespadá do odbobí od 01.04.2013, kdy došlo k nabytí platnosti novely VŠ zákona (č. 48/2013 Sb.), kterou je řešena uznaná doba rodičovství."
            : "Uznaná doba rodičovství: Datum počátku (%1) je větší než datum ukončení (%2).";
    return { .Fault = fault.arg(DateToText(computed), DateToText(period.To)) + "\r\nZáznam nelze uložit" };
  }
  if (!period.MaternityTo.isNull()) period.MaternityTo = std::min(period.MaternityTo, period.To);
  return period;
}
