#include "domain/documents/dispatch/dispatch_type_rules.h"

#include "shell/not_built_yet.h"

ResolvedDispatch ResolveDispatchType(const DispatchChoice&) { NotBuiltYet("Písemnosti"); }
ProposedDispatch ProposeDispatchType(int, const ContactData&, bool) { NotBuiltYet("Písemnosti"); }
bool IsAdmissionDecision(const QString&) { NotBuiltYet("Písemnosti"); }
bool DecisionNeedsDocuments(Dataset&) { NotBuiltYet("Písemnosti"); }
bool DocumentsMissingAfterDeadline(const AdmissionResult&) { NotBuiltYet("Písemnosti"); }
bool PodkladyDodany(const AdmissionResult&, bool, bool) { NotBuiltYet("Písemnosti"); }
