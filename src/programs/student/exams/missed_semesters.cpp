#include "programs/student/exams/missed_semesters.h"

#include "common/sql/statements.h"
#include "domain/rules/interruption_days.h"
#include "domain/rules/person_studies.h"
#include "domain/rules/study_codes.h"

std::pair<QDate, QDate> CoreOfSemester(int year, int semester) {
  return semester == 1 ? std::pair(QDate(year, 10, 31), QDate(year + 1, 1, 10))
                       : std::pair(QDate(year + 1, 3, 31), QDate(year + 1, 6, 30));
}

bool IsAwayAllYear(const QString& state, const QDate& since, const QDate& until, int year) {
  return state.startsWith('P') && since <= CoreOfSemester(year, 1).first && until >= CoreOfSemester(year, 2).second;
}

bool MissesEndOfSemester(const QDate& since, const QDate& until, int year, int semester) {
  const QDate last = CoreOfSemester(year, semester).second;
  return since <= last && until >= last;
}

// Courses and doctoral studies begin at any time, whatever semester the catalogue has for their subjects. Subjects of
// the years before a study are those that it recognises from another one.
bool HasMissed(int study, int year, int semester) {
  const auto [first, last] = CoreOfSemester(year, semester);
  QueryRows studies = StudyWithFormerOnes(study);
  const QDate begun = studies["SDSTUPR"].AsDay();
  if (IsBachelorOrMaster(studies["SDRUH"].Text()) && begun > last && begun <= CoreOfSemester(year, 2).second)
    return true;
  return CountInterruptionDays({ .Study = study, .From = first, .To = last }) >= first.daysTo(last);
}
