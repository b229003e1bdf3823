// Words for the kinds of fees, rates of currencies, and the list of what went wrong while fees were computed.
#pragma once

enum class FeeText { ShortWord = 1, Long, Abbreviation, Category, TypeName, English };
// flag: TYP306 of the fee; "???" when unknown.
QString GetFeeTypeText(const QString& kind, const QString& flag, FeeText form);

enum class PeriodUnit { Days, Years };
double GetFeePeriodLength(const QString& kind, PeriodUnit unit = PeriodUnit::Days);

struct FeeError {
  QString Item = {}, Text = {};
  int Study = 0;
};
// lastStudy: 0 at the start of a run; older errors of a study go when its first new one comes. Throws DbError.
void SaveFeeError(const FeeError& error, int& lastStudy);
void ForgetFeeErrors(int study);  // once its fee has been computed

enum class RateFor {
  Fee,  // fixed for the academic year of the date
  Payment
};  // of the day
// Crowns for one unit; none = unknown.
std::optional<double> GetCurrencyRate(const QString& currency, RateFor purpose, const QDate& date);
QString GetCurrencySymbol(const QString& currency);
