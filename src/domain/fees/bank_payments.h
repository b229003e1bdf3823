// Stores the payments of a bank file and pairs them with the fees of the students whose numbers they carry. Each
// payment is one transaction, and is stored once however often its file is loaded. Everything throws what fails.
#pragma once
#include "common/sql/row_helpers.h"
#include "domain/fees/bank_file.h"

enum class Loaded {
  No,
  Yes,
  NumberTaken  // by another payment, as one entered by hand; this one will get a free number
};
// A payment is known by what the bank says of it, for its place in the file changes from one export to the next.
Loaded IsLoaded(const BankPayment& payment);
// A payment like this one that a clerk has entered by hand, perhaps before its file came; its ID, or 0.
qint64 FindPaymentByHand(const BankPayment& payment);
// The stored payment that this debit sends back; its ID, or 0. Of several alike it is that of a fee to refund, or one
// that was taken out of pairing before: the bank exports a day again. onlyFree: one that can still be paired.
qint64 FindReturnedPayment(const BankPayment& debit, bool onlyFree = false);
bool HasOpenFee(const BankPayment& payment);  // under its symbols, of a study or an application, or will have
bool ExcludeUnusedPayment(qint64 id);         // from pairing; false: it has paid a fee, and somebody must undo that
bool PaidFeeToRefund(qint64 id);              // then the debit may be the refund

class FeeCandidates {  // the open fees that a payment may be meant for
 public:
  bool ComparesAmounts = true;

  FeeCandidates();  // reads the numbers of all who owe something
  // On POPLATKY joined with STUD, whose first fee by kCandidateOrder is the one to pay first. Binds :AMOUNT for both.
  Where Of(const BankPayment& payment) const;
  // That first fee. 0 when there is none, or when the symbol fits several persons: the clerk must choose then.
  int Propose(const BankPayment& payment) const;

 private:
  QMultiHash<QString, int> studies_;  // by birth number, student's number and web number
};
inline const QString kOwesJustThat = "round(ACASTKA - nvl(UHRAZENO, 0), 2) = :AMOUNT";
inline const QString kCandidateOrder = "case when " + kOwesJustThat + " then 0 else 1 end, SP1SPLATNOSTR, ID";

struct BankPairing {
  const FeeCandidates* Candidates = nullptr;
  std::vector<int> Fees = {};  // in this order; what is left goes to the other candidates of the same person
  bool Excluded = false;       // no pairing, now or later
};
enum class Saved { Unpaired, Paired, Before };
Saved SaveBankPayment(const BankPayment& payment, const BankPairing& pairing = {});

// Returns the student who has this number; empty when nobody does.
QString RecordPaymentByHand(const QDate& credited, Money amount, const QString& variableSymbol);
