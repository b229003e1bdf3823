// The tabs "Výzva" and "Písemnosti": each holds a window of its own, docked when the tab is first shown.
#pragma once
#include "platform/ui/forms.h"

struct TFPisemnosti;

struct CallsAndLettersTabs {  // a base of TFStudent
  UI(TTabSheet, tsVyzva, tsPisemnosti)
  std::shared_ptr<TFPisemnosti> FPisemnosti;  // null until its tab has been shown

  Item CallsPage();
  Item LettersPage() { return In(tsPisemnosti("Písemnosti"), {}); }
};

struct TMenuVyzva {  // the items of calls in the menu of letters: the code of a new one, or none to correct the current
  static void VyzvyVQ(const QString& code);             // through the generator of calls
  static void PisNovaOpravaVyzva(const QString& code);  // through the window of calls
};
