#include "platform/ui/form_widget.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QKeyEvent>
#include <QLineEdit>
#include <QRadioButton>
#include <QScreen>
#include <QScrollBar>
#include <QWindow>

#include <xcb/xcb.h>

#include "platform/ui/data_grid_parts.h"
#include "platform/ui/house_style.h"
#include "platform/ui/layout_parts.h"
#include "platform/ui/message_keys.h"
#include "platform/ui/screen.h"
#include "platform/ui/tab_stops.h"

// ---- distances

void FormWidget::Keep(QLayout& layout, const QMargins& margins, int spacing) {
  distances_.push_back({ &layout, margins, spacing, spacing });
  Apply(distances_.back());
}

void FormWidget::KeepGrid(QGridLayout& layout, int across, int down) {
  distances_.push_back({ &layout, {}, across, down });
  Apply(distances_.back());
}

// Main windows leave the room to their lists.
void FormWidget::Apply(const Distances& distances) const {
  const double scale = form_.Scale();
  const int across = Main ? Space.Line + 1 : Space.Margin, down = Main ? Space.Tight + 1 : Space.Margin;
  const QMargins margins(std::min(distances.Margins.left(), across), std::min(distances.Margins.top(), down),
                         std::min(distances.Margins.right(), across), std::min(distances.Margins.bottom(), down));
  distances.Layout->setContentsMargins(qRound(margins.left() * scale), qRound(margins.top() * scale),
                                       qRound(margins.right() * scale), qRound(margins.bottom() * scale));
  if (auto* grid = qobject_cast<QGridLayout*>(distances.Layout.data())) {
    grid->setHorizontalSpacing(qRound(distances.Across * scale));
    grid->setVerticalSpacing(qRound(distances.Down * scale));
  } else {
    const bool below = Main && qobject_cast<QVBoxLayout*>(distances.Layout.data());
    distances.Layout->setSpacing(
        qRound((below ? std::min(distances.Across, Space.Tight + 1) : distances.Across) * scale));
  }
}

void FormWidget::ScaleDistances() {
  std::erase_if(distances_, [](const Distances& distances) { return !distances.Layout; });
  for (const Distances& distances : distances_) Apply(distances);
}

void FormWidget::DropMargins() {
  for (Distances& distances : distances_) {
    if (!distances.Layout || distances.Layout->parent() != layout()) continue;
    distances.Margins = {};
    Apply(distances);
  }
}

// ---- events

// The visible button that Enter or Esc presses; null = none.
static TButton* AnsweringButton(const TForm& form, bool enter) {
  for (TComponent* component : form.Components) {
    auto* button = dynamic_cast<TButton*>(component);
    if (button && (enter ? button->Default() : button->Cancel()) && button->Widget()->isVisible() &&
        button->Widget()->isEnabled())
      return button;
  }
  return nullptr;
}

// A cancelling button without a handler of its own only closes the window: what was typed would go without a word.
static bool MayBeLeft(TForm& form, const TButton* cancelling) {
  return !form.AsksAtEscape || (cancelling && cancelling->OnClick) || form.MayDiscardTyping();
}

// The cross of the window and Alt+F4.
void FormWidget::closeEvent(QCloseEvent* event) {
  event->ignore();  // Close hides the window when nothing speaks against it
  Guarded([this] {
    if (MayBeLeft(form_, AnsweringButton(form_, false))) form_.Close();
  });
}

void FormWidget::resizeEvent(QResizeEvent* event) {
  QWidget::resizeEvent(event);
  if (isVisible()) Guarded(form_.OnResize);
}

void FormWidget::changeEvent(QEvent* event) {
  QWidget::changeEvent(event);
  if (event->type() != QEvent::WindowStateChange) return;
  const bool before = static_cast<QWindowStateChangeEvent*>(event)->oldState() & Qt::WindowMinimized;
  if (isMinimized() && !before && form_.Minimizing()) setWindowState(windowState() & ~Qt::WindowMinimized);
  if (!isMinimized() && before) Guarded([this] { form_.Restored(); });
}

void TakeNoValueForStart(TForm& window) { WidgetOf(window).BeginsRun = true; }

bool FormWidget::RefusesRun(bool enter) {
  if (!BeginsRun || !TypedInVain) return false;
  TypedInVain = !enter;  // a blank may stand within his text
  Beep();
  return true;
}

// Keys that no control wanted: Enter presses the focused or the default button, Esc the cancelling one. Held down they
// press once: the list may stand on the next record by then, or a question may have come.
void FormWidget::keyPressEvent(QKeyEvent* event) {
  const int key = event->key();
  const bool enter = key == Qt::Key_Return || key == Qt::Key_Enter;
  const Qt::KeyboardModifiers with = event->modifiers() & ~Qt::KeypadModifier;
  if (with == Qt::NoModifier && (enter || key == Qt::Key_Escape)) {
    if (event->isAutoRepeat()) return;
    TControl* active = enter ? form_.ActiveControl : nullptr;
    if (active && !active->CanFocus()) active = nullptr;  // closed with all around it by the command that it has begun
    if (auto* tool = dynamic_cast<TSpeedButton*>(active)) return tool->Click();
    auto* pressed = dynamic_cast<TButton*>(active);
    if (!pressed) pressed = AnsweringButton(form_, enter);
    if (pressed && enter && RefusesRun(true)) return;
    if (pressed) {
      if (enter || MayBeLeft(form_, pressed)) pressed->Click();
      return;
    }
  }
  // Who has forgotten F3 types the next surname here, and would then overwrite the person before.
  const bool command = with & (Qt::ControlModifier | Qt::AltModifier);
  if (isWindow() && !command && !event->text().isEmpty() && event->text().front().isPrint()) {
    TypedInVain = true;
    Beep();
  }
  QWidget::keyPressEvent(event);
}

// ---- the tab key

constexpr char kStays[] = "staysTabStop";
void KeepTabStop(const TControl& field) { field.Widget()->setProperty(kStays, true); }

void GoToFirstEntry(const TTabSheet& page) { WidgetOf(*RootForm(page.Owner)).FocusFirst(page.Widget()); }

static bool OnlyShowsNow(const QWidget& widget) {
  if (widget.property(kStays).toBool()) return false;
  if (widget.inherits("QRadioButton")) {
    const auto* bound = dynamic_cast<const BoundControl*>(ControlOf(&widget));
    return bound && bound->Source() && !bound->FieldEditable();
  }
  const bool entry = widget.inherits("QLineEdit") || widget.inherits("QPlainTextEdit");
  return entry ? widget.property("readOnly").toBool() : widget.property(OnlyShows).toBool();
}

static bool IsEdited(const TForm& form) {
  return std::ranges::any_of(form.Components, [](const TComponent* component) {
    const auto* bound = dynamic_cast<const BoundControl*>(component);
    return bound && bound->Source() && bound->Source()->Data() && bound->Source()->Data()->Editing();
  });
}

// Whoever has copied from the field that he has clicked into came for that.
static void ForgetClickAtCopying() {
  static const QMetaObject::Connection copying =
      QObject::connect(QGuiApplication::clipboard(), &QClipboard::dataChanged, [] {
        if (QGuiApplication::clipboard()->ownsClipboard()) ForgetClick();
      });
}

void FormWidget::NoteClick(QWidget& field) {
  ForgetClickAtCopying();
  Clicked = &field;
  const QWidget& line = field.focusProxy() ? *field.focusProxy() : field;  // of a date
  const bool entry = line.inherits("QLineEdit") || line.inherits("QPlainTextEdit") || line.inherits("QComboBox");
  if (!entry || (Typed && IsEdited(form_))) return;
  PointedNow = &field;
  if (!OnlyShowsNow(field)) field.setProperty(kStays, true);  // also where it is locked
}

void FormWidget::NoteTyping() {
  Typed = true;
  const QPointer<QWidget> pointed = std::exchange(PointedNow, nullptr);
  if (!pointed || !IsEdited(form_)) return;
  std::erase(Pointed, pointed);
  Pointed.push_back(pointed);
}

void ForgetClick() {
  for (const TForm* form : Hub::The().Forms) WidgetOf(*form).PointedNow = nullptr;
}

bool GoToPointedField(const TTabSheet& page) {
  FormWidget& window = WidgetOf(*RootForm(page.Owner));
  window.Typed = false;
  const auto isHere = [&](const QPointer<QWidget>& field) { return field && page.Widget()->isAncestorOf(field); };
  const auto last = std::find_if(window.Pointed.rbegin(), window.Pointed.rend(), isHere);
  const bool now = isHere(window.PointedNow);
  if (!now && last == window.Pointed.rend()) return false;
  QWidget* const pointed = now ? window.PointedNow : *last;
  // An edit may show another field in its place, as for some dates.
  QWidget* there = pointed;
  if (pointed->isHidden()) {
    pointed->parentWidget()->layout()->activate();
    there = pointed->parentWidget()->childAt(pointed->geometry().center());
  }
  TControl* field = there ? ControlOf(there) : nullptr;
  const bool locked = there && OnlyShowsNow(*there) && OnlyShowsNow(*pointed);  // not only for this record
  if (!field || !field->CanFocus() || locked) return false;
  KeepTabStop(*ControlOf(pointed));
  field->SetFocus();
  return true;
}

static bool BesideCheckedRadio(const QWidget& widget) {
  const auto* radio = qobject_cast<const QRadioButton*>(&widget);
  if (!radio || radio->isChecked()) return false;
  return std::ranges::any_of(radio->parentWidget()->findChildren<QRadioButton*>(Qt::FindDirectChildrenOnly),
                             [](const QRadioButton* other) {
                               return other->isChecked() && other->isEnabled() && other->focusPolicy() & Qt::TabFocus;
                             });
}

// The next tab stop that does more than show a value; null = none.
QWidget* FormWidget::NextEntry(QWidget* from, bool forward) {
  const auto step = [=](QWidget* at) { return forward ? at->nextInFocusChain() : at->previousInFocusChain(); };
  for (QWidget* next = step(from); next != from; next = step(next)) {
    const bool stop = next->focusPolicy() & Qt::TabFocus && !next->focusProxy() && next->isEnabled();
    if (!stop || next->window() != this || !next->isVisibleTo(this)) continue;
    if (!OnlyShowsNow(*next) && !BesideCheckedRadio(*next)) return next;
  }
  return nullptr;
}

bool FormWidget::focusNextPrevChild(bool next) {
  QWidget* entry = isWindow() && IsEdited(form_) ? NextEntry(focusWidget() ? focusWidget() : this, next) : nullptr;
  if (!entry) return QWidget::focusNextPrevChild(next);
  entry->setFocus(next ? Qt::TabFocusReason : Qt::BacktabFocusReason);
  return true;
}

// Tabs and buttons come only where nothing can be typed or chosen, and on a page what only shows comes before them.
void FormWidget::FocusFirst(const QWidget* page) {
  QWidget* shows = nullptr;
  for (QWidget* next = nextInFocusChain(); next != this; next = next->nextInFocusChain()) {
    const bool stop = next->focusPolicy() & Qt::TabFocus && !next->focusProxy() && next->isEnabled();
    if (!stop || next->window() != window() || !next->isVisibleTo(this) || (page && !page->isAncestorOf(next)))
      continue;
    if (next->inherits("QTabBar") || next->inherits("QPushButton") || next->inherits("QToolButton")) continue;
    if (BesideCheckedRadio(*next)) continue;
    if (!OnlyShowsNow(*next)) return next->setFocus(Qt::TabFocusReason);
    if (!shows) shows = next;
  }
  QWidget* entry = page ? shows : NextEntry(this, true);
  if (entry) {
    entry->setFocus(Qt::TabFocusReason);
  } else if (!page) {
    FocusNext(true);
  }
}

TControl* FieldOfUser(const TForm& form) {
  TControl* const now = form.ActiveControl;
  return now && now->Widget()->inherits("QPushButton") ? ControlOf(WidgetOf(form).LeftField) : now;
}

// Not on the button that begins the edit.
static bool HasClickedThere(const TForm& form) {
  const QWidget* clicked = WidgetOf(form).Clicked;
  return clicked && !clicked->inherits("QPushButton") && form.ActiveControl && clicked == form.ActiveControl->Widget();
}

void LeadUserTo(TControl& control) {
  if (!control.Owner) return control.SetFocus();
  const TForm& form = *RootForm(control.Owner);
  FormWidget& window = WidgetOf(form);
  const TControl* field = FieldOfUser(form);
  QWidget* from = field ? field->Widget() : nullptr;
  control.BringIntoView();
  control.SetFocus();
  window.Clicked = nullptr;
  if (from == control.Widget()) return;
  if (from != window.LedTo) window.LedFrom = from;
  window.LedTo = control.Widget();
}

void KeepUserHere(const TForm& form) { WidgetOf(form).LedTo = nullptr; }

void ReturnUser(const TForm& form) {
  FormWidget& window = WidgetOf(form);
  TControl* const before = window.LedFrom ? ControlOf(window.LedFrom) : nullptr;
  const QWidget* now = form.ActiveControl ? form.ActiveControl->Widget() : nullptr;
  const auto isShown = [&](const QWidget& field) { return field.isVisibleTo(&window); };
  const bool turned = window.LedTo && before && isShown(*window.LedTo) && !isShown(*before->Widget());  // to its page
  const bool isThere = turned || (window.LedTo && now == window.LedTo);
  window.LedTo = nullptr;
  if (!isThere || !before || HasClickedThere(form)) return;
  before->BringIntoView();
  before->SetFocus();
}

bool FormWidget::FocusLeftField(const QWidget& page) {
  const bool there = LeftField && page.isAncestorOf(LeftField) && LeftField->isEnabled() && LeftField->isVisible();
  if (there) LeftField->setFocus(Qt::TabFocusReason);
  return there;
}

// The innermost area scrolls first, so that those around it move no further than they must.
void FormWidget::ScrollTo(QWidget& inside) {
  for (QWidget* around = inside.parentWidget(); around; around = around->parentWidget()) {
    auto* area = qobject_cast<QScrollArea*>(around);
    if (!area) continue;
    const QRect view = area->viewport()->rect();
    const QRect seen = QRect(inside.mapTo(area->viewport(), QPoint()), inside.size()) & view;
    if (seen.height() > view.height() * 2 / 3) continue;  // a grid that fills the view keeps the lines above it
    const int left = area->horizontalScrollBar()->value();
    area->ensureWidgetVisible(&inside, 50, 16);  // of a text only the line with the cursor
    if (inside.width() > view.width()) area->horizontalScrollBar()->setValue(left);
    const QPoint place = inside.mapTo(area->widget(), QPoint());
    const int across = area->horizontalScrollBar()->value() + view.width() / 2;
    area->ensureVisible(across, place.y() + inside.height(), 0, 48);  // with the line below
    area->ensureVisible(across, place.y(), 0, 16);
  }
}

// ---- size and place

// The desktop tells the frame only after the window has appeared, so a usual one is assumed at least.
QMargins FormWidget::Frame() const {
  if (windowFlags() & Qt::FramelessWindowHint) return {};
  return QMargins(4, 32, 4, 4) | (windowHandle() ? windowHandle()->frameMargins() : QMargins());
}

QRect FormWidget::Desktop() const {
  const TForm* active = Hub::The().Active;
  const QScreen* on = isVisible() || form_.positioned_ ? QGuiApplication::screenAt(geometry().center()) : nullptr;
  if (!on) on = active && !isVisible() ? active->Widget()->screen() : screen();
  return on->availableGeometry();
}

QSize FormWidget::Room() const { return Desktop().size().shrunkBy(Frame()); }
QSize FormWidget::WantedSize() const { return size() == given_ ? wanted_ : size(); }

void FormWidget::Resize(const QSize& size) {
  const QSize fitting = size.boundedTo(Room());
  if (form_.fixedSize_ && form_.sized_) setFixedSize(fitting);
  resize(fitting);
  wanted_ = size;
  given_ = this->size();
  if (isVisible()) KeepOnScreen();
}

// A window that only shows a list is as high as this needs. Where something is searched or typed, other rows may come.
int FormWidget::SpareHeight() const {
  constexpr int kFewestRows = 6;
  int spare = QWIDGETSIZE_MAX;
  if (!Content) return 0;
  for (const QAbstractScrollArea* area : findChildren<QAbstractScrollArea*>()) {
    if (area == Content || area->isHidden()) continue;
    const auto* grid = dynamic_cast<const DataGridParts*>(area);
    if (!grid || !grid->Data() || grid->Editing || grid->parentWidget() != Content->widget()) return 0;
    spare = std::min(spare, grid->height() - 2 * grid->frameWidth() - grid->horizontalScrollBar()->sizeHint().height() -
                                grid->RowTop(std::max(kFewestRows, grid->RowCount())));
  }
  const auto searches = [](const QWidget* part) {
    const auto* line = qobject_cast<const QLineEdit*>(part);
    return !part->isHidden() && (line ? !line->isReadOnly() && line->isEnabled() : part->inherits("QToolButton"));
  };
  return spare == QWIDGETSIZE_MAX || std::ranges::any_of(findChildren<QWidget*>(), searches) ? 0 : std::max(0, spare);
}

void FormWidget::KeepOnScreen() {
  if (!isWindow() || isMaximized() || isMinimized()) return;
  const QRect desktop = Desktop();
  const QSize framed = size().grownBy(Frame());
  const QPoint inside(std::max(desktop.left(), std::min(x(), desktop.right() + 1 - framed.width())),
                      std::max(desktop.top(), std::min(y(), desktop.bottom() + 1 - framed.height())));
  if (inside != pos()) move(inside);
}

// The window grows by itself when its content needs more room.
bool FormWidget::event(QEvent* event) {
  if (event->type() == QEvent::LayoutRequest && isVisible() &&
      std::exchange(laidOut_, minimumSize()) != minimumSize()) {
    KeepOnScreen();
  }
  return QWidget::event(event);
}

// Qt would drop what is typed to the owner while a dialog opens, so only the hub and the desktop know that the dialog
// blocks it. A desktop that doesn't would lead from it to its owner by Alt+Tab, and never to another program.
static void TellDesktopThatItBlocks(const QWindow& dialog) {
  if (QGuiApplication::platformName() != "xcb") return;
  const auto* x11 = qApp->nativeInterface<QNativeInterface::QX11Application>();
  const auto atom = [&](const QByteArray& name) {
    const xcb_intern_atom_cookie_t asked = xcb_intern_atom(x11->connection(), false, quint16(name.size()), name.data());
    const std::unique_ptr<xcb_intern_atom_reply_t, decltype(&std::free)> answer(
        xcb_intern_atom_reply(x11->connection(), asked, nullptr), &std::free);
    return answer ? answer->atom : xcb_atom_t(XCB_ATOM_NONE);
  };
  const xcb_atom_t state = atom("_NET_WM_STATE"), modal = atom("_NET_WM_STATE_MODAL");
  xcb_change_property(x11->connection(), XCB_PROP_MODE_REPLACE, xcb_window_t(dialog.winId()), state, XCB_ATOM_ATOM, 32,
                      1, &modal);
}

// To the desktop it is a dialog that stays above its owner. Windows opened later are not blocked by it. A main
// window runs modally, too, but keeps its place in the task bar and can be minimised.
void FormWidget::BecomeDialog(const TForm* owner, bool fixedSize) {
  if (!isWindow() || isVisible() || Main) return;
  Qt::WindowFlags flags = windowFlags() & (Qt::FramelessWindowHint | Qt::WindowStaysOnTopHint);
  flags |= Qt::Dialog | Qt::CustomizeWindowHint | Qt::WindowCloseButtonHint;
  if (!(flags & Qt::FramelessWindowHint)) flags |= Qt::WindowTitleHint | Qt::WindowSystemMenuHint;
  if (!fixedSize) flags |= Qt::WindowMaximizeButtonHint;
  if (windowType() != Qt::Dialog) setWindowFlags(flags);
  if (!owner) return;
  winId();
  owner->Widget()->winId();
  windowHandle()->setTransientParent(owner->Widget()->windowHandle());
  TellDesktopThatItBlocks(*windowHandle());
}
