/*
 * IsTraineeFinancing answers false; the other functions have empty bodies.
 */
#include "student/record/study_field_editors.h"

bool IsTraineeFinancing() { return false; }
void UprJazykVyuky() {}
void ZmenJazykVyuky() {}
void NastavJazykVyuky() {}
void ShowLanguageChangeDate(bool) {}
