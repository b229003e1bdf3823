// Runs the items that one plan or sub-plan has for one check term, each by its kind, and the checks that the plan as a
// whole brings for a year of study. The driver in obligations_run calls it; running_check.h declares it.
#include "common/feature_switches.h"
#include "common/text/text_functions.h"
#include "domain/checks/compulsory_and_language_checks.h"
#include "domain/checks/running_check.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/validation/value_checks.h"
#include "shell/organisation_settings.h"

namespace {

// One run of one plan for one term, started by Check and used once, as the result gathers in the
// object. The verdict starts at S and gets worse with each item that is combined into it. Besides
// the returned result, a run changes what it refers to: it writes the protocol, gathers remarks,
// drops state examination subjects and sets marks in the running check that outlive this object.
class PlanTerm {
 public:
  explicit PlanTerm(TermCheck& check) : check_(check), run_(check.Run), lines_(check.Lines) {}
  ItemResult Check();

 private:
  bool IsWholePlan() const { return check_.Part.Plan.Code == run_.Plan; }
  bool DropStateExamSubjects();
  void WriteHeading();
  void WriteNoItems();
  bool Exists(const QString& code);
  void RunItems(CheckDefinitions items);
  void RunItem(const CheckDefinition& item);
  std::optional<ItemResult> RunCountedItem(const CheckDefinition& item);
  ItemResult RunSubjectItem(const CheckDefinition& item);
  ItemResult CheckYearCompleted(int year);
  void CheckWholePlan();
  void WriteResult();
  void Combine(QChar verdict) { result_.Verdict = CombineCheckResult(result_.Verdict, verdict); }

  TermCheck& check_;
  RunningCheck& run_;
  Protocol& lines_;
  // Members are initialised in the order of their declaration, so this has to stay below run_.
  ExamLines evaluated_ = run_.Fulfilled;  // the items of a term share what they have found out
  // Combining "-" with S leaves S, so a run without items has to set "-" by assignment.
  ItemResult result_{ .Verdict = 'S' };
};

ItemResult PlanTerm::Check() {
  const SubPlan& plan = check_.Part.Plan;
  const DefinitionsQuery query{ .Plan = plan.Code,
                                .Term = check_.Term,
                                .Field = plan.Field,
                                .DiplomaField = run_.Study.DiplomaField,
                                .SubPlansTaken = SubPlanCodes(run_.Plan),
                                .PreviousYear = run_.Relief,
                                .SiblingPlan = run_.Catalogue.Plan(plan.Code).Sibling,
                                .Year = run_.Year,
                                .Study = run_.Study.Id };
  const std::optional<CheckDefinitions> items = LoadCheckDefinitions(query);
  if (!items && !IsWholePlan()) {
    // A sub-plan without definitions can end here before a heading is written. For a state
    // examination of another field its subjects go first, so that they are not left among those
    // not failed. An empty field suits every student and never counts as another one. The whole
    // plan does not come this way, as its own checks still have to run.
    const bool ofOtherField = check_.IsStateExam() && !plan.Field.isEmpty() && plan.Field != run_.Study.DiplomaField;
    if (ofOtherField) DropStateExamSubjects();
    if (ofOtherField || IsOneOf(check_.Term, "123456789")) return {};
  }

  WriteHeading();
  if (items && !items->empty()) {
    RunItems(ExpandSubPlanDefinitions(query, *items));
  } else {
    // Set before the checks of the whole plan, which can still replace it: every other letter
    // ranks as worse than "-".
    result_.Verdict = '-';
    if (check_.ReportMissing) WriteNoItems();
  }
  // Has to come before the result is written, since it can make the verdict worse.
  if (IsWholePlan()) CheckWholePlan();
  if (result_.Verdict != '-') WriteResult();

  if (IsWholePlan() && YearOfTerm(check_.Term)) {
    if (run_.Study.LimitedConditionalEnrolments && result_.Verdict == 'D') {
      lines_.Add();
      lines_.Add(Wording{
          "POZOR! Na oboru tohoto studenta je podmíněný zápis omezen nebo vyloučen",
          "ATTENTION! The conditional enrolment is restricted or excluded for the student's branch of study" });
    }
    if (!run_.Compulsory.IsEmpty()) CheckRepeatedEnrolments(check_);
  }
  // WriteResult has already turned D and O into N for a state examination, so these drop the
  // subjects too. The examination is marked as failed only if a subject of this term was there to
  // drop.
  if (check_.IsStateExam() && result_.Verdict == 'N' && DropStateExamSubjects()) run_.StateExamFailed = true;
  return result_;
}

bool PlanTerm::DropStateExamSubjects() {
  return std::erase_if(check_.Part.StateExamSubjects,
                       [&](const StateExamSubject& subject) { return subject.Term == check_.Term; }) > 0;
}

void PlanTerm::WriteHeading() {
  // A term that the code list does not have is shown by its bare code.
  const Wording& name = run_.Catalogue.Once({ "term name", check_.Term }, [&] {
    const bool listed = CodeExists({ .Table = "KTERMIN", .Code = check_.Term });
    return listed ? CodeWording("KTERMIN", check_.Term) : Wording{ check_.Term };
  });
  const Wording heading = Wording{ "Kontrola ", "Check " } + name + run_.Suffix;
  lines_.AddRule('=', heading);
  lines_.Add(heading);
  lines_.AddRule('=', heading);
  if (!check_.IsStateExam()) return;
  bool named = false;
  for (const StateExamSubject& subject : check_.Part.StateExamSubjects) {
    if (subject.Term != check_.Term) continue;
    named = true;
    lines_.Add(Wording{ "Státnicový předmět: %1 - %2", "State exam subject: %1 - %2" }.Arg(
        subject.Code, run_.Catalogue.SubjectName(subject.Code, run_.Year)));
  }
  if (!named && check_.ReportMissing)
    lines_.Add(
        Wording{ "POZOR!!!! Není určen státnicový předmět", "ATTENTION!!!! State exam subject has not been set" });
}

void PlanTerm::WriteNoItems() {
  lines_.Add(Wording{ "Neexistuje kontrola plnění povinností", "Check of requirements missing" });
  lines_.Add();
}

// An empty code passes, because RunCountedItem reports it in its own words where the kind needs
// one. The language rules are asked last, only for what is neither a subject nor a group.
bool PlanTerm::Exists(const QString& code) {
  if (code.isEmpty() || run_.Catalogue.Subject(code, run_.Year) || run_.Catalogue.Group(code, run_.Year)) return true;
  return run_.Catalogue.Once({ "language rule", code }, [&] { return FeKredityExists(code); });
}

void PlanTerm::RunItems(CheckDefinitions items) {
  QStringList codes;
  for (const CheckDefinition& item : items) codes << item.Code;
  // Hands over all codes together before Exists asks for them one by one.
  run_.Catalogue.ReadAhead(codes);
  codes.removeIf([&](const QString& code) { return Exists(code); });
  if (!codes.isEmpty()) {
    lines_.Add(Wording{ "Nenašly se tyto předměty zadané jako kontrola:",
                        "The following subject entered as a check have not been found:" });
    lines_.Add(Wording{ codes.join(' ') + " " });
    lines_.Add();
    // Items with unknown codes are only reported, and do not count towards the verdict.
    std::erase_if(items, [&](const CheckDefinition& item) { return codes.contains(item.Code); });
  }
  // Right after the heading its own rule is still the last line, and a second one is left out. The
  // list cannot be empty here, as the heading has been written.
  if (!lines_.Czech.last().startsWith('=')) lines_.AddRule('-', 47);
  // Reached when each item had an unknown code. Unlike in Check, the line is written whether or
  // not missing checks are to be reported.
  if (items.empty()) {
    result_.Verdict = '-';
    WriteNoItems();
  }
  for (const CheckDefinition& item : items) RunItem(item);
}

void PlanTerm::RunItem(const CheckDefinition& item) {
  // Kinds X and Y are remarks, kept with their letter in front. They give no verdict and do not
  // count as items of the plan.
  if (IsOneOf(item.Kind, "XY")) {
    check_.Part.Remarks.Czech << item.Kind + item.Note.Czech;
    if (!item.Note.English.isEmpty()) check_.Part.Remarks.English << item.Kind + item.Note.English;
    return;
  }
  run_.HasItems = true;
  if (item.Kind == 'J') {
    Combine(CheckForeignLanguageCredits(check_, item));
  } else if (!IsOneOf(item.Kind, "ABLMNPRVW")) {
    lines_.Add(Wording{ "!!! Neznámý typ kontroly: " + (item.Kind.isNull() ? QString() : QString(item.Kind)) });
  } else if (const std::optional<ItemResult> found = RunCountedItem(item)) {
    // Read after the item has run. While a sub-plan is listed as failed, a counted item goes in as
    // N whatever it found itself.
    Combine(run_.FailedSubPlans.isEmpty() ? found->Verdict : QChar('N'));
    // The latest date wins: items met on 10 January and 3 February give 3 February. Once the
    // verdict has dropped below S, only an item of kind A can still move it.
    if ((result_.Verdict == 'S' || item.Kind == 'A') && found->Met > result_.Met) result_.Met = found->Met;
  }
}

// Gives nothing for an item that lacks what it is about, and says so.
std::optional<ItemResult> PlanTerm::RunCountedItem(const CheckDefinition& item) {
  if (item.Kind == 'A') return CheckYearCredits(check_, item);
  if (item.Kind == 'B') return CheckCreditItem(check_, item);
  if (item.Kind == 'R') {
    if (item.Number(1) >= 1) return CheckYearCompleted(item.Number(1));
    lines_.Add(Wording{ "!!! U kontroly ročníku není vyplněn ročník" });
  } else if (item.Kind == 'V') {
    if (!item.Code.isEmpty()) return CheckBigGroupByRecords(check_, item);
    lines_.Add(Wording{ "!!! U kontroly velké skupiny není určen předmět" });
  } else if (item.Kind == 'W') {
    if (!item.Code.isEmpty()) return CheckBigGroupBySubjects(check_, item);
    lines_.Add(Wording{ "!!! U kontroly velké skupiny (W) není určen předmět" });
  } else {
    // Only L, M, N and P are left here, as RunItem lets no other kinds through.
    if (!item.Code.isEmpty()) return RunSubjectItem(item);
    lines_.Add(Wording{ "!!! U kontroly podle předmětu není určen předmět" });
  }
  return {};
}

// L is M without interchangeable subjects. P is N with one line for a subject that was fulfilled again.
ItemResult PlanTerm::RunSubjectItem(const CheckDefinition& item) {
  const SubjectGroup* group = IsPlanGroupNumber(item.Code) ? run_.Catalogue.Group(item.Code, run_.Year) : nullptr;
  const Wording name = group ? group->Name : run_.Catalogue.SubjectName(item.Code, run_.Year);
  run_.CheckedSubjects << PadOrCut(item.Code, 12) + name.Czech;
  // Whether subjects may be interchanged is asked of the whole plan, even when the item belongs to
  // a sub-plan.
  const SubjectItem subject{ .Code = item.Code,
                             .Kind = IsOneOf(item.Kind, "LM") ? 'M' : 'N',
                             .FailsSoftly = item.FailsSoftly(),
                             .UseInterchangeable =
                                 item.Kind != 'L' && run_.Catalogue.Plan(run_.Plan).AllowsInterchange };
  if (item.Kind != 'P') return EvaluateSubjectItem(check_, subject, evaluated_);
  // A copy of its own, so that the lines removed here are still there for the other items. The
  // first line of each subject stays: X, Y, X becomes X, Y.
  ExamLines once = run_.Fulfilled;
  QSet<QString> seen;
  std::erase_if(once, [&](const ExamLine& line) {
    const bool again = seen.contains(line.Subject);
    seen << line.Subject;
    return again;
  });
  return EvaluateSubjectItem(check_, subject, once);
}

ItemResult PlanTerm::CheckYearCompleted(int year) {
  // The present year of study is not completed yet: in year 3, year 2 gives S and year 3 gives N.
  const QChar verdict = year < run_.Study.YearOfStudy ? 'S' : 'N';
  const Wording line = verdict == 'S'
                           ? Wording{ "Splněno: absolvoval %1. ročník", "Fulfilled: year %1 completed" }
                           : Wording{ "NESPLNĚNO: neabsolvoval %1. ročník", "FAILED: year %1 not completed" };
  lines_.Add(line.Arg(year));
  run_.Log.Add({ .Kind = 'R', .Verdict = verdict, .Note = "Ročník = " + QString::number(year) });
  return { verdict };
}

void PlanTerm::CheckWholePlan() {
  const bool ownRule = SameCode(Settings().CompulsoryCheckFaculty, run_.Study.Faculty);
  const bool endOfYear = YearOfTerm(check_.Term) && !check_.Term.endsWith('Z');
  // The faculty with its own rule is checked at every term, the others only at a year term that
  // does not end in Z.
  if (!endOfYear && !ownRule) return;
  const int enrolments = run_.Study.Kind == 'B' ? run_.Faculty.pmZkMaxZapisPBc : run_.Faculty.pmZkMaxZapisP;
  // Where a subject may be enrolled only once, or the plan has a check of compulsory subjects at
  // this term, unfulfilled ones count at once. Otherwise the question is whether they can be
  // enrolled next year.
  const bool onlyOnce = (ownRule && enrolments == 1) || HasCompulsorySubjectsCheck(run_.Plan, check_.Term);
  Combine(onlyOnce ? CheckUnfulfilledCompulsorySubjects(check_) : CheckNextYearEnrolment(check_));
  if (IsFeatureOn(Feature::ThirdStateExam)) Combine(CheckFailedStateExamAttempts(check_));
}

void PlanTerm::WriteResult() {
  // A state examination knows only S and N. Check relies on this when it drops the subjects
  // afterwards.
  if (check_.IsStateExam() && result_.Verdict != 'S') result_.Verdict = 'N';
  if (lines_.Czech.size() > 2) lines_.AddRule('-', 49);
  lines_.Add(Wording{ "Výsledek kontroly: ", "Check result: " } +
             VerdictWording(result_.Verdict, AtUniversity() && run_.Study.CreditStudy));
  lines_.Add();
}

}  // namespace

ItemResult CheckPlanTerm(TermCheck& check) { return PlanTerm(check).Check(); }

// Writes one line and a blank one, and leaves the verdicts alone. The first record of the year
// that falls within the time limit decides.
void CheckDoctoralEvaluation(const RunningCheck& run, Protocol& lines) {
  const ExamRecords records = LoadExamRecords(run.Study.Id, "ZTYP = 'H'");
  const auto record =
      std::ranges::find_if(records, [&](const ExamRecord& any) { return any.Year == run.Year && any.IsBy(run.Until); });
  // No record, a record without a result and a failed result all read as no assessment. The test
  // for the end has to stay first, as the others look into the record.
  if (record == records.end() || record->Result.isNull() || IsFailedResult(record->Result)) {
    lines.Add(Wording{ "Student nemá vyplněné hodnocení za rok %1%2",
                       "The student has no assessment provided for the year %1%2" }
                  .Arg(run.Year, run.Suffix));
  } else if (record->Result == 'C') {
    lines.Add(Wording{ "Student je za rok %1 hodnocen klasifikací \"C\"",
                       "The student has been assessed in the year %1 with marking \"C\"" }
                  .Arg(run.Year));
  } else {
    lines.Add(
        Wording{ "splněno - hodnocení za rok %1 je \"%2\"", "fulfilled - assessment in the year %1 is \"%2\"" }.Arg(
            run.Year, QString(record->Result)));
  }
  lines.Add();
}
