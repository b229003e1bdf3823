/*
 * Turns an open fee into two halves within one transaction. The original row becomes the first
 * half and keeps its ID and whatever has been paid, while a copy of it becomes the second, due
 * next January. Depending on the rule, the charge for splitting is either a third fee or added to
 * the amount before halving. The fee is locked and checked first, and the charge is prepared
 * before anything is written.
 */
#include "domain/fees/fee_splitting.h"

#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "domain/fees/fee_context.h"
#include "domain/fees/fee_symbols_and_dates.h"
#include "domain/fees/instalments.h"
#include "domain/fees/price_list.h"
#include "platform/house.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

// In hundredths of a crown: 3000 crowns.
constexpr Money kFormulaCharge = 3000'00;

// Builds the charge without storing it. It falls due together with the first half, because its
// dates come from the original fee.
static NewFee ChargeFor(Dataset& fee) {
  TStudP payer = LoadFeeStudyData(fee["PIDENT"].AsInt());
  const QString priceYear = PriceListYear(fee, payer.fak);
  // The price year is found with the payer's own faculty, so this must come after it; the price,
  // the symbol and the new fee then use the replaced one.
  payer.fak = Settings().InstallationC;
  const std::optional<FeePrice> price = ZjistiPoplatek(PriceQueryOf(payer, priceYear, "XROZLOZ"), false);
  const QString symbol = GetPaymentSymbols(SymbolQueryOf(payer, priceYear, "XROZLOZ"), PaymentSymbol::Variable);
  if (!price || price->Amount <= 0 || price->Currency.isEmpty() || symbol == kNoSymbol) {
    throw Error("Chybí údaje k založení poplatku XROZLOZ!");
  }
  const QDate due = fee["ASPLATNOST"].AsDay();
  return { .PIDENT = payer.sid,
           .FAK = payer.fak,
           .TYP = "XROZLOZ",
           .MENA = price->Currency,
           .ZALOZENA = Clock(),
           .VZNIK = Clock().date(),
           .PLATNOSTOD = fee["PLATNOSTOD"].AsDay(),
           .PLATNOSTDO = fee["PLATNOSTDO"].AsDay(),
           .ASPLATNOST = due,
           .SP1SPLATNOST = due,
           .SP1SPLATNOSTR = due,
           .CASTKA = price->Amount,
           .ACASTKA = price->Amount,
           .SP1CASTKA = price->Amount,
           .VARS = symbol,
           .ROK = fee["ROK"].Text(),
           .ROKPOPCENY = priceYear };
}

static bool IsHalf(const QString& type) { return type == "XSSPLAT" || type == "XSSPLDIS"; }

// The type depends on the type that the fee had before splitting, so both halves must be made from
// the row as it was read. The three amounts change together.
static QVariantMap HalfOf(Dataset& fee, Money amount) {
  return { { "TYP", fee["TYP"].Text() == "XSBASDIS" ? "XSSPLDIS" : "XSSPLAT" },
           { "CASTKA", SqlMoney(amount) },
           { "ACASTKA", SqlMoney(amount) },
           { "SP1CASTKA", SqlMoney(amount) } };
}

static void InsertSecondHalf(Dataset& fee, Money amount) {
  QVariantMap copy;
  for (const Field* column : fee.Fields()) {
    // Empty columns are left out of the insert.
    if (!column->IsNull()) copy[column->Name] = column->Value();
  }
  // The copy needs an ID of its own, and what was paid stays with the first half.
  for (const char* own : { "ID", "UHRAZENO", "DUHRAZENO", "SP1STAVPOV" }) copy.remove(own);
  // Always 10 January of the year after the original due date: 15 October 2024 gives 10 January
  // 2025, but 5 January 2025 gives 10 January 2026. The caller has made sure that there is a due
  // date.
  const QDate due(fee["ASPLATNOST"].AsDay().year() + 1, 1, 10);
  // Must follow the copying, since these values replace the copied ones.
  copy.insert(HalfOf(fee, amount));
  copy.insert({ { "SP1SPLATNOSTR", due },
                { "ASPLATNOST", due },
                { "ZALOZENA", Clock() },
                { "DDT", Clock() },
                { "DKDO", CurrentLogin } });
  InsertValues("POPLATKY", copy, "Chyba založení poplatku");
}

// A second click would halve the first half, and charge for it again.
static void RequireWholeFee(int fee) {
  const QString type = Value("select TYP from POPLATKY where ID = :FEE", { { "FEE", fee } }).toString();
  if (IsHalf(type) && !AskYesNo("Poplatek už je částí rozloženého poplatku. Opravdu ho chcete rozložit znovu", true))
    throw Abort();
}

void SplitFeeIntoTwoFees(int feeId, SplitRule rule) {
  // Asked before the transaction starts, so no lock is held while the user thinks.
  RequireWholeFee(feeId);
  DbTransaction together;
  QueryRows fee = LockedFee(feeId);
  if (rule == SplitRule::Formula && fee["MENA"].Text() != "CZK") {
    throw Error("Vzorec přičítá " + MoneyText(kFormulaCharge) + " Kč, proto jím lze rozložit jen poplatek v korunách.");
  }
  const Money whole = fee["ACASTKA"].AsMoney() + (rule == SplitRule::Formula ? kFormulaCharge : 0);
  // Rounded down; the first half takes the odd hundredth, so 100.01 becomes 50.00 and 50.01. By
  // the formula, 10000 crowns become 13000 and then twice 6500.
  const Money second = whole / 2;
  // Payments stay with this half, so the check below requires them to be less than it; otherwise
  // it would be settled at once.
  const Money first = whole - second;
  // The copy of a settled fee would be settled, too, and payments and instalments cannot be halved with it.
  if (fee["STAV"].Text() != "S" || fee["TYP"].Text() == "XKONSOL" || fee["ASPLATNOST"].IsNull() ||
      fee["UHRAZENO"].AsMoney() >= first || !fee["SP2CASTKA"].IsNull() || HasInstalments(feeId)) {
    throw Error("Rozložit lze jen otevřený poplatek se splatností, bez splátek a uhrazený méně než z poloviny.");
  }
  // A missing price or symbol throws here, before the first write.
  const std::optional<NewFee> charge = rule == SplitRule::Fs ? std::optional(ChargeFor(fee)) : std::nullopt;
  InsertSecondHalf(fee, second);
  UpdateFee(feeId, HalfOf(fee, first), "Chyba opravy starého poplatku");
  if (charge) InsertFee(*charge);
  together.Commit();
}
