// What the fields of a study do while the user types: names of codes, dates of changes, the language of teaching that
// follows the field and the financing. They answer only while a study is edited.
#pragma once

bool IsTraineeFinancing();  // the current study is an incoming trainee's, whose language of teaching is free
void UprJazykVyuky();       // opens or locks the choice of the language
void ZmenJazykVyuky();      // sets the language to that of the study's field
void NastavJazykVyuky();    // does both
void ShowLanguageChangeDate(bool focus);

// Whoever was not to come to the ceremony of his term takes a place in it.
inline const QString kComesByTerm = "Neúčast u již přiděleného termínu lze zrušit pouze přes výběr termínů promocí";
