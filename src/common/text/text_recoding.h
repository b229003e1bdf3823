// Texts for partners that cannot take Czech letters as they are.
#pragma once

enum class Recoding {
  WithoutAccents = 3,
  Latin2Codes = 4  // each character of windows-1250 becomes the character with its code in ISO 8859-2, or a likeness
};
QString RecodeText(Recoding mode, const QString& text);
