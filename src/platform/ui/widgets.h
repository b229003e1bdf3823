// The widgets behind the plain controls, as far as the layout must know them: labels and buttons that are as wide
// as their neighbours, entry fields as long as their texts.
#pragma once
#include <QApplication>
#include <QCheckBox>
#include <QFocusEvent>
#include <QLabel>
#include <QLineEdit>
#include <QPointer>
#include <QPushButton>
#include <QRadioButton>

#include "platform/ui/widget_support.h"

// 15 = the ordinary font at 100 %.
inline double FontScale(const QWidget& widget) { return widget.fontMetrics().height() / 15.0; }

// Breaks a text into lines of at most this width; the widgets themselves only show the line ends that are there.
QString BrokenLines(const QString& text, const QFontMetrics& font, int width);

// Members of one group are all as wide as the widest of them that is shown.
template <class Base>
class Even : public Base {
 public:
  using Group = std::vector<Even*>;
  explicit Even(QWidget* parent = nullptr) : Base(parent) {}
  ~Even() override {
    if (group_) std::erase(*group_, this);
  }

  void Join(const std::shared_ptr<Group>& group) {
    if (group_) std::erase(*group_, this);
    group_ = group;
    group_->push_back(this);
  }

  void TextChanged() {  // the others follow only when the widest one changes
    if (!group_ || group_->size() < 2) return;
    const int widest = Widest();
    if (widest == lastWidest_) return;
    for (Even* member : *group_) {
      member->lastWidest_ = widest;
      member->updateGeometry();
    }
  }

  QSize sizeHint() const override {
    QSize size = Base::sizeHint();
    if (group_) size.setWidth(std::max(size.width(), lastWidest_ = Widest()));
    return size;
  }

 private:
  int Widest() const {
    int widest = 0;
    for (const Even* member : *group_) {
      if (!member->isHidden()) widest = std::max(widest, member->Base::sizeHint().width());
    }
    return widest;
  }
  std::shared_ptr<Group> group_;
  mutable int lastWidest_ = 0;
};

struct FieldLabels {  // what the layout found before a field: "Financování", and "od" further on in its line
  QPointer<QLabel> Line, Near;
};
inline constexpr char kFieldLabels[] = "fieldLabels";  // the property of its widget

class LabelWidget : public Even<QLabel> {
 public:
  using Even::Even;
  QSize minimumSizeHint() const override { return wordWrap() ? QLabel::minimumSizeHint() : sizeHint(); }
  void SetPatch(bool patch);        // the text stands on its ground colour
  void SetRequired(bool required);  // a star stands behind the text

 protected:
  void paintEvent(QPaintEvent* event) override;

 private:
  void SetMargins();
  bool patch_ = false, required_ = false;
};

class ButtonWidget : public Even<QPushButton> {
 public:
  using Even::Even;
  QSize minimumSizeHint() const override { return QPushButton::sizeHint(); }
};

class CheckWidget : public QCheckBox {
 public:
  bool Locked = false;

 protected:
  void nextCheckState() override { Locked ? QApplication::beep() : QCheckBox::nextCheckState(); }
};

class RadioWidget : public QRadioButton {  // the tab key leads to the checked one of its group
 public:
  using QRadioButton::QRadioButton;

 protected:
  void focusInEvent(QFocusEvent* event) override {
    QRadioButton::focusInEvent(event);
    if (isChecked() || (event->reason() != Qt::TabFocusReason && event->reason() != Qt::BacktabFocusReason)) return;
    for (QRadioButton* other : parentWidget()->findChildren<QRadioButton*>(QString(), Qt::FindDirectChildrenOnly)) {
      if (other->isChecked()) return other->setFocus(event->reason());
    }
  }
};

class EditWidget : public QLineEdit {
 public:
  EditWidget();
  bool CaretPlaced = false;  // by the window, since it last opened
  int Characters = 0;        // 0 = as long as there is room
  QSize sizeHint() const override;
  QSize minimumSizeHint() const override;
  void SetCharacters(int characters);
  void HoldCode();  // from now on it has one of the two widths of codes
  void Limit(int length, const QString& shown);

 private:
  bool code_ = false;
  int length_ = 0;  // the last limit that was known
};

class GapWidget : public QWidget {  // an empty place that grows with the zoom
 public:
  GapWidget(int pixels) : pixels_(pixels) { setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed); }
  bool Line = false;  // between the groups of a tool bar
  QSize sizeHint() const override { return QSize(1, 1) * qRound(pixels_ * FontScale(*this)); }

 protected:
  void paintEvent(QPaintEvent* event) override;

 private:
  int pixels_;
};

class FreeArea : public QWidget {  // its children are placed by code
 public:
  QSize sizeHint() const override {
    const QRect used = childrenRect();
    return { used.right() + 1, used.bottom() + 1 };
  }
  QSize minimumSizeHint() const override { return sizeHint(); }
};
