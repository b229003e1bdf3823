#include "domain/persons/parenthood_periods.h"

#include "shell/not_built_yet.h"

void ShowParenthoodPeriods(const ParenthoodOfPerson&) { NotBuiltYet("Uznaná doba rodičovství"); }
