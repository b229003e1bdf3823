// The layouts and widgets behind Lines, Coded, Flow, Legend and the scrolling content of a window. Only platform/ui
// includes this header.
#pragma once
#include <QBoxLayout>
#include <QGridLayout>
#include <QScrollArea>

#include "platform/ui/widgets.h"

// What may grow takes nearly everything; the weak spring at the end of each row and column takes the rest, or all
// of it while nothing grows. So properties set later (widths, visibility) never pull a layout apart.
inline constexpr int kGrow = 10000, kRest = 1;

class LinesLayout;

struct PageColumns {  // what all lines that stand one below another share, whatever boxes they are in
  std::shared_ptr<Even<QLabel>::Group> Labels[2] = { std::make_shared<Even<QLabel>::Group>(),
                                                     std::make_shared<Even<QLabel>::Group>() };
  std::vector<LinesLayout*> Doubles;  // those with two label columns
};

// Labels stand in the columns 0, 2, 4, what follows them in 1, 3, 5.
class LinesLayout : public QGridLayout {
 public:
  ~LinesLayout() override;
  void Share(const std::shared_ptr<PageColumns>& page);  // for lines with two label columns
  QSize minimumSize() const override;
  void setGeometry(const QRect& area) override;

 private:
  struct Column {
    int Least = 0, Liked = 0;
    bool Grows = false;
  };
  std::array<Column, 4> SharedColumns() const;
  void ShareOutRoom();
  void PlaceCells(const std::array<Column, 4>& columns);
  std::shared_ptr<PageColumns> page_;
};

class CodedLayout : public QHBoxLayout {  // keeps the place of a picker that is not there
 public:
  CodedLayout(QWidget& name, QWidget* picker) : name_(&name), picker_(picker) {}
  void setGeometry(const QRect& area) override;

 private:
  QPointer<QWidget> name_, picker_;  // a window that ends lays out its pages while their controls go
};

// A row that goes on in further lines where it does not fit. A rigid one asks the window for the room of one line,
// so it breaks only on a screen that is too narrow.
class FlowLayout : public QHBoxLayout {
 public:
  explicit FlowLayout(bool rigid) : rigid_(rigid) {}
  QSize sizeHint() const override;
  QSize minimumSize() const override;
  QSize maximumSize() const override;
  void setGeometry(const QRect& area) override;

 protected:
  bool eventFilter(QObject* object, QEvent* event) override;

 private:
  int Break(const QRect& area, bool place) const;  // the height of all lines; 0 = one line is enough
  void AskForHeight();
  const bool rigid_;
  int height_ = 0;
  QRect area_;
};

class LegendWidget : public QWidget {  // its children side by side, each swatch with its hint while all hints fit
 public:
  LegendWidget() { setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed); }
  QSize sizeHint() const override { return Arrange(false, false); }
  QSize minimumSizeHint() const override { return sizeHint(); }
  QString Tip() const;  // a table of all swatches and their words; empty while these stand beside them

 protected:
  bool event(QEvent* event) override;
  void paintEvent(QPaintEvent* event) override;

 private:
  QSize Arrange(bool words, bool place) const;
  bool words_ = false;
};

// Holds the content of a window and asks for its room. It scrolls only when the screen cannot give that much.
class ContentArea : public QScrollArea {
 public:
  ContentArea();
  QSize sizeHint() const override { return widget()->sizeHint(); }
  QSize minimumSizeHint() const override { return widget()->minimumSizeHint(); }
  bool hasHeightForWidth() const override { return widget()->hasHeightForWidth(); }
  int heightForWidth(int width) const override { return widget()->heightForWidth(width); }
  void Arrange();

 protected:
  bool event(QEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;
};

class WindowLayout : public QVBoxLayout {  // never asks for more than the screen has
 public:
  using QVBoxLayout::QVBoxLayout;
  QSize minimumSize() const override;
};
