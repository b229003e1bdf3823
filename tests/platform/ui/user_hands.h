// A user's hands for tests of controls: keys and mouse, sent the way the screen sends them.
#pragma once
#include <QApplication>
#include <QKeyEvent>
#include <QMouseEvent>
#include <QWidget>

#include "platform/ui/forms.h"

// One round is not enough: handling an event may post others, which a later round delivers.
inline void Settle() {
  for (int i = 0; i < 3; ++i) QApplication::processEvents();
}

inline void PressKey(TForm& form, int key, const QString& text = {}, Qt::KeyboardModifiers with = {}) {
  QWidget* focused = form.Widget()->focusWidget();
  // The focus is asked for again after each event, because a press may move it or leave none. The
  // release then goes to the new holder, or is not sent at all.
  for (const auto type : { QEvent::KeyPress, QEvent::KeyRelease }) {
    if (!focused) return;
    QKeyEvent event(type, key, with, text);
    QApplication::sendEvent(focused, &event);
    focused = form.Widget()->focusWidget();
  }
  Settle();
}

inline void TypeText(TForm& form, const QString& text) {
  // Qt's codes of Latin letters are those of the capitals: "a" goes as key 0x41 with the text "a".
  // No Shift is added for a capital.
  for (const QChar c : text) PressKey(form, c.toUpper().unicode(), c);
}

// Points are those of the widget that receives the mouse.
inline void Mouse(QWidget* widget, QEvent::Type type, const QPoint& at, Qt::KeyboardModifiers with = {}) {
  const bool up = type == QEvent::MouseButtonRelease, move = type == QEvent::MouseMove;
  static ulong time = 1;
  // A move changes no button but has the left one held; a release names the left one and leaves
  // none held.
  QMouseEvent event(type, at, widget->mapToGlobal(at), move ? Qt::NoButton : Qt::LeftButton,
                    up ? Qt::NoButton : Qt::LeftButton, with);
  event.setTimestamp(++time);
  QApplication::sendEvent(widget, &event);
}

inline void ClickAt(QWidget* widget, const QPoint& at, Qt::KeyboardModifiers with = {}) {
  Mouse(widget, QEvent::MouseButtonPress, at, with);
  Mouse(widget, QEvent::MouseButtonRelease, at, with);
  Settle();
}

inline void DragFrom(QWidget* widget, const QPoint& from, const QPoint& to) {
  Mouse(widget, QEvent::MouseButtonPress, from);
  // Multiplying before dividing makes the last step end exactly at the target: from 0 to 40 the
  // moves are at 10, 20, 30 and 40.
  for (int step = 1; step <= 4; ++step) Mouse(widget, QEvent::MouseMove, from + (to - from) * step / 4);
  Mouse(widget, QEvent::MouseButtonRelease, to);
  Settle();
}
