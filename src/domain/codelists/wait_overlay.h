// "Čekejte prosím..." above a window that stands still while a long loop runs.
#pragma once
#include "platform/ui/forms.h"

struct WaitOverlay {
  QString Text = {};        // "Čekejte prosím..." when empty
  int AutoStopSeconds = 0;  // then it goes by itself; 0 = never
  TForm* Frozen = nullptr;  // not repainted meanwhile; null = the main window
  int StepInterval = 10;    // the windows answer at every call after so many
};
void ShowWaitOverlay(const WaitOverlay& overlay = {});  // before the loop, and again for each of its records
void HideWaitOverlay();                                 // also after a failure
