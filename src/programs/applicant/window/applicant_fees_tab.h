// The tab "Poplatky": the fees of the application, and the person's fee for the recognition of foreign education.
#pragma once

#include "shell/grid_classes.h"

struct ApplicantFeesTab {  // a base of TFUchazec
  UI(TOraQuery, qPoplatky)
  DataSource dsPoplatky{ &qPoplatky };
  UI(TTabSheet, TSPoplatky)
  UI(TLabel, LPopF, LpopT)
  UI(TDBGrid, gPoplatky)
  UI(TButton, bDetailPop, bPopNew, bOdstranitPop, bInsertPop)
  Numbered<TShape, 9> shLegPop{ "shLegPop" };

  Item FeesPage();
};
