// Makes rows of ZKOUS from enrolment lines: one for each semester of a subject, empty or with the attempts that an
// earlier record hands over. The commands for one study and the generation for many use it. A failed statement throws.
#pragma once
#include "domain/checks/enrolment_subjects.h"

struct ExamEnrolment {  // what all records of one enrolment have in common
  int Study = 0, Year = 0;
  QString YearOfStudy = {};        // "?" = as PZAPIS_TMP has it for each subject
  QString UsualYearOfStudy = "?";  // where that has none
  bool CreditStudy = false;
};

// All columns of a new record except its number, ZKDO and ZDT. The second part of a subject that begins in the summer
// lies in the next academic year.
QVariantMap NewExamColumns(const ExamEnrolment& enrolment, const EnrolmentLine& line, int part);
inline int PartsOf(const EnrolmentLine& line) { return line.Subject.Semesters == 2 ? 2 : 1; }

// Whoever has the subject already, as by his plan, gets what he had passed of it before all the same, in each semester
// in which he has not been examined yet. False: there is nothing to take over.
bool TakeOverAttempts(const ExamEnrolment& enrolment, const EnrolmentLine& line, const QDateTime& stamp);

// The highest number among the study's records. Call it in the transaction that uses the next ones: it locks the table.
int NextExamPairNumber(int study);
// A colleague may have enrolled a subject since the lines were checked. Takes such lines out and returns a finding for
// each. Call it after NextExamPairNumber, whose lock keeps the answer true.
QStringList DropEnrolledMeanwhile(const ExamEnrolment& enrolment, EnrolmentLines& lines);
// Subjects whose last enrolment was a difference examination that the student has not passed: the next one is, too.
QStringList DifferencesToRepeat(int study);

// Subjects that the office has taken away from a student, as from somebody who studies one year in two. A bulk command
// that is run again for latecomers would bring them back unnoticed. A wrong enrolment of all is taken back, too: the
// first such student is asked about, and the answer holds for the run.
class DeletedSubjects {
 public:
  struct Whose {
    int Study = 0;
    QString Name = {};
    int Year = 0;
    bool InPreEnrolment = false;  // from which he may take them himself
  };
  QStringList StayDeleted(const Whose& of, const QStringList& subjects);

 private:
  std::optional<bool> bringsBack_;
};

QString PairNumberText(int number);  // as ZMARX keeps it
void InsertExamRecord(const QVariantMap& columns);
// After results or records have changed: what they fulfil, where that follows the requisites of subjects. A part of the
// caller's transaction.
void FollowRequisites(int study);
void MarkPreEnrolmentTransferred(const ExamEnrolment& enrolment, const EnrolmentLines& lines);

struct SemesterCounts {
  int Winter = 0, Summer = 0;
  void Add(int semester) { ++(semester == 1 ? Winter : Summer); }
};

struct GeneratedStudy {
  ExamEnrolment Enrolment = {};
  QString Faculty = {}, Plan = {};
  QChar Kind = {};
  bool WithoutWinter = false, AnyYearCorequisite = false;
  QDateTime Stamp = {};
};
struct GeneratedExams {
  bool Failed = false;  // nothing of the study was written; the user has seen why
  QStringList Errors = {}, Notes = {};
  SemesterCounts Written = {};
};
// Checks the lines without asking anybody, and writes all that pass or none. Not inside a transaction: it shows
// failures.
GeneratedExams GenerateExamRecords(const GeneratedStudy& study, EnrolmentLines lines);

inline int PauseAfterFailedInsert = 2000;  // milliseconds; tests shorten it
