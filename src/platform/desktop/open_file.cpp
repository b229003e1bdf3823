/*
 * Checks what is to be opened, turns it into a QUrl and passes it to Open, which asks OnDesktop's
 * replacement or the desktop itself and throws when that refuses. Documents are sorted by their
 * ending first; those of other kinds go to a save dialog instead.
 */
#include "platform/desktop/open_file.h"

#include <QDesktopServices>
#include <QFileInfo>
#include <QUrl>

#include "platform/files/file_bytes.h"
#include "platform/ui/dialogs.h"

static void Open(const QUrl& target, const QString& what) {
  if (!(OpenOnDesktop ? OpenOnDesktop(target) : QDesktopServices::openUrl(target)))
    throw Error(what + " nelze otevřít: v počítači pro to není nastavený program.");
}

// Web pages and programs are missing on purpose: they could act in the user's name.
bool IsHarmlessKind(const QString& fileName) {
  static const QSet<QString> kinds = { "msg",  "xml", "pdf",  "png",   "tiff", "tif",   "mpg",    "mpg2", "avi",
                                       "mp3",  "wav", "pcm",  "xnkm",  "zfo",  "fo",    "odt",    "ods",  "odp",
                                       "txt",  "csv", "rtf",  "doc",   "docx", "gif",   "xls",    "xlsx", "ppt",
                                       "pptx", "jpg", "jpeg", "mpeg",  "mp2",  "isdoc", "isdocx", "edi",  "dwg",
                                       "shp",  "dbf", "shx",  "prj",   "qix",  "sbn",   "sbx",    "dgn",  "gml",
                                       "gfs",  "xsd", "eml",  "asice", "sce",  "asics", "scs",    "asic" };
  // Only the part after the last dot counts: "a.pdf.exe" is judged as "exe", and "A.PDF" as "pdf".
  // A name without an ending is refused.
  return kinds.contains(QFileInfo(fileName).suffix().toLower());
}

bool OpenDocument(const QString& path) {
  const QFileInfo file(path);
  // A folder fails here, too.
  if (!file.isFile()) throw Error("Soubor " + path + " neexistuje.");
  if (IsHarmlessKind(path)) {
    Open(QUrl::fromLocalFile(file.absoluteFilePath()), "Soubor " + file.fileName());
    return true;
  }
  TSaveDialog dialog;
  dialog.Title = "Soubor tohoto druhu se z bezpečnostních důvodů neotevírá, lze ho uložit";
  dialog.FileName = file.fileName();
  // Choosing the file itself writes nothing. The result is false whether the user saved or
  // cancelled.
  if (dialog.Execute() && QFileInfo(dialog.FileName) != file) SaveFile(dialog.FileName, LoadFile(path));
  return false;
}

void OpenAddress(const QString& address) {
  // Text without a scheme becomes an http address, while the path of a local file becomes a file
  // URL, which the check below refuses.
  const QUrl target = QUrl::fromUserInput(address);
  if (target.scheme() != "http" && target.scheme() != "https")
    throw Error("\"" + address + "\" není adresa webové stránky.");
  Open(target, "Stránku " + target.host());
}

void OpenMail(const QString& address) {
  QUrl target;
  target.setScheme("mailto");
  target.setPath(address.trimmed());
  Open(target, "Zprávu pro " + address);
}
