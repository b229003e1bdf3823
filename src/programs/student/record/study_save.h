// Saves the study that the main window edits: its checks, the row with its history, and all that a change of state,
// financing or kind brings with it. "&OK" calls it.
#pragma once
class Dataset;

struct StudySaved {
  int Study = -1;              // SIDENT; -1 = not saved: everything stands as it was typed
  bool PersonChanged = false;  // the save has changed the person's data, too
};
StudySaved SaveEditedStudy();

// The row as it was when its edit began, or as a colleague has made it since, which a refused save has found out.
QStringList StartingValues(Dataset& study);
