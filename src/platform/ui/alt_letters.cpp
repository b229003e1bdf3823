/*
 * Finds what in a window answers to Alt and a letter. AltTargets gathers the candidates anew at
 * each call, from shortcuts of menu items and from captions in view, each with a function that
 * does its work. AltWinner keeps those with the pressed letter and ranks them by kind, then by
 * nearness to the focus. The functions hold plain pointers to widgets, so a target is good only
 * while its window stands. PressedByLetter remembers the button last pressed with each letter, so
 * that a menu does not step in for it while it is disabled.
 */
#include "platform/ui/alt_letters.h"

#include <QAbstractButton>
#include <QGroupBox>
#include <QLabel>
#include <QMenu>
#include <QMenuBar>
#include <QTabBar>

#include "platform/ui/form_widget.h"

// Null unless the keys are Alt and one key. Qt's codes for function and other special keys lie
// above 0xFFFF and would not fit into a QChar.
static QChar LetterOf(const QKeySequence& keys) {
  const bool letter = keys.count() == 1 && keys[0].keyboardModifiers() == Qt::AltModifier && keys[0].key() < 0xFFFF;
  return letter ? QChar(keys[0].key()).toUpper() : QChar();
}

static QChar LetterOf(const QString& caption) { return LetterOf(QKeySequence::mnemonic(caption)); }

// A control takes the focus by its own SetFocus only if this is its main widget; a part inside it
// gets the focus from Qt.
static void Focus(QWidget& widget) {
  TControl* control = ControlOf(&widget);
  if (control && control->Widget() == &widget) return control->SetFocus();
  widget.setFocus(Qt::ShortcutFocusReason);
}

static void Push(QAbstractButton& button) {
  TControl* control = ControlOf(&button);
  if (dynamic_cast<TButton*>(control)) return control->Click();  // at once, without the show of a button going down
  // Other buttons take the focus before the click, so that the field being left can still refuse;
  // then the click is dropped. A speed button leaves the focus where it is.
  if (!dynamic_cast<TSpeedButton*>(control)) {
    Focus(button);
    if (control && control->Widget() == &button && control->CanFocus() && !control->Focused()) return;  // refused
  }
  button.click();
}

// A title without a menu is itself a command. Otherwise the first visible item is made active, so
// that the arrows and letters go on from there.
static void Open(QMenuBar& bar, QAction& title) {
  QMenu* menu = title.menu();
  if (!menu) return title.trigger();
  bar.setActiveAction(&title);
  for (QAction* item : menu->actions()) {
    if (item->isVisible() && !item->isSeparator()) return menu->setActiveAction(item);
  }
}

static void FocusInside(QWidget& box) {
  // The focus chain is a ring, so the walk ends when it comes back to the box. If nothing inside
  // takes the focus, it stays where it was.
  for (QWidget* next = box.nextInFocusChain(); next != &box; next = next->nextInFocusChain()) {
    const bool takes = next->isVisible() && next->isEnabled() && next->focusPolicy() & Qt::TabFocus;
    if (takes && box.isAncestorOf(next)) return Focus(box.focusProxy() ? box : *next);
  }
}

// Climbs through the parent items, so an item in a hidden or disabled submenu does not count.
// Anything that is no menu item ends the climb with true.
static bool Usable(const TComponent* component) {
  const auto* item = dynamic_cast<const TMenuItem*>(component);
  return !item || (item->Enabled() && item->Visible() && Usable(item->Parent));
}

std::vector<AltTarget> AltTargets(TForm& form) {
  std::vector<AltTarget> targets;
  const auto add = [&](AltTarget::Kind kind, const QString& caption, const QWidget* box, std::function<void()> act) {
    if (!LetterOf(caption).isNull()) targets.push_back({ kind, LetterOf(caption), caption, box, std::move(act) });
  };
  for (TComponent* component : form.Components) {
    auto* item = dynamic_cast<TMenuItem*>(component);
    const QChar letter = item ? LetterOf(item->Action()->shortcut()) : QChar();
    // A component that is no menu item has a null letter, so it is passed over here.
    if (letter.isNull() || !Usable(item)) continue;
    targets.push_back({ AltTarget::ShortCut, letter, item->Caption(), form.Widget(), [item] { item->Click(); } });
  }
  for (QWidget* widget : form.Widget()->findChildren<QWidget*>()) {
    // The last test leaves out child widgets that are windows of their own, such as dialogs.
    if (!widget->isVisible() || !widget->isEnabled() || widget->window() != form.Widget()) continue;
    const QWidget* box = widget->parentWidget();
    if (auto* button = qobject_cast<QAbstractButton*>(widget)) {
      add(AltTarget::Button, button->text(), box, [button, &form] {
        // Noted before Push, since the click may disable the button.
        WidgetOf(form).PressedByLetter[LetterOf(button->text())] = button;
        Push(*button);
      });
    } else if (auto* label = qobject_cast<QLabel*>(widget)) {
      QWidget* field = label->buddy();
      if (!field || !field->isVisible() || !field->isEnabled()) continue;
      add(AltTarget::Field, label->text(), box, [field] { Focus(*field); });
    } else if (auto* group = qobject_cast<QGroupBox*>(widget)) {
      add(AltTarget::Field, group->title(), box, [group] { FocusInside(*group); });
    } else if (auto* pages = dynamic_cast<TPageControl*>(ControlOf(widget)); pages && qobject_cast<QTabBar*>(widget)) {
      for (TTabSheet* page : pages->Pages()) {
        if (page->TabVisible()) add(AltTarget::Tab, page->Caption(), box, [=] { pages->SelectPage(*page); });
      }
    } else if (auto* bar = qobject_cast<QMenuBar*>(widget)) {
      for (QAction* title : bar->actions()) {
        if (title->isVisible() && title->isEnabled())
          add(AltTarget::Menu, title->text(), bar, [=] { Open(*bar, *title); });
      }
    }
  }
  return targets;
}

// How many boxes lie between the focus and the box that holds both.
static int Distance(const QWidget* box, const TControl* focus) {
  int steps = 0;
  for (const QWidget* around = focus ? focus->Widget() : nullptr; around; around = around->parentWidget(), ++steps) {
    if (around->isAncestorOf(box)) break;
  }
  return steps;
}

// Whoever does the same for a pile of records means the button that he has pressed for the others. In a menu with the
// same letter his text would run commands.
static QString SwitchedOff(const TForm& form, QChar letter) {
  const QPointer<QAbstractButton> button = WidgetOf(form).PressedByLetter.value(letter);
  const bool off = button && button->isVisible() && !button->isEnabled();
  // The caption is read again, since it may have got another letter after the press.
  return off && LetterOf(button->text()) == letter ? button->text() : QString();
}

void TellSwitchedOff(QString caption) {
  Later([name = caption.remove('&')] { throw Error("Příkaz \"" + name + "\" teď nelze použít."); });
}

std::optional<AltTarget> AltWinner(TForm& form, QChar letter) {
  std::optional<AltTarget> winner;
  // Pairs compare the kind first and the distance second. The comparison below is strict, so of
  // equals the first one found stays.
  const auto rank = [&](const AltTarget& one) { return std::pair(one.What, Distance(one.Box, form.ActiveControl)); };
  for (const AltTarget& target : AltTargets(form)) {
    if (target.Letter == letter.toUpper() && (!winner || rank(target) < rank(*winner))) winner = target;
  }
  // Asked only when a menu would win; an enabled button or field with the letter goes before it
  // anyway. The winner then tells about the button instead of opening the menu.
  const QString off = winner && winner->What == AltTarget::Menu ? SwitchedOff(form, winner->Letter) : QString();
  if (!off.isEmpty()) winner->Act = [off] { TellSwitchedOff(off); };
  return winner;
}
