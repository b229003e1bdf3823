#include "programs/student/record/fee_liability.h"

#include "shell/not_built_yet.h"

int CountStudyDays(Dataset&, const QDate&) { NotBuiltYet("Odstudované dny"); }
