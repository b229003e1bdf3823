// The dean's decision on an application: the first one, the one in new proceedings, and the one that grants an appeal.
#pragma once
#include "domain/letters/admission/decision_page.h"
#include "domain/letters/admission/decision_statements.h"

struct PrintedDecision {
  int Pages = 0;
  bool Admitted = false;
};
PrintedDecision PrintAdmissionDecision(const LetterInputs& letter, const DecisionPrint& print,
                                       const DecisionFacts& facts);
