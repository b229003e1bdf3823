// The tabs "Výzva" and "Písemnosti": each holds a window of its own, docked when the tab is first shown.
#pragma once
#include "platform/ui/forms.h"

struct CallsAndLettersTabs {  // a base of TFStudent
  UI(TTabSheet, tsVyzva, tsPisemnosti)

  Item CallsPage() { return In(tsVyzva("Výzva"), {}); }
  Item LettersPage() { return In(tsPisemnosti("Písemnosti"), { Label("Okno písemností není k dispozici."), Spring }); }
};
