// Which examinations are unfinished, and whether an enrolled subject needs its prerequisites.
#pragma once

struct EnrolledSubject {
  int Study = 0;
  QString Subject = {};
  int Year = 0, Semester = 0;
};
bool PrerequisitesApply(const EnrolledSubject& enrolled);  // throws DbError

// May the student still take every part of an enrolled subject that he has not fulfilled in that academic year, and has
// attempts left? Throws DbError.
bool CanBeFinishedIn(int year, int study, const QString& pair);

// Condition on ZKOUS: passed after the faculty's decisive day, so that it does not count for the advance out of its
// year, however often that is evaluated again.
inline constexpr char kAfterDecisiveDay[] = R"(
    exists (select 1 from STUDIUM d join PARAMS on PATAG = d.SFAK
             where d.SIDENT = ZIDENT and ZDATUM > PADROZHPROPOSTUP and ZSKR2 < to_char(PADROZHPROPOSTUP, 'YYYY')))";

// Condition on ZKOUS: passed or recognised after the fulfilment was evaluated on `day`, as its last change tells. A
// column of STUDIUM needs the name of its table. Only the journal knows the hour, and today's evaluation may have been
// repeated. Half a subject that its new enrolment has taken over was passed before, and so was one whose grade, day or
// teacher is only corrected.
QString PassedAfter(const QString& day);

// Condition on ZKOUS: a subject that was passed at this moment is not any more. Here whoever corrects a result is told
// what rests on it; teachers correct theirs on the web. State examinations have their own checks.
QString LostAfter(const QString& moment);

// Condition on ZKOUS, or on the record of that name: nothing was attempted there, and all that it shows comes from an
// earlier enrolment of the subject.
QString ShowsOnlyTakenOver(const QString& record = "ZKOUS");

struct UnfinishedExams {
  int Year = 0, YearLimit = 0;
  bool ByCurrentSubject = false;  // the subject as it is in Year, not as it was when enrolled
  bool StateExamsOnly = false;
  bool EvenIfEnrolledAgain = false;  // for YearLimit or later; else the subject needs no longer be carried over
};
// "WHERE …" over ZKOUS k, POVINN p and STUD s.
QStringList BuildUnfinishedExamsWhere(const UnfinishedExams& exams);
