// "Notýsek": free notes of the user, kept in the user's memo from one login to the next.
#pragma once
#include "shell/base_window.h"

struct TFNotysek : TVanteroForm {
  UI(TMemo, Memo1)
  UI(TButton, BZmiz)
  TFNotysek();
  static TFNotysek& The();  // made on first use
};
