/*
 * Looks up rows of the price table POPCENY for a study and makes a price, a payment account or a
 * variable symbol of them. The lookups share one query, FittingRows, which returns the matching
 * rows with the most specific first, so a caller takes the first row or walks down until one
 * serves. Callers differ in the second faculty that they let in beside the asked one, and in
 * whether a row may lack its type in POTYPX. The account search also falls back on the parameters
 * of the faculty.
 */
#include "domain/fees/price_list.h"

#include "common/sql/statements.h"
#include "domain/fees/fee_context.h"
#include "domain/fees/fee_symbols_and_dates.h"
#include "domain/fees/fee_texts_and_currency.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"

PriceQuery PriceQueryOf(const TStudP& payer, const QString& year, const QString& feeType) {
  return { .Faculty = payer.fak,
           .Year = year,
           .FeeType = feeType,
           .Kind = payer.druh,
           .Form = payer.fst,
           .Programme = payer.stupr,
           .Field = payer.obor,
           .Institute = payer.ustav,
           .Language = payer.jazyk,
           .Cid = payer.czv };
}

// The rows that fit, the best first. A row that names the institute outweighs all that do not, and so on down.
static QueryRows FittingRows(const PriceQuery& query, const QString& otherFaculty, const QString& join) {
  // OTHER is the second faculty whose rows may fit. A caller that wants the rows of one faculty
  // alone passes the same code twice.
  const QVariantMap values = { { "FAK", query.Faculty },    { "OTHER", otherFaculty },    { "SKROK", query.Year },
                               { "TYP", query.FeeType },    { "STUPR", query.Programme }, { "DRUH", query.Kind },
                               { "FST", query.Form },       { "OBOR", query.Field },      { "USTAV", query.Institute },
                               { "JAZYK", query.Language }, { "CID", query.Cid } };
  // Each decode gives 0 to a row that names the attribute and 1 to one with '-', so the earlier
  // key decides before the later ones are looked at. A row with just USTAV sorts as 0,1,1,1,1,1,1
  // and beats one with OBOR, STUPR, DRUH and FST, which sorts as 1,1,0,0,0,0,1. The faculty comes
  // after the attributes: a row of the other faculty that names more wins over a general one of
  // its own. ID settles ties, so the choice is stable.
  return Rows("select c.*, t.VARS from POPCENY c " + join + R"( POTYPX t on t.KOD = c.TYP
     where FAK in (:FAK, :OTHER) and SKROK = :SKROK and TYP = :TYP
       and STUPR in (:STUPR, '-') and DRUH in (:DRUH, '-') and FST in (:FST, '-') and OBOR in (:OBOR, '-')
       and USTAV in (:USTAV, '-') and JAZYK in (:JAZYK, '-') and nvl(CID, '-') in (:CID, '-')
     order by decode(USTAV, '-', 1, 0), decode(nvl(CID, '-'), '-', 1, 0), decode(OBOR, '-', 1, 0),
              decode(STUPR, '-', 1, 0), decode(DRUH, '-', 1, 0), decode(FST, '-', 1, 0), decode(JAZYK, '-', 1, 0),
              decode(FAK, :FAK, 0, 1), ID)",
              values, "nepodařilo se otevřít dotaz do tabulky POPCENY");
}

// Number and bank are both needed, the prefix is not: "19", "2000" and "1234" give "19-2000/1234",
// and without the prefix "2000/1234".
static QString AccountText(const QString& prefix, const QString& number, const QString& bank) {
  if (number.isEmpty() || bank.isEmpty()) return {};
  return (prefix.isEmpty() ? "" : prefix + "-") + number + "/" + bank;
}

std::optional<PriceListEntry> FindPriceListEntry(const PriceQuery& query) {
  QueryRows row = FittingRows(query, query.Faculty, "left join");
  if (row.Empty()) return {};
  PriceListEntry entry{ .Id = row["ID"].AsInt(),
                        .Currency = row["MENA"].Text(),
                        .VariableSymbol = row["VARSYMB"].Text(),
                        .SpecificSymbol = row["SPECSYMB"].Text(),
                        .Period = row["OBDOBIPOPLATKU"].Text(),
                        .Letter = row["PISMENO"].Text(),
                        .Point = row["BOD"].Text(),
                        .InInstalments = row["NASPLATKY"].AsFlag(),
                        .Account = AccountText(row["PREDCISLI"].Text(), row["UCET"].Text(), row["KODBANKY"].Text()),
                        .BankCode = row["KODBANKY"].Text(),
                        .Iban = row["IBAN"].Text(),
                        .Swift = row["SWIFT"].Text() };
  // Price and DueDays stay unset when the column is null, so that a missing price differs from a
  // price of zero.
  if (!row["CENA"].IsNull()) entry.Price = row["CENA"].AsMoney();
  if (!row["SPLATNOSTDNU"].IsNull()) entry.DueDays = row["SPLATNOSTDNU"].AsInt();
  return entry;
}

// The installation is asked only when the faculty has no fitting row. This differs from
// FindFeeAccount and ZjistiPoplatek, where a more specific row of the installation goes before the
// faculty's.
std::optional<PriceListEntry> FindCommonPriceListEntry(const PriceQuery& query) {
  if (const std::optional<PriceListEntry> own = FindPriceListEntry(query)) return own;
  PriceQuery common = query;
  common.Faculty = InstallationCode;
  return FindPriceListEntry(common);
}

// An account abroad may have only an IBAN, which then stands in the place of the number.
static FeeAccount AccountOf(const QString& prefix, const QString& number, const QString& bank, const QString& iban,
                            const QString& swift) {
  const QString account = AccountText(prefix, number, bank);
  // When the IBAN takes the place of the number, the field Iban is left empty.
  return account.isEmpty() ? FeeAccount{ iban, bank, {}, swift } : FeeAccount{ account, bank, iban, swift };
}

FeeAccount FindFeeAccount(const PriceQuery& query) {
  const TParamsF& own = GetFacultyParams(query.Faculty);
  const FeeAccount foreign =
      AccountOf(own.pmPopCiziPredcisli, own.pmPopCiziUcet, own.pmPopCiziBanka, own.pmPopCiziIBAN, own.pmPopCiziSWIFT);
  // A query without a currency is never foreign, nor is one at a faculty that has no account for
  // foreign payments in its parameters.
  const bool inForeign = !foreign.Account.isEmpty() && !query.Currency.isEmpty() && query.Currency == own.pmPopCiziMena;
  // The walk goes on past rows without an account, so the account may come from a less specific
  // row than the price does.
  for (Dataset& row : FittingRows(query, InstallationCode, "left join")) {
    if (inForeign && row["MENA"].Text() != query.Currency) continue;  // its account is one for crowns
    const FeeAccount listed = AccountOf(row["PREDCISLI"].Text(), row["UCET"].Text(), row["KODBANKY"].Text(),
                                        row["IBAN"].Text(), row["SWIFT"].Text());
    if (!listed.Account.isEmpty()) return listed;
  }
  // This has to come before the ordinary account of the faculty, which must not be offered for a
  // fee in the foreign currency.
  if (inForeign) return foreign;
  FeeAccount account = AccountOf(own.pmPopPredcisli, own.pmPopUcet, own.pmPopBanka, own.pmPopIBAN, own.pmPopSWIFT);
  if (account.Account.isEmpty()) account.Account = "???";
  return account;
}

// The year written at the fee goes first. Without one, the calendar HAR gives the year whose fee
// period holds the day when the fee was made, with DDO as its end where that is filled. Of
// overlapping periods min takes the earliest year; when none fits, the result is empty.
QString PriceListYear(Dataset& fee, const QString& facultyOfStudy) {
  for (const char* column : { "ROKPOPCENY", "ROK" }) {
    if (!fee[column].IsNull()) return fee[column].Text();
  }
  return Value(
             "select min(SKR) from HAR where ENUM = 'POPLATKY' and FAK = :FACULTY and :MADE between OD and nvl(DDO, \"DO\")",
             { { "FACULTY", facultyOfStudy }, { "MADE", fee["ZALOZENA"].AsDate() } })
      .toString();
}

FeeAccount AccountOfStudyFee(Dataset& fee) {
  const QString faculty = fee["FAKULTA"].Text();
  // A fee without a faculty of its own uses that of the study. The calendar for the year is looked
  // up by the faculty of the study in both cases.
  return FindFeeAccount({ .Faculty = faculty.isEmpty() ? fee["SFAK"].Text() : faculty,
                          .Year = PriceListYear(fee, fee["SFAK"].Text()),
                          .FeeType = fee["TYP"].Text(),
                          .Kind = fee["SDRUH"].Text(),
                          .Form = fee["SFST"].Text(),
                          .Programme = fee["SSTUPR"].Text(),
                          .Field = fee["SOBOR"].Text(),
                          .Institute = fee["SUSTAV"].Text(),
                          .Language = fee["SVYJAZYK"].Text(),
                          .Cid = fee["SCZV"].Text(),
                          .Currency = fee["MENA"].Text() });
}

std::optional<FeePrice> ZjistiPoplatek(const PriceQuery& query, bool perPeriod, const SymbolOrder& order) {
  PriceQuery asked = query;
  // The type is compared exactly in the query and its first letter is tested below, so lower case
  // would miss both.
  asked.FeeType = query.FeeType.toUpper();
  QueryRows row = FittingRows(asked, InstallationCode, "join");
  // A best row without a price ends the search; a less specific row that has one is not tried.
  if (row.Empty() || row["CENA"].IsNull()) return {};
  const QChar family = asked.FeeType.front();
  const QString symbol = MakeFeeVariableSymbol(query.Faculty, row["VARS"].Text(), family, order);
  // The factor is 1 unless the caller asks for the price of a period and the type begins with S.
  const double years = perPeriod && family == 'S' ? GetFeePeriodLength(asked.FeeType, PeriodUnit::Years) : 1;
  return FeePrice{ .Amount = Converted(row["CENA"].AsMoney(), years),
                   .Currency = row["MENA"].Text(),
                   .Letter = row["PISMENO"].Text(),
                   .Point = row["BOD"].Text(),
                   .Period = row["OBDOBIPOPLATKU"].Text(),
                   .VariableSymbol = symbol == kNoSymbol ? QString() : symbol };
}

QString MakeFeeVariableSymbol(const QString& faculty, const QString& typeSymbol, QChar family,
                              const SymbolOrder& order) {
  QString symbol = typeSymbol.trimmed();
  if (AtUniversity() && !order.KeepTypeSymbol && order.OrderNo != -1) {
    // For faculty "12345", a Month that formats as 2403 and order 7, the parts are "34", "45",
    // "2403" and "0007". An order above 9999 is not cut and makes the symbol longer.
    symbol =
        faculty.mid(2, 2) + "45" + order.Month.toString("yyMM") + QString::number(order.OrderNo).rightJustified(4, '0');
  } else if (AtInstallation(Settings().InstallationB)) {
    // Here the symbol of the type is dropped. A family other than X and S gets no suffix and so no
    // symbol; with the prefix "12", family X gives "1225".
    const QString ofStudies = SameCode(Settings().FeeSuffix58SchoolB, faculty) ? "58" : "59";
    const QString suffix = family == 'X' ? "25" : family == 'S' ? ofStudies : "";
    symbol = suffix.isEmpty() ? QString() : ValueOfCode(Settings().FeePrefixesB, faculty) + suffix;
  }
  return symbol.isEmpty() ? kNoSymbol : symbol;
}
