#include "student/window/study_tabs.h"

#include "student/window/main_window.h"

void SStudVyberDataChange() {}
void SStudVyberEnableControls() {}
void SNotesChange(TComponent*) {}
void MObnovaClick(TComponent*) {}
