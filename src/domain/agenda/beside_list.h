// For the commands of a main window outside its edit, and for the windows that follow its list or are opened for its
// record: the record may stand in the place of one that has left the list, as list_way.h tells.
#pragma once
struct TForm;

void NameWhoStandsIn();  // before something is written about the record without an edit of list_way.h
// KeepCommandsInReach, which also names who stands in.
void KeepCommandsBesideList(TForm& window, const std::function<bool()>& edits);
// The same for a main window, those docked into it and those whose title names the record: they name only who stands in
// for somebody that was searched for, as most commands serve whoever works through a list.
void KeepCommandsOnList(TForm& window);
