// Reduces texts to an alphabet that a file name, a component name or a comparison of names can take.
#pragma once

// Keeps letters and digits, and by the set: 2 Czech letters, blank and ",_-"; 3 the same with "."; 4 blank and "._";
// 5 blank and "._~-"; 6 as 2 with "/"; 7 "_"; any other the blank.
QString FilterChars(const QString& text, int charSet, bool foldDiacritics);
QString ToAscii(const QString& text);  // letters without their accents, "?" for what has none
