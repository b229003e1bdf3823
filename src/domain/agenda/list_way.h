// From one record of a main window's list to the next. Who works down the list from a paper means the record that
// followed before the save, though what he typed has moved the saved one to another place, or out of the list.
#pragma once
struct TComponent;
struct TControl;
struct TTabSheet;

bool StepInList(bool forward);  // false = there is no other record, and the user has heard it
// Who calls for another record during an edit has closed the refusal of an entry and goes on with his paper. The next
// entry would be stored here, so he is told.
bool MayLeaveRecord(bool editing);

// At the begin of an edit. The record shown may stand in the place of one that has left the list. Without a step the
// user means the one who followed on the paper, or has forgotten the step: then he is told. Whoever edits the record
// that he has just saved in the same window, or its thesis on the same page, may have forgotten it, too, and hears a
// beep.
void NameWhoStandsIn(const TComponent* place);
void KeepSaved(const TComponent& place);  // after a save there

void GoOnFromHere();  // the user has chosen the record that is shown

// The program opens another page by itself: something is to be corrected there, or no record is listed. The next one is
// edited again where the user was.
void KeepPage(TTabSheet& opened);  // before
void ShowEmptyList();
void ReturnToPage();  // at the begin of an edit; also names who stands in
void FollowSearch();  // after a quick selection: the one that it has found is shown where the user was
void FollowPage();    // at each change of the page: whoever has gone to another one by himself edits where he goes

// For those who read the list again.
void KeepWay();                     // before
void LeaveWay(const QString& key);  // this record is listed no more, and another one is shown in its place

// The order of the steps. It holds in one list, and until the user goes to another record by himself or steps on in
// sight of the list.
struct ListWay {
  QString Sql = {}, At = {};  // the statement of the list, and the record that is shown
  QStringList Keys = {};
  QString Left = {};  // the one that was shown before and has left the list
  struct {
    TTabSheet *Opened = nullptr, *Before = nullptr;
    QString Key = {};     // the record for which it was opened
    bool Nobody = false;  // it was opened because no record is listed
  } Page = {};            // that the program has opened
};
inline ListWay CurrentWay;
