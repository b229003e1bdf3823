/*
 * Decides the result code of one application from its points and the parameters of its field. Run
 * deals with stopped and barred applications first; for the others Evaluate counts the parts into
 * n_, total_ and firstRound_, leaves an unfinished examination undecided, and gives a provisional
 * "30" to the rule of the faculty, which may refuse it. Run then raises a "30" that is left to
 * "10" if a limit for admission is met. The rules read the counters, so counting must come first,
 * and nothing is reset, so an object serves for one Run.
 */
#include "domain/applicants/admission_evaluation.h"

#include "domain/applicants/exam_terms.h"
#include "platform/one_of.h"
#include "shell/organisation_settings.h"

// Stands for a missing total: Run hands out whatever is under -999 as empty.
static constexpr double kNoTotal = -1000;  // below every limit

// Weighted points must meet a limit that they equal, whatever the last binary digit says.
static double Tidied(double points) { return std::round(points * 1e6) / 1e6; }

namespace {
struct ResultCounts {
  int Standard = 0, StandardFirstRound = 0;
  int Amx = 0, AmxFirstRound = 0;  // parts that give points but need not be taken
  int F = 0, I = 0, J = 0;         // parts that must be passed but give no points
  int Under = 0, UnderFirstRound = 0;
  bool MissingT = false;
};

class Evaluation {
 public:
  Evaluation(const EvaluatedApplication& application, const TAdmissionParams& params) : a_(application), p_(params) {}
  AdmissionEvaluation Run();

 private:
  bool At(const QString& faculty) const { return SameCode(faculty, a_.Faculty); }
  bool Is(const QStringList& results) const { return results.contains(result_); }
  double PointsOf(int part) const { return a_.Points[part].value_or(0); }
  double Threshold() const;
  bool NoResults() const { return n_.Standard + n_.F + n_.I + n_.J == 0; }
  // Whether standard and F parts are still missing, beyond the number that may be. With 3 needed,
  // 1 taken and 2 allowed, 1 + 2 is not under 3, so he is not short.
  bool Short(int allowed = 0) const { return n_.Standard + n_.F + allowed < p_.CountedExams + p_.CountF; }

  bool TakesPart(int part) const;
  void Count(int part);
  void Evaluate();
  bool Incomplete() const;
  void LeaveUndecided();
  void ApplyFacultyRule();
  void ApplySevenPartRule();
  void ApplyDepositRule();
  void ApplyDocumentsRule();
  void ApplyGenericRule(bool needsAllParts = true);
  void Refuse(const QString& result, double total) {
    result_ = result;
    total_ = total;
  }

  const EvaluatedApplication& a_;
  const TAdmissionParams& p_;
  const OrganisationSettings& set_ = Settings();
  QString result_ = a_.Result;
  double total_ = 0, firstRound_ = 0;
  ResultCounts n_;
  // Met from the start where nothing of the type is required. These initial values read a_ and p_,
  // which must therefore stay declared above them.
  bool iMet_ = p_.CountI == 0;
  bool jMet_ = p_.CountJ == 0 || !NeedsTestOfCzech(a_.Citizenship);
  std::map<int, std::optional<double>> parts_;
};
}  // namespace

// The second limit holds only if it is set and lower: 60 and 50 give 50, but 60 and 70 stay at 60.
double Evaluation::Threshold() const {
  const bool lowered = At(set_.LowerThresholdFaculty) && p_.MinAdmit2 > 0 && p_.MinAdmit > p_.MinAdmit2;
  return lowered ? p_.MinAdmit2 : p_.MinAdmit;
}

// ---- the parts

bool Evaluation::TakesPart(int part) const {
  if (!p_.Counted[part] || p_.Types[part] == 'N') return false;
  if (At(set_.SevenPartFaculty)) return part <= 7;
  // Part 8 counts here once a standard part has been counted, so Evaluate must go through the
  // parts in ascending order.
  if (At(set_.FacultyCodeE)) return part <= 7 || n_.Standard > 0 || a_.Reserve3 == "PR";
  if (At(set_.TwoPartFaculty)) return a_.CodedParts || part <= 2;
  return !At(set_.ChosenSubjectFaculty) || a_.ChosenSubject.isEmpty() || p_.Codes[part] == a_.ChosenSubject.toUpper();
}

void Evaluation::Count(int part) {
  const QChar type = p_.Types[part];
  const bool first = p_.FirstRoundFlags[part], recognised = a_.Recognised[part];
  // No points means not taken, unless the part is recognised; that one counts with zero points.
  if (!recognised && !a_.Points[part]) {
    if (type == 'T' && At(set_.TPartFaculty)) n_.MissingT = true;
    return;
  }
  if (!recognised && p_.AnyMinimum && PointsOf(part) < p_.MinPoints[part]) {
    ++n_.Under;
    n_.UnderFirstRound += first;
  } else {
    iMet_ = iMet_ || type == 'I';
    jMet_ = jMet_ || type == 'J';
  }
  if (IsOneOf(type, "FIJ")) {
    ++(type == 'F' ? n_.F : type == 'I' ? n_.I : n_.J);
    return;
  }
  const bool amx = IsOneOf(type, "AMX");
  ++(amx ? n_.Amx : n_.Standard);
  (amx ? n_.AmxFirstRound : n_.StandardFirstRound) += first;
  double& sum = first ? firstRound_ : total_;
  // Tidied after each addition, so that 0.1 + 0.2 gives 0.3 and not a little more.
  sum = Tidied(sum + PointsOf(part) * p_.Weights[part]);
}

// ---- an examination that is not over

bool Evaluation::Incomplete() const {
  if (p_.CountOtherFirstRound > 0 && n_.StandardFirstRound == 0) return true;
  // Outside a university a field may require no part at all; its application is then not held up
  // for want of results.
  const bool anyIsNeeded = AtUniversity() || p_.CountedExams + p_.CountF > 0 || !iMet_ || !jMet_;
  if (NoResults() && n_.AmxFirstRound == 0 && anyIsNeeded) return true;
  if (At(set_.HundredthsFaculty)) return n_.StandardFirstRound < p_.CountOtherFirstRound;
  return At(set_.PracticeYearsFaculty) && (Short() || (!iMet_ && n_.I == 0) || (!jMet_ && n_.J == 0));
}

void Evaluation::LeaveUndecided() {
  // Other codes stay as they are. "21" instead of "90" is for a field without counted parts whose
  // documents are not proved.
  if (Is({ "90", "91", "30", "20", "21" }))
    result_ = At(set_.DocumentsFaculty) && p_.CountedExams + p_.CountF == 0 && !a_.Documented ? "21" : "90";
  const bool firstRoundMissing = n_.StandardFirstRound == 0 && p_.CountOtherFirstRound > 0;
  if (firstRoundMissing || n_.Standard + n_.F > 0) {
    // A partial sum is not shown as the total: it becomes zero, or empty where the first round
    // stands alone and is missing.
    total_ = firstRoundMissing && p_.FirstRoundAlone ? kNoTotal : 0;
  } else if (!At(set_.UdodRuleFaculty) || a_.Additional == "8") {
    total_ = kNoTotal;
  }
}

// ---- the rules; each may turn "30" into a refusal

void Evaluation::ApplyGenericRule(bool needsAllParts) {
  // The order of the tests chooses the code: who lacks a part and also has too low a total gets
  // "21", because the total is looked at last. First-round parts of the types A, M and X count as
  // sat only if no others are expected in that round.
  const bool satFirstRound = n_.StandardFirstRound > 0 || (p_.CountOtherFirstRound == 0 && n_.AmxFirstRound > 0);
  if (satFirstRound && p_.MinPointsFirstRound > firstRound_) {
    Refuse("20", p_.FirstRoundAlone ? kNoTotal : total_);
  } else if (p_.AnyMinimum && (n_.MissingT || n_.Under > 0)) {
    result_ = "20";
  } else if (n_.MissingT || !iMet_ || !jMet_ || (needsAllParts && !At(set_.NoCompletenessFaculty) && Short()) ||
             (p_.FirstRoundAlone && n_.Standard == n_.StandardFirstRound)) {
    result_ = "21";
  } else if (total_ < p_.MinTalent) {
    result_ = "20";
  }
}

// The eighth column keeps the points without the oral part; who has too few of them is not heard.
void Evaluation::ApplySevenPartRule() {
  int oral = 0;
  bool writtenMissing = false;
  for (int part = 1; part <= kExamParts; ++part) {
    if (!p_.Counted[part]) continue;
    if (p_.Types[part] == 'U') oral = part;
    if (p_.Types[part] == 'P' && !a_.Points[part]) writtenMissing = true;
  }
  if (writtenMissing) {
    if (oral) parts_[8].reset();
    return Refuse("90", kNoTotal);
  }
  // An oral part in eighth place needs that column for its own points, so nothing is written
  // there.
  if (oral == 0 || oral == 8) return ApplyGenericRule(false);
  // A total of 72.4 with 20 oral points of weight 1 gives 52.4, kept as 52. The limit is compared
  // with the rounded number, so 59.6 meets 60.
  const double written = std::nearbyint(Tidied(total_ - PointsOf(oral) * p_.Weights[oral]));
  parts_[8] = written;
  const bool heard = written >= p_.MinPointsFirstRound;
  if (!heard) total_ = written;
  // Who is not heard is judged without asking for all parts, or the missing oral would be held
  // against him.
  ApplyGenericRule(heard);
}

// In the last branch a total under the limit refuses only when no part is missing; an application
// that is still short keeps its "30".
void Evaluation::ApplyDepositRule() {
  if (a_.Kind == "B" && a_.Form == "E" && PointsOf(6) < p_.MinPoints[6]) {
    parts_[7].reset();
    Refuse("20", kNoTotal);
  } else if (a_.Kind == "D") {
    total_ == -1 ? Refuse("21", kNoTotal) : ApplyGenericRule();
  } else if (n_.Under > 0 || (total_ < p_.MinTalent && !Short())) {
    result_ = "20";  // places alone would admit him
  }
}

void Evaluation::ApplyDocumentsRule() {
  const bool firstRoundFailed =
      n_.StandardFirstRound >= p_.CountOtherFirstRound && p_.MinPointsFirstRound > firstRound_;
  // KfMaturita is the number of parts that may be under their minimum: with 1, the second such
  // part refuses with "20". A negative one allows none and turns the code into "21".
  if (n_.Under > std::max(p_.KfMaturita, 0) || firstRoundFailed) {
    Refuse(p_.KfMaturita >= 0 ? "20" : "21", 0);
  } else if (Short()) {
    Refuse("21", kNoTotal);
  } else if (total_ < p_.MinTalent) {
    result_ = "20";
  }
}

void Evaluation::ApplyFacultyRule() {
  const bool tooFew = total_ < p_.MinTalent;
  if (At(set_.TalentFaculty)) {
    result_ = tooFew ? "20" : Short() ? "21" : "30";
  } else if (At(set_.SevenPartFaculty)) {
    ApplySevenPartRule();
  } else if (At(set_.FacultyCodeE)) {
    ApplyDepositRule();
  } else if (At(set_.TwoPartFaculty)) {
    const bool missing = Short(a_.CodedParts ? 0 : 2), lowSixth = a_.Points[6] && PointsOf(6) >= 0 && PointsOf(6) < 10;
    result_ = n_.Under > 0 || (tooFew && !missing) ? "20" : missing || lowSixth ? "21" : "30";
  } else if (At(set_.LowerThresholdFaculty)) {
    // Without coded parts only the first two must have points; the "30" then stays, and the limit
    // in Run decides.
    if (a_.CodedParts) return ApplyGenericRule();
    if (!a_.Points[1] || !a_.Points[2]) Refuse("90", kNoTotal);
  } else if (At(set_.HundredthsFaculty)) {
    const auto reaches = [](double points, double limit) {
      // Compared in whole hundredths, so 59.996 reaches 60.
      return std::round(points * 100) >= std::round(limit * 100);
    };
    const bool passed = n_.Under == 0 && reaches(firstRound_, p_.MinPointsFirstRound) && reaches(total_, p_.MinTalent);
    result_ = !passed ? "20" : Short() ? "21" : "30";
  } else if (At(set_.TalentOrMissingFaculty)) {
    result_ = n_.Under > 0 || (tooFew && !Short()) ? "20" : Short() ? "21" : "30";
  } else if (At(set_.DocumentsFaculty)) {
    ApplyDocumentsRule();
  } else if (At(set_.TPartFaculty)) {
    if (p_.AnyMinimum && (n_.MissingT || n_.UnderFirstRound > 0)) {
      total_ = kNoTotal;
      firstRound_ = 0;
    }
    ApplyGenericRule();
  } else if (AtInstallation(set_.InstallationD) && Short()) {
    Refuse("21", kNoTotal);  // 30 would say that all his points are too few
  } else {
    ApplyGenericRule();
  }
}

void Evaluation::Evaluate() {
  for (int part = 1; part <= kExamParts; ++part) {
    if (TakesPart(part)) Count(part);
  }
  // Where the first round stands alone, the two sums are kept and judged apart.
  if (!p_.FirstRoundAlone) total_ = Tidied(total_ + firstRound_);
  // An admission by points is decided anew; one that was given by hand stays.
  if (result_ == "10" && Threshold() > 0 && !At(set_.TwoPartFaculty) && !(total_ == 0 && a_.Additional == "8"))
    result_ = "30";
  if (Incomplete()) return LeaveUndecided();
  // An earlier refusal is judged afresh, so corrected points can lift it.
  if (Is({ "90", "91", "20", "21" })) result_ = "30";
  const bool nothingToJudge = NoResults() && (n_.AmxFirstRound == 0 || p_.CountOtherFirstRound > 0) &&
                              (Examines(p_, a_.Citizenship) || n_.Amx == 0);
  if (result_ == "30" && !nothingToJudge) ApplyFacultyRule();
}

AdmissionEvaluation Evaluation::Run() {
  if (a_.Stopped || a_.CannotBeAdmitted || Is({ "40", "71", "79" })) {
    total_ = firstRound_ = kNoTotal;
    // The order matters: for an application that is both barred and stopped, the stop has the last
    // word.
    if (a_.CannotBeAdmitted && result_ != "89") result_ = "21";
    if (a_.Stopped) result_ = "90";
  } else {
    Evaluate();
  }
  if (!a_.Stopped && result_ == "90" && a_.Decided) result_ = "91";
  // A limit of zero means that none is set and admits nobody.
  const auto reaches = [](double points, double limit) { return limit > 0 && points >= limit; };
  if (result_ == "30" && !At(set_.TwoPartFaculty) &&
      (reaches(total_, Threshold()) || reaches(firstRound_, p_.MinAdmitFirstRound)))
    result_ = "10";
  const auto shown = [](double total) { return total < -999 ? std::nullopt : std::optional(total); };
  return { .Result = result_, .Total = shown(total_), .FirstRound = shown(firstRound_), .Parts = parts_ };
}

AdmissionEvaluation EvaluateAdmission(const EvaluatedApplication& application, const TAdmissionParams& params) {
  return Evaluation(application, params).Run();
}
