// Names of subjects and of their groups, as they were in an academic year.
#pragma once

// Names; an unknown code gives "??? " and the code. Languages: "CZE", "ENG", "" = as the faculty calls it.
QString GetFeGroupName(const QString& id, const QString& language);
QString GetSzGroupName(const QString& id, const QString& language);
struct SubjectName {
  QString Name = {}, Faculty = {};
};
QString GetSubjectName(const QString& subject, const QString& language, int academicYear);
SubjectName GetSubjectNameAndFaculty(const QString& subject, const QString& language, int academicYear);
// The column is named by the program.
QString GetSubjectColumn(const QString& column, const QString& subject, int academicYear);
