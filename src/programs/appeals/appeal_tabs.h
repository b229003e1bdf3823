// The tabs follow the row of the list: its application is read, the header is shown, and all who show more of the
// appeal are told.
#pragma once
#include "domain/agenda/window_files.h"

struct TFOdvolani;

// What shows data of the current appeal follows it from its own file, and nothing here changes:
//   static const AppealFollower follower([](AgendaEvent event) { … });
using AppealFollower = FollowerOf<TFOdvolani>;

bool AppealIsOpen();  // there is one, and the applicant's file is not elsewhere
void NastavONotes();  // shows the tabs that the row and the role have
void ShowAppealHeader();
void ReadChangedAppeal();  // the appeal on its tabs again, if a colleague has changed it
