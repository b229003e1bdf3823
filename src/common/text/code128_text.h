// Identifiers as bars: the text that the font "Code 128" of letters and cards turns into a barcode.
#pragma once

QChar Code128CheckChar(const QString& text, QChar codeSet = 'B');  // character 0 when there is none
// Returns the text with its start, check and stop characters, or "" when it cannot be encoded.
QString EncodeCode128(const QString& text, QChar codeSet = 'B', QChar* checkChar = nullptr);
