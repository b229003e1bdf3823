// What the subjects of an enrolment ask of other subjects: prerequisites, corequisites and incompatibilities, within
// the list, with earlier records and with the compulsory subjects of the plan. running_enrolment.h declares it.
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "domain/checks/obligation_evaluation.h"
#include "domain/checks/running_enrolment.h"
#include "domain/checks/small_groups.h"
#include "domain/rules/exam_conditions.h"

void CheckTimedPrerequisite(RunningEnrolment& run, const EnrolmentLine& line) {
  const CatalogueSubject& subject = line.Subject;
  const Wording name = run.Catalogue.SubjectName(subject.TimedPrerequisite, run.Year);
  const auto note = [&](const Wording& text) { run.Report(Finding::Note, text); };
  QStringList codes{ subject.TimedPrerequisite };
  if (!ExpandAndValidateSubjects(codes, { .Year = 9999, .ExpandSmallGroups = true, .ForAnyRole = true }).isEmpty()) {
    return note(
        Wording{ "nelze zkontrolovat \"%1\", neexistuje předmět", "%1 can not be checked. Subject is missing." }.Arg(
            name));
  }
  QDate passed;
  for (const ExamRecord& record : *run.Records) {
    // A null date is earlier than any real one, so passed ends as the latest fulfilment and stays
    // null when there is none.
    if (record.Fulfilment == 'S' && codes.contains(record.Subject)) passed = std::max(passed, record.Date.date());
  }
  if (passed.isNull()) return note(Wording{ "nesplněno \"%1\"", "failed \"%1\"" }.Arg(name));

  // A subject of two semesters that begins in semester 1 gives 2 + 1 - 1 = 2, so the end of its
  // teaching is looked up in semester 2.
  const int lastSemester = subject.Semesters + line.Semester - 1;
  const QString sql =
      "select max(DO) from HAR where FAK = :FACULTY and SKR = :YEAR and SEM = :SEMESTER and ENUM = 'VYUKA'";
  const QDate end =
      Value(sql, { { "FACULTY", run.Faculty }, { "YEAR", run.Year }, { "SEMESTER", lastSemester } }).toDate();
  // The last day still counts. With 30 days from 1 June the validity ends on 1 July; teaching that
  // ends on 1 July gets no note, on 2 July it does.
  const QDate validTo = passed.addDays(subject.TimedDays);
  if (end.isNull()) {
    note(Wording{ "nevyplněn konec výuky %1/%2- nezkontrolováno \"%3\"",
                  "date of the end of instruction missing in the harmonogram %1/%2- not checked \"%3\"" }
             .Arg(run.Year, lastSemester, name));
  } else if (end > validTo) {
    note(Wording{ "%1 konec platnosti \"%2\"", "%1 end of validity \"%2\"" }.Arg(DateToText(validTo), name));
  }
}

namespace {

using Purpose = decltype(RequisiteQuery::Purpose);

// An object serves one check of a list and keeps a reference to the run, which it changes:
// rejected lines are erased from it. obstacles_ is filled once, whereas exams_ is built anew for
// each pass, so questions about fulfilment make sense only after RejectsInPass has begun. The
// checks take their subject from run_.Subject, so Examine has to be called before them.
class RequisiteCheck {
 public:
  explicit RequisiteCheck(RunningEnrolment& run);
  bool RejectsInPass();
  void NoteObstaclesToCompulsorySubjects();

 private:
  QStringList Rules(const QString& subject, QChar kind, Purpose purpose = RequisiteQuery::Enrolment) const;
  ObligationQuery About(const QString& code) const { return { .Code = code, .Year = run_.Year, .Study = run_.Study }; }
  bool IsFulfilled(const QString& code, bool orReplaced);
  bool IsFulfilledOrEnrolled(const QString& code);
  bool IsListed(const QString& code) const;
  bool RequisitesApply(const EnrolmentLine& line);
  void CheckRequisites();
  void CheckIncompatibilities();
  void CheckAgainstCompulsorySubjects();

  RunningEnrolment& run_;
  ExamLines exams_;  // with a line for each subject that stood in the list when the pass began
  // Filled when the rule of a faculty first needs it and kept across the passes, so the study is
  // queried at most once.
  std::optional<bool> selfPayer_;
  std::vector<std::pair<QString, QStringList>> obstacles_;  // compulsory subjects, and what is incompatible with each
};

RequisiteCheck::RequisiteCheck(RunningEnrolment& run) : run_(run) {
  for (const QString& compulsory : run.Irreplaceable) {
    const QStringList codes = Rules(compulsory, 'N', RequisiteQuery::AnyPurpose);
    if (!codes.isEmpty()) obstacles_.emplace_back(compulsory, codes);
  }
}

// A subject that is no longer in the catalogue is incompatible only for those who have had it.
QStringList RequisiteCheck::Rules(const QString& subject, QChar kind, Purpose purpose) const {
  QStringList codes = LoadRequisites({ .Subject = subject,
                                       .Year = run_.Year,
                                       .Study = run_.Study,
                                       .Kind = kind,
                                       .Purpose = purpose,
                                       .WithEnded = kind == 'N' });
  codes.removeIf([&](const QString& code) {
    // The test uses run_.Exams rather than exams_, because a line that is merely in the list does
    // not show that the student has had the subject.
    return !run_.Catalogue.Subject(code, run_.Year) && std::ranges::count(run_.Exams, code, &ExamLine::Subject) == 0;
  });
  return codes;
}

bool RequisiteCheck::IsFulfilled(const QString& code, bool orReplaced) {
  ObligationQuery query = About(code);
  query.UseInterchangeable = orReplaced;
  return IsObligationMet(query, exams_);
}

bool RequisiteCheck::IsFulfilledOrEnrolled(const QString& code) {
  ObligationQuery query = About(code);
  query.EnrolledCounts = true;
  return IsObligationMet(query, exams_);
}

bool RequisiteCheck::IsListed(const QString& code) const {
  return std::ranges::any_of(run_.Lines, [&](const EnrolmentLine& line) { return line.Subject.Code == code; });
}

// The faculty of the subject decides for whom its requisites hold.
bool RequisiteCheck::RequisitesApply(const EnrolmentLine& line) {
  if (!run_.FullCheck || !line.HasRequisites || line.IgnoreRequisites) return false;
  const QString& rule = GetFacultyParams(line.Subject.Faculty).pmKontrolaPreKo;
  // Rule 2 exempts the student for whom selfPayer_ is true; rule 3 keeps the requisites for
  // compulsory and elective subjects only. Other values go straight to PrerequisitesApply.
  if (rule.startsWith('2')) {
    if (!selfPayer_)
      selfPayer_ =
          Value("select SFINANCE from STUDIUM where SIDENT = :STUDY", { { "STUDY", run_.Study } }).toString() == "11";
    if (*selfPayer_) return false;
  }
  if (rule.startsWith('3') && !run_.Compulsory.contains(run_.Subject) && !run_.Elective.contains(run_.Subject))
    return false;
  return PrerequisitesApply({ run_.Study, run_.Subject, run_.Year, line.Semester });
}

void RequisiteCheck::CheckRequisites() {
  for (const QString& code : Rules(run_.Subject, 'P')) {
    // A prerequisite may be met by a replacement, but the query does not ask for enrolments to
    // count, as the one for corequisites does.
    if (!IsFulfilled(code, true))
      run_.Report(Finding::Requisite, Wording{ "nesplněná prerekvizita ", "pre-requisite failed " } + run_.Named(code));
  }
  for (const QString& code : Rules(run_.Subject, 'K')) {
    ObligationQuery query = About(code);
    query.UseInterchangeable = query.EnrolledCounts = true;
    query.AnyYear = run_.AnyYearCorequisite;
    query.AcceptPreviousYear = run_.Rules.pmZkKoreqLoni;
    // A corequisite erased earlier in this pass is no longer listed but is still in exams_, so its
    // loss comes to light only in the next pass.
    if (!IsListed(code) && !IsObligationMet(query, exams_))
      run_.Report(Finding::Requisite, Wording{ "chybí korekvizita ", "co-requisite missing " } + run_.Named(code));
  }
}

void RequisiteCheck::CheckIncompatibilities() {
  const Wording breach{ "porušena neslučitelnost s ", "breach of inconformity with " };
  for (const QString& code : Rules(run_.Subject, 'N')) {
    if (IsFulfilledOrEnrolled(code)) run_.Report(Finding::Requisite, breach + run_.Named(code));
  }
  // Here only a fulfilled subject is in conflict; an enrolment alone, or the fulfilment of a
  // replacement, is not asked for.
  for (const QString& code : Rules(run_.Subject, 'N', RequisiteQuery::OnceFulfilled)) {
    if (IsFulfilled(code, false)) run_.Report(Finding::Requisite, breach + run_.Named(code));
  }
  const Wording onlyOne{
    "porušena neslučitelnost pro plnění s %1 - jako splněný bude započítán pouze jeden z těchto předmětů.",
    "breach of inconformity for the fulfilment with %1 - only one of these courses can be considered as passed"
  };
  for (const QString& code : Rules(run_.Subject, 'N', RequisiteQuery::Fulfilment)) {
    // This kind limits what is counted as passed, not the enrolment itself, so it ends as a note.
    if (IsFulfilledOrEnrolled(code)) run_.Report(Finding::Note, onlyOne.Arg(run_.Named(code)));
  }
}

void RequisiteCheck::CheckAgainstCompulsorySubjects() {
  for (const auto& [compulsory, obstacles] : obstacles_) {
    if (!obstacles.contains(run_.Subject)) continue;
    // If the compulsory subject has a record or stands in the list, CheckIncompatibilities deals
    // with the pair; this check is for one still to come.
    if (std::ranges::count(exams_, compulsory, &ExamLine::Subject) > 0) continue;
    const QStringList replacements = Rules(compulsory, 'Z', RequisiteQuery::AnyPurpose);
    if (std::ranges::any_of(replacements, [&](const QString& code) { return IsFulfilledOrEnrolled(code); })) continue;
    run_.Report(Finding::Requisite,
                Wording{ "je neslučitelný s dosud nezapsaným povinným předmětem " } + run_.Named(compulsory));
  }
}

bool RequisiteCheck::RejectsInPass() {
  // Built again from the records, so that lines erased in the last pass vanish. Within a pass it
  // stays fixed: two listed subjects that exclude each other are each judged as if the other were
  // still there, whichever comes first.
  exams_ = run_.Exams;
  for (const EnrolmentLine& line : run_.Lines) exams_.push_back({ .Subject = line.Subject.Code, .Fulfilment = 'Z' });
  const size_t before = run_.Lines.size();
  for (auto line = run_.Lines.begin(); line != run_.Lines.end();) {
    run_.Examine(line->Subject.Code);
    if (RequisitesApply(*line)) CheckRequisites();
    // Incompatibilities are checked even where RequisitesApply exempts the line from prerequisites
    // and corequisites.
    CheckIncompatibilities();
    if (run_.Rejected) {
      line = run_.Lines.erase(line);
    } else {
      CheckAgainstCompulsorySubjects();  // the subject stays whatever this finds
      ++line;
    }
  }
  return run_.Lines.size() < before;
}

void RequisiteCheck::NoteObstaclesToCompulsorySubjects() {
  for (const auto& [compulsory, obstacles] : obstacles_) {
    // exams_ comes from the last pass, which rejected nothing, so it matches the list that
    // remains.
    if (IsFulfilled(compulsory, true)) continue;
    for (const QString& code : obstacles) {
      // A subject that may itself replace the compulsory one is no obstacle to it.
      if (Rules(compulsory, 'Z', RequisiteQuery::AnyPurpose).contains(code) || !IsFulfilledOrEnrolled(code)) continue;
      run_.Examine(code);
      run_.Report(Finding::Note, Wording{ "je zapsaný předmět neslučitelný s dosud nesplněným povinným předmětem " } +
                                     run_.Named(compulsory));
    }
  }
}

}  // namespace

// A rejected subject may have been the corequisite of another one, so the list is walked until nothing is rejected.
void CheckEnrolmentRequisites(RunningEnrolment& run) {
  RequisiteCheck check(run);
  // If A needs B and B is rejected, A falls in the second pass and a third finds nothing more. A
  // pass that returns true has removed at least one line, so the walk ends at the latest with an
  // empty list.
  while (check.RejectsInPass()) {
  }
  check.NoteObstaclesToCompulsorySubjects();
}
