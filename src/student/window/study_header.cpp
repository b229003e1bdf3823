#include "student/window/study_header.h"

void ShowStudyHeader() {}
void UpdateControlAgentButton(bool) {}
