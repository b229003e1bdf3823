// Saves the study that the main window edits: its checks, the row with its history, and all that a change of state,
// financing or kind brings with it. "&OK" calls it.
#pragma once

struct StudySaved {
  int Study = -1;              // SIDENT; -1 = not saved: everything stands as it was typed
  bool PersonChanged = false;  // the save has changed the person's data, too
};
StudySaved SaveEditedStudy();
