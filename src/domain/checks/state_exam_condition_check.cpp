#include "domain/checks/state_exam_condition_check.h"

StateExamConditions RecomputeStateExamConditions(const StateExamConditionsQuery&) {
  return { .Error = "Kontrola podmínek SZ není k dispozici." };
}
StateExamConditions CheckKlpConditions(const StateExamConditionsQuery&) {
  return { .Error = "Kontrola lhůt KLP není k dispozici." };
}
