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
  int Gap = 8, Line = 5, Tight = 2;        // between groups, between lines, between a field and its picker
  int Field = 24, Row = 20, ToolBar = 30;  // heights of entry fields, of grid rows, of tool bars
  int ShortCode = 44, LongCode = 86;
  int Button = 88;  // narrowest button with a text
};
inline constexpr Spacing Space;

// Pixels per inch with which a TextFont becomes a font of the screen: size 8, the ordinary text of windows, is 13
// pixels high.
inline constexpr int ScreenResolution = 117;
QFont ScreenFont(const TextFont& font, double scale = 1);

struct Tints {  // what the style draws with beside the palette
  QColor Ground{ 0xF4, 0xF5, 0xF7 }, Surface{ 0xFF, 0xFF, 0xFF }, Ink{ 0x1E, 0x29, 0x33 }, Faint{ 0x8A, 0x94, 0x9E };
  QColor Line{ 0xD3, 0xD8, 0xDE }, FieldLine{ 0xB4, 0xBC, 0xC6 }, Accent{ 0x2B, 0x66, 0xA8 },
      AccentDark{ 0x1F, 0x4F, 0x86 };
  QColor Plate{ 0xF5, 0xF7, 0xF9 }, PlateLine{ 0xE6, 0xEA, 0xEE };  // of fields that only show
  QColor Entry{ 0xFF, 0xF9, 0xD6 };  // of fields marked in yellow: they can be written now
  QColor Hover{ 0xE7, 0xEE, 0xF6 }, Press{ 0xD3, 0xE1, 0xF0 }, Selected{ 0xCF, 0xE1, 0xF5 };
};
const Tints& HouseTints();
QPalette HousePalette();
QIcon SymbolIcon(Symbol symbol);  // drawn anew for each size; pale while disabled
void DressApplication();          // palette, font and style of the whole program
