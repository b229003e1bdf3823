#include "domain/documents/delivery/doctoral_decisions_and_reviews.h"

#include "shell/not_built_yet.h"

bool IsDoctoralDecision(const QString&) { NotBuiltYet("Písemnosti"); }
bool IsDecisionValidForDispatch(int) { NotBuiltYet("Písemnosti"); }
CheckedEvaluation UpdateDecisionEvaluation(const DecisionEvaluation&) { NotBuiltYet("Písemnosti"); }
void MinWageAmounts(int, Query&) { NotBuiltYet("Písemnosti"); }
int GetScholarshipCap(int, int, int) { NotBuiltYet("Písemnosti"); }
QString ReadFeeReviewValue(const QString&, const QString&) { NotBuiltYet("Písemnosti"); }
void CompleteReviewWorkflowStep(int) { NotBuiltYet("Písemnosti"); }
void SetReviewStepDone(const ReviewStep&) { NotBuiltYet("Písemnosti"); }
