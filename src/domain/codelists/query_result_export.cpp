/*
 * Writes the rows of a dataset as lines of text, either as cells with a separator or as tagged
 * lines. Both ways first bring the line breaks of long texts to one form, then join the lines or
 * write the breaks as visible characters, so that a value never spreads over several lines of the
 * file.
 */
#include "domain/codelists/query_result_export.h"

#include "platform/data/dataset.h"
#include "platform/files/text_writer.h"

static QStringList LinesOf(const QString& text) {
  QString lines = text;
  return lines.replace("\r\n", "\n").replace('\r', '\n').split('\n');
}

static QString SeparatedValue(const Field& field) {
  if (field.Type == DataType::Blob) return {};
  if (field.Type != DataType::Memo && field.Type != DataType::Text) return field.DisplayText();
  QStringList lines = LinesOf(field.Text());
  // A break at the end leaves an empty last piece, which would add a space: "a\r\nb\r\n" gives "a
  // b".
  if (lines.size() > 1 && lines.last().isEmpty()) lines.removeLast();
  return lines.join(' ');
}

// The key of a file at the records service holds "|": without quotes it would shift the columns behind it. So would a
// value that begins with a quotation mark.
static QString AsOneCell(QString value, QChar separator) {
  // Quotes inside are doubled: a"b|c becomes "a""b|c".
  return value.contains(separator) || value.startsWith('"') ? '"' + value.replace('"', "\"\"") + '"' : value;
}

void WriteSeparatedRows(Dataset& data, QChar separator, TextWriter& file) {
  QStringList cells;
  for (const Field* field : data.Fields()) cells << field->Name;
  file.WriteLine(cells.join(separator));
  for (int row = 0; row < data.Count(); ++row) {
    const Dataset::RowScope at(data, row);
    cells.clear();
    for (const Field* field : data.Fields()) cells << AsOneCell(SeparatedValue(*field), separator);
    file.WriteLine(cells.join(separator));
  }
}

// Backslashes go first; later, those added for the breaks would be doubled too.
static QString Escaped(QString text) { return text.replace('\\', "\\\\").replace('\r', "\\r").replace('\n', "\\n"); }

static QString TaggedValue(const Field& field) {
  if (field.Type == DataType::Number || field.Type == DataType::Date) return Escaped(field.DisplayText());
  if (field.IsNull()) return {};
  QStringList lines = LinesOf(field.Text());
  if (lines.size() > 1 && lines.last().isEmpty()) lines.removeLast();
  QString value;
  // Each line gets its break, the last one too. An empty text thus differs from a null, which
  // leaves nothing after the colon.
  for (const QString& line : lines) value += Escaped(line) + "\\r\\n";
  return value;
}

void WriteTaggedRows(Dataset& data, TextWriter& file) {
  for (int row = 0; row < data.Count(); ++row) {
    const Dataset::RowScope at(data, row);
    if (row > 0) file.WriteLine({});
    for (const Field* field : data.Fields()) file.WriteLine(field->Name.toUpper() + ":" + TaggedValue(*field));
  }
}
