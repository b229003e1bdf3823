/*
 * Breaks texts into lines by their width in a control's font, and works out how many characters a
 * field needs.
 */
#include "common/forms/grid_hints.h"

static constexpr int CellMargin = 8;  // beside a text in a cell or an edit, both sides together

static QStringList Wrapped(const TControl& control, const QString& text, int width) {
  QStringList lines;
  for (const QString& paragraph : QString(text).remove('\r').split('\n')) {
    QString line;
    for (const QString& word : paragraph.split(' ')) {
      const QString longer = line.isEmpty() ? word : line + " " + word;
      // The first word of a line is taken even when it is too wide, since words are not split.
      if (line.isEmpty() || control.TextWidth(longer) <= width) {
        line = longer;
      } else {
        lines << std::exchange(line, word);
      }
    }
    lines << line;
  }
  return lines;
}

void SetWrappedHint(TControl& edit, const QString& text, int width) {
  QStringList lines = Wrapped(edit, text, edit.Width() - CellMargin);
  // One line at the edit's own width means that the text fits, so no hint is needed. Only a longer
  // text is wrapped again to the given width.
  if (lines.size() < 2) {
    lines.clear();
  } else if (width > 0) {
    lines = Wrapped(edit, text, width);
  }
  edit.Hint = lines.join("\r\n");
}

FieldWidth GetFieldWidthChars(Dataset& query, const QString& fieldName) {
  const Field& field = query[fieldName];
  if (field.Type != DataType::Number) return { field.Size };
  // The decimal separator takes one more place: precision 10 and scale 2 give 11 characters.
  return { field.Precision + (field.Scale != 0), field.Precision, field.Scale };
}
