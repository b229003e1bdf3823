/*
 * Plays the user's keyboard and mouse by sending Qt events straight to widgets, with no need of a
 * desktop. Press and Type go through Send, which picks the widget that would get the key; the
 * mouse functions work in the coordinates of a control. Most of them end with ProcessMessages, so
 * that a test sees the effects of the input when they return.
 */
#include "user_hand.h"

#include <QApplication>
#include <QKeyEvent>
#include <QKeySequence>
#include <QMenu>
#include <QMouseEvent>
#include <QWidget>

#include "platform/house.h"

// Qt exports this function but declares it in no public header, so the declaration has to match
// the Qt that is linked.
QT_BEGIN_NAMESPACE
Q_GUI_EXPORT bool qt_sendShortcutOverrideEvent(QObject* receiver, ulong time, int key, Qt::KeyboardModifiers with,
                                               const QString& text, bool repeated, ushort count);
QT_END_NAMESPACE

// As from the keyboard: an open menu comes first, then shortcuts and the letters of menus and buttons.
static void Send(int key, Qt::KeyboardModifiers with, const QString& text) {
  const bool mayBeShortcut = with & (Qt::ControlModifier | Qt::AltModifier);
  // The target is looked up again for the release, since the press may have closed a menu or moved
  // the focus.
  for (const QEvent::Type type : { QEvent::KeyPress, QEvent::KeyRelease }) {
    QWidget* widget = qobject_cast<QMenu*>(QApplication::activePopupWidget());
    if (!widget) widget = QApplication::focusWidget();
    if (widget && !widget->isVisible()) widget = nullptr;  // without a desktop a closed window keeps the focus
    if (!widget && ActiveForm())
      widget = ActiveForm()->ActiveControl ? ActiveForm()->ActiveControl->Widget() : ActiveForm()->Widget();
    if (!widget) return;
    if (widget->focusProxy()) widget = widget->focusProxy();
    // A key taken as a shortcut ends here; the widget gets neither press nor release.
    if (mayBeShortcut && type == QEvent::KeyPress && qt_sendShortcutOverrideEvent(widget, 0, key, with, text, false, 1))
      return;
    QKeyEvent event(type, key, with, text);
    QCoreApplication::sendEvent(widget, &event);
  }
}

void Press(const QString& keys) {
  // Only the first combination of a sequence is used. "Alt+U" gives the key U with the text "u";
  // "Tab" has a code above 255 and so no text.
  const QKeyCombination combination = QKeySequence(keys)[0];
  const int key = combination.key();
  const bool plain = !(combination.keyboardModifiers() & Qt::ControlModifier);  // with Alt a letter comes, too
  Send(key, combination.keyboardModifiers(),
       plain && key >= 32 && key < 256 ? QString(QChar(key)).toLower() : QString());
  ProcessMessages();
}

void Type(const QString& text) {
  for (const QChar letter : text)
    Send(letter.toUpper().unicode(), letter.isUpper() ? Qt::ShiftModifier : Qt::NoModifier, letter);
  ProcessMessages();
}

// Sends finished text as an input method does, without key events. Nothing happens when no widget
// has the focus.
void Compose(const QString& text) {
  QInputMethodEvent event;
  event.setCommitString(text);
  if (QWidget* widget = QApplication::focusWidget()) QCoreApplication::sendEvent(widget, &event);
}

void ClickAt(TControl& control, const QPoint& point, bool twice) {
  ProcessMessages();  // the window has come to the front
  QWidget* widget = control.Widget()->childAt(point);
  if (!widget) widget = control.Widget();
  // The point is given in the control, but the event goes to the child under it, so it is
  // converted by way of the screen.
  const QPointF screen = control.Widget()->mapToGlobal(point), at = widget->mapFromGlobal(screen);
  const auto send = [&](QEvent::Type type, Qt::MouseButtons held) {
    QMouseEvent event(type, at, screen, Qt::LeftButton, held, Qt::NoModifier);
    // Static, so that time also rises from one call to the next.
    static quint64 time = 1;
    event.setTimestamp(++time);
    QCoreApplication::sendEvent(widget, &event);
  };
  // An event that is sent does not move the focus as a real click does.
  if (widget->focusPolicy() & Qt::ClickFocus) widget->setFocus(Qt::MouseFocusReason);
  send(QEvent::MouseButtonPress, Qt::LeftButton);
  send(QEvent::MouseButtonRelease, Qt::NoButton);
  if (twice) {
    // The second press of a double click comes as its own event type, after a complete first
    // click.
    send(QEvent::MouseButtonDblClick, Qt::LeftButton);
    send(QEvent::MouseButtonRelease, Qt::NoButton);
  }
  ProcessMessages();
}

// Ten pixels from the left, or the middle of a control narrower than 20: a width of 12 gives 6.
void ClickOn(TControl& control) { ClickAt(control, QPoint(std::min(10, control.Width() / 2), control.Height() / 2)); }

std::string ErrorsShown(const std::function<void()>& action) {
  QStringList texts;
  const auto before = std::exchange(ReportError, [&](const std::exception& error) { texts << error.what(); });
  // Puts the handler back even if the action throws; it must not outlive texts, which it refers
  // to.
  const auto back = qScopeGuard([&] { ReportError = before; });
  action();
  return texts.join('\n').toStdString();
}

void RightClickOn(TControl& control) {
  const QPoint middle = control.Widget()->rect().center();
  QContextMenuEvent event(QContextMenuEvent::Mouse, middle, control.Widget()->mapToGlobal(middle));
  QCoreApplication::sendEvent(control.Widget(), &event);
  ProcessMessages();
}

// The way needs at least one point, because its first is pressed and its last released.
void Drag(TControl& control, const std::vector<QPoint>& way) {
  ProcessMessages();
  const auto send = [&](QEvent::Type type, const QPoint& at, Qt::MouseButton button, Qt::MouseButtons held) {
    QMouseEvent event(type, at, control.Widget()->mapToGlobal(at), button, held, Qt::NoModifier);
    static quint64 time = 1'000'000;
    event.setTimestamp(++time);
    QCoreApplication::sendEvent(control.Widget(), &event);
  };
  send(QEvent::MouseButtonPress, way.front(), Qt::LeftButton, Qt::LeftButton);
  // A move names no button of its own and only reports the left one as held, which marks it as
  // dragging.
  for (const QPoint& point : way) send(QEvent::MouseMove, point, Qt::NoButton, Qt::LeftButton);
  send(QEvent::MouseButtonRelease, way.back(), Qt::LeftButton, Qt::NoButton);
  ProcessMessages();
}
