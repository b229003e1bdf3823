/*
 * Turns one row of STUD into the value of one chosen quantity. ComputeValue is the entry: it reads
 * the study's keys and its faculty's parameters once, then hands the work to a helper or to the
 * domain functions. Averages, points and exam counts share one notion of a period, whose size
 * tells its sort: 0 is the whole study, a small number a year of study, four digits an academic
 * year, five digits a semester. The fee account is summed by a single statement and turned into
 * crowns here. ComputedCaptions gives the texts for the same quantities, tied to them by position
 * alone.
 */
#include "programs/student/checks/computed_values.h"

#include "common/sql/sql_dialect.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "domain/checks/check_results.h"
#include "domain/checks/credit_checks.h"
#include "domain/fees/fee_context.h"
#include "domain/fees/fee_texts_and_currency.h"
#include "domain/fees/payment_records.h"
#include "domain/filters/filter_slots.h"
#include "domain/filters/filtered_list.h"
#include "domain/rules/credit_studies.h"
#include "domain/rules/study_averages.h"
#include "domain/rules/study_codes.h"
#include "programs/student/checks/study_points.h"
#include "programs/student/record/fee_liability.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"

using enum Computed;

// What pmProspStip takes as the ground of a merit scholarship.
constexpr int kAverageOfYearOfStudy = 1, kPointsOfAcademicYear = 2, kAverageOfAcademicYear = 3,
              kPointsOfYearOfStudy = 4;

// As 20251: the academic year and its semester.
static int SemesterPeriod(const TParamsF& faculty, bool previous) {
  // With pmAktSkr 2025 and pmAktSem 1 the present period is 20251.
  if (!previous) return faculty.pmAktSkr * 10 + faculty.pmAktSem;
  // The semester before the first one is the second of the year before: 2025 and 1 give 20242,
  // while 2025 and 2 give 20251.
  return faculty.pmAktSem == 1 ? (faculty.pmAktSkr - 1) * 10 + 2 : faculty.pmAktSkr * 10 + 1;
}

// Returns four captions in the order MeritOfLastYear, MeritOfThisYear, MeritOfLastSemester,
// MeritOfThisSemester. The first two depend on the ground that the faculty set, the last two do
// not.
static QStringList MeritCaptions(const TParamsF& faculty) {
  const auto years = [](int year) { return QString("pro stip.za ak.rok %1/%2").arg(year).arg(year + 1); };
  const int ground = faculty.pmProspStip;
  const QString what = ground == kPointsOfAcademicYear || ground == kPointsOfYearOfStudy ? "Body " : "Průměr ";
  QStringList captions{ what + years(faculty.pmAktSkr - 1), what + years(faculty.pmAktSkr) };
  // The captions with academic years stand unless the ground is a year of study, where no calendar
  // year can be named, or a number outside the known range, where the text leaves open what is
  // counted.
  if (ground == kAverageOfYearOfStudy || ground == kPointsOfYearOfStudy) {
    captions = { what + "pro stip.za akt.ročník - 1 ", what + "pro stip.za akt.ročník" };
  } else if (ground < 0 || ground > kPointsOfYearOfStudy) {
    captions = { "Průměr/body stip. za - 1", "Průměr/body pro stip." };
  }
  // The semester is split off again by division: 20242 gives the year 2024 and the remainder 2, so
  // the caption ends in "2024/2025 léto".
  for (const int period : { SemesterPeriod(faculty, true), SemesterPeriod(faculty, false) }) {
    captions << "Průměr " + years(period / 10) + (period % 10 == 1 ? " zima" : " léto");
  }
  return captions;
}

// The position of a caption is the number of its quantity in Computed, so a new quantity must be
// put at the same place in both lists.
QStringList ComputedCaptions() {
  QStringList captions{ "Celkový průměr",
                        "Průměr za akt. ročník (počítá u SODR)",
                        "Průměr za akt. ak. rok (počítá u SODR)",
                        "Získané body celkem",
                        "Zapsané body celkem",
                        "Získané body za akt. ročník studenta",
                        "Získané body za akt. ak. rok",
                        "Získané body za minulý ak. rok",
                        "Získané body za předchozí ročníky",
                        "Trojky celkem",
                        "Uznané celkem",
                        "Uznané za akt. ročník studenta",
                        "Uznané za akt. ak. rok",
                        "Prošlé SZ",
                        "Počet záznamů ve filtru na zkoušky",
                        "Počet záznamů ve filtru na poplatky",
                        "Počet záznamů ve filtru na průběh studia",
                        "Počet záznamů ve filtru na kupóny",
                        "Počet záznamů ve filtru na stud. práce",
                        "Počet záznamů ve filtru na studenty - zaměstnance",
                        "Součet stipendií",
                        "Duplicity = počet studií (ve stud. filtru)",
                        "Odstudované dny (k dnešku nebo k ukončení)",
                        "Po zkrácení kreditů za volitelné nemá splněno",
                        "Stav poplatkového účtu (poplatky-platby)",
                        "Splnil 1",
                        "Splnil 2" };
  // The four merit captions fall between "Splnil 2" and the graduation average, as in the
  // enumeration. They are built from the user's faculty, while MeritOf takes the periods from the
  // faculty of each study.
  return captions << MeritCaptions(GetFacultyParams()) << "Průměr při absolvování";
}

static const TParamsF& FacultyOf(Dataset& study) { return GetFacultyParams(study["SFAK"].Text()); }
// An average of 0 stands for "nothing to average", so the column is left empty instead of showing
// a zero.
static QVariant NullIfZero(int average) { return average != 0 ? QVariant(average) : QVariant(); }

QVariant StoredAverage(Dataset& study, int period, int kind) {
  return NullIfZero(ComputeStudyAverage(
      { .Study = study["SIDENT"].AsInt(), .Faculty = study["SFAK"].Text(), .Period = period, .Kind = kind }));
}

// Points differ from averages in that a sum of 0 is returned as 0 and not as null. How credits are
// counted is set by pmBody of the study's own faculty.
QVariant StoredPoints(Dataset& study, int period, bool enrolled) {
  const CreditSumQuery query{ .Study = study["SIDENT"].AsInt(),
                              .CreditMode = FacultyOf(study).pmBody,
                              .Period = period,
                              .CountMode = enrolled ? 2 : 1 };
  return SumObtainedCredits(query).Credits;
}

static int ObtainedBefore(Dataset& study, int yearOfStudy) {
  // The case expression keeps to_number away from '?', and the null that it then yields makes the
  // comparison fail, so such exams are left out. For the year of study 3 the condition takes the
  // years below 3.
  const QString earlier = QString("case when ZROC2 <> '?' then to_number(ZROC2) end < %1").arg(yearOfStudy);
  return SumObtainedCredits(
             { .Study = study["SIDENT"].AsInt(), .CreditMode = FacultyOf(study).pmBody, .Condition = earlier })
      .Credits;
}

static ExamCountQuery ExamsIn(Dataset& study, int period, int code) {
  return { study["SFAK"].Text(), study["SIDENT"].AsInt(), period, code };
}

// 1 when the limit on optional credits makes the study fail, 0 when it does not, -1 when that cannot be said.
static int FailsByOptionalCredits(Dataset& row) {
  // A verdict needs a credit study of a bachelor or master kind, with a year of study and a plan.
  // Otherwise the answer is -1, which is a value to store and not an error.
  const CheckedStudy study = CheckedStudyOf(row);
  if (!study.CreditStudy || !IsBachelorOrMaster(study.Kind) || study.YearOfStudy == 0 || study.Plan.isEmpty())
    return -1;
  const int year = FacultyOf(row).pmAktSkr;
  const SubjectClass required = LoadRequiredSubjects(study.Plan, year, study.Id);
  // Without required subjects there is nothing to check the credits against, so this too ends as
  // -1.
  if (required.IsEmpty()) return -1;
  const QChar verdict = EvaluateCreditCheck({ .Study = study.Id,
                                              .Faculty = study.Faculty,
                                              .CreditStudy = true,
                                              .Kind = 'V',
                                              .Plan = study.Plan,
                                              .Term = QString::number(study.YearOfStudy),
                                              .CountMode = year,
                                              .SubPlansTaken = SubPlanCodes(study.Plan),
                                              .Required = required })
                            .Verdict;
  // digitValue gives 0 or 1 for these digits and -1 for a character that is no digit, which agrees
  // with the code for "cannot be said".
  return verdict.digitValue();
}

// Of a fee that is not collected, or that another one has taken over, only what was paid counts as owed; of a void one
// what was returned.
static const QString kOwed = R"(
  case when STAV in ('N', 'X', 'V') then nvl2(VRVRACENO, nvl(VRCASTKA, 0), 0)
       when STAV = 'K' or STAV = 'F' and SP1STAV = 'X' then nvl(UHRAZENO, 0)
       else ACASTKA end)";

// The fee or one of its payments is in another currency. Then only what is left of it can be turned into crowns.
static const QString kForeign = R"(
  (nvl(MENA, 'CZK') <> 'CZK'
   or exists (select 1 from FISMEZI m join FISPRIJ p on p.ID = m.ID_FIS and p.FAKULTA = m.FAKULTA
               where m.ID_DLUH = POPLATKY.ID and nvl(p.CASTKA_MENA, 'CZK') <> 'CZK')))";

// Payments less debts, in crowns. What a payment gave to other fees does not count, be they of another student. One
// that is paired with nothing belongs to the study whose number it bears; what was returned, settled or taken out of
// the fees does not count, nor does the money that went back for it. A fee that was marked as paid without a bank
// payment is no debt.
static QVariant FeeAccountOf(Dataset& study) {
  // This text begins at "from" because it is reused: the statement below puts it into each branch
  // that reads fees and once more into the search for payments. A condition added here therefore
  // narrows all of them alike.
  QString fees = R"(
    from POPLATKY
   where PIDENT = :STUDY and STAV <> 'O' and )" +
                 kStudyFeeTypes;
  // At this one installation a fee counts once its due date has passed. A fee with an empty
  // ASPLATNOST drops out, as a comparison with null is not true.
  if (AtInstallation(Settings().DueFeesOnlyInstallation)) fees += " and sysdate > ASPLATNOST";
  // The clerk's filter on fees narrows the account too. The brackets keep an "or" inside it from
  // reaching the other conditions, and the line break before the closing one keeps a trailing SQL
  // comment from swallowing it.
  const QStringList& filter = CurrentFilters[tbPOPLATKY].AktualniSQLFiltr;
  if (!filter.isEmpty()) fees += " and (" + PrepareSql(filter.join('\n')) + "\n)";
  // The branches are, in order: the rest of foreign fees, crown fees as debts, payments used on
  // them, sums marked as paid beyond those payments, and the unused rest of each payment. A crown
  // fee of 3000 covered from a payment of 5000 gives -3000 + 3000 + 0 + 2000, a balance of 2000.
  // Grouping by currency, purpose and day lets one rate serve a whole group.
  const QString sql = R"(
    select CURRENCY, PURPOSE, DAY, round(sum(AMOUNT), 2) AMOUNT
      from (select nvl(MENA, 'CZK') CURRENCY, 'FEE' PURPOSE, PLATNOSTOD DAY, nvl(UHRAZENO, 0) - (%3) AMOUNT %1 and %4
            union all
            select 'CZK', 'FEE', null, -(%3) %1 and not %4
            union all
            select 'CZK', 'FEE', null, %2
              from FISMEZI m join FISPRIJ p on p.ID = m.ID_FIS and p.FAKULTA = m.FAKULTA
             where m.ID_DLUH in (select ID %1 and not %4)
            union all
            select 'CZK', 'FEE', null,
                   greatest(0, nvl(UHRAZENO, 0) - nvl((select sum(%2)
                                                         from FISMEZI m
                                                         join FISPRIJ p on p.ID = m.ID_FIS and p.FAKULTA = m.FAKULTA
                                                        where m.ID_DLUH = POPLATKY.ID), 0))
              %1 and not %4
            union all
            select nvl(CASTKA_MENA, 'CZK'),
                   case when exists (select 1 from FISNEPAROVAT where FNID = p.ID and FNFAKULTA = p.FAKULTA) then 'SETTLED'
                        when ZNAMENKO = '-' then 'RETURNED'
                        else 'PAYMENT' end,
                   trunc(PRIPSANO),
                   %5 - nvl((select round(sum(%2), 2) from FISMEZI m where m.ID_FIS = p.ID and m.FAKULTA = p.FAKULTA), 0)
              from FISPRIJ p
             where (ID, FAKULTA) in (select ID_FIS, FAKULTA from FISMEZI where ID_DLUH in (select ID %1))
                or VAR_SMB in (:SYMBOL, :SHORT_SYMBOL)
                   and not exists (select 1 from FISMEZI m where m.ID_FIS = p.ID and m.FAKULTA = p.FAKULTA))
     group by CURRENCY, PURPOSE, DAY)";
  // The payer may have left out a leading zero, so a number such as 0123 is also sought as 123.
  // One zero is dropped, not several.
  const QString number = study["SSTCISLO"].Text();
  const QVariantMap values{ { "STUDY", study["SIDENT"].Value() },
                            { "SYMBOL", number },
                            { "SHORT_SYMBOL", number.startsWith('0') ? number.mid(1) : number } };
  // Returned and settled money is kept apart from the balance, because the two are first set
  // against each other at the end.
  Money balance = 0, returned = 0, settled = 0;
  // All five pieces go in by a single call of arg, so a percent sign followed by a digit in the
  // clerk's filter is not taken for a further place to fill.
  for (Dataset& part : Rows(sql.arg(fees, kUsedOfPayment, kOwed, kForeign, kSignedAmount), values,
                            "Chyba při zjišťování stavu poplatkového účtu...")) {
    const Money amount = part["AMOUNT"].AsMoney();
    // Groups that cancel out are passed over before a rate is sought, so a missing rate for them
    // cannot stop the computation.
    if (amount == 0) continue;
    const QString purpose = part["PURPOSE"].Text();
    const std::optional<double> rate = GetCurrencyRate(
        part["CURRENCY"].Text(), purpose == "FEE" ? RateFor::Fee : RateFor::Payment, part["DAY"].AsDay());
    // For settled money a missing rate means that the part is left out. This has to come before
    // the next test, which treats a missing rate of any other part as an error.
    if (rate.value_or(0) <= 0 && purpose == "SETTLED") continue;
    if (rate.value_or(0) <= 0)
      throw Error("Nenalezen kurz " + part["CURRENCY"].Text() + " pro " + DateToText(part["DAY"].AsDay()) + ".");
    (purpose == "SETTLED" ? settled : purpose == "RETURNED" ? returned : balance) += Converted(amount, *rate);
  }
  // Settled money may cover what was returned but cannot raise the balance. With returned -300 and
  // settled 500 the addition is 0; with settled 100 it is -200.
  return SqlMoney(balance + std::min<Money>(0, returned + std::max<Money>(0, settled)));
}

// Gives the proposed code of the first or second obligation, or null where the study cannot be
// judged. On that early way out lacksChecks is not written, so the caller must set it beforehand.
static QVariant FulfilmentOf(Dataset& study, int obligation, bool storeCheck, bool* lacksChecks) {
  const bool byPlan = !study["SPLAN"].IsNull();
  // A study with a plan needs a year of study, as the check is made for a term. One without a plan
  // is judged at a single installation.
  if (byPlan ? study["SROC"].IsNull() : !AtInstallation(Settings().InstallationB)) return {};
  const ProposedFulfilment proposal = ProposeFulfilment(study, obligation);
  // A check that ran but reached no verdict carries the reason in Failure. Throwing keeps an empty
  // code from being stored as if it were a result.
  if (proposal.Check && !proposal.Check->Verdict) throw Error(proposal.Check->Failure);
  if (lacksChecks) *lacksChecks = proposal.Check && !proposal.Check->HasItems;
  const ObligationsQuery& query = proposal.Query;
  // A proposal made by the year rules carries no Check, so byPlan has to be tested before Check is
  // used here.
  if (byPlan && storeCheck)
    StoreLastCheckResult({ query.Study.Id, query.Term, query.Plan, proposal.Check->Lines.Czech });
  return proposal.Code;
}

// One installation has a rule of its own, the kind 13: no scholarship for who fails or repeats too often.
static std::optional<int> MeritAverageKindOf(Dataset& study, int period) {
  // The kind is the faculty's pmStipPB, passed on as it is unless it is 13. An empty result means
  // that no merit value may be computed for this study.
  const int kind = FacultyOf(study).pmStipPB;
  if (kind != 13) return kind;
  if (!AtInstallation(Settings().InstallationB)) return {};
  // Studies whose SSREZ3 is not "S" are moved to the kind 14 and skip the tests below.
  if (study["SSREZ3"].Text() != "S") return 14;
  const ExamCountQuery exams = ExamsIn(study, period, kind);
  // The same number 13 serves as the code of the exam counts. One counted record is enough to
  // refuse, while of repeated attempts four still pass and five do not.
  if (!IsOneOf(study["SSTAV"].Text(), "DRS") || CountExamRecords(exams) > 0 || CountRepeatedAttempts(exams) >= 5)
    return {};
  return kind;
}

// Settles the period from the quantity and the faculty's ground, then asks whether the study may
// have a value at all, and last chooses between points and an average.
static QVariant MeritOf(Dataset& study, Computed what) {
  const TParamsF& faculty = FacultyOf(study);
  const int ground = faculty.pmProspStip;
  const bool bySemester = what == MeritOfLastSemester || what == MeritOfThisSemester;
  int period = 0;
  if (bySemester) {
    period = SemesterPeriod(faculty, what == MeritOfLastSemester);
  } else if (ground == kAverageOfYearOfStudy || ground == kPointsOfYearOfStudy) {
    // The comparison counts as 1 or 0: in the third year of study MeritOfLastYear gives the period
    // 2 and MeritOfThisYear gives 3.
    period = study["SROC"].Text().toInt() - (what == MeritOfLastYear);
  } else if (ground == kPointsOfAcademicYear || ground == kAverageOfAcademicYear) {
    period = faculty.pmAktSkr - (what == MeritOfLastYear);
  }
  // A period of 0 would be read as the whole study, so first-year students get no value for the
  // year before, nor does a study whose ground is unknown. The kind also decides for points,
  // though StoredPoints does not use it.
  const std::optional<int> kind = period > 0 ? MeritAverageKindOf(study, period) : std::nullopt;
  if (!kind) return {};
  // Semester values are averages even where the ground is points, which agrees with their
  // captions.
  const bool points = !bySemester && (ground == kPointsOfAcademicYear || ground == kPointsOfYearOfStudy);
  return points ? StoredPoints(study, period) : StoredAverage(study, period, *kind);
}

// The two last parameters matter for Fulfilment1 and Fulfilment2 alone; the other quantities
// neither store a check nor write to lacksChecks.
QVariant ComputeValue(Computed what, Dataset& study, bool storeCheck, bool* lacksChecks) {
  constexpr int kRecognised = 99, kLapsed = 102, kWithThree = 300;
  const int id = study["SIDENT"].AsInt();
  const int yearOfStudy = study["SROC"].Text().toInt();
  const int year = FacultyOf(study).pmAktSkr;
  const QString faculty = study["SFAK"].Text();
  // Averages of the current period are given to active studies and are null for the rest. The
  // points of the same periods are not restricted in this way.
  const bool studying = IsStudying(study["SSTAV"].Text());
  const bool needsYearOfStudy = what == AverageOfYearOfStudy || what == ObtainedInYearOfStudy ||
                                what == ObtainedInEarlierYears || what == RecognisedInYearOfStudy;
  if (needsYearOfStudy && yearOfStudy == 0) return {};  // the period 0 would mean the whole study
  switch (what) {
    case Average:
      return StoredAverage(study, 0);
    case AverageOfYearOfStudy:
      return studying ? StoredAverage(study, yearOfStudy) : QVariant();
    case AverageOfAcademicYear:
      return studying ? StoredAverage(study, year) : QVariant();
    case Obtained:
    case Enrolled:
      return StoredPoints(study, 0, what == Enrolled);
    case ObtainedInYearOfStudy:
      return StoredPoints(study, yearOfStudy);
    case ObtainedInAcademicYear:
      return StoredPoints(study, year);
    case ObtainedLastAcademicYear:
      return StoredPoints(study, year - 1);
    case ObtainedInEarlierYears:
      return ObtainedBefore(study, yearOfStudy);
    case Threes:
      // The code is 300 plus the mode of points that holds for this kind of study, so a mode of 2
      // asks for 302.
      return CountExamRecords(
          ExamsIn(study, 0, kWithThree + GetPointsMode(faculty, study["SDRUH"].Text(), study["SSREZ3"].Text())));
    case Recognised:
      return CountExamRecords(ExamsIn(study, 0, kRecognised));
    case RecognisedInYearOfStudy:
      return CountExamRecords(ExamsIn(study, yearOfStudy, kRecognised));
    case RecognisedInAcademicYear:
      return CountExamRecords(ExamsIn(study, year, kRecognised));
    case LapsedStateExams:
      return CountExamRecords(ExamsIn(study, 0, kLapsed));
    case FilteredExams:
      // The counts of agenda rows respect the filter that the clerk has set on that agenda, so the
      // same study can give another number under another filter.
      return CountAgendaRowsOfKey(tbZKOUS, { id });
    case FilteredFees:
      return CountAgendaRowsOfKey(tbPOPLATKY, { id });
    case FilteredHistory:
      return CountAgendaRowsOfKey(tbHIST, { id, study["SOIDENT"].Value() });
    case FilteredCoupons:
      return CountAgendaRowsOfKey(tbKUPONY, { study["SOIDENT"].Value() });
    case FilteredTheses:
      return CountAgendaRowsOfKey(tbDIPL, { id });
    case FilteredEmployments:
      // Without SIDOS there is no key to look for, and the answer is 0 rather than null.
      return study["SIDOS"].IsNull() ? 0 : CountAgendaRowsOfKey(tbSTUDZAM, { study["SIDOS"].Value() });
    case Scholarships: {
      qint64 sum = 0;
      // The ten columns are added as whole hundredths and divided once at the end, so no rounding
      // builds up: 150050 becomes 1500.5.
      for (int number = 1; number <= 10; ++number) sum += study[QString("SSTIP%1").arg(number)].AsMoney();
      return double(sum) / 100;
    }
    case StudiesOfPerson:
      // The conditions of the student list apply here as well, so studies of the same person that
      // the filter hides are not counted.
      return Value("select count(*) from STUD where SOIDENT = :PERSON" + AndListConditions(tbSTUD),
                   { { "PERSON", study["SOIDENT"].Value() } });
    case DaysOfStudy:
      return CountStudyDays(study);
    case FailsWithoutOptionalCredits:
      return FailsByOptionalCredits(study);
    case FeeAccount:
      return FeeAccountOf(study);
    case Fulfilment1:
    case Fulfilment2:
      return FulfilmentOf(study, what == Fulfilment1 ? 1 : 2, storeCheck, lacksChecks);
    case GraduationAverage:
      return NullIfZero(AverageAtGraduation(id, faculty));
    // The four merit quantities arrive here. So would a new member of Computed that has no case of
    // its own, without a word from the compiler.
    default:
      return MeritOf(study, what);
  }
}
