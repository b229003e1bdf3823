// What the lists of fees and payments share: the filters in force, their columns, amounts in crowns, and colours.
#pragma once
#include "common/sql/row_helpers.h"
#include "domain/fees/fee_texts_and_currency.h"
#include "domain/fees/money.h"
#include "platform/ui/data_grid.h"
#include "shell/agenda_tables.h"

tCo PayerAgenda();                                  // studies or applications
Where FeeTypesFor(Dataset& payer);                  // on POTYPX: the types that are not kept to other payers
Where ListedBy(std::initializer_list<tCo> tables);  // what limits them, each in its brackets
QString SortOf(std::initializer_list<tCo> tables);  // the sorts in force; empty = none

// Opens the list anew with this statement in the programs' notation. False means that the failure has been shown.
bool OpenList(Query& list, const QString& select, const Where& where, const QString& order, const QString& caption);
// Reads a list again and returns to the row with the same ID, or else to a neighbour (see KeptPlace).
void RefreshP(Query& list);
// Reads the one row of "… where ID = :ID" again, after others have written to it. What was typed into it stays.
void ReopenKeepingTyped(Query& row, bool edits);
bool HasRow(const Dataset& list);  // it is open and not empty

struct ListColumn {
  QString Field, Title;
  int Characters;
  bool Shown = true;
};
void SetListColumns(DataGrid& grid, const std::vector<ListColumn>& columns);

// What the user typed into a filter; none when it is empty. A text that is no such value leads him there and throws.
std::optional<Money> TypedAmount(TControl& edit);
std::optional<QDate> TypedDay(TControl& edit);

// These two add nothing for an empty value.
void AddEqual(Where& where, const QString& expression, const QVariant& value);
void AddAmount(Where& where, const QString& column, TControl& edit);
// PRIPSANO. A day that is typed without its year and has not come yet is that of last year; the edit shows it.
void AddPaymentDay(Where& where, TControl& edit);
QString InList(const QString& column, const QStringList& codes);  // for codes from settings, with or without quotes
QString PayerAccount();                                           // the expression of "number/bank"

class CrownRates {  // asks for each rate once: for calculated columns
 public:
  // Leaves the field empty when the currency has no rate for the day.
  void Fill(Field& crowns, Money amount, const QString& currency, RateFor purpose, const QDate& day);

 private:
  std::map<std::tuple<QString, RateFor, QDate>, std::optional<double>> known_;
};

inline constexpr Color kPaidColor{ 0xCAFFCA }, kPartlyPaidColor{ 0x8080FF }, kNotCollectedColor{ 0xD6935C },
    kInvalidColor{ 0xC0C0C0 }, kNotDeliveredColor{ 0x0080FF }, kWrittenOffColor{ 0xCBC0FF },
    kConsolidationColor{ 0xFF9797 };

// The backgrounds of a fee's cells; none = the rule has nothing to say.
std::optional<Color> ReminderColor(const QString& reminderState);
std::optional<Color> PaymentStateColor(const QString& paymentState);
std::optional<Color> DebtColor(Dataset& fee);                // once it is overdue
std::optional<Color> AmountColor(Dataset& fee, Money paid);  // of the amount to pay now
bool IsPartlyPaid(Dataset& fee);
bool AwaitsRefund(Dataset& fee);

struct FeeLegendEntry {
  Color Ground;
  const char* Meaning;
};
// The last three are for one installation (lawyers, proposal to interrupt) and for consolidation fees.
extern const std::array<FeeLegendEntry, 12> kFeeLegend;
