/*
 * Creates one temporary folder at the first request and hands out paths in it.
 */
#include "common/private_folder.h"

#include <QDir>
#include <QTemporaryDir>

#include "common/text/text_functions.h"

// Ask again for each file instead of keeping the path: a folder that vanished is replaced under a
// new name.
QString PrivateFolder() {
  static std::unique_ptr<QTemporaryDir> folder;
  // A cleaner of the temporary folder may have taken it away during a long session.
  if (!folder || !folder->isValid() || !QDir(folder->path()).exists())
    folder = std::make_unique<QTemporaryDir>(QDir::tempPath() + "/vantero-XXXXXX");
  if (!folder->isValid()) throw Error("Složku pro pracovní soubory nelze založit: " + folder->errorString());
  return folder->path() + "/";
}

QString PrivateFileName(const QString& name) {
  const QString folder = PrivateFolder();
  // Either separator ends the directory part: "a\b/c.pdf" leaves "c.pdf".
  const QString plain = name.mid(std::max(name.lastIndexOf('/'), name.lastIndexOf('\\')) + 1);
  if (plain.isEmpty()) return folder + "TMP_" + RandomString(15) + ".PDF";
  QString path = folder + plain;
  // With x.pdf and 2_x.pdf present the result is 3_x.pdf.
  for (int number = 2; QFile::exists(path); ++number) path = folder + QString::number(number) + "_" + plain;
  return path;
}

WorkFile::~WorkFile() { QFile::remove(Path); }
