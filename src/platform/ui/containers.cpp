/*
 * Supplies the controls that hold or divide others: panels, group boxes, scroll boxes, tool bars,
 * splitters and status bars. Small widget classes paint or track the mouse where Qt's own don't
 * suffice, and the controls reach them by static casts that rely on what their constructors
 * attached. Containers that can be coloured mark themselves with holdsOthers_, which
 * TControl::SetGround reads. The splitter finds its neighbours in the parent's layout when it is
 * pressed and resizes one through its control, so the new size is kept there, too.
 */
#include "platform/ui/containers.h"

#include <QGroupBox>
#include <QLabel>
#include <QMouseEvent>
#include <QPainter>
#include <QScrollArea>
#include <QScrollBar>
#include <QStyleOption>

#include "platform/ui/form_widget.h"
#include "platform/ui/widgets.h"

namespace {
class PanelWidget : public QWidget {
 public:
  QString Text;

 protected:
  void paintEvent(QPaintEvent*) override {
    if (Text.isEmpty()) return;
    QPainter painter(this);
    painter.drawText(rect(), Qt::AlignCenter | Qt::TextWordWrap, Text);
  }
};
}  // namespace

TPanel::TPanel(const QString& name, TForm* owner) : TControl(name, owner) {
  Attach(new PanelWidget);
  plainClick_ = true;
  // Set directly, so the palette stays untouched while SetInk still knows what the text stands on.
  ground_ = clBtnFace;
  holdsOthers_ = true;
}

void TPanel::SetText(const QString& text) {
  text_ = text;
  static_cast<PanelWidget*>(widget_)->Text = text;
  widget_->update();
}

void TPanel::SetGround(Color color) {
  TControl::SetGround(color);
  // Filling is off for the plain colour and on for any other.
  widget_->setAutoFillBackground(color != clBtnFace);  // else what is behind it shows
  // Margins are set only if the layout already exists, so the colour has to be given, or given
  // again, after that.
  if (widget_->layout() && Owner) {  // a coloured panel keeps its content off its edge, where one can see it
    const auto* around = dynamic_cast<TControl*>(Parent);
    // A yellow panel inside another yellow one gets no margin, since its edge can't be seen; on a
    // different ground it gets Space.BoxMargin.
    const int margin = color == clBtnFace || (around && around->Ground() == color) ? 0 : Space.BoxMargin;
    WidgetOf(*Owner).Keep(*widget_->layout(), { margin, margin, margin, margin }, Space.Line);
  }
}

TGroupBox::TGroupBox(const QString& name, TForm* owner) : TControl(name, owner) {
  Attach(new QGroupBox);
  ground_ = clBtnFace;
  holdsOthers_ = true;
}

QString TGroupBox::Text() const { return static_cast<QGroupBox*>(widget_)->title(); }
void TGroupBox::SetText(const QString& text) { static_cast<QGroupBox*>(widget_)->setTitle(text); }

static QScrollArea& Area(const TControl& control) { return *static_cast<QScrollArea*>(control.Widget()); }

namespace {
class ScrollArea : public QScrollArea {  // keeps its content off the scroll bar while there is one
 public:
  // The scroll bar's own Show and Hide events tell when it comes and goes, so the area listens to
  // it as an event filter.
  ScrollArea() { verticalScrollBar()->installEventFilter(this); }

  bool eventFilter(QObject* object, QEvent* event) override {
    const bool shown = event->type() == QEvent::Show;
    if (object == verticalScrollBar() && (shown || event->type() == QEvent::Hide))
      setViewportMargins(0, 0, shown ? Space.Gap : 0, 0);
    // The event is passed on, as the base class filters events as well.
    return QScrollArea::eventFilter(object, event);
  }
};
}  // namespace

TScrollBox::TScrollBox(const QString& name, TForm* owner) : TControl(name, owner) {
  auto* area = new ScrollArea;
  area->setFrameShape(QFrame::NoFrame);
  // The inner widget grows with the viewport, so a layout in it can use the full width.
  area->setWidgetResizable(true);
  area->setFocusPolicy(Qt::NoFocus);
  area->setWidget(new QWidget);
  // Has to follow setWidget, which switches the filling on.
  area->widget()->setAutoFillBackground(false);  // the ground of what is behind it
  area->viewport()->setAutoFillBackground(false);
  Attach(area);
  ground_ = clBtnFace;
  holdsOthers_ = true;
}

QWidget* TScrollBox::Inside() { return Area(*this).widget(); }
int TScrollBox::Position() const { return Area(*this).verticalScrollBar()->value(); }
void TScrollBox::SetPosition(int pixels) { Area(*this).verticalScrollBar()->setValue(pixels); }
// The height of the content, not the largest position: 1000 pixels in a viewport of 400 can be
// scrolled to 600 at most.
int TScrollBox::Range() const { return Area(*this).widget()->height(); }
// Keeps 20 pixels beside the control and 40 above or below it in view where possible.
void TScrollBox::ScrollTo(TControl& control) { Area(*this).ensureWidgetVisible(control.Widget(), 20, 40); }

TToolBar::TToolBar(const QString& name, TForm* owner) : TControl(name, owner) {
  Attach(new QWidget);
  ground_ = clBtnFace;
  holdsOthers_ = true;
}

// In the order they were made, as that is the order of Owner->Components. Buttons inside a further
// box on the bar are left out.
std::vector<TSpeedButton*> TToolBar::Buttons() const {
  std::vector<TSpeedButton*> buttons;
  if (!Owner) return buttons;
  for (TComponent* component : Owner->Components) {
    if (component->Parent != this) continue;
    if (auto* button = dynamic_cast<TSpeedButton*>(component)) buttons.push_back(button);
  }
  return buttons;
}

namespace {
// Moves the edge between its neighbours: the one that does not take the rest gets another size.
class SplitterWidget : public QWidget {
 public:
  // Wide enough to be grabbed in either direction; the layout decides which side grows.
  SplitterWidget() { setMinimumSize(5, 5); }

 protected:
  void enterEvent(QEnterEvent*) override { setCursor(Upright() ? Qt::SplitHCursor : Qt::SplitVCursor); }

  void mousePressEvent(QMouseEvent* event) override {
    // Only a box layout has a before and an after; in any other the press does nothing.
    auto* row = qobject_cast<QBoxLayout*>(RowAround(parentWidget()->layout()));
    if (!row) return;
    const int at = row->indexOf(this);
    QWidget* before = at > 0 ? row->itemAt(at - 1)->widget() : nullptr;
    QWidget* after = at + 1 < row->count() ? row->itemAt(at + 1)->widget() : nullptr;
    // The neighbour with the smaller stretch is resized, the first one if they are equal. With
    // stretches 0 and 1, a pull of 30 to the right makes the left one go from 200 to 230; with 1
    // and 0 the right one goes from 200 to 170.
    const bool moveBefore = before && (!after || row->stretch(at - 1) <= row->stretch(at + 1));
    moved_ = ControlOf(moveBefore ? before : after);
    sign_ = moveBefore ? 1 : -1;
    // Global, because the splitter itself moves during the pull and local positions would move
    // with it.
    from_ = event->globalPosition().toPoint();
    if (moved_) size_ = Upright() ? moved_->Width() : moved_->Height();
  }

  void mouseMoveEvent(QMouseEvent* event) override {
    if (!moved_ || !(event->buttons() & Qt::LeftButton)) return;
    const QPoint way = event->globalPosition().toPoint() - from_;
    // Reckoned from the size at the press and the whole way since, so rounding doesn't add up and
    // the edge meets the pointer again after a pull beyond the minimum of 40.
    const int size = std::max(40, size_ + sign_ * (Upright() ? way.x() : way.y()));
    if (Upright()) {
      moved_->SetWidth(size);
    } else {
      moved_->SetHeight(size);
    }
  }

  void mouseReleaseEvent(QMouseEvent*) override { moved_ = nullptr; }

 private:
  QLayout* RowAround(QLayout* layout) const {
    // indexOf knows only the direct items of a layout, so nested layouts are searched one by one.
    // A null layout comes back as null.
    if (!layout || layout->indexOf(const_cast<SplitterWidget*>(this)) >= 0) return layout;
    for (int i = 0; i < layout->count(); ++i) {
      QLayout* inner = layout->itemAt(i)->layout();
      if (QLayout* found = inner ? RowAround(inner) : nullptr) return found;
    }
    return nullptr;
  }
  // The shape tells the direction: a tall splitter stands between left and right, a flat one
  // between top and bottom.
  bool Upright() const { return height() > width(); }
  TControl* moved_ = nullptr;
  QPoint from_;
  int size_ = 0, sign_ = 1;
};
}  // namespace

TSplitter::TSplitter(const QString& name, TForm* owner) : TControl(name, owner) { Attach(new SplitterWidget); }

namespace {
class StatusWidget : public QWidget {
 public:
  StatusWidget() : row_(new QHBoxLayout(this)) {
    row_->setContentsMargins(8, 2, 8, 3);
    row_->setSpacing(16);
  }
  std::vector<QLabel*> Texts;

  void Make(const QStringList& texts, const QList<int>& widths) {
    // A layout item doesn't own its widget, so both are deleted. Texts holds dead pointers from
    // here until it is cleared.
    while (QLayoutItem* item = row_->takeAt(0)) {
      delete item->widget();
      delete item;
    }
    Texts.clear();
    for (int i = 0; i < texts.size(); ++i) {
      auto* text = new QLabel(texts[i]);
      // Otherwise Qt might take a text with angle brackets for markup.
      text->setTextFormat(Qt::PlainText);
      // value() gives 0 where the list is too short. Three texts with widths { 80 } make a first
      // panel of at least 80, and the other two share the rest.
      if (widths.value(i)) text->setMinimumWidth(widths[i]);
      row_->addWidget(text, widths.value(i) ? 0 : 1);
      Texts.push_back(text);
    }
  }

 protected:
  void paintEvent(QPaintEvent*) override {
    QPainter painter(this);
    painter.setPen(HouseTints().Line);
    painter.drawLine(0, 0, width(), 0);
  }

 private:
  QHBoxLayout* const row_;
};
}  // namespace

static StatusWidget& Status(const TControl& control) { return *static_cast<StatusWidget*>(control.Widget()); }

TStatusBar::TStatusBar(const QString& name, TForm* owner) : TControl(name, owner) { Attach(new StatusWidget); }
QString TStatusBar::Text() const { return PanelText(0); }
void TStatusBar::SetText(const QString& text) { SetPanelText(0, text); }
void TStatusBar::SetPanels(const QStringList& texts, const QList<int>& widths) { Status(*this).Make(texts, widths); }
QString TStatusBar::PanelText(int index) const {
  // An index past the end gives an empty text; a negative one isn't caught and must not be passed.
  return index < int(Status(*this).Texts.size()) ? Status(*this).Texts[index]->text() : QString();
}

void TStatusBar::SetPanelText(int index, const QString& text) {
  StatusWidget& bar = Status(*this);
  // A bar without panels gets a single one on the first SetText, and it takes the full width.
  // Other indexes without a panel are ignored.
  if (index == 0 && bar.Texts.empty()) bar.Make({ "" }, {});
  if (index < int(bar.Texts.size())) bar.Texts[index]->setText(text);
}
