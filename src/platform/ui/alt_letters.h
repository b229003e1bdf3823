// Which part of a window answers to Alt and a letter. The captions are prescribed and their letters clash, so the
// layer decides. Only platform/ui and the workshop include this header.
#pragma once
#include "platform/ui/widget_support.h"

struct AltTarget {
  enum Kind { ShortCut, Button, Field, Tab, Menu };  // the earlier kind wins
  Kind What;
  QChar Letter;  // a capital
  QString Caption;
  const QWidget* Box;  // around it; of two of a kind, the one in the box with the focus wins
  std::function<void()> Act;
};

std::vector<AltTarget> AltTargets(TForm& form);  // all that are in view and enabled now
std::optional<AltTarget> AltWinner(TForm& form, QChar letter);
void TellSwitchedOff(QString caption);  // of a command
