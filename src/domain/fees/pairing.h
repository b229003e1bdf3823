// Pairs payments with a fee by hand, and undoes it. The manual pairing window hands over the rows as the clerk saw
// them; they are read again under lock, and refused when a colleague has changed them meanwhile. Each is one
// transaction.
#pragma once
#include "domain/fees/payment_records.h"

struct ListedFee {
  int Id = 0, Payer = 0;
  QString Type = {}, State = {}, PaymentState = {}, Currency = {};
  Money Amount = 0, Paid = 0;
  bool operator==(const ListedFee&) const = default;
};
ListedFee ListedFeeOf(Dataset& row);  // of a row with the columns of POPLATKY

struct ListedPayment {
  PaymentKey Key = {};
  Money Rest = 0;
  QString Currency = {};
  bool Negative = false;
};

struct Pairing {
  ListedFee Fee = {};
  std::vector<ListedPayment> Payments = {};  // used in this order
  bool Several = false;                      // else there is just one
  std::optional<Money> Use = {};             // of that one; none = all that it has left
  bool OwnPaymentsOnly = true;               // false lets a user of the whole university pair those of faculties
};

struct StaleRows : Error {  // the lists must be read again
  using Error::Error;
};

struct WrongAmountToUse : Error {
  using Error::Error;
};

// Checks, asks, pairs, and afterwards tells whom it concerns. A refusal is thrown as Error, the user's "Ne" as Abort;
// nothing is stored then.
void PairPayments(const Pairing& pairing);

struct PairingLink {
  PaymentKey Payment = {};
  QDateTime Made = {};
  bool operator==(const PairingLink&) const = default;
};
// Both touch only links of the user's own faculty, and throw Error when nothing could be undone.
void CancelLinks(int fee, const std::vector<PairingLink>& links);
void CancelAllLinks(int fee);
