// Checks one study against what its plan asks for at one check term, and gives the protocol and the verdict. The check
// window, the batches, the windows of points and the conditions of the state examination all come in here. A batch
// keeps a CatalogueReader alive around its loop, so that each plan is read once.
#pragma once
#include "domain/checks/exam_lines.h"
#include "domain/checks/protocol.h"

class Dataset;

struct CheckedStudy {
  int Id = 0;
  QString Faculty = {}, Plan = {}, DiplomaField = {}, AdmissionYear = {}, Financing = {};
  QChar Kind = {}, State = {};
  bool CreditStudy = false;
  bool LimitedConditionalEnrolments = false;  // its field of study restricts or excludes them
  int YearOfStudy = 0, AcademicYear = 0;      // at present
  QString Stage = {};                         // SETAPA; from 21 on it counts semesters

  bool IsDoctoralAtUniversity() const;
};
CheckedStudy CheckedStudyOf(Dataset& row);  // of STUDIUM or STUD with all columns
CheckedStudy LoadCheckedStudy(int study);   // throws Error, also when there is no such study

struct ObligationsQuery {
  CheckedStudy Study = {};
  QString Plan = {};     // the study's own, or another one
  QString Term = {};     // a code of KTERMIN (see CheckTermOf), or kAllStateExamTerms
  int Year = 0;          // the academic year whose plan and checks apply
  QDateTime Until = {};  // only what was fulfilled by then counts; null = all. A day of an earlier advance is left out
};
// With the day up to which the faculty counts at this term. The commands of the offices ask all with it.
ObligationsQuery QueryOfCheck(const CheckedStudy& study, const QString& plan, const QString& term, int year);
int CheckYearAt(const QString& faculty, int year);  // one faculty checks its plans of 2009 as those of 2010

struct StateExamSubject {
  QString Code = {}, Term = {};
  QDateTime Met = {};  // when the checks of its term were fulfilled; null = not known
};

struct Obligations {
  // A letter of CombineCheckResult. With kAllStateExamTerms "+" says that all of them are fulfilled. There is no
  // verdict when a statement failed: the caller then shows Failure, and stores, changes and deletes nothing.
  std::optional<QChar> Verdict = {};
  QString Failure = {};
  Protocol Lines = {};               // as far as the check came
  QStringList CheckedSubjects = {};  // the subjects and groups that items named: the code in 12 characters, the name
  ExamLines Fulfilled = {};          // what the check has counted
  // Only with kAllStateExamTerms: the subjects whose checks were not failed, and why the verdict is not "+".
  std::vector<StateExamSubject> StateExamSubjects = {};
  QString StateExamSummary = {};
  bool HasItems = false;  // of the plan; else only a subject that was enrolled too often can fail a year of study
};
Obligations RunObligationsCheck(const ObligationsQuery& query);  // throws no Error
