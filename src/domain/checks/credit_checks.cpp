/*
 * Compares a student's credits with the thresholds of a check item and explains the verdict in two
 * languages. EvaluateCreditCheck finds the item for a plan and term, sums the credits, adds
 * further enrolments and hands all this to CheckPlanCredits, which can also be called directly
 * with an item and sums at hand. There CreditCheck first caps the credits of optional subjects,
 * then applies the thresholds, then may lower the verdict for too many enrolled credits, and
 * writes the totals last. The steps pass their results on through share_, optional_, mostOptional_
 * and result_, so their order matters.
 */
#include "domain/checks/credit_checks.h"

#include "common/text/text_functions.h"
#include "domain/checks/catalogue_reader.h"
#include "domain/rules/study_averages.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"

namespace {

// Serves one call of Check, since the lines and optional_ only grow. It keeps a reference to the
// query, which has to outlive it.
class CreditCheck {
 public:
  explicit CreditCheck(const PlanCreditsQuery& query) : query_(query) {}
  PlanCredits Check();

 private:
  double OptionalCreditShare();
  void LimitOptionalCredits();
  QChar ByThresholds() const;
  Wording CheckConditionalEnrolment();
  void WriteTotals();
  void WriteThresholds(const Wording& note);

  // Must stay the first member, because the initialisers of those below read it.
  const PlanCreditsQuery& query_;
  const TParamsF& faculty_ = GetFacultyParams(query_.Faculty);
  const int required_ = query_.Item.Number(1), minimum_ = query_.Item.Number(2), repetition_ = query_.Item.Number(3);
  const int total_ = query_.Credits.Total;
  double share_ = 100;  // per cent
  int optional_ = 0, mostOptional_ = 0;
  PlanCredits result_{ .Counted = total_ };
};

PlanCredits CreditCheck::Check() {
  if (required_ == 0) {
    // Without a required number only kind 'P' complains and fails. Kind 'V' answers '-', the
    // others pass with 'S'.
    if (query_.Kind != 'P') return { .Verdict = query_.Kind == 'V' ? '-' : 'S' };
    result_.Lines.Add(Wording{
        "!!! V kontrole bodů nejsou zadány body pro splnění",
        "!!! The number of credits/points for the fulfilment of the check for credits/points has not been set" });
    result_.Verdict = 'N';
    return result_;
  }
  LimitOptionalCredits();
  if (query_.Kind == 'V') {
    // Kind 'V' asks whether the cap alone makes the difference. With 60 required, a total of 64 of
    // which 58 count gives '1'; a total of 80 of which 74 count gives '0'. '-' means that no cap
    // applies.
    const bool decisive = total_ >= required_ && result_.Counted < required_;
    return { .Verdict = share_ >= 100 ? '-' : decisive ? '1' : '0', .Counted = result_.Counted };
  }
  result_.Verdict = ByThresholds();
  const Wording note = CheckConditionalEnrolment();
  WriteTotals();
  WriteThresholds(note);
  // Comes after the lines are written, because WriteTotals takes 'N' as a reason to blame the
  // share of optional subjects.
  if (query_.Failed) result_.Verdict = 'N';
  AddVerdictBlock(result_.Lines, result_.Verdict, query_.CreditStudy);
  return result_;
}

// The item decides, else the plan, else the faculty. Only at one installation is 0 a share.
double CreditCheck::OptionalCreditShare() {
  const bool zeroCounts = AtInstallation(Settings().InstallationB);
  const double ofPlan = CatalogueReader().Plan(query_.Plan).OptionalShare;
  for (const double share : { query_.Item.OptionalShare(), ofPlan, faculty_.pmProcKred }) {
    // An item with 0 and a plan with 15 give 15, but 0 where zero counts, and then no optional
    // credits are recognised. Negative values are passed over everywhere.
    if (share > 0 || (share == 0 && zeroCounts)) return share;
  }
  if (query_.Kind == 'P') {
    result_.Lines.Add(Wording{ "Není zadané procento započítatelných bodů za volitelné předměty",
                               "The percentage of acknowledgeable credits/points for optional subjects is missing" });
  }
  return 100;
}

void CreditCheck::LimitOptionalCredits() {
  const bool inCredits = query_.CreditStudy || AtInstallation(Settings().InstallationB);
  // Returning here leaves share_ at 100, which the other methods read as no cap. Without the test
  // for an empty list of required subjects, all credits would be taken for optional.
  if (!inCredits || !YearOfTerm(query_.Term) || query_.StudyPlan != query_.Plan || query_.Required.IsEmpty()) return;
  share_ = OptionalCreditShare();
  if (share_ >= 100) return;
  for (const auto& [subject, credits] : query_.Credits.Lines.asKeyValueRange()) {
    if (!query_.Required.Contains(subject)) optional_ += credits;
  }
  // The share is taken from the required number, not from the total. With 60 required and 10 per
  // cent at most 6 optional credits count, so a total of 64 with 12 optional ones becomes 52 + 6 =
  // 58.
  mostOptional_ = RoundHalfAway(required_ * share_ / 100);
  result_.Counted = total_ - optional_ + std::min(optional_, mostOptional_);
}

// Goes from the highest threshold down, and a lower one of 0 is not set. With 60, 40 and 30, 58
// credits give 'D', 35 give 'O' and 20 give 'N'; without the minimum, 58 would give 'O'.
QChar CreditCheck::ByThresholds() const {
  if (result_.Counted >= required_) return 'S';
  if (minimum_ > 0 && result_.Counted >= minimum_) return 'D';
  return repetition_ > 0 && result_.Counted >= repetition_ ? 'O' : 'N';
}

// Who has enrolled too much may not go on with the minimum. A winter term counts the first year of study only.
Wording CreditCheck::CheckConditionalEnrolment() {
  const int most = query_.Item.Number(5), year = YearOfTerm(query_.Term);
  if (query_.Kind != 'P' || year == 0 || most <= 0) return {};
  // A winter term gives 51 whatever its year, a summer term of year 3 gives 53.
  const int period = 50 + (query_.Term.endsWith('Z') ? 1 : year);
  const int enrolled = SumObtainedCredits({ .Study = query_.Study,
                                            .CreditMode = faculty_.pmBody,
                                            .Period = period,
                                            .CountMode = 2,
                                            .LastYear = query_.LastYear })
                           .Credits;
  if (enrolled <= most) return {};
  Wording note = Wording{ "pro \"SPLNIL s alespoň minimálním počtem kreditů\" lze zapsat max. %1",
                          "for \"FULFILLED at least with the minimum number of credits\" max. %1" }
                     .Arg(most);
  // Only 'D' is lowered. With any other verdict the note merely states the limit, and the enrolled
  // number is put before it just when it has decided.
  if (result_.Verdict == 'D') {
    result_.Verdict = 'N';
    note = Wording{ "zapsáno %1, ", "registered %1, " }.Arg(enrolled) + note;
  }
  return Wording{ "     " } + note;
}

void CreditCheck::WriteTotals() {
  Protocol& lines = result_.Lines;
  const Wording unit = query_.CreditStudy ? Wording{ "kreditů", "credits" } : Wording{ "bodů", "points" };
  const Wording which = query_.Kind == 'P' ? Wording{ "získaných", "achieved" } : Wording{ "zapsaných", "registered" };
  Wording total = Wording{ "Celkový počet %1 %2: %3", "Total number of %1 %2: %3" }.Arg(which, unit, total_);
  if (share_ < 100) total += Wording{ " (P+PV: %1 V: %2)", " (M+E: %1 O: %2)" }.Arg(total_ - optional_, optional_);
  if (query_.Credits.Reached.isValid()) total += Wording{ " " + MomentText(query_.Credits.Reached) };
  lines.Add(total);
  if (share_ >= 100) return;

  const Wording share{ FormatDecimal(-6, true, share_), FormatDecimal(-6, false, share_) };
  lines.Add(
      Wording{ "Maximální povolený podíl V: %1% (= %2)", "Maximum allowed percentage of optional subjects: %1% (= %2)" }
          .Arg(share, mostOptional_));
  if (result_.Counted == total_) return;
  // From here on the cap has cut something off, so mostOptional_ is exactly what is left of the
  // optional credits and the two summands make up the counted number, as in 58 (= 52 + 6).
  lines.Add(
      Wording{ "Efektivní počet zapsaných %1: %2 (= %3 + %4)", "Effective number of registered %1: %2 (= %3 + %4)" }
          .Arg(unit, result_.Counted, total_ - optional_, mostOptional_));
  if (result_.Verdict != 'N') return;
  lines.Add(Wording{ "Student překročil povolené procento " + unit.Czech +
                         " za absolvování volitelných předmětů pro aktuální průběžnou kontrolu studia",
                     "The percentage of optional courses exceeded the limit allowed for the current assessment" });
}

void CreditCheck::WriteThresholds(const Wording& note) {
  const auto write = [&](const Wording& verdict, int credits) {
    result_.Lines.Add(RequiredCreditsLine(verdict, credits));
  };
  write({ "Splnil/a", "Fulfilled" }, required_);
  // The note depends on the minimum too. No lowered verdict loses its explanation by this, as 'D'
  // cannot arise without a minimum.
  if (minimum_ > 0) {
    const Wording inPoints{ "Splnil/a pro podmíněný zápis", "Fulfilled for the conditional enrolment" };
    write(query_.CreditStudy ? VerdictWording('D', true) : inPoints, minimum_);
    if (!note.IsEmpty()) result_.Lines.Add(note);
  }
  if (repetition_ > 0) write({ "Splnil/a pro opakování", "Fulfilled for the repetition" }, repetition_);
}

}  // namespace

PlanCredits CheckPlanCredits(const PlanCreditsQuery& query) { return CreditCheck(query).Check(); }

PlanCredits EvaluateCreditCheck(const CreditCheckQuery& query) {
  const DefinitionsQuery asked{
    .Plan = query.Plan, .Term = query.Term, .CreditsOnly = true, .SubPlansTaken = query.SubPlansTaken
  };
  const CheckDefinitions items =
      ExpandSubPlanDefinitions(asked, LoadCheckDefinitions(asked).value_or(CheckDefinitions()));
  // No item for this plan and term gives an empty result without any lines. Of several items the
  // first one is used.
  if (items.empty()) return {};
  const int creditMode = GetFacultyParams(query.Faculty).pmBody;
  SubjectCredits credits = SumCreditsPerSubject(
      { .Study = query.Study, .CreditMode = creditMode, .CountMode = query.CountMode, .Until = query.Until });
  for (const EnrolmentLine& line : query.Further) {
    if ((creditMode == 2 || creditMode == 3) && IsOneOf(line.Subject.Type, "1DIM")) continue;
    // Line and total must grow together, because LimitOptionalCredits sums the optional credits
    // from the lines and subtracts them from the total.
    credits.Lines[line.Subject.Code] += line.Subject.EctsCredits;
    credits.Total += line.Subject.EctsCredits;
  }
  // The study's plan and the checked plan are the same here, so the comparison of the two in
  // LimitOptionalCredits never prevents the cap.
  return CheckPlanCredits({ .Study = query.Study,
                            .Faculty = query.Faculty,
                            .CreditStudy = query.CreditStudy,
                            .Kind = query.Kind,
                            .StudyPlan = query.Plan,
                            .Plan = query.Plan,
                            .Term = query.Term,
                            .Item = items.front(),
                            .Credits = credits,
                            .Required = query.Required });
}
