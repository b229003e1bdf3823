#include "platform/ui/hub.h"

#include <QAbstractSpinBox>
#include <QApplication>
#include <QComboBox>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QToolTip>

#include "platform/ui/czech_texts.h"
#include "platform/ui/form_widget.h"
#include "platform/ui/layout_parts.h"
#include "platform/ui/screen.h"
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
  KeepLateKeys();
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
  if (coming_ == &form) coming_ = nullptr;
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
  IsInFront(form);
  if (Active != &form) return;
  Active = nullptr;
  if (!Silence::Now()) Guarded(form.OnDeactivate);
}

void SelectEntry(QWidget& widget) {
  auto* line = qobject_cast<QLineEdit*>(widget.focusProxy() ? widget.focusProxy() : &widget);
  if (line && !line->isReadOnly()) line->selectAll();
  auto* page = widget.property(kOneValue).toBool() ? qobject_cast<QPlainTextEdit*>(&widget) : nullptr;
  if (page && !page->isReadOnly()) page->selectAll();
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
  if (gone) {
    SwitchedOff(*old->widget_);
  } else if (old && WidgetOf(*form).Main) {
    switchedOff_ = nullptr;
  }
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

void LastPress::Begins(quint64 time) {
  time_ = time;
  taken_.start();
}

void LastPress::IsWorkedOn() {
  worked_ = -1;
  Later([this] { worked_ = taken_.elapsed(); });
}

// Both presses may have waited for a busy program, and come at once.
bool LastPress::UnseenAt(quint64 time, int timeToSee) const {
  const qint64 since = qint64(time - time_);
  return taken_.isValid() && (worked_ < 0 || std::min(since, taken_.elapsed()) < worked_ + timeToSee);
}

bool IsSecondClick() { return Hub::The().SecondClick; }
bool IsByMouse() { return Hub::The().ByMouse(); }

// Both clicks of a double click are meant for what the first one was on. It may have closed a window, menu or list,
// opened a window, or ended an edit, whose buttons give way to others. The second one would then act on what lies there
// now, such as another person's row. So would an impatient one, made while the program was still at work on the first.
bool Hub::FellThrough(QWidget& widget, const QMouseEvent& event) {
  constexpr int kTimeToAim = 700;  // milliseconds until a hand can aim at what has taken the place of a button
  if (!event.spontaneous()) return false;
  const auto begins = qScopeGuard([this] { click_.IsWorkedOn(); });
  if (event.type() == QEvent::MouseButtonRelease) return std::exchange(fell_, false);
  if (event.type() == QEvent::MouseButtonDblClick && fell_) return true;
  QWidget* const window = widget.window();
  const TControl* const control = ControlOf(&widget);
  const QPoint at = event.globalPosition().toPoint();
  const bool sameWindow = clicked_.Widget && clicked_.Widget->window() == window;
  // For the control around the first one, or, beside an open list that it has closed, for what lies there.
  const bool sameClick = event.timestamp() == click_.Time();
  if (sameClick && sameWindow) return false;
  const int interval = QApplication::doubleClickInterval();
  const int pause = sameWindow && !clicked_.Widget->isVisible() ? std::max(interval, kTimeToAim) : interval;
  const bool second = !sameClick && click_.UnseenAt(event.timestamp(), pause) &&
                      (at - clicked_.At).manhattanLength() < QApplication::startDragDistance();
  SecondClick = SecondClick || second;
  fell_ = second && FormAt(window) && (!sameWindow || clicked_.Control != control);
  if (!fell_) {
    clicked_.Widget = &widget;
    clicked_.Control = control;
  }
  clicked_.At = at;
  click_.Begins(event.timestamp());
  return fell_;
}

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
      if (control->Owner && control->Focused()) {
        FormWidget& window = WidgetOf(*RootForm(control->Owner));
        window.Displaced = false;
        if (window.Main) switchedOff_ = nullptr;
        window.NoteClick(*control->widget_);
      }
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
    case QEvent::EnabledChange:
      break;
    default:
      return false;
  }
  if (!object->isWidgetType()) {
    // Who clicks at once on what has just appeared reaches it: it may not have its place yet.
    if (type == QEvent::MouseButtonPress) QCoreApplication::sendPostedEvents(nullptr, QEvent::LayoutRequest);
    // The wheel is easily pressed while it is turned. It would paste what was last marked into the field beneath.
    constexpr int kTurning = 1000;  // milliseconds; a press after that is meant
    if (type == QEvent::Wheel) wheel_.start();
    const auto* mouse = dynamic_cast<QMouseEvent*>(event);
    if (!mouse || mouse->button() != Qt::MiddleButton) return false;
    if (type == QEvent::MouseButtonPress) slipped_ = wheel_.isValid() && wheel_.elapsed() < kTurning;
    return slipped_;
  }
  QWidget& widget = *static_cast<QWidget*>(object);

  switch (type) {
    case QEvent::FocusIn:
      byMouse_ = static_cast<QFocusEvent*>(event)->reason() == Qt::MouseFocusReason;
      return false;
    case QEvent::EnabledChange:
      SwitchedOn(widget);
      return false;
    case QEvent::ToolTip:
      return ShowTip(widget, static_cast<QHelpEvent*>(event)->globalPos());
    case QEvent::WindowActivate: {
      if (!widget.isWindow()) return false;
      TForm* form = FormOf(&widget);
      if (!form || form->Widget() != &widget || !form->Visible()) return false;  // it may come late
      // While typed keys are passed on, only the program changes windows: a menu that closes gives the keys back to the
      // one that had them before, for a moment.
      if (passing_ && Active && Active != form && Active->Visible()) return false;
      if (!Blocked(&widget)) {
        inFront_.start();
        Activate(form);
        IsInFront(*form);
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
  if (twice || type == QEvent::MouseButtonPress) {
    SecondClick = twice;
    typingAhead_ = false;
    if (coming_) IsInFront(*coming_);
    if (!Blocked(&widget)) typedOnAt_ = nullptr;  // whoever clicks there has seen it
    const TForm* form = Blocked(&widget) ? RootForm(FormOf(&widget)) : nullptr;
    if (form && form->ActiveControl) form->ActiveControl->Widget()->setFocus();  // Qt has given it to what was clicked
  }
  const bool isKey = type == QEvent::KeyPress || type == QEvent::KeyRelease || type == QEvent::ShortcutOverride;
  if (isKey) NoteSecondPress(widget, *static_cast<QKeyEvent*>(event));
  if ((type == QEvent::MouseButtonRelease || type == QEvent::KeyRelease) && SecondClick)
    Later([this] { SecondClick = false; });
  const bool isClick = twice || type == QEvent::MouseButtonPress || type == QEvent::MouseButtonRelease;
  if (isClick && FellThrough(widget, *static_cast<QMouseEvent*>(event))) return true;
  if (isKey && TypedAhead(widget, *static_cast<QKeyEvent*>(event))) return true;
  const bool typedOn = isKey && TypedOn(widget, *static_cast<QKeyEvent*>(event));
  if (typedOn && type == QEvent::KeyPress) Beep();  // for who does not look at the screen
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
      if (!IsShortCut(widget, key)) return false;
      event->accept();
      return true;
    }
    default:
      return MouseEvent(widget, *static_cast<QMouseEvent*>(event));
  }
}
