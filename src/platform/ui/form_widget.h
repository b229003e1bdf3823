// The window behind a form, and the distances of its layouts, which grow with the zoom.
#pragma once
#include <QLayout>
#include <QPointer>

#include "platform/ui/hub.h"

class FormWidget : public QWidget {
 public:
  explicit FormWidget(TForm& form) : form_(form) {}
  void Keep(QLayout& layout, const QMargins& margins, int spacing);  // at 100 %
  void KeepGrid(QGridLayout& layout, int across, int down);
  void ScaleDistances();
  void DropMargins();  // the box that holds a docked form has its own
  void FocusNext(bool forward) { focusNextPrevChild(forward); }

 protected:
  void closeEvent(QCloseEvent* event) override;
  void resizeEvent(QResizeEvent* event) override;
  void changeEvent(QEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;

 private:
  struct Distances {
    QPointer<QLayout> Layout;
    QMargins Margins;
    int Across = 0, Down = 0;
  };
  void Apply(const Distances& distances) const;
  std::vector<Distances> distances_;
  TForm& form_;
};

inline FormWidget& WidgetOf(const TForm& form) { return *static_cast<FormWidget*>(form.Widget()); }
