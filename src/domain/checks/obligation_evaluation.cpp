#include "domain/checks/obligation_evaluation.h"

Obligation EvaluateSubjectOrGroup(const ObligationQuery&, QStringList&) {
  throw Error("Vyhodnocení povinností není k dispozici.");
}
