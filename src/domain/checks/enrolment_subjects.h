// Gathers the subjects of an enrolment as selection lines (see exam_lines.h), from a plan or from what the student has
// enrolled in advance, and makes enrolment lines of them. The enrolment of one study and the generation of examinations
// use it. A failed statement throws.
#pragma once
#include "domain/checks/catalogue_reader.h"

// For a subject that may begin in either semester the user's answer can be kept: 1 winter, 2 summer, 3 both, or these.
// The usual semester is asked for where the catalogue names none and the subject can be passed only once.
constexpr int kAskSemester = 0, kUsualSemester = -1;

struct SemesterQuestion {
  QString FirstLine = {}, SecondLine = {};  // the code and the name of a subject
  int Proposed = 3;
  bool BothAllowed = true;
  int* Kept = nullptr;  // set: the user may have the answer kept there for further subjects
};
int AskEnrolSemester(const SemesterQuestion& question);  // 1, 2 or 3; there is no cancelling
int DueSemester(int academicYear);                       // for which subjects of that year are enrolled now

QStringList LoadStateExamSubjects(const QString& plan, int year, int& keptSemester);

struct CompulsorySubjectsQuery {
  int Study = 0;
  QString Plan = {};
  int Year = 0;
  QChar Kind = 'X';  // B or J by the kind of completion, X both
};
QStringList LoadCompulsorySubjects(const CompulsorySubjectsQuery& query, int& keptSemester);  // not enrolled so far

struct PreEnrolmentQuery {
  int Study = 0;
  QString Faculty = {};
  int Year = 0;
  int Semester = 0;                                           // 3 both; 0 = the one whose enrolment on the web is open
  enum { Waiting, WorkTable, ControlRows } Source = Waiting;  // PZAPIS, PZAPIS_TMP, PZAPISKONTR
  bool ByCode = false;                                        // else by name
  bool RequestsOnly = false;                                  // at one installation; else those without a request there
  bool OfAllFaculties = false;  // else the officer of a second faculty gets only its subjects
  QString OpenFaculties = {};   // from GetFacultiesOpenForStudy: their subjects are left out
  QChar Attribute5 = {};        // P subjects without it, V those with "V"; else all
};
// Replaces the lines; control rows are added to them. Returns when the latest of the rows was written.
QDateTime LoadPreEnrolment(const PreEnrolmentQuery& query, QStringList& lines);

struct EnrolmentLine {  // one subject in one semester, with all that the check and the new records need
  CatalogueSubject Subject = {};
  int Semester = 1;
  // 0, or 1 for a subject that the same list has enrolled before. The check makes it 2 to 9 for a repeated enrolment.
  int Attempt = 0;
  QChar GroupMark = {};  // for ZSIGN
  QChar StudyKind = {};  // for whom it is: D doctoral, R rigorous, P undergraduate, M degree, C lifelong; none = all
  bool HasRequisites = true, IgnoreRequisites = false;
  QString Pair = {}, DoctoralItem = {}, Carried = {};  // of its selection line
  bool Differential = false;                           // enrolled again after one without credits
};
using EnrolmentLines = std::vector<EnrolmentLine>;

struct PreparationQuery {
  QStringList Selection = {};
  int Year = 0;
  QString Faculty = {};
  // Decides the semester that the catalogue and the selection line leave open; none = the user does.
  int* KeptSemester = nullptr;
  bool CountRequisites = true;  // else every line is taken to have some
  bool ForAnyRole = false;      // else the office of a second faculty gets only the subjects of Faculty
};
struct PreparedSubjects {
  EnrolmentLines Lines = {};
  QString OfOtherFaculties = {};  // the codes that were left out for that, each followed by a blank
};
PreparedSubjects PrepareSubjectsForEnrolment(const PreparationQuery& query);
