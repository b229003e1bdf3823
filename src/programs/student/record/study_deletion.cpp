#include "programs/student/record/study_deletion.h"

#include "shell/not_built_yet.h"

StudyDeletion DeleteStudyWithDependants(int, bool) { NotBuiltYet("Výmaz studia"); }
