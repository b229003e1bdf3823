#include "domain/services/seal_service.h"

#include "shell/not_built_yet.h"

SealAnswer SealPdf(const QString&, const QString&) { NotBuiltYet("Písemnosti"); }
SealAnswer VerifyPdfSeal(const QString&) { NotBuiltYet("Písemnosti"); }
bool IsSealValidationSetUp() { NotBuiltYet("Písemnosti"); }
