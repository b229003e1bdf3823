// Which years and semesters the faculties' calendars hold open for an event.
#pragma once

// The calendar. Terms are lists like "*20231*20232*": academic year and semester.
QString GetFacultiesOpenForStudy(const QStringList& events, int study, int academicYear);   // quoted, for a list in SQL
int GetLastAcademicYear(const QString& faculty, const QStringList& events, int otherwise);  // that has begun; 0 = none
struct EnrolmentQuery {
  QString Faculty = {};
  QStringList Events = {};
  int AcademicYear = 0, Study = 0;
};
QChar GetEnrolmentSemesterState(const EnrolmentQuery& query);  // '1', '2', or '3' = both or none
enum class WithoutTerm { WholeYear, Winter, Summer, Nothing };
struct OpenTermsQuery {
  QString Faculty = {}, Event = {};
  int AcademicYear = 0;
  WithoutTerm Otherwise = WithoutTerm::WholeYear;  // what the list holds when no term is open
};
QString GetOpenTermsToday(const OpenTermsQuery& query);
QString GetOpenTermsAt(const QString& faculty, const QString& event, const QDate& date);
