#include "domain/letters/calls/call_detail_dialog.h"

#include "shell/not_built_yet.h"

bool AskImportCallDefaults(StudentCall&) { NotBuiltYet("Údaje výzvy"); }
