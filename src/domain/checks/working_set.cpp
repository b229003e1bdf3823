#include "domain/checks/working_set.h"

#include "domain/checks/check_definitions.h"
#include "domain/checks/requisites.h"
#include "shell/session_state.h"

// The check of a year of study is about the academic year in which the student was in it, whatever year's rules apply.
// Of who repeated it, about the last one up to the year that the user names.
static int LastYearOf(const ObligationsQuery& query, const ExamRecords& records) {
  const int yearOfStudy = YearOfTerm(query.Term);
  int upToNamed = 0, latest = 0;
  for (const ExamRecord& record : records) {
    if (yearOfStudy == 0 || record.YearOfStudy != yearOfStudy || record.Part != 1) continue;
    latest = std::max(latest, record.Year);
    if (record.Year <= query.Year) upToNamed = std::max(upToNamed, record.Year);
  }
  return upToNamed != 0 ? upToNamed : latest;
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
