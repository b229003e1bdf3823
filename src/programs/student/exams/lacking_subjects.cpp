/*
 * Compares the examinations of a study with its plan to find compulsory subjects still lacking,
 * subjects replaced by others, and passes that wait for a requisite. Each function loads the
 * records afresh and leaves the evaluation of obligations and requisites to the domain checks.
 */
#include "programs/student/exams/lacking_subjects.h"

#include "domain/checks/catalogue_reader.h"
#include "domain/checks/exam_lines.h"
#include "domain/checks/obligation_evaluation.h"
#include "domain/checks/plan_contents.h"
#include "domain/checks/requisites.h"

// Not every kind of copies brings back what was carried over into last year, and none a subject that has replaced it.
static ExamLines LinesThatCount(const ExamRecords& records, int year) {
  // For year 2024 this drops unfulfilled lines that were moved to 2023; fulfilled ones stay
  // whatever their MovedTo.
  ExamLines exams = MakeExamLines(records, '*');
  std::erase_if(exams, [&](const ExamLine& exam) { return exam.Fulfilment == 'N' && exam.MovedTo == year - 1; });
  return exams;
}

QStringList CompulsorySubjectsLacking(int study, const QString& plan, int year, const QString& yearOfStudy) {
  QStringList faults;  // of the plan; its checks show them
  CatalogueReader catalogue(&faults);
  const ExamRecords records = LoadExamRecords(study);
  ExamLines exams = LinesThatCount(records, year);
  const auto isMet = [&](const QString& code, bool byEnrolment) {
    const ObligationQuery obligation{ .Code = code,
                                      .Year = year,
                                      .Study = study,
                                      .UseInterchangeable = !byEnrolment,
                                      .EnrolledCounts = byEnrolment,
                                      .AcceptPreviousYear = byEnrolment };
    return IsObligationMet(obligation, exams);
  };
  // A subject is lacking only if neither a pass, interchangeable subjects included, nor an
  // enrolment, the previous year's included, meets it.
  const auto lacks = [&](const QString& code) { return !isMet(code, false) && !isMet(code, true); };
  QStringList lacking;
  for (const PlanSubject& subject : catalogue.PlanSubjects(plan, year)) {
    const QString &code = subject.Code, &entry = subject.Entry;  // a small group is fulfilled as a whole
    // For yearOfStudy "3" the subjects of "1" and "2" are examined, those of "3" and "0" are not.
    const bool earlier = subject.YearOfStudy > "0" && subject.YearOfStudy < yearOfStudy;  // 0 stands for any
    const bool beginsLater = !catalogue.Subject(code, year) && catalogue.Subject(code, 0);
    // Either the entry or the subject itself may meet the obligation, so both must be lacking. The
    // result names them as "entry/code" when they differ.
    if (subject.Block == 'A' && !subject.Interchangeable && earlier && !beginsLater && PlanAsksFor(plan, code, year) &&
        lacks(entry) && lacks(code) && !WaitsForRequisite(records, code))
      lacking << (entry == code ? code : entry + "/" + code);
  }
  lacking.removeDuplicates();
  return lacking;
}

QStringList PassedOtherwise(int study, const PlanYear& of, const QStringList& subjects, const QStringList& others) {
  QStringList faults;  // of the plan; its checks show them
  CatalogueReader catalogue(&faults);
  if (!catalogue.Plan(of.Plan).AllowsInterchange) return {};
  QStringList asked;
  LoadPlanBlockSubjects({ .Plan = of.Plan, .Year = of.Year, .Block = 'A' }, asked);
  asked << subjects << others;
  LoadPlanBlockSubjects({ .Plan = of.Plan, .Year = of.Year, .Block = 'B' }, asked);
  // The filter must run before the evaluation, because found is matched to asked by position
  // below.
  asked.removeIf([&](const QString& code) { return !PlanAsksFor(of.Plan, code, of.Year); });
  ExamLines passed = MakeExamLines(LoadExamRecords(study), 'S');
  std::vector<Obligation> found;
  for (const QString& code : asked) {
    found.push_back(
        EvaluateSubjectOrGroup({ .Code = code, .Year = of.Year, .Study = study, .UseInterchangeable = true }, passed));
  }
  // Needs the obligations of the whole plan together, so it follows the loop. The other subjects
  // take part for this reason, but only those in `subjects` are returned.
  CountExaminationsOnce(found);
  QStringList replaced;
  for (qsizetype at = 0; at < asked.size(); ++at) {
    if (found[size_t(at)].Replaced && subjects.contains(asked[at])) replaced << asked[at];
  }
  return replaced;
}

QStringList PassedBeforeRequisite(int study, QStringList subjects) {
  const ExamRecords records = LoadExamRecords(study);
  const auto counts = [&](const QString& code) {
    return std::ranges::any_of(
        records, [&](const ExamRecord& record) { return record.Subject == code && record.Fulfilment == 'S'; });
  };
  // A single record with S is enough to remove a subject, even if another record of it still
  // waits.
  subjects.removeIf([&](const QString& code) { return counts(code) || !WaitsForRequisite(records, code); });
  return subjects;
}
