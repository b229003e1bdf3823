/*
 * The handlers do nothing, and CarryOverUnfinishedExams answers false whatever it is given.
 */
#include "student/record/study_edit.h"

void MStEditClick(TComponent*) {}
void BStudEndEdit(TComponent*) {}
void MStZrusClick(TComponent*) {}
void MStEditDruhClick(TComponent*) {}
void SetPreferEnglish(bool) {}
bool CarryOverUnfinishedExams(const CarriedOverExams&) { return false; }
