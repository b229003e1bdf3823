/*
 * Computes the Code 128 check character and frames a text with the font's start, check and stop
 * characters.
 */
#include "common/text/code128_text.h"

#include "shell/message_window.h"

// Values 0 to 94 lie at 32 to 126 in the font; from 95 on they continue at 195.
static QChar FontCharacter(int value) { return QChar(value <= 94 ? value + 32 : value + 100); }

QChar Code128CheckChar(const QString& text, QChar codeSet) {
  if (text.isEmpty()) {
    ShowMsg("Prázdný řetězec pro Code 128");
    return {};
  }
  const int start = codeSet == 'A' ? 103 : codeSet == 'B' ? 104 : codeSet == 'C' ? 105 : 0;
  if (start == 0) {
    ShowMsg("Neznámý CodeSet pro čárový kód.");
    return {};
  }
  qint64 sum = start;
  // Each character weighs its position: "AB" in set B gives 104 + 33 + 68 = 205, and 205 % 103 is
  // 102.
  for (qsizetype i = 0; i < text.size(); ++i) sum += (i + 1) * (text[i].unicode() - 32);
  return FontCharacter(int((sum % 103 + 103) % 103));
}

QString EncodeCode128(const QString& text, QChar codeSet, QChar* checkChar) {
  const QChar check = Code128CheckChar(text, codeSet);
  if (checkChar) *checkChar = check;
  return check.isNull() ? QString() : FontCharacter(104) + text + check + FontCharacter(106);
}
