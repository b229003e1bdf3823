/*
 * Gives the whole program its look. DressApplication hands Qt the style, palette, font and icon,
 * and must run after the QApplication is made, because the icon is painted on a pixmap. Palette
 * and icon take most of their colours from HouseTints, so a change there reaches both.
 */
#include "platform/ui/appearance.h"

#include <QApplication>
#include <QIcon>
#include <QPainter>
#include <QPalette>

#include "platform/ui/house_style.h"

QFont ScreenFont(const TextFont& font, double scale) {
  QFont made(font.Family);
  // Size 8 gives 8 * 117 / 72 = 13 pixels, and 19.5, rounded to 20, at scale 1.5. The sign of the
  // size is dropped, and at least 1 is kept because Qt refuses a pixel size of 0.
  made.setPixelSize(std::max(1, qRound(std::abs(font.Size) * ScreenResolution / 72.0 * scale)));
  made.setBold(font.Bold);
  made.setItalic(font.Italic);
  made.setUnderline(font.Underline);
  made.setStrikeOut(font.StrikeOut);
  return made;
}

const Tints& HouseTints() {
  static const Tints tints;
  return tints;
}

QPalette HousePalette() {
  const Tints& tints = HouseTints();
  QPalette palette;
  const auto set = [&](QPalette::ColorRole role, const QColor& color) { palette.setColor(role, color); };
  set(QPalette::Window, tints.Ground);
  set(QPalette::Button, tints.Ground);  // clBtnFace: fields that cannot be typed into look like the window
  set(QPalette::Base, tints.Surface);
  set(QPalette::AlternateBase, QColor(0xF8, 0xF9, 0xFB));
  // Selected text keeps the dark ink, because the highlight behind it is pale.
  for (const auto role : { QPalette::WindowText, QPalette::Text, QPalette::ButtonText, QPalette::HighlightedText })
    set(role, tints.Ink);
  set(QPalette::Highlight, tints.Selected);
  set(QPalette::BrightText, QColor(0xB3, 0x26, 0x1E));
  set(QPalette::Link, tints.Accent);
  set(QPalette::LinkVisited, tints.AccentDark);
  set(QPalette::ToolTipBase, QColor(0xFF, 0xFD, 0xF0));
  set(QPalette::ToolTipText, tints.Ink);
  set(QPalette::PlaceholderText, tints.Faint);
  set(QPalette::Light, tints.Surface);
  set(QPalette::Midlight, tints.Hover);
  set(QPalette::Mid, tints.FieldLine);
  set(QPalette::Dark, tints.Faint);
  set(QPalette::Shadow, tints.Line);
  // Must follow the general colours: setColor without a group sets all groups, the disabled one
  // too, and would overwrite these.
  for (const auto role : { QPalette::WindowText, QPalette::Text, QPalette::ButtonText, QPalette::HighlightedText })
    palette.setColor(QPalette::Disabled, role, tints.Faint);
  palette.setColor(QPalette::Disabled, QPalette::Base, tints.Ground);
  return palette;
}

// A graduate's cap on the accent colour.
static QIcon ProgramIcon() {
  QPixmap picture(64, 64);
  picture.fill(Qt::transparent);
  QPainter painter(&picture);
  painter.setRenderHint(QPainter::Antialiasing);
  painter.setPen(Qt::NoPen);
  painter.setBrush(HouseTints().Accent);
  painter.drawRoundedRect(picture.rect(), 12, 12);
  painter.setBrush(Qt::white);
  // The board, below it the cap, and at the right the tassel, all in the 64 by 64 pixels of the
  // picture.
  painter.drawPolygon(QPolygon({ { 32, 14 }, { 58, 26 }, { 32, 38 }, { 6, 26 } }));
  painter.drawPolygon(QPolygon({ { 17, 35 }, { 32, 42 }, { 47, 35 }, { 47, 45 }, { 32, 51 }, { 17, 45 } }));
  painter.drawRect(53, 27, 3, 18);
  // The painter must let go of the pixmap before it is returned as an icon.
  painter.end();
  return picture;
}

void DressApplication() {
  static bool done = false;
  // Later calls return here, so style and palette are set once.
  if (std::exchange(done, true)) return;
  // QApplication takes ownership of the style.
  QApplication::setStyle(new HouseStyle);
  QApplication::setPalette(HousePalette());
  QApplication::setFont(ScreenFont({}));
  QApplication::setWindowIcon(ProgramIcon());
  QApplication::setQuitOnLastWindowClosed(false);  // windows hide; the program ends when it says so
}
