/*
 * Finds the lifelong learning courses on offer for a field and reads single columns of a course.
 * CountCzvCourses also returns the condition by which it looked, with its values, so that a caller
 * can list the same offer.
 */
#include "domain/rules/offered_courses.h"

#include "common/program_kind.h"
#include "common/sql/sql_conditions.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "shell/faculty_parameters.h"

CourseCount CountCzvCourses(const CourseQuestion& question) {
  const TParamsF& faculty = GetFacultyParams(question.Faculty);
  const bool students = WorksOnStudies();
  const int admission = faculty.uchSkR;
  // Without a given year, work on studies takes pmAktSkr alone, while admissions take two years:
  // uchSkR 2024 gives 2023 and 2024.
  const int from = question.Year ? question.Year : students ? faculty.pmAktSkr : admission - 1;
  const int to = question.Year || students ? from : admission;
  const Where offered(
      QString("NEVEREJNY in ('P', %1'K') and DRUH = :CZV_KIND and SKR in (:CZV_FROM, :CZV_TO)")
          .arg(students ? "'U', " : ""),
      { { "CZV_KIND", question.Kind }, { "CZV_FROM", QString::number(from) }, { "CZV_TO", QString::number(to) } });
  const Where ofField("OBOR = :CZV_FIELD", { { "CZV_FIELD", question.Field } });

  Where usable("FAKULTA = :CZV_FACULTY and NEPLATNOST is null and Nvl(DDO, SYSDATE) > SYSDATE - 1",
               { { "CZV_FACULTY", question.Faculty } });
  AddCondition(usable, offered);
  if (question.Code.isEmpty()) {
    AddCondition(usable, ofField);
  } else {
    // A named course may also be one without a field; without a code just the courses of the field
    // count.
    AddCondition(usable, { "(" + ofField.Text + " or OBOR is null) and KOD = :CZV_CODE",
                           { { "CZV_FIELD", question.Field }, { "CZV_CODE", question.Code } } });
  }
  Query courses;
  courses.SetSql("select KOD from CZV where " + usable.Text);
  courses.Bind(usable.Values);
  if (!ExecQuery(courses, { .Caption = "Chyba při práci s kurzy CŽV" })) return {};
  CourseCount found{ .Count = courses.Count(), .Condition = offered };
  // When nothing was found, the condition turns to courses that belong to no field.
  AddCondition(found.Condition, found.Count ? ofField : Where("OBOR is null"));
  if (found.Count == 1) found.OnlyCourse = courses["KOD"].Text();
  return found;
}

// The same code can occur at several faculties and in several years: the given faculty goes first,
// then the given year, then the latest. The column name becomes part of the statement, so it must
// come from the program.
QString GetCourseColumn(const QString& column, const NamedCourse& course) {
  if (course.Code.isEmpty()) return {};
  return Value("select " + column + R"( from CZV
     where KOD = :CZV
     order by decode(FAKULTA, :FAK, 0, 1), decode(SKR, :SKR, 0, 1), SKR desc)",
               { { "CZV", course.Code }, { "FAK", course.Faculty }, { "SKR", course.Year } },
               "Chyba při práci s kurzy CŽV")
      .toString();
}
