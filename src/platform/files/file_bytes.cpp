#include "platform/files/file_bytes.h"

#include <QFile>
#include <QFileInfo>
#include <QSaveFile>

QByteArray LoadFile(const QString& path, qint64 limit) {
  QFile file(path);
  if (!file.open(QIODevice::ReadOnly)) throw Error("Soubor " + path + " nelze otevřít: " + file.errorString());
  if (file.isSequential()) throw Error(path + " není soubor.");
  if (file.size() > limit) throw Error("Soubor " + path + " je příliš velký.");
  const QByteArray bytes = file.readAll();
  if (file.error() != QFile::NoError) throw Error("Soubor " + path + " nelze přečíst: " + file.errorString());
  return bytes;
}

void SaveFile(const QString& path, const QByteArray& bytes) {
  // A device or folder is not replaced.
  if (const QFileInfo there(path); there.exists() && !there.isFile()) throw Error(path + " není soubor.");
  QSaveFile file(path);
  file.setDirectWriteFallback(true);  // where files may be changed but not made
  if (!file.open(QIODevice::WriteOnly) || file.write(bytes) != bytes.size() || !file.commit()) {
    throw Error("Soubor " + path + " nelze uložit: " + file.errorString());
  }
}
