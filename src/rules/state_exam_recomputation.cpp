/*
 * Returns a value-initialised recalculation, whatever the study and the flag.
 */
#include "rules/state_exam_recomputation.h"
StateExamRecalculation RecalcStateExamConditions(int, bool) { return {}; }
