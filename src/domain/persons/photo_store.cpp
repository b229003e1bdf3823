/*
 * Keeps the large photograph of a person in STUDFOTO as the bytes of its source file, and moves it
 * between files and the database. StorePhotoFile checks a file before it opens the transaction
 * that replaces the picture; LoadLargePhoto returns the stored bytes, which ExportPhoto writes out
 * unchanged.
 */
#include "domain/persons/photo_store.h"

#include <QImage>
#include <QRegularExpression>

#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "platform/drawing/photograph.h"
#include "platform/files/file_bytes.h"
#include "shell/organisation_settings.h"

constexpr int kLongestSide = 5000;
// 20 << 20 is 20 971 520 bytes, that is 20 MiB.
constexpr qint64 kLargestFile = 20 << 20;

// Lets through ASCII letters and digits alone, so no dot or path separator reaches a file name:
// "JPG" passes, "../x" and an empty text throw.
static QString PlainName(const QString& name) {
  static const QRegularExpression plain(QRegularExpression::anchoredPattern("[0-9A-Za-z]+"));
  if (!plain.match(name).hasMatch()) throw Error("\"" + name + "\" nelze použít ve jménu souboru s fotografií.");
  return name;
}

QString PhotoFileName(int person, const QString& birthNumber, bool forImport) {
  // The person's number names the file if the installation imports by it or no birth number is
  // known.
  const bool byKey = forImport && AtInstallation(Settings().PhotoNameByPersonIdInstallation);
  return byKey || birthNumber.isEmpty() ? QString::number(person) : PlainName(birthNumber);
}

StoredPhoto LoadLargePhoto(int person) {
  QueryRows row = Rows("select FOTO, FTYP, PRUKZNAK, PRUKRKOD from STUDFOTO where OIDENT = :ID and FSIZE = 'L'",
                       { { "ID", person } });
  return { row["FOTO"].AsBytes(), row["FTYP"].IsNull() ? "JPG" : PlainName(row["FTYP"].Text()), row["PRUKZNAK"].Text(),
           row["PRUKRKOD"].Text() };
}

QImage ReadPhotoFile(const QByteArray& bytes) {
  QImage picture;
  try {
    // One point more than allowed is asked for, so that 5000 passes and 5001 is still recognised
    // as too large.
    picture = ReadPicture(bytes, { kLongestSide + 1, kLongestSide + 1 });
  } catch (const Error&) {
    throw Error("Obrázek nelze otevřít");
  }
  if (std::max(picture.width(), picture.height()) > kLongestSide)
    throw Error(QString("Obrázek je příliš velký, smí mít nejvýše %1 × %1 bodů.").arg(kLongestSide));
  return picture;
}

void StorePhotoFile(int person, const QString& fileName, const QString& type) {
  const QByteArray bytes = LoadFile(fileName, kLargestFile);
  // Called for its exceptions; the original bytes are stored, not the decoded picture.
  ReadPhotoFile(bytes);
  const QVariantMap key{ { "ID", person } };
  const QVariantMap values{ { "ID", person }, { "TYP", PlainName(type) }, { "FOTO", bytes } };
  DbTransaction together;
  Rows("select OIDENT from OSOBA where OIDENT = :ID for update", key);  // two offices must not both insert one
  // Update first, insert when no row changed. Whoever waited for the lock above finds the other's
  // row here.
  if (Change("update STUDFOTO set FTYP = :TYP, FOTO = :FOTO where OIDENT = :ID and FSIZE = 'L'", values,
             "Fotografii se nepodařilo aktualizovat v databázi: ") == 0) {
    Change(R"(
      insert into STUDFOTO (SFRODC, OIDENT, FSIZE, FTYP, FOTO)
      values ((select ORODC from OSOBA where OIDENT = :ID), :ID, 'L', :TYP, :FOTO))",
           values, "Fotografii se nepodařilo uložit do databáze: ");
  }
  // The small picture was made from the old photograph.
  Change("update STUDFOTO set FOTO = null where OIDENT = :ID and FSIZE = 'S'", key,
         "Nepodařilo se vyNULLovat malou fotografii");
  // An exception in any step above skips this, so the pictures change together or not at all.
  together.Commit();
}

void ExportPhoto(const StoredPhoto& photo, const QString& fileName) {
  try {
    SaveFile(fileName, photo.Bytes);
  } catch (const Error& error) {
    throw Error("Fotografii se nepodařilo uložit do souboru " + fileName + ": \r\n" + error.Text);
  }
}
