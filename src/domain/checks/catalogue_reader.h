// Reads what checks need to know of subjects, groups and plans, each thing once. All readers that live at the same time
// share what they have read, so a batch makes one before its loop and no study reads the plan again:
//
//   CatalogueReader catalogue;
//   for (…) RunObligationsCheck(…);
//
// The last reader takes everything with it; never keep one while the user may edit the catalogue. Every question throws
// an Error when a statement fails, and nothing of that answer is kept. An academic year 0 means the open end, 9999.
#pragma once
#include <any>

#include "common/text/wording.h"
#include "platform/one_of.h"

struct CatalogueSubject {  // one row of POVINN
  QString Code = {}, OldCode = {}, Faculty = {};
  int From = 0, To = 0;  // the academic years in which it is valid
  Wording Name = {};
  QString Type = {};                 // VTYP: a kind of completion for each semester
  QChar Group = {};                  // PSKUPINA: none, M small group, V large group, C from another school
  int Limit = 0;                     // of a small group
  int Credits = 0, EctsCredits = 0;  // of the whole subject
  std::array<int, 2> PartCredits{}, PartEctsCredits{};
  int FirstSemester = 1, Semesters = 1;  // FirstSemester 3: it may begin in either one
  int UsualSemester = 3;
  QChar Taught = {}, PlanPart = {}, Attribute5 = {};  // PVYUCOVAN, PATRPRIDBODY, PATRRES5
  bool Repeatable = false, RepeatNeedsCredit = false, WithoutCredits = false, NeedsCertificate = false;
  bool DoctoralOnly = false, LifelongOnly = false;
  QString TimedPrerequisite = {};  // a subject that must have been passed, and not longer ago than TimedDays
  int TimedDays = 1;
  int Capacity = -1;  // -1 = any number of students
  QString TeachingLanguage = {};

  bool CanBeEnrolled() const { return Group.isNull() || Group == 'C'; }
};

struct RequisiteRule {   // one row of PREQ
  QString Subject = {};  // the other subject
  QChar Kind = {};       // P prerequisite, K corequisite, N incompatibility, Z interchangeability
  QChar Purpose = {};    // Z for enrolment, P for fulfilment, N for enrolment once the other one is fulfilled, or none
  int From = 0, To = 0;
  QString Plan = {};  // holds only for its students; empty = for all
};

struct GroupMember {
  QString Code = {};
  int Weight = 0;      // the credits that it brings
  int Limit = 0;       // the credits that it must bring to count; -1 for what a student has brought from elsewhere
  bool Ended = false;  // the catalogue has no version for the year; it counts for those who have passed it
};

struct SubjectGroup {
  Wording Name = {};
  int Limit = 0;          // above 0 credits or points, below 0 a number of subjects, 0 none was entered
  QChar LimitKind = 'B';  // P subjects, B points, K credits
  std::vector<GroupMember> Members = {};

  // Then one examination may stand for two of them. Else each must bring something of its own.
  bool AsksForEach() const { return Limit < 0 && -Limit >= std::ssize(Members); }
  bool LeavesChoice() const;                   // it can be fulfilled without one of them
  int Worth(const GroupMember& member) const;  // what it adds towards the limit when it is fulfilled once
};

struct SubjectAttribute {
  QString Faculty = {}, Code = {};
  int MostEnrolments = -1;  // of all subjects that carry it; -1 = any number
  bool operator==(const SubjectAttribute&) const = default;
};

struct StudyPlan {  // one row of PLANY; all is empty for a plan that does not exist
  bool AllowsInterchange = true;
  bool Sibling = false;  // it is kept in the tables of the planning program
  double OptionalShare = 0;
  int FirstTaught = 0;
};

struct PlanSubject {  // one row of the plan's layout
  QString Code = {}, Type = {};
  QChar Block = {};  // A compulsory, B compulsory by choice, C optional
  QString YearOfStudy = {};
  bool Interchangeable = false;  // it stands here only in place of another subject or group
  QString Entry = {};            // itself, or the small group that brings it
};

// A plan group is written as its number, a group of the state examination as "-" and its number.
bool IsPlanGroupNumber(const QString& code);
bool IsStateExamGroupNumber(const QString& code);

class CatalogueReader {
 public:
  // While it lives, `notices` takes the messages about faulty definitions of all readers; else they are shown.
  explicit CatalogueReader(QStringList* notices = nullptr);
  ~CatalogueReader();
  CatalogueReader(const CatalogueReader&) = delete;

  void Notify(const QString& text);  // says each text once
  void NotifyOfCycle(const QString& group) { Notify("Skupina " + group + " obsahuje sama sebe."); }

  void ReadAhead(const QStringList& subjects);  // the rows and rules of many subjects in a few statements
  std::vector<const CatalogueSubject*> Subjects(const QString& code, int year);  // more than one is a fault of the data
  const CatalogueSubject* Subject(const QString& code, int year);                // null when there is none
  Wording SubjectName(const QString& code, int year);                            // "??? " and the code when unknown
  // By kind and subject. Those that other plans make do not hold for the study; 0 takes the rules of all plans.
  std::vector<RequisiteRule> Rules(const QString& code, int year, int study = 0);
  const std::vector<SubjectAttribute>& Attributes(const QString& code, int year);

  // A plan group, a group of the state examination or a small group; null when the code is none of these.
  const SubjectGroup* Group(const QString& code, int year);
  std::vector<GroupMember> Members(const QString& code, int year, int study);  // with the study's own subjects
  // Courses of other schools that a granted request has put into a group of the plan, for this study alone.
  std::vector<GroupMember> OwnSubjects(int study, const QString& group);

  const StudyPlan& Plan(const QString& code);
  const std::vector<PlanSubject>& PlanSubjects(const QString& plan, int year);  // and of its sub-plans; by code

  // Returns what `read` gave when the key was first asked for. A key begins with a word that only its caller uses.
  template <class Read>
  const auto& Once(const QStringList& key, const Read& read) {
    return std::any_cast<const std::invoke_result_t<Read>&>(Kept(key, [&] { return std::any(read()); }));
  }

 private:
  struct Shared;
  struct Versions;
  const std::any& Kept(const QStringList& key, const std::function<std::any()>& read);
  const Versions& VersionsOf(const QString& code);
  const QStringList& PlansOf(int study);

  std::shared_ptr<Shared> shared_;
  QStringList* outerNotices_;
};

// Throws an Error when a statement has failed since `failuresBefore` was taken from MainSession().Failures(). Some
// look-ups only show their failure and answer as if there were no row; no verdict may rest on such an answer.
void RequireNoFailureSince(int failuresBefore);
