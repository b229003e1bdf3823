// Whom a letter is true of. The dispatcher asks here for every letter, whether it is made alone or for a whole list,
// and while its dialog is still open.
#pragma once

struct Letter;

// Throws LetterRefused with what speaks against it.
void RequireTrue(const Letter& letter);
