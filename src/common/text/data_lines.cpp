/*
 * Reads delivered text files into clean lines, gives access to their fields, and closes the
 * protocol of an import. ReadDataLines checks and decodes the whole file before it returns
 * anything, so an import never starts on a file that is refused halfway.
 */
#include "common/text/data_lines.h"

#include "common/text/text_file_output.h"
#include "common/text/text_functions.h"
#include "platform/files/code_page.h"
#include "platform/files/file_bytes.h"

constexpr int kLongestFile = 64 << 20, kLongestLine = 4000;

QStringList ReadDataLines(const QString& path) {
  QByteArray bytes = LoadFile(path, kLongestFile);
  // A zero byte betrays a binary file or UTF-16, which would otherwise be decoded as Windows-1250
  // into nonsense.
  if (bytes.contains('\0')) throw Error("Soubor není textový, nebo není v kódování UTF-8 či Windows-1250.");
  if (bytes.startsWith("\xEF\xBB\xBF")) bytes.remove(0, 3);
  // UTF-8 has to be tried first, because its validity can be tested, while accented bytes in
  // Windows-1250 seldom form valid UTF-8.
  QString text = bytes.isValidUtf8() ? QString::fromUtf8(bytes) : FromCodePage(bytes, 1250);
  // The pair goes first; replacing single returns earlier would turn each Windows line end into
  // two.
  QStringList lines = text.replace("\r\n", "\n").replace('\r', '\n').split('\n');
  const auto isBlank = [](QString line) { return line.remove(';').trimmed().isEmpty(); };  // a spreadsheet's last rows
  while (!lines.isEmpty() && isBlank(lines.last())) lines.removeLast();
  for (qsizetype index = 0; index < lines.size(); ++index) {
    if (lines[index].size() > kLongestLine) throw Error(QString("Řádek %1 je příliš dlouhý.").arg(index + 1));
  }
  return lines;
}

QStringList RepeatedLines(const QStringList& lines) {
  QSet<QString> met;
  QStringList repeated;
  for (const QString& line : lines) {
    if (met.contains(line)) repeated << line;
    met << line;
  }
  // A line met three times was added twice, but is reported once.
  repeated.removeDuplicates();
  return repeated;
}

QString DataLine::From(int field) const {  // a line of our own reports ends in ";"
  QString rest = text_.section(';', field).trimmed();
  while (rest.endsWith(';')) rest = rest.chopped(1).trimmed();
  return rest;
}

QString DataLine::Named(const QString& column) const {
  const auto same = [&](const QString& other) { return other.compare(column, Qt::CaseInsensitive) == 0; };
  const auto found = std::ranges::find_if(columns_, same);
  // A DataLine made from plain text has no columns, so every name throws here.
  if (found == columns_.end()) throw Error("Tabulka má chybnou strukturu: chybí pole " + column);
  return At(int(found - columns_.begin()));
}

ImportProtocol::ImportProtocol(const QString& path) : path_(path), file_(path) {}

void ImportProtocol::Finish(bool show) {
  // Closing comes before opening, so the user sees the complete file and a failed write is
  // reported instead of shown.
  if (!file_.Close()) throw Error("Soubor " + path_ + " se nepodařilo uložit.");
  if (show) OpenWithShell(path_);
}

QString ImportProtocol::Key(const QString& key, int width) { return FitToWidth(key, width, true); }
