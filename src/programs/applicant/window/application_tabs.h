// The tabs follow the row of the list: the current application is read, its header and labels are shown, and all who
// show more of it are told.
#pragma once
#include "domain/agenda/window_files.h"
#include "shell/faculty_parameters.h"

struct TFUchazec;

// Of the application in the list's current row; set when the row changes.
inline QString ApplicationFaculty;
inline TParamsF ApplicationFacultyParams;
bool ApplicationIsOpen();  // there is one, and its file is not elsewhere

void Synchronizuj();            // QUcha1 shows the list's row; it is read only when it is closed or shows another one
void ReloadApplication();       // reads it again in any case, but not the list
void ReadChangedApplication();  // the same only if a colleague has changed it; what is chosen on the tabs stays
void NastavUNotes();            // shows the tabs that a row, or an edit, has
void ShowApplicantHeader();
void ShowApplicationInEdit();      // header and labels of a new one, which is not in the list yet
void LoadApplicationExamParams();  // AdmissionParams of its field, and the names of the parts
void ZobrazStudijniProgram();
void ZobrazFakultu2();
QString KdoVyplnilText(const QString& code);  // who chose the field of enrolment

// What shows data of the current application follows it from its own file, and nothing here changes:
//   static const ApplicationFollower follower([](ApplicationEvent event) { … });
using ApplicationEvent = AgendaEvent;
using ApplicationFollower = FollowerOf<TFUchazec>;
