// What the parts of the window "Filtry a třídění" share: its table, and what every change must tell. Its pages and the
// window of saved definitions include this, not the window.
#pragma once
#include "domain/filters/filter_model.h"

inline tCo DialogTable = tbSTUD;           // that it works on
inline bool DialogChanged = false;         // there are changes that were not put in force yet
inline bool SuppressDialogEvents = false;  // while code sets the controls
// The filter may hold placeholders, as one for mails of the calendar does. The programs have no window that edits such
// a filter, so nothing sets it.
inline bool PlaceholdersAllowed = false;

void MarkFilterChanged();                      // after every change of the filter or sort
void ShowDialogStatement();                    // "Ukázat SQL" anew
void PutDialogItem(const TPolozka_Row& item);  // PutFilterItem on DialogTable, and the statement anew
