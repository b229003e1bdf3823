// Keys that come at the wrong time: to a dialog that is ending, to the window beneath one that is opening, to a message
// that nobody can have read, or once more while the program still works.
#include <QAbstractNativeEventFilter>
#include <QApplication>

#include "platform/ui/alt_letters.h"
#include "platform/ui/form_widget.h"
#include "platform/ui/grid_surface.h"
#include "platform/ui/message_keys.h"

bool TakesEntry(const TForm& form) {
  const std::vector<TForm*>& modal = Hub::The().Running;
  if (!std::count(modal.begin(), modal.end(), &form)) return true;  // it was left on a button, but asks nothing
  const QWidget* focus = form.Widget()->focusWidget();
  const bool onlyShows = focus && (focus->property("readOnly").toBool() ||
                                   (WidgetOf(form).Message && focus->inherits("QListWidget")));  // lines to read
  return focus && !focus->inherits("QPushButton") && !onlyShows;
}

// It has its result and waits to be closed. What comes now would press its button again.
bool Hub::Ends(const QWidget& widget) const {
  return !Running.empty() && Running.back()->ModalResult && RootForm(FormOf(&widget)) == Running.back();
}

constexpr quint64 kPause = 1000;  // milliseconds between two keys; whoever types on makes none

// Whoever has called for another record looks at the paper. The command that begins its entry may answer here.
static bool CallsForRecord(QKeyCombination key) {
  constexpr QKeyCombination calls[] = { Qt::Key_F3, Qt::CTRL | Qt::Key_Up, Qt::CTRL | Qt::Key_Down };
  return std::ranges::count(calls, key) > 0;
}

// Who presses the same button for each record of a pile means it for the next one, too, though it is off for this one.
void Hub::SwitchedOff(QWidget& widget) {
  const bool ofMain = WidgetOf(*RootForm(FormOf(&widget))).Main;
  if (!switchedOff_ && ofMain && widget.isVisible() && widget.inherits("QPushButton")) switchedOff_ = &widget;
}

void Hub::SwitchedOn(QWidget& widget) {
  if (&widget != switchedOff_ || !widget.isEnabled()) return;
  if (called_ && widget.isVisible()) ControlOf(&widget)->SetFocus();  // also while a search is in front
  switchedOff_ = nullptr;  // also the neighbour, which may be off until the step is done
}

void Hub::ComesInFront(TForm& form, bool isNew) {
  if (isNew) typedOnAt_ = CallsForRecord(pressed_) && !ByMouse() ? &form : nullptr;
  if (coming_ == &form) return;
  coming_ = form.Widget()->isActiveWindow() ? nullptr : &form;
  isNew_ = isNew || WidgetOf(form).Message;  // which takes nothing, also when it is brought back in front
  isExpected_ = true;
  typingAhead_ = false;
  idle_.invalidate();
  Later([this] { idle_.start(); });
}

void Hub::IsInFront(const TForm& form) {
  if (coming_ != &form) return;
  coming_ = nullptr;
  PassOnTyped();
}

static bool IsEnter(const QKeyEvent& event) { return event.key() == Qt::Key_Return || event.key() == Qt::Key_Enter; }
static bool IsModifier(const QKeyEvent& event) { return event.key() >= Qt::Key_Shift && event.key() <= Qt::Key_Alt; }

// A value may be the very letter that answers, such as "A" for yes, and Down or Tab would lead from "no" to "yes".
static bool IsForGridBeneath(const QKeyEvent& event) {
  static const QSet<int> answering{ Qt::Key_Return, Qt::Key_Enter, Qt::Key_Escape,
                                    Qt::Key_Space,  Qt::Key_Left,  Qt::Key_Right };
  const std::vector<TForm*>& modal = Hub::The().Running;
  const bool command = event.modifiers() & (Qt::ControlModifier | Qt::AltModifier);
  if (command || answering.contains(event.key()) || IsModifier(event) || modal.size() < 2) return false;
  for (const QWidget* at = modal[modal.size() - 2]->Widget()->focusWidget(); at; at = at->parentWidget()) {
    if (const auto* grid = dynamic_cast<const GridSurface*>(at)) return grid->Editing;
  }
  return false;
}

// Then no record begins by Enter, as it does on a button or in a list.
static bool InFieldOfMainWindow() {
  return std::ranges::any_of(Hub::The().Forms, [](const TForm* form) {
    const QWidget* focus = form->Widget()->focusWidget();
    return WidgetOf(*form).Main && focus && focus->inherits("QLineEdit");
  });
}

// To the next record, or text.
static bool GoesOnWithWork(TForm& message, const QKeyEvent& event) {
  const int key = event.key();
  if (key >= Qt::Key_F1 && key <= Qt::Key_F12) return true;  // F3 looks for the next person
  const bool letter = key > Qt::Key_Space && key < 0xFFFF;
  if (!(event.modifiers() & Qt::ControlModifier)) return letter && !AltWinner(message, QChar(key));
  static const QSet<int> moves{ Qt::Key_Up, Qt::Key_Down, Qt::Key_PageUp, Qt::Key_PageDown };
  return moves.contains(key) || (letter && key != Qt::Key_C && key != Qt::Key_A);
}

// No entry, and nothing that this window answers to.
static bool IsForAnother(TForm& window, const QKeyEvent& event) {
  const bool command = event.modifiers() & (Qt::ControlModifier | Qt::AltModifier) || event.text().isEmpty();
  const bool ofText =
      event.matches(QKeySequence::Paste) || event.matches(QKeySequence::Cut) || event.matches(QKeySequence::Undo);
  return command && !ofText && GoesOnWithWork(window, event);
}

namespace {
// Qt drops a key whose window has been destroyed before it comes, as a dialog or menu that somebody has just closed.
// It reaches the hub by a window that is never shown.
class LateKeys : public QAbstractNativeEventFilter {
  bool nativeEventFilter(const QByteArray& type, void* message, qintptr*) override {
    struct KeyEvent {  // as the X server sends it
      quint8 Type, Code;
      quint16 Serial;
      quint32 Time, Root, Window;
    };
    constexpr int kPress = 2, kRelease = 3;
    auto& key = *static_cast<KeyEvent*>(message);
    const int what = type == "xcb_generic_event_t" ? key.Type & 0x7F : 0;
    if ((what == kPress || what == kRelease) && !QWidget::find(key.Window)) key.Window = quint32(stays_->winId());
    return false;
  }
  QWidget* const stays_ = new QWidget;
};
}  // namespace

void Hub::KeepLateKeys() { qApp->installNativeEventFilter(new LateKeys); }

// A clerk goes on to the next record while a dialog still saves. With some of those keys lost, the window beneath would
// stay on the record before, and the next entries would stand with the wrong person. The desktop gives the keys to a
// new window only when this has appeared, and may bring some to one that has gone: they are for the window in front,
// too.
bool Hub::TypedAhead(const QWidget& widget, QKeyEvent& event) {
  static const QSet<int> pressing{ Qt::Key_Return, Qt::Key_Enter, Qt::Key_Escape, Qt::Key_Space };
  if (!event.spontaneous() || event.timestamp() == Seen) return false;
  const TForm* form = RootForm(FormOf(&widget));
  constexpr int kPatience = 1000;  // milliseconds; a desktop may refuse to bring a window in front
  if (coming_ && (form == coming_ || (idle_.isValid() && idle_.elapsed() > kPatience))) IsInFront(*coming_);
  // An open list closes as soon as it is asked whether it uses the key, and the press is still its own.
  const bool visible = widget.window()->isVisible();
  if (visible && event.type() == QEvent::ShortcutOverride) asked_ = event.timestamp();
  const bool ends = Ends(widget), gone = !visible && asked_ != event.timestamp();
  const bool comes = !ends && coming_ && coming_ == Active && (form || gone);
  // The key that has ended or opened a window comes up, or is pressed once more.
  const bool first = !typingAhead_ && ahead_.empty();
  const bool presses = pressing.contains(event.key());
  const bool confirms = comes && confirms_;
  const bool again = SecondClick ? (presses && !confirms) || event.modifiers() & Qt::AltModifier : ends && presses;
  const bool ofBefore = first && (event.type() == QEvent::KeyRelease || again);
  // Who gives another command does not expect the new window, and no question is answered.
  const bool forAnother = first && !ofBefore && comes && IsForAnother(*coming_, event);
  if (comes && isNew_ && (forAnother || !TakesEntry(*coming_))) isExpected_ = false;
  const bool waits = ends || (comes ? isExpected_ : gone);
  if (!waits && !(passing_ && (form || QApplication::activePopupWidget()))) {
    if (!passing_) ahead_.clear();  // the dialog has stayed open
    typingAhead_ = false;
    return false;
  }
  event.accept();
  const bool endsNumber = event.type() == QEvent::KeyRelease && event.key() == Qt::Key_Control;  // of a tab
  const bool skipped =
      event.type() == QEvent::ShortcutOverride || event.isAutoRepeat() || (IsModifier(event) && !endsNumber);
  if (skipped || (waits && ofBefore)) return true;
  typingAhead_ = true;
  ahead_.emplace_back(event.clone())->setTimestamp(PassedOn);
  if (gone && !ends && !comes && !passing_) PassOnTyped();
  return true;
}

void Hub::PassOnTyped() {
  passing_ = !ahead_.empty();
  if (passing_) Later([this] { PassOn(); });
}

void Hub::PassOnToWindow(const QKeyEvent& event) {
  ahead_.emplace_back(event.clone())->setTimestamp(PassedOn);
  PassOnTyped();
}

void Hub::ForgetTyped() {
  ahead_.clear();
  passing_ = false;
}

// One at a time: a key may open a dialog or a menu that the next ones are for.
void Hub::PassOn() {
  const QWidget* modal = QApplication::activeModalWidget();
  if (modal && !FormAt(modal)) ForgetTyped();  // Qt's own dialog, for a file or a printer
  if (coming_) return;                         // until it is in front
  passing_ = !ahead_.empty() && (Running.empty() || !Running.back()->ModalResult);  // else when that one has ended
  if (!passing_) return;
  const std::unique_ptr<QKeyEvent> key = std::move(ahead_.front());
  ahead_.pop_front();
  Later([this] { PassOn(); });
  QWidget* to = QApplication::activePopupWidget();
  TForm* const front = InFront();
  if (!to && front && WidgetOf(*front).Message && IsForAnother(*front, *key)) {
    typedOn_ = press_.Time();
    typedOnAt_ = front;
    return ForgetTyped();
  }
  if (!to && front) to = front->Widget()->focusWidget() ? front->Widget()->focusWidget() : front->Widget();
  if (to) QCoreApplication::sendEvent(to->focusProxy() ? to->focusProxy() : to, key.get());
}

void TakeNoHastyAnswer(TForm& message) { WidgetOf(message).Message = true; }

// A clerk who types from paper does not see at once that a record was refused. If his next keys closed the message, the
// entries for the next person would stand with this one, and so on to the end of the paper. What he types until the
// message is there is lost, so the first key to reach it may well be a letter that answers, in the middle of a name.
// After a look at the paper he begins the next record by a command that may be an answer here, such as Alt+O. So
// whoever has typed on presses his answer twice, as one does when nothing has happened.
bool Hub::TypedOn(const QWidget& widget, const QKeyEvent& event) {
  constexpr quint64 kTimeToSee = 300;  // milliseconds
  TForm* message = Running.empty() ? nullptr : Running.back();
  if (!message || !WidgetOf(*message).Message || event.type() == QEvent::KeyRelease || IsModifier(event)) return false;
  if (!event.spontaneous() || event.timestamp() == Seen || !FormOf(&widget)) return false;
  if (InPopup(widget, ControlOf(&widget))) return false;
  const quint64 now = event.timestamp();
  const bool entry = TakesEntry(*message) && typedOnAt_ != message;  // who expects it types at once
  // A value may begin with two tabs or equal digits. In the rhythm of typing they are not meant for this window.
  const bool goesOn = GoesOnWithWork(*message, event);
  const bool tab = event.key() == Qt::Key_Tab || event.key() == Qt::Key_Backtab;
  const bool types = goesOn || tab;
  const bool again = meant_ > 1 && !types;  // and again
  const bool unseen =
      !entry && (quint64(inFront_.elapsed()) < kTimeToSee || (unseen_ && now - *unseen_ < kTimeToSee && !again));
  if (unseen) unseen_ = now;
  // Whoever chooses an answer by these looks at the question, and whoever has called for another record during an edit
  // has read why he must stay.
  const bool chooses = slowly_ && !event.modifiers() && (event.key() == Qt::Key_Left || event.key() == Qt::Key_Right);
  const bool confirms = slowly_ && stepped_ && IsEnter(event) && InFieldOfMainWindow();
  const bool meant = typedOnAt_ == message && (meant_ > 1 || chooses || confirms) &&
                     !(slowly_ ? IsForAnother(*message, event) : types);
  if (meant && slowly_) typedOn_.reset();
  // So does he by a tab after a pause, while a value that follows it shows that it was for the grid.
  const bool forGrid = IsForGridBeneath(event) && !(tab && slowly_);
  if (entry ? IsForAnother(*message, event) : !meant && (goesOn || forGrid)) {
    typedOn_ = now;
    typedOnAt_ = message;
  }
  if (unseen || (typedOn_ && now - *typedOn_ < kPause)) return true;
  if (!entry && typedOnAt_ == message && !meant && event.key() != Qt::Key_Escape) return true;
  typedOnAt_ = nullptr;
  return false;
}

// A blank presses its button when it is released. Who saves a record by Enter and knows that it asks something then,
// such as the document for a new address, types the next Enter at once. If it were lost, the dialog would take the way
// to the next record, and all that follows would stand with the wrong person. Who has waited for something is
// impatient.
void Hub::NoteSecondPress(const QWidget& widget, const QKeyEvent& event) {
  constexpr int kTimeToSee = 300, kRhythm = 500;  // milliseconds
  if (event.timestamp() == Seen || event.isAutoRepeat() || IsModifier(event)) return;
  const bool isNoted = event.timestamp() == press_.Time() || event.timestamp() == PassedOn;
  if (event.type() != QEvent::KeyRelease && !isNoted) {
    const QKeyCombination key = event.keyCombination(), before = std::exchange(pressed_, key);
    stepped_ = CallsForRecord(before);
    // What is typed into the search that F3 has opened belongs to the same step.
    TForm* form = FormOf(&widget);
    if (form && WidgetOf(*RootForm(form)).Main) follows_ = std::exchange(called_, CallsForRecord(key));
    SecondClick = event.spontaneous() && key.key() == before.key() && press_.UnseenAt(event.timestamp(), kTimeToSee);
    confirms_ = SecondClick && saves_ && event.timestamp() - press_.Time() < kRhythm;
    saves_ = confirms_ || (IsEnter(event) && FormOf(&widget) && !widget.inherits("QPushButton"));
    const bool alone = event.timestamp() - press_.Time() >= kPause;
    slowly_ = event.timestamp() - press_.Time() >= kTimeToSee;
    meant_ = key == before ? meant_ + 1 : alone;  // Alt+O O begins an edit
    press_.Begins(event.timestamp());
  }
  press_.IsWorkedOn();
}
