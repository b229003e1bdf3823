// Asks whether the compulsory subjects that a student has not fulfilled could be enrolled in the next academic year.
// running_check.h declares it.
#include "common/sql/statements.h"
#include "domain/checks/enrolment_check.h"
#include "domain/checks/exam_year_shift.h"
#include "domain/checks/obligation_evaluation.h"
#include "domain/checks/requisites.h"
#include "domain/checks/running_check.h"

static int NextYear(const RunningCheck& run) { return (run.LastYear != 0 ? run.LastYear : run.Year) + 1; }

static QStringList LoadCarriedOverSubjects(const RunningCheck& run) {
  const Where select = BuildExamShiftQuery({ .Faculty = run.Faculty,
                                             .Columns = "distinct k.ZPOVINN",
                                             .Year = NextYear(run),
                                             .Study = run.Study.Id,
                                             .Kind = run.Study.Kind,
                                             .OnlyUnmoved = true,  // as the advance does
                                             .UsePlanBlock = !run.Study.Plan.isEmpty(),
                                             .EvenIfEnrolledAgain = true });
  QStringList subjects;
  for (Dataset& row : Rows(select.Text, select.Values)) subjects << row["ZPOVINN"].Text();
  return subjects;
}

static bool IsPassed(RunningCheck& run, const QString& subjectOrGroup) {
  // A successor only begins in the next year.
  const int year = run.Catalogue.Subject(subjectOrGroup, run.Year) ? run.Year : NextYear(run);
  return IsObligationMet({ .Code = subjectOrGroup, .Year = year, .Study = run.Study.Id, .UseInterchangeable = true },
                         run.PassedByNow);
}

static bool WasEnrolled(const RunningCheck& run, const QString& subject) {
  return std::ranges::find(run.Records, subject, &ExamRecord::Subject) != run.Records.end();
}

// The selection lines of those that would have to be enrolled. What was passed after the day of the check needs no
// enrolment. Whether there is one for the next year already makes no difference.
static QStringList FindCandidates(RunningCheck& run, QStringList open) {
  open.removeIf([&](const QString& code) {
    return run.GoingOn.contains(code) || WaitsForRequisite(run.Records, code) || IsPassed(run, code);
  });
  const bool begun = std::ranges::any_of(open, [&](const QString& code) { return WasEnrolled(run, code); });
  const bool ahead = NextYear(run) > run.Study.AcademicYear;  // else it was done, see GoingOn
  const QStringList carriedOver = begun && ahead ? LoadCarriedOverSubjects(run) : QStringList();
  QStringList candidates;
  for (const QString& code : open) {
    if (!carriedOver.contains(code)) candidates << WriteSelectionLine({ .Subject = code, .Semester = 1 });
  }
  return candidates;
}

static EnrolmentFindings CheckCandidates(RunningCheck& run, const QStringList& candidates) {
  const int next = NextYear(run);
  EnrolmentLines lines =
      PrepareSubjectsForEnrolment(
          { .Selection = candidates, .Year = next, .Faculty = run.Study.Faculty, .ForAnyRole = true })
          .Lines;
  return CheckEnrolment({ .Study = run.Study.Id,
                          .Faculty = run.Study.Faculty,
                          .Plan = run.Plan,
                          .StudyKind = run.Study.Kind,
                          .Year = next,
                          .TeachingCheck = next >= run.Catalogue.Plan(run.Plan).FirstTaught,
                          .FullCheck = false,
                          .Records = &run.Records },
                        lines);
}

// Of a small group that leaves a choice one subject more will do. They only count when he has tried all that he lacks,
// and can enrol none of them any more.
static QStringList FindExhaustedChoices(RunningCheck& run) {
  QMap<QString, QStringList> choices;  // by small group
  for (const PlanSubject& subject : run.Catalogue.PlanSubjects(run.Plan, run.Year)) {
    const SubjectGroup* group = subject.Block == 'A' ? run.Catalogue.Group(subject.Entry, run.Year) : nullptr;
    if (group && group->LeavesChoice() && !subject.Interchangeable) choices[subject.Entry] << subject.Code;
  }
  QStringList exhausted;
  for (const auto& [group, members] : choices.asKeyValueRange()) {
    members.removeDuplicates();
    const bool triedAll = std::ranges::all_of(members, [&](const QString& code) { return WasEnrolled(run, code); });
    if (!triedAll || IsPassed(run, group)) continue;
    members.removeIf([&](const QString& code) { return IsPassed(run, code); });
    const QStringList candidates = FindCandidates(run, members);
    const bool allRefused = std::ranges::all_of(
        candidates, [&](const QString& line) { return !CheckCandidates(run, { line }).Errors.Czech.isEmpty(); });
    if (allRefused && candidates.size() == members.size()) exhausted << candidates;
  }
  return exhausted;
}

QChar CheckNextYearEnrolment(TermCheck& check) {
  RunningCheck& run = check.Run;
  const QStringList candidates = FindCandidates(run, run.Irreplaceable) + FindExhaustedChoices(run);
  if (candidates.isEmpty()) return 'S';
  check.Lines.Add();
  const EnrolmentFindings found = CheckCandidates(run, candidates);
  if (found.Errors.Czech.isEmpty() && found.Notes.Czech.isEmpty()) return 'S';

  check.Lines.Add(Wording{ "Kontrola, zda lze v příštím roce zapsat nesplněné povinné předměty:",
                           "Check whether enrolment in uncompleted compulsory courses is possible in the next year:" });
  check.Lines.Add(found.Errors);
  check.Lines.Add(found.Notes);
  if (!found.Notes.Czech.isEmpty()) {
    check.Lines.Add();
    check.Lines.Add(Wording{
        "NUTNÁ KONTROLA REFERENTKOU V SOUVISLOSTI S PODMÍNKAMI VNITŘNÍHO PŘEDPISU FAKULTY",
        "A CHECK IS NEEDED WITH YOUR STUDY ADMINISTRATOR in accordance with the Faculty’s internal regulations." });
  }
  check.Lines.Add();
  return found.Errors.Czech.isEmpty() ? 'S' : 'N';
}
