// For the windows that follow the list of a main window, or are opened for its record and do not name it: the record
// may stand in the place of one that has left the list, as list_way.h tells.
#pragma once
struct TForm;

void NameWhoStandsIn();  // before something is written about the record without an edit of list_way.h
// KeepCommandsInReach, which also names who stands in.
void KeepCommandsBesideList(TForm& window, const std::function<bool()>& edits);
