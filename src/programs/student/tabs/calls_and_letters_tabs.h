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

struct TMenuVyzva {  // for the items of calls in the letters menus, which they tell apart by their names
  static void VyzvyVQ(TComponent* sender);             // through the generator of calls
  static void PisNovaOpravaVyzva(TComponent* sender);  // through the window of calls
};
