// The bands that a report gets without being told: head and foot of a new one, and groups for the sort in force.
#pragma once
#include "domain/reports/run_state.h"

void FillGroupLevels(InformaceOSestavach& report);  // from its sort; fields that reports do not offer make no level
void AddDefaultBands(InformaceOSestavach& report, bool newReport);  // after FillGroupLevels
