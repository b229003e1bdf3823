// A colour as stored data hold it; everything that paints uses it.
#pragma once

class QColor;

struct Color {  // 0x00BBGGRR; negative = a colour of the system
  int Stored;
  constexpr explicit Color(int stored) : Stored(stored) {}
  static constexpr Color Rgb(int red, int green, int blue) { return Color(red | green << 8 | blue << 16); }
  bool operator==(const Color&) const = default;
};

inline constexpr Color clWindow{ -6 }, clWindowText{ -9 }, clBtnFace{ -16 }, clBtnText{ -19 }, clHighlight{ -14 },
    clHighlightText{ -15 }, clGrayText{ -18 }, clInfoBk{ -25 }, clInfoText{ -24 }, clHotLight{ -27 };
inline constexpr Color clBlack{ 0x000000 }, clMaroon{ 0x000080 }, clGreen{ 0x008000 }, clOlive{ 0x008080 },
    clNavy{ 0x800000 }, clPurple{ 0x800080 }, clTeal{ 0x808000 }, clGray{ 0x808080 }, clSilver{ 0xC0C0C0 },
    clRed{ 0x0000FF }, clLime{ 0x00FF00 }, clYellow{ 0x00FFFF }, clBlue{ 0xFF0000 }, clFuchsia{ 0xFF00FF },
    clAqua{ 0xFFFF00 }, clWhite{ 0xFFFFFF }, clMoneyGreen{ 0xC0DCC0 }, clSkyBlue{ 0xF0CAA6 }, clCream{ 0xF0FBFF },
    clMedGray{ 0xA4A0A0 };

QColor ScreenColor(Color color);  // colours of the system follow the program's palette

// On the screen every background goes through Softened and every text through Readable. Both keep the hue. The
// controls do it themselves, also for what a window draws into them.
Color Softened(Color ground);
Color Readable(Color ink, Color ground);  // dark enough for a contrast of 4.5
