// What the fields of a study do while the user types: names of codes, dates of changes, the language of teaching that
// follows the field and the financing. They answer only while a study is edited.
#pragma once

bool IsTraineeFinancing();  // of the current study: its language of teaching is free
void UprJazykVyuky();       // the language can be chosen, or not
void ZmenJazykVyuky();      // the language of the study's field
void NastavJazykVyuky();    // both
void ShowLanguageChangeDate(bool focus);
