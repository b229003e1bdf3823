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
