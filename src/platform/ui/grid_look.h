// Colours, texts and marks of everything that shows rows: grids, lists and trees. For platform/ui only.
#pragma once
#include <QColor>

#include "platform/drawing/color.h"

class QFontMetrics;
class QPainter;

enum class Mark;

struct GridColors {
  QColor Ground, Text, Line, Title, TitleText, TitleLine, Selected, Unfocused, Accent;
};
const GridColors& Shades();

QColor Mixed(const QColor& ground, const QColor& other, double share);  // a share of the other colour
QColor InkOn(const QColor& ground, Color ink);                          // dark enough to be read there

// Writes a cell's text in the pen's colour; what does not fit ends in dots, so that no cut number looks whole.
void DrawCellText(QPainter& painter, const QRect& area, const QString& text, Qt::Alignment alignment);
bool CellTextFits(const QFontMetrics& metrics, const QRect& area, const QString& text);
// A tick box or a radio button in the middle of the area.
void DrawMark(QPainter& painter, const QRect& area, Mark mark);
