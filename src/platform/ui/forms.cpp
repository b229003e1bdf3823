/*
 * Carries a form through its life: making, showing, modal running, closing, sizing, zooming and
 * freeing. The form keeps what was asked of it, such as size, scale and place, and its FormWidget
 * turns that into a window that fits the screen. Show runs the OnShow handler, lets PlaceWindow
 * settle the size, and only then shows the window and finds the focus. ShowModal enters the form
 * in the Hub's lists, calls Show and handles events until a ModalResult is accepted or the form is
 * hidden. Close asks first, runs OnClose and ends in Hide, which reports to the Hub.
 */
#include <QApplication>
#include <QDeadlineTimer>
#include <QKeyEvent>
#include <QWindow>

#include "platform/data/session.h"
#include "platform/sql/read_ahead.h"
#include "platform/ui/form_widget.h"
#include "platform/ui/layout_parts.h"

// Forms can be made while another one is still being made, so outer_ remembers the previous
// Building and the destructor can go back to it.
TForm::TForm(const QString& name, const QString& caption) : TComponent(name, nullptr), outer_(Building) {
  Hub& hub = Hub::The();
  widget_ = new FormWidget(*this);
  widget_->setObjectName(name);
  widget_->setWindowTitle(caption);
  widget_->setAttribute(Qt::WA_QuitOnClose, false);
  hub.Add(*this);
  Building = this;
}

TForm::~TForm() {
  const Silence silence;
  Hub::The().Remove(*this);
  while (!Components.empty()) delete Components.back();  // made at run time and left to the form
  if (Building == this) Building = outer_;
  // The window goes last, because a QWidget deletes its child widgets and the components may still
  // need theirs.
  delete widget_;
}

QString TForm::Caption() const { return widget_->windowTitle(); }
void TForm::SetCaption(const QString& caption) { widget_->setWindowTitle(caption); }
bool TForm::Visible() const { return visible_; }

static void NameFields(const TForm& form) {
  for (TComponent* component : form.Components) {
    auto* control = dynamic_cast<TControl*>(component);
    QWidget* widget = control ? control->Widget() : nullptr;
    if (!widget) continue;
    // Names for screen readers. A button with a caption gets an empty name, as Qt then reads out
    // its text; one with only an icon is known by its hint.
    if (widget->inherits("QAbstractButton")) {
      widget->setAccessibleName(control->Caption().isEmpty() ? control->Hint : QString());
    } else if (widget->focusPolicy() != Qt::NoFocus) {
      widget->setAccessibleName(control->FieldLabel());
    }
  }
}

void TForm::Show() {
  const bool docked = widget_->parentWidget(), opens = !visible_;
  if (opens) {
    // The handler may fill fields and change texts, so it runs before the window is measured and
    // before ForgetTyping: what it enters does not count as typed by the user. visible_ is still
    // false meanwhile.
    Guarded([this] { Showing(); });
    if (!docked) PlaceWindow();
    NameFields(*this);
    ForgetTyping();
    WidgetOf(*this).TypedInVain = false;
    visible_ = true;
    constexpr int kLowScreen = 900;  // lines; there a main window takes all of them
    if (WidgetOf(*this).Main && !docked && WidgetOf(*this).Desktop().height() < kLowScreen) {
      widget_->showMaximized();
    } else {
      widget_->show();
    }
  } else if (widget_->isMinimized()) {
    widget_->showNormal();
  }
  // A docked form is finished here, since raising and activating concern a window of its own. A
  // window blocked by a modal one is shown but not brought forward.
  if (docked || Hub::The().Blocked(widget_)) return;
  widget_->raise();
  widget_->activateWindow();
  if (!ActiveControl || !ActiveControl->CanFocus()) {
    // The control that had the focus can no longer take it, though the window stayed open. The Hub
    // is told before the pointer is cleared, and the focus then moves on from where it was instead
    // of starting at the first field.
    if (ActiveControl && !opens) Hub::The().SwitchedOff(*ActiveControl->widget_);
    ActiveControl = nullptr;
    if (opens) {
      WidgetOf(*this).FocusFirst();
    } else {
      WidgetOf(*this).FocusNext(true);
    }
    // A window that is not yet in front reports no focus.
    if (!ActiveControl && widget_->focusWidget()) Hub::The().FocusMoved(widget_->focusWidget());
  } else {
    ActiveControl->widget_->setFocus();
  }
  // Only an opening selects the entry; otherwise entry is null and the selection stays as the user
  // left it. A text line whose caret was already placed is spared once, as std::exchange clears
  // the mark.
  QWidget* const entry = opens && ActiveControl ? ActiveControl->widget_ : nullptr;
  auto* line = dynamic_cast<EditWidget*>(entry);
  if (line ? !std::exchange(line->CaretPlaced, false) : entry && entry->property(kOneValue).toBool())
    SelectEntry(*entry);
  Hub::The().Activate(this);
  Hub::The().ComesInFront(*this, opens);
}

void NoteTyping(const TControl& control) {
  if (control.Owner) WidgetOf(*RootForm(control.Owner)).NoteTyping();
}

void TForm::ForgetTyping() { WidgetOf(*this).Typed = false; }
bool TForm::MayDiscardTyping() { return !WidgetOf(*this).Typed || AskUser("Zahodit zadané údaje ?"); }

// Changed texts and sizes reach the layouts around them only with later events; this settles them now.
static void SettleLayouts(QWidget& window) {
  // findChildren lists a parent before its children, so going backwards settles the inner layouts
  // first and the outer ones measure finished contents. The window's own layout comes last.
  const QList<QWidget*> inside = window.findChildren<QWidget*>();
  for (auto widget = inside.rbegin(); widget != inside.rend(); ++widget) {
    if ((*widget)->layout()) (*widget)->layout()->activate();
    if (auto* area = dynamic_cast<ContentArea*>(*widget)) area->updateGeometry();
  }
  if (window.layout()) window.layout()->activate();
}

// The controls have their sizes before the window appears, too.
static void SettleSizes(FormWidget& window) {
  if (!window.Content) return;
  // activate() does nothing on a layout that counts as up to date, hence invalidate() before it.
  // The outer layout goes first because it gives Content the room that Arrange works with.
  window.layout()->invalidate();
  window.layout()->activate();
  window.Content->Arrange();
  QLayout& content = *window.Content->widget()->layout();
  content.invalidate();
  content.activate();
}

// What was asked for, or what the content likes; never less than it needs.
QSize TForm::NaturalSize() const {
  SettleLayouts(*widget_);
  // At scale 1 a main window takes 90 % of the room, at 1.05 it takes 94.5 %, and from about 1.11
  // all of it; zooming out never goes below 90 %.
  if (WidgetOf(*this).Main) return WidgetOf(*this).Room() * std::clamp(0.9 * scale_, 0.9, 1.0);
  const QSize least = widget_->minimumSizeHint(), liked = widget_->sizeHint();
  // Zero means that no width was asked for. With 400 asked at scale 1.5 the width is 600, unless
  // the content needs more. The height comes after it, because wrapped content needs more height
  // in a narrower window.
  const int width = std::max(least.width(), asked_.width() ? qRound(asked_.width() * scale_) : liked.width());
  const QLayout* layout = widget_->layout();
  const int needed = layout && layout->hasHeightForWidth() ? layout->heightForWidth(width) : least.height();
  return { width, std::max(needed, asked_.height()                         ? qRound(asked_.height() * scale_)
                                   : layout && layout->hasHeightForWidth() ? needed
                                                                           : liked.height()) };
}

void TForm::PlaceWindow() {
  FormWidget& window = WidgetOf(*this);
  // Once sized, the window reopens with the size it wanted, not with one that a small screen cut
  // down.
  const QSize size = sized_ ? window.WantedSize() : NaturalSize();
  const bool first = !std::exchange(sized_, true);
  window.Resize(size);
  if (first && !window.Main && !fixedSize_) {
    SettleSizes(window);
    // Space that the lists leave empty can be measured only after the controls have their sizes.
    // With a height of 600 and 80 to spare, the window becomes 520 high.
    if (const int spare = window.SpareHeight(); spare > 0) window.Resize({ size.width(), size.height() - spare });
  }
  if (!positioned_) {
    const TForm* before = Hub::The().Active;
    // move() places the outer frame, so the frame is added before centring. positioned_ stays
    // false here, so the next opening centres the window anew.
    QRect area(QPoint(), window.size().grownBy(window.Frame()));
    area.moveCenter(before && before->Visible() ? before->widget_->geometry().center() : window.Desktop().center());
    window.move(area.topLeft());
  }
  window.KeepOnScreen();
}

void TForm::Hide() {
  if (!visible_) return;
  // Cleared first, so that a second Hide during the hiding returns at once.
  visible_ = false;
  {
    const Silence silence;  // hiding moves the focus through the window
    // Hiding can change ActiveControl; the kept one lets the next Show return to the same field.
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
  // Closing a modal window without a choice, as by its title bar, counts as cancelling.
  if (modal && !ModalResult) ModalResult = mrCancel;
  // If OnCloseQuery refuses, or it or DoClose throws, the result is cleared again; otherwise
  // ShowModal would try to close the window over and over.
  auto stay = qScopeGuard([&] {
    if (modal) ModalResult = mrNone;
  });
  // The handler is copied before the call, here and in the methods below, so it survives if it
  // assigns a new handler to the same event while running.
  if (const auto query = OnCloseQuery; query && !query()) return false;
  DoClose();
  stay.dismiss();
  Hide();
  return true;
}

void TForm::FreeLater() {
  Later([this] { delete this; });
}

void TForm::Showing() {
  if (const auto show = OnShow) show();
}

void TForm::DoClose() {
  if (const auto close = OnClose) close();
}

void TForm::Activated() {
  if (const auto activate = OnActivate) activate();
}

// A test stops here. A program goes on: stopping would lose what the user has typed.
static void CheckTransaction(const TForm& form) {
  if (!MainSession().InWriteTransaction()) return;
  std::fprintf(stderr, "The window %s opens inside a write transaction of %s: others would wait for the user.\n",
               qPrintable(form.Name), Hub::The().Active ? qPrintable(Hub::The().Active->Name) : "the program");
  if (AtModal) std::abort();
}

int TForm::ShowModal() {
  Hub& hub = Hub::The();
  CheckTransaction(*this);
  if (std::count(hub.Running.begin(), hub.Running.end(), this))
    throw Error("Okno \"" + Caption() + "\" je už otevřené.");
  TForm* before = hub.InFront();
  // Only the windows visible now are blocked; one opened later from the modal window is not in
  // this list and stays usable.
  std::vector<TForm*> visible;
  std::copy_if(hub.Forms.begin(), hub.Forms.end(), std::back_inserter(visible),
               [this](const TForm* form) { return form != this && form->Visible(); });
  // Colleagues go on working while the user answers. The main window, which blocks none, belongs to the start.
  if (!visible.empty() && MainSession().Connected()) ReadAhead::Forget(MainSession().Database());
  hub.Modal.push_back(visible);
  hub.Running.push_back(this);
  // Runs on every way out, exceptions included, so both stacks shrink together and nested modal
  // windows unwind in order. The form before may have been freed meanwhile, so its pointer is
  // looked up in the Hub's list before it is used.
  const auto unblock = qScopeGuard([&] {
    hub.Modal.pop_back();
    hub.Running.pop_back();
    const bool there = std::count(hub.Forms.begin(), hub.Forms.end(), before) > 0;
    if (there && before->Visible() && !before->Minimized() && !hub.Quitting) before->Show();
    hub.PassOnTyped();
  });
  const bool stays = visible_;  // hidden and shown again, it would leave keys to the window beneath
  WidgetOf(*this).BecomeDialog(before && before != this && before->Visible() ? before : nullptr, fixedSize_);
  ModalResult = mrNone;
  Show();
  if (!TakesEntry(*this)) hub.ForgetTyped();  // no question is answered by what was typed before it
  QDeadlineTimer patience(QDeadlineTimer::Forever);
  if (AtModal) {
    Guarded(AtModal, *this);
    patience = QDeadlineTimer(10000);
  }
  while (visible_ && !hub.Quitting) {
    // A handler ends the wait by setting ModalResult. A window that was already open before just
    // leaves the loop and stays; another is closed, and if that is refused or fails, the result is
    // back at mrNone and the wait goes on.
    if (ModalResult) {
      if (stays) break;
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
  // Close leaves the result in place for the caller. A plain Hide or the end of the program sets
  // none, which counts as mrCancel.
  return ModalResult ? ModalResult : int(mrCancel);
}

void TForm::Minimize() { widget_->showMinimized(); }
void TForm::Maximize() { widget_->showMaximized(); }
void TForm::Restore() { widget_->showNormal(); }
bool TForm::Minimized() const { return widget_->isMinimized(); }
void TForm::SetInputLocked(bool locked) { inputLocked_ = locked; }

void TForm::SetFrozen(bool frozen) {
  SetInputLocked(frozen);
  widget_->setUpdatesEnabled(!frozen);
}

// This attribute holds the form's own setting. isEnabled() would also be false for a docked form
// whose box is switched off.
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

void TForm::SetSize(int width, int height) {
  // From now on PlaceWindow keeps this size and no longer trims the spare height.
  sized_ = true;
  SettleLayouts(*widget_);  // the window's least size follows what is visible now
  // With 300 x 200 asked and a least size of 350 x 150, the window gets 350 x 200, as far as the
  // screen has room.
  WidgetOf(*this).Resize(QSize(width, height).expandedTo(widget_->minimumSizeHint()));
  if (!visible_) SettleSizes(WidgetOf(*this));
}

void TForm::SizeAsMainWindow() {
  // Main has to be set first, as NaturalSize decides by it. sized_ stays false, so the size is
  // worked out again at the first Show.
  WidgetOf(*this).Main = true;
  WidgetOf(*this).ScaleDistances();
  if (!sized_) WidgetOf(*this).Resize(NaturalSize());
}

void TForm::FitHeight() {
  // Before the first showing, style and font may not be applied yet, and the heights would be
  // measured with the wrong ones.
  widget_->ensurePolished();
  SettleLayouts(*widget_);
  const int width = sized_ ? widget_->width() : NaturalSize().width();
  SetSize(width, widget_->layout()->hasHeightForWidth() ? widget_->layout()->heightForWidth(width)
                                                        : widget_->minimumSizeHint().height());
}

void TForm::SetFixedSize(bool fixed) {
  fixedSize_ = fixed;
  // A message fixes its size while it opens. Setting the widget's flags would hide it and drop its owner.
  if (widget_->windowType() == Qt::Dialog) {
    widget_->overrideWindowFlags(widget_->windowFlags().setFlag(Qt::WindowMaximizeButtonHint, !fixed));
    if (QWindow* window = widget_->windowHandle()) window->setFlag(Qt::WindowMaximizeButtonHint, !fixed);
  }
  if (fixed) {
    if (sized_) widget_->setFixedSize(widget_->size());  // else when the window first appears
  } else {
    // setFixedSize made the least and the greatest size equal; both limits must go before the user
    // can resize again.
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
  // Ground() returns the colour as it was given; only the palette gets the softened one.
  ground_ = color;
  QPalette palette = widget_->palette();
  palette.setColor(QPalette::Window, ScreenColor(Softened(color)));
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
    // The huge stretch gives the form practically all the spare height beside other contents of
    // the box.
    column->insertWidget(0, widget_, 10000);
    // The host may go first, and must not take the widget of this form along.
    QObject::connect(box.Inside(), &QObject::destroyed, widget_, [this](QObject* host) {
      // The form may have been docked elsewhere since; then the end of the earlier host does not
      // concern it.
      if (widget_->parent() != host) return;
      widget_->setParent(nullptr);
      Parent = nullptr;
    });
  }
  WidgetOf(*this).DropMargins();
  Parent = &box;
  // setParent hides a widget, so a form that was visible has to be shown again.
  if (visible_) widget_->show();
}

TComponent* TForm::FindComponent(const QString& name) const {
  const auto found = std::find_if(Components.begin(), Components.end(), [&](const TComponent* component) {
    return component->Name.compare(name, Qt::CaseInsensitive) == 0;
  });
  return found == Components.end() ? nullptr : *found;
}

void TForm::SelectNext(bool forward) { WidgetOf(*this).FocusNext(forward); }

void TForm::ScaleBy(int numerator, int denominator) {
  const double factor = double(numerator) / denominator;
  // Taken before anything is scaled, and from the wanted size, so zooming in beyond the screen and
  // back does not shrink the window for good. A window of 800 x 600 zoomed by 5/4 wants 1000 x
  // 750.
  const QSize size = WidgetOf(*this).WantedSize() * factor;
  scale_ *= factor;
  // Limits set at the old zoom would hold back the new size.
  widget_->setMinimumSize(0, 0);
  widget_->setMaximumSize(QWIDGETSIZE_MAX, QWIDGETSIZE_MAX);
  widget_->setFont(ScreenFont({}, scale_));
  WidgetOf(*this).ScaleDistances();
  for (TComponent* component : Components) {
    auto* control = dynamic_cast<TControl*>(component);
    if (!control || !control->widget_) continue;
    if (control->font_) control->SetFont(*control->font_);
    control->ApplySizes();
    // In a FreeArea no layout moves the controls, so position and size are scaled by hand: at
    // factor 1.5 a control at 10, 20 with 100 x 30 goes to 15, 30 with 150 x 45.
    if (dynamic_cast<FreeArea*>(control->widget_->parentWidget())) {
      const QRect area = control->widget_->geometry();
      control->SetBounds({ area.topLeft() * factor, area.size() * factor });
    }
    control->Scaled(factor);
  }
  widget_->ensurePolished();
  // A window without a settled size starts again from NaturalSize, which already multiplies by the
  // new scale_.
  if (sized_) {
    SetSize(size.width(), size.height());
  } else {
    WidgetOf(*this).Resize(NaturalSize());
  }
}

void TForm::SavePicture(const QString& file) {
  // The form may never have been shown, and the picture needs its final style and fonts.
  widget_->ensurePolished();
  if (!widget_->grab().save(file)) throw Error("Obrázek nelze uložit do souboru " + file + ".");
}
