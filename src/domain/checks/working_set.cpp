/*
 * Builds the set of enrolled and fulfilled subjects that a check works on. It first finds the
 * academic year that the checked term belongs to, then drops repeated passes, and finally cuts off
 * what was enrolled later, noting which subjects are still running.
 */
#include "domain/checks/working_set.h"

#include "domain/checks/catalogue_reader.h"
#include "domain/checks/check_definitions.h"
#include "domain/checks/requisites.h"
#include "domain/rules/study_codes.h"
#include "shell/session_state.h"

int CheckedYear(const ObligationsQuery& query, const ExamRecords& records) {
  const int yearOfStudy = YearOfTerm(query.Term);
  if (yearOfStudy == 0) return 0;
  int upToNamed = 0, latest = 0;
  // With the year of study recorded in 2021 and 2023, a query for 2022 gives 2021. A query for
  // 2020 has no year up to it and falls back to the latest, 2023.
  const auto take = [&](int year) {
    latest = std::max(latest, year);
    if (year <= query.Year) upToNamed = std::max(upToNamed, year);
  };
  // Who only finishes subjects of earlier years has enrolled nothing for this one.
  if (query.Study.YearOfStudy == yearOfStudy) take(query.Study.AcademicYear);
  for (const ExamRecord& record : records) {
    if (record.YearOfStudy == yearOfStudy && record.Part == 1) take(record.Year);
  }
  return upToNamed != 0 ? upToNamed : latest;
}

// Who passes a subject again for a better grade has fulfilled it once, unless it counts every time.
static void DropRepeatedPasses(ExamLines& fulfilled) {
  CatalogueReader catalogue;
  QSet<QString> passed;
  // The first line of a subject stays and later ones go. A later line also stays when the
  // catalogue has no such subject in its year.
  std::erase_if(fulfilled, [&](const ExamLine& line) {
    const CatalogueSubject* subject =
        passed.contains(line.Subject) ? catalogue.Subject(line.Subject, line.Year) : nullptr;
    passed << line.Subject;
    return subject && !subject->Repeatable;
  });
}

WorkingSet LoadWorkingSet(const ObligationsQuery& query, Protocol& lines) {
  // The papers of who has ended say what he had fulfilled then: a check does not change it.
  Prerequisites exams = CheckPrerequisites({ .Study = query.Study.Id,
                                             .Recompute = ParSplnDleReq && RunningProgram != 'K',
                                             .Stores = !IsEnded(query.Study.State),
                                             .Until = query.Until });
  lines.Add(exams.Broken);
  // The records are copied first and moved only by the last initialiser; the members are
  // initialised in this order.
  WorkingSet set{ .LastYear = CheckedYear(query, exams.Records),
                  .Records = exams.Records,
                  .Fulfilled = std::move(exams.Fulfilled),
                  .PassedByNow = MakeExamLines(std::move(exams.Records), 'S') };
  DropRepeatedPasses(set.Fulfilled);
  if (set.LastYear == 0) return set;

  // Must be gathered before the later records are erased, as they alone show that a subject was
  // enrolled again.
  QSet<QString> later;
  for (const ExamRecord& record : set.Records) {
    if (record.Year > set.LastYear) later << record.Pair;
  }
  std::erase_if(set.Records, [&](const ExamRecord& record) { return record.Year > set.LastYear; });
  const int lastSemester = query.Term.endsWith('Z') ? 1 : 2;  // that is over
  for (const ExamRecord& record : set.Records) {
    const int until = std::max(record.Year, record.MovedTo);
    // For a term ending in Z, a record of semester 2 in the last year still goes on; for other
    // terms it does not. A record moved to a later year goes on in either case.
    const bool goesOn = until > set.LastYear || (until == set.LastYear && record.Semester > lastSemester);
    if (goesOn || later.contains(record.Pair)) set.GoingOn << record.Subject;
  }
  // A subject enrolled again later loses its fulfilment here, while PassedByNow keeps it.
  if (std::erase_if(set.Fulfilled, [&](const ExamLine& line) { return later.contains(line.Pair); }) > 0) {
    lines.Add(Wording{ "Jen z předmětů zapsaných do akademického roku %1/%2.",
                       "Only from courses that are enrolled up to the academic year %1/%2 included." }
                  .Arg(set.LastYear, set.LastYear + 1));
  }
  return set;
}
