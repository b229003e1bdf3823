// Decides whether a study has fulfilled one obligation. Every check asks here. The evaluation works on the working set
// and on what CatalogueReader has read.
//
// A subject is fulfilled when it was passed, or when one that replaces it is fulfilled. A group is, when its fulfilled
// members bring its minimum; where it leaves a choice, each examination counts for one of them. What the catalogue has
// ended counts for those who have passed it or what replaces it.
#pragma once
#include "domain/checks/exam_lines.h"

struct ObligationQuery {
  QString Code = {};  // a subject, a small group, the number of a plan group, or "-" and that of a state-exam group
  int Year = 0;       // academic year; 0 = none in particular
  int Study = 0;      // whose own subjects join the plan groups
  bool UseInterchangeable = false;
  // A subject that is only enrolled in the year counts as fulfilled; also one of any year, or of the year before.
  bool EnrolledCounts = false, AnyYear = false, AcceptPreviousYear = false;
};

struct ObligationDetail {  // one line about a group that was evaluated
  enum { Header, NoLimit, Member } Kind = Member;
  QString Text = {};  // with its indentation
  QString Code = {};  // of the member
  // Of a header: P subjects, B points or K credits, how many are needed and how many were achieved.
  QChar LimitKind = {};
  int Limit = 0, Achieved = 0;
  bool Nested = false;
};

struct Obligation {
  bool Fulfilled = false;
  int Points = 0;                // the credits of a fulfilled subject, or what an unfulfilled group has achieved
  int Credits = 0;               // that the catalogue gives for the subject, whatever it was fulfilled by
  int Worth = 0;                 // to its group, where examinations count once
  int Count = 0;                 // how many times it was fulfilled
  QStringList By = {};           // the passed subjects of which any one would do; none for a group
  bool Replaced = false;         // by these, else it was passed itself
  std::vector<QDate> Days = {};  // of these times, earliest first; a record without a date gives a null one
  std::vector<ObligationDetail> Details = {};

  QDate Day() const { return Days.empty() ? QDate() : Days.front(); }
};

// Adds a synthetic line for each code that it had to work out, so that a later question about the code is answered from
// `lines`, without details. Throws Error when the catalogue cannot be read.
Obligation EvaluateSubjectOrGroup(const ObligationQuery& query, ExamLines& lines);
// Leaves `lines` as they were: for callers whose questions differ in the year or in what counts.
bool IsObligationMet(const ObligationQuery& query, ExamLines& lines);

// Subjects that replace each other are fulfilled by one examination. Where each must bring something of its own, this
// leaves every examination to one of them; those that get none are not fulfilled. One stands for several when it has
// the credits of all, as a subject that was split since; its points remain with the first. What replaces several goes
// to the one of most worth, else to the first.
void CountExaminationsOnce(std::vector<Obligation>& found);

struct RequisiteQuery {
  QString Subject = {};
  int Year = 0, Study = 0;
  QChar Kind = 'P';  // as in RequisiteRule
  // Enrolment takes the rules for enrolment and those without a purpose; the next two only those marked so.
  enum { Enrolment, OnceFulfilled, Fulfilment, AnyPurpose } Purpose = Enrolment;
  bool WithGroups = true;  // else only ordinary subjects of this school
  bool WithEnded = false;  // also those that the catalogue no longer has in the year
};
QStringList LoadRequisites(const RequisiteQuery& query);  // those that the catalogue has in the year, each once
