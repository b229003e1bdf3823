// What a command does for the screen while it works.
#pragma once
#include "platform/ui/screen.h"

struct Hourglass {  // while it lives, the pointer says that the program works
  const Pointer Before = ScreenPointer();
  Hourglass() { SetScreenPointer(Pointer::Wait); }
  ~Hourglass() { SetScreenPointer(Before); }
  Hourglass(const Hourglass&) = delete;
};

// Between the steps of one command windows paint themselves. Keys, clicks, timers and queued work wait: they could
// start another command inside it.
void PaintWindows();
