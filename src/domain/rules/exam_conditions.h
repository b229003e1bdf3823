// Which examinations are unfinished, and whether an enrolled subject needs its prerequisites.
#pragma once

struct EnrolledSubject {
  int Study = 0;
  QString Subject = {};
  int Year = 0, Semester = 0;
};
bool PrerequisitesApply(const EnrolledSubject& enrolled);  // throws DbError

// Condition on ZKOUS: passed or recognised after a day, as its last change tells.
QString PassedAfter(const QString& day);

struct UnfinishedExams {
  int Year = 0, YearLimit = 0;
  bool ByCurrentSubject = false;  // the subject as it is in Year, not as it was when enrolled
  bool StateExamsOnly = false;
  bool EvenIfEnrolledAgain = false;  // for YearLimit or later; else the subject needs no longer be carried over
};
// "WHERE …" over ZKOUS k, POVINN p and STUD s.
QStringList BuildUnfinishedExamsWhere(const UnfinishedExams& exams);
