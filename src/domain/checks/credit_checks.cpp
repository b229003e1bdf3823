#include "domain/checks/credit_checks.h"

PlanCredits CheckPlanCredits(const PlanCreditsQuery&) { throw Error("Kontrola kreditů plánu není k dispozici."); }
