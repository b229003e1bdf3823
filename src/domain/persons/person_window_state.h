// What the window of a person and the windows that open it tell each other.
#pragma once

inline bool NewStudyPersonPending = false;  // the person window is open for the person of a new study or application
inline bool EditDeferred = false;           // that person may be edited only once the study or application is saved
// Persons come by the hundred: small dialogs that only confirm do it by themselves.
inline bool BulkImportActive = false;

void CloseShownPerson();  // its data changed: they are read again when the window shows them next
