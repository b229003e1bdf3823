// The items that a plan asks for at a check term, whether the plan is kept in the check tables or in those of the
// planning program, and the codes of check terms. The checks of plans read them here; a failed statement throws.
#pragma once
#include "common/text/wording.h"

// Terms that are no rows of KTERMIN: the study's present year or semester, the one before, all state-exam checks.
inline const QString kCurrentTerm = "0~!@#", kPreviousTerm = "1~!@#", kAllStateExamTerms = "S~!@#";

// The term of a semester (0 = the whole year) of a year of study: "3Z", "3", and "3L" only where KTERMIN has that code.
QString CheckTermOf(int yearOfStudy, int semester);
int YearOfTerm(const QString& term);  // 1 to 20 for "3", "3Z" and "3L"; else 0

struct CheckDefinition {
  QChar Kind = {};                  // KONTROLY.TYP
  QString Code = {};                // a subject, a group, or "=" and the number of a rule for credits in a language
  QString SubPlan = {};             // whose items stand in place of this one
  std::array<QString, 5> Values{};  // HODN1 to HODN5
  Wording Note = {};

  int Number(int which) const { return Values[size_t(which - 1)].toInt(); }  // from 1; 0 when it is none
  bool FailsSoftly() const { return Values[2] == "-999"; }                   // with O in place of N
  double OptionalShare() const;                                              // of a credit item; -1 when it has none
};
using CheckDefinitions = std::vector<CheckDefinition>;

struct DefinitionsQuery {
  QString Plan = {}, Term = {};
  bool CreditsOnly = false;               // of a plan in the check tables, only the credit items of the term itself
  QString Field = {}, DiplomaField = {};  // of the sub-plan, and the one in which the student writes the thesis
  QStringList SubPlansTaken = {};         // those that are checked by themselves
  bool PreviousYear = false;              // the items of the year of study before the term's
  bool SiblingPlan = false;
  int Year = 0, Study = 0;
};
std::optional<CheckDefinitions> LoadCheckDefinitions(const DefinitionsQuery& query);  // none: nothing is defined

// Puts the items of sub-plans in place of those that name them. Each sub-plan is taken once.
CheckDefinitions ExpandSubPlanDefinitions(const DefinitionsQuery& query, const CheckDefinitions& definitions);
