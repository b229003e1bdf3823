// One question each about a study, a person or an examination, and pieces of SQL that several lists are built with.
#pragma once
#include "common/row_helpers.h"

QString GetInstructionLanguage(Dataset& record);  // of a study or application: "CZE" or "ENG"

struct EnrolledSubject {
  int Study = 0;
  QString Subject = {};
  int Year = 0, Semester = 0;
};
bool PrerequisitesApply(const EnrolledSubject& enrolled);  // throws DbError

// Employed by the school; true also after an error.
bool GetStudentEmployment(const QString& personNumber, QString& where);
bool GetActiveStudiesOfPerson(int person, QString& faculties);

struct UnfinishedExams {
  int Year = 0, YearLimit = 0;
  bool ByCurrentSubject = false;  // the subject as it is in Year, not as it was when enrolled
  bool StateExamsOnly = false;
};
// "WHERE …" over ZKOUS k, POVINN p and STUD s.
QStringList BuildUnfinishedExamsWhere(const UnfinishedExams& exams);
QString GetDiplomaRequestCountSql();  // a column of a query over DIPL d

// The teachers (code list ZAM) who may supervise in the field; empty = all.
Where MakeCommitteeTeacherCondition(const QString& faculty, const QString& field, const QString& form);
