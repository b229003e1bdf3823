// The changes that a clerk makes to the instalment calendar of a fee, and what follows from other terms of the fee.
// They throw Error with the reason.
#pragma once
#include "domain/fees/money.h"

struct InstalmentSplit {
  enum Unit { Days, Months, Years };
  int Parts = 1;  // 1 to 99
  QDate FirstDue = {};
  int Every = 1;
  Unit Of = Months;
};
// Into equal parts, of which the first takes the odd hundredths; what is paid fills them from the first. One
// transaction.
void SplitInstalment(int fee, int instalment, const InstalmentSplit& split);

struct MergedInstalments {
  Money Amount = 0, Paid = 0;
  QDate Due = {}, LastPaid = {};
  bool operator==(const MergedInstalments&) const = default;
};
// What these unpaid instalments are together; it only reads.
MergedInstalments SumInstalments(int fee, const std::vector<int>& instalments);

QString InstalmentStateOf(Money amount, Money paid);
// What the calendar shows as paid beyond the paired payments: it was entered by hand.
Money PaidByHand(int fee);

// Makes the calendar add up to the decided amount, from its last instalment back. What is paid stays paid: only an
// amount below the paid sum leaves an instalment overpaid. One instalment stays even of nothing, for a later rise.
void FitInstalments(int fee, Money decided);
// False when there are several, or when it is paid or was due on another day.
bool MoveOnlyInstalment(int fee, const QDate& from, const QDate& to);
