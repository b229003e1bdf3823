/*
 * Turns dates into day numbers and calculates with lists of closed ranges of them.
 * CountStudyDaysOfStudies gathers the running periods of the studies through AddStudyDays, merges
 * them so that parallel studies count a day once, and sums the lengths. Zero stands for a missing
 * date, and Add drops ranges that have it at an end.
 */
#include "domain/rules/day_ranges.h"

#include "common/text/separated_text.h"
#include "domain/rules/study_history.h"
#include "platform/house.h"

static const QDate DayZero(1899, 12, 30);

int DayNumber(const QDate& date) { return date.isNull() ? 0 : int(DayZero.daysTo(date)); }

// Empty ranges are dropped too, so callers may pass ends that have crossed without testing them.
static void Add(DayRanges& ranges, int first, int last) {
  if (first != 0 && last != 0 && first <= last) ranges.push_back({ first, last });
}

void MergeRanges(DayRanges& ranges) {
  std::sort(ranges.begin(), ranges.end());
  DayRanges merged;
  for (const DayRange& range : ranges) {
    // The + 1 joins neighbours: 1-3 and 4-6 become 1-6, while 1-3 and 5-6 stay apart.
    if (merged.empty() || range.First > merged.back().Last + 1) {
      merged.push_back(range);
    } else {
      merged.back().Last = std::max(merged.back().Last, range.Last);
    }
  }
  ranges = merged;
}

// Cuts from the left: 1-10 less 3-4 and 8-12 gives 1-2, then 5-7, and the rest, which would begin
// at 13, is empty. The break relies on b being in order.
DayRanges SubtractRanges(const DayRanges& a, const DayRanges& b) {
  DayRanges result;
  for (DayRange rest : a) {
    for (const DayRange& taken : b) {
      if (taken.First > rest.Last) break;
      if (taken.Last < rest.First) continue;
      Add(result, rest.First, taken.First - 1);
      rest.First = taken.Last + 1;
    }
    Add(result, rest.First, rest.Last);
  }
  return result;
}

DayRanges IntersectRanges(const DayRanges& a, const DayRanges& b) {
  DayRanges result;
  for (const DayRange& range : a) {
    for (const DayRange& other : b) Add(result, std::max(range.First, other.First), std::min(range.Last, other.Last));
  }
  return result;
}

int SumRangeLengths(const DayRanges& ranges) {
  int days = 0;
  for (const DayRange& range : ranges) days += range.Last - range.First + 1;
  return days;
}

// The days on which a study was running, from its enrolment and the changes of its state.
static void AddStudyDays(DayRanges& ranges, int study, bool ended) {
  std::set<std::pair<int, bool>> changes;  // day, is an interruption; on one day studying comes first
  const auto add = [&](const Field& date, const QString& state) {
    changes.insert({ DayNumber(date.AsDay()), state == "P" });
  };

  Query record;
  record.SetSql(
      "select SDSTUPR, Nvl(SDSTAV, SDNSTAV) SINCE, Nvl(SSTAV, SNSTAV) STATE from STUDIUM where SIDENT = :STUDY");
  record.Params["STUDY"].Value = study;
  record.Open();
  if (record.Empty()) return;
  add(record["SDSTUPR"], "S");
  add(record["SINCE"], record["STATE"].Text());
  Query history;
  for (OpenStudyHistory(history, study, "HTYP = 'S'"); !history.Eof(); history.Next())
    add(history["HDATUM"], history["HPODTYP"].Text());

  const int today = DayNumber(Clock().date());
  int start = 0;  // of the running period; 0 = interrupted, or not begun
  int last = 0;
  for (const auto& [day, interrupted] : changes) {
    // In a study that goes on, changes dated ahead are ignored, as it counts up to yesterday.
    if (day == 0 || (!ended && day > today)) continue;
    if (interrupted) {
      Add(ranges, start, day - 1);
      start = 0;
    } else if (start == 0) {
      start = day;
    }
    // An ended study closes on the day before its last change: begun on day 10 and ended on day
    // 50, it adds 10-49.
    last = day - 1;
  }
  Add(ranges, start, ended ? last : today - 1);
}

int CountStudyDaysOfStudies(Dataset& studies, const QString& skipList) {
  DayRanges ranges;
  for (studies.First(); !studies.Eof(); studies.Next()) {
    const QString state = studies["SSTAV"].Text();
    if (IsInStarList(studies["SIDENT"].Text(), skipList)) continue;
    AddStudyDays(ranges, studies["SIDENT"].AsInt(), state.startsWith('A') || state.startsWith('Z'));
  }
  MergeRanges(ranges);
  return SumRangeLengths(ranges);
}
