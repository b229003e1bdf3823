// The tabs "Výzva" and "Písemnosti": each holds a window of its own, docked when the tab is first shown.
#pragma once
#include "platform/ui/forms.h"
#include "shell/not_built_yet.h"

struct CallsAndLettersTabs {  // a base of TFStudent
  UI(TTabSheet, tsVyzva, tsPisemnosti)

  Item CallsPage() { return In(tsVyzva("Výzva"), { Label(NotBuiltYetText("Okno výzev")), Spring }); }
  Item LettersPage() { return In(tsPisemnosti("Písemnosti"), { Label(NotBuiltYetText("Okno písemností")), Spring }); }
};
