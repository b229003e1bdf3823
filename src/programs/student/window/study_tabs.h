// Tabs that follow the row of the list, what a change of the tab brings, and the refresh command. Every other file of
// the student agenda reads here whose study is shown.
#pragma once
#include "domain/agenda/window_files.h"
#include "shell/faculty_parameters.h"
struct TComponent;
struct TFStudent;

// Of the study in the list's current row; set when the row changes.
inline QString StudyFaculty, StudyFaculty2;  // its faculty and its second one
inline TParamsF StudyFacultyParams;          // of StudyFaculty
inline QString StudyLanguage;                // "ENG" where English letters are written, else empty

void SStudVyberDataChange();                      // the list stands on another row
void TakeRulesOfListedStudy();                    // the same for the values above, without the windows
void SNotesChange(TComponent* sender);            // another tab is active
void MObnovaClick(TComponent* sender = nullptr);  // reads again what the active tab shows

// A window that shows data of the current study, also one that is docked into a tab, follows the study from its own
// file, and nothing here changes:
//   static const StudyFollower follower([](StudyEvent event) { if (event == StudyEvent::Row) ShowPlan(); });
using StudyEvent = AgendaEvent;  // of these a study has no EditMode and no Role
using StudyFollower = FollowerOf<TFStudent>;
