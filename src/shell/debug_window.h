// "Ladící okno": shortcuts for trying parts of the programs on a developer's computer. Nowhere else does it exist.
#pragma once
#include "shell/base_window.h"

struct TFLadeni : TVanteroForm {
  UI(TPageControl, pgc1)
  UI(TTabSheet, ts1, ts2, ts3)
  UI(TGroupBox, grpStudent)
  // What these do belongs to other windows: the one that can do it sets OnClick. Those without a handler do not show.
  UI(TButton, b1, b2, b3, Button1, b14, Button2)
  UI(TButton, bRefresh01)
  UI(TCheckBox, chbOborSims, chbTestTiskSablona)
  UI(TLabel, LText)
  UI(TEdit, eText)
  UI(TMemo, MemoDebug)
  UI(TLabel, LTmpcfFakulta, LsFak, LLCFak, LLSFak)
  UI(TButton, bZmiz)
  TFLadeni();

 private:
  void bRefresh01Click(TComponent*);
};

TFLadeni* DebugWindow();  // made on first use; null on all other computers
