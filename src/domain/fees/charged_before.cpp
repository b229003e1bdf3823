#include "domain/fees/charged_before.h"

#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/fees/fee_balance.h"
#include "domain/rules/person_studies.h"
#include "platform/one_of.h"

constexpr int kOfFormerYear = 6;  // months of the calendar year: from July on a fee is made for the coming one

// Other types, as that of courses, may be for several things at the same time.
static bool IsOfEachStudy(const QString& feeType) {
  static const QStringList types{ "XSAMO", "XSBASDIS", "XSSPLAT", "XSSPLDIS", "XROZLOZ", "XCZVZ" };
  return types.contains(feeType);
}

// Split in two, a fee has the type of an instalment, and a charge may be part of its halves.
static bool IsSplitFrom(const QString& half, const QString& whole) {
  return (half == "XSSPLAT" && whole == "XSAMO") || (half == "XSSPLDIS" && whole == "XSBASDIS");
}

static bool HasSamePrice(const ChargedFee& had, const ChargedFee& fee) {
  return had.Amount == fee.Amount && had.Currency == fee.Currency;
}

// Whatever year it has: by hand it has mostly none, and one may be that of the calendar.
static bool IsAlike(const ChargedFee& had, const ChargedFee& fee) {
  return HasSamePrice(had, fee) && had.Semester == fee.Semester && had.From == fee.From && had.Until == fee.Until;
}

static bool IsSameFee(const ChargedFee& had, const ChargedFee& fee) {  // of one type
  // An application is for one year, and education is recognised once for it, on whatever day it is charged.
  return fee.Type == "XNOSTRI" || (IsAlike(had, fee) && IsOfEachStudy(fee.Type));
}

// Other days of one academic year say little: some are those of the run, or until its payment is due.
static bool IsForSameTime(const ChargedFee& had, const ChargedFee& fee) {
  const bool overlaps = had.From <= fee.Until && had.Until >= fee.From;
  const bool ofOneDay = had.From == had.Until || fee.From == fee.Until;
  const bool fitsSemester = had.Semester == fee.Semester || had.Semester == "0" || fee.Semester == "0";
  return had.Year == fee.Year ? fitsSemester || overlaps : overlaps && !ofOneDay;
}

static ChargedFee ReadFee(Dataset& row) {
  // One by hand mostly has no year.
  const int year = row["VZNIK"].AsDay().addMonths(-kOfFormerYear).year();
  return { .Type = row["TYP"].Text(),
           .Year = DefaultIfEmpty(row["ROK"].Text(), QString::number(year)),
           .Semester = DefaultIfEmpty(row["SEMESTR"].Text(), "0"),
           .Currency = row["MENA"].Text(),
           .Amount = row["CASTKA"].AsMoney(),
           .From = row["PLATNOSTOD"].AsDay(),
           .Until = row["PLATNOSTDO"].AsDay() };
}

// The list of a faculty holds each study of whoever has two. He pays for his card or a course once, though.
static QString StudiesThatPayFor(const QString& feeType) {
  if (IsOfEachStudy(feeType)) return StudyAndItsFormerOnes();
  return "(select * from " + StudyAndItsFormerOnes() + R"(
           union all
           select other.SIDENT from STUDIUM own join STUDIUM other on other.SOIDENT = own.SOIDENT and other.SFAK = own.SFAK
            where own.SIDENT = :STUDY))";
}

// In summer, say, for the next year of a study from which he graduated in September.
static const QString kPaidInVain = R"(
  UHRAZENO > 0
  and PIDENT in (select other.SIDENT from STUDIUM own join STUDIUM other on other.SOIDENT = own.SOIDENT and other.SFAK = own.SFAK
                  where own.SIDENT = :STUDY and other.SSTAV in ('A', 'Z'))
  and PLATNOSTOD >= (select SDSTAV from STUDIUM where SIDENT = PIDENT))";

// Whoever applies twice has his education recognised once, by each faculty and for each year.
static QString ApplicationsThatPayFor(const QString& feeType) {
  if (feeType != "XNOSTRI") return "(:STUDY)";
  return R"((select other.UIDENT
               from PRIHLASKA own
               join PRIHLASKA other on other.UOIDENT = own.UOIDENT and other.UFAK = own.UFAK and other.USKR = own.USKR
              where own.UIDENT = :STUDY))";
}

EarlierFee FindEarlierFee(const QVariant& payer, const ChargedFee& fee) {
  const QString counts =
      "(STAV in ('S', 'F') and nvl(SP1STAV, 'S') <> 'X' and VRCASTKA is null or " + LetOffFees() + ")";
  // Its student may have been charged for a course already as its applicant.
  const QString ofStudies = "(nvl(VYROZUMENI, 'S') <> 'U' and (PIDENT = :STUDY or " + counts + ") and PIDENT in " +
                            StudiesThatPayFor(fee.Type) + " or nvl(VYROZUMENI, 'S') <> 'U' and " + counts + " and " +
                            kPaidInVain + " or VYROZUMENI = 'U' and " + counts +
                            " and PIDENT in (select UIDENT from PRIHLASKA where USIDENT = :STUDY"
                            " union all select UIDENT from AUCHA where USIDENT = :STUDY))";
  // An application stays listed once its applicant studies, and so does his course.
  const QString ofApplications = "(VYROZUMENI = 'U' and (PIDENT = :STUDY or " + counts + ") and PIDENT in " +
                                 ApplicationsThatPayFor(fee.Type) + " or nvl(VYROZUMENI, 'S') <> 'U' and " + counts +
                                 " and PIDENT in (select USIDENT from PRIHLASKA where UIDENT = :STUDY))";
  const QString ofPayer = WorksOnApplications() ? ofApplications : ofStudies;
  const QString isOtherStudys =
      WorksOnApplications() ? "1 = 0" : "nvl(VYROZUMENI, 'S') <> 'U' and PIDENT not in " + StudyAndItsFormerOnes();
  EarlierFee earlier;
  for (Dataset& row : Rows("select POPLATKY.*, case when " + LetOffFees() + " then 'A' end LETOFF, case when " +
                               isOtherStudys + " then 'A' end OTHERSTUDY from POPLATKY where " + ofPayer,
                           { { "STUDY", payer } })) {
    ChargedFee had = ReadFee(row);
    if (IsSplitFrom(had.Type, fee.Type)) std::tie(had.Type, had.Amount) = std::tie(fee.Type, fee.Amount);
    // The next run of a course is listed with last year's participants.
    const bool ofOtherYear = WorksOnApplications() && had.Year != fee.Year;
    const bool same = IsSameFee(had, fee);
    if (had.Type != fee.Type || !(same || IsForSameTime(had, fee) || ofOtherYear)) continue;
    const QString state = row["STAV"].Text();
    const bool ofOtherStudy = row["OTHERSTUDY"].AsFlag();  // that he pays once is not certain
    if (IsOneOf(state, "NXVO") && !row["LETOFF"].AsFlag()) {
      earlier.OnlyVoid |= IsAlike(had, fee) && state != "O";
      earlier.Removed |= HasSamePrice(had, fee);  // else it was void for that
    } else if (same && !ofOtherStudy) {
      return { .HasIt = true };
    } else {
      const QString otherPrice = HasSamePrice(had, fee) ? QString() : MoneyText(had.Amount) + " " + had.Currency;
      earlier.Similar.push_back({ row["VZNIK"].AsDay(), ofOtherStudy, otherPrice });
    }
  }
  if (earlier.OnlyVoid) return { .HasIt = true, .OnlyVoid = earlier.Similar.empty() };  // else one is in its place
  if (!earlier.Similar.empty()) earlier.Removed = false;
  std::ranges::sort(earlier.Similar, [](const SimilarFee& one, const SimilarFee& other) {
    return std::tie(other.Origin, one.OfOtherStudy, one.OtherPrice) <
           std::tie(one.Origin, other.OfOtherStudy, other.OtherPrice);
  });
  return earlier;
}
