// While it lives, a window fills its screen, and nothing can be read in the other windows of the program, wherever the
// desktop puts them: for the screen lock. Windows that open meanwhile, such as the login, are not covered.
#pragma once
#include <QPointer>

#include "platform/ui/forms.h"

class WindowCover {
 public:
  explicit WindowCover(TForm& front);  // it is visible already
  ~WindowCover();
  WindowCover(const WindowCover&) = delete;

 private:
  QList<QPointer<QWidget>> sheets_;
};
