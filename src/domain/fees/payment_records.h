// Received payments and the links that say how much of a payment paid which fee. For all that pair payments.
// Everything here throws what fails.
#pragma once
#include "domain/fees/money.h"

class Dataset;

// Else a paid instalment only remembers the day and the number of its payment.
bool KeepsPaymentLinks();

struct PaymentKey {  // a number alone does not tell a payment: each faculty has its own
  qint64 Id = 0;
  QString Faculty = {};
  bool operator==(const PaymentKey&) const = default;
  bool operator<(const PaymentKey& other) const { return std::tie(Id, Faculty) < std::tie(other.Id, other.Faculty); }
  QVariantMap Values() const { return { { "PAYMENT", Id }, { "FAK", Faculty } }; }
};
PaymentKey PaymentKeyOf(Dataset& row);  // of a row with ID and FAKULTA

// On FISPRIJ, which keeps the sign apart.
inline const QString kSignedAmount = "cast(decode(ZNAMENKO, '-', -abs(CASTKA), CASTKA) as number(12, 2))";

struct Payment {
  PaymentKey Key = {};
  Money Amount = 0, Used = 0;  // both below zero for money that went back
  QString Currency = {};
  QDate Credited = {};
  bool Marked = false;  // taken out of pairing
  Money Rest() const { return Amount - Used; }
};
// As it is stored now; others wait for it until the transaction ends. None when it is not there.
std::optional<Payment> LockedPayment(const PaymentKey& key);

// The source of the links that loading a bank file makes. They say what was used of the amount that the bank sent, in
// its currency. A payment from the euro account is stored in crowns.
inline const QString kLoadedFromBank = "NAHRAVANI_PLATEB";
// What a link used of its payment as it is stored; on FISMEZI m joined with FISPRIJ p.
extern const QString kUsedOfPayment;

void InsertLink(const PaymentKey& payment, int fee, Money used, const QString& source, const QString& caption);
// What a link paid of its fee, in the currency of the fee; for a row of FISMEZI joined with FISPRIJ. None when nobody
// kept it: a payment in another currency, paired by hand, has paid all that was left of the fee.
std::optional<Money> PaidByLink(Dataset& link, const QString& currency);
bool HasLinks(const PaymentKey& payment, const QString& caption = {});

// On FISPRIJ p: it has at least this amount left, or nobody has paired it yet, and it was not taken out of pairing.
QString CanStillPay(const QString& amount);

QString AccountBears(const QString& name);  // on FISPRIJ; the name is an expression
// "Marek" and "Marková", "Novotný" and "Novotná" are one family: many parents pay.
QString AccountBearsFamily(const QString& surname, const QString& account = "NAZEV_UCTU");

// The symbols that somebody may have given who pays under his birth number: banks drop the zeros that it begins with.
inline QString AsSymbols(const QString& birthNumber) { return birthNumber + ", ltrim(" + birthNumber + ", '0')"; }

// On FISPRIJ p: the payer has left out the specific symbol, or mistyped it.
extern const QString kNamesNobody;

// On FISPRIJ p: no other fee has the symbols and the amount that it bears.
extern const QString kPaysNoOtherFee;

// Conditions on the key of an application. Money has come under the symbols of such a fee, his or that of the person's
// other application, and nobody has paired it yet, as a payment in another currency; `types` is a condition on the fee.
// The admission fee may also be proved by a document that nobody has rejected, or have been paid on the web.
QString HasUnpairedPayment(const QString& application, const QString& types);
QString MayHavePaidAdmission(const QString& application);

// On POPLATKY joined with FISPRIJ. A person may have got his number only after he had paid under that of his web
// application.
inline const QString kHasSpecificSymbol =
    "SPEC_SMB in (SPECSYMB, (select to_char(UWEBID) from PRIHLASKA where UIDENT = PIDENT and TYP like 'U%'))";

// On POPLATKY: money under its symbols is for it, or for the consolidation fee that it belongs to. Whoever pays too
// late for his application may still be let in again.
inline const QString kAwaitsMoney =
    "(STAV in ('S', 'K') or STAV = 'X' and (TYP like 'UPRIZ%' or TYP = 'XCZVZ' and VYROZUMENI = 'U'))";

// On WUCHA web. Most applicants have paid by the time when their application is taken over, and has a fee. Some pay
// only after it was deleted as unpaid, and have to be taken over again.
extern const QString kNotTakenOver, kNameOnWeb;
QString NotTakenOverUnder(const QString& variableSymbol);  // a payment may be for any of them
QString NotTakenOverFor(const QString& variableSymbol, const QString& specificSymbol);  // it is for this one

// Another payment under the same symbols that sent money back and is not paired yet.
bool HasUnpairedNegativePayment(const PaymentKey& payment);

enum class PaymentMark : char { DoNotPair = 'N', NotAFee = 'Z', Settled = 'V' };
void InsertPaymentMark(const PaymentKey& payment, PaymentMark mark, const QString& caption);
void RemovePaymentMarks(const PaymentKey& payment);

// Sets the payment flag of an application after a pairing by hand; `condition` narrows it. False = none was changed.
bool SetApplicationPaid(int application, const QString& flag, const QString& condition, QVariantMap values = {});
