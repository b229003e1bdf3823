/*
 * Answers from HAR which faculties, years and semesters have a given event running or begun. The
 * answers about one study also run the condition of each event's filter against STUD, one query
 * per row; the others look just at event, faculty and time. Failures are treated differently:
 * GetFacultiesOpenForStudy shows a message, GetEnrolmentSemesterState keeps quiet,
 * GetLastAcademicYear returns the caller's value, and the lists of terms let the exception
 * through.
 */
#include "domain/calendar/open_terms.h"

#include "common/sql/sql_dialect.h"
#include "common/sql/sql_execution.h"
#include "platform/house.h"
#include "platform/ui/forms.h"
#include "shell/message_window.h"
#include "shell/session_state.h"

// " and ENUM in (:E0, :E1)"
static void AddEvents(Query& query, const QStringList& events) {
  // Each event gets a parameter of its own, so the number of placeholders follows the length of
  // the list.
  QStringList names;
  for (const QString& event : events) {
    const QString name = "E" + QString::number(names.size());
    query.Params[name].Value = event.toUpper();
    names << ":" + name;
  }
  // "in ()" is not valid SQL, so an empty list becomes a condition that matches nothing.
  query.Sql << (names.isEmpty() ? QString(" and 1 = 0") : " and ENUM in (" + names.join(", ") + ")");
}

// Does the event concern the study? Its filter is a condition on STUD kept in the calendar.
static bool EventConcerns(const QString& filter, int study) {
  Query query;
  query.Sql = { "select count(*) from STUD where SIDENT = :STUDY" };
  // The brackets keep an "or" within the filter from reaching past the condition on SIDENT.
  // Without a filter the count is 1 for any study that exists.
  if (!filter.isEmpty()) query.Sql << PrepareSql(" and (" + filter + ")");
  query.Params["STUDY"].Value = study;
  query.Open();
  return query.Fields()[0]->AsInt() > 0;
}

// The condition on TABULKA belongs to the join: in the where clause it would drop the events
// without a filter, which concern every study.
static const QString EventsWithFilters =
    " from HAR left join HARFY on HARFY.HARID = HAR.HARID and TABULKA like 'STUD%' where OD <= sysdate";

QString GetFacultiesOpenForStudy(const QStringList& events, int study, int academicYear) {
  QStringList faculties;
  try {
    Query query;
    query.Sql = { "select FAK, FILTR" + EventsWithFilters + " and \"DO\" > sysdate and SKR = :SKR" };
    query.Params["SKR"].Value = QString::number(academicYear);
    AddEvents(query, events);
    query.Sql << " order by FAK, HARFY.HARID";
    for (query.Open(); !query.Eof(); query.Next()) {
      const QString faculty = SqlLiteral(query["FAK"].Text());
      // Rows come sorted by faculty, so comparing with the last one found is enough to avoid
      // duplicates. One fitting filter opens the faculty, and its remaining rows need no query.
      if (!faculties.isEmpty() && faculties.last() == faculty) continue;
      if (EventConcerns(query["FILTR"].Text(), study)) faculties << faculty;
    }
  } catch (const Error& error) {
    // The faculties found before the error are still returned.
    ShowMsg("Chyba: " + error.Text);
  }
  return faculties.join(", ");
}

int GetLastAcademicYear(const QString& faculty, const QStringList& events, int otherwise) {
  Query query;
  query.Sql = { "select max(SKR) from HAR where OD <= sysdate" };
  AddEvents(query, events);
  if (!faculty.isEmpty()) {
    query.Sql << " and FAK = :FACULTY";
    query.Params["FACULTY"].Value = faculty;
  }
  // max gives one row even when nothing matches, so "otherwise" is returned for a failed query,
  // not for an empty calendar.
  return ExecQuery(query, { .ShowError = false }) ? query.Fields()[0]->AsInt() : otherwise;
}

// The first day on which the event is over: an end of 30.6. 23:59:59 gives 1.7., while 30.6. 00:00
// gives 30.6.
static QDate EndDay(const QDateTime& end) { return end.time() == QTime(0, 0) ? end.date() : end.date().addDays(1); }

QChar GetEnrolmentSemesterState(const EnrolmentQuery& asked) {
  QDate summerEnd;  // of the latest event of the second semester that concerns the study
  bool summer = false, winter = false;
  try {
    Query query;
    query.Sql = { "select SEM, FILTR, \"DO\" as ENDS" + EventsWithFilters + " and SKR = :SKR and FAK = :FACULTY" };
    query.Params["SKR"].Value = QString::number(asked.AcademicYear);
    query.Params["FACULTY"].Value = asked.Faculty;
    AddEvents(query, asked.Events);
    // Summer rows come first and the latest end leads within each semester, so the first row that
    // concerns the study decides for its semester.
    query.Sql << " order by SEM desc, \"DO\" desc";
    for (query.Open(); !query.Eof(); query.Next()) {
      const bool isSummer = query["SEM"].Text() == "2";
      if ((isSummer && summer) || !EventConcerns(query["FILTR"].Text(), asked.Study)) continue;
      const QDate end = EndDay(query["ENDS"].AsDate());
      if (isSummer) {
        summer = true;
        summerEnd = end;
        continue;
      }
      // Winter counts when no summer event was found, when it still runs today, or when it ended
      // no earlier than summer. If winter was over on 1.10. and summer on 16.2., then on 20.2.
      // winter drops out and the answer is '2'.
      winter = !summer || end > Clock().date() || end >= summerEnd;
      // Further winter rows end no later, so they could not change the result.
      break;
    }
  } catch (const Error&) {
  }
  // Equal flags mean both or none. After an error the flags stand as far as the loop got, which is
  // '3' if nothing was found yet.
  return summer == winter ? '3' : summer ? '2' : '1';
}

// "*20231*20232*" for the events that run at a moment, written in SQL.
static QString TermsOpenAt(const QString& moment, const QVariant& date, const QString& faculty, const QString& event) {
  // The moment goes into the SQL as text, either sysdate or the placeholder :MOMENT, which then
  // needs the date bound to it.
  Query query;
  query.SetSql("select SKR, SEM from HAR where OD <= " + moment + " and \"DO\" > " + moment +
               " and ENUM = :EVENT and FAK = :FACULTY");
  if (date.isValid()) query.Params["MOMENT"].Value = date;
  query.Params["EVENT"].Value = event;
  query.Params["FACULTY"].Value = faculty;
  // Stars on both sides of a term let a caller search for "*20231*" as a whole. A lone star means
  // that nothing is open.
  QString terms = "*";
  for (query.Open(); !query.Eof(); query.Next()) terms += query["SKR"].Text() + query["SEM"].Text() + "*";
  return terms;
}

QString GetOpenTermsToday(const OpenTermsQuery& asked) {
  const QString terms = TermsOpenAt("sysdate", {}, asked.Faculty, asked.Event);
  if (terms != "*") return terms;
  const QString year = QString::number(asked.AcademicYear);
  switch (asked.Otherwise) {
    case WithoutTerm::WholeYear:
      return "*" + year + "1*" + year + "2*";
    case WithoutTerm::Winter:
      return "*" + year + "1*";
    case WithoutTerm::Summer:
      return "*" + year + "2*";
    case WithoutTerm::Nothing:
      break;
  }
  return terms;
}

QString GetOpenTermsAt(const QString& faculty, const QString& event, const QDate& date) {
  // With a single faculty the events are looked up under InstallationCode, whatever faculty was
  // passed.
  return TermsOpenAt(":MOMENT", date, IsMultiFaculty ? faculty : InstallationCode, event);
}
