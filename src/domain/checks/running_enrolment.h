// The state of one check of an enrolment while it runs. enrolment_check, enrolment_limits and enrolment_requisites
// share it; everybody else calls CheckEnrolment.
#pragma once
#include "domain/checks/enrolment_check.h"
#include "shell/faculty_parameters.h"

enum class Finding {
  Barred,       // rejects the subject, and its line is marked "!!! "
  Duplicate,    // is marked as well, but one of the lines may stay
  Requisite,    // rejects the subject
  Objection,    // rejects it only where nobody decides: in a batch and with RejectAll
  Note,         // for the study office to look at
  Information,  // stands below a finding, without a subject
};

struct RunningEnrolment : EnrolmentCheck {
  EnrolmentLines& Lines;
  const TParamsF& Rules = GetFacultyParams(Faculty);
  CatalogueReader Catalogue{};
  EnrolmentFindings Findings = {};
  ExamLines Exams = {};  // all of the study, by subject and time
  // Of the plan and its sub-plans with the subjects that may replace them, and of the plan itself without these.
  QStringList Compulsory = {}, Elective = {}, Irreplaceable = {};

  QString Subject = {};  // that findings are about
  bool Rejected = false;

  void Examine(const QString& subject);
  void Report(Finding finding, const Wording& text);
  void Inform(const QString& czech, const QString& english);  // each only where it is not empty
  Wording Named(const QString& code);                         // "INF101-Úvod do programování"
};

// enrolment_limits.cpp
void CheckAttributeLimits(RunningEnrolment& run, size_t at, QStringList& reported);
bool IsOnceAYear(const RunningEnrolment& run, const CatalogueSubject& subject);
struct EarlierEnrolments {
  int Total = 0;
  int Counted = 0;                          // against the limit of enrolments
  int LastYear = -1, LastYearOfStudy = -1;  // of the latest one
  int LastAttended = -1;                    // the year into which its fulfilment was moved, or its own
  bool Reported = false;                    // a finding has said enough about them
};
EarlierEnrolments CheckEarlierEnrolments(RunningEnrolment& run, const EnrolmentLine& line);
void CheckRepeatedEnrolment(RunningEnrolment& run, EnrolmentLine& line, EarlierEnrolments earlier);  // sets its Attempt

// enrolment_requisites.cpp
void CheckTimedPrerequisite(RunningEnrolment& run, const EnrolmentLine& line);
void CheckEnrolmentRequisites(RunningEnrolment& run);
