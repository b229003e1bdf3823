/*
 * Turns codes of fees and currencies into words, period lengths and rates, and keeps the error
 * list POPCHYBY. The texts come from a fixed table or from the first letter of the kind; the rates
 * are read from FISKURZY on each call, except for crowns. SaveFeeError and ForgetFeeErrors work on
 * the same rows, by study.
 */
#include "domain/fees/fee_texts_and_currency.h"

#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "platform/house.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

static QString TypeName(const QString& kind) {
  if (kind == "DE") return "poplatek za delší studium";
  if (kind == "DA") return "poplatek za další studium";
  return kind == "DAA" ? "poplatek za další studium po absolvování" : "jiný poplatek";
}

QString GetFeeTypeText(const QString& feeKind, const QString& flag, FeeText form) {
  struct StudyFee {
    const char *Kind, *ShortWord, *Long, *Abbreviation, *Category, *English;
  };
  static const StudyFee studyFees[] = {
    { "SDA", "další", "další studium", "da", "1", "additional study" },
    { "SDE306", "delší", "delší stud. (bez započtení neúsp. stud. před 1.7.2001)", "de", "2",
      "longer study, unsuccessful studies before July 1, 2001 not counted" },
    { "SDE", "delší", "delší stud. (se započtením neúsp. stud. před 1.7.2001)", "de", "3",
      "longer study, incl. unsuccessful studies before July 1, 2001" },
    { "SDE2", "delší", "delší stud. o více než stand. doba + 2 roky", "de2", "5",
      "study by more then 2 years longer than the standard time" },
    { "SDEABS", "delší po absolvování", "delší studium po absol.", "deA", "4", "longer study after graduation" },
  };
  // The flag matters only for SDE: "sde" with flag "A" becomes SDE306 and finds the second row of
  // the table, while SDE2 with the same flag stays SDE2.
  const QString upper = feeKind.toUpper(), kind = upper == "SDE" && flag == "A" ? "SDE306" : upper;
  if (form == FeeText::TypeName) return TypeName(kind);
  // Asked after the flag has been applied, so SDE306 keeps its long text even at this
  // installation.
  const bool oneKindOfLonger = kind == "SDE" && AtInstallation(Settings().InstallationB);
  for (const StudyFee& fee : studyFees) {
    if (kind != fee.Kind) continue;
    switch (form) {
      case FeeText::ShortWord:
        return fee.ShortWord;
      case FeeText::Long:
        return oneKindOfLonger ? "delší studium" : fee.Long;
      case FeeText::Abbreviation:
        return fee.Abbreviation;
      case FeeText::Category:
        return fee.Category;
      default:
        return oneKindOfLonger ? "longer study" : fee.English;
    }
  }
  // Kinds outside the table are told by their first letter. XSAMO, for instance, gives "ostatní",
  // "ostatní poplatky", "X" and "0".
  const QString first = kind.left(1);
  switch (form) {
    case FeeText::ShortWord:
      return first == "X" ? "ostatní" : "???";
    case FeeText::Long:
      return first == "S" ? "???" : "ostatní poplatky";
    case FeeText::Abbreviation:
      if (first == "X" || first == "W") return first;
      if (kind == "FISPRIJ" || kind == "UPRIZ" || kind == "UPRIZP") return "Př.";
      return kind == "UDEPOZIT" ? "Dep" : "???";
    case FeeText::Category:
      return first == "U" || first == "X" ? "0" : "???";
    default:
      return first == "S" ? "???" : "other fees";
  }
}

double GetFeePeriodLength(const QString& kind, PeriodUnit unit) {
  if (kind.isEmpty()) return 0;
  const double years = kind.startsWith("SDE") ? 0.5 : 1;
  // Half a year is 182.5 days and is rounded up to 183; a whole year gives 365.
  return unit == PeriodUnit::Years ? years : std::ceil(365 * years);
}

void SaveFeeError(const FeeError& error, int& lastStudy) {
  const QDateTime now = Clock();
  if (error.Study != lastStudy) {
    Query old;
    old.SetSql("delete from POPCHYBY where IDSTUD = :STUDY and DT < :YESTERDAY");
    old.Params["STUDY"].Value = error.Study;
    // The bound is a date without a time, so on the 10th the rows from before the 9th go, and
    // those of yesterday and today stay.
    old.Params["YESTERDAY"].Value = now.date().addDays(-1);
    old.Execute();
    // Set only once the delete has passed, so that after a failure the next error of the study
    // tries it again.
    lastStudy = error.Study;
  }
  Query insert;
  insert.SetSql("insert into POPCHYBY (POLOZKA, CHYBA, IDSTUD, DT) values (:ITEM, :TEXT, :STUDY, :NOW)");
  insert.Params["ITEM"].Value = error.Item;
  insert.Params["TEXT"].Value = error.Text;
  insert.Params["STUDY"].Value = error.Study;
  insert.Params["NOW"].Value = now;
  insert.Execute();
}

void ForgetFeeErrors(int study) { Change("delete from POPCHYBY where IDSTUD = :STUDY", { { "STUDY", study } }); }

std::optional<double> GetCurrencyRate(const QString& currency, RateFor purpose, const QDate& date) {
  if (currency == "CZK") return 1;
  if (currency.isEmpty() || date.isNull()) return {};
  Query rate;
  // KURZ holds for JEDNOTKA units: 30 for 100 units gives 0.3 for one.
  rate.Sql = { "select KURZ / JEDNOTKA RATE from FISKURZY where MENA = :CURRENCY" };
  if (purpose == RateFor::Payment) {
    rate.Sql << " and DEN = :DAY";
  } else {  // the academic year lasts from the start of its first semester to the end of its second one
    // A day that lies outside every such year finds no rate. A payment, in contrast, needs a row
    // for its very day.
    rate.Sql << " and PROPOPLATKY in (select W.SKR from HAR W, HAR S where W.FAK = :INSTALLATION and S.FAK = W.FAK"
                " and S.SKR = W.SKR"
             << " and W.ENUM = 'AKADSEM' and S.ENUM = 'AKADSEM' and W.SEM = '1' and S.SEM = '2' and W.OD <= :DAY"
                " and S.DDO >= :DAY)";
    rate.Params["INSTALLATION"].Value = InstallationCode;
  }
  rate.Params["CURRENCY"].Value = currency;
  rate.Params["DAY"].Value = date;
  // A failed query, a missing row and an empty rate all end as none, so the caller can't tell them
  // apart and no message is shown.
  if (!ExecQuery(rate, { .ShowError = false }) || rate.Empty() || rate["RATE"].IsNull()) return {};
  return rate["RATE"].AsNumber();
}

QString GetCurrencySymbol(const QString& currency) { return currency == "CZK" ? "Kč" : currency; }
