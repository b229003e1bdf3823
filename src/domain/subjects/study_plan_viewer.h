// The window "Studijní plán": the blocks and subjects of the current study's plan, with what the student has enrolled
// in and fulfilled. It stays open beside the main window and follows its list.
#pragma once

void SetStudyPlanLegend(int year);  // shows the window for that year; ShowStudyPlan fills it
// For the year that the window holds. Does nothing while the window is closed.
void ShowStudyPlan(const QString& plan, int study);
