/*
 * Runs the check of a study's obligations and gathers its protocol, its verdict and the findings
 * on state exams. RunObligationsCheck hands the query to Driver, which goes through a fixed order:
 * heading, date limit, length of study, working set, sub-plans with their terms, total. These
 * steps share run_, which the later ones read as the earlier ones left it, and the terms fold
 * their letters into one combined verdict. Text goes straight into the protocol of the result, so
 * what was written before a failure is kept.
 */
#include "domain/checks/obligations_run.h"

#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "domain/checks/running_check.h"
#include "domain/checks/state_exam_terms.h"
#include "domain/rules/study_codes.h"
#include "domain/rules/study_length.h"
#include "platform/house.h"
#include "shell/organisation_settings.h"

bool CheckedStudy::IsDoctoralAtUniversity() const {
  return Kind == 'D' && SameCode(Settings().UniversityInstallation.left(2), Faculty.left(2));
}

static bool LimitsConditionalEnrolments(const QString& field) {
  return CatalogueReader().Once({ "limited enrolments", field }, [&] {
    return Value("select OPZAPOMEZEN from FDOPARAM where FID = :FIELD", { { "FIELD", field } }).toString() == "A";
  });
}

// The row must carry every column that is read here; LoadCheckedStudy selects just these. A year
// that is not a number becomes 0.
CheckedStudy CheckedStudyOf(Dataset& row) {
  return { .Id = row["SIDENT"].AsInt(),
           .Faculty = row["SFAK"].Text(),
           .Plan = row["SPLAN"].Text(),
           .DiplomaField = row["SDIPLOBOR"].Text(),
           .AdmissionYear = row["SROKP"].Text(),
           .Financing = row["SFINANCE"].Text(),
           .Kind = row["SDRUH"].AsLetter(),
           .State = row["SSTAV"].AsLetter(),
           .CreditStudy = row["SKREDITNI"].AsFlag(),
           .LimitedConditionalEnrolments = LimitsConditionalEnrolments(row["SFID"].Text()),
           .YearOfStudy = row["SROC"].Text().toInt(),
           .AcademicYear = row["SSKR"].Text().toInt(),
           .Stage = row["SETAPA"].Text() };
}

CheckedStudy LoadCheckedStudy(int study) {
  QueryRows row = Rows(R"(
    select SIDENT, SFAK, SPLAN, SDIPLOBOR, SROKP, SFINANCE, SDRUH, SSTAV, SKREDITNI, SFID, SROC, SSKR, SETAPA
      from STUDIUM
     where SIDENT = :STUDY)",
                       { { "STUDY", study } });
  // Tested before the conversion, which would otherwise read the fields of a row that is not
  // there.
  if (row.Empty()) throw Error(QString("Studium %1 neexistuje.").arg(study));
  return CheckedStudyOf(row);
}

// Only what was fulfilled by the faculty's decisive day counts for the advance into the next year of study.
static QDateTime DecisiveDay(const CheckedStudy& study, const QString& term) {
  // The limit is 6 for a term that ends in Z and 11 for others, so a term of year 7 has a decisive
  // day only without the Z. An invalid result means that no date limit applies.
  const int year = YearOfTerm(term);
  const bool decides = year > 0 && year <= (term.endsWith('Z') ? 6 : 11);
  return decides ? GetFacultyParams(study.Faculty).pmDRozhProPostup.startOfDay() : QDateTime();
}

ObligationsQuery QueryOfCheck(const CheckedStudy& study, const QString& plan, const QString& term, int year) {
  // This asks for the plan of the study itself, not for the one that the check is to follow.
  // Without it such a doctoral study is checked with no date limit.
  const bool evaluationOnly = study.IsDoctoralAtUniversity() && study.Plan.isEmpty();
  return { .Study = study,
           .Plan = plan,
           .Term = term,
           .Year = CheckYearAt(study.Faculty, year),
           .Until = evaluationOnly ? QDateTime() : DecisiveDay(study, term) };
}

// Moves a single year for a single faculty: 2009 becomes 2010 there, while 2008 stays 2008 and
// other faculties keep 2009.
int CheckYearAt(const QString& faculty, int year) {
  return year == 2009 && SameCode(Settings().OrgFac16, faculty) ? 2010 : year;
}

namespace {

// The last day of the longest length of study still belongs to it.
QChar DeadlineResult(const QDate& lastDay) { return lastDay >= Clock().date() ? 'S' : 'N'; }

// Carries one check from start to end and is made for one Run: verdicts, failed sub-plans and
// state-exam subjects pile up and are not reset. It writes through references into the result,
// which must outlive it.
class Driver {
 public:
  Driver(const ObligationsQuery& query, Obligations& result)
      : run_{ query, {} }, result_(result), lines_(result.Lines) {}
  QChar Run();
  void WriteLog(QChar verdict) const { run_.Log.Write({ run_.Study.Id, run_.Year, run_.Plan, run_.Term, verdict }); }

 private:
  bool AllStateExams() const { return run_.Term == kAllStateExamTerms; }
  bool StateExamMode() const { return AllStateExams() || run_.Term.startsWith("SZ"); }
  void WriteHeading();
  void ApplyDateLimit();
  QChar CheckLength();
  bool LoadWorkingSet();
  void CheckSubPlans();
  void CheckSubPlan(const SubPlan& plan, bool firstPass);
  void AddBlockSubjects(const QString& plan);
  QChar CheckTerms(SubPlanCheck& part, const QStringList& terms, bool firstPass);
  bool IsAffectedByFailedSubPlan(const QString& plan);
  void WriteSubPlan(const SubPlanCheck& part);
  void SumUpStateExams();

  RunningCheck run_;
  Obligations& result_;
  Protocol& lines_;
  QDate lastDay_;
  // '-' means no verdict so far. combined_ takes in the terms of all sub-plans, ofStateExam_ only
  // those from lists of terms that end with SZ.
  QChar combined_ = '-', ofStateExam_ = '-';
  // Set by the plan itself, not by its sub-plans. SumUpStateExams reads it to tell missing
  // definitions from a failed check.
  bool planHasTerms_ = false;
  std::vector<StateExamSubject> stateExamSubjects_;
};

QChar Driver::Run() {
  const CheckedStudy& study = run_.Study;
  // The admission year is compared as text: 2023 sorts before 2024 and can get the relief, 2024
  // itself cannot.
  run_.Relief = !IsEnded(study.State) && SameCode(Settings().ReliefFaculty, study.Faculty) &&
                study.AdmissionYear < "2024" && study.Financing != "11" && IsBachelorOrMaster(study.Kind);
  // Needed by the heading, by CheckLength and by the log rows of the plan, so it is read before
  // them all.
  lastDay_ = GetMaxStudyDate(study.Id);
  WriteHeading();
  // Must come before LoadWorkingSet: it may clear run_.Until, and it sets the suffix for the
  // message that no examination was passed.
  if (run_.Until.isValid()) ApplyDateLimit();
  const QChar ofLength = CheckLength();
  if (study.IsDoctoralAtUniversity()) CheckDoctoralEvaluation(run_, lines_);

  if (run_.Plan.isEmpty()) {
    if (!AtUniversity() || study.Kind != 'D') {
      lines_.Add(Wording{ "Není určen studijní plán, podle něhož se má kontrolovat",
                          "The study plan of the student is not set – the check cannot be proceeded" });
    }
  } else if (LoadWorkingSet() || run_.Log.Enabled()) {
    // Without any fulfilled examination combined_ is already N, and the sub-plans are gone through
    // only because the log is enabled.
    CheckSubPlans();
    if (AllStateExams()) SumUpStateExams();
  }
  result_.CheckedSubjects = run_.CheckedSubjects;
  result_.Fulfilled = run_.Fulfilled;
  result_.HasItems = run_.HasItems;

  // The length gives S, N, or '-' for an ended study. When all state-exam terms are checked it
  // does not enter the verdict, though its message is still written.
  const QChar verdict = AllStateExams() || ofLength == 'S' ? combined_ : CombineCheckResult(ofLength, combined_);
  // These two letters get no total line: '-' is no verdict, '+' comes from SumUpStateExams when it
  // has nothing to object.
  if (verdict == '-' || verdict == '+') return verdict;
  lines_.Add();
  lines_.AddRule('=', 47);
  lines_.Add(Wording{ "Celkový výsledek kontrol: ", "Total check result: " } +
             VerdictWording(verdict, AtUniversity() && study.CreditStudy));
  return verdict;
}

void Driver::WriteHeading() {
  // A day after 1 January 9999 is shown in the same way as a missing one.
  const bool limited = lastDay_.isValid() && lastDay_ <= QDate(9999, 1, 1);
  lines_.Add();
  lines_.Add(Wording{ "ID studia: %1", "ID of study: %1" }.Arg(run_.Study.Id));
  lines_.Add(Wording{ "Datum konce maximální doby studia: ", "End date of maximum length of time of study: " } +
             (limited ? Wording{ DateToText(lastDay_) } : Wording{ "neuveden", "not yet available" }));
  if (!run_.Relief) return;
  const Wording stars{ QString(54, '*'), QString(17, '*') };
  const Wording note{ "* Uplatněna úlevy dle opatření děkanky OD č. 2/2024. *", "* OD č. 2/2024. *" };
  for (const Wording& line : { Wording(), stars, note, stars, Wording() }) lines_.Add(line);
}

void Driver::ApplyDateLimit() {
  const ExamRecords records = LoadExamRecords(run_.Study.Id);
  // A year of study is decided in the calendar year after its beginning. The faculty's day of the advance before stays
  // until the next one is entered, and nothing of this year was fulfilled by then.
  if (run_.Until.date().year() <= CheckedYear(run_, records)) {
    // For the checked year 2023 a day in 2023 is dropped and the check goes on without a limit; a
    // day in 2024 stays.
    run_.Until = {};
    return;
  }
  const QString until = MomentText(run_.Until);
  run_.Suffix = Wording{ " ke dni %1", " up to %1" }.Arg(until);
  lines_.Add(
      Wording{ "Jen z předmětů splněných do %1.", "Only from courses that are fulfilled by %1 included." }.Arg(until));
  // Collected apart, so that the introducing sentence is written only when there is something to
  // list.
  Protocol late;
  for (const ExamRecord& record : records) {
    if (record.Fulfilment != 'S' || !record.IsAfter(run_.Until)) continue;
    // A record whose year is 0 takes the name that its subject had in 2006.
    late.Add(Wording{ record.Subject + " " } +
             run_.Catalogue.SubjectName(record.Subject, record.Year ? record.Year : 2006));
  }
  if (late.Czech.isEmpty()) return;
  lines_.Add(Wording{ "Nezapočítávají se jako splněné tyto předměty:", "Courses that are not considered fulfilled:" });
  lines_.Add();
  lines_.Add(late);
}

// The length of an ended study is not judged. A study without a last day passes, since nothing
// limits it.
QChar Driver::CheckLength() {
  if (IsEnded(run_.Study.State)) return '-';
  if (lastDay_.isNull() || DeadlineResult(lastDay_) == 'S') return 'S';
  lines_.Add(Wording{ "Nesplněno: prekročil max.dobu studia",
                      "Failed: The student failed to complete his study during the maximum length of time of study." });
  return 'N';
}

bool Driver::LoadWorkingSet() {
  // Only the WorkingSet part of run_ is replaced; the query, the relief and the suffix stay as
  // they were set. The leading :: picks the free function, as the plain name would mean this
  // method.
  static_cast<WorkingSet&>(run_) = ::LoadWorkingSet(run_, lines_);
  if (!run_.Fulfilled.empty()) return true;
  lines_.Add(Wording{ "Student nemá žádné splněné zkoušky", "The student has not passed any examinations" } +
             run_.Suffix);
  combined_ = 'N';
  return false;
}

void Driver::CheckSubPlans() {
  lines_.Add();
  run_.Compulsory.OfCatalogue = LoadSubjectsByKind(SubjectKind::Compulsory, run_.Year);
  run_.Elective.OfCatalogue = LoadSubjectsByKind(SubjectKind::Elective, run_.Year);
  const std::vector<SubPlan> plans = LoadSubPlans(run_.Plan);
  // Each sub-plan is checked in exactly one pass. In state-exam mode those marked CheckedFirst go
  // first, so that run_.FailedSubPlans is filled before the second pass reads it. In other modes
  // the first pass has nothing to do.
  for (const bool firstPass : { true, false }) {
    for (const SubPlan& plan : plans) {
      if ((StateExamMode() && plan.CheckedFirst) == firstPass) CheckSubPlan(plan, firstPass);
    }
  }
}

void Driver::CheckSubPlan(const SubPlan& plan, bool firstPass) {
  const bool isPlan = plan.Code == run_.Plan;
  // Collects the lines and remarks of this sub-plan until WriteSubPlan appends them. The message
  // about subjects not found goes to the protocol at once and so stands above them.
  SubPlanCheck part{ .Plan = plan };
  if (StateExamMode()) {
    const StateExamTermSubjects listed = ListStateExamTermSubjects(plan.Code, run_.Term, run_.Year);
    part.StateExamSubjects = listed.Subjects;
    if (!listed.NotFound.isEmpty()) {
      lines_.Add(Wording{ "Nenašly se předměty", "No subjects found" });
      lines_.Add(Wording{ listed.NotFound });
    }
  }
  if (YearOfTerm(run_.Term)) AddBlockSubjects(plan.Code);

  QStringList terms{ run_.Term };
  if (AllStateExams() || firstPass) {
    // Here the terms come from the plan and not from the query, also for a sub-plan of the first
    // pass when the query names a single term. The list may be empty; CheckTerms then checks
    // nothing.
    terms = CollectStateExamTerms({ .Plan = plan.Code,
                                    .Year = run_.Year,
                                    .StudyKind = run_.Study.Kind,
                                    .LeftOut = isPlan ? SubPlanCodes(run_.Plan) : QStringList() });
  }
  const QChar last = CheckTerms(part, terms, firstPass);
  if (isPlan) {
    planHasTerms_ = !terms.isEmpty();
    const QString noDay = "30.12.1899";  // what the readers of the log take for a missing date
    // Written with the plan itself and not with its sub-plans, so that these two rows are not
    // repeated for each of them.
    run_.Log.Add({ .Kind = '4',
                   .Verdict = DeadlineResult(lastDay_),
                   .Note = lastDay_.isValid() ? DateToText(lastDay_) : noDay });
    run_.Log.Add({ .Kind = '5', .Verdict = 'N', .Note = noDay });
  }
  // Copied only after CheckTerms, which enters in each subject whether it was met.
  std::ranges::copy(part.StateExamSubjects, std::back_inserter(stateExamSubjects_));
  // The plan itself is always shown. For the terms that IsOneOf accepts, a sub-plan whose last
  // term gave '-' is left out.
  if (isPlan || last != '-' || !IsOneOf(run_.Term, "123456789")) WriteSubPlan(part);
}

void Driver::AddBlockSubjects(const QString& plan) {
  const int study = run_.Study.Id;
  LoadPlanBlockSubjects({ .Plan = plan, .Year = run_.Year, .Block = 'A', .WithInterchangeable = true, .Study = study },
                        run_.Compulsory.OfPlan);
  // Loaded without the interchangeable subjects, unlike the list above. CheckNextYearEnrolment
  // takes its candidates from this one.
  LoadPlanBlockSubjects({ .Plan = plan, .Year = run_.Year, .Block = 'A' }, run_.Irreplaceable);
  LoadPlanBlockSubjects({ .Plan = plan, .Year = run_.Year, .Block = 'B', .WithInterchangeable = true, .Study = study },
                        run_.Elective.OfPlan);
}

// The remark belongs to the second line, below the rule of '='. Lines that do not begin with such
// a rule, or are fewer than two in either language, stay as they are.
void MarkAsDecisive(Protocol& lines) {
  if (lines.Czech.size() < 2 || lines.English.size() < 2 || !lines.Czech[0].startsWith('=')) return;
  lines.Czech[1] += " - Tato kontrola ovlivňuje všechny další kontroly";
  lines.English[1] += " - This control affects all other checks";
}

// Returns the letter of the last term.
QChar Driver::CheckTerms(SubPlanCheck& part, const QStringList& terms, bool firstPass) {
  const QString& plan = part.Plan.Code;
  // With other terms or sub-plans beside it, a term SZ that is missing is not reported; with none,
  // it is. The list of sub-plans has to be longer than one, as it contains the plan itself.
  const bool hasOthers = terms.size() > 1 || (plan == run_.Plan && LoadSubPlans(plan).size() > 1);
  ItemResult found;
  for (const QString& term : terms) {
    run_.Log.BeginTerm(plan);
    TermCheck check{ .Run = run_, .Part = part, .Term = term, .ReportMissing = term != "SZ" || !hasOthers };
    found = CheckPlanTerm(check);
    combined_ = CombineCheckResult(combined_, found.Verdict);
    if (terms.last() == "SZ") ofStateExam_ = CombineCheckResult(ofStateExam_, found.Verdict);
    // A failed plan inside this one turns the verdict to N even when the term itself went well.
    // The first pass does not ask, since it is still building the list.
    if (!firstPass && combined_ != 'N' && IsAffectedByFailedSubPlan(plan)) combined_ = 'N';
    if (firstPass && combined_ == 'N') {
      run_.FailedSubPlans << plan;
      MarkAsDecisive(part.Lines);
    }
    // Every term answers only for the subjects listed under it, so this has to happen before the
    // next term replaces `found`.
    for (StateExamSubject& subject : part.StateExamSubjects) {
      if (subject.Term == term) subject.Met = found.Met;
    }
    run_.Log.EndTerm(found.Verdict);
  }
  return found.Verdict;
}

bool Driver::IsAffectedByFailedSubPlan(const QString& plan) {
  // The plan's own code is passed over: what counts is the failure of a plan inside it.
  return std::ranges::any_of(LoadSubPlans(plan), [&](const SubPlan& inner) {
    return inner.Code != plan && run_.FailedSubPlans.contains(inner.Code);
  });
}

// In one language. Only the remarks of the first term that has any are shown.
void WriteSubPlanIn(QStringList& out, const QString& header, QStringList remarks, const QStringList& lines) {
  const QString rule(header.size(), '=');
  // Takes remarks from the front as long as they begin with the letter, and cuts the letter off.
  // The first one of another kind ends it.
  const auto takeRemarks = [&](QChar kind) {
    QStringList texts;
    while (!remarks.isEmpty() && remarks.first().startsWith(kind)) texts << remarks.takeFirst().mid(1).trimmed();
    return texts;
  };
  // X must be taken before Y. From Xa, Xb, Yc, Xd this puts a and b above the lines and c below
  // them; d belongs to a later term and is dropped.
  const QStringList above = takeRemarks('X'), below = takeRemarks('Y');
  out << rule << header;
  if (!above.isEmpty()) out << rule << above;
  out << lines;
  if (!below.isEmpty()) out << QString() << below << QString();
}

void Driver::WriteSubPlan(const SubPlanCheck& part) {
  const Wording header = Wording{ "%1/%2 Plán: %3 %4", "%1/%2 Plan: %3 %4" }.Arg(
      run_.Year, run_.Year + 1, part.Plan.Code, CodeWording("PLANY", part.Plan.Code));
  WriteSubPlanIn(lines_.Czech, header.Czech, part.Remarks.Czech, part.Lines.Czech);
  WriteSubPlanIn(lines_.English, header.English, part.Remarks.English, part.Lines.English);
}

// Runs after all sub-plans and replaces combined_. The letters of the single terms reach the
// summary only through ofStateExam_, beside run_.StateExamFailed.
void Driver::SumUpStateExams() {
  result_.StateExamSubjects = stateExamSubjects_;
  Wording summary;
  if (!planHasTerms_) {
    summary = { "Nejsou definovány kontroly pro složení částí SZ." };
  } else if (run_.StateExamFailed || ofStateExam_ == 'N') {
    summary = { "Není splněna kontrola pro složení všech částí SZ.",
                "The conditions of the check necessary for admission to all parts of FE have not been met." };
  }
  // No sentence means no objection and gives '+'. Run returns either letter without a total line.
  combined_ = summary.IsEmpty() ? '+' : '-';
  result_.StateExamSummary = summary.Czech;
  if (!summary.IsEmpty()) lines_.Add(summary);
}

}  // namespace

// The verdict is set only when the whole run went through and the failures of the session, counted
// from before the start, were accepted. After an Error it stays unset and Failure holds the text,
// so callers must look before they use it. Other exceptions pass through.
Obligations RunObligationsCheck(const ObligationsQuery& query) {
  Obligations result;
  const int failures = MainSession().Failures();
  Driver driver(query, result);
  try {
    const QChar verdict = driver.Run();
    RequireNoFailureSince(failures);
    result.Verdict = verdict;
  } catch (const Error& error) {
    // Run may have filled these before the failures were tested, so they are taken back; the
    // protocol lines stay.
    result.StateExamSubjects.clear();
    result.Failure = "Kontrola nebyla dokončena a nemá výsledek.\n" + error.Text;
    return result;
  }
  // Reached only with a verdict, so the optional holds a value here. A check that broke off does
  // not get this far.
  driver.WriteLog(*result.Verdict);
  return result;
}
