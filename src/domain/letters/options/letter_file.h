// The PDF of a letter as the print dialog asked for it: with the appended file, and signed or sealed.
#pragma once

struct LetterOptions;

struct RunBroken : Error {  // no further letter can be made, also in a series
  using Error::Error;
};

bool IsLetterSigned(const LetterOptions& options);  // with a key file or the token
// Ends the open PDF and writes it. What cannot be appended or signed is RunBroken, a refused seal an Error.
void WriteLetterFile(const LetterOptions& options, const QString& file, bool sign);
