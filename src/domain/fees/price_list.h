// The price list of fees: which of its rows holds for a study, what the fee costs and where it is to be paid. Used by
// all that make fees, and by the letters that ask for them.
#pragma once
#include "domain/fees/money.h"

struct TStudP;

struct PriceQuery {  // an empty attribute finds only rows that hold for any
  QString Faculty = {}, Year = {}, FeeType = {};
  QString Kind = {}, Form = {}, Programme = {}, Field = {}, Institute = {}, Language = {}, Cid = {};
  QString Currency = {};  // only chooses between the faculty's accounts
};
PriceQuery PriceQueryOf(const TStudP& payer, const QString& year, const QString& feeType);

struct PriceListEntry {
  int Id = 0;
  std::optional<Money> Price = {};
  QString Currency = {}, VariableSymbol = {}, SpecificSymbol = {};
  std::optional<int> DueDays = {};
  QString Period = {};  // R a year, S a semester, N once
  QString Letter = {}, Point = {};
  bool InInstalments = false;
  QString Account = {}, BankCode = {}, Iban = {}, Swift = {};  // Account: "prefix-number/bank", empty unless complete
};
// The best row of the faculty itself; none when no row fits. Throws DbError.
std::optional<PriceListEntry> FindPriceListEntry(const PriceQuery& query);
std::optional<PriceListEntry> FindCommonPriceListEntry(const PriceQuery& query);  // or that of the whole installation

struct FeeAccount {
  QString Account = {};  // "prefix-number/bank", or the IBAN of one without a number; "???" when nobody has one
  QString BankCode = {}, Iban = {}, Swift = {};
};
// Of the best row that names one, the faculty's or the installation's; else the faculty's own. A fee in the faculty's
// foreign currency is paid to an account for that: only rows in it count. All letters on a fee ask here, so that they
// name the same. Throws DbError.
FeeAccount FindFeeAccount(const PriceQuery& query);
QString PriceListYear(Dataset& fee, const QString& facultyOfStudy);  // by hand a fee mostly gets none
FeeAccount AccountOfStudyFee(Dataset& fee);                          // a row of POPLATKY with the columns of its study

struct SymbolOrder {
  bool KeepTypeSymbol = true;
  int OrderNo = -1;  // -1 = none
  QDate Month = {};  // of the computation
};
struct FeePrice {
  Money Amount = 0;
  QString Currency = {}, Letter = {}, Point = {};
  QString Period = {};          // as in PriceListEntry
  QString VariableSymbol = {};  // empty when the type has none
};
// The best row of the faculty or of the whole installation; none when there is no price. perPeriod: a study fee is
// priced for its period, not for a year. Throws DbError.
std::optional<FeePrice> ZjistiPoplatek(const PriceQuery& query, bool perPeriod, const SymbolOrder& order = {});

// typeSymbol: POTYPX.VARS; family: the first letter of the type. "???" when there is no symbol.
QString MakeFeeVariableSymbol(const QString& faculty, const QString& typeSymbol, QChar family,
                              const SymbolOrder& order);
