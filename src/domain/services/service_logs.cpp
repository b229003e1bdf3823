/*
 * Turns local times into UTC, lays out XML for reading and deletes aged subfolders. IndentXmlText
 * parses only a text that contains "<?", and gives it back unchanged when the parsing fails;
 * another text is indented by its lines alone.
 */
#include "domain/services/service_logs.h"

#include <QDir>
#include <QXmlStreamReader>
#include <QXmlStreamWriter>

#include "platform/house.h"

QDateTime LocalToUtc(const QDateTime& local) { return local.toUTC(); }

static std::optional<QString> FormatXmlDocument(const QString& text) {
  QXmlStreamReader reader(text);
  // Otherwise a prefix that is declared nowhere would be an error, and the text would come back
  // unformatted.
  reader.setNamespaceProcessing(false);
  QString formatted;
  QXmlStreamWriter writer(&formatted);
  writer.setAutoFormatting(true);
  while (!reader.atEnd()) {
    reader.readNext();
    if (reader.hasError()) return {};
    if (reader.isStartElement()) {  // names keep their prefixes
      writer.writeStartElement(reader.qualifiedName().toString());
      for (const QXmlStreamAttribute& attribute : reader.attributes())
        writer.writeAttribute(attribute.qualifiedName().toString(), attribute.value().toString());
    } else if (!reader.isWhitespace()) {
      writer.writeCurrentToken(reader);
    }
  }
  return formatted;
}

QString IndentXmlText(const QString& text) {
  if (text.contains("<?")) return FormatXmlDocument(text).value_or(text);
  QStringList lines;
  int level = 0;
  for (const QString& given : text.split('\n', Qt::SkipEmptyParts)) {
    const QString line = given.trimmed();
    const qsizetype tag = line.indexOf('<');
    // The max keeps a surplus closing tag from taking the level below 0.
    if (tag >= 0 && line.mid(tag, 2) == "</") level = std::max(level - 4, 0);
    lines << QString(tag >= 0 ? level : level + 4, ' ') + line;
    if (tag >= 0 && !line.contains("</")) level += 4;
  }
  return lines.join("\r\n");
}

void DeleteOldSubfolders(const QString& folder) {
  // QDir takes an empty path for the current folder, whose subfolders would then be deleted.
  if (folder.isEmpty()) return;
  for (const QFileInfo& inside : QDir(folder).entryInfoList(QDir::Dirs | QDir::NoDotAndDotDot | QDir::NoSymLinks)) {
    const QDateTime made = inside.birthTime().isValid() ? inside.birthTime() : inside.lastModified();
    // Whole days are counted: 30 days and 23 hours give 30 and stay, 31 days go.
    if (made.secsTo(Clock()) / 86400 > 30) QDir(inside.filePath()).removeRecursively();
  }
}
