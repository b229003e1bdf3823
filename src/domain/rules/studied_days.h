// The days that a study lasted without interruptions and parental leave: the fee for studying too long stands on it.
#pragma once
#include "domain/rules/day_ranges.h"

struct StudyPeriodTotal {  // of one category; the running period is not in the total yet
  QDate Start = {}, End = {};
  int Total = 0;
  bool Closed = false;  // the last change began a new running period
};
struct StudyPeriods {
  std::array<StudyPeriodTotal, 4> Categories = {};  // 1 to 4
  DayRanges Category3 = {}, Category4 = {};         // every period of these two
};
void AddStudyPeriodRange(StudyPeriods& periods, int category, const QDate& from, const QDate& to);

struct StudiedDaysQuery {
  int Study = 0;
  QDate FromDate = {}, StateDate = {};           // from which day on; since when the present state holds
  QString InitialState = {}, CurrentState = {};  // on these days
};
// 0 also after a problem; it then stands among the fee errors of the study (see SaveFeeError).
int CountStudiedDays(StudyPeriods& periods, const StudiedDaysQuery& query, int& lastFeeErrorStudy);
DayRanges ParentalLeaves(int study);  // those recognized, merged
