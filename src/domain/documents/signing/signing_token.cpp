#include "domain/documents/signing/signing_token.h"

#include "shell/not_built_yet.h"

int FindTokenSlot(const QString&, int&) { NotBuiltYet("Písemnosti"); }
void StopAutoPinThread() { NotBuiltYet("Písemnosti"); }
void ResetSigningSession() { NotBuiltYet("Písemnosti"); }
