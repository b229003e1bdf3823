// Whose money a payment is, by its symbols and the name of its account. The pairing windows ask before it pays for
// somebody else or is taken out of the pairing, and a call to pay before it leaves.
#pragma once
#include "domain/fees/payment_records.h"

// "Ne" throws Abort.
void AskAboutOtherPayers(const std::vector<PaymentKey>& payments, int fee);
// The same, of the fee itself: the study has stopped before its period, or its applicant has withdrawn, or an earlier
// one like it is owed.
void AskAboutTimeOfFee(int fee);

// Who alone owes fees under the symbols of a payment, of a study, an application or both, or will owe them when his
// application is taken over from the web. Empty when nobody does, or when `fee` is one of them.
QString OnlyPayerOf(const PaymentKey& payment, int fee = 0);

// Who owes just the amount of a payment that bears his number or birth number, whatever its other symbol says.
QString DebtorByNumber(const PaymentKey& payment);

// Many leave out the specific symbol or mistype it, and the name of their account tells whose money it may be: those
// who owe under its variable symbol, and the account bears their name or a parent's. Without the one who owes `fee`;
// empty also when the account tells that he is meant.
QStringList PayersByName(const PaymentKey& payment, int fee = 0);
