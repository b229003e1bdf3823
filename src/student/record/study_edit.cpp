#include "student/record/study_edit.h"

void MStEditClick(TComponent*) {}
void BStudEndEdit(TComponent*) {}
