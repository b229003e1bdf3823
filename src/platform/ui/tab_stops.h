// For a field that is locked in one record and open in most others.
#pragma once
struct TControl;

// The tab key stops there all the same, so that the same keys lead to the same field in every record of a pile.
void KeepTabStop(const TControl& field);
