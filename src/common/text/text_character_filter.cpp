#include "common/text/text_character_filter.h"

#include "common/text/text_functions.h"

QString ToAscii(const QString& text) {
  static const QMap<QChar, QChar> strokes = { { QChar(u'đ'), 'd' }, { QChar(u'Đ'), 'D' }, { QChar(u'ł'), 'l' },
                                              { QChar(u'Ł'), 'L' }, { QChar(u'ø'), 'o' }, { QChar(u'Ø'), 'O' } };
  QString result = RemoveDiacritics(text);
  for (QChar& character : result) {
    if (character.unicode() > 127) character = strokes.value(character, '?');
  }
  return result;
}

QString FilterChars(const QString& text, int charSet, bool foldDiacritics) {
  static const QString plain = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789";
  static const QString czech = " ,_-áäčďěéëíĺľňóôöřŕšťúůýžÁÄČĎÉĚËÍĹĽŇÓÔÖŔŘŠŤÚŮÝŽ";
  static const QMap<int, QString> further = { { 2, czech },   { 3, czech + "." }, { 4, "._ " },
                                              { 5, "._~- " }, { 6, czech + "/" }, { 7, "_" } };
  const QString extra = further.value(charSet, " "), source = foldDiacritics ? ToAscii(text) : text;
  QString result;
  std::copy_if(source.begin(), source.end(), std::back_inserter(result),
               [&](QChar character) { return plain.contains(character) || extra.contains(character); });
  return result;
}
