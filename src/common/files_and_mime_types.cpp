/*
 * Finds file endings for MIME types, splits and builds file names, copies files into the working
 * folder and writes text lines. FileNameOf is the common base: the name functions cut off the
 * folders with it first, so dots in folder names do not matter. Line writing has two ways of
 * remembering a failure: WriteTextLine uses the shared TextFileWriteFailed, which covers a run
 * over several files, while WriteStreamLine relies on the state of its own writer.
 */
#include "common/files_and_mime_types.h"

#include <QDir>

#include "common/text/text_character_filter.h"
#include "common/text/text_functions.h"
#include "shell/message_window.h"
#include "shell/session_state.h"

// An ending and the types that get it. Some are not the usual ones: the web application stores documents so.
static const char* const mimeTypes = R"(
3g2 video/3gpp2
3gp video/3gp video/3gpp
7zip application/x-compressed
aac audio/x-acc
ac3 audio/ac3
ai application/postscript
aif audio/aiff audio/x-aiff
au audio/x-au
avi application/x-troff-msvideo video/avi video/msvideo video/x-msvideo
bin application/mac-binary application/macbinary application/x-binary application/x-macbinary
bmp application/bmp application/x-bmp application/x-win-bitmap image/bmp image/ms-bmp image/x-bitmap image/x-bmp image/x-ms-bmp image/x-win-bitmap image/x-windows-bmp image/x-xbitmap
cdr application/cdr application/coreldraw application/x-cdr application/x-coreldraw image/cdr image/x-cdr zz-application/zz-winassoc-cdr
cpt application/mac-compactpro
crl application/pkcs-crl application/pkix-crl
crt application/pkix-cert application/x-x509-ca-cert
css text/css
csv application/vnd.msexcel text/comma-separated-values text/x-comma-separated-values
dcr application/x-director
doc application/msword
docx application/vnd.openxmlformats-officedocument.wordprocessingml.document
dvi application/x-dvi
eml message/rfc822
exe application/x-msdownload
f4v video/x-f4v
flac audio/x-flac
flv video/x-flv
gif image/gif
gpg application/gpg-keys
gtar application/x-gtar
gzip application/x-gzip
hqx application/mac-binhex application/mac-binhex40 application/x-binhex40 application/x-mac-binhex40
html text/html
ico image/vnd.microsoft.icon image/x-ico image/x-icon
ics text/calendar
jar application/java-archive application/x-jar application/x-java-application
jp2 image/jp2 image/jpm image/jpx video/mj2
jpeg image/jpeg image/pjpeg
js application/x-javascript
json application/json text/json
kml application/vnd.google-earth.kml+xml
kmz application/vnd.google-earth.kmz
log text/x-log
m4a audio/mp4 audio/x-m4a
m4u application/vnd.mpegurl
mid audio/midi
mif application/vnd.mif
mov video/quicktime
movie video/x-sgi-movie
mp3 audio/mp3 audio/mpeg audio/mpeg3 audio/mpg
mp4 video/mp4
mpeg video/mpeg
oda application/oda
ogg application/ogg audio/ogg video/ogg
otf font/otf
p10 application/pkcs10 application/x-pkcs10
p12 application/x-pkcs12
p7a application/x-pkcs7-signature
p7c application/pkcs7-mime application/x-pkcs7-mime
p7r application/x-pkcs7-certreqresp
p7s application/pkcs7-signature
pdf application/octet-stream application/pdf
pem application/x-pem-file application/x-x509-user-cert
pgp application/pgp
php application/php application/x-httpd-php application/x-httpd-php-source application/x-php text/php text/x-php
png image/png image/x-png
ppt application/powerpoint application/vnd.ms-office application/vnd.ms-powerpoint
pptx application/vnd.openxmlformats-officedocument.presentationml.presentation
psd application/x-photoshop image/vnd.adobe.photoshop
ra audio/x-realaudio
ram audio/x-pn-realaudio
rar application/rar application/x-rar application/x-rar-compressed
rpm audio/x-pn-realaudio-plugin
rsa application/x-pkcs7
rtf text/rtf
rtx text/richtext
rv video/vnd.rn-realvideo
sit application/x-stuffit
smil application/smil
srt text/srt
svg image/svg+xml
swf application/x-shockwave-flash
tar application/x-tar
tgz application/x-gzip-compressed
tiff image/tiff
ttf font/ttf
txt text/plain
vcf text/x-vcard
vlc application/videolan
vtt text/vtt
wav audio/wav audio/wave audio/x-wav
wbxml application/wbxml
webm video/webm
webp image/webp
wma audio/x-ms-wma
wmlc application/wmlc
wmv video/x-ms-asf video/x-ms-wmv
woff font/woff
woff2 font/woff2
xhtml application/xhtml+xml
xl application/excel
xls application/msexcel application/x-dos_ms_excel application/x-excel application/x-ms-excel application/x-msexcel application/x-xls application/xls
xlsx application/vnd.ms-excel application/vnd.openxmlformats-officedocument.spreadsheetml.sheet
xml application/xml text/xml
xsl text/xsl
xspf application/xspf+xml
z application/x-compress
zip application/s-compressed application/x-zip application/x-zip-compressed application/zip multipart/x-zip
zsh text/x-scriptzsh
)";

// The table is turned round once, at the first call, from ending and types to type and ending; if
// two lines held the same type, the later would win. The type must match exactly:
// "application/vnd.ms-excel" gives "xlsx", but "text/plain; charset=utf-8" gives an empty string.
QString GetMimeExtension(const QString& mimeType) {
  static const QHash<QString, QString> extensions = [] {
    QHash<QString, QString> all;
    for (const QString& line : QString(mimeTypes).split('\n', Qt::SkipEmptyParts)) {
      const QStringList words = line.split(' ');
      // The first word of a line is the ending, and the rest are its types.
      for (const QString& type : words.mid(1)) all[type] = words[0];
    }
    return all;
  }();
  return extensions.value(mimeType);
}

// Paths may come from stored settings and from other computers: both separators count.
static QString FileNameOf(const QString& path) {
  // Without a separator both searches give -1, so the cut starts at 0 and the whole text is the
  // name. "C:\a/b.txt" gives "b.txt".
  return path.mid(std::max(path.lastIndexOf('/'), path.lastIndexOf('\\')) + 1);
}

// The caller may get back the original path, either because the file is missing, is already the
// work copy or could not be copied, so the result must not be taken for a disposable copy.
QString MakeSafeWorkCopy(const QString& path) {
  const QString name = FileNameOf(path);
  QString target = WorkDir + FilterChars(name, 5, true);
  // Comparing with the target must come before the removal below, which would otherwise delete the
  // source itself.
  if (!QFile::exists(path) || QFileInfo(path) == QFileInfo(target)) return path;
  // QFile::copy does not overwrite, so an older copy has to go first. If it cannot be removed, for
  // example because it is still open, a random beginning gives the new copy another name.
  if (QFile::exists(target) && !QFile::remove(target)) target = WorkDir + RandomString(15) + FilterChars(name, 4, true);
  return QFile::copy(path, target) ? target : path;
}

// Only a path is chosen; the file itself is not created here. If a.pdf is taken, 2_a.pdf is tried,
// then 3_a.pdf and so on.
QString GetUniqueTempFileName(const QString& fileName, bool deleteExisting) {
  const QString folder = QDir::tempPath() + "/", name = FileNameOf(fileName);
  QString path = folder + name;
  // When the existing file cannot be deleted, the search for a numbered name goes on as if
  // deleting had not been asked for.
  if (!QFile::exists(path) || (deleteExisting && QFile::remove(path))) return path;
  for (int number = 2; QFile::exists(path); ++number) path = folder + QString::number(number) + "_" + name;
  return path;
}

// A name without an ending is returned whole, and only the last ending is cut off: "report.v2.pdf"
// gives "report.v2".
QString ExtractFileBaseName(const QString& path) {
  const QString name = FileNameOf(path), extension = ExtractFileExtNoDot(path);
  return extension.isEmpty() ? name : name.left(name.indexOf("." + extension));
}

QString ExtractFileExtNoDot(const QString& path) {
  const QString name = FileNameOf(path);
  // Without a dot the start is 0, so the length 0 is needed to give an empty string instead of the
  // whole name. Only the last ending counts: "a.tar.gz" gives "gz".
  return name.mid(name.lastIndexOf('.') + 1, name.contains('.') ? -1 : 0);
}

static void TellWriteFailure() { ShowMsg("Nelze zapisovat do vytvářeného souboru"); }

// Once the flag is set, nothing more is written and no second message appears, for any file, until
// a caller clears the flag.
void WriteTextLine(TextWriter& file, const QString& text, bool newLine) {
  if (TextFileWriteFailed || (newLine ? file.WriteLine(text) : file.Write(text))) return;
  TextFileWriteFailed = true;
  TellWriteFailure();
}

// A writer that has already failed is skipped without a message, and TextFileWriteFailed is
// neither read nor set.
void WriteStreamLine(TextWriter& writer, const QString& text) {
  if (!writer.Failed() && !writer.WriteLine(text)) TellWriteFailure();
}

bool ForceDirectoryPath(const QString& path) {
  const QString native = QString(path).replace('\\', '/');  // as stored folders are written
  // A drive letter, as in "C:\docs", has ":" as its second character. Such a path is refused;
  // otherwise mkpath would take it for a relative one and make a folder named "C:".
  const bool ofAnotherSystem = native.mid(1, 1) == ":";
  // A folder that already exists also counts as success.
  return !ofAnotherSystem && QDir().mkpath(native);
}
