// Identifiers as bars: the text that the font "Code 128" of letters and cards turns into a barcode.
#pragma once

QChar Code128CheckChar(const QString& text, QChar codeSet = 'B');  // character 0 when there is none
// With start, check and stop; "" on error.
QString EncodeCode128(const QString& text, QChar codeSet = 'B', QChar* checkChar = nullptr);
