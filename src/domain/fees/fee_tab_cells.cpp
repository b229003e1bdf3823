/*
 * Adds three calculated columns to a list of fees and picks the colour of the cells that concern
 * payment. Calculate hangs on the dataset as its CalcFields handler and fills the columns from the
 * row being read. CollectionColor reads the current row of the same kind of dataset, so the caller
 * must stand on the fee whose cell it draws.
 */
#include "domain/fees/fee_tab_cells.h"

#include "common/program_kind.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/fees/fee_balance.h"
#include "domain/fees/fee_context.h"
#include "domain/fees/fee_lists.h"
#include "shell/organisation_settings.h"

static void Calculate(Dataset& fee) {
  const Money amount = fee["ACASTKA"].AsMoney();
  const QString type = fee["TYP"].Text();  // those of applicants have no short words
  fee["CTYP"].Set(WorksOnApplications() ? GetCodeName("POTYPX", type)
                                        : GetFeeTypeText(type, fee["TYP306"].Text(), FeeText::ShortWord));
  // Without a rate the crown amount is left unset, so that an unknown rate doesn't look like a fee
  // of zero.
  if (const std::optional<double> rate = GetCurrencyRate(fee["MENA"].Text(), RateFor::Fee, fee["PLATNOSTOD"].AsDay()))
    fee["CCASTKA_KC"].Set(MoneyTextFixed(Converted(amount, *rate)));
  fee["CVYSEDLUHU"].Set(MoneyTextFixed(OwedOf(fee)));
}

void AddFeeTabColumns(Dataset& fees) {
  for (const char* column : { "CTYP", "CCASTKA_KC", "CVYSEDLUHU" }) fees.AddCalculated(column, DataType::Text, 100);
  fees.CalcFields = [&fees] { Calculate(fees); };
}

std::optional<Color> CollectionColor(Dataset& fee, const QString& column, bool consolidated) {
  const bool partner = AtInstallation(Settings().InstallationC);
  if (AtUniversity() || partner) {
    if (column == "CVYSEDLUHU") return DebtColor(fee);
    if (column != "ACASTKA" && !(consolidated && column == "CASTKA")) return {};
    return AmountColor(fee, fee[partner && !WorksOnApplications() ? "RUHRAZENO" : "UHRAZENO"].AsMoney());
  }
  if (column != "CASTKA" || fee[column].IsNull()) return {};
  // The order ranks the states: a write-off hides the payment state, which hides a partial
  // payment, and the reminder counts last.
  if (fee["ODPIS"].AsFlag()) return kWrittenOffColor;
  if (const std::optional<Color> ofState = PaymentStateColor(fee["SP1STAV"].Text())) return ofState;
  return IsPartlyPaid(fee) ? kPartlyPaidColor : ReminderColor(fee["SP1STAVPOV"].Text());
}
