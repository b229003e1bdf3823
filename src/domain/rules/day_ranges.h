// Lists of periods in whole days, and the days on which somebody studied: for fees, rewards of supervisors and the
// accommodation scholarship.
#pragma once

class Dataset;

int DayNumber(const QDate& date);  // days since 30.12.1899; 0 for none

struct DayRange {  // both days belong to it
  int First = 0, Last = 0;
  auto operator<=>(const DayRange&) const = default;
};
using DayRanges = std::vector<DayRange>;

void MergeRanges(DayRanges& ranges);                                // in order, those that overlap or touch joined
DayRanges SubtractRanges(const DayRanges& a, const DayRanges& b);   // what of a is not in b, which must be merged
DayRanges IntersectRanges(const DayRanges& a, const DayRanges& b);  // what is in both; b must be merged
int SumRangeLengths(const DayRanges& ranges);                       // days that occur twice count twice

// Days on which at least one of the studies was being studied, up to yesterday. The dataset has SIDENT and SSTAV and is
// read to its end; studies of the list "*12*15*" are left out. Throws when the history cannot be read.
int CountStudyDaysOfStudies(Dataset& studies, const QString& skipList = {});
