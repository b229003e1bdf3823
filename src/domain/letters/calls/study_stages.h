// What a study has gone through in the last year, by the record of its changes. `going_on` finds there whether its
// student may go on.
#pragma once
#include <vector>

#include <QDateTime>

struct Fulfilment {
  QString Code;
  QDate Judged;
};

// The study from one change of its row to the next.
struct Stage {
  QDateTime Begun, Stamp;
  int Year = 0;
  QString State;
  QString NextState;  // "N" only where the preparation leaves it undetermined; one that somebody has entered is "D"
  QString Plan, IndividualPlan;
  QDate Since, Until, NextUntil;
  int LastEnrolment = 0;  // grows with each that is entered, also when that of the winter comes last
  Fulfilment Semesters[2];
  bool InFormerYear = false;  // he has advanced, and stands as he did before

  // 0 = of the semester, 1 = of the year.
  int NewestSemester() const {
    const auto& [winter, whole] = Semesters;
    const bool first = winter.Judged == whole.Judged ? winter.Code == "N" || whole.Code.isEmpty()
                                                     : whole.Judged.isNull() || winter.Judged > whole.Judged;
    return first ? 0 : 1;
  }
  const Fulfilment& Newest() const { return Semesters[NewestSemester()]; }
  // The preparation sets no last day of a conditional enrolment; then it lasts for a month. Nor does the command for a
  // list, which follows the check of the winter; then it lasts until the academic year ends.
  QDate LastDay() const {
    if (Until.isValid()) return Until;
    const bool ofSummer = Since.month() >= 2 && Since.month() <= 6;
    return ofSummer ? QDate(Since.year(), 9, 30) : Since.addMonths(1);
  }
  bool IsSameCondition(const Stage& other) const {
    return State == "D" && other.State == "D" && Year == other.Year && LastDay() == other.LastDay();
  }
};
using Stages = std::vector<Stage>;
Stages ReadStages(int study);

const Stage& WhereNextStateBegins(const Stages& stages);
bool IsNextStateTyped(const Stages& stages);  // the preparation leaves the stamp of the last edit
// The stage with which the fulfilment of this one came. Since then the row may have been prepared, or edited.
size_t WhereJudged(const Stages& stages, size_t n, int semester);
// A run for a list stamps each study with its own begin. Its conditions may have been wrong, and then all are evaluated
// again.
bool IsOfWholeList(const Stages& stages, size_t judged);
