// For a window that runs a batch in the progress window: meanwhile it takes no input and cannot be closed.
#pragma once
#include "platform/ui/forms.h"

class WindowLock {
 public:
  explicit WindowLock(TForm& form) : form_(form), query_(std::exchange(form.OnCloseQuery, [] { return false; })) {
    form.SetInputLocked(true);
  }
  ~WindowLock() {
    form_.SetInputLocked(false);
    form_.OnCloseQuery = query_;
  }
  WindowLock(const WindowLock&) = delete;

 private:
  TForm& form_;
  const std::function<bool()> query_;
};
