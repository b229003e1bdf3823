/*
 * Turns Qt's events into calls on a form and carries that form from building through sizing,
 * placing and showing to closing. The widget side keeps layout distances unscaled and multiplies
 * them by the form's current scale. The form side shares its state with the Hub, which knows the
 * forms, the active one and those running modally. Show places a window before it appears, Close
 * asks OnCloseQuery, then runs OnClose, then hides, and Hide clears visible_, which ends the loop
 * in ShowModal.
 */
#include <QApplication>
#include <QDeadlineTimer>
#include <QKeyEvent>
#include <QScreen>
#include <QWindow>

#include "platform/data/session.h"
#include "platform/ui/form_widget.h"
#include "platform/ui/widgets.h"

// The values are stored unscaled, so that each later scaling starts from them and rounding errors
// don't add up. A layout with one spacing has it in both directions, though Apply reads only
// Across for it.
void FormWidget::Keep(QLayout& layout, const QMargins& margins, int spacing) {
  distances_.push_back({ &layout, margins, spacing, spacing });
  Apply(distances_.back());
}

// The margins of a grid start at zero; only the gaps between its cells are kept.
void FormWidget::KeepGrid(QGridLayout& layout, int across, int down) {
  distances_.push_back({ &layout, {}, across, down });
  Apply(distances_.back());
}

// Needs a layout that still exists, so callers sort out the null ones first. Each distance is
// rounded by itself: 7 at a scale of 1.5 gives 10.5 and becomes 11.
void FormWidget::Apply(const Distances& distances) const {
  const double scale = form_.Scale();
  const QMargins& margins = distances.Margins;
  distances.Layout->setContentsMargins(qRound(margins.left() * scale), qRound(margins.top() * scale),
                                       qRound(margins.right() * scale), qRound(margins.bottom() * scale));
  if (auto* grid = qobject_cast<QGridLayout*>(distances.Layout.data())) {
    grid->setHorizontalSpacing(qRound(distances.Across * scale));
    grid->setVerticalSpacing(qRound(distances.Down * scale));
  } else {
    distances.Layout->setSpacing(qRound(distances.Across * scale));
  }
}

void FormWidget::ScaleDistances() {
  // A layout may have died since it was noted, and Apply would then follow a null pointer.
  std::erase_if(distances_, [](const Distances& distances) { return !distances.Layout; });
  for (const Distances& distances : distances_) Apply(distances);
}

void FormWidget::DropMargins() {
  for (Distances& distances : distances_) {
    // Meets only layouts nested directly in the window's own layout. That one has the widget as
    // its parent and keeps its margins. Since the stored margins are cleared, a later scaling
    // doesn't bring them back.
    if (!distances.Layout || distances.Layout->parent() != layout()) continue;
    distances.Margins = {};
    Apply(distances);
  }
}

void FormWidget::closeEvent(QCloseEvent* event) {
  // If accepted, the event would let Qt hide the window past TForm::Hide, and visible_ would stay
  // true.
  event->ignore();  // Close hides the window when nothing speaks against it
  Guarded([this] { form_.Close(); });
}

void FormWidget::resizeEvent(QResizeEvent* event) {
  QWidget::resizeEvent(event);
  if (isVisible()) Guarded(form_.OnResize);
}

void FormWidget::changeEvent(QEvent* event) {
  QWidget::changeEvent(event);
  if (event->type() != QEvent::WindowStateChange) return;
  // The event carries the old state and the widget has the new one; comparing both separates
  // minimising and restoring from other changes such as maximising.
  const bool before = static_cast<QWindowStateChangeEvent*>(event)->oldState() & Qt::WindowMinimized;
  // When Minimizing returns true, the window comes back. Only the minimised bit is cleared, so a
  // maximised window stays maximised.
  if (isMinimized() && !before && form_.Minimizing()) setWindowState(windowState() & ~Qt::WindowMinimized);
  if (!isMinimized() && before) Guarded([this] { form_.Restored(); });
}

// Keys that no control wanted: Enter presses the focused or the default button, Esc the cancelling one.
void FormWidget::keyPressEvent(QKeyEvent* event) {
  const int key = event->key();
  const bool enter = key == Qt::Key_Return || key == Qt::Key_Enter;
  // Enter on the number pad carries the keypad modifier and must count as a plain Enter.
  const Qt::KeyboardModifiers with = event->modifiers() & ~Qt::KeypadModifier;
  if (with == Qt::NoModifier && (enter || key == Qt::Key_Escape)) {
    auto* pressed = enter ? dynamic_cast<TButton*>(form_.ActiveControl) : nullptr;
    // A focused button wins for Enter and ends the loop at once. Otherwise the first match in the
    // order of Components is pressed, and hidden or disabled buttons are passed over.
    for (TComponent* component : form_.Components) {
      if (pressed) break;
      auto* button = dynamic_cast<TButton*>(component);
      if (button && (enter ? button->Default() : button->Cancel()) && button->Widget()->isVisible() &&
          button->Widget()->isEnabled())
        pressed = button;
    }
    if (pressed) {
      pressed->Click();
      return;
    }
  }
  QWidget::keyPressEvent(event);
}

// Building points to the form constructed last, and outer_ remembers the one before, so that the
// constructions of forms can nest. The destructor puts the outer one back.
TForm::TForm(const QString& name, const QString& caption) : TComponent(name, nullptr), outer_(Building) {
  Hub& hub = Hub::The();
  widget_ = new FormWidget(*this);
  widget_->setObjectName(name);
  widget_->setWindowTitle(caption);
  widget_->setAttribute(Qt::WA_QuitOnClose, false);
  hub.Add(*this);
  Building = this;
}

// The form leaves the hub before anything is taken apart, and its widget goes last. The loop
// relies on each component taking itself out of Components when it is deleted.
TForm::~TForm() {
  const Silence silence;
  Hub::The().Remove(*this);
  while (!Components.empty()) delete Components.back();  // made at run time and left to the form
  if (Building == this) Building = outer_;
  delete widget_;
}

QString TForm::Caption() const { return widget_->windowTitle(); }
void TForm::SetCaption(const QString& caption) { widget_->setWindowTitle(caption); }
// The form's own flag, not Qt's: a minimised window still counts as visible.
bool TForm::Visible() const { return visible_; }

void TForm::Show() {
  const bool docked = widget_->parentWidget();
  if (!visible_) {
    // Runs before the placing, so that a size or position set in OnShow is respected by
    // PlaceWindow.
    Guarded([this] { Showing(); });
    if (!docked) PlaceWindow();
    visible_ = true;
    widget_->show();
  } else if (widget_->isMinimized()) {
    widget_->showNormal();
  }
  // A docked form is no window of its own, and a blocked one must not come before the modal window
  // or take the focus from it.
  if (docked || Hub::The().Blocked(widget_)) return;
  widget_->raise();
  widget_->activateWindow();
  // The control that was active last gets the focus back if it can take it. Otherwise the pointer
  // is cleared first, so that the check after FocusNext can tell whether a new control was noted.
  if (!ActiveControl || !ActiveControl->CanFocus()) {
    ActiveControl = nullptr;
    WidgetOf(*this).FocusNext(true);
    // A window not yet in front.
    if (!ActiveControl && widget_->focusWidget()) Hub::The().FocusMoved(widget_->focusWidget());
  } else {
    ActiveControl->widget_->setFocus();
  }
  Hub::The().Activate(this);
}

// Changed texts and sizes reach the layouts around them only with later events; this settles them now.
static void SettleLayouts(QWidget& window) {
  const QList<QWidget*> inside = window.findChildren<QWidget*>();
  // Qt lists parents before their children, so the reverse order settles the inner layouts first
  // and the outer ones measure finished content.
  for (auto widget = inside.rbegin(); widget != inside.rend(); ++widget) {
    if ((*widget)->layout()) (*widget)->layout()->activate();
  }
  if (window.layout()) window.layout()->activate();
}

// What was asked for, or what the content likes; never less than it needs.
QSize TForm::NaturalSize() const {
  SettleLayouts(*widget_);
  const QSize least = widget_->minimumSizeHint(), liked = widget_->sizeHint();
  // The width must be fixed first, because the height of wrapped text depends on it. With 400
  // asked for, a scale of 1.25 and a least width of 520, the 500 wanted gives way to 520.
  const int width = std::max(least.width(), asked_.width() ? qRound(asked_.width() * scale_) : liked.width());
  const QLayout* layout = widget_->layout();
  const int needed = layout && layout->hasHeightForWidth() ? layout->heightForWidth(width) : least.height();
  return { width, std::max(needed, asked_.height()                         ? qRound(asked_.height() * scale_)
                                   : layout && layout->hasHeightForWidth() ? needed
                                                                           : liked.height()) };
}

void TForm::PlaceWindow() {
  const TForm* before = Hub::The().Active;
  const QScreen* screen = before ? before->widget_->screen() : QGuiApplication::primaryScreen();
  const QRect desktop = screen->availableGeometry();
  // A size is found only once; one set by SetSize or kept from an earlier showing stays.
  if (!sized_) widget_->resize(NaturalSize().boundedTo(desktop.size()));
  sized_ = true;
  if (fixedSize_) widget_->setFixedSize(widget_->size());
  // Centring doesn't set positioned_, so a window without a chosen place is centred anew each time
  // it is shown.
  if (positioned_) return;
  QRect area(QPoint(), widget_->size());
  area.moveCenter(before && before->Visible() ? before->widget_->geometry().center() : desktop.center());
  // On a desktop from 0 to 1919 a window 800 wide can start at 1119 at most. One 2000 wide would
  // give an upper limit of -81, below the lower one, which std::clamp forbids; the inner max
  // raises it to 0.
  area.moveLeft(std::clamp(area.left(), desktop.left(), std::max(desktop.left(), desktop.right() - area.width())));
  area.moveTop(std::clamp(area.top(), desktop.top(), std::max(desktop.top(), desktop.bottom() - area.height())));
  widget_->move(area.topLeft());
}

// visible_ falls first, so that a call coming back in here while the widget hides does nothing.
// ActiveControl is restored for the next Show.
void TForm::Hide() {
  if (!visible_) return;
  visible_ = false;
  {
    const Silence silence;  // hiding moves the focus through the window
    TControl* kept = ActiveControl;
    widget_->hide();
    ActiveControl = kept;
  }
  Hub::The().FormGone(*this);
}

bool TForm::Close() {
  if (!visible_) return true;
  Hub& hub = Hub::The();
  const bool modal = std::count(hub.Running.begin(), hub.Running.end(), this) > 0;
  if (modal && !ModalResult) ModalResult = mrCancel;
  // Covers a refusal and an exception alike. If the result stayed set, the loop in ShowModal would
  // try to close again and again.
  auto stay = qScopeGuard([&] {
    if (modal) ModalResult = mrNone;
  });
  if (const auto query = OnCloseQuery; query && !query()) return false;
  DoClose();
  // From here the result must survive, as ShowModal returns it.
  stay.dismiss();
  Hide();
  return true;
}

// The form must have been made with new, as the deferred call deletes it.
void TForm::FreeLater() {
  Later([this] { delete this; });
}

// This and the next two call a copy of the handler, which stays whole even if the handler replaces
// itself.
void TForm::Showing() {
  if (const auto show = OnShow) show();
}

void TForm::DoClose() {
  if (const auto close = OnClose) close();
}

void TForm::Activated() {
  if (const auto activate = OnActivate) activate();
}

// Checks only in builds with DEBUG_BUILD, where it ends the program instead of letting the window
// open.
static void CheckTransaction(const TForm& form) {
#ifdef DEBUG_BUILD
  if (MainSession().InWriteTransaction()) {
    std::fprintf(stderr, "The window %s opens inside a write transaction of %s: others would wait for the user.\n",
                 qPrintable(form.Name), Hub::The().Active ? qPrintable(Hub::The().Active->Name) : "the program");
    std::abort();
  }
#else
  (void)form;
#endif
}

// Blocks the other windows and handles events here until the form is hidden or the program quits.
// Calls may nest, the innermost ending first.
int TForm::ShowModal() {
  Hub& hub = Hub::The();
  CheckTransaction(*this);
  // Thrown before the hub is touched, so there is nothing to undo.
  if (std::count(hub.Running.begin(), hub.Running.end(), this))
    throw Error("Okno \"" + Caption() + "\" je už otevřené.");
  TForm* before = hub.Active;
  // Only forms visible at this moment go on the list; those opened later are not in it.
  std::vector<TForm*> visible;
  std::copy_if(hub.Forms.begin(), hub.Forms.end(), std::back_inserter(visible),
               [this](const TForm* form) { return form != this && form->Visible(); });
  hub.Modal.push_back(visible);
  hub.Running.push_back(this);
  // Runs on every way out, also when an exception leaves the loop. The form before may have been
  // deleted meanwhile, so its pointer is looked up among the living forms before it is used; null
  // isn't found there either.
  const auto unblock = qScopeGuard([&] {
    hub.Modal.pop_back();
    hub.Running.pop_back();
    const bool there = std::count(hub.Forms.begin(), hub.Forms.end(), before) > 0;
    if (there && before->Visible() && !before->Minimized() && !hub.Quitting) before->Show();
  });
  if (before && before->Visible()) {  // stays above the window that it blocks
    // Asking for the id creates the native window; without it windowHandle could still be null.
    widget_->winId();
    before->widget_->winId();
    widget_->windowHandle()->setTransientParent(before->widget_->windowHandle());
  }
  // A result left from the last run would close the window at once. It is cleared before Show, so
  // one set in OnShow still counts.
  ModalResult = mrNone;
  Show();
  QDeadlineTimer patience(QDeadlineTimer::Forever);
  if (AtModal) {
    Guarded(AtModal, *this);
    // In milliseconds: once AtModal has been called, the window has ten seconds to close.
    patience = QDeadlineTimer(10000);
  }
  while (visible_ && !hub.Quitting) {
    if (ModalResult) {
      // If closing failed with an error, the result is dropped, or the loop would repeat the
      // failure without end.
      if (!Guarded([this] { Close(); })) ModalResult = mrNone;
    } else if (patience.hasExpired()) {
      Hide();
      throw Error("The test left the window " + Name + " open.");
    } else if (patience.isForever()) {
      QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);  // with a time limit it would not wait at all
    } else {
      QCoreApplication::processEvents(QEventLoop::AllEvents, 100);
    }
  }
  // Without a result, as after a plain Hide or when the program quits, the answer is mrCancel.
  return ModalResult ? ModalResult : int(mrCancel);
}

void TForm::Minimize() { widget_->showMinimized(); }
void TForm::Maximize() { widget_->showMaximized(); }
void TForm::Restore() { widget_->showNormal(); }
bool TForm::Minimized() const { return widget_->isMinimized(); }
void TForm::SetInputLocked(bool locked) { inputLocked_ = locked; }

// Shares inputLocked_ with SetInputLocked, so unfreezing also ends a lock set there.
void TForm::SetFrozen(bool frozen) {
  SetInputLocked(frozen);
  widget_->setUpdatesEnabled(!frozen);
}

// Tells whether the form itself was disabled, not whether a disabled parent around it has that
// effect.
bool TForm::Enabled() const { return !widget_->testAttribute(Qt::WA_ForceDisabled); }
void TForm::SetEnabled(bool enabled) { widget_->setEnabled(enabled); }
int TForm::Left() const { return widget_->x(); }
int TForm::Top() const { return widget_->y(); }
int TForm::Width() const { return widget_->width(); }
int TForm::Height() const { return widget_->height(); }

void TForm::SetPosition(int left, int top) {
  positioned_ = true;
  widget_->move(left, top);
}

// Takes real pixels, not scaled again, and raises them to what the content needs at least.
void TForm::SetSize(int width, int height) {
  sized_ = true;
  if (widget_->layout()) widget_->layout()->activate();  // the window's least size follows what is visible now
  if (fixedSize_) widget_->setFixedSize(width, height);
  widget_->resize(QSize(width, height).expandedTo(widget_->minimumSizeHint()));
  if (visible_ || !widget_->layout()) return;
  // An activated layout ignores another activate until it has been invalidated.
  widget_->layout()->invalidate();
  widget_->layout()->activate();  // the controls have their sizes before it appears, too
}

// Needs a window with a layout. Polishing comes first, because fonts and style decide the
// measures.
void TForm::FitHeight() {
  widget_->ensurePolished();
  SettleLayouts(*widget_);
  const int width = sized_ ? widget_->width() : NaturalSize().width();
  SetSize(width, widget_->layout()->hasHeightForWidth() ? widget_->layout()->heightForWidth(width)
                                                        : widget_->minimumSizeHint().height());
}

void TForm::SetFixedSize(bool fixed) {
  fixedSize_ = fixed;
  if (fixed) {
    if (sized_) widget_->setFixedSize(widget_->size());  // else when the window first appears
  } else {
    // A fixed size is a minimum and a maximum at once, so both must be lifted.
    widget_->setMinimumSize(0, 0);
    widget_->setMaximumSize(QWIDGETSIZE_MAX, QWIDGETSIZE_MAX);
  }
}

void TForm::SetStayOnTop(bool stay) {
  widget_->setWindowFlag(Qt::WindowStaysOnTopHint, stay);
  if (visible_) widget_->show();  // a change of flags hides it
}

void TForm::SetBorder(bool shown) {
  widget_->setWindowFlag(Qt::FramelessWindowHint, !shown);
  if (visible_) widget_->show();
}

void TForm::SetGround(Color color) {
  ground_ = color;
  QPalette palette = widget_->palette();
  palette.setColor(QPalette::Window, ScreenColor(color));
  widget_->setPalette(palette);
}

void TForm::DockInto(TControl& box) {
  QLayout* inside = box.Inside()->layout();
  if (!inside) {
    inside = new QVBoxLayout(box.Inside());
    inside->setContentsMargins(0, 0, 0, 0);
  }
  if (auto* column = qobject_cast<QBoxLayout*>(inside)) {
    widget_->setParent(box.Inside());
    // The large stretch gives the docked form nearly all spare room beside its neighbours in the
    // box.
    column->insertWidget(0, widget_, 10000);
  }
  WidgetOf(*this).DropMargins();
  Parent = &box;
  // Changing the parent hides a widget, so a visible form must be shown again.
  if (visible_) widget_->show();
}

TComponent* TForm::FindComponent(const QString& name) const {
  const auto found = std::find_if(Components.begin(), Components.end(), [&](const TComponent* component) {
    return component->Name.compare(name, Qt::CaseInsensitive) == 0;
  });
  return found == Components.end() ? nullptr : *found;
}

void TForm::SelectNext(bool forward) { WidgetOf(*this).FocusNext(forward); }

// The factor is relative to the present scale: 5/4 followed by 4/5 leads back to where it began.
// The denominator must not be zero.
void TForm::ScaleBy(int numerator, int denominator) {
  const double factor = double(numerator) / denominator;
  // Read before fonts and distances change, as these can resize the window.
  const QSize size = widget_->size() * factor;
  scale_ *= factor;
  // Limits from a fixed size belong to the old scale and would hold the window back; SetSize fixes
  // the new size again.
  widget_->setMinimumSize(0, 0);
  widget_->setMaximumSize(QWIDGETSIZE_MAX, QWIDGETSIZE_MAX);
  widget_->setFont(ScreenFont({}, scale_));
  WidgetOf(*this).ScaleDistances();
  for (TComponent* component : Components) {
    auto* control = dynamic_cast<TControl*>(component);
    if (!control || !control->widget_) continue;
    // A font of its own doesn't follow that of the window and must be set anew at the new scale.
    if (control->font_) control->SetFont(*control->font_);
    control->ApplySizes();
    if (dynamic_cast<FreeArea*>(control->widget_->parentWidget())) {
      const QRect area = control->widget_->geometry();
      // Position and size are both multiplied here: at a factor of 1.5 a control at 10, 20 moves
      // to 15, 30.
      control->SetBounds({ area.topLeft() * factor, area.size() * factor });
    }
    control->Scaled(factor);
  }
  widget_->ensurePolished();
  if (sized_) {
    SetSize(size.width(), size.height());
  } else {
    widget_->resize(NaturalSize());
  }
}

// Works for a hidden window, too, as grab draws the widget itself. The ending of the file name
// decides the format, and an unknown one ends in the error.
void TForm::SavePicture(const QString& file) {
  widget_->ensurePolished();
  if (!widget_->grab().save(file)) throw Error("Obrázek nelze uložit do souboru " + file + ".");
}
