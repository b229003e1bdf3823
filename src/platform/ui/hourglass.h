// While it lives, the pointer says that the program works.
#pragma once
#include "platform/ui/screen.h"

struct Hourglass {
  const Pointer Before = ScreenPointer();
  Hourglass() { SetScreenPointer(Pointer::Wait); }
  ~Hourglass() { SetScreenPointer(Before); }
  Hourglass(const Hourglass&) = delete;
};
