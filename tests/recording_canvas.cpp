/*
 * Keeps texts and lines in two lists in the order of drawing and turns them into strings only when
 * a test asks for them. Lines() sorts what was drawn into rows by height and scales pixels to
 * columns, while Texts() leaves the order as it was. Wipe() empties both lists, so what is drawn
 * next starts on a blank page.
 */
#include "recording_canvas.h"

void RecordingCanvas::DrawText(const QPoint& topLeft, const QString& text) {
  if (!text.isEmpty()) texts_.push_back({ topLeft, text, Font() });
}

void RecordingCanvas::DrawFrame(const QRect& area) {
  DrawLine(area.topLeft(), area.topRight());
  DrawLine(area.bottomLeft(), area.bottomRight());
  DrawLine(area.topLeft(), area.bottomLeft());
  DrawLine(area.topRight(), area.bottomRight());
}

void RecordingCanvas::Wipe() {
  texts_.clear();
  lines_.clear();
}

QStringList RecordingCanvas::Lines(int pixelsPerColumn) const {
  std::map<std::pair<int, bool>, QString> rows;  // by height; at one height a line stands above the texts
  const auto put = [&](QString& row, int x, const QString& text) {
    // At 10 pixels per column, x 120 gives column 12; a negative x lands in column 0. What is put
    // later covers what stood there.
    const int column = std::max(0, x / pixelsPerColumn);
    row = row.leftJustified(column).replace(column, text.size(), text);
  };
  for (const Drawn& text : texts_) put(rows[{ text.At.y(), true }], text.At.x(), text.Text);
  for (const QRect& line : lines_) {
    if (line.height() == 1) put(rows[{ line.top(), false }], line.left(), QString(line.width() / pixelsPerColumn, '-'));
  }
  QStringList lines;
  for (auto& [place, row] : rows) {
    for (const QRect& line : lines_) {
      // Bars go only into rows that a text has opened, and the row at the line's bottom gets none.
      if (line.height() > 1 && place.second && place.first >= line.top() && place.first < line.bottom())
        put(row, line.left(), "|");
    }
    while (row.endsWith(' ')) row.chop(1);
    lines << row;
  }
  return lines;
}

QStringList RecordingCanvas::Texts() const {
  QStringList texts;
  for (const auto& [at, text, font] : texts_) {
    const QString style = QString(font.Bold ? "B" : "") + (font.Italic ? "I" : "") + (font.Underline ? "U" : "");
    texts << QString("%1,%2 %3%4 ").arg(at.x()).arg(at.y()).arg(font.Size).arg(style) + text;
  }
  return texts;
}
