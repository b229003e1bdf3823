/*
 * Evaluates one code by walking down from it: its exam lines first, then its members when it is a
 * group, then whatever may replace it. Evaluate is the centre of the recursion; EvaluateGroup and
 * Replace call back into it, and two lists of codes on the way keep it from running in circles.
 * Results worked out on the way are appended to the caller's lines, where BestLetter finds them at
 * the next question. Unless a group asks for each of its members, its examinations are shared out
 * after all members are judged and before Tally adds them up.
 */
#include "domain/checks/obligation_evaluation.h"

#include "domain/checks/catalogue_reader.h"

namespace {

using Details = std::vector<ObligationDetail>;

QString Indented(int level, const QString& text) { return QString(4 * level, ' ') + text; }

ObligationDetail MemberDetail(int level, const QString& text, const QString& code) {
  return { .Text = Indented(level, text), .Code = code };
}

// Adds up the fulfilled members of a group, and finds the day on which they reached its limit.
class Tally {
 public:
  explicit Tally(int limit) : limit_(limit) {}

  // In the unit of the limit: subjects when that is negative, else weight times count.
  int Sum = 0;

  // Returns false for a member that brings less than its own limit. Its days count all the same.
  bool Add(const GroupMember& member, const Obligation& found) {
    // A negative limit asks for a number of subjects, so a member adds 1 whatever its weight and
    // count. With limit -2 two members are enough; with limit 6 a member of weight 3 that was
    // fulfilled twice brings 3 * 2 = 6 alone.
    const bool bySubjects = limit_ < 0;
    const int times = bySubjects ? 1 : found.Count, weight = bySubjects ? 1 : member.Weight;
    // A subject that is only enrolled has Count 1 but no day, so it can add to Sum without adding
    // to the days.
    if (std::ssize(found.Days) >= times) {
      for (int i = 0; i < times; ++i) days_.emplace_back(found.Days[size_t(i)], weight);
    }
    // Weight 2, fulfilled once, with a limit of 4 of its own: 2 * 1 < 4, so Sum stays and
    // EvaluateGroup shows the member with (2/4).
    if (member.Weight * found.Count < member.Limit) return false;
    Sum += weight * times;
    return true;
  }

  // Goes through the days in order of time until their weights reach the limit: 3 on 1 February
  // and 3 on 5 February reach 6 on 5 February. Empty when the dated members alone do not get
  // there, even if Sum does.
  std::vector<QDate> DayReached() {
    std::ranges::sort(days_);
    int total = 0;
    for (const auto& [day, weight] : days_) {
      total += weight;
      if (total >= std::abs(limit_)) return { day };
    }
    return {};
  }

 private:
  const int limit_;
  std::vector<std::pair<QDate, int>> days_;
};

// One index means the same member in all four vectors. What was said about each member is kept
// apart, because the sharing of examinations may still change results before EvaluateGroup writes
// the details out in order.
struct Judged {  // the members of a group, one after the other
  std::vector<GroupMember> Members;
  std::vector<Obligation> Found;
  std::vector<Details> Said, SubLines;  // by their evaluations
};

// Serves a single query. It holds references to the query and to the lines, so both must outlive
// it.
class Evaluation {
 public:
  Evaluation(const ObligationQuery& query, ExamLines& lines) : query_(query), lines_(lines) {}

  Obligation Run() {
    Obligation found = Evaluate(query_.Code, 0, nullptr);
    found.Credits = CreditsOf(query_.Code, found);
    found.Details = std::move(details_);
    return found;
  }

 private:
  // `subLines` takes the details of a group that is a member of a plan group.
  Obligation Evaluate(const QString& code, int depth, Details* subLines);
  QChar BestLetter(const QString& code, Obligation& found);
  int CreditsOf(const QString& code, const Obligation& found);
  bool IsEnrolled(const ExamLine& line) const;
  bool IsOrdinarySubject(const QString& code);
  bool IsPassedOrReplaced(const QString& code) const;
  Judged JudgeMembers(const QString& code, int depth, bool withSubLines);
  Obligation EvaluateGroup(const QString& code, const SubjectGroup& group, int depth, Details* subLines);
  void Replace(const QString& code, int depth, Obligation& found);
  void Remember(const QString& code, const Obligation& found);

  const ObligationQuery& query_;
  ExamLines& lines_;
  CatalogueReader catalogue_;
  Details details_;
  // Groups whose members are being evaluated now, outermost first. Meeting one of them again is a
  // cycle.
  QStringList groupsOnTheWay_;
  QStringList replaced_;  // those for which a replacement has been sought; each once, as many may replace each other
};

// A synthetic line only says that a code is not fulfilled; it is no enrolment of any year.
bool Evaluation::IsEnrolled(const ExamLine& line) const {
  // An enrolment of 2022 that was moved to 2023 answers for both years.
  const auto in = [&](int year) { return line.Year == year || line.MovedTo == year; };
  return !line.Synthetic &&
         (query_.Year == 0 || query_.AnyYear || in(query_.Year) || (query_.AcceptPreviousYear && in(query_.Year - 1)));
}

// Returns S fulfilled, Z enrolled, N not fulfilled, or "." for a code without a line.
QChar Evaluation::BestLetter(const QString& code, Obligation& found) {
  // From best to worst, so the smallest index wins. A letter that is not listed has index -1 and
  // does not change the result.
  constexpr QStringView ranks = u"SZN.";
  qsizetype best = ranks.size() - 1;
  for (const ExamLine& line : lines_) {
    if (line.Subject != code) continue;
    const bool enrolled = line.Fulfilment == 'N' && query_.EnrolledCounts && IsEnrolled(line);
    const qsizetype rank = ranks.indexOf(enrolled ? QChar('Z') : line.Fulfilment);
    if (rank >= 0) best = std::min(best, rank);
    if (line.Fulfilment != 'S') continue;
    // Points stay those of the first fulfilled line; further ones add to Count, Days and By.
    if (++found.Count == 1) found.Points = line.Credits;
    found.Days.push_back(line.Date);
    found.Replaced = !line.By.isEmpty();
    found.By += line.Synthetic ? line.By : QStringList(code);
  }
  // Sorted before the cut below, so that the one day left to a subject that is not repeatable is
  // the earliest.
  std::ranges::sort(found.Days);
  const CatalogueSubject* subject = found.Count > 1 ? catalogue_.Subject(code, query_.Year) : nullptr;
  if (subject && !subject->Repeatable) {  // recognised beside a pass of its own
    found.Count = 1;
    found.Days.resize(1);
  }
  return ranks[best];
}

// By is empty for a group and for what is not fulfilled, so these get 0. Sharing::Join takes 0 as
// a reason to refuse.
int Evaluation::CreditsOf(const QString& code, const Obligation& found) {
  const CatalogueSubject* subject = found.By.isEmpty() ? nullptr : catalogue_.Subject(code, query_.Year);
  return subject ? subject->EctsCredits : 0;
}

// Says why when the code is neither such a subject nor a group that can be evaluated.
bool Evaluation::IsOrdinarySubject(const QString& code) {
  const bool numbered = IsPlanGroupNumber(code) || IsStateExamGroupNumber(code);
  const auto rows = numbered ? std::vector<const CatalogueSubject*>() : catalogue_.Subjects(code, query_.Year);
  if (rows.empty()) return true;  // it may have ended, and another one replaces it
  if (rows.size() > 1) {
    catalogue_.Notify("více než jedna " + code);
  } else if (rows.front()->Group == 'V') {
    catalogue_.Notify("Velké skupiny se nevyhodnocují " + code);
  } else {
    return true;
  }
  return false;
}

// A passed line answers at once. A code with an N line skips the group branch, so a group already
// worked out as unfulfilled is not evaluated a second time.
Obligation Evaluation::Evaluate(const QString& code, int depth, Details* subLines) {
  if (groupsOnTheWay_.contains(code)) {
    // Within a search for replacements the cycle is passed over in silence. Either way the empty
    // result is not remembered, as it holds only inside this cycle.
    if (replaced_.isEmpty()) catalogue_.NotifyOfCycle(code);
    return {};
  }

  Obligation found;
  const QChar letter = BestLetter(code, found);
  found.Fulfilled = letter == 'S' || (letter == 'Z' && query_.EnrolledCounts);
  if (letter == 'S') return found;
  if (letter == 'Z') {
    found.Count = 1;
    found.By = QStringList(code);
  }

  bool replaceable = true, missing = false;
  if (letter == '.') {
    const SubjectGroup* group = catalogue_.Group(code, query_.Year);
    // With several catalogue rows for the code the group is dropped, so that IsOrdinarySubject
    // reports them and the code stays unfulfilled.
    if (group && catalogue_.Subjects(code, query_.Year).size() > 1) group = nullptr;
    if (group) found = EvaluateGroup(code, *group, depth, subLines);
    replaceable = !group && IsOrdinarySubject(code);
    missing = replaceable && !catalogue_.Subject(code, query_.Year);
  }
  if (replaceable && query_.UseInterchangeable && !found.Fulfilled && !replaced_.contains(code))
    Replace(code, depth, found);
  // Comes after Replace, because a subject that is gone from the catalogue may still be fulfilled
  // by another one.
  if (missing && !found.Fulfilled && replaced_.isEmpty()) catalogue_.Notify("nenalezena " + code);
  Remember(code, found);
  return found;
}

// Looks one step deep and at real lines only, so the answer does not depend on what was worked out
// before.
bool Evaluation::IsPassedOrReplaced(const QString& code) const {
  QStringList codes{ code };
  if (query_.UseInterchangeable) {
    codes +=
        LoadRequisites({ .Subject = code, .Year = query_.Year, .Study = query_.Study, .Kind = 'Z', .WithEnded = true });
  }
  return std::ranges::any_of(lines_, [&](const ExamLine& line) {
    return !line.Synthetic && codes.contains(line.Subject) && line.Fulfilment == 'S';
  });
}

Judged Evaluation::JudgeMembers(const QString& code, int depth, bool withSubLines) {
  Judged judged;
  for (const GroupMember& member : catalogue_.Members(code, query_.Year, query_.Study)) {
    // Such a member is left out altogether: it is neither counted nor listed as lacking.
    if (member.Ended && !IsPassedOrReplaced(member.Code)) continue;
    // details_ is emptied for the member and put back afterwards, so that all that Evaluate writes
    // meanwhile can be taken off as the member's own.
    Details before = std::exchange(details_, {}), subLines;
    judged.Members.push_back(member);
    Obligation& found = judged.Found.emplace_back(Evaluate(member.Code, depth + 1, withSubLines ? &subLines : nullptr));
    found.Credits = CreditsOf(member.Code, found);
    judged.Said.push_back(std::exchange(details_, std::move(before)));
    judged.SubLines.push_back(std::move(subLines));
  }
  return judged;
}

Obligation Evaluation::EvaluateGroup(const QString& code, const SubjectGroup& group, int depth, Details* subLines) {
  ObligationDetail header{ .Kind = ObligationDetail::Header,
                           .LimitKind = group.LimitKind,
                           .Limit = std::abs(group.Limit) };
  header.Text = QString("!@# %1%2").arg(header.LimitKind).arg(header.Limit);
  const bool headed = depth == 0 && group.Limit != 0;
  // An index and not a reference, since details_ is exchanged and grows before Achieved is filled
  // in.
  const size_t headerAt = details_.size();
  if (headed) details_.push_back(header);
  if (group.Limit == 0)
    details_.push_back({ .Kind = ObligationDetail::NoLimit, .Text = "!!! " + code + " Nezadán limit pro splnění !!!" });

  Tally tally(group.Limit);
  // Listed only while its members are judged, so that the same group may occur again beside this
  // one without passing for a cycle.
  groupsOnTheWay_ << code;
  Judged judged = JudgeMembers(code, depth, headed && IsPlanGroupNumber(code));
  groupsOnTheWay_.removeLast();
  // Worth has to be set first, as CountExaminationsOnce sorts by it. That call can take the
  // fulfilment away from a member, so adding up begins only after it.
  for (size_t at = 0; at < judged.Members.size(); ++at) judged.Found[at].Worth = group.Worth(judged.Members[at]);
  if (!group.AsksForEach()) CountExaminationsOnce(judged.Found);

  for (size_t at = 0; at < judged.Members.size(); ++at) {
    const GroupMember& member = judged.Members[at];
    const Obligation& found = judged.Found[at];
    std::ranges::move(judged.Said[at], std::back_inserter(details_));
    const int weight = member.Weight * (found.Fulfilled ? found.Count : 1);
    if (found.Fulfilled && !tally.Add(member, found)) {
      const QString text = member.Code + QString(" (%1/%2)").arg(weight).arg(member.Limit);
      details_.push_back(MemberDetail(1, text, member.Code));
    }
    if (!found.Fulfilled && depth == 0) {
      details_.push_back(MemberDetail(1, member.Code, member.Code));
      std::ranges::move(judged.SubLines[at], std::back_inserter(details_));
    }
    if (subLines) {
      const QString text = (found.Fulfilled ? "S " : "N ") + QString::number(weight) + " " + member.Code;
      subLines->push_back(MemberDetail(depth + 1, text, member.Code));
    }
  }

  if (headed) details_[headerAt].Achieved = tally.Sum;
  if (subLines) {
    header.Achieved = tally.Sum;
    header.Nested = true;
    header.Text = Indented(1, header.Text + " " + QString::number(tally.Sum));
    // The header is made last because its text carries the sum, yet it has to stand before the
    // members.
    subLines->insert(subLines->begin(), header);
  }
  // An unfulfilled group hands its sum back as Points. A fulfilled one counts once, however far
  // above its limit. Neither has By, so CountExaminationsOnce passes over groups.
  if (tally.Sum < std::abs(group.Limit)) return { .Points = tally.Sum };
  return { .Fulfilled = true, .Count = 1, .Days = tally.DayReached() };
}

// The list replaced_ ends the recursion. If A and B replace each other, A asks for B and B for A
// again; A is already listed, so it is not searched a second time and comes back unfulfilled. The
// outermost call clears the list for the next search.
void Evaluation::Replace(const QString& code, int depth, Obligation& found) {
  QDate earliest;
  QStringList by;
  const auto take = [&](int credits, const QDate& day, const QStringList& passed) {
    if (day.isValid() && (earliest.isNull() || day < earliest)) earliest = day;
    by += passed;
    // Built anew with each hit: By collects them all, the day is the earliest, and the points are
    // those of the hit taken last.
    found = { .Fulfilled = true, .Points = credits, .Count = 1, .By = by, .Replaced = true, .Days = { earliest } };
  };
  bool goDeeper = true;
  const bool outermost = replaced_.isEmpty();
  replaced_ << code;
  for (const QString& other : LoadRequisites(
           { .Subject = code, .Year = query_.Year, .Study = query_.Study, .Kind = 'Z', .WithEnded = true })) {
    for (const ExamLine& line : lines_) {
      if (line.Subject != other || line.Fulfilment == 'N') continue;
      if (line.Fulfilment == 'S') {
        take(line.Credits, line.Date, line.Synthetic ? line.By : QStringList(other));
      } else {
        // This holds for the later candidates too: their lines are still looked at, but they are
        // no longer evaluated in depth.
        goDeeper = false;
      }
    }
    if (found.Fulfilled || !goDeeper) continue;
    // Evaluate may append to lines_, so the loop over the lines has to be finished before this
    // call.
    if (const Obligation deeper = Evaluate(other, depth + 1, nullptr); deeper.Fulfilled)
      take(deeper.Points, deeper.Day(), deeper.By);
  }
  if (outermost) replaced_.clear();
}

// With EnrolledCounts a fulfilled result may rest on an enrolment alone. An S line for it would
// pass as an examination in a later query that does not count enrolments.
void Evaluation::Remember(const QString& code, const Obligation& found) {
  if (found.Fulfilled ? query_.EnrolledCounts : !replaced_.isEmpty()) return;  // it may yet be found to be replaced
  const QChar letter = found.Fulfilled ? 'S' : 'N';
  const bool known = std::ranges::any_of(lines_, [&](const ExamLine& line) {
    return line.Synthetic && line.Fulfilment == letter && line.Subject == code;
  });
  if (known) return;
  lines_.push_back(
      { .Subject = code, .Fulfilment = letter, .Credits = found.Points, .Date = found.Day(), .By = found.By });
}

}  // namespace

Obligation EvaluateSubjectOrGroup(const ObligationQuery& query, ExamLines& lines) {
  return Evaluation(query, lines).Run();
}

bool IsObligationMet(const ObligationQuery& query, ExamLines& lines) {
  // Remember only appends, so cutting back to the old size removes just what this query added,
  // also when the evaluation throws.
  const auto forget = qScopeGuard([&lines, size = lines.size()] { lines.resize(size); });
  return EvaluateSubjectOrGroup(query, lines).Fulfilled;
}

namespace {

// Finds an examination for one obligation after the other. One that has its examination may change to another one, so
// that as many as possible get theirs.
class Sharing {
 public:
  explicit Sharing(const std::vector<Obligation>& found) : found_(found) {
    for (const Obligation& one : found) {
      const QSet<QString> by(one.By.begin(), one.By.end());
      // Only an obligation met by a single examination tells the credits of that examination.
      // Where none does, they count as 0 and nothing can join.
      if (by.size() == 1) credits_[*by.begin()] = one.Points;
    }
  }
  bool Serve(size_t which) {
    // Within one search each examination is tried once; those tried for an earlier obligation must
    // be open again.
    asked_.clear();
    return Find(which);
  }
  // For one that was not served: each of its examinations has a holder.
  bool Join(size_t which) {
    const int own = found_[which].Credits;
    for (const QString& subject : found_[which].By) {
      const int holders = found_[holders_[subject]].Credits;
      // An examination of 6 credits whose holder has 3 takes in another 3, as 3 + 0 + 3 = 6. A
      // third obligation of 3 would make 9 and is refused.
      if (own == 0 || holders == 0 || holders + joined_[subject] + own > credits_[subject]) continue;
      joined_[subject] += own;
      return true;
    }
    return false;
  }

 private:
  bool Find(size_t which) {
    for (const QString& subject : found_[which].By) {
      if (asked_.contains(subject)) continue;
      asked_ << subject;
      const auto holder = holders_.constFind(subject);
      // If X may use A or B and holds A, while Y can use only A, X is moved to B and Y gets A. A
      // holder that cannot move keeps its examination.
      if (holder != holders_.constEnd() && !Find(*holder)) continue;
      holders_[subject] = which;
      return true;
    }
    return false;
  }

  const std::vector<Obligation>& found_;
  QHash<QString, size_t> holders_;
  QHash<QString, int> credits_, joined_;  // of the examinations; of those that have joined their holders
  QSet<QString> asked_;
};

}  // namespace

void CountExaminationsOnce(std::vector<Obligation>& found) {
  std::vector<size_t> order;
  for (size_t which = 0; which < found.size(); ++which) {
    if (found[which].Fulfilled && !found[which].By.isEmpty()) order.push_back(which);
  }
  std::ranges::stable_sort(order, {}, [&](size_t which) {  // a passed subject counts for itself first
    return std::pair(found[which].Replaced, -found[which].Worth);
  });
  Sharing sharing(found);
  std::vector<size_t> left;
  // The order is a priority: whoever is served here may change to another examination later but
  // does not lose out.
  for (const size_t which : order) {
    if (!sharing.Serve(which)) left.push_back(which);
  }
  // Joining waits until everybody was served, because up to then the holders may still change.
  for (const size_t which : left) {
    if (sharing.Join(which)) {
      found[which].Points = 0;
    } else {
      found[which] = {};
    }
  }
}

static bool HasPurpose(const RequisiteRule& rule, const RequisiteQuery& query) {
  switch (query.Purpose) {
    case RequisiteQuery::Enrolment:
      return rule.Purpose == 'Z' || rule.Purpose.isNull();
    case RequisiteQuery::OnceFulfilled:
      return rule.Purpose == 'N';
    case RequisiteQuery::Fulfilment:
      return rule.Purpose == 'P';
    case RequisiteQuery::AnyPurpose:
      break;
  }
  return true;
}

QStringList LoadRequisites(const RequisiteQuery& query) {
  CatalogueReader catalogue;
  QStringList codes;
  for (const RequisiteRule& rule : catalogue.Rules(query.Subject, query.Year, query.Study)) {
    if (rule.Kind != query.Kind || !HasPurpose(rule, query) || codes.contains(rule.Subject)) continue;
    const CatalogueSubject* other = catalogue.Subject(rule.Subject, query.Year);
    // For a code that the catalogue has in the year WithGroups decides, for one that it lacks
    // WithEnded does.
    if (other ? query.WithGroups || other->Group.isNull() : query.WithEnded) codes << rule.Subject;
  }
  return codes;
}
