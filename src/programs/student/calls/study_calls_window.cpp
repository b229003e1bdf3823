#include "programs/student/calls/study_calls_window.h"

#include "shell/not_built_yet.h"

void RunCallCommand(CallCommand) { NotBuiltYet("Okno výzev"); }
