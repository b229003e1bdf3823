// The tab "Poplatky": the fees of the current study, those joined in a consolidation fee, and errors of the computation
// of fees.
#pragma once
#include "shell/grid_classes.h"

struct FeesTab {  // a base of TFStudent
  UI(TOraQuery, qPopS, orqryQPopSXKonsol)
  DataSource DSPop{ &qPopS }, dsPopXKonsol{ &orqryQPopSXKonsol }, DS;  // DS: the errors, while they are shown
  int ShownConsolidationFee = 0;                                       // whose joined fees the second grid shows

  UI(TTabSheet, TSPoplatky)
  UI(TScrollBox, sbPoplatky)
  UI(TPanel, PanelFTpopl, PPoplatky, PPopInfo, PError, pKonsol)
  UI(TLabel, LPopF, LpopT)
  UI(TDBGrid, GPoplatky, dbgrdXKonsol)
  UI(TGroupBox, gbKonsol)
  UI(TButton, Bdetail, BPopNew, bKopie, Bna2splatky, bOdstranit, bbPlatby, BdataVypocet, bTiskDohodaSpl,
     btnTiskPoplatku, BError)
  UI(TLabel, LChybyPopl)
  UI(TDBGrid, dbgError)
  UI(TDBMemo, DBMerror)
  UI(TButton, BZmiz, BsmazatChybu)
  UI(TShape, shLegPop01, shLegPop02, shLegPop03, shLegPop04, shLegPop05, shLegPop06, shLegPop07, shLegPop08, shLegPop09,
     shLegPop10, shLegPop11, shLegPop12)
  UI(TLabel, LKonsolidacni)

  FeesTab();
  Item FeesPage();
};
