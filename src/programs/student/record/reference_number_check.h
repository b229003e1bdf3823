// A study may have a reference number, and no other study has the same. The check before a study is saved asks here.
#pragma once
struct TControl;

// 0 = a new study. False: another study has it, or it could not be found out.
bool CheckReferenceNumberUnique(TControl& edit, int study);
