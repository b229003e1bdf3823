// The items of a check that count credits or points: of the whole study, of one year of study, and of a large group of
// subjects. running_check.h declares them.
#include "domain/checks/compulsory_and_language_checks.h"
#include "domain/checks/credit_checks.h"
#include "domain/checks/obligation_evaluation.h"
#include "domain/checks/running_check.h"
#include "domain/subjects/subject_lists.h"
#include "platform/data/query.h"

// Sums the credits by subject first, because CheckPlanCredits has to tell required subjects from
// optional ones, and then merges in the verdict on earlier compulsory subjects if the plan has
// such a check for this term.
ItemResult CheckCreditItem(TermCheck& check, const CheckDefinition& item) {
  RunningCheck& run = check.Run;
  // CountMode keeps its default of 1, so obtained credits are summed. Reached is the date of the
  // record that lifts the plain total to Number(1), before any limit on optional credits.
  SubjectCredits credits = SumCreditsPerSubject({ .Study = run.Study.Id,
                                                  .CreditMode = run.Faculty.pmBody,
                                                  .Threshold = item.Number(1),
                                                  .LastYear = run.LastYear,
                                                  .Until = run.Until });
  // Cleared here so that neither return below carries a date outside a state exam.
  if (!check.IsStateExam()) credits.Reached = {};
  const PlanCredits found = CheckPlanCredits(
      { .Study = run.Study.Id,
        .Faculty = run.Study.Faculty,
        .CreditStudy = run.Study.CreditStudy,
        .StudyPlan = run.Plan,
        .Plan = check.Part.Plan.Code,
        .Term = check.Term,
        .Item = item,
        .Credits = credits,
        .Required = { run.Compulsory.OfPlan + run.Elective.OfPlan, LoadSubjectsByKind(SubjectKind::Either, run.Year) },
        .LastYear = run.LastYear,
        .Failed = !run.FailedSubPlans.isEmpty() });
  check.Lines.Add(found.Lines);
  if (item.Number(1) != 0) {
    run.Log.Add({ .Kind = 'B',
                  .Verdict = found.Verdict,
                  .Limit = item.Number(1),
                  .Credits = credits.Total,
                  .CappedCredits = found.Counted,
                  .Minimum = item.Number(2) });
  }
  if (!HasCompulsorySubjectsCheck(run.Plan, check.Term)) return { found.Verdict, credits.Reached };
  return { CombineCheckResult(found.Verdict, CheckEarlierCompulsorySubjects(check)), credits.Reached };
}

ItemResult CheckYearCredits(TermCheck& check, const CheckDefinition& item) {
  RunningCheck& run = check.Run;
  const int year = item.Number(1), required = item.Number(3);
  // Without this test a year of 0 would sum the whole study, and a requirement of 0 would be met
  // by a sum of 0. Such an item fails, whereas a large group without limits passes.
  if (year < 1 || required < 1) {
    check.Lines.Add(Wording{ year < 1 ? "!!! V kontrole bodů za ročník není vyplněn ročník"
                                      : "!!! V kontrole bodů za ročník nejsou zadány body" });
    return { 'N' };
  }
  const CreditSum sum = SumObtainedCredits({ .Study = run.Study.Id,
                                             .CreditMode = run.Faculty.pmBody,
                                             .Period = year,
                                             .Threshold = required,
                                             .LastYear = run.LastYear,
                                             .Until = run.Until });
  // The bound is inclusive: with 40 required, 39 gives N and 40 gives S. The sum had the same
  // threshold, so its Reached date fits this verdict.
  const QChar verdict = sum.Credits < required ? 'N' : 'S';
  const Wording status = verdict == 'N' ? Wording{ "NESPLNĚNO", "FAILED" }
                                        : Wording{ "Splněno %1", "Fulfilled %1" }.Arg(FulfilmentText(sum.Reached));
  check.Lines.Add(
      Wording{ "%1: získano za %2. ročník %3 (má mít %4%5)", "%1: %3 obtained for the year %2 (should have %4%5)" }.Arg(
          status, year, sum.Credits, required, run.Suffix));
  const QString note = "Rocnik = " + QString::number(year);
  run.Log.Add({ .Kind = 'A', .Verdict = verdict, .Note = note, .Limit = required, .Credits = sum.Credits });
  return { verdict, sum.Reached };
}

// A large group that cannot be checked passes, and the protocol says why.
static bool CanCheckBigGroup(TermCheck& check, const CheckDefinition& item) {
  // Number(1) is the minimum and Number(2) the maximum. One of them is enough, since 0 means no
  // limit on that side.
  if (item.Number(1) == 0 && item.Number(2) == 0) {
    check.Lines.Add(
        Wording{ "!!! V kontrole \"%1\" nejsou zadány body pro splnění",
                 "!!! The number of credits/points for the fulfilment of the check for \"%1\" has not been set" }
            .Arg(item.Code));
    return false;
  }
  // A group without attributes would take in every subject, because all_of in BelongsToBigGroup
  // holds for an empty list.
  if (!check.Run.Catalogue.Attributes(item.Code, check.Run.Year).empty()) return true;
  check.Lines.Add(Wording{ "!!! Velká skupina \"" + item.Code + "\" nemá žádné atributy" });
  return false;
}

// Both limits are inclusive: with a minimum of 20 and a maximum of 30, 19 points are too few, 20
// and 30 pass and 31 are too many. An empty fault text stands for success further down.
static QChar JudgeBigGroup(TermCheck& check, const CheckDefinition& item, int points) {
  const int least = item.Number(1), most = item.Number(2);
  const QString limits = (least > 0 ? " minimum = " + QString::number(least) : QString()) +
                         (most > 0 ? " maximum = " + QString::number(most) : QString());
  Wording fault;
  if (least > 0 && points < least) {
    fault = { "málo bodů - ", "too few points - " };
  } else if (most > 0 && points > most) {
    fault = { "moc bodů - ", "too many points - " };
  }
  const Wording status = fault.IsEmpty() ? Wording{ "Splněno: ", "Fulfilled: " } : Wording{ "NESPLNĚNO: ", "FAILED: " };
  check.Lines.Add(status + Wording{ item.Code + " " } + check.Run.Catalogue.SubjectName(item.Code, check.Run.Year));
  check.Lines.Add(Wording{ "     %1získáné body: %2 (má mít:%3)", "     %1obtained points: %2 (should have at%3)" }.Arg(
      fault, points, limits));
  const QChar verdict = fault.IsEmpty() ? 'S' : item.FailsSoftly() ? 'O' : 'N';
  const QString note = most < 1 ? QString() : "Body max = " + QString::number(most);
  check.Run.Log.Add(
      { .Kind = 'V', .Verdict = verdict, .Subject = item.Code, .Note = note, .Limit = least, .Credits = points });
  return verdict;
}

static QDateTime WhenPointsWereReached(ExamRecords records, int least) {
  // Undated records go last, behind all dated ones. With 10 wanted and records of 4, 5 and 3 in
  // this order, the third gives the date; if that one is undated, or the minimum is not reached,
  // the result is null.
  std::ranges::stable_sort(records, {}, [](const ExamRecord& row) { return std::pair(row.Date.isNull(), row.Date); });
  int points = 0;
  for (const ExamRecord& record : records) {
    points += record.Credits;
    if (points >= least) return record.Date;
  }
  return {};
}

static bool HasEnded(RunningCheck& run, const QString& subject) { return !run.Catalogue.Subject(subject, run.Year); }

// What the catalogue has ended since belongs to the group as it did when it was enrolled.
static bool BelongsToBigGroup(RunningCheck& run, const QString& group, const ExamLine& passed) {
  const std::vector<SubjectAttribute>& own =
      run.Catalogue.Attributes(passed.Subject, HasEnded(run, passed.Subject) ? passed.Year : run.Year);
  // The subject must have every attribute of the group and may have more. The group is read for
  // the run's year even when the subject's own attributes come from the year of the passed line.
  return std::ranges::all_of(run.Catalogue.Attributes(group, run.Year),
                             [&](const SubjectAttribute& one) { return std::ranges::count(own, one) > 0; });
}

// Starts from the fulfilled lines and tests each against the group; CheckBigGroupBySubjects starts
// from the group's list instead. The records are collected just for the date, while the points
// come from the lines.
ItemResult CheckBigGroupByRecords(TermCheck& check, const CheckDefinition& item) {
  if (!CanCheckBigGroup(check, item)) return { 'S' };
  RunningCheck& run = check.Run;
  int points = 0;
  ExamRecords counted;
  for (const ExamLine& line : run.Fulfilled) {
    if (!BelongsToBigGroup(run, item.Code, line)) continue;
    points += line.Credits;
    std::ranges::copy_if(run.Records, std::back_inserter(counted),
                         [&](const ExamRecord& row) { return row.Pair == line.Pair; });
  }
  const QChar verdict = JudgeBigGroup(check, item, points);
  return { verdict,
           verdict == 'S' && check.IsStateExam() ? WhenPointsWereReached(counted, item.Number(1)) : QDateTime() };
}

ItemResult CheckBigGroupBySubjects(TermCheck& check, const CheckDefinition& item) {
  if (!CanCheckBigGroup(check, item)) return { 'S' };
  RunningCheck& run = check.Run;
  // The code and the year are both in the key because the query depends on both.
  QStringList members = run.Catalogue.Once({ "large group", item.Code, QString::number(run.Year) }, [&] {
    QStringList codes;
    Query subjects;
    if (!OpenSubjectsOfAttributeGroup(subjects, { .Code = item.Code, .Year = run.Year })) return codes;
    for (; !subjects.Eof(); subjects.Next()) codes << subjects["POVINN"].Text();
    run.Catalogue.ReadAhead(codes);
    return codes;
  });
  for (const ExamLine& line : run.Fulfilled) {
    if (HasEnded(run, line.Subject) && BelongsToBigGroup(run, item.Code, line)) members << line.Subject;
  }
  // A subject found both ways, or passed in two lines, would otherwise be evaluated twice.
  members.removeDuplicates();
  const bool interchange = run.Catalogue.Plan(run.Plan).AllowsInterchange;
  // The evaluations share this one copy, so run.Fulfilled stays as it is.
  ExamLines lines = run.Fulfilled;
  std::vector<Obligation> found;
  for (const QString& member : members) {
    found.push_back(EvaluateSubjectOrGroup(
        { .Code = member, .Year = run.Year, .Study = run.Study.Id, .UseInterchangeable = interchange }, lines));
  }
  // Stands between the loop and the sum because it works on the results of all members together,
  // and the sum reads what it leaves.
  CountExaminationsOnce(found);
  int points = 0;
  for (const Obligation& one : found) points += one.Fulfilled ? one.Points : 0;
  return { JudgeBigGroup(check, item, points) };
}
