// Decisions on doctoral scholarships and the review procedures that a dispatched decision moves on. Dispatch and the
// windows of doctoral scholarships use them.
#pragma once

class Query;

bool IsDoctoralDecision(const QString& documentType);
bool IsDecisionValidForDispatch(int deliveryId);  // false: it must be computed, or its letter made, again

QString GradeByBoard(const QString& study, int year);  // that a decision of this year rests on; empty = none yet

struct DecisionEvaluation {
  QString Study = {};
  int Year = 0;
  QString Grade = {};  // that the decision rests on; "-" has it written in any case
  QDateTime Date = {};
  QString DecisionId = {};
};
struct CheckedEvaluation {
  bool Changed = false;  // the decision was marked to be computed again
  QString NewGrade = {};
  QString ErrorText = {};  // set: it could not be checked
};
CheckedEvaluation UpdateDecisionEvaluation(const DecisionEvaluation& evaluation);

void MinWageAmounts(int year, Query& query);  // adds the statement; its columns are CASTKAAKTROKNEW and CASTKALONI
int GetScholarshipCap(int amount, int startYear, int reviewYear);
QString ReadFeeReviewValue(const QString& column, const QString& ident);  // column: SQL written by the program

void CompleteReviewWorkflowStep(int deliveryId);  // completes the only open step and closes the review
struct ReviewStep {
  int DeliveryId = 0;
  QString ReviewId = {};  // empty = that of the delivery row
  bool Ask = false;
};
void SetReviewStepDone(const ReviewStep& step);  // leaves the review open
