// The list of a main window after the save of one record. A university's list has tens of thousands of rows, so only
// those of the record's person are read: they also show his data, and count his other studies.
#pragma once

// Also reads the current record in full again. The whole list is read when a row has come to it, left it, or belongs
// elsewhere now, and when an edit ends that goes on meanwhile.
void RefreshListedPerson(const QString& person);
