// The photographs of persons: one large picture each, kept as the file that it came from. The photo window and the
// batch over the list read and write them here. Everything throws what fails.
#pragma once
class QImage;

struct StoredPhoto {
  QByteArray Bytes = {};                   // empty = the person has none
  QString Type = "JPG";                    // the ending of its file
  QString CardLetter = {}, CardCode = {};  // of the card printed last
};
StoredPhoto LoadLargePhoto(int person);

QImage ReadPhotoFile(const QByteArray& bytes);  // refuses what is damaged or far too large for a card
void StorePhotoFile(int person, const QString& fileName, const QString& type);
void ExportPhoto(const StoredPhoto& photo, const QString& fileName);

// What the file of a person's photograph is called, without an ending. It never leads out of its folder.
QString PhotoFileName(int person, const QString& birthNumber, bool forImport);
