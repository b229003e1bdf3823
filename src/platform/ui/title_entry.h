// For a memo that holds one value, as the title of a thesis or the reason of a letter: it has several lines because it
// is long.
#pragma once
struct TMemo;

// Whoever comes to it by keys, or finds himself there as the window opens, replaces the text by typing, as in a field
// of one line.
void SelectOnEntry(TMemo& memo);
