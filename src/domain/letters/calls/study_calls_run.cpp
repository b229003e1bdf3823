#include "domain/letters/calls/study_calls_run.h"

#include "shell/not_built_yet.h"

void MakeCancellationNotice(int, const LetterOptions&) { NotBuiltYet("Oznámení o stornu písemnosti"); }
bool GenerateEnrolmentCalls(const CallsRun&) { NotBuiltYet("Generování výzev"); }
