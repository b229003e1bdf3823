// Checks the spelling of a text by the dictionary of this computer, and lets the user correct it word by word.
#pragma once

struct TRichEdit;

// The corrected text replaces the editor's as plain text, and only once the user has finished the check.
void CheckSpellingIn(TRichEdit& editor);
