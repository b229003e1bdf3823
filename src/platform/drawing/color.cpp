#include "platform/drawing/color.h"

#include <QColor>
#include <QGuiApplication>
#include <QPalette>

static QPalette::ColorRole Role(Color color) {
  if (color == clWindow) return QPalette::Base;
  if (color == clWindowText) return QPalette::Text;
  if (color == clBtnText) return QPalette::ButtonText;
  if (color == clHighlight) return QPalette::Highlight;
  if (color == clHighlightText) return QPalette::HighlightedText;
  if (color == clInfoBk) return QPalette::ToolTipBase;
  if (color == clInfoText) return QPalette::ToolTipText;
  if (color == clHotLight) return QPalette::Link;
  return QPalette::Button;
}

QColor ScreenColor(Color color) {
  if (color.Stored >= 0) return QColor(color.Stored & 0xFF, color.Stored >> 8 & 0xFF, color.Stored >> 16 & 0xFF);
  if (color == clGrayText) return QGuiApplication::palette().color(QPalette::Disabled, QPalette::Text);
  return QGuiApplication::palette().color(QPalette::Active, Role(color));
}

static double Luminance(const QColor& color) {
  const auto linear = [](double part) {
    return part <= 0.04045 ? part / 12.92 : std::pow((part + 0.055) / 1.055, 2.4);
  };
  return 0.2126 * linear(color.redF()) + 0.7152 * linear(color.greenF()) + 0.0722 * linear(color.blueF());
}

// Moves each part by a share of its way to this level of grey.
static QColor Towards(const QColor& color, int grey, double share) {
  const auto part = [&](int from) { return qRound(from + (grey - from) * share); };
  return { part(color.red()), part(color.green()), part(color.blue()) };
}

static Color Stored(const QColor& color) { return Color::Rgb(color.red(), color.green(), color.blue()); }

// Strong colours lose more than pale ones, but stay the stronger: those of one legend can still be told apart. What is
// left is pale enough for whole grids.
Color Softened(Color ground) {
  constexpr double kCalm = 40, kKept = 0.13, kKeptOfBright = 0.05, kDarkest = 0.55;
  if (ground.Stored < 0) return ground;
  QColor color = ScreenColor(ground);
  const auto [least, most] = std::minmax({ color.red(), color.green(), color.blue() });
  const int strength = most - least;
  const double kept = Luminance(color) > 0.6 ? kKeptOfBright : kKept;  // cyan, yellow and lime dazzle most
  if (strength > kCalm) color = Towards(color, most, 1 - (kCalm + (strength - kCalm) * kept) / strength);
  while (Luminance(color) < kDarkest) color = Towards(color, 255, 0.05);
  return Stored(color);
}

Color Readable(Color ink, Color ground) {
  if (ink.Stored < 0) return ink;
  QColor color = ScreenColor(ink);
  if (color.lightness() > 235) return clWindowText;  // it was meant for a dark background
  const double lightest = (Luminance(ScreenColor(ground)) + 0.05) / 4.5 - 0.05;
  while (Luminance(color) > std::max(lightest, 0.01)) color = Towards(color, 0, 0.05);
  return Stored(color);
}
