/*
 * Maps a letter to ASCII through a table of pairs, else through the first character of its Unicode
 * decomposition, repeated until that is ASCII.
 */
#include "platform/sql/base_letter.h"

static char32_t BaseLetter(char32_t c) {
  static const char32_t others[] = U"đdĐDłlŁLøoØOıiæaÆAœoŒOðdÐDþtÞT–-—-„\"“\"”\"‚'‘'’'\u00A0 ";
  for (int i = 0; others[i]; i += 2) {
    if (others[i] == c) return others[i + 1];
  }
  // ǖ gives ü, then u; what does not decompose gives "?".
  const QString parts = QChar::decomposition(c);
  return parts.isEmpty() ? '?' : parts[0].unicode() < 128 ? parts[0].unicode() : BaseLetter(parts[0].unicode());
}

char32_t WithoutAccent(char32_t letter) {
  static const auto latin = [] {
    std::array<char32_t, 0x250> letters;
    for (char32_t i = 0; i < letters.size(); ++i) letters[i] = i < 128 ? i : BaseLetter(i);
    return letters;
  }();
  return letter < latin.size() ? latin[letter] : BaseLetter(letter);
}
