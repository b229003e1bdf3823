#include "programs/student/exams/lacking_subjects.h"

#include "domain/checks/catalogue_reader.h"
#include "domain/checks/exam_lines.h"
#include "domain/checks/obligation_evaluation.h"
#include "domain/checks/plan_contents.h"

// Not every kind of copies brings back what was carried over into last year, and none a subject that has replaced it.
static ExamLines LoadLinesThatCount(int study, int year) {
  ExamLines exams = MakeExamLines(LoadExamRecords(study), '*');
  std::erase_if(exams, [&](const ExamLine& exam) { return exam.Fulfilment == 'N' && exam.MovedTo == year - 1; });
  return exams;
}

QStringList CompulsorySubjectsLacking(int study, const QString& plan, int year, const QString& yearOfStudy) {
  QStringList faults;  // of the plan; its checks show them
  CatalogueReader catalogue(&faults);
  ExamLines exams = LoadLinesThatCount(study, year);
  const auto isMet = [&](const QString& code, bool byEnrolment) {
    const ObligationQuery obligation{ .Code = code,
                                      .Year = year,
                                      .Study = study,
                                      .UseInterchangeable = !byEnrolment,
                                      .EnrolledCounts = byEnrolment,
                                      .AcceptPreviousYear = byEnrolment };
    return IsObligationMet(obligation, exams);
  };
  const auto lacks = [&](const QString& code) { return !isMet(code, false) && !isMet(code, true); };
  QStringList lacking;
  for (const PlanSubject& subject : catalogue.PlanSubjects(plan, year)) {
    const QString &code = subject.Code, &entry = subject.Entry;  // a small group is fulfilled as a whole
    const bool earlier = subject.YearOfStudy > "0" && subject.YearOfStudy < yearOfStudy;  // 0 stands for any
    const bool beginsLater = !catalogue.Subject(code, year) && catalogue.Subject(code, 0);
    if (subject.Block == 'A' && !subject.Interchangeable && earlier && !beginsLater && PlanAsksFor(plan, code, year) &&
        lacks(entry) && lacks(code))
      lacking << (entry == code ? code : entry + "/" + code);
  }
  lacking.removeDuplicates();
  return lacking;
}

std::function<bool(const QString& subject)> PassedOtherwise(int study, const PlanYear& of, QStringList asked) {
  for (const char block : { 'A', 'B' })
    LoadPlanBlockSubjects({ .Plan = of.Plan, .Year = of.Year, .Block = block }, asked);
  asked.removeIf([&](const QString& code) { return !PlanAsksFor(of.Plan, code, of.Year); });
  return [study, of, asked, passed = MakeExamLines(LoadExamRecords(study), 'S')](const QString& subject) {
    if (!CatalogueReader().Plan(of.Plan).AllowsInterchange) return false;
    ExamLines lines = passed;
    const Obligation found =
        EvaluateSubjectOrGroup({ .Code = subject, .Year = of.Year, .Study = study, .UseInterchangeable = true }, lines);
    return found.Replaced && !std::ranges::all_of(found.By, [&](const QString& by) { return asked.contains(by); });
  };
}
