// The amounts of the university's fee detail: in crowns, from the price list, and what follows from a payment that is
// entered by hand.
#include "domain/fees/client_fee_window.h"
#include "domain/fees/fee_symbols_and_dates.h"
#include "domain/fees/fee_texts_and_currency.h"
#include "domain/fees/instalments.h"
#include "domain/fees/reminder_states.h"
#include "platform/house.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

// Shows a fee's amounts in crowns and its overdue debt, and keeps the fields of the record in step
// while the clerk types. Changes of single fields reach one handler, which runs the follow-up for
// that field and then redraws the amounts. Paid days and paid sums come through the retyping
// handlers instead, which write states, days and sums back into the same record. The rate is kept
// between redraws, and without one the crowns show as question marks.
void TFPopEditVQ::ShowAmounts(bool anotherRate) {
  const QString currency = Fee("MENA").Text();
  if (anotherRate) rate_ = GetCurrencyRate(currency, RateFor::Fee, Fee("PLATNOSTOD").AsDay());
  const auto inCrowns = [this](const char* column) {
    return rate_ && !Fee(column).IsNull() ? MoneyText(Converted(Fee(column).AsMoney(), *rate_)) : "???";
  };
  const QDate due = OpenDueDateOf(QPop);
  // The due day itself is still in time, and a fee without an open due date is not overdue.
  const bool overdue = due.isValid() && Clock().date() > due;
  eXCastkaKC.SetText(inCrowns("CASTKA"));
  eACastkaKc.SetText(inCrowns("ACASTKA"));
  LMena.SetText(currency.isEmpty() ? "???" : GetCurrencySymbol(currency));
  // Of 5000 with 2000 paid, 3000 shows from the day after the due date.
  eAktVyseDluhu.SetText(overdue ? MoneyTextFixed(Fee("ACASTKA").AsMoney() - Fee("UHRAZENO").AsMoney()) : QString());
  LAVDmena.SetText(overdue ? LMena.Text() : QString());
}

// Self-payers pay under their personal number.
bool TFPopEditVQ::HasOwnVariableSymbol() const {
  return payer_.finance == "6" && !Settings().FeeSelfPayerKeepSymbolFaculties.Contains(payer_.fak);
}

// The question and the refusals come before the first field is written, so whoever declines keeps
// the fee as it was. Typed text is stored first, as the check for an amount reads the record.
void TFPopEditVQ::FillPrice() {
  QPop.StoreTypedText();
  const int priceYear = PriceYear();
  if (priceYear == 0) throw Error("V Harmonogramu není vyplněn rok pro POPLATKY! Není možné doplnit částku.");
  if (!Fee("CASTKA").IsNull() && !AskYesNo("Částka je už vyplněna, chcete ji přepsat", true)) return;
  if (PriceKey().isEmpty()) return;
  const QString year = QString::number(priceYear);
  const std::optional<FeePrice> price = ListedPrice(priceYear);
  // Only a new fee goes on without a listed price: its amount and currency are then emptied.
  if (!price && !isNew_) throw Error("V ceníku není cena tohoto poplatku. Jeho částka se nezměnila.");
  Fee("CASTKA").Set(price ? SqlMoney(price->Amount) : QVariant());
  Fee("MENA").Set(price ? price->Currency : QString());
  // With a price found, a first instalment that is already filled stays, and so does the second.
  if (!price || Fee("SP1CASTKA").IsNull()) {
    Fee("SP1CASTKA").Set(Fee("CASTKA").Value());
    Fee("SP2CASTKA").Clear();
  }
  SetLetterAndPoint(price);
  SymbolQuery query = SymbolQueryOf(payer_, year, PriceKey());
  query.PayerId = StudyInfo["WEBID"].Text();
  const QString specific = GetPaymentSymbols(query, PaymentSymbol::Specific);
  if (HasOwnVariableSymbol()) {
    // Beside his own number the specific symbol is emptied if the field holds one of these words
    // or none was found. In the other branch a symbol that was not found leaves the field alone.
    const bool placeholder = QStringList{ "NIC", "GEN", "SIDENT", "UIDENT", "OIDOS" }.contains(Fee("SPECSYMB").Text());
    Fee("VARS").Set(payer_.idos);
    Fee("SPECSYMB").Set(placeholder || specific == kNoSymbol ? QString() : specific);
  } else {
    if (const QString variable = GetPaymentSymbols(query, PaymentSymbol::Variable); variable != kNoSymbol)
      Fee("VARS").Set(variable);
    if (specific != kNoSymbol) Fee("SPECSYMB").Set(specific);
  }
  RememberFilledIn({ "CASTKA", "MENA", "PISMENO", "BOD" });
  if (!HasOwnVariableSymbol()) RememberFilledIn({ "VARS", "SPECSYMB" });
  if (price) CheckEnabled();
}

void TFPopEditVQ::FollowPaidDate() {
  const bool paid = !Fee("SP1SPLACENO").IsNull();
  Fee("SP1STAV").Set(paid ? "Z" : "S");
  if (!paid) {
    // A fee loaded as open gets back its stored sum. Loaded as paid, with 5000 stored and 2000
    // paired, it gets 2000, as the stored sum may itself be the settlement.
    TakeBackPaid();
    // What was entered by hand to settle the fee goes.
    Fee("UHRAZENO").SetMoney(loadedState_ == "S" ? MoneyOf(Fee("UHRAZENO").OldValue()) : GetPairedSum(FeeId()));
  }
  if (AllInstalmentsPaid()) {
    Fee("STAV").Set("F");
    Fee("UHRAZENO").Set(Fee("ACASTKA").Value());
  }
  CheckEnabled();
}

void TFPopEditVQ::FollowPaidAmount() {
  // Without an amount to reach, even nothing paid would count as paid in full.
  if (Fee("ACASTKA").AsMoney() <= 0) return;
  if (Fee("UHRAZENO").AsMoney() >= Fee("ACASTKA").AsMoney()) return MarkPaid();
  if (Fee("STAV").Text() == "F") Fee("STAV").Set("S");
  // Of 5000 only 4000 is paid: both paid days go, and Z becomes S, while other states stay. The
  // reminder state is worked out last, from the record as just changed.
  for (const QString instalment : { "SP1", "SP2" }) {
    if (Fee(instalment + "STAV").Text() == "Z") Fee(instalment + "STAV").Set("S");
    Fee(instalment + "SPLACENO").Clear();
    Fee(instalment + "STAVPOV").Set(GetInstalmentReminderState(QPop, instalment));
  }
}

void TFPopEditVQ::ConnectAmounts() {
  for (TDBEdit* date : { &DBsplaceno1, &DBaSplaceno }) OnRetyping(*date, [this] { FollowPaidDate(); });
  OnRetyping(dbUhrazeno, [this] { FollowPaidAmount(); });
  OnLeaving({ DBxVznik, DBvznik, DBaSplatnostr1, DBxCastka, DBcastka }, [this] { CheckEnabled(); });
  dsPop.OnDataChange = [this](Field* changed) {
    if (!changed) return;
    if (changed->Name == "TYP") FollowType();
    if (changed->Name == "ROK" || changed->Name == "ROKPOPCENY") FollowYear();
    if (changed->Name == "STAV") FollowState();
    if (changed->Name == "ACASTKA") ShowInstalmentWarning();
    // Comes after the follow-ups, to show what they wrote. The rate depends on just these two
    // fields.
    ShowAmounts(changed->Name == "MENA" || changed->Name == "PLATNOSTOD");
  };
  bXDejCastku.SetHint("vloží částku");
  bXDejCastku.SetWidth(30);
  bDejCenu.OnClick = bXDejCastku.OnClick = [this](TComponent*) { FillPrice(); };
  BstudPop.OnClick = [this](TComponent*) {
    if (FeeYear() == 0) throw Error("V Harmonogramu není vyplněn rok pro POPLATKY !");
    if (IsOtherOrXSAMO()) throw Error("Pro ostatní poplatky (X) není tlačítko \"Dopočti\" definováno.");
    ComputeStudyFee(QString::number(FeeYear()));
  };
  bNebudeVymahan.OnClick = [this](TComponent*) {
    if (Type().startsWith('S') || Fee("STAV").Text() != "S")
      throw Error("U této kombinace typ-stav poplatku nelze nastavit.");
    MarkNotCollected();
  };
}
