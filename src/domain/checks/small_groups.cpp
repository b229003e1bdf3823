/*
 * Turns typed selection lines into catalogue subjects, and prints a small group as an indented
 * tree with marks of what a study has fulfilled. Expansion and GroupTree both walk the groups
 * recursively and hold the codes above the current one in onTheWay_, which is how they notice a
 * group that contains itself. Unknown codes are gathered in NotFound and do not stop the walk.
 * ShowSmallGroupResults settles on a code, lets BuildSmallGroupReport run the tree and shows the
 * lines.
 */
#include "domain/checks/small_groups.h"

#include "common/text/text_functions.h"
#include "domain/checks/catalogue_reader.h"
#include "domain/checks/obligation_evaluation.h"
#include "domain/validation/value_checks.h"
#include "shell/message_window.h"
#include "shell/rights.h"
#include "shell/session_state.h"
#include "shell/text_list_window.h"

namespace {

// Collects the accepted lines and the rejected codes over several calls of Add. It holds a
// reference to the settings, which must outlive it.
class Expansion {
 public:
  explicit Expansion(const SubjectExpansion& how) : how_(how) {}
  QStringList Lines;
  QString NotFound;

  void Add(const QString& text) {
    // An empty onTheWay_ means a typed line, not a member. A group is thus expanded once within a
    // typed line, but again if another line names it.
    if (onTheWay_.isEmpty()) expanded_.clear();
    const SelectionLine line = ReadSelectionLine(text);
    if (line.Subject.isEmpty()) return;
    const CatalogueSubject* subject = catalogue_.Subject(line.Subject, how_.Year);
    if (subject && subject->Group == 'M' && how_.ExpandSmallGroups) {
      AddMembers(line);
    } else if (subject && subject->Group != 'V' && IsVisible(line.Subject)) {
      Lines << text;
    } else {
      // Subjects that are missing, of group 'V' or hidden from the role end here alike, so the
      // caller cannot tell them apart.
      NotFound += line.Subject + " ";
    }
  }

 private:
  void AddMembers(const SelectionLine& group) {
    if (onTheWay_.contains(group.Subject)) catalogue_.NotifyOfCycle(group.Subject);
    // A group still on the way is in expanded_ too, so this also ends the recursion after a cycle
    // has been notified.
    if (expanded_.contains(group.Subject)) return;
    expanded_ << group.Subject;
    onTheWay_ << group.Subject;
    for (const GroupMember& member : catalogue_.Members(group.Subject, how_.Year, 0)) {
      // Members with a negative limit are left out. Members inherit nothing from the typed line
      // but IgnoreRequisites, and a member that is itself a small group is expanded in turn.
      if (member.Limit >= 0)
        Add(WriteSelectionLine({ .Subject = member.Code, .IgnoreRequisites = group.IgnoreRequisites }));
    }
    onTheWay_.removeLast();
  }

  bool IsVisible(const QString& code) {
    if (how_.ForAnyRole || CurrentRights.UFiltr[tbPOVINN].isEmpty()) return true;
    return catalogue_.Once({ "visible", code, QString::number(how_.Year) },
                           [&] { return CourseExists(code, 'M', how_.Year); });
  }

  const SubjectExpansion& how_;
  CatalogueReader catalogue_;
  QStringList onTheWay_, expanded_;
};

class GroupTree {
 public:
  // Without a study fulfilled_ stays empty. A set handed over by a check is preferred, so that the
  // tree agrees with what that check has counted.
  explicit GroupTree(const SmallGroupReport& report) : report_(report) {
    if (report.Study <= 0) return;
    fulfilled_ = report.Fulfilled ? *report.Fulfilled : LoadExamRecordLines({ .Study = report.Study });
  }
  QStringList Lines;
  QString NotFound;
  int Sum = 0;

  void Add(const QString& code) { Add(code, {}, Marks({ { .Code = code } })[0]); }

 private:
  void Add(const QString& code, std::optional<int> weight, const QString& mark) {
    // A weight of 120 gets three places, one of 5 or a missing one gets two.
    const QString shownWeight = PadOrCut(weight ? QString::number(*weight) : QString(), weight > 99 ? 3 : 2);
    // Three blanks for each group above: a member of a group within the top group is indented by
    // six.
    const QString head = QString(3 * onTheWay_.size(), ' ') + PadOrCut(code, 10);
    const SubjectGroup* group = IsStateExamGroupNumber(code) ? nullptr : catalogue_.Group(code, report_.Year);
    if (group && onTheWay_.contains(code)) {
      catalogue_.NotifyOfCycle(code);
    } else if (group) {
      const QString limit = QString::number(IsPlanGroupNumber(code) ? std::abs(group->Limit) : group->Limit);
      Lines << mark + head + shownWeight + " Limit = " + PadOrCut(limit, 4) + group->Name.Czech;
      onTheWay_ << code;
      std::vector<GroupMember> members = catalogue_.Members(code, report_.Year, report_.Study);
      // An ended member stays if the study has passed it in some year. This has to precede Marks,
      // because marks and members are matched by position below.
      std::erase_if(members, [&](const GroupMember& member) { return member.Ended && !Version(member.Code); });
      const QStringList marks = Marks(members, group);
      for (size_t at = 0; at < members.size(); ++at) Add(members[at].Code, members[at].Weight, marks[qsizetype(at)]);
      onTheWay_.removeLast();
    } else if (const CatalogueSubject* subject = Version(code)) {
      Lines << mark + head + " " + PadOrCut(shownWeight, 4) + " " + subject->Name.Czech;
      // The exact text "S " made by Marks is tested here. The top code has no weight and adds
      // nothing, and a subject that stands in two groups is added twice.
      if (mark == "S ") Sum += weight.value_or(0);
    } else {
      NotFound += code + " ";
    }
  }

  // Gives one mark for each member, in the same order; without a study all of them are empty. The
  // worth is set first, as CountExaminationsOnce works on the finished list, and it is skipped for
  // a group that asks for each member.
  QStringList Marks(const std::vector<GroupMember>& members, const SubjectGroup* group = nullptr) {
    std::vector<Obligation> found(members.size());
    for (size_t at = 0; report_.Study > 0 && at < members.size(); ++at) {
      found[at] = EvaluateSubjectOrGroup(
          { .Code = members[at].Code, .Year = report_.Year, .Study = report_.Study, .UseInterchangeable = true },
          fulfilled_);
      if (group) found[at].Worth = group->Worth(members[at]);
    }
    if (group && !group->AsksForEach()) CountExaminationsOnce(found);
    QStringList marks;
    for (const Obligation& one : found) marks << (report_.Study <= 0 ? "" : one.Fulfilled ? "S " : "N ");
    return marks;
  }

  // Of the year of the report, else the one in which the subject was passed.
  const CatalogueSubject* Version(const QString& code) {
    if (const CatalogueSubject* subject = catalogue_.Subject(code, report_.Year)) return subject;
    const auto passed =
        std::ranges::find_if(fulfilled_, [&](const ExamLine& line) { return !line.Synthetic && line.Subject == code; });
    return passed == fulfilled_.end() ? nullptr : catalogue_.Subject(code, passed->Year);
  }

  const SmallGroupReport& report_;
  CatalogueReader catalogue_;
  ExamLines fulfilled_;
  QStringList onTheWay_;
};

// "Splněno: #INF101 ..." gives "INF101". A first word with small letters is taken for ordinary
// text, and the result is then empty, which makes the caller fall back on the candidates.
QString CodeOfHeadline(const QString& line) {
  for (const QString status : { "Splněno: ", "NESPLNĚNO: " }) {
    if (!line.startsWith(status)) continue;
    const QString code = line.mid(status.size()).section(' ', 0, 0);
    if (code == code.toUpper()) return code.startsWith('#') ? code.mid(1) : code;
  }
  return {};
}

}  // namespace

QString ExpandAndValidateSubjects(QStringList& lines, const SubjectExpansion& how) {
  Expansion expansion(how);
  for (const QString& line : lines) expansion.Add(line);
  lines = expansion.Lines;
  return expansion.NotFound;
}

QStringList BuildSmallGroupReport(const QString& group, const SmallGroupReport& report) {
  GroupTree tree(report);
  tree.Add(group);
  QStringList lines;
  if (!tree.NotFound.isEmpty()) lines << "Neexistují předměty: " + tree.NotFound;
  if (report.Study > 0) lines << QString("ID studia: %1   Plán: ").arg(report.Study) + report.Plan << QString();
  lines << tree.Lines;
  if (tree.Sum > 0)
    lines << QString() << "Součet interních bodů ze splněných předmětů skupiny: " + QString::number(tree.Sum);
  return lines;
}

void ShowSmallGroupResults(const QStringList& candidates, const SmallGroupReport& report, const QString& chosenLine) {
  // Without candidates nothing is shown, even if the chosen line names a group.
  if (candidates.isEmpty()) {
    if (RunningProgram != 'K') ShowMsg("Není co zobrazit");
    return;
  }
  QString code = CodeOfHeadline(chosenLine);
  if (code.isEmpty()) {
    const TextList choice{ .Lines = candidates, .Caption = "Výběr malé skupiny", .Width = 600, .Height = 300 };
    code = (candidates.size() == 1 ? candidates.first() : ShowTextList(choice)).left(10).trimmed();
  }
  if (code.isEmpty()) return;
  const QStringList lines = BuildSmallGroupReport(code, report);
  ShowTextList({ .Lines = lines,
                 .Caption = "Malá skupina " + code,
                 .Width = 600,
                 .Height = 500,
                 .Print = true,
                 .CloseMode = true });
}
