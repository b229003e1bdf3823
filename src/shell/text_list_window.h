// Lines of text to read, print and save, or to pick one from.
#pragma once
#include "shell/base_window.h"

struct TextList {
  QStringList Lines = {};
  QString Caption = {};       // "Výběr ze seznamu" when empty
  int Width = 0, Height = 0;  // at least so wide, at most so high; 0 = as the lines need
  bool Print = false;
  bool CloseMode = false;  // a text to read; else one line is picked
};
QString ShowTextList(const TextList& list);  // the picked line; empty = none
