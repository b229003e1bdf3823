// Small groups of the catalogue stand for their members. Here typed codes are checked and groups replaced by members,
// for enrolments and plans, and the members of one group are shown with what a study has fulfilled. A failed statement
// throws.
#pragma once
#include "domain/checks/exam_lines.h"

struct SubjectExpansion {
  int Year = 0;
  bool ExpandSmallGroups = false;  // else a small group is as good a code as a subject
  bool ForAnyRole = false;         // else a subject that the user's role may not see is not found
};
// Keeps the selection lines whose subject the catalogue has in the year, as they are. Returns the other codes, each
// followed by a blank.
QString ExpandAndValidateSubjects(QStringList& lines, const SubjectExpansion& how);

struct SmallGroupReport {
  int Year = 0;
  int Study = 0;  // 0 = none: no member is marked as fulfilled or not
  QString Plan = {};
  std::optional<ExamLines> Fulfilled = {};  // as a check has counted it; else all that the study has
};
QStringList BuildSmallGroupReport(const QString& group, const SmallGroupReport& report);

// Shows the group that `chosenLine` is the headline of, else the only candidate, else the one that the user picks. A
// candidate begins with its code in ten characters.
void ShowSmallGroupResults(const QStringList& candidates, const SmallGroupReport& report,
                           const QString& chosenLine = {});
