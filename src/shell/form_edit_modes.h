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

// By its number: in the page's first field, so that the same keys fill in the same fields for each record. Whoever has
// begun to type where his edits begin, and comes back from another page, goes on there.
void GoToPage(TPageControl& pages, TTabSheet& page);

// An edit begins on the page in front: from its tab as above, else in the first of the fields that the user has filled
// in for the record before, also when a message has led him to another one. What he types replaces what stands there,
// or goes nowhere when the field is locked for this record.
void BeginTypingOn(TPageControl& pages);

// For commands that follow the current record: those that the role may not use stay off (Tag 99999, see command_rules).
void EnableAllowed(const ComponentList& commands, bool enabled);

// For the closing of a window that runs its edit mode itself: refused during an edit, and the user is shown the way.
bool MayCloseInMode(bool editing);
