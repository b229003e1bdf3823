// The tabs "Výzva" and "Písemnosti": each holds a window of its own, docked when the tab is first shown.
#pragma once
#include "platform/ui/forms.h"

struct TFPisemnosti;
struct TFStud2Vyzva;

struct CallsAndLettersTabs {  // a base of TFStudent
  UI(TTabSheet, tsVyzva, tsPisemnosti)
  std::shared_ptr<TFPisemnosti> FPisemnosti;  // null until its tab has been shown
  std::shared_ptr<TFStud2Vyzva> FStud2Vyzva;  // or until one of its commands has run

  Item CallsPage() { return In(tsVyzva("Výzva"), {}); }
  Item LettersPage() { return In(tsPisemnosti("Písemnosti"), {}); }
};
