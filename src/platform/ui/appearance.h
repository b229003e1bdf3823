// The look of all windows in one place: colours, fonts, spacing and the style that draws the controls.
#pragma once
#include <QColor>
#include <QFont>

#include "platform/drawing/canvas.h"
#include "platform/ui/controls.h"
class QIcon;
class QPalette;

struct Spacing {                           // pixels at 100 %
  int Margin = 12, BoxMargin = 8;          // around the content of a window, of a panel
  int Gap = 8, Line = 6, Tight = 2;        // between groups, between lines, between a field and its picker
  int Field = 26, Row = 22, ToolBar = 30;  // heights of entry fields, of grid rows, of tool bars
  int Button = 88;                         // narrowest button with a text
};
inline constexpr Spacing Space;

QColor ScreenColor(Color color);                           // also the colours of the system (negative ones)
QFont ScreenFont(const TextFont& font, double scale = 1);  // size 8 is the ordinary text of windows
QPalette HousePalette();
QIcon SymbolIcon(Symbol symbol);
void DressApplication();  // palette, font and style of the whole program
