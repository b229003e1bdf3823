#include "domain/fees/fee_type_restrictions.h"

#include "shell/not_built_yet.h"

void OpenFeeTypeRestrictions(const QString&) { NotBuiltYet("Omezení poplatku"); }
