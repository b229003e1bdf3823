#include "domain/fees/charged_before.h"

#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "domain/fees/fee_balance.h"
#include "platform/house.h"
#include "platform/one_of.h"

constexpr int kShortPeriod = 90, kSemester = 240, kSameTime = 31, kOneRun = 4;  // days
constexpr int kAutumn = 9;                                                      // its first month

QString GroundOf(const QString& letter, const QString& point) { return letter + '/' + point; }

static qint64 DaysOf(const ChargedFee& fee) { return fee.From.daysTo(fee.Until); }
// Others may be instalments. Those of a distance study have a type of their own.
static bool IsPaidOnceForItsTime(const ChargedFee& fee) { return fee.Type == "XSAMO" || fee.Type == "XSBASDIS"; }
static bool IsOfEachStudy(const QString& feeType) {
  static const QStringList types{ "XSAMO", "XSBASDIS", "XSSPLAT", "XSSPLDIS", "XROZLOZ", "XCZVZ" };
  return types.contains(feeType);
}
static bool Fits(const QString& had, const QString& now) { return had.isEmpty() || now.isEmpty() || had == now; }
static bool FitsSemester(const ChargedFee& had, const ChargedFee& fee) {
  return had.Semester == "0" || fee.Semester == "0" || Fits(had.Semester, fee.Semester);
}

// Each semester has its own price, or a typed part of the year's.
static bool IsOfOtherSemester(const ChargedFee& had, const ChargedFee& fee, const PriceListTerms& listed) {
  const bool parts = !listed.GavePrice && had.Currency == listed.Own.Currency && fee.Currency == listed.Own.Currency &&
                     had.Amount + fee.Amount <= listed.Own.Amount;
  return !FitsSemester(had, fee) && (listed.Own.Period == "S" || parts);
}

// A fee without its ground is that of the price list.
static bool IsOnSameGround(const ChargedFee& had, const ChargedFee& fee, const FeePrice& listed) {
  const auto same = [](const QString& one, const QString& other, const QString& ofList) {
    return (one.isEmpty() ? ofList : one) == (other.isEmpty() ? ofList : other);
  };
  return same(had.Letter, fee.Letter, listed.Letter) && same(had.Point, fee.Point, listed.Point);
}

// It may have been interrupted over the weekend.
static bool IsOfOneRun(const ChargedFee& had) { return had.Written > Clock().addDays(-kOneRun); }

static bool IsForSameDays(const ChargedFee& had, const ChargedFee& fee) {
  const auto same = [&](const QDate& before, const QDate& now) {
    // Typed, or from a calendar that was corrected since, a semester begins and ends on other days, but not much.
    if (DaysOf(fee) > kShortPeriod) return before.isValid() && std::abs(before.daysTo(now)) <= kSameTime;
    // "Všechna data = dnes" gives each day of the run another period.
    const bool ofDayOfRun = now == fee.Origin && before == had.Origin && IsOfOneRun(had);
    return before == now || ofDayOfRun;
  };
  return same(had.From, fee.From) && same(had.Until, fee.Until);
}

bool IsSameFee(const ChargedFee& had, const ChargedFee& fee, const PriceListTerms& listed) {
  if (had.Type != fee.Type || !Fits(had.Year, fee.Year) || !Fits(had.SpecificSymbol, fee.SpecificSymbol) ||
      IsOfOtherSemester(had, fee, listed))
    return false;
  const bool samePrice = had.Amount == fee.Amount && had.Currency == fee.Currency;
  const bool sameSemester = FitsSemester(had, fee), sameGround = IsOnSameGround(had, fee, listed.Own);
  // A void one is charged again as it should have been.
  if (!had.InForce) return samePrice && sameSemester && sameGround && IsForSameDays(had, fee);
  // An application is for one year, and education is recognised once for it, on whatever day it is charged.
  if (fee.Type == "XNOSTRI") return true;
  const bool once = IsPaidOnceForItsTime(fee), onceInYear = once && listed.GavePrice && listed.Own.Period == "R";
  const bool listedGrounds = listed.Grounds.contains(GroundOf(had.Letter, had.Point)) &&
                             listed.Grounds.contains(GroundOf(fee.Letter, fee.Point));
  const bool fitsPrice = samePrice || listed.GavePrice;
  const bool fitsSemester = sameSemester || (once && listed.GavePrice);
  const bool fitsGround = sameGround || (once && listedGrounds);
  const bool fitsTime = IsForSameDays(had, fee) || (onceInYear && had.Year == fee.Year);
  // Nobody can tell two courses of one semester apart but by the run that has charged them.
  const bool anotherCourse = !IsOfEachStudy(fee.Type) && listed.Own.Period != "N" && !IsOfOneRun(had);
  return fitsPrice && fitsSemester && fitsGround && fitsTime && !anotherCourse;
}

bool IsSimilarFee(const ChargedFee& had, const ChargedFee& fee, const PriceListTerms& listed) {
  if (had.Type != fee.Type || !had.InForce || IsOfOtherSemester(had, fee, listed)) return false;
  const bool chargedMeanwhile = had.Origin.addDays(kShortPeriod) >= fee.From && had.Origin <= fee.Until;
  // For the very same period, one of two years was mistyped. In spring, one may be that of the calendar.
  const bool samePeriod = DaysOf(fee) > 0 && had.From == fee.From && had.Until == fee.Until,
             ofCalendar =
                 chargedMeanwhile && fee.From.month() < kAutumn && std::abs(had.Year.toInt() - fee.Year.toInt()) == 1;
  if (!samePeriod && !ofCalendar && !Fits(had.Year, fee.Year)) return false;

  // What is paid once is named whatever it cost. Latecomers may pay more, he who was charged by hand a price of his
  // own, and the price for a year or in the list may have been corrected since.
  const bool once = IsPaidOnceForItsTime(fee), onceListed = listed.Own.Period == "N", ofYear = DaysOf(fee) > kSemester;
  const bool samePrice = had.Amount == fee.Amount || ofYear || listed.GavePrice;
  const bool mayBeSameGround = Fits(had.Letter, fee.Letter) && Fits(had.Point, fee.Point);
  const bool sameThing = once || onceListed || samePeriod || had.ByHand || (samePrice && mayBeSameGround);

  // The day of a run says nothing of the time that is paid for. A fee by hand mostly lasts for the calendar year, also
  // when it is for the semester after it.
  const bool ofOneDay = DaysOf(fee) == 0 || DaysOf(had) == 0;
  const bool overlaps = had.From.isValid() && had.From <= fee.Until && had.Until >= fee.From;
  const bool sameTime = overlaps || (DaysOf(had) > kSemester && chargedMeanwhile) ||
                        ((had.Year == fee.Year || ofCalendar) && (onceListed || ofYear || ofOneDay));
  return sameThing && sameTime && (once || FitsSemester(had, fee));
}

static ChargedFee ReadFee(Dataset& row) {
  return { .Type = row["TYP"].Text(),
           .Year = row["ROK"].Text(),
           .Semester = row["SEMESTR"].Text(),
           .Letter = row["PISMENO"].Text(),
           .Point = row["BOD"].Text(),
           .Currency = row["MENA"].Text(),
           .SpecificSymbol = row["SPECSYMB"].Text(),
           .Amount = row["CASTKA"].AsMoney(),
           .From = row["PLATNOSTOD"].AsDay(),
           .Until = row["PLATNOSTDO"].AsDay(),
           .Origin = row["VZNIK"].AsDay(),
           .Written = row["ZALOZENA"].AsDate(),
           .InForce = !IsOneOf(row["STAV"].Text(), "NXVO"),
           .ByHand = row["PODTYP"].IsNull() };
}

// Before a clerk put it right. One that was moved to its own year or semester leaves the other one to be charged.
static ChargedBefore WasCharged(int id, const ChargedFee& had, const ChargedFee& fee, const PriceListTerms& listed) {
  ChargedBefore found = ChargedBefore::No;
  if (!had.InForce || !had.Type.startsWith(fee.Type[0]) || !Fits(had.Year, fee.Year) || !FitsSemester(had, fee))
    return found;
  for (Dataset& row : Rows("select * from ZZZL_POPLATKY where ID = :FEE", { { "FEE", id } })) {
    ChargedFee was = ReadFee(row);
    was.InForce = true;
    if (IsSameFee(was, fee, listed)) return ChargedBefore::Same;
    if (IsSimilarFee(was, fee, listed)) found = ChargedBefore::Similar;
  }
  return found;
}

// Latecomers may be charged for other days. One with a wrong price was void for that.
static bool WasLetOffByClerk(ChargedFee had, const ChargedFee& fee, const PriceListTerms& listed) {
  had.InForce = true;
  return had.Amount == fee.Amount && had.Currency == fee.Currency && IsSimilarFee(had, fee, listed);
}

// The list of a faculty holds each study of whoever has two. He pays for his card or a course once, though.
static QString StudiesThatPayFor(const QString& feeType) {
  if (IsOfEachStudy(feeType)) return StudyAndItsFormerOnes();
  return "(select * from " + StudyAndItsFormerOnes() + R"(
           union all
           select other.SIDENT from STUDIUM own join STUDIUM other on other.SOIDENT = own.SOIDENT and other.SFAK = own.SFAK
            where own.SIDENT = :STUDY))";
}

// Whoever applies twice has his education recognised once, by each faculty and for each year.
static QString ApplicationsThatPayFor(const QString& feeType) {
  if (feeType != "XNOSTRI") return "(:STUDY)";
  return R"((select other.UIDENT
               from PRIHLASKA own
               join PRIHLASKA other on other.UOIDENT = own.UOIDENT and other.UFAK = own.UFAK and other.USKR = own.USKR
              where own.UIDENT = :STUDY))";
}

EarlierFee FindEarlierFee(const QVariant& payer, const ChargedFee& fee, const PriceListTerms& listed) {
  const QString counts =
      "(STAV in ('S', 'F') and nvl(SP1STAV, 'S') <> 'X' and VRCASTKA is null or " + LetOffFees() + ")";
  // Its student may have been charged for a course already as its applicant.
  const QString ofStudies = "(nvl(VYROZUMENI, 'S') <> 'U' and (PIDENT = :STUDY or " + counts + ") and PIDENT in " +
                            StudiesThatPayFor(fee.Type) + " or VYROZUMENI = 'U' and " + counts +
                            " and PIDENT in (select UIDENT from PRIHLASKA where USIDENT = :STUDY"
                            " union all select UIDENT from AUCHA where USIDENT = :STUDY))";
  // An application stays listed once its applicant studies, and so does his course.
  const QString ofApplications = "(VYROZUMENI = 'U' and (PIDENT = :STUDY or " + counts + ") and PIDENT in " +
                                 ApplicationsThatPayFor(fee.Type) + " or nvl(VYROZUMENI, 'S') <> 'U' and " + counts +
                                 " and PIDENT in (select USIDENT from PRIHLASKA where UIDENT = :STUDY))";
  const QString ofPayer = WorksOnApplications() ? ofApplications : ofStudies;
  const QString isOtherStudys =
      WorksOnApplications() ? "1 = 0" : "nvl(VYROZUMENI, 'S') <> 'U' and PIDENT not in " + StudyAndItsFormerOnes();
  EarlierFee earlier, same;
  bool removed = false;
  for (Dataset& row : Rows("select POPLATKY.*, case when " + LetOffFees() + " then 'A' end LETOFF, case when " +
                               isOtherStudys + " then 'A' end OTHERSTUDY from POPLATKY where " + ofPayer,
                           { { "STUDY", payer } })) {
    const bool letOff = row["LETOFF"].Text() == "A";
    ChargedFee had = ReadFee(row);
    const bool inForce = had.InForce;
    had.InForce = inForce || letOff;  // also for the other days and prices of latecomers
    removed |= !had.InForce && WasLetOffByClerk(had, fee, listed);
    if (row["STAV"].Text() == "O" && !letOff) continue;
    // An application is for one course, whose fee often has the day of its run only. The next run of the course is
    // listed with last year's participants.
    const bool ofApplicant = row["VYROZUMENI"].Text() == "U" && had.InForce && had.Type == fee.Type &&
                             (had.Year == fee.Year ? FitsSemester(had, fee) : WorksOnApplications());
    const bool ofOtherStudy = row["OTHERSTUDY"].AsFlag();  // that he pays once is not certain
    ChargedBefore found =
        IsSameFee(had, fee, listed) ? ChargedBefore::Same : WasCharged(row["ID"].AsInt(), had, fee, listed);
    if (ofOtherStudy && found == ChargedBefore::Same) found = ChargedBefore::Similar;
    if (found == ChargedBefore::Same) {
      same = { .Found = ChargedBefore::Same, .InForce = inForce };
      if (inForce) return same;
    } else if (found == ChargedBefore::Similar || IsSimilarFee(had, fee, listed) || ofApplicant) {
      earlier.Found = ChargedBefore::Similar;
      earlier.Similar.push_back({ had.Origin, ofOtherStudy, MoneyText(had.Amount) + " " + had.Currency });
    }
  }
  std::ranges::sort(earlier.Similar, [](const SimilarFee& one, const SimilarFee& other) {
    return std::tie(other.Origin, one.OfOtherStudy, one.Price) < std::tie(one.Origin, other.OfOtherStudy, other.Price);
  });
  same.InForce = earlier.Found == ChargedBefore::Similar;           // in the place of the void one
  earlier.Removed = removed && earlier.Found == ChargedBefore::No;  // who has another one is named for that
  return same.Found == ChargedBefore::Same ? same : earlier;
}
