// A study may have a reference number, and no other study has the same. The check before a study is saved asks here.
#pragma once
struct TControl;

// Shows a message and returns false when another study has the number, or the look-up failed. A new study passes 0.
bool CheckReferenceNumberUnique(TControl& edit, int study);
