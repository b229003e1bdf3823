// Tabs that follow the row of the list, what a change of the tab brings, and the refresh command. Every other file of
// the student agenda reads here whose study is shown.
#pragma once
#include "shell/faculty_parameters.h"
struct TComponent;

// Of the study in the list's current row; set when the row changes.
inline QString StudyFaculty, StudyFaculty2;  // its faculty and its second one
inline TParamsF StudyFacultyParams;          // of StudyFaculty
inline QString StudyLanguage;                // "ENG" where English letters are written, else empty

void SStudVyberDataChange();            // the list stands on another row
void SStudVyberEnableControls();        // after a walk over the list: its row is followed once
void SNotesChange(TComponent* sender);  // another tab is active
void MObnovaClick(TComponent* sender);  // reads again what the active tab shows
