/*
 * LocateStudyInList answers false; the other functions have empty bodies.
 */
#include "student/window/list_refresh.h"

void RefreshStudentList(const ListRefresh&) {}
bool LocateStudyInList(int) { return false; }
void UpdateStudentTabs(bool) {}
void EnableListCommands() {}
void ShowSortLabels() {}
