#include "programs/student/dialogs/enrolment_date_change.h"

#include "shell/not_built_yet.h"

bool ChangeEnrolmentDate(Dataset&, const QString&) { NotBuiltYet("Oprava zápisu do studia"); }
