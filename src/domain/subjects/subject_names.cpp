#include "domain/subjects/subject_names.h"

#include "common/sql/sql_execution.h"

static QString GroupName(const QString& table, const QString& column, const QString& id) {
  if (id.isEmpty()) return {};
  Query query;
  query.SetSql("select " + column + " from " + table + " where ID = :ID");
  query.Params["ID"].Value = id;
  return ExecQuery(query, { .ShowError = false }) && !query.Empty() ? query.Fields()[0]->Text() : "??? " + id;
}

QString GetFeGroupName(const QString& id, const QString& language) {
  return GroupName("FE_SKUPINA", language == "CZE" || language.isEmpty() ? "NAZEV" : "ANAZEV", id);
}

QString GetSzGroupName(const QString& id, const QString& language) {
  return GroupName("SZSKUP", language == "CZE" ? "NAZEV" : "ANAZEV", id);
}

// The catalogue keeps a row of a subject for each span of academic years. Year 0: any of them.
static bool OpenSubject(Query& query, const QString& columns, const QString& subject, int academicYear) {
  query.Sql = { "select " + columns + " from POVINN where POVINN = :SUBJECT" };
  query.Params["SUBJECT"].Value = subject.trimmed();
  if (academicYear == 0) {
    query.Sql << " and VPLATIOD is not null";
  } else {
    // Both ends of the span count: a row valid from 2019 to 2021 serves 2019, 2020 and 2021.
    query.Sql << " and VPLATIOD <= :SKR and VPLATIDO >= :SKR";
    query.Params["SKR"].Value = QString::number(academicYear);
  }
  return ExecQuery(query, { .ShowError = false }) && !query.Empty();
}

QString GetSubjectName(const QString& subject, const QString& language, int academicYear) {
  return GetSubjectNameAndFaculty(subject, language, academicYear).Name;
}

SubjectName GetSubjectNameAndFaculty(const QString& subject, const QString& language, int academicYear) {
  if (subject.isEmpty()) return {};
  Query query;
  if (!OpenSubject(query, "PFAKULTA, PNAZEV, PCNAZEV, PANAZEV", subject, academicYear))
    return { .Name = "??? " + subject };
  // A subject without a name in the wanted language falls back to PNAZEV, which also serves the
  // empty language.
  const QString own = language.isEmpty() ? QString() : query[language == "CZE" ? "PCNAZEV" : "PANAZEV"].Text();
  return { .Name = own.isEmpty() ? query["PNAZEV"].Text() : own, .Faculty = query["PFAKULTA"].Text() };
}

QString GetSubjectColumn(const QString& column, const QString& subject, int academicYear) {
  if (subject.isEmpty()) return {};
  Query query;
  return OpenSubject(query, column, subject, academicYear) ? query.Fields()[0]->Text() : "???";
}
