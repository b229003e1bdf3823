/*
 * Books chosen payments against one fee, or takes such bookings back. Pairing checks the rows as
 * the clerk saw them and puts its questions first; then one transaction locks the fee and the
 * payments, compares them with what was seen, and books payment after payment against a running
 * total. Messages to the accounting system and the mail wait for the commit. Cancelling also locks
 * the fee first, deletes links, and works out from those that remain what is still paid and since
 * which day.
 */
#include "domain/fees/pairing.h"

#include <numeric>

#include "common/feature_switches.h"
#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "domain/fees/accounting_message.h"
#include "domain/fees/application_fee_mail.h"
#include "domain/fees/fee_balance.h"
#include "domain/fees/fee_context.h"
#include "domain/fees/instalments.h"
#include "domain/fees/pairing_payers.h"
#include "platform/house.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

static const QString kDepositType = "UDEPOZIT";
static const QString kOtherCurrency = "Nevyplněná nebo neshodná měna platby a poplatku!! Nespárováno.";
static const QString kNotOpen = "Nespárováno: stav splátky není výchozí nebo je již uhrazeno";
static const QString kChanged = "Platbu nebo poplatek mezitím změnil někdo jiný. Nic se nezapsalo.";

// The lists and the check under lock must read a fee alike, for LockUnchanged compares the two
// results field by field. A field added here therefore also becomes a reason to refuse a fee that
// was changed meanwhile.
ListedFee ListedFeeOf(Dataset& row) {
  return { .Id = row["ID"].AsInt(),
           .Payer = row["PIDENT"].AsInt(),
           .Type = row["TYP"].Text(),
           .State = row["STAV"].Text(),
           .PaymentState = row["SP1STAV"].Text(),
           .Currency = row["MENA"].Text(),
           .Amount = row["ACASTKA"].AsMoney(),
           .Paid = row["UHRAZENO"].AsMoney() };
}

// The other fees of applications have a calendar only when a clerk has made it.
static bool BooksByInstalments(int fee, const QString& feeType) {
  // True does not mean that a calendar exists: outside the case of applications, Book has it begun
  // before it applies the money.
  return InstalmentsAreOn() && (!(WorksOnApplications() && feeType.startsWith('X')) || HasInstalments(fee));
}

namespace {

// Serves one pairing: the members below gather what the questions and the bookings found out, so a
// second Run would start from the leftovers of the first.
class Pairer {
 public:
  explicit Pairer(const Pairing& pairing) : asked_(pairing), fee_(pairing.Fee) {}
  void Run();

 private:
  void CheckFaculty(const PaymentKey& payment) const;
  void CheckNegativePayments() const;
  void CheckAmounts() const;
  void AskAboutDeposits() const;
  bool WasSentInCurrencyOfFee(const PaymentKey& payment);
  void AskAboutOnePayment();
  std::vector<Payment> LockUnchanged(Dataset& stored) const;
  void Book(const Payment& payment, Money used);
  void MarkApplication();
  void Store();
  void TellAccounting() const;

  // Held by reference, as is the fee within it, so the Pairing must outlive this object.
  const Pairing& asked_;
  const ListedFee& fee_;
  const TParamsF& faculty_ = GetFacultyParams();
  bool paysInFull_ = false;      // a payment in another currency, whatever its amount
  Money sent_ = 0, stored_ = 0;  // a payment from the euro account is stored in crowns, and may pay a fee in euros
  bool reopens_ = false;         // money that went back, on a paid fee
  // Running total of the fee. Store replaces the listed value by that of the locked row, and Book
  // raises it, so that the next payment sees what is still owed.
  Money paid_ = fee_.Paid;
  // Its sign tells MarkApplication whether money came or went back; 0 at the end means that
  // nothing was booked, and Store refuses that.
  Money used_ = 0;  // of the last payment
  bool mails_ = false;
};

void Pairer::CheckFaculty(const PaymentKey& payment) const {
  const bool wholeUniversity = WorksForWholeUniversity();
  // Stands before the test of the faculty, so here even payments of the user's own faculty are
  // refused.
  if (wholeUniversity && WorksOnApplications()) throw Error("VESK v Uchazeči ručně nepáruje.");
  if (payment.Faculty == CurrentFaculty) return;
  if (!wholeUniversity) throw Error("Můžete párovat platby jen své fakulty!");
  if (asked_.OwnPaymentsOnly) throw Error("VESK ve Studentovi ručně páruje pouze své platby.");
}

void Pairer::CheckNegativePayments() const {
  // With one payment the clerk may decide to go on; with several, the ids are gathered and the
  // whole choice is refused.
  if (!asked_.Several) {
    const QString question =
        "Vybraná platba má k sobě nespárovanou zápornou platbu! Chcete přesto vybranou platbu použít k párovaní";
    if (HasUnpairedNegativePayment(asked_.Payments[0].Key) && !AskYesNo(question, true)) throw Abort();
    return;
  }
  QString found;
  for (const ListedPayment& payment : asked_.Payments) {
    // When several are chosen, Store books only those with something positive left, so a negative
    // rest would be passed over there.
    if (payment.Negative) throw Error("Záporné platby párujte jednotlivě.");
    if (HasUnpairedNegativePayment(payment.Key)) found += QString::number(payment.Key.Id) + ",";
  }
  if (found.isEmpty()) return;
  throw Error("Ve vybraných platbách je částka (" + found +
              "), která má nenapárovanou zápornou platbu. Tu napárujte samostatně jako první.");
}

void Pairer::CheckAmounts() const {
  if (fee_.Amount == 0) throw Error("Špatně vyplněná položka aktuální částka.");
  const bool limited =
      !faculty_.pmMaxUhrada.isEmpty() && fee_.Currency == "CZK" && (!faculty_.pmMaxUhrSD || fee_.Type.startsWith('S'));
  // The limit is held against the whole fee, not the payment. A limit that cannot be read counts
  // as 0, so that it refuses a fee instead of letting it through.
  if (limited && fee_.Amount > ReadMoney(faculty_.pmMaxUhrada).value_or(0)) {
    throw Error("Ruční párování je možné pouze do výše " + faculty_.pmMaxUhrada + " Kč.");
  }
  if (asked_.Several) return;
  const ListedPayment& payment = asked_.Payments[0];
  // With 500 left, amounts above 0 up to 500 fit; with -300 left on a negative payment, those from
  // -300 to just below 0, and only where the faculty allows it. Zero fits neither, so a payment
  // that is used up ends here.
  const Money use = asked_.Use.value_or(payment.Rest);
  const bool fits =
      payment.Negative ? faculty_.pmZapornePlatby && use < 0 && use >= payment.Rest : use > 0 && use <= payment.Rest;
  if (!fits) throw WrongAmountToUse("Špatně vyplněná částka pro spárování.");
}

// No link tells that a payment has paid a deposit, for it is still to pay the fee that the deposit secures.
void Pairer::AskAboutDeposits() const {
  if (fee_.Type != kDepositType) return;
  QStringList others;
  for (const ListedPayment& payment : asked_.Payments) {
    QVariantMap values = payment.Key.Values();
    values["FEE"] = fee_.Id;
    for (Dataset& deposit : Rows(R"(
           select f.ID, UPRIJMENI || ' ' || UJMENO WHO from POPLATKY f join NUCHA on UIDENT = PIDENT
            where TYP = 'UDEPOZIT' and STAV in ('S', 'F') and UHRAZENO > 0 and UFAK = :FAK and f.ID <> :FEE
              and to_char(:PAYMENT) in (SP1BANID, SP2BANID)
            order by f.ID)",
                                 values))
      others << deposit["WHO"].Text() + " (ID poplatku " + deposit["ID"].Text() + ")";
  }
  // A deposit whose two halves were paid by two of the chosen payments is found twice.
  others.removeDuplicates();
  if (!others.isEmpty() && !AskYesNo("Touto platbou už byl uhrazen depozit: " + others.join(", ") +
                                         ".\r\nOpravdu jí chcete uhradit i další depozit",
                                     true))
    throw Abort();
}

// As the loading of the bank's file does it, where the amount or the symbol did not fit.
bool Pairer::WasSentInCurrencyOfFee(const PaymentKey& payment) {
  QueryRows row = Rows("select CASTKA, CASTKA_MENA, AKCE_TEXT from FISPRIJ where ID = :PAYMENT and FAKULTA = :FAK",
                       payment.Values());
  // For a fee in EUR, the text "120 EUR" loses its last four characters and gives 120 as the sum
  // sent, while CASTKA holds the same money in crowns.
  const QString sent = row["AKCE_TEXT"].Text(), currency = " " + fee_.Currency;
  if (row["CASTKA_MENA"].Text() != "CZK" || fee_.Currency.isEmpty() || !sent.endsWith(currency)) return false;
  sent_ = ReadMoney(sent.chopped(currency.size())).value_or(0);
  stored_ = row["CASTKA"].AsMoney();
  return sent_ > 0 && stored_ > 0;
}

void Pairer::AskAboutOnePayment() {
  const ListedPayment& payment = asked_.Payments[0];
  // The bank's text is looked up only when the currencies differ and the payment is not negative.
  // Otherwise sent_ stays 0, and Store converts nothing.
  if (payment.Currency != fee_.Currency && (payment.Negative || !WasSentInCurrencyOfFee(payment.Key))) {
    if (payment.Negative || !SameCode(Settings().MixedCurrencyFaculty, CurrentFaculty)) throw Error(kOtherCurrency);
    paysInFull_ = AskYesNo(
        "Neshoduje se měna platby a poplatku. Bude využita celá zbývající část platby a poplatek bude označen za plně uhrazený. Opravdu je chcete spárovat",
        true);
    if (!paysInFull_) throw Abort();
  }
  // Store refuses a fully paid fee unless the clerk has agreed here to open it again.
  if (payment.Negative && fee_.PaymentState == "Z" && SameCode(Settings().NegativePaymentFaculty, CurrentFaculty)) {
    reopens_ = AskYesNo(
        "Opravdu chcete připárovat zápornou platbu k již uhrazenému poplatku (bude označen za neuhrazený)", true);
    if (!reopens_) throw Abort();
  }
}

std::vector<Payment> Pairer::LockUnchanged(Dataset& stored) const {
  // The listed fee is compared as a whole, so a change of state, currency or payer refuses the
  // pairing just as one of the amount does.
  if (stored.Empty() || ListedFeeOf(stored) != fee_) throw StaleRows(kChanged);
  // All clerks lock in the same order, so that none waits for another who waits for him.
  std::vector<size_t> order(asked_.Payments.size());
  std::iota(order.begin(), order.end(), size_t(0));
  std::ranges::sort(order, [&](size_t a, size_t b) { return asked_.Payments[a].Key < asked_.Payments[b].Key; });
  std::vector<Payment> payments(order.size());
  for (const size_t at : order) {
    const std::optional<Payment> now = LockedPayment(asked_.Payments[at].Key);
    // An unchanged rest shows that nobody has used a part of the payment since the list was read.
    if (!now || now->Marked || now->Rest() != asked_.Payments[at].Rest) throw StaleRows(kChanged);
    // Goes back to its place in the clerk's order, in which Store books. Keys 30, 10, 20 are
    // locked as 10, 20, 30 but returned as 30, 10, 20.
    payments[at] = *now;
  }
  return payments;
}

void Pairer::Book(const Payment& payment, Money used) {
  if (fee_.Type == kDepositType) {
    // The right sides see the row as it was before the update. On an empty deposit payment 7 goes
    // to SP1BANID and SP2BANID stays null; payment 9 after it leaves the 7 and goes to SP2BANID.
    Change(R"(
      update POPLATKY set SP2BANID = decode(SP1BANID, null, null, to_char(:PAYMENT)), SP1BANID = nvl(SP1BANID, to_char(:PAYMENT))
       where ID = :FEE)",
           { { "PAYMENT", payment.Key.Id }, { "FEE", fee_.Id } });
  } else {
    InsertLink(payment.Key, fee_.Id, used, sent_ > 0 ? kLoadedFromBank : "PAROVANI_RUCNI",
               asked_.Several ? "Neúspěšné vložení platby" : "Neúspěšné vložení platby do tabulky FISMEZI");
  }
  // The link keeps what was used of the payment, the fee what was booked. If 100 in another
  // currency settles a fee of 2500 with 500 already paid, the link says 100 and the fee gets 2000.
  const Money booked = paysInFull_ ? fee_.Amount - paid_ : used;
  used_ = used;
  paid_ += booked;
  // Without instalments the new total is stored; with them only the newly booked part is handed
  // on, to be spread over the calendar.
  if (!BooksByInstalments(fee_.Id, fee_.Type)) return StorePaidSum(fee_.Id, paid_, payment.Credited);
  BeginInstalmentCalendar(fee_.Id);
  // Money that the instalments could not take would make their sum differ from that of the fee, so
  // the error gives up the whole pairing, earlier payments included.
  if (ApplyPaymentToInstalments(fee_.Id, payment.Credited, booked) != booked) {
    throw Error("Nespárováno: součet splátek není roven celkové částce.");
  }
  BalanceFee(fee_.Id);
}

void Pairer::MarkApplication() {
  if (!WorksOnApplications() || !PaysForApplication(fee_.Type, CurrentFaculty)) return;
  const QString state = AdmissionPaymentOf(fee_.Payer);
  if (state.isEmpty()) return;
  // Money that went back also opens a paid application, but not one that a clerk has let off or that pays otherwise.
  const QString before = used_ < 0 ? "('A', 'C')" : "('N', 'C')";
  const bool marked =
      SetApplicationPaid(fee_.Payer, state, "UFAK = :FAK and UPLATBA in " + before, { { "FAK", CurrentFaculty } });
  // Only noted here. Run sends the mail after the commit, so nobody is told of money that was then
  // not stored.
  mails_ = marked && state == "A" && faculty_.uchZaplMail;
}

void Pairer::Store() {
  DbTransaction together;
  // The fee is locked before the payments, and Cancel begins with the fee too. Keep this order, or
  // two clerks at one fee may wait for each other.
  QueryRows stored = LockedFee(fee_.Id);
  const std::vector<Payment> payments = LockUnchanged(stored);
  paid_ = PaidOf(stored);  // of a half that was entered by hand, perhaps only the day is known
  // One payment needs an open half: with a first instalment of 600 and state S, 200 paid leaves it
  // open and 600 does not. Several payments need only the state of the fee, as they may run over
  // both halves.
  const bool firstOpen = fee_.PaymentState == "S" && fee_.Paid < FirstInstalmentOf(stored);
  const bool secondOpen = fee_.PaymentState == "Z" && stored["SP2STAV"].Text() == "S";
  const bool open = fee_.State == "S" && (asked_.Several || firstOpen || secondOpen);
  if (!reopens_ && (!open || fee_.Paid >= fee_.Amount)) throw Error(kNotOpen);
  for (const Payment& payment : payments) {
    // Worked out anew in each round, because Book has raised paid_. For a fee of 1000, payments of
    // 700 and 500 book 700 and 300; 200 of the second stays free, and a third would be skipped.
    const Money owed = fee_.Amount - paid_;
    if (!asked_.Several) {
      Money available = asked_.Use.value_or(payment.Rest());
      // The clerk chose a part of the crowns. If 120 EUR are stored as 3000, then 1500 of them
      // count as 60.
      if (sent_ > 0) available = Converted(available, double(sent_) / double(stored_));
      // The smaller value also lets negative money through: with -300 available and nothing owed,
      // -300 is booked.
      Book(payment, paysInFull_ ? available : std::min(available, owed));
    } else if (owed > 0 && payment.Rest() > 0) {
      if (payment.Currency != fee_.Currency) throw Error(kOtherCurrency);
      Book(payment, std::min(payment.Rest(), owed));
    }
  }
  if (used_ == 0) throw Error("Špatně vyplněná částka pro spárování.");
  MarkApplication();
  together.Commit();
}

void Pairer::TellAccounting() const {
  const QString id = QString::number(asked_.Payments[0].Key.Id);
  // The pairing is already committed when this runs, so a failure below is shown to the clerk and
  // undoes nothing.
  if (!AtInstallation(Settings().InstallationB) || !IsFeatureOn(Feature::PairingOfOne) || !id.startsWith("999")) return;
  const QString untold = "Poplatek je spárován, ale účetnímu systému se to nepodařilo oznámit.";
  try {
    // The id is cut by position: 999123456 gives the parts 123 and 456.
    if (!SendAqPairing({ fee_.Id, id.mid(3, 3), id.mid(6), used_ }, "F")) ShowMsg(untold);
  } catch (const Error& error) {
    ShowMsg(untold + "\r\n" + error.Text);
  }
}

void Pairer::Run() {
  // Must come first, since the checks that follow read Payments[0].
  if (asked_.Payments.empty()) throw Error("Vyberte nějaké platby (více najednou s pomocí Ctrl).");
  for (const ListedPayment& payment : asked_.Payments) CheckFaculty(payment.Key);
  if (faculty_.pmZapornePlatby) CheckNegativePayments();
  CheckAmounts();
  if (!asked_.Several) AskAboutOnePayment();
  std::vector<PaymentKey> payments;
  for (const ListedPayment& payment : asked_.Payments) payments.push_back(payment.Key);
  AskAboutOtherPayers(payments, fee_.Id);
  if (!asked_.Payments[0].Negative) AskAboutTimeOfFee(fee_.Id);
  AskAboutDeposits();
  // The questions are behind us by now, so no row stays locked while a clerk thinks about an
  // answer.
  Store();
  if (!reopens_) {
    if (!asked_.Several) TellAccounting();
    ShowMsg("Párování bylo úspěšné.");
  }
  if (mails_) Attempt([&] { SendApplicationFeeMail(ApplicationFee::PaidLater, fee_.Payer); });
}

struct Cancelled {
  // Counted apart from the sums, which can be 0 although links were deleted, as with 300 and -300.
  int Links = 0;
  Money Sum = 0;
  Money InOtherCurrency = 0;  // as paid, which does not say what was booked
  std::vector<QDate> Credited = {};
};

// chosen: none = all links of the user's faculty.
Cancelled DeleteLinks(Dataset& fee, const std::optional<std::vector<PairingLink>>& chosen) {
  Cancelled gone;
  for (Dataset& link : Rows(R"(
         select ID_FIS, DSPAROVANI, POUZITO, m.ZDROJ, PRIPSANO, CASTKA_MENA
           from FISMEZI m left join FISPRIJ p on p.ID = m.ID_FIS and p.FAKULTA = m.FAKULTA
          where ID_DLUH = :FEE and m.FAKULTA = :FAK)",
                            { { "FEE", fee["ID"].Value() }, { "FAK", CurrentFaculty } })) {
    const PairingLink found{ { link["ID_FIS"].AsLong(), CurrentFaculty }, link["DSPAROVANI"].AsDate() };
    if (chosen && std::ranges::find(*chosen, found) == chosen->end()) continue;
    QVariantMap key = found.Payment.Values();
    // The same payment can be linked to the fee more than once, and the time of pairing tells
    // these links apart.
    key.insert({ { "FEE", fee["ID"].Value() }, { "MADE", found.Made } });
    Change("delete from FISMEZI where ID_FIS = :PAYMENT and FAKULTA = :FAK and ID_DLUH = :FEE and DSPAROVANI = :MADE",
           key, "Chyba vymazani z FISMEZI");
    ++gone.Links;
    const std::optional<Money> paid = PaidByLink(link, fee["MENA"].Text());
    (paid ? gone.Sum : gone.InOtherCurrency) += link["POUZITO"].AsMoney();
    gone.Credited.push_back(link["PRIPSANO"].AsDay());
  }
  return gone;
}

// The day of the last payment that stays: of a link, or else of one that was once entered by hand.
QDate LastPaymentDay(int fee, Money paid, const Cancelled& gone) {
  // Sees only the links that stay, so it must run after DeleteLinks. Those of other faculties
  // count as well.
  const QVariant linked = Value(R"(
    select max(PRIPSANO) from FISMEZI m join FISPRIJ p on p.ID = m.ID_FIS and p.FAKULTA = m.FAKULTA
     where ID_DLUH = :FEE)",
                                { { "FEE", fee } });
  if (!linked.isNull() || paid == 0) return linked.toDate();
  for (Dataset& earlier : Rows(R"(
         select distinct DUHRAZENO from ZZZL_POPLATKY
          where ID = :FEE and UHRAZENO is not null and DUHRAZENO is not null order by 1 desc)",
                               { { "FEE", fee } })) {
    const QDate day = earlier["DUHRAZENO"].AsDay();
    // Goes from the newest day back and takes the first that does not belong to a cancelled
    // payment: of days 12 and 8, with 12 cancelled, it is 8.
    if (std::ranges::find(gone.Credited, day) == gone.Credited.end()) return day;
  }
  return {};
}

// What stays paid of a fee that had `before`. Payments in another currency share what they have paid together.
Money StillPaid(Dataset& fee, Money before, const Cancelled& gone) {
  if (gone.InOtherCurrency == 0) return before - gone.Sum;
  Money own = 0;
  Money inOtherCurrency = 0;
  for (Dataset& link : Rows(R"(
         select POUZITO, m.ZDROJ, CASTKA_MENA
           from FISMEZI m left join FISPRIJ p on p.ID = m.ID_FIS and p.FAKULTA = m.FAKULTA
          where ID_DLUH = :FEE)",
                            { { "FEE", fee["ID"].Value() } }))
    (PaidByLink(link, fee["MENA"].Text()) ? own : inOtherCurrency) += link["POUZITO"].AsMoney();
  const Money booked = before - gone.Sum - own;
  // If links of 60 and 40 in another currency together paid 2500 and the 40 is cancelled, 60/100
  // of it, 1500, stays paid. When no such link is left, only the fee's own currency counts.
  return own + Converted(booked, double(inOtherCurrency) / double(inOtherCurrency + gone.InOtherCurrency));
}

void Cancel(int feeId, const std::optional<std::vector<PairingLink>>& chosen) {
  DbTransaction together;
  QueryRows fee = LockedFee(feeId);
  if (fee["STAV"].Text() == "K") {
    throw Error("Poplatek je konsolidovaný. Párování lze zrušit až po jeho vyjmutí z konsolidace.");
  }
  const Cancelled gone = DeleteLinks(fee, chosen);
  // Covers both a fee without links and chosen links that are all gone.
  if (gone.Links == 0) throw StaleRows(kChanged);
  const bool byInstalments = InstalmentsAreOn() && HasInstalments(feeId);
  const Money before = fee["UHRAZENO"].AsMoney();
  // Needs the links already deleted, for it adds up those still in the table.
  const Money paid = StillPaid(fee, before, gone);
  if (!byInstalments) {
    StorePaidSum(feeId, paid, LastPaymentDay(feeId, paid, gone));
  } else if (paid <= before) {
    ReverseInstalmentPayments(feeId, before - paid, LastPaymentDay(feeId, paid, gone));
  } else if (ApplyPaymentToInstalments(feeId, LastPaymentDay(feeId, paid, gone), paid - before) != paid - before) {
    // Cancelling a negative link raises the paid sum: 700 paid with -300 taken back makes 1000,
    // and the instalments must take the 300 in full.
    throw Error("Párování záporné platby nelze zrušit, poplatek by byl přeplacen.");
  }
  BalanceFee(feeId);
  bool owesAgain = false;
  if (WorksOnApplications() && PaysForApplication(fee["TYP"].Text(), CurrentFaculty)) {
    const int application = fee["PIDENT"].AsInt();
    const QString state = AdmissionPaymentOf(application);
    // Must be read before SetApplicationPaid changes UPLATBA, or the paid state that the student
    // knew of would be lost.
    const bool told = !Value("select 1 from PRIHLASKA where UIDENT = :ID and UPLATBA = 'A' and UMAIL is not null",
                             { { "ID", application } })
                           .isNull();
    const bool marked =
        !state.isEmpty() &&
        SetApplicationPaid(application, state, "UFAK = :FAK and UPLATBA in ('A', 'C', 'N') and UPLATBA <> :FLAG",
                           { { "FAK", CurrentFaculty } });
    owesAgain = marked && told;
  }
  together.Commit();
  if (owesAgain && GetFacultyParams().uchZaplMail) ShowMsg(kMustHearThatHeOwes);
}

}  // namespace

void PairPayments(const Pairing& pairing) { Pairer(pairing).Run(); }

// An empty list is not the same as all links: it matches none and ends in StaleRows.
void CancelLinks(int fee, const std::vector<PairingLink>& links) { Cancel(fee, links); }

void CancelAllLinks(int fee) { Cancel(fee, std::nullopt); }
