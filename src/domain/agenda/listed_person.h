// The list of a main window after the save of one record: the rows of its person are read again, which also show his
// data, and count his other studies.
#pragma once

// Also reads the current record in full again. The whole list is read only when the filter has changed, or when others
// do not stand where they stood. An edit that goes on meanwhile comes first: the list is read at its end.
void RefreshListedPerson(const QString& person);
