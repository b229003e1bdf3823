// The instalment calendar of a fee and the paid sums in it. While the calendars are switched on, the database keeps the
// fee's own paid sum and state in step with them. Everything here throws what fails and relies on the caller's
// transaction.
#pragma once
#include "domain/fees/money.h"

bool InstalmentsAreOn();  // only at the university: elsewhere a fee has its two halves, and its detail no calendar
bool HasInstalments(int fee);

// Fills the instalments from the earliest, and returns how much they took. A negative amount is taken in full from the
// latest one.
Money ApplyPaymentToInstalments(int fee, const QDate& paidOn, Money amount);
// Takes a payment back, from the latest instalment on. `lastPaid` is the day of the last payment that stays; without it
// the day before the last one counts.
void ReverseInstalmentPayments(int fee, Money amount, const QDate& lastPaid = {});

void InsertInstalment(int fee, const QDate& due, Money amount);
// Gives a fee without a calendar one instalment over its whole amount. What was paid so far stays paid.
void BeginInstalmentCalendar(int fee);

bool HasPairedPayments(int fee);
Money GetPairedSum(int fee);  // in the currency of the fee
