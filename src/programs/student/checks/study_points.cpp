/*
 * Counts the points and passed exams of one study and proposes whether an obligation is fulfilled.
 * CountStudyPoints feeds each exam, then each state of the study, to a PointCounter, which spreads
 * them over totals by period, plan and group. ProposeFulfilment either applies the rules of years
 * to similar counters or runs the check of obligations against a plan. StoreInStudy writes chosen
 * values back to the row.
 */
#include "programs/student/checks/study_points.h"

#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/checks/check_definitions.h"
#include "domain/checks/check_settings.h"
#include "domain/checks/plan_contents.h"
#include "programs/student/record/study_post.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"

// Both the count of points and the rules of years read exams through this statement, so a column
// that either needs must be listed here. BROUGHT_BEFORE is 'T' or null, and the reader tests it
// for null.
static QueryRows ExamsOf(Dataset& study) {
  const QString sql = R"(
    select ZBODY, ZSKR, ZSEM, ZTYP, ZVYSL, ZSIGNR, ZPOVINN, ZROC, ZROC2, ZNSEM, ZSPLSEM, ZZAPSPLSEM, ZSPLCELK, ZSIGN,
           case when %1 then 'T' end BROUGHT_BEFORE
      from ZKOUS
     where ZIDENT = :STUDY)";
  return Rows(sql.arg(CreditsBroughtBefore(GetFacultyParams(study["SFAK"].Text()).pmBody)),
              { { "STUDY", study["SIDENT"].Value() } });
}

// Any obligation other than 1 is taken as the second.
ObligationPeriod PeriodOfObligation(const TParamsF& faculty, int obligation) {
  return obligation == 1 ? ObligationPeriod{ faculty.pmSplnilSkr1, faculty.pmSplnilSem1 }
                         : ObligationPeriod{ faculty.pmSplnilSkr2, faculty.pmSplnilSem2 };
}

static FulfilmentCounters NewCounters(const TParamsF& faculty, int obligation) {
  const ObligationPeriod period = PeriodOfObligation(faculty, obligation);
  return { .Year = period.Year, .Semester = period.Semester };
}

namespace {

// Made for one study and used once: the constructor loads the subjects of the plan, and the sums
// in Points grow with each call. It keeps a reference to the study's row, which must outlive it.
class PointCounter {
 public:
  explicit PointCounter(Dataset& study);
  void AddExam(Dataset& exam);
  void AddState(QChar state);
  StudyPoints Points;

 private:
  void AddToPeriods(Dataset& exam, const CreditTotals& own);
  void AddToGroups(Dataset& exam, const ExamCredits& credits);
  void CountPassed(Dataset& exam, QChar kind);

  Dataset& study_;
  const TParamsF& faculty_;
  SubjectClass compulsory_, elective_;
};

PointCounter::PointCounter(Dataset& study) : study_(study), faculty_(GetFacultyParams(study["SFAK"].Text())) {
  Points.Obligations = { NewCounters(faculty_, 1), NewCounters(faculty_, 2) };
  const QString plan = study["SPLAN"].Text();
  // Without a plan both classes of subjects stay empty, so every subject later counts as optional.
  if (plan.isEmpty()) return;
  // A year set for the checks takes precedence over the faculty's current one; 0 means that none
  // is set.
  const int year = ExamCheckSettings.KRok != 0 ? ExamCheckSettings.KRok : faculty_.pmAktSkr,
            id = study["SIDENT"].AsInt();
  LoadPlanBlockSubjects({ plan, year, 'A', true, id }, compulsory_.OfPlan);
  LoadPlanBlockSubjects({ plan, year, 'B', true, id }, elective_.OfPlan);
  compulsory_.OfCatalogue = LoadSubjectsByKind(SubjectKind::Compulsory, year);
  elective_.OfCatalogue = LoadSubjectsByKind(SubjectKind::Elective, year);
}

void PointCounter::AddExam(Dataset& exam) {
  // ZTYP has a letter for each semester of the subject and ZNSEM picks one. An empty or unreadable
  // ZNSEM counts as 1.
  const QChar kind = GetCharAt(exam["ZTYP"].Text(), std::max(1, exam["ZNSEM"].Text().toInt()));
  const ExamCredits credits{ faculty_.pmBody,
                             kind,
                             exam["ZSPLSEM"].AsLetter(),
                             exam["ZSPLCELK"].AsLetter(),
                             exam["ZBODY"].AsInt(),
                             !exam["BROUGHT_BEFORE"].IsNull() };
  // An exam without credits, or a faculty without a mode of points, adds no points but still goes
  // on to the fulfilment counters and the count of passed exams.
  if (credits.PointsMode != 0 && credits.Credits != 0) {
    CreditTotals own;
    AccumulateExamCredits(credits, own);
    if (own.Enrolled != 0) AddToPeriods(exam, own);
    AddToGroups(exam, credits);
  }
  // Each exam is offered to both obligations, failed ones included.
  for (FulfilmentCounters& counters : Points.Obligations) CountExamForFulfilment(study_, exam, counters);
  if (!IsFailedResult(exam["ZVYSL"].Text())) CountPassed(exam, kind);
}

void PointCounter::AddToPeriods(Dataset& exam, const CreditTotals& own) {
  const auto add = [&own](CreditTotals& totals) {
    totals.Enrolled += own.Enrolled;
    totals.Obtained += own.Obtained;
  };
  add(Points.Total);
  // Year and semester are joined and compared as text, which works as both sides have the same
  // length. With the lock 20241 an exam of 20241 still adds to what was obtained up to it, and one
  // of 20242 to what was enrolled after.
  if (const QString lock = study_["SZAMSKRSEM"].Text(); !lock.isEmpty()) {
    const bool after = exam["ZSKR"].Text() + exam["ZSEM"].Text() > lock;
    (after ? Points.EnrolledAfterLock : Points.ObtainedUpToLock) += after ? own.Enrolled : own.Obtained;
  }
  const bool thisYear = exam["ZSKR"].Text().toInt() == faculty_.pmAktSkr;
  const bool thisSemester = thisYear && exam["ZSEM"].Text().toInt() == faculty_.pmAktSem;
  if (thisYear) add(Points.CurrentYear);
  if (thisSemester) add(Points.CurrentSemester);

  const QString subject = exam["ZPOVINN"].Text().trimmed();
  const bool compulsory = compulsory_.Contains(subject);
  // A subject found in both classes counts as compulsory. One found in neither is optional and
  // leaves here, so it is not part of the required sums below.
  if (!compulsory && !elective_.Contains(subject)) return add(Points.PlanOptional);
  add(compulsory ? Points.PlanCompulsory : Points.PlanElective);
  add(Points.PlanRequired);
  if (thisSemester) add(Points.SemesterRequired);
}

// Points are enrolled in one year of study and may be obtained in a later one.
void PointCounter::AddToGroups(Dataset& exam, const ExamCredits& credits) {
  // The split applies to the faculties named in the settings; elsewhere all points go to the
  // compulsory group.
  const bool optional = Settings().SplitPointsFaculties.Contains(study_["SFAK"].Text()) && exam["ZSIGN"].Text() == "V";
  const auto group = optional ? &PointsByGroup::Optional : &PointsByGroup::Compulsory;
  CreditTotals own;
  // The same total is passed for both groups, so the points land in it either way and the choice
  // of the group rests on the line above.
  AccumulateExamCreditsByGroup(credits, 'P', own, own);
  (Points.Groups.*group).Enrolled += own.Enrolled;
  (Points.Groups.*group).Obtained += own.Obtained;
  // Points enrolled in the year 2 and obtained in the year 3 go to two different entries. If
  // either year is missing or beyond kYears, neither entry is touched, and the points remain in
  // the sums of the groups alone.
  const int enrolled = exam["ZROC"].Text().toInt();
  const int obtained = exam["ZROC2"].Text().toInt();
  if (std::min(enrolled, obtained) < 1 || std::max(enrolled, obtained) > StudyPoints::kYears) return;
  (Points.Years[size_t(enrolled - 1)].*group).Enrolled += own.Enrolled;
  (Points.Years[size_t(obtained - 1)].*group).Obtained += own.Obtained;
}

void PointCounter::CountPassed(Dataset& exam, QChar kind) {
  const QChar result = exam["ZVYSL"].AsLetter();
  // The result P counts as graded for studies of the kind D and not for others.
  const bool graded = IsOneOf(result, "123ABCDESU") || (result == 'P' && IsOneOf(study_["SDRUH"].Text(), "D"));
  // Credit and exam are counted apart, and one record can add to both: the kind X with S in
  // ZZAPSPLSEM and the result 2 gives one credit and one exam.
  const bool credit = IsOneOf(kind, "*XZ") && IsOneOf(exam["ZZAPSPLSEM"].Text(), "SU");
  const bool passed =
      (IsOneOf(kind, "#*BFKSX") && IsOneOf(exam["ZSPLSEM"].Text(), "SU")) || (IsOneOf(kind, "#*X") && graded);
  Points.Passed.Credits += credit;
  Points.Passed.Exams += passed;
  // The totals above take every year; what follows is for the faculty's current academic year.
  if (exam["ZSKR"].Text().toInt() != faculty_.pmAktSkr) return;
  Points.PassedThisYear.Credits += credit;
  Points.PassedThisYear.Exams += passed;
}

void PointCounter::AddState(QChar state) {
  Points.ConditionalEnrolments += state == 'D';
  Points.Repeats += state == 'O';
  Points.Interruptions += state == 'P';
}

}  // namespace

StudyPoints CountStudyPoints(Dataset& study) {
  // Made before the counter, whose constructor already loads subjects, and held until the count
  // ends.
  const CatalogueReader catalogue;
  PointCounter counter(study);
  for (Dataset& exam : ExamsOf(study)) counter.AddExam(exam);
  const QString states = R"(
    select HPODTYP from PLATNA_HISTORIE
     where HIDENT = :STUDY and HTAB = 'S' and HTYP = 'S')";
  for (Dataset& past : Rows(states, { { "STUDY", study["SIDENT"].Value() } }))
    counter.AddState(past["HPODTYP"].AsLetter());
  // The state in the study's own row is counted together with those found in the history.
  counter.AddState(study["SSTAV"].AsLetter());
  return counter.Points;
}

ProposedFulfilment ProposeFulfilment(Dataset& study, int obligation) {
  const CheckedStudy checked = CheckedStudyOf(study);
  const TParamsF& faculty = GetFacultyParams(checked.Faculty);
  ProposedFulfilment proposal;
  // Studies without a plan at this installation are judged from counters over all their exams, and
  // the proposal then has no Check and an unset Query.
  if (checked.Plan.isEmpty() && AtInstallation(Settings().InstallationB)) {
    FulfilmentCounters counters = NewCounters(faculty, obligation);
    for (Dataset& exam : ExamsOf(study)) CountExamForFulfilment(study, exam, counters);
    // It stays in the row when it is over, and is granted before the year that it is for.
    const QDate planUntil = study["SDOISP"].AsDay();
    // For the year 2025 the individual plan must begin before 1 October 2026 and, if it has an
    // end, end after 1 October 2025.
    const bool individual = !study["SISP"].IsNull() && study["SDISP"].AsDay() < QDate(counters.Year + 1, 10, 1) &&
                            (planUntil.isNull() || planUntil > QDate(counters.Year, 10, 1));
    const StudyInYear inYear{ checked.Kind, checked.State, individual, checked.YearOfStudy };
    proposal.Code = DeriveFulfilmentByYearRules(inYear, counters);
    return proposal;
  }
  // A doctoral study without a plan is evaluated for a whole year: it takes the year of the second
  // obligation, whichever was asked for, and the semester 0.
  const bool evaluation = checked.IsDoctoralAtUniversity() && checked.Plan.isEmpty();  // of a whole year
  const ObligationPeriod period = PeriodOfObligation(faculty, evaluation ? 2 : obligation);
  const QString term = CheckTermOf(checked.YearOfStudy, evaluation ? 0 : period.Semester);
  proposal.Query = QueryOfCheck(checked, checked.Plan, term, period.Year);
  proposal.Check = RunObligationsCheck(proposal.Query);
  // A missing verdict and '-' both leave the code unset. The caller can tell them apart by looking
  // at Check, as FulfilmentOf does.
  if (const QChar verdict = proposal.Check->Verdict.value_or('-'); verdict != '-') proposal.Code = verdict;
  return proposal;
}

bool StoreInStudy(Dataset& study, const QVariantMap& values) {
  // The row is read again before editing, so that the values go onto its present state and a
  // deleted study is noticed.
  study.Refresh();
  if (study.Empty()) throw Error("Studium mezitím někdo smazal.");
  study.Edit();
  // The guard runs on every way out, so an error in a Set or in the posting does not leave the row
  // in editing.
  const auto giveUp = qScopeGuard([&study] { study.Cancel(); });
  for (const auto& [column, value] : values.asKeyValueRange()) study[column].Set(value);
  // A negative answer of the posting means that the row was not stored, and becomes false.
  return PostStudyRecord(study, true) >= 0;
}
