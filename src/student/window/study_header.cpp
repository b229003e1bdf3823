/*
 * Each function has an empty body, so calling one leaves the header unchanged.
 */
#include "student/window/study_header.h"

void ShowStudyHeader() {}
void ShowStatePanels(bool, bool, bool) {}
void ShowSecondFacultyLabels() {}
void ShowExamLockLabel() {}
void LoadControlAgentCounts() {}
void UpdateControlAgentButton(bool) {}
