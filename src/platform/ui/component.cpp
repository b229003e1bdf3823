/*
 * Gives components their place in a form and controls their tie to a Qt widget, with text,
 * colours, sizes, visibility and focus. A component enters its owner's list when it is made and
 * leaves it when it dies. A control needs Attach before the methods that touch widget_, since they
 * don't check it; Attach also fills the map by which ControlOf finds the control of a widget.
 * Sizes are kept without the form's scale and multiplied by it when applied. Fire runs handlers
 * only while no Silence is in force.
 */
#include <QFontMetrics>
#include <QLayout>
#include <QLineEdit>
#include <QPainter>
#include <QScrollArea>

#include "platform/ui/hub.h"
#include "platform/ui/widgets.h"

TForm* Building = nullptr;

static QHash<const QWidget*, TControl*>& Controls() {
  static QHash<const QWidget*, TControl*> all;
  return all;
}

// Climbs from an inner widget, such as the viewport of a grid, to the nearest one that belongs to
// a control. A dialog is looked up itself but not left, else its widgets would count as part of
// whatever control the dialog has as parent. Null gives null.
TControl* ControlOf(const QWidget* widget) {
  for (; widget; widget = widget->parentWidget()) {
    if (TControl* control = Controls().value(widget)) return control;
    if (widget->windowType() == Qt::Dialog) break;
  }
  return nullptr;
}

double ScaleOf(const TControl& control) { return control.Owner ? control.Owner->Scale() : 1; }

void Fire(const Event& event, TComponent* sender) {
  if (!Silence::Now()) Guarded(event, sender);
}

void PaintItem(QPainter& painter, const TControl& control, const DrawEvent& handler, const DrawnItem& item) {
  // Saved and restored around the handler, so that its pens and fonts don't reach the next item.
  painter.save();
  Canvas canvas(painter);
  canvas.SetResolution(qRound(ScreenResolution * ScaleOf(control)));
  canvas.SetFont(control.Font());
  if (!dynamic_cast<const TPaintBox*>(&control)) canvas.UseHouseColors();
  canvas.SetInk(item.Enabled ? control.Ink() : clGrayText);
  Guarded(handler, canvas, item);
  painter.restore();
}

TComponent::TComponent(const QString& name, TForm* owner) : Name(name), Owner(owner), Parent(owner) {
  if (Owner) Owner->Components.push_back(this);
}

std::weak_ptr<const void> TComponent::Life() {
  // Made on first demand. The component holds the token, so the weak pointer expires with it and
  // tells a later caller that the component is gone.
  if (!life_) life_ = std::make_shared<const char>();
  return life_;
}

TComponent::~TComponent() {
  if (!Owner) return;
  std::vector<TComponent*>& all = Owner->Components;  // they go in reverse order
  const auto found = std::find(all.rbegin(), all.rend(), this);
  // A reverse iterator's base() lies one element further on, hence the step first: for the last
  // component this gives end() - 1, the element itself.
  if (found != all.rend()) all.erase(std::next(found).base());
}

TControl::~TControl() {
  // Keeps Fire from running handlers while the control is half destroyed.
  const Silence silence;
  if (Owner) {
    // A form inside another has a root with an ActiveControl of its own; neither may go on
    // pointing here.
    if (Owner->ActiveControl == this) Owner->ActiveControl = nullptr;
    TForm* root = RootForm(Owner);
    if (root && root->ActiveControl == this) root->ActiveControl = nullptr;
  }
  // Null if a container has already deleted the widget. Otherwise the destroyed signal, whose
  // handler uses this control, has to come while the control still exists.
  if (widget_) delete widget_;  // takes the widget out of the registry, see Attach
}

void TControl::Attach(QWidget* widget) {
  widget_ = widget;
  // Whoever turns the wheel scrolls the page, and goes on typing where he was.
  if (widget->focusPolicy() == Qt::WheelFocus) widget->setFocusPolicy(Qt::StrongFocus);
  Controls().insert(widget, this);
  QObject::connect(widget, &QObject::destroyed, widget, [this, widget] {  // by its container or by us
    Controls().remove(widget);
    widget_ = nullptr;
  });
}

// Works by Qt's property system: a widget without a text property gets a dynamic one, which can be
// read back but isn't shown.
QString TControl::Text() const { return widget_->property("text").toString(); }
void TControl::SetText(const QString& text) { widget_->setProperty("text", text); }

TControl& TControl::operator()(const QString& caption) {
  SetText(caption);
  return *this;
}

void TControl::SetHint(const QString& text) {
  Hint = text;
  ShowHint = true;
}

// Strips a caption to its words: "&First  name :" becomes "First name".
static QString Bare(QString caption) {
  caption = caption.remove('&').simplified();
  return caption.endsWith(':') ? caption.chopped(1).trimmed() : caption;
}

void TControl::SetFieldLabel(const QString& text) { widget_->setProperty("fieldLabel", text); }

QString TControl::FieldLabel() const {
  // A label set by SetFieldLabel wins even when it is empty, as only its presence is asked.
  if (const QVariant own = widget_->property("fieldLabel"); own.isValid()) return own.toString();
  const auto labels = widget_->property(kFieldLabels).value<FieldLabels>();
  const QString line = labels.Line ? Bare(labels.Line->text()) : QString();
  const QString near = labels.Near ? Bare(labels.Near->text()) : QString();
  // A near label that doesn't begin with a capital continues the one of the line: "Delivery" and
  // "from" give "Delivery from", while "From" stands alone.
  if (!near.isEmpty()) return near[0].isUpper() ? near : (line + ' ' + near).trimmed();
  if (!line.isEmpty()) return line;
  if (ShowHint && !Hint.isEmpty()) return Bare(Hint);
  const auto* edit = qobject_cast<const QLineEdit*>(widget_);
  if (edit && !edit->placeholderText().isEmpty()) return edit->placeholderText();
  const bool large = widget_->sizePolicy().expandingDirections() & Qt::Vertical;  // what its page or window is about
  // From the inside out, so the nearest box with a caption gives the name. Tab sheets count only
  // for controls that grow in height.
  for (const TComponent* box = Parent; box && box != Owner; box = box->Parent) {
    const bool names = dynamic_cast<const TGroupBox*>(box) || (large && dynamic_cast<const TTabSheet*>(box));
    const QString caption = names ? Bare(static_cast<const TControl*>(box)->Caption()) : QString();
    if (!caption.isEmpty()) return caption;
  }
  return large && Owner ? Owner->Caption() : QString();
}

void SetVisible(const ComponentList& components, bool visible) {
  for (TComponent& component : components) {
    if (auto* item = dynamic_cast<TMenuItem*>(&component)) {
      item->SetVisible(visible);
    } else {
      // The cast is to a reference: a component that is neither a menu item nor a control throws
      // std::bad_cast.
      dynamic_cast<TControl&>(component).SetVisible(visible);
    }
  }
}

void SetEnabled(const ComponentList& components, bool enabled) {
  for (TComponent& component : components) {
    if (auto* item = dynamic_cast<TMenuItem*>(&component)) {
      item->SetEnabled(enabled);
    } else {
      dynamic_cast<TControl&>(component).SetEnabled(enabled);
    }
  }
}

// The control's own setting, not whether it can be seen: it stays true on a hidden page.
bool TControl::Visible() const { return visible_; }

void TControl::SetVisible(bool visible) {
  visible_ = visible;
  if (placed_) widget_->setVisible(visible);  // else it would open as a window of its own
}

bool TControl::Enabled() const { return enabled_; }

void TControl::SetEnabled(bool enabled) {
  enabled_ = enabled;
  widget_->setEnabled(enabled);
}

bool TControl::TabStop() const { return widget_->focusPolicy() & Qt::TabFocus; }

void TControl::SetTabStop(bool stop) {
  // Only the tab bit changes; whether a click gives the focus stays as it was.
  const int others = widget_->focusPolicy() & ~Qt::TabFocus;
  widget_->setFocusPolicy(Qt::FocusPolicy(stop ? others | Qt::TabFocus : others));
}

void TControl::SetGround(Color color) {
  ground_ = color;
  QPalette palette = widget_->palette();
  const bool writable = color == clYellow && widget_->focusPolicy() != Qt::NoFocus;  // the mark of fields in an edit
  const QColor shown = writable ? HouseTints().Entry : ScreenColor(Softened(color));
  palette.setColor(QPalette::Window, shown);
  // Child widgets inherit the palette, so a container leaves out these roles; else its fields and
  // buttons would take its colour.
  if (!holdsOthers_) {
    palette.setColor(QPalette::Base, shown);
    palette.setColor(QPalette::Button, shown);
  }
  widget_->setPalette(palette);
  if (auto* label = dynamic_cast<LabelWidget*>(widget_)) label->SetPatch(color != clBtnFace && color != clWindow);
  // What is readable depends on the ground, so the ink is worked out again from the colour that
  // was asked for. Below zero means none was set.
  if (ink_.Stored >= 0) TControl::SetInk(ink_);
}

void TControl::SetInk(Color color) {
  ink_ = color;
  QPalette palette = widget_->palette();
  // A control without a colour of its own may stand on any of the pale backgrounds.
  const QColor shown = ScreenColor(Readable(color, ground_.Stored < 0 ? clHighlight : Softened(ground_)));
  // The disabled colours are left alone, so a disabled control still looks like one.
  for (const auto role : { QPalette::Text, QPalette::WindowText, QPalette::ButtonText }) {
    palette.setColor(QPalette::Active, role, shown);
    palette.setColor(QPalette::Inactive, role, shown);
  }
  widget_->setPalette(palette);
}

TextFont TControl::Font() const { return font_.value_or(TextFont()); }

void TControl::SetFont(const TextFont& font) {
  font_ = font;
  widget_->setFont(ScreenFont(font, ScaleOf(*this)));
}

void TControl::SetBold(bool bold) {
  TextFont font = Font();
  font.Bold = bold;
  SetFont(font);
}

int TControl::TextWidth(const QString& text) const { return widget_->fontMetrics().horizontalAdvance(text); }

int TControl::Left() const { return widget_->x(); }
int TControl::Top() const { return widget_->y(); }
int TControl::Width() const {
  return widget_->testAttribute(Qt::WA_WState_Created) || placed_ ? widget_->width() : qRound(width_);
}
int TControl::Height() const { return widget_->height(); }

void TControl::SetWidth(int width) {
  // A width of 150 set at scale 1.5 is kept as 100 and becomes 200 if sizes are applied at scale
  // 2.
  width_ = width / ScaleOf(*this);
  ApplySizes();
}

int TControl::FixedWidth() const { return qRound(width_ * ScaleOf(*this)); }

void TControl::SetHeight(int height) {
  height_ = height / ScaleOf(*this);
  ApplySizes();
}

void TControl::SetMinWidth(int width) {
  minWidth_ = width / ScaleOf(*this);
  ApplySizes();
}

void TControl::SetMinHeight(int height) {
  minHeight_ = height / ScaleOf(*this);
  ApplySizes();
}

void TControl::ApplySizes() {
  const double scale = ScaleOf(*this);
  // A fixed size goes before a minimum; where neither is above zero, the widget's limits stay
  // untouched.
  if (width_ > 0) {
    widget_->setFixedWidth(qRound(width_ * scale));
  } else if (minWidth_ > 0) {
    widget_->setMinimumWidth(qRound(minWidth_ * scale));
  }
  if (height_ > 0) {
    widget_->setFixedHeight(qRound(height_ * scale));
  } else if (minHeight_ > 0) {
    widget_->setMinimumHeight(qRound(minHeight_ * scale));
  }
}

void TControl::SetBounds(const QRect& area) {
  widget_->setGeometry(area);
  // Setting the geometry by hand passes by the layouts, so the parent is told that its size hint
  // may have changed.
  if (widget_->parentWidget()) widget_->parentWidget()->updateGeometry();
}

QRect TControl::ScreenArea() const { return QRect(widget_->mapToGlobal(QPoint(0, 0)), widget_->size()); }

// Goes by the form's record and not by Qt's focus, so it also holds in an inactive window.
bool TControl::Focused() const {
  const TForm* form = Owner ? RootForm(Owner) : nullptr;
  return form && form->ActiveControl == this;
}

bool TControl::CanFocus() const {
  const QWidget* window = widget_->window();
  // isVisibleTo lets a control be chosen before its window is shown, as long as nothing between
  // them is hidden.
  return placed_ && widget_->isEnabled() && (widget_->isVisible() || widget_->isVisibleTo(window)) &&
         widget_->focusPolicy() != Qt::NoFocus;
}

void TControl::SetFocus() {
  if (!placed_) return;
  if (!CanFocus()) return;
  Hub& hub = Hub::The();
  // If the count has moved after setFocus, the hub already knows of the change and must not be
  // told twice.
  const int before = hub.FocusMoves;
  widget_->setFocus(Qt::TabFocusReason);  // as by the tab key: what an edit holds is selected, typing replaces it
  // An inactive window reports nothing; the rules of leaving a field hold there, too.
  if (hub.FocusMoves == before) hub.FocusMoved(widget_);
  // Asked again, because the focus may have ended up elsewhere.
  if (Focused()) SelectEntry(*widget_);
}

void TControl::BringIntoView() {
  // Goes outwards through all boxes up to the form, so nested pages are each turned to and nested
  // scroll boxes each scrolled.
  for (TComponent* box = Parent; box && box != Owner; box = box->Parent) {
    if (auto* page = dynamic_cast<TTabSheet*>(box); page && page->PageControl())
      page->PageControl()->SetActivePage(*page);
    if (auto* scroll = dynamic_cast<TScrollBox*>(box)) scroll->ScrollTo(*this);
  }
}

void TControl::Click() { Fire(OnClick, this); }

void TControl::Repaint() {
  widget_->update();
  // The cells of a grid are no part of its frame.
  if (auto* scrolled = qobject_cast<QAbstractScrollArea*>(widget_)) scrolled->viewport()->update();
}
