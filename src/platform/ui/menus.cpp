/*
 * Builds menu bars and popup menus as trees of items over Qt's actions and menus. An item owns its
 * action and gets a QMenu only when that is first needed. The root of a tree is a nameless item,
 * tied either to a menu bar or to a popup menu. A chosen command and a menu about to open both end
 * in Click(), so a window can fill a menu in the handler of its item. Items created by a menu
 * belong to it, while others are only linked, and the two sides must be unlinked before either is
 * destroyed.
 */
#include "platform/ui/menus.h"

#include <QAction>
#include <QApplication>
#include <QKeyEvent>
#include <QLabel>
#include <QMenu>
#include <QMenuBar>
#include <QPainter>
#include <QStyle>

#include "platform/ui/alt_letters.h"
#include "platform/ui/chosen_items.h"
#include "platform/ui/hub.h"
#include "platform/ui/screen.h"
#include "platform/ui/widget_support.h"

namespace {
// Keys the menu can answer go to Qt. The others close all open menus, and then the key goes to the
// window, a beep sounds or the switched-off command is named.
class MenuWidget : public QMenu {  // lets single items be drawn by code, and stays open for no letter in vain
 public:
  explicit MenuWidget(TMenuItem& item) : item_(item) {}

 protected:
  // Whoever types a command that is switched off for this record goes on with his text and calls for the next record.
  // In a menu that stayed open this would run other commands, and without a message he would take his text for stored.
  void keyPressEvent(QKeyEvent* event) override {
    const QString typed = event->text();
    const bool letter = typed.size() == 1 && typed[0].isLetterOrNumber();
    // Pressing Ctrl alone must not close the menu; only the key that follows it decides.
    const bool isModifier = event->key() >= Qt::Key_Shift && event->key() <= Qt::Key_Alt;
    const bool forWindow = !isModifier && (event->modifiers() & Qt::ControlModifier ||
                                           (event->key() >= Qt::Key_F1 && event->key() <= Qt::Key_F12));
    // A letter is looked up among the captions, another key concerns the marked item. Arrows and
    // Esc give null and count as answered.
    const QAction* command = letter ? CommandOf(typed[0]) : CommandPressedBy(*event);
    // With Alt, what this menu does not have is for the menu bar.
    const bool answers = command ? command->isEnabled() : !letter || event->modifiers() & Qt::AltModifier;
    if (!forWindow && answers) return QMenu::keyPressEvent(event);
    // The text is copied before the menus close, as it is needed for the message afterwards.
    const QString off = command ? command->text() : QString();
    while (QWidget* menu = QApplication::activePopupWidget()) menu->close();
    if (forWindow) return Hub::The().PassOnToWindow(*event);
    if (off.isEmpty()) return Beep();
    TellSwitchedOff(off);
  }

  // Qt paints the whole menu first; then the areas of items with a handler are cleared and drawn
  // again.
  void paintEvent(QPaintEvent* event) override {
    QMenu::paintEvent(event);
    QPainter painter(this);
    for (TMenuItem* item : item_.Items()) {
      if (!item->OnDrawItem || !item->Visible()) continue;
      const QRect area = actionGeometry(item->Action());
      painter.fillRect(area, palette().base());
      Canvas canvas(painter);
      // The resolution follows the menu's font: a height of 15 gives the plain screen resolution,
      // 30 twice as much.
      canvas.SetResolution(qRound(ScreenResolution * fontMetrics().height() / 15.0));
      canvas.SetFont({});
      canvas.UseHouseColors();
      Guarded(item->OnDrawItem, canvas,
              DrawnItem{ item->Action()->data().toInt(), area, activeAction() == item->Action(), item->Enabled() });
    }
  }

 private:
  // The marked item if this key would run it or open its submenu, else null.
  const QAction* CommandPressedBy(const QKeyEvent& event) const {
    static const QSet<int> pressing{ Qt::Key_Return, Qt::Key_Enter, Qt::Key_Space };
    const QAction* at = activeAction();
    return at && (pressing.contains(event.key()) || (event.key() == Qt::Key_Right && at->menu())) ? at : nullptr;
  }

  const QAction* CommandOf(QChar letter) const {  // one that is switched on, if there is any
    const QAction* off = nullptr;
    for (const QAction* action : actions()) {
      // For "&Save" this is Alt+S, whose key is compared with the typed letter in upper case.
      const QKeySequence keys = QKeySequence::mnemonic(action->text());
      if (!action->isVisible() || keys.isEmpty() || QChar(keys[0].key()) != letter.toUpper()) continue;
      if (action->isEnabled()) return action;
      off = action;
    }
    return off;
  }

  TMenuItem& item_;
};
}  // namespace

TMenuItem::TMenuItem(const QString& name, TForm* owner) : TComponent(name, owner), action_(new QAction), form_(owner) {
  QObject::connect(action_, &QAction::triggered, action_, [this] {
    // Qt has already flipped the tick of a checkable action by now, so the state set by code is
    // put back before the handler runs.
    if (action_->isCheckable()) action_->setChecked(checked_);  // ticks are set by code
    Click();
  });
}

// The children are unlinked before made_ is cleared, as their destructors would otherwise call
// Leave() on this half-destroyed item. Children that belong to others live on without a menu.
TMenuItem::~TMenuItem() {
  if (above_) above_->Leave(*this);
  for (TMenuItem* item : items_) item->above_ = nullptr;
  made_.clear();
  delete menu_;
  delete action_;
}

void TMenuItem::SetCaption(const QString& caption) {
  caption_ = caption;
  const bool line = caption == "-";
  action_->setText(line ? QString() : caption);  // a line would show it
  action_->setSeparator(line);
}

bool TMenuItem::Checked() const { return checked_; }

void TMenuItem::SetChecked(bool checked) {
  checked_ = checked;
  // Happens only with the first tick, so an item that was never ticked stays a plain command.
  if (checked) action_->setCheckable(true);
  action_->setChecked(checked);
}

bool TMenuItem::Enabled() const { return enabled_; }

void TMenuItem::SetEnabled(bool enabled) {
  enabled_ = enabled;
  action_->setEnabled(enabled);
}

bool TMenuItem::Visible() const { return visible_; }

void TMenuItem::SetVisible(bool visible) {
  visible_ = visible;
  action_->setVisible(visible);
}

QString TMenuItem::ShortCut() const { return action_->shortcut().toString(); }

void TMenuItem::SetShortCut(const QString& keys) {
  action_->setShortcut(QKeySequence(keys));
  if (Owner && !keys.isEmpty()) Owner->Widget()->addAction(action_);  // popup menus have no place of their own
}

void TMenuItem::Click() { Fire(OnClick, this); }

QMenu& TMenuItem::Menu() {
  if (!menu_) {
    menu_ = new MenuWidget(*this);
    // A menu made late takes over the font of the menu or bar above it, since ApplyFont() reaches
    // only menus that exist already.
    if (above_ && above_->menu_) menu_->setFont(above_->menu_->font());
    if (above_ && above_->bar_) menu_->setFont(above_->bar_->font());
    // The root of a menu bar does not open from an action of its own.
    if (!bar_) action_->setMenu(menu_);
    QObject::connect(menu_, &QMenu::aboutToShow, menu_, [this] { Click(); });  // the window may fill it now
  }
  return *menu_;
}

// An item is in one menu at a time, so it leaves its old one first. Below the nameless root,
// Parent becomes the root's own Parent, that is the MainMenu or TPopupMenu.
void TMenuItem::Add(TMenuItem& item) {
  if (item.above_) item.above_->Leave(item);
  items_.push_back(&item);
  item.above_ = this;
  item.Parent = Name.isEmpty() ? Parent : this;
  if (bar_) {
    bar_->addAction(item.action_);
  } else {
    Menu().addAction(item.action_);
  }
}

// The new item belongs to this one and the reference is valid until Clear() or the destructor.
TMenuItem& TMenuItem::Add(const QString& name, const QString& caption, Event onClick) {
  made_.push_back(std::make_unique<TMenuItem>(name, form_));
  TMenuItem& item = *made_.back();
  item.SetCaption(caption);
  item.OnClick = std::move(onClick);
  Add(item);
  return item;
}

// The QMenu itself stays with the item. Menu() attaches it only on creation, so it does not come
// back by itself.
void DropSubmenu(TMenuItem& menu) { menu.Action()->setMenu(nullptr); }

// Only undoes the link; the item itself is not deleted.
void TMenuItem::Leave(TMenuItem& item) {
  std::erase(items_, &item);
  item.above_ = nullptr;
  if (bar_) bar_->removeAction(item.action_);
  if (menu_) menu_->removeAction(item.action_);
}

// All items are unlinked, but only those made here are destroyed. Unlinking first keeps their
// destructors from calling back into items_.
void TMenuItem::Clear() {
  while (!items_.empty()) Leave(*items_.back());
  made_.clear();
}

TMenuItem& TMenuItem::operator()(const QString& caption, const QString& shortCut) {
  SetCaption(caption);
  if (!shortCut.isEmpty()) SetShortCut(shortCut);
  return *this;
}

// Returns the item itself, so that a whole tree can be written as nested calls.
TMenuItem& TMenuItem::operator()(const QString& caption,
                                 std::initializer_list<std::reference_wrapper<TMenuItem>> items) {
  SetCaption(caption);
  for (TMenuItem& item : items) Add(item);
  return *this;
}

void TMenuItem::ApplyFont(const QFont& font) {
  if (menu_) menu_->setFont(font);
  for (TMenuItem* item : items_) item->ApplyFont(font);
}

void TMenuRoot::Load(const std::vector<MenuRow>& rows) {
  std::vector<TMenuItem*> path{ top_.get() };
  for (const MenuRow& row : rows) {
    // path[d] is the parent for rows of depth d. For depths 0, 1, 0 it is cut to the root, then
    // kept at root and first item, then cut to the root again. A row that is too deep goes below
    // the last item.
    path.resize(std::min<size_t>(row.Depth + 1, path.size()));
    // If the form already has a menu item of this name, that one is used with its handlers;
    // otherwise a new one is made.
    auto* own = row.Name.isEmpty() || !Owner ? nullptr : dynamic_cast<TMenuItem*>(Owner->FindComponent(row.Name));
    if (own) {
      path.back()->Add(*own);
      own->SetCaption(row.Caption);
    }
    TMenuItem& item = own ? *own : path.back()->Add(row.Name, row.Caption);
    if (!row.ShortCut.isEmpty()) item.SetShortCut(row.ShortCut);
    item.Hint = row.Hint;
    item.Tag = row.Tag;
    path.push_back(&item);
  }
}

static void Walk(const std::vector<TMenuItem*>& items, const std::function<void(TMenuItem&)>& visit) {
  // Runs over a copy, so that visit may add or remove items. The children are read after the visit
  // and include those it has just added.
  for (TMenuItem* item : std::vector(items)) {
    visit(*item);
    Walk(item->Items(), visit);
  }
}

void TMenuRoot::ForEach(const std::function<void(TMenuItem&)>& visit) const { Walk(Items(), visit); }

TMenuItem* TMenuRoot::Find(const QString& name) const {
  TMenuItem* found = nullptr;
  ForEach([&](TMenuItem& item) {
    // The walk cannot be stopped, so later matches are ignored and the first one in menu order
    // wins.
    if (!found && item.Name.compare(name, Qt::CaseInsensitive) == 0) found = &item;
  });
  return found;
}

void TMenuRoot::SetFont(const TextFont& font) {
  font_ = font;
  top_->ApplyFont(ScreenFont(font));
}

MainMenu::MainMenu(const QString& name, TForm* owner) : TMenuRoot(name, owner), bar_(new QMenuBar) {
  // Keeps the bar inside the window also on systems that have one common menu bar.
  bar_->setNativeMenuBar(false);
  bar_->setFont(ScreenFont({}));
  top_ = std::make_unique<TMenuItem>(QString(), nullptr);
  top_->Parent = this;
  // Items that the root creates get this form as their owner, though the root itself has none.
  top_->form_ = owner;
  top_->bar_ = bar_;
}

// The items leave while the bar still exists, as Leave() removes their actions from it.
MainMenu::~MainMenu() {
  top_->Clear();
  top_.reset();
  delete bar_;
}

void MainMenu::SetFont(const TextFont& font) {
  bar_->setFont(ScreenFont(font));
  TMenuRoot::SetFont(font);
}

void MainMenu::SetNote(const QString& text) {
  auto* note = qobject_cast<QLabel*>(bar_->cornerWidget());
  if (!note) {
    note = new QLabel;
    note->setTextFormat(Qt::PlainText);
    note->setContentsMargins(0, 0, 12, 0);
    bar_->setCornerWidget(note);
  }
  note->setFont(bar_->font());
  note->setText(text);
  // Without a height of its own the note does not count, and the bar answers what its items need.
  // With a hint of 24 and margins of 2 the note gets 20.
  note->setFixedHeight(0);  // else the bar would answer with the note's own height
  note->setFixedHeight(bar_->sizeHint().height() - 2 * bar_->style()->pixelMetric(QStyle::PM_MenuBarVMargin));
  note->setVisible(!text.isEmpty());
}

TPopupMenu::TPopupMenu(const QString& name, TForm* owner) : TMenuRoot(name, owner) {
  top_ = std::make_unique<TMenuItem>(QString(), nullptr);
  top_->Parent = this;
  top_->form_ = owner;
}

// OnPopup runs first, as it may fill the menu. If AtPopup is set, it gets the menu instead and
// nothing is shown here.
void TPopupMenu::Popup(const QPoint& screen) {
  Fire(OnPopup, this);
  if (AtPopup) return void(Guarded(AtPopup, *this));
  QMenu& menu = top_->Menu();
  if (menu.isEmpty()) return;
  // Without a font of its own the menu follows the zoom, which may have changed since the last
  // time. A font from SetFont() is left alone.
  if (font_ == TextFont()) top_->ApplyFont(ScreenFont({}, ZoomPercent() / 100.0));
  menu.exec(screen);
}
