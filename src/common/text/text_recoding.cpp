#include "common/text/text_recoding.h"

#include "common/text/text_functions.h"
#include "platform/files/code_page.h"

static QChar Latin2Code(QChar character) {
  static const std::pair<QString, char16_t> exceptions[] = {
    { "€", 'C' },   { "\uFFFD…†‡‰•™©®", ' ' },
    { "‚", 0xB8 },  { "„“”", 0xBD },
    { "‹«", '<' },  { "›»", '>' },
    { "‘’", 0xB4 }, { "–—\u00AD", '-' },
    { "Ś", 'S' },   { "śş", 's' },
    { "Ź", 'Z' },   { "ź", 'z' },
    { "ˇ", 0xA1 },  { "Ą", 0xA5 },
    { "ą", 0xB9 },  { "Ľ", 0xC5 },
    { "ľ", 0xE5 },  { "¦", '|' },
  };
  for (const auto& [characters, code] : exceptions) {
    if (characters.contains(character)) return code;
  }
  const uchar code = ToCodePage(character, 28592).at(0);
  return code == '?' ? character : QChar(code);
}

QString RecodeText(Recoding mode, const QString& text) {
  if (mode == Recoding::WithoutAccents) return RemoveDiacritics(text);
  QString recoded = text;
  for (QChar& character : recoded) character = Latin2Code(character);
  return recoded;
}
