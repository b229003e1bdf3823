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

// Whoever comes to a page is where its last edit ended, before the first one in its first field: after a detour to
// another page he goes on with his paper.
void GoToPage(TPageControl& pages, TTabSheet& page);

// An edit begins on the page in front, in the field that the user was in for the record before, also when a message has
// led him to another one. What he types replaces what stands there, or goes nowhere when the field is locked for this
// record.
void BeginTypingOn(TPageControl& pages);

// For commands that follow the current record: those that the role may not use stay off (Tag 99999, see command_rules).
void EnableAllowed(const ComponentList& commands, bool enabled);

// For the closing of a window that runs its edit mode itself: refused during an edit, and the user is shown the way.
bool MayCloseInMode(bool editing);
