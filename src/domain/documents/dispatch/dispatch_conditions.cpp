#include "domain/documents/dispatch/dispatch_conditions.h"

#include "shell/not_built_yet.h"

bool DecisionMatchesAdmission(const QString&, int) { NotBuiltYet("Písemnosti"); }
bool ApplicantPodkladyDodany(const QString&, bool*) { NotBuiltYet("Písemnosti"); }
bool KeepsSpslFile(const QString&) { NotBuiltYet("Písemnosti"); }
bool HasLegalForceDocument(const QString&) { NotBuiltYet("Písemnosti"); }
