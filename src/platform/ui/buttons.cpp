/*
 * Wraps Qt's push, tool, check and radio buttons as controls. Each constructor makes its widget,
 * hands it to Attach and connects a signal to Click, which ends in the handler OnClick. The
 * setters then work on the widget through a static cast, which holds because the constructor
 * attached just that class. The widget is also the context of each connection, so no signal
 * reaches a control through a widget that is gone.
 */
#include <QImage>
#include <QRadioButton>
#include <QToolButton>

#include "platform/ui/hub.h"
#include "platform/ui/widgets.h"

static ButtonWidget& Push(const TControl& control) { return *static_cast<ButtonWidget*>(control.Widget()); }

TButton::TButton(const QString& name, TForm* owner) : TControl(name, owner) {
  auto* button = new ButtonWidget;
  button->setAutoDefault(false);
  Attach(button);
  QObject::connect(button, &QPushButton::clicked, button, [this] {
    if (cancel_ && Owner) Hub::The().LeaveQuietly(*Owner);
    Click();
  });
}

void TButton::SetCancel(bool isCancel) {
  // exchange returns the old value, so a repeated call changes nothing; a button outside the tab
  // order keeps its focus policy.
  if (std::exchange(cancel_, isCancel) == isCancel || !TabStop()) return;
  widget_->setFocusPolicy(isCancel ? Qt::TabFocus : Qt::StrongFocus);  // a click leaves the focus in its field
}

// A button that is pressed by a key leaves the focus where it is, but a combo box hands the choice on when it is left.
static void TakeChoice(TForm& form) {
  // OnExit runs here although the focus stays, so the button's handler already finds the choice
  // taken over.
  TControl* active = RootForm(&form)->ActiveControl;
  if (dynamic_cast<TComboBox*>(active) && active->OnExit) active->OnExit(active);
}

void TButton::Click() {
  // With neither a handler nor a result of its own, a cancel button closes its form and leaves the
  // form's ModalResult alone.
  if (cancel_ && !OnClick && !ModalResult && Owner) return void(Guarded([this] { Owner->Close(); }));
  if (!cancel_ && Owner) TakeChoice(*Owner);
  if (Owner) Owner->ModalResult = ModalResult;  // the handler may take it back
  TControl::Click();
}

// Fills each line greedily and keeps the breaks already there. With width 100, words of 60, 30 and
// 50 and a space of 5, the first two fit (95) and the third starts a new line. A word wider than
// the limit gets a line to itself.
QString BrokenLines(const QString& text, const QFontMetrics& font, int width) {
  if (width <= 0) return text;
  QStringList lines;
  for (const QString& paragraph : text.split('\n')) {
    QString line;
    for (const QString& word : paragraph.split(' ')) {
      const QString longer = line.isEmpty() ? word : line + ' ' + word;
      if (!line.isEmpty() && font.horizontalAdvance(longer) > width) {
        lines << line;
        line = word;
      } else {
        line = longer;
      }
    }
    lines << line;
  }
  return lines.join('\n');
}

void TButton::SetText(const QString& text) {
  // The unbroken caption is kept, so that SetWordWrap can break it afresh for another width.
  text_ = text;
  Push(*this).setText(BrokenLines(text, widget_->fontMetrics(), wrap_));
  Push(*this).TextChanged();
}

void TButton::SetWordWrap(int width) {
  wrap_ = width;
  SetText(text_);
}

// A limit of 120 becomes 180 at factor 1.5; 0 stays 0 and means unbroken.
void TButton::Scaled(double factor) { SetWordWrap(qRound(wrap_ * factor)); }

void TButton::SetDefault(bool isDefault) { Push(*this).setDefault(isDefault); }
bool TButton::Default() const { return Push(*this).isDefault(); }
void TButton::SetSymbol(Symbol symbol) { Push(*this).setIcon(SymbolIcon(symbol)); }
void TButton::SetPicture(const QImage& picture) { Push(*this).setIcon(QPixmap::fromImage(picture)); }

static QToolButton& Tool(const TControl& control) { return *static_cast<QToolButton*>(control.Widget()); }

TSpeedButton::TSpeedButton(const QString& name, TForm* owner) : TControl(name, owner) {
  auto* button = new QToolButton;
  button->setFocusPolicy(Qt::NoFocus);
  button->setToolButtonStyle(Qt::ToolButtonTextBesideIcon);
  button->setIcon(SymbolIcon(Symbol::Pick));  // what most of them do; a caption or another drawing takes its place
  button->setToolButtonStyle(Qt::ToolButtonIconOnly);
  Attach(button);
  QObject::connect(button, &QToolButton::clicked, button, [this] { Click(); });
}

void TSpeedButton::SetText(const QString& text) {
  // Has to come before the new text is stored, as it looks for the change from no caption to one.
  // Flat (auto-raise) buttons stay out of the tab order.
  if (Text().isEmpty() && !text.isEmpty() && !Tool(*this).autoRaise()) SetTabStop(true);
  TControl::SetText(text);
  if (!ownPicture_) Tool(*this).setIcon(text.isEmpty() ? SymbolIcon(Symbol::Pick) : QIcon());
  Tool(*this).setToolButtonStyle(text.isEmpty() ? Qt::ToolButtonIconOnly
                                 : ownPicture_  ? Qt::ToolButtonTextBesideIcon
                                                : Qt::ToolButtonTextOnly);
}

void TSpeedButton::SetSymbol(Symbol symbol) {
  Tool(*this).setIcon(SymbolIcon(symbol));
  ownPicture_ = true;
  // Setting the same text again picks the style anew: with a caption, text only becomes text
  // beside the picture.
  SetText(Text());
}

void TSpeedButton::SetPicture(const QImage& picture) {
  Tool(*this).setIcon(QPixmap::fromImage(picture));
  ownPicture_ = true;
  SetText(Text());
}

void TSpeedButton::SetCheckable(bool checkable) { Tool(*this).setCheckable(checkable); }
bool TSpeedButton::Down() const { return Tool(*this).isChecked(); }

void TSpeedButton::SetDown(bool down) {
  // Qt ignores setChecked on a button that is not checkable.
  Tool(*this).setCheckable(true);
  Tool(*this).setChecked(down);
}

TCheckBox::TCheckBox(const QString& name, TForm* owner) : TControl(name, owner) {
  auto* box = new CheckWidget;
  Attach(box);
  // toggled also comes when code sets the box, clicked only from the user. On a user's click
  // told_(false) and OnClick run first, then told_(true).
  QObject::connect(box, &QCheckBox::toggled, box, [this] {
    if (told_) told_(false);
    Click();
  });
  QObject::connect(box, &QCheckBox::clicked, box, [this] {
    if (told_) told_(true);
  });
}

bool TCheckBox::Checked() const { return static_cast<QCheckBox*>(widget_)->isChecked(); }
void TCheckBox::SetChecked(bool checked) { static_cast<QCheckBox*>(widget_)->setChecked(checked); }

TRadioButton::TRadioButton(const QString& name, TForm* owner) : TControl(name, owner) {
  auto* button = new RadioWidget;
  Attach(button);
  QObject::connect(button, &QRadioButton::toggled, button, [this](bool on) {
    // The button that goes off in the same group reports too, but stays silent here.
    if (on) Click();
  });
}

bool TRadioButton::Checked() const { return static_cast<QRadioButton*>(widget_)->isChecked(); }

void TRadioButton::SetChecked(bool checked) {
  auto& button = *static_cast<QRadioButton*>(widget_);
  button.setAutoExclusive(checked);  // else the last one of a group could not be switched off
  // Exclusiveness is on while checking, so that the others of the group go off, and is back on
  // afterwards in both cases.
  button.setChecked(checked);
  button.setAutoExclusive(true);
}
