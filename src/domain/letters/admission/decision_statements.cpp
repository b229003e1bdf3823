#include "domain/letters/admission/decision_statements.h"

#include "shell/not_built_yet.h"

DecisionFacts DecisionFactsOf(Dataset&, bool) { return {}; }
QString BuildDecisionJustification(const DecisionFacts&, bool) { return NotBuiltYetText("Zdůvodnění rozhodnutí"); }
QString DecisionReasonText(const DecisionFacts&) { return NotBuiltYetText("Zdůvodnění rozhodnutí"); }
