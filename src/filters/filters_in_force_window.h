// Shows the filter and the sort in force of every agenda table; and what the pictures in the trees of the filter dialog
// mean.
#pragma once
#include "shell/base_window.h"

struct TFZobrazFiltr : TVanteroForm {
  UI(TPageControl, pcStrany)
  UI(TTabSheet, tsStrana1, tsStrana2, tsStrana3)
  UI(TBitBtn, BitBtn2)
  TFZobrazFiltr();
};
void ShowFiltersInForce();
