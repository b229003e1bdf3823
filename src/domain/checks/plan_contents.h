// What a study plan consists of: its sub-plans and the subjects of its blocks. The checks, the enrolment and the
// windows of points ask here. Everything is read through CatalogueReader, and a failed statement throws.
#pragma once

struct SubPlan {
  QString Code = {};
  QString Field = {};         // the field of study that it is for; empty = any
  bool CheckedFirst = false;  // its checks come before all others of the state examination
};
std::vector<SubPlan> LoadSubPlans(const QString& plan);  // by code, and the plan itself as the last one
QStringList SubPlanCodes(const QString& plan);           // the codes of these

// A block also keeps subjects that the catalogue does not have in the year, as another one of the plan replaces them.
bool PlanAsksFor(const QString& plan, const QString& subject, int year);

struct PlanBlockQuery {
  QString Plan = {};
  int Year = 0;                      // academic year
  QChar Block = 'A';                 // A compulsory, B by choice
  bool WithInterchangeable = false;  // else only subjects that no other one can stand for
  int Study = 0;                     // set: with its own subjects of these blocks
};
void LoadPlanBlockSubjects(const PlanBlockQuery& query, QStringList& subjects);  // adds those that the list lacks

// The subjects that the catalogue itself marks as such, whatever the plan.
enum class SubjectKind { Compulsory, Elective, Either };
QSet<QString> LoadSubjectsByKind(SubjectKind kind, int year);

struct SubjectClass {  // the subjects that count as compulsory, or as compulsory by choice, or as either
  QStringList OfPlan = {};
  QSet<QString> OfCatalogue = {};
  bool Contains(const QString& code) const { return OfCatalogue.contains(code) || OfPlan.contains(code); }
  bool IsEmpty() const { return OfPlan.isEmpty() && OfCatalogue.isEmpty(); }
};
// The blocks A and B of the plan and its sub-plans and, unless these are empty, the subjects that the catalogue marks.
SubjectClass LoadRequiredSubjects(const QString& plan, int year, int study);
