// Which unfinished examinations go on into another academic year. The save of a study, the advance into a new year and
// the checks of enrolment ask here.
#pragma once
#include "common/sql/row_helpers.h"

struct TParamsF;

struct ExamShift {
  const TParamsF& Faculty;
  QString Columns = {};  // of STUDIUM s, ZKOUS k and POVINN p
  int Year = 0;          // academic year that they go into
  int Study = 0;
  QString Kind = {};                 // of the study
  bool SkipYearRule = false;         // which faculties have for the examinations of one year
  bool OnlyUnmoved = false;          // at some faculties: not those that were moved before
  bool UsePlanBlock = false;         // also compulsory subjects of the plan, where the faculty says so
  bool EvenIfEnrolledAgain = false;  // for the year that they go into
  bool ForcePlanBlock = false, SecondSemesterOnly = false;
  // Instead of all of a study: one subject of all students, enrolled in a semester.
  QString Subject = {}, SubjectYear = {}, SubjectSemester = {};
};
Where BuildExamShiftQuery(const ExamShift& shift);  // a SELECT with its values

// Moving one record into another year takes two steps. CheckExamYearShift may ask and tell the user, and writes
// nothing; `exam` is in edit and has its new ZSKR2. DropPreEnrolment belongs into the transaction that posts the
// record.
struct YearShift {
  bool Allowed = false;
  bool DropsPreEnrolment =
      false;  // the user has agreed that the subject leaves the enrolment and timetable of the year
  int Study = 0;
  QString Subject = {}, Year = {};
};
YearShift CheckExamYearShift(Dataset& exam, const QString& previousYear);  // throws DbError
void DropPreEnrolment(const YearShift& shift);                             // throws DbError
