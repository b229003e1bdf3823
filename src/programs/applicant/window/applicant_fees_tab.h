// The tab "Poplatky": the fees of the application.
#pragma once
#include "platform/ui/forms.h"

struct ApplicantFeesTab {  // a base of TFUchazec
  UI(TTabSheet, TSPoplatky)

  Item FeesPage();
};
