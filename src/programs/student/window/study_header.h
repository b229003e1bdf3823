// What the main window derives from the current study: names and colours above the tabs, panels and buttons that only
// some studies have. The tabs that follow the list call it for every row.
#pragma once

void ShowStudyHeader();
void ShowStatePanels(bool showState, bool showResult, bool showNextState);
void ShowSecondFacultyLabels();
void ShowExamLockLabel();
void EnableStateExamConditions();  // also whenever the tab's records change

// The control agent's button; the counts are read once, at the program's start.
void LoadControlAgentCounts();
void UpdateControlAgentButton(bool atStart);
// Shows a column of the study whose control is not bound to it. Other columns are left alone.
void ShowUnboundControl(const QString& column);
