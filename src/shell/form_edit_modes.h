// The Tags of components say what may be used while browsing and while editing. The main windows and all windows
// with an edit mode apply them here.
#pragma once
#include "platform/ui/forms.h"

// Menu items and tool buttons follow one decimal digit of their Tag: 0 enabled, 1 disabled, 2 and more only the item.
// Level 0: the last digit (examinations), 1: the second (browsing), 2: the third (editing), 3: the fourth.
void ApplyTagRights(TForm& form, int level);

// Tag -1: entered while editing, then yellow. 100: only while browsing. 110: off from the start of editing on.
// -100: only while editing. Other Tags are left alone.
void SetFormEditMode(TForm& form, bool editing);

// An edit begins in the first field of the page in front, or in the one that the user has last clicked into. So the
// same keys fill in the same fields of each record, whatever he did before. What is locked for this record keeps its
// place among them and takes nothing, with a beep.
void BeginTypingOn(TPageControl& pages);

// For commands that follow the current record: those that the role may not use stay off (Tag 99999, see command_rules).
void EnableAllowed(const ComponentList& commands, bool enabled);

// For the closing of a window that runs its edit mode itself: refused during an edit, and the user is shown the way.
bool MayCloseInMode(bool editing);
