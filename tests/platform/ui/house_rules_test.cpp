// The rules that the layer keeps for every window: keys, typing, fit and colour.
#include <doctest/doctest.h>

#include <QAbstractEventDispatcher>
#include <QApplication>
#include <QKeyEvent>
#include <QLineEdit>
#include <QMenuBar>
#include <QMouseEvent>
#include <QThread>
#include <QToolButton>
#include <QWindow>

#include "platform/data/memory_table.h"
#include "platform/house.h"
#include "platform/ui/message_keys.h"
#include "platform/ui/second_click.h"
#include "platform/ui/string_grid.h"
#include "platform/ui/tab_stops.h"
#include "user_hand.h"

namespace {
// Window shared by most of the tests: three fields over one record in memory, three buttons and a
// menu. Handlers write the sender's name to Log, and Taken reads it back, so a test sees what a
// key or click set off, and in which order. The constructor already shows the window; a test that
// wants it closed at first has to hide it.
struct Dialog : TForm {
  MemoryTable Study;
  DataSource Source{ &Study };
  UI(MainMenu, Menu)
  UI(TDBEdit, EditROK, EditZAPIS, EditOD)
  UI(TButton, BVypocet, BOK, BNavrat)
  QStringList Log;

  Dialog() : TForm("Dialog", "Studium") {
    // The letters clash on purpose. V belongs to the shortcut of MAll and to the caption of
    // BVypocet, O to the menu MOther and to BOK, so the tests can tell who wins. MZoom is bound to
    // the plus of the number pad, not to the one in the main block.
    Menu.Load({ { 0, "MOther", "P&ojišťovna" }, { 1, "MAll", "Vše", "Alt+V" }, { 1, "MZoom", "Lupa", "Ctrl+Num++" } });
    Body({ Lines({ { Label("Rok"), EditROK, Label("Zápis"), EditZAPIS },
                   { Label("Financování"), Row({ Label("od"), EditOD }) } }),
           BVypocet("&Výpočet"), Buttons({}, { BOK("&OK"), BNavrat("&Návrat") }) });
    Study.AddField("ROK", DataType::Text, 4);
    Study.AddField("ZAPIS", DataType::Text, 10);
    Study.AddField("OD", DataType::Date);
    Study.Open();
    Study.Append({ "2026", "A", QDate(2026, 9, 1) });
    // No DataField is set here, yet EditROK comes to show ROK: the fields are matched by the names
    // of the controls. The record has to exist by then for the tests to start from "2026".
    BindFields(*this, Source);
    // Makes this the field that Tab has to pass over on the way from EditROK to EditOD.
    EditZAPIS.SetReadOnly(true);
    const Event note = [this](TComponent* sender) { Log << sender->Name; };
    // BNavrat gets no handler, so a click on it leaves nothing in Log; tests notice it by the
    // window closing.
    BOK.OnClick = BVypocet.OnClick = Menu.Find("MAll")->OnClick = Menu.Find("MZoom")->OnClick = note;
    Show();
    ProcessMessages();
  }
  // Emptying the log while reading it means that each check sees only what has happened since the
  // check before. Names are joined by single spaces, and nothing pressed gives an empty string.
  std::string Taken() { return std::exchange(Log, {}).join(' ').toStdString(); }
};
}  // namespace

TEST_CASE(
    "ui: an Alt letter goes to an item's shortcut, then to a control, then to the menu; a held key presses once") {
  Dialog form;
  // Alt+V runs MAll although BVypocet has the same letter, and Alt+O presses BOK although the menu
  // has it too. Once MAll is disabled its shortcut no longer counts, and the second Alt+V falls
  // through to BVypocet.
  Press("Alt+V");
  Press("Alt+O");
  form.Menu.Find("MAll")->SetEnabled(false);
  Press("Alt+V");
  CHECK(form.Taken() == "MAll BOK BVypocet");
  // Enter is tried in a field and on the button itself. Of the three events for each, the last two
  // are marked as repeats of a held key, so six events must give just two presses.
  for (TControl* focus : std::initializer_list<TControl*>{ &form.EditROK, &form.BOK }) {
    focus->SetFocus();
    for (const bool held : { false, true, true }) {
      QKeyEvent enter(QEvent::KeyPress, Qt::Key_Return, Qt::NoModifier, QString(), held);
      QCoreApplication::sendEvent(focus->Widget(), &enter);
    }
  }
  CHECK(form.Taken() == "BOK BOK");
  // Must not set off MZoom, which wants the plus of the number pad. If it did, the log below would
  // hold MZoom twice.
  Press("Ctrl++");  // the 1 of a Czech keyboard
  Press("Ctrl+Num++");
  CHECK(form.Taken() == "MZoom");
  // Makes a digit the letter of the button, so that the check covers a keyboard whose digit row
  // yields accented letters.
  form.BVypocet.SetCaption("&2. výpočet");
  Press("Alt+Ě");  // and its 2
  CHECK(form.Taken() == "BVypocet");
  form.EditROK.SetFocus();
  Press("Alt+X");  // leads nowhere, and is not typed either
  CHECK(form.EditROK.Text() == "2026");
}

TEST_CASE(
    "ui: the letter of a button that is off for one record of a pile opens no menu, in which text runs commands") {
  // Alt+O fits both BOK, which is off, and the menu MOther. If the button was never used, the menu
  // opens and no message appears. If it was pressed before, the user means the button again: he
  // gets the message, and the menu stays shut so that his next letters choose nothing in it.
  for (const bool usedBefore : { false, true }) {
    Dialog form;
    const auto press = [] {
      Press("Alt+O");
      ProcessMessages();
    };
    if (usedBefore) press();
    form.BOK.SetEnabled(false);
    CHECK(ErrorsShown(press) == (usedBefore ? "Příkaz \"OK\" teď nelze použít." : ""));
    CHECK(form.Menu.Find("MOther")->Action()->menu()->isVisible() != usedBefore);
    // In this case the menu really has opened; it is closed again before the window under it is
    // destroyed.
    if (!usedBefore) Press("Esc");
  }
}

TEST_CASE(
    "ui: typing replaces the first field, Tab skips what only shows, and a faulty text never blocks the way back") {
  Dialog form;
  // There is no selecting beforehand: the first field must come up with its whole text selected,
  // or the result would be a mix of 2020 and 2026.
  Type("2020");
  CHECK(form.EditROK.Text() == "2020");
  Press("Tab");
  REQUIRE(form.EditOD.Focused());
  // February has no 31st, so the text looks like a date but is none. The message puts the label of
  // the line and that of the field together, "Financování od", since "od" alone would not say
  // which date is meant.
  Type("31.2.26");
  CHECK(ErrorsShown([&] { ClickOn(form.BOK); }) == "\"31.2.26\" není datum (Financování od).");
  CHECK(form.Taken() == "");
  // The faulty text stays, selected, so that typing replaces it at once. The click on BOK must not
  // have reached its handler, hence the empty log above.
  CHECK(form.EditOD.SelectedText() == "31.2.26");
  // The same faulty text is still in the field, but the button that leads back must neither report
  // it nor be held up by it.
  CHECK(ErrorsShown([&] { ClickOn(form.BNavrat); }) == "");
  CHECK_FALSE(form.Visible());
  form.Study.Cancel();
}

TEST_CASE("ui: a window that begins with a choice opens on the checked item") {
  struct Question : TForm {
    UI(TRadioGroup, RGSem)
    Question() : TForm("Question", "Semestr") { Body({ RGSem }); }
  } form;
  form.RGSem.SetItems({ "zimní", "letní", "oba" });
  // Index 2 is the third item, so a window that simply focused its first button would show "zimní"
  // here and fail.
  form.RGSem.SetItemIndex(2);
  form.Show();
  ProcessMessages();
  // The focus is on a button inside the group, which has no member of its own in the form; its
  // text is therefore read through Qt's property system.
  CHECK(form.Widget()->focusWidget()->property("text") == "oba");
}

TEST_CASE(
    "ui: a field that is hidden keeps no focus and is not checked; where an edit ends, its last field has the next key") {
  struct Page : TForm {
    UI(TPageControl, Pages)
    UI(TTabSheet, TSState)
    UI(TEdit, EName, ESince)
    UI(TDateTimePicker, Day)
    UI(TButton, BOK)
    Page() : TForm("Page", "Stav") { Body({ In(Pages, { In(TSState("Stav"), { EName, Day, ESince }) }), BOK }); }
  } form;
  form.Show();
  ProcessMessages();
  form.Day.SetFocus();
  // One digit leaves an unfinished date in the picker. Hiding the picker takes the focus from it,
  // which would normally check the text; here that must pass without a message.
  Type("5");
  CHECK(ErrorsShown([&] { form.Day.SetVisible(false); }) == "");
  CHECK_FALSE(form.Day.Focused());
  // Each round leaves a field for the button and then hides the button. The focus must return to
  // the field used last, not simply to the first one, which is why both fields are tried.
  for (TEdit* last : { &form.EName, &form.ESince }) {
    form.BOK.SetVisible(true);
    last->SetFocus();
    form.BOK.SetFocus();
    form.BOK.SetVisible(false);
    CHECK(last->Focused());
  }
  // ESince had the focus last. Switching both fields off, and on again, must not wipe out that
  // memory, so choosing the page leads back to ESince and not to EName, the first on the sheet.
  const std::initializer_list<TEdit*> choices{ &form.ESince, &form.EName };  // these are off between edits
  for (TEdit* choice : choices) choice->SetEnabled(false);
  for (TEdit* choice : choices) choice->SetEnabled(true);
  form.Pages.SelectPage(form.TSState);
  CHECK(form.ESince.Focused());
}

// Qt exports this function from its GUI library, but the headers included here do not declare it.
// The declaration is therefore written by hand, and its types must match those of the library or
// the program will not link.
void qt_handleKeyEvent(QWindow* window, QEvent::Type type, int key, Qt::KeyboardModifiers with, const QString& text,
                       bool isHeld, ushort count);

// Qt's friend of this name may mark an event as one from the keyboard itself.
class QSpontaneKeyEvent {  // declared in the header
 public:
  // Only the first combination of the sequence is pressed, so one call stands for one key, such as
  // "Ctrl+Down". The key goes to the form's own widget, whichever window is active.
  static void Press(TForm& form, const QString& keys, quint64 time = 0) {
    Press(*form.Widget(), QKeySequence(keys)[0], time);
  }
  // Hands the event straight to the widget, past Qt's check for windows blocked by a modal one;
  // PressAt takes the longer way. The event is marked spontaneous before it is sent, as the layer
  // may treat real keys differently from those a program makes. The time is that of the event, in
  // milliseconds, and need not follow the real clock.
  static void Press(QWidget& widget, const QKeyCombination& keys, quint64 time = 0,
                    QEvent::Type type = QEvent::KeyPress) {
    QKeyEvent event(type, keys.key(), keys.keyboardModifiers(), TextOf(keys));
    event.setSpontaneous();
    event.setTimestamp(time);
    qApp->notify(&widget, &event);
  }
  // All the way from the desktop: Qt keeps a key from a window that it holds to be blocked.
  static void PressAt(QWindow& window, const QKeyCombination& keys) {
    QThread::msleep(2);  // each has a time of its own
    qt_handleKeyEvent(&window, QEvent::KeyPress, keys.key(), keys.keyboardModifiers(), TextOf(keys), false, 1);
  }
  // Press and release carry the same time, so the interval between two clicks is just the
  // difference of the times passed in. The place on the screen is fixed too: clicks on two
  // different widgets look like clicks at one point, as in a double click.
  static void Click(QWidget* widget, quint64 time) {
    for (const QEvent::Type type : { QEvent::MouseButtonPress, QEvent::MouseButtonRelease }) {
      QMouseEvent event(type, QPointF(3, 3), QPointF(500, 500), Qt::LeftButton, Qt::LeftButton, Qt::NoModifier);
      event.setSpontaneous();
      event.setTimestamp(time);
      qApp->notify(widget, &event);
    }
  }

 private:
  // Qt numbers the printable keys by their Unicode characters, so Key_N yields "N". Enter, arrows
  // and function keys have codes above 0xFFFF and yield no text, nor does a combination with Ctrl
  // or Alt.
  static QString TextOf(const QKeyCombination& keys) {
    return keys.key() < 0xFFFF && !keys.keyboardModifiers() ? QString(QChar(keys.key())) : QString();
  }
};

TEST_CASE("ui: the second click of a double click does nothing to what lies there only since the first one") {
  Dialog dialog, now;
  QMenu list;  // a click beside it closes it, and comes again for what lies there
  // First gets the first click, and BOK of the window "now" gets the second one, Later
  // milliseconds after it. Taken is what "now" has logged by then. A Later of 0 stands for the
  // very same click coming again once the list is closed, so it counts.
  const struct {
    QWidget* First;
    int Later;
    const char* Taken;
  } cases[] = { { dialog.BOK.Widget(), 15, "" },
                { dialog.BOK.Widget(), 1'000'000, "BOK" },
                { &list, 15, "" },
                { &list, 0, "BOK" },
                { now.BVypocet.Widget(), 15, "BVypocet" },  // as if the other button had taken its place
                { now.BNavrat.Widget(), 100, "" },          // goes with its click, as at the end of an edit
                { now.BOK.Widget(), 15, "BOK BOK" } };
  // This button disappears in its own click. A second click must then do nothing even after 100
  // ms, though that is beyond the interval of 30 set below.
  now.BNavrat.OnClick = [&](TComponent*) { now.BNavrat.SetVisible(false); };
  const int interval = QApplication::doubleClickInterval();
  // The interval belongs to the whole application, so it is put back on every way out of the test.
  const auto back = qScopeGuard([=] { QApplication::setDoubleClickInterval(interval); });
  QApplication::setDoubleClickInterval(30);
  quint64 time = 0;
  // Each round starts 10,000,000 ms after the last, far from any earlier click. Where Later
  // exceeds the interval, the test also waits in real time, so that the times of the events and
  // the clock agree that the second click is a separate one.
  for (const auto& [first, later, taken] : cases) {
    QSpontaneKeyEvent::Click(first, time += 10'000'000);
    ProcessMessages();
    if (later > 30) QThread::msleep(40);
    QSpontaneKeyEvent::Click(now.BOK.Widget(), time + quint64(later));
    CHECK(now.Taken() == taken);
    // Brings back the button that hid itself, for the rounds still to come.
    now.BNavrat.SetVisible(true);
    ProcessMessages();
    QThread::msleep(40);
  }
  QList<bool> second;
  now.BVypocet.OnClick = [&](TComponent*) { second << IsSecondClick(); };
  // The clicks lie far apart by their times, but no messages are processed between them, so the
  // user cannot have seen the effect of the first. The second click on BVypocet is therefore
  // reported as a second one, and the two on BOK are swallowed altogether.
  for (const TButton* button :
       { &now.BVypocet, &now.BVypocet, &now.BOK, &now.BOK })  // before the program is idle again
    QSpontaneKeyEvent::Click(button->Widget(), time += 10'000'000);
  CHECK(second == QList<bool>{ false, true });
  CHECK(now.Taken() == "");

  second.clear();
  now.Show();
  now.BVypocet.SetFocus();
  // Enter comes after a long pause, then 100 ms later, then 1000 ms later following a real wait of
  // 310 ms. Only the middle one counts as a second press.
  for (const int later : { 1'000'000, 100, 1000 }) {  // Enter, once more at once, and again
    if (later == 1000) QThread::msleep(310);
    QSpontaneKeyEvent::Press(now, "Enter", time += quint64(later));
    ProcessMessages();
  }
  CHECK(second == QList<bool>{ false, true, false });
}

// The events go to the native window, and Qt itself looks up the widget at that point. That makes
// the layout matter, unlike in QSpontaneKeyEvent::Click, where the receiver is named.
static void ClickInWindow(TForm& form, const QPoint& at, Qt::MouseButton button) {  // as the desktop does
  for (const auto& [type, held] :
       { std::pair(QEvent::MouseButtonPress, button), std::pair(QEvent::MouseButtonRelease, Qt::NoButton) }) {
    QMouseEvent click(type, at, form.Widget()->mapToGlobal(at), button, held, Qt::NoModifier);
    QCoreApplication::sendEvent(form.Widget()->windowHandle(), &click);
  }
}

TEST_CASE("ui: a click in a busy program reaches what has just appeared there; the wheel pressed on its way does not") {
  Dialog form;
  const auto place = [&](TControl& control) { return control.Widget()->mapTo(form.Widget(), QPoint(5, 5)); };
  // The place has to be taken while BNavrat is still visible. Nothing is processed between hiding
  // it and clicking, so the click arrives before the pending layout has run, and must still reach
  // BOK, which moves there.
  const QPoint at = place(form.BNavrat);
  form.BNavrat.SetVisible(false);  // the other button moves to its place
  ClickInWindow(form, at, Qt::LeftButton);
  CHECK(form.Taken() == "BOK");
  form.EditROK.SetFocus();
  // Turning the wheel and pressing it right after is taken for a slip: the focus stays in EditROK.
  // After a second without a turn, the same press is meant and moves the focus.
  QWheelEvent turn({}, {}, {}, { 0, 120 }, Qt::NoButton, Qt::NoModifier, Qt::NoScrollPhase, false);
  QCoreApplication::sendEvent(form.Widget()->windowHandle(), &turn);
  ClickInWindow(form, place(form.EditOD), Qt::MiddleButton);
  CHECK(form.EditROK.Focused());
  QThread::msleep(1000);
  ClickInWindow(form, place(form.EditOD), Qt::MiddleButton);  // to paste
  CHECK(form.EditOD.Focused());
}

TEST_CASE("ui: what is typed to a dialog that is ending is for the window beneath, but answers no question") {
  Dialog dialog, beneath;
  struct Question : TForm {
    UI(TButton, BYes)
    Question() : TForm("Question", "Dotaz") { Body({ Buttons({}, { BYes("&Ano") }) }); }
  } question;
  dialog.Hide();
  dialog.BOK.ModalResult = question.BYes.ModalResult = mrOk;
  // AtModal is called with each window that ShowModal opens, which lets the test act while the
  // call is still running. It is called here for the dialog first, then for the question opened by
  // F2.
  const auto before = std::exchange(AtModal, [&](TForm& shown) {
    if (&shown == &dialog) {
      // The first Enter presses BOK and so ends the dialog. The keys after it arrive while the
      // dialog is still there, and no messages are processed in between. Ctrl+Down, Alt+V, the
      // released Ctrl and F2 are passed on in this order; the second Enter must not press BOK
      // again.
      for (const char* key : { "Enter", "Enter", "Ctrl+Down", "Alt+V" }) QSpontaneKeyEvent::Press(dialog, key);
      QSpontaneKeyEvent::Press(*dialog.Widget(), Qt::Key_Control, 0, QEvent::KeyRelease);  // ends a tab's number
      for (const char* key : { "F2", "Enter" }) QSpontaneKeyEvent::Press(dialog, key);
    } else {
      // Gives the last Enter, typed after F2, time to arrive. It was typed before the question
      // could be seen, so it must not press BYes; the test then closes the question itself.
      for (int i = 0; i < 3; ++i) ProcessMessages();
      CHECK(shown.ModalResult == mrNone);
      shown.ModalResult = mrCancel;
    }
  });
  const auto back = qScopeGuard([&] { AtModal = before; });
  beneath.OnKeyDown = [&](TComponent*, KeyStroke& key) {
    beneath.Log << QString::number(key.Code);
    if (key.Code == keyF1 + 1) question.ShowModal();
  };
  beneath.OnKeyUp = [&](TComponent*, KeyStroke& key) { beneath.Log << QString::number(key.Code); };
  dialog.ShowModal();
  // Keys passed on arrive through the message loop, so several rounds are needed before the logs
  // are complete.
  for (int i = 0; i < 9; ++i) ProcessMessages();
  CHECK(dialog.Taken() == "BOK");
  CHECK(beneath.Taken() == QString("%1 MAll %2 %3").arg(keyDown).arg(keyCtrl).arg(keyF1 + 1).toStdString());
  AtModal = [&](TForm& shown) {
    // Now the other way round: the key is pressed at the window beneath, while the dialog stands
    // above it with the keys, and must act in the dialog.
    dialog.Show();  // with the focus on its button, as it was left
    QSpontaneKeyEvent::Press(beneath, "Alt+V", 100'000);
    for (int i = 0; i < 9; ++i) ProcessMessages();
    CHECK(dialog.Taken() == "MAll");
    dialog.Hide();
    QLineEdit cell(beneath.Widget());  // part of a control, as in a grid
    cell.show();
    cell.setFocus();
    // The keys are pressed at the hidden dialog and belong to the window beneath. The "7" passes
    // through the form's OnKeyDown, which logs its character code 55, and still reaches the inner
    // editor that has the focus.
    for (const char* key : { "Ctrl+Down", "7" }) QSpontaneKeyEvent::Press(dialog, key);
    for (int i = 0; i < 3; ++i) ProcessMessages();
    CHECK(cell.text() == "7");
    shown.ModalResult = mrCancel;
  };
  beneath.ShowModal();
  CHECK(beneath.Taken() == QString("%1 55").arg(keyDown).toStdString());
  CHECK(beneath.Visible());  // it stood open before
  // Follows the first fields of xcb's key press event, for which the type is 2. The order and
  // widths must stay as they are, since the filter gets only an untyped pointer. Window holds a
  // number that no widget of the test has.
  struct {                   // of the X server: a key pressed in a window that has been destroyed
    quint8 Type = 2, Code = 0;
    quint16 Serial = 0;
    quint32 Time = 0, Root = 0, Window = 0x7FFFFFFF;
  } late;
  QAbstractEventDispatcher::instance()->filterNativeEvent("xcb_generic_event_t", &late, nullptr);
  CHECK(QWidget::find(late.Window));  // else Qt drops it
}

TEST_CASE("ui: what is typed before a new window has the keys is for it, but answers no question") {
  Dialog beneath, dialog, question;
  QMenu closed;
  for (Dialog* hidden : { &dialog, &question }) hidden->Hide();
  question.BOK.SetFocus();
  quint64 time = 100'000;
  const auto before = AtModal;
  const auto back = qScopeGuard([&] { AtModal = before; });
  // Taken joins the text of EditROK with the log of the opened window. In the first row Enter on a
  // button opens the dialog: the next Enter is dropped as a repeat, N and O replace "2026", and
  // the last Enter presses BOK, giving "NO BOK". Where At is null, the opening key is pressed in
  // EditROK, and an Enter that follows does count.
  const struct {
    Qt::Key By;  // opens it
    Dialog* Opened;
    QList<QKeyCombination> Keys;
    std::string Taken;
    TControl* At = nullptr;
  } cases[]{ { Qt::Key_Enter, &dialog, { Qt::Key_Enter, Qt::Key_N, Qt::Key_O, Qt::Key_Enter }, "NO BOK", &beneath.BOK },
             { Qt::Key_Enter, &dialog, { Qt::Key_Enter }, "2026 BOK" },  // a save always asks, and who saves knows it
             { Qt::Key_O, &dialog, { Qt::Key_Enter }, "2026 BOK" },
             { Qt::Key_O, &dialog, { Qt::Key_End, Qt::Key_Backspace, Qt::Key_Enter }, "202 BOK" },
             { Qt::Key_U, &dialog, { Qt::ALT | Qt::Key_O }, "2026 BOK" },
             { Qt::Key_O, &dialog, { Qt::ALT | Qt::Key_O, Qt::Key_N }, "N " },
             { Qt::Key_O, &dialog, { Qt::Key_Alt, Qt::Key_F3, Qt::Key_N, Qt::Key_Enter }, "2026 " },  // another command
             { Qt::Key_O, &question, { Qt::Key_N, Qt::Key_Enter }, "2026 " } };
  for (const auto& [by, opened, keys, taken, at] : cases) {
    // Each row runs twice: with keys coming from the desktop to the window beneath, and with keys
    // handed directly to a widget, as happens when a closed menu still gets them.
    for (const bool toMenu : { false, true }) {
      opened->EditROK.SetText("2026");
      beneath.Show();
      TControl& focused = at ? *at : beneath.EditROK;
      focused.SetFocus();
      ProcessMessages();
      const auto press = [&](QWidget& to, const QKeyCombination& key) {
        if (toMenu) {
          QSpontaneKeyEvent::Press(to, key, time += 100);
        } else {
          QSpontaneKeyEvent::PressAt(*beneath.Widget()->windowHandle(), key);
        }
      };
      AtModal = [&](TForm& shown) {
        for (const QKeyCombination& key : keys) press(closed, key);
        for (int i = 0; i < 9; ++i) ProcessMessages();
        shown.ModalResult = mrCancel;
      };
      // The key in By must be the last one before ShowModal, because it is the one taken to have
      // opened the window.
      for (const Qt::Key key : { Qt::Key_Home, by }) press(*focused.Widget(), key);
      opened->ShowModal();
      CHECK(opened->EditROK.Text().toStdString() + ' ' + opened->Taken() == taken);
      // Throws away what the opening key has logged in the window beneath, such as BOK for Enter,
      // before the next round.
      beneath.Taken();
    }
  }
}

TEST_CASE("ui: who types on at a message has not read it, and answers it only by a key pressed twice") {
  struct Question : TForm {
    UI(TListBox, Lines)
    UI(TButton, BYes, BNo)
    Question() : TForm("Question", "Dotaz") { Body({ Lines, Buttons({}, { BYes("&Ano"), BNo("&Ne") }) }); }
  } question;
  question.BYes.ModalResult = question.BNo.ModalResult = mrOk;
  question.BYes.SetDefault(true);
  TakeNoHastyAnswer(question);
  Dialog beneath;
  const auto before = AtModal;
  const auto back = qScopeGuard([&] { AtModal = before; });
  quint64 time = 100'000;
  // One key typed, then the answer tried after it. An empty first part stands for a user who types
  // nothing while the question is up.
  for (const auto& [typed, answer] : { std::pair("", "Enter"),
                                       { "", "Alt+A" },
                                       { "Ctrl+Down", "Alt+A" },
                                       { "F3", "Alt+A" },  // the first letter of the next name
                                       { "1", "Enter" } }) {
    // The typed key goes once to the question and once to the window beneath, as if pressed before
    // the question had the keys. Both must make the answer doubtful in the same way.
    for (TForm* window : std::initializer_list<TForm*>{ &question, &beneath }) {  // the keys before it has appeared
      CAPTURE(typed);
      question.ActiveControl = window == &question ? static_cast<TControl*>(&question.Lines) : &question.BYes;
      AtModal = [&, typed = typed, answer = answer](TForm&) {
        ProcessMessages();
        ClickOn(beneath.EditOD);
        CHECK(beneath.Widget()->focusWidget() == beneath.EditROK.Widget());
        // The time of the event is a second later, but in real time the question has only just
        // appeared, so the answer is refused. The real wait of 300 ms below is what lets later
        // keys count.
        QSpontaneKeyEvent::Press(question, answer, time += 1000);  // before anybody can have seen it
        CHECK(question.ModalResult == mrNone);
        QSpontaneKeyEvent::Press(*question.Widget(), Qt::Key_Alt, time += 1000);  // his letter comes later
        QThread::msleep(300);
        // Once something was typed, the answer fails after 400 ms, fails as a letter following
        // Alt+A within 150 ms, and fails once more after a pause of 2000 ms. Only its repetition a
        // second later is accepted. With nothing typed, this block is skipped and a single answer
        // is enough.
        if (*typed) {
          QSpontaneKeyEvent::Press(*window, typed, time += 1000);
          QSpontaneKeyEvent::Press(question, answer, time += 400);
          CHECK(question.ModalResult == mrNone);
          QSpontaneKeyEvent::Press(question, "Alt+A", time += 2000);  // a menu and its command
          QSpontaneKeyEvent::Press(question, "A", time += 150);
          CHECK(question.ModalResult == mrNone);
          QSpontaneKeyEvent::Press(question, answer, time += 2000);  // it begins his next record, too
          CHECK(question.ModalResult == mrNone);
        }
        QSpontaneKeyEvent::Press(question, answer, time += *typed ? 1000 : 100);
        CHECK(question.ModalResult == mrOk);
      };
      question.ShowModal();
    }
  }
  // After Ctrl+Down in the window beneath, the first Alt+A may still belong to the next record and
  // only the second one answers. An arrow key within the question shows that he is looking at it,
  // so a single Enter then does.
  for (const auto& [first, second] :
       { std::pair("Alt+A", "Alt+A"),  // he looks at the paper, and begins the next record
         { "Left", "Enter" } }) {      // he looks at the question
    AtModal = [&, first = first, second = second](TForm&) {
      ProcessMessages();
      QThread::msleep(300);
      QSpontaneKeyEvent::Press(question, first, time += 1200);
      CHECK(question.ModalResult == mrNone);
      QSpontaneKeyEvent::Press(question, second, time += 1200);
      CHECK(question.ModalResult == mrOk);
    };
    ErrorsShown([&] { QSpontaneKeyEvent::Press(beneath, "Ctrl+Down", time += 1000); });  // nothing here follows it
    question.ShowModal();
  }
  AtModal = [&](TForm&) {  // pressed again and again, from the start
    ProcessMessages();
    // The first Enter comes before the wait and does not count, the second is the first one that
    // could be an answer, and the third confirms it.
    for (const int press : { 1, 2, 3 }) {
      QSpontaneKeyEvent::Press(question, "Enter", time += 150);
      CHECK(question.ModalResult == (press == 3 ? mrOk : mrNone));
      if (press == 1) QThread::msleep(300);
    }
  };
  QSpontaneKeyEvent::Press(beneath, "1", time += 1000);
  question.ShowModal();
  Dialog entry;  // whoever expects it types at once
  entry.Hide();
  entry.BOK.ModalResult = mrOk;
  TakeNoHastyAnswer(entry);
  // A window with fields is less strict: with nothing typed, Enter is accepted without the wait of
  // 300 ms. After a key that asks for another record, it is refused.
  for (const char* typed : { "", "Ctrl+Down", "F3" }) {
    CAPTURE(typed);
    AtModal = [&, typed](TForm&) {
      ProcessMessages();
      if (*typed) QSpontaneKeyEvent::Press(entry, typed, time += 1000);
      QSpontaneKeyEvent::Press(entry, "Enter", time += 400);
      CHECK(entry.ModalResult == (*typed ? mrNone : mrOk));
      if (!*typed) return;
      QThread::msleep(300);
      time += 2000;  // a look at the paper
      // Six keys at 150 ms each are one burst of blind typing, even though they wander through the
      // fields and end with Enter, so the window stays open.
      for (const char* next : { "Alt+O", "Tab", "Tab", "1", "1", "Enter" })
        QSpontaneKeyEvent::Press(entry, next, time += 150);
      CHECK(entry.ModalResult == mrNone);
      // The pause of 1000 ms breaks the burst. What is typed after it is meant for this window,
      // and the Enter at the end is accepted although it follows within 150 ms.
      for (const int pause : { 1000, 400 }) QSpontaneKeyEvent::Press(entry, "1", time += pause);  // he has looked up
      QSpontaneKeyEvent::Press(entry, "Enter", time += 150);
      CHECK(entry.ModalResult == mrOk);
    };
    entry.ShowModal();
  }
  struct Grid : TForm {
    UI(StringGrid, Values)
    Grid() : TForm("Grid", "Výsledky") { Body({ Fill(Values) }); }
  } grid;
  question.ActiveControl = &question.BNo;
  for (const bool editing : { true, false }) {  // the next value is "A", for the next row
    for (const auto& [typed, next] :
         { std::pair("A", ""), { "Down", "" }, { "Tab", "" }, { "Tab", "A" }, { "Tab", "Tab" } }) {
      CAPTURE(typed);
      // True only for a lone Tab. Followed by "A" or by another Tab it is part of filling in the
      // grid, not a choice between the buttons.
      const bool chooses = QString(typed) + next == "Tab";  // he looks at the question
      grid.Values.SetEditing(editing);
      AtModal = [&, typed = typed, next = next, chooses](TForm& shown) {
        // The hook runs twice, nested: for the grid it opens the question, which calls it again.
        // The question thus appears over a window in which values are being typed.
        if (&shown == &grid) {
          question.ShowModal();
          grid.ModalResult = mrOk;
          return;
        }
        ProcessMessages();
        QThread::msleep(300);
        QSpontaneKeyEvent::Press(question, typed, time += 1000);
        if (*next) QSpontaneKeyEvent::Press(question, next, time += 150);
        QSpontaneKeyEvent::Press(question, "Enter", time += 400);
        // Enter is refused only if the grid was being edited and the keys before it look like more
        // values. Over a grid that is not edited, the same keys leave Enter valid.
        CHECK(question.ModalResult == (editing && !chooses ? mrNone : mrOk));
        question.ModalResult = mrOk;
      };
      grid.ShowModal();
    }
  }
  beneath.SizeAsMainWindow();
  for (TControl* place : std::initializer_list<TControl*>{ &beneath.EditROK, &beneath.BOK }) {  // begins a record
    // With the focus on a button of the main window, Enter after Ctrl+Down is how the next record
    // begins, so a single one must not answer. With the focus in a field, the same Enter is
    // accepted.
    const bool begins = place == &beneath.BOK;
    AtModal = [&, begins](TForm&) {
      ProcessMessages();
      QThread::msleep(300);
      QSpontaneKeyEvent::Press(question, "Enter", time += 1200);
      CHECK(question.ModalResult == (begins ? mrNone : mrOk));
      question.ModalResult = mrOk;
    };
    place->SetFocus();
    ErrorsShown([&] { QSpontaneKeyEvent::Press(beneath, "Ctrl+Down", time += 1000); });
    question.ShowModal();
  }
}

TEST_CASE("ui: a field that gets the focus is scrolled into view") {
  struct Page : TForm {
    UI(TScrollBox, Box)
    UI(TMemo, Note, Remark)
    UI(TEdit, Last)
    Page() : TForm("Page", "Škola") { Body({ Fill(In(Box, { Note, Last, Remark })) }); }
  } form;
  // The tall memo pushes Last far below a window 300 high. The REQUIRE below makes sure of it, as
  // otherwise the test would pass without any scrolling.
  form.Note.SetHeight(3000);
  form.Remark.SetHeight(120);
  form.SetSize(400, 300);
  form.Show();
  ProcessMessages();
  REQUIRE(form.Last.Widget()->visibleRegion().isEmpty());
  form.Last.SetFocus();
  CHECK(form.Last.Widget()->visibleRegion().boundingRect().height() == form.Last.Height());
  // At 120 high the memo fits into the view, so all of it can be asked for.
  form.Remark.SetFocus();  // as a whole, not only its first line
  CHECK(form.Remark.Widget()->visibleRegion().boundingRect().height() == form.Remark.Height());
}

TEST_CASE("ui: Esc and the cross of the window ask only when something was typed") {
  int questions = 0;
  const auto before = std::exchange(AskUser, [&](const QString&) { return ++questions > 1; });
  Dialog form;
  Press("Esc");
  CHECK_FALSE(form.Visible());
  form.Show();
  Type("1");
  Press("Esc");
  CHECK(form.Visible());
  Press("Esc");
  CHECK_FALSE(form.Visible());
  CHECK(questions == 2);

  // Starts the count again, so that the cross of the window also meets a refusal first and consent
  // second.
  questions = 0;
  form.Show();
  form.Widget()->close();
  CHECK((!form.Visible() && questions == 0));
  form.Show();
  Type("2");
  form.Widget()->close();
  CHECK((form.Visible() && questions == 1));
  form.Widget()->close();
  CHECK((!form.Visible() && questions == 2));
  form.Study.Cancel();
  AskUser = before;
}

TEST_CASE("ui: a button pressed for each record of a pile keeps the focus, though it is off for some of them") {
  struct Documents : TForm {
    UI(TButton, Send, Copy)
    QString Done;
    Documents() : TForm("Documents", "Písemnosti") {
      Body({ Row({ Send("Doručení"), Copy("Vytvořit opis") }) });
      SizeAsMainWindow();
      Send.OnClick = Copy.OnClick = [this](TComponent* pressed) { Done += pressed->Name + " "; };
      OnKeyDown = [this](TComponent*, KeyStroke& key) {
        if (key.Code != keyDown) return;
        // Marks the key as dealt with; without this the layer would report that one cannot go on
        // to another record here.
        key.Code = 0;
        GoOn();
      };
    }
    void GoOn() {
      // Both buttons are switched off first, so that the focused one really loses its place, as
      // when a record is loaded. Step is counted only for Send, because the test for Copy ends the
      // condition early. Send therefore stays off for the second record only.
      for (TButton* button : { &Send, &Copy }) button->SetEnabled(false);
      for (TButton* button : { &Send, &Copy }) button->SetEnabled(button == &Copy || ++Step != 2);
    }
    int Step = 0;
  } form;
  form.Show();
  ClickOn(form.Send);
  quint64 time = 1'000'000;
  const auto press = [&](const char* key) {
    // Steps of 2000 ms keep one press from being taken for the second half of another.
    QSpontaneKeyEvent::Press(form, key, time += 2000);
    ProcessMessages();
  };
  const auto next = [&] {
    press("Ctrl+Down");
    press("Enter");
  };
  // The click gives the first Send. Record 1 gives another, record 2 has the button off and gives
  // the message instead of pressing Copy, and record 3 gives the third.
  next();
  CHECK(ErrorsShown(next) == "Příkaz \"Doručení\" teď nelze použít.");
  next();
  CHECK(form.Done == "Send Send Send ");
  // Ctrl+Down now leads to step 2, where Send is off. The click on Copy shows a new intention, so
  // at step 3 Enter stays with Copy although Send is available again.
  form.Step = 1;
  press("Ctrl+Down");
  ClickOn(form.Copy);  // it has the focus already, and is meant now
  next();
  CHECK(form.Done == "Send Send Send Copy Copy ");

  struct Search : TForm {
    UI(TEdit, Surname)
    Search() : TForm("Search", "Rychlý výběr") { Body({ Surname }); }
  } search;
  // The same loss of focus, but by way of a second window: the record changes while the search has
  // the keys, and only then is the form shown again.
  const auto find = [&] {
    press("F3");
    search.Show();
    ProcessMessages();  // it has the keys, and no other window reports where its focus goes
    QSpontaneKeyEvent::Press(search, "Enter", time += 2000);
    form.GoOn();
    form.Show();
    ProcessMessages();
    press("Enter");
  };
  ClickOn(form.Send);
  form.Done.clear();
  form.Step = 1;
  // Looks for the message as a part of the text only, since the keys before it may have caused
  // others. The next call reaches step 3, where Send is on and is pressed.
  CHECK(ErrorsShown(find).find("Příkaz \"Doručení\" teď nelze použít.") != std::string::npos);
  find();
  CHECK(form.Done == "Send ");
}

TEST_CASE("ui: a date typed into the open calendar is the field's") {
  struct Page : TForm {
    UI(TDateTimePicker, Day)
    Page() : TForm("Page", "Termíny") { Body({ Day }); }
  } form;
  form.Show();
  ProcessMessages();
  for (const char* day : { "1.2.2026", "05.11.2026" }) {
    // The inner tool button opens the calendar, which then has the keys. In the second round the
    // field already holds a day, which the new one must replace.
    form.Day.Widget()->findChild<QToolButton*>()->click();
    ProcessMessages();
    Type(day);
    CHECK(form.Day.Date() == QDate::fromString(day, "d.M.yyyy"));
  }
}

TEST_CASE("ui: whoever has chosen a day in the calendar begins the next edit there") {
  struct Page : TForm {
    MemoryTable Rows;
    DataSource Source{ &Rows };
    UI(TPageControl, Pages)
    UI(TTabSheet, Terms)
    UI(TDBEdit, Place)
    UI(TDateTimePicker, Day)
    Page() : TForm("Page", "Termíny") {
      Body({ In(Pages, { In(Terms("Termíny"), { Place, Day }) }) });
      Rows.AddField("PLACE", DataType::Text, 9);
      Rows.Append({ "A1" });
      Place.DataField = "PLACE";
      BindFields(*this, Source);
    }
  } form;
  form.Show();
  ProcessMessages();
  form.Rows.Edit();
  // A click at a place in the control, not a call of the button's click(), so that the layer can
  // notice where the user pointed.
  ClickAt(form.Day, form.Day.Widget()->findChild<QToolButton*>()->geometry().center());
  Press("Enter");
  CHECK(form.Day.Date().isValid());
  form.Rows.Cancel();
  // Moves the focus away, so that its return to Day must come from the remembered click and not
  // from having stayed there.
  form.Place.SetFocus();
  CHECK(GoToPointedField(form.Terms));
  CHECK(form.Day.Focused());
}

TEST_CASE("ui: whoever goes on to another person where that cannot be done is told, and types nothing into this one") {
  struct Notes : TForm {
    UI(TEdit, ESub)
    UI(TMemo, msg)
    Notes() : TForm("Notes", "E-mail") { Body({ ESub, msg }); }
  } open;
  open.Show();
  for (const auto& [field, key] : { std::pair<TControl*, const char*>(&open.ESub, "F3"),
                                    { &open.ESub, "Ctrl+Down" },
                                    { &open.msg, "Ctrl+Down" } }) {
    field->SetFocus();
    const auto press = [&] {
      Press(key);
      ProcessMessages();
    };
    CHECK(ErrorsShown(press) == "Nejprve dokončete opravu nebo zavřete toto okno.");
    // A handler that sets the code to 0 has used the key itself, so the message must not appear.
    // It is removed again below, or the next row would start without the message it expects.
    open.OnKeyDown = [](TComponent*, KeyStroke& stroke) { stroke.Code = 0; };  // it goes there by itself
    CHECK(ErrorsShown(press) == "");
    open.OnKeyDown = {};
  }
}

TEST_CASE("ui: a zoom beyond the screen keeps the frame and the buttons in view, and comes back") {
  Dialog form;
  const QSize size = form.Widget()->size();
  const auto zoom = [&](int numerator, int denominator) {
    form.ScaleBy(numerator, denominator);
    form.Menu.SetFont({ .Size = qRound(8 * form.Scale()) });
    form.Menu.SetNote("Lupa");
    for (int i = 0; i < 3; ++i) ProcessMessages();
  };
  // Changes nothing in scale but sets the font and the note of the menu, so that the height
  // measured next can be compared with the one after zooming back.
  zoom(1, 1);
  const int bar = form.Menu.Bar()->height();
  zoom(8, 1);
  // At eight times the size the window would not fit, so the layer has to hold it within the
  // desktop and still show the last button inside it.
  CHECK(DesktopArea().contains(form.Widget()->frameGeometry()));
  CHECK(form.Widget()->geometry().contains(form.BNavrat.ScreenArea()));
  zoom(1, 8);
  CHECK(form.Menu.Bar()->height() == bar);
  // Rounding on the way there and back may cost some pixels, hence a tolerance of a tenth and not
  // equality.
  CHECK(std::abs(form.Width() - size.width()) < size.width() / 10);
}

TEST_CASE("ui: a modal window is a dialog of its owner to the desktop, unless it is a main window") {
  Dialog owner;
  Dialog modal;
  modal.Hide();
  owner.Show();
  // Sets the fixed size while the window is being shown; the checks in the hook then see the flags
  // that result from both.
  modal.OnShow = [&] { modal.SetFixedSize(true); };
  const auto before = std::exchange(AtModal, [&](TForm& form) {
    const QWindow& window = *form.Widget()->windowHandle();
    CHECK(window.type() == Qt::Dialog);
    CHECK(window.transientParent() == owner.Widget()->windowHandle());
    CHECK_FALSE(window.flags().testFlag(Qt::WindowMinimizeButtonHint));
    CHECK_FALSE(window.flags().testFlag(Qt::WindowMaximizeButtonHint));
    form.Close();
  });
  modal.ShowModal();
  owner.Hide();
  // The same pair of calls now has to give an ordinary window, which the desktop can list and
  // minimize by itself.
  owner.SizeAsMainWindow();
  AtModal = [](TForm& form) {
    CHECK(form.Widget()->windowType() == Qt::Window);
    form.Close();
  };
  owner.ShowModal();
  AtModal = before;
}

TEST_CASE("ui: softened colours keep their hue and stay apart, and any text can be read on them") {
  // Relative luminance of the colour as shown on the screen, from 0 for black to 1 for white; the
  // parts are made linear first, since stored values are not proportional to light.
  const auto luminance = [](Color color) {
    const auto linear = [](double part) {
      return part <= 0.04045 ? part / 12.92 : std::pow((part + 0.055) / 1.055, 2.4);
    };
    const QColor shown = ScreenColor(color);
    return 0.2126 * linear(shown.redF()) + 0.7152 * linear(shown.greenF()) + 0.0722 * linear(shown.blueF());
  };
  QSet<int> seen;
  // Several of these share a hue, such as clRed with clMaroon, or clYellow with the pale yellow.
  // Softening must keep each hue within 4 degrees and still not make two of them equal.
  for (const Color raw : { clRed, clMaroon, clYellow, Color::Rgb(255, 255, 192), clLime, clGreen, clTeal, clNavy }) {
    const Color ground = Softened(raw);
    CHECK(std::abs(ScreenColor(ground).hue() - ScreenColor(raw).hue()) < 4);
    CHECK_FALSE(seen.contains(ground.Stored));
    seen << ground.Stored;
    for (const Color ink : { clWindowText, clWhite, clRed, clSilver }) {
      // The ground stands on top of the fraction, so the ink must be the darker one, even where
      // white was asked for. Black ink gives 0.05 below, so a ground needs a luminance of at least
      // 4.5 * 0.05 - 0.05 = 0.175 to pass at all.
      CHECK((luminance(ground) + 0.05) / (luminance(Readable(ink, ground)) + 0.05) >= 4.5);
    }
  }
}

TEST_CASE("ui: the key that closes an open list chooses there, and presses no button of the window") {
  struct Study : TForm {
    UI(TComboBox, CBState)
    UI(TButton, BOK, BNavrat)
    Study() : TForm("Study", "Stav") { Body({ CBState, Buttons({}, { BOK("&OK"), BNavrat("&Návrat") }) }); }
  } form;
  QStringList pressed;
  form.BOK.OnClick = form.BNavrat.OnClick = [&](TComponent* button) { pressed << button->Name; };
  // Gives Esc a button that it would press in the window, so a key that leaks out of the list is
  // noticed. Enter likewise has BOK.
  form.BNavrat.SetCancel(true);
  form.CBState.SetItems({ "studuje", "přerušil", "ukončil" });
  form.Show();
  form.CBState.SetFocus();
  ProcessMessages();
  for (const Qt::Key closes : { Qt::Key_Return, Qt::Key_Escape }) {
    form.CBState.SetItemIndex(0);
    form.CBState.SetDroppedDown(true);
    // Down moves from item 0 to item 1. Return then keeps 1, while Esc drops the move and leaves
    // 0.
    for (const Qt::Key key : { Qt::Key_Down, closes }) {
      QWidget* const list = QApplication::activePopupWidget();
      REQUIRE(list);
      // Goes the way of a real key, through the list's own window, because the question is whether
      // the key that closes the list also reaches the form behind it.
      QSpontaneKeyEvent::PressAt(*list->windowHandle(), key);
      for (int i = 0; i < 3; ++i) ProcessMessages();
    }
    CHECK(QApplication::activePopupWidget() == nullptr);
    CHECK(form.CBState.ItemIndex() == (closes == Qt::Key_Return ? 1 : 0));
    CHECK(pressed.isEmpty());
  }
}
