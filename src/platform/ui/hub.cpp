#include "platform/ui/hub.h"

#include <QAbstractSpinBox>
#include <QApplication>
#include <QComboBox>
#include <QKeyEvent>
#include <QLineEdit>
#include <QMenu>
#include <QToolTip>

#include "platform/ui/alt_letters.h"
#include "platform/ui/czech_texts.h"
#include "platform/ui/form_widget.h"
#include "platform/ui/layout_parts.h"
#include "platform/ui/message_keys.h"
#include "platform/ui/second_click.h"

Hub& Hub::The() {
  static Hub* hub = new Hub;  // lives as long as the program: windows may go after main's end
  return *hub;
}

Hub::Hub() {
  inFront_.start();
  DressApplication();
  InstallCzechTexts();
  qApp->installEventFilter(this);
  QObject::connect(qApp, &QApplication::focusChanged, this, [this](QWidget*, QWidget* now) { FocusMoved(now); });
}

TForm* FormOf(const QWidget* widget) {
  for (; widget; widget = widget->parentWidget()) {
    if (TForm* form = Hub::The().FormAt(widget)) return form;
    if (widget->windowType() == Qt::Dialog) break;  // of Qt, for a file or a colour: it has the keys to itself
  }
  return nullptr;
}

TForm* RootForm(TForm* form) {
  while (form) {
    const QWidget* box = form->Widget() ? form->Widget()->parentWidget() : nullptr;
    TForm* outer = box ? FormOf(box) : nullptr;
    if (!outer) break;
    form = outer;
  }
  return form;
}

bool Hub::Blocked(const QWidget* widget) const {
  if (Modal.empty() && std::none_of(Forms.begin(), Forms.end(), [](const TForm* form) { return form->InputLocked(); }))
    return false;
  const TForm* form = RootForm(FormOf(widget));
  if (!form) return false;
  if (form->InputLocked()) return true;
  return std::any_of(Modal.begin(), Modal.end(),
                     [=](const auto& forms) { return std::count(forms.begin(), forms.end(), form) > 0; });
}

void Hub::Add(TForm& form) {
  Forms.push_back(&form);
  byWidget_.insert(form.Widget(), &form);
}

void Hub::Remove(TForm& form) {
  std::erase(Forms, &form);
  for (auto& blocked : Modal) std::erase(blocked, &form);
  byWidget_.remove(form.Widget());
  if (Active == &form) Active = nullptr;
}

void Hub::Activate(TForm* form) {
  if (form == Active) return;
  TForm* before = std::exchange(Active, form);
  if (before)
    Guarded([=] {
      if (before->OnDeactivate) before->OnDeactivate();
    });
  if (Active == form && form) Guarded([=] { form->Activated(); });
}

void Hub::FormGone(TForm& form) {
  if (Active != &form) return;
  Active = nullptr;
  if (!Silence::Now()) Guarded(form.OnDeactivate);
}

void SelectEntry(QWidget& widget) {
  auto* line = qobject_cast<QLineEdit*>(widget.focusProxy() ? widget.focusProxy() : &widget);
  if (line && !line->isReadOnly()) line->selectAll();
}

void Hub::LeaveQuietly(TForm& form) {
  try {
    if (TControl* field = RootForm(&form)->ActiveControl) field->Leaving();
  } catch (const Error&) {  // the text is about to be discarded
  } catch (const Abort&) {
  }
}

void Hub::FocusMoved(QWidget* now) {
  if (Silence::Now()) return;
  TControl* control = ControlOf(now);
  if (!control || !control->Owner) return;
  TForm* form = RootForm(control->Owner);
  TControl* old = form->ActiveControl;
  ++FocusMoves;
  if (old == control) return;  // back from another window: nothing was left
  // A field that has just been hidden or disabled, as by Esc, is neither checked nor entered again.
  const bool gone = old && form->Visible() && !(old->widget_->isEnabled() && old->widget_->isVisibleTo(form->widget_));
  if (gone) LeaveQuietly(*form);
  auto* pages = gone ? dynamic_cast<TPageControl*>(control) : nullptr;
  if (pages && pages->ActivePage()) {  // at the end of an edit its buttons go; the page has the next key, not its tab
    const QWidget* page = pages->ActivePage()->Widget();
    FormWidget& window = WidgetOf(*form);
    if (!window.FocusLeftField(*page)) window.FocusFirst(page);  // the next record is often edited there, too
    if (form->ActiveControl != old) return;
  }
  bool& displaced = WidgetOf(*form).Displaced;
  const bool isLeft = gone ? !displaced : now->inherits("QPushButton");
  if (old && isLeft && !old->widget_->inherits("QPushButton")) WidgetOf(*form).LeftField = old->widget_;
  displaced = gone;
  form->ActiveControl = control->Owner->ActiveControl = control;  // OnExit may ask where the focus goes
  if (!form->Visible()) return;
  const bool byMouse = byMouse_;  // a message moves the focus, too
  const bool left = !old || gone || Guarded([=] {
    old->Leaving();
    if (const Event exit = old->OnExit) exit(old);
  });
  if (!left) {
    refused_ = byMouse;
    form->ActiveControl = old->Owner->ActiveControl = old;
    old->widget_->setFocus();
    SelectEntry(*old->widget_);
    return;
  }
  if (!byMouse) WidgetOf(*form).ScrollTo(*control->widget_);
  if (form->ActiveControl == control) Fire(control->OnEnter, control);
}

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

// A key event goes up from the focused widget through its parents until one takes it. Nobody reads the time of a
// key, so it marks the events that were seen at their first stop, and those that are passed on to another window.
constexpr quint64 kSeen = 0x5EE4, kPassedOn = 0x5EE5;

static bool SeenBefore(QKeyEvent& event) {
  if (event.timestamp() == kSeen) return true;
  event.setTimestamp(kSeen);
  return false;
}

// It has its result and waits to be closed. What comes now would press its button again.
bool Hub::Ends(const QWidget& widget) const {
  return !Running.empty() && Running.back()->ModalResult && RootForm(FormOf(&widget)) == Running.back();
}

// A clerk goes on to the next record while a dialog still saves. With some of those keys lost, the window beneath would
// stay on the record before, and the next entries would stand with the wrong person.
bool Hub::TypedAhead(const QWidget& widget, QKeyEvent& event) {
  if (!event.spontaneous() || event.timestamp() == kSeen) return false;
  const bool ends = Ends(widget);
  if (!ends && !passing_) ahead_.clear();  // the dialog has stayed open
  if (!ends && !(passing_ && FormOf(&widget))) return false;
  event.accept();
  static const QSet<int> ending{ Qt::Key_Return, Qt::Key_Enter, Qt::Key_Escape, Qt::Key_Space };
  const bool ofEnd = ahead_.empty() && (event.type() == QEvent::KeyRelease || ending.contains(event.key()));
  if (event.type() != QEvent::ShortcutOverride && !event.isAutoRepeat() && !(ends && ofEnd))
    ahead_.emplace_back(event.clone())->setTimestamp(kPassedOn);
  return true;
}

void Hub::PassOnTyped() {
  passing_ = !ahead_.empty();
  if (passing_) Later([this] { PassOn(); });
}

void Hub::ForgetTyped() {
  ahead_.clear();
  passing_ = false;
}

// One at a time: a key may open a dialog or a menu that the next ones are for.
void Hub::PassOn() {
  const QWidget* modal = QApplication::activeModalWidget();
  if (modal && !FormAt(modal)) ForgetTyped();  // Qt's own dialog, for a file or a printer
  passing_ = !ahead_.empty() && (Running.empty() || !Running.back()->ModalResult);  // else when that one has ended
  if (!passing_) return;
  const std::unique_ptr<QKeyEvent> key = std::move(ahead_.front());
  ahead_.pop_front();
  Later([this] { PassOn(); });
  QWidget* to = QApplication::activePopupWidget();
  if (!to && Active) to = Active->ActiveControl ? Active->ActiveControl->Widget() : Active->Widget();
  if (to) QCoreApplication::sendEvent(to->focusProxy() ? to->focusProxy() : to, key.get());
}

// An open list, menu or calendar has the keys to itself.
static bool InPopup(const QWidget& widget, const TControl* control) {
  const auto* combo = dynamic_cast<const TComboBox*>(control);
  return widget.window()->windowType() == Qt::Popup || (combo && combo->DroppedDown());
}

void TakeNoHastyAnswer(TForm& message) { WidgetOf(message).Message = true; }

// To the next record, or text.
static bool GoesOnWithWork(TForm& message, const QKeyEvent& event) {
  const int key = event.key();
  if (key >= Qt::Key_F1 && key <= Qt::Key_F12) return true;  // F3 looks for the next person
  const bool letter = key > Qt::Key_Space && key < 0xFFFF;
  if (!(event.modifiers() & Qt::ControlModifier)) return letter && !AltWinner(message, QChar(key));
  static const QSet<int> moves{ Qt::Key_Up, Qt::Key_Down, Qt::Key_PageUp, Qt::Key_PageDown };
  return moves.contains(key) || (letter && key != Qt::Key_C && key != Qt::Key_A);
}

// A clerk who types from paper does not see at once that a record was refused. If his next keys closed the message, the
// entries for the next person would stand with this one, and so on to the end of the paper. What he types until the
// message is there is lost, so the first key to reach it may well be a letter that answers, in the middle of a name.
bool Hub::TypedOn(const QWidget& widget, const QKeyEvent& event) {
  constexpr quint64 kPause = 1000, kTimeToSee = 300;  // milliseconds
  TForm* message = Running.empty() ? nullptr : Running.back();
  if (!message || !WidgetOf(*message).Message || event.type() == QEvent::KeyRelease) return false;
  if (!event.spontaneous() || event.timestamp() == kSeen || !FormOf(&widget)) return false;
  if (InPopup(widget, ControlOf(&widget))) return false;
  const QWidget* focus = message->Widget()->focusWidget();
  if (focus && !focus->inherits("QPushButton") && !focus->property("readOnly").toBool()) return false;
  const quint64 now = event.timestamp();
  const bool unseen = quint64(inFront_.elapsed()) < kTimeToSee || (unseen_ && now - *unseen_ < kTimeToSee);
  if (unseen) unseen_ = now;
  if (GoesOnWithWork(*message, event)) typedOn_ = now;
  return unseen || (typedOn_ && now - *typedOn_ < kPause);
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
  if (!(event.modifiers() & Qt::KeypadModifier) && event.timestamp() != kPassedOn) return nullptr;
  for (QAction* action : widget.window()->actions()) {
    if (action->isEnabled() && action->shortcut() == QKeySequence(event.keyCombination())) return action;
  }
  return nullptr;
}

bool Hub::KeyPressed(QWidget& widget, QKeyEvent& event) {
  QAction* const shortCut = MissedShortCut(widget, event);
  if (SeenBefore(event)) return false;
  if (event.isAutoRepeat() && CodeOf(event) == keyEnter && widget.inherits("QPushButton")) return true;  // pressed once
  if (AltLetter(widget, event, true)) return true;
  TControl* control = ControlOf(&widget);
  TForm* form = FormOf(&widget);
  if (!form || InPopup(widget, control)) return false;
  if (shortCut) {
    shortCut->trigger();
    return true;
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

  const QChar typed = CharacterOf(event);
  if (typed.isNull()) return false;
  if (WithAlt(event) && typed.isPrint()) return true;  // nothing answers to it, and the field would take the letter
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

// Both clicks of a double click are meant for what the first one was on. It may have closed a window, menu or list,
// opened a window, or ended an edit, whose buttons give way to others. The second one would then act on what lies there
// now, such as another person's row. So would an impatient one, made while the program was still at work on the first.
bool Hub::FellThrough(QWidget& widget, const QMouseEvent& event) {
  constexpr int kTimeToSee = 700;  // milliseconds until a hand can aim at what has taken the place of a button
  if (!event.spontaneous()) return false;
  const auto begins = qScopeGuard([this] {
    press_.Worked = -1;
    Later([this] { press_.Worked = press_.Taken.elapsed(); });
  });
  if (event.type() == QEvent::MouseButtonRelease) return std::exchange(fell_, false);
  if (event.type() == QEvent::MouseButtonDblClick && fell_) return true;
  QWidget* const window = widget.window();
  const TControl* const control = ControlOf(&widget);
  const QPoint at = event.globalPosition().toPoint();
  // 0: for the control around the first one, or, beside an open list that it has closed, for what lies there.
  const qint64 since = qint64(event.timestamp()) - press_.Time;
  const bool sameWindow = press_.Widget && press_.Widget->window() == window;
  if (!since && sameWindow) return false;
  // Who clicks again because nothing seemed to happen does not see at once that it has. Both clicks may have waited for
  // a busy program, and come at once.
  const qint64 apart = press_.Taken.isValid() ? std::min(since, press_.Taken.elapsed()) : since;
  const int interval = QApplication::doubleClickInterval();
  const int pause = sameWindow && !press_.Widget->isVisible() ? std::max(interval, kTimeToSee) : interval;
  const bool unseen = press_.Worked < 0 || apart < press_.Worked + pause;
  const bool second = since > 0 && unseen && (at - press_.At).manhattanLength() < QApplication::startDragDistance();
  SecondClick = SecondClick || second;
  fell_ = second && FormAt(window) && (!sameWindow || press_.Control != control);
  if (!fell_) {
    press_.Widget = &widget;
    press_.Control = control;
  }
  press_.At = at;
  press_.Time = qint64(event.timestamp());
  press_.Taken.start();
  return fell_;
}

// A key is pressed again for the same reasons. A blank presses its button when it is released.
void Hub::NoteSecondPress(const QKeyEvent& event) {
  constexpr quint64 kTimeToSee = 300;
  const bool modifier = event.key() >= Qt::Key_Shift && event.key() <= Qt::Key_Alt;
  if (event.timestamp() == kSeen || event.isAutoRepeat() || modifier) return;
  if (event.type() == QEvent::KeyPress) {
    const quint64 since = event.timestamp() - key_.Time;
    SecondClick = event.spontaneous() && event.key() == key_.Code &&
                  (key_.Worked < 0 || since < quint64(key_.Worked) + kTimeToSee);
    key_.Code = event.key();
    key_.Time = event.timestamp();
    key_.Taken.start();
  }
  key_.Worked = -1;
  Later([this] { key_.Worked = key_.Taken.elapsed(); });
}

bool IsSecondClick() { return Hub::The().SecondClick; }

bool Hub::MouseEvent(QWidget& widget, QMouseEvent& event) {
  // The field was not left.
  if (event.type() == QEvent::MouseButtonPress && std::exchange(refused_, false)) return true;
  TControl* control = ControlOf(&widget);
  if (!control || !widget.isEnabled()) return false;
  // An event that a part of the control leaves alone comes again for the part around it.
  static struct {
    TControl* Control;
    QEvent::Type Type;
    quint64 Time;
    QPointF At;
  } last{};
  if (last.Control == control && last.Type == event.type() && last.Time == event.timestamp() &&
      last.At == event.globalPosition())
    return false;
  last = { control, event.type(), event.timestamp(), event.globalPosition() };

  const QPoint at = control->widget_->mapFromGlobal(event.globalPosition().toPoint());
  const MousePoint mouse{ at, bool((event.buttons() | event.button()) & Qt::LeftButton),
                          bool((event.buttons() | event.button()) & Qt::RightButton),
                          bool(event.modifiers() & Qt::ShiftModifier), bool(event.modifiers() & Qt::ControlModifier) };
  const QPointer<QWidget> alive(&widget);
  const auto run = [&](const ::MouseEvent& handler) {
    if (handler) Guarded(handler, static_cast<TComponent*>(control), mouse);
  };
  static TControl* pressed = nullptr;
  switch (event.type()) {
    case QEvent::MouseButtonPress:
      pressed = event.button() == Qt::LeftButton ? control : nullptr;
      if (control->Owner && control->Focused()) WidgetOf(*RootForm(control->Owner)).Displaced = false;
      run(control->OnMouseDown);
      break;
    case QEvent::MouseMove:
      run(control->OnMouseMove);
      break;
    case QEvent::MouseButtonDblClick:
      pressed = nullptr;
      run(control->OnMouseDown);
      if (alive && event.button() == Qt::LeftButton && control->plainDblClick_) Fire(control->OnDblClick, control);
      break;
    default: {
      const bool click = control->plainClick_ && pressed == control && control->widget_->rect().contains(at);
      pressed = nullptr;
      run(control->OnMouseUp);
      if (alive && click) Fire(control->OnClick, control);
    }
  }
  return !alive;
}

QString PlainLines(const QString& text) { return QString(text).replace("\r\n", "\n").replace('\r', '\n').trimmed(); }

static void ShowTipHtml(QWidget& at, const QPoint& screen, const QString& html, int seconds) {
  const QFont font = ScreenFont({}, ZoomPercent() / 100.0);
  if (QToolTip::font() != font) QToolTip::setFont(font);
  QToolTip::showText(screen, html, &at, {}, seconds * 1000);
}

void ShowTipText(QWidget& at, const QPoint& screen, const QString& text, int seconds) {
  // Text with tags would be taken as HTML.
  ShowTipHtml(at, screen, "<div style='white-space: pre'>" + PlainLines(text).toHtmlEscaped() + "</div>", seconds);
}

bool Hub::ShowTip(QWidget& widget, const QPoint& screen) {
  const auto* legend = dynamic_cast<LegendWidget*>(&widget);
  if (!legend) legend = dynamic_cast<LegendWidget*>(widget.parentWidget());
  if (const QString tip = legend ? legend->Tip() : QString(); !tip.isEmpty()) {
    ShowTipHtml(widget, screen, tip, 60);
    return true;
  }
  const TControl* control = ControlOf(&widget);
  if (!control) return false;
  QString text = control->ShowHint ? control->Hint : QString();
  const auto* line = qobject_cast<const QLineEdit*>(&widget);
  // Cut at the edge.
  if (text.isEmpty() && line && line->echoMode() == QLineEdit::Normal &&
      control->TextWidth(line->text()) > line->width() - 8)
    text = line->text();
  if (text.isEmpty()) return false;
  ShowTipText(widget, screen, text, 20);
  return true;
}

static bool OpenPopup(QWidget& widget, const QPoint& screen) {
  for (TComponent* box = ControlOf(&widget); box; box = box->Parent) {
    auto* control = dynamic_cast<TControl*>(box);
    if (!control) break;
    if (!control->PopupMenu) continue;
    control->PopupMenu->PopupFor = ControlOf(&widget);
    control->PopupMenu->Popup(screen);
    return true;
  }
  return false;
}

bool Hub::eventFilter(QObject* object, QEvent* event) {
  const QEvent::Type type = event->type();
  switch (type) {
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonRelease:
    case QEvent::MouseButtonDblClick:
    case QEvent::MouseMove:
    case QEvent::KeyPress:
    case QEvent::KeyRelease:
    case QEvent::InputMethod:
    case QEvent::Shortcut:
    case QEvent::ShortcutOverride:
    case QEvent::Wheel:
    case QEvent::ContextMenu:
    case QEvent::Close:
    case QEvent::ToolTip:
    case QEvent::FocusIn:
    case QEvent::WindowActivate:
      break;
    default:
      return false;
  }
  if (!object->isWidgetType()) return false;
  QWidget& widget = *static_cast<QWidget*>(object);

  switch (type) {
    case QEvent::FocusIn:
      byMouse_ = static_cast<QFocusEvent*>(event)->reason() == Qt::MouseFocusReason;
      return false;
    case QEvent::ToolTip:
      return ShowTip(widget, static_cast<QHelpEvent*>(event)->globalPos());
    case QEvent::WindowActivate: {
      if (!widget.isWindow()) return false;
      TForm* form = FormOf(&widget);
      if (!form || form->Widget() != &widget || !form->Visible()) return false;  // it may come late
      if (!Blocked(&widget)) {
        inFront_.start();
        Activate(form);
      } else if (!Running.empty()) {
        Later([this] {
          if (!Running.empty()) Running.back()->Show();
        });
      }
      return false;
    }
    case QEvent::Close:
      if (!event->spontaneous() || !Blocked(&widget)) return false;
      event->ignore();
      return true;
    default:
      break;
  }

  const bool twice = type == QEvent::MouseButtonDblClick;
  if (twice || type == QEvent::MouseButtonPress) SecondClick = twice;
  if (type == QEvent::KeyPress || type == QEvent::KeyRelease) NoteSecondPress(*static_cast<QKeyEvent*>(event));
  if ((type == QEvent::MouseButtonRelease || type == QEvent::KeyRelease) && SecondClick)
    Later([this] { SecondClick = false; });
  const bool isClick = twice || type == QEvent::MouseButtonPress || type == QEvent::MouseButtonRelease;
  if (isClick && FellThrough(widget, *static_cast<QMouseEvent*>(event))) return true;
  const bool isKey = type == QEvent::KeyPress || type == QEvent::KeyRelease || type == QEvent::ShortcutOverride;
  if (isKey && TypedAhead(widget, *static_cast<QKeyEvent*>(event))) return true;
  const bool typedOn = isKey && TypedOn(widget, *static_cast<QKeyEvent*>(event));
  if (typedOn || (event->spontaneous() && Ends(widget)) || Blocked(&widget)) {
    event->setAccepted(type == QEvent::ShortcutOverride);  // an accepted one runs no shortcut
    if (type == QEvent::MouseButtonPress && !Running.empty()) Running.back()->Widget()->activateWindow();
    return true;
  }
  switch (type) {
    case QEvent::KeyPress:
      return KeyPressed(widget, *static_cast<QKeyEvent*>(event));
    case QEvent::KeyRelease:
      return KeyReleased(widget, *static_cast<QKeyEvent*>(event));
    case QEvent::InputMethod:
      return TextComposed(widget, *static_cast<QInputMethodEvent*>(event));
    case QEvent::ContextMenu:
      return OpenPopup(widget, static_cast<QContextMenuEvent*>(event)->globalPos());
    case QEvent::Wheel:  // scrolling a page must never change a value on the way
      if (!qobject_cast<QComboBox*>(object) && !qobject_cast<QAbstractSpinBox*>(object)) return false;
      event->ignore();
      return true;
    case QEvent::Shortcut:
      return false;
    case QEvent::ShortcutOverride: {  // an accepted one comes back as a key
      const auto& key = *static_cast<QKeyEvent*>(event);
      if (!AltLetter(widget, key, false) && !MissedShortCut(widget, key)) return false;
      event->accept();
      return true;
    }
    default:
      return MouseEvent(widget, *static_cast<QMouseEvent*>(event));
  }
}
