/*
 * Creates the fee for an admission application and, for one from the web, pairs it with a payment
 * that has already arrived. Generate finds the payer and the price, settles a free application
 * without any fee, gets the payment symbols, refuses an incomplete fee, inserts it and only then
 * looks for the payment. Errors in the steps run through Went become a text in the result. A
 * failed pairing does not take the inserted fee back.
 */
#include "domain/fees/admission_fee.h"

#include "common/feature_switches.h"
#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "common/text/text_functions.h"
#include "domain/fees/fee_balance.h"
#include "domain/fees/fee_context.h"
#include "domain/fees/fee_symbols_and_dates.h"
#include "domain/fees/payment_records.h"
#include "domain/fees/price_list.h"
#include "platform/house.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

// Both types begin with UPRIZ, and HasAdmissionFee relies on that prefix.
static QString TypeOfFee(Dataset& application) { return application["UWEBID"].IsNull() ? "UPRIZP" : "UPRIZ"; }

// With beforeChanges the fields give their values from before the edit, so two calls show whether
// the edit alters the price. The type of fee is taken from the current UWEBID in both cases.
std::optional<FeePrice> PriceOfAdmission(Dataset& application, bool beforeChanges) {
  const auto of = [&](const char* column) {
    const Field& field = application[column];
    return beforeChanges ? field.OldText() : field.Text();
  };
  return ZjistiPoplatek({ .Faculty = of("UFAK"),
                          .Year = of("USKR"),
                          .FeeType = TypeOfFee(application),
                          .Kind = of("UDRUH"),
                          .Form = of("UFST"),
                          .Programme = of("USTUPR"),
                          .Field = of("UOBOR"),
                          .Institute = of("UAGENTURA"),  // applications are priced by their agency
                          .Language = of("UVYJAZYK"),
                          .Cid = of("UCZV") },
                        false);
}

namespace {

// Made for a single Generate, since result_ gathers text along the way. It holds references, so
// the row and the request must outlive it.
class AdmissionFee {
 public:
  AdmissionFee(Dataset& application, const AdmissionFeeRequest& request) : row_(application), request_(request) {}
  AdmissionFeeResult Generate();

 private:
  bool Went(const std::function<void()>& step) const;
  TStudP Payer() const;
  void SetPaymentState(const QString& state, const QString& caption);
  QString Missing() const;
  void Insert();
  void PairWithPartOfFee(Dataset& payment, Money paid);
  void PairWithWebPayment();

  Dataset& row_;
  const AdmissionFeeRequest& request_;
  const bool fromWeb_ = !row_["UWEBID"].IsNull();
  const QString type_ = TypeOfFee(row_);
  const QString year_ = row_["USKR"].Text();
  const bool mayBeFree_ = AtUniversity() || AtInstallation(Settings().InstallationB);
  // The amount of -1 means that no price was found. It keeps that case apart from 0, which may be
  // a free application.
  FeePrice price_{ .Amount = -1, .Currency = "CZK" };
  QString variable_, specific_;
  int fee_ = 0;
  AdmissionFeeResult result_;
};

// Only Error is turned into false; other exceptions pass on. A step that throws never reaches its
// Commit, and the caller must write the outcome itself.
bool AdmissionFee::Went(const std::function<void()>& step) const {
  try {
    step();
    return true;
  } catch (const Error& error) {
    if (request_.ShowErrors) ShowMsg(error.Text);
    return false;
  }
}

// A web application is identified by its UWEBID, any other by its own key. The personal number is
// looked up through the application's person and stays empty if there is none.
TStudP AdmissionFee::Payer() const {
  const QVariant number =
      Value("select OIDOS from OSOBA where OIDENT = (select UOIDENT from PRIHLASKA where UIDENT = :ID)",
            { { "ID", request_.UIdent } });
  return { .sid = fromWeb_ ? row_["UWEBID"].AsInt() : request_.UIdent,
           .rc = request_.BirthNo,
           .idos = number.toString(),
           .fak = row_["UFAK"].Text(),
           .fst = row_["UFST"].Text(),
           .druh = row_["UDRUH"].Text(),
           .obor = row_["UOBOR"].Text(),
           .ustav = row_["UUSTAV"].Text(),
           .stupr = row_["USTUPR"].Text(),
           .jazyk = row_["UVYJAZYK"].Text(),
           .czv = row_["UCZV"].Text() };
}

void AdmissionFee::SetPaymentState(const QString& state, const QString& caption) {
  Change("update PRIHLASKA set UPLATBA = :STATE, UDT = :NOW, UKDO = :WHO where UIDENT = :ID",
         { { "STATE", state }, { "NOW", Clock() }, { "WHO", CurrentLogin }, { "ID", request_.UIdent } }, caption);
  // Set only after the update, so an update that throws leaves the reported state as it was.
  result_.PaymentState = state;
}

// Empty when the fee can be made.
QString AdmissionFee::Missing() const {
  // One of the two symbols may be empty, but not both, and neither may be kNoSymbol.
  const bool symbols = variable_ != kNoSymbol && specific_ != kNoSymbol && !(variable_ + specific_).isEmpty();
  if (price_.Amount > 0 && !price_.Currency.isEmpty() && symbols) return {};
  QStringList items;
  // Once the fee is refused, each empty item is named, even one that alone would not have stopped
  // it. An amount of 0 with VS filled and SS empty lists "částka, SS".
  if (price_.Amount <= 0) items << "částka";
  if (price_.Currency.isEmpty()) items << "měna";
  if (variable_.isEmpty() || variable_ == kNoSymbol) items << "VS";
  if (specific_.isEmpty() || specific_ == kNoSymbol) items << "SS";
  return "Chybí některá z položek pro poplatek za PŘ (?? " + items.join(", ") + "), nemohl být založen";
}

void AdmissionFee::Insert() {
  const QDate today = Clock().date();
  const QDate deadline = GetFeeDueDate({ type_, row_["UFID"].Text(), today, row_["UDVZNIK"].AsDay() });
  // Who applies later, in a supplementary round, or whose fee was missing until now, has days of his own.
  const bool late = deadline.isValid() && deadline < today;
  // A deadline of 20 March seen on 10 March is kept; one of 1 March has passed, so the due day is
  // 10 March plus kDaysToPay. An invalid deadline is less than any valid day, so the fee is then
  // due today.
  const QDate due = late ? today.addDays(kDaysToPay) : std::max(deadline, today);
  const QVariant amount = SqlMoney(price_.Amount);
  // The fee, its SP1 part and the A columns all carry the full amount, and the due day is the same
  // wherever it appears.
  const QVariantMap fee = { { "PIDENT", request_.UIdent },
                            { "FAKULTA", row_["UFAK"].Value() },
                            { "TYP", type_ },
                            { "CASTKA", amount },
                            { "VARS", variable_ },
                            { "SPECSYMB", specific_ },
                            { "PISMENO", price_.Letter },
                            { "BOD", price_.Point },
                            { "ZALOZENA", Clock() },
                            { "VYROZUMENI", "U" },
                            { "VZNIK", today },
                            { "PODTYP", "U" },
                            { "TYP306", "N" },
                            { "PLATNOSTOD", today },
                            { "PLATNOSTDO", today },
                            { "STAV", "S" },
                            { "SP1STAV", "S" },
                            { "SP1TYP", "A" },
                            { "ROK", year_ },
                            { "PREDANOPRAVNIKUM", "N" },
                            { "SEMESTR", "0" },
                            { "SP1SPLATNOST", due },
                            { "SP1SPLATNOSTR", due },
                            { "SP1CASTKA", amount },
                            { "ASPLATNOST", due },
                            { "ACASTKA", amount },
                            { "MENA", price_.Currency },
                            { "DKDO", CurrentLogin },
                            { "DDT", Clock() } };
  // The key is kept because the pairing updates this same fee.
  fee_ = InsertWithKey("POPLATKY", fee, "vkládání poplatku za PŘ");
}

// The rest is still owed.
void AdmissionFee::PairWithPartOfFee(Dataset& payment, Money paid) {
  // The note is added before anything is written, so the user learns of the shortfall even where
  // payment links are not kept.
  result_.Outcome += "; na webu uhrazeno jen " + MoneyText(paid) + " " + price_.Currency;
  if (!KeepsPaymentLinks()) return;  // a fee knows no part of an instalment there
  DbTransaction together;
  UpdateFee(fee_, { { "IDPLATBY", payment["ID"].Value() } }, "Chyba update POPLATKY.");
  StorePaidSum(fee_, paid, payment["ZMENENO"].AsDay());
  // The state is asked for after the paid sum has been stored, and in the same transaction, so
  // that it can reflect the part payment. The fee's STAV is not touched.
  SetPaymentState(AdmissionPaymentOf(request_.UIdent), "Chyba update UPLATBA.");
  together.Commit();
}

// failedAt is moved on before each write, and the lambda holds it by reference, so after an
// exception the outcome names the step that failed.
void AdmissionFee::PairWithWebPayment() {
  const char* failedAt = "selectu do PLATBY";
  const bool went = Went([&] {
    // Takes the latest payment with STAV 0 for this web application and year; if several share
    // that time, the one with the highest ID is used. No payment is not an error.
    QueryRows payment = Rows(R"(
      select ID, CASTKA, ZMENENO from PLATBY
       where UWEBID = :WEB and ROK = :ROK and STAV = '0'
         and ZMENENO = (select max(ZMENENO) from PLATBY where UWEBID = :WEB and ROK = :ROK and STAV = '0')
       order by ID desc)",
                             { { "WEB", row_["UWEBID"].Value() }, { "ROK", year_ } }, "Chyba selectu do PLATBY.");
    if (payment.Empty()) return;
    // For a fee of 500, a payment of 300 goes the partial way. One of 500 or 600 settles the fee,
    // and UHRAZENO then holds the sum really paid.
    if (const Money paid = payment["CASTKA"].AsMoney(); paid < price_.Amount) {
      failedAt = "update POPLATKY";
      return PairWithPartOfFee(payment, paid);
    }
    // The fee and the application must be marked as paid together, or they would contradict each
    // other after a failure between the two updates.
    DbTransaction together;
    failedAt = "update POPLATKY";
    const QDate paidOn = payment["ZMENENO"].AsDay();
    UpdateFee(fee_,
              { { "IDPLATBY", payment["ID"].Value() },
                { "STAV", "F" },
                { "SP1STAV", "Z" },
                { "SP1SPLACENO", paidOn },
                { "DUHRAZENO", paidOn },
                { "SP1STAVPOV", {} },
                { "UHRAZENO", payment["CASTKA"].Value() } },
              "Chyba update POPLATKY.");
    failedAt = "update UPLATBA";
    SetPaymentState("A", "Chyba update UPLATBA.");
    together.Commit();
  });
  if (!went) result_.Outcome += QString("; chyba při ") + failedAt;
}

AdmissionFeeResult AdmissionFee::Generate() {
  TStudP payer;
  // Payer queries the database too, so it runs under the same guard as the price. If no price is
  // found, price_ keeps its -1 and Missing reports the amount later.
  const bool priced = Went([&] {
    payer = Payer();
    price_ = PriceOfAdmission(row_).value_or(price_);
  });
  if (!priced) return { .Outcome = "chyba při dotazu do ceníku poplatků" };
  const QString done = MoneyText(price_.Amount) + " " + price_.Currency + " - OK";
  // Where a free application is not provided for, a zero price goes on and is refused by Missing.
  // Here no fee is inserted, only the payment state is set.
  if (price_.Amount == 0 && mayBeFree_) {
    const QString what = "nastavení stavu platby za PŘ";
    const bool set = Went([&] {  // a course of lifelong learning may still be owed
      // A state found by AdmissionPaymentOf takes precedence; the fixed letter, B at the
      // university and A elsewhere, serves only when that is empty.
      SetPaymentState(DefaultIfEmpty(AdmissionPaymentOf(request_.UIdent), AtUniversity() ? "B" : "A"), what);
    });
    result_.Outcome = set ? done + " (bez poplatku)" : "chyba při " + what;
    return result_;
  }
  SymbolQuery symbols = SymbolQueryOf(payer, year_, type_);
  symbols.ReferenceNumber = request_.ReferenceNo;
  symbols.Date = QDate(1900, 1, 1);
  variable_ = GetPaymentSymbols(symbols, PaymentSymbol::Variable);
  specific_ = GetPaymentSymbols(symbols, PaymentSymbol::Specific);
  if (const QString missing = Missing(); !missing.isEmpty()) {
    if (request_.ShowErrors) ShowMsg(missing + "!");
    // Nothing has been written up to here, so a fresh result without a payment state is returned.
    return { .Outcome = missing + "." };
  }
  if (!Went([&] { Insert(); })) return { .Outcome = "chyba při vkládání poplatku za PŘ" };
  result_.Outcome = done;
  // The insertion has succeeded by now, and the result reports the fee as made whatever comes of
  // the pairing.
  if (fromWeb_ && IsFeatureOn(Feature::WebAdmissionFees)) PairWithWebPayment();
  return result_;
}

}  // namespace

AdmissionFeeResult GenerateAdmissionFee(Dataset& application, const AdmissionFeeRequest& request) {
  return AdmissionFee(application, request).Generate();
}

// Fees with STAV O do not count, so an application that has only such fees is reported as having
// none.
bool HasAdmissionFee(int application) {
  return !Value("select 1 from POPLATKY where STAV <> 'O' and TYP like 'UPRIZ%' and PIDENT = :ID",
                { { "ID", application } })
              .isNull();
}
