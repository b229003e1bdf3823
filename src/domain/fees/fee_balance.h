// The one rule of what a fee owes, since when, and which states follow. A fee owes its decided amount (ACASTKA) less
// what was paid, by pairing or by hand. All that write an amount, a payment or a state of a fee or of its instalments
// end with one of the procedures here, in the same transaction.
#pragma once
#include "domain/fees/money.h"

class Dataset;

// Of the row of a fee.
Money PaidOf(Dataset& fee);
Money OwedOf(Dataset& fee);             // below 0, so much is to be returned
Money FirstInstalmentOf(Dataset& fee);  // with this much paid, SP1STAV says that it is
QDate OpenDueDateOf(Dataset& fee);      // of the earliest instalment that is not paid, or else of the fee

QString OverdueFees();  // the condition on POPLATKY

// The condition on POPLATKY of the fees that cover days of :STUDY. A transfer to a new study may leave with the former
// one what was paid there or let off, or is still owed because its period had begun, and so may the transfer before:
// nobody pays for these days again.
QString FeesForDaysOfStudy();

// The condition on POPLATKY of the fees that the last decision on them has let off or cancelled, whatever state the
// clerk has given them since. Nobody is charged for the same again.
QString LetOffFees();

// The same as PaidOf() says, as a condition: a settled fee of which something was paid and nothing is returned.
inline const QString kPaidFee = R"(
  (STAV = 'F' and VRCASTKA is null
   and (UHRAZENO > 0 or SP1STAV = 'Z' and (UHRAZENO is null or SP1SPLACENO is not null))))";

// The days for which the student has another study fee in force, although nobody pays for a day twice; empty = none.
QString ChargedAlready(Dataset& fee);

// Settles the fee when it owes nothing, and opens it when it does. What a clerk has decided stays: a fee that is not
// collected, invalid, cancelled or consolidated.
void BalanceFee(int fee);

// The columns of a refund that is not due: the fee is in force again, or its payment is gone.
QVariantMap NoRefund();

// Stores what was paid of a fee in all, and balances it. Only for fees without instalments: they get their sum from
// them.
void StorePaidSum(int fee, Money paid, const QDate& lastPaid);

struct FeeTerms {
  Money Amount = 0;
  QDate Due = {};
};
FeeTerms TermsOf(Dataset& fee);
// After other terms than `before` were stored: the calendar follows them, and then the states. Notes what is left to
// the clerk.
void FollowTerms(int fee, const FeeTerms& before, QStringList& notes);

// After another state or due date was filled into a fee outside its detail: what belongs to it follows. Throws Error
// for a state that contradicts what was paid, and for what only the detail can do.
void FollowFilledFee(int fee, const QString& stateBefore, const FeeTerms& before);

// The payment flag (UPLATBA) of an application by all its valid fees that decide on it: one settled admission fee pays
// for it, but each fee for lifelong learning (XCZVZ) that is open leaves it unpaid. Empty when it has none.
QString AdmissionPaymentOf(int application);
bool DecidesOnPaymentFlag(const QString& feeType);
// Admission fees are fees of their own there.
bool KeepsAdmissionFees(const QString& faculty);
QString FacultiesWithAdmissionFees();  // all of them, as a subquery
// Whoever pays such a fee has his application marked as paid.
bool PaysForApplication(const QString& feeType, const QString& faculty);
