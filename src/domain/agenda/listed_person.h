// The list of a main window after the save of one record: the rows of its person are read again, which also show his
// data, and count his other studies.
#pragma once
struct TControl;
struct TTabSheet;

// Also reads the current record in full again. The whole list is read only when the filter has changed, or when others
// do not stand where they stood. An edit that goes on meanwhile comes first: the list is read at its end.
void RefreshListedPerson(const QString& person);

// To the next record or the one before; false = there is none. Who works down the list from a paper means the record
// that followed before the save, though what he typed has moved the saved one to another place, or out of the list.
bool StepInList(bool forward);

// The order of these steps. It holds in one list, and until its user goes to another record by himself.
struct ListWay {
  QString Sql = {}, At = {};  // the statement of the list, and the record that is shown
  QStringList Keys = {};
  QString Left = {};         // the saved one, when he has left the list
  TTabSheet* Tab = nullptr;  // where he was edited
  TControl* Field = nullptr;
};
inline ListWay CurrentWay;
