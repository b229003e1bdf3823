#include <QAction>
#include <QCoreApplication>

#include "platform/ui/alt_letters.h"
#include "platform/ui/form_widget.h"
#include "platform/ui/screen.h"

// The digit on a key of a Czech keyboard's top row, which needs Shift for digits; 0 = none.
static int CzechDigit(const QKeyEvent& event) {
  static const QString row = "é+ěščřžýáí";
  if (event.modifiers() & Qt::KeypadModifier || event.key() >= 0xFFFF) return 0;
  const auto digit = row.indexOf(QChar(event.key()).toLower());
  return digit < 0 ? 0 : int('0' + digit);
}

static int CodeOf(const QKeyEvent& event) {
  static const QHash<int, int> codes = {
    { Qt::Key_Backspace, keyBackspace }, { Qt::Key_Tab, keyTab },           { Qt::Key_Backtab, keyTab },
    { Qt::Key_Return, keyEnter },        { Qt::Key_Enter, keyEnter },       { Qt::Key_Shift, keyShift },
    { Qt::Key_Control, keyCtrl },        { Qt::Key_Alt, keyAlt },           { Qt::Key_Escape, keyEscape },
    { Qt::Key_PageUp, keyPageUp },       { Qt::Key_PageDown, keyPageDown }, { Qt::Key_End, keyEnd },
    { Qt::Key_Home, keyHome },           { Qt::Key_Left, keyLeft },         { Qt::Key_Up, keyUp },
    { Qt::Key_Right, keyRight },         { Qt::Key_Down, keyDown },         { Qt::Key_Insert, keyInsert },
    { Qt::Key_Delete, keyDelete }
  };
  const int key = event.key();
  if (key >= Qt::Key_F1 && key <= Qt::Key_F24) return keyF1 + key - Qt::Key_F1;
  if (event.modifiers() & Qt::ControlModifier && CzechDigit(event)) return CzechDigit(event);
  return codes.value(key, key < 256 ? key : 0);
}

static KeyStroke StrokeOf(const QKeyEvent& event) {
  const Qt::KeyboardModifiers with = event.modifiers();
  return { CodeOf(event), bool(with & Qt::ShiftModifier), bool(with & Qt::ControlModifier),
           bool(with & Qt::AltModifier) };
}

static QChar CharacterOf(const QKeyEvent& event) {
  const int key = event.key();
  const bool ctrl = event.modifiers() & Qt::ControlModifier, alt = event.modifiers() & Qt::AltModifier;
  if (ctrl && !alt) return key >= Qt::Key_A && key <= Qt::Key_Z ? QChar(key - Qt::Key_A + 1) : QChar();
  if (key == Qt::Key_Backspace || key == Qt::Key_Return || key == Qt::Key_Enter || key == Qt::Key_Escape)
    return QChar(CodeOf(event));
  const QString text = event.text();
  return text.size() == 1 && text[0].isPrint() ? text[0] : QChar();
}

static bool SeenBefore(QKeyEvent& event) {
  if (event.timestamp() == Hub::Seen) return true;
  event.setTimestamp(Hub::Seen);
  return false;
}

// An open list, menu or calendar has the keys to itself.
bool InPopup(const QWidget& widget, const TControl* control) {
  const auto* combo = dynamic_cast<const TComboBox*>(control);
  return widget.window()->windowType() == Qt::Popup || (combo && combo->DroppedDown());
}

static bool WithAlt(const QKeyEvent& event) {
  return (event.modifiers() & ~(Qt::ShiftModifier | Qt::KeypadModifier)) == Qt::AltModifier;
}

// Tells whether something in the window answers to this key, and lets it act if told so.
bool Hub::AltLetter(QWidget& widget, const QKeyEvent& event, bool act) {
  TForm* form = WithAlt(event) && event.key() < 0xFFFF ? RootForm(FormOf(&widget)) : nullptr;
  if (!form || InPopup(widget, ControlOf(&widget))) return false;
  std::optional<AltTarget> winner = AltWinner(*form, QChar(event.key()));
  if (!winner && CzechDigit(event)) winner = AltWinner(*form, QChar(CzechDigit(event)));
  if (winner && act && !event.isAutoRepeat()) Guarded(winner->Act);
  return winner.has_value();
}

// On X11 Qt looks for a shortcut without the mark of the keypad, so it would never find one like Ctrl+Num++. Nor does
// it look for a key that is passed on.
static QAction* MissedShortCut(const QWidget& widget, const QKeyEvent& event) {
  if (!(event.modifiers() & Qt::KeypadModifier) && event.timestamp() != Hub::PassedOn) return nullptr;
  for (QAction* action : widget.window()->actions()) {
    if (action->isEnabled() && action->shortcut() == QKeySequence(event.keyCombination())) return action;
  }
  return nullptr;
}

// Something else than the control with the focus answers to it.
bool Hub::IsShortCut(QWidget& widget, const QKeyEvent& event) {
  return AltLetter(widget, event, false) || MissedShortCut(widget, event);
}

// For another person, where nothing answers to it, as in an edit or a dialog that is still open: his name and values
// would be typed into this one. Grids and lists have a use for Ctrl+Up and Ctrl+Down.
static bool CallsForAnother(const QWidget& widget, const QKeyEvent& event) {
  const int code = CodeOf(event);
  if (event.modifiers() != Qt::ControlModifier) return code == keyF3 && !event.modifiers();
  const TControl* control = ControlOf(&widget);
  const bool steps = (code == keyUp || code == keyDown) && control && control->Widget() == &widget;
  const bool ofDialog =
      widget.inherits("QComboBox") || widget.inherits("QPlainTextEdit") || widget.inherits("QTextEdit");
  const bool inDialog = ofDialog && !WidgetOf(*RootForm(control->Owner)).Main;
  return steps && (inDialog || widget.inherits("QLineEdit") || widget.inherits("QAbstractButton"));
}

bool Hub::KeyPressed(QWidget& widget, QKeyEvent& event) {
  QAction* const shortCut = MissedShortCut(widget, event);
  if (SeenBefore(event)) return false;
  if (event.isAutoRepeat() && CodeOf(event) == keyEnter && widget.inherits("QPushButton")) return true;  // pressed once
  if (AltLetter(widget, event, true)) return true;
  TControl* control = ControlOf(&widget);
  TForm* form = FormOf(&widget);
  const bool enter = CodeOf(event) == keyEnter;
  const bool pressesButton = widget.inherits("QPushButton") && (enter || event.key() == Qt::Key_Space);
  if (form && pressesButton && WidgetOf(*RootForm(form)).RefusesRun(enter)) return true;
  if (!form || InPopup(widget, control)) return false;
  if (shortCut) {
    shortCut->trigger();
    return true;
  }
  const bool presses = CodeOf(event) == keyEnter || event.key() == Qt::Key_Space;
  if (presses && switchedOff_ && WidgetOf(*RootForm(form)).Main) {
    const auto* off = qobject_cast<QAbstractButton*>(switchedOff_);
    if (follows_ && off->isVisible()) {
      TellSwitchedOff(off->text());  // and its neighbour, which has the focus now, is not pressed
      return true;
    }
    switchedOff_ = nullptr;
  }
  const QPointer<QWidget> alive(&widget);
  KeyStroke stroke = StrokeOf(event);
  const auto down = [&](const KeyEvent& handler, TComponent* sender) {
    if (!handler || !stroke.Code || !alive) return true;
    return Guarded(handler, sender, stroke);
  };
  TForm* root = RootForm(form);
  bool go = down(root->OnKeyDown, root);
  if (go && alive && form != root) go = down(form->OnKeyDown, form);
  if (go && alive && control) go = down(control->OnKeyDown, control);
  if (!go || !alive || (!stroke.Code && CodeOf(event))) return true;
  if (CallsForAnother(widget, event)) {
    Later([] { throw Error("Nejprve dokončete opravu nebo zavřete toto okno."); });
    return true;
  }

  const QChar typed = CharacterOf(event);
  if (typed.isNull()) return false;
  if (WithAlt(event) && typed.isPrint()) {  // nothing answers to it, and the field would take the letter
    Beep();
    return true;
  }
  const QChar character = PassCharacter(widget, typed);
  if (!alive || character.isNull()) return true;
  if (character == typed) return false;
  QKeyEvent other(event.type(), character.toUpper().unicode(), event.modifiers(), QString(character));
  SeenBefore(other);
  QCoreApplication::sendEvent(&widget, &other);
  return true;
}

// Shows a typed character to the key press handlers; answers what is left of it.
QChar Hub::PassCharacter(QWidget& widget, QChar character) {
  const QPointer<QWidget> alive(&widget);
  TControl* control = ControlOf(&widget);
  TForm* form = FormOf(&widget);
  TForm* root = RootForm(form);
  const auto pass = [&](const CharEvent& handler, TComponent* sender) {
    if (alive && !character.isNull() && !Guarded(handler, sender, character)) character = {};
  };
  pass(root->OnKeyPress, root);
  if (alive && form != root) pass(form->OnKeyPress, form);
  if (alive && control) pass(control->OnKeyPress, control);
  return alive ? character : QChar();
}

// Letters made with a dead key come as ready text.
bool Hub::TextComposed(QWidget& widget, const QInputMethodEvent& event) {
  static bool passed = false;
  if (passed || event.commitString().isEmpty() || !FormOf(&widget)) return false;
  const QPointer<QWidget> alive(&widget);
  QString text;
  for (const QChar typed : event.commitString()) {
    const QChar character = alive ? PassCharacter(widget, typed) : QChar();
    if (!character.isNull()) text += character;
  }
  if (!alive) return true;
  if (text == event.commitString()) return false;
  QInputMethodEvent other;
  other.setCommitString(text);
  passed = true;
  QCoreApplication::sendEvent(&widget, &other);
  passed = false;
  return true;
}

bool Hub::KeyReleased(QWidget& widget, QKeyEvent& event) {
  if (SeenBefore(event) || event.isAutoRepeat()) return false;
  TControl* control = ControlOf(&widget);
  TForm* form = RootForm(FormOf(&widget));
  if (!form || InPopup(widget, control)) return false;
  KeyStroke stroke = StrokeOf(event);
  const QPointer<QWidget> alive(&widget);
  Guarded(form->OnKeyUp, form, stroke);
  if (alive && stroke.Code && control) Guarded(control->OnKeyUp, control, stroke);
  return !alive || (!stroke.Code && CodeOf(event));
}
