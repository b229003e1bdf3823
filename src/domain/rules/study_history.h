// Answers from the past of a study and a person that decide on scholarships and fees, and dates of the academic
// calendar.
#pragma once
#include "common/sql/row_helpers.h"

// The rows of HIST that count, oldest first: what held before, each with the day since when. Throws DbError.
void OpenStudyHistory(Query& history, int study, const Where& condition);  // "HTYP = 'S'"

struct StudyYearPeriod {
  QDate Start = {}, End = {};
};
// Of one year of study; what the history does not tell is as in `otherwise`. Throws DbError.
StudyYearPeriod GetStudyYearPeriod(int study, int yearOfStudy, const StudyYearPeriod& otherwise);

// What a merit scholarship makes of studies that did not run smoothly: 0 nothing, 1 not counted, 2 to be solved one by
// one.
struct ScholarshipRuleSettings {
  int AcademicYear = 0;
  int RuleIsp = 0, RuleRepeat = 0, RuleSpreadFirstYear = 0, RuleSpreadTwoYears = 0, RuleSameSectionOverYear = 0;
  int RulePrevIsp = 0, RulePrevRepeat = 0, RulePrevRepeatOther = 0, RulePrevSpreadTwoYears = 0,
      RulePrevSpreadOneYear = 0, RulePrevTwoYears = 0;
};
struct StudyHistoryQuestion {
  int Study = 0, YearOfStudy = 0;
  QDate KeyDate = {};
};
struct StudyHistoryAnswer {
  bool Counted = true;
  bool Individual = false;
  QString Notes = {};           // each ends with "#"
  QString PreviousResult = {};  // "O", or the academic year in which the year of study before was repeated
};
StudyHistoryAnswer CheckStudyHistoryRules(const StudyHistoryQuestion& question, const ScholarshipRuleSettings& rules);
// Pairs of academic year and year of study; throws DbError.
int CountHistorySections(int study, const Where& condition);

struct MasterStudy {
  int Person = 0, Year = 0;
  QString Programme = {}, Faculty = {};
  bool ShowErrors = true;
};
struct BachelorStudy {
  int Study = -1;  // -2 = could not be read, and errors are not shown
  QString Result = {};
  QString StudyYear = "-1";  // year of study, or the academic year at some faculties
  bool Found = false;
};
BachelorStudy FindPreviousBachelorStudy(const MasterStudy& master);

struct ProgrammeOfStudy {
  QString Faculty = {}, Kind = {}, Form = {}, Field = {};
};
// In tenths of a year. None: the reason stands among the fee errors of the study (see SaveFeeError).
std::optional<double> GetStandardStudyLength(const ProgrammeOfStudy& programme, int study, int& lastFeeErrorStudy);
bool HasNoPreviousGraduation(const QString& birthNumber);  // of a master study, here or elsewhere; false after an error

struct CalendarDate {
  QString Column = {}, Event = {};  // "OD" or "DO"; "AKADSEM"
  int Year = 0;
  QString Faculty = {};
  Where Condition = {};  // "SEM = '1'"
};
// Null = not in the calendar, none = it could not be read.
std::optional<QDate> GetCalendarDate(const CalendarDate& date);
