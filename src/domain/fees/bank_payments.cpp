/*
 * Stores one line of a bank file as a row of FISPRIJ and hands its money to fees until it runs
 * out. SaveBankPayment does this in one transaction: it locks the table, compares the payment with
 * the stored ones, inserts it and goes through the fees in the order of FeesToPay. Symbol, day and
 * amount identify a payment, so the columns written here must keep the form that the lookups
 * expect. FeeCandidates remembers just the debtors' numbers and reads the fees anew for each
 * payment.
 */
#include "domain/fees/bank_payments.h"

#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "domain/fees/fee_balance.h"
#include "domain/fees/fee_context.h"
#include "domain/fees/fee_texts_and_currency.h"
#include "domain/fees/instalments.h"
#include "domain/fees/payment_records.h"
#include "platform/house.h"
#include "shell/session_state.h"

static const QString kOpenFees = "STAV = 'S' and SP1STAV = 'S' and " + kStudyFeeTypes;

// Payments until then are numbered through, not day by day.
static const QDate kLastNumberedThrough(2011, 12, 31);

// A payment from abroad is stored in crowns, and this remembers what came.
static QString AmountAsSent(const BankPayment& payment) {
  // The currency must stay the last word: IsLoaded cuts it off to read the amount, and
  // FindReturnedPayment compares the whole text.
  return payment.FromEuroAccount ? MoneyText(payment.Amount) + " " + payment.Currency : QString();
}

static bool IsTaken(const QString& id) {
  return !Rows("select ID from FISPRIJ where ID = :PAYMENT and FAKULTA = :FAK",
               PaymentKey{ id.toLongLong(), CurrentFaculty }.Values())
              .Empty();
}

// Equal payments of one day are told apart by their count alone. With Twins 1, a single equal row
// in the table does not make this one loaded, while two do.
Loaded IsLoaded(const BankPayment& payment) {
  int same = 0;
  for (Dataset& stored : Rows(QString(R"(
         select CASTKA, AKCE_TEXT from FISPRIJ
          where (VAR_SMB = :VS or VAR_SMB is null and :VS is null) and decode(SPEC_SMB, :SS, 1) = 1
            and FAKULTA = :FAK and trunc(PRIPSANO) = :ON_DAY and nvl(ZNAMENKO, '+') <> '-'
            and decode(%1, :PAYER, 1) = 1)")
                                  .arg(payment.FromEuroAccount ? "NAZEV_UCTU" : "CISLO_UCTU"),
                              { { "FAK", CurrentFaculty },
                                { "ON_DAY", payment.Credited },
                                { "VS", payment.VariableSymbol },
                                { "SS", payment.SpecificSymbol },
                                { "PAYER", payment.Payer() } })) {
    // CASTKA of a euro payment holds converted crowns, so the amount as sent is compared. A text
    // that gives no amount equals nothing.
    const std::optional<Money> amount = payment.FromEuroAccount
                                            ? ReadMoney(stored["AKCE_TEXT"].Text().section(' ', 0, -2))
                                            : stored["CASTKA"].AsMoney();
    same += amount == payment.Amount;
  }
  // The content is asked first: a payment loaded before may well hold its own ID, and would else
  // be stored again under another number.
  return same > payment.Twins ? Loaded::Yes : IsTaken(payment.Id) ? Loaded::NumberTaken : Loaded::No;
}

// Whoever enters one gives no more than its day, amount and symbol.
qint64 FindPaymentByHand(const BankPayment& payment) {
  if (payment.VariableSymbol.isEmpty() || payment.FromEuroAccount) return 0;
  // RecordPaymentByHand leaves account, specific symbol and text empty, and by that its rows are
  // recognised here. When none fits, max gives null, which becomes 0.
  return Value(R"(
    select max(ID) from FISPRIJ
     where FAKULTA = :FAK and VAR_SMB = :VS and CASTKA = :AMOUNT and trunc(PRIPSANO) = :ON_DAY
       and CISLO_UCTU is null and SPEC_SMB is null and TEXT is null and nvl(ZNAMENKO, '+') <> '-')",
               { { "FAK", CurrentFaculty },
                 { "VS", payment.VariableSymbol },
                 { "AMOUNT", SqlMoney(payment.Amount) },
                 { "ON_DAY", payment.Credited } })
      .toLongLong();
}

qint64 FindReturnedPayment(const BankPayment& debit, bool onlyFree) {
  if (debit.VariableSymbol.isEmpty()) return 0;
  // A debit is negative, the stored payment positive. For crowns the text is empty, which Oracle
  // takes as null, so CASTKA decides.
  const QString inEuro = debit.FromEuroAccount ? MoneyText(-debit.Amount) + " " + debit.Currency : QString();
  // The first row wins. Ahead are payments linked to a fee in state N, V or X that was returned at
  // most a month before the debit, or has no day of return; then those with fewer links, then
  // marked ones, and last the highest ID.
  return Value(QString(R"(
    select ID
      from (select ID, (select count(*) from FISMEZI m where m.ID_FIS = p.ID and m.FAKULTA = p.FAKULTA) LINKS,
                   (select count(*) from FISNEPAROVAT where FNID = p.ID and FNFAKULTA = p.FAKULTA) MARKS,
                   (select count(*) from FISMEZI m join POPLATKY f on f.ID = m.ID_DLUH
                     where m.ID_FIS = p.ID and m.FAKULTA = p.FAKULTA and STAV in ('N', 'V', 'X')
                       and nvl(VRVRACENO, :ON_DAY) >= add_months(:ON_DAY, -1)) REFUNDS
              from FISPRIJ p
             where FAKULTA = :FAK and VAR_SMB = :VS and PRIPSANO <= :ON_DAY and nvl(ZNAMENKO, '+') <> '-'
               and (:IN_EURO is null and CASTKA = :AMOUNT or AKCE_TEXT = :IN_EURO))
     %1
     order by REFUNDS desc, LINKS, MARKS desc, ID desc)")
                   .arg(onlyFree ? "where LINKS + MARKS = 0" : ""),
               { { "FAK", CurrentFaculty },
                 { "VS", debit.VariableSymbol },
                 { "ON_DAY", debit.Credited },
                 { "AMOUNT", SqlMoney(-debit.Amount) },
                 { "IN_EURO", inEuro } })
      .toLongLong();
}

bool HasOpenFee(const BankPayment& payment) {
  return !Rows("select ID from POPLATKY where " + kAwaitsMoney +
                   " and VARS = :VS and (:SS is null or SPECSYMB = :SS)"
                   " union all select UIDENT from WUCHA web where " +
                   NotTakenOverFor(":VS", ":SS"),
               { { "VS", payment.VariableSymbol }, { "SS", payment.SpecificSymbol } })
              .Empty();
}

bool ExcludeUnusedPayment(qint64 id) {
  const PaymentKey key{ id, CurrentFaculty };
  DbTransaction together;
  const std::optional<Payment> payment = LockedPayment(key);
  if (!payment || HasLinks(key)) return false;
  if (!payment->Marked) InsertPaymentMark(key, PaymentMark::DoNotPair, "Chyba insertu");
  together.Commit();
  return true;
}

bool PaidFeeToRefund(qint64 id) {
  return Value(R"(
    select count(*) from FISMEZI join POPLATKY on POPLATKY.ID = ID_DLUH
     where ID_FIS = :PAYMENT and FISMEZI.FAKULTA = :FAK and STAV in ('N', 'V', 'X'))",
               PaymentKey{ id, CurrentFaculty }.Values())
             .toInt() > 0;
}

FeeCandidates::FeeCandidates() {
  for (Dataset& study :
       Rows("select SIDENT, SRODC, SSTCISLO, SWEBID from STUD where SIDENT in (select PIDENT from POPLATKY where " +
                kOpenFees + ")",
            {}, "Chyba selectu poplatku")) {
    for (const char* number : { "SRODC", "SSTCISLO", "SWEBID" }) {
      // A null number must not become an empty key, or payments without a symbol would find these
      // studies.
      if (!study[number].IsNull()) studies_.insert(study[number].Text(), study["SIDENT"].AsInt());
    }
  }
}

Where FeeCandidates::Of(const BankPayment& payment) const {
  // The -1 keeps the list valid when the symbol fits no study. :AMOUNT is bound even if amounts
  // are not compared, because kCandidateOrder uses it, too.
  Where fees(kOpenFees + " and MENA = :MENA and PIDENT in (:STUDY",
             { { "MENA", payment.Currency }, { "STUDY", -1 }, { "AMOUNT", SqlMoney(payment.Amount) } });
  for (const int study : studies_.values(payment.VariableSymbol)) {
    // Three values are bound before the loop and each round adds one, so the names stay unique:
    // two studies give PIDENT in (:STUDY, :STUDY3, :STUDY4).
    const QString name = "STUDY" + QString::number(fees.Values.size());
    fees.Text += ", :" + name;
    fees.Values[name] = study;
  }
  fees.Text += ComparesAmounts ? ") and " + kOwesJustThat : ")";
  return fees;
}

// Each fee with its person.
static std::vector<std::pair<int, int>> Listed(const Where& fees) {
  std::vector<std::pair<int, int>> all;
  for (Dataset& fee : Rows("select ID, SOIDENT from POPLATKY join STUDIUM on SIDENT = PIDENT where " + fees.Text +
                               " order by " + kCandidateOrder,
                           fees.Values, "Chyba selectu poplatku")) {
    all.emplace_back(fee["ID"].AsInt(), fee["SOIDENT"].AsInt());
  }
  return all;
}

int FeeCandidates::Propose(const BankPayment& payment) const {
  if (!studies_.contains(payment.VariableSymbol)) return 0;
  const auto fees = Listed(Of(payment));
  const auto ofAnother = [&](const auto& fee) { return fee.second != fees[0].second; };
  // Fees of persons 7 and 7 give the first fee, those of 7 and 9 give 0.
  return fees.empty() || std::ranges::any_of(fees, ofAnother) ? 0 : fees[0].first;
}

// pairing.Fees must not be empty, and Candidates must be set. The marked fees stay at the front in
// their order; with ComparesAmounts on, just those that owe exactly the amount of the payment are
// added behind them.
static std::vector<int> FeesToPay(const BankPayment& payment, const BankPairing& pairing) {
  std::vector<int> fees = pairing.Fees;
  // The person is that of a marked fee, even when another payment has settled that one meanwhile.
  const int person = Value("select SOIDENT from POPLATKY join STUDIUM on SIDENT = PIDENT where ID = :FEE",
                           { { "FEE", fees[0] } }, "Chyba selectu poplatku")
                         .toInt();
  for (const auto& [fee, owner] : Listed(pairing.Candidates->Of(payment))) {
    if (owner == person && std::ranges::find(fees, fee) == fees.end()) fees.push_back(fee);
  }
  return fees;
}

// Returns how much of the offered amount the fee took.
static Money PayFee(int feeId, const PaymentKey& key, const QDate& credited, Money offered) {
  QueryRows fee = LockedFee(feeId);
  const Money paid = fee["UHRAZENO"].AsMoney();
  // The larger of the two sums counts as paid, and the paired one must be read before InsertLink
  // adds to it. With ACASTKA 1000, UHRAZENO 400 and 300 paired, the debt is 600; an offer of 1000
  // leaves 400 for the next fee.
  const Money debt = fee["ACASTKA"].AsMoney() - std::max(paid, GetPairedSum(feeId));
  if (fee["STAV"].Text() != "S" || debt <= 0) return 0;
  const Money used = std::min(offered, debt);
  InsertLink(key, feeId, used, kLoadedFromBank, "Chyba insertu do FISMEZI");
  if (InstalmentsAreOn() && HasInstalments(feeId)) {
    // The instalments have to take exactly what the link says. Otherwise the throw leaves
    // SaveBankPayment before its commit, and the payment is not stored either.
    if (ApplyPaymentToInstalments(feeId, credited, used) != used)
      throw Error("Součet splátek není roven celkové částce.");
    BalanceFee(feeId);
  } else {
    StorePaidSum(feeId, paid + used, credited);
  }
  return used;
}

static PaymentKey InsertPayment(const BankPayment& payment, bool numberTaken) {
  Money crowns = payment.Amount;
  if (payment.FromEuroAccount) {
    // The rate is that of the day of credit, so the crowns do not depend on when the file is
    // loaded.
    const std::optional<double> rate = GetCurrencyRate(payment.Currency, RateFor::Payment, payment.Credited);
    if (rate.value_or(0) <= 0) throw Error("Nenalezen EUR kurz pro " + DateToText(payment.Credited) + "!!");
    crowns = Converted(payment.Amount, *rate);
  }
  QString id = payment.Id;
  // Starts from the bank's ID, which is taken, and tries the numbers from FreeFrom upwards until
  // one is free. The bank's ID is then kept in ID_PUVODNI.
  for (int number = payment.FreeFrom; numberTaken && IsTaken(id); ++number) id = payment.IdOf(number);
  const QVariantMap row = { { "ID", id.toLongLong() },
                            { "ID_PUVODNI", numberTaken ? payment.Id : QString() },
                            { "PRIPSANO", payment.Credited },
                            { "CASTKA", SqlMoney(crowns) },
                            { "CASTKA_MENA", "CZK" },
                            { "CISLO_UCTU", payment.Account },
                            { "VAR_SMB", payment.VariableSymbol },
                            { "NAZEV_UCTU", payment.AccountName },
                            { "SPEC_SMB", payment.SpecificSymbol },
                            { "TEXT", payment.Text },
                            { "FAKULTA", CurrentFaculty },
                            { "APAROVAT", "A" },
                            { "ZNAMENKO", "+" },
                            { "AKCE_TEXT", AmountAsSent(payment) } };
  InsertValues("FISPRIJ", row, "Chyba insertu do FISPRIJ");
  return { id.toLongLong(), CurrentFaculty };
}

Saved SaveBankPayment(const BankPayment& payment, const BankPairing& pairing) {
  DbTransaction together;
  // Another session that wants this lock waits until the commit, so two clerks loading one file
  // cannot both find a payment missing. Reading the table stays possible.
  Change("lock table FISPRIJ in share row exclusive mode");
  const Loaded loaded = IsLoaded(payment);
  if (loaded == Loaded::Yes) return Saved::Before;
  const PaymentKey key = InsertPayment(payment, loaded == Loaded::NumberTaken);
  if (pairing.Excluded) InsertPaymentMark(key, PaymentMark::DoNotPair, "Chyba insertu");
  Money left = payment.Amount;
  for (const int fee : pairing.Fees.empty() ? std::vector<int>() : FeesToPay(payment, pairing)) {
    if (left > 0) left -= PayFee(fee, key, payment.Credited, left);
  }
  together.Commit();
  // Paired means that some fee took something, even if part of the money is left. Marked fees that
  // were settled meanwhile take nothing.
  return left < payment.Amount ? Saved::Paired : Saved::Unpaired;
}

QString RecordPaymentByHand(const QDate& credited, Money amount, const QString& variableSymbol) {
  const bool through = credited <= kLastNumberedThrough;
  DbTransaction together;
  Change("lock table FISPRIJ in share row exclusive mode");
  // The digits after the eight of the date are the running number. A highest one of 007 on that
  // day gives 008; for the older days the highest of that whole time is taken and padded to five
  // digits, so 00412 gives 00413.
  int number = Value(QString("select max(substr(to_char(ID), 9)) from FISPRIJ where PRIPSANO %1 :ON_DAY")
                         .arg(through ? "<=" : "="),
                     { { "ON_DAY", through ? kLastNumberedThrough : credited } }, "dotaz na max. ID platby")
                   .toInt();
  QString id;
  do {
    id = credited.toString("yyyyMMdd") + QString::number(++number).rightJustified(through ? 5 : 3, '0');
  } while (IsTaken(id));
  // Of several studies with this number the one with the highest SIDENT counts. When nobody has
  // it, the payment is stored without a name.
  const QVariant name =
      Value("select substr(SPRIJMENI || ' ' || SJMENO, 1, 30) from STUD where SSTCISLO = :VS order by SIDENT desc",
            { { "VS", variableSymbol } });
  const QVariantMap row = {
    { "ID", id.toLongLong() },     { "FAKULTA", CurrentFaculty }, { "CASTKA", SqlMoney(amount) },
    { "CASTKA_MENA", "CZK" },      { "ZNAMENKO", "+" },           { "PRIPSANO", credited },
    { "VAR_SMB", variableSymbol }, { "APAROVAT", "A" },           { "NAZEV_UCTU", name }
  };
  InsertValues("FISPRIJ", row, "vložení platby");
  together.Commit();
  return name.toString();
}
