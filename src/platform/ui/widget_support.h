// What the makers of controls share inside platform/ui: from widgets to components and back, guarded handlers,
// colours and fonts. No window includes it.
#pragma once
#include <QWidget>

#include "platform/house.h"
#include "platform/ui/appearance.h"
#include "platform/ui/forms.h"

TControl* ControlOf(const QWidget* widget);  // the control to which it belongs, also from inside of it; null = none
TForm* FormOf(const QWidget* widget);        // the innermost form around it

// Runs a handler on a copy, since it may replace itself, and tells whether it ended well. No exception may reach
// Qt: it would end the event loop. Every function that Qt calls and that runs code of windows goes through it.
template <class Handler, class... Arguments>
bool Guarded(const Handler& handler, Arguments&&... arguments) {
  try {
    auto copy = handler;
    if constexpr (std::is_constructible_v<bool, Handler>) {
      if (!copy) return true;
    }
    copy(std::forward<Arguments>(arguments)...);
    return true;
  } catch (const Abort&) {
  } catch (const std::exception& error) {
    ReportError(error);
  }
  return false;
}

// The zoom of a control's form. A control whose widget draws by itself multiplies its pixel sizes with it, and
// overrides TControl::Scaled(factor), which is called after each change.
double ScaleOf(const TControl& control);

void NoteTyping(const TControl& control);  // the user has changed its text

// Lets an owner-drawing handler paint in the control's font and colours.
void PaintItem(QPainter& painter, const TControl& control, const DrawEvent& handler, const DrawnItem& item);

// What a window shows of a field: amounts read "12 000,00". Set takes it back.
QString ShownText(const Field& field);
void SetTyped(Field& field, const QString& text);

QString PlainLines(const QString& text);  // trimmed, with line ends of one character
// A tip as plain text; its line ends may be CR alone.
void ShowTipText(QWidget& at, const QPoint& screen, const QString& text, int seconds = 20);
