// The courses of lifelong learning that a study or an application can name.
#pragma once
#include "common/sql/row_helpers.h"

struct CourseQuestion {  // courses of lifelong learning that can be used today
  QString Faculty = {}, Kind = {}, Field = {};
  int Year = 0;       // 0 = the current one; in the applicant program those of the admission
  QString Code = {};  // only this course, also one for all fields
};
struct CourseCount {
  int Count = -1;           // -1 = failed, and the user knows
  Where Condition = {};     // on CZV: those to choose from
  QString OnlyCourse = {};  // when there is just one
};
CourseCount CountCzvCourses(const CourseQuestion& question);

// A column of the course that a record names. One code may run in several years and faculties: the record's own counts
// first, then the newest.
struct NamedCourse {
  QString Code = {}, Faculty = {}, Year = {};
};
QString GetCourseColumn(const QString& column, const NamedCourse& course);
