// For a memo that holds one value, as the title of a thesis: it has several lines because it is long.
#pragma once
struct TMemo;

// Whoever comes to it by keys replaces the text by typing, as in a field of one line.
void SelectOnEntry(TMemo& memo);
