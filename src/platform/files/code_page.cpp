/*
 * Converts texts to and from pages of single bytes by table, and leaves UTF-8, number 65001, to
 * Qt. PageOf builds both directions of a page at its first use and keeps them for the rest of the
 * run. ToReadableCodePage first replaces what the page lacks and then goes through ToCodePage, so
 * whatever is still lacking becomes a question mark there.
 */
#include "platform/files/code_page.h"

#include <QStringDecoder>

#include "platform/sql/base_letter.h"

namespace {

// Every character of a page of single bytes, and the way back: 0 where the page lacks the character.
struct Page {
  QString Characters;
  std::vector<uchar> Bytes = std::vector<uchar>(0x10000);
};

const Page& PageOf(int codePage) {
  static std::mutex guard;
  static std::map<int, Page> known;
  // Guards the search and the building. The reference returned stays good after the lock is gone,
  // because a std::map does not move its elements and none is erased or changed.
  const std::lock_guard lock(guard);
  const auto found = known.find(codePage);
  if (found != known.end()) return found->second;

  QByteArray all(256, '\0');
  for (int i = 0; i < 256; ++i) all[i] = static_cast<char>(i);
  const QByteArray name = codePage == 852     ? "ibm852"
                          : codePage == 895   ? "ibm437"
                          : codePage == 28592 ? "iso-8859-2"
                                              : "windows-" + QByteArray::number(codePage);
  QStringDecoder decode(name);
  Page page{ .Characters = decode.isValid() ? QString(decode(all)) : QString() };
  // An unknown page has left the text empty, so this catches it too.
  if (page.Characters.size() != 256) throw Error(QString("Neznámá kódová stránka %1").arg(codePage));
  // The page of the Kamenický brothers differs from the American one only in its letters.
  if (codePage == 895) page.Characters.replace(0x80, 48, "ČüéďäĎŤčěĚĹÍľĺÄÁÉžŽôöóůÚýÖÜŠĽÝŘťáíóúňŇŮÔšřŕŔ¼§«»");
  // Runs downwards so that the lowest byte wins where two bytes mean the same character. Byte 0 is
  // left out, since 0 marks a character the page lacks.
  for (int i = 255; i > 0; --i) {
    if (page.Characters[i] != QChar::ReplacementCharacter)
      page.Bytes[page.Characters[i].unicode()] = static_cast<uchar>(i);
  }
  return known.emplace(codePage, std::move(page)).first->second;
}

}  // namespace

QByteArray ToCodePage(const QString& text, int codePage) {
  if (codePage == 65001) return text.toUtf8();
  const uchar* const known = PageOf(codePage).Bytes.data();
  // A letter and its accent may come as two characters; the page has them as one.
  const QString composed = text.normalized(QString::NormalizationForm_C);
  QByteArray bytes(composed.size(), Qt::Uninitialized);
  std::ranges::transform(composed, bytes.data(), [known](QChar letter) {
    // The null character is the one whose byte really is 0, so it must not become a question mark.
    return known[letter.unicode()] || letter.isNull() ? static_cast<char>(known[letter.unicode()]) : '?';
  });
  return bytes;
}

QByteArray ToReadableCodePage(const QString& text, int codePage) {
  if (codePage == 65001) return text.toUtf8();
  const std::vector<uchar>& known = PageOf(codePage).Bytes;
  QString readable = text.normalized(QString::NormalizationForm_C);
  for (QChar& letter : readable) {
    if (!known[letter.unicode()] && !letter.isNull()) letter = QChar(char16_t(WithoutAccent(letter.unicode())));
  }
  return ToCodePage(readable, codePage);
}

QString FromCodePage(QByteArrayView bytes, int codePage) {
  if (codePage == 65001) return QString::fromUtf8(bytes);
  const Page& page = PageOf(codePage);
  QString text(bytes.size(), Qt::Uninitialized);
  // Without the cast a byte such as 0xE1 could be negative where char is signed, and index before
  // the text.
  for (qsizetype i = 0; i < bytes.size(); ++i) text[i] = page.Characters[static_cast<uchar>(bytes[i])];
  return text;
}
