// Decides which of the subjects proposed for a study may be enrolled in an academic year, and explains every problem in
// Czech and in English. It stands before every way in which subjects become examination records, and writes nothing.
#pragma once
#include "domain/checks/enrolment_subjects.h"
#include "domain/checks/exam_lines.h"
#include "domain/checks/protocol.h"

struct EnrolmentCheck {
  int Study = 0;
  QString Faculty = {};  // whose parameters and rules apply
  QString Plan = {};     // may be empty
  QChar StudyKind = {};
  int Year = 0;
  int YearOfStudy = 0;  // that is being enrolled; 0 = not known

  // A batch asks nobody: every finding but a note rejects, and capacity and teaching are not looked at.
  bool Batch = false;
  bool CreditCheck = false;  // notes the credits against the plan, at the faculties that ask for it
  bool EctsCheck = false, CapacityCheck = false, TeachingCheck = true;
  bool WithoutWinter = false;       // its lessons are over
  bool AnyYearCorequisite = false;  // an unfinished enrolment of any year satisfies a corequisite
  // Also requisites, enrolments of the same semester, and the medical certificate, which a student brings when he
  // enrols. Without it a subject that is not taught only gives a note.
  bool FullCheck = true;
  bool MayImprove = false;  // a subject that was passed with a three may be enrolled again
  bool Restore = false;     // subjects that only break requisites stay in the list, for the user to decide
  bool RejectAll = false;   // every finding rejects its subject, and nothing is written

  const ExamRecords* Records = nullptr;  // of the study, when the caller has them already
};

struct ImprovedSubject {
  QString Code = {};
  QString Passed = {};  // "2024/1"
};
struct EnrolmentFindings {
  Protocol Errors = {};  // a line that begins with "!!! " is about a subject that is not enrolled in any case
  Protocol Notes = {};
  std::vector<ImprovedSubject> Improved = {};
};

// Takes the rejected lines out and sets Attempt of the others. Throws Error when a statement fails.
EnrolmentFindings CheckEnrolment(const EnrolmentCheck& check, EnrolmentLines& lines);
