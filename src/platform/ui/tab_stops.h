// For pages that are filled in for one record after the other, some of which have a field locked.
#pragma once
struct TControl;
struct TTabSheet;

// The tab key stops there all the same, so that the same keys lead to the same field in every record of a pile.
void KeepTabStop(const TControl& field);
// At the begin of an edit: the field of this page that the user has just clicked into, or the last one that he had
// clicked into when he began to type. Whoever points at a field for the first record goes on by the keys, also when its
// value was there already and he has typed the next one. false = none.
bool GoToPointedField(const TTabSheet& page);
void ForgetClick();  // another record is shown: whoever has clicked only to read or copy goes on as before
// Tabs, buttons and what never takes an entry come only where there is nothing else.
void GoToFirstEntry(const TTabSheet& page);
