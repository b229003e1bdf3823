// What speaks against a decision on admission, or an invitation to enrol, that closing_letters is about to make.
#pragma once
#include "domain/letters/admission/decision_page.h"
#include "domain/letters/admission/decision_statements.h"
#include "platform/data/dataset.h"

struct PlannedDecision {  // of one application
  Dataset& Application;
  DecisionKind Kind;
  QString Code = {};  // of the document
  bool Preview = false;
  QString Date = {};  // that it will bear
  DecisionFacts Facts = {};

  QString operator[](const char* column) const { return Application[column].Text().trimmed(); }
  bool IsInvitation() const { return Code.startsWith("POZVZAP"); }
};

// The day that the application has for its decision belongs to an earlier letter, and would be untrue of this one.
bool IsDayOfFormerLetter(const QDate& day, Dataset& application);
// What the office must put right first, or cannot any more; empty = nothing.
QString WhyNotNow(const PlannedDecision& decision);
// The decision that has left and says the opposite; empty = none.
QString ContradictingDecision(const PlannedDecision& decision);
// A stored decision refuses whom the result admits now, or the other way round. Elsewhere than at the university its
// mark does not tell: one that admits before the documents have come is not marked as positive.
bool SaysOpposite(int letter);
