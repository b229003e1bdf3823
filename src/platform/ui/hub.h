// The part of the layer that sees every event first: focus, activation, modality, keys, mouse and tips are kept by
// the house's own rules and not by the widgets'. Made once, with the first form.
#pragma once
#include <QElapsedTimer>
#include <QKeyEvent>
#include <QObject>
#include <QPointer>

#include <deque>

#include "platform/ui/widget_support.h"
class QInputMethodEvent;
class QMouseEvent;

// Of a key or of the mouse. Who presses again because nothing seemed to happen does not see at once that it has.
class LastPress {
 public:
  void Begins(quint64 time);  // by the desktop's clock
  void IsWorkedOn();          // from now until the program is idle again
  bool UnseenAt(quint64 time, int timeToSee) const;
  quint64 Time() const { return time_; }

 private:
  quint64 time_ = 0;
  QElapsedTimer taken_;
  qint64 worked_ = 0;  // the milliseconds until the program was idle; -1 = it still works
};

class Hub : public QObject {
 public:
  // A key event goes up from the focused widget through its parents until one takes it. Nobody reads the time of a key,
  // so it marks the events that were seen at their first stop, and those that are passed on to another window.
  static constexpr quint64 Seen = 0x5EE4, PassedOn = 0x5EE5;

  static Hub& The();
  bool eventFilter(QObject* object, QEvent* event) override;

  void FocusMoved(QWidget* now);
  void SwitchedOff(QWidget& widget);  // while it had the focus
  void LeaveQuietly(TForm& form);     // stores the text of the field with the focus, if it can be stored
  void Activate(TForm* form);         // runs OnDeactivate and OnActivate when another form was active
  void FormGone(TForm& form);         // hidden or destroyed
  bool Blocked(const QWidget* widget) const;
  void ComesInFront(TForm& form, bool isNew);
  void PassOnTyped();                           // to the window in front, what was typed before it had the keys
  void PassOnToWindow(const QKeyEvent& event);  // a key that the menu it came to is not for
  void ForgetTyped();

  void Add(TForm& form);
  void Remove(TForm& form);
  TForm* FormAt(const QWidget* widget) const { return byWidget_.value(widget); }
  std::vector<TForm*> Forms;               // all, in order of creation
  std::vector<std::vector<TForm*>> Modal;  // the forms blocked by each running ShowModal
  std::vector<TForm*> Running;             // the forms of these ShowModal calls
  TForm* Active = nullptr;                 // none after its end, until the desktop has named another one
  TForm* InFront() const { return Active || Running.empty() ? Active : Running.back(); }
  bool ByMouse() const { return click_.Time() > press_.Time(); }
  bool SecondClick = false;  // see second_click.h; until the button or key is up and what it began has ended
  int FocusMoves = 0;        // how often the focus went from one control to another
  bool Quitting = false;

 private:
  Hub();
  static void KeepLateKeys();
  bool Ends(const QWidget& widget) const;
  void IsInFront(const TForm& form);
  bool TypedAhead(const QWidget& widget, QKeyEvent& event);
  void PassOn();
  bool TypedOn(const QWidget& widget, const QKeyEvent& event);
  bool FellThrough(QWidget& widget, const QMouseEvent& event);
  void NoteSecondPress(const QWidget& widget, const QKeyEvent& event);
  bool KeyPressed(QWidget& widget, QKeyEvent& event);
  bool IsShortCut(QWidget& widget, const QKeyEvent& event);
  bool AltLetter(QWidget& widget, const QKeyEvent& event, bool act);
  bool KeyReleased(QWidget& widget, QKeyEvent& event);
  void SwitchedOn(QWidget& widget);
  QChar PassCharacter(QWidget& widget, QChar character);
  bool TextComposed(QWidget& widget, const QInputMethodEvent& event);
  bool MouseEvent(QWidget& widget, QMouseEvent& event);
  bool ShowTip(QWidget& widget, const QPoint& screen);
  QHash<const QWidget*, TForm*> byWidget_;
  TForm* coming_ = nullptr;                       // in front, but the desktop has not yet given it the keys
  QElapsedTimer idle_;                            // the program, since then
  bool isNew_ = false, isExpected_ = false;       // it was not there before; whoever types expects it
  std::deque<std::unique_ptr<QKeyEvent>> ahead_;  // typed while a dialog was ending or a window opening
  std::optional<quint64> asked_;                  // when a key came to a window that was still open
  bool typingAhead_ = false;                      // the last key is among them, or was
  bool passing_ = false;                          // they are being passed on, and what is typed now waits behind them
  std::optional<quint64> typedOn_;                // when a key came that the message in front does not answer to
  const TForm* typedOnAt_ = nullptr;              // that message, until it is answered
  std::optional<quint64> unseen_;                 // when one came so early that nobody can have seen the message
  QElapsedTimer inFront_;                         // since the desktop has given the keys to the window in front
  LastPress click_, press_;
  QElapsedTimer wheel_;   // since it was last turned
  bool slipped_ = false;  // it was pressed on the way
  QKeyCombination pressed_ = Qt::Key(0);
  int meant_ = 0;                          // how often in a row, but for the first one when he was typing
  bool slowly_ = false;                    // with time for a look before the last press
  bool saves_ = false, confirms_ = false;  // it was Enter in a field, and was pressed again in the rhythm of typing
  struct {
    QPointer<QWidget> Widget;
    const TControl* Control = nullptr;  // only compared: it may be gone
    QPoint At;
  } clicked_;
  QPointer<QWidget> switchedOff_;           // a button of a main window that had the focus until then
  bool called_ = false, follows_ = false;   // for another record, by the last key in it; by the one before
  bool stepped_ = false;                    // to another record, by the key before the last one
  bool fell_ = false;                       // it fell through, and its release is still to come
  bool refused_ = false, byMouse_ = false;  // OnExit kept the focus; the focus came by a click
};

// While it lives no handler runs: components are being destroyed.
class Silence {
 public:
  Silence() { ++depth_; }
  ~Silence() { --depth_; }
  static bool Now() { return depth_ > 0; }

 private:
  static inline int depth_ = 0;
};

bool TakesEntry(const TForm& form);  // something can be typed or chosen at once
bool InPopup(const QWidget& widget, const TControl* control);
TForm* RootForm(TForm* form);             // the window that holds a docked form; itself otherwise
constexpr char kOneValue[] = "oneValue";  // of a text of several lines, see title_entry.h
void SelectEntry(QWidget& widget);        // its one value, when it can be typed in: typing replaces it
