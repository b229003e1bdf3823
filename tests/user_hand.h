// The user's hand for tests of windows: keys and the mouse as they come from outside.
#pragma once
#include "platform/ui/forms.h"

void Press(const QString& keys);    // "Ctrl+F", "Enter", "Esc", "Tab" to whatever has the focus
void Type(const QString& text);     // character by character
void Compose(const QString& text);  // as a dead key and a letter do
void ClickOn(TControl& control);    // in its middle, or where its tick is
void ClickAt(TControl& control, const QPoint& point, bool twice = false);
void RightClickOn(TControl& control);
void Drag(TControl& control, const std::vector<QPoint>& way);  // down at the first point, up at the last
std::string ErrorsShown(const std::function<void()>& action);  // the texts that ReportError got meanwhile, one a line
