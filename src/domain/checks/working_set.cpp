#include "domain/checks/working_set.h"

#include "domain/checks/check_definitions.h"
#include "domain/checks/requisites.h"
#include "shell/session_state.h"

// The check of a year of study is about the academic year that the user names when the student was in that year of
// study then. Else only the rules of that academic year are meant, and all of the study counts.
static int LastYearOf(const ObligationsQuery& query, const ExamRecords& records) {
  const int yearOfStudy = YearOfTerm(query.Term);
  const bool studied = yearOfStudy != 0 && std::ranges::any_of(records, [&](const ExamRecord& record) {
                         return record.Year == query.Year && record.YearOfStudy == yearOfStudy;
                       });
  return studied ? query.Year : 0;
}

WorkingSet LoadWorkingSet(const ObligationsQuery& query, Protocol& lines) {
  Prerequisites exams = CheckPrerequisites(
      { .Study = query.Study.Id, .Recompute = ParSplnDleReq && RunningProgram != 'K', .Until = query.Until });
  lines.Add(exams.Broken);
  WorkingSet set{ .LastYear = LastYearOf(query, exams.Records),
                  .Records = exams.Records,
                  .Fulfilled = std::move(exams.Fulfilled),
                  .PassedByNow = MakeExamLines(std::move(exams.Records), 'S') };
  if (set.LastYear == 0) return set;

  QSet<QString> later;
  for (const ExamRecord& record : set.Records) {
    if (record.Year > set.LastYear) later << record.Pair;
  }
  std::erase_if(set.Records, [&](const ExamRecord& record) { return record.Year > set.LastYear; });
  for (const ExamRecord& record : set.Records) {
    if (record.MovedTo > set.LastYear || later.contains(record.Pair)) set.GoingOn << record.Subject;
  }
  if (std::erase_if(set.Fulfilled, [&](const ExamLine& line) { return later.contains(line.Pair); }) > 0) {
    lines.Add(Wording{ "Jen z předmětů zapsaných do akademického roku %1/%2.",
                       "Only from courses that are enrolled up to the academic year %1/%2 included." }
                  .Arg(set.LastYear, set.LastYear + 1));
  }
  return set;
}
